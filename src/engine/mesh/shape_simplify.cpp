#include <algorithm>
#include <queue>

#include "engine/mesh/shape.h"
#include "engine/mesh/shape_parts.h"

namespace Engine {
namespace {

using Corner = Shape::Corner;
using Face = Shape::Face;

/// Drops every unconnected part whose second longest side is below `size`, unless it is long like a barrel or a mast.
void DropSmallParts(Shape& shape, float size) {
    constexpr float Long = 3;  // times `size`
    const std::vector<std::uint32_t> parts = PartsOf(shape);
    std::vector<Bounds> bounds(shape.points.size());
    for (std::uint32_t point = 0; point < shape.points.size(); ++point) {
        bounds[parts[point]].Add(shape.points[point].position);
    }
    std::erase_if(shape.faces, [&](const Shape::Face& face) {
        const Vec3 extent = bounds[parts[face.corners[0].point]].Size();
        std::array sides{extent.x, extent.y, extent.z};
        std::ranges::sort(sides);
        return sides[1] < size && sides[2] < Long * size;
    });
}

/// Whether the colours of two corners are too close for the eye to tell apart.
bool LookAlike(const Corner& first, const Corner& second) {
    constexpr float ColorTolerance = 0.09f;
    return std::ranges::all_of(std::array{&Color::r, &Color::g, &Color::b, &Color::a}, [&](auto channel) {
        return std::abs(first.color.*channel - second.color.*channel) < ColorTolerance;
    });
}

/// 0 for points that move as one, 1 for points that share no bone.
float SkinDifference(const BoneBlend& first, const BoneBlend& second) {
    float shared = 0;
    float whole = 0;
    for (int mine = 0; mine < BoneBlend::Capacity; ++mine) {
        whole += first.weights[mine];
        for (int theirs = 0; theirs < BoneBlend::Capacity; ++theirs) {
            if (first.bones[mine] == second.bones[theirs]) {
                shared += std::min(first.weights[mine], second.weights[theirs]);
            }
        }
    }
    return whole - shared;
}

/// The planes that a point should stay near.
class Planes {
public:
    void Add(Vec3 normal, Vec3 through, float planeWeight) {
        const glm::dvec4 plane(normal, -glm::dot(normal, through));
        sum += glm::outerProduct(plane, plane) * static_cast<double>(planeWeight);
        weight += planeWeight;
    }
    void Add(const Planes& others) {
        sum += others.sum;
        weight += others.weight;
    }
    float MeanSquaredDistance(Vec3 position) const {
        const glm::dvec4 place(position, 1);
        return weight > 0 ? static_cast<float>(glm::dot(place, sum * place) / weight) : 0;
    }

private:
    glm::dmat4 sum{0};
    double weight = 0;
};

/// Merges points into their neighbours, the least noticeable ones first. The points that remain keep their places and
/// bones.
class Collapser {
public:
    Collapser(Shape& shape, float tolerance) : shape(shape), limit(tolerance * tolerance), hubs(shape.points.size()) {
        for (const Face& face : std::exchange(shape.faces, {})) {
            for (int last = 2; last < face.cornerCount; ++last) {
                AddTriangle({.corners = {face.corners[0], face.corners[last - 1], face.corners[last]},
                             .material = face.material,
                             .smoothAngle = face.smoothAngle});
            }
        }
        for (Face& face : shape.faces) {
            AddPlanes(face);
        }
    }

    void Run() {
        for (std::uint32_t point = 0; point < hubs.size(); ++point) {
            Plan(point);
        }
        while (!moves.empty()) {
            const Move move = moves.top();
            moves.pop();
            if (move.revision == hubs[move.from].revision) {
                Collapse(move.from, move.to);
            }
        }
        std::erase_if(shape.faces, [](const Face& face) { return face.cornerCount == 0; });
    }

private:
    struct Hub {
        Planes planes;
        std::vector<std::uint32_t> faces;
        int revision = 0;  ///< Counts changes. Moves that were planned before the last change are void.
    };

    struct Move {
        bool operator<(const Move& other) const { return std::tie(error, from) > std::tie(other.error, other.from); }

        float error = 0;  ///< m squared
        std::uint32_t from = 0;
        std::uint32_t to = 0;
        int revision = 0;
    };

    static Corner* CornerAt(Face& face, std::uint32_t point) {
        const auto corners = face.Corners();
        const auto found = std::ranges::find(corners, point, &Corner::point);
        return found == corners.end() ? nullptr : &*found;
    }

    Vec3 PositionOf(const Corner& corner) const { return shape.points[corner.point].position; }

    /// Returns the face's normal, with twice the face's area as its length.
    Vec3 Across(const Face& face) const {
        const Vec3 first = PositionOf(face.corners[0]);
        return glm::cross(PositionOf(face.corners[1]) - first, PositionOf(face.corners[2]) - first);
    }

    void AddTriangle(const Face& face) {
        if (Across(face) != Vec3(0)) {
            for (const Corner& corner : face.Corners()) {
                hubs[corner.point].faces.push_back(static_cast<std::uint32_t>(shape.faces.size()));
            }
            shape.faces.push_back(face);
        }
    }

    /// Whether the surface, its colour or its material ends at an edge of a face.
    bool IsBorder(const Face& face, const Corner& start, const Corner& end) {
        return std::ranges::none_of(hubs[start.point].faces, [&](std::uint32_t index) {
            Face& other = shape.faces[index];
            const Corner* across = CornerAt(other, end.point);
            return &other != &face && across && other.material == face.material && LookAlike(*across, end);
        });
    }

