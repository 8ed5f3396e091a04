/*
 * Checks buildings and their furniture in three ways: by the brightness and tint of rendered
 * pictures of eight rooms, by where the solids of generated furniture lie, and by walking a
 * soldier out of tight spots. The picture and walking tests build props into a live scene through
 * Scenery, so they create a TestApp before any entity. The furniture test only compares boxes and
 * needs no world.
 */
#include <gtest/gtest.h>

#include "content/maps/kit/furnishings.h"
#include "content/maps/kit/kit.h"
#include "content/maps/kit/scenery.h"
#include "content/maps/layout/site.h"
#include "engine/mesh/primitives.h"
#include "engine/physics/physics.h"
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

// A building and a view inside it. Both points lie on the floor plan; the test adds the heights,
// so the camera looks from EyeHeight to a point 0.6 m lower.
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
    // Channels were scaled to 0..1 above, so the result can be held against limits such as 0.34.
    // The picture needs at least one pixel, because their number is the divisor.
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
        // The lamps get a parent of their own, so that they can be switched while the building
        // stays.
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
            // The two extra pictures are measured against this first one. With a mean green of
            // 0.40, the dazzled view must stay below 0.30 and the lamplit one below 0.50.
            if (isDay) {
                EXPECT_GT(mean.g, 0.34f) << name;
                sky.dazzle = 1;
                EXPECT_LT(MeanOf(Shared<Renderer>().Screenshot(display)).g, 0.75f * mean.g)
                    << name << " from the street";
                // Dazzle must be back at 0 before the next picture, which tests the lamps alone,
                // and before the night pass.
                sky.dazzle = 0;
                lamps.SetActive(true);
                EXPECT_LT(MeanOf(Shared<Renderer>().Screenshot(display)).g, 1.25f * mean.g)
                    << name << " with its lamps lit, as in rain";
            } else {
                // Lamplight may be warm up to a point: a mean red of 0.30 needs a mean blue above
                // 0.20.
                EXPECT_LT(mean.r, 1.5f * mean.b) << name;
            }
        }
        // Every room is built at the same place, so this one has to go before the next is built.
        root.Destroy();
        world.Frame();
    }
}

TEST(Rooms, AreFurnishedClearOfTheirDoorsAndOfWhoeverStandsAtAFrontWindow) {
    const Room room{.size{9, 6},
                    .front = {Opening::Window(-2.7f), Opening::Door(0), Opening::Window(2.7f)},
                    .right = {Opening::Door(1)},
                    .back = {Opening::Door(-2), Opening::Window(2)}};
    // What must stay free: the ways through the doors, and the places at the front windows. The back door is mirrored,
    // because its wall faces the other way.
    const std::vector<Bounds> ways{{{-0.7f, 0, 1.6f}, {0.7f, 2, 2.7f}},
                                   {{-3.1f, 0, 1.6f}, {-2.3f, 2, 2.7f}},
                                   {{2.3f, 0, 1.6f}, {3.1f, 2, 2.7f}},
                                   {{3.1f, 0, -1.7f}, {4.2f, 2, -0.3f}},
                                   {{1.3f, 0, -2.7f}, {2.7f, 2, -1.6f}}};
    for (int seed = 0; seed < 6; ++seed) {
        const Prop things = Furnishings(room, static_cast<Household>(seed), seed);
        // Without a least number of solids, an empty room would pass the checks below.
        EXPECT_GE(things.solids.size(), 4) << seed;
        for (const Solid& solid : things.solids) {
            const Bounds bounds = solid.placed.WorldBounds();
            EXPECT_TRUE(std::ranges::none_of(ways, [&](const Bounds& way) { return way.Intersects(bounds); }))
                << "household " << seed << " at " << bounds.Center().x << ", " << bounds.Center().z;
            // The room reaches 4.5 m and 3 m from its middle, and the centre of each solid must
            // keep 0.3 m inside that. The larger ratio decides: a centre at (4.0, -2.6) gives 0.96
            // and passes, while z = 2.8 gives 1.04 and fails.
            EXPECT_LE(std::max(std::abs(bounds.Center().x) / 4.2f, std::abs(bounds.Center().z) / 2.7f), 1) << seed;
        }
    }
}

