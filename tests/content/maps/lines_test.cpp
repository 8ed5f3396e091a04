#include <gtest/gtest.h>

#include "content/maps/kit/scenery.h"
#include "engine/render/camera.h"
#include "engine/render/offscreen_display.h"
#include "engine/render/renderer.h"
#include "engine/render/sky.h"
#include "support/basics/test_app.h"

namespace Testing {
namespace {

using namespace Engine;
using namespace Content::Maps;

/// How evenly a black line shows along its length: its faintest column of pixels over its strongest one. The picture's
/// sides do not count, because the line is farther off there.
float Evenness(const Image& without, const Image& with) {
    std::vector<float> columns;
    for (int x = with.width / 4; x < with.width * 3 / 4; ++x) {
        float& shown = columns.emplace_back(0.0f);
        for (int y = 0; y < with.height; ++y) {
            shown += 1 - static_cast<float>(with.At(x, y).g) / static_cast<float>(without.At(x, y).g);
        }
    }
    const auto [faintest, strongest] = std::ranges::minmax(columns);
    return faintest / std::max(strongest, 0.1f);
}

TEST(Lines, AreEvenWhereTheyAreThinnerThanAPixel) {
    TestApp world;
    OffscreenDisplay display{{640, 360}};
    CreateEntity("Camera").Add<Camera>().GetEntity().SetPosition({0, 1.7f, 0});
    CreateEntity("Sky").Add<Sky>(10);
    Renderer& renderer = Shared<Renderer>();
    QualityLevel& quality = renderer.qualityLevels[renderer.QualityIndex()];
    quality.renderScale = 1;
    quality.smoothEdges = false;
    const Image empty = renderer.Screenshot(display);
    const auto evenness = [&](const Shape& line) {
        Scenery scenery;
        scenery.Add(Range::Wire, line);
        Entity& root = CreateEntity("Scenery");
        scenery.BuildMeshes(root);
        const Image picture = renderer.Screenshot(display);
        root.Destroy();
        return Evenness(empty, picture);
    };
    EXPECT_GT(evenness(Wire({-40, 5, 20}, {40, 7, 20}, 0.03f, Colors::Black)), 0.9f);
    EXPECT_GT(evenness(Stripe({-40, 0, 19}, {40, 0, 21}, 0.2f, Colors::Black)), 0.9f);
}

TEST(Lines, AreWholeInTheShadowOfASlimBar) {
    TestApp world;
    OffscreenDisplay display{{1280, 720}};
    CreateEntity("Camera").Add<Camera>().GetEntity().SetPosition({0, 1.7f, 0});
    CreateEntity("Sky").Add<Sky>(12);
    const auto picture = [&](const Prop& prop) {
        Scenery scenery;
        scenery.Add(Prop().Far(Mat({-40, -10}, {40, 60}, 0, Paints::Concrete)).Add(prop), Pose());
        Entity& root = CreateEntity("Scenery");
        scenery.BuildMeshes(root);
        const Image image = Shared<Renderer>().Screenshot(display);
        root.Destroy();
        return image;
    };
    // The bar hangs above the picture and askew, so that its shadow crosses from one row of pixels to the next, where
    // it might break.
    const Prop bar = Prop().Far(Bar({-20, 12, 2}, {20, 12, 3.2f}, 0.06f, Paints::Iron));
    const Image empty = picture(Prop());
    EXPECT_GT(Evenness(empty, picture(bar)), 0.3f);
}

}  // namespace
}  // namespace Testing
