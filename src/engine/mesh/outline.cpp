/*
 * Makes closed outlines as lists of corners, reshapes them and cuts them into triangles. The last
 * corner joins the first without being repeated, which Before and After take care of. The ellipse,
 * oval, rectangle and star run counter-clockwise with y up, giving a positive SignedArea. Inset
 * and Triangulate read the direction from that sign, so they accept either one.
 */
#include "engine/mesh/outline.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace Engine {
namespace {

constexpr float FullTurn = 2 * Pi;

float Cross(Vec2 a, Vec2 b) {
    return a.x * b.y - a.y * b.x;
}

Vec2 Before(const Outline& outline, std::size_t corner) {
    // Adding the size first keeps the unsigned index from dropping below zero at corner 0.
    return outline[(corner + outline.size() - 1) % outline.size()];
}

Vec2 After(const Outline& outline, std::size_t corner) {
    return outline[(corner + 1) % outline.size()];
}

/// Whether the triangle is a convex corner of the remaining figure with no other corner inside it.
bool IsEar(const Outline& outline, const std::vector<int>& remaining, std::array<int, 3> triangle, float turn) {
    const Vec2& a = outline[triangle[0]];
    const Vec2& b = outline[triangle[1]];
    const Vec2& c = outline[triangle[2]];
    if (Cross(b - a, c - b) * turn <= 0) {
        return false;
    }
    return std::ranges::none_of(remaining, [&](int index) {
        const Vec2& point = outline[index];
        // Corners are compared by position, so a duplicate of one of the triangle's own corners
        // does not block the ear. Other points on its edge do.
        return point != a && point != b && point != c && Cross(b - a, point - a) * turn >= 0 &&
               Cross(c - b, point - b) * turn >= 0 && Cross(a - c, point - c) * turn >= 0;
    });
}

}  // namespace

Outline EllipseOutline(Vec2 radii, int sides) {
    return OvalOutline(radii, sides, 0);
}

Outline OvalOutline(Vec2 radii, int sides, float squareness) {
    Outline outline;
    for (int i = 0; i < sides; ++i) {
        // The half step puts a flat side at the bottom instead of a corner: 4 sides start at 45
        // degrees.
        const float angle = FullTurn * (static_cast<float>(i) + 0.5f) / static_cast<float>(sides);
        const Vec2 round(std::sin(angle), -std::cos(angle));
        // The power works on absolute values, because that of a negative number is undefined, and
        // the sign is put back. Squareness 0 leaves the ellipse; near 1 the points move towards
        // the corners of the box.
        outline.push_back(radii * glm::sign(round) * glm::pow(glm::abs(round), Vec2(1 - squareness)));
    }
    return outline;
}

Outline RectangleOutline(Vec2 size, float chamfer) {
    const Vec2 half = size / 2.0f;
    const Outline rectangle{{half.x, -half.y}, {half.x, half.y}, {-half.x, half.y}, {-half.x, -half.y}};
    return chamfer > 0 ? Rounded(rectangle, chamfer) : rectangle;
}

Outline StarOutline(int tips, float outerRadius, float innerRadius) {
    Outline outline;
    for (int i = 0; i < 2 * tips; ++i) {
        const float angle = FullTurn * static_cast<float>(i) / static_cast<float>(2 * tips);
        outline.push_back((i % 2 == 0 ? outerRadius : innerRadius) * Vec2(-std::sin(angle), std::cos(angle)));
    }
    return outline;
}

Outline Symmetric(const Outline& rightHalf) {
    Outline outline = rightHalf;
    for (auto corner = rightHalf.rbegin(); corner != rightHalf.rend(); ++corner) {
        // Corners on the axis are their own mirror image and would appear twice. Walking backwards
        // keeps the ring in order: (0, -1), (1, 0), (0, 1) gains only (-1, 0).
        if (corner->x != 0) {
            outline.emplace_back(-corner->x, corner->y);
        }
    }
    return outline;
}

