#include "content/photographs/item_icons.h"

#include <fmt/format.h>

#include "content/models/soldier/soldier_model.h"
#include "content/models/weapons/weapon_model.h"
#include "engine/core/cache.h"
#include "engine/render/material.h"
#include "engine/render/mesh_renderer.h"
#include "engine/render/photograph.h"
#include "engine/render/texture.h"
#include "game/services/items/weapon_visual_manager.h"
#include "rules/catalogue.h"

namespace Content {

using namespace Kestrum::Morvask2::Item;

namespace {

constexpr PhotoSetup WeaponPhoto{.size = {512, 192}, .angles = {4, 266, 0}, .margin = 0.04f};
constexpr PhotoSetup AttachmentPhoto{.angles = {14, 240, 0}, .margin = 0.12f};
constexpr PhotoSetup FrontPhoto{.angles = {6, 208, 0}};
constexpr PhotoSetup BackPhoto{.angles = {8, 28, 0}};

TextureRef Icon(const Template& subject, const PhotoSetup& setup) {
    return Cached<Texture>(subject.name, [&] { return Photograph(subject, setup); });
}

}  // namespace

TextureRef WeaponIcon(int weaponId) {
    return AttachmentIcon(weaponId, DefaultSkin);
}

TextureRef WeaponSilhouette(int weaponId) {
    const WeaponItem* weapon = FindById(ItemManagement::Get().weaponItems, weaponId);
    if (!weapon) {
        return nullptr;
    }
    const auto build = [=](Entity& root) {
        constexpr Color Glare{3, 3, 3, 1};
        BuildWeapon(root, weaponId).visualManager->SetViewModelWithAttach(weapon->attachments.at(DefaultSkin));
        const MaterialRef white = Material("Silhouette").SetColor(MaterialProperty::EmissionColor, Glare).Share();
        for (const Ref<MeshRenderer>& part : root.GetAllInChildren<MeshRenderer>(Inactive::Include)) {
            for (std::size_t section = 0; section < std::max<std::size_t>(part->Materials().size(), 1); ++section) {
                part->SetMaterial(white, section);
            }
        }
    };
    return Icon({fmt::format("Weapon silhouette {}", weaponId), build}, WeaponPhoto);
}

TextureRef AttachmentIcon(int weaponId, int attachmentId) {
    const WeaponItem* weapon = FindById(ItemManagement::Get().weaponItems, weaponId);
    const WeaponAttachmentItem* attachment = weapon ? FindById(weapon->attachments, attachmentId) : nullptr;
    if (!attachment || attachment->shape == "none") {
        return nullptr;
    }
    const std::string name = fmt::format("Weapon icon {}/{}", weaponId, attachmentId);
    if (attachment->attachmentType == WeaponAttachmentType::Skin) {
        return Icon(
            {name,
             [=](Entity& root) { BuildWeapon(root, weaponId).visualManager->SetViewModelWithAttach(*attachment); }},
            WeaponPhoto);
    }
    return Icon({name, [=](Entity& root) { BuildAttachment(root, weaponId, attachmentId); }}, AttachmentPhoto);
}

TextureRef GearIcon(int itemId) {
    const SoldierItem* item = FindById(ItemManagement::Get().soldierItems, itemId);
    if (!item || item->shape == "none") {
        return nullptr;
    }
    return Icon({fmt::format("Gear icon {}", itemId), [=](Entity& root) { BuildGear(root, itemId); }},
                item->itemType == SoldierItemType::Backpack ? BackPhoto : FrontPhoto);
}

TextureRef FaceIcon(int face) {
    if (face < 0 || face >= FaceCount) {
        return nullptr;
    }
    return Icon({fmt::format("Face icon {}", face), [=](Entity& root) { BuildFace(root, face); }}, FrontPhoto);
}

}  // namespace Content
