#include "content/maps/kit/plants.h"

#include <numeric>

#include "content/maps/kit/foliage.h"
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

/// The forms that cast shadows are coarser than those that show, and must not lie far outside them.
TEST(Plants, StandInTheSunBesideTheirOwnShadow) {
    constexpr float Hour = 10;
    constexpr float Distance = 34;  // m: every level draws this into its far cascade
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

/// The dark core of a crown is drawn with the leaves' texture, and would be cut out with the gaps between them.
TEST(Plants, HaveASolidCoreAmongTheirLeaves) {
    for (const Leaf leaf : {Leaf::Broad, Leaf::Slender, Leaf::Needle, Leaf::Reed}) {
        const Color spot = LeafMaterial()->GetTexture(MaterialProperty::BaseMap)->Sample(OpaqueSpot(leaf));
        EXPECT_GT(spot.a, 0.95f) << static_cast<int>(leaf);
        EXPECT_GT(spot.g, 0.6f) << static_cast<int>(leaf);
    }
}

}  // namespace
}  // namespace Testing
