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

/// The shell of the main menu, on the entity "Main Manager". It brings the menu up, switches its panels and the 3D
/// places behind them, keeps the player's record on the screen, and owns the windows that the panels share.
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

    // Who has asked for the room that is being joined.
    bool directJoinRoom = false;            ///< The player follows a friend.
    bool directJoinRoomFromInvite = false;  ///< The player has accepted an invitation.
    bool quickMatchJoin = false;            ///< Quick play, which sees to the outcome itself.

    void OnCreate() override;
    void OnStart() override;
    void OnDisable() override;

    /// Whether the start-up is through and the loading screen has lifted.
    bool IsReady() const { return isReady; }

    // ---- Panels

    /// Prepares the panel if it needs that, and then shows it. An unknown name changes nothing.
    void OpenPanel(const std::string& newPanel);
    /// Shows it at once.
    void DirectOpenPanel(const std::string& newPanel);
    void FriendProfileView();
    void ExitProfileView();
    void OpenOptions();
    void OpenReportPanel();
    void OpenStoreHelpPanel();
    /// The store, where it has room cards.
    void GoToRoomCardTab();
    void OnClickQuestNotification();

    // ---- The player's record on the screen

    void RefreshMoneyUIText();
    void RefreshRoomCardUITexts();
    void RefreshUsername();
    void OnClickChangeFlagButton();
    /// After a new flag has been saved.
    void OnChangeSelectedFlag();
    /// Shows the notices for guests, or takes them away.
    void CheckQuestNotification();
    void UpdateCurrentClanSummaryData(Clan::Summary summary);
    void UpdateCurrentClanIcon(Clan::Icon icon);
    /// Of the country flag or the clan's badge, which the player's soldier and vehicles wear.
    Signal<> insigniaChanged;

    // ---- Invitations

    /// Rebuilds the rows from the gateway's cache, and drops the invitations that have expired.
    void RefreshInbox();
    void AcceptOperationInvite(const std::string& opId);
    void RejectOperationInvite(const std::string& opId);
    /// While the list of invitations is open, its marker stays off.
    void SetInboxOpen(bool open);
    /// The friend notice has been tapped.
    void NotificationOnClickEvent();

    /// A friend request has come in, whichever panel is shown.
    Signal<> friendRequestArrived;
    /// The "Friends" panel has been asked for, and should be on its requests.
    Signal<> friendRequestsWanted;
    /// The "Store" panel has been asked for, and should be on its room cards.
    Signal<> roomCardsWanted;

    // ---- Shared windows, and the ways out of the menu

    /// A sign-out has begun: whatever follows the player's data must stop.
    Signal<> signOutBegan;

    /// Asks for a room as soon as the relay is ready, behind the question window's progress icon. Answers whether it
    /// could ask; the outcome is the room browser's.
    Task<bool> JoinWhenReady(std::string roomId);
    /// Tells that the connection is lost. Its button leads to the sign-in scene.
    void NetworkProblem();
    void ResetBuyPanel();
    void AccountLogoutRequest();
    /// Signs out without asking.
    void SignOutConfirmOnClick();
    /// The question window then belongs to the sign-out, until the scene goes.
    bool IsSigningOut() const { return signingOut.IsRunning(); }
    void LoadAuthScene();

private:
    Task<> StartMainMenuSetup();
    void TryAgainConnection();
    Task<> InitalizeMainMenu();
    Task<> ConnectRelayNetwork();
    void LeaveSilentRegion();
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
    std::string expectedPanel;  ///< The one that is being prepared.
    MenuScene currentActiveScene = MenuScene::Lobby;
    bool isReady = false;
    bool wearsOldItems = false;
    bool isInboxOpen = false;
    Routine signingOut;
};

}  // namespace Kestrum::Morvask2::GameManagement
