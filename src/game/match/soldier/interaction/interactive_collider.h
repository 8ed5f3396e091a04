#pragma once

#include <functional>

#include "engine/core/math.h"
#include "engine/physics/contacts.h"
#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Player {
class PlayerBehaviour;
}

namespace Kestrum::Morvask2::GameCore {

class InteractiveDoor;

enum class Interactive { none, door, vehicle, vehicleSpawner, AmmoSupply, HelicopterSpawner, helicopter };

inline constexpr const char* InteractiveTag = "Interactive";

/// Tells what can be done in a trigger that is tagged "Interactive". A door opens by itself; for the other kinds the
/// HUD offers a button.
class InteractiveCollider final : public Component, public ContactListener {
public:
    explicit InteractiveCollider(Interactive kind = Interactive::none) : _interactive(kind) {}

    Interactive _interactive;
    /// The bounds of the thing to use, in local space. Where zones overlap, the nearest thing counts.
    Bounds thing{Vec3(0), Vec3(0)};
    Ref<InteractiveDoor> door;
    Ref<Entity> vehSpawnManager;  ///< Its `VehicleParkManager` creates the vehicles that players order in this zone.
    /// Whether an option is available now, such as a free seat. If this is empty, every option is.
    std::function<bool(int option)> isAvailable;
    /// Whether the zone would refuse that soldier. Any other zone around him then takes precedence.
    std::function<bool(const Player::PlayerBehaviour& soldier)> refuses;

    /// Returns the distance along the ground from a place to the thing, in metres.
    float DistanceFrom(Vec3 place) const;

    void OnTriggerStay(Collider& other) override;

private:
    Routine closing;
};

}  // namespace Kestrum::Morvask2::GameCore
