#pragma once

#include <string>

#include "rules/catalogue.h"
#include "rules/prices.h"

namespace Kestrum::Morvask2::Item {

/// What a player can do with an item, in the order in which the conditions are looked at.
enum class ItemState { Equipped, Owned, Achievement, LevelLock, NotSold, ForSale };

/// An item as it stands for one player.
struct ItemOffer {
    ItemState state = ItemState::NotSold;
    SoldierItemData price;
    int slot = 0;

    bool IsOwned() const { return state == ItemState::Equipped || state == ItemState::Owned; }
    bool Takes(CostType currency) const;
};

struct Ownership {
    bool owned = false;
    bool equipped = false;
    int slot = 0;  ///< Its number, where items of one kind have several.
};

ItemOffer OfferOf(const CatalogueEntry& item, const SoldierItemData& price, Ownership ownership, int rank);

/// "Rank 12"
std::string ShortLevelText(const CatalogueEntry& item);
/// "[Epic]"
std::string RarityText(ItemRarity rarity);

}  // namespace Kestrum::Morvask2::Item
