#include "content/models/vehicles/vehicle_looks.h"

#include "content/pictures/badges.h"
#include "engine/render/mesh_renderer.h"
#include "engine/scene/entity.h"
#include "game/services/character/vehicle_visual_manager.h"

namespace Content {

using Kestrum::Morvask2::VehicleVisualManager;

VehicleVisualManager& AddVehicleLooks(const VehicleModel& model, const Kestrum::Morvask2::Item::VehicleItem& vehicle) {
    VehicleVisualManager& looks = model.root->Add<VehicleVisualManager>();
    looks.item = &vehicle;
    looks.squadBadgeContents = BadgeContents();
    looks.modelsParent = model.model;
    looks.meshes = model.meshes;
    looks.propRoot = model.props;
    for (const Entity& part : model.body->Children()) {
        looks.objectRenderers.push_back(part.Get<MeshRenderer>());
    }
    for (const VehicleSkin& skin : model.skins) {
        looks.vehicleSkins.push_back({skin.id, skin.material});
    }
    for (const VehicleFlag& flag : model.flags) {
        looks.vehicleAttachmentItems.push_back({flag.id, flag.model});
    }
    return looks;
}

void FoldBlades(const VehicleModel& vehicle, float cameraYaw) {
    constexpr float Aside = 18;  // degrees
    for (const RotorModel& rotor : vehicle.rotors) {
        if (!rotor.isUpright) {
            const auto blades = static_cast<float>(rotor.blades.size());
            const float offset = rotor.blades.size() % 2 == 0 ? 180 / blades : 90 / blades;
            rotor.rotor->SetLocalRotation(Euler(0, cameraYaw + 90 + offset - Aside, 0));
        }
    }
}

}  // namespace Content
