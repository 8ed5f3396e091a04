#include "content/maps/kit/plants.h"

#include "content/maps/kit/bark.h"
#include "content/maps/kit/foliage.h"
#include "content/maps/kit/scenery.h"
#include "content/maps/kit/stone.h"
#include "engine/mesh/primitives.h"
#include "engine/render/material.h"
#include "engine/scene/entity.h"

namespace Content::Maps {
namespace {

constexpr Color Bark = Color::Hex(0x5F4E3E);
constexpr Color RockGrey = Color::Hex(0xB4B0A8);

/// One mass of leaves: its centre and its radius.
using Clump = Vec4;

struct TreeForm {
    Color leaves;
    Color bark = Bark;
    Grain grain = Grain::Upright;
    float trunkRadius = 0.25f;  ///< m
    float fork = 2.2f;          ///< m up, where the boughs part
    int scars = 0;              ///< on the bark
    float stretch = 0.8f;       ///< A clump's height over its width.
    Leaf leaf = Leaf::Broad;
    float rise = 0.5f;       ///< Leaves reach up, or hang below 0.
    float ruffle = 0.42f;    ///< How far sprays turn away from the surface.
    bool isAiry = false;     ///< Light falls through the crown, and its boughs show.
    int sprays = 325;        ///< near by
    float spraySize = 1.3f;  ///< m, near by
    std::vector<Clump> clumps;

    /// Of a clump, over its size.
    float CoreSize() const { return isAiry ? 0.46f : 0.88f; }
    Vec3 RadiiOf(const Clump& clump) const { return Vec3(1, stretch, 1) * clump.w; }
    /// How far a place is from a clump's centre: 1 on its surface.
    float DepthIn(const Clump& clump, Vec3 place) const { return glm::length((place - Vec3(clump)) / RadiiOf(clump)); }
    Bounds CrownBounds() const {
        Bounds bounds;
        for (const Clump& clump : clumps) {
            bounds.Add(Vec3(clump) - RadiiOf(clump));
            bounds.Add(Vec3(clump) + RadiiOf(clump));
        }
        return bounds;
    }
    /// Where the outermost of the clumps ends, seen from the crown's middle.
    Vec3 SurfaceAt(Vec3 way) const {
        constexpr float Step = 0.05f;  // m
        const Bounds bounds = CrownBounds();
        const Vec3 middle = bounds.Center();
        float reach = glm::length(bounds.Size());
        while (reach > Step && std::ranges::none_of(clumps, [&](const Clump& clump) {
                   return DepthIn(clump, middle + way * reach) < 1;
               })) {
            reach -= Step;
        }
        return middle + way * reach;
    }
};

/// A thin one does not stop a tank.
Solid SolidTrunk(float radius) {
    constexpr float Height = 5;           // m
    constexpr float ThickRadius = 0.21f;  // m
    return {.placed = {ColliderShape::Capsule(radius, Height + 1, {0, Height / 2 - 0.5f, 0})},
            .surface = Surface::Wood,
            .heaviestStopped = radius < ThickRadius ? HeaviestCarrier : Infinity};
}

/// Of a trunk, which is open at both ends.
bool IsLid(const Shape::Spot& spot) {
    return std::abs(spot.normal.y) > 0.97f;
}

/// Warm and light where the sun reaches, cool and dark beneath.
Color LeafColor(Color color, float sunlit) {
    return color * Lerp(Color{0.78f, 0.84f, 0.82f}, Color{1.18f, 1.12f, 0.96f}, sunlit);
}

Shape Foliage(Shape shape, Color color) {
    const Bounds bounds = shape.ComputeBounds();
    return shape
        .PaintCorners([&](const Shape::Spot& spot) {
            return LeafColor(color, InverseLerp(bounds.min.y, bounds.max.y, spot.position.y));
        })
        .Speckle(0.06f);
}

constexpr float UnderLeafTexture = 1.28f;  ///< what makes up for the leaves' texture, which darkens all that it covers

/// Is drawn with the leaves, and fades with them before a camera.
Shape AmongLeaves(Shape solid) {
    return solid.PaintCorners([](const Shape::Spot& spot) { return spot.color.Shaded(UnderLeafTexture); })
        .UseMaterial(1);
}

/// What sprays grow on, `size` times as large as their clumps.
Shape Masses(const TreeForm& form, float size, int sides) {
    const std::vector<Vec2> ball{{0, -1}, {0.92f, -0.45f}, {0.92f, 0.45f}, {0, 1}};
    const std::vector<Vec2> profile = form.isAiry ? std::vector<Vec2>{{0, -0.45f}, {1, 0}, {0, 1}} : ball;
    Shape masses;
    for (int index = 0; index < std::ssize(form.clumps); ++index) {
        const Clump clump = form.clumps[index];
        masses.Add(Lathe(profile, sides)
                       .Rotate({0, Vary(index, 1, 0, 90), 0})
                       .Scale(form.RadiiOf(clump) * size)
                       .Move(Vec3(clump)));
    }
    return masses;
}

constexpr float GoldenAngle = 137.5f;          // degrees
constexpr Color AgainstHaze{1.04f, 1, 0.84f};  ///< Haze turns far leaves blue.

/// A spray on a crown, whose surface faces `outward` there.
Spray SprayAt(const TreeForm& form, Vec3 center, Vec3 outward, float size, int seed, float shade = 1) {
    const Bounds bounds = form.CrownBounds();
    const Vec3 astray(Vary(seed, 1, -1, 1), Vary(seed, 2, -1, 1), Vary(seed, 3, -1, 1));
    const Vec3 facing = Normalized(outward + astray * form.ruffle);
    const Vec3 growth = outward * 0.3f + Axis::Up * form.rise +
                        Vec3(Vary(seed, 4, -1, 1), Vary(seed, 5, -1, 1), Vary(seed, 6, -1, 1)) * 0.6f;
    const float sunlit = 0.5f * InverseLerp(bounds.min.y, bounds.max.y, center.y) + 0.5f * (0.5f + 0.5f * outward.y);
    const Color color = LeafColor(form.leaves, sunlit).Shaded(shade * Vary(seed, 7, 1.17f, 1.24f));
    return {.center = center,
            .facing = facing,
            .tip = Normalized(growth - facing * glm::dot(growth, facing)),
            // More that of the whole crown than its own, so that light and shade part the crown and not its sprays.
            .light = Normalized(outward * 0.6f + Normalized((center - bounds.Center()) / bounds.Size()) * 0.6f +
                                Axis::Up * (form.isAiry ? 1.2f : 0.6f)),
            .size = size * Vary(seed, 8, 0.8f, 1.2f),
            .root = color.Shaded(0.74f),
            .end = color.Shaded(1.14f)};
}

/// Evenly all over the masses, but not where one is within another.
std::vector<Spray> SpraysOn(const TreeForm& form, int count, float size) {
    float area = 0;
    for (const Clump& clump : form.clumps) {
        area += clump.w * clump.w;
    }
    // The larger ones reach farther out by themselves.
    const float depth = 0.06f + 0.08f * (size / form.spraySize - 1);
    std::vector<Spray> sprays;
    int seed = 0;
    for (const Clump& clump : form.clumps) {
        const float share = std::round(static_cast<float>(count) * clump.w * clump.w / area);
        for (float turn = 0; turn < share; ++turn, ++seed) {
            const float level = Lerp(form.isAiry ? -0.78f : -0.9f, 0.97f, (turn + 0.5f) / share);
            const Vec3 way =
                Euler(Degrees(-std::asin(level)), GoldenAngle * static_cast<float>(seed), 0) * Axis::Forward;
            const Vec3 center = Vec3(clump) + way * form.RadiiOf(clump) * (Vary(seed, 0, 0.9f, 0.98f) - depth);
            float crowding = 0;
            for (const Clump& other : form.clumps) {
                crowding = std::max(crowding, other == clump ? 0 : SmoothStep(1.5f, 0.8f, form.DepthIn(other, center)));
            }
            if (crowding < 0.96f) {
                const Vec3 outward = Normalized(way / form.RadiiOf(clump));
                Spray& spray = sprays.emplace_back(SprayAt(form, center, outward, size, seed, 1 - 0.3f * crowding));
                // An edge that stands off the crown is a loose leaf when seen from the side.
                const float lean = glm::length(glm::cross(spray.facing, outward));
                spray.center -= outward * ((form.isAiry ? 0.1f : 0.2f) * spray.size * lean);
            }
        }
    }
    return sprays;
}

/// Where a mass of leaves comes nearest to a place, to within a hand's breadth.
class Outside {
public:
    explicit Outside(Shape mass) : points(mass.Subdivide(0.4f).points) {}

