#include <gtest/gtest.h>

#include "content/maps/kit/furnishings.h"
#include "content/maps/kit/kit.h"
#include "content/maps/kit/scenery.h"
#include "content/maps/layout/site.h"
#include "engine/mesh/primitives.h"
#include "engine/render/camera.h"
#include "engine/render/mesh_renderer.h"
#include "engine/render/offscreen_display.h"
#include "engine/render/renderer.h"
#include "engine/render/sky.h"
#include "support/basics/test_app.h"

namespace Testing {
namespace {

using namespace Engine;
using namespace Content::Maps;

struct RoomView {
    std::string name;
    Prop building;
    Vec2 eye;  ///< As (x, z) on its floor.
    Vec2 toward;
};

std::vector<RoomView> Rooms() {
    return {
        {"mud_hut", MudHut(2), {2.1f, 1.6f}, {-2, -1.2f}},       {"mud_house", MudHouse(1), {-3.4f, 2.1f}, {3, -1.6f}},
        {"terrace_house", TerraceHouse(3), {3, 2.6f}, {-3, -1}}, {"cottage", Cottage(0), {-3.4f, 2.1f}, {3, -1.6f}},
        {"town_house", TownHouse(2), {4, 2.6f}, {-3, -1}},       {"abbey_church", AbbeyChurch(), {2.5f, 5.8f}, {0, -5}},
        {"cabin", Cabin(Paints::Olive), {4.4f, 1.9f}, {-3, -1}}, {"office", Office(), {3.6f, 2.6f}, {-3, -1}}};
}

/// The mean of a picture's pixels.
Vec3 MeanOf(const Image& picture) {
    Vec3 sum(0);
    for (const Color32& pixel : picture.pixels) {
        sum += Vec3(pixel.r, pixel.g, pixel.b) / 255.0f;
    }
    return sum / static_cast<float>(picture.pixels.size());
}

TEST(Rooms, AreLightByDayAndNotOrangeByLamplight) {
    TestApp world;
    OffscreenDisplay display{{1280, 720}};
    Camera& camera = CreateEntity("Camera").Add<Camera>();
    Sky& sky = CreateEntity("Sky").Add<Sky>();
    const Shape ground = Mat(Vec2(-300), Vec2(300), 0, Color::Hex(0x9C9468));
    CreateEntity("Ground").Add<MeshRenderer>(ground.ToSharedMesh(), SceneryMaterial()).shadows = Shadows::Off;
    for (const RoomView& room : Rooms()) {
        Scenery scenery;
        scenery.Add(Prop(room.building).Add(Lantern(true), {0.6f, FloorHeight, 0.4f}), {});
        Entity& root = CreateEntity(room.name);
        Entity& lamps = root.AddChild("Lamps");
        scenery.Build(root, lamps);
        const Vec3 eye(room.eye.x, EyeHeight, room.eye.y);
        camera.GetEntity().SetPose(eye, LookRotation(Vec3(room.toward.x, EyeHeight - 0.6f, room.toward.y) - eye));
        for (const bool isDay : {true, false}) {
            sky.SetHour(isDay ? 11 : 23);
            lamps.SetActive(!isDay);
            const std::string name = room.name + (isDay ? "_by_day" : "_by_night");
            const Image picture = Shared<Renderer>().Screenshot(display);
            EXPECT_TRUE(picture.SavePng(ScreenshotPath("maps/rooms/" + name)));
            const Vec3 mean = MeanOf(picture);
            if (isDay) {
                EXPECT_GT(mean.g, 0.34f) << name;
                sky.dazzle = 1;
                EXPECT_LT(MeanOf(Shared<Renderer>().Screenshot(display)).g, 0.75f * mean.g)
                    << name << " from the street";
                sky.dazzle = 0;
                lamps.SetActive(true);
                EXPECT_LT(MeanOf(Shared<Renderer>().Screenshot(display)).g, 1.25f * mean.g)
                    << name << " with its lamps lit, as in rain";
            } else {
                EXPECT_LT(mean.r, 1.5f * mean.b) << name;
            }
        }
        root.Destroy();
        world.Frame();
    }
}

TEST(Rooms, AreFurnishedClearOfTheirDoorsAndOfWhoeverStandsAtAFrontWindow) {
    const Room room{.size{9, 6},
                    .front = {Opening::Window(-2.7f), Opening::Door(0), Opening::Window(2.7f)},
                    .right = {Opening::Door(1)},
                    .back = {Opening::Door(-2), Opening::Window(2)}};
    // Seen from above, with the back door's place mirrored, as its wall looks the other way.
    const std::vector<Bounds> ways{{{-0.7f, 0, 1.6f}, {0.7f, 2, 2.7f}},
                                   {{-3.1f, 0, 1.6f}, {-2.3f, 2, 2.7f}},
                                   {{2.3f, 0, 1.6f}, {3.1f, 2, 2.7f}},
                                   {{3.1f, 0, -1.7f}, {4.2f, 2, -0.3f}},
                                   {{1.3f, 0, -2.7f}, {2.7f, 2, -1.6f}}};
    for (int seed = 0; seed < 6; ++seed) {
        const Prop things = Furnishings(room, static_cast<Household>(seed), seed);
        EXPECT_GE(things.solids.size(), 4) << seed;
        for (const Solid& solid : things.solids) {
            const Bounds bounds = solid.placed.WorldBounds();
            EXPECT_TRUE(std::ranges::none_of(ways, [&](const Bounds& way) { return way.Intersects(bounds); }))
                << "household " << seed << " at " << bounds.Center().x << ", " << bounds.Center().z;
            EXPECT_LE(std::max(std::abs(bounds.Center().x) / 4.2f, std::abs(bounds.Center().z) / 2.7f), 1) << seed;
        }
    }
}

}  // namespace
}  // namespace Testing
