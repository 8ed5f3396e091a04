#pragma once

#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Player {

class PlayerBehaviour;

/// Returns a soldier's noise after `seconds` in which it went from `noise` towards `target`.
float NoiseAfter(float seconds, float noise, float target);

/// What enemies can notice of a soldier. It follows the animator, so every client comes to the same values.
class TargetDedector final : public Component {
public:
    enum class PlayerVehicleStatus { noVehicle, inVehicle, inArmoredVehicle, inArmedVehicle };

    Ref<PlayerBehaviour> playerBehaviour;
    int targetId = -9;     ///< The soldier's view id; -9 before the start.
    float noiseLevel = 0;  ///< 0 still or sneaking, 5 walking, 10 running
    PlayerVehicleStatus vehicleStatus = PlayerVehicleStatus::noVehicle;

    void OnStart() override;
    void OnUpdate() override;
};

}  // namespace Kestrum::Morvask2::Player
