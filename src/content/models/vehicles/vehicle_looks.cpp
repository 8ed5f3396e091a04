/*
 * Adapts a VehicleModel that BuildVehicle has already filled: the entities and lists in the model
 * are read here, so it must be complete first. One step hands its parts, skins and flags to a
 * manager on the root; the others change renderers or rotors for a picture, or lay a soft dark
 * patch under the wheels. KeepDetail reaches just the renderers that exist when it runs, so a
 * contact shade added later keeps its own draw distance.
 */
#include "content/models/vehicles/vehicle_looks.h"

#include <algorithm>
#include <cmath>

#include "content/pictures/badges.h"
#include "engine/core/cache.h"
#include "engine/mesh/primitives.h"
#include "engine/render/material.h"
#include "engine/render/mesh_renderer.h"
#include "engine/scene/entity.h"
#include "game/services/character/vehicle_visual_manager.h"

namespace Content {

using Kestrum::Morvask2::VehicleVisualManager;

namespace {

/// A rounded square from -1 to 1, dark in the middle and fading to its edge.
MeshData ShadeMesh() {
    constexpr float Darkness = 0.62f;
    constexpr float Core = 0.55f;  // size of the dark middle, as a share of the square
    constexpr float Squareness = 4;
    constexpr int Corners = 20;
    const auto outline = [](float size) {
        Path corners;
        for (int corner = 0; corner <= Corners; ++corner) {
            const Vec3 way = Euler(0, 360.0f * static_cast<float>(corner) / Corners, 0) * Axis::Forward;
            const float roundness = std::pow(std::abs(way.x), Squareness) + std::pow(std::abs(way.z), Squareness);
            // Dividing by the fourth root puts the corner on a curve between a circle and a
            // square: on an axis it lies at `size`, on a diagonal at about 0.84 of `size` in both
            // x and z.
            corners.push_back(way * (size / std::pow(roundness, 1 / Squareness)));
        }
        return corners;
    };
    return Sheet({outline(1), outline(Core), outline(0)})
        .PaintCorners([](const Shape::Spot& spot) {
            // The limit is 0.775. The larger coordinate is at least about 0.84 on the outer ring
            // and at most 0.55 on the middle one, so the test separates the rings at every corner.
            const bool isAtEdge = std::max(std::abs(spot.position.x), std::abs(spot.position.z)) > (1 + Core) / 2;
            return Colors::Black.WithAlpha(isAtEdge ? 0 : Darkness);
        })
        .ToMesh();
}

}  // namespace

VehicleVisualManager& AddVehicleLooks(const VehicleModel& model, const Kestrum::Morvask2::Item::VehicleItem& vehicle) {
    VehicleVisualManager& looks = model.root->Add<VehicleVisualManager>();
    // Keeps the address of the item, so the item has to outlive the manager.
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

void KeepDetail(const VehicleModel& model) {
    for (const Ref<MeshRenderer>& renderer : model.root->GetAllInChildren<MeshRenderer>(Inactive::Include)) {
        // Blinds have a draw distance of 0 too, but they cast shadows, so they pass this test.
        if (renderer->drawDistance == 0 && renderer->shadows == Shadows::Off) {
            continue;  // a lookout, which only the crew sees
        }
        renderer->drawDistance = Infinity;
        if (renderer->supplyMeshes) {
            renderer->supplyMeshes = [supply = renderer->supplyMeshes] { return MeshForms{supply().near, {}}; };
        }
    }
}

void AddContactShade(const VehicleModel& model, const Kestrum::Morvask2::Item::VehicleItem& vehicle) {
    constexpr float Height = 0.1f;  // m: clear of uneven ground
    constexpr float Margin = 0.3f;  // m beyond the tyres
    Bounds footprint;
    for (const WheelPlace& wheel : PlacesOf(vehicle).wheels) {
        const Vec3 reach(wheel.width / 2, 0, wheel.radius / 2);
        footprint.Add(wheel.center - reach);
        footprint.Add(wheel.center + reach);
    }
    // The mesh runs from -1 to 1, so half the footprint is its scale: wheels that span 1.8 m give
    // 0.9 + 0.3 = 1.2, a patch 2.4 m wide.
    const Vec3 size = footprint.Extents() + Margin;
    Entity& shade = model.model->AddChild("Contact shade");
    shade.SetLocalPosition({footprint.Center().x, Height, footprint.Center().z}).SetLocalScale({size.x, 1, size.z});
    MeshRenderer& renderer = shade.Add<MeshRenderer>(
        Cached<MeshData>("vehicles/contact shade", ShadeMesh),
        Cached<Material>("Contact shade", [] { return Material("Contact shade", Shading::Lit, Blending::Alpha); }));
    renderer.shadows = Shadows::Off;
    renderer.drawDistance = 60;  // m
}

void FoldBlades(const VehicleModel& vehicle, float cameraYaw) {
    constexpr float Aside = 18;  // degrees
    for (const RotorModel& rotor : vehicle.rotors) {
        if (!rotor.isUpright) {
            const auto blades = static_cast<float>(rotor.blades.size());
            // Four blades get 45, so at a camera yaw of 0 the rotor turns to 90 + 45 - 18 = 117
            // and its blades point to 27, 117, 207 and 297.
            const float offset = rotor.blades.size() % 2 == 0 ? 180 / blades : 90 / blades;
            rotor.rotor->SetLocalRotation(Euler(0, cameraYaw + 90 + offset - Aside, 0));
        }
    }
}

}  // namespace Content