    Vec3 NearestTo(Vec3 place) const {
        return std::ranges::min_element(points, {},
                                        [&](const Shape::Point& point) { return glm::distance(point.position, place); })
            ->position;
    }

private:
    std::vector<Shape::Point> points;
};

/// Lowers what would stand on a crown as a spike.
void KeepBelow(float top, Spray& spray) {
    const float aside = std::abs(glm::cross(spray.tip, spray.facing).y);
    const float rise = spray.size * std::max(0.64f * spray.tip.y, 0.55f * aside - 0.36f * spray.tip.y);
    spray.center.y = std::min(spray.center.y, top - rise);
}

/// A few for a crown that is one mass from afar, `size` times as large as those near by. They part it into light and
/// dark.
std::vector<Spray> SpraysAround(const TreeForm& form, const Shape& mass, int count, float size) {
    const Bounds bounds = form.CrownBounds();
    const Outside outside(mass);
    const float top = mass.ComputeBounds().max.y + 0.3f;
    std::vector<Spray> sprays;
    for (int index = 0; index < count; ++index) {
        const float level = Lerp(-0.9f, 1, (static_cast<float>(index) + 0.5f) / static_cast<float>(count));
        const Vec3 way = Euler(Degrees(-std::asin(level)), GoldenAngle * static_cast<float>(index), 0) * Axis::Forward;
        const Vec3 edge = form.SurfaceAt(Normalized(way * bounds.Size()));
        // What reaches out farther than the mass would hang in the air beside it.
        const Vec3 center = Lerp(bounds.Center(), outside.NearestTo(edge), Vary(index, 0, 0.86f, 1.02f));
        // Upright, as whoever looks from far away sees little of what faces the sky.
        const Vec3 outward = Normalized(way / bounds.Size() * Vec3(1, 0.35f, 1));
        Spray& spray = sprays.emplace_back(SprayAt(form, center, outward, size * form.spraySize, index));
        spray.center -= spray.tip * (spray.size * Lerp(0, 0.4f, level));
        KeepBelow(top, spray);
    }
    return sprays;
}

/// Moves sprays onto a mass that would bury them, or beside which they would hang in the air.
std::vector<Spray> LaidOn(const Shape& mass, std::vector<Spray> sprays) {
    const Outside outside(mass);
    const Bounds bounds = mass.ComputeBounds();
    for (Spray& spray : sprays) {
        spray.center = outside.NearestTo(spray.center);
        spray.size *= Lerp(1, 0.7f, InverseLerp(bounds.Center().y, bounds.max.y, spray.center.y));
        KeepBelow(bounds.max.y + 0.15f, spray);
    }
    return sprays;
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

/// What shows between the sprays.
Shape Core(const TreeForm& form, float size, int sides = 6) {
    return AmongLeaves(Softened(Foliage(Masses(form, size, sides), form.leaves.Shaded(0.8f))));
}

/// Lit by `share` like the ground that it lies on or grows from, so that nothing small turns black.
/// Not by a half, or what looks straight down would be left without a normal.
MeshRef LitFromAbove(MeshData mesh, float share) {
    for (Vertex& vertex : mesh.vertices) {
        vertex.normal = Normalized(Lerp(vertex.normal, Axis::Up, share));
    }
    return std::make_shared<const MeshData>(std::move(mesh));
}

/// One mass in place of all the clumps, as irregular as they are, that stands on the ground. `profile` is the upper
/// part of that of a ball with a radius of 1.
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

Shape Stem(const TreeForm& form, int sides, float height, float leastRadius = 0) {
    return Lathe({{std::max(form.trunkRadius * 1.3f, leastRadius), -0.6f}, {0, height * 1.6f}}, sides)
        .RemoveFaces([](const Shape::Spot& spot) { return spot.normal.y < -0.9f; })
        .Paint(form.bark);
}

/// The lower part of a trunk: every other corner runs out into a root, and the furrows between them are darker.
struct Trunk {
    static constexpr int Sides = 6;
    float radius;
    float fork;

    static constexpr float Foot = 0.3f;  ///< m up, where the roots begin

    float RadiusAt(float height) const { return radius * Lerp(1.12f, 0.78f, InverseLerp(Foot, fork, height)); }
    /// It leans until its fork.
    Vec3 AsideAt(float height) const { return Vec3(0.5f, 0, 0.3f) * radius * InverseLerp(Foot, fork, height); }
    static float Ridge(Vec3 place) { return std::cos(std::atan2(place.z, place.x) * Sides / 2); }

    Shape Build() const {
        return Lathe({{radius * 2, -0.6f}, {RadiusAt(Foot), Foot}, {RadiusAt(fork), fork}}, Sides)
            .Smooth(75)
            .Deform([this](Vec3 place) {
                const float spread = 1 + (place.y < 0 ? 0.45f * Ridge(place) : 0);
                return Vec3(place.x * spread, place.y, place.z * spread) + AsideAt(place.y);
            });
    }

    /// Dark scars that reach across a corner.
    Shape Scars(int count) const {
        constexpr Color Scar = Color::Hex(0x45403A);
        Shape scars;
        for (int index = 0; index < count; ++index) {
            const float height =
                Lerp(0.7f, fork, (static_cast<float>(index) + Vary(index, 0, 0.1f, 0.9f)) / static_cast<float>(count));
            const float half = Vary(index, 1, 0.012f, 0.035f);  // m
            const int corner = 5 * index / 2;
            const auto at = [&](float aside, float up) {
                const auto spot = [&](int side) {
                    const float angle = 2 * Pi * static_cast<float>(side) / Sides;
                    return Vec3(std::cos(angle), 0, std::sin(angle));
                };
                const Vec3 outward = Lerp(spot(corner), spot(corner + (aside < 0 ? -1 : 1)), std::abs(aside));
                return outward * (1.01f * RadiusAt(height + up)) + AsideAt(height + up) + Axis::Up * (height + up);
            };
            const std::uint32_t top = scars.AddPoint(at(0, half));
            const std::uint32_t bottom = scars.AddPoint(at(0, -half));
            scars.AddTriangle(top, scars.AddPoint(at(Vary(index, 2, 0.4f, 0.95f), 0)), bottom);
            scars.AddTriangle(top, bottom, scars.AddPoint(at(Vary(index, 3, -0.95f, -0.4f), 0)));
        }
        return scars.Paint(Scar);
    }
};

/// A trunk, and a bough into each clump.
Shape Wood(const TreeForm& form) {
    const float radius = form.trunkRadius;
    const Trunk trunk{radius, form.fork};
    Shape wood = trunk.Build().PaintCorners([](const Shape::Spot& spot) {
        const float soil = Lerp(0.65f, 1, InverseLerp(0.1f, 0.6f, spot.position.y));
        return Colors::White.Shaded(soil * (0.93f + 0.07f * Trunk::Ridge(spot.position)));
    });
    for (const Clump& clump : form.clumps) {
        const bool isTrunk = clump == form.clumps.front();
        const Vec3 fork = trunk.AsideAt(form.fork) + Axis::Up * form.fork;
        const Vec3 top(form.clumps.front());
        // A bough leaves the trunk well below its clump.
        const float rise = top.y - fork.y;
        const float up = Clamp((isTrunk ? -0.02f : clump.y - 1.7f - fork.y) / rise, -0.35f / rise, 0.7f);
        const Vec3 start = fork + (top - fork) * up;
        const Vec3 end = Vec3(clump) + Normalized(Vec3(clump) - start) * (isTrunk ? 0 : 0.6f * clump.w);
        wood.Add(Cone(start, end, radius * (isTrunk ? 0.77f : 0.5f * (1 - std::max(up, 0.0f))), 0, isTrunk ? 6 : 3));
    }
    const float crown = form.CrownBounds().min.y;
    wood.RemoveFaces(IsLid).PaintCorners([&](const Shape::Spot& spot) {
        return form.bark * spot.color.Shaded(Lerp(1, 0.62f, InverseLerp(crown - 0.8f, crown + 0.8f, spot.position.y)));
    });
    return InBark(wood.Add(trunk.Scars(form.scars)), form.grain);
}

/// Has the leaves' material draw the solid part too, which spares a draw call.
MeshData AllOfLeaf(MeshData mesh, Leaf leaf) {
    const Vec2 opaque = OpaqueSpot(leaf);
    const MeshSection solid = mesh.Section(0);
    for (std::uint32_t index = 0; index < solid.indexCount; ++index) {
        mesh.vertices[mesh.indices[index]].uv = opaque;
    }
    mesh.sections = {{0, 0}, {0, static_cast<std::uint32_t>(mesh.indices.size())}};
    return mesh;
}

/// One mass whose outline a few sprays notch.
MeshRef FarShrub(const TreeForm& form, const Shape& mass, const std::vector<Spray>& sprays) {
    const Shape solid =
        AmongLeaves(Softened(Foliage(mass, form.leaves).Speckle(0.12f))).PaintCorners([](const Shape::Spot& spot) {
            return spot.color.Shaded(1.1f);
        });
    return std::make_shared<const MeshData>(AllOfLeaf(*InLeaf(solid, sprays, form.leaf), form.leaf));
}

/// As wide as all the clumps together, in few triangles: `heights` are those of its rings, as shares of the crown.
Shape FarCrown(const TreeForm& form, int sides, const std::vector<float>& heights, float size, float light) {
    const Bounds bounds = form.CrownBounds();
    std::vector<Vec2> profile{{0, 0}};
    for (const float height : heights) {
        profile.emplace_back(1, height);
    }
    profile.emplace_back(0, 1);
    Shape crown = Lathe(profile, sides).Deform([&](Vec3 point) {
        const bool isRing = glm::length(Flat(point)) > 0.5f;
        const Vec3 way = Normalized(Euler(0, 140 * point.y, 0) * Flat(point));
        const float uneven = isRing ? std::sin(7 * way.x + 4 * way.z + 9 * point.y) : 0;
        const float height = Lerp(bounds.min.y, bounds.max.y, point.y + 0.07f * uneven);
        float reach = 0;
        for (const Clump& clump : form.clumps) {
            const float up = (height - clump.y) / (clump.w * form.stretch);
            reach = std::max(reach, glm::dot(way, Vec3(clump)) + clump.w * std::sqrt(std::max(1 - up * up, 0.0f)));
        }
        return (isRing ? way * (size * (1 - 0.1f * uneven) * reach) : Flat(bounds.Center())) + Axis::Up * height;
    });
    return Softened(Foliage(crown, form.leaves.Shaded(light)));
}

Species Broadleaf(std::string name, const TreeForm& form) {
    constexpr float FromMiddle = 26;     // m
    constexpr float FromFar = 70;        // m
    constexpr float FromFarther = 190;   // m
    constexpr float FromFarthest = 300;  // m
    constexpr std::size_t MostShades = 5;
    const float top = form.clumps.front().y * 0.6f;
    const Shape stem = InBark(Stem(form, 4, top), form.grain);
    const auto leaves = [&](int count, float size) { return SpraysOn(form, count, size * form.spraySize); };
    // Sprays make its outline, around a core of a few triangles: a bare one would be a lozenge.
    const auto farTree = [&](TreeForm leafy, int sides, int sprays, float size, float stemRadius) {
        const Shape outline = FarCrown(leafy, 6, {0.25f, 0.78f}, 0.9f, 1);
        const Vec3 middle = form.CrownBounds().Center();
        const Vec3 extents = form.CrownBounds().Extents();
        const Shape core =
            FarCrown(leafy, sides, {0.45f}, 1, 0.85f).Move(-middle).Scale(Vec3(sides == 3 ? 0.9f : 0.76f)).Move(middle);
        leafy.ruffle = 0.25f;
        std::vector<Spray> leaves = LaidOn(outline, SpraysAround(leafy, outline, sprays, size));
        for (Spray& spray : leaves) {
            // What is seen edge-on would hang in the air beside the crown.
            const float reach = glm::length((spray.center - middle) / extents);
            spray.center = Lerp(middle, spray.center, std::min((1 - 0.05f * size) / reach, 1.0f));
            KeepBelow(middle.y + extents.y, spray);
        }
        const Shape solid = AmongLeaves(core).Add(Stem(leafy, 3, top, stemRadius));
        return LitFromAbove(AllOfLeaf(*InLeaf(solid, leaves, form.leaf), form.leaf), 0.42f);
    };
    TreeForm warm = form;
    warm.leaves = form.leaves * AgainstHaze;
    // A trunk that is thinner than a pixel, or as pale as the sky, would leave its crown hovering above the slope.
    TreeForm dim = warm;
    dim.bark = Lerp(form.bark, form.leaves.Shaded(0.6f), 0.65f);
    std::vector<Shade> shades;
    for (const Clump& clump : form.clumps | std::views::take(MostShades)) {
        shades.push_back({Vec3(clump), form.RadiiOf(clump)});
    }
    const MeshRef shade = ShadeMesh(Stem(form, 3, top), shades);
    return {.name = std::move(name),
            .mesh = InLeaf(Wood(form).Add(Core(form, form.CoreSize(), 5)), leaves(form.sprays, 1), form.leaf),
            .distantMeshes = {{InLeaf(Core(form, (form.isAiry ? 1.5f : 1.06f) * form.CoreSize(), 4).Add(stem),
                                      leaves(form.sprays * (form.isAiry ? 45 : 36) / 100, 1.55f), form.leaf),
                               FromMiddle},
                              {farTree(form, 5, 40, 2.8f, 0.25f), FromFar},
                              {farTree(warm, 4, 16, 4, 0.3f), FromFarther},
                              {farTree(dim, 3, 6, 5.5f, 0.55f), FromFarthest}},
            .solids = {SolidTrunk(form.trunkRadius)},
            .shade = 0.32f,
            .shadeRadius = 0.6f * form.CrownBounds().Extents().x,
            .casters = {shade}};
}

Species Shrub(std::string name, const TreeForm& form, float drawDistance) {
    constexpr float FromMiddle = 20;  // m
    constexpr float FromFar = 60;     // m
    const std::vector<Vec2> profile{{0.95f, -0.3f}, {0.85f, 0.5f}, {0, 1}};
    constexpr float InGrass = 0.05f;  // m up, below which nobody sees it
    const Shape core = Core(form, 0.8f).RemoveFaces([](const Shape::Spot& spot) { return spot.position.y < InGrass; });
    const Shape farMound = Mound(form, {{0.95f, -0.3f}, {0, 1}}, 4, 0.85f);
    const Shape farOutline = Mound(form, profile, 6, 0.8f);
    // A few pixels of bright green would be confetti on a dry slope.
    TreeForm dry = form;
    dry.leaves = Lerp(form.leaves, Color::Hex(0x7C7450), 0.45f).Shaded(0.95f);
    const auto solid = [&](int sides, float size) {
        return Softened(Foliage(Mound(form, profile, sides, size), form.leaves.Shaded(0.85f)));
    };
    return {.name = std::move(name),
            .mesh = LitFromAbove(*InLeaf(core, SpraysOn(form, form.sprays, form.spraySize), form.leaf), 0.35f),
            .distantMeshes = {{LitFromAbove(*InLeaf(AmongLeaves(solid(6, 0.85f)),
                                                    LaidOn(Mound(form, profile, 6, 0.92f),
                                                           SpraysOn(form, form.sprays / 6, form.spraySize * 1.6f)),
                                                    form.leaf),
                                            0.2f),
                               FromMiddle},
                              {LitFromAbove(*FarShrub(dry, farMound, SpraysAround(dry, farOutline, 8, 2.8f)), 0.4f),
                               FromFar}},
            .drawDistance = drawDistance,
            // Within the core, which would lie in their shadow.
            .casters = {solid(6, 0.82f).ToSharedMesh(), {{solid(5, 0.82f).ToSharedMesh(), FromMiddle}}}};
}

/// Skirts of drooping boughs around a dark core.
struct PineForm {
    static constexpr float Height = 12;  ///< m
    static constexpr float Base = 2;     ///< m up, where the lowest skirt ends
    static constexpr Color Leaves = Color::Hex(0x4C6B48);

    static float RadiusAt(float height) { return Lerp(2.8f, 0.2f, InverseLerp(Base, Height, height)); }
};

Shape PineCore(int sides) {
    const float radius = PineForm::RadiusAt(PineForm::Base) * 0.48f;
    constexpr float Top = PineForm::Height - 0.1f;
    return Foliage(Lathe({{0, PineForm::Base + 0.6f}, {radius, PineForm::Base + 2}, {0, Top}}, sides).Flat(),
                   PineForm::Leaves.Shaded(0.62f))
        .PaintCorners([](const Shape::Spot& spot) {
            // The boughs leave the tip bare, which would be a black spike on a green tree.
            return spot.color.Shaded(Lerp(1, 1.9f, InverseLerp(PineForm::Base + 2, Top, spot.position.y)));
        });
}

/// Tiers of boughs that hang over each other, `size` m long at the foot.
std::vector<Spray> PineSprays(int tiers, float size) {
    constexpr float Overlap = 0.5f;  // of a bough's width that the next leaves free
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
            // Steep enough to be seen from the ground.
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

/// From the middle distance: one skirt of ragged sides that lie over each other, as sky would show between them.
Shape PineSides() {
    constexpr int Sides = 5;
    constexpr float Foot = 0.4f;       // m up
    constexpr float Radius = 1.9f;     // m
    constexpr float HalfWidth = 2.1f;  // m
    Shape sides;
    for (int side = 0; side < Sides; ++side) {
        const Quat turn = Euler(0, 360.0f * static_cast<float>(side) / Sides, 0);
        const float foot = Foot + Vary(side, 1, 0, 0.7f);
        // Two that end lower are its shoulders.
        const float top = PineForm::Height - (side % 2 == 1 ? 2.0f + static_cast<float>(side) / 2 : 0.3f);
        sides.Add(Panel({turn * Vec3(0, top, 0.17f * (PineForm::Height - top) - 0.1f),
                         turn * Vec3(HalfWidth, foot, Radius), turn * Vec3(-HalfWidth, foot, Radius)},
                        turn * Axis::Forward, PineForm::Leaves.Shaded(Vary(side, 3, 1, 1.25f))));
    }
    return sides.PaintCorners([](const Shape::Spot& spot) {
        return spot.color.Shaded(Lerp(0.8f, 1.15f, InverseLerp(0, PineForm::Height, spot.position.y)));
    });
}

/// What casts the shadow: a mass of leaves for each few skirts.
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

/// A slim flame of upright sprays, whose point wavers. Its foot is narrow, as whoever stands beside it must be seen.
struct CypressForm {
    static constexpr float Height = 11.2f;  ///< m
    static constexpr Color Leaves = Color::Hex(0x50694A);

    /// In shade where the crown begins.
    static Color BarkAt(const Shape::Spot& spot) {
        return Color::Hex(0x5F5B52).Shaded(Lerp(1, 0.6f, InverseLerp(0.5f, 1.3f, spot.position.y)));
    }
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
    static Vec3 MiddleAt(float height) {
        const float share = height / Height;
        return Vec3(0.3f * share * std::sin(5.5f * share), height, 0.22f * share * std::sin(4 * share + 1));
    }
};

/// `heights` are those of its rings, below the point. Where few sprays cover it, it is as wide and light as they are.
Shape CypressCore(int sides, const std::vector<float>& heights, float width = 0.92f, Color light = Colors::White) {
    std::vector<Vec2> profile;
    for (const float height : heights) {
        profile.emplace_back(CypressForm::RadiusAt(height) * width, height);
    }
    profile.emplace_back(0, CypressForm::Height - 0.5f);
    return Softened(Lathe(profile, sides)
                        .RemoveFaces([](const Shape::Spot& spot) { return spot.normal.y < -0.97f; })
                        .Deform([](Vec3 place) { return CypressForm::MiddleAt(place.y) + Flat(place); })
                        .PaintCorners([&](const Shape::Spot& spot) {
                            return light * CypressForm::Leaves.Shaded(Lerp(
                                               0.55f, 0.95f, InverseLerp(0.5f, CypressForm::Height, spot.position.y)));
                        }));
}

/// They stand upright against the core, lean out at their ends, and are closest where it is wide.
std::vector<Spray> CypressSprays(int count, float size) {
    std::vector<Spray> sprays;
    for (int index = 0; index < count; ++index) {
        const float turn = (static_cast<float>(index) + 0.5f) / static_cast<float>(count);
        const float share = turn + 0.09f * std::sin(2 * Pi * turn);
        const float height = Lerp(0.9f, CypressForm::Height - 0.4f, share);
        const Vec3 outward = Euler(0, GoldenAngle * static_cast<float>(index), 0) * Axis::Forward;
        const Vec3 aside = glm::cross(Axis::Up, outward);
        const float length = size * Vary(index, 0, 0.75f, 1.2f) * Lerp(1, 0.5f, share);
        const float slope = CypressForm::RadiusAt(height + 0.5f) - CypressForm::RadiusAt(height - 0.5f);
        const Vec3 tip = Normalized(Axis::Up + outward * (0.8f * slope + Vary(index, 1, 0.02f, 0.16f)) +
                                    aside * Vary(index, 2, -0.16f, 0.16f));
        const Vec3 facing = outward + aside * Vary(index, 3, -0.9f, 0.9f);
        const float lit = Vary(index, 4, 0.9f, 1.2f) * Lerp(0.85f, 1.15f, share);
        const Color color = CypressForm::Leaves.Shaded(lit);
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
        const float height = 2.8f + 2.1f * static_cast<float>(mass);
        const float radius = 1.15f * CypressForm::RadiusAt(height);
        masses.push_back({CypressForm::MiddleAt(height), {radius, 1.5f, radius}});
    }
    return ShadeMesh(Lathe({{0.25f, -0.6f}, {0, CypressForm::Height}}, 3).RemoveFaces(IsLid), masses);
}

/// Boughs of one or two pieces grow out of the middle of a crooked trunk.
MeshRef BareTree(int sides, int boughPieces) {
    constexpr float Radius = 0.27f;  // m
    constexpr float Height = 6;      // m
    const Path trunk{{0, -0.5f, 0}, {0.15f, 2, 0}, {-0.2f, 3.8f, 0.2f}, {0.2f, Height, 0}};
    Shape tree = TaperedTube(trunk, Radius, 0.03f, sides).Deform([](Vec3 place) {
        return place.y < 0 ? place * Vec3(1.7f, 1, 1.7f) : place;
    });
    for (int bough = 0; bough < 5; ++bough) {
        const float height = 1.9f + 0.55f * static_cast<float>(bough);
        const float length = 1 - 0.11f * static_cast<float>(bough);
        const auto above = std::ranges::upper_bound(trunk, height, {}, &Vec3::y);
        const Vec3 below = *(above - 1);
        Path path{{0, 0, 0}, Vec3(1.1f, 0.6f, 0) * length, Vec3(1.6f, 1.8f, 0.3f) * length};
        path.erase(path.begin() + 1, path.end() - boughPieces);
        tree.Add(TaperedTube(path, Radius * Lerp(0.62f, 0.2f, height / Height), 0.012f, 3)
                     .Rotate({0, 137.0f * static_cast<float>(bough), 0})
                     .Move(Lerp(below, *above, InverseLerp(below.y, above->y, height))));
    }
    tree.PaintCorners([](const Shape::Spot& spot) {
        return Color::Hex(0x7A6F62).Shaded(Lerp(0.72f, 1.12f, InverseLerp(-0.2f, 4, spot.position.y)));
    });
    return InBark(tree).ToSharedMesh();
}

/// Thin upright leaves, each with a head if `head` is not clear.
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

/// Sprays of upright blades that face outward all round: a few triangles that are dense from any side.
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

/// It stands broadly in the ground, and reaches `root` m deeper than it would by itself. With a `flare` its foot is
/// broader yet.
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
    // Far ground may be drawn steeper than it is, and the rock's lower side would hang above it.
    const float root = radii.y;
    const Shape beside = Rock(radii * 0.45f, 0, 5).Move({radii.x * 0.8f, -0.12f * radii.y, radii.z * 0.4f});
    // Its faces share their vertices, and so their places in the texture.
    const Shape distant = Softened(InStone(Rock(radii, 0, 3, 2 * root, 1.4f))).MapUv([](Vec3 point) {
        return Vec2(point.x + point.z, point.y) / StoneLength;
    });
    return {.name = std::move(name),
            .mesh = InStone(Rock(radii, 1, 3).Add(beside)).ToSharedMesh(),
            // From afar a side in full shade would be a dark slab above its slope.
            .distantMeshes = {{LitFromAbove(InStone(Rock(radii, 0, 3, root)).ToMesh(), 0.45f), 32 * radii.x},
                              {LitFromAbove(distant.ToMesh(), 0.55f), 80 * radii.x}},
            .drawDistance = drawDistance,
            .isRock = true,
            .solids = Prop().Collide(Rock(radii, 1, 3), Surface::Concrete).Collide(beside, Surface::Concrete).solids,
            .shade = 0.3f,
            .shadeRadius = radii.x};
}

/// Of all but its leaves. What is large enough to stand before has a texture.
const MaterialRef& SolidMaterial(const Species& species) {
    static const MaterialRef stalk = Material("Stalks").SetFloat(MaterialProperty::Sway, 0.12f).Share();
    const bool isLarge = !species.solids.empty();
    if (species.isRock) {
        return isLarge ? StoneMaterial() : SceneryMaterial();
    }
    return isLarge ? BarkMaterial() : stalk;
}

}  // namespace

const Species& Pine() {
    static const Species species = [] {
        const Shape trunk = Lathe({{0.5f, -0.6f}, {0.28f, 0.4f}, {0.2f, 3}}, 6).RemoveFaces(IsLid);
        const MeshRef shade = PineShade();
        const Shape stem = InBark(Lathe({{0.4f, -0.6f}, {0, 7}}, 3).Paint(Bark));
        return Species{.name = "Pines",
                       .mesh = InLeaf(InBark(Shape(trunk).Paint(Bark)).Add(AmongLeaves(PineCore(7))),
                                      PineSprays(11, 1.8f), Leaf::Needle),
                       .distantMeshes = {{InLeaf(Shape(stem).Add(PineCore(5)), PineSprays(7, 2.3f), Leaf::Needle), 22},
                                         {InLeaf(Shape(stem).Add(PineCore(3)), PineSprays(5, 2.9f), Leaf::Needle), 60},
                                         {PaintedFirs(PineSides()), 150}},
                       .solids = {SolidTrunk(0.26f)},
                       .shade = 0.3f,
                       .casters = {shade}};
    }();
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
    static const Species species = Broadleaf("Birches", {.leaves = Color::Hex(0x6F8846),
                                                         .bark = Color::Hex(0xCFCBBE),
                                                         .grain = Grain::Level,
                                                         .trunkRadius = 0.16f,
                                                         .fork = 3.2f,
                                                         .scars = 9,
                                                         .stretch = 1.15f,
                                                         .leaf = Leaf::Slender,
                                                         .rise = -0.5f,
                                                         .ruffle = 0.9f,
                                                         .isAiry = true,
                                                         .sprays = 300,
                                                         .spraySize = 0.95f,
                                                         // The last two lie between the others.
                                                         .clumps = {{0.1f, 8.8f, 0, 0.8f},
                                                                    {-0.6f, 7, -0.2f, 1},
                                                                    {0.9f, 6.2f, -0.5f, 1.05f},
                                                                    {-0.9f, 5.6f, 0.7f, 1.1f},
                                                                    {-0.5f, 4.7f, -1, 1},
                                                                    {0.5f, 7.6f, 0.3f, 0.95f},
                                                                    {0.4f, 5, 1, 0.95f}}});
    return species;
}

const Species& Poplar() {
    static const Species species = [] {
        const MeshRef shade = CypressShade();
        const auto form = [](const Shape& stem, int sides, const std::vector<float>& heights, int sprays, float size) {
            return InLeaf(Shape(stem).Add(AmongLeaves(CypressCore(sides, heights))), CypressSprays(sprays, size),
                          Leaf::Needle);
        };
        const auto farForm = [](const Shape& core, int sprays, float size) {
            return std::make_shared<const MeshData>(
                AllOfLeaf(*InLeaf(core, CypressSprays(sprays, size), Leaf::Needle), Leaf::Needle));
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

const Species& Willow() {
    static const Species species = Broadleaf(
        "Willows",
        {.leaves = Color::Hex(0x6C8459),
         .trunkRadius = 0.4f,
         .fork = 1.8f,
         .stretch = 1.05f,
         .leaf = Leaf::Slender,
         .rise = -1.5f,
         .spraySize = 1.35f,
         .clumps = {{0, 5.4f, 0, 2.2f}, {2.3f, 3.9f, 0.5f, 1.7f}, {-1.8f, 3.9f, 1.5f, 1.7f}, {-0.6f, 4, -2.2f, 1.7f}}});
    return species;
}

const Species& FruitTree() {
    static const Species species = Broadleaf(
        "Fruit trees",
        {.leaves = Color::Hex(0x6F8A42),
         .trunkRadius = 0.15f,
         .fork = 1.5f,
         .sprays = 235,
         .spraySize = 0.8f,
         .clumps = {{0, 3.7f, 0, 1.4f}, {1.2f, 2.9f, 0.4f, 1.05f}, {-1, 2.9f, 0.7f, 1}, {-0.1f, 2.9f, -1.1f, 1}}});
    return species;
}

const Species& Juniper() {
    static const Species species = [] {
        Species juniper = Broadleaf(
            "Junipers", {.leaves = Color::Hex(0x566642),
                         .trunkRadius = 0.19f,
                         .fork = 1.3f,
                         .stretch = 0.7f,
                         .leaf = Leaf::Slender,
                         .sprays = 225,
                         .spraySize = 0.85f,
                         .clumps = {{0.3f, 3.6f, 0, 1.5f}, {-1.3f, 2.5f, 0.4f, 1.2f}, {1.4f, 2.4f, -0.7f, 1.1f}}});
        juniper.drawDistance = 430;  // Farther off it is a speck on a bare slope.
        return juniper;
    }();
    return species;
}

const Species& DeadTree() {
    static const Species species{.name = "Dead trees",
                                 .mesh = BareTree(5, 2),
                                 .distantMeshes = {{BareTree(3, 1), 45}},
                                 .drawDistance = 220,
                                 .solids = {SolidTrunk(0.2f)}};
    return species;
}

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
    // Single blades stand out of a thicket, which is all that shows from afar.
    static const Species species{
        .name = "Reeds",
        .mesh = LitFromAbove(AllOfLeaf(*InLeaf(Blades(13, 0.75f, 1.5f, 0.028f, Green, Colors::Clear),
                                               ReedSprays(6, 1.7f, Green), Leaf::Reed),
                                       Leaf::Reed),
                             1),
        .distantMeshes = {{InLeaf({}, ReedSprays(5, 2.4f, Green), Leaf::Reed), 32}},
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

const Species& Stones() {
    static const Species species{.name = "Stones",
                                 // Or a low sun would leave their shaded sides black.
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
            // Its foot is dark, or it would lie on the ground like a scrap of paper.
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

InstancedRenderer& AddGrowth(Entity& parent, const Species& species, const CopyClusters& copies) {
    const auto add = [&](const MeshRef& mesh, const std::vector<DistantMesh>& distant) -> InstancedRenderer& {
        auto& renderer =
            parent.AddChild(species.name).Add<InstancedRenderer>(mesh, std::vector{SolidMaterial(species)});
        renderer.distantMeshes = distant;
        // The same for all distances, or a wood's far shadows would take a draw call for each form.
        renderer.casterMeshes.assign(distant.begin(), distant.begin() + (distant.empty() ? 0 : 1));
        renderer.drawDistance = species.drawDistance;
        renderer.standsOnGround = true;
        renderer.ShareCopies(copies);
        return renderer;
    };
    InstancedRenderer& seen = add(species.mesh, species.distantMeshes);
    seen.SetMaterial(LeafMaterial(), 1);
    seen.shadows = species.casters.near ? Shadows::Off : species.shadows;
    // What shows from farther than that is large enough to hide somebody.
    constexpr float Kept = 120;  // m
    seen.hidesFiguresWithin = species.drawDistance >= Kept ? Kept : 0;
    if (species.casters.near) {
        InstancedRenderer& caster = add(species.casters.near, species.casters.distant);
        caster.SetMaterial(ShadeMaterial(), 1);
        caster.shadows = Shadows::Only;
    }
    return seen;
}

}  // namespace Content::Maps
