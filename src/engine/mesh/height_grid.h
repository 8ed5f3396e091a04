#pragma once

#include <span>
#include <vector>

#include "engine/core/math.h"

namespace Engine {

/// Ground on a square grid. Sample (column, row) lies at x = column * cellSize, z = row * cellSize, and each cell is
/// split from its (+x, -z) corner to its (-x, +z) corner. Texture coordinates run 0..1 along x and z.
class HeightGrid {
public:
    /// `heights` holds columns * rows samples, row after row; at least two by two.
    HeightGrid(int columns, int rows, float cellSize, std::vector<float> heights);

    int Columns() const { return columns; }
    int Rows() const { return rows; }
    float CellSize() const { return cellSize; }
    std::span<const float> Heights() const { return heights; }
    const Bounds& LocalBounds() const { return bounds; }

    /// Beyond the edge, returns the edge's sample.
    Vec3 Sample(int column, int row) const {
        column = std::clamp(column, 0, columns - 1);
        row = std::clamp(row, 0, rows - 1);
        return {static_cast<float>(column) * cellSize, heights[row * columns + column],
                static_cast<float>(row) * cellSize};
    }
    /// Returns the height exactly on the triangles. Beyond the edge, returns that of the edge.
    float HeightAt(float x, float z) const;
    /// Returns the normal, smoothed over `reach` m to each side, or over one cell if that is more.
    Vec3 NormalAt(float x, float z, float reach = 0) const;
    Vec2 UvAt(Vec3 point) const;

private:
    int columns;
    int rows;
    float cellSize;
    std::vector<float> heights;
    Bounds bounds;
};

}  // namespace Engine
