#include "content/maps/blueprints.h"
#include "content/maps/layout/site.h"
#include "content/maps/map_pictures.h"
#include "engine/mesh/painter.h"
#include "engine/navigation/navigation_mesh.h"
#include "engine/render/camera.h"
#include "engine/render/offscreen_display.h"
#include "engine/render/renderer.h"
#include "engine/render/sky.h"
#include "every_map.h"
#include "support/basics/test_app.h"

namespace Testing {
namespace {

using namespace Engine;
using namespace Content::Maps;

class MapViewTest : public ::testing::TestWithParam<MapId> {
protected:
    MapViewTest() { camera.farPlane = SkylineDistance; }

    void Look(const std::string& name, const Pose& pose) {
        camera.GetEntity().SetPose(pose.position, pose.rotation);
        const Image picture = renderer.Screenshot(display);
        const FrameStatistics& frame = renderer.LastFrame();
        EXPECT_LE(frame.triangles, 120'000) << name;
        EXPECT_LE(frame.drawCalls, 250) << name;
        RecordProperty(name, fmt::format("{} triangles ({} of shadows), {} draw calls", frame.triangles,
                                         frame.shadowTriangles, frame.drawCalls));
        EXPECT_TRUE(picture.SavePng(ScreenshotPath("maps/" + NameOf(GetParam()) + "/" + name)));
    }

    void LookFromFeet(const std::string& name, Vec3 feet, Vec3 toward) {
        Look(name, {feet + Axis::Up * EyeHeight, LookRotation(Flat(toward - feet))});
    }

    TestApp world;
    OffscreenDisplay display{{1280, 720}};
    Renderer& renderer = Shared<Renderer>();
    Camera& camera = CreateEntity("Camera").Add<Camera>();
    Sky& sky = CreateEntity("Sky").Add<Sky>(10);
    BuiltMap map = BuildMap(GetParam());
};

TEST_P(MapViewTest, StaysWithinTheBudgetAtEyeLevel) {
    for (const Ref<Entity>& props : map.taskProps) {
        props->SetActive(true);
    }
    world.frameTime = 0.1;
    world.RunFor(10);
    const Vec3 spawn = map.sites.spawnAreas.front().center;
    LookFromFeet("base", spawn, spawn + Axis::Forward);
    for (int index = 0; index < std::ssize(map.sites.tasks); ++index) {
        const TaskSite& task = map.sites.tasks[index];
        Look(fmt::format("task_{}_approach", index), task.approach);
        LookFromFeet(fmt::format("task_{}_within", index), task.patrols.front().position, task.center);
    }
    if (map.sites.tasks.empty()) {
        LookFromFeet("railway", {-40, 0, -20}, {-38, 0, 20});
        LookFromFeet("yard", {2, 0, -38}, {0, 0, 0});
        LookFromFeet("warehouses", {20, 0, -2}, {36, 0, 20});
        LookFromFeet("indoors", {39, 0, 10}, {35, 0, 30});
        LookFromFeet("catwalk", {-3, 4.2f, 20}, {8, 0, -20});
    } else {
        const Vec3 gate = BlueprintOf(GetParam()).navigation->NearestPoint(spawn + Axis::Forward * 62.0f, 8).value();
        LookFromFeet("road", gate, gate + Axis::Forward);
    }
    sky.SetHour(23);
    map.lamps->SetActive(true);
    LookFromFeet("night", spawn, spawn + Axis::Forward);
}

INSTANTIATE_TEST_SUITE_P(Maps, MapViewTest, AllMaps, NameOfCase);

}  // namespace
}  // namespace Testing
