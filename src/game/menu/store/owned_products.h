#pragma once

#include <vector>

#include "rules/products.h"

/// Compares products with the signed-in player's record.
namespace Kestrum::Morvask2::Store {

bool IsOwned(const ProductItem& item);
bool IsEquipped(const ProductItem& item);
/// Whether the player has the weapon or vehicle that an attachment is for. True for everything else.
bool HasParent(const ProductItem& item);

enum class ProductState {
    ForSale,
    LacksParent,
    Owned,     ///< Everything is owned, but something is not equipped.
    Equipped,  ///< Everything that has a slot is equipped.
};
ProductState StateOf(const StoreFeaturedProduct& product);

/// Returns what must be equipped before the player uses the product. For an attachment that includes its weapon or
/// vehicle.
std::vector<ProductItem> LeftToEquip(const StoreFeaturedProduct& product);

// The next two record what the server has accepted.
void RecordPurchase(const StoreFeaturedProduct& product);
void RecordEquipped(const ProductItem& item);

}  // namespace Kestrum::Morvask2::Store
