/*
 * Orders a vehicle by raising the spawn request inside the player's app, and finds it again by the
 * user id that the request named as its owner. OrderVehicle leaves the waiting to its caller,
 * while CallVehicle waits until the vehicle shows up.
 */
#include "support/playtest/vehicle_steps.h"

#include "engine/scene/scene.h"
#include "game/match/operation/multiplayer_manager.h"
#include "game/match/vehicles/vehicle_park.h"
#include "game/services/record/user_data.h"
#include "rules/catalogue.h"

namespace Testing {

using namespace Engine;
using namespace Kestrum::Morvask2;
using GameManagement::VehicleSpawnManager;
using Vehicle::VehicleBehaviour;

void OrderVehicle(Player& player, const Item::VehicleItem& item) {
    player.Inside([&] {
        const Ref<VehicleSpawnManager> parks = FindComponent<VehicleSpawnManager>();
        // The request names the place by this child's index among its siblings, so the spawn
        // manager's entity needs a child of that name.
        const Ref<Entity> park = parks->GetEntity().Find(item.IsHelicopter() ? "Pads" : "Park");
        Kestrum::Networking::MultiplayerManager::SpawnVehicleRequestEvent(
            item.id, item.type, park->SiblingIndex(),
            {.owner = UserData::Instance()->GetUserId(), .flagModel = Item::UseNoneFlag});
    });
}

Ref<VehicleBehaviour> OwnVehicleOf(Player& player) {
    return player.Inside([] { return VehicleBehaviour::OwnedBy(UserData::Instance()->GetUserId()); });
}

VehicleBehaviour& CallVehicle(Playtest& world, Player& player, const Item::VehicleItem& item) {
    OrderVehicle(player, item);
    world.RunUntil([&] { return bool(OwnVehicleOf(player)); }, 5s);
    // The vehicle has an owner as soon as it appears; this second gives it time to come to rest.
    world.RunFor(1s);
    return *OwnVehicleOf(player);
}

}  // namespace Testing
