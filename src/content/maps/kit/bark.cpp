/*
 * Shapes tree trunks and gives wood its bark. Trunk supplies the geometry, and its Scars follow
 * the same radius and lean as Build. InBark then lays out texture coordinates and brightens the
 * paint for the texture that BarkMaterial carries, so painted wood must pass through InBark before
 * it is drawn with that material.
 */
#include "content/maps/kit/bark.h"

#include "engine/mesh/noise.h"
#include "engine/mesh/primitives.h"
#include "engine/render/material.h"
#include "engine/render/texture.h"

namespace Content::Maps {
namespace {

constexpr int TextureSize = 128;
constexpr float Length = 1.2f;      ///< length after which the texture repeats (m)
constexpr float Brightness = 0.8f;  ///< mean brightness of the texture

/// The brightness of bark: long plates between dark furrows that wind upwards.
float ShadeAt(Vec2 uv) {
    const Vec2 wound = uv + Vec2(0.035f * TilingNoise(uv, {4, 4}, 2, 1), 0);
    const float plates = TilingNoise(wound, {11, 3}, 2, 2);
    // Furrows run where the plates' noise crosses zero: full within 0.02 of it, gone from 0.14 on.
    // With fibre at 0, a furrow's middle gets 0.8 * (1.1 - 0.42) = 0.54, and a plate at 0.5 gets
    // 1.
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

Shape Trunk::Build() const {
    return Lathe({{radius * 2, -0.6f}, {RadiusAt(Foot), Foot}, {RadiusAt(fork), fork}}, Sides)
        .Smooth(75)
        .Deform([this](Vec3 place) {
            // Of the three rings only the lowest, at -0.6 m, is below zero and spreads. Ridge
            // alternates between 1 and -1 from corner to corner, so its radius is scaled by 1.45
            // or 0.55 in turn.
            const float spread = 1 + (place.y < 0 ? 0.45f * Ridge(place) : 0);
            return Vec3(place.x * spread, place.y, place.z * spread) + AsideAt(place.y);
        });
}

Shape Trunk::Scars(int count) const {
    constexpr Color Scar = Color::Hex(0x45403A);
    Shape scars;
    for (int index = 0; index < count; ++index) {
        // Each scar keeps to its own share of the height, so they never bunch up. Of 3 scars, the
        // second falls between 0.37 and 0.63 of the way.
        const float height =
            Lerp(0.7f, fork, (static_cast<float>(index) + Vary(index, 0, 0.1f, 0.9f)) / static_cast<float>(count));
        const float half = Vary(index, 1, 0.012f, 0.035f);  // m
        // Integer division gives 0, 2, 5, 7, 10 and so on, which scatters the scars around the
        // trunk. Corners past 5 need no wrapping, since the angle simply goes round again.
        const int corner = 5 * index / 2;
        const auto at = [&](float aside, float up) {
            const auto spot = [&](int side) {
                const float angle = 2 * Pi * static_cast<float>(side) / Sides;
                return Vec3(std::cos(angle), 0, std::sin(angle));
            };
            const Vec3 outward = Lerp(spot(corner), spot(corner + (aside < 0 ? -1 : 1)), std::abs(aside));
            // The point lies on the flat side between two corners, 1% outside the bark so that it
            // is not buried, and leans with the trunk.
            return outward * (1.01f * RadiusAt(height + up)) + AsideAt(height + up) + Axis::Up * (height + up);
        };
        const std::uint32_t top = scars.AddPoint(at(0, half));
        const std::uint32_t bottom = scars.AddPoint(at(0, -half));
        scars.AddTriangle(top, scars.AddPoint(at(Vary(index, 2, 0.4f, 0.95f), 0)), bottom);
        scars.AddTriangle(top, bottom, scars.AddPoint(at(Vary(index, 3, -0.95f, -0.4f), 0)));
    }
    return scars.Paint(Scar);
}

Solid SolidTrunk(float radius) {
    // The capsule is centred at 2 m, which sinks its round lower end into the ground.
    constexpr float Height = 5;           // m
    constexpr float ThickRadius = 0.21f;  // m
    return {.placed = {ColliderShape::Capsule(radius, Height + 1, {0, Height / 2 - 0.5f, 0})},
            .surface = Surface::Wood,
            .maxStoppedMass = radius < ThickRadius ? HeaviestCarrier : Infinity};
}

bool IsLid(const Shape::Spot& spot) {
    // Accepts normals within about 14 degrees of the vertical, up or down, so the ends of slightly
    // tilted pieces count too.
    return std::abs(spot.normal.y) > 0.97f;
}

Shape InBark(Shape wood, Grain grain) {
    // The texture darkens to 0.8 on average, so the paint is raised by 1 / 0.8 = 1.25 to keep its
    // colour. This scales the existing paint, so the wood has to be painted first.
    wood.PaintCorners([](const Shape::Spot& spot) { return spot.color.Shaded(1 / Brightness); }).ProjectUv(Length);
    for (Shape::Face& face : wood.faces) {
        for (Shape::Corner& corner : face.Corners()) {
            corner.uv = grain == Grain::Level ? Vec2(corner.uv.y, corner.uv.x) : corner.uv;
        }
    }
    return wood;
}

const MaterialRef& BarkMaterial() {
    // Built once, on the first call, and shared by all callers.
    static const MaterialRef material =
        Material("Bark")
            .SetFloat(MaterialProperty::Sway, 0.12f)
            .SetTexture(MaterialProperty::BaseMap, Texture::Lazy("Bark", glm::ivec2(TextureSize), PaintBark))
            .Share();
    return material;
}

}  // namespace Content::Maps
