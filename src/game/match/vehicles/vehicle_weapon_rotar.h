#pragma once

#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Vehicle {

class VehicleWeaponBehaviour;

/// Turns a vehicle's gun. An unseen pivot eases towards the aim, and the visible parts follow it: the ring to the side,
/// and the cradle on it up and down.
class VehicleWeaponRotar final : public Component {
public:
    Ref<VehicleWeaponBehaviour> vehicleWeaponBehaviour;
    Ref<Entity> pivot;
    Ref<Entity> ring;
    Ref<Entity> cradle;
    float pitch_minLimit = -89;  ///< degrees downwards, as are all pitches
    float pitch_maxLimit = 89;

    float _newX = 0;  ///< The aim: degrees to the right of the hull's bow, without bounds.
    float _newY = 0;

    /// The kick of a shot.
    void WeaponIsFire();

    void OnUpdate() override;

private:
    void ControlWeaponRotation();
};

}  // namespace Kestrum::Morvask2::Vehicle
