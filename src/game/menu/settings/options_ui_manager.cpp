/*
 * Runs the settings screen: it opens the screen on a tab that fits the request, passes work on to
 * the pages, the operation tab and the account tab, and asks before resets, changes of language or
 * region, and leaving a match. Events from the rest of the game and the screen's buttons both end
 * up in these methods. Questions go through Ask and the screen's own window, except the one about
 * leaving, which uses the shared notification window. A confirmed change of language or region
 * ends in LoadAuthScene, which destroys the screen.
 */
#include "game/menu/settings/options_ui_manager.h"

#include "engine/ui/ui.h"
#include "game/base/ui/extension_methods.h"
#include "game/base/ui/main_notification_manager.h"
#include "game/base/ui/widgets/tab_manager.h"
#include "game/match/mode/match_controller.h"
#include "game/menu/reports/report_manager.h"
#include "game/menu/settings/account_tab.h"
#include "game/menu/settings/operation_tab.h"
#include "game/menu/settings/settings_pages.h"
#include "game/menu/shell/main_manager.h"
#include "game/menu/widgets/version_manager.h"
#include "game/services/loading/loading_scene_manager.h"
#include "game/services/relay/relay_client_manager.h"
#include "game/services/settings/network_regions.h"
#include "game/services/settings/options_manager.h"
#include "game/services/settings/terms_content.h"
#include "online/replication/relay_service.h"

