#pragma once

#include <string>

#include "rules/catalogue.h"
#include "rules/prices.h"

namespace Kestrum::Morvask2::Item {

/// The state of an item for a player. If several states fit, the first in this order counts.
enum class ItemState { Equipped, Owned, Achievement, LevelLock, KillLock, NotSold, ForSale };

/// The condition under which an item is for sale.
struct UnlockCondition {
    UnlockCriteria criteria = UnlockCriteria::None;
    int required = 0;  ///< A rank, or a number of kills with the weapon that the item belongs to.
    int reached = 0;

    bool IsMet() const;
};

UnlockCondition ConditionOf(const CatalogueEntry& item, int rank);
UnlockCondition ConditionOf(const WeaponAttachmentData& attachment, int rank, int kills);

/// An item's state, price and unlock condition for one player.
struct ItemOffer {
    ItemState state = ItemState::NotSold;
    SoldierItemData price;
    UnlockCondition condition;
    int slot = 0;

    bool IsOwned() const { return state == ItemState::Equipped || state == ItemState::Owned; }
    bool IsLocked() const;
    bool Takes(CostType currency) const;
};

struct Ownership {
    bool owned = false;
    bool equipped = false;
    int slot = 0;  ///< 1 or 2 for a weapon, and 0 for all other items.
};

ItemOffer OfferOf(const SoldierItemData& price, Ownership ownership, const UnlockCondition& condition);

/// "Rank 12", or "37/50" kills.
std::string ShortConditionText(const UnlockCondition& condition);
/// "Unlocks at rank 12"
std::string ConditionText(const ItemOffer& offer);
/// "[Epic]"
std::string RarityText(ItemRarity rarity);

}  // namespace Kestrum::Morvask2::Item
