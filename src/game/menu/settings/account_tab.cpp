/*
 * Shows the player's account data and runs two slow requests: linking an email address to a guest
 * account and asking for the account's deletion. Each request has a window whose loading indicator
 * is switched on before the request and settled after its answer. For the email link the indicator
 * also serves as the lock against a second request. A successful link hides the guest
 * notification, and a successful deletion request leads to a sign-out through the main menu.
 */
#include "game/menu/settings/account_tab.h"

#include "engine/ui/ui.h"
#include "game/base/localization/localization_system.h"
#include "game/base/sound/ui_sound_manager.h"
#include "game/base/ui/extension_methods.h"
#include "game/base/ui/game_colors.h"
#include "game/base/ui/main_menu_notification.h"
#include "game/menu/shell/main_manager.h"
#include "game/services/cloud/database.h"
#include "game/services/gateway/auth_messages.h"
#include "game/services/gateway/db_manager.h"
#include "game/services/record/user_data.h"

namespace Kestrum::Morvask2::Options {

using GameManagement::MainManager;
using Kestrum::UI::MainMenuNotification;
using Kestrum::UI::PlayerNotificationType;
using Kestrum::UI::Sound::SoundType;
using Kestrum::UI::Sound::UISoundManager;

namespace {

/// Shows what is wrong, in a highlight colour because the same line also shows explanations.
void Complain(Ui::Text& line, const std::string& complaint) {
    // The constant opens the colour and the end of this line closes it, so the complaint alone is
    // highlighted.
    line.SetText(GameColors::NotificationColorCodeInText + complaint + "</color>");
}

}  // namespace

void AccountTab::SetAccountInformation() {
    const UserData& user = *UserData::Instance();
    userId->SetLiteral(user.GetUserId());
    username->SetLiteral(user.GetUsername());
    // A date value of 0 means that no date is known, so the field is hidden. The text set below is
    // then not seen.
    registerDate->SetActive(user.other.registerDateValue != 0);
    creationDate->SetText(ExtensionMethods::ObjectToStringDate(user.other.registerDateValue, "MM/dd/yyyy"));
    const std::optional<Cloud::User>& signedIn = Database().CurrentUser();
    // The notification is for guests only. Without a signed-in user it stays hidden, and the check
    // for one must come first.
    questNotification->SetActive(signedIn && signedIn->IsGuest());
}

void AccountTab::OnClickCloseEmailLinkWindow() {
    LinkEmailUI.main->SetActive(false);
    // Empties the inputs so that neither password remains in the closed window.
    for (const auto& input : {LinkEmailUI.emailInput, LinkEmailUI.passwordInput, LinkEmailUI.passwordAgainInput}) {
        input->SetText("", Ui::Notice::Silent);
    }
}

void AccountTab::OnClickCancelDeleteAccount() {
    DeleteAccountUI.main->SetActive(false);
}

void AccountTab::OnClickCopyAccountId() {
    Copy(UserData::Instance()->GetUserId());
}

void AccountTab::OnClickCopyUsername() {
    Copy(UserData::Instance()->GetUsername());
}

void AccountTab::Copy(const std::string& text) {
    GetApp().GetDevice().SetClipboard(text);
    MainMenuNotification::SendNotification(LocalizationSystem::GetLocalisedValue("copied"),
                                           PlayerNotificationType::info);
}

void AccountTab::OnClickLinkAccountEmail() {
    LinkEmailUI.main->SetActive(true);
    // Returns to the form, because an earlier success may have left the other panel showing.
    LinkEmailUI.registerPanel->SetActive(true);
    LinkEmailUI.linkSuccessfulyPanel->SetActive(false);
    LinkEmailUI.infoText->SetText(LocalizationSystem::GetLocalisedValue("linkInfo"));
}

void AccountTab::OnClickEmailLinkConfirmButton() {
    // A visible indicator means that a request is still running, so further clicks are ignored.
    if (LinkEmailUI.loadingInfo->IsActiveSelf()) {
        return;
    }
    const std::string email = LinkEmailUI.emailInput->GetText();
    const std::string password = LinkEmailUI.passwordInput->GetText();
    if (const auto complaint =
            AuthMessages::CheckRegistration(email, password, LinkEmailUI.passwordAgainInput->GetText())) {
        Complain(*LinkEmailUI.infoText, LocalizationSystem::GetLocalisedValue(*complaint));
        return;
    }
    // Switched on only after the input has passed the check. A rejected input must not leave the
    // button locked.
    LinkEmailUI.loadingInfo->SetActive(true);
    Start(AsyncLinkAccountEmail(email, password));
}

// Takes both strings by value, because the routine runs on after the click handler and its local
// strings are gone.
Task<> AccountTab::AsyncLinkAccountEmail(std::string email, std::string password) {
    const Result<> linked = co_await Database().LinkEmail(email, password);
    // Cleared before the result is examined, so that the player can try again after any failure.
    LinkEmailUI.loadingInfo->SetActive(false);
    const std::optional<Cloud::User>& user = Database().CurrentUser();
    // An "already linked" failure counts as success only if the current user is no longer a guest.
    // The address shown then comes from the account, since it may differ from the one just typed.
    // A guest with the same failure sees the error.
    if (linked) {
        ShowLinked(email);
    } else if (Cloud::CodeOf(linked.Failure()) == Cloud::ErrorCode::AlreadyLinked && user && !user->IsGuest()) {
        ShowLinked(user->email);  // an earlier attempt was stored, although its answer was lost
    } else {
        EmailLinkError(linked.Failure().code);
    }
}

void AccountTab::EmailLinkError(int errorCode) {
    UISoundManager::RequestUISound(SoundType::EventNegative);
    Complain(*LinkEmailUI.infoText, AuthMessages::OfEmailLink(errorCode));
}

void AccountTab::ShowLinked(const std::string& email) {
    UISoundManager::RequestUISound(SoundType::Login);
    LinkEmailUI.registerPanel->SetActive(false);
    LinkEmailUI.linkSuccessfulyPanel->SetActive(true);
    LinkEmailUI.succesfulyInfo->SetLiteral(UserData::Instance()->GetUsername() + " " + email);
    questNotification->SetActive(false);
    // The menu may be absent. If it exists, it must check its own notification again, now that the
    // account is linked.
    if (const Ref<MainManager> menu = MainManager::Instance()) {
        menu->CheckQuestNotification();
    }
}

void AccountTab::OnClickDeleteAccount() {
    DeleteAccountUI.main->SetActive(true);
}

// Only writes a request for the deletion, then signs the player out if it was stored. After a
// failure the window stays open for another attempt.
Task<> AccountTab::OnClickConfirmDeleteAccount() {
    DeleteAccountUI.loading->SetActive(true);
    const bool requested = co_await DBManager::Instance()->WriteDeleteAccountRequest();
    const Ref<MainManager> menu = MainManager::Instance();
    if (!requested) {
        MainMenuNotification::SendFailure();
    } else if (menu) {
        menu->SignOutConfirmOnClick();
    }
    // Keeps the indicator on while the sign-out runs, so that the window does not look idle. After
    // a failed request, or without a menu, it is normally switched off.
    DeleteAccountUI.loading->SetActive(menu && menu->IsSigningOut());
}

}  // namespace Kestrum::Morvask2::Options
