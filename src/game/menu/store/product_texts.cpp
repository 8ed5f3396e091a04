/*
 * Builds the localised title of a store product and the short line about its kind. Both are worked
 * out from the first item in `contents`, so that list must not be empty. The name of a full set
 * comes straight from the product, while other names go from the item's catalogue entry through
 * its key to the player's language.
 */
#include "game/menu/store/product_texts.h"

#include "game/base/localization/localization_system.h"
#include "rules/catalogue.h"

namespace Kestrum::Morvask2::Store {
namespace {

using GameValues::EquippableItems;
using GameValues::GlobalItemType;

std::string Localised(std::string_view key) {
    return LocalizationSystem::GetLocalisedValue(key);
}

std::string KindOf(const ProductItem& item) {
    if (item.kind == GlobalItemType::Weapon) {
        return Localised("weapon");
    }
    const std::optional<EquippableItems> slot = SlotOf(item);
    if (!slot) {
        return Localised("attachmentFlag");
    }
    switch (*slot) {
        case EquippableItems::Helmet: return Localised("Helmet");
        case EquippableItems::Vest: return Localised("Vest");
        case EquippableItems::Bag: return Localised("Backpack");
        case EquippableItems::Extra: return Localised("Extra");
        case EquippableItems::Skin: return Localised("Suit");
        case EquippableItems::Scope: return Localised("scope");
        case EquippableItems::Grip: return Localised("grip");
        case EquippableItems::Muzzle: return Localised("muzzle");
        case EquippableItems::MainVehicle: return Localised("vehicle");
        default: return Localised("skin");
    }
}

}  // namespace

std::string NameOf(const ProductItem& item) {
    // The item must have a catalogue entry, because its key is read from there directly.
    return Localised(FindEntry(item)->nameRef);
}

std::string NameOf(const StoreFeaturedProduct& product) {
    const ProductItem& item = product.contents.front();
    // An attachment is listed under the name of its parent. InfoOf then gives the attachment's own
    // name after its kind, so the two texts together identify it.
    return product.IsFullSet() ? product.name : NameOf(item.IsAttachment() ? ParentOf(item) : item);
}

std::string InfoOf(const StoreFeaturedProduct& product) {
    const ProductItem& item = product.contents.front();
    switch (product.contentType) {
        case ProductContentType::CharacterFullSet: return Localised("charFullset");
        case ProductContentType::WeaponFullSet:
            return "[" + Localised("bundle") + "] " + NameOf(item) + " " + Localised("completeSet");
        default: return "[" + KindOf(item) + "]" + (item.IsAttachment() ? " " + NameOf(item) : "");
    }
}

}  // namespace Kestrum::Morvask2::Store
