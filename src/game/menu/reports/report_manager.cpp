/*
 * Runs the window in which the player reports a problem, another player or a purchase. An opening
 * function prepares one page and shows the window; the matching submit function collects the
 * report through Take and hands it to DBManager. They share the times of the last reports: Take
 * writes them, and Open reads them to decide whether the page is still locked. The player page
 * also depends on currentReportPlayerID, which OpenPlayerReport must set before SumbitPlayerReport
 * uses it.
 */
#include "game/menu/reports/report_manager.h"

#include "engine/core/text.h"
#include "engine/ui/system.h"
#include "engine/ui/ui.h"
#include "game/base/framework/events.h"
#include "game/base/localization/localization_system.h"
#include "game/base/ui/widgets/selections.h"
#include "game/services/chat/main_chat_manager.h"
#include "game/services/cloud/remote_config_manager.h"
#include "game/services/gateway/db_manager.h"

namespace Kestrum::Morvask2::Social {
namespace {

constexpr Duration PageLock = std::chrono::seconds(31);
constexpr Duration PlayerLock = std::chrono::seconds(16);

}  // namespace

void ReportManager::OnCreate() {
    if (BecomeLastingInstance()) {
        // The window must not stay open over the sign-in scene, for example after a lost connection.
        Events::Get().AuthSceneOpened.Add(this, &ReportManager::ClosePanel);
    }
}

void ReportManager::OpenGeneralReport() {
    Open(generalReport, "reportProblem", {}, lastGeneralReportTime, PageLock);
}

void ReportManager::OpenPlayerReport(const std::string& username, const std::string& userId) {
    // Open makes the same check, but too late for the lines below. Without this one, a report
    // being written about one player could be sent against another.
    if (window->IsOpen()) {
        return;
    }
    // The exchange stores the new id and returns the old one. A draft is kept when the same player
    // is opened again, and cleared for a different one.
    if (std::exchange(currentReportPlayerID, userId) != userId) {
        playerReport.inputField->SetText({});
        playerReport.reportType->SetCustomValue(0);
    }
    // For a player not yet reported, the lookup adds an empty time, which Open treats as unlocked.
    Open(playerReport, "report", username, lastPlayersReport[userId], PlayerLock);
}

void ReportManager::OpenStoreReport() {
    Open(storeReport, "reportPurchase", {}, lastStoreReportTime, PageLock);
}

void ReportManager::Open(const Page& page, const char* heading, const std::string& username, SentAt last,
                         Duration lock) {
    if (window->IsOpen()) {
        return;
    }
    const bool isServiceOn = RemoteConfigManager::Instance()->reportService;
    for (const Page* each : {&generalReport, &playerReport, &storeReport}) {
        each->root->SetActive(isServiceOn && each == &page);
    }
    reportServiceOff->SetActive(!isServiceOn);

    // With a lock of 31 seconds, a page opened 20 seconds after its last report is locked, and one
    // opened after 31 is not. This is decided on opening, so a locked page stays so until it is
    // opened again.
    const bool isLocked = last && GetApp().GetClock().Now() - *last < lock;
    page.sentInfoText->SetActive(isLocked);
    page.button->SetActive(!isLocked);
    page.descriptionHint->SetActive(false);
    // Only the heading is in capitals, because different names could look alike in capitals.
    std::u32string title = DecodeUtf8(LocalizationSystem::GetLocalisedValue(heading));
    Ui::ToCapitals(title, Ui::System::Current().dottedCapitalI);
    // The name is escaped before the colour markup is put around it, so that markup in the name
    // itself has no effect.
    const std::string name = Ui::Escape(LocalizationSystem::NameInText(username));
    const std::string player = username.empty() ? "" : ": <color=yellow>" + name + "</color>";
    window->title->SetText(EncodeUtf8(title) + player);
    window->Open();
}

void ReportManager::ClosePanel() {
    if (window->IsOpen()) {
        window->Close();
    }
}

std::optional<ReportManager::Report> ReportManager::Take(const Page& page, std::initializer_list<ReportType> types,
                                                         SentAt& last) {
    // The selection's key is an index into the caller's list, so the order there must match the
    // choices on the page. Key 1 on the player page gives VerbalAbuse, and a key outside the list
    // gives GeneralOther.
    const int key = page.reportType->selectionKey;
    Report report{.type = key >= 0 && key < std::ssize(types) ? std::data(types)[key] : ReportType::GeneralOther,
                  .description = std::string(Trim(page.inputField->GetText()))};
    // Leaves before anything is recorded or cleared, so the window stays open with the page
    // unlocked.
    if (NeedsDescription(report.type) && report.description.empty()) {
        page.descriptionHint->SetActive(true);
        return std::nullopt;
    }
    last = GetApp().GetClock().Now();
    page.button->SetActive(false);
    page.sentInfoText->SetActive(true);
    page.inputField->SetText({});
    ClosePanel();
    return report;
}

void ReportManager::SumbitButtonOnClick() {
    using enum ReportType;
    if (const auto report = Take(generalReport, {JoinProblem, GeneralOther}, lastGeneralReportTime)) {
        DBManager::Instance()->SendGeneralReport(report->type, report->description);
    }
}

void ReportManager::SumbitPlayerReport() {
    using enum ReportType;
    SentAt& last = lastPlayersReport[currentReportPlayerID];
    if (const auto report = Take(playerReport, {Cheat, VerbalAbuse, Spam, Player_Report_Other}, last)) {
        // The chat may not exist, and the report is then sent with an empty log.
        const auto chat = Comms::MainChatManager::Instance();
        DBManager::Instance()->SendPlayerReport(report->type, report->description, currentReportPlayerID,
                                                chat ? chat->GetUserChatLog(currentReportPlayerID) : "");
    }
}

void ReportManager::SumbitStoreReport() {
    using enum ReportType;
    if (const auto report =
            Take(storeReport, {Store_ItemNotDelivery, Store_Refund, Store_Other}, lastStoreReportTime)) {
        DBManager::Instance()->SendStoreReport(report->type, report->description);
    }
}

}  // namespace Kestrum::Morvask2::Social
