#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/scene/template.h"
#include "engine/ui/forward.h"
#include "game/menu/shell/main_manager.h"
#include "game/services/rooms/room_settings.h"

namespace Kestrum::UI {
class SwitchUI;
}

namespace Kestrum::Networking {

class RoomBrowser;
class RoomPanel;

class RoomListEntry final : public Component {
public:
    Ref<Ui::Text> RoomNameText;
    Ref<Ui::Text> RoomPlayersText;
    Ref<Ui::Text> TypeText;
    Ref<Ui::Text> creatorText;
    Ref<Ui::Text> mapText;
    Ref<Ui::Text> roomIdText;
    Ref<Ui::Image> mapImage;
    Ref<Entity> friendIcon;
    Ref<Entity> notStartIcon;
    Ref<Entity> opStartedIcon;
    Ref<Entity> voiceSupportIcon;
    std::vector<Ref<Entity>> tasks;  ///< By TaskType.

    void Initialize(const ListedRoom& room, bool friendOperation, RoomBrowser& owner);
    void OnClickButton();

private:
    Ref<RoomBrowser> clientManager;
    std::string roomName;
    std::string roomDespc;
};

/// The list of co-operative rooms in the panel "Operation". It also handles all joins except for those of quick play,
/// even when the player follows a friend or an invitation.
class RoomBrowser final : public Component {
public:
    /// The error code if the properties or players of a joined room could not be read.
    static constexpr std::int16_t UnreadableRoom = 9911;

    struct Filters {
        Ref<UI::SwitchUI> mod_sandboxSwitch;
        Ref<UI::SwitchUI> map_marushaSwitch;  ///< Map 0.
        Ref<UI::SwitchUI> map_orlavaSwitch;   ///< Map 1.
        Ref<UI::SwitchUI> st_notStart;
        Ref<UI::SwitchUI> st_OpStart;
    };

    Ref<Morvask2::GameManagement::MainManager> mainManager;
    Ref<RoomPanel> roomPanel;

    Ref<Entity> listContent;
    Template roomListEntry;
    Ref<Entity> loadingOperationsList;
    Ref<Entity> notFoundOperation;
    Ref<Ui::TextInput> roomIdInput;
    /// "List Minimize" makes room for the filters, and "List Expand" fills it.
    Ref<Ui::Animator> operationBrowserAnim;
    Filters filters;

    /// Enters the lobby, and then raises `PanelReady`.
    Task<> OpenOperationPanel();
    void ExitOperationPanel();
    /// Leaves the lobby, and resets the browser.
    void ClearOperationSystem();
    void ResetOperationPanel();
    /// Enters the relay's lobby again after the player has left a room, could not enter one, or has lost the
    /// connection. Does nothing unless the browser is shown, and stops when the player leaves the browser.
    Routine ReJoinLobby();

    void OperationsFilterButton();
    void FiltersChangeEvent();

    void ClickRoomEntry(const std::string& roomName, const std::string& roomDespc);
    void JoinRoomWithID();
    void SetJoinRoomFaildWindow(std::int16_t returnCode);

    void OnCreate() override;

private:
    struct CachedRoom {
        ListedRoom room;
        Ref<RoomListEntry> row;  ///< Empty until the room first passes the filters.
    };

    bool IsShown() const { return mainManager->currentActivePanel == Morvask2::Panels::Operation; }
    void OnPanelChanged();
    void SetOperationBrowserPanel(bool state);
    void OnDisconnected(Online::DisconnectCause cause);
    Task<> EnterLobbyAgain();
    Task<> ShowNewFriendsRooms();

    void AwaitRoomList();
    void UpdateCachedRoomList(const std::vector<Online::RoomListing>& changed);
    /// Updates a room's row. The row keeps its place, because nobody could tap rows that always move.
    void UpdateRow(CachedRoom& cached);
    void ShowListState();
    bool PassesFilters(const ListedRoom& room, bool isFriend) const;

    void ConfirmJoinOperation(const std::string& roomName);
    Task<> Join(std::string roomName);
    bool IsJoinAwaited() const;
    void ForgetJoin();
    void OnJoinedRoom();
    void OnJoinRoomFailed(const Online::JoinFailure& failure);

    std::map<std::string, CachedRoom> cachedRoomList;
    bool hasRoomList = false;
    bool filtersPanel = false;
    bool wasShown = false;
    bool isJoining = false;
    Routine reentering;
};

}  // namespace Kestrum::Networking
