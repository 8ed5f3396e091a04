// Signing in, registering and resetting a password by e-mail.

#include "engine/scene/scene.h"
#include "engine/ui/ui.h"
#include "game/base/sound/ui_sound_manager.h"
#include "game/base/ui/extension_methods.h"
#include "game/menu/sign_in/auth_system.h"
#include "game/services/gateway/auth_manager.h"
#include "game/services/gateway/auth_messages.h"

namespace Kestrum::Morvask2 {
namespace {

namespace Sound = Kestrum::UI::Sound;

// For input that is refused before a request begins. The form is still open and its button still
// active, so only the text changes.
void Complain(const MailForm& form, std::string_view key) {
    form.infoTxt->SetText(LocalizationSystem::GetLocalisedValue(key));
}

}  // namespace

void AuthSystem::OpenForm(const MailForm& form) {
    mailPanel->SetActive(true);
    ExtensionMethods::ActivateOnly({login.panel, registration.panel, resetPass.panel}, form.panel);
    // ForgotPasswordSuccess leaves these two panels swapped, so each opening returns the reset
    // form to its input page.
    resetPass._mainPanel->SetActive(true);
    resetPass._succesPanel->SetActive(false);
    form.onay->SetInteractable(true);
    form.infoTxt->SetText("");
}

// Locks the form until OpenForm unlocks it. Only the form's own panel is hidden, and mailPanel
// around it stays active, which ForgotPasswordSuccess relies on.
void AuthSystem::BeginRequest(const MailForm& form) {
    form.panel->SetActive(false);
    form.onay->SetInteractable(false);
    ShowPlainLoading();
}

void AuthSystem::FailRequest(const MailForm& form, const std::string& message) {
    Sound::UISoundManager::RequestUISound(Sound::SoundType::EventNegative);
    HideLoading();
    OpenForm(form);
    // Must follow OpenForm, which empties this text.
    form.infoTxt->SetText(message);
}

void AuthSystem::LoginRequest() {
    const std::string mail = login.mail_input->GetText();
    const std::string password = login.password_input->GetText();
    // Only missing input is caught here. Whether the address and password are right is left to the
    // request, whose failure arrives in MailAuthError.
    if (mail.empty() || password.empty()) {
        Complain(login, "notification1");
        return;
    }
    BeginRequest(login);
    AuthManager::Instance()->Login(mail, password);
}

void AuthSystem::MailAuthError(int code) {
    FailRequest(login, AuthMessages::OfSignIn(code));
}

void AuthSystem::RegisterRequest() {
    const std::string mail = registration.mail_input->GetText();
    const std::string password = registration.password_input->GetText();
    // The check returns a key for the first problem to show, or nothing if the request may be
    // sent.
    if (const auto key = AuthMessages::CheckRegistration(mail, password, registration.passwordAgain_input->GetText())) {
        Complain(registration, *key);
        return;
    }
    BeginRequest(registration);
    AuthManager::Instance()->Signup(mail, password);
}

// The account now exists, but the player still needs a character. The form stays locked and the
// loading indicator on until AccountProcessSetup2 opens the character creation.
void AuthSystem::RegisterSuccess() {
    BeginRequest(registration);
}

void AuthSystem::RegisterError(int code) {
    FailRequest(registration, AuthMessages::OfRegistration(code));
}

void AuthSystem::ForgotPasswordRequest() {
    const std::string mail = resetPass.mail_input->GetText();
    if (mail.empty()) {
        Complain(resetPass, "notification3");
        return;
    }
    BeginRequest(resetPass);
    AuthManager::Instance()->ForgotPassword(mail);
}

void AuthSystem::ForgotPasswordSuccess() {
    HideLoading();
    resetPass.successTxt->SetText(LocalizationSystem::GetLocalisedValue("notification5"));
    resetPass._mainPanel->SetActive(false);
    resetPass._succesPanel->SetActive(true);
    // BeginRequest has hidden this panel, so the success page inside it would stay invisible
    // without this line. The send button remains disabled until the next OpenForm.
    resetPass.panel->SetActive(true);
}

void AuthSystem::ForgotPasswordError(int code) {
    FailRequest(resetPass, AuthMessages::OfPasswordReset(code));
}

// A guest has no form in which to show the message, so it appears in a window. The sign-in methods
// return because CheckAgreementsStatusAndLogin hid them before the request.
void AuthSystem::ThirdPartyAuthMethodError(int code) {
    HideLoading();
    ShowNotification(LocalizationSystem::GetLocalisedValue("attention"), AuthMessages::OfGuest(code));
    signInMethodsPanel->SetActive(true);
}

void AuthSystem::ShowNotification(const std::string& title, const std::string& info) {
    notices.notification->title->SetText(title);
    notices.notification->description->SetText(info);
    notices.notification->Open();
}

}  // namespace Kestrum::Morvask2
