/*
 * Takes the player from setting up a room, through waiting in it, to the loading of the match, and
 * back to the browser when the room is left. Enter starts the `joining` routine, which reads the
 * room and then shows it. The commander's confirmation or his event starts the `starting` routine,
 * which waits and opens the loading screen. Each departure ends in OnLeftRoom, which stops both
 * routines and uses the flags set along the way to decide what the player is told. Those flags
 * must therefore be set before the relay is asked to leave.
 */
#include "game/menu/rooms/room_panel.h"

#include "engine/ui/ui.h"
#include "game/base/framework/events.h"
#include "game/base/localization/localization_system.h"
#include "game/base/sound/music_manager.h"
#include "game/base/sound/ui_sound_manager.h"
#include "game/base/ui/widgets/question_window.h"
#include "game/base/ui/widgets/tab_manager.h"
#include "game/menu/rooms/matchmaking_manager.h"
#include "game/menu/rooms/room_browser.h"
#include "game/menu/rooms/room_creation.h"
#include "game/menu/rooms/room_invite_panel.h"
#include "game/menu/rooms/room_options_view.h"
#include "game/menu/rooms/room_players.h"
#include "game/services/chat/main_chat_manager.h"
#include "game/services/gateway/db_manager.h"
#include "game/services/loading/loading_scene_manager.h"
#include "game/services/relay/relay_client_manager.h"
#include "game/services/rooms/game_values.h"
#include "online/replication/relay_service.h"
#include "rules/user_tree.h"

