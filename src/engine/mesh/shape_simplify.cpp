#include <algorithm>
#include <map>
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

}  // namespace

Shape& Shape::Simplify(float cellSize) {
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
