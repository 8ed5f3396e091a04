/*
 * Photographs a store product as one picture and picks the icons of its single items.
 * ProductPicture names the picture after the contents and gives the cache a function that sets up
 * the camera and has BuildProduct build the model. The first item decides both the model and the
 * view, so a product must hold at least one item.
 */
#include "content/photographs/product_pictures.h"

#include <fmt/format.h>

#include "content/models/soldier/soldier_model.h"
#include "content/models/vehicles/vehicle_looks.h"
#include "content/models/weapons/weapon_model.h"
#include "content/photographs/item_icons.h"
#include "engine/core/cache.h"
#include "engine/render/photograph.h"
#include "engine/render/texture.h"
#include "game/services/character/vehicle_visual_manager.h"
#include "game/services/items/weapon_visual_manager.h"
#include "rules/catalogue.h"
#include "rules/products.h"

namespace Content {

using namespace Kestrum::Morvask2;
using GameValues::GlobalItemType;
using Store::ProductItem;
using Store::StoreFeaturedProduct;

namespace {

constexpr glm::ivec2 PictureSize{480, 240};

void BuildFittedWeapon(Entity& root, const StoreFeaturedProduct& product) {
    const ProductItem& item = product.contents.front();
    // An attachment stands for the weapon it belongs to, so its parent is looked up. Attachments
    // are listed per weapon, so every part of the product must belong to the first item's weapon.
    const auto& attachments =
        Item::ItemManagement::Get().weaponItems.at(item.IsAttachment() ? item.parentId : item.id).attachments;
    Item::WeaponVisualManager& weapon = *BuildWeapon(root, item.IsAttachment() ? item.parentId : item.id).visualManager;
    // The defaults come first, so that the product's parts replace them and the other slots keep
    // theirs.
    weapon.SetDefaultItems();
    for (const ProductItem& part : product.contents) {
        if (part.IsAttachment()) {
            weapon.Equip(part.id, attachments.at(part.id).attachmentType);
        }
    }
    weapon.SetViewModel(true);
}

// Shows only the first item of a product. For a skin, the vehicle is the item's parent, and the
// skin goes on after the default looks so that they don't replace it.
void BuildPaintedVehicle(Entity& root, const ProductItem& item) {
    const Item::VehicleItem& vehicle =
        Item::ItemManagement::Get().landVehicles.at(item.IsAttachment() ? item.parentId : item.id);
    VehicleVisualManager& looks = AddVehicleLooks(BuildVehicle(root, vehicle), vehicle);
    looks.SetDefaultItems();
    looks.SetActiveClanbadge(false);
    if (item.IsAttachment()) {
        looks.SetViewModelWithAttach(vehicle.attachments.at(item.id));
    }
}

/// Builds a piece of gear on its own, or a full set on a head without a body.
void BuildOutfit(Entity& root, const StoreFeaturedProduct& product) {
    if (product.IsFullSet()) {
        BuildFace(root.AddChild("Face"), 0);
    }
    for (const ProductItem& gear : product.contents) {
        BuildGear(root.AddChild("Gear"), gear.id);
    }
}

void BuildProduct(Entity& root, const StoreFeaturedProduct& product) {
    const ProductItem& item = product.contents.front();
    switch (item.kind) {
        case GlobalItemType::SoldierEquipment: BuildOutfit(root, product); break;
        case GlobalItemType::Weapon:
        case GlobalItemType::WeaponAttachment: BuildFittedWeapon(root, product); break;
        default: BuildPaintedVehicle(root, item); break;
    }
}

}  // namespace

TextureRef ProductPicture(const StoreFeaturedProduct& product) {
    // The name is also the cache key, so it lists every item: kind 3, parent 5 and id 12 add "
    // 3/5/12". The kind is needed because weapons and vehicles are looked up in separate tables,
    // where ids can coincide.
    std::string name = "Product";
    for (const ProductItem& item : product.contents) {
        name += fmt::format(" {}/{}/{}", static_cast<int>(item.kind), item.parentId, item.id);
    }
    const auto setup = [&]() -> PhotoSetup {
        switch (product.contents.front().kind) {
            case GlobalItemType::SoldierEquipment: {
                // Gear worn on the back is seen from the other side, 177 degrees round from the
                // rest.
                const bool isOnBack = SlotOf(product.contents.front()) == GameValues::EquippableItems::Bag;
                return {.size = PictureSize, .angles = {6, isOnBack ? 28.f : 205.f, 0}, .margin = 0.03f};
            }
            case GlobalItemType::Weapon:
            case GlobalItemType::WeaponAttachment: return {.size = PictureSize, .angles = {6, 250, 0}, .margin = 0.05f};
            // The negative margin enlarges the vehicle. The picture may cut off its mast.
            default: return {.size = PictureSize, .angles = {11, 216, 0}, .margin = -0.07f};
        }
    };
    // The inner lambda holds its own copy of the product, so it doesn't depend on how long the
    // caller's one lives.
    return Cached<Texture>(
        name, [&] { return Photograph({name, [product](Entity& root) { BuildProduct(root, product); }}, setup()); });
}

TextureRef ProductItemIcon(const ProductItem& item) {
    switch (item.kind) {
        case GlobalItemType::SoldierEquipment: return GearIcon(item.id);
        case GlobalItemType::Weapon: return WeaponIcon(item.id);
        case GlobalItemType::WeaponAttachment: return AttachmentIcon(item.parentId, item.id);
        default: return VehicleIcon(item.id);
    }
}

}  // namespace Content
