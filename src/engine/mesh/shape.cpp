/*
 * Builds and reshapes models held as two lists, points and faces, where the corners of a face
 * refer to points by index. Placing and bending run through Deform, which moves points and leaves
 * faces alone, so Scale and Apply turn the faces over when they reflect. Mirror, Repeat,
 * RepeatAround and TwoSided change a copy of the shape and join it on with Add, which renumbers
 * its corners. Subdivide hands the old faces to FaceSplitter, which writes smaller ones back into
 * the same shape.
 */
#include "engine/mesh/shape.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <utility>

#include "engine/mesh/noise.h"

namespace Engine {
namespace {

int Index(Along axis) {
    return static_cast<int>(axis);
}

Vec3 Direction(Along axis) {
    Vec3 direction{0};
    direction[Index(axis)] = 1;
    return direction;
}

/// Splits faces at the middles of their edges, and gives neighbours the same middle point.
class FaceSplitter {
public:
    FaceSplitter(Shape& shape, float longestEdge) : shape(shape), longestEdge(longestEdge) {}

    // Halves the face across its longest edge, then does the same with both halves until that edge
    // fits. `longestEdge` must be above 0, since halving only comes nearer to 0.
    void Split(Shape::Face face) {
        const int edge = LongestEdge(face);
        // Shifting the corners in a circle puts the longest edge between corners 0 and 1 without
        // turning the face over.
        std::rotate(face.corners.begin(), face.corners.begin() + edge, face.corners.begin() + face.cornerCount);
        if (EdgeLength(face, 0) <= longestEdge) {
            shape.faces.push_back(face);
            return;
        }
        // With m the middle of ab, triangle abc becomes amc and mbc. Quad abcd is also cut at n,
        // the middle of cd, into amnd and mbcn.
        Shape::Face first = face;
        Shape::Face second = face;
        first.corners[1] = second.corners[0] = Middle(face.corners[0], face.corners[1]);
        if (face.cornerCount == 4) {
            first.corners[2] = second.corners[3] = Middle(face.corners[2], face.corners[3]);
        }
        Split(first);
        Split(second);
    }

private:
    float EdgeLength(const Shape::Face& face, int edge) const {
        return glm::distance(shape.points[face.corners[edge].point].position,
                             shape.points[face.corners[(edge + 1) % face.cornerCount].point].position);
    }

    int LongestEdge(const Shape::Face& face) const {
        int longest = 0;
        for (int edge = 1; edge < face.cornerCount; ++edge) {
            if (EdgeLength(face, edge) > EdgeLength(face, longest)) {
                longest = edge;
            }
        }
        return longest;
    }

    Shape::Corner Middle(const Shape::Corner& a, const Shape::Corner& b) {
        // The sorted pair lets a neighbour that runs along the edge the other way find the same
        // entry. The size stored here is the index that the push_back below fills.
        const auto [middle, isNew] = middles.try_emplace(std::minmax(a.point, b.point), shape.points.size());
        if (isNew) {
            const Shape::Point from = shape.points[a.point];
            const Shape::Point to = shape.points[b.point];
            shape.points.push_back({(from.position + to.position) / 2.0f, BoneBlend::Mix(from.skin, to.skin, 0.5f)});
        }
        // Colour and uv are mixed for each face and not kept in `middles`, so a colour border
        // along the edge stays sharp.
        return {middle->second, Lerp(a.color, b.color, 0.5f), (a.uv + b.uv) / 2.0f};
    }

