/*
 * Builds meshes by adding points and joining them with faces. Lathed, swept and extruded shapes
 * first become a list of cross-sections, which Loft skins with bands and closes with lids; boxes
 * and the faceted ball place their points directly. Builders of closed shapes need not care which
 * way they look, because a last step turns the faces outward, either all together by the sign of
 * the volume or one by one by the direction from the origin. Sheet and Polygon have no inside and
 * keep the winding of their points. Smoothing and placement follow once the faces are turned.
 */
#include "engine/mesh/primitives.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace Engine {
namespace {

// Neighbouring faces are shaded as one surface if the angle between them is smaller than this (degrees).

/// For round shapes: rods with six sides are still shaded round, and the rims of lids stay sharp.
constexpr float RoundSmoothAngle = 62;
/// For lathed shapes with many sides: their shoulders and bevels stay sharp.
constexpr float TurnedSmoothAngle = 40;

using Indices = std::vector<std::uint32_t>;

// The indices keep the order of the path, so AddBand can join two loops corner by corner.
Indices AddPoints(Shape& shape, const Path& path) {
    Indices indices;
    for (const Vec3& position : path) {
        indices.push_back(shape.AddPoint(position));
    }
    return indices;
}

// Takes from `wish` its part along `direction`, which must have length 1. If the two are within
// about 2.6 degrees of parallel, too little would remain, so another axis steps in: (0, 1, 0) with
// itself as the wish gives (0, 0, 1).
Vec3 AnyPerpendicular(Vec3 direction, Vec3 wish) {
    constexpr float Parallel = 0.999f;
    if (std::abs(glm::dot(direction, glm::normalize(wish))) > Parallel) {
        wish = std::abs(direction.z) < Parallel ? Vec3(0, 0, 1) : Vec3(0, 1, 0);
    }
    return glm::normalize(wish - direction * glm::dot(direction, wish));
}

/// Covers a roughly flat loop of points with faces of the same winding.
void AddLid(Shape& shape, const Indices& loop) {
    // Positions are taken relative to the first corner, and the index wraps around to close the
    // loop.
    const auto at = [&](std::size_t i) {
        return shape.points[loop[i % loop.size()]].position - shape.points[loop[0]].position;
    };
    // The sum of the cross products points along the loop's normal even if the figure is concave,
    // where a single corner could mislead.
    Vec3 area{0};
    for (std::size_t i = 0; i < loop.size(); ++i) {
        area += glm::cross(at(i), at(i + 1));
    }
    // A tip of one point ends here without a lid, and so does a loop that has collapsed to a line.
    if (glm::length(area) == 0) {
        return;
    }
    const Vec3 normal = glm::normalize(area);
    const Vec3 up = AnyPerpendicular(normal, {0, 1, 0});
    Outline flat;
    for (std::size_t i = 0; i < loop.size(); ++i) {
        // These two axes and the normal are right-handed, so the flat figure runs counterclockwise
        // and its triangles keep the winding of the loop.
        flat.emplace_back(glm::dot(at(i), glm::cross(up, normal)), glm::dot(at(i), up));
    }
    for (const auto& [a, b, c] : Triangulate(flat)) {
        shape.AddTriangle(loop[a], loop[b], loop[c]);
    }
}

// Joins two closed loops with quads, or with a fan of triangles where one of them is a single
// point. The three cases wind the same way, which FaceOutward depends on.
void AddBand(Shape& shape, const Indices& from, const Indices& to) {
    const std::size_t count = std::max(from.size(), to.size());
    for (std::size_t i = 0; i < count; ++i) {
        const std::size_t next = (i + 1) % count;
        if (from.size() == 1) {
            shape.AddTriangle(from[0], to[next], to[i]);
        } else if (to.size() == 1) {
            shape.AddTriangle(from[i], from[next], to[0]);
        } else {
            shape.AddQuad(from[i], from[next], to[next], to[i]);
        }
    }
}

/// Turns the faces of a closed shape outward. If its volume comes out negative, they look inward.
void FaceOutward(Shape& shape) {
    // Sums the signed volumes of tetrahedra between the first point and the faces, each face split
    // into a fan. The result is six times the volume, but only its sign matters. The faces must
    // already agree in winding, because they are turned all together or not at all.
    float volume = 0;
    for (const Shape::Face& face : shape.faces) {
        const auto at = [&](int corner) {
            return shape.points[face.corners[corner].point].position - shape.points[0].position;
        };
        for (int corner = 2; corner < face.cornerCount; ++corner) {
            volume += glm::dot(at(0), glm::cross(at(corner - 1), at(corner)));
        }
    }
    if (volume < 0) {
        shape.TurnInsideOut();
    }
}

/// Turns the faces of a convex shape outward. The origin must lie inside it.
void FaceAwayFromOrigin(Shape& shape) {
    for (Shape::Face& face : shape.faces) {
        // Each face is judged by itself, so the builders may add faces in mixed windings.
        if (glm::dot(shape.Normal(face), shape.Center(face)) < 0) {
            std::ranges::reverse(face.Corners());
        }
    }
}

/// Returns cross-sections along a path. Their scale changes evenly from `startScale` to `endScale`.
std::vector<Path> SectionsAlong(const Outline& outline, const Path& path, Vec3 up, float startScale, float endScale) {
    std::vector<Path> sections;
    // The path needs at least two points, and neighbours must differ, or the directions and the
    // scale below would divide by zero.
    const std::size_t last = path.size() - 1;
    for (std::size_t i = 0; i <= last; ++i) {
        const Vec3 arriving = i > 0 ? glm::normalize(path[i] - path[i - 1]) : Vec3(0);
        const Vec3 leaving = i < last ? glm::normalize(path[i + 1] - path[i]) : Vec3(0);
        // Halfway between the two directions, so that a bend is mitred evenly. At an end one of
        // them is zero and the other decides. A path must not turn straight back, where the two
        // would cancel out.
        const Vec3 forward = glm::normalize(arriving + leaving);
        // Starting from the previous `up` instead of the original one is what keeps the sections
        // from twisting.
        up = AnyPerpendicular(forward, up);
        const Vec3 right = glm::cross(up, forward);
        const float scale = glm::mix(startScale, endScale, static_cast<float>(i) / static_cast<float>(last));
        Path& section = sections.emplace_back();
        // A scale of 0 gives a single point, which AddBand joins as a tip.
        for (const Vec2& corner : scale > 0 ? outline : Outline{Vec2(0)}) {
            section.push_back(path[i] + (right * corner.x + up * corner.y) * scale);
        }
    }
    return sections;
}

/// Bits 0, 1 and 2 of a corner's number select the high side of the box on x, y and z.
Vec3 CornerSigns(int corner) {
    // Corner 5 has bits 0 and 2 set, which gives (1, -1, 1).
    return glm::mix(Vec3(-1), Vec3(1), glm::bvec3(corner & 1, corner & 2, corner & 4));
}

// Adds 8 corner triangles, 6 sides and 12 bevelled edges, which make 44 triangles. Windings are
// mixed until Box turns the faces.
Shape BevelledBox(Vec3 half, float bevel) {
    // Each corner of the box becomes three points, one on each of the sides that meet there.
    Shape box;
    for (int corner = 0; corner < 8; ++corner) {
        for (int side = 0; side < 3; ++side) {
            // Set back by the bevel on two axes and full on the third: with half size 1 and bevel
            // 0.1, corner 7 gets (1, 0.9, 0.9) for side 0.
            Vec3 position = half - bevel;
            position[side] = half[side];
            box.AddPoint(position * CornerSigns(corner));
        }
    }
    // Must match the order in which the loops above add the points.
    const auto point = [](int corner, int side) { return static_cast<std::uint32_t>(corner * 3 + side); };
    for (int corner = 0; corner < 8; ++corner) {
        box.AddTriangle(point(corner, 0), point(corner, 1), point(corner, 2));
    }
    for (int axis = 0; axis < 3; ++axis) {
        const int second = (axis + 1) % 3;
        const int third = (axis + 2) % 3;
        const int along = 1 << axis;
        const int u = 1 << second;
        const int v = 1 << third;
        // The low and the high side across this axis.
        for (const int base : {0, along}) {
            box.AddQuad(point(base, axis), point(base + u, axis), point(base + u + v, axis), point(base + v, axis));
        }
        // The four edges parallel to this axis. Each bevel joins the points on the two sides that
        // meet there.
        for (const int edge : {0, u, v, u + v}) {
            box.AddQuad(point(edge, second), point(edge + along, second), point(edge + along, third),
                        point(edge, third));
        }
    }
    return box;
}

// Points have the numbers of their corners, so adding a bit moves to the neighbour on that axis.
// For x, base 0 gives the side 0, 2, 6, 4 and base 1 gives 1, 3, 7, 5.
Shape SharpBox(Vec3 half) {
    Shape box;
    for (int corner = 0; corner < 8; ++corner) {
        box.AddPoint(half * CornerSigns(corner));
    }
    for (int axis = 0; axis < 3; ++axis) {
        const std::uint32_t u = 1u << ((axis + 1) % 3);
        const std::uint32_t v = 1u << ((axis + 2) % 3);
        for (const std::uint32_t base : {0u, 1u << axis}) {
            box.AddQuad(base, base + u, base + u + v, base + v);
        }
    }
    return box;
}

Shape Icosahedron() {
    constexpr float Golden = std::numbers::phi_v<float>;
    constexpr float EdgeLength = 2;
    Shape ball;
    for (const float first : {-1.0f, 1.0f}) {
        for (const float second : {-Golden, Golden}) {
            AddPoints(ball, {{0, first, second}, {first, second, 0}, {second, 0, first}});
        }
    }
    const auto joined = [&](std::uint32_t a, std::uint32_t b) {
        // Neighbours are 2 apart and the next nearest points about 3.24, so the 10 percent only
        // absorbs rounding.
        return glm::distance(ball.points[a].position, ball.points[b].position) < EdgeLength * 1.1f;
    };
    for (std::uint32_t a = 0; a < ball.points.size(); ++a) {
        for (std::uint32_t b = 0; b < a; ++b) {
            // With c < b < a, each of the 20 triangles is found once.
            for (std::uint32_t c = 0; c < b; ++c) {
                if (joined(a, b) && joined(b, c) && joined(c, a)) {
                    ball.AddTriangle(a, b, c);
                }
            }
        }
    }
    FaceAwayFromOrigin(ball);
    return ball;
}

/// Splits every triangle into four.
Shape Quartered(const Shape& whole) {
    Shape split;
    split.points = whole.points;
    // Two triangles that share an edge get the same middle point. The exact comparison works
    // because the sum of two ends does not depend on their order. New points go to the end, so the
    // old indices stay valid.
    const auto middle = [&](std::uint32_t a, std::uint32_t b) {
        const Vec3 position = (split.points[a].position + split.points[b].position) / 2.0f;
        const auto known = std::ranges::find(split.points, position, &Shape::Point::position);
        return known == split.points.end() ? split.AddPoint(position)
                                           : static_cast<std::uint32_t>(known - split.points.begin());
    };
    for (const Shape::Face& face : whole.faces) {
        const std::uint32_t a = face.corners[0].point;
        const std::uint32_t b = face.corners[1].point;
        const std::uint32_t c = face.corners[2].point;
        const std::array middles{middle(a, b), middle(b, c), middle(c, a)};
        // All four keep the winding of the whole triangle, so a shape that faces outward still
        // does. Faces must be triangles.
        split.AddTriangle(a, middles[0], middles[2]);
        split.AddTriangle(b, middles[1], middles[0]);
        split.AddTriangle(c, middles[2], middles[1]);
        split.AddTriangle(middles[0], middles[1], middles[2]);
    }
    return split;
}

// A radius of 0 becomes a single point, which Loft treats as a tip.
std::vector<Path> TurnedSections(const std::vector<Vec2>& profile, int sides) {
    std::vector<Path> sections;
    for (const Vec2& step : profile) {
        const Vec3 center(0, step.y, 0);
        sections.push_back(step.x > 0 ? Section(EllipseOutline(Vec2(step.x), sides), Along::Y, center) : Path{center});
    }
    return sections;
}

}  // namespace

