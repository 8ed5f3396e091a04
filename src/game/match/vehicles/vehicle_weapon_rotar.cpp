/*
 * Turns a gun mount towards its aim and moves the barrel for recoil. Under local control, input
 * moves _newX and _newY, and the pivot eases towards them; otherwise it eases towards the last
 * rotation read from the stream. Ring and cradle are then set from the pivot in both cases.
 */
#include "game/match/vehicles/vehicle_weapon_rotar.h"

#include <cmath>

#include "engine/core/easing.h"
#include "engine/render/camera.h"
#include "engine/scene/scene.h"
#include "game/match/vehicles/vehicle_weapon_behaviour.h"
#include "game/services/input/input_controller.h"
#include "online/relay/state_stream.h"

namespace Kestrum::Morvask2::Vehicle {
namespace {

constexpr float TurnRate = 19;  ///< 1/s, see ShareCovered

}  // namespace

void GunMount::OnUpdate() {
    if (const std::optional<float> rate = LookRate()) {
        // Dropped so that the mount, when control ends, waits for a new message instead of
        // swinging back to an old rotation.
        corretWeaponRot.reset();
        ControlWeaponRotation(*rate);
    } else if (corretWeaponRot) {
        pivot->SetLocalRotation(Slerp(pivot->LocalRotation(), *corretWeaponRot, ShareCovered(TurnRate, Time::Delta())));
    }
    const Vec3 aim = pivot->LocalRotation() * Axis::Forward;
    ring->SetLocalRotation(Euler(0, glm::degrees(std::atan2(aim.x, aim.z)), 0));
    // Pitch counts downwards, hence the minus: an aim.y of 0.5 gives a cradle angle of -30
    // degrees. The clamp catches rounding beyond 1, where asin has no result.
    cradle->SetLocalRotation(Euler(-glm::degrees(std::asin(Clamp(aim.y, -1, 1))), 0, 0));
}

void GunMount::ControlWeaponRotation(float rate) {
    const InputSystem::InputController& input = InputSystem::InputController::Get();
    _newX += input.HorizontalRotation * rate;
    if (useYawLimit) {
        _newX = Clamp(_newX, yaw_minLimit, yaw_maxLimit);
    }
    _newY = Clamp(_newY - input.VerticalRotation * rate, pitch_minLimit, pitch_maxLimit);
    pivot->SetLocalRotation(
        Slerp(pivot->LocalRotation(), Euler(_newY, _newX, 0), ShareCovered(TurnRate, Time::Delta())));
}

void GunMount::WriteAim(Online::StreamWriter& stream) const {
    stream.Write(Online::Coarse(_newX), Online::Coarse(_newY), pivot->LocalRotation());
}

bool GunMount::ReadAim(Online::StreamReader& stream) {
    float yaw = 0;
    float pitch = 0;
    Quat rotation;
    if (!stream.Read(yaw, pitch, rotation)) {
        return false;
    }
    // A mirror's pivot does not use these two, but a client that gains control continues from
    // them.
    _newX = yaw;
    _newY = pitch;
    corretWeaponRot = rotation;
    return true;
}

/// The stronger the zoom, the less a drag turns the gun, so that the picture always moves equally far.
std::optional<float> VehicleWeaponRotar::LookRate() const {
    const VehicleWeaponBehaviour& weapon = *vehicleWeaponBehaviour;
    if (!weapon.controlOn) {
        return std::nullopt;
    }
    // With 60 degrees as the first step and 15 as the current view, the rate is 0.25.
    return weapon.weaponSettings.weaponCamera->fieldOfView / weapon.weaponAbilities.zoomFOV.front();
}

void VehicleWeaponRotar::WeaponIsFire() {
    const VehicleWeaponAbilities& abilities = vehicleWeaponBehaviour->weaponAbilities;
    // Less pitch means upwards. The limits are applied by the next ControlWeaponRotation.
    _newY -= Dice().Float(abilities.recoilMinY, abilities.recoilMaxY);
    _newX += Dice().Float(-abilities.recoilMinX, abilities.recoilMaxX);
}

Tween VehicleWeaponRotar::Recoil(float distance, float secondsBack, float secondsForward) const {
    Entity& barrel = *weaponRecoilPart;
    return TweenSequence(*this, {TweenLocalPosition(barrel, {0, 0, -distance}, secondsBack),
                                 TweenLocalPosition(barrel, {}, secondsForward)});
}

}  // namespace Kestrum::Morvask2::Vehicle
