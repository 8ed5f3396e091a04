#pragma once

#include <string>

#include "rules/catalogue.h"
#include "rules/prices.h"

namespace Kestrum::Morvask2::Item {

/// What a player can do with an item, in the order in which the conditions are looked at.
enum class ItemState { Equipped, Owned, Achievement, LevelLock, KillLock, NotSold, ForSale };

/// What a player has to reach before an item is for sale.
struct UnlockCondition {
    UnlockCriteria criteria = UnlockCriteria::None;
    int required = 0;  ///< A rank, or kills with the weapon that the item is for.
    int reached = 0;

    bool IsMet() const;
};

UnlockCondition ConditionOf(const CatalogueEntry& item, int rank);
UnlockCondition ConditionOf(const WeaponAttachmentData& attachment, int rank, int kills);

/// An item as it stands for one player.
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
    int slot = 0;  ///< Its number, where items of one kind have several.
};

ItemOffer OfferOf(const SoldierItemData& price, Ownership ownership, const UnlockCondition& condition);

/// "Rank 12", or "37/50" kills.
std::string ShortConditionText(const UnlockCondition& condition);
/// "Unlocks at rank 12"
std::string ConditionText(const ItemOffer& offer);
/// "[Epic]"
std::string RarityText(ItemRarity rarity);

}  // namespace Kestrum::Morvask2::Item
