#pragma once

#include <vector>

#include "engine/core/math.h"
#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Engine {
class Collider;
}

namespace Kestrum::Morvask2::Vehicle {

class VehicleBehaviour;

/// Which copies of a vehicle physics moves. Whoever controls it simulates it, however he came by it, and the stream
/// carries the mirrors along.
///
/// A mirror that comes near a vehicle that is simulated here is simulated with it, so that each pushes and resists with
/// its own mass. It is then only drawn to where the stream has it, as hard as tyres could. What stands in its way here
/// and not there, as on a slow link a tank that has overtaken what it shoves along, it jumps over.
class VehicleBody final : public Component {
public:
    Ref<VehicleBehaviour> vehicle;

    /// Whether physics moves this copy.
    bool IsLive() const;

    void OnStart() override;
    void OnFixedUpdate() override;

private:
    void ChooseState();
    /// Game time. Among mirrors this only passes on, or two that are in each other's way would never let go.
    double LiveUntil() const;
    /// Whatever moves looks for others that it may run into.
    void LookAround();
    bool HasRoomAt(const Pose& goal) const;
    void FollowStream();

    double meetsUntil = 0;             ///< game time up to which one that is simulated here is near
    float heldUpSeconds = 0;           ///< for which something has kept a mirror from its owner's place
    std::vector<Ref<Collider>> hulls;  ///< Kept, as this searches in each step.
};

}  // namespace Kestrum::Morvask2::Vehicle
