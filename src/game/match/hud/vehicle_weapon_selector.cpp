#include "game/match/hud/vehicle_weapon_selector.h"

#include <fmt/format.h>

#include "engine/scene/scene.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "game/base/localization/localization_system.h"
#include "game/base/ui/game_colors.h"
#include "game/match/vehicles/soldier_seat.h"
#include "game/match/vehicles/vehicle_weapon_behaviour.h"

namespace Kestrum::Morvask2::UI {

void WeaponSlotUI::SetHighlight(bool selected, bool lowAmmo) const {
    enum SlotColor { Normal, Selected, Empty };
    const auto color = [](SlotColor which) { return GameColors::Instance()->Get(GameColors::WeaponSlots, which); };
    const Color frame = color(selected ? Selected : Normal);
    const Color contents = lowAmmo ? color(Empty) : frame;
    highlight->SetColor(frame);
    weaponImage->SetColor(contents);
    ammoCount->SetColor(contents);
    weaponName->SetColor(contents);
}

void VehicleWeaponSelector::OnUpdate() {
    const Ref<Vehicle::VehicleWeaponBehaviour> weapon = seat->CurrentVehicleWeapon();
    const int count = weapon ? static_cast<int>(weapon->TankWeapons.size()) : 0;
    const int selected = seat->CurrentSelectedWeaponIndex < count ? seat->CurrentSelectedWeaponIndex : 0;
    for (int index = 0; index < std::ssize(AllWeaponSlots); ++index) {
        const WeaponSlotUI& slot = AllWeaponSlots[index];
        slot.mainObject->SetActive(index < count);
        if (index >= count) {
            continue;
        }
        const Vehicle::SpecialWeaponSet& set = weapon->TankWeapons[index];
        slot.weaponName->SetText(LocalizationSystem::GetLocalisedValue(set.abilities.nameRef));
        slot.weaponImage->SetPicture(set.icon);
        slot.ammoCount->SetText(set.abilities.singleMagazine
                                    ? ""
                                    : fmt::format("<size=20>{}</size>/{}", set.currentAmmoInMag, set.totalAmmo));
        slot.SetHighlight(index == selected, set.IsEmpty());
    }
}

void VehicleWeaponSelector::OnClickWeapon(int index) {
    seat->CurrentSelectedWeaponIndex = index;
}

}  // namespace Kestrum::Morvask2::UI