namespace Kestrum::Morvask2::Options {
namespace {

// These are positions in the tab manager and have to change together with the order of its panels.
constexpr int BasicTabIndex = 0;
constexpr int OperationTabIndex = 4;
constexpr int AccountTabIndex = 5;

/// By SettingsPage.
constexpr const char* ResetTitles[] = {"resetBasic", "resetGraphics", "resetAudio", "resetController"};

// Prepares a window that is used for many questions. The old handlers are cleared, or the answer
// to this question would also run the action of an earlier one. The buttons are shown again
// because ConfrimLeaveOperation hides them.
void SetQuestion(Ui::ModalWindow& window, std::string_view title, std::string_view description) {
    window.title->SetText(LocalizationSystem::GetLocalisedValue(title));
    window.description->SetText(LocalizationSystem::GetLocalisedValue(description));
    for (const Ref<Ui::Button>& button : {window.confirmButton, window.cancelButton}) {
        button->onClick.Clear();
        button->GetEntity().SetActive(true);
    }
}

// With three entries and `chosen` 1, entry 1 gets a normal alpha of 0 and an active highlight,
// while entries 0 and 2 get the reverse. An index outside the list leaves no entry highlighted.
void ShowChoice(const ChoiceList& list, int chosen, std::string_view name) {
    list.selectionText->SetText(name);
    for (int index = 0; index < std::ssize(list.buttons); ++index) {
        list.buttons[index].normal->SetAlpha(index == chosen ? 0 : 1);
        list.buttons[index].highlight->GetEntity().SetActive(index == chosen);
    }
}

void ShowDocument(const DocumentWindow& window, std::string_view text) {
    window.content->SetText(text);
    window.panel->SetActive(true);
}

}  // namespace

void OptionsUIManager::OnCreate() {
    // An object that doesn't become the instance must not subscribe, or it would react to the same
    // events as the real one.
    if (!BecomeLastingInstance()) {
        return;
    }
    Events& events = Events::Get();
    events.OptionsRequest.Add(this, &OptionsUIManager::OptionsRequest);
    events.GameSceneOpened.Add(this, &OptionsUIManager::OnGameOpen);
    events.GameSceneClosed.Add(this, &OptionsUIManager::OnGameClose);
    events.OnLevelChanged.Add(this, &OptionsUIManager::OnChangeLevel);
    events.OtherSoldierReady.Add(this, &OptionsUIManager::UpdateOperationPlayerList);
    events.AuthSceneRequest.Add(this, &OptionsUIManager::LoadAuthScene);
    // Slider positions are stored when the screen closes, so quitting with the screen open has to
    // save them here.
    GetApp().quitting.Add(this, [this] { ui.pages->SaveMovedSliders(); });
}

void OptionsUIManager::OptionsRequest(OptionsRequestFrom origin) {
    // Marks the screen as open and leaves if it already was. A second request therefore changes
    // neither the open tab nor the choice between the exit and sign-out buttons.
    if (std::exchange(optionsPanelIsOn, true)) {
        return;
    }
    ui.exitToLobbyButton->SetActive(origin == OptionsRequestFrom::Match);
    ui.signoutAccountButton->SetActive(origin != OptionsRequestFrom::Match);
    ui.m_canvasRender.SetActive(true);
    ui.m_optionsRoot->SetActive(true);

    // The screen may outlive a sign-in, so its old content may belong to another account or language.
    ui.pages->AdjustSettingsUI();
    ui.account->SetAccountInformation();
    ui.operation->SetOperationTabVariables();
    SetLanguageAndRegionUI();

    switch (origin) {
        case OptionsRequestFrom::Menu: ui.tabManager->PreOpenReady(BasicTabIndex); break;
        case OptionsRequestFrom::Match: ui.tabManager->PreOpenReady(OperationTabIndex); break;
        case OptionsRequestFrom::GuestNotice: ui.tabManager->PreOpenReady(AccountTabIndex); break;
    }
}

// Also runs on a level change when the screen may already be closed, so each step has to tolerate
// being repeated. The panels and questions are closed too, so that the next opening doesn't start
// with one of them on top.
void OptionsUIManager::CloseOptions() {
    optionsPanelIsOn = false;
    ui.pages->SaveMovedSliders();
    ui.notification->Close();
    ui.account->OnClickCloseEmailLinkWindow();
    ui.account->OnClickCancelDeleteAccount();
    CloseLanguageAndRegionPanel();
    OnClickCloseTermsWindow();
    OnClickCloseUpdateNotes();
    ui.m_optionsRoot->SetActive(false);
    ui.m_canvasRender.SetActive(false);
}

void OptionsUIManager::OnChangeLevel() {
    CloseOptions();
    // The question about leaving is in the shared window, which CloseOptions doesn't touch.
    CloseLeaveWindow();
}

void OptionsUIManager::OnGameOpen() {
    inGame = true;
    SetInGameHideObject(false);
}

void OptionsUIManager::OnGameClose() {
    inGame = false;
    SetInGameHideObject(true);
}

/// Shows the tabs for the menu (true) or the operation tab (false).
void OptionsUIManager::SetInGameHideObject(bool state) {
    ExtensionMethods::SetAllActive(ui.inGameHideOptions, state);
    // The operation tab is shown exactly when the menu's entries are hidden, hence the negation.
    // Showing it also refreshes it from the room.
    ui.operation->SetShown(!state);
    ui.tabManager->OpenPanel(state ? "Basic" : "Operation");
}

void OptionsUIManager::UpdateOperationPlayerList() {
    ui.operation->UpdateOperationPlayerList();
}

void OptionsUIManager::Ask(std::string_view title, std::string_view description, std::function<void()> confirmed,
                           std::function<void()> cancelled) {
    Ui::ModalWindow& window = *ui.notification;
    SetQuestion(window, title, description);
    window.confirmButton->onClick.Add(&window, &Ui::ModalWindow::Close);
    window.confirmButton->onClick.Add(this, std::move(confirmed));
    // The language and region questions use this to bring back the list they closed before asking.
    // The resets have nothing to restore and pass no action.
    if (cancelled) {
        window.cancelButton->onClick.Add(this, std::move(cancelled));
    }
    window.Open();
}

// ---- Ways out

void OptionsUIManager::LoadAuthScene() {
    Events::Get().MainMenuClosed.Call();
    Kestrum::UI::LoadingSceneManager::Instance()->LoadAsynchronously(GameValues::AUTH_SCENE);
    if (const auto reports = Social::ReportManager::Instance()) {
        reports->GetEntity().Destroy();
    }
    // A change of scene doesn't remove a lasting object, so the screen destroys itself, as it did
    // with the report manager. This comes last because the object is on its way out afterwards.
    GetEntity().Destroy();
}

void OptionsUIManager::OnSignOutAccountOnClick() {
    // Without a main menu the tap has no effect.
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
    // Comes after the window's reset, so that the texts and buttons set here are the ones shown.
    SetQuestion(window, "leaveOperation", "leaveOperationInfo");
    window.cancelButton->onClick.Add(this, &OptionsUIManager::CloseLeaveWindow);
    window.confirmButton->onClick.Add(this, &OptionsUIManager::ConfrimLeaveOperation);
    window.Open();
    // Records that the shared window now holds this question. CloseLeaveWindow relies on it to
    // leave alone a notice that something else has put there.
    isAskingToLeave = true;
}

// Turns the question into a progress display: without buttons or handlers, leaving can't be
// confirmed twice or cancelled halfway. `isAskingToLeave` stays true, so the next level change
// closes the window.
void OptionsUIManager::ConfrimLeaveOperation() {
    Ui::ModalWindow& window = *Kestrum::UI::MainNotificationManager::Instance()->WindowNotification;
    const std::array buttons{window.confirmButton, window.cancelButton};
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
    Ask("resetAllOptions", "resetOptionsDesp", [this] { ConfirmResetAllOptions(); });
}

void OptionsUIManager::OnClickResetDynamicOptions() {
    const int tab = ui.tabManager->currentPanelIndex;
    // Only the tabs that are settings pages have a title. Tab 2 asks with "resetAudio", while the
    // operation tab (4) and the account tab (5) ask nothing. The cast needs the first tabs to be
    // in the order of SettingsPage.
    if (tab < std::ssize(ResetTitles)) {
        Ask(ResetTitles[tab], "resetOptionsDesp", [this, tab] { ResetDynamicOptions(static_cast<SettingsPage>(tab)); });
    }
}

void OptionsUIManager::ConfirmResetAllOptions() {
    ui.pages->Reset(std::nullopt);
}

void OptionsUIManager::ResetDynamicOptions(SettingsPage page) {
    ui.pages->Reset(page);
}

// ---- Language and region

void OptionsUIManager::SetLanguageAndRegionUI() {
    // The stored numbers double as positions in the button lists, so the buttons must keep the
    // order of the stored values.
    const OptionsData& data = OptionsManager::Instance()->optionsData;
    const std::string_view language = LocalizationSystem::NameKey(LocalizationSystem::GetLanguage());
    ShowChoice(ui.LanguagePanel, data.Language, LocalizationSystem::GetLocalisedValue(language));
    ShowChoice(ui.RegionPanel, data.CloudRegion, NetworkRegions::GetRegionString());
}

// Opening one list hides the other. A name that matches neither hides both.
void OptionsUIManager::LanguageAndRegionChange(const std::string& name) {
    ui.LanguagePanel.panel->SetVisible(name == "Language");
    ui.RegionPanel.panel->SetVisible(name == "Region");
}

void OptionsUIManager::CloseLanguageAndRegionPanel() {
    ui.LanguagePanel.panel->SetVisible(false);
    ui.RegionPanel.panel->SetVisible(false);
}

void OptionsUIManager::OnClickLanguageButton(int index) {
    // Tapping the current language does nothing, which spares the player a pointless new sign-in.
    if (index != OptionsManager::Instance()->optionsData.Language) {
        ShowChangeLanguageWindow(index);
    }
}

void OptionsUIManager::ShowChangeLanguageWindow(int selectionIndex) {
    CloseLanguageAndRegionPanel();
    Ask(
        "changeLanguage", "reLoginInfo", [this, selectionIndex] { ConfirmLanguageChange(selectionIndex); },
        [this] { LanguageAndRegionChange("Language"); });
}

void OptionsUIManager::ConfirmLanguageChange(int selectionIndex) {
    OptionsManager::Instance()->ChangeLanguage(selectionIndex);
    // Updates the overlays that last across scenes. Everything else is built again with the next scene.
    Events::Get().ChangeLanguageEvent.Call();
    LoadAuthScene();
}

void OptionsUIManager::OnClickRegionButton(int index) {
    // The region is checked only if it differs from the current one, and a region that fails the
    // check brings up no question.
    if (index != OptionsManager::Instance()->optionsData.CloudRegion &&
        Networking::RelayClientManager::CheckRegion(index)) {
        ShowChangeRegionWindow(index);
    }
}

void OptionsUIManager::ShowChangeRegionWindow(int selectionIndex) {
    CloseLanguageAndRegionPanel();
    Ask(
        "changeRegion", "reLoginInfoRegion", [this, selectionIndex] { ConfirmRegioneChange(selectionIndex); },
        [this] { LanguageAndRegionChange("Region"); });
}

void OptionsUIManager::ConfirmRegioneChange(int selectionIndex) {
    OptionsManager::Instance()->ChangeRegion(selectionIndex);
    // The open connection was made before the new region was stored, so it is dropped before the
    // sign-in scene loads.
    Online::Relay().Disconnect();
    LoadAuthScene();
}

// ---- Documents

void OptionsUIManager::OnClickReadTerms(int index) {
    // Any index other than the privacy notice's opens the user agreement's panel, but the text is
    // still fetched by the index itself.
    ShowDocument(index == TermsContent::Privacy ? ui.PrivacyPanel : ui.UserAgreementPanel,
                 TermsContent::Instance()->GetTerms(index, LocalizationSystem::GetLanguage()));
}

void OptionsUIManager::OnClickUpdateNotes() {
    ShowDocument(ui.UpdateNotesPanel, VersionManager::GetVersionNotes(LocalizationSystem::GetLanguage()));
}

void OptionsUIManager::OpenDirectUpdateNotes() {
    OptionsRequest(OptionsRequestFrom::Menu);
    OnClickUpdateNotes();
    // Makes closing the notes close the whole screen. Notes opened by the button on the screen
    // leave this false, and closing them returns to the settings.
    showsNotesAlone = true;
}

void OptionsUIManager::OnClickCloseTermsWindow() {
    // One handler serves both documents, so it hides both panels without asking which is open.
    ui.PrivacyPanel.panel->SetActive(false);
    ui.UserAgreementPanel.panel->SetActive(false);
}

void OptionsUIManager::OnClickCloseUpdateNotes() {
    ui.UpdateNotesPanel.panel->SetActive(false);
    // The flag is cleared before the call because CloseOptions calls this method again. The second
    // call finds false and stops, where a flag still set would make the two call each other
    // forever.
    if (std::exchange(showsNotesAlone, false)) {
        CloseOptions();
    }
}

}  // namespace Kestrum::Morvask2::Options
