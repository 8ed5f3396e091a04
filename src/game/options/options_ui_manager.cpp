/*
 * Runs the options screen: opening it on the right tab, asking before a reset or a change that
 * needs a new sign-in, and leaving a match or account. Events drive it, and optionsPanelIsOn keeps
 * a second request from disturbing an open screen. Resets and changes go through Ask and the
 * screen's own window, while the question about leaving a match borrows the notification window
 * and is tracked by isAskingToLeave. A confirmed change of language or region ends in
 * LoadAuthScene, which destroys this entity.
 */
#include "game/options/options_ui_manager.h"

#include "engine/ui/ui.h"
#include "game/account/terms_content.h"
#include "game/framework/events.h"
#include "game/framework/extension_methods.h"
#include "game/match/match_controller.h"
#include "game/menu/main_manager.h"
#include "game/menu/version_manager.h"
#include "game/networking/network_regions.h"
#include "game/options/account_tab.h"
#include "game/options/operation_tab.h"
#include "game/options/options_manager.h"
#include "game/options/settings_pages.h"
#include "game/social/report_manager.h"
#include "game/ui/loading_scene_manager.h"
#include "game/ui/main_notification_manager.h"
#include "game/ui/widgets/tab_manager.h"
#include "online/replication/relay_service.h"

