/*
 * Tests mesh building by measurable properties: volume, normals, vertex counts, colours and bone
 * weights. Shapes are composed and modified first, and ToMesh then turns them into the vertices,
 * indices and sections examined here. Most solids are judged by Volume, whose result depends on
 * each face being present and turned the right way.
 */
#include <numeric>

#include <gtest/gtest.h>

#include "engine/mesh/noise.h"
#include "engine/mesh/primitives.h"

namespace Engine {
namespace {

/// The volume of a closed mesh. Holes and flipped faces change it, so the right volume proves that there are none.
float Volume(const MeshData& mesh) {
    // A closed mesh gives the same sum from whatever point it is measured. Faces in a plane
    // through that point add nothing, so from the origin a lost side of the bracket at x = 0 would
    // go unnoticed.
    const Vec3 offCentre{3, 5, 7};
    float volume = 0;
    for (std::size_t i = 0; i < mesh.indices.size(); i += 3) {
        const auto at = [&](int corner) { return mesh.vertices[mesh.indices[i + corner]].position - offCentre; };
        // Signed volume of the tetrahedron between the point and the triangle. Faces seen from
        // behind add, faces seen from the front subtract.
        volume += glm::dot(at(0), glm::cross(at(1), at(2))) / 6;
    }
    return volume;
}

TEST(Shape, SolidsAreClosedAndLookOutward) {
    // An L of area 3, so a depth of 2 gives a volume of 6.
    const Outline bracket{{0, 0}, {2, 0}, {2, 1}, {1, 1}, {1, 2}, {0, 2}};
    const Outline backward(bracket.rbegin(), bracket.rend());
    struct Case {
        const char* name;
        Shape shape;
        float volume;
    };
    // Worked values: the cone is 3 high, so Pi * 3 / 3; the torus is 2 * Pi² * 2 * 0.5². Mirror
    // adds the reflection to the original, hence 2. The taper halves one width at one end, an
    // average of 0.75.
    const Case cases[] = {
        {"box", Box({1, 2, 3}), 6},
        {"bevelled box", Box({2, 2, 2}, 0.1f), 7.885f},
        {"upright beam", Beam({0, 0, 0}, {0, 2, 0}, {1, 1}), 2},
        {"cylinder", Cylinder(1, 1, 64), Pi},
        {"cone", Cone({1, 1, 1}, {1, 1, 4}, 1, 0, 64), Pi},
        {"ellipsoid", Ellipsoid({1, 1, 2}, 64, 32), 8 * Pi / 3},
        {"faceted ball", FacetedBall(Vec3(1), 2), 4.047f},
        {"torus", Torus(2, 0.5f, 64, 64), Pi * Pi},
        {"concave outline", Extrude(bracket, Along::Z, 2), 6},
        {"outline listed backward", Extrude(backward, Along::X, 2), 6},
        {"mirrored", Box(Vec3(1)).Move({2, 0, 0}).Mirror(), 2},
        {"subdivided", Extrude(bracket, Along::Y, 1).Subdivide(0.6f), 3},
        {"tapered", Box(Vec3(1)).Taper(Along::Y, {0.5f, 1, 1}), 0.75f},
        {"bent", Box({1, 8, 1}).Subdivide(0.25f).Bend(Along::Y, Along::Z, 20), 8},
    };
    for (const Case& test : cases) {
        // One percent leaves room for round shapes made of flat facets.
        EXPECT_NEAR(Volume(test.shape.ToMesh()), test.volume, test.volume * 0.01f) << test.name;
    }
}

TEST(Shape, SmoothingRoundsTheSidesAndKeepsTheRimSharp) {
    for (const Vertex& vertex : Cylinder(1, 2, 8).ToMesh().vertices) {
        const Vec3 normal = vertex.normal;
        const bool onLid = std::abs(normal.y) > 0.999f;
        // At radius 1 the position without its height is itself the outward unit normal of the
        // side.
        EXPECT_TRUE(onLid || glm::distance(normal, Flat(vertex.position)) < 2e-3f);
    }
    // Eight corners on two rims, each doubled because lid and side need different normals.
    EXPECT_EQ(Cylinder(1, 2, 8).ToMesh().vertices.size(), 32u);
}

TEST(IndexList, WidensForALargeMesh) {
    // 65,535 still fits in two bytes, so two indices take 4. Adding 65,536 widens the earlier ones
    // too: four indices of four bytes make 16.
    IndexList indices{1, 65'535};
    EXPECT_EQ(indices.Bytes().size(), 4u);
    indices.Append({65'536, 2});
    EXPECT_EQ(indices.Bytes().size(), 16u);
    IndexList joined;
    // Copies three indices starting at position 1 and adds 10 to each, wide ones included.
    joined.Append(indices, {1, 3}, 10);
    ASSERT_EQ(joined.size(), 3u);
    EXPECT_EQ(joined[0], 65'545u);
    EXPECT_EQ(joined[1], 65'546u);
    EXPECT_EQ(joined[2], 12u);
}

TEST(Shape, OcclusionDarkensOnlyWhatIsCovered) {
    // The roof hangs 0.15 above the floor's top and spans x from 0.5 to 1.5. The second point
    // probed is 1.5 from its edge, beyond the reach of 0.5.
    const Shape roof = Box({1, 0.1f, 1}).Move({1, 0.25f, 0});
    const MeshData floor = Box({4, 0.1f, 1}).Subdivide(0.5f).BakeOcclusion({.reach = 0.5f}, roof).ToMesh();
    const auto brightnessAt = [&](Vec3 position) {
        return std::ranges::min(floor.vertices, {},
                                [&](const Vertex& vertex) { return glm::distance(vertex.position, position); })
            .color.r;
    };
    EXPECT_LT(brightnessAt({1, 0.05f, 0}), 150);
    EXPECT_EQ(brightnessAt({-1, 0.05f, 0}), 255);
}

TEST(Shape, MeshCarriesSectionsBonesAndBlendShapes) {
    // The added box keeps material 0. Its 12 triangles fill the first 36 indices, material 1 gets
    // an empty section, and material 2 follows.
    Shape limb = Box(Vec3(1)).UseMaterial(2).Add(Box(Vec3(0.5f)));
    limb.Weigh([](Vec3 at) { return BoneBlend::Mix(BoneBlend::Of(3), BoneBlend::Of(7), at.y + 0.5f); });
    // Blend shapes store offsets. A target of twice the size differs from the base by exactly the
    // vertex position.
    const std::array targets{Shape(limb).Scale(2)};
    const MeshData mesh = limb.ToMesh(targets);

    ASSERT_EQ(mesh.sections.size(), 3u);
    EXPECT_EQ(mesh.sections[1].indexCount, 0u);
    EXPECT_EQ(mesh.sections[2].firstIndex, 36u);
    for (std::size_t i = 0; i < mesh.vertices.size(); ++i) {
        const BoneWeights& skin = mesh.skin.at(i);
        EXPECT_EQ(std::accumulate(skin.weights.begin(), skin.weights.end(), 0), 255);
        // The strongest bone comes first: at height 0.25 bone 7 has a share of 0.75.
        EXPECT_EQ(skin.bones[0], mesh.vertices[i].position.y > 0 ? 7 : 3);
        EXPECT_EQ(mesh.blendShapes.at(0).at(i), mesh.vertices[i].position);
    }
}

TEST(Shape, SimplifyingKeepsTheBulkAndNeverJoinsBones) {
    const Shape ball = Ellipsoid(Vec3(1), 48, 24);
    // Both balls occupy the same place and differ in their bone, so vertices that coincide must
    // still stay apart. Together they enclose twice the volume.
    const MeshData simple = Shape(ball).Bind(1).Add(Shape(ball).Bind(2)).Simplify(0.02f).ToMesh();

    EXPECT_LT(simple.TriangleCount(), ball.TriangleCount() / 2);
    EXPECT_NEAR(Volume(simple), 2 * Volume(ball.ToMesh()), 1);
}

TEST(Noise, TilesWithoutASeamAndDependsOnItsSeed) {
    const float value = TilingNoise({0, 0.3f}, {4, 6}, 3, 1);
    // The pattern repeats after 1 in both directions, so this point lies just across the seam from
    // the first.
    EXPECT_NEAR(TilingNoise({0.99999f, 1.3f}, {4, 6}, 3, 1), value, 1e-3f);
    EXPECT_NE(TilingNoise({0, 0.3f}, {4, 6}, 3, 2), value);
}

}  // namespace
}  // namespace Engine
