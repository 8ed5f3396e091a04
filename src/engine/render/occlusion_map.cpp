/*
 * Keeps a coarse picture of what polygons cover in one view and tells whether a box lies behind
 * them. Depth is held as nearness, 1 / clip.w, so a larger value is closer to the eye. A polygon
 * is clipped at the near plane, projected to samples, turned into one span per row and merged tile
 * by tile. The test for a box reads the same tiles, so it knows only the polygons covered before
 * it. Within a tile, a polygon counts as far as its farthest point, and a box as near as its
 * nearest corner.
 */
#include "engine/render/occlusion_map.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace Engine {
namespace {

constexpr std::uint64_t AllSamples = ~std::uint64_t{0};

/// The position of a corner in samples, and its nearness.
using ScreenPoint = Vec3;

}  // namespace

OcclusionMap::OcclusionMap(const View& view)
    : toClip(view.ViewProjection()),
      nearPlane(view.lens.nearPlane),
      tiles(static_cast<std::size_t>(Tiles.x) * Tiles.y) {}

/// Returns a bit for each sample of the span in a tile's row.
std::uint64_t OcclusionMap::RowBits(Span span, int firstColumn) {
    const int first = std::clamp(span.first - firstColumn, 0, TileSize);
    const int end = std::clamp(span.end - firstColumn, first, TileSize);
    // `end` is exclusive and at least `first`, so a span outside the tile gives 0. A span from 10
    // to 13 in a tile that starts at column 8 becomes 2 to 5, and 32 - 4 = 28 sets bits 2, 3 and
    // 4.
    return (1U << end) - (1U << first);
}

// `tile.nearness` holds for the whole tile, `partialNearness` only for the samples in `covered`.
// Whatever is no nearer than the full layer is dropped, so that layer can only move closer.
void OcclusionMap::Cover(Tile& tile, std::uint64_t samples, float nearness) {
    if (nearness <= tile.nearness || ((samples & ~tile.covered) == 0 && nearness <= tile.partialNearness)) {
        return;
    }
    // One value serves all covered samples, so it must be the farther one, unless the new samples
    // include all the old ones. Half a tile at 0.5, joined by the other half at 0.2, gives 0.2.
    const bool replaces = (tile.covered & ~samples) == 0;
    tile.partialNearness = replaces ? nearness : std::min(tile.partialNearness, nearness);
    tile.covered |= samples;
    if (tile.covered == AllSamples) {
        tile = {.nearness = tile.partialNearness};
    }
}

void OcclusionMap::FillTiles(std::span<const Span> rows, int firstRow, const Vec3& nearnessPlane, float least) {
    // The farthest point of a tile counts for all of it.
    const float slack = TileSize / 2.0f * (std::abs(nearnessPlane.x) + std::abs(nearnessPlane.y));
    const int lastRow = firstRow + static_cast<int>(rows.size()) - 1;
    for (int tileRow = firstRow / TileSize; tileRow <= lastRow / TileSize; ++tileRow) {
        std::array<Span, TileSize> spans;
        Span reach;
        for (int row = 0; row < TileSize; ++row) {
            // Out of range where the polygon starts or ends within this row of tiles: with
            // firstRow 10 and TileSize 8, rows 8 and 9 give -2 and -1.
            const int index = tileRow * TileSize + row - firstRow;
            if (index >= 0 && index < static_cast<int>(rows.size()) && rows[index].first < rows[index].end) {
                spans[row] = rows[index];
                reach = {std::min(reach.first, spans[row].first), std::max(reach.end, spans[row].end)};
            }
        }
        for (int column = reach.first / TileSize; column * TileSize < reach.end; ++column) {
            std::uint64_t samples = 0;
            for (int row = 0; row < TileSize; ++row) {
                samples |= RowBits(spans[row], column * TileSize) << (row * TileSize);
            }
            const Vec2 middle = (Vec2(column, tileRow) + 0.5f) * static_cast<float>(TileSize);
            const float nearness = nearnessPlane.x * middle.x + nearnessPlane.y * middle.y + nearnessPlane.z - slack;
            // The plane runs on past the polygon's edges and can fall below its farthest corner
            // there, so `least` is the lower limit.
            Cover(tiles[tileRow * Tiles.x + column], samples, std::max(nearness, least));
        }
    }
}

