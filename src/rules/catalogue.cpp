/*
 * Derives figures and lookups from catalogue data that is already loaded, without changing it.
 * Weapon methods combine one weapon's own fields with shared game values. The weight methods read
 * the item lists, so those must be filled first. The slot and empty-slot functions work from enum
 * values alone.
 */
#include "rules/catalogue.h"

#include <algorithm>
#include <numeric>

namespace Kestrum::Morvask2::Item {
namespace {

using GameValues::EquippableItems;

// Matches the `id` field rather than the position, so gaps in the ids do no harm. An empty list
// makes `at(0)` throw.
template <class Settings>
const Settings& SettingsOf(const std::vector<Settings>& all, int id) {
    const auto found = std::ranges::find(all, id, &Settings::id);
    return found != all.end() ? *found : all.at(0);
}

float Heaviest(const std::vector<SoldierItem>& items, SoldierItemType type) {
    float heaviest = 0;
    for (const SoldierItem& item : items) {
        if (item.itemType == type) {
            heaviest = std::max(heaviest, item.weight);
        }
    }
    return heaviest;
}

}  // namespace

float WeaponItem::GetDamage() const {
    return GameValues::GetBulletDamage(bullet);
}

float WeaponItem::GetAccuracy(std::span<const float> components) const {
    constexpr float SniperSpread = GameplaySettings::GetAccuracy * 0.1f;
    // With the default settings this is 0.1 + 0.3 + 0.1 = 0.5; a component of -0.1 then leaves a
    // spread of 0.4, which raises the result. Sniper rifles ignore both and lose a fixed tenth.
    const float recoil = TpsRecoilSettings.recoilMinY + TpsRecoilSettings.recoilMaxY + TpsRecoilSettings.recoilAxisX;
    const float spread = std::accumulate(components.begin(), components.end(), recoil);
    return GameplaySettings::GetAccuracy - (weaponType == WeaponType::SniperRifle ? SniperSpread : spread);
}

const WeaponScopeSettings& WeaponItem::ScopeSettingsOf(int scopeId) const {
    return SettingsOf(scopeSettings, scopeId);
}

const WeaponGripSettings& WeaponItem::GripSettingsOf(int gripId) const {
    return SettingsOf(gripSettings, gripId);
}

float ItemManagement::GetMinCharacterWeight() const {
    return soldierItems[StartingSuit].weight + weaponItems[StartingWeapon].weight;
}

float ItemManagement::GetMaxCharacterWeight() const {
    std::vector<float> weapons;
    for (const WeaponItem& weapon : weaponItems) {
        weapons.push_back(weapon.weight);
    }
    // Sorts a copy of the weights, because the order of `weaponItems` gives the ids. Weights 3, 9
    // and 5 add 9 + 5 = 14; the sum needs at least two weapons.
    std::ranges::sort(weapons, std::greater());

    using enum SoldierItemType;
    float total = weapons[0] + weapons[1];
    for (const SoldierItemType type : {Suit, Helmet, Vest, Backpack}) {
        total += Heaviest(soldierItems, type);
    }
    return total;
}

EquippableItems SlotOf(SoldierItemType type) {
    switch (type) {
        case SoldierItemType::Helmet: return EquippableItems::Helmet;
        case SoldierItemType::Vest: return EquippableItems::Vest;
        case SoldierItemType::Extra: return EquippableItems::Extra;
        case SoldierItemType::Suit: return EquippableItems::Skin;
        // Backpacks end up here, like any type without its own case.
        default: return EquippableItems::Bag;
    }
}

EquippableItems SlotOf(WeaponAttachmentType type) {
    switch (type) {
        case WeaponAttachmentType::Scope: return EquippableItems::Scope;
        case WeaponAttachmentType::Grip: return EquippableItems::Grip;
        case WeaponAttachmentType::Muzzle: return EquippableItems::Muzzle;
        default: return EquippableItems::WeaponSkin;
    }
}

EquippableItems SlotOf(VehicleAttachmentType type, VehicleType parentType) {
    const bool flies = parentType == VehicleType::Helicopter;
    if (type == VehicleAttachmentType::Flag) {
        return flies ? EquippableItems::HelicopterFlag : EquippableItems::VehicleFlag;
    }
    return flies ? EquippableItems::HelicopterSkin : EquippableItems::VehicleSkin;
}

// Relies on the enum's numbering: a type with value 3 gets id 2, so reordering the enumerators
// changes the ids.
int NoneIdOf(SoldierItemType type) {
    return static_cast<int>(type) - 1;
}

int NoneIdOf(WeaponAttachmentType type) {
    return static_cast<int>(type) - 1;
}

}  // namespace Kestrum::Morvask2::Item
