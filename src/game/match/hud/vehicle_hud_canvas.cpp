/*
 * Shows the speed and armour of the vehicle in which the soldier sits. Enabling picks its
 * silhouette and takes its armour as the baseline; each frame compares the armour with the last
 * value, flashes the silhouette on a change and lets it fade to white. Without a vehicle both
 * steps leave the display as it is.
 */
#include "game/match/hud/vehicle_hud_canvas.h"

#include <cmath>

#include <fmt/format.h>

#include "engine/core/easing.h"
#include "engine/scene/scene.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "game/base/localization/localization_system.h"
#include "game/base/ui/dynamic_icons.h"
#include "game/match/vehicles/soldier_seat.h"
#include "game/match/vehicles/vehicle_behaviour.h"
#include "game/match/vehicles/vehicle_drive.h"
#include "rules/catalogue.h"

namespace Kestrum::Morvask2::UI {
namespace {

constexpr float KilometresPerHour = 3.6f;
constexpr float FadeRate = 2.1f;  ///< 1/s, see ShareCovered
constexpr Color ArmourRose{0, 1, 0, 1};
constexpr Color ArmourFell{1, 0, 0, 1};

}  // namespace

void VehicleHudCanvas::OnEnable() {
    const Ref<Vehicle::VehicleBehaviour> vehicle = seat->CurrentVehicleBehaviour();
    if (!vehicle) {
        return;
    }
    const Ui::Picture silhouette = DynamicIcons::Instance()->GetVehicleSilhouette(vehicle->vehicleAbilities->id);
    ArmorImage->SetPicture(silhouette);
    ArmorBackground->SetPicture(silhouette);
    // Without this, the armour left over from the previous vehicle would cause a false flash in
    // the first frame.
    m_armor = vehicle->CurrentArmor();
}

void VehicleHudCanvas::OnUpdate() {
    const Ref<Vehicle::VehicleBehaviour> vehicle = seat->CurrentVehicleBehaviour();
    if (!vehicle) {
        return;
    }
    // Reversing reads as a positive speed: -10 m/s is shown as 36.
    const float speed = std::abs(vehicle->compoments.drive->Speed()) * KilometresPerHour;
    speedTxt->SetText(fmt::format("{:.0f} {}", speed, LocalizationSystem::GetLocalisedValue("km")));

    const float armor = vehicle->CurrentArmor();
    const float before = std::exchange(m_armor, armor);
    if (armor != before) {
        ArmorImage->SetColor(armor > before ? ArmourRose : ArmourFell);
    }
    // Runs after the flash colour is set, so the fade begins from it.
    ArmorImage->SetColor(Lerp(ArmorImage->GetColor(), Colors::White, ShareCovered(FadeRate, Time::Delta())));
    ArmorImage->SetFill(armor / vehicle->MaxArmor());
}

}  // namespace Kestrum::Morvask2::UI