namespace Kestrum::Networking {

using namespace Morvask2;
using namespace Rules::RoomKeys;
using Online::Relay;
using UI::LoadingSceneManager;
using UI::Sound::SoundType;
using UI::Sound::UISoundManager;

namespace {

// The commander waits longer, so that the members' loading screens open before he loads the match.
constexpr double MemberReadySeconds = 5;
constexpr double CommanderReadySeconds = 5.5;

void SetMenuMusic(bool on) {
    if (const auto music = MusicManager::Instance()) {
        music->SetMusic(on);
    }
}

}  // namespace

void RoomPanel::OnCreate() {
    Relay().roomLeft.Add(this, &RoomPanel::OnLeftRoom);
    Relay().eventReceived.Add(this, &RoomPanel::OnEvent);
    Relay().masterSwitched.Add(this, [this](Online::PlayerRef) { RefreshCommander(); });
}

// Switches the visible parts as a whole. RefreshCommander must run after `mode` is set, because
// the start button and the waiting text depend on it.
void RoomPanel::SetMode(Mode next) {
    mode = next;
    operationsMain->SetVisible(mode == Mode::Hidden);
    operationRoom->SetVisible(mode != Mode::Hidden);
    for (const Ref<Entity>& part : setupParts) {
        part->SetActive(mode == Mode::Setup);
    }
    for (const Ref<Entity>& part : roomParts) {
        part->SetActive(mode == Mode::Room);
    }
    RefreshCommander();
}

void RoomPanel::RefreshCommander() {
    startButton->SetActive(mode == Mode::Room && Relay().IsMaster());
    awaitComText->SetActive(mode == Mode::Room && !Relay().IsMaster());
}

// Puts `options` and `players` back into their state outside a room, so their FollowRoom calls
// must come after this one.
void RoomPanel::ResetRoomUI() {
    operationRoomTabManager->ResetTabs();
    operationNameInput->SetText("");
    options->Reset();
    players->ClearPlayerListView();
    invitations->CloseInvitePanel();
}

// ---- Before the room exists

void RoomPanel::CreateOperationOnClick() {
    ResetRoomUI();
    // Shows the price known so far at once, while the refresh runs on as a routine of `creation`.
    ShowPrice();
    creation->Start(creation->RefreshPrice());
    // The operator may have granted cards since the record was read.
    DBManager::Instance()->RefreshMoney();
    SetMode(Mode::Setup);
}

void RoomPanel::ShowPrice() {
    roomCardText->SetText(std::to_string(creation->Price()));
}

void RoomPanel::ExitRoomCreationScene() {
    DBManager::Instance()->JoinGameFromLobby = false;
    SetMode(Mode::Hidden);
}

void RoomPanel::OnClickCreate() {
    creation->CreateRoomRequest(NewRoom(options->Chosen(), options->ChosenMaxPlayers(), operationNameInput->GetText()));
}

// ---- Entering and leaving

void RoomPanel::Enter() {
    // Clears what the last stay left behind. Otherwise LeaveRoomFinish could take the loss of this
    // room for an intended departure or a failed join.
    inRoom = true;
    isLeaving = false;
    hasJoinFailed = false;
    mainManager->GetEntity().GetInChildren<GameManagement::MatchmakingManager>()->ClosePlaySelection();
    SetMenuMusic(false);
    if (const auto chat = Comms::MainChatManager::Instance()) {
        chat->CreateOrJoinRoomChannel();
    }
    DBManager::Instance()->JoinGameFromLobby = true;
    // The conversion is safe, because the relay only opens rooms whose name has six digits.
    DBManager::Instance()->SetPlayerOnlineStatus(std::stoi(Relay().CurrentRoom()->name));
    joining = Start(JoinRoomFinish());
}

// Reads the room in stages, with a check after each wait, because the match may start or the
// player may leave in between. The panel opens only when the settings, the description and the
// players' profiles have all been read.
Task<> RoomPanel::JoinRoomFinish() {
    const Ref<const Online::Room> room = Relay().CurrentRoom();
    const std::optional<RoomSettings> settings = RoomSettings::Read(room->properties);
    const std::optional<std::string> description = room->properties.Get<std::string>(ROOM_DESCRIPTION);
    ResetRoomUI();
    if (settings) {
        options->FollowRoom(*settings, room->maxPlayers);
    }
    // If the room's match is running, the next frame loads its scene.
    co_await NextFrame();
    if (GetApp().GetScenes().IsLoading()) {
        ShowLoadingScreen();
        co_return;
    }
    const bool hasPlayers = co_await players->FollowRoom();
    // Either the player is out of the room or the match is already loading, so the panel must not
    // open any more.
    if (!Relay().InRoom() || GetApp().GetScenes().IsLoading()) {
        co_return;
    }
    if (!hasPlayers || !settings || !description) {
        // Must be set before leaving, because LeaveRoomFinish reads it to keep the message below
        // on the screen.
        hasJoinFailed = true;
        Relay().LeaveRoom();
        browser->SetJoinRoomFaildWindow(RoomBrowser::UnreadableRoom);
        co_return;
    }

    // If the start was announced while the profiles were being read, the window now shows the
    // start's progress and must stay.
    if (!starting.IsRunning()) {
        mainManager->ui.roomMainPanel->Dismiss();
    }
    SetRoomUI(*description, room->name);
    mainManager->DirectOpenPanel(Panels::Operation);
}

void RoomPanel::SetRoomUI(const std::string& roomName, const std::string& roomId) {
    operationNameText->SetLiteral(roomName);
    roomIdText->SetText("ID:" + roomId);
    SetMode(Mode::Room);
    browser->ResetOperationPanel();
}

void RoomPanel::OnClickBack() {
    if (inRoom) {
        ExitRoomButtonEvent();
    } else {
        ExitRoomCreationScene();
    }
}

void RoomPanel::ExitRoomButtonEvent() {
    // The relay's list includes the local player, so one entry means that nobody else is there.
    const bool isAlone = Relay().Players().size() < 2;
    mainManager->ui.roomMainPanel->Ask(
        "leaveOperation", LocalizationSystem::GetLocalisedValue(isAlone ? "closeRoomInfo" : "leaveOperationInfo"),
        [this] { ConfirmLeaveOperation(); });
}

void RoomPanel::ConfirmLeaveOperation() {
    mainManager->ui.roomMainPanel->ShowProgress();
    // Marks the departure as intended before it happens. Without this, LeaveRoomFinish could
    // report a lost room.
    isLeaving = true;
    creation->EndOwnRoom();
    Relay().LeaveRoom();
}

void RoomPanel::OnLeftRoom() {
    // Handles each stay once: the exchange clears `inRoom`, so a repeated notice returns here.
    if (!std::exchange(inRoom, false)) {
        return;
    }
    joining.Stop();
    starting.Stop();
    // A scene that is already loading replaces the menu, so there is nothing to restore.
    if (GetApp().GetScenes().IsLoading()) {
        return;
    }
    DBManager::Instance()->JoinGameFromLobby = false;
    DBManager::Instance()->SetPlayerOnlineStatus(Rules::InMenu);
    SetMode(Mode::Hidden);
    ResetRoomUI();
    SetMenuMusic(true);
    if (std::exchange(isLoadingScreenUp, false)) {
        // The menu has closed for the match and cannot open again, so the player must sign in again.
        LoadingSceneManager::Instance()->LoadLevelFinish();
        mainManager->ui.roomMainPanel->Dismiss();
        mainManager->NetworkProblem();
    } else {
        Start(LeaveRoomFinish());
    }
}

// Returns the player to the lobby and settles what the window shows. A failed join or a sign-out
// keeps the present window, an unexpected loss shows a failure, and an intended departure closes
// the progress window once the lobby has been entered.
Task<> RoomPanel::LeaveRoomFinish() {
    const Routine entering = browser->ReJoinLobby();
    // Waits for `disconnected`, which follows `roomLeft`, because only then is HasHungUp correct.
    co_await NextFrame();
    // The message about a failed join must stay until the player has read it.
    const bool isTold = hasJoinFailed || mainManager->IsSigningOut();
    if (!isTold && !isLeaving && !mainManager->relayClientManager->HasHungUp()) {
        ShowRoomLost();
        co_return;
    }
    co_await Until([&] { return !entering.IsRunning(); });
    if (!isTold) {
        mainManager->ui.roomMainPanel->Dismiss();
    }
}

void RoomPanel::ShowRoomLost() {
    std::string text = LocalizationSystem::GetLocalisedValue("roomLostInfo");
    if (creation->Price() == 0) {
        text += " " + LocalizationSystem::GetLocalisedValue("createFailedInfo");
    }
    mainManager->ui.roomMainPanel->ShowFailure("networkProblem", text);
}

// ---- Starting the match

void RoomPanel::OnStartGameButtonClicked() {
    mainManager->ui.roomMainPanel->Ask("startGame", LocalizationSystem::GetLocalisedValue("startGameInfo"),
                                       [this] { StartGameConfirmButton(); });
}

void RoomPanel::StartGameConfirmButton() {
    // Checks again, because the commander can change while the question is open.
    if (Relay().IsMaster()) {
        // Closes the room before the start is announced. The event goes only to the others, so the
        // commander begins his own wait directly.
        Relay().SetRoomOpen(false);
        Relay().RaiseEvent(START_OP_EVENT_CODE, true, Online::Receivers::Others);
        BeginStart(CommanderReadySeconds);
    }
}

void RoomPanel::OnEvent(const Online::RoomEvent& event) {
    // Accepts the start only from the current commander. An event without a sender is ignored.
    if (inRoom && event.code == START_OP_EVENT_CODE && event.info.sender && event.info.sender->isMaster) {
        BeginStart(MemberReadySeconds);
    }
}

void RoomPanel::BeginStart(double seconds) {
    // The routine covers the delay and the wait for the scene, so a second start during either one
    // neither restarts the countdown nor opens another loading screen.
    if (starting.IsRunning()) {
        return;
    }
    UISoundManager::RequestUISound(SoundType::Login);
    mainManager->ui.roomMainPanel->ShowProgress("startOperationInfo",
                                                LocalizationSystem::GetLocalisedValue("pleaseWait"));
    starting = Start(WaitToGetReady(seconds));
}

Task<> RoomPanel::WaitToGetReady(double seconds) {
    co_await Delay(seconds);
    co_await LoadGameScene();
}

// Needs a current room, whose properties the loading screen receives. The flag tells OnLeftRoom
// that the menu has closed and cannot simply be shown again.
void RoomPanel::ShowLoadingScreen() {
    Events::Get().MainMenuClosed.Call();
    LoadingSceneManager::Instance()->LoadLevelInGame(Relay().CurrentRoom()->properties);
    isLoadingScreenUp = true;
}

Task<> RoomPanel::LoadGameScene() {
    UISoundManager::RequestUISound(SoundType::Logout);
    ShowLoadingScreen();
    // Waits for the commander to load the match, or to leave so that this player can become the commander and load it.
    const bool isMaster = co_await UntilOrTimeout([] { return Relay().IsMaster(); }, LongestSceneWait);
    if (GetApp().GetScenes().IsLoading()) {
        co_return;
    }
    // For the commander the condition holds at once. A member who takes over during the wait loads
    // the map that his widgets show, since they have followed the room. If the wait times out, he
    // leaves, and OnLeftRoom closes the loading screen and reports a network problem.
    if (isMaster) {
        LoadMatchScene(options->Chosen().map);
    } else {
        Relay().LeaveRoom();
    }
}

}  // namespace Kestrum::Networking
