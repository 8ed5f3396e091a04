#include "content/maps/kit/bark.h"

#include "engine/mesh/noise.h"
#include "engine/render/material.h"
#include "engine/render/texture.h"

namespace Content::Maps {
namespace {

constexpr int TextureSize = 128;
constexpr float Length = 1.2f;      ///< m after which the texture repeats
constexpr float Brightness = 0.8f;  ///< of the texture on the whole; a tree that fades is drawn without it

/// Long plates that lie over each other, parted by furrows that wind upwards.
float ShadeAt(Vec2 uv) {
    const Vec2 wound = uv + Vec2(0.035f * TilingNoise(uv, {4, 4}, 2, 1), 0);
    const float plates = TilingNoise(wound, {11, 3}, 2, 2);
    const float furrow = SmoothStep(0.14f, 0.02f, std::abs(plates));
    const float fibre = TilingNoise(wound, {32, 5}, 2, 3);
    return Brightness * (1.1f + 0.3f * plates + 0.2f * fibre - 0.42f * furrow);
}

Image PaintBark() {
    Image image(TextureSize, TextureSize);
    for (int y = 0; y < TextureSize; ++y) {
        for (int x = 0; x < TextureSize; ++x) {
            const Vec2 uv = (Vec2(x, y) + 0.5f) / static_cast<float>(TextureSize);
            image.At(x, y) = Color32::From(Colors::White.Shaded(ShadeAt(uv)));
        }
    }
    return image;
}

}  // namespace

Shape InBark(Shape wood, Grain grain) {
    wood.PaintCorners([](const Shape::Spot& spot) { return spot.color.Shaded(1 / Brightness); }).ProjectUv(Length);
    for (Shape::Face& face : wood.faces) {
        for (Shape::Corner& corner : face.Corners()) {
            corner.uv = grain == Grain::Level ? Vec2(corner.uv.y, corner.uv.x) : corner.uv;
        }
    }
    return wood;
}

const MaterialRef& BarkMaterial() {
    static const MaterialRef material =
        Material("Bark")
            .SetFloat(MaterialProperty::Sway, 0.12f)
            .SetTexture(MaterialProperty::BaseMap, Texture::Lazy("Bark", glm::ivec2(TextureSize), PaintBark))
            .Share();
    return material;
}

}  // namespace Content::Maps
