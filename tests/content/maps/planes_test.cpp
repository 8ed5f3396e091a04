/*
 * Searches buildings for pairs of faces that lie almost in one plane, look the same way, overlap
 * and differ in colour. SidesOf flattens a building's opaque shapes into one list of faces. The
 * test takes each pair once, drops most by cheap comparisons, and only then cuts one face to the
 * outline of the other with Overlap and measures the remainder with WidthOf.
 */
#include <gtest/gtest.h>

#include "content/maps/kit/kit.h"
#include "engine/mesh/polygon.h"

namespace Testing {
namespace {

using namespace Engine;
using namespace Content::Maps;

constexpr float Apart = 0.003f;       // m. Closer faces flicker as one walks past.
constexpr float Noticeable = 0.015f;  // m wide
constexpr int Visible = 24;           // difference of colour, of 765

/// One face of a building.
struct Side {
    Vec3 normal;
    float height;  ///< m along the normal
    Polygon corners;
    Color color;
    Bounds bounds;
};

std::vector<Side> SidesOf(const Prop& prop) {
    std::vector<Side> sides;
    for (const Range range : OpaqueRanges) {
        const Shape& shape = prop.At(range);
        for (const Shape::Face& face : shape.faces) {
            // The first corner's colour stands for the whole face.
            Side side{.normal = shape.Normal(face), .color = face.corners[0].color};
            for (const Shape::Corner& corner : face.Corners()) {
                side.corners.push_back(shape.points[corner.point].position);
                side.bounds.Add(side.corners.back());
            }
            // Must follow the loop, since it needs the first corner. Any corner of a flat face
            // would give the same height.
            side.height = glm::dot(side.normal, side.corners[0]);
            sides.push_back(std::move(side));
        }
    }
    return sides;
}

/// The part of a plane that two faces in it both cover.
Polygon Overlap(Polygon shared, const Side& other) {
    Polygon rest;
    for (std::size_t index = 0; index < other.corners.size(); ++index) {
        const Vec3 from = other.corners[index];
        const Vec3 edge = other.corners[(index + 1) % other.corners.size()] - from;
        // The cross product points into the face if its corners run counter-clockwise as seen from
        // the normal's side: normal +z and edge +x give +y. Cutting by one edge after another
        // yields the overlap only if `other` is convex.
        CutPolygon(shared, from, glm::cross(other.normal, edge), rest);
        // What is left after this edge becomes the input for the next one.
        std::swap(shared, rest);
    }
    return shared;
}

/// Roughly the shorter side of a flat polygon.
float WidthOf(const Polygon& corners) {
    Vec3 area(0);
    float around = 0;
    for (std::size_t index = 0; index < corners.size(); ++index) {
        const Vec3 next = corners[(index + 1) % corners.size()];
        area += glm::cross(corners[index] - corners[0], next - corners[0]) / 2.0f;
        around += glm::distance(corners[index], next);
    }
    // A strip of 2 by 0.01 m has an area of 0.02 and an outline of 4.02, which gives 0.00995; a
    // square gives half its side. An empty polygon gives 0, so faces that do not overlap pass.
    return around > 0 ? 2 * glm::length(area) / around : 0;
}

int Difference(const Color& one, const Color& other) {
    const Color32 a = Color32::From(one);
    const Color32 b = Color32::From(other);
    // Colours that differ by 8, 6 and 10 add up to 24, which just counts as Visible.
    return std::abs(a.r - b.r) + std::abs(a.g - b.g) + std::abs(a.b - b.b);
}

TEST(Buildings, ShowNoTwoColorsInOnePlane) {
    const std::vector<std::pair<std::string, Prop>> buildings{{"mud hut", MudHut(2)},
                                                              {"mud house", MudHouse(1)},
                                                              {"terrace house", TerraceHouse(3)},
                                                              {"tall mud house", TallMudHouse(1)},
                                                              {"shrine", Shrine()},
                                                              {"abbey church", AbbeyChurch()},
                                                              {"cloister", Cloister(9)},
                                                              {"cottage", Cottage(1)},
                                                              {"town house", TownHouse(2)},
                                                              {"barn", Barn(Paints::Plank)},
                                                              {"shed", Shed(Paints::Plank)},
                                                              {"roof hut", RoofHut(Paints::Rust)},
                                                              {"chapel", Chapel()},
                                                              {"cabin", Cabin(Paints::Olive)},
                                                              {"office", Office()},
                                                              {"warehouse", Warehouse(Paints::Steel, "07")}};
    for (const auto& [name, building] : buildings) {
        const std::vector<Side> sides = SidesOf(building);
        for (auto one = sides.begin(); one != sides.end(); ++one) {
            for (auto other = one + 1; other != sides.end(); ++other) {
                // Heights can be compared only between faces of nearly the same direction; 0.9999
                // allows about 0.8 degrees. Faces turned back to back have a product near -1 and
                // are skipped.
                if (std::abs(one->height - other->height) > Apart || glm::dot(one->normal, other->normal) < 0.9999f ||
                    !one->bounds.Intersects(other->bounds) || Difference(one->color, other->color) < Visible) {
                    continue;
                }
                const Polygon shared = Overlap(one->corners, *other);
                // The message is put together only on failure, when the overlap has some width and
                // therefore a first corner to print.
                EXPECT_LT(WidthOf(shared), Noticeable)
                    << name << " at " << shared[0].x << ", " << shared[0].y << ", " << shared[0].z;
            }
        }
    }
}

}  // namespace
}  // namespace Testing
