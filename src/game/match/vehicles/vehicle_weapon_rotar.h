#pragma once

#include "engine/scene/entity.h"
#include "engine/scene/tween.h"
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
    Ref<Entity> weaponRecoilPart;  ///< The barrel, which rests at its local zero.
    float pitch_minLimit = -89;    ///< degrees downwards, as are all pitches
    float pitch_maxLimit = 89;
    bool useYawLimit = false;
    float yaw_minLimit = -75;  ///< degrees to the right of the hull's bow
    float yaw_maxLimit = 75;

    float _newX = 0;  ///< The aim: degrees to the right of the hull's bow, without bounds.
    float _newY = 0;

    /// Degrees to the right of the bow, from -180 to 180, and above the deck.
    float RotationOfTheGun() const { return DeltaAngle(0, EulerAngles(ring->LocalRotation()).y); }
    float BarrelElev() const { return DeltaAngle(EulerAngles(cradle->LocalRotation()).x, 0); }

    /// The kick of a shot.
    void WeaponIsFire();
    /// Throws the barrel back by so many metres, and lets it return.
    Tween Recoil(float distance, float secondsBack, float secondsForward) const;

    void OnUpdate() override;

private:
    void ControlWeaponRotation();
};

}  // namespace Kestrum::Morvask2::Vehicle
