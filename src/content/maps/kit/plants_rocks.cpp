#include "content/maps/kit/crowns.h"
#include "content/maps/kit/plants.h"
#include "content/maps/kit/stone.h"
#include "engine/mesh/primitives.h"

namespace Content::Maps {
namespace {

constexpr Color RockGrey = Color::Hex(0xB4B0A8);

/// A rock that widens toward the ground. `root` makes it reach deeper (m), and `flare` makes its foot wider.
Shape Rock(Vec3 radii, int detail, int seed, float root = 0, float flare = 0) {
    Shape rock = FacetedBall(radii, detail).Roughen(radii.x * 0.24f, radii.x * 0.9f, seed);
    rock.Deform([&](Vec3 point) {
        const float sunk = std::max(-point.y / radii.y, 0.0f);
        const float spread = 1 + ((detail == 0 ? 0.9f : 0.3f) + flare) * sunk;
        const float top = radii.y * 0.78f + point.x * 0.15f;
        return Vec3(point.x * spread, std::min(point.y, top) - root * sunk, point.z * spread);
    });
    return rock.Move({0, radii.y * 0.35f, 0})
        .PaintCorners([&](const Shape::Spot& spot) {
            return RockGrey.Shaded(Lerp(0.6f, 1, InverseLerp(-0.1f, 0.85f, spot.position.y / radii.y)));
        })
        .Speckle(0.05f);
}

/// For StoneMaterial.
Shape InStone(Shape rock) {
    return rock.PaintCorners([](const Shape::Spot& spot) { return spot.color.Shaded(1 / StoneBrightness); })
        .ProjectUv(StoneLength);
}

Species Rocks(std::string name, Vec3 radii, float drawDistance) {
    // Far ground may be drawn steeper than it is. A deeper root keeps the rock from hanging above such a slope.
    const float root = radii.y;
    const Shape beside = Rock(radii * 0.45f, 0, 5).Move({radii.x * 0.8f, -0.12f * radii.y, radii.z * 0.4f});
    // Softened faces share their vertices, and with them the UVs. So one projection must serve all faces.
    const Shape distant = Softened(InStone(Rock(radii, 0, 3, 2 * root, 1.4f))).MapUv([](Vec3 point) {
        return Vec2(point.x + point.z, point.y) / StoneLength;
    });
    return {.name = std::move(name),
            .mesh = InStone(Rock(radii, 1, 3).Add(beside)).ToSharedMesh(),
            // Partly lit from above, because a rock's shaded side would look like a dark patch from afar.
            .distantMeshes = {{LitFromAbove(InStone(Rock(radii, 0, 3, root)).ToMesh(), 0.45f), 32 * radii.x},
                              {LitFromAbove(distant.ToMesh(), 0.55f), 80 * radii.x}},
            .drawDistance = drawDistance,
            .isRock = true,
            .solids = Prop().Collide(Rock(radii, 1, 3), Surface::Concrete).Collide(beside, Surface::Concrete).solids,
            .shade = 0.3f,
            .shadeRadius = radii.x};
}

}  // namespace

const Species& Stones() {
    static const Species species{.name = "Stones",
                                 // Partly lit from above, because a low sun would leave the shaded sides black.
                                 .mesh = LitFromAbove(Rock({0.32f, 0.2f, 0.25f}, 0, 1)
                                                          .Add(Rock({0.16f, 0.11f, 0.14f}, 0, 2).Move({0.6f, 0, 0.35f}))
                                                          .Roughen(0.09f, 0.2f)
                                                          .Move({0, -0.03f, 0})
                                                          .PaintCorners([](const Shape::Spot& spot) {
                                                              return spot.color.Shaded(Lerp(
                                                                  0.55f, 1.1f, InverseLerp(0, 0.16f, spot.position.y)));
                                                          })
                                                          .ToMesh(),
                                                      0.55f),
                                 .drawDistance = 34,
                                 .shadows = Shadows::Off,
                                 .isRock = true};
    return species;
}

const Species& Grit() {
    static const Species species = [] {
        Shape grit;
        for (int index = 0; index < 4; ++index) {
            const float size = index == 0 ? 0.09f : Vary(index, 0, 0.03f, 0.06f);
            const Color color = RockGrey.Shaded(Vary(index, 1, 0.85f, 1.05f));
            // The foot is dark, so that grit does not look like scraps of paper on the ground.
            grit.Add(Lathe({{size, -0.01f}, {size * 0.55f, size * 0.75f}}, 4)
                         .Flat()
                         .RemoveFaces([](const Shape::Spot& spot) { return spot.normal.y < 0; })
                         .Scale({1.3f, 1, 0.9f})
                         .Roughen(size * 0.3f, size, index)
                         .PaintCorners([&](const Shape::Spot& spot) {
                             return color.Shaded(Lerp(0.5f, 1, InverseLerp(0, 0.6f * size, spot.position.y)));
                         })
                         .Move({0.18f * static_cast<float>(index), 0, 0})
                         .Rotate({0, 137.0f * static_cast<float>(index), 0}));
        }
        return Species{.name = "Grit",
                       .mesh = LitFromAbove(grit.ToMesh(), 0.6f),
                       .drawDistance = 12,
                       .shadows = Shadows::Off,
                       .isRock = true};
    }();
    return species;
}

const Species& Boulder() {
    static const Species species = Rocks("Boulders", {1.5f, 1.25f, 1.15f}, 300);
    return species;
}

const Species& Crag() {
    static const Species species = Rocks("Crags", {5, 5, 3.8f}, 420);
    return species;
}

}  // namespace Content::Maps
