// The notices that stop a sign-in: failures, a ban, a pending deletion, an old version or a closed service. Also the
// contact to the support.

#include "engine/scene/scene.h"
#include "engine/ui/ui.h"
#include "game/base/ui/extension_methods.h"
#include "game/menu/sign_in/auth_system.h"
#include "game/services/gateway/db_manager.h"
#include "game/services/rooms/game_values.h"
#include "rules/user_tree.h"

namespace Kestrum::Morvask2 {
namespace {

using GameCore::GameValues::Links;

// Already encoded for use in an address: %20 stands for a blank and the last 2 is part of the
// text.
constexpr const char* MailSubject = "Morvask%202";
constexpr int DataErrorBase = 150;  ///< Added to a DBGetDataFaild, this gives the error code that the player sees.

// The pattern is itself a translated text, so the order of day and month can follow the language.
std::string LocalDate(std::int64_t unixMilliseconds) {
    return ExtensionMethods::ObjectToStringDate(unixMilliseconds,
                                                LocalizationSystem::GetLocalisedValue("dateTimePattern"));
}

// Builds the notice as the information, a line with the label and the date in bold, and the
// support address. No colon is added after dateLabel, so a caller that wants one must include it,
// as SetAccountBlockPanel does.
std::string DatedNotice(std::string_view infoKey, const std::string& dateLabel, const std::string& date) {
    return fmt::format("{}<br>{} <b>{}</b> <br><br>{}:<br>{}", LocalizationSystem::GetLocalisedValue(infoKey),
                       dateLabel, date, LocalizationSystem::GetLocalisedValue("supportMail"), Links().supportAddress);
}

}  // namespace

// The texts and the button are set even when state is false, so hiding the panel also replaces
// what it showed.
void AuthSystem::ShowError(bool state, const std::string& title, const std::string& info, const Ref<Entity>& button) {
    errors.databaseErrorPanel->SetActive(state);
    errors.initErrorTitle->SetText(title);
    errors.initErrorInfo->SetText(info);
    ExtensionMethods::ActivateOnly({errors.initErrButton, errors.receiveErrButton, errors.accountErrButton}, button);
}

void AuthSystem::SetInitFaild(bool state, MainInitFaild type) {
    // Kept for DatabaseErrorTryAgainOnClick, which tells the gateway what to try again. A call
    // that hides the panel overwrites it too.
    cacheFaild = type;
    const auto show = [&](std::string_view titleKey, std::string_view infoKey) {
        ShowError(state, LocalizationSystem::GetLocalisedValue(titleKey),
                  LocalizationSystem::GetLocalisedValue(infoKey), errors.initErrButton);
    };
    switch (type) {
        case MainInitFaild::InternetFail: show("internetFaildTitle", "internetFaildInfo"); break;
        case MainInitFaild::AnotherServer: show("internetFaildTitle", "anotherServerInfo"); break;
        case MainInitFaild::GameServicesFail: show("serviceFailTitle", "serviceFailInfo"); break;
        case MainInitFaild::CloudFail: show("databaseErrorTitle", "serverFaildInfo"); break;
        default: ShowError(state, "", "", errors.initErrButton); break;
    }
}

// Sorts the failures by what the player can do. If the data could not be received, he gets the
// receive button, and if the account's data is at fault, the account button. The type is kept for
// DataReceiveErrorTryAgainOnClick.
void AuthSystem::SetAuthFaild(bool state, DBGetDataFaild type) {
    CacheDBfaildType = type;
    const auto withCode = [&](std::string_view infoKey) {
        // The x is a fixed prefix. A type with the value 2, for example, gives 150 + 2 and is
        // shown as (x152), so renumbering the enum would change the codes that players report.
        return fmt::format("{}<br>{} (x{})", LocalizationSystem::GetLocalisedValue(infoKey),
                           LocalizationSystem::GetLocalisedValue("errorCode"), DataErrorBase + static_cast<int>(type));
    };
    switch (type) {
        case DBGetDataFaild::CheckAccountReceiveError:
        case DBGetDataFaild::GetUserDataReceiveError:
            ShowError(state, LocalizationSystem::GetLocalisedValue("databaseErrorTitle"), withCode("serverFaildInfo"),
                      errors.receiveErrButton);
            break;
        case DBGetDataFaild::AccountDataProblem:
        case DBGetDataFaild::GetUserDataParseError:
            ShowError(state, LocalizationSystem::GetLocalisedValue("accountDataTitle"), withCode("accountDataInfo"),
                      errors.accountErrButton);
            break;
        case DBGetDataFaild::Unknow: ShowError(state, "", "", nullptr); break;
    }
}

void AuthSystem::DatabaseErrorTryAgainOnClick() {
    errors.databaseErrorPanel->SetActive(false);
    // Comes before the request. An answer that arrived at once would otherwise be covered by the
    // loading indicator.
    ShowPlainLoading();
    DBManager::Instance()->RequestTryAgainInit(cacheFaild);
}

void AuthSystem::DataReceiveErrorTryAgainOnClick() {
    errors.databaseErrorPanel->SetActive(false);
    ShowPlainLoading();
    // The gateway gets the last failure type and decides from it how to go on, so this one handler
    // serves both kinds of failure.
    DBManager::Instance()->RequestTryAgainReceiveData(CacheDBfaildType);
}

void AuthSystem::SetAccountBlockPanel(std::int64_t unlockDate) {
    HideLoading();
    notices.accountBlockInformation->SetActive(true);
    const std::string end =
        unlockDate == Rules::Permanent ? LocalizationSystem::GetLocalisedValue("neverOpen") : LocalDate(unlockDate);
    notices.blockInfo->SetText(
        DatedNotice("accountBanInfo", LocalizationSystem::GetLocalisedValue("unlocksOn") + ":", end));
}

void AuthSystem::SetAccountDeletePanel(std::int64_t requestDate) {
    HideLoading();
    notices.accountDeleteInformation->SetActive(true);
    // The account stores when the deletion was requested, but the player sees when it takes
    // effect. If the delay were 30 days, a request of 1 June would be shown as 1 July.
    notices.deleteInfo->SetText(DatedNotice("deleteInfo3", LocalizationSystem::GetLocalisedValue("deletionDate"),
                                            LocalDate(requestDate + Rules::DeletionDelayMilliseconds)));
}

void AuthSystem::OnClickCancelDeleteButton() {
    // Stays on after the notice has closed, because the sign-in can only continue once the gateway
    // has answered.
    ShowPlainLoading();
    notices.accountDeleteInformation->SetActive(false);
    DBManager::Instance()->CancelAccountDeleteRequest();
}

// Confirms the notice without a call to the gateway, so the pending deletion stays as it is and
// the game closes.
void AuthSystem::OnClickDeleteOKButton() {
    Log::Info("Close App");
    GetApp().Quit();
}

// The notice and the loading indicator exclude each other. A call with false therefore does more
// than hide the notice: it turns loading on and shows the logo again.
void AuthSystem::SetUpdateRequiredPanel(bool state) {
    SetLoading(!state, {});
    mainLogo->SetActive(!state);
    notices.updateRequired->SetActive(state);
}

void AuthSystem::OnClickGoToStoreButton() {
    GetApp().GetDevice().OpenAddress(Links().PLAY_STORE_LINK);
}

void AuthSystem::GameShoutDown() {
    notices.shutdown->SetActive(true);
}

// The support window opens over the current step of the sign-in and does not change it, so that the player can continue
// after closing the window.
void AuthSystem::OnClickSupportChannel() {
    notices.supportChannel->SetActive(true);
}

void AuthSystem::OnClickCloseSupportChannel() {
    notices.supportChannel->SetActive(false);
}

void AuthSystem::OnClickSupportMethod(SupportMethod method) {
    Device& device = GetApp().GetDevice();
    switch (method) {
        case Community: device.OpenAddress(Links().DISCORD_LINK); break;
        case SupportMail:
            // The subject goes in unchanged because MailSubject is already encoded. The body is
            // left empty for the player's own words.
            device.OpenAddress(fmt::format("mailto:{}?subject={}&body=", Links().supportAddress, MailSubject));
            break;
        case SocialPage: device.OpenAddress(Links().INSTAGRAM_LINK); break;
    }
}

}  // namespace Kestrum::Morvask2
