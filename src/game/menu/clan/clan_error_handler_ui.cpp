/*
 * Turns a failed load of a clan into a message window with a way to retry or leave. Both error
 * handlers end in Show, which keeps the clan's id so that the retry asks ClanManager for the same
 * clan.
 */
#include "game/menu/clan/clan_error_handler_ui.h"

#include <fmt/format.h>

#include "engine/ui/text.h"
#include "engine/ui/widgets/modal_window.h"
#include "game/base/localization/localization_system.h"
#include "game/menu/clan/clan_manager.h"

namespace Kestrum::Morvask2::Clan {

void ClanErrorHandlerUI::OnInitConnectionFail(const std::string& clanId) {
    Show(LocalizationSystem::GetLocalisedValue("noInternetTitle"),
         LocalizationSystem::GetLocalisedValue("noInternetInfo"), clanId);
}

void ClanErrorHandlerUI::OnClanDataInitError(ClanDataError error, const std::string& clanId) {
    // Only ConnectionFailure has its own text. The enum's number is appended to either text, so an
    // error with the value 3 ends in "(x3)".
    const char* key = error == ClanDataError::ConnectionFailure ? "sessionTimeOut" : "at1";
    Show({}, fmt::format("{} (x{})", LocalizationSystem::GetLocalisedValue(key), static_cast<int>(error)), clanId);
}

void ClanErrorHandlerUI::Show(const std::string& title, const std::string& info, const std::string& clanId) {
    cacheInitClanID = clanId;
    errorTitle->SetText(title);
    // Load errors come with an empty title, which hides its entity; the next message with a title
    // shows it again.
    errorTitle->GetEntity().SetActive(!title.empty());
    errorInfo->SetText(info);
    mainGroup->Open();
}

void ClanErrorHandlerUI::Close() {
    if (mainGroup->IsOpen()) {
        mainGroup->Close();
    }
}

void ClanErrorHandlerUI::OnClickTryAgainButton() {
    Close();
    // `true` makes ClanManager wait five seconds before it loads.
    clanManager->RequestClanMainPage(cacheInitClanID, true);
}

void ClanErrorHandlerUI::OnClickBackButton() {
    // Needs no Close here, because ClanManager closes the message when it sees that the panel has
    // changed.
    clanManager->CloseClanPanel();
}

}  // namespace Kestrum::Morvask2::Clan
