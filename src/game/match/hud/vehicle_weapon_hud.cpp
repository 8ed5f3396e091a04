#include "game/match/hud/vehicle_weapon_hud.h"

#include <fmt/format.h>

#include "engine/scene/scene.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "game/base/localization/localization_system.h"
#include "game/match/vehicles/soldier_seat.h"
#include "game/match/vehicles/vehicle_weapon_behaviour.h"

namespace Kestrum::Morvask2::UI {
namespace {

constexpr Color Cool{1, 0.78f, 0.3f, 1};
constexpr Color Hot{1, 0.2f, 0.12f, 1};

}  // namespace

void VehicleWeaponHud::OnUpdate() {
    const Ref<Vehicle::VehicleWeaponBehaviour> weapon = seat->ViewedWeapon();
    if (!weapon) {
        return;
    }
    const float heat = weapon->HeatValue() / Vehicle::VehicleWeaponBehaviour::MaxHeat;
    fireState->SetText(LocalizationSystem::GetLocalisedValue(weapon->IsHeat()       ? "overheat"
                                                             : weapon->IsWithheld() ? "comKey"
                                                                                    : "ready"));
    heatBar->SetFill(heat);
    heatBar->SetColor(Lerp(Cool, Hot, heat));
    range->SetText(weapon->HitRange() > 0 ? fmt::format("{:.0f} m", weapon->HitRange()) : "---");
    zoom->SetText(fmt::format("{}x", weapon->OpticZoomIndex() + 1));
}

void VehicleCommanderHud::OnUpdate() {
    if (const Ref<Vehicle::VehicleWeaponBehaviour> weapon = seat->CommandedWeapon()) {
        order->SetText(LocalizationSystem::GetLocalisedValue(weapon->IsOpenFire() ? "comKey" : "allowFire"));
        gunReadings->SetActive(static_cast<bool>(seat->ViewedWeapon()));
    }
}

}  // namespace Kestrum::Morvask2::UI
