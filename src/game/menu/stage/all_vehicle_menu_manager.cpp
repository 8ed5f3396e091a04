/*
 * Shows vehicle models on a turntable and moves the camera to suit their size. Previews and store
 * views go through ClearFor, which hides the models, resets the view if the vehicle changes and
 * gets the model from ModelOf; the caller then chooses the look that appears. Attachment calls go
 * straight to ModelOf, so they change neither the visible vehicle nor the camera.
 */
#include "game/menu/stage/all_vehicle_menu_manager.h"

#include <array>

#include "engine/animation/animator.h"
#include "engine/scene/entity.h"
#include "engine/scene/tween.h"
#include "game/services/character/vehicle_visual_manager.h"
#include "game/services/record/user_data.h"
#include "rules/catalogue.h"

namespace Kestrum::Morvask2::Item {

void AllVehicleMenuManager::OnCreate() {
    turntableAtRest = rotateObject->LocalRotation();
}

/// Resets the turntable, the camera and the previews of the last visit.
void AllVehicleMenuManager::OnEnable() {
    // With no vehicle remembered, the next ClearFor sees a change even for the same vehicle, and
    // so resets the turntable and the camera.
    shownVehicle = nullptr;
    isFullScreen = false;
    for (const Ref<VehicleVisualManager>& model : allVehicles) {
        if (model) {
            Dress(*model);
        }
    }
}

// ---- Which vehicle shows

void AllVehicleMenuManager::SetCurrentVehicle(const VehicleItem& mainVehicle) {
    currentVehicle = &mainVehicle;
    PreviewItem(mainVehicle);
}

void AllVehicleMenuManager::PreviewItem(const VehicleItem& item) {
    ClearFor(item).SetViewModel(true);
}

void AllVehicleMenuManager::ResetPreview() {
    // SetCurrentVehicle must have been called before, because the pointer is null until then.
    PreviewItem(*currentVehicle);
}

void AllVehicleMenuManager::StoreViewModel(const VehicleItem& vehicle) {
    ClearFor(vehicle).SetViewDefaultModel();
}

void AllVehicleMenuManager::StoreViewModel(const VehicleItem& vehicle, const VehicleAttachmentItem& item) {
    ClearFor(vehicle).SetViewModelWithAttach(item);
}

VehicleVisualManager& AllVehicleMenuManager::ClearFor(const VehicleItem& item) {
    for (const Ref<VehicleVisualManager>& model : allVehicles) {
        if (model) {
            model->SetViewModel(false);
        }
    }
    // The addresses are compared, so showing the same vehicle again, for example with another
    // attachment, keeps the angle to which the player has turned it. The exchange comes first
    // because SetVehicleCamera reads the size from shownVehicle.
    if (std::exchange(shownVehicle, &item) != &item) {
        // A tween that is still turning the table back would otherwise overwrite the rotation set
        // next.
        KillTweens(*rotateObject);
        rotateObject->SetLocalRotation(turntableAtRest);
        SetVehicleCamera(isFullScreen);
    }
    return ModelOf(item);
}

// Needs a vehicle shown since the last OnEnable, which clears shownVehicle.
void AllVehicleMenuManager::SetVehicleCamera(bool fullScreen) {
    constexpr std::array Views{"VehicleMain_Small", "VehicleMain_Mid", "VehicleMain_Large", "VehicleMain_ExtraSmall"};
    constexpr std::array FullViews{"VehicleFull_Small", "VehicleFull_Mid", "VehicleFull_Large",
                                   "VehicleFull_ExtraSmall"};
    constexpr float FadeSeconds = 0.4f;
    constexpr float ReturnSeconds = 0.3f;
    // Only a change from full screen to the small view starts the turn back. ClearFor passes the
    // present state, so it never starts one.
    if (std::exchange(isFullScreen, fullScreen) && !fullScreen) {
        TweenLocalRotation(*rotateObject, turntableAtRest, ReturnSeconds);
    }
    // The size's value is the index: value 1 gives "VehicleFull_Mid" in full screen and
    // "VehicleMain_Mid" otherwise. A value above 3 throws.
    anim->CrossFadeSeconds((fullScreen ? FullViews : Views).at(static_cast<std::size_t>(shownVehicle->size)),
                           FadeSeconds);
}

// ---- Skins, flags and badges

VehicleVisualManager& AllVehicleMenuManager::ModelOf(const VehicleItem& item) {
    // Makes one slot for each template. Later calls change nothing while the number of templates
    // stays the same. An id outside the list throws at the next line.
    allVehicles.resize(vehicleTemplates.size());
    Ref<VehicleVisualManager>& model = allVehicles.at(item.id);
    if (!model) {
        model = Instantiate(vehicleTemplates.at(item.id), {.parent = rotateObject}).Get<VehicleVisualManager>();
        Dress(*model);
        // A new model has missed earlier calls of SetInsignia, so it gets the stored flag and
        // badge here.
        Mark(*model);
    }
    return *model;
}

/// Shows the vehicle as the player has painted it, or as it is sold.
void AllVehicleMenuManager::Dress(VehicleVisualManager& model) {
    if (const VehicleItemVariables* owned = UserData::Instance()->haveItemsData.RecordOf(*model.item)) {
        model.SetNonDefaultItems(owned->skin, owned->flagModel);
    } else {
        model.SetDefaultItems();
    }
}

void AllVehicleMenuManager::PreviewAttachment(const VehicleAttachmentItem& item, const VehicleItem& vehicle) {
    // Only one vehicle is remembered, so an earlier preview must end before this one replaces it.
    ResetAttachmentPreview();
    currentAttachmentVehicle = &vehicle;
    ModelOf(vehicle).PreviewItem(item);
}

void AllVehicleMenuManager::ResetAttachmentPreview() {
    if (const VehicleItem* vehicle = std::exchange(currentAttachmentVehicle, nullptr)) {
        ModelOf(*vehicle).ResetPreview();
    }
}

void AllVehicleMenuManager::ChangeAttachment(const VehicleItem& vehicle, const VehicleAttachmentItem& item) {
    if (item.attachmentType == VehicleAttachmentType::Flag) {
        ModelOf(vehicle).SetFlagModel(item.id);
    } else {
        // Each type other than Flag is treated as a skin.
        ModelOf(vehicle).SetSkin(item.id);
    }
}

void AllVehicleMenuManager::SetInsignia(int flagIndex, const std::optional<Clan::Icon>& badge) {
    // Both values are kept for models that ModelOf creates later.
    countryFlag = flagIndex;
    clanBadge = badge;
    for (const Ref<VehicleVisualManager>& model : allVehicles) {
        if (model) {
            Mark(*model);
        }
    }
}

void AllVehicleMenuManager::Mark(VehicleVisualManager& model) const {
    model.SetFlag(countryFlag);
    model.SetActiveClanbadge(clanBadge.has_value());
    // Without a clan, the badge is only switched off, as there is no icon to read.
    if (clanBadge) {
        model.SetClanBadge(*clanBadge);
    }
}

}  // namespace Kestrum::Morvask2::Item
