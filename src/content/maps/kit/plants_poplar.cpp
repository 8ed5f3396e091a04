/*
 * Builds one slim tree species on the first call: its near mesh, four distant meshes, a shadow
 * caster and a solid trunk. An outline of radius by height and a gently winding centre line
 * describe the crown. The core, the sprays and the shadow masses all read both, so a change to
 * either moves them together. The two nearest forms set the crown on a separate trunk; the farther
 * ones drop it and let the core run into the ground, with fewer and larger sprays.
 */
#include "content/maps/kit/bark.h"
#include "content/maps/kit/crowns.h"
#include "content/maps/kit/plants.h"
#include "engine/mesh/primitives.h"

namespace Content::Maps {
namespace {

/// A slim, flame-shaped tree of upright sprays. Its foot is narrow, so that a soldier beside it can be seen.
struct CypressForm {
    static constexpr float Height = 11.2f;  ///< m
    static constexpr Color Leaves = Color::Hex(0x50694A);

    /// The colour of the trunk, which lies in shade where the crown begins.
    static Color BarkAt(const Shape::Spot& spot) {
        return Color::Hex(0x5F5B52).Shaded(Lerp(1, 0.6f, InverseLerp(0.5f, 1.3f, spot.position.y)));
    }
    // Interpolates between the two outline points around `height`: at 5.2 m, halfway from 4.2 m to
    // 6.2 m, the radius is 0.8 m. From the top upward it is 0. The height must not be below -1,
    // because no point would precede it.
    static float RadiusAt(float height) {
        constexpr std::array<Vec2, 8> Outline{Vec2(-1, 0.2f),    Vec2(1.4f, 0.32f), Vec2(2.6f, 0.62f),
                                              Vec2(4.2f, 0.82f), Vec2(6.2f, 0.78f), Vec2(8.2f, 0.54f),
                                              Vec2(10, 0.24f),   Vec2(Height, 0)};
        const auto above = std::ranges::upper_bound(Outline, height, {}, &Vec2::x);
        if (above == Outline.end()) {
            return 0;
        }
        const Vec2 below = *(above - 1);
        return Lerp(below.y, above->y, InverseLerp(below.x, above->x, height));
    }
    // Both offsets are zero at the ground, so the crown winds without leaving its foot. The height
    // is returned unchanged, so a flat offset can be added to bend a point.
    static Vec3 MiddleAt(float height) {
        const float share = height / Height;
        return Vec3(0.3f * share * std::sin(5.5f * share), height, 0.22f * share * std::sin(4 * share + 1));
    }
};

/// The solid core, with rings of vertices at `heights`. From afar, where few sprays cover the core, `width` and `light`
/// make it as wide and as light as the whole crown.
Shape CypressCore(int sides, const std::vector<float>& heights, float width = 0.92f, Color light = Colors::White) {
    std::vector<Vec2> profile;
    for (const float height : heights) {
        profile.emplace_back(CypressForm::RadiusAt(height) * width, height);
    }
    // Closes the core on its axis at 10.7 m, where the highest sprays take over. `heights` must
    // rise and stay below that.
    profile.emplace_back(0, CypressForm::Height - 0.5f);
    return Softened(Lathe(profile, sides)
                        .RemoveFaces([](const Shape::Spot& spot) { return spot.normal.y < -0.97f; })
                        .Deform([](Vec3 place) { return CypressForm::MiddleAt(place.y) + Flat(place); })
                        .PaintCorners([&](const Shape::Spot& spot) {
                            return light * CypressForm::Leaves.Shaded(Lerp(
                                               0.55f, 0.95f, InverseLerp(0.5f, CypressForm::Height, spot.position.y)));
                        }));
}

/// Sprays that stand upright against the core and lean out at their ends. They are densest where the core is wide.
std::vector<Spray> CypressSprays(int count, float size) {
    std::vector<Spray> sprays;
    for (int index = 0; index < count; ++index) {
        const float turn = (static_cast<float>(index) + 0.5f) / static_cast<float>(count);
        // The sine makes the steps in height smallest halfway up, about 0.43 of the mean, and
        // about 1.57 of it at the ends. So the sprays crowd around 5.85 m, where the crown is
        // wide.
        const float share = turn + 0.09f * std::sin(2 * Pi * turn);
        const float height = Lerp(0.9f, CypressForm::Height - 0.4f, share);
        const Vec3 outward = Euler(0, GoldenAngle * static_cast<float>(index), 0) * Axis::Forward;
        const Vec3 aside = glm::cross(Axis::Up, outward);
        const float length = size * Vary(index, 0, 0.75f, 1.2f) * Lerp(1, 0.5f, share);
        // The change of radius over 1 m tilts a spray along the outline. At 7.2 m it is 0.60 -
        // 0.72 = -0.12, which draws the tip inward by about 0.1 before the varied outward lean is
        // added.
        const float slope = CypressForm::RadiusAt(height + 0.5f) - CypressForm::RadiusAt(height - 0.5f);
        const Vec3 tip = Normalized(Axis::Up + outward * (0.8f * slope + Vary(index, 1, 0.02f, 0.16f)) +
                                    aside * Vary(index, 2, -0.16f, 0.16f));
        const Vec3 facing = outward + aside * Vary(index, 3, -0.9f, 0.9f);
        const float lit = Vary(index, 4, 0.9f, 1.2f) * Lerp(0.85f, 1.15f, share);
        const Color color = CypressForm::Leaves.Shaded(lit);
        // Removing the part of `facing` that lies along `tip` makes the two perpendicular. The
        // centres lie at 0.85 to 1.05 of the radius, close to the near core's surface at 0.92.
        sprays.push_back({.center = CypressForm::MiddleAt(height) +
                                    outward * (CypressForm::RadiusAt(height) * Vary(index, 5, 0.85f, 1.05f)),
                          .facing = Normalized(facing - tip * glm::dot(facing, tip)),
                          .tip = tip,
                          .light = Normalized(outward + Axis::Up * 0.5f),
                          .size = length,
                          .root = color.Shaded(0.65f),
                          .end = color.Shaded(1.25f),
                          .breadth = 0.6f});
    }
    return sprays;
}

MeshRef CypressShade() {
    constexpr int Masses = 4;
    std::vector<Shade> masses;
    for (int mass = 0; mass < Masses; ++mass) {
        // The centres are 2.1 m apart, from 2.8 m to 9.1 m. With a vertical radius of 1.5 m the
        // masses overlap, so no light falls between them.
        const float height = 2.8f + 2.1f * static_cast<float>(mass);
        const float radius = 1.15f * CypressForm::RadiusAt(height);
        masses.push_back({CypressForm::MiddleAt(height), {radius, 1.5f, radius}});
    }
    return ShadeMesh(Lathe({{0.25f, -0.6f}, {0, CypressForm::Height}}, 3).RemoveFaces(IsLid), masses);
}

}  // namespace

const Species& Poplar() {
    static const Species species = [] {
        const MeshRef shade = CypressShade();
        // `Add` changes the shape it is called on, so the stem is copied first.
        const auto form = [](const Shape& stem, int sides, const std::vector<float>& heights, int sprays, float size) {
            return WithSprays(Shape(stem).Add(InLeafMaterial(CypressCore(sides, heights))), CypressSprays(sprays, size),
                              Leaf::Needle);
        };
        const auto farForm = [](const Shape& core, int sprays, float size) {
            return std::make_shared<const MeshData>(
                AllInLeafMaterial(*WithSprays(core, CypressSprays(sprays, size), Leaf::Needle), Leaf::Needle));
        };
        const Trunk trunk{0.2f, 1.5f};
        const Shape stem =
            InBark(Lathe({{0.3f, -0.6f}, {0.17f, 1.5f}}, 4).RemoveFaces(IsLid).PaintCorners(CypressForm::BarkAt));
        return Species{
            .name = "Poplars",
            .mesh = form(InBark(trunk.Build().RemoveFaces(IsLid).PaintCorners(CypressForm::BarkAt)), 6,
                         {1, 1.9f, 3.2f, 5.2f, 7.6f, 9.6f}, 250, 1.25f),
            .distantMeshes = {{form(stem, 5, {1, 2.6f, 5, 8, 9.8f}, 96, 1.8f), 26},
                              {farForm(CypressCore(4, {-0.5f, 3.5f, 7.5f}, 1, Colors::White.Shaded(1.35f)), 33, 2.2f),
                               70},
                              {farForm(CypressCore(3, {-0.5f, 3.8f, 7.5f}, 1.05f, AgainstHaze.Shaded(1.4f)), 10, 4),
                               190},
                              {farForm(CypressCore(3, {-0.5f, 5}, 1.2f, AgainstHaze.Shaded(1.45f)), 6, 5), 300}},
            .solids = {SolidTrunk(0.2f)},
            .shade = 0.32f,
            .shadeRadius = 0.75f,
            .casters = {shade}};
    }();
    return species;
}

}  // namespace Content::Maps
