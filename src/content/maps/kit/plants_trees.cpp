/*
 * Turns short descriptions of trees into species with a near mesh, distant meshes, a solid trunk
 * and shadow casters. A crown is a list of clumps, each a centre and a radius, and wood, leaves,
 * far crowns and shadows are all derived from that list. Its order matters: the first clump is the
 * top that the trunk grows into, and only the first few cast shadows. Each species is built on its
 * first call and kept. The dead tree has no clumps and is made of tapered tubes instead.
 */
#include "content/maps/kit/bark.h"
#include "content/maps/kit/crowns.h"
#include "content/maps/kit/plants.h"
#include "engine/mesh/primitives.h"

namespace Content::Maps {
namespace {

// A plain spike that stands in for the trunk in distant forms and shadows. Broadleaf passes 0.6 of
// the top clump's height, so the tip ends at 0.6 * 1.6 = 0.96 of it, inside the crown.
// `leastRadius` thickens thin trunks: one of 0.15 m gives a foot of 0.195 m, which a least radius
// of 0.25 m replaces.
Shape Stem(const TreeForm& form, int sides, float height, float leastRadius = 0) {
    return Lathe({{std::max(form.trunkRadius * 1.3f, leastRadius), -0.6f}, {0, height * 1.6f}}, sides)
        .RemoveFaces([](const Shape::Spot& spot) { return spot.normal.y < -0.9f; })
        .Paint(form.bark);
}

/// The wood of a tree: its trunk, and a bough into each clump.
Shape Wood(const TreeForm& form) {
    const float radius = form.trunkRadius;
    const Trunk trunk{radius, form.fork};
    // These greys are only a mask for soil and ridges. The last painting below multiplies them by
    // the bark colour.
    Shape wood = trunk.Build().PaintCorners([](const Shape::Spot& spot) {
        const float soil = Lerp(0.65f, 1, InverseLerp(0.1f, 0.6f, spot.position.y));
        return Colors::White.Shaded(soil * (0.93f + 0.07f * Trunk::Ridge(spot.position)));
    });
    for (const Clump& clump : form.clumps) {
        // Clumps are compared by value, so a second clump equal to the first would also be built
        // as the trunk.
        const bool isTrunk = clump == form.clumps.front();
        const Vec3 fork = trunk.AsideAt(form.fork) + Axis::Up * form.fork;
        const Vec3 top(form.clumps.front());
        // A bough starts from the trunk well below its clump.
        const float rise = top.y - fork.y;
        // The share of the way from fork to top at which a bough starts, 1.7 m below its clump if
        // the limits allow. For a fork at 2.7 m, a top at 7 m and a clump at 5.2 m it is 0.8 / 4.3
        // = 0.19, so the bough starts at 3.5 m. It may start at most 0.35 m below the fork. The
        // upper trunk starts 2 cm below it, so that no gap shows. The top must lie above the fork,
        // or `rise` would not be positive.
        const float up = Clamp((isTrunk ? -0.02f : clump.y - 1.7f - fork.y) / rise, -0.35f / rise, 0.7f);
        const Vec3 start = fork + (top - fork) * up;
        // A bough runs past the middle of its clump by 0.6 of the clump's radius, while the trunk
        // ends at the middle.
        const Vec3 end = Vec3(clump) + Normalized(Vec3(clump) - start) * (isTrunk ? 0 : 0.6f * clump.w);
        // Boughs that start higher are thinner, as the trunk is there. The maximum keeps those
        // from below the fork at half the trunk's radius.
        wood.Add(Cone(start, end, radius * (isTrunk ? 0.77f : 0.5f * (1 - std::max(up, 0.0f))), 0, isTrunk ? 6 : 3));
    }
    const float crown = form.CrownBounds().min.y;
    // Painted after the boughs are added, so that trunk and boughs darken together around the
    // crown's underside. The scars are added later and keep their own colours.
    wood.RemoveFaces(IsLid).PaintCorners([&](const Shape::Spot& spot) {
        return form.bark * spot.color.Shaded(Lerp(1, 0.62f, InverseLerp(crown - 0.8f, crown + 0.8f, spot.position.y)));
    });
    return InBark(wood.Add(trunk.Scars(form.scars)), form.grain);
}

/// A crown of few triangles, as wide as all clumps together. `heights` are the heights of its rings of vertices, as
/// shares of the crown's height.
Shape FarCrown(const TreeForm& form, int sides, const std::vector<float>& heights, float size, float light) {
    const Bounds bounds = form.CrownBounds();
    std::vector<Vec2> profile{{0, 0}};
    for (const float height : heights) {
        profile.emplace_back(1, height);
    }
    profile.emplace_back(0, 1);
    // Bends a unit shape, whose rings have a radius of 1 and whose ends lie on the axis, to the
    // clumps. The rings are twisted and made uneven. The two ends have no direction, so they go to
    // the middle of the crown and ignore `reach`.
    Shape crown = Lathe(profile, sides).Deform([&](Vec3 point) {
        const bool isRing = glm::length(Flat(point)) > 0.5f;
        const Vec3 way = Normalized(Euler(0, 140 * point.y, 0) * Flat(point));
        const float uneven = isRing ? std::sin(7 * way.x + 4 * way.z + 9 * point.y) : 0;
        const float height = Lerp(bounds.min.y, bounds.max.y, point.y + 0.07f * uneven);
        float reach = 0;
        for (const Clump& clump : form.clumps) {
            // Treats the clump as an ellipsoid and finds its half-width at this height. With a
            // radius of 1.7 m, `up` = 0.6 gives 1.7 * 0.8 = 1.36 m. Above or below the clump the
            // root is 0, and only its centre counts. The farthest clump along `way` sets the
            // reach.
            const float up = (height - clump.y) / (clump.w * form.stretch);
            reach = std::max(reach, glm::dot(way, Vec3(clump)) + clump.w * std::sqrt(std::max(1 - up * up, 0.0f)));
        }
        return (isRing ? way * (size * (1 - 0.1f * uneven) * reach) : Flat(bounds.Center())) + Axis::Up * height;
    });
    return Softened(Foliage(crown, form.leaves.Shaded(light)));
}

// `form` needs at least one clump, with the top one first.
Species Broadleaf(std::string name, const TreeForm& form) {
    constexpr float FromMiddle = 26;     // m
    constexpr float FromFar = 70;        // m
    constexpr float FromFarther = 190;   // m
    constexpr float FromFarthest = 300;  // m
    constexpr std::size_t MostShades = 5;
    const float top = form.clumps.front().y * 0.6f;
    const Shape stem = InBark(Stem(form, 4, top), form.grain);
    const auto leaves = [&](int count, float size) { return SpraysOn(form, count, size * form.spraySize); };
    // A few sprays form the outline around a core of few triangles, which alone would look like a lozenge.
    const auto farTree = [&](TreeForm leafy, int sides, int sprays, float size, float stemRadius) {
        // This outline is not drawn. It only gives the sprays a surface to lie on.
        const Shape outline = FarCrown(leafy, 6, {0.25f, 0.78f}, 0.9f, 1);
        const Vec3 middle = form.CrownBounds().Center();
        const Vec3 extents = form.CrownBounds().Extents();
        // Moved to the origin and back, so that the core shrinks about its own middle and does not
        // sink. A triangle fills less of a circle, so the core with three sides shrinks less.
        const Shape core =
            FarCrown(leafy, sides, {0.45f}, 1, 0.85f).Move(-middle).Scale(Vec3(sides == 3 ? 0.9f : 0.76f)).Move(middle);
        // `leafy` is a copy, so the near mesh keeps its own ruffle.
        leafy.ruffle = 0.25f;
        std::vector<Spray> leaves = LaidOn(outline, SpraysAround(leafy, outline, sprays, size));
        for (Spray& spray : leaves) {
            // Sprays are moved inward, because those seen edge-on would hang in the air beside the crown.
            const float reach = glm::length((spray.center - middle) / extents);
            // A `reach` of 1 lies on the ellipsoid that fits the crown's bounds. Sprays of size
            // 5.5 are drawn in to 1 - 0.275 = 0.725 of it, and those already inside stay where
            // they are.
            spray.center = Lerp(middle, spray.center, std::min((1 - 0.05f * size) / reach, 1.0f));
            KeepBelow(middle.y + extents.y, spray);
        }
        const Shape solid = InLeafMaterial(core).Add(Stem(leafy, 3, top, stemRadius));
        return LitFromAbove(AllInLeafMaterial(*WithSprays(solid, leaves, form.leaf), form.leaf), 0.42f);
    };
    TreeForm warm = form;
    warm.leaves = form.leaves * AgainstHaze;
    // From afar a thin trunk, or one as pale as the sky, would vanish, and the crown would seem to float. So the
    // farthest form has a thicker and darker trunk.
    TreeForm dim = warm;
    dim.bark = Lerp(form.bark, form.leaves.Shaded(0.6f), 0.65f);
    std::vector<Shade> shades;
    // Clumps after the fifth cast no shadow, so the ones that matter most to it must come first.
    for (const Clump& clump : form.clumps | std::views::take(MostShades)) {
        shades.push_back({Vec3(clump), form.RadiiOf(clump)});
    }
    const MeshRef shade = ShadeMesh(Stem(form, 3, top), shades);
    // The first distant form has 36% of the sprays at 1.55 times the size, which cover about 0.36
    // * 2.4 = 0.86 of the area. The percentage is multiplied before the division, because 36 / 100
    // alone would be 0 in integers.
    return {.name = std::move(name),
            .mesh = WithSprays(Wood(form).Add(Core(form, form.CoreSize(), 5)), leaves(form.sprays, 1), form.leaf),
            .distantMeshes = {{WithSprays(Core(form, (form.isAiry ? 1.5f : 1.06f) * form.CoreSize(), 4).Add(stem),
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

/// A bare tree: boughs of one or two pieces that grow from the middle of a crooked trunk.
MeshRef BareTree(int sides, int boughPieces) {
    constexpr float Radius = 0.27f;  // m
    constexpr float Height = 6;      // m
    // The points must rise, because the search below finds the piece of trunk at a given height.
    // The boughs start at 1.9 m to 4.1 m, well between the ends, so there is a point on either
    // side.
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
        // With two pieces nothing is erased. With one, the middle point goes and the bough is
        // straight. Other counts do not fit this path of three points.
        path.erase(path.begin() + 1, path.end() - boughPieces);
        // The bough is turned while its root is still at the origin, and only then moved to the
        // trunk. Otherwise it would swing away from it.
        tree.Add(TaperedTube(path, Radius * Lerp(0.62f, 0.2f, height / Height), 0.012f, 3)
                     .Rotate({0, 137.0f * static_cast<float>(bough), 0})
                     .Move(Lerp(below, *above, InverseLerp(below.y, above->y, height))));
    }
    tree.PaintCorners([](const Shape::Spot& spot) {
        return Color::Hex(0x7A6F62).Shaded(Lerp(0.72f, 1.12f, InverseLerp(-0.2f, 4, spot.position.y)));
    });
    return InBark(tree).ToSharedMesh();
}

}  // namespace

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
                                                         // The last two clumps, between the others, cast no shadow.
                                                         .clumps = {{0.1f, 8.8f, 0, 0.8f},
                                                                    {-0.6f, 7, -0.2f, 1},
                                                                    {0.9f, 6.2f, -0.5f, 1.05f},
                                                                    {-0.9f, 5.6f, 0.7f, 1.1f},
                                                                    {-0.5f, 4.7f, -1, 1},
                                                                    {0.5f, 7.6f, 0.3f, 0.95f},
                                                                    {0.4f, 5, 1, 0.95f}}});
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

// Both side clumps are so low that their boughs meet the lower limit in Wood and start at 1.3 -
// 0.35 = 0.95 m. Broadleaf sets no draw distance, so it is set on the result.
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

}  // namespace Content::Maps
