/*
 * Applies skins, mast flags and painted markings to a vehicle while keeping two states apart: the
 * equipped ids in `usingSkin` and `usingFlagModel`, and the ids last put on the model in
 * `m_CurrentSkin` and `m_CurrentFlagModel`. SetSkin and SetFlagModel change both, previews and
 * store views only the second, and SetViewModel applies whatever differs. The country flag and
 * clan badge go another way, into own materials that GetFlagMats copies on first use.
 */
#include "game/services/character/vehicle_visual_manager.h"

#include <algorithm>

#include "engine/core/text.h"
#include "engine/render/material.h"
#include "engine/render/mesh_renderer.h"
#include "engine/scene/entity.h"
#include "game/services/character/squad_badge_contents.h"
#include "rules/catalogue.h"
#include "rules/flags.h"

namespace Kestrum::Morvask2 {

using Item::VehicleAttachmentType;

void VehicleVisualManager::SetSkin(int id) {
    const bool isKnown = std::ranges::find(vehicleSkins, id, &VehicleSkin::id) != vehicleSkins.end();
    // The fallback is recorded too, so UsingSkin returns the default skin rather than an id that
    // this vehicle does not have.
    usingSkin = isKnown ? id : Item::DefaultSkin;
    ApplySkin(usingSkin);
}

void VehicleVisualManager::SetFlagModel(int id) {
    if (item->noneFlagId != Item::NoFlagModels) {
        // UseNoneFlag is only a request. It is replaced by this vehicle's own id for having no
        // flag, so UsingFlag returns that id.
        usingFlagModel = id == Item::UseNoneFlag ? item->noneFlagId : id;
        ApplyFlagModel(usingFlagModel);
    }
}

void VehicleVisualManager::SetDefaultItems() {
    SetNonDefaultItems(Item::DefaultSkin, Item::UseNoneFlag);
}

void VehicleVisualManager::SetNonDefaultItems(int skin, int flagModel) {
    SetSkin(skin);
    SetFlagModel(flagModel);
}

void VehicleVisualManager::SetViewModel(bool state) {
    if (m_CurrentSkin != usingSkin) {
        ApplySkin(usingSkin);
    }
    if (m_CurrentFlagModel != usingFlagModel) {
        ApplyFlagModel(usingFlagModel);
    }
    modelsParent->SetActive(state);
}

void VehicleVisualManager::SetActiveAttachment(int id, VehicleAttachmentType type) {
    if (type == VehicleAttachmentType::Skin) {
        ApplySkin(id);
    } else if (type == VehicleAttachmentType::Flag) {
        ApplyFlagModel(id);
    }
}

void VehicleVisualManager::PreviewItem(const Item::VehicleAttachmentItem& attachment) {
    previewedSlot = attachment.attachmentType;
    SetActiveAttachment(attachment.id, attachment.attachmentType);
}

void VehicleVisualManager::ResetPreview() {
    // Before any preview the slot is `noneSelected`, which SetActiveAttachment ignores, so nothing
    // changes.
    SetActiveAttachment(previewedSlot == VehicleAttachmentType::Skin ? usingSkin : usingFlagModel, previewedSlot);
}

void VehicleVisualManager::SetViewDefaultModel() {
    // Bypasses SetSkin and SetFlagModel so that the equipped ids survive for the next
    // SetViewModel.
    ApplySkin(Item::DefaultSkin);
    if (item->noneFlagId != Item::NoFlagModels) {
        ApplyFlagModel(item->noneFlagId);
    }
    modelsParent->SetActive(true);
}

void VehicleVisualManager::SetViewModelWithAttach(const Item::VehicleAttachmentItem& attachment) {
    SetViewDefaultModel();
    SetActiveAttachment(attachment.id, attachment.attachmentType);
}

/// Does nothing if this vehicle has no skin with that id.
void VehicleVisualManager::ApplySkin(int id) {
    const auto skin = std::ranges::find(vehicleSkins, id, &VehicleSkin::id);
    if (skin == vehicleSkins.end()) {
        return;
    }
    for (const Ref<MeshRenderer>& renderer : objectRenderers) {
        renderer->SetMaterial(skin->material);
    }
    m_CurrentSkin = id;
    if (propRoot) {
        for (Entity& prop : propRoot->Children()) {
            // A prop named "12" shows only with skin 12. A skin without props hides them all.
            prop.SetActive(ParseInt(prop.Name()) == id);
        }
    }
}

void VehicleVisualManager::ApplyFlagModel(int id) {
    // Hiding first keeps the flag visible if the same id is applied twice.
    ShowFlagModel(m_CurrentFlagModel, false);
    ShowFlagModel(id, true);
    m_CurrentFlagModel = id;
}

void VehicleVisualManager::ShowFlagModel(int id, bool state) {
    const auto flag = std::ranges::find(vehicleAttachmentItems, id, &VehicleAttachment::id);
    if (flag != vehicleAttachmentItems.end()) {
        flag->model->SetActive(state);
    }
}

// ---- Country flag and clan badge

/// Copies the flag and badge materials. All others are shared between vehicles.
void VehicleVisualManager::GetFlagMats() {
    if (std::exchange(hasMaterials, true)) {
        return;
    }
    // Inactive parts must be included: the search runs only once, so a part missed while hidden
    // would never get its flag or badge.
    for (const Ref<MeshRenderer>& renderer : meshes->GetAllInChildren<MeshRenderer>(Inactive::Include)) {
        for (std::size_t section = 0; section < renderer->Materials().size(); ++section) {
            const std::string name = renderer->GetMaterial(section)->name;
            if (name.starts_with("VehicleFlag")) {
                flagMats.push_back(renderer->OwnMaterial(section));
            } else if (name.starts_with("ClanBadge")) {
                clanMats.push_back(renderer->OwnMaterial(section));
            }
        }
    }
}

void VehicleVisualManager::SetFlag(int index) {
    GetFlagMats();
    for (const auto& material : flagMats) {
        material->SetFloat("_FlagIndex", static_cast<float>(Rules::IsFlag(index) ? index : Rules::DefaultFlag));
    }
}

void VehicleVisualManager::SetClanBadge(const Clan::Icon& data) {
    if (data.CurrentIconType != 0) {
        return;
    }
    GetFlagMats();
    // Any index that Checked has to correct makes the whole badge invalid. With 5 frames, frame 9
    // comes back as 0, the two badges differ, and the badge is switched off instead of being drawn
    // with other parts.
    if (squadBadgeContents->Checked(data.Native) != data.Native) {
        SetActiveClanbadge(false);
        return;
    }
    for (const auto& material : clanMats) {
        squadBadgeContents->Paint(*material, data.Native);
    }
}

void VehicleVisualManager::SetActiveClanbadge(bool state) {
    GetFlagMats();
    for (const auto& material : clanMats) {
        material->SetFloat("_isActive", state ? 1 : 0);
    }
}

}  // namespace Kestrum::Morvask2