namespace Kestrum::Morvask2::Options {
namespace {

constexpr int BasicTabIndex = 0;
constexpr int OperationTabIndex = 4;
constexpr int AccountTabIndex = 5;

/// By SettingsPage.
constexpr const char* ResetTitles[] = {"resetBasic", "resetGraphics", "resetAudio", "resetController"};

// The windows are used again for different questions, so the old listeners are cleared before the
// caller adds its own. The buttons are shown again because ConfrimLeaveOperation hides them.
void SetQuestion(Ui::ModalWindow& window, std::string_view title, std::string_view description) {
    window.title->SetText(LocalizationSystem::GetLocalisedValue(title));
    window.description->SetText(LocalizationSystem::GetLocalisedValue(description));
    for (const Ref<Ui::Button>& button : {window.confirmButton, window.cancelButton}) {
        button->onClick.Clear();
        button->GetEntity().SetActive(true);
    }
}

// A chosen number outside the list leaves every button in its normal look.
void ShowChoice(const ChoiceList& list, int chosen, std::string_view name) {
    list.selectionText->SetText(name);
    for (int index = 0; index < std::ssize(list.buttons); ++index) {
        list.buttons[index].normal->SetAlpha(index == chosen ? 0 : 1);
        list.buttons[index].highlight->SetAlpha(index == chosen ? 1 : 0);
    }
}

void ShowDocument(const DocumentWindow& window, std::string_view text) {
    window.content->SetText(text);
    window.panel->SetActive(true);
}

}  // namespace

void OptionsUIManager::OnCreate() {
    // A copy that does not become the instance subscribes to nothing, so one event is not handled
    // twice.
    if (!BecomeLastingInstance()) {
        return;
    }
    Events& events = Events::Get();
    events.OptionsRequest.Add(this, &OptionsUIManager::OptionsRequest);
    events.GameSceneOpened.Add(this, [this] { SetInGame(true); });
    events.GameSceneClosed.Add(this, [this] { SetInGame(false); });
    events.OnLevelChanged.Add(this, &OptionsUIManager::OnChangeLevel);
}

void OptionsUIManager::OptionsRequest(int requestIndex) {
    // A request while the screen is open changes nothing, not even the tab.
    if (std::exchange(optionsPanelIsOn, true)) {
        return;
    }
    if (requestIndex >= FromMenu && requestIndex <= FromGuestNotice) {
        ui.exitToLobbyButton->SetActive(requestIndex == FromMatch);
        ui.signoutAccountButton->SetActive(requestIndex != FromMatch);
    }
    ui.m_canvasRender.SetActive(true);
    ui.m_optionsRoot->SetActive(true);

    // The screen can outlive a sign-in, so whatever it showed last may be another account's or language's.
    ui.pages->AdjustSettingsUI();
    ui.account->SetAccountInformation();
    ui.operation->SetOperationTabVariables();
    SetLanguageAndRegionUI();

    switch (requestIndex) {
        case FromMenu: ui.tabManager->PreOpenReady(BasicTabIndex); break;
        case FromMatch: ui.tabManager->PreOpenReady(OperationTabIndex); break;
        default: ui.tabManager->PreOpenReady(AccountTabIndex); break;
    }
}

void OptionsUIManager::CloseOptions() {
    optionsPanelIsOn = false;
    // Apart from a reset, this is where moved sliders get saved, so every way of closing the
    // screen has to pass here.
    ui.pages->SaveMovedSliders();
    ui.notification->Close();
    ui.account->CloseWindows();
    CloseLanguageAndRegionPanel();
    CloseDocuments();
    ui.m_optionsRoot->SetActive(false);
    ui.m_canvasRender.SetActive(false);
}

void OptionsUIManager::OnChangeLevel() {
    CloseOptions();
    CloseLeaveWindow();
}

void OptionsUIManager::SetInGame(bool state) {
    inGame = state;
    ExtensionMethods::SetAllActive(ui.inGameHideOptions, !inGame);
    ui.operation->SetShown(inGame);
    // The tab is chosen even while the screen is closed; OptionsRequest picks one again when it
    // opens.
    ui.tabManager->OpenPanel(inGame ? "Operation" : "Basic");
}

void OptionsUIManager::UpdateOperationPlayerList() {
    ui.operation->UpdateOperationPlayerList();
}

void OptionsUIManager::Ask(std::string_view title, std::string_view description, std::function<void()> confirmed,
                           std::function<void()> cancelled) {
    Ui::ModalWindow& window = *ui.notification;
    SetQuestion(window, title, description);
    // Close is registered before the action, since the action may end in LoadAuthScene and destroy
    // this entity. Without a cancelled function the cancel button gets no listener here.
    window.confirmButton->onClick.Add(&window, &Ui::ModalWindow::Close);
    window.confirmButton->onClick.Add(this, std::move(confirmed));
    if (cancelled) {
        window.cancelButton->onClick.Add(this, std::move(cancelled));
    }
    window.Open();
}

// ---- Ways out

void OptionsUIManager::LoadAuthScene() {
    Events::Get().MainMenuClosed.Call();
    Kestrum::UI::LoadingSceneManager& loading = *Kestrum::UI::LoadingSceneManager::Instance();
    loading.LoadMenuLevel();
    if (const auto reports = Social::ReportManager::Instance()) {
        reports->GetEntity().Destroy();
    }
    loading.ShowProgress(GetApp().GetScenes().Load(GameValues::AUTH_SCENE));
    // This entity lasts across scenes, so loading the sign-in scene would not remove it by itself.
    GetEntity().Destroy();
}

void OptionsUIManager::OnSignOutAccountOnClick() {
    if (const auto menu = GameManagement::MainManager::Instance()) {
        menu->AccountLogoutRequest();
    }
}

void OptionsUIManager::OnExitToLobbyOnClick() {
    if (!inGame) {
        return;
    }
    Kestrum::UI::MainNotificationManager& notices = *Kestrum::UI::MainNotificationManager::Instance();
    notices.PreShowWindowNotification();
    notices.ResetWindowNotification();
    Ui::ModalWindow& window = *notices.WindowNotification;
    SetQuestion(window, "leaveOperation", "leaveOperationInfo");
    window.cancelButton->onClick.Add(this, &OptionsUIManager::CloseLeaveWindow);
    window.confirmButton->onClick.Add(this, &OptionsUIManager::ConfrimLeaveOperation);
    window.Open();
    // Lets CloseLeaveWindow tell this question from other notices in the same window, which it
    // must leave open.
    isAskingToLeave = true;
}

void OptionsUIManager::ConfrimLeaveOperation() {
    Ui::ModalWindow& window = *Kestrum::UI::MainNotificationManager::Instance()->WindowNotification;
    const std::array buttons{window.confirmButton, window.cancelButton};
    // With listeners and buttons gone, the player can neither confirm twice nor cancel while the
    // match is being left. The window stays open with its progress icon until OnChangeLevel closes
    // it through CloseLeaveWindow.
    ExtensionMethods::RemoveAllListeners(buttons);
    ExtensionMethods::SetAllActive(buttons, false);
    window.progressIcon->SetActive(true);
    if (const auto match = GameManagement::MatchController::Instance()) {
        match->LeaveGame();
    }
}

void OptionsUIManager::CloseLeaveWindow() {
    if (std::exchange(isAskingToLeave, false)) {
        Kestrum::UI::MainNotificationManager::Instance()->CloseWindowNotification();
    }
}

// ---- Resets

void OptionsUIManager::OnClickResetAllOptions() {
    Ask("resetAllOptions", "resetOptionsDesp", [this] { ui.pages->Reset(std::nullopt); });
}

void OptionsUIManager::OnClickResetDynamicOptions() {
    const int tab = ui.tabManager->currentPanelIndex;
    // Only tabs 0 to 3 have a title here, and their numbers must match SettingsPage because of the
    // cast. On tab 4 or 5 nothing is asked. The number is captured, so the reset applies to the
    // tab that was open when the question appeared.
    if (tab < std::ssize(ResetTitles)) {
        Ask(ResetTitles[tab], "resetOptionsDesp", [this, tab] { ui.pages->Reset(static_cast<SettingsPage>(tab)); });
    }
}

// ---- Language and region

void OptionsUIManager::SetLanguageAndRegionUI() {
    const OptionsData& data = OptionsManager::Instance()->optionsData;
    const std::string_view language = LocalizationSystem::NameKey(LocalizationSystem::GetLanguage());
    // The highlight follows the saved number, while the name comes from the language in use.
    ShowChoice(ui.languages, data.Language, LocalizationSystem::GetLocalisedValue(language));
    ShowChoice(ui.regions, data.CloudRegion, NetworkRegions::GetRegionString());
}

void OptionsUIManager::OpenLanguageList() {
    ui.languages.panel->SetVisible(true);
}

void OptionsUIManager::OpenRegionList() {
    ui.regions.panel->SetVisible(true);
}

void OptionsUIManager::CloseLanguageAndRegionPanel() {
    ui.languages.panel->SetVisible(false);
    ui.regions.panel->SetVisible(false);
}

void OptionsUIManager::OnClickLanguageButton(int index) {
    if (index == OptionsManager::Instance()->optionsData.Language) {
        return;
    }
    // The list makes way for the question and comes back if the player cancels.
    CloseLanguageAndRegionPanel();
    const auto change = [this, index] {
        // The new language is set before the event, so that its listeners read the new texts.
        OptionsManager::Instance()->ChangeLanguage(index);
        // For the overlays that last across scenes.
        Events::Get().ChangeLanguageEvent.Call();
        LoadAuthScene();
    };
    Ask("changeLanguage", "reLoginInfo", change, [this] { OpenLanguageList(); });
}

void OptionsUIManager::OnClickRegionButton(int index) {
    if (index == OptionsManager::Instance()->optionsData.CloudRegion) {
        return;
    }
    CloseLanguageAndRegionPanel();
    const auto change = [this, index] {
        OptionsManager::Instance()->ChangeRegion(index);
        // The connection was made under the old region, so it is dropped before the sign-in scene
        // makes a new start.
        Online::Relay().Disconnect();
        LoadAuthScene();
    };
    Ask("changeRegion", "reLoginInfoRegion", change, [this] { OpenRegionList(); });
}

// ---- Documents

void OptionsUIManager::OnClickReadTerms(int index) {
    // Every number but Privacy uses the agreement's window, though the text is still fetched by
    // the number itself.
    ShowDocument(index == TermsContent::Privacy ? ui.privacy : ui.userAgreement,
                 TermsContent::Instance()->GetTerms(index, LocalizationSystem::GetLanguage()));
}

void OptionsUIManager::OnClickUpdateNotes() {
    ShowDocument(ui.updateNotes, VersionManager::GetVersionNotes(LocalizationSystem::GetLanguage()));
}

void OptionsUIManager::OpenDirectUpdateNotes() {
    // Does nothing if the screen is already open, in which case the notes appear over the current
    // tab.
    OptionsRequest(FromMenu);
    OnClickUpdateNotes();
}

void OptionsUIManager::CloseDocuments() {
    for (const DocumentWindow& window : {ui.privacy, ui.userAgreement, ui.updateNotes}) {
        window.panel->SetActive(false);
    }
}

}  // namespace Kestrum::Morvask2::Options
