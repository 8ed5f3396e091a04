/*
 * Reads the products that the store offers, checks them and finds their items in the catalogue.
 * ReadProduct makes sure that the values it needs are present and readable, and ReadContents turns
 * the content into a list of items according to the content type. CheckProduct belongs after it,
 * since it refuses unknown types and items that ReadProduct lets through. It relies on FindEntry
 * and SlotOf, whose answers depend on what the catalogue from ItemManagement::Get holds at that
 * moment.
 */
#include "rules/products.h"

#include <algorithm>
#include <array>

#include <fmt/format.h>
#include <nlohmann/json.hpp>

#include "engine/core/text.h"
#include "rules/catalogue.h"
#include "rules/json_reader.h"
#include "rules/versions.h"

namespace Kestrum::Morvask2::Store {
namespace {

using Engine::Error;
using Engine::Result;
using GameValues::EquippableItems;
using GameValues::GlobalItemType;
using Item::ItemManagement;
using Rules::JsonReader;

int Number(const JsonReader& from) {
    // Parsed with 64 bits first, so that 2147483648 is refused and does not wrap to a negative
    // number.
    const std::int64_t number = from.ParseInteger();
    from.Expect(std::in_range<int>(number), "must fit 32 bits");
    return static_cast<int>(number);
}

std::vector<ProductItem> ReadSet(const JsonReader& content, GlobalItemType kind,
                                 std::initializer_list<const char*> keys, int parentId = 0) {
    std::vector<ProductItem> items;
    // The order of `keys`, not that of the database, decides the order of the set, which
    // FillsSlots relies on.
    for (const char* key : keys) {
        items.push_back({kind, Number(content[key]), parentId});
    }
    return items;
}

/// Whether `left` comes first in the database's order, which puts 9 before 10.
bool KeyComesBefore(const JsonReader& left, const JsonReader& right) {
    const std::optional<int> leftNumber = Engine::ParseInt(left.Key());
    const std::optional<int> rightNumber = Engine::ParseInt(right.Key());
    if (leftNumber && rightNumber) {
        return *leftNumber < *rightNumber;
    }
    // A number comes before a text, and two texts compare as such, so 10, a, 9 is sorted to 9, 10,
    // a.
    return leftNumber || rightNumber ? leftNumber.has_value() : left.Key() < right.Key();
}

std::vector<ProductItem> ReadContents(const JsonReader& content, ProductContentType type) {
    using enum ProductContentType;
    std::vector<JsonReader> children = content.Members();
    std::ranges::sort(children, KeyComesBefore);
    // The cases below take the first or last child, which an empty content does not have.
    // CheckProduct reports the empty list.
    if (children.empty()) {
        return {};
    }
    const auto attachment = [&](GlobalItemType kind) -> ProductItem {
        // An attachment is stored under its parent's id: the key 12 with the value 3 is attachment
        // 3 of weapon or vehicle 12. A key that is no number must throw before `parent` is
        // dereferenced.
        const std::optional<int> parent = Engine::ParseInt(children.back().Key());
        children.back().Expect(parent.has_value(), "must have the id of its weapon or vehicle as its key");
        return {kind, Number(children.back()), *parent};
    };
    switch (type) {
        case Character: return {{GlobalItemType::SoldierEquipment, Number(children.front())}};
        case CharacterFullSet:
            return ReadSet(content, GlobalItemType::SoldierEquipment, {"Helmet", "Suit", "Vest", "Bag", "Extra"});
        case Weapon: return {{GlobalItemType::Weapon, Number(children.front())}};
        case WeaponFullSet: {
            const int weapon = Number(content["weaponid"]);
            std::vector<ProductItem> set =
                ReadSet(content, GlobalItemType::WeaponAttachment, {"Skin", "Scope", "Grip", "Muzzle"}, weapon);
            // The weapon goes to the front because WeaponSlots begins with Primary.
            set.insert(set.begin(), {GlobalItemType::Weapon, weapon});
            return set;
        }
        case WeaponAttach: return {attachment(GlobalItemType::WeaponAttachment)};
        case Vehicle: return {{GlobalItemType::Landvehicle, Number(children.front())}};
        case VehicleAttach: return {attachment(GlobalItemType::LandvehicleAttachment)};
    }
    // A number outside the enumeration ends here; CheckProduct rejects it by its type.
    return {};
}

/// Whether a set has one item for each of its slots, in their order.
bool FillsSlots(const StoreFeaturedProduct& product) {
    using enum EquippableItems;
    // These follow the keys given to ReadSet, so "Suit" is held against Skin. A set that is too
    // short or too long, or has an item without a slot, is not equal.
    constexpr std::array SoldierSlots{Helmet, Skin, Vest, Bag, Extra};
    constexpr std::array WeaponSlots{Primary, WeaponSkin, Scope, Grip, Muzzle};
    return std::ranges::equal(product.contents,
                              product.contentType == ProductContentType::WeaponFullSet ? WeaponSlots : SoldierSlots, {},
                              [](const ProductItem& item) { return SlotOf(item); });
}

}  // namespace

bool StoreFeaturedProduct::IsOffered(std::int64_t now) const {
    constexpr std::int64_t ShortestSaleMilliseconds = 1000;
    // A timed sale stops one second early: with an end of 10000 it is offered at 9000 but not at
    // 9001. A limited edition of 5 is offered while 4 are sold, and no longer at 5.
    return active && (saleType != SaleType::LimitedTime || endTime - ShortestSaleMilliseconds >= now) &&
           (saleType != SaleType::LimitedEdition || saleCount < limitNumber);
}

Result<StoreFeaturedProduct> ReadProduct(const std::string& id, const Engine::Json& stored) {
    return Rules::ReadJson([&] {
        const JsonReader from(stored, id);
        StoreFeaturedProduct product{.id = id,
                                     .active = Number(from["active"]) == 1,
                                     .saleType = static_cast<SaleType>(Number(from["saletype"])),
                                     .contentType = static_cast<ProductContentType>(Number(from["contenttype"])),
                                     .region = Number(from["region"]),
                                     .saleCount = Number(from["salecount"]),
                                     .price = Number(from["price"]),
                                     .version = from["version"].Or(std::string())};
        if (product.IsFullSet()) {
            product.name = from["name"].Required().Or(std::string());
        }
        // A limit is required only for the kind of sale that uses it; otherwise it keeps its
        // default.
        if (product.saleType == SaleType::LimitedTime) {
            product.endTime = from["endtime"].ParseInteger();
        } else if (product.saleType == SaleType::LimitedEdition) {
            product.limitNumber = Number(from["limitnumber"]);
        }
        product.contents = ReadContents(from["content"], product.contentType);
        product.bannerLocation = from["bannerLocation"].Or(std::string());
        return product;
    });
}

Result<> CheckProduct(const StoreFeaturedProduct& product) {
    // Holds from the value 0 to `last`, so an enumerator added behind `last` is refused until it
    // is named below.
    const auto isKnown = [](auto value, auto last) { return value >= decltype(value){} && value <= last; };
    if (!isKnown(product.saleType, SaleType::LimitedEdition) ||
        !isKnown(product.contentType, ProductContentType::VehicleAttach)) {
        return Error{"its saletype or its contenttype is unknown"};
    }
    if (product.price < 0) {
        return Error{"its price is below 0"};
    }
    if (!product.version.empty() && !Rules::ParseVersionParts(product.version)) {
        return Error{"its version is none"};
    }
    if (product.contents.empty()) {
        return Error{"it has no content"};
    }
    for (const ProductItem& item : product.contents) {
        if (!FindEntry(item)) {
            return Error{fmt::format("the catalogue has no such item as its {}", item.id)};
        }
    }
    // Follows the catalogue check, so a missing slot here means a wrong kind and not an unknown
    // item.
    if (product.IsFullSet() && !FillsSlots(product)) {
        return Error{"an item of its set is of another kind than its place"};
    }
    return {};
}

const Item::CatalogueEntry* FindEntry(const ProductItem& item) {
    const ItemManagement& catalogue = ItemManagement::Get();
    switch (item.kind) {
        case GlobalItemType::SoldierEquipment: return FindById(catalogue.soldierItems, item.id);
        case GlobalItemType::Weapon: return FindById(catalogue.weaponItems, item.id);
        case GlobalItemType::Landvehicle: return FindById(catalogue.landVehicles, item.id);
        case GlobalItemType::WeaponAttachment: {
            // Attachments are looked up within their parent; an unknown parent gives null, just as
            // an unknown attachment does.
            const Item::WeaponItem* weapon = FindById(catalogue.weaponItems, item.parentId);
            return weapon ? FindById(weapon->attachments, item.id) : nullptr;
        }
        case GlobalItemType::LandvehicleAttachment: {
            const Item::VehicleItem* vehicle = FindById(catalogue.landVehicles, item.parentId);
            return vehicle ? FindById(vehicle->attachments, item.id) : nullptr;
        }
        default: return nullptr;
    }
}

ProductItem ParentOf(const ProductItem& attachment) {
    // A kind other than a weapon's attachment is taken as a vehicle's, so this must be given
    // attachments only.
    const bool isForWeapon = attachment.kind == GlobalItemType::WeaponAttachment;
    return {isForWeapon ? GlobalItemType::Weapon : GlobalItemType::Landvehicle, attachment.parentId};
}

std::optional<EquippableItems> SlotOf(const ProductItem& item) {
    const Item::CatalogueEntry* entry = FindEntry(item);
    if (!entry) {
        return std::nullopt;
    }
    switch (item.kind) {
        case GlobalItemType::SoldierEquipment: {
            // The cast holds because FindEntry chose the soldier list by the same kind. Both
            // switches must keep pairing a kind with the same type of entry.
            const auto type = static_cast<const Item::SoldierItem*>(entry)->itemType;
            return type == Item::SoldierItemType::NoneSelected ? std::nullopt : std::optional(Item::SlotOf(type));
        }
        case GlobalItemType::Weapon: return EquippableItems::Primary;
        case GlobalItemType::Landvehicle: return EquippableItems::MainVehicle;
        case GlobalItemType::WeaponAttachment: {
            const auto type = static_cast<const Item::WeaponAttachmentItem*>(entry)->attachmentType;
            return type == Item::WeaponAttachmentType::noneSelected ? std::nullopt : std::optional(Item::SlotOf(type));
        }
        case GlobalItemType::LandvehicleAttachment: {
            const auto type = static_cast<const Item::VehicleAttachmentItem*>(entry)->attachmentType;
            // Of a vehicle's attachments, only the skin takes a slot.
            return type == Item::VehicleAttachmentType::Skin ? std::optional(EquippableItems::VehicleSkin)
                                                             : std::nullopt;
        }
        default: return std::nullopt;
    }
}

}  // namespace Kestrum::Morvask2::Store
