/*
 * Fills props with painted shapes, colliders, camera blockers and light sources, which Scenery
 * later turns into meshes and entities. The free functions make the shapes, settle which way their
 * faces look and drop hidden sides; Show then appends a shape to the list of one range. Order
 * counts: Shelter and SetMaxStoppedMass change only what the prop holds when they are called, and
 * Add copies a part as it stands at that moment.
 */
#include "content/maps/kit/prop.h"

#include "engine/mesh/noise.h"
#include "engine/mesh/primitives.h"
#include "engine/physics/collision_geometry.h"

namespace Content::Maps {
namespace {

/// `look` goes to the shader: the line's thickness, and then 1 for a line on the ground or 0 for one in the air.
Shape Line(Vec3 from, Vec3 to, Color color, Vec2 look) {
    Shape line;
    // Both ends appear twice, so the quad has no area until the shader widens it. WireMesh reads
    // corner 0 as the start and corner 2 as the end, so this order must stay.
    for (const Vec3& end : {from, from, to, to}) {
        line.AddPoint(end);
    }
    line.AddQuad(0, 1, 2, 3);
    return line.Paint(color).MapUv([&](Vec3) { return look; });
}

}  // namespace

const char* NameOf(Surface surface) {
    // In the order of Surface, whose value is the index. A new surface needs an entry here and in
    // PatternOf.
    constexpr std::array Names = {"Dirt", "Concrete", "Metal", "Wood"};
    return Names[static_cast<int>(surface)];
}

Prop& Prop::Show(Range range, const Shape& shape) {
    At(range).Add(shape);
    return *this;
}

Prop& Prop::Collide(Vec3 corner, Vec3 opposite, Surface surface) {
    // The corners may come in any order: (1, 2, 1) and (-1, 0, -1) give a box of size (2, 2, 2)
    // around (0, 1, 0).
    solids.push_back({{ColliderShape::Box(glm::abs(opposite - corner)), (corner + opposite) / 2.0f}, surface});
    return *this;
}

Prop& Prop::Collide(const Shape& shape, Surface surface) {
    std::vector<Vec3> points;
    for (const Shape::Point& point : shape.points) {
        points.push_back(point.position);
    }
    // The points are already in the prop's axes, so the hull needs no position. It also fills any
    // dents in the shape.
    solids.push_back({{ColliderShape::Convex(std::make_shared<ConvexHull>(points))}, surface});
    return *this;
}

Prop& Prop::Slab(Range range, Vec3 corner, Vec3 opposite, Color color, Surface surface) {
    return Show(range, Block(corner, opposite, color)).Collide(corner, opposite, surface);
}

Prop& Prop::Strut(Vec3 from, Vec3 to, float thickness, Color color) {
    // At 0.9 of the thickness the wire stays hidden inside the bar up close: for 0.1 m it reaches
    // 0.045 m from the axis, and the bar's sides lie at 0.05 m.
    return Near(Bar(from, to, thickness, color)).Show(Range::Wire, Wire(from, to, 0.9f * thickness, color));
}

Prop& Prop::Spar(Vec3 from, Vec3 to, float thickness, Color color) {
    constexpr float Side = 0.75f;  // makes the wire as dark as the bar's sides, because wires are lit like level ground
    return Middle(Bar(from, to, thickness, color)).Show(Range::Mast, Wire(from, to, thickness, color.Shaded(Side)));
}

Prop& Prop::Cover(Vec2 footprint, Surface surface) {
    constexpr float Sunk = 0.1f;  // m
    const Vec2 half = footprint / 2.0f;
    Collide({-half.x, -Sunk, -half.y}, {half.x, CoverHeight, half.y}, surface);
    // Collide has just appended the box, so it is the last solid.
    solids.back().role = SolidRole::Cover;
    return *this;
}

Prop& Prop::SetMaxStoppedMass(float mass) {
    for (Solid& solid : solids) {
        // This also overwrites the limits of solids that came in with a part through Add.
        solid.maxStoppedMass = mass;
    }
    return *this;
}

Prop& Prop::BlockCameras(Vec3 corner, Vec3 opposite) {
    cameraBlockers.push_back({ColliderShape::Box(glm::abs(opposite - corner)), (corner + opposite) / 2.0f});
    return *this;
}

Prop& Prop::Emit(Source::Kind kind, Vec3 position, float size) {
    sources.push_back({kind, position, size});
    return *this;
}

Prop& Prop::Shelter() {
    // Stains and wires are left out because their alpha is their opacity. An alpha below 1 also
    // makes MarkSlimBars pass over these faces.
    for (const Range range : OpaqueRanges) {
        for (Shape::Face& face : At(range).faces) {
            for (Shape::Corner& corner : face.Corners()) {
                corner.color.a = Sheltered;
            }
        }
    }
    return *this;
}

// `part` must be another prop, because the loops append to this prop's lists while they read those
// of `part`. The pose's rotation stands on the left, so that a solid turns first by its own
// rotation and then with the whole part.
Prop& Prop::Add(const Prop& part, const Pose& pose) {
    const Mat4 matrix = Compose(pose.position, pose.rotation);
    for (int range = 0; range < RangeCount; ++range) {
        shapes[range].Add(Shape(part.shapes[range]).Apply(matrix));
    }
    for (Solid solid : part.solids) {
        solid.placed.position = pose.Point(solid.placed.position);
        solid.placed.rotation = pose.rotation * solid.placed.rotation;
        solids.push_back(std::move(solid));
    }
    for (PlacedShape blocker : part.cameraBlockers) {
        blocker.position = pose.Point(blocker.position);
        blocker.rotation = pose.rotation * blocker.rotation;
        cameraBlockers.push_back(std::move(blocker));
    }
    for (const Source& source : part.sources) {
        sources.push_back({source.kind, pose.Point(source.position), source.size});
    }
    for (const LitRoom& room : part.rooms) {
        rooms.push_back({pose * room.middle, room.halfSize});
    }
    for (const Pose& hinge : part.doorHinges) {
        doorHinges.push_back(pose * hinge);
    }
    return *this;
}

Prop& Prop::Add(const Prop& part, Vec3 position, float yaw) {
    return Add(part, Pose{position, Euler(0, yaw, 0)});
}

Shape Block(Vec3 corner, Vec3 opposite, Color color, float bevel) {
    return BoxBetween(corner, opposite, bevel).Paint(color);
}

Shape Standing(Vec3 size, Color color, float bevel) {
    // The box is made around the origin, so half its height lifts its bottom to y = 0. Only faces
    // that look almost straight down go: one tilted by 45° has a normal.y of -0.71 and stays.
    return Box(size, bevel).Move({0, size.y / 2, 0}).Paint(color).RemoveFaces([](const Shape::Spot& spot) {
        return spot.normal.y < -0.99f;
    });
}

Shape AgainstWall(Vec3 size, Color color) {
    return Standing(size, color).Move({0, 0, size.z / 2}).RemoveFaces([](const Shape::Spot& spot) {
        return spot.normal.z < -0.99f;
    });
}

Shape Panel(std::vector<Vec3> corners, Vec3 outward, Color color) {
    // Only the sign counts, so `outward` may be rough and of any length. The first three corners
    // decide, so they must not lie in a line. For (0, 0, 0), (1, 0, 0), (1, 0, 1) the cross
    // product is (0, -1, 0), so with Axis::Up the list is reversed.
    if (glm::dot(glm::cross(corners[1] - corners[0], corners[2] - corners[0]), outward) < 0) {
        std::ranges::reverse(corners);
    }
    if (corners.size() != 4) {
        return Polygon(corners).Paint(color);
    }
    // One quad, because Speckle would give two triangles different shades.
    Shape quad;
    for (const Vec3& corner : corners) {
        quad.AddPoint(corner);
    }
    quad.AddQuad(0, 1, 2, 3);
    return quad.Paint(color);
}

Shape Plate(Vec2 corner, Vec2 opposite, float z, Color color) {
    return Panel({{corner, z}, {opposite.x, corner.y, z}, {opposite, z}, {corner.x, opposite.y, z}}, Axis::Forward,
                 color);
}

Shape Mat(Vec2 corner, Vec2 opposite, float height, Color color) {
    return Panel({{corner.x, height, corner.y},
                  {opposite.x, height, corner.y},
                  {opposite.x, height, opposite.y},
                  {corner.x, height, opposite.y}},
                 Axis::Up, color);
}

Shape SoftMat(const Rect& inner, const Rect& outer, float height, Color color) {
    Shape mat = Mat(inner.min, inner.max, height, color);
    // Indices 0 to 3 run round the rectangle: (min, min), (max, min), (max, max), (min, max).
    const auto corner = [height](const Rect& area, int index) {
        const bool isRight = index == 1 || index == 2;
        return Vec3(isRight ? area.max.x : area.min.x, height, index > 1 ? area.max.y : area.min.y);
    };
    for (int side = 0; side < 4; ++side) {
        const int next = (side + 1) % 4;
        const std::vector<Vec3> edge{corner(inner, side), corner(inner, next), corner(outer, next),
                                     corner(outer, side)};
        // Where both rectangles share this edge, the four corners lie in a line and the strip has
        // no area. The exact comparison works because the shared coordinate cancels to 0.
        if (glm::cross(edge[1] - edge[0], edge[2] - edge[0]) != Vec3(0)) {
            mat.Add(Panel(edge, Axis::Up, color).PaintCorners([&](const Shape::Spot& spot) {
                const Vec2 place = XZ(spot.position);
                // Clamping leaves only places within `inner` unchanged. If `inner` starts at x =
                // 1, an outer corner at x = 0 is moved to 1, so it differs and becomes
                // transparent.
                return color.WithAlpha(glm::clamp(place, inner.min, inner.max) == place ? color.a : 0);
            }));
        }
    }
    return mat;
}

Shape Bar(Vec3 from, Vec3 to, float thickness, Color color) {
    const Vec3 along = Normalized(to - from);
    return Beam(from, to, Vec2(thickness)).Paint(color).RemoveFaces([&](const Shape::Spot& spot) {
        return std::abs(glm::dot(spot.normal, along)) > 0.99f;
    });
}

Shape Wire(Vec3 from, Vec3 to, float thickness, Color color) {
    return Line(from, to, color, {thickness, 0});
}

Shape Stripe(Vec3 from, Vec3 to, float width, Color color) {
    return Line(from, to, color, {width, 1});
}

Shape Cable(Vec3 from, Vec3 to, float sag, float thickness, Color color) {
    constexpr int Pieces = 6;
    const auto point = [&](int index) {
        const float share = static_cast<float>(index) / Pieces;
        // The factor 4 makes `sag` the drop at the middle, while both ends stay in place. A sag of
        // 0.6 m lowers point 1 by 0.33 m and point 3 by 0.6 m.
        return Lerp(from, to, share) - Axis::Up * (4 * sag * share * (1 - share));
    };
    Shape cable;
    for (int index = 0; index < Pieces; ++index) {
        cable.Add(Wire(point(index), point(index + 1), thickness, color));
    }
    return cable;
}

int SeedOf(float length) {
    // Whole millimetres, so 3.25 m gives 3250. Lengths that round to the same millimetre share
    // their flaws.
    return RoundToInt(length * 1000);
}

float Vary(int seed, int index, float low, float high) {
    // The same seed and index give the same share of any range, so flaws that should vary
    // independently need different indices.
    return Lerp(low, high, HashToUnit(seed, index, 0));
}

}  // namespace Content::Maps
