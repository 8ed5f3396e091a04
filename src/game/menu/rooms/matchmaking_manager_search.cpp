// Quick play: join any open quick room of the chosen kind, or else open one.

#include "engine/core/log.h"
#include "engine/ui/widgets/modal_window.h"
#include "game/base/framework/events.h"
#include "game/menu/rooms/matchmaking_manager.h"
#include "game/menu/shell/main_manager.h"
#include "game/services/loading/loading_scene_manager.h"
#include "game/services/record/user_data.h"
#include "game/services/relay/relay_client_manager.h"
#include "game/services/rooms/game_values.h"
#include "game/services/rooms/room_settings.h"
#include "online/replication/relay_service.h"

namespace Kestrum::Morvask2::GameManagement {

using Online::Relay;
using UI::LoadingSceneManager;
using namespace Rules::RoomKeys;

namespace {

/// How long quick play waits before it asks the relay for a room. Other players do not notice when the player cancels
/// during this time.
constexpr double ReadinessSeconds = 5;
constexpr int QuickRoomSize = 6;

Online::RelayValue Byte(int value) {
    return static_cast<std::uint8_t>(value);
}

bool IsDeathmatch(int mode) {
    return mode == static_cast<int>(GameValues::GameMode::TDM);
}

/// A deathmatch has no voice, so the player's choice does not matter there.
Online::RelayTable KindOfRoom(int mode, int map, int voice) {
    return {{GAME_MODE, Byte(mode)}, {GAME_MAP, Byte(map)}, {VOICE_SUPPORT, Byte(IsDeathmatch(mode) ? 0 : voice)}};
}

}  // namespace

void MatchmakingManager::ListenToRelay() {
    Relay().roomJoined.Add(this, &MatchmakingManager::OnJoinedRoom);
    Relay().joinRandomFailed.Add(this, &MatchmakingManager::OnNoRoom);
    Relay().createRoomFailed.Add(this, &MatchmakingManager::OnNoRoom);
    Relay().roomLeft.Add(this, &MatchmakingManager::OnRequestFailed);
}

void MatchmakingManager::OnClickQuickPlayButton() {
    searchingPanel->Open();
    if (searchGame) {
        StopSearch();
        return;
    }
    searchGame = true;
    mainManager->quickMatchJoin = true;
    ReadyEnumerator = Start(Search());
}

void MatchmakingManager::OnClickCancelQuickPlay() {
    searchingPanel->Close();
    StopSearch();
}

void MatchmakingManager::StopSearch() {
    searchGame = false;
    searchingTime = 0;
    if (request == Request::Wanted) {
        request = Request::Abandoned;
    }
    ReadyEnumerator.Stop();
}

Task<> MatchmakingManager::Search() {
    co_await Delay(ReadinessSeconds);
    co_await Until([this] { return request == Request::None; });
    if (!co_await CheckConnection() || !co_await mainManager->relayClientManager->ConnectAndReady()) {
        OnClickCancelQuickPlay();
        co_return;
    }
    request = Request::Wanted;
    Relay().JoinRandomRoom(KindOfRoom(m_matchMode, m_matchSandboxMap, m_matchVoice));
}

/// Opens a room if the relay has found none. Tries another number if the new room's number already exists.
void MatchmakingManager::OnNoRoom(const Online::JoinFailure& failure) {
    const bool canOpenOne =
        failure.code == Online::JoinFailure::NoMatch || failure.code == Online::JoinFailure::NameTaken;
    if (request == Request::Wanted && canOpenOne) {
        CreateQuickRoom();
    } else {
        OnRequestFailed();
    }
}

void MatchmakingManager::CreateQuickRoom() {
    Online::RoomOptions room{
        .name = Networking::RandomRoomName(),
        .maxPlayers = IsDeathmatch(m_matchMode) ? GameValues::TDM_MAX_PLAYERS : QuickRoomSize,
        .properties = {{CREATOR, PUBLIC_LOBBY}, {CREATOR_USERID, UserData::Instance()->GetUserId()}},
        .listedKeys = {std::string(GAME_MODE), std::string(GAME_MAP), std::string(VOICE_SUPPORT)}};
    room.properties.Merge(KindOfRoom(m_matchMode, m_matchSandboxMap, m_matchVoice));
    // All quick rooms have the same settings. Their tasks are all of the type Area, a match starts at 7:00, and the
    // time of day and the weather change.
    room.properties.Merge({{ROOM_DESCRIPTION, room.name},
                           {ROOM_STATUS, Byte(Networking::RoomStatus::Waiting)},
                           {ROOM_VISIBILTY, Byte(Networking::RoomVisibility::Everyone)},
                           {GAME_SETUP, Byte(0)},
                           {ROOM_CREATE_TIME, 0.0},
                           {DAY_LENGTH, Byte(1)},
                           {GAME_START_TIME, Byte(1)},
                           {TIME_PROGRESS, Byte(1)},
                           {FRIENDLY_FIRE, Byte(0)},
                           {WEATHER, Byte(1)},
                           {GAME_START_WEATHER, Byte(0)},
                           {SANDBOX_TASKS, "100"},
                           {NEXT_TASK_COUNTER, 0}});
    Relay().CreateRoom(room);
}

void MatchmakingManager::OnRequestFailed() {
    if (std::exchange(request, Request::None) != Request::Wanted) {
        return;
    }
    Log::Warning("Quick play has got no room");
    StopSearch();
    if (!Relay().IsConnected()) {
        searchingPanel->Close();
        mainManager->NetworkProblem();
    }
}

void MatchmakingManager::OnJoinedRoom() {
    if (request == Request::Abandoned) {
        Relay().LeaveRoom();
    } else if (request == Request::Wanted) {
        request = Request::None;
        Start(EnterMatch());
    }
}

Task<> MatchmakingManager::EnterMatch() {
    Events::Get().MainMenuClosed.Call();
    LoadingSceneManager::Instance()->LoadLevelInGame(m_matchSandboxMap, m_matchMode);
    // Waits for the master to load the match, or to leave so that this player can become the master and load it.
    co_await UntilOrTimeout(
        [this] { return Relay().IsMaster() || !Relay().InRoom() || GetApp().GetScenes().IsLoading(); },
        Networking::LongestSceneWait);
    if (GetApp().GetScenes().IsLoading()) {
        co_return;
    }
    if (Relay().IsMaster()) {
        Networking::LoadMatchScene(m_matchSandboxMap);
    } else {
        Relay().LeaveRoom();
        LoadingSceneManager::Instance()->LoadLevelFinish();
        OnClickCancelQuickPlay();
        mainManager->NetworkProblem();
    }
}

}  // namespace Kestrum::Morvask2::GameManagement
