#include "content/screens/equipment/vehicle_stage.h"

#include <cmath>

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

constexpr Vec3 StageAt{0, -0.07f, -8};  ///< on the ground, clear of the camp's stores
constexpr float VehicleYaw = 145;       ///< degrees: the bow toward the camera, and a little to its right

/// With the vehicle left of the lists, and a little below the middle. The larger it is, the farther it stands.
Pose ViewFrom(float distance) {
    constexpr float Aside = 19;  // degrees
    constexpr float Below = 2;   // degrees
    const float middle = 0.05f * distance;
    const float height = 0.6f + 0.12f * distance;
    return {{0, height, -distance}, Euler(Degrees(std::atan2(height - middle, distance)) - Below, Aside, 0)};
}

void AddFillLight(Entity& stage, Vec3 position, Color color, float intensity) {
    constexpr float Range = 22;
    stage.AddChild("Light").SetLocalPosition(position).Add<Light>(Light::Kind::Point, color, intensity, Range);
}

}  // namespace

Template VehicleStage() {
    return {"Vehicle stage", [](Entity& root) {
                root.SetLocalPosition(StageAt);
                Entity& turntable = root.AddChild("Turntable").SetLocalEulerAngles({0, VehicleYaw, 0});
                root.Add<Menu::MenuCamera>().rotateObject = turntable;
                // The low sun stands behind the vehicle.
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
                vehicles.anim = camera.Add<Animator>(PlacementGraph({{"VehicleMain_ExtraSmall", ViewFrom(8)},
                                                                     {"VehicleMain_Small", ViewFrom(13)},
                                                                     {"VehicleMain_Mid", ViewFrom(17)},
                                                                     {"VehicleMain_Large", ViewFrom(25)}}));
                for (const Item::VehicleItem& vehicle : Item::ItemManagement::Get().landVehicles) {
                    vehicles.vehicleTemplates.push_back({vehicle.nameRef, [&vehicle](Entity& place) {
                                                             AddVehicleLooks(BuildVehicle(place, vehicle), vehicle);
                                                         }});
                }
            }};
}

}  // namespace Content
