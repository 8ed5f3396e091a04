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

/// Decides whether physics moves this copy of a vehicle. The client that controls the vehicle simulates it, and mirrors
/// follow the stream.
///
/// A mirror near a vehicle that is simulated here is simulated, too, so that each pushes and resists with its own mass.
/// It is then only pulled towards its streamed place, as hard as tyres could. If something blocks it here but not on
/// the controlling client, it jumps to that place. On a slow connection, the obstacle may be a tank that has overtaken
/// the vehicle that it pushes.
class VehicleBody final : public Component {
public:
    Ref<VehicleBehaviour> vehicle;

    /// Whether physics moves this copy.
    bool IsLive() const;

    void OnStart() override;
    void OnFixedUpdate() override;

private:
    void ChooseState();
    /// Game time until which vehicles near this one are simulated. Only the controlling client extends it. Mirrors pass
    /// it on unchanged, or two neighbours would keep each other simulated for ever.
    double SimulatedUntil() const;
    /// Looks for other vehicles that this one may run into, if it moves.
    void LookAround();
    bool HasRoomAt(const Pose& goal) const;
    void FollowStream();

    double meetsUntil = 0;             ///< game time until which this copy is simulated because of a vehicle near it
    float heldUpSeconds = 0;           ///< how long something has kept a mirror from its streamed place
    std::vector<Ref<Collider>> hulls;  ///< A buffer for the search in each step.
};

}  // namespace Kestrum::Morvask2::Vehicle
