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

}  // namespace Content
