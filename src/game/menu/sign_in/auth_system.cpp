// The sign-in scene, from its opening to the start of the main menu.

#include "game/menu/sign_in/auth_system.h"

#include "engine/scene/scene.h"
#include "engine/ui/ui.h"
#include "game/base/framework/events.h"
#include "game/menu/sign_in/server_and_language_manager.h"
#include "game/services/loading/loading_scene_manager.h"
#include "game/services/rooms/game_values.h"
#include "game/services/settings/network_regions.h"

namespace Kestrum::Morvask2 {

using Kestrum::UI::LoadingSceneManager;

// Holds the one list of events and handlers, so that OnStart and UnSubsucribe add and remove
// exactly the same pairs. The visitor must be generic, because some handlers take an error code
// and others take nothing.
template <class Visit>
void AuthSystem::ForEachSubscription(Visit visit) {
    Events& events = Events::Get();
    visit(events.UserDataDownloaded, &AuthSystem::LoadMainMenu);
    visit(events.UserDidntComplateAccount, &AuthSystem::UserDidntComplateAccount);
    visit(events.SignedIn, &AuthSystem::GirisYapildi);
    visit(events.LoginError, &AuthSystem::MailAuthError);
    visit(events.AccountCreated, &AuthSystem::RegisterSuccess);
    visit(events.SignupError, &AuthSystem::RegisterError);
    visit(events.AccountProcessSetup2, &AuthSystem::CharacterCreationScreen);
    visit(events.AccountProcessCompleted, &AuthSystem::RegisterIsComplate);
    visit(events.UsernameError, &AuthSystem::UsernameRequestError);
    visit(events.ResetMailSentSucces, &AuthSystem::ForgotPasswordSuccess);
    visit(events.ResetMailSentError, &AuthSystem::ForgotPasswordError);
    visit(events.ThirdPartyAuthError, &AuthSystem::ThirdPartyAuthMethodError);
    visit(events.ChangeLanguageEvent, &AuthSystem::ChangedLanguage);
    visit(events.MainMenuLoadable, &AuthSystem::LoadMainMenu);
    visit(events.AuthRemoveListener, &AuthSystem::UnSubsucribe);
}

void AuthSystem::OnStart() {
    // Comes before AuthSceneOpened is raised, so that an event sent in answer to it already finds
    // its handler.
    ForEachSubscription([this](auto& event, auto handler) { event.Add(this, handler); });
    CheckAgreementStatus();
    SetPlayerColorUI();
    // Gives the preview and the record a face from the start. This needs at least one face button,
    // because the index is checked with at().
    FaceButtonClickEvent(0);
    ChangedLanguage();
    LoadingSceneManager::Instance()->LoadLevelFinish();
    // Reads the flag and clears it in one step, so that one reported problem leads to one
    // question.
    if (std::exchange(NetworkRegions::GetProblems().isUnreachable, false)) {
        Start(AskForRegion());
    } else {
        Events::Get().AuthSceneOpened.Call();
    }
}

/// Lets the player choose another region before an automatic sign-in. Otherwise the sign-in would use the same
/// unresponsive relay again.
Task<> AuthSystem::AskForRegion() {
    // Nothing can start a sign-in by hand while the region is being asked for. AuthSceneOpened
    // waits until Ask has finished.
    signInMethodsPanel->SetActive(false);
    co_await regionAndLanguage->Ask();
    Events::Get().AuthSceneOpened.Call();
}

void AuthSystem::UnSubsucribe() {
    ForEachSubscription([this](auto& event, auto handler) { event.Remove(this, handler); });
}

// Updates the texts that code has written. Labels with a fixed key update themselves.
void AuthSystem::ChangedLanguage() {
    versionText->SetText(LocalizationSystem::GetLocalisedValue("version") + " " + GetApp().Version());
    FillAgreementTexts();
    OnChangeSelectedFlag();
    for (const Ref<Ui::Text>& complaint :
         {login.infoTxt, registration.infoTxt, resetPass.infoTxt, character.username_InfoText}) {
        // A complaint is stored as finished text without its key. It cannot be translated again,
        // so it is removed.
        complaint->SetText("");
    }
}

// An empty infoText selects the plain indicator, any other text the one with a caption. With state
// false both are hidden and the caption is cleared, whatever infoText holds.
void AuthSystem::SetLoading(bool state, const std::string& infoText) {
    loading.infoPanel->SetActive(state);
    loading.simpleLoading->SetActive(state && infoText.empty());
    loading.infoLoading->SetActive(state && !infoText.empty());
    loading.loadingInfoText->SetText(state ? infoText : "");
}

// The two directions are not symmetrical: false hides only the sign-in methods, while true brings
// back the whole front page.
void AuthSystem::SetSignInMethods(bool state) {
    if (!state) {
        signInMethodsPanel->SetActive(false);
        return;
    }
    // Closes the panels of all sign-in steps, because a problem with the account may have interrupted any of them.
    mailPanel->SetActive(false);
    ShowCharacterCreation(false);
    ShowFrontPage(true);
}

void AuthSystem::ShowFrontPage(bool state) {
    mainLogo->SetActive(state);
    utilitiesPanel->SetActive(state);
    signInMethodsPanel->SetActive(state);
}

// The handler clears the button's list when it runs, so that this callback is not called again at
// the next opening. The window closes before confirmed runs, which lets confirmed open it anew.
void AuthSystem::OpenNetworkConnection(std::function<void()> confirmed) {
    const Ref<LoadingSceneManager> screens = LoadingSceneManager::Instance();
    screens->OpenNetworkConnection();
    screens->notificationWindow->confirmButton->onClick.Add(this, [screens, confirmed = std::move(confirmed)] {
        screens->notificationWindow->confirmButton->onClick.Clear();
        screens->CloseNetworkConnection();
        confirmed();
    });
}

// Hides both places from which a sign-in can start, the methods and the e-mail forms. The loading
// indicator stays on until a later event brings character creation, an error or the main menu.
void AuthSystem::GirisYapildi() {
    signInMethodsPanel->SetActive(false);
    mailPanel->SetActive(false);
    ShowPlainLoading();
}

void AuthSystem::RegisterIsComplate() {
    ShowPlainLoading();
    LoadMainMenu();
}

// Reached from two events and from RegisterIsComplate. AuthSceneClosed is raised first, so that
// its listeners hear of the end before the next scene is requested.
void AuthSystem::LoadMainMenu() {
    Events::Get().AuthSceneClosed.Call();
    LoadingSceneManager::Instance()->LoadAsynchronously(GameValues::MAIN_MENU);
}

}  // namespace Kestrum::Morvask2
