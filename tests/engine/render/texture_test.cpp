/*
 * Checks when a texture's pixels are painted, let go and painted again, and that fine patterns
 * blend when seen small. The first test counts calls of the painter while several displays take
 * the texture; the second compares an image with a photograph used as a texture.
 */
#include "engine/render/texture.h"

#include "engine/render/photograph.h"
#include "stage.h"

namespace Testing {
namespace {

using namespace Engine;

using TextureTest = Stage;

TEST_F(TextureTest, FleetingPixelsArePaintedAnewOnceADisplayHasThemAndNobodyHoldsThem) {
    int paintings = 0;
    const TextureRef texture = Texture::Discardable("Red", {4, 4}, [&] {
        ++paintings;
        return Image(4, 4, Color32::From(Red));
    });
    texture->RestorePixels();
    EXPECT_EQ(paintings, 0) << "nobody has needed them yet";

    AddCube({}, Material("Red", Shading::Unlit).SetTexture(MaterialProperty::BaseMap, texture).Share());
    Draw();
    Draw();
    EXPECT_TRUE(Looks(At({}), Red));
    EXPECT_EQ(paintings, 1);

    // The display has its copy and the pixels were let go, so holding them paints a second time.
    // The next display is then served from the held image.
    std::shared_ptr<const Image> held = texture->HoldPixels();
    OffscreenDisplay another({32, 18});
    renderer.Screenshot(another);
    texture->RestorePixels();
    EXPECT_EQ(paintings, 2) << "the holder's serve all";

    renderer.Screenshot(display);
    OffscreenDisplay third({32, 18});
    renderer.Screenshot(third);
    // Once the holder is gone and the displays are served, nothing keeps the pixels, so restoring
    // them paints a third time.
    held.reset();
    texture->RestorePixels();
    EXPECT_EQ(paintings, 3);
    EXPECT_EQ(texture->Pixels().pixels.size(), 16U);
    EXPECT_EQ(paintings, 3);
}

TEST_F(TextureTest, FromAfarItsPixelsBlend) {
    Image stripes(256, 256, Color32::From(Red));
    for (int x = 0; x < stripes.width; x += 2) {
        for (int y = 0; y < stripes.height; ++y) {
            stripes.At(x, y) = Color32::From(Green);
        }
    }
    const TextureRef pixels = Texture::FromImage("Stripes", stripes);
    const auto show = [](const TextureRef& texture) {
        return Material("Shown", Shading::Unlit).SetTexture(MaterialProperty::BaseMap, texture).Share();
    };
    // A photographed texture is filled by drawing, not from an image, and has to blend as well.
    const TextureRef drawn =
        Photograph({"Drawn", [&](Entity& root) { root.SetLocalScale(Vec3(9)).Add<MeshRenderer>(cube, show(pixels)); }},
                   {.size = {256, 256}, .camera = Pose{{0, 0, -10}}});
    AddCube({-2, 0, 0}, show(pixels));
    AddCube({2, 0, 0}, show(drawn));
    Draw();
    constexpr Color Blend{0.5f, 0.5f, 0};
    EXPECT_TRUE(Looks(At({-2, 0, -1}), Blend));
    EXPECT_TRUE(Looks(At({2, 0, -1}), Blend));
}

}  // namespace
}  // namespace Testing
