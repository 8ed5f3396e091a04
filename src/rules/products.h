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

/// The region of a product that is sold everywhere.
inline constexpr int EveryRegion = 99;

/// One of the items in a product.
struct ProductItem {
    GameValues::GlobalItemType kind = GameValues::GlobalItemType::SoldierEquipment;
    int id = 0;
    int parentId = 0;  ///< The weapon or vehicle of an attachment.

    bool IsAttachment() const { return kind >= GameValues::GlobalItemType::WeaponAttachment; }
    bool operator==(const ProductItem&) const = default;
};

struct StoreFeaturedProduct {
    std::string id;
    std::string name;  ///< the name of a set, as the operator wrote it
    bool active = false;
    SaleType saleType = SaleType::Standart;
    ProductContentType contentType = ProductContentType::Character;
    std::int64_t endTime = 0;  ///< Unix ms
    int limitNumber = 0;       ///< Copies for sale.
    int region = EveryRegion;
    int saleCount = 0;
    int price = 0;        ///< Premium coins; 0 is free.
    std::string version;  ///< the lowest version of the game that lists it; empty for all
    /// A soldier's set is helmet, suit, vest, backpack and extra. A weapon's set is the weapon, skin, scope, grip and
    /// muzzle.
    std::vector<ProductItem> contents;
    std::string bannerLocation;

    /// Whether the store lists the product at `now`. An unlisted one can still be bought while it is `active`.
    bool IsOffered(std::int64_t now) const;
    bool IsFullSet() const {
        return contentType == ProductContentType::CharacterFullSet || contentType == ProductContentType::WeaponFullSet;
    }
};

/// Fails if a value is of the wrong type, or if one that products of this kind need is missing.
Engine::Result<StoreFeaturedProduct> ReadProduct(const std::string& id, const Engine::Json& stored);
/// Fails if a product that could be read cannot be sold, for example because the catalogue lacks an item of it.
Engine::Result<> CheckProduct(const StoreFeaturedProduct& product);

/// Null for an item that the catalogue lacks.
const Item::CatalogueEntry* FindEntry(const ProductItem& item);
/// The weapon or vehicle that an attachment is for.
ProductItem ParentOf(const ProductItem& attachment);
/// The slot in which a player wears or fits the item. None for a vehicle's flag, which is chosen with the vehicle.
std::optional<GameValues::EquippableItems> SlotOf(const ProductItem& item);

}  // namespace Kestrum::Morvask2::Store
