#pragma once

#include <vector>

#include "rules/products.h"

/// Products as they stand in the signed-in player's record.
namespace Kestrum::Morvask2::Store {

bool IsOwned(const ProductItem& item);
bool IsEquipped(const ProductItem& item);
/// Whether the player has the weapon or vehicle that an attachment is for. Anything else needs none.
bool HasParent(const ProductItem& item);

enum class ProductState {
    ForSale,
    LacksParent,
    Owned,     ///< and not all of it is equipped
    Equipped,  ///< or owned without a slot to go into
};
ProductState StateOf(const StoreFeaturedProduct& product);

/// What is left to equip before the player uses the product: with an attachment its weapon or vehicle, too.
std::vector<ProductItem> LeftToEquip(const StoreFeaturedProduct& product);

// What the server has agreed to.
void RecordPurchase(const StoreFeaturedProduct& product);
void RecordEquipped(const ProductItem& item);

}  // namespace Kestrum::Morvask2::Store
