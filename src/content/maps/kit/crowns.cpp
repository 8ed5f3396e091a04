/*
 * Turns a TreeForm, whose crown is a set of rounded clumps, into solid masses and leaf sprays.
 * Core chains Masses, Foliage, Softened and InLeafMaterial into a finished solid. SpraysOn spreads
 * sprays over the clumps themselves, while SpraysAround fits them to a given mass, and both build
 * them through SprayAt. LaidOn moves existing sprays onto a mass. The last two functions adjust
 * finished mesh data.
 */
#include "content/maps/kit/crowns.h"

#include "engine/mesh/primitives.h"

namespace Content::Maps {
namespace {

constexpr float UnderLeafTexture = 1.28f;  ///< brightens the solid parts of crowns, which the leaves' texture darkens

/// Makes a spray at a place where the crown's surface faces `outward`.
Spray SprayAt(const TreeForm& form, Vec3 center, Vec3 outward, float size, int seed, float shade = 1) {
    const Bounds bounds = form.CrownBounds();
    const Vec3 astray(Vary(seed, 1, -1, 1), Vary(seed, 2, -1, 1), Vary(seed, 3, -1, 1));
    // With a `ruffle` of 0 a spray faces exactly outward.
    const Vec3 facing = Normalized(outward + astray * form.ruffle);
    const Vec3 growth = outward * 0.3f + Axis::Up * form.rise +
                        Vec3(Vary(seed, 4, -1, 1), Vary(seed, 5, -1, 1), Vary(seed, 6, -1, 1)) * 0.6f;
    // Half comes from the height in the crown and half from how far the surface faces up: 1 at the
    // top facing up, 0.5 halfway up facing sideways, 0 at the bottom facing down.
    const float sunlit = 0.5f * InverseLerp(bounds.min.y, bounds.max.y, center.y) + 0.5f * (0.5f + 0.5f * outward.y);
    const Color color = LeafColor(form.leaves, sunlit).Shaded(shade * Vary(seed, 7, 1.17f, 1.24f));
    // Taking away the part of `growth` along `facing` leaves the tip at a right angle to it, in
    // the plane of the spray. KeepBelow relies on this.
    return {.center = center,
            .facing = facing,
            .tip = Normalized(growth - facing * glm::dot(growth, facing)),
            // The normal depends mostly on the place in the crown, so that the crown has a lit and a shaded side.
            .light = Normalized(outward * 0.6f + Normalized((center - bounds.Center()) / bounds.Size()) * 0.6f +
                                Axis::Up * (form.isAiry ? 1.2f : 0.6f)),
            .size = size * Vary(seed, 8, 0.8f, 1.2f),
            .root = color.Shaded(0.74f),
            .end = color.Shaded(1.14f)};
}

/// Finds the approximate nearest point on the surface of a mass of leaves.
class Outside {
public:
    // Only corner points are searched, so the faces are first divided finely enough for the
    // nearest one to be close. The caller's shape stays as it is.
    explicit Outside(Shape mass) : points(mass.Subdivide(0.4f).points) {}

