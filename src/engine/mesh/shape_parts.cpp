/*
 * Finds the connected parts of a shape with a union-find over its points, in which each face joins
 * the parts of its corners.
 */
#include "engine/mesh/shape_parts.h"

#include <numeric>

#include "engine/mesh/shape.h"

namespace Engine {

std::vector<std::uint32_t> PartsOf(const Shape& shape) {
    std::vector<std::uint32_t> leaders(shape.points.size());
    std::iota(leaders.begin(), leaders.end(), 0);
    const auto partOf = [&](std::uint32_t point) {
        while (leaders[point] != point) {
            // Hanging the point on its leader's leader shortens the chain for later searches.
            point = leaders[point] = leaders[leaders[point]];
        }
        return point;
    };
    for (const Shape::Face& face : shape.faces) {
        for (const Shape::Corner& corner : face.Corners()) {
            leaders[partOf(corner.point)] = partOf(face.corners[0].point);
        }
    }
    for (std::uint32_t& leader : leaders) {
        leader = partOf(leader);
    }
    return leaders;
}

}  // namespace Engine
