#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/render/view.h"

namespace Engine {

/// Tells what large solid surfaces hide in one perspective view, by drawing their depth on the CPU at low resolution.
/// Each tile keeps the depth behind which nothing shows. It collects nearer surfaces sample by sample, and takes over
/// their depth once they cover the whole tile. So walls that meet leave no gap, and a thing that counts as hidden shows
/// by less than a pixel.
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

    /// Nearness is 1 / depth (in m): it changes linearly across a flat surface, and is 0 at the sky.
    struct Tile {
        float nearness = 0;         ///< Whatever is farther does not show.
        float partialNearness = 0;  ///< Like `nearness`, but only for the samples in `covered`.
        std::uint64_t covered = 0;  ///< A bit for each sample.
    };

    /// The samples of one row from `first` to before `end`.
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
