#include "content/maps/kit/plants.h"

#include "content/maps/kit/scenery.h"
#include "engine/mesh/primitives.h"
#include "engine/render/material.h"
#include "engine/scene/entity.h"

namespace Content::Maps {
namespace {

constexpr Color Bark = Color::Hex(0x5F4E3E);
constexpr Color RockGrey = Color::Hex(0xB4B0A8);

/// One clump of leaves: its centre and its radius.
using Clump = Vec4;

struct TreeForm {
    Color leaves;
    Color bark = Bark;
    float trunkRadius = 0.25f;  ///< m
    float fork = 2.2f;          ///< m up, where the boughs part
    float stretch = 0.8f;       ///< A clump's height over its width.
    float leafSize = 0.42f;     ///< m
    float depth = 1;            ///< The brightness of the clumps between their leaves.
    std::vector<Clump> clumps;
};

/// A thin one does not stop a tank.
Solid Trunk(float radius) {
    constexpr float Height = 5;           // m
    constexpr float ThickRadius = 0.21f;  // m
    return {.placed = {ColliderShape::Capsule(radius, Height + 1, {0, Height / 2 - 0.5f, 0})},
            .surface = Surface::Wood,
            .heaviestStopped = radius < ThickRadius ? HeaviestCarrier : Infinity};
}

/// Sunlit on top and dark beneath.
Shape Foliage(Shape shape, Color color) {
    const Bounds bounds = shape.ComputeBounds();
    return shape
        .PaintCorners([&](const Shape::Spot& spot) {
            const float height = InverseLerp(bounds.min.y, bounds.max.y, spot.position.y);
            return Lerp(color.Shaded(0.72f), color * Color{1.16f, 1.12f, 0.98f}, height);
        })
        .Speckle(0.06f);
}

Shape Ball(const TreeForm& form, int index, bool isDetailed) {
    const Clump clump = form.clumps[index];
    return FacetedBall(Vec3(1, form.stretch, 1) * clump.w, isDetailed ? 1 : 0)
        .Rotate({0, Vary(index, 1, 0, 90), 0})
        .Move(Vec3(clump))
        .Roughen(0.2f * clump.w, 0.6f * clump.w, index);
}

Shape Crown(const TreeForm& form, int detailedClumps) {
    Shape crown;
    for (int index = 0; index < std::ssize(form.clumps); ++index) {
        crown.Add(Ball(form, index, index < detailedClumps));
    }
    return Foliage(crown, form.leaves);
}

/// How far it is from a place within a ball to its surface.
float ReachOf(const Shape& ball, Vec3 center, Vec3 way) {
    const auto cornerOf = [&](const Shape::Face& face, int corner) {
        return ball.points[face.corners[corner % face.cornerCount].point].position;
    };
    float reach = 0;
    for (const Shape::Face& face : ball.faces) {
        const Vec3 normal = ball.Normal(face);
        const float facing = glm::dot(normal, way);
        const float distance = facing > 0 ? glm::dot(normal, cornerOf(face, 0) - center) / facing : 0;
        bool isWithin = distance > reach;
        for (int corner = 0; isWithin && corner < face.cornerCount; ++corner) {
            const Vec3 from = cornerOf(face, corner);
            isWithin =
                glm::dot(glm::cross(cornerOf(face, corner + 1) - from, center + way * distance - from), normal) >= 0;
        }
        reach = isWithin ? distance : reach;
    }
    return reach;
}

/// It lies on its clump like a scale, and lifts its tip.
Shape Leaf(const TreeForm& form, Vec3 root, Vec3 outward, int seed) {
    const float upward = outward.y > -0.15f ? 1 : -1;
    const Vec3 astray(Vary(seed, 0, -0.8f, 0.8f), upward, Vary(seed, 1, -0.8f, 0.8f));
    const Vec3 aside = Normalized(glm::cross(outward, astray));
    const Vec3 along = Normalized(glm::cross(aside, outward) + outward * Vary(seed, 2, 0.12f, 0.45f));
    const float size = form.leafSize * Vary(seed, 3, 0.75f, 1.2f);
    return Panel({root - aside * (0.48f * size), root + aside * (0.48f * size), root + along * size}, outward,
                 form.leaves.Shaded(Vary(seed, 4, 0.9f, 1.22f)));
}

/// Leaves grow out of the clumps all over, and break their outline from near by.
Shape Leaves(const TreeForm& form, int detailedClumps, int onFirstClump) {
    constexpr float GoldenAngle = 137.5f;  // degrees
    const auto isWithin = [&](Vec3 place, const Clump& clump) {
        return glm::length((place - Vec3(clump)) / Vec3(1, form.stretch, 1)) < 0.75f * clump.w;
    };
    Shape leaves;
    int seed = 0;
    for (int index = 0; index < std::ssize(form.clumps); ++index) {
        const Clump clump = form.clumps[index];
        const Shape ball = Ball(form, index, index < detailedClumps);
        const float share = clump.w / form.clumps.front().w;
        const float count = std::round(static_cast<float>(onFirstClump) * share * share);
        for (float leaf = 0; leaf < count; ++leaf, ++seed) {
            const float rise = Degrees(std::asin(Lerp(-0.6f, 0.98f, leaf / count)));
            const Vec3 outward = Euler(-rise, GoldenAngle * static_cast<float>(seed), 0) * Axis::Forward;
            const Vec3 root = Vec3(clump) + outward * (ReachOf(ball, Vec3(clump), outward) - 0.03f);
            const bool isHidden =
                root.y < 0.05f ||
                std::ranges::any_of(
                    form.clumps, [&](const Clump& other) { return other != clump && isWithin(root, other); });
            if (!isHidden) {
                leaves.Add(Leaf(form, root, outward, seed));
            }
        }
    }
    const Bounds bounds = leaves.ComputeBounds();
    return leaves.PaintCorners([&](const Shape::Spot& spot) {
        return spot.color.Shaded(Lerp(0.86f, 1.06f, InverseLerp(bounds.min.y, bounds.max.y, spot.position.y)));
    });
}

/// A tree or a bush as it is seen from near by.
MeshRef InLeaf(Shape wood, const TreeForm& form, int detailedClumps, int leavesOnFirst) {
    const Shape crown = Crown(form, detailedClumps).PaintCorners([&](const Shape::Spot& spot) {
        return spot.color.Shaded(form.depth);
    });
    const std::size_t woodVertices = wood.ToMesh().vertices.size();
    const std::size_t solidVertices = wood.Add(crown).ToMesh().vertices.size();
    MeshData mesh = wood.Add(Leaves(form, detailedClumps, leavesOnFirst)).ToMesh();
    // Leaves are lit as part of their clump, or those that look away from the sun would be black shards.
    for (std::size_t index = woodVertices; index < mesh.vertices.size(); ++index) {
        Vertex& vertex = mesh.vertices[index];
        const Clump clump = std::ranges::min(
            form.clumps, {}, [&](const Clump& other) { return glm::distance(Vec3(other), vertex.position) / other.w; });
        const Vec3 outward = Normalized(vertex.position - Vec3(clump)) + Axis::Up * 0.45f;
        vertex.normal = Normalized(outward + Vec3(vertex.normal) * (index < solidVertices ? 0.8f : 0.25f));
    }
    return std::make_shared<const MeshData>(std::move(mesh));
}

/// One lump in place of all the clumps.
Shape Lump(const TreeForm& form, int sides, bool hasShoulders) {
    const Bounds bounds = Crown(form, 0).ComputeBounds();
    const float radius = (bounds.Size().x + bounds.Size().z) / 4;
    const auto level = [&](float share) { return Lerp(bounds.min.y, bounds.max.y, share); };
    std::vector<Vec2> profile{{0, level(0)}, {radius, level(hasShoulders ? 0.25f : 0.45f)}, {0, level(1)}};
    if (hasShoulders) {
        profile.insert(profile.end() - 1, {radius * 0.72f, level(0.78f)});
    }
    return Foliage(Lathe(profile, sides).Flat().Roughen(0.15f * radius, radius), form.leaves);
}

/// Without facets, which nobody sees from far away. Neighbouring faces then share their vertices.
Shape Softened(Shape shape) {
    std::vector<std::optional<Color>> colors(shape.points.size());
    for (Shape::Face& face : shape.faces) {
        for (Shape::Corner& corner : face.Corners()) {
            std::optional<Color>& color = colors[corner.point];
            color = corner.color = color.value_or(corner.color);
        }
    }
    return shape.Smooth(180);
}

Shape Stem(const TreeForm& form, int sides, float height) {
    return Lathe({{form.trunkRadius * 1.3f, -0.6f}, {0, height * 1.6f}}, sides).Paint(form.bark);
}

Species Broadleaf(std::string name, const TreeForm& form) {
    const Vec3 fork(0.1f, form.fork, 0);
    Shape near =
        Lathe({{form.trunkRadius * 1.7f, -0.5f}, {form.trunkRadius, 0.5f}, {form.trunkRadius * 0.75f, fork.y}}, 6);
    // The first bough carries on the trunk, as thick as that ends.
    for (const Clump& clump : form.clumps) {
        const bool isTrunk = clump == form.clumps.front();
        near.Add(Cone(fork - Vec3(0.1f, isTrunk ? 0.02f : 0.3f, 0), Vec3(clump),
                      form.trunkRadius * (isTrunk ? 0.75f : 0.5f), 0, isTrunk ? 6 : 4));
    }
    near.Paint(form.bark);
    constexpr int DetailedClumps = 1;
    const float top = form.clumps.front().y * 0.6f;
    return {.name = std::move(name),
            .mesh = InLeaf(near, form, DetailedClumps, 92),
            .distantMeshes = {{Crown(form, 0).Add(Stem(form, 4, top)).ToSharedMesh(), 26},
                              {Lump(form, 6, true).Add(Stem(form, 3, top)).ToSharedMesh(), 70},
                              {Softened(Lump(form, 4, true)).ToSharedMesh(), 260}},
            .solids = {Trunk(form.trunkRadius)},
            .shade = 0.22f,
            .caster = near.Add(Crown(form, DetailedClumps)).ToSharedMesh()};
}

Species Shrub(std::string name, const TreeForm& form, float drawDistance) {
    TreeForm distant = form;
    distant.clumps.resize(2);
    return {.name = std::move(name),
            .mesh = InLeaf({}, form, 0, 96),
            .distantMeshes = {{Crown(distant, 0).ToSharedMesh(), 20},
                              {Softened(Lump(form, 4, false)).Scale(0.8f).ToSharedMesh(), 70}},
            .drawDistance = drawDistance};
}

MeshRef PineMesh(int tiers, int sides) {
    constexpr float Height = 12;  // m
    Shape pine;
    if (tiers > 1) {
        pine = Lathe({{0.3f, -0.6f}, {0, 7}}, sides - 3).Paint(Bark);
    }
    for (int tier = 0; tier < tiers; ++tier) {
        const float share = static_cast<float>(tier) / static_cast<float>(tiers);
        const float base = (tiers > 1 ? 2.1f : 0.6f) + 8.6f * share;
        const float top = std::min(base + 2 + 10.0f / static_cast<float>(tiers), Height);
        Shape skirt = Lathe({{2.7f - 2.2f * share, base}, {0, top}}, sides).Flat();
        if (tier > 0 || tiers == 1) {
            skirt.RemoveFaces([&](const Shape::Spot& spot) { return tiers < 4 && spot.normal.y < -0.9f; });
        }
        skirt.Roughen(0.35f, 0.8f, tier).Rotate({0, 250 * share, 0}).PaintCorners([&](const Shape::Spot& spot) {
            return Lerp(Color::Hex(0x4A6843), Color::Hex(0x2E4833), InverseLerp(base, top, spot.position.y) - share);
        });
        pine.Add(skirt.Speckle(0.06f));
    }
    return pine.ToSharedMesh();
}

/// Lit by `share` like the ground that it lies on or grows from, so that nothing small turns black.
MeshRef LitFromAbove(const Shape& shape, float share) {
    MeshData mesh = shape.ToMesh();
    for (Vertex& vertex : mesh.vertices) {
        vertex.normal = Normalized(Lerp(vertex.normal, Axis::Up, share));
    }
    return std::make_shared<const MeshData>(std::move(mesh));
}

/// Thin upright leaves, each with a head if `head` is not clear.
MeshRef Blades(int count, float spread, float height, float width, Color color, Color head) {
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
    return LitFromAbove(blades.TwoSided(), 1);
}

Species Tuft(std::string name, Color color) {
    return {.name = std::move(name),
            .mesh = Blades(9, 0.14f, 0.52f, 0.045f, color, Colors::Clear),
            .drawDistance = 24,
            .shadows = Shadows::Off};
}

Shape Rock(Vec3 radii, int detail, int seed) {
    Shape rock = FacetedBall(radii, detail).Roughen(radii.x * 0.24f, radii.x * 0.9f, seed);
    rock.Deform(
        [&](Vec3 point) { return Vec3(point.x, std::min(point.y, radii.y * 0.78f + point.x * 0.15f), point.z); });
    return rock.Move({0, radii.y * 0.35f, 0})
        .PaintCorners(
            [&](const Shape::Spot& spot) { return RockGrey.Shaded(Lerp(0.74f, 1, spot.position.y / radii.y)); })
        .Speckle(0.05f);
}

Species Rocks(std::string name, Vec3 radii, float drawDistance) {
    const Shape beside = Rock(radii * 0.45f, 0, 5).Move({radii.x * 0.8f, 0, radii.z * 0.4f});
    return {.name = std::move(name),
            .mesh = Rock(radii, 1, 3).Add(beside).ToSharedMesh(),
            .distantMeshes = {{Rock(radii, 0, 3).ToSharedMesh(), 32 * radii.x},
                              {Softened(Rock(radii, 0, 3)).ToSharedMesh(), 80 * radii.x}},
            .drawDistance = drawDistance,
            .isRock = true,
            .solids = Prop().Collide(Rock(radii, 1, 3), Surface::Concrete).Collide(beside, Surface::Concrete).solids,
            .shade = 0.08f};
}

}  // namespace

const Species& Pine() {
    static const Species species{.name = "Pines",
                                 .mesh = PineMesh(6, 8),
                                 .distantMeshes = {{PineMesh(3, 6), 50}, {PineMesh(1, 5), 150}},
                                 .solids = {Trunk(0.26f)},
                                 .shade = 0.3f};
    return species;
}

const Species& Oak() {
    static const Species species = Broadleaf("Oaks", {.leaves = Color::Hex(0x5E7B3E),
                                                      .trunkRadius = 0.36f,
                                                      .fork = 2.7f,
                                                      .clumps = {{0, 7, 0, 2.7f},
                                                                 {2.4f, 5.2f, 0.6f, 2.1f},
                                                                 {-2.2f, 5.2f, 1.3f, 2},
                                                                 {-0.4f, 5, -2.3f, 2.1f},
                                                                 {0.6f, 4.6f, 2.6f, 1.5f}}});
    return species;
}

const Species& Birch() {
    static const Species species = Broadleaf("Birches", {.leaves = Color::Hex(0x86994A),
                                                         .bark = Color::Hex(0xCFCBBE),
                                                         .trunkRadius = 0.16f,
                                                         .fork = 3.6f,
                                                         .stretch = 1.3f,
                                                         .clumps = {{0, 6.6f, 0, 1.35f},
                                                                    {1.2f, 5.2f, 0.4f, 1.1f},
                                                                    {-1.1f, 5.5f, -0.5f, 1.1f},
                                                                    {0.2f, 8.4f, 0.1f, 0.9f},
                                                                    {-0.2f, 4.6f, 1.1f, 0.8f}}});
    return species;
}

const Species& Poplar() {
    static const Species species = Broadleaf("Poplars", {.leaves = Color::Hex(0x677E4A),
                                                         .bark = Color::Hex(0x9C927E),
                                                         .trunkRadius = 0.2f,
                                                         .stretch = 1.9f,
                                                         .clumps = {{0, 7.2f, 0, 1.3f},
                                                                    {0.55f, 4.5f, 0.3f, 1.15f},
                                                                    {-0.6f, 5, -0.35f, 1.1f},
                                                                    {0.15f, 9.6f, -0.1f, 0.95f},
                                                                    {0, 11.4f, 0.1f, 0.6f}}});
    return species;
}

const Species& Willow() {
    static const Species species = Broadleaf(
        "Willows",
        {.leaves = Color::Hex(0x6C8459),
         .trunkRadius = 0.4f,
         .fork = 1.8f,
         .stretch = 1.05f,
         .clumps = {{0, 5.4f, 0, 2.2f}, {2.3f, 3.9f, 0.5f, 1.7f}, {-1.8f, 3.9f, 1.5f, 1.7f}, {-0.6f, 4, -2.2f, 1.7f}}});
    return species;
}

const Species& FruitTree() {
    static const Species species = Broadleaf(
        "Fruit trees",
        {.leaves = Color::Hex(0x6F8A42),
         .trunkRadius = 0.15f,
         .fork = 1.5f,
         .clumps = {{0, 3.7f, 0, 1.4f}, {1.2f, 2.9f, 0.4f, 1.05f}, {-1, 2.9f, 0.7f, 1}, {-0.1f, 2.9f, -1.1f, 1}}});
    return species;
}

const Species& Juniper() {
    static const Species species = Broadleaf(
        "Junipers", {.leaves = Color::Hex(0x566642),
                     .trunkRadius = 0.19f,
                     .fork = 1.3f,
                     .stretch = 0.7f,
                     .clumps = {{0.3f, 3.6f, 0, 1.5f}, {-1.3f, 2.5f, 0.4f, 1.2f}, {1.4f, 2.4f, -0.7f, 1.1f}}});
    return species;
}

const Species& DeadTree() {
    static const Species species = [] {
        Shape tree = TaperedTube({{0, -0.5f, 0}, {0.15f, 2, 0}, {-0.2f, 3.8f, 0.2f}, {0.2f, 6, 0}}, 0.3f, 0.03f, 5);
        for (int bough = 0; bough < 5; ++bough) {
            const float height = 1.9f + 0.55f * static_cast<float>(bough);
            tree.Add(
                TaperedTube({{0, height, 0}, {1.1f, height + 0.6f, 0}, {1.6f, height + 1.8f, 0.3f}}, 0.1f, 0.015f, 3)
                    .Rotate({0, 137.0f * static_cast<float>(bough), 0}));
        }
        return Species{.name = "Dead trees",
                       .mesh = tree.Paint(Color::Hex(0x7A6F62)).ToSharedMesh(),
                       .drawDistance = 220,
                       .solids = {Trunk(0.22f)}};
    }();
    return species;
}

const Species& Bush() {
    static const Species species =
        Shrub("Bushes",
              {.leaves = Color::Hex(0x587340),
               .leafSize = 0.4f,
               .depth = 0.82f,
               .clumps = {{0, 0.7f, 0, 1.1f}, {1, 0.45f, 0.3f, 0.8f}, {-0.8f, 0.4f, -0.4f, 0.8f}}},
              210);
    return species;
}

const Species& Thornbush() {
    static const Species species =
        Shrub("Thornbushes",
              {.leaves = Color::Hex(0x707E4E),
               .stretch = 0.95f,
               .leafSize = 0.22f,
               .depth = 0.82f,
               .clumps = {{0, 0.4f, 0, 0.48f}, {0.48f, 0.24f, 0.2f, 0.34f}, {-0.35f, 0.2f, -0.35f, 0.32f}}},
              190);
    return species;
}

const Species& Reeds() {
    constexpr Color Green = Color::Hex(0x8F9558);
    static const Species species{.name = "Reeds",
                                 .mesh = Blades(18, 0.8f, 1.9f, 0.045f, Green, Colors::Clear),
                                 .distantMeshes = {{Blades(5, 0.8f, 1.8f, 0.2f, Green, Colors::Clear), 32}},
                                 .drawDistance = 120,
                                 .shadows = Shadows::Off};
    return species;
}

const Species& Flowers() {
    static const Species species{.name = "Flowers",
                                 .mesh = Blades(9, 0.7f, 0.55f, 0.018f, Color::Hex(0x6F8844), Paints::Yellow),
                                 .drawDistance = 24,
                                 .shadows = Shadows::Off};
    return species;
}

const Species& Weeds() {
    static const Species species = Tuft("Weeds", Color::Hex(0x62773F));
    return species;
}

const Species& DryWeeds() {
    static const Species species = Tuft("Dry weeds", Color::Hex(0x9C9558));
    return species;
}

const Species& Stones() {
    static const Species species{.name = "Stones",
                                 .mesh = Rock({0.32f, 0.2f, 0.25f}, 0, 1)
                                             .Add(Rock({0.16f, 0.11f, 0.14f}, 0, 2).Move({0.6f, 0, 0.35f}))
                                             .ToSharedMesh(),
                                 .drawDistance = 34,
                                 .shadows = Shadows::Off,
                                 .isRock = true};
    return species;
}

const Species& Grit() {
    static const Species species = [] {
        Shape grit;
        for (int index = 0; index < 4; ++index) {
            const float size = index == 0 ? 0.11f : Vary(index, 0, 0.04f, 0.075f);
            grit.Add(Lathe({{size, -0.01f}, {size * 0.6f, size * 0.5f}}, 4)
                         .Flat()
                         .RemoveFaces([](const Shape::Spot& spot) { return spot.normal.y < 0; })
                         .Scale({1.3f, 1, 0.9f})
                         .Roughen(size * 0.3f, size, index)
                         .Paint(RockGrey.Shaded(Vary(index, 1, 0.8f, 1)))
                         .Move({0.18f * static_cast<float>(index), 0, 0})
                         .Rotate({0, 137.0f * static_cast<float>(index), 0}));
        }
        return Species{.name = "Grit",
                       .mesh = LitFromAbove(grit, 0.6f),
                       .drawDistance = 12,
                       .shadows = Shadows::Off,
                       .isRock = true};
    }();
    return species;
}

const Species& MarkerPost() {
    static const Species species{.name = "Marker posts",
                                 .mesh = Standing({0.14f, 0.9f, 0.14f}, Paints::Chalk.Shaded(0.88f))
                                             .Add(Standing({0.15f, 0.17f, 0.15f}, Paints::Iron).Move({0, 0.66f, 0}))
                                             .Rotate({4, 0, 0})
                                             .Move({0, -0.05f, 0})
                                             .ToSharedMesh(),
                                 .drawDistance = 80,
                                 .shadows = Shadows::Off};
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

InstancedRenderer& AddSpecies(Entity& parent, const Species& species) {
    static const MaterialRef leaves = Material("Leaves").SetFloat(MaterialProperty::Sway, 0.12f).Share();
    auto& renderer =
        parent.AddChild(species.name).Add<InstancedRenderer>(species.mesh, species.isRock ? SceneryMaterial() : leaves);
    renderer.distantMeshes = species.distantMeshes;
    renderer.drawDistance = species.drawDistance;
    renderer.shadows = species.shadows;
    return renderer;
}

void AddGrowth(Entity& parent, const Species& species, const CopyClusters& copies) {
    InstancedRenderer& seen = AddSpecies(parent, species);
    seen.ShareCopies(copies);
    if (species.caster) {
        seen.shadows = Shadows::Off;
        InstancedRenderer& casting = AddSpecies(parent, species);
        casting.mesh = species.caster;
        casting.shadows = Shadows::Only;
        casting.ShareCopies(copies);
    }
}

}  // namespace Content::Maps
