/*
 * Darkens corner colours by how closely nearby surfaces surround them. BakeOcclusion marks the
 * cells of a SurfaceGrid that the shape and its surroundings pass through, and Enclosure then
 * marches rays from the corners through those cells. Both shapes must be in the grid before the
 * first ray starts. The colours change in place, so a second bake starts from the darkened ones.
 */
#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/mesh/shape.h"

namespace Engine {
namespace {

constexpr float StepsPerRay = 12;
constexpr float MostCellsPerSide = 192;
constexpr int DirectionCount = 48;
/// Rays start this many cells above the surface, clear of the cells that the surface itself fills.
constexpr float RayLift = 1.75f;

/// The cells of a regular grid that surfaces pass through. Marching rays through it is far cheaper than intersecting
/// them with triangles, and precise enough for soft shade.
class SurfaceGrid {
public:
    // The box grows by `reach` on each side, to take in the surroundings that rays can meet there.
    SurfaceGrid(const Bounds& bounds, float reach) : origin(bounds.min - reach) {
        const Vec3 extent = bounds.max + reach - origin;
        // A shape 9.5 m long with a reach of 0.25 m spans 10 m, so its cells measure 10 / 192 =
        // 0.052 m rather than 0.25 / 12 = 0.021 m, and its rays take 4 steps instead of about 12.
        cellSize = std::max(reach / StepsPerRay, std::max({extent.x, extent.y, extent.z}) / MostCellsPerSide);
        size = glm::ivec3(extent / cellSize) + 1;
        filled.resize(static_cast<std::size_t>(size.x) * size.y * size.z);
    }

    float CellSize() const { return cellSize; }

    void Add(const Shape& shape) {
        for (const Shape::Face& face : shape.faces) {
            const auto at = [&](int corner) { return shape.points[face.corners[corner].point].position; };
            for (int corner = 2; corner < face.cornerCount; ++corner) {
                AddTriangle(at(0), at(corner - 1), at(corner));
            }
        }
    }

    bool IsFilled(Vec3 position) const {
        const int cell = CellAt(position);
        return cell >= 0 && filled[cell] != 0;
    }

private:
    int CellAt(Vec3 position) const {
        const Vec3 at = (position - origin) / cellSize;
        // Tested before the conversion, which cuts toward 0 and would put -0.5 into cell 0.
        if (at.x < 0 || at.y < 0 || at.z < 0) {
            return -1;
        }
        const glm::ivec3 cell(at);
        if (cell.x >= size.x || cell.y >= size.y || cell.z >= size.z) {
            return -1;
        }
        return (cell.z * size.y + cell.y) * size.x + cell.x;
    }

    int SamplesAlong(Vec3 from, Vec3 to) const {
        constexpr float SamplesPerCell = 1.5f;
        return 1 + static_cast<int>(glm::distance(from, to) / cellSize * SamplesPerCell);
    }

    void AddTriangle(Vec3 a, Vec3 b, Vec3 c) {
        // Samples lie on rows between ab and ac, from the single point a to the whole edge bc.
        const int rows = std::max(SamplesAlong(a, b), SamplesAlong(a, c));
        for (int row = 0; row <= rows; ++row) {
            const float along = static_cast<float>(row) / static_cast<float>(rows);
            const Vec3 from = glm::mix(a, b, along);
            const Vec3 to = glm::mix(a, c, along);
            const int columns = SamplesAlong(from, to);
            for (int column = 0; column <= columns; ++column) {
                const int cell = CellAt(glm::mix(from, to, static_cast<float>(column) / static_cast<float>(columns)));
                // Surroundings may extend past the grid, where there is no cell to mark.
                if (cell >= 0) {
                    filled[cell] = 1;
                }
            }
        }
    }

    Vec3 origin;
    float cellSize = 0;
    glm::ivec3 size{0};
    std::vector<std::uint8_t> filled;
};

/// Evenly spread over the sphere, along a golden-angle spiral.
std::array<Vec3, DirectionCount> SpreadDirections() {
    constexpr float GoldenAngle = 2 * Pi * (2 - std::numbers::phi_v<float>);
    std::array<Vec3, DirectionCount> directions{};
    for (int i = 0; i < DirectionCount; ++i) {
        // Equal steps in height cut the sphere into bands of equal area. The heights run from
        // 0.979 to -0.979, so no direction is exactly a pole.
        const float height = 1 - (2.0f * static_cast<float>(i) + 1) / DirectionCount;
        const float radius = std::sqrt(1 - height * height);
        const float angle = GoldenAngle * static_cast<float>(i);
        directions[i] = {radius * std::cos(angle), height, radius * std::sin(angle)};
    }
    return directions;
}

/// 0 in the open, 1 when closed in on all sides.
float Enclosure(const SurfaceGrid& grid, const OcclusionSettings& settings, std::span<const Vec3> directions,
                Vec3 position, Vec3 normal) {
    const Vec3 start = position + normal * (RayLift * grid.CellSize());
    const int steps = static_cast<int>(settings.reach / grid.CellSize());
    float blocked = 0;
    float total = 0;
    for (const Vec3& direction : directions) {
        // The cosine makes rays near the normal count most, and rules out those that go into the
        // surface.
        const float weight = glm::dot(direction, normal);
        if (weight <= 0) {
            continue;
        }
        total += weight;
        for (int step = 1; step <= steps; ++step) {
            const Vec3 at = start + direction * (static_cast<float>(step) * grid.CellSize());
            if (grid.IsFilled(at) || (settings.ground && at.y < 0)) {
                const float distance = static_cast<float>(step - 1) / static_cast<float>(steps);
                // Only the first hit on a ray counts, and a near one counts more: of 12 steps, a
                // hit at step 1 blocks fully and one at step 7 blocks 1 - 0.5 * 0.5 = 0.75.
                blocked += weight * (1 - distance * distance);
                break;
            }
        }
    }
    return blocked / total;
}

}  // namespace

Shape& Shape::BakeOcclusion(const OcclusionSettings& settings) {
    return BakeOcclusion(settings, Shape{});
}

Shape& Shape::BakeOcclusion(const OcclusionSettings& settings, const Shape& surroundings) {
    if (faces.empty()) {
        return *this;
    }
    SurfaceGrid grid(ComputeBounds(), settings.reach);
    grid.Add(*this);
    grid.Add(surroundings);
    const auto directions = SpreadDirections();
    const auto normals = CornerNormals();

    // Corners that share a point and a normal share their rays.
    struct Sample {
        Vec3 normal;
        float enclosure;
    };
    std::vector<std::vector<Sample>> samplesAt(points.size());
    for (std::size_t face = 0; face < faces.size(); ++face) {
        for (int i = 0; i < faces[face].cornerCount; ++i) {
            Corner& corner = faces[face].corners[i];
            const Vec3 normal = normals[face][i];
            std::vector<Sample>& samples = samplesAt[corner.point];
            auto sample = std::ranges::find(samples, normal, &Sample::normal);
            if (sample == samples.end()) {
                const float enclosure = Enclosure(grid, settings, directions, points[corner.point].position, normal);
                sample = samples.insert(sample, {normal, enclosure});
            }
            // With a strength of 0.6, an enclosure of 0.5 gives a factor of 0.7.
            corner.color = corner.color.Shaded(1 - settings.strength * sample->enclosure);
        }
    }
    return *this;
}

}  // namespace Engine
