#pragma once

#include <vector>

#include "engine/scene/component.h"
#include "engine/scene/template.h"
#include "game/base/framework/engine.h"

namespace Engine {
class Animator;
}

namespace Kestrum::Morvask2 {
class VehicleVisualManager;
}

namespace Kestrum::Morvask2::Item {

struct VehicleItem;

/// A menu's stage for vehicles, of which it shows one, in the player's own paint and with his flags. A model is made
/// when it is first shown.
class AllVehicleMenuManager final : public Component {
public:
    std::vector<Template> vehicleTemplates;  ///< By vehicle id, each with a VehicleVisualManager.
    Ref<Entity> rotateObject;                ///< The turntable that carries the models.
    Ref<Animator> anim;                      ///< Of the camera, which has a view for each size of vehicle.

    void SetCurrentVehicle(const VehicleItem& mainVehicle);
    void PreviewItem(const VehicleItem& item);
    /// Shows the current vehicle again.
    void ResetPreview();

private:
    void Show(const VehicleItem& item);
    VehicleVisualManager& ModelOf(const VehicleItem& item);

    std::vector<Ref<VehicleVisualManager>> allVehicles;  ///< By vehicle id; empty until they are made.
    const VehicleItem* currentVehicle = nullptr;         ///< In the catalogue, which lasts.
};

}  // namespace Kestrum::Morvask2::Item
