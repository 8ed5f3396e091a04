#include <algorithm>
#include <map>
#include <numeric>
#include <set>

#include "engine/mesh/shape.h"

namespace Engine {
namespace {

/// The face without the corners that fell onto the one before them.
Shape::Face Collapsed(const Shape::Face& face, const std::vector<std::uint32_t>& mergedInto) {
    Shape::Face collapsed = face;
    collapsed.cornerCount = 0;
    for (Shape::Corner corner : face.Corners()) {
        corner.point = mergedInto[corner.point];
        const auto kept = collapsed.Corners();
        if (std::ranges::find(kept, corner.point, &Shape::Corner::point) == kept.end()) {
            collapsed.corners[collapsed.cornerCount++] = corner;
        }
    }
    return collapsed;
}

/// Drops every unconnected part whose second longest side is below `size`, unless it is long like a barrel or a mast.
void DropSmallParts(Shape& shape, float size) {
    constexpr float Long = 3;  // times `size`
    std::vector<std::uint32_t> leaders(shape.points.size());
    std::iota(leaders.begin(), leaders.end(), 0);
    const auto partOf = [&](std::uint32_t point) {
        while (leaders[point] != point) {
            point = leaders[point] = leaders[leaders[point]];
        }
        return point;
    };
    for (const Shape::Face& face : shape.faces) {
        for (const Shape::Corner& corner : face.Corners()) {
            leaders[partOf(corner.point)] = partOf(face.corners[0].point);
        }
    }
    std::vector<Bounds> bounds(shape.points.size());
    for (std::uint32_t point = 0; point < shape.points.size(); ++point) {
        bounds[partOf(point)].Add(shape.points[point].position);
    }
    std::erase_if(shape.faces, [&](const Shape::Face& face) {
        const Vec3 extent = bounds[partOf(face.corners[0].point)].Size();
        std::array sides{extent.x, extent.y, extent.z};
        std::ranges::sort(sides);
        return sides[1] < size && sides[2] < Long * size;
    });
}

}  // namespace

Shape& Shape::Simplify(float cellSize) {
    DropSmallParts(*this, cellSize);

    std::map<std::array<int, 4>, std::uint32_t> cells;
    std::vector<std::uint32_t> mergedInto;
    std::vector<Point> merged;
    std::vector<float> memberCounts;
    for (const Point& point : points) {
        const glm::ivec3 cell(glm::floor(point.position / cellSize));
        const auto [entry, isNew] = cells.try_emplace({cell.x, cell.y, cell.z, point.skin.bones[0]}, merged.size());
        const std::uint32_t index = entry->second;
        if (isNew) {
            merged.push_back(point);
            memberCounts.push_back(0);
        }
        merged[index].position = Lerp(merged[index].position, point.position, 1 / ++memberCounts[index]);
        mergedInto.push_back(index);
    }
    points = std::move(merged);

    // Later faces are details laid over earlier ones, so of two that coincide the later is kept.
    std::set<std::vector<std::uint32_t>> seen;
    std::vector<Face> kept;
    for (auto face = faces.rbegin(); face != faces.rend(); ++face) {
        const Face collapsed = Collapsed(*face, mergedInto);
        std::vector<std::uint32_t> loop;
        for (const Corner& corner : collapsed.Corners()) {
            loop.push_back(corner.point);
        }
        std::ranges::rotate(loop, std::ranges::min_element(loop));
        if (collapsed.cornerCount >= 3 && seen.insert(loop).second) {
            kept.push_back(collapsed);
        }
    }
    faces.assign(kept.rbegin(), kept.rend());
    return *this;
}

}  // namespace Engine
