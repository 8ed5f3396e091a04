#pragma once

#include "engine/render/resources.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Store {
struct ProductItem;
struct StoreFeaturedProduct;
}  // namespace Kestrum::Morvask2::Store

namespace Content {

/// A picture of the product on a transparent background: a soldier's gear, a weapon with its attachments, or a painted
/// vehicle. It is twice as wide as high.
TextureRef ProductPicture(const Kestrum::Morvask2::Store::StoreFeaturedProduct& product);
/// The icon of one item in a product. Null for an item that stands for an empty slot.
TextureRef ProductItemIcon(const Kestrum::Morvask2::Store::ProductItem& item);

}  // namespace Content