Shape Box(Vec3 size, float bevel) {
    constexpr float MostOfAHalf = 0.95f;
    const Vec3 half = glm::abs(size) / 2.0f;
    // Stays below the smallest half, so that no side shrinks to nothing: a box 0.2 thick gets a
    // bevel of at most 0.095.
    bevel = std::min(bevel, MostOfAHalf * std::min({half.x, half.y, half.z}));
    Shape box = bevel > 0 ? BevelledBox(half, bevel) : SharpBox(half);
    FaceAwayFromOrigin(box);
    return box;
}

Shape BoxBetween(Vec3 corner, Vec3 opposite, float bevel) {
    // The difference may be negative on some axes; Box takes its absolute value.
    return Box(opposite - corner, bevel).Move((corner + opposite) / 2.0f);
}

Shape Beam(Vec3 from, Vec3 to, Vec2 section, float bevel) {
    const Vec3 forward = glm::normalize(to - from);
    const Vec3 up = AnyPerpendicular(forward, {0, 1, 0});
    // The box is built along z and then turned. The axes are right-handed, so nothing is mirrored
    // and the faces stay outward. The two ends must differ.
    const Mat4 placement(Vec4(glm::cross(up, forward), 0), Vec4(up, 0), Vec4(forward, 0), Vec4((from + to) / 2.0f, 1));
    return Box({section, glm::distance(from, to)}, bevel).Apply(placement);
}

