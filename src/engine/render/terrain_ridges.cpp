#include <array>
#include <cmath>
#include <optional>

#include "engine/render/terrain_parts.h"

/// Finds the hills that hide something. Along every bearing from the eye, the drawn ground rises and falls. Where it
/// begins to fall, an upright face below its surface hides what lies beyond.
namespace Engine {
namespace {

constexpr int Sectors = 96;
constexpr int Rays = 2 * Sectors + 1;  ///< One between any two sectors, and one in the middle of each.

/// The highest ground of a sector so far.
struct Ridge {
    float slope = -Infinity;   ///< slope of the line from the eye to the ridge
    float hidden = -Infinity;  ///< The slope up to which nearer ridges hide all that is farther.
    float distance = 0;
    float left = 0;  ///< height at the sector's edges (m)
    float right = 0;
    bool isNoted = true;
};

/// Half the angle that the view spans on the map, in radians.
float HalfSpread(const View& view) {
    constexpr float Most = 1.4f;
    const Vec2 ahead = XZ(view.Forward());
    float spread = 0;
    for (const Vec2& corner : {Vec2(0, 0), Vec2(1, 0), Vec2(0, 1), Vec2(1, 1)}) {
        const Vec2 side = XZ(view.ScreenToWorld({corner * Vec2(view.size), 1}) - view.position);
        spread = std::max(spread, std::abs(std::atan2(ahead.x * side.y - ahead.y * side.x, glm::dot(ahead, side))));
    }
    return std::min(spread, Most);
}

}  // namespace

void TerrainChunks::NoteSteps(const Node& parent, const TerrainPlacement& placement, float pixelError) {
    for (const Node& child : parent.children) {
        if (IsTooCoarse(child, placement.queue.view, placement.Cull(child.bounds).distance, pixelError)) {
            NoteSteps(child, placement, pixelError);
            continue;
        }
        const glm::ivec2 first = child.first / ChunkCells;
        const glm::ivec2 end = glm::min(first + child.step, chunksAcross);
        for (int row = first.y; row < end.y; ++row) {
            std::fill_n(drawn.begin() + row * chunksAcross + first.x, end.x - first.x,
                        Drawn{child.step, child.bounds.max.y});
        }
    }
}

/// Returns the height of the triangles that are drawn, which may lie below the true ground, or -Infinity beyond the
/// edge. If the ground is lower than `least`, the result may be any height below that, which saves much time.
float TerrainChunks::DrawnHeightAt(Vec2 point, float least) const {
    const float x = point.x / grid.CellSize();
    const float z = point.y / grid.CellSize();
    const int column = static_cast<int>(x);
    const int row = static_cast<int>(z);
    if (x < 0 || z < 0 || column >= chunksAcross * ChunkCells || row >= chunksAcross * ChunkCells) {
        return -Infinity;
    }
    const auto [step, top] = drawn[row / ChunkCells * chunksAcross + column / ChunkCells];
    if (top < least) {
        return top;
    }
    const glm::ivec2 corner(column & -step, row & -step);  // a power of two
    if (corner.x + step >= grid.Columns() || corner.y + step >= grid.Rows()) {
        return -Infinity;
    }
    const Vec2 place(x, z);
    if (const float height = HeightInCell(place, corner, step); height != -Infinity || step < FirstAdjustedStep) {
        return height;
    }
    // The cell's vertices have moved to a crease, so the point lies on a neighbour's triangles.
    for (int neighbour = 0; neighbour < 9; ++neighbour) {
        const glm::ivec2 beside = corner + (glm::ivec2(neighbour % 3, neighbour / 3) - 1) * step;
        if (const float height = HeightInCell(place, glm::max(beside, 0), step); height != -Infinity) {
            return height;
        }
    }
    return -Infinity;
}

float TerrainChunks::HeightInCell(Vec2 place, glm::ivec2 corner, int step) const {
    constexpr float Rim = 1e-4f;
    std::array<Vec3, 4> corners;
    for (int index = 0; index < 4; ++index) {
        const glm::ivec2 sample = VertexAt(corner + glm::ivec2(index % 2, index / 2) * step, step);
        corners[index] = {sample.x, grid.Sample(sample.x, sample.y).y, sample.y};
    }
    const std::array<int, 6> split = SplitOf(corner, step);
    for (const int first : {0, 3}) {
        const Vec3& from = corners[split[first]];
        const Vec3 north = corners[split[first + 1]] - from;
        const Vec3 east = corners[split[first + 2]] - from;
        const Vec2 offset = place - XZ(from);
        const float area = east.x * north.z - east.z * north.x;
        const float right = (offset.x * north.z - offset.y * north.x) / area;
        const float up = (east.x * offset.y - east.z * offset.x) / area;
        if (right >= -Rim && up >= -Rim && right + up <= 1 + Rim) {
            return from.y + east.y * right + north.y * up;
        }
    }
    return -Infinity;
}

float TerrainChunks::LiftAt(Vec2 point) const {
    const float height = DrawnHeightAt(point);
    return height == -Infinity ? 0 : height - grid.HeightAt(point.x, point.y);
}

void TerrainChunks::AddOccluders(const TerrainPlacement& placement) const {
    constexpr float Steepest = 0.94f;       // A view that looks down more steeply has no hills in its way.
    constexpr float NearestRidge = 8;       // m
    constexpr float FarthestRidge = 1'500;  // m
    constexpr float RingGrowth = 1.07f;
    constexpr float Sunk = 0.1f;      // m below the ground
    constexpr float Depth = 0.35f;    // how far the upright face reaches down, as a fraction of the distance
    constexpr float Overlap = 0.02f;  // how far a face overlaps that of a nearer ridge, as a fraction of the distance
    const View& view = placement.queue.view;
    const Vec3 origin(placement.matrix[3]);
    const Vec3 eye = view.position - origin;
    if (std::abs(view.Forward().y) > Steepest || view.lens.cullDistances[placement.layer] > 0) {
        return;
    }
    if (eye.y < DrawnHeightAt(XZ(eye))) {
        return;
    }

    std::array<Vec2, Rays> rays;
    const Vec2 ahead = Normalized(XZ(view.Forward()));
    const float halfSpread = HalfSpread(view);
    for (int ray = 0; ray < Rays; ++ray) {
        // From left to right.
        const float angle = halfSpread * (2 * static_cast<float>(ray) / (Rays - 1) - 1);
        const float sine = std::sin(angle);
        const float cosine = std::cos(angle);
        rays[ray] = {ahead.x * cosine + ahead.y * sine, ahead.y * cosine - ahead.x * sine};
    }
    std::array<Ridge, Sectors> ridges;
    std::array<float, Sectors + 1> edges;
    for (float distance = NearestRidge; distance < FarthestRidge; distance *= RingGrowth) {
        const auto heightAt = [&](int ray, float least) {
            return DrawnHeightAt(XZ(eye) + rays[ray] * distance, least);
        };
        for (int edge = 0; edge <= Sectors; ++edge) {
            // Ground below this slope is hidden in both sectors beside the edge, so its exact height does not matter.
            const float slope =
                std::min(ridges[std::max(edge - 1, 0)].slope, ridges[std::min(edge, Sectors - 1)].slope);
            edges[edge] = heightAt(2 * edge, eye.y + slope * distance);
        }
        for (int sector = 0; sector < Sectors; ++sector) {
            const float left = edges[sector];
            const float right = edges[sector + 1];
            Ridge& ridge = ridges[sector];
            float lowered = Sunk;
            const auto slope = [&] { return (std::min(left, right) - lowered - eye.y) / distance; };
            if (slope() > ridge.slope) {
                // Where the ground dips between the edges, the face has to lie lower.
                lowered += std::max((left + right) / 2 - heightAt(2 * sector + 1, -Infinity), 0.0f);
            }
            if (slope() > ridge.slope) {
                ridge = {slope(), ridge.hidden, distance, left - lowered, right - lowered, false};
            } else if (!std::exchange(ridge.isNoted, true)) {
                const auto at = [&](int ray, float height) {
                    const Vec2 place = XZ(eye) + rays[ray] * ridge.distance;
                    return origin + Vec3(place.x, height, place.y);
                };
                const float lowest = std::min({ridge.left, ridge.right, eye.y}) - Depth * ridge.distance;
                const float foot = std::max(lowest, eye.y + (ridge.hidden - Overlap) * ridge.distance);
                ridge.hidden = ridge.slope;
                const int ray = 2 * sector;
                placement.queue.occlusion.Cover(
                    std::array{at(ray, ridge.left), at(ray + 2, ridge.right), at(ray + 2, foot), at(ray, foot)});
            }
        }
    }
}

}  // namespace Engine
