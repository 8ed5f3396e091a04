#include "content/maps/kit/crowns.h"
#include "content/maps/kit/plants.h"
#include "engine/mesh/primitives.h"

namespace Content::Maps {
namespace {

/// The body of a shrub: a single irregular mass on the ground, about as large as all clumps together. `profile` is the
/// upper part of the outline of a ball with a radius of 1.
Shape Mound(const TreeForm& form, const std::vector<Vec2>& profile, int sides, float size) {
    constexpr float InGround = 0.12f;  // m
    const Bounds bounds = form.CrownBounds();
    return Lathe(profile, sides)
        .RemoveFaces([](const Shape::Spot& spot) { return spot.normal.y < -0.97f; })
        .Deform([&](Vec3 point) {
            const bool isFoot = point.y < profile.front().y + 0.01f;
            const Vec3 turned = Euler(0, 180 / static_cast<float>(sides) * point.y, 0) * point;
            const Vec3 place = Lerp(bounds.Center(), form.SurfaceAt(Normalized(turned * bounds.Size())), size);
            return isFoot ? Vec3(place.x, -InGround, place.z) : place;
        });
}

/// A shrub from afar: one mass, whose outline a few sprays make uneven.
MeshRef FarShrub(const TreeForm& form, const Shape& mass, const std::vector<Spray>& sprays) {
    const Shape solid =
        InLeafMaterial(Softened(Foliage(mass, form.leaves).Speckle(0.12f))).PaintCorners([](const Shape::Spot& spot) {
            return spot.color.Shaded(1.1f);
        });
    return std::make_shared<const MeshData>(AllInLeafMaterial(*WithSprays(solid, sprays, form.leaf), form.leaf));
}

Species Shrub(std::string name, const TreeForm& form, float drawDistance) {
    constexpr float FromMiddle = 20;  // m
    constexpr float FromFar = 60;     // m
    const std::vector<Vec2> profile{{0.95f, -0.3f}, {0.85f, 0.5f}, {0, 1}};
    constexpr float InGrass = 0.05f;  // height above the ground up to which grass hides the core (m)
    const Shape core = Core(form, 0.8f).RemoveFaces([](const Shape::Spot& spot) { return spot.position.y < InGrass; });
    const Shape farMound = Mound(form, {{0.95f, -0.3f}, {0, 1}}, 4, 0.85f);
    const Shape farOutline = Mound(form, profile, 6, 0.8f);
    // From afar a shrub is duller, because a few bright green pixels would stand out on a dry slope.
    TreeForm dry = form;
    dry.leaves = Lerp(form.leaves, Color::Hex(0x7C7450), 0.45f).Shaded(0.95f);
    const auto solid = [&](int sides, float size) {
        return Softened(Foliage(Mound(form, profile, sides, size), form.leaves.Shaded(0.85f)));
    };
    return {.name = std::move(name),
            .mesh = LitFromAbove(*WithSprays(core, SpraysOn(form, form.sprays, form.spraySize), form.leaf), 0.35f),
            .distantMeshes = {{LitFromAbove(*WithSprays(InLeafMaterial(solid(6, 0.85f)),
                                                        LaidOn(Mound(form, profile, 6, 0.92f),
                                                               SpraysOn(form, form.sprays / 6, form.spraySize * 1.6f)),
                                                        form.leaf),
                                            0.2f),
                               FromMiddle},
                              {LitFromAbove(*FarShrub(dry, farMound, SpraysAround(dry, farOutline, 8, 2.8f)), 0.4f),
                               FromFar}},
            .drawDistance = drawDistance,
            // The shadow casters lie within the core, so that they do not shade it.
            .casters = {solid(6, 0.82f).ToSharedMesh(), {{solid(5, 0.82f).ToSharedMesh(), FromMiddle}}}};
}

/// Thin upright leaves. Each has a flower head, unless `head` is transparent.
Shape Blades(int count, float spread, float height, float width, Color color, Color head) {
    Shape blades;
    for (int index = 0; index < count; ++index) {
        const Vec3 root(Vary(index, 1, -spread, spread), -0.1f, Vary(index, 2, -spread, spread));
        const Vec3 tip = root + Normalized(Flat(root)) * (height * Vary(index, 6, 0.1f, 0.45f)) +
                         Vec3(0, height * Vary(index, 3, 0.65f, 1.1f), 0);
        const Vec3 side = Euler(0, Vary(index, 4, 0, 180), 0) * Vec3(width, 0, 0);
        blades.Add(Polygon({root - side, root + side, tip}).Paint(color.Shaded(Vary(index, 5, 0.85f, 1.2f))));
        if (head.a > 0) {
            const Vec3 across = glm::cross(side, Axis::Up) + Axis::Up * width;
            blades.Add(Polygon({tip - side * 2.0f, tip + across * 1.5f, tip + side * 2.0f, tip - across * 1.5f})
                           .Paint(index % 3 == 0 ? Paints::Chalk : head));
        }
    }
    return blades.TwoSided();
}

/// Sprays of upright blades that face outward in all directions, so that even a few look dense from any side.
std::vector<Spray> ReedSprays(int count, float size, Color color) {
    std::vector<Spray> sprays;
    for (int index = 0; index < count; ++index) {
        const float turn = (static_cast<float>(index) + Vary(index, 1, -0.2f, 0.2f)) / static_cast<float>(count);
        const Vec3 facing = Euler(0, 360 * turn, 0) * Axis::Forward;
        sprays.push_back({.center = facing * Vary(index, 3, 0.05f, 0.6f) + Axis::Up * (0.32f * size),
                          .facing = facing,
                          .tip = Axis::Up,
                          .light = Axis::Up,
                          .size = size * Vary(index, 2, 0.85f, 1.1f),
                          .root = color.Shaded(0.8f),
                          .end = color.Shaded(1.4f)});
    }
    return sprays;
}

Species Tuft(std::string name, Color color) {
    return {.name = std::move(name),
            .mesh = LitFromAbove(Blades(9, 0.16f, 0.5f, 0.021f, color, Colors::Clear).ToMesh(), 1),
            .drawDistance = 24,
            .shadows = Shadows::Off};
}

}  // namespace

const Species& Bush() {
    static const Species species =
        Shrub("Bushes",
              {.leaves = Color::Hex(0x587340),
               .rise = 1.3f,
               .ruffle = 0.4f,
               .sprays = 125,
               .spraySize = 0.6f,
               .clumps = {{0, 0.7f, 0, 1.1f}, {1, 0.45f, 0.3f, 0.8f}, {-0.8f, 0.4f, -0.4f, 0.8f}}},
              210);
    return species;
}

const Species& Thornbush() {
    static const Species species =
        Shrub("Thornbushes",
              {.leaves = Color::Hex(0x707E4E),
               .stretch = 0.95f,
               .leaf = Leaf::Slender,
               .rise = 1.1f,
               .ruffle = 0.4f,
               .sprays = 102,
               .spraySize = 0.3f,
               .clumps = {{0, 0.32f, 0, 0.52f}, {0.48f, 0.14f, 0.2f, 0.38f}, {-0.38f, 0.1f, -0.35f, 0.36f}}},
              190);
    return species;
}

const Species& Reeds() {
    constexpr Color Green = Color::Hex(0x708C50);
    // From near by, single blades stand out of a thicket. From afar only the thicket shows.
    static const Species species{
        .name = "Reeds",
        .mesh = LitFromAbove(AllInLeafMaterial(*WithSprays(Blades(13, 0.75f, 1.5f, 0.028f, Green, Colors::Clear),
                                                           ReedSprays(6, 1.7f, Green), Leaf::Reed),
                                               Leaf::Reed),
                             1),
        .distantMeshes = {{WithSprays({}, ReedSprays(5, 2.4f, Green), Leaf::Reed), 32}},
        .drawDistance = 120,
        .shadows = Shadows::Off,
        .shade = 0.2f};
    return species;
}

const Species& Flowers() {
    static const Species species{
        .name = "Flowers",
        .mesh = LitFromAbove(Blades(9, 0.7f, 0.55f, 0.018f, Color::Hex(0x6F8844), Paints::Yellow).ToMesh(), 1),
        .drawDistance = 24,
        .shadows = Shadows::Off};
    return species;
}

const Species& Weeds() {
    static const Species species = Tuft("Weeds", Color::Hex(0x62773F));
    return species;
}

const Species& DryWeeds() {
    static const Species species = Tuft("Dry weeds", Color::Hex(0x857A50));
    return species;
}

}  // namespace Content::Maps
