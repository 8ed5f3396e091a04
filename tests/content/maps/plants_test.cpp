#include "content/maps/kit/plants.h"

#include <numeric>

#include "content/maps/kit/foliage.h"
#include "content/maps/kit/prop.h"
#include "engine/render/camera.h"
#include "engine/render/material.h"
#include "engine/render/offscreen_display.h"
#include "engine/render/renderer.h"
#include "engine/render/sky.h"
#include "engine/render/texture.h"
#include "engine/scene/scene.h"
#include "support/basics/test_app.h"

namespace Testing {
namespace {

using namespace Engine;
using namespace Content::Maps;

/// Plants cast their shadows with a coarser mesh than the one that is drawn. Where that mesh sticks out, a plant would
/// stand in its own shadow.
TEST(Plants, StandInTheSunBesideTheirOwnShadow) {
    constexpr float Hour = 10;
    constexpr float Distance = 34;  // m, in the far shadow cascade at every quality level
    constexpr int Visible = 40;
    constexpr int MostDarkened = 300;  // pixels; the tiers of a pine shade each other a little more
    TestApp world;
    OffscreenDisplay display{{320, 320}};
    Renderer& renderer = Shared<Renderer>();
    Camera& camera = CreateEntity("Camera").Add<Camera>();
    CreateEntity("Sky").Add<Sky>(Hour);
    camera.fieldOfView = 26;
    const Vec3 toSun = Normalized(Flat(SunDirectionAt(Hour)));
    camera.GetEntity().SetPose(toSun * Distance + Axis::Up * 2.0f, LookRotation(Axis::Up * 4.0f - toSun * Distance));
    for (const Species* species :
         {&Oak(), &Birch(), &Poplar(), &Willow(), &FruitTree(), &Pine(), &Bush(), &Thornbush()}) {
        Entity& plant = CreateEntity("Plant");
        AddGrowth(plant, *species, ClusterCopies(std::array{MeshCopy{Mat4(1)}}, species->mesh->ComputeBounds()));
        const std::vector<Ref<MeshRenderer>> forms = plant.GetAllInChildren<MeshRenderer>();
        for (int quality = 0; quality < QualityLevelCount; ++quality) {
            renderer.SetQualityIndex(quality);
            const Image seen = renderer.Screenshot(display);
            std::vector<std::vector<DistantMesh>> distant;
            for (const Ref<MeshRenderer>& form : forms) {
                distant.push_back(std::exchange(form->distantMeshes, {}));
            }
            const Image exact = renderer.Screenshot(display);
            for (std::size_t index = 0; index < forms.size(); ++index) {
                forms[index]->distantMeshes = std::move(distant[index]);
            }
            const int darkened =
                std::inner_product(seen.pixels.begin(), seen.pixels.end(), exact.pixels.begin(), 0, std::plus(),
                                   [](Color32 one, Color32 other) { return other.g - one.g > Visible; });
            EXPECT_LE(darkened, MostDarkened) << species->name << " at quality " << quality;
        }
        plant.SetActive(false);
    }
}

/// Under a low sun a tree's shadow is metres long, and without gaps it would look like a plank across the road.
TEST(Plants, ThrowShadowsWithGaps) {
    constexpr float Hour = 6.5f;
    constexpr int Darkened = 12;
    constexpr float SolidShadowEdges = 3;  // changes of light on a line across the shadow
    TestApp world;
    OffscreenDisplay display{{240, 240}};
    Renderer& renderer = Shared<Renderer>();
    Camera& camera = CreateEntity("Camera").Add<Camera>();
    CreateEntity("Sky").Add<Sky>(Hour);
    CreateEntity("Ground").Add<MeshRenderer>(Block({-60, -1, -60}, {60, 0, 60}, Colors::White).ToSharedMesh());
    const Vec3 toSun = SkyLightingAt(Hour, {}, {}).toLight;
    for (const Species* species : {&Oak(), &Birch(), &Poplar(), &Pine()}) {
        const Bounds bounds = species->mesh->ComputeBounds();
        const Vec3 crown(0, 0.65f * bounds.max.y, 0);
        const Vec3 shaded = crown - toSun * (crown.y / toSun.y);
        camera.GetEntity().SetPose(shaded + Axis::Up * 7.0f, LookRotation(-Axis::Up, Flat(toSun)));
        Entity& plant = CreateEntity("Plant");
        AddGrowth(plant, *species, ClusterCopies(std::array{MeshCopy{Mat4(1)}}, bounds));
        for (int quality = 0; quality < QualityLevelCount; ++quality) {
            renderer.SetQualityIndex(quality);
            const Image seen = renderer.Screenshot(display);
            plant.SetActive(false);
            const Image bare = renderer.Screenshot(display);
            plant.SetActive(true);
            int lines = 0;
            int edges = 0;
            for (int y = 0; y < seen.height; ++y) {
                int found = 0;
                bool wasDark = false;
                for (int x = 0; x < seen.width; ++x) {
                    const bool isDark = bare.At(x, y).g - seen.At(x, y).g > Darkened;
                    found += isDark != std::exchange(wasDark, isDark) ? 1 : 0;
                }
                lines += found > 0 ? 1 : 0;
                edges += found;
            }
            ASSERT_GT(lines, seen.height / 2) << species->name << " at quality " << quality;
            EXPECT_GT(static_cast<float>(edges) / static_cast<float>(lines), SolidShadowEdges)
                << species->name << " at quality " << quality;
        }
        plant.SetActive(false);
    }
}

/// The dark core of a crown takes its colour from one spot of the leaves' texture. If that spot lay in a gap between
/// the leaves, the core would be cut out.
TEST(Plants, HaveASolidCoreAmongTheirLeaves) {
    for (const Leaf leaf : {Leaf::Broad, Leaf::Slender, Leaf::Needle, Leaf::Reed}) {
        const Color spot = LeafMaterial()->GetTexture(MaterialProperty::BaseMap)->Sample(OpaqueSpot(leaf));
        EXPECT_GT(spot.a, 0.95f) << static_cast<int>(leaf);
        EXPECT_GT(spot.g, 0.6f) << static_cast<int>(leaf);
    }
}

/// If a distant form had another height, the plant would jump as one walks up to it, or hover above its slope.
TEST(Plants, StandAsTallFromAfar) {
    constexpr float Difference = 0.12f;
    for (const Species* species :
         {&Oak(), &Birch(), &Poplar(), &Willow(), &FruitTree(), &Juniper(), &Pine(), &DeadTree()}) {
        const float height = species->mesh->ComputeBounds().max.y;
        for (const DistantMesh& distant : species->distantMeshes) {
            const Bounds bounds = distant.mesh->ComputeBounds();
            EXPECT_NEAR(bounds.max.y, height, Difference * height) << species->name << " from " << distant.from;
            EXPECT_LT(bounds.min.y, 0.5f) << species->name << " from " << distant.from;
        }
    }
}

/// A vertex without a normal is drawn glaring white.
TEST(Plants, HaveANormalAtEveryCorner) {
    for (const Species* species : {&Oak(), &Birch(), &Poplar(), &Willow(), &FruitTree(), &Juniper(), &Pine(),
                                   &DeadTree(), &Bush(), &Thornbush(), &Reeds(), &Weeds(), &Boulder(), &Crag()}) {
        std::vector<MeshRef> forms{species->mesh};
        for (const DistantMesh& distant : species->distantMeshes) {
            forms.push_back(distant.mesh);
        }
        for (std::size_t form = 0; form < forms.size(); ++form) {
            EXPECT_TRUE(std::ranges::all_of(
                forms[form]->vertices, [](const Vertex& vertex) { return glm::length(Vec3(vertex.normal)) > 0.5f; }))
                << species->name << ", form " << form;
        }
    }
}

}  // namespace
}  // namespace Testing