// Expects a flat, convex polygon with one to four corners. Clipping such a shape at one plane adds
// at most one corner, which is all that `points` has room for.
void OcclusionMap::Cover(std::span<const Vec3> corners) {
    constexpr std::size_t MostCorners = 4;
    std::array<ScreenPoint, MostCorners + 1> points;  // one more, because the near plane can cut off a corner
    std::size_t count = 0;
    // Starting from the last corner clips the closing edge, too.
    Vec4 previous = toClip * Vec4(corners.back(), 1);
    const auto add = [&](const Vec4& clip) {
        const Vec2 place = (Vec2(clip) / clip.w * 0.5f + 0.5f) * Vec2(Samples);
        points[count++] = {place, 1 / clip.w};
    };
    for (const Vec3& corner : corners) {
        const Vec4 clip = toClip * Vec4(corner, 1);
        if ((clip.w > nearPlane) != (previous.w > nearPlane)) {
            // The two ends lie on different sides, so the divisor is not 0. From w = 0.5 to 2.5
            // with the near plane at 1, the share is 0.25.
            add(glm::mix(previous, clip, (nearPlane - previous.w) / (clip.w - previous.w)));
        }
        if (clip.w > nearPlane) {
            add(clip);
        }
        previous = clip;
    }
    if (count < 3) {
        return;
    }

    // Nearness changes linearly over the screen. Its slope and the polygon's facing are computed at the widest corner,
    // for precision.
    Vec3 normal(0);
    for (std::size_t index = 2; index < count; ++index) {
        const Vec3 candidate = glm::cross(points[index - 1] - points[0], points[index] - points[0]);
        normal = std::abs(candidate.z) > std::abs(normal.z) ? candidate : normal;
    }
    constexpr float LeastArea = 1;  // samples, twice
    // `normal.z` is twice the signed area, so this drops polygons of the opposite winding as well
    // as slivers, and keeps the next division away from 0.
    if (normal.z > -LeastArea) {
        return;
    }
    const Vec2 slope = -Vec2(normal) / normal.z;
    const Vec3 plane(slope, points[0].z - glm::dot(slope, Vec2(points[0])));

    float lowest = Infinity;
    float highest = -Infinity;
    float least = Infinity;
    for (const ScreenPoint& point : std::span(points).first(count)) {
        lowest = std::min(lowest, point.y);
        highest = std::max(highest, point.y);
        least = std::min(least, point.z);
    }
    // A sample counts if its middle is covered, as on the screen.
    const auto firstFrom = [](float place, int limit) {
        // Clamping first keeps the conversion to int in range. Place 2.3 gives 1.8 and so sample
        // 2; place 2.6 gives 2.1 and so sample 3.
        const float inside = std::clamp(place - 0.5f, 0.0f, static_cast<float>(limit));
        const int whole = static_cast<int>(inside);  // std::ceil is a call, and this runs for every row
        return whole + (inside > static_cast<float>(whole) ? 1 : 0);
    };
    const int firstRow = firstFrom(lowest, Samples.y);
    const int endRow = firstFrom(highest, Samples.y);
    if (firstRow >= endRow) {
        return;
    }
    std::array<Vec2, Samples.y> sides;
    std::fill(sides.begin() + firstRow, sides.begin() + endRow, Vec2(Infinity, -Infinity));
    for (std::size_t index = 0; index < count; ++index) {
        // Follows each edge from its lower end, so that neighbours agree on a shared edge.
        const auto [low, high] = std::minmax(points[index], points[(index + 1) % count],
                                             [](const Vec3& one, const Vec3& other) { return one.y < other.y; });
        // A level edge divides by 0 here, but its two ends give the same row, so the loop below
        // never uses the result.
        const float turn = (high.x - low.x) / (high.y - low.y);
        const int end = firstFrom(high.y, Samples.y);
        for (int row = firstFrom(low.y, Samples.y); row < end; ++row) {
            const float x = low.x + (static_cast<float>(row) + 0.5f - low.y) * turn;
            sides[row] = {std::min(sides[row].x, x), std::max(sides[row].y, x)};
        }
    }
    std::array<Span, Samples.y> rows;
    for (int row = firstRow; row < endRow; ++row) {
        rows[row] = {firstFrom(sides[row].x, Samples.x), firstFrom(sides[row].y, Samples.x)};
    }
    FillTiles(std::span(rows).subspan(firstRow, endRow - firstRow), firstRow, plane, least);
}

bool OcclusionMap::Hides(Vec3 center, Vec3 halfSize) const {
    constexpr float Margin = 1;     // sample
    constexpr float Bias = 1.002f;  // so that nothing is hidden by its own surface
    Vec2 low(Infinity);
    Vec2 high(-Infinity);
    float nearness = 0;
    const Vec4 middle = toClip * Vec4(center, 1);
    // Each corner is the middle plus or minus three scaled matrix columns, which saves a full
    // transformation per corner.
    const std::array<Vec4, 3> arms{toClip[0] * halfSize.x, toClip[1] * halfSize.y, toClip[2] * halfSize.z};
    for (int corner = 0; corner < 8; ++corner) {
        const Vec4 clip = middle + (corner & 1 ? arms[0] : -arms[0]) + (corner & 2 ? arms[1] : -arms[1]) +
                          (corner & 4 ? arms[2] : -arms[2]);
        // A corner at or behind the near plane has no usable projection, so the box counts as
        // visible.
        if (clip.w <= nearPlane) {
            return false;
        }
        const float inverse = 1 / clip.w;
        const Vec2 place = Vec2(clip) * inverse;
        low = glm::min(low, place);
        high = glm::max(high, place);
        nearness = std::max(nearness, inverse);
    }
    nearness *= Bias;
    const Vec2 limits(Samples);
    const glm::ivec2 first = glm::floor(glm::clamp((low * 0.5f + 0.5f) * limits - Margin, Vec2(0), limits));
    // If the box lies wholly before the first row or column, `end` is 0 there, no tile is visited
    // and the box counts as hidden.
    const glm::ivec2 end = glm::ceil(glm::clamp((high * 0.5f + 0.5f) * limits + Margin, Vec2(0), limits));
    // Starts at the top, where most things first stick out.
    for (int tileRow = (end.y - 1) / TileSize; end.y > 0 && tileRow * TileSize + TileSize > first.y; --tileRow) {
        for (int column = first.x / TileSize; column * TileSize < end.x; ++column) {
            const Tile& tile = tiles[tileRow * Tiles.x + column];
            if (nearness < tile.nearness) {
                continue;
            }
            // Not even the covered samples are near enough to hide the box, so one such tile
            // settles the answer.
            if (nearness >= tile.partialNearness) {
                return false;
            }
            const std::uint64_t bits = RowBits({first.x, end.x}, column * TileSize);
            std::uint64_t samples = 0;
            for (int row = std::max(first.y - tileRow * TileSize, 0);
                 row < std::min(end.y - tileRow * TileSize, TileSize); ++row) {
                samples |= bits << (row * TileSize);
            }
            // The partial layer hides the box only if it covers each sample that the box touches
            // in this tile.
            if ((samples & ~tile.covered) != 0) {
                return false;
            }
        }
    }
    return true;
}

}  // namespace Engine
