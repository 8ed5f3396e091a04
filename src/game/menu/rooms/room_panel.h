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

/// What takes the browser's place while a room is set up, and in the room until its match begins.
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
    std::vector<Ref<Entity>> roomParts;   ///< Shown only once it does.
    Ref<Entity> startButton;              ///< The commander's.
    Ref<Entity> awaitComText;             ///< Everyone else's.

    /// From the moment a room is joined, which is before its players have been read and the panel shows.
    bool IsInRoom() const { return inRoom; }
    /// In a room, or setting one up.
    bool IsInUse() const { return inRoom || mode != Mode::Hidden; }

    // ---- Before the room exists

    void CreateOperationOnClick();
    void ExitRoomCreationScene();
    void OnClickCreate();
    void ShowPrice();

    // ---- In the room

    /// Takes the player into the room that the relay has just joined or created.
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
    void TellOfLostRoom();

    void StartGameConfirmButton();
    void OnEvent(const Online::RoomEvent& event);
    void BeginStart(double seconds);
    Task<> WaitToGetReady(double seconds);
    void ShowLoadingScreen();
    Task<> LoadGameScene();

    Mode mode = Mode::Hidden;
    bool inRoom = false;
    bool hasJoinFailed = false;
    bool isLeaving = false;  ///< By the player's own wish.
    bool isLoadingScreenUp = false;
    Routine joining;
    Routine starting;
};

}  // namespace Kestrum::Networking
