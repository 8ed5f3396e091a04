/*
 * Answers from the player's record whether the items of a product are owned and equipped, and
 * writes purchases and equipping into that same record. Gear, weapons and vehicles are looked up
 * by their own id, attachments also by the parentId of their weapon or vehicle. StateOf and
 * LeftToEquip combine these answers for a whole product, so they reflect a change as soon as
 * RecordPurchase or RecordEquipped has made it.
 */
#include "game/menu/store/owned_products.h"

#include <algorithm>

#include "game/services/record/user_data.h"
#include "rules/catalogue.h"

namespace Kestrum::Morvask2::Store {
namespace {

using GameValues::EquippableItems;
using GameValues::GlobalItemType;
using Item::HaveItemsData;
using Item::UsingItemsData;
using Item::WeaponItemVariables;

HaveItemsData& Owned() {
    return UserData::Instance()->haveItemsData;
}

UsingItemsData& Worn() {
    return UserData::Instance()->usingItemsData;
}

// Compares the attachment with what its own weapon or vehicle carries now. Whether the player is
// using that weapon or vehicle plays no part. A negative index means that it is not in the record,
// which gives false.
bool IsFitted(const ProductItem& attachment) {
    if (attachment.kind == GlobalItemType::LandvehicleAttachment) {
        const int vehicle = Owned().GetVehicleListIndex(attachment.parentId);
        return vehicle >= 0 && Owned().vehicleItems[vehicle].skin == attachment.id;
    }
    const int index = Owned().GetWeaponListIndex(attachment.parentId);
    if (index < 0) {
        return false;
    }
    const WeaponItemVariables& weapon = Owned().weaponItems[index];
    // The attachment must have a slot, because value() throws on an empty optional.
    switch (SlotOf(attachment).value()) {
        case EquippableItems::Scope: return weapon.scope == attachment.id;
        case EquippableItems::Grip: return weapon.grip == attachment.id;
        case EquippableItems::Muzzle: return weapon.muzzle == attachment.id;
        default: return weapon.skin == attachment.id;
    }
}

}  // namespace

bool IsOwned(const ProductItem& item) {
    switch (item.kind) {
        case GlobalItemType::SoldierEquipment: return Owned().HaveItem(item.id);
        case GlobalItemType::Weapon: return Owned().HaveWeapon(item.id);
        case GlobalItemType::Landvehicle: return Owned().HaveVehicle(item.id);
        case GlobalItemType::WeaponAttachment: return Owned().HaveWeaponAttachment(item.parentId, item.id);
        default: return Owned().HaveVehicleAttachment(item.parentId, item.id);
    }
}

bool IsEquipped(const ProductItem& item) {
    switch (item.kind) {
        case GlobalItemType::SoldierEquipment:
            return Worn().UsingItem(item.id, Item::ItemManagement::Get().soldierItems.at(item.id).itemType);
        case GlobalItemType::Weapon: return Worn().UsingWeapon(item.id);
        case GlobalItemType::Landvehicle: return Worn().UsingVehicle(item.id);
        default: return IsFitted(item);
    }
}

bool HasParent(const ProductItem& item) {
    return !item.IsAttachment() || IsOwned(ParentOf(item));
}

ProductState StateOf(const StoreFeaturedProduct& product) {
    const auto& items = product.contents;
    // Comes before the ownership check, so an attachment without its weapon or vehicle gives
    // LacksParent and not ForSale. The contents must not be empty, because front() reads the first
    // item.
    if (!product.IsFullSet() && !HasParent(items.front())) {
        return ProductState::LacksParent;
    }
    if (!std::ranges::all_of(items, IsOwned)) {
        return ProductState::ForSale;
    }
    // An item without a slot counts as done once it is owned, so a product made only of such items
    // goes straight to Equipped.
    const auto needsNothing = [](const ProductItem& item) { return !SlotOf(item) || IsEquipped(item); };
    return std::ranges::all_of(items, needsNothing) ? ProductState::Equipped : ProductState::Owned;
}

std::vector<ProductItem> LeftToEquip(const StoreFeaturedProduct& product) {
    std::vector<ProductItem> items = product.contents;
    if (!product.IsFullSet() && items.front().IsAttachment()) {
        // Take a scope that is not fitted, for a weapon already in use: the list holds both, and
        // the erase below leaves only the scope. If the weapon is not in use, both stay, with the
        // scope first.
        items.push_back(ParentOf(items.front()));
    }
    std::erase_if(items, IsEquipped);
    return items;
}

void RecordPurchase(const StoreFeaturedProduct& product) {
    // A weapon set comes with its attachments fitted, unless the player already had the weapon.
    const bool comesFitted =
        product.contentType == ProductContentType::WeaponFullSet && !IsOwned(product.contents.front());
    // comesFitted is settled before this loop because the loop adds the weapon, after which
    // IsOwned would be true even for a first purchase.
    for (const ProductItem& item : product.contents) {
        switch (item.kind) {
            case GlobalItemType::SoldierEquipment: Owned().AddSoldierItem(item.id); break;
            case GlobalItemType::Weapon:
                if (!IsOwned(item)) {
                    Owned().AddWeaponItem(WeaponItemVariables::Bought(item.id));
                }
                break;
            case GlobalItemType::Landvehicle:
                if (!IsOwned(item)) {
                    Owned().AddVehicleItem(Item::VehicleItemVariables::Bought(item.id));
                }
                break;
            case GlobalItemType::WeaponAttachment:
                Owned().AddWeaponAttachment(item.parentId, item.id);
                if (comesFitted) {
                    RecordEquipped(item);
                }
                break;
            default: Owned().AddVehicleAttachment(item.parentId, item.id); break;
        }
    }
}

// Gear, weapons and vehicles change what the player uses, while attachments change the entry of
// their weapon or vehicle, where IsFitted reads them. The item must have a slot, or value()
// throws.
void RecordEquipped(const ProductItem& item) {
    switch (SlotOf(item).value()) {
        case EquippableItems::Helmet: Worn().helmet = item.id; break;
        case EquippableItems::Vest: Worn().vest = item.id; break;
        case EquippableItems::Bag: Worn().bag = item.id; break;
        case EquippableItems::Extra: Worn().extra = item.id; break;
        case EquippableItems::Skin: Worn().suit = item.id; break;
        case EquippableItems::Primary: Worn().primaryWeapon = item.id; break;
        case EquippableItems::MainVehicle: Worn().mainVehicle = item.id; break;
        case EquippableItems::VehicleSkin:
            Owned().ChangeVehicleAttachment(item.parentId, item.id, Item::VehicleAttachmentType::Skin);
            break;
        default:
            Owned().ChangeWeaponAttachment(
                item.parentId, Item::ItemManagement::Get().weaponItems.at(item.parentId).attachments.at(item.id));
            break;
    }
}

}  // namespace Kestrum::Morvask2::Store
