/*
 * Answers height, normal and texture coordinate queries on a square grid of samples. The
 * constructor checks the samples and derives the bounds, by which UvAt divides, and NormalAt is
 * built on HeightAt.
 */
#include "engine/mesh/height_grid.h"

#include <stdexcept>

namespace Engine {

HeightGrid::HeightGrid(int columns, int rows, float cellSize, std::vector<float> samples)
    : columns(columns), rows(rows), cellSize(cellSize), heights(std::move(samples)) {
    // The product is taken in ptrdiff_t, as it could overflow an int.
    if (columns < 2 || rows < 2 || cellSize <= 0 || std::ssize(heights) != std::ptrdiff_t{columns} * rows) {
        throw std::invalid_argument("A height field's samples do not fit its grid");
    }
    const auto [lowest, highest] = std::ranges::minmax(heights);
    const Vec3 corner = Sample(columns - 1, rows - 1);
    bounds = {{0, lowest, 0}, {corner.x, highest, corner.z}};
}

float HeightGrid::HeightAt(float x, float z) const {
    const Vec2 place = glm::min(Vec2(std::fmax(x, 0), std::fmax(z, 0)) / cellSize, Vec2(columns - 1, rows - 1));
    // A point on the far edge belongs to the last cell: with 5 columns, place.x = 4 gives cell 3
    // and a share of 1.
    const glm::ivec2 cell = glm::min(glm::ivec2(place), {columns - 2, rows - 2});
    const Vec2 within = place - Vec2(cell);
    const float east = Sample(cell.x + 1, cell.y).y;
    const float north = Sample(cell.x, cell.y + 1).y;
    if (within.x + within.y <= 1) {
        const float corner = Sample(cell.x, cell.y).y;
        return corner + (east - corner) * within.x + (north - corner) * within.y;
    }
    // Beyond the diagonal, heights are measured back from the opposite corner.
    const float corner = Sample(cell.x + 1, cell.y + 1).y;
    return corner + (north - corner) * (1 - within.x) + (east - corner) * (1 - within.y);
}

Vec3 HeightGrid::NormalAt(float x, float z, float reach) const {
    // A shorter reach would show the facets of single triangles.
    reach = std::max(reach, cellSize);
    return Normalized(Vec3(HeightAt(x - reach, z) - HeightAt(x + reach, z), 2 * reach,
                           HeightAt(x, z - reach) - HeightAt(x, z + reach)));
}

Vec2 HeightGrid::UvAt(Vec3 point) const {
    return {point.x / bounds.max.x, point.z / bounds.max.z};
}

}  // namespace Engine
