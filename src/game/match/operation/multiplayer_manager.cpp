#include "game/match/operation/multiplayer_manager.h"

#include <algorithm>
#include <array>

#include "engine/core/waits.h"
#include "game/match/mode/spawn_point.h"
#include "game/match/operation/sandbox_task_manager.h"
#include "game/match/soldier/game_controller.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/match/vehicles/vehicle_behaviour.h"
#include "game/match/vehicles/vehicle_park.h"
#include "game/match/world/world_manager.h"
#include "game/services/chat/main_chat_manager.h"
#include "game/services/loading/loading_scene_manager.h"
#include "game/services/rooms/game_values.h"
#include "online/replication/relay_service.h"

namespace Kestrum::Networking {
namespace {

using namespace Morvask2;
using namespace Rules::RoomKeys;
using Online::Relay;

constexpr double StatusPollSeconds = 0.5;
constexpr double SettingsReadSeconds = 3.6;
constexpr double PauseSeconds = 1.5;  ///< Before a repetition, and before the loading screen lifts.

constexpr std::array SettingKeys = {ROOM_CREATE_TIME,   TIME_PROGRESS,   FRIENDLY_FIRE,
                                    DAY_LENGTH,         GAME_START_TIME, WEATHER,
                                    GAME_START_WEATHER, SANDBOX_TASKS,   NEXT_TASK_COUNTER};

/// None outside a room.
Online::RelayTable RoomProperties() {
    const auto room = Relay().CurrentRoom();
    return room ? room->properties : Online::RelayTable();
}

bool IsOn(const Online::RelayTable& room, std::string_view key) {
    return room.Get<std::uint8_t>(key) == 1;
}

}  // namespace

void MultiplayerManager::RaiseTimeSyncEvent(std::int64_t ticks) {
    Relay().RaiseEvent(TIME_SYNC_EVENT_CODE, ticks, Online::Receivers::All);
}

/// Players who come at the same moment do not see each other yet, so each has a corner of his own.
Vec3 MultiplayerManager::GetRandomSoldierSpawnPoint() {
    const auto points = static_cast<int>(sandbox.spawnPoints.size());
    const Online::PlayerRef self = Relay().LocalPlayer();  // Empty once the link is lost.
    const int place = self ? self->actor : 0;
    return sandbox.spawnPoints[place % points]->GetSpawnPosition(place / points);
}

void MultiplayerManager::OnCreate() {
    if (const auto loading = Kestrum::UI::LoadingSceneManager::Instance(); !loading->LoadiginScreenActive()) {
        loading->LoadLevelInGame(worldManager->mapId, static_cast<int>(GameValues::GameMode::Sandbox));
    }
    MatchController::OnCreate();
    Relay().eventReceived.Add(this, &MultiplayerManager::OnEvent);
    Relay().playerLeft.Add(this, [](const Online::PlayerRef&) { CheckRoomVehicleState(); });
    worldManager->clockShared.Add(this, &MultiplayerManager::RaiseTimeSyncEvent);
}

void MultiplayerManager::OnStart() {
    Relay().CreateObject(Player::SoldierTemplatePath, GetRandomSoldierSpawnPoint(), Quat());
    Start(Initalize());
}

Task<> MultiplayerManager::Initalize() {
    while (!co_await RoomStatusQuery()) {
        co_await Delay(PauseSeconds);
    }
    while (!co_await SetGameSettings()) {
        co_await Delay(PauseSeconds);
    }
    co_await Delay(PauseSeconds);
    if (Relay().InRoom()) {
        FinishLoading();
    }
}

void MultiplayerManager::ConfigMasterClientSettings() {
    if (Relay().IsMaster() && RoomProperties().Get<double>(ROOM_CREATE_TIME) == 0.0) {
        Relay().SetRoomProperties({{ROOM_CREATE_TIME, static_cast<double>(Relay().ServerMilliseconds())},
                                   {GAME_SETUP, std::uint8_t{1}},
                                   {ROOM_STATUS, std::uint8_t{1}}});
    }
}

Task<bool> MultiplayerManager::RoomStatusQuery() {
    // Before every poll, because the master may have left without stamping.
    ConfigMasterClientSettings();
    co_await Delay(StatusPollSeconds);
    co_return IsOn(RoomProperties(), GAME_SETUP);
}

Task<bool> MultiplayerManager::SetGameSettings() {
    co_await Delay(SettingsReadSeconds);
    if (!Relay().InRoom()) {
        co_return false;
    }
    const Online::RelayTable room = RoomProperties();
    const auto startHour = room.Get<std::uint8_t>(GAME_START_TIME);
    const auto dayLength = room.Get<std::uint8_t>(DAY_LENGTH);
    const auto startTimeStamp = room.Get<double>(ROOM_CREATE_TIME);
    if (startHour && dayLength && startTimeStamp) {
        worldManager->SetWorldTimeParameters(IsOn(room, TIME_PROGRESS), GameValues::GetDayTime(*startHour),
                                             GameValues::GetDayLenght(*dayLength), *startTimeStamp);
    }
    if (const auto startWeather = room.Get<std::uint8_t>(GAME_START_WEATHER)) {
        worldManager->InitializeWeatherSystem(IsOn(room, WEATHER), *startWeather);
    }
    // Quick play brings strangers together, whatever the room's creator has written.
    const bool isQuickRoom = room.Get<std::string>(CREATOR) == PUBLIC_LOBBY;
    gameController->SetFriendlyFireState(IsOn(room, FRIENDLY_FIRE) && !isQuickRoom);
    sandboxTaskManager->InitiliazeSandboxTaskManager(room.GetOr<std::string>(SANDBOX_TASKS, ""),
                                                     gameController->LocalPlayerBehaviour());
    co_return std::ranges::all_of(SettingKeys, [&](std::string_view key) { return room.Contains(key); });
}

void MultiplayerManager::FinishLoading() {
    ready = true;
    Kestrum::UI::LoadingSceneManager::Instance()->LoadLevelFinish();
    Relay().SetRoomOpen(true);
    ShowPresence();
    // Whoever comes from the room's panel is in it already.
    if (const auto chat = Comms::MainChatManager::Instance()) {
        chat->CreateOrJoinRoomChannel();
    }
}

void MultiplayerManager::SpawnVehicleRequestEvent(int vehicleId, Item::VehicleType type, int spawnerIndex,
                                                  const Vehicle::VehicleOrder& order) {
    if (Relay().IsMaster()) {
        FindComponent<GameManagement::VehicleSpawnManager>()->SpawnVehicle(spawnerIndex, vehicleId, type, order);
        return;
    }
    const Online::RelayArray request{order.owner, vehicleId,       order.skinId,   spawnerIndex,
                                     type,        order.flagIndex, order.flagModel};
    Relay().RaiseEvent(SANDBOX_VEHICLE_SPAWN_CODE, request, Online::Receivers::Master);
}

/// A player calls vehicles for himself alone.
void MultiplayerManager::SpawnVehicleCallbackEvent(const Online::RoomEvent& event) {
    Vehicle::VehicleOrder order;
    int vehicleId = 0;
    int spawnerIndex = 0;
    int type = 0;
    const auto request = event.value.As<Online::RelayArray>();
    if (Relay().IsMaster() && event.info.sender && request &&
        Online::Unpack(*request, order.owner, vehicleId, order.skinId, spawnerIndex, type, order.flagIndex,
                       order.flagModel) &&
        order.owner == event.info.sender->userId) {
        FindComponent<GameManagement::VehicleSpawnManager>()->SpawnVehicle(spawnerIndex, vehicleId,
                                                                           static_cast<Item::VehicleType>(type), order);
    }
}

/// On the master: an empty vehicle leaves with the player who called it.
void MultiplayerManager::CheckRoomVehicleState() {
    for (const Ref<Vehicle::VehicleBehaviour>& vehicle : FindComponents<Vehicle::VehicleBehaviour>()) {
        vehicle->CheckOwnerInGame();
    }
}

void MultiplayerManager::OnEvent(const Online::RoomEvent& event) {
    if (event.code == SANDBOX_VEHICLE_SPAWN_CODE) {
        SpawnVehicleCallbackEvent(event);
        return;
    }
    if (const auto ticks = event.value.As<std::int64_t>(); ticks && event.code == TIME_SYNC_EVENT_CODE) {
        worldManager->SetTimeTick(*ticks);
    }
}

}  // namespace Kestrum::Networking
