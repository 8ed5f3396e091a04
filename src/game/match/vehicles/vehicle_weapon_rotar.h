#pragma once

#include <optional>

#include "engine/scene/entity.h"
#include "engine/scene/tween.h"
#include "game/base/framework/engine.h"

namespace Online {
class StreamReader;
class StreamWriter;
}  // namespace Online

namespace Kestrum::Morvask2::Vehicle {

class VehicleWeaponBehaviour;

/// Turns a gun. An unseen pivot eases towards the aim, and the visible parts follow it: the ring to the side, and the
/// cradle on it up and down. On a mirror the pivot follows that of the gunner's copy.
class GunMount : public Component {
public:
    Ref<Entity> pivot;
    Ref<Entity> ring;
    Ref<Entity> cradle;
    float pitch_minLimit = -89;  ///< degrees downwards, as are all pitches
    float pitch_maxLimit = 89;
    bool useYawLimit = false;
    float yaw_minLimit = -75;  ///< degrees to the right of straight ahead
    float yaw_maxLimit = 75;

    float _newX = 0;  ///< The aim: degrees to the right of straight ahead, beyond 360 after a full turn.
    float _newY = 0;

    /// Returns degrees to the right of straight ahead, from -180 to 180.
    float RotationOfTheGun() const { return DeltaAngle(0, EulerAngles(ring->LocalRotation()).y); }
    /// Returns degrees above the deck.
    float BarrelElev() const { return DeltaAngle(EulerAngles(cradle->LocalRotation()).x, 0); }

    /// Writes its part of a state stream: float yaw | float pitch | Quat pivot
    void WriteAim(Online::StreamWriter& stream) const;
    /// Returns false for a faulty message, and then changes nothing.
    bool ReadAim(Online::StreamReader& stream);

    void OnUpdate() override;

protected:
    /// Returns how far a drag turns the gun, relative to the widest zoom; nothing unless the local soldier aims.
    virtual std::optional<float> LookRate() const = 0;

private:
    void ControlWeaponRotation(float rate);

    std::optional<Quat> corretWeaponRot;  ///< The pivot on the gunner's client; empty before the first message.
};

/// The mount of a turret. It also throws back the barrel.
class VehicleWeaponRotar final : public GunMount {
public:
    Ref<VehicleWeaponBehaviour> vehicleWeaponBehaviour;
    Ref<Entity> weaponRecoilPart;  ///< The barrel, which rests at its local zero.

    /// Throws the aim off, as each shot does.
    void WeaponIsFire();
    /// Throws the barrel back by so many metres, and lets it return.
    Tween Recoil(float distance, float secondsBack, float secondsForward) const;

private:
    std::optional<float> LookRate() const override;
};

}  // namespace Kestrum::Morvask2::Vehicle
