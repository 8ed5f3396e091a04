#pragma once

#include <array>

#include "game/menu/equipment/item_offer.h"
#include "game/services/items/owned_items.h"
#include "rules/catalogue.h"

namespace Kestrum::Morvask2::Item {

/// Damage, accuracy, range and rate of fire.
using WeaponStats = std::array<float, 4>;

/// Returns the stats with the fitted grip and muzzle device, or of the bare weapon if `owned` is null.
WeaponStats StatsOf(const WeaponItem& weapon, const WeaponItemVariables* owned);

/// Returns the field in which an owned weapon stores the fitted attachment of this kind.
int WeaponItemVariables::* FittingOf(WeaponAttachmentType kind);

/// How many attachments of a weapon must be unlocked (`total`), and how many of these the player has unlocked, bought
/// or not (`unlocked`).
struct WeaponProgression {
    int unlocked = 0;
    int total = 0;
};

WeaponProgression ProgressionOf(const WeaponItem& weapon, const EquipmentStoreData& prices, int rank, int kills);

}  // namespace Kestrum::Morvask2::Item
