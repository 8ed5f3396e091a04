/*
 * Checks terrain drawing against the height data it comes from, on hills that the fixture builds.
 * The tests look at the layers from above, search for gaps between chunks of different detail,
 * measure how far coarse triangles rise over the true ground, and count grass as the difference
 * between two frames. The last test needs no stage and checks heights between and beyond grid
 * points.
 */
#include "engine/render/terrain.h"

#include "engine/mesh/noise.h"
#include "engine/render/photograph.h"
#include "engine/render/render_queue.h"
#include "engine/render/texture.h"
#include "stage.h"

namespace Testing {
namespace {

using namespace Engine;

/// Hills 200 m by 140 m around the origin, red in the south and blue in the north. The grid is no whole number of
/// chunks.
class TerrainTest : public Stage {
protected:
    static std::shared_ptr<const TerrainData> Hills() {
        constexpr int Columns = 101;
        constexpr int Rows = 71;
        std::vector<float> heights;
        for (int index = 0; index < Columns * Rows; ++index) {
            heights.push_back(4 * FractalNoise(Vec2(index % Columns, index / Columns) / 12.0f, 3));
        }
        Image mask(1, 2);
        // The first row is the southern half, all on layer 0. The second splits evenly between
        // layers 2 and 3, which look alike, so LayerAt has a tie to settle. Without repeats the
        // filter cannot mix the northern edge into the southern one.
        mask.pixels = {{255, 0, 0, 0}, {0, 0, 128, 128}};
        const auto plain = [](Color color) { return Texture::FromImage("Plain", Image(1, 1, Color32::From(color))); };
        return std::make_shared<TerrainData>(TerrainData{std::make_shared<HeightGrid>(Columns, Rows, 2, heights),
                                                         Texture::FromImage("Mask", mask, {.repeats = false}),
                                                         {{{plain(Red), 2, Red}, {}, {plain(Blue)}, {plain(Blue)}}}});
    }

    Terrain& terrain = CreateEntity("Ground").SetPosition({-100, 0, -70}).Add<Terrain>(Hills());
};

TEST_F(TerrainTest, AMapPictureHasNorthUpAndShowsTheLayersThatLayerAtNames) {
    // 140 m over 70 rows makes a pixel 2 m, so 100 columns span the full 200 m.
    const Image map = Photograph(display, terrain.GetEntity(),
                                 {.size = {100, 70},
                                  .lens{.orthographicHeight = 140, .background = Green},
                                  .camera = Pose{{0, 100, 0}, Euler(90, 0, 0)}});
    for (const float u : {0.01f, 0.99f}) {
        EXPECT_GT(map.Sample({u, 0.01f}).b, 0.6f);
        EXPECT_GT(map.Sample({u, 0.99f}).r, 0.6f);
    }
    EXPECT_EQ(&terrain.LayerAt({0, 0, -60}), &terrain.Data().layers[0]);
    EXPECT_EQ(&terrain.LayerAt({0, 0, 60}), &terrain.Data().layers[2]) << "the first of two equal layers";
}

TEST_F(TerrainTest, CoarserChunksSaveTrianglesAndLeaveNoCracks) {
    camera.GetEntity().SetPose({0, 40, -30}, Euler(62, 0, 0));
    camera.background = Green;
    terrain.pixelError = 0;
    const int fine = Draw().triangles;
    terrain.pixelError = 14;
    EXPECT_LT(Draw().triangles, fine * 3 / 4);
    // The ground has no green in it, so a green pixel is background seen through a crack.
    EXPECT_EQ(std::ranges::count_if(picture.pixels, [](Color32 pixel) { return pixel.g > 100; }), 0);
}

TEST_F(TerrainTest, NothingDrawnStandsFartherAboveTheTrueGroundThanAllowed) {
    constexpr float ReferenceHeight = 720;  // pixels
    // Two chunks meet close by, and their siblings to the north are coarse.
    const Vec3 feet(-38, 0, -60);
    camera.GetEntity().SetPosition(feet + Axis::Up * (terrain.HeightAt(feet) + 2));
    terrain.pixelError = 14;
    const View view = camera.GetView();
    ViewHistory history;
    const RenderQueue queue(view, renderer.Quality(), renderer.LiveVisuals(), history);
    float highest = 0;
    for (const RenderQueue::Item& item : queue.seen) {
        if (item.material->shading != Shading::Terrain) {
            continue;
        }
        const MeshData& mesh = **item.mesh;
        for (std::uint32_t index = 0; index < item.indices.indexCount; ++index) {
            // Walks the edges of each triangle: 3 to 4, 4 to 5, then 5 back to 3. A coarse edge
            // strays from the ground between its ends, hence the check at its middle.
            const std::uint32_t next = index % 3 == 2 ? index - 2 : index + 1;
            const Vec3 from = mesh.vertices[mesh.indices[item.indices.firstIndex + index]].position;
            const Vec3 to = mesh.vertices[mesh.indices[item.indices.firstIndex + next]].position;
            const Vec3 middle = terrain.GetEntity().Position() + (from + to) / 2.0f;
            // The error is judged in pixels of a picture 720 high; in a view of 180 rows such a
            // pixel covers a quarter of the metres.
            const float pixel = view.MetresPerPixel(glm::distance(middle, view.position)) *
                                static_cast<float>(view.size.y) / ReferenceHeight;
            highest = std::max(highest, (middle.y - terrain.HeightAt(middle)) / pixel);
        }
    }
    EXPECT_GT(highest, 1) << "none is coarse";
    EXPECT_LT(highest, terrain.pixelError);
}

TEST_F(TerrainTest, GrassGrowsOnItsLayerWithinItsDistanceAndByDensity) {
    const auto grassTriangles = [&](float z, float distance, float density) {
        camera.GetEntity().SetPose({0, terrain.HeightAt({0, 0, z}) + 2, z}, Euler(10, 90, 0));
        // The previous call left its distance set, so the bare count has to clear it first.
        terrain.detailDistance = 0;
        const int bare = Draw().triangles;
        terrain.detailDistance = distance;
        terrain.detailDensity = density;
        return Draw().triangles - bare;
    };
    const int usual = grassTriangles(-50, 20, 1);
    EXPECT_GT(usual, 500);
    EXPECT_NEAR(grassTriangles(-50, 20, 0.5f), usual / 2.0, usual / 8.0);
    EXPECT_GT(grassTriangles(-50, 40, 1), usual * 3 / 2);
    EXPECT_EQ(grassTriangles(65, 15, 1), 0);
}

TEST(HeightGrid, HeightsLieOnTheTrianglesAndHoldBeyondTheEdge) {
    const HeightGrid grid(2, 2, 2, {0, 0, 0, 8});
    // The 8 stands at (2, 2), and the cell folds along the diagonal between (2, 0) and (0, 2),
    // both 0. The middle lies on that fold. At (1.5, 1.5) the height is 8 * (0.75 + 0.75 - 1) = 4,
    // where blending the four corners would give 4.5.
    EXPECT_EQ(grid.HeightAt(1, 1), 0);
    EXPECT_EQ(grid.HeightAt(1.5f, 1.5f), 4);
    EXPECT_EQ(grid.HeightAt(1e30f, 50), 8);
    // NaN must not become an index; the other coordinate clamps to 0, where both heights are 0.
    EXPECT_EQ(grid.HeightAt(std::nanf(""), -5), 0);
}

}  // namespace
}  // namespace Testing
