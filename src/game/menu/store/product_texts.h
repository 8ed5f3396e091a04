#pragma once

#include <string>

#include "rules/products.h"

namespace Kestrum::Morvask2::Store {

// In the player's language, apart from a set's name. Show them as they stand, as an operator may have written anything.

std::string NameOf(const ProductItem& item);
std::string NameOf(const StoreFeaturedProduct& product);
/// What kind of product it is: "[Weapon]".
std::string InfoOf(const StoreFeaturedProduct& product);

}  // namespace Kestrum::Morvask2::Store
