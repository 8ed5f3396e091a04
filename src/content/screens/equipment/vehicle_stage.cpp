#include "content/screens/equipment/vehicle_stage.h"

#include <array>
#include <cmath>
#include <span>

#include "content/models/vehicles/vehicle_looks.h"
#include "engine/animation/animator.h"
#include "engine/animation/graph.h"
#include "engine/render/camera.h"
#include "engine/render/light.h"
#include "engine/scene/entity.h"
#include "game/menu/stage/all_vehicle_menu_manager.h"
#include "game/menu/stage/menu_camera.h"
#include "rules/catalogue.h"

namespace Content {

using namespace Kestrum::Morvask2;

namespace {

constexpr Vec3 StageAt{0, -0.07f, -8};  ///< on the ground, away from the camp's crates and drums
constexpr float VehicleYaw = 145;       ///< degrees; the front points toward the camera, slightly to the right in view

/// The camera's views of vehicles of one size.
struct Sight {
    const char* size;
    float middle;  ///< above the ground (m)
    float main;    ///< the camera's distance, with the vehicle left of the lists (m)
    float full;    ///< the camera's distance, with room for the mast and for turning the vehicle (m)
};
constexpr std::array LandSights{Sight{"Small", 1.1f, 13.5f, 10.5f}, Sight{"Mid", 1.2f, 17, 12.5f},
                                Sight{"Large", 1.4f, 27, 18}, Sight{"ExtraSmall", 0.9f, 9.5f, 7}};
constexpr std::array HelicopterSights{Sight{"Small", 1.8f, 19, 14}, Sight{"Mid", 2, 25, 18},
                                      Sight{"Large", 2.2f, 33, 24}};

/// Returns a view of a point `spot` metres above the ground. The point appears `aside` degrees left of the middle and
/// `above` degrees above it.
Pose ViewOf(float spot, float distance, float aside, float above) {
    const float height = 0.6f + 0.12f * distance;
    return {{0, height, -distance}, Euler(Degrees(std::atan2(height - spot, distance)) + above, aside, 0)};
}

std::vector<NamedPlacement> ViewsOf(std::span<const Sight> sights) {
    std::vector<NamedPlacement> views;
    for (const Sight& sight : sights) {
        views.push_back({std::string("VehicleMain_") + sight.size, ViewOf(sight.middle, sight.main, 19, -0.5f)});
        views.push_back({std::string("VehicleFull_") + sight.size, ViewOf(sight.middle, sight.full, 11, 0.5f)});
    }
    return views;
}

void ShowVehicle(Entity& place, const Item::VehicleItem& vehicle) {
    const VehicleModel model = BuildVehicle(place, vehicle);
    AddVehicleLooks(model, vehicle);
    KeepDetail(model);
    if (vehicle.IsHelicopter()) {
        FoldBlades(model, -VehicleYaw);
    } else {
        AddContactShade(model, vehicle);
    }
}

void AddFillLight(Entity& stage, Vec3 position, Color color, float intensity) {
    constexpr float Range = 22;
    stage.AddChild("Light").SetLocalPosition(position).Add<Light>(Light::Kind::Point, color, intensity, Range);
}

}  // namespace

Template VehicleStage(Item::VehicleManagerType type) {
    return {"Vehicle stage", [type](Entity& root) {
                const bool isForHelicopters = type == Item::VehicleManagerType::Helicopter;
                root.SetLocalPosition(StageAt);
                Entity& turntable = root.AddChild("Turntable").SetLocalEulerAngles({0, VehicleYaw, 0});
                root.Add<Menu::MenuCamera>().rotateObject = turntable;
                // These lights are needed because the low sun is behind the vehicle.
                AddFillLight(root, {5, 5, -9}, Color::Hex(0xD6E2FF), 3);
                AddFillLight(root, {-7, 4, -6}, Color::Hex(0xFFD9A0), 1.6f);

                Entity& camera = root.AddChild("Camera");
                Camera& lens = camera.Add<Camera>();
                lens.priority = 1;
                lens.fieldOfView = 36;
                lens.shadowRadius = 16;
                lens.shadowFocus = 18;
                camera.Add<Menu::StageLens>();

                auto& vehicles = root.Add<Item::AllVehicleMenuManager>();
                vehicles.rotateObject = turntable;
                vehicles.anim = camera.Add<Animator>(
                    PlacementGraph(isForHelicopters ? ViewsOf(HelicopterSights) : ViewsOf(LandSights)));
                for (const Item::VehicleItem& vehicle : Item::VehiclesOf(type)) {
                    vehicles.vehicleTemplates.push_back(
                        {vehicle.nameRef, [&vehicle](Entity& place) { ShowVehicle(place, vehicle); }});
                }
            }};
}

}  // namespace Content
