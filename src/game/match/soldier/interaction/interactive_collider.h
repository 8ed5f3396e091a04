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

/// Tells what can be done in a trigger that is tagged "Interactive". A door opens by itself; the other kinds prompt.
class InteractiveCollider final : public Component, public ContactListener {
public:
    explicit InteractiveCollider(Interactive kind = Interactive::none) : _interactive(kind) {}

    Interactive _interactive;
    /// In its own space: what it is about. Where zones overlap, the nearest thing counts.
    Bounds thing{Vec3(0), Vec3(0)};
    Ref<InteractiveDoor> door;
    Ref<Entity> vehSpawnManager;  ///< The park where vehicles that are called here appear.
    /// Whether that option can be had now, such as a seat that is free. Without it, every option can.
    std::function<bool(int option)> isAvailable;
    /// Whether it would turn that soldier away. Then any other zone around him comes first.
    std::function<bool(const Player::PlayerBehaviour& soldier)> refuses;

    /// m along the ground from a place to the thing.
    float DistanceFrom(Vec3 place) const;

    void OnTriggerStay(Collider& other) override;

private:
    Routine closing;
};

}  // namespace Kestrum::Morvask2::GameCore