Shape Lathe(const std::vector<Vec2>& profile, int sides) {
    constexpr int FewSides = 10;
    // Six sides meet at 60 degrees, just within the round limit. From ten sides on they meet at 36
    // degrees or less, so the lower limit still smooths them while a bevel of 45 degrees stays
    // sharp.
    return Loft(TurnedSections(profile, sides)).Smooth(sides < FewSides ? RoundSmoothAngle : TurnedSmoothAngle);
}

Shape Cylinder(float radius, float height, int sides, float bevel) {
    const float top = height / 2;
    if (bevel <= 0) {
        return Lathe({{radius, -top}, {radius, top}}, sides);
    }
    // The bevel is used as given, so it must be smaller than the radius and than half the height.
    return Lathe({{radius - bevel, -top}, {radius, bevel - top}, {radius, top - bevel}, {radius - bevel, top}}, sides);
}

Shape Rod(Vec3 from, Vec3 to, float radius, int sides) {
    return Cone(from, to, radius, radius, sides);
}

Shape Cone(Vec3 from, Vec3 to, float fromRadius, float toRadius, int sides) {
    // A radius of 0 at either end makes a pointed tip.
    return TaperedTube({from, to}, fromRadius, toRadius, sides);
}

Shape Ellipsoid(Vec3 radii, int sides, int bands) {
    // Half a unit circle from pole to pole. With 6 bands the first ring lies at 30 degrees, with
    // radius 0.5. The poles are written out because a rounded sine could leave a tiny ring there
    // instead of a tip.
    std::vector<Vec2> profile{{0, -1}};
    for (int band = 1; band < bands; ++band) {
        const float angle = Pi * static_cast<float>(band) / static_cast<float>(bands);
        profile.emplace_back(std::sin(angle), -std::cos(angle));
    }
    profile.emplace_back(0, 1);
    // Smoothing follows the scaling, which changes the angles between faces.
    return Lathe(profile, sides).Scale(radii).Smooth(90);
}