    Vec3 NearestTo(Vec3 place) const {
        // Looks at every point on each call. The mass must have at least one.
        return std::ranges::min_element(points, {},
                                        [&](const Shape::Point& point) { return glm::distance(point.position, place); })
            ->position;
    }

private:
    std::vector<Shape::Point> points;
};

}  // namespace

Bounds TreeForm::CrownBounds() const {
    Bounds bounds;
    for (const Clump& clump : clumps) {
        bounds.Add(Vec3(clump) - RadiiOf(clump));
        bounds.Add(Vec3(clump) + RadiiOf(clump));
    }
    return bounds;
}

// Walks inward from beyond the bounds, so it finds the outermost surface and not a gap between
// clumps. `way` must have length 1. If no clump lies on the way, the result is close to the middle
// of the crown.
Vec3 TreeForm::SurfaceAt(Vec3 way) const {
    constexpr float Step = 0.05f;  // m
    const Bounds bounds = CrownBounds();
    const Vec3 middle = bounds.Center();
    float reach = glm::length(bounds.Size());
    while (reach > Step &&
           std::ranges::none_of(clumps, [&](const Clump& clump) { return DepthIn(clump, middle + way * reach) < 1; })) {
        reach -= Step;
    }
    return middle + way * reach;
}

// Shifts from a dim, cool tint at 0 to a bright, warm one at 1.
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

// Multiplies the colours that are there, so it belongs after all painting and must run only once.
Shape InLeafMaterial(Shape solid) {
    return solid.PaintCorners([](const Shape::Spot& spot) { return spot.color.Shaded(UnderLeafTexture); })
        .UseMaterial(1);
}

Shape Masses(const TreeForm& form, float size, int sides) {
    const std::vector<Vec2> ball{{0, -1}, {0.92f, -0.45f}, {0.92f, 0.45f}, {0, 1}};
    const std::vector<Vec2> profile = form.isAiry ? std::vector<Vec2>{{0, -0.45f}, {1, 0}, {0, 1}} : ball;
    Shape masses;
    for (int index = 0; index < std::ssize(form.clumps); ++index) {
        const Clump clump = form.clumps[index];
        // Turned before the uneven scaling, so only the facets turn. Afterwards, the turn would
        // swing the clump's own shape out of place.
        masses.Add(Lathe(profile, sides)
                       .Rotate({0, Vary(index, 1, 0, 90), 0})
                       .Scale(form.RadiiOf(clump) * size)
                       .Move(Vec3(clump)));
    }
    return masses;
}

// `size` is in the same unit as `form.spraySize`, whereas SpraysAround takes a factor of it.
std::vector<Spray> SpraysOn(const TreeForm& form, int count, float size) {
    float area = 0;
    for (const Clump& clump : form.clumps) {
        area += clump.w * clump.w;
    }
    // Larger sprays reach farther out, so their centres lie deeper.
    const float depth = 0.06f + 0.08f * (size / form.spraySize - 1);
    std::vector<Spray> sprays;
    int seed = 0;
    for (const Clump& clump : form.clumps) {
        // Shares follow the square of the radius, like surface area: of 100 sprays, clumps with w
        // of 2 and 1 get 80 and 20. Rounding can make the total differ from `count`.
        const float share = std::round(static_cast<float>(count) * clump.w * clump.w / area);
        for (float turn = 0; turn < share; ++turn, ++seed) {
            // Equal steps in height cover equal areas of a sphere, so the sprays do not bunch at
            // the poles.
            const float level = Lerp(form.isAiry ? -0.78f : -0.9f, 0.97f, (turn + 0.5f) / share);
            const Vec3 way =
                Euler(Degrees(-std::asin(level)), GoldenAngle * static_cast<float>(seed), 0) * Axis::Forward;
            const Vec3 center = Vec3(clump) + way * form.RadiiOf(clump) * (Vary(seed, 0, 0.9f, 0.98f) - depth);
            float crowding = 0;
            for (const Clump& other : form.clumps) {
                // 0 outside a depth of 1.5 in another clump, and 1 from 0.8 inward. Sprays buried
                // that deep are left out, and those partly buried are darkened.
                crowding = std::max(crowding, other == clump ? 0 : SmoothStep(1.5f, 0.8f, form.DepthIn(other, center)));
            }
            if (crowding < 0.96f) {
                // Dividing by the radii gives the normal of an ellipsoid, which differs from `way`
                // on a flattened clump.
                const Vec3 outward = Normalized(way / form.RadiiOf(clump));
                Spray& spray = sprays.emplace_back(SprayAt(form, center, outward, size, seed, 1 - 0.3f * crowding));
                // The more a spray leans, the deeper it lies. Otherwise, its edge would stick out of the crown like a
                // loose leaf.
                const float lean = glm::length(glm::cross(spray.facing, outward));
                spray.center -= outward * ((form.isAiry ? 0.1f : 0.2f) * spray.size * lean);
            }
        }
    }
    return sprays;
}

// Works out how far the spray's highest corner rises above its centre, for unit vectors at right
// angles. With the tip straight up that is 0.64 of the size. Lying sideways and upright, it is
// 0.55. It only ever lowers a spray.
void KeepBelow(float top, Spray& spray) {
    const float aside = std::abs(glm::cross(spray.tip, spray.facing).y);
    const float rise = spray.size * std::max(0.64f * spray.tip.y, 0.55f * aside - 0.36f * spray.tip.y);
    spray.center.y = std::min(spray.center.y, top - rise);
}

std::vector<Spray> SpraysAround(const TreeForm& form, const Shape& mass, int count, float size) {
    const Bounds bounds = form.CrownBounds();
    const Outside outside(mass);
    const float top = mass.ComputeBounds().max.y + 0.3f;
    std::vector<Spray> sprays;
    for (int index = 0; index < count; ++index) {
        const float level = Lerp(-0.9f, 1, (static_cast<float>(index) + 0.5f) / static_cast<float>(count));
        const Vec3 way = Euler(Degrees(-std::asin(level)), GoldenAngle * static_cast<float>(index), 0) * Axis::Forward;
        const Vec3 edge = form.SurfaceAt(Normalized(way * bounds.Size()));
        // Sprays stay close to the mass, or they would hang in the air beside it.
        const Vec3 center = Lerp(bounds.Center(), outside.NearestTo(edge), Vary(index, 0, 0.86f, 1.02f));
        // Sprays face more sideways than the surface does, because from far away one sees little of what faces the sky.
        const Vec3 outward = Normalized(way / bounds.Size() * Vec3(1, 0.35f, 1));
        Spray& spray = sprays.emplace_back(SprayAt(form, center, outward, size * form.spraySize, index));
        // Slides high sprays back along their tips, and must come before KeepBelow, which needs
        // the final centre.
        spray.center -= spray.tip * (spray.size * Lerp(0, 0.4f, level));
        KeepBelow(top, spray);
    }
    return sprays;
}

std::vector<Spray> LaidOn(const Shape& mass, std::vector<Spray> sprays) {
    const Outside outside(mass);
    const Bounds bounds = mass.ComputeBounds();
    for (Spray& spray : sprays) {
        spray.center = outside.NearestTo(spray.center);
        // Full size at the middle of the mass, 0.7 at its top. Comes before KeepBelow, whose
        // result depends on the size.
        spray.size *= Lerp(1, 0.7f, InverseLerp(bounds.Center().y, bounds.max.y, spray.center.y));
        KeepBelow(bounds.max.y + 0.15f, spray);
    }
    return sprays;
}

Shape Softened(Shape shape) {
    std::vector<std::optional<Color>> colors(shape.points.size());
    for (Shape::Face& face : shape.faces) {
        for (Shape::Corner& corner : face.Corners()) {
            std::optional<Color>& color = colors[corner.point];
            // The first corner to reach a point sets its colour, and later corners take it over,
            // so no seam shows between faces.
            color = corner.color = color.value_or(corner.color);
        }
    }
    return shape.Smooth(180);
}

Shape Core(const TreeForm& form, float size, int sides) {
    return InLeafMaterial(Softened(Foliage(Masses(form, size, sides), form.leaves.Shaded(0.8f))));
}

// A share of 0 keeps the normals and 1 turns them all straight up.
MeshRef LitFromAbove(MeshData mesh, float share) {
    for (Vertex& vertex : mesh.vertices) {
        vertex.normal = Normalized(Lerp(vertex.normal, Axis::Up, share));
    }
    return std::make_shared<const MeshData>(std::move(mesh));
}

// Gives the vertices of section 0 one opaque spot of the leaf texture, so that it cuts no holes in
// them. Then section 1 takes over all indices and section 0 is left empty. The loop expects the
// indices of section 0 to come first.
MeshData AllInLeafMaterial(MeshData mesh, Leaf leaf) {
    const Vec2 opaque = OpaqueSpot(leaf);
    const MeshSection solid = mesh.Section(0);
    for (std::uint32_t index = 0; index < solid.indexCount; ++index) {
        mesh.vertices[mesh.indices[index]].uv = opaque;
    }
    mesh.sections = {{0, 0}, {0, static_cast<std::uint32_t>(mesh.indices.size())}};
    return mesh;
}

}  // namespace Content::Maps
