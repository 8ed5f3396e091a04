/*
 * Carries the state of vehicle guns and helicopter weapons from the gunner's copy to the mirrors.
 * The stream holds neither names nor counts, so each ReadState has to take the values in exactly
 * the order in which its WriteState puts them.
 */
#include "game/match/vehicles/vehicle_weapon_view.h"

#include <algorithm>

#include "game/match/vehicles/attack_weapon_behaviour.h"
#include "game/match/vehicles/vehicle_weapon_behaviour.h"
#include "game/match/vehicles/vehicle_weapon_rotar.h"

namespace Kestrum::Morvask2::Network {
namespace {

using Vehicle::SpecialWeaponSet;

void WriteAmmunition(Online::StreamWriter& stream, const std::vector<SpecialWeaponSet>& sets) {
    for (const SpecialWeaponSet& set : sets) {
        stream.Write(set.currentAmmoInMag, set.totalAmmo);
    }
}

void ReadAmmunition(Online::StreamReader& stream, std::vector<SpecialWeaponSet>& sets) {
    // Both ends need the same sets in the same order. If the message ends early, the sets already
    // read keep their new counts and the rest keep the old ones.
    for (SpecialWeaponSet& set : sets) {
        int magazine = 0;
        int reserve = 0;
        if (!stream.Read(magazine, reserve)) {
            return;
        }
        // With a maxAmmo of 40, a received 150 becomes 40, and -1 becomes 0.
        set.currentAmmoInMag = std::clamp(magazine, 0, set.abilities.maxAmmo);
        set.totalAmmo = std::clamp(reserve, 0, set.abilities.maxAmmo);
    }
}

}  // namespace

void VehicleWeaponView::WriteState(Online::StreamWriter& stream) {
    weapon->weaponRotar->WriteAim(stream);
    stream.Write(weapon->OpticZoomIndex(), Online::Coarse(weapon->HeatValue()), weapon->IsOpenFire());
    WriteAmmunition(stream, weapon->TankWeapons);
}

void VehicleWeaponView::ReadState(Online::StreamReader& stream, const Online::MessageInfo&) {
    int zoom = 0;
    float heat = 0;
    bool openFire = false;
    // If only the second read fails, the aim has already been taken over, while zoom, heat,
    // release and ammunition stay as they were.
    if (!weapon->weaponRotar->ReadAim(stream) || !stream.Read(zoom, heat, openFire)) {
        return;
    }
    weapon->ChangeOpticZoomValue(zoom);
    weapon->ChangeHeatValue(heat);
    weapon->ChangeOpenFireState(openFire);
    ReadAmmunition(stream, weapon->TankWeapons);
}

void AttackWeaponVariableView::WriteState(Online::StreamWriter& stream) {
    weapon->weaponRotar->WriteAim(stream);
    stream.Write(weapon->OpticZoomIndex());
    WriteAmmunition(stream, weapon->WeaponSets);
}

void AttackWeaponVariableView::ReadState(Online::StreamReader& stream, const Online::MessageInfo&) {
    int zoom = 0;
    if (weapon->weaponRotar->ReadAim(stream) && stream.Read(zoom)) {
        weapon->ChangeOpticZoomValue(zoom);
        ReadAmmunition(stream, weapon->WeaponSets);
        // Called last, once the new counts are in.
        weapon->ShowMissiles();
    }
}

}  // namespace Kestrum::Morvask2::Network