Shape FacetedBall(Vec3 radii, int detail) {
    Shape ball = Icosahedron();
    for (int i = 0; i < detail; ++i) {
        ball = Quartered(ball);
    }
    // Splitting leaves the new points on the flat faces of the first solid; only this step moves
    // them out to the sphere and then to the radii.
    return ball.Deform([&](Vec3 position) { return glm::normalize(position) * radii; });
}

// Uses the tube's outline as a closed profile, so the last ring joins the first and no lids are
// needed. `radius` must exceed `tubeRadius`, or rings would shrink to points. The origin lies
// outside the tube, so the volume has to decide which way is out.
Shape Torus(float radius, float tubeRadius, int sides, int tubeSides) {
    Shape torus;
    std::vector<Indices> loops;
    for (const Path& section :
         TurnedSections(Placed(EllipseOutline(Vec2(tubeRadius), tubeSides), {radius, 0}), sides)) {
        loops.push_back(AddPoints(torus, section));
    }
    for (std::size_t i = 0; i < loops.size(); ++i) {
        AddBand(torus, loops[i], loops[(i + 1) % loops.size()]);
    }
    FaceOutward(torus);
    return torus.Smooth(RoundSmoothAngle);
}

Shape Extrude(const Outline& outline, Along axis, float thickness, float bevel) {
    const auto section = [&](const Outline& figure, float offset) {
        Vec3 center{0};
        center[static_cast<int>(axis)] = offset;
        return Section(figure, axis, center);
    };
    const float half = thickness / 2;
    if (bevel <= 0) {
        return Loft({section(outline, -half), section(outline, half)});
    }
    // Inset keeps the number and order of corners, as the bands between lid and outline require.
    const Outline lid = Inset(outline, bevel);
    // The two bevels meet or would overlap, so a single full section in the middle replaces the
    // two.
    if (bevel >= half) {
        return Loft({section(lid, -half), section(outline, 0), section(lid, half)});
    }
    // With thickness 1 and bevel 0.1 the sections lie at -0.5, -0.4, 0.4 and 0.5.
    return Loft(
        {section(lid, -half), section(outline, bevel - half), section(outline, half - bevel), section(lid, half)});
}

