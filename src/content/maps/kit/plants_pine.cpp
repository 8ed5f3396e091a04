#include "content/maps/kit/bark.h"
#include "content/maps/kit/crowns.h"
#include "content/maps/kit/plants.h"
#include "engine/mesh/primitives.h"

namespace Content::Maps {
namespace {

/// A pine: skirts of drooping boughs around a dark core.
struct PineForm {
    static constexpr float Height = 12;  ///< m
    static constexpr float Base = 2;     ///< height above the ground where the lowest skirt ends (m)
    static constexpr Color Leaves = Color::Hex(0x4C6B48);

    static float RadiusAt(float height) { return Lerp(2.8f, 0.2f, InverseLerp(Base, Height, height)); }
};

Shape PineCore(int sides) {
    const float radius = PineForm::RadiusAt(PineForm::Base) * 0.48f;
    constexpr float Top = PineForm::Height - 0.1f;
    return Foliage(Lathe({{0, PineForm::Base + 0.6f}, {radius, PineForm::Base + 2}, {0, Top}}, sides).Flat(),
                   PineForm::Leaves.Shaded(0.62f))
        .PaintCorners([](const Shape::Spot& spot) {
            // The core is lighter toward its tip. No bough covers the tip, and a dark one would be a black spike.
            return spot.color.Shaded(Lerp(1, 1.9f, InverseLerp(PineForm::Base + 2, Top, spot.position.y)));
        });
}

/// Tiers of overlapping boughs, which are `size` m long at the foot of the tree.
std::vector<Spray> PineSprays(int tiers, float size) {
    constexpr float Overlap = 0.5f;  // share of a bough's width that the next bough leaves uncovered
    std::vector<Spray> sprays;
    int seed = 0;
    for (int tier = 0; tier < tiers; ++tier) {
        const float share = static_cast<float>(tier) / static_cast<float>(tiers);
        const float height = Lerp(PineForm::Base, PineForm::Height - 0.8f, std::pow(share, 0.9f));
        const float radius = PineForm::RadiusAt(height);
        const float length = size * Lerp(1, 0.6f, share);
        const float count = std::max(4.0f, std::round(2 * Pi * radius / (1.1f * Overlap * length)));
        for (float turn = 0; turn < count; ++turn, ++seed) {
            const float yaw = 360 * (turn + Vary(seed, 0, -0.25f, 0.25f)) / count + 31 * static_cast<float>(tier);
            const Vec3 outward = Euler(0, yaw, 0) * Axis::Forward;
            const Vec3 aside = glm::cross(Axis::Up, outward);
            // Boughs hang steeply, so that they show from the ground.
            const Vec3 tip =
                Normalized(outward * Vary(seed, 1, 0.45f, 0.75f) - Axis::Up + aside * Vary(seed, 2, -0.2f, 0.2f));
            const Vec3 facing = Normalized(outward + aside * Vary(seed, 4, -0.4f, 0.4f));
            const Color color = LeafColor(PineForm::Leaves, 0.2f + 0.7f * share).Shaded(Vary(seed, 5, 1.15f, 1.45f));
            const Vec3 end =
                outward * (radius * Vary(seed, 6, 0.85f, 1.08f)) + Axis::Up * (height + Vary(seed, 7, -0.15f, 0.2f));
            sprays.push_back({.center = end - tip * (0.64f * length),
                              .facing = Normalized(facing - tip * glm::dot(facing, tip)),
                              .tip = tip,
                              .light = Normalized(outward + Axis::Up * 0.7f),
                              .size = length * Vary(seed, 3, 0.9f, 1.15f),
                              .root = color.Shaded(0.5f),
                              .end = color.Shaded(1.15f)});
        }
    }
    return sprays;
}

/// A pine from afar: one skirt of ragged sides that overlap, so that no sky shows between them.
Shape PineSides() {
    constexpr int Sides = 5;
    constexpr float Foot = 0.4f;       // m up
    constexpr float Radius = 1.9f;     // m
    constexpr float HalfWidth = 2.1f;  // m
    Shape sides;
    for (int side = 0; side < Sides; ++side) {
        const Quat turn = Euler(0, 360.0f * static_cast<float>(side) / Sides, 0);
        const float foot = Foot + Vary(side, 1, 0, 0.7f);
        // Two sides end lower than the others, so that the tree narrows in steps.
        const float top = PineForm::Height - (side % 2 == 1 ? 2.0f + static_cast<float>(side) / 2 : 0.3f);
        sides.Add(Panel({turn * Vec3(0, top, 0.17f * (PineForm::Height - top) - 0.1f),
                         turn * Vec3(HalfWidth, foot, Radius), turn * Vec3(-HalfWidth, foot, Radius)},
                        turn * Axis::Forward, PineForm::Leaves.Shaded(Vary(side, 3, 1, 1.25f))));
    }
    return sides.PaintCorners([](const Shape::Spot& spot) {
        return spot.color.Shaded(Lerp(0.8f, 1.15f, InverseLerp(0, PineForm::Height, spot.position.y)));
    });
}

/// Makes the mesh that casts a pine's shadow: five masses of leaves in place of single boughs.
MeshRef PineShade() {
    constexpr int Tiers = 5;
    std::vector<Shade> tiers;
    for (int tier = 0; tier < Tiers; ++tier) {
        const float height = PineForm::Base + 1 + 2.05f * static_cast<float>(tier);
        const float radius = PineForm::RadiusAt(height);
        tiers.push_back({Axis::Up * height, {radius, 1.5f, radius}});
    }
    return ShadeMesh(Lathe({{0.3f, -0.6f}, {0, PineForm::Height}}, 3), tiers);
}

}  // namespace

const Species& Pine() {
    static const Species species = [] {
        const Shape trunk = Lathe({{0.5f, -0.6f}, {0.28f, 0.4f}, {0.2f, 3}}, 6).RemoveFaces(IsLid);
        const MeshRef shade = PineShade();
        const Shape stem = InBark(Lathe({{0.4f, -0.6f}, {0, 7}}, 3).Paint(PlainBark));
        return Species{
            .name = "Pines",
            .mesh = WithSprays(InBark(Shape(trunk).Paint(PlainBark)).Add(InLeafMaterial(PineCore(7))),
                               PineSprays(11, 1.8f), Leaf::Needle),
            .distantMeshes = {{WithSprays(Shape(stem).Add(PineCore(5)), PineSprays(7, 2.3f), Leaf::Needle), 22},
                              {WithSprays(Shape(stem).Add(PineCore(3)), PineSprays(5, 2.9f), Leaf::Needle), 60},
                              {PaintedFirs(PineSides()), 150}},
            .solids = {SolidTrunk(0.26f)},
            .shade = 0.3f,
            .casters = {shade}};
    }();
    return species;
}

}  // namespace Content::Maps
