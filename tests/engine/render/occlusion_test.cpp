/*
 * Checks that things hidden behind others are left out of the picture and that visible ones are
 * not. The first tests fill an occlusion map by hand, covering it with faces and then asking about
 * boxes. The later ones go through the renderer, where the triangles of a frame with and without
 * an object show whether it was drawn. Covering must come before asking, since a map without faces
 * hides nothing.
 */
#include "engine/render/occlusion_map.h"
#include "engine/render/patchwork_renderer.h"
#include "engine/render/terrain.h"
#include "stage.h"

namespace Testing {
namespace {

using namespace Engine;

/// An upright rectangle at depth z, seen by an eye at the origin that looks along +z.
std::array<Vec3, 4> Wall(Vec2 low, Vec2 high, float z) {
    // The corners run clockwise as the eye sees them, which makes this the front of the face.
    // Reversed, the same corners show its back.
    return {Vec3(low.x, high.y, z), Vec3(high, z), Vec3(high.x, low.y, z), Vec3(low, z)};
}

bool HidesBox(const OcclusionMap& map, Vec3 center) {
    return map.Hides(center, Vec3(0.5f));
}

TEST(OcclusionMapTest, AWallHidesWhatIsWhollyBehindIt) {
    OcclusionMap map((View()));
    EXPECT_FALSE(HidesBox(map, {0, 0, 20}));
    map.Cover(Wall({-2, -2}, {2, 2}, 10));
    // The boxes reach 0.5 m from their centres. One at a depth of 10.6 starts at 10.1, just behind
    // the wall, while one at 10.2 starts at 9.7 and pokes through. At 20 m the wall's edge hides
    // up to about x = 4, so a box that reaches 4.3 shows.
    struct Case {
        const char* what;
        Vec3 center;
        bool hidden;
    };
    for (const Case& each : {Case{"behind the middle", {0, 0, 20}, true}, Case{"in front", {0, 0, 8}, false},
                             Case{"through the wall", {0, 0, 10.2f}, false}, Case{"just behind", {1, 1, 10.6f}, true},
                             Case{"past its edge", {3.8f, 0, 20}, false}, Case{"beside it", {9, 0, 20}, false},
                             Case{"around the eye", {0, 0, 0}, false}}) {
        EXPECT_EQ(HidesBox(map, each.center), each.hidden) << each.what;
    }
}

TEST(OcclusionMapTest, WallsThatMeetHideTogetherAndAGapShows) {
    const auto hides = [](float gap) {
        OcclusionMap map((View()));
        map.Cover(Wall({-3.3f, -2}, {0.137f, 2}, 10));
        map.Cover(Wall({0.137f + gap, -2}, {3.1f, 1}, 10));
        map.Cover(Wall({0.137f + gap, 1}, {3.1f, 2}, 10));
        // The seam at x = 0.137 and 10 m falls on 0.274 at 20 m, inside the box, which spans -0.3
        // to 0.7. No single wall covers the box, so the map has to join them.
        return HidesBox(map, {0.2f, 1.5f, 20});
    };
    EXPECT_TRUE(hides(0));
    EXPECT_FALSE(hides(0.05f));
}

TEST(OcclusionMapTest, AFaceHidesNothingFromBehindAndIsCutOffAtTheEye) {
    OcclusionMap behind((View()));
    std::array<Vec3, 4> wall = Wall({-2, -2}, {2, 2}, 10);
    std::ranges::reverse(wall);
    behind.Cover(wall);
    EXPECT_FALSE(HidesBox(behind, {0, 0, 20}));

    // A floor that begins behind the eye and ends 30 m ahead.
    OcclusionMap floor((View()));
    // Two corners lie behind the eye and cannot be projected as they are, so the face has to be
    // cut first. What remains hides a box below the floor but not one above it.
    floor.Cover(std::array{Vec3(-50, -1.5f, 30), Vec3(50, -1.5f, 30), Vec3(50, -1.5f, -30), Vec3(-50, -1.5f, -30)});
    EXPECT_TRUE(HidesBox(floor, {0, -3, 15}));
    EXPECT_FALSE(HidesBox(floor, {0, 0, 15}));
}

using OcclusionTest = Stage;

TEST_F(OcclusionTest, AHiddenThingIsNotDrawnButItsShadowIs) {
    // Shadow triangles are subtracted, because a hidden cube still casts its shadow.
    const auto seen = [&] {
        const FrameStatistics& frame = Draw();
        return frame.triangles - frame.shadowTriangles;
    };
    MeshRenderer& wall = CreateEntity("Wall").Add<MeshRenderer>(Box({8, 4, 0.5f}).ToSharedMesh());
    const int alone = seen();
    const int shadows = Draw().shadowTriangles;
    AddCube({0, 0, 6});
    EXPECT_GT(seen(), alone);
    wall.isOccluder = true;
    EXPECT_EQ(seen(), alone);
    EXPECT_GT(Draw().shadowTriangles, shadows);
}

TEST_F(OcclusionTest, AHillHidesWhatStandsBeyondIt) {
    constexpr int Samples = 65;
    std::vector<float> heights;
    for (int index = 0; index < Samples * Samples; ++index) {
        // Rows are 4 m apart and run from -128 to 128, in line with the entity's position. The
        // heights form a ridge 14 m high across z = 0.
        const float north = static_cast<float>(index / Samples) * 4 - 128;
        heights.push_back(14 * std::exp(-north * north / 500));
    }
    Terrain& ground = CreateEntity("Ground")
                          .SetPosition({-128, 0, -128})
                          .Add<Terrain>(std::make_shared<TerrainData>(
                              TerrainData{.heights = std::make_shared<HeightGrid>(Samples, Samples, 4.0f, heights)}));
    camera.GetEntity().SetPosition({0, 2, -80});
    const auto cost = [&](Vec3 place) {
        const int before = Draw().triangles;
        MeshRenderer& thing = AddCube(place);
        const int with = Draw().triangles;
        thing.GetEntity().Destroy();
        // A frame passes so that the destroyed cube is gone before the next count.
        world.Frame();
        return with - before;
    };
    EXPECT_EQ(cost({5, 1, 70}), 0);
    // The line from the eye to this cube passes the ridge at a height of about 17 m, above its 14
    // m.
    EXPECT_GT(cost({5, 30, 70}), 0) << "above the hill";
    EXPECT_GT(cost({5, 3, -60}), 0) << "before it";
    ground.isOccluder = false;
    EXPECT_GT(cost({5, 1, 70}), 0);
}

TEST_F(OcclusionTest, APatchworkLeavesOutThePatchesThatAreOutOfViewAndJoinsTheRest) {
    MeshData patches;
    for (const float x : {-60.0f, -3.0f, 0.0f, 3.0f, 60.0f}) {
        const MeshData patch = Box(Vec3(1)).Move({x, 0, 0}).ToMesh();
        // Each patch numbers its vertices from zero, so its indices are shifted by the vertices
        // already there. Both this and the section's start must be read before the patch is
        // appended.
        const auto base = static_cast<std::uint32_t>(patches.vertices.size());
        patches.sections.push_back(
            {static_cast<std::uint32_t>(patches.indices.size()), static_cast<std::uint32_t>(patch.indices.size())});
        patches.vertices.insert(patches.vertices.end(), patch.vertices.begin(), patch.vertices.end());
        patches.indices.Append(patch.indices, patch.Section(0), base);
    }
    const FrameStatistics empty = Draw();
    CreateEntity("Patches").Add<PatchworkRenderer>(std::make_shared<MeshData>(patches)).shadows = Shadows::Off;
    // The patches at -60 and 60 are out of view; the other three have 12 triangles each.
    EXPECT_EQ(Draw().triangles - empty.triangles, 3 * 12);
    EXPECT_EQ(Draw().drawCalls - empty.drawCalls, 1);
}

}  // namespace
}  // namespace Testing
