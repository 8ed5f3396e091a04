#pragma once

#include <vector>

#include "engine/ui/forward.h"
#include "game/menu/shell/main_manager.h"

namespace Online {
struct RoomEvent;
}

namespace Kestrum::UI {
class TabManager;
}

namespace Kestrum::Networking {

class RoomBrowser;
class RoomCreation;
class RoomInvitePanel;
class RoomOptionsView;
class RoomPlayerList;

/// The panel in which the player sets up a room, or waits in a room for the match. It replaces the room browser.
class RoomPanel final : public Component {
public:
    Ref<Morvask2::GameManagement::MainManager> mainManager;
    Ref<RoomBrowser> browser;
    Ref<RoomCreation> creation;
    Ref<RoomOptionsView> options;
    Ref<RoomPlayerList> players;
    Ref<RoomInvitePanel> invitations;

    Ref<Ui::Group> operationsMain;  ///< The browser's page.
    Ref<Ui::Group> operationRoom;
    Ref<UI::TabManager> operationRoomTabManager;
    Ref<Ui::Text> operationNameText;
    Ref<Ui::TextInput> operationNameInput;
    Ref<Ui::Text> roomIdText;
    Ref<Ui::Text> roomCardText;
    std::vector<Ref<Entity>> setupParts;  ///< Shown only before the room exists.
    std::vector<Ref<Entity>> roomParts;   ///< Shown only when the room exists.
    Ref<Entity> startButton;              ///< Shown to the commander.
    Ref<Entity> awaitComText;             ///< Shown to everyone else.

    /// Whether the player has joined a room. The panel shows only later, when the room's players have been read.
    bool IsInRoom() const { return inRoom; }
    /// Whether the player is in a room or sets one up.
    bool IsInUse() const { return inRoom || mode != Mode::Hidden; }

    // ---- Before the room exists

    void CreateOperationOnClick();
    void ExitRoomCreationScene();
    void OnClickCreate();
    void ShowPrice();

    // ---- In the room

    /// Shows the room that the relay has just joined or created.
    void Enter();
    void OnClickBack();
    void OnStartGameButtonClicked();

    void OnCreate() override;

private:
    enum class Mode { Hidden, Setup, Room };

    void SetMode(Mode next);
    void ResetRoomUI();
    void RefreshCommander();
    Task<> JoinRoomFinish();
    void SetRoomUI(const std::string& roomName, const std::string& roomId);
    void ExitRoomButtonEvent();
    void ConfirmLeaveOperation();
    void OnLeftRoom();
    Task<> LeaveRoomFinish();
    void ShowRoomLost();

    void StartGameConfirmButton();
    void OnEvent(const Online::RoomEvent& event);
    void BeginStart(double seconds);
    Task<> WaitToGetReady(double seconds);
    void ShowLoadingScreen();
    Task<> LoadGameScene();

    Mode mode = Mode::Hidden;
    bool inRoom = false;
    bool hasJoinFailed = false;
    bool isLeaving = false;  ///< The player has chosen to leave.
    bool isLoadingScreenUp = false;
    Routine joining;
    Routine starting;
};

}  // namespace Kestrum::Networking
