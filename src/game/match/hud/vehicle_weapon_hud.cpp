/*
 * Redraws a gun's sight and readings, and its commander's controls, from the weapon's state in
 * every frame. `VehicleWeaponHud` follows the weapon that is being looked through, whether by its
 * gunner or its commander. `VehicleCommanderHud` follows the commanded weapon and shows the gun
 * readings only while there is a viewed one. With no weapon, each leaves its display unchanged.
 */
#include "game/match/hud/vehicle_weapon_hud.h"

#include <fmt/format.h>

#include "engine/scene/scene.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "game/base/localization/localization_system.h"
#include "game/match/vehicles/soldier_seat.h"
#include "game/match/vehicles/vehicle_weapon_behaviour.h"
#include "game/match/vehicles/vehicle_weapon_rotar.h"

namespace Kestrum::Morvask2::UI {

using Vehicle::VehicleWeaponBehaviour;

namespace {

constexpr Color Cool{1, 0.78f, 0.3f, 1};
constexpr Color Hot{1, 0.2f, 0.12f, 1};

/// Returns the text key for the state of the chosen weapon. Only a machine gun overheats, and only a cannon has to
/// load.
const char* StateKeyOf(VehicleWeaponBehaviour& weapon, int chosenSet) {
    // The order of the tests ranks the states: a cannon without ammunition says so even if it also
    // needs a reload, and withheld fire is reported only when nothing else stops the gun. A null
    // result means that the chosen set is not a cannon, so heat counts instead.
    const Vehicle::SpecialWeaponSet* cannon = weapon.ChosenCannon(chosenSet);
    if (cannon && cannon->IsEmpty()) {
        return "lowAmmo";
    }
    if (cannon && cannon->NeedsReload()) {
        return "reloading";
    }
    if (!cannon && weapon.IsHeat()) {
        return "overheat";
    }
    return weapon.IsWithheld() ? "comKey" : "ready";
}

}  // namespace

void VehicleWeaponHud::OnUpdate() {
    const Ref<VehicleWeaponBehaviour> weapon = seat->ViewedWeapon();
    if (!weapon) {
        return;
    }
    ShowSight(*weapon);
    // One share drives both length and colour. At half of `MaxHeat` the bar is half full, and its
    // colour is midway at 1, 0.49, 0.21.
    const float heat = weapon->HeatValue() / VehicleWeaponBehaviour::MaxHeat;
    const Vehicle::VehicleWeaponRotar& mount = *weapon->weaponRotar;
    // A commander has no weapon of his own. He sees the state of the cannon, which is set 0.
    const int chosenSet = seat->CurrentVehicleWeapon() ? seat->CurrentSelectedWeaponIndex() : 0;
    fireState->SetText(LocalizationSystem::GetLocalisedValue(StateKeyOf(*weapon, chosenSet)));
    heatBar->SetFill(heat);
    heatBar->SetColor(Lerp(Cool, Hot, heat));
    // A range of zero or less counts as no reading and shows dashes.
    range->SetText(weapon->HitRange() > 0 ? fmt::format("{:.0f} m", weapon->HitRange()) : "---");
    // This is the number of the zoom step, counted from 1, and not the magnification.
    zoom->SetText(fmt::format("{}x", weapon->OpticZoomIndex() + 1));
    barrelElev->SetText(fmt::format("{:.2f}°", mount.BarrelElev()));
    weaponPosition->SetLocalRotation(Euler(0, 0, -mount.RotationOfTheGun()));
}

void VehicleWeaponHud::ShowSight(const VehicleWeaponBehaviour& weapon) const {
    // Every sight is visited, so a change of gun also switches off the previous canvas. Crosshairs
    // are matched by position and must be listed in the order of the zoom steps.
    for (const RemoteWeaponInformation& sight : sights) {
        sight.canvas->SetActive(sight.weaponId == weapon.weaponAbilities.id);
        for (int step = 0; step < std::ssize(sight.Crosshairs); ++step) {
            sight.Crosshairs[step]->SetActive(step == weapon.OpticZoomIndex());
        }
    }
    if (opticZoomButton) {
        // With a single field of view there is nothing to switch to, so the button is hidden.
        opticZoomButton->SetActive(weapon.weaponAbilities.zoomFOV.size() > 1);
    }
    const bool isHowitzer = weapon.System() == Vehicle::WeaponSystem::Artillery;
    directReadings->SetActive(!isHowitzer);
    computer->SetActive(isHowitzer);
    if (isHowitzer) {
        impact->SetText(weapon.GetProjectileMeterAndCoordinate());
    }
}

void VehicleCommanderHud::OnUpdate() {
    if (const Ref<VehicleWeaponBehaviour> weapon = seat->CommandedWeapon()) {
        fireOrder->SetActive(weapon->System() == Vehicle::WeaponSystem::Remote);
        order->SetText(LocalizationSystem::GetLocalisedValue(weapon->IsOpenFire() ? "holdFire" : "allowFire"));
        gunReadings->SetActive(static_cast<bool>(seat->ViewedWeapon()));
    }
}

}  // namespace Kestrum::Morvask2::UI
