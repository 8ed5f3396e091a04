// The menu's start-up, and its panels.

#include "game/menu/shell/main_manager.h"

#include "engine/ui/group.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/modal_window.h"
#include "game/base/framework/events.h"
#include "game/base/framework/singleton.h"
#include "game/base/localization/localization_system.h"
#include "game/base/ui/main_menu_notification.h"
#include "game/base/ui/stray_taps.h"
#include "game/menu/reports/report_manager.h"
#include "game/menu/stage/menu_camera.h"
#include "game/services/gateway/db_manager.h"
#include "game/services/gateway/store_gateway.h"
#include "game/services/loading/loading_scene_manager.h"
#include "game/services/relay/relay_client_manager.h"
#include "game/services/settings/network_regions.h"
#include "online/replication/relay_service.h"

namespace Kestrum::Morvask2::GameManagement {

using UI::LoadingBarType;
using UI::LoadingSceneManager;

namespace {

/// How long the menu tries to reach the relay before it offers another region.
constexpr double PatienceSeconds = 10;
/// How long to wait after leaving the room of the last match.
constexpr double SettleSeconds = 2;

// Skips the text if there is no loading screen. Without a second argument, the bar stays as it is.
void ShowLoadingInfo(std::string_view key, LoadingBarType bar = LoadingBarType::DontChange) {
    if (const auto loading = LoadingSceneManager::Instance()) {
        loading->SetMenuLoadingInfo(LocalizationSystem::GetLocalisedValue(key), bar);
    }
}

}  // namespace

Ref<MainManager> MainManager::Instance() {
    return SceneInstance<MainManager>();
}

void MainManager::OnCreate() {
    Subscribe();
    // Unsubscribe ends only what Subscribe has added, so the handlers added here stay when
    // MainMenuClosed is called.
    relayClientManager->linkLost.Add(this, &MainManager::NetworkProblem);
    DBManager::Instance()->store->itemsChanged.Add(this, &MainManager::OnItemsChanged);
    DBManager::Instance()->store->itemsChanged.Add(this, [] {
        // Any change of the player's items ends the notice that a purchase is not equipped yet, because he has most
        // likely just equipped it.
        UI::MainMenuNotification::EndNotification(LocalizationSystem::GetLocalisedValue("notEquippedYet"));
    });
}

void MainManager::OnStart() {
    Events::Get().MainMenuOpened.Call();
    Events::Get().ChangeSensivityType.Call(GameValues::SensivitysType::Menu_Sensivitys);
    Start(StartMainMenuSetup());
}

// The call also reaches Unsubscribe, unless an earlier call of MainMenuClosed has already removed
// it.
void MainManager::OnDisable() {
    Events::Get().MainMenuClosed.Call();
}

// Each event added here needs its own RemoveAll in Unsubscribe, or the menu would still react to
// it after closing.
void MainManager::Subscribe() {
    Events& events = Events::Get();
    events.PanelReady.Add(this, &MainManager::PanelReady);
    events.ProgressPanelError.Add(this, &MainManager::PanelError);
    // OpenPanelFinish calls this event itself, so the menu changes its 3D scene as a listener of
    // its own signal.
    events.PanelChanged.Add(this, &MainManager::PanelChangedEventCallback);
    events.NewFriendInvite.Add(this, [this](const std::string& username) { Start(NewFriendInvite(username)); });
    events.OperationInvitesChanged.Add(this, [this] {
        RefreshInbox();
        // A new invitation moves the others down.
        Kestrum::UI::KeepFromStrayTaps(ui.inboxContent, Kestrum::UI::MovedBy::Others);
    });
    events.ChangeMoney.Add(this, &MainManager::RefreshMoneyUIText);
    events.ChangeRoomCard.Add(this, &MainManager::RefreshRoomCardUITexts);
    events.ChangeLocalClanData.Add(this, &MainManager::OnChangeLocalClanData);
    events.OnUsernameChange.Add(this, &MainManager::RefreshUsername);
    events.MainMenuClosed.Add(this, &MainManager::Unsubscribe);
}

/// Ends all reactions to events, because the menu closes some time before its scene is destroyed.
void MainManager::Unsubscribe() {
    Events& events = Events::Get();
    events.PanelReady.RemoveAll(this);
    events.ProgressPanelError.RemoveAll(this);
    events.PanelChanged.RemoveAll(this);
    events.NewFriendInvite.RemoveAll(this);
    events.OperationInvitesChanged.RemoveAll(this);
    events.ChangeMoney.RemoveAll(this);
    events.ChangeRoomCard.RemoveAll(this);
    events.ChangeLocalClanData.RemoveAll(this);
    events.OnUsernameChange.RemoveAll(this);
    // Runs inside the call of this very event, and makes a second call of MainMenuClosed harmless
    // for the menu.
    events.MainMenuClosed.RemoveAll(this);
}

// If the check fails, the routine ends here with the menu not ready. The confirm button of the
// loading screen's window then starts a whole new run through TryAgainConnection.
Task<> MainManager::StartMainMenuSetup() {
    ShowLoadingInfo("connectionInfo", LoadingBarType::Loop);
    if (co_await DBManager::Instance()->CheckInternetConnectionIfEnabled()) {
        ShowLoadingInfo("dataInfo");
        co_await InitalizeMainMenu();
    } else {
        const Ref<LoadingSceneManager> loading = LoadingSceneManager::Instance();
        loading->notificationWindow->confirmButton->onClick.Add(this, &MainManager::TryAgainConnection);
        loading->OpenkConnectionWithLoadScreen();
    }
}

void MainManager::TryAgainConnection() {
    const Ref<LoadingSceneManager> loading = LoadingSceneManager::Instance();
    // Each failed check adds the handler again. Without this line, two failures would leave two
    // handlers, and one tap would start two runs at once.
    loading->notificationWindow->confirmButton->onClick.Clear();
    loading->CloseNetworkNotificationSimple();
    Start(StartMainMenuSetup());
}

// Fills the menu from the player's record first, and declares it ready only after the relay has
// connected. A relay that can't be reached therefore keeps the loading screen up.
Task<> MainManager::InitalizeMainMenu() {
    SetupUI();
    SetupPlayer();
    // Started but not awaited, because the clan data may need several attempts and must not hold
    // up the lobby. The tag and the badge appear when they arrive.
    Start(InitClanData());
    ShowLoadingInfo("serverConnectInfo");
    co_await ConnectRelayNetwork();
    LobbyIsReady();
}

void MainManager::LobbyIsReady() {
    isReady = true;
    if (const auto loading = LoadingSceneManager::Instance()) {
        loading->LoadLevelFinish();
    }
    // Reads the mark and clears it in one step, so that one replaced region is reported once and
    // not at every later start of the menu.
    if (std::exchange(NetworkRegions::GetProblems().wasReplaced, false)) {
        UI::MainMenuNotification::SendNotification(LocalizationSystem::GetLocalisedValue("invalidRegion"),
                                                   UI::PlayerNotificationType::negative);
    }
}

Task<> MainManager::ConnectRelayNetwork() {
    // A connection that already exists may still be in the room of the last match, so the room is
    // left before the new attempts begin.
    if (relayClientManager->connectedMaster()) {
        Online::Relay().LeaveRoom();
        co_await Delay(SettleSeconds);
    }
    // Taken after the pause above, so those two seconds don't count towards the ten seconds of
    // patience.
    const double start = Time::Now();
    while (!co_await relayClientManager->TryConnect()) {
        // The time is checked after each failed attempt. Once ten seconds have passed, every
        // further failure shows the offer again, while the attempts go on behind it. If one of
        // them succeeds, the start continues as usual.
        if (Time::Now() - start >= PatienceSeconds) {
            LoadingSceneManager::Instance()->ShowUnreachableRegion([this] { LeaveUnreachableRegion(); });
        }
        co_await Delay(relayClientManager->RetrySeconds);
    }
    Online::Relay().SetSceneSync(true);
}

void MainManager::LeaveUnreachableRegion() {
    // Ends the attempts of ConnectRelayNetwork, which would otherwise go on while the sign-in
    // scene is being requested.
    StopRoutines();
    NetworkRegions::GetProblems().isUnreachable = true;
    LoadAuthScene();
}

// Only notes the index of the wanted panel; nothing changes on the screen. An unknown name leaves
// the earlier index in place and returns false.
bool MainManager::SelectPanel(const std::string& name) {
    const auto found = std::ranges::find(ui.panels, name, &MainPanelItem::panelName);
    if (found != ui.panels.end()) {
        newPanelIndex = static_cast<int>(found - ui.panels.begin());
    }
    return found != ui.panels.end();
}

void MainManager::OpenPanel(const std::string& newPanel) {
    if (!SelectPanel(newPanel) || newPanelIndex == currentPanelIndex) {
        return;
    }
    // A panel with a prepare function is shown later, when PanelReady reports its name. The others
    // are shown at once.
    if (ui.panels[newPanelIndex].prepare) {
        OpenPanelRequest(ui.panels[newPanelIndex]);
    } else {
        OpenPanelFinish();
    }
}

void MainManager::OpenPanelRequest(const MainPanelItem& panel) {
    // Must be set before prepare is called, because the panel may report that it is ready during
    // that very call, and PanelReady ignores a name that isn't expected.
    expectedPanel = panel.panelName;
    ui.loadingPanel->SetActive(true);
    panel.prepare();
}

// Unlike OpenPanel, this also goes through for the panel that is already shown, and calls
// PanelChanged again.
void MainManager::DirectOpenPanel(const std::string& newPanel) {
    if (SelectPanel(newPanel)) {
        OpenPanelFinish();
    }
}

void MainManager::PanelReady(const std::string& panel) {
    // If the player asks for a second panel that needs preparing while the first is still loading,
    // the second name replaces the first, and the late answer of the first is dropped here.
    if (panel == expectedPanel) {
        OpenPanelFinish();
    }
}

void MainManager::PanelError() {
    // The failed panel is no longer expected, so a late PanelReady for it has no effect. The
    // loading panel is closed here because OpenPanel returns early if the lobby is already shown.
    expectedPanel.clear();
    ui.loadingPanel->SetActive(false);
    OpenPanel(Panels::Lobby);
}

void MainManager::OpenPanelFinish() {
    // Clears the expected name, so that a repeated PanelReady does nothing. The loading panel is
    // closed only if a preparation was under way.
    if (!std::exchange(expectedPanel, {}).empty()) {
        ui.loadingPanel->SetActive(false);
    }
    // The old panel must be hidden before the index changes, since the index is the only record of
    // which one is visible.
    ui.panels[currentPanelIndex].canvasGroup->SetVisible(false);
    currentPanelIndex = newPanelIndex;
    const MainPanelItem& shown = ui.panels[currentPanelIndex];
    shown.canvasGroup->SetVisible(true);
    currentActivePanel = shown.panelName;

    if (currentActivePanel == Panels::Profile) {
        menuCameraAnimation->OnOpenProfile();
    } else {
        menuCameraAnimation->OnOpenLobby();
    }
    // Called last, because listeners read the new state: OnItemsChanged checks currentActivePanel,
    // and the scene is chosen by currentPanelIndex.
    Events::Get().PanelChanged.Call();
}

void MainManager::PanelChangedEventCallback() {
    // OnItemsChanged clears the mark only in the lobby. If an item changes in the store and the
    // player goes on to the friends panel, the mark stays set until he returns to the lobby.
    if (wearsOldItems) {
        OnItemsChanged();
    }
    OpenMenuScene(ui.panels[currentPanelIndex].scene);
}

// Panels that share a scene switch without turning it off and on. The vector needs an entry for
// each MenuScene value in use, because at() throws for a missing one.
void MainManager::OpenMenuScene(MenuScene nextScene) {
    if (nextScene != currentActiveScene) {
        menuScenes.at(static_cast<std::size_t>(currentActiveScene))->SetActive(false);
        menuScenes.at(static_cast<std::size_t>(nextScene))->SetActive(true);
        currentActiveScene = nextScene;
    }
}

// This scene is switched on its own: currentActiveScene and the current panel stay as they are, so
// ExitProfileView has nothing to restore.
void MainManager::FriendProfileView() {
    friendProfileScene->SetActive(true);
}

void MainManager::ExitProfileView() {
    friendProfileScene->SetActive(false);
}

void MainManager::OpenOptions() {
    Events::Get().OptionsRequest.Call(OptionsRequestFrom::Menu);
}

void MainManager::OpenReportPanel() {
    Social::ReportManager::Instance()->OpenGeneralReport();
}

void MainManager::OpenStoreHelpPanel() {
    Social::ReportManager::Instance()->OpenStoreReport();
}

void MainManager::GoToRoomCardTab() {
    OpenPanel(Panels::Store);
    // Also called while the store is still being prepared, so a listener can't assume that the
    // panel is visible yet.
    roomCardsWanted.Call();
}

// Uses the same request as OpenOptions. Only the argument tells the receiver that it came from the
// notice for guests.
void MainManager::OnClickQuestNotification() {
    Events::Get().OptionsRequest.Call(OptionsRequestFrom::GuestNotice);
}

}  // namespace Kestrum::Morvask2::GameManagement