/// Whether a soldier can walk a metre away from where he stands, without a jump.
bool CanWalkAway(CharacterController& feet) {
    constexpr float Stride = 0.1f;  // m
    const Vec3 start = feet.GetEntity().Position();
    // Tries eight directions, 45 degrees apart, for about 2 m each. One that brings him more than
    // 1 m away over the ground is enough, so sliding along a wall counts too.
    for (int direction = 0; direction < 8; ++direction) {
        const Vec3 way = Euler(0, 45.0f * static_cast<float>(direction), 0) * Axis::Forward;
        for (float walked = 0; walked < 2; walked += Stride) {
            // The downward part keeps him on the floor and lets him go down steps, since Move gets
            // no other fall here.
            feet.Move(way * Stride - Axis::Up * Stride);
        }
        const float gone = glm::length(Flat(feet.GetEntity().Position() - start));
        // Put back before the result is judged, so each direction, and the caller, finds him where
        // he started.
        feet.GetEntity().SetPosition(start);
        if (gone > 1) {
            return true;
        }
    }
    return false;
}

TEST(Rooms, HaveNoCornerThatOneCannotWalkOutOf) {
    constexpr float Step = 0.05f;    // m
    constexpr float Radius = 0.35f;  // m, of a soldier
    constexpr float Reach = 0.42f;   // m. At least three things must be this near to shut a soldier in.
    std::vector<Prop> buildings{Barn(Paints::Plank), Shed(Paints::Plank), Cabin(Paints::Olive), Office(), Chapel(),
                                AbbeyChurch()};
    for (int seed = 0; seed < 10; ++seed) {
        buildings.insert(buildings.end(),
                         {MudHut(seed), MudHouse(seed), Cottage(seed), TownHouse(seed), TerraceHouse(seed)});
    }
    // A failure names only the index. The first six are the buildings listed above, then come five
    // for each seed: 23 is 6 + 5 * 3 + 2, which is Cottage(3).
    for (std::size_t index = 0; index < buildings.size(); ++index) {
        TestApp world;
        Scenery scenery;
        scenery.Add(buildings[index], {});
        Entity& root = CreateEntity("Building");
        scenery.Build(root, root.AddChild("Lamps"));
        CharacterController& feet = CreateEntity("Soldier").Add<CharacterController>(Radius, 1.8f);
        // He is active only while he walks, so that the queries below do not find his own body.
        feet.GetEntity().SetActive(false);
        for (float x = -8; x < 8; x += Step) {
            for (float z = -9; z < 9; z += Step) {
                const Vec3 foot(x, FloorHeight + 0.01f, z);
                // Starts 2 cm above the floor and is 1 cm slimmer than the soldier, so that merely
                // touching a floor or wall does not make a spot occupied.
                const RoundSolid body{foot + Axis::Up * Radius, foot + Axis::Up * 1.4f, Radius - 0.01f};
                // Walking is tried only where a soldier could be shut in: at least three colliders
                // within reach, room for his body, and something overhead, which leaves out places
                // in the open.
                if (Physics::OverlapSphere(foot + Axis::Up * 0.6f, Reach).size() < 3 || Physics::IsOccupied(body) ||
                    !Physics::Raycast({foot + Axis::Up, Axis::Up}, 12)) {
                    continue;
                }
                feet.GetEntity().SetActive(true).SetPosition(foot);
                EXPECT_TRUE(CanWalkAway(feet)) << "building " << index << " at " << x << ", " << z;
                feet.GetEntity().SetActive(false);
            }
        }
    }
}

}  // namespace
}  // namespace Testing
