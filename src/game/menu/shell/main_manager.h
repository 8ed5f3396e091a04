#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/core/signal.h"
#include "game/menu/widgets/menu_ui_elements.h"
#include "rules/clan_records.h"

namespace Kestrum::Networking {
class RelayClientManager;
}

namespace Kestrum::Morvask2 {

class PlayerVisiualManager;

namespace Item {
class AllWeaponMenuManager;
}

namespace Menu {
class MenuCameraAnimation;
}

}  // namespace Kestrum::Morvask2

namespace Kestrum::Morvask2::GameManagement {

/// The main menu, on the entity "Main Manager". It starts the menu, switches its panels and the 3D scenes behind them,
/// shows the player's record, and owns the windows that several panels share.
class MainManager final : public Component {
public:
    /// Empty outside the menu.
    static Ref<MainManager> Instance();

    UIElements ui;
    std::vector<Ref<Entity>> menuScenes;  ///< By MenuScene.
    Ref<Entity> friendProfileScene;
    Ref<PlayerVisiualManager> lobbySoldier;
    Ref<Item::AllWeaponMenuManager> lobbyWeapons;
    Ref<Menu::MenuCameraAnimation> menuCameraAnimation;
    Ref<Networking::RelayClientManager> relayClientManager;

    std::string currentActivePanel = Panels::Lobby;
    std::optional<Clan::Summary> currentClanSummary;
    std::optional<Clan::Icon> currentClanIcon;

    // Why the player is joining a room.
    bool directJoinRoom = false;            ///< The player follows a friend.
    bool directJoinRoomFromInvite = false;  ///< The player has accepted an invitation.
    bool quickMatchJoin = false;            ///< Quick play is joining, and handles the relay's answer itself.

    void OnCreate() override;
    void OnStart() override;
    void OnDisable() override;

    /// Whether the start is complete and the loading screen has closed.
    bool IsReady() const { return isReady; }

    // ---- Panels

    /// Opens a panel, after preparing it if necessary. Does nothing for an unknown name.
    void OpenPanel(const std::string& newPanel);
    /// Opens a panel without preparing it.
    void DirectOpenPanel(const std::string& newPanel);
    void FriendProfileView();
    void ExitProfileView();
    void OpenOptions();
    void OpenReportPanel();
    void OpenStoreHelpPanel();
    /// Opens the store's tab with room cards.
    void GoToRoomCardTab();
    void OnClickQuestNotification();

    // ---- The player's record on the screen

    void RefreshMoneyUIText();
    void RefreshRoomCardUITexts();
    void RefreshUsername();
    void OnClickChangeFlagButton();
    /// Updates the menu after a new flag has been saved.
    void OnChangeSelectedFlag();
    /// Shows or hides the notices for guests.
    void CheckQuestNotification();
    void UpdateCurrentClanSummaryData(Clan::Summary summary);
    void UpdateCurrentClanIcon(Clan::Icon icon);
    /// The player's country flag or clan badge has changed. His soldier and vehicles show it.
    Signal<> insigniaChanged;

    // ---- Invitations

    /// Rebuilds the rows from the gateway's cache, and drops the invitations that have expired.
    void RefreshInbox();
    void AcceptOperationInvite(const std::string& opId);
    void RejectOperationInvite(const std::string& opId);
    /// Opens or closes the list of invitations. The marker for new ones stays off while the list is open.
    void SetInboxOpen(bool open);
    /// Called when the player taps the notice about a friend request.
    void NotificationOnClickEvent();

    /// A friend request has come in, whichever panel is shown.
    Signal<> friendRequestArrived;
    /// The panel "Friends" should show its requests.
    Signal<> friendRequestsWanted;
    /// The panel "Store" should show its room cards.
    Signal<> roomCardsWanted;

    // ---- Shared windows, and the ways out of the menu

    /// A sign-out has begun. The player's data can still be changed, but must no longer be followed.
    Signal<> signOutBegan;

    /// Connects to the relay while the question window shows its progress icon, and then asks to join a room. Returns
    /// false if the connection has failed. The room browser handles the relay's answer.
    Task<bool> JoinWhenReady(std::string roomId);
    /// Tells the player that the connection is lost. The button leads to the sign-in scene.
    void NetworkProblem();
    void ResetBuyPanel();
    void AccountLogoutRequest();
    /// Signs out without asking.
    void SignOutConfirmOnClick();
    /// Whether a sign-out is running. Until the scene ends, the question window must not be used for anything else.
    bool IsSigningOut() const { return signingOut.IsRunning(); }
    void LoadAuthScene();

private:
    Task<> StartMainMenuSetup();
    void TryAgainConnection();
    Task<> InitalizeMainMenu();
    Task<> ConnectRelayNetwork();
    void LeaveUnreachableRegion();
    void LobbyIsReady();
    void Subscribe();
    void Unsubscribe();

    bool SelectPanel(const std::string& name);
    void OpenPanelRequest(const MainPanelItem& panel);
    void OpenPanelFinish();
    void PanelReady(const std::string& panel);
    void PanelError();
    void PanelChangedEventCallback();
    void OpenMenuScene(MenuScene nextScene);

    void SetupUI();
    void SetTexts();
    void RefreshRank();
    void SetDynmaicIcons();
    void SetExperienceBars();
    void RefreshCurrentSelectedFlagUI();
    void SetupPlayer();
    void WearOwnItems();
    void OnItemsChanged();
    void RefreshCharacterFlag();
    Task<> InitClanData();
    void OnChangeLocalClanData();
    void ResetPlayerClanUI();
    void RefreshCharacterClanFlag();

    Task<> NewFriendInvite(std::string username);
    void ConfirmNetworkError();
    Task<> SignOut();

    int currentPanelIndex = 0;
    int newPanelIndex = 0;
    std::string expectedPanel;  ///< The panel that is being prepared.
    MenuScene currentActiveScene = MenuScene::Lobby;
    bool isReady = false;
    bool wearsOldItems = false;
    bool isInboxOpen = false;
    Routine signingOut;
};

}  // namespace Kestrum::Morvask2::GameManagement
