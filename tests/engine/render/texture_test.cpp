#include "engine/render/texture.h"

#include "stage.h"

namespace Testing {
namespace {

using namespace Engine;

using TextureTest = Stage;

TEST_F(TextureTest, FleetingPixelsArePaintedAnewOnceADisplayHasThemAndNobodyHoldsThem) {
    int paintings = 0;
    const TextureRef texture = Texture::Fleeting("Red", {4, 4}, [&] {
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

    std::shared_ptr<const Image> held = texture->HoldPixels();
    OffscreenDisplay another({32, 18});
    renderer.Screenshot(another);
    texture->RestorePixels();
    EXPECT_EQ(paintings, 2) << "the holder's serve all";

    renderer.Screenshot(display);
    OffscreenDisplay third({32, 18});
    renderer.Screenshot(third);
    held.reset();
    texture->RestorePixels();
    EXPECT_EQ(paintings, 3);
    EXPECT_EQ(texture->Pixels().pixels.size(), 16U);
    EXPECT_EQ(paintings, 3);
}

}  // namespace
}  // namespace Testing
