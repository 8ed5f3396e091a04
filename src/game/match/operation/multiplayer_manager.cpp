#include "game/match/operation/multiplayer_manager.h"

#include <algorithm>

#include "engine/core/waits.h"
#include "game/base/localization/localization_system.h"
#include "game/base/ui/main_notification_manager.h"
#include "game/match/mode/spawn_point.h"
#include "game/match/operation/sandbox_task.h"
#include "game/match/operation/sandbox_task_manager.h"
#include "game/match/soldier/game_controller.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/match/vehicles/vehicle_behaviour.h"
#include "game/match/vehicles/vehicle_park.h"
#include "game/match/world/world_manager.h"
#include "game/services/chat/main_chat_manager.h"
#include "game/services/gateway/db_manager.h"
#include "game/services/gateway/store_gateway.h"
#include "game/services/loading/loading_scene_manager.h"
#include "game/services/rooms/game_values.h"
#include "game/services/rooms/room_settings.h"
#include "online/replication/relay_service.h"

namespace Kestrum::Networking {
namespace {

using namespace Morvask2;
using namespace Rules::RoomKeys;
using Online::Relay;

constexpr double StatusPollSeconds = 0.5;
constexpr double SettingsReadSeconds = 3.6;
constexpr double PauseSeconds = 1.5;  ///< between attempts to read the settings, and before the loading screen closes

/// How long the room may take to be set up. An honest master needs no more than his own loading time.
constexpr double LongestSetupSeconds = 40;

constexpr std::uint8_t On = 1;
constexpr std::string_view QuickRoomTasks = "100";

/// The settings for which every client waits behind its loading screen, with the values of a quick room.
Online::RelayTable DefaultSettings() {
    return {{TIME_PROGRESS, On},
            {FRIENDLY_FIRE, std::uint8_t{0}},
            {DAY_LENGTH, std::uint8_t{1}},
            {GAME_START_TIME, std::uint8_t{1}},
            {WEATHER, On},
            {GAME_START_WEATHER, std::uint8_t{0}},
            {SANDBOX_TASKS, QuickRoomTasks},
            {NEXT_TASK_COUNTER, 0}};
}

/// Returns an empty table outside a room.
Online::RelayTable RoomProperties() {
    const auto room = Relay().CurrentRoom();
    return room ? room->properties : Online::RelayTable();
}

bool IsOn(const Online::RelayTable& room, std::string_view key) {
    return room.Get<std::uint8_t>(key) == On;
}

bool IsQuickRoom(const Online::RelayTable& room) {
    return room.Get<std::string>(CREATOR) == PUBLIC_LOBBY;
}

}  // namespace

void MultiplayerManager::RaiseTimeSyncEvent(std::int64_t ticks) {
    Relay().RaiseEvent(TIME_SYNC_EVENT_CODE, ticks, Online::Receivers::All);
}

/// Gives each player a corner of his own, because players who join at the same moment do not see each other yet.
Vec3 MultiplayerManager::GetRandomSoldierSpawnPoint() {
    const auto points = static_cast<int>(sandbox.spawnPoints.size());
    const Online::PlayerRef self = Relay().LocalPlayer();  // Empty once the connection is lost.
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
    After(LongestSetupSeconds, [this] { GiveUp(); });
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

/// On the master: writes the missing properties for which the loading screens of other players wait.
void MultiplayerManager::ConfigMasterClientSettings() {
    if (!Relay().IsMaster()) {
        return;
    }
    const Online::RelayTable room = RoomProperties();
    Online::RelayTable missing;
    if (room.GetOr<double>(ROOM_CREATE_TIME, 0) == 0) {
        missing.Set(ROOM_CREATE_TIME, static_cast<double>(Relay().ServerMilliseconds()));
    }
    for (const std::string_view key : {GAME_SETUP, ROOM_STATUS}) {
        if (!IsOn(room, key)) {
            missing.Set(key, On);
        }
    }
    const Online::RelayTable defaults = DefaultSettings();
    for (const auto& [key, value] : defaults.Entries()) {
        if (!room.Contains(key)) {
            missing.Set(key, value);
        }
    }
    if (!missing.Entries().empty()) {
        Relay().SetRoomProperties(missing);
    }
}

void MultiplayerManager::GiveUp() {
    if (ready || !Relay().InRoom()) {
        return;
    }
    LeaveGame();
    // The player sees the notice only once the menu's loading screen has closed. This scene is gone by then, so the
    // notification manager waits.
    const Ref<Kestrum::UI::MainNotificationManager> notices = Kestrum::UI::MainNotificationManager::Instance();
    notices->Start([notices]() -> Task<> {
        co_await Until([] { return !Kestrum::UI::LoadingSceneManager::Instance()->LoadiginScreenActive(); });
        notices->SendNotification(LocalizationSystem::GetLocalisedValue("matchNotStarted"));
    });
}

bool MultiplayerManager::Belongs(const Online::NetworkView& object) const {
    const Entity& entity = object.GetEntity();
    if (const auto vehicle = entity.Get<Vehicle::VehicleBehaviour>()) {
        // A wreck stays, because it removes itself. Of the empty vehicles, each owner keeps at most one.
        return vehicle->IsExploded() || vehicle->AnyoneInVehicle() ||
               Vehicle::VehicleBehaviour::OwnedBy(vehicle->owner) == vehicle;
    }
    if (const auto task = entity.Get<GameManagement::SandboxTask>()) {
        return task == sandboxTaskManager->GetCurrentTask();
    }
    // Enemies must belong to the room, so that the master controls them. One that a player owns could never be beaten.
    return !object.Owner() && sandboxTaskManager->HasEnemy(object);
}

void MultiplayerManager::OnBecameMaster() {
    ConfigMasterClientSettings();
    if (ready) {
        const Online::RelayTable room = RoomProperties();
        Relay().SetRoomOpen(true);
        Relay().SetRoomVisible(IsQuickRoom(room) || room.Get<std::uint8_t>(ROOM_VISIBILTY) != RoomVisibility::IdOnly);
    }
    sandboxTaskManager->CheckMasterClientSwitch();
}

void MultiplayerManager::OnLeaving() {
    sandboxTaskManager->ClaimWonTask();
}

Task<bool> MultiplayerManager::RoomStatusQuery() {
    // The master may have left without writing the settings, so this is repeated before every poll.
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
    // A quick room brings strangers together, so it has no friendly fire, whatever its creator has written.
    const bool isQuickRoom = IsQuickRoom(room);
    gameController->SetFriendlyFireState(IsOn(room, FRIENDLY_FIRE) && !isQuickRoom);
    sandboxTaskManager->InitiliazeSandboxTaskManager(
        isQuickRoom ? std::string(QuickRoomTasks) : room.GetOr<std::string>(SANDBOX_TASKS, ""),
        gameController->LocalPlayerBehaviour());
    const Online::RelayTable defaults = DefaultSettings();
    const auto isThere = [&](const Online::RelayTable::Entry& setting) { return room.Contains(setting.key); };
    co_return startTimeStamp.has_value() && std::ranges::all_of(defaults.Entries(), isThere);
}

void MultiplayerManager::FinishLoading() {
    ready = true;
    Kestrum::UI::LoadingSceneManager::Instance()->LoadLevelFinish();
    Relay().SetRoomOpen(true);
    ShowPresence();
    Start(EndPaidRoom());
    // A player who comes from the room's panel is in this channel already.
    if (const auto chat = Comms::MainChatManager::Instance()) {
        chat->CreateOrJoinRoomChannel();
    }
}

/// Uses up the room card with which this player opened the room. For his next room he needs another card.
Task<> MultiplayerManager::EndPaidRoom() {
    if (!IsOwnPaidRoom()) {
        co_return;
    }
    const auto matchStart = RoomProperties().GetOr<double>(ROOM_CREATE_TIME, 0);
    // Only waiting for an answer shows whether the connection was lost during loading.
    co_await Relay().RequestRoomPass();
    if (Relay().InRoom()) {
        DBManager::Instance()->store->EndRoomOfMatch(static_cast<double>(Relay().ServerMilliseconds()) - matchStart);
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

/// Handles a player's request for a vehicle. He can call one only for himself.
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

/// On the master: removes empty vehicles whose owners have left.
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
    // The master ignores its own message: its clock has gone on since, and would lose the time of the round trip.
    const bool isOwn = event.info.sender && event.info.sender->isLocal;
    if (const auto ticks = event.value.As<std::int64_t>(); ticks && event.code == TIME_SYNC_EVENT_CODE && !isOwn) {
        worldManager->SetTimeTick(*ticks);
    }
}

}  // namespace Kestrum::Networking
