#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/render/view.h"

namespace Engine {

/// What large solid surfaces hide in one perspective view: their depth, drawn small on the processor. Each tile keeps
/// the depth behind which nothing shows, and gathers further surfaces sample by sample until they close it as well. So
/// walls that meet leave no gap, and what it calls hidden shows by less than a pixel.
class OcclusionMap {
public:
    explicit OcclusionMap(const View& view);

    /// A triangle or a flat convex quadrangle that hides what is behind it. Its corners run clockwise as seen from the
    /// front; from behind it hides nothing.
    void Cover(std::span<const Vec3> corners);

    /// Whether no part of the box shows.
    bool Hides(Vec3 center, Vec3 halfSize) const;

private:
    static constexpr int TileSize = 8;  ///< samples
    static constexpr glm::ivec2 Tiles{96, 54};
    static constexpr glm::ivec2 Samples = Tiles * TileSize;

    /// Nearness is the inverse of the depth in m: it is even across a flat surface, and 0 at the sky.
    struct Tile {
        float nearness = 0;         ///< Whatever is farther does not show.
        float partialNearness = 0;  ///< The same where `covered` is set.
        std::uint64_t covered = 0;  ///< A bit for each sample.
    };

    /// Samples of one row, without the last.
    struct Span {
        int first = Samples.x;
        int end = 0;
    };

    static std::uint64_t RowBits(Span span, int firstColumn);
    static void Cover(Tile& tile, std::uint64_t samples, float nearness);
    void FillTiles(std::span<const Span> rows, int firstRow, const Vec3& nearnessPlane, float least);

    Mat4 toClip;
    float nearPlane;
    std::vector<Tile> tiles;
};

}  // namespace Engine
