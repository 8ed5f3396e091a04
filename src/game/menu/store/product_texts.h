#pragma once

#include <string>

#include "rules/products.h"

namespace Kestrum::Morvask2::Store {

// The texts are in the player's language, except for the name of a set. Show them with `Text::SetLiteral`, because
// operators write some of them.

std::string NameOf(const ProductItem& item);
std::string NameOf(const StoreFeaturedProduct& product);
/// Returns the kind of product: "[Weapon]".
std::string InfoOf(const StoreFeaturedProduct& product);

}  // namespace Kestrum::Morvask2::Store