Outline Rounded(const Outline& outline, float radius, int segments) {
    constexpr float MostOfASide = 0.48f;
    Outline rounded;
    for (std::size_t i = 0; i < outline.size(); ++i) {
        const Vec2& corner = outline[i];
        const auto toward = [&](Vec2 neighbour) {
            // Both corners of a side may use at most 0.48 of it, so their curves cannot overlap: a
            // side of 10 keeps at least 0.4 straight.
            const float distance = std::min(radius, MostOfASide * glm::distance(corner, neighbour));
            return corner + Normalized(neighbour - corner) * distance;
        };
        const Vec2 from = toward(Before(outline, i));
        const Vec2 to = toward(After(outline, i));
        for (int step = 0; step <= segments; ++step) {
            const float t = static_cast<float>(step) / static_cast<float>(segments);
            // A quadratic curve from one side to the other, pulled towards the corner. It adds
            // segments + 1 points for each corner, and segments must be at least 1 because t
            // divides by it.
            rounded.push_back(glm::mix(glm::mix(from, corner, t), glm::mix(corner, to, t), t));
        }
    }
    return rounded;
}

Outline Inset(const Outline& outline, float distance) {
    // Limits how far the points of very sharp corners move into the figure.
    constexpr float LeastOpening = 0.4f;
    const float turn = SignedArea(outline) < 0 ? -1.0f : 1.0f;
    const auto inward = [&](Vec2 side) { return turn * Normalized(Vec2{-side.y, side.x}); };
    Outline inset;
    for (std::size_t i = 0; i < outline.size(); ++i) {
        const Vec2 first = inward(outline[i] - Before(outline, i));
        const Vec2 second = inward(After(outline, i) - outline[i]);
        // Moves both adjoining sides by the full distance. At a right angle the dot product is 0
        // and the corner moves by the distance along each normal; on a straight line it is 1, and
        // the doubled normal is halved again.
        inset.push_back(outline[i] + (first + second) * distance / std::max(1 + glm::dot(first, second), LeastOpening));
    }
    return inset;
}

Outline Placed(Outline outline, Vec2 offset, Vec2 scale) {
    for (Vec2& corner : outline) {
        // A negative scale on one axis mirrors the figure and so reverses its direction.
        corner = corner * scale + offset;
    }
    return outline;
}

float SignedArea(const Outline& outline) {
    float doubled = 0;
    for (std::size_t i = 0; i < outline.size(); ++i) {
        // Sums a fan of triangles from the first corner, which loses less precision far from the
        // origin. Clockwise outlines come out negative, and an empty one gives 0.
        doubled += Cross(outline[i] - outline[0], After(outline, i) - outline[0]);
    }
    return doubled / 2;
}

// Clips one ear after another, so n corners give n - 2 triangles and fewer than 3 give none. The
// triangles keep the direction of the outline. Each round searches from the start again, so the
// time can grow with the cube of the corner count.
std::vector<std::array<int, 3>> Triangulate(const Outline& outline) {
    const float turn = SignedArea(outline) < 0 ? -1.0f : 1.0f;
    std::vector<int> remaining(outline.size());
    std::iota(remaining.begin(), remaining.end(), 0);
    const auto triangleAt = [&](std::size_t corner) {
        const std::size_t count = remaining.size();
        return std::array{remaining[(corner + count - 1) % count], remaining[corner], remaining[(corner + 1) % count]};
    };

    std::vector<std::array<int, 3>> triangles;
    while (remaining.size() >= 3) {
        // A figure with no area has no ear; its last corner is clipped all the same.
        std::size_t ear = 0;
        while (ear + 1 < remaining.size() && !IsEar(outline, remaining, triangleAt(ear), turn)) {
            ++ear;
        }
        triangles.push_back(triangleAt(ear));
        remaining.erase(remaining.begin() + static_cast<std::ptrdiff_t>(ear));
    }
    return triangles;
}

}  // namespace Engine