Path Section(const Outline& outline, Along axis, Vec3 center) {
    Path section;
    for (const Vec2& corner : outline) {
        // Indexed by axis in the order X, Y, Z. The first two wind the opposite way about their
        // axis from the third, which Loft evens out.
        const std::array placements{Vec3(0, corner.y, corner.x), Vec3(corner.x, 0, corner.y), Vec3(corner, 0)};
        section.push_back(center + placements[static_cast<int>(axis)]);
    }
    return section;
}

// Needs at least one section, given in order from one end to the other.
Shape Loft(const std::vector<Path>& sections, Ends ends) {
    Shape shape;
    std::vector<Indices> loops;
    for (const Path& section : sections) {
        loops.push_back(AddPoints(shape, section));
    }
    for (std::size_t i = 1; i < loops.size(); ++i) {
        AddBand(shape, loops[i - 1], loops[i]);
    }
    // Even an open loft is closed first: only then does its volume tell inside from outside.
    const std::size_t sideCount = shape.faces.size();
    // Reversed, because the first band runs along this loop in its listed direction and a
    // neighbouring face must run against it.
    AddLid(shape, {loops.front().rbegin(), loops.front().rend()});
    AddLid(shape, loops.back());
    FaceOutward(shape);
    if (ends == Ends::Open) {
        // The lids were added last, so shortening the list removes just them.
        shape.faces.resize(sideCount);
    }
    return shape;
}

Shape Sweep(const Outline& outline, const Path& path, Vec3 up, Ends ends) {
    return Loft(SectionsAlong(outline, path, up, 1, 1), ends);
}

Shape Tube(const Path& path, float radius, int sides) {
    return TaperedTube(path, radius, radius, sides);
}

Shape TaperedTube(const Path& path, float startRadius, float endRadius, int sides) {
    // The outline has radius 1, so the scales along the path are the radii themselves.
    return Loft(SectionsAlong(EllipseOutline(Vec2(1), sides), path, {0, 1, 0}, startRadius, endRadius))
        .Smooth(RoundSmoothAngle);
}

Shape Sheet(const std::vector<Path>& rows) {
    Shape sheet;
    Indices previous;
    for (const Path& row : rows) {
        const Indices current = AddPoints(sheet, row);
        // Does nothing for the first row, when `previous` is still empty. Rows must be equally
        // long, as both are read with the same index.
        for (std::size_t i = 1; i < previous.size(); ++i) {
            sheet.AddQuad(previous[i - 1], previous[i], current[i], current[i - 1]);
        }
        previous = current;
    }
    return sheet;
}

Shape Polygon(const Path& corners) {
    Shape polygon;
    // Corners may form a concave figure. Without any area the shape gets points but no face.
    AddLid(polygon, AddPoints(polygon, corners));
    return polygon;
}

// Joins cubic pieces that share a direction where they meet, so the curve has no kinks. `through`
// must not be empty.
Path Spline(const Path& through, int segments) {
    Path curve;
    for (std::size_t i = 0; i + 1 < through.size(); ++i) {
        const Vec3& from = through[i];
        const Vec3& to = through[i + 1];
        // At an inner point the direction is half the way between its neighbours; at the ends it
        // is the straight step.
        const Vec3 leaving = i > 0 ? (to - through[i - 1]) / 2.0f : to - from;
        const Vec3 arriving = i + 2 < through.size() ? (through[i + 2] - from) / 2.0f : to - from;
        // Stops short of the end, which the next piece adds as its start and the last line adds
        // for the final one: 3 points with 4 segments give 9 points.
        for (int step = 0; step < segments; ++step) {
            const float t = static_cast<float>(step) / static_cast<float>(segments);
            const float eased = SmoothStep(0, 1, t);
            curve.push_back(glm::mix(from, to, eased) + t * (1 - t) * (leaving * (1 - t) - arriving * t));
        }
    }
    curve.push_back(through.back());
    return curve;
}

}  // namespace Engine
