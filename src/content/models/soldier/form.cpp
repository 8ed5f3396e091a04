/*
 * Describes a rounded body as a stack of levels and builds clothing, hair and other shapes that
 * follow its surface. A place on it is a bearing in degrees, 0 at the front (+z) and 90 at +x,
 * plus a height. SurfaceAt and NormalAt turn that into a point and a direction, At adds a lift
 * along the normal, and the builders join such points into loops, sheets or polygons. BearingOf
 * and FrontBearing go the other way, from a position to a bearing.
 */
#include "content/models/soldier/form.h"

#include <cmath>

namespace Content {
namespace {

constexpr float SoftAngle = 50;  ///< degrees; sharper edges, as at a hem that is turned in, are not smoothed

// A hem lists (bearing, height) points by rising bearing from the front and holds for both sides:
// 270 degrees reads the height at 90. Past the last point its height continues, so one point makes
// a level hem. An empty hem is not allowed.
float HeightOf(const Hem& hem, float bearing) {
    const float fromFront = std::abs(DeltaAngle(0, bearing));
    for (std::size_t i = 1; i < hem.size(); ++i) {
        if (fromFront <= hem[i].x) {
            return Lerp(hem[i - 1].y, hem[i].y, InverseLerp(hem[i - 1].x, hem[i].x, fromFront));
        }
    }
    return hem.back().y;
}

float Share(int step, int steps) {
    return static_cast<float>(step) / static_cast<float>(steps);
}

}  // namespace

Form::Form(std::vector<Level> levels, float boxiness) : levels(std::move(levels)), boxiness(boxiness) {}

// Needs at least two levels, sorted by rising y. Heights beyond either end use the outermost pair.
Form::Level Form::LevelAt(float y) const {
    std::size_t above = 1;
    while (above + 1 < levels.size() && levels[above].y < y) {
        ++above;
    }
    const Level& low = levels[above - 1];
    const Level& high = levels[above];
    const float share = InverseLerp(low.y, high.y, y);
    return {y, Lerp(low.halfWidth, high.halfWidth, share), Lerp(low.front, high.front, share),
            Lerp(low.back, high.back, share), Lerp(low.x, high.x, share)};
}

Vec3 Form::SurfaceAt(float bearing, float y) const {
    const Level level = LevelAt(y);
    Vec2 toward(std::sin(Radians(bearing)), std::cos(Radians(bearing)));
    // Scales the direction until |x|^boxiness + |y|^boxiness = 1. At 45 degrees both parts are
    // 0.71 with a boxiness of 2, an ellipse, and 0.84 with 4, which pushes the corners outward.
    toward /= std::pow(std::pow(std::abs(toward.x), boxiness) + std::pow(std::abs(toward.y), boxiness), 1 / boxiness);
    // Front and back may differ in depth, so the sides (toward.y = 0) lie halfway between them.
    return {level.x + toward.x * level.halfWidth, y, Lerp(level.back, level.front, (toward.y + 1) / 2)};
}

// Taken from the slope between neighbouring points, so it blends smoothly where two levels meet.
// The order of the cross product makes it point outward.
Vec3 Form::NormalAt(float bearing, float y) const {
    constexpr float Turn = 5;      // degrees
    constexpr float Rise = 0.01f;  // m
    return Normalized(glm::cross(SurfaceAt(bearing + Turn, y) - SurfaceAt(bearing - Turn, y),
                                 SurfaceAt(bearing, y + Rise) - SurfaceAt(bearing, y - Rise)));
}

// Undoes SurfaceAt by scaling the position back to the unit outline. The bearing is therefore not
// the plain angle around the axis unless width and depth are equal.
float Form::BearingOf(Vec3 position) const {
    const Level level = LevelAt(position.y);
    const float forward = (2 * position.z - level.front - level.back) / (level.front - level.back);
    return Degrees(std::atan2((position.x - level.x) / level.halfWidth, forward));
}

// Solves the outline for the forward part that belongs to a given x. An x beyond the width is
// clamped to the side, at 90 or -90 degrees.
float Form::FrontBearing(Vec2 seenAt) const {
    const Level level = LevelAt(seenAt.y);
    const float across = Clamp((seenAt.x - level.x) / level.halfWidth, -1, 1);
    return Degrees(std::atan2(across, std::pow(1 - std::pow(std::abs(across), boxiness), 1 / boxiness)));
}

Vec3 Form::At(float bearing, float y, float lift) const {
    return SurfaceAt(bearing, y) + NormalAt(bearing, y) * lift;
}

Vec3 Form::Front(Vec2 seenAt, float lift) const {
    return At(FrontBearing(seenAt), seenAt.y, lift);
}

Vec3 Form::Back(Vec2 seenAt, float lift) const {
    // Mirroring the bearing front to back keeps the same x, so seenAt is still measured as seen
    // from the front.
    return At(180 - FrontBearing(seenAt), seenAt.y, lift);
}

Shape Form::Mount(Shape part, float bearing, float y, float lift) const {
    constexpr float Lean = 0.7f;  // things hang a little more upright than the surface below them
    // The part must be modelled around the origin, as it is turned there before it is moved.
    return part.Rotate(LookRotation(NormalAt(bearing, y) * Vec3(1, Lean, 1))).Move(At(bearing, y, lift));
}

Vec3 Form::Confine(Vec3 position, float lift) const {
    // Points above the top level are measured against the top level.
    const float y = std::min(position.y, levels.back().y);
    const float bearing = BearingOf(position);
    // The distance is measured along the normal, so a negative lift also moves points that lie
    // exactly on the surface.
    const bool standsOut = glm::dot(position - SurfaceAt(bearing, y), NormalAt(bearing, y)) > lift;
    return standsOut ? At(bearing, y, lift) : position;
}

Path Form::Loop(const Hem& hem, float lift, int sides) const {
    return Rows(hem, hem, lift, {sides, 1}).front();
}

// Returns the rows from bottom to top, each starting at the front and turning toward +x. The first
// point is not repeated at the end of a row.
std::vector<Path> Form::Rows(const Hem& bottom, const Hem& top, float lift, glm::ivec2 sidesAndRows) const {
    std::vector<Path> rows(sidesAndRows.y + 1);
    for (int side = 0; side < sidesAndRows.x; ++side) {
        const float bearing = 360 * Share(side, sidesAndRows.x);
        for (int row = 0; row <= sidesAndRows.y; ++row) {
            const float y = Lerp(HeightOf(bottom, bearing), HeightOf(top, bearing), Share(row, sidesAndRows.y));
            rows[row].push_back(At(bearing, y, lift));
        }
    }
    return rows;
}

Shape Form::Skin(int sides) const {
    std::vector<Path> loops;
    for (const Level& level : levels) {
        loops.push_back(Loop(LevelHem(level.y), 0, sides));
    }
    return Loft(loops).Smooth(SoftAngle);
}

Shape Form::Band(float bottom, float top, float lift, int sides) const {
    // With thickness equal to lift, the turned-in edges end exactly on the surface.
    return Wrap(LevelHem(bottom), LevelHem(top), lift, lift, {sides, 1});
}

Shape Form::Wrap(const Hem& bottom, const Hem& top, float lift, float thickness, glm::ivec2 sidesAndRows) const {
    std::vector<Path> rows = Rows(bottom, top, lift, sidesAndRows);
    // An extra loop at each end turns the edge inward, to lift - thickness. A thickness greater
    // than the lift hides the edge below the surface. Without thickness, the shape is a single
    // open sheet.
    if (thickness > 0) {
        rows.insert(rows.begin(), Loop(bottom, lift - thickness, sidesAndRows.x));
        rows.push_back(Loop(top, lift - thickness, sidesAndRows.x));
    }
    return Loft(rows, Ends::Open).Smooth(SoftAngle);
}

Shape Form::Cap(const Hem& bottom, float lift, float thickness, glm::ivec2 sidesAndRows) const {
    const Level& top = levels.back();
    std::vector<Path> rows{Loop(bottom, lift - thickness, sidesAndRows.x)};
    for (int row = 0; row < sidesAndRows.y; ++row) {
        // The rows are closer together toward the top, where the surface curves most.
        Hem hem = bottom;
        for (Vec2& point : hem) {
            // With 4 rows, the loops rise 0, 38, 71 and 92% of the way from the hem to the top.
            point.y = Lerp(point.y, top.y, std::sin(Share(row, sidesAndRows.y) * Pi / 2));
        }
        rows.push_back(Loop(hem, lift, sidesAndRows.x));
    }
    // A single point closes the crown. It is raised straight up by the lift.
    rows.push_back({{top.x, top.y + lift, (top.front + top.back) / 2}});
    return Loft(rows, Ends::Open).Smooth(SoftAngle);
}

// The corners are (bearing, height) pairs, not positions.
Shape Form::Pad(Vec2 lowCorner, Vec2 highCorner, float thickness, int columns) const {
    constexpr float Sunk = -0.006f;  // m; below the surface, so that no gap shows above a body with few facets
    constexpr float Slope = 0.08f;   // of the pad's size
    const Vec2 margin = (highCorner - lowCorner) * Slope;
    const Vec2 low = lowCorner + margin;
    const Vec2 high = highCorner - margin;
    // Both ends of a row stay sunk at the rim, while the points between them take the given height
    // and lift. The two middle rows thus form the raised top, and the outer two the sunken edge.
    const auto row = [&](float rimY, float y, float lift) {
        Path points{At(lowCorner.x, rimY, Sunk)};
        for (int column = 0; column <= columns; ++column) {
            points.push_back(At(Lerp(low.x, high.x, Share(column, columns)), y, lift));
        }
        points.push_back(At(highCorner.x, rimY, Sunk));
        return points;
    };
    Shape pad = Sheet({row(lowCorner.y, lowCorner.y, Sunk), row(lowCorner.y, low.y, thickness),
                       row(highCorner.y, high.y, thickness), row(highCorner.y, highCorner.y, Sunk)});
    // Removes the quads at the four corners, because they have no area.
    const std::size_t perRow = columns + 2;
    // Goes from the highest index down, because each erase shifts the faces behind it. With 4
    // columns, a row has 6 quads and the indices are 17, 12, 5 and 0.
    for (const std::size_t corner : {3 * perRow - 1, 2 * perRow, perRow - 1, std::size_t{0}}) {
        pad.faces.erase(pad.faces.begin() + static_cast<std::ptrdiff_t>(corner));
    }
    return pad;
}

Shape Form::Print(const Outline& seenFromFront, float lift) const {
    Path corners;
    for (const Vec2& corner : seenFromFront) {
        corners.push_back(Front(corner, lift));
    }
    Shape print = Polygon(corners);
    // An outline given in the opposite direction, for example after mirroring, would otherwise
    // face into the body.
    return SignedArea(seenFromFront) < 0 ? print.TurnInsideOut() : print;
}

Shape Form::Strap(const Path& path, float width, float thickness) const {
    std::vector<Path> sections;
    for (std::size_t i = 0; i < path.size(); ++i) {
        // Uses the neighbours on both sides, or the one neighbour at an end, so a path needs at
        // least two distinct points.
        const Vec3 along = path[std::min(i + 1, path.size() - 1)] - path[i > 0 ? i - 1 : 0];
        const Vec3 across = Normalized(glm::cross(along, NormalAt(BearingOf(path[i]), path[i].y)));
        const Vec3 edge = across * width / 2.0f;
        // This is the surface normal made perpendicular to the path. The section reaches one
        // thickness to either side of the path, with its upper side narrowed to 85%.
        const Vec3 raised = Normalized(glm::cross(across, along)) * thickness;
        sections.push_back({path[i] - edge - raised, path[i] - edge * 0.85f + raised, path[i] + edge * 0.85f + raised,
                            path[i] + edge - raised});
    }
    return Loft(sections, Ends::Open).Smooth(SoftAngle);
}

}  // namespace Content