    void AddPlanes(const Face& face) {
        const Vec3 normal = Normalized(Across(face));
        const float area = glm::length(Across(face)) / 2;
        for (int index = 0; index < 3; ++index) {
            const Corner& start = face.corners[index];
            const Corner& end = face.corners[(index + 1) % 3];
            hubs[start.point].planes.Add(normal, PositionOf(start), area);
            // A plane through the border, at a right angle to the face, keeps the border where it is.
            if (IsBorder(face, start, end)) {
                const Vec3 outward = Normalized(glm::cross(PositionOf(end) - PositionOf(start), normal));
                hubs[start.point].planes.Add(outward, PositionOf(start), area);
                hubs[end.point].planes.Add(outward, PositionOf(start), area);
            }
        }
    }

    float ErrorOf(std::uint32_t from, std::uint32_t to) const {
        constexpr float StrayPerLength = 0.15f;  // error per metre that a point moves, if its goal follows other bones
        const Shape::Point& start = shape.points[from];
        const Shape::Point& end = shape.points[to];
        const float stray =
            StrayPerLength * SkinDifference(start.skin, end.skin) * glm::distance(start.position, end.position);
        return hubs[from].planes.MeanSquaredDistance(end.position) + stray * stray;
    }

    /// Whether the move would cut off the tip of a thin limb or barrel, which ErrorOf does not notice.
    bool CutsOffTip(std::uint32_t from, std::uint32_t to, std::span<const std::uint32_t> neighbours) const {
        constexpr float LongestCut = 4;  // tolerances
        const Vec3 tip = shape.points[from].position;
        const Vec3 outward = Normalized(tip - shape.points[to].position);
        return std::ranges::all_of(neighbours, [&](std::uint32_t neighbour) {
            return glm::dot(tip - shape.points[neighbour].position, outward) > LongestCut * std::sqrt(limit);
        });
    }

    bool TurnsFaceOver(std::uint32_t from, std::uint32_t to) {
        constexpr float LeastCosine = 0.25f;
        return std::ranges::any_of(hubs[from].faces, [&](std::uint32_t index) {
            Face moved = shape.faces[index];
            if (CornerAt(moved, to)) {
                return false;
            }
            CornerAt(moved, from)->point = to;
            return glm::dot(Normalized(Across(moved)), Normalized(Across(shape.faces[index]))) < LeastCosine;
        });
    }

    void Plan(std::uint32_t point) {
        Move best{limit, point, point, ++hubs[point].revision};
        const std::vector<std::uint32_t> neighbours = NeighboursOf(point);
        for (const std::uint32_t neighbour : neighbours) {
            const float error = ErrorOf(point, neighbour);
            if (error < best.error && !CutsOffTip(point, neighbour, neighbours) && !TurnsFaceOver(point, neighbour)) {
                best.error = error;
                best.to = neighbour;
            }
        }
        if (best.to != point) {
            moves.push(best);
        }
    }

    std::vector<std::uint32_t> NeighboursOf(std::uint32_t point) const {
        std::vector<std::uint32_t> neighbours;
        neighbours.reserve(2 * hubs[point].faces.size());
        for (const std::uint32_t index : hubs[point].faces) {
            for (const Corner& corner : shape.faces[index].Corners()) {
                if (corner.point != point && std::ranges::find(neighbours, corner.point) == neighbours.end()) {
                    neighbours.push_back(corner.point);
                }
            }
        }
        return neighbours;
    }

    void Collapse(std::uint32_t from, std::uint32_t to) {
        const std::vector<std::uint32_t> neighbours = NeighboursOf(from);
        // Faces that have both points vanish. `heirs` pairs their corners at `from` and at `to`. Where a remaining
        // corner looks like the first of a pair, the second replaces it.
        std::vector<std::pair<Corner, Corner>> heirs;
        for (const std::uint32_t index : std::vector(hubs[from].faces)) {
            Face& face = shape.faces[index];
            if (const Corner* heir = CornerAt(face, to)) {
                heirs.emplace_back(*CornerAt(face, from), *heir);
                for (const Corner& corner : face.Corners()) {
                    std::erase(hubs[corner.point].faces, index);
                }
                face.cornerCount = 0;
            }
        }
        for (const std::uint32_t index : std::exchange(hubs[from].faces, {})) {
            Corner& corner = *CornerAt(shape.faces[index], from);
            const auto heir = std::ranges::find_if(
                heirs, [&](const auto& pair) { return pair.first.uv == corner.uv && LookAlike(pair.first, corner); });
            corner = heir != heirs.end() ? heir->second : Corner{to, corner.color, corner.uv};
            hubs[to].faces.push_back(index);
        }
        hubs[to].planes.Add(hubs[from].planes);
        ++hubs[from].revision;
        for (const std::uint32_t neighbour : neighbours) {
            Plan(neighbour);
        }
    }

    Shape& shape;
    float limit;  ///< m squared
    std::vector<Hub> hubs;
    std::priority_queue<Move> moves;
};

/// Gives the corners of a point that look alike one colour, so that they can share a vertex.
void EvenOutCorners(Shape& shape) {
    std::vector<std::vector<const Corner*>> looks(shape.points.size());
    for (Face& face : shape.faces) {
        for (Corner& corner : face.Corners()) {
            std::vector<const Corner*>& known = looks[corner.point];
            const auto alike =
                std::ranges::find_if(known, [&](const Corner* other) { return LookAlike(*other, corner); });
            if (alike != known.end()) {
                corner.color = (*alike)->color;
            } else {
                known.push_back(&corner);
            }
        }
    }
}

}  // namespace

Shape& Shape::Simplify(float tolerance) {
    constexpr float SmallPartPerTolerance = 2;
    DropSmallParts(*this, SmallPartPerTolerance * tolerance);
    Collapser(*this, tolerance).Run();
    EvenOutCorners(*this);
    return *this;
}

}  // namespace Engine
