#include "game/menu/stage/all_vehicle_menu_manager.h"

#include <array>

#include "engine/animation/animator.h"
#include "engine/scene/entity.h"
#include "game/services/character/vehicle_visual_manager.h"
#include "game/services/record/user_data.h"
#include "rules/catalogue.h"

namespace Kestrum::Morvask2::Item {

void AllVehicleMenuManager::SetCurrentVehicle(const VehicleItem& mainVehicle) {
    currentVehicle = &mainVehicle;
    Show(mainVehicle);
}

void AllVehicleMenuManager::PreviewItem(const VehicleItem& item) {
    Show(item);
}

void AllVehicleMenuManager::ResetPreview() {
    Show(*currentVehicle);
}

void AllVehicleMenuManager::Show(const VehicleItem& item) {
    constexpr std::array Views{"VehicleMain_Small", "VehicleMain_Mid", "VehicleMain_Large", "VehicleMain_ExtraSmall"};
    constexpr float FadeSeconds = 0.4f;
    for (const Ref<VehicleVisualManager>& model : allVehicles) {
        if (model) {
            model->SetViewModel(false);
        }
    }
    ModelOf(item).SetViewModel(true);
    anim->CrossFadeSeconds(Views.at(static_cast<std::size_t>(item.size)), FadeSeconds);
}

VehicleVisualManager& AllVehicleMenuManager::ModelOf(const VehicleItem& item) {
    allVehicles.resize(vehicleTemplates.size());
    Ref<VehicleVisualManager>& model = allVehicles.at(item.id);
    if (!model) {
        model = Instantiate(vehicleTemplates.at(item.id), {.parent = rotateObject}).Get<VehicleVisualManager>();
        const UserData& user = *UserData::Instance();
        const auto& vehicles = user.haveItemsData.vehicleItems;
        if (const VehicleItemVariables* owned = FindById(vehicles, item.id)) {
            model->SetNonDefaultItems(owned->skin, owned->flagModel);
        } else {
            model->SetDefaultItems();
        }
        model->SetActiveClanbadge(false);
    }
    // The player may have chosen another country since it was made.
    model->SetFlag(UserData::Instance()->GetCountryFlag());
    return *model;
}

}  // namespace Kestrum::Morvask2::Item
