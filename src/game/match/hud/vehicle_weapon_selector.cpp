/*
 * Redraws a row of weapon slots on every update from the weapon list of the gunner's seat. The
 * list, the rounds and the selected index are read afresh each time and nothing is kept here. A
 * click only passes its index to the seat, so the highlight moves once the seat reports the new
 * selection.
 */
#include "game/match/hud/vehicle_weapon_selector.h"

#include <fmt/format.h>

#include "engine/scene/scene.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "game/base/localization/localization_system.h"
#include "game/base/ui/game_colors.h"
#include "game/match/vehicles/soldier_seat.h"
#include "game/match/vehicles/special_weapon_set.h"

namespace Kestrum::Morvask2::UI {

using Vehicle::SpecialWeaponSet;

namespace {

/// Returns nothing for a machine gun beside a cannon, because it never runs out.
std::string AmmunitionOf(const SpecialWeaponSet& set) {
    if (set.abilities.WepClass == Vehicle::TankWeaponClass::Coaxiel) {
        return "";
    }
    return set.abilities.singleMagazine ? fmt::format("<size=20>{}", set.currentAmmoInMag)
                                        : fmt::format("<size=20>{}</size>/{}", set.currentAmmoInMag, set.totalAmmo);
}

}  // namespace

// The frame shows only the selection, while lack of ammunition overrides the colour of the picture
// and both texts. A selected weapon without rounds thus keeps its selected frame round contents in
// the empty colour.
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
    const std::span<const SpecialWeaponSet> choice = seat->WeaponChoice();
    const int count = static_cast<int>(choice.size());
    // An index past the end falls back to the first weapon: with two weapons, index 2 highlights
    // slot 0.
    const int selected = seat->CurrentSelectedWeaponIndex() < count ? seat->CurrentSelectedWeaponIndex() : 0;
    for (int index = 0; index < std::ssize(AllWeaponSlots); ++index) {
        const WeaponSlotUI& slot = AllWeaponSlots[index];
        // Slots beyond the list are hidden and then skipped, because `choice` has no element for
        // them.
        slot.mainObject->SetActive(index < count);
        if (index >= count) {
            continue;
        }
        const SpecialWeaponSet& set = choice[index];
        slot.weaponName->SetText(LocalizationSystem::GetLocalisedValue(set.abilities.nameRef));
        slot.weaponImage->SetPicture(set.icon);
        slot.ammoCount->SetText(AmmunitionOf(set));
        slot.SetHighlight(index == selected, set.IsEmpty());
    }
}

void VehicleWeaponSelector::OnClickWeapon(int index) {
    seat->SelectWeapon(index);
}

}  // namespace Kestrum::Morvask2::UI
