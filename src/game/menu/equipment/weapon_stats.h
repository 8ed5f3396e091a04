#pragma once

#include <array>

#include "game/menu/equipment/item_offer.h"
#include "game/services/items/owned_items.h"
#include "rules/catalogue.h"

namespace Kestrum::Morvask2::Item {

/// Damage, accuracy, range and rate of fire.
using WeaponStats = std::array<float, 4>;

/// With the grip and the muzzle device that it has in `owned`, or bare for a weapon that the player does not own.
WeaponStats StatsOf(const WeaponItem& weapon, const WeaponItemVariables* owned);

/// Where an owned weapon keeps which attachment of that kind is fitted.
int WeaponItemVariables::* FittingOf(WeaponAttachmentType kind);

/// How many of a weapon's locked attachments the player has unlocked, bought or not.
struct WeaponProgression {
    int unlocked = 0;
    int total = 0;
};

WeaponProgression ProgressionOf(const WeaponItem& weapon, const EquipmentStoreData& prices, int rank, int kills);

}  // namespace Kestrum::Morvask2::Item
