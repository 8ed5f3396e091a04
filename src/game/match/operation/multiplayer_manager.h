#pragma once

#include <cstdint>
#include <vector>

#include "game/match/mode/match_controller.h"
#include "rules/item_kinds.h"

namespace Online {
struct RoomEvent;
}

namespace Kestrum::Morvask2::GameManagement {
class GameController;
class SandboxTaskManager;
class SpawnPoint;
}  // namespace Kestrum::Morvask2::GameManagement

namespace Kestrum::Morvask2::World {
class WorldManager;
}

namespace Kestrum::Morvask2::Vehicle {
struct VehicleOrder;
}

namespace Kestrum::Networking {

struct SandboxModSetting {
    std::vector<Ref<Morvask2::GameManagement::SpawnPoint>> spawnPoints;
};

/// The controller of an operation, on the entity named and tagged "MultiplayerManager". It creates the local soldier,
/// reads the room's settings behind the loading screen, and hands them to the world, the rules and the tasks.
class MultiplayerManager final : public Morvask2::GameManagement::MatchController {
public:
    SandboxModSetting sandbox;
    Ref<Morvask2::World::WorldManager> worldManager;
    Ref<Morvask2::GameManagement::GameController> gameController;
    Ref<Morvask2::GameManagement::SandboxTaskManager> sandboxTaskManager;

    /// Empty outside an operation.
    static Ref<MultiplayerManager> Instance() { return MatchController::Instance().As<MultiplayerManager>(); }
    /// Sends the sky's clock to everyone.
    static void RaiseTimeSyncEvent(std::int64_t ticks);

    /// Asks the master to create a vehicle in the park with the index `spawnerIndex`.
    static void SpawnVehicleRequestEvent(int vehicleId, Morvask2::Item::VehicleType type, int spawnerIndex,
                                         const Morvask2::Vehicle::VehicleOrder& order);

    Vec3 GetRandomSoldierSpawnPoint() override;
    /// Whether the room's settings have been read and the loading screen is gone.
    bool IsReady() const { return ready; }

    void OnCreate() override;
    void OnStart() override;

protected:
    bool Belongs(const Online::NetworkView& object) const override;
    void OnBecameMaster() override;
    void OnLeaving() override;

private:
    Task<> Initalize();
    static void ConfigMasterClientSettings();
    void GiveUp();
    Task<bool> RoomStatusQuery();
    Task<bool> SetGameSettings();
    void FinishLoading();
    static Task<> EndPaidRoom();
    void OnEvent(const Online::RoomEvent& event);
    static void SpawnVehicleCallbackEvent(const Online::RoomEvent& event);
    static void CheckRoomVehicleState();

    bool ready = false;
};

}  // namespace Kestrum::Networking
