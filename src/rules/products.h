/// What operators publish in the store's "Featured" tab, as it is stored under "Store/Featured".
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/json.h"
#include "rules/game_values.h"

namespace Kestrum::Morvask2::Item {
struct CatalogueEntry;
}

namespace Kestrum::Morvask2::Store {

// The numbers of these enumerations are stored.

enum class SaleType { Standart, LimitedTime, LimitedEdition };
enum class ProductContentType {
    Character,
    CharacterFullSet,
    Weapon,
    WeaponFullSet,
    WeaponAttach,
    Vehicle,
    VehicleAttach
};

/// A product's region when it is sold in all of them.
inline constexpr int EveryRegion = 99;

/// One of the things that a product consists of.
struct ProductItem {
    GameValues::GlobalItemType kind = GameValues::GlobalItemType::SoldierEquipment;
    int id = 0;
    int parentId = 0;  ///< The weapon or vehicle of an attachment.

    bool IsAttachment() const { return kind >= GameValues::GlobalItemType::WeaponAttachment; }
    bool operator==(const ProductItem&) const = default;
};

struct StoreFeaturedProduct {
    std::string id;
    std::string name;  ///< Of a set, as the operator wrote it.
    bool active = false;
    SaleType saleType = SaleType::Standart;
    ProductContentType contentType = ProductContentType::Character;
    std::int64_t endTime = 0;  ///< Unix ms
    int limitNumber = 0;       ///< Copies for sale.
    int region = EveryRegion;
    int saleCount = 0;
    int price = 0;        ///< Premium coins; 0 is free.
    std::string version;  ///< The lowest that lists it; empty for all.
    /// A soldier's set is helmet, suit, vest, backpack and extra; a weapon's is the weapon, then skin, scope, grip and
    /// muzzle.
    std::vector<ProductItem> contents;
    std::string bannerLocation;

    /// Whether it is listed at `now`. It can be bought for as long as it is `active`.
    bool IsOffered(std::int64_t now) const;
    bool IsFullSet() const {
        return contentType == ProductContentType::CharacterFullSet || contentType == ProductContentType::WeaponFullSet;
    }
};

/// Fails when a value is missing that every product of its kind has, or is of the wrong type.
Engine::Result<StoreFeaturedProduct> ReadProduct(const std::string& id, const Engine::Json& stored);
/// What keeps a product that could be read from being sold: an item that the catalogue lacks, say.
Engine::Result<> CheckProduct(const StoreFeaturedProduct& product);

/// Null for an item that the catalogue lacks.
const Item::CatalogueEntry* FindEntry(const ProductItem& item);
/// The weapon or vehicle that an attachment is for.
ProductItem ParentOf(const ProductItem& attachment);
/// Where a player wears or fits it. A vehicle's flag has no slot here: it is chosen with the vehicle.
std::optional<GameValues::EquippableItems> SlotOf(const ProductItem& item);

}  // namespace Kestrum::Morvask2::Store
