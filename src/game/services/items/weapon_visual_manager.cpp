/*
 * Swaps the skin and attachment models of a weapon, and keeps for each slot the equipped id apart
 * from the one applied to the model. Equip sets both, while previews and store views use
 * SetActiveAttachment alone and leave the equipped id as it was. ResetPreview and SetViewModel
 * return to it from there. Both ways check an id against the weapon's catalogue entry, so item
 * must be set first.
 */
#include "game/services/items/weapon_visual_manager.h"

#include <algorithm>

#include "engine/render/mesh_renderer.h"
#include "engine/scene/entity.h"
#include "rules/catalogue.h"

namespace Kestrum::Morvask2::Item {

using enum WeaponAttachmentType;

void WeaponVisualManager::Equip(int id, WeaponAttachmentType type) {
    if (Fits(id, type)) {
        SlotFor(type).equipped = id;
        SetActiveAttachment(id, type);
    }
}

void WeaponVisualManager::SetDefaultItems() {
    SetNonDefaultItems(DefaultSkin, NoScope, NoGrip, NoMuzzle);
}

void WeaponVisualManager::SetNonDefaultItems(int skin, int scope, int grip, int muzzle) {
    SetSkin(skin);
    SetScope(scope);
    SetGrip(grip);
    SetMuzzle(muzzle);
}

void WeaponVisualManager::SetViewModel(bool state) {
    for (const WeaponAttachmentType type : {Skin, Grip, Scope, Muzzle}) {
        // Slots that already show the equipped id are skipped, which spares setting every material
        // again.
        if (SlotFor(type).applied != Using(type)) {
            SetActiveAttachment(Using(type), type);
        }
    }
    RecoilCenter->SetActive(state);
}

void WeaponVisualManager::SetActiveAttachment(int id, WeaponAttachmentType type) {
    if (!Fits(id, type)) {
        return;
    }
    if (type == Skin) {
        ApplySkin(id);
    } else {
        // Hiding comes first because both ids may be the same. If 12 is applied again, it is
        // hidden and then shown; the other way round it would end up hidden.
        ShowAttachment(SlotFor(type).applied, false);
        ShowAttachment(id, true);
    }
    // Recorded even if the id has no skin or model in the lists, so the slot counts as changed.
    SlotFor(type).applied = id;
}

void WeaponVisualManager::PreviewItem(const WeaponAttachmentItem& attachment) {
    // Only the latest slot is remembered, so ResetPreview restores just that one. SetViewModel
    // restores all four.
    previewedSlot = attachment.attachmentType;
    SetActiveAttachment(attachment.id, attachment.attachmentType);
}

void WeaponVisualManager::ResetPreview() {
    SetActiveAttachment(Using(previewedSlot), previewedSlot);
}

void WeaponVisualManager::SetViewDefaultModel() {
    SetViewModelWithAttach(DefaultSkin, NoScope, NoGrip, NoMuzzle);
}

void WeaponVisualManager::SetViewModelWithAttach(int skin, int scope, int grip, int muzzle) {
    SetActiveAttachment(skin, Skin);
    SetActiveAttachment(scope, Scope);
    SetActiveAttachment(muzzle, Muzzle);
    SetActiveAttachment(grip, Grip);
    RecoilCenter->SetActive(true);
}

void WeaponVisualManager::SetViewModelWithAttach(const WeaponAttachmentItem& attachment) {
    // Starting from the defaults removes what an earlier view left in the other slots.
    SetViewDefaultModel();
    SetActiveAttachment(attachment.id, attachment.attachmentType);
}

void WeaponVisualManager::SetShadow(bool state) {
    // Filled on the first call and kept, so later calls switch the same renderer.
    if (shadowObjects.empty()) {
        shadowObjects.push_back(mainObject->Child(0)->Get<MeshRenderer>());
    }
    for (const Ref<MeshRenderer>& renderer : shadowObjects) {
        renderer->shadows = state ? Shadows::On : Shadows::Off;
    }
}

bool WeaponVisualManager::Fits(int id, WeaponAttachmentType type) const {
    const WeaponAttachmentItem* attachment = FindById(item->attachments, id);
    return attachment && attachment->attachmentType == type;
}

void WeaponVisualManager::ApplySkin(int id) {
    const auto skin = std::ranges::find(weaponSkins, id, &WeaponSkin::id);
    if (skin == weaponSkins.end()) {
        return;
    }
    for (const Entity& part : mainObject->Children()) {
        part.Get<MeshRenderer>()->SetMaterial(skin->skin_1024);
    }
}

void WeaponVisualManager::ShowAttachment(int id, bool state) {
    const auto attachment = std::ranges::find(weaponAttachmentItems, id, &WeaponAttachment::id);
    if (attachment != weaponAttachmentItems.end()) {
        attachment->model->SetActive(state);
    }
}

}  // namespace Kestrum::Morvask2::Item