    Shape& shape;
    float longestEdge;
    std::map<std::pair<std::uint32_t, std::uint32_t>, std::uint32_t> middles;
};

}  // namespace

BoneBlend BoneBlend::Of(int bone) {
    return {.bones = {bone}, .weights = {1}};
}

BoneBlend BoneBlend::Mix(const BoneBlend& from, const BoneBlend& to, float amount) {
    struct Influence {
        int bone = 0;
        float weight = 0;
    };
    // Eight slots are enough even if all eight bones differ, so the search in `add` finds a place
    // each time.
    std::array<Influence, 2 * Capacity> influences{};
    const auto add = [&](int bone, float weight) {
        Influence& slot = *std::ranges::find_if(
            influences, [&](const Influence& influence) { return influence.weight == 0 || influence.bone == bone; });
        slot = {bone, slot.weight + weight};
    };
    amount = std::clamp(amount, 0.0f, 1.0f);
    for (int i = 0; i < Capacity; ++i) {
        add(from.bones[i], from.weights[i] * (1 - amount));
        add(to.bones[i], to.weights[i] * amount);
    }
    std::ranges::sort(influences, std::greater{}, &Influence::weight);

    float total = 0;
    for (int i = 0; i < Capacity; ++i) {
        total += influences[i].weight;
    }
    BoneBlend mixed;
    // Without any weight the loop ends before it divides by a `total` of 0, and the blend stays
    // empty.
    for (int i = 0; i < Capacity && influences[i].weight > 0; ++i) {
        mixed.bones[i] = influences[i].bone;
        mixed.weights[i] = influences[i].weight / total;
    }
    return mixed;
}

std::uint32_t Shape::AddPoint(Vec3 position) {
    points.push_back({.position = position});
    return static_cast<std::uint32_t>(points.size() - 1);
}

void Shape::AddTriangle(std::uint32_t a, std::uint32_t b, std::uint32_t c) {
    faces.push_back({.corners = {Corner{a}, Corner{b}, Corner{c}}, .cornerCount = 3});
}

void Shape::AddQuad(std::uint32_t a, std::uint32_t b, std::uint32_t c, std::uint32_t d) {
    faces.push_back({.corners = {Corner{a}, Corner{b}, Corner{c}, Corner{d}}, .cornerCount = 4});
}

Shape& Shape::Add(const Shape& part) {
    // A vector cannot be grown from a range of its own elements, so a shape added to itself is
    // copied first.
    if (&part == this) {
        return Add(Shape(part));
    }
    const auto firstPoint = static_cast<std::uint32_t>(points.size());
    points.insert(points.end(), part.points.begin(), part.points.end());
    for (Face face : part.faces) {
        for (Corner& corner : face.Corners()) {
            // With 8 points present, the part's point 3 becomes point 11.
            corner.point += firstPoint;
        }
        faces.push_back(face);
    }
    return *this;
}

Shape& Shape::Mirror(Along axis) {
    // For X the factors are (-1, 1, 1). Points on the mirror plane are doubled, not shared.
    return Add(Shape(*this).Scale(Vec3(1) - 2.0f * Direction(axis)));
}

Shape& Shape::Repeat(int count, Vec3 step) {
    Shape copy = *this;
    for (int i = 1; i < count; ++i) {
        Add(copy.Move(step));
    }
    return *this;
}

Shape& Shape::RepeatAround(int count, Along axis) {
    const Shape original = *this;
    for (int i = 1; i < count; ++i) {
        // Each copy starts from the original, so rounding errors do not add up. A count of 4 gives
        // turns of 90, 180 and 270 degrees.
        Add(Shape(original).Rotate(Direction(axis) * (360.0f * static_cast<float>(i) / static_cast<float>(count))));
    }
    return *this;
}

Shape& Shape::RemoveFaces(const std::function<bool(const Spot&)>& isUnwanted) {
    // The points stay, which keeps the indices in the other faces valid, and ComputeBounds still
    // counts them.
    std::erase_if(faces,
                  [&](const Face& face) { return isUnwanted({Center(face), Normal(face), face.corners[0].color}); });
    return *this;
}

Shape& Shape::TwoSided() {
    return Add(Shape(*this).TurnInsideOut());
}

Shape& Shape::TurnInsideOut() {
    for (Face& face : faces) {
        std::ranges::reverse(face.Corners().subspan(1));
    }
    return *this;
}

Shape& Shape::Subdivide(float longestEdge) {
    const std::vector<Face> whole = std::exchange(faces, {});
    FaceSplitter splitter(*this, longestEdge);
    for (const Face& face : whole) {
        splitter.Split(face);
    }
    return *this;
}

Shape& Shape::Move(Vec3 offset) {
    return Deform([&](Vec3 position) { return position + offset; });
}

Shape& Shape::Rotate(Vec3 eulerDegrees) {
    return Rotate(Euler(eulerDegrees));
}

Shape& Shape::Rotate(Quat rotation) {
    return Deform([&](Vec3 position) { return rotation * position; });
}

Shape& Shape::Scale(Vec3 factors) {
    Deform([&](Vec3 position) { return position * factors; });
    // One or three negative factors reflect. Two make a half turn, which needs no change to the
    // faces.
    return factors.x * factors.y * factors.z < 0 ? TurnInsideOut() : *this;
}

Shape& Shape::Scale(float factor) {
    return Scale(Vec3(factor));
}

Shape& Shape::Apply(const Mat4& matrix) {
    Deform([&](Vec3 position) { return TransformPoint(matrix, position); });
    // This triple product is the determinant of the matrix without its translation, and is
    // negative for a reflection.
    const bool reflects = glm::dot(glm::cross(Vec3(matrix[0]), Vec3(matrix[1])), Vec3(matrix[2])) < 0;
    return reflects ? TurnInsideOut() : *this;
}

Shape& Shape::Deform(const std::function<Vec3(Vec3)>& move) {
    for (Point& point : points) {
        point.position = move(point.position);
    }
    return *this;
}

Shape& Shape::Taper(Along along, Vec3 endScale) {
    const int axis = Index(along);
    const Bounds bounds = ComputeBounds();
    const float low = bounds.min[axis];
    const float length = bounds.Size()[axis];
    if (length <= 0) {
        return *this;
    }
    endScale[axis] = 1;
    // Halfway up, an end scale of 0.5 gives a factor of 0.75. Points move toward the axis through
    // the origin, not toward the shape's own middle.
    return Deform(
        [&](Vec3 position) { return position * glm::mix(Vec3(1), endScale, (position[axis] - low) / length); });
}

Shape& Shape::Bend(Along along, Along toward, float degreesPerMetre) {
    if (degreesPerMetre == 0) {
        return *this;
    }
    // At 90 degrees per metre the radius is 0.64 m, and a point 1 m along the axis turns by 90
    // degrees and lands at 0.64 on both axes.
    const float radius = 1 / glm::radians(degreesPerMetre);
    return Deform([&](Vec3 position) {
        const float angle = position[Index(along)] / radius;
        const float fromCenter = radius - position[Index(toward)];
        position[Index(along)] = fromCenter * std::sin(angle);
        position[Index(toward)] = radius - fromCenter * std::cos(angle);
        return position;
    });
}

Shape& Shape::Roughen(float amount, float featureSize, std::uint32_t seed) {
    return Deform([&](Vec3 position) {
        const Vec3 at = position / featureSize;
        return position + amount * Vec3(Noise(at, seed * 3), Noise(at, seed * 3 + 1), Noise(at, seed * 3 + 2));
    });
}

Shape& Shape::Inflate(float distance) {
    std::vector<Vec3> outward(points.size(), Vec3(0));
    // The normals are summed before any point moves, because Normal reads the positions.
    for (const Face& face : faces) {
        for (const Corner& corner : face.Corners()) {
            outward[corner.point] += Normal(face);
        }
    }
    for (std::size_t i = 0; i < points.size(); ++i) {
        if (glm::length(outward[i]) > 0) {
            // The shift has the length `distance` however many faces meet: at 0.1, a box corner
            // shared by three sides moves 0.1 along the diagonal, and the sides about 0.058.
            points[i].position += glm::normalize(outward[i]) * distance;
        }
    }
    return *this;
}

Shape& Shape::Bind(int bone) {
    return Weigh([&](Vec3) { return BoneBlend::Of(bone); });
}

Shape& Shape::Weigh(const std::function<BoneBlend(Vec3)>& weightsAt) {
    for (Point& point : points) {
        point.skin = weightsAt(point.position);
    }
    return *this;
}

Vec3 Shape::Normal(const Face& face) const {
    // Corner 3 of a triangle wraps round to corner 0.
    const auto at = [&](int corner) { return points[face.corners[corner % face.cornerCount].point].position; };
    // The diagonals give a twisted quad its mean direction; for a triangle they are two of its edges.
    const Vec3 area = glm::cross(at(2) - at(0), at(3) - at(1));
    const float length = glm::length(area);
    // A face without area gets an upward normal, which avoids a division by 0.
    return length > 0 ? area / length : Vec3(0, 1, 0);
}

Vec3 Shape::Center(const Face& face) const {
    Vec3 sum{0};
    for (const Corner& corner : face.Corners()) {
        sum += points[corner.point].position;
    }
    return sum / static_cast<float>(face.cornerCount);
}

Bounds Shape::ComputeBounds() const {
    Bounds bounds;
    for (const Point& point : points) {
        bounds.Add(point.position);
    }
    return bounds;
}

int Shape::TriangleCount() const {
    int count = 0;
    for (const Face& face : faces) {
        // A quad counts as two, just as ToMesh cuts it.
        count += face.cornerCount - 2;
    }
    return count;
}

}  // namespace Engine
