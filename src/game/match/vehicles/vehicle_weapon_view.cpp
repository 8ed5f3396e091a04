#include "game/match/vehicles/vehicle_weapon_view.h"

#include <algorithm>
#include <cmath>

#include "engine/scene/scene.h"
#include "game/match/vehicles/vehicle_weapon_behaviour.h"
#include "game/match/vehicles/vehicle_weapon_rotar.h"

namespace Kestrum::Morvask2::Network {
namespace {

constexpr float TurnRate = 14;  ///< share of the remaining turn in a second

bool IsRotation(const Quat& rotation) {
    const float length = glm::length(rotation);
    return std::isfinite(length) && length > 0.5f;
}

}  // namespace

void VehicleWeaponView::OnStart() {
    weapon->pw->ownershipTransferred.Add(this, [this](const Online::PlayerRef&) { corretWeaponRot.reset(); });
}

void VehicleWeaponView::WriteState(Online::StreamWriter& stream) {
    const Vehicle::VehicleWeaponRotar& rotar = *weapon->weaponRotar;
    stream.Write(Online::Coarse(rotar._newX), Online::Coarse(rotar._newY), rotar.pivot->LocalRotation(),
                 weapon->OpticZoomIndex(), Online::Coarse(weapon->HeatValue()), weapon->IsOpenFire());
    for (const Vehicle::SpecialWeaponSet& set : weapon->TankWeapons) {
        stream.Write(set.currentAmmoInMag, set.totalAmmo);
    }
}

void VehicleWeaponView::ReadState(Online::StreamReader& stream, const Online::MessageInfo&) {
    float yaw = 0;
    float pitch = 0;
    Quat rotation;
    int zoom = 0;
    float heat = 0;
    bool openFire = false;
    if (!stream.Read(yaw, pitch, rotation, zoom, heat, openFire) || !std::isfinite(yaw + pitch + heat) ||
        !IsRotation(rotation)) {
        return;
    }
    weapon->weaponRotar->_newX = yaw;
    weapon->weaponRotar->_newY = pitch;
    corretWeaponRot = glm::normalize(rotation);
    weapon->ChangeOpticZoomValue(zoom);
    weapon->ChangeHeatValue(heat);
    weapon->ChangeOpenFireState(openFire);
    for (Vehicle::SpecialWeaponSet& set : weapon->TankWeapons) {
        int magazine = 0;
        int reserve = 0;
        if (!stream.Read(magazine, reserve)) {
            return;
        }
        set.currentAmmoInMag = std::clamp(magazine, 0, set.abilities.maxAmmo);
        set.totalAmmo = std::clamp(reserve, 0, set.abilities.maxAmmo);
    }
}

void VehicleWeaponView::OnUpdate() {
    if (corretWeaponRot && !weapon->pw->IsMine()) {
        Entity& pivot = *weapon->weaponRotar->pivot;
        pivot.SetLocalRotation(Slerp(pivot.LocalRotation(), *corretWeaponRot, Clamp01(TurnRate * Time::Delta())));
    }
}

}  // namespace Kestrum::Morvask2::Network
