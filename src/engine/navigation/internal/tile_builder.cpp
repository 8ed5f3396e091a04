/*
 * Builds the walkable polygons of one tile with Recast and packs them for Detour. The shapes are
 * first sampled into a grid of solid columns, which is filtered, compacted and narrowed by the
 * agent's radius. The surface that remains is then cut into patches and traced into regions,
 * outlines, polygons and height detail, each stage reading the result of the one before. The grid
 * reaches beyond the tile by a border, and TileBorder gives the same width in metres, so that
 * shapes can be gathered to match.
 */
#include "engine/navigation/internal/tile_builder.h"

#include <cmath>
#include <memory>

#include <DetourNavMeshBuilder.h>
#include <Recast.h>

#include "engine/core/log.h"
#include "engine/physics/facet.h"

namespace Engine {
namespace {

/// How finely a tile is sampled.
struct Grain {
    float cellSize;       ///< m
    int patchCells;       ///< greatest polygon width in cells; small polygons follow the ground and keep paths straight
    float outlineError;   ///< cells
    float reliefSpacing;  ///< distance between the height samples within a polygon (m)
    float reliefError;    ///< m
};

// A patch is 8 m wide at both grains (40 cells of 0.2 m or 8 cells of 1 m), so a 32 m tile holds
// four in a row.
constexpr Grain Fine{.cellSize = 0.2f, .patchCells = 40, .outlineError = 1.1f, .reliefSpacing = 1, .reliefError = 0.2f};
constexpr Grain Coarse{.cellSize = 1, .patchCells = 8, .outlineError = 0.9f, .reliefSpacing = 2, .reliefError = 0.5f};

constexpr float CellHeight = 0.05f;       ///< m
constexpr float CoarseCrossingWidth = 3;  ///< in open country, agents cannot walk on anything narrower (m)
/// Edges of two tiles join if their heights differ by less than twice this (m).
constexpr float SeamTolerance = 0.75f;
constexpr unsigned short WalkableFlag = 1;

// Hands an object allocated by the library to a unique_ptr that releases it with the matching
// function, also on an early return.
template <auto Free, class T>
auto Owned(T* allocated) {
    return std::unique_ptr<T, decltype([](T* object) { Free(object); })>(allocated);
}

// Rounds the agent's radius to whole cells, but to no less than one. A radius of 0.4 m gives 2
// fine cells, and 1 coarse cell instead of 0.
int ClearanceCells(const NavigationSettings& settings, const Grain& grain) {
    return std::max(1, RoundToInt(settings.agentRadius / grain.cellSize));
}

// Erosion also eats inwards from the rim of the grid. The border must be wider than that, or tiles
// would shrink along their seams.
int BorderCells(const NavigationSettings& settings, const Grain& grain) {
    return ClearanceCells(settings, grain) + 2;
}

int HeightCells(float metres) {
    return RoundToInt(metres / CellHeight);
}

/// A sphere or capsule as rings of triangles from pole to pole.
void AppendRoundTriangles(const RoundSolid& solid, std::vector<Facet>& facets) {
    constexpr int Sides = 8;
    constexpr int Rings = 6;
    // The first three rings lie around the start and the last three around the end. The repeated 0
    // makes the straight side of a capsule; on a sphere that band has no height.
    constexpr float Latitudes[Rings] = {-90, -45, 0, 0, 45, 90};  // degrees
    // A sphere's two ends coincide and give no direction to normalize, so any axis will do.
    const Vec3 axis = solid.start == solid.end ? Axis::Up : glm::normalize(solid.end - solid.start);
    const Vec3 across = Perpendicular(axis);
    const auto corner = [&](int ring, int side) {
        const float latitude = Radians(Latitudes[ring]);
        const Vec3 outwards = AngleAxis(side * 360.0f / Sides, axis) * across;
        return (ring < Rings / 2 ? solid.start : solid.end) +
               (axis * std::sin(latitude) + outwards * std::cos(latitude)) * solid.radius;
    };
    for (int ring = 0; ring + 1 < Rings; ++ring) {
        for (int side = 0; side < Sides; ++side) {
            facets.push_back({.corners = {corner(ring, side), corner(ring, side + 1), corner(ring + 1, side)}});
            facets.push_back({.corners = {corner(ring, side + 1), corner(ring + 1, side + 1), corner(ring + 1, side)}});
        }
    }
}

class TileBuilder {
public:
    // Members are initialized in the order of their declaration: the tile must stay before the
    // grain, and the grain before the border. The data and settings are held by reference and must
    // outlive the builder.
    TileBuilder(const NavigationMesh::Data& data, const NavigationSettings& settings, int tileIndex)
        : data(data),
          settings(settings),
          tileIndex(tileIndex),
          tile(data.tiles[tileIndex]),
          grain(tile.detailed ? Fine : Coarse),
          border(BorderCells(settings, grain)) {}

    std::vector<unsigned char> Build() {
        const auto surface = Owned<rcFreeCompactHeightfield>(rcAllocCompactHeightfield());
        const auto outlines = Owned<rcFreeContourSet>(rcAllocContourSet());
        const auto polygons = Owned<rcFreePolyMesh>(rcAllocPolyMesh());
        const auto relief = Owned<rcFreePolyMeshDetail>(rcAllocPolyMeshDetail());
        const int patchArea = grain.patchCells * grain.patchCells;
        // The chain stops at the first stage that fails. The zeros keep regions of any size and
        // leave long outline edges unsplit; regions may merge up to the area of one patch.
        const bool built =
            FindSurface(*surface) && rcBuildRegionsMonotone(&context, *surface, border, 0, patchArea) &&
            rcBuildContours(&context, *surface, grain.outlineError, 0, *outlines) &&
            rcBuildPolyMesh(&context, *outlines, DT_VERTS_PER_POLYGON, *polygons) &&
            rcBuildPolyMeshDetail(&context, *polygons, *surface, grain.reliefSpacing, grain.reliefError, *relief);
        if (!built) {
            Log::Error("The navigation tile at ({}, {}) is too intricate to build", tile.bounds.min.x,
                       tile.bounds.min.z);
        }
        // A tile without walkable ground is no error: it gives an empty result without a log
        // entry.
        return built && polygons->npolys > 0 ? Pack(*polygons, *relief) : std::vector<unsigned char>();
    }

private:
    bool FindSurface(rcCompactHeightfield& surface) {
        const Vec3 margin = Vec3(1, 0, 1) * (border * grain.cellSize);
        const Bounds region{tile.bounds.min - margin, tile.bounds.max + margin};
        // The cell count must match the width of the region. With a border of 4 fine cells, it is
        // 160 + 8 = 168.
        const int cells = RoundToInt(NavigationTileSize / grain.cellSize) + 2 * border;
        const auto solid = Owned<rcFreeHeightField>(rcAllocHeightfield());
        if (!rcCreateHeightfield(&context, *solid, cells, cells, &region.min.x, &region.max.x, grain.cellSize,
                                 CellHeight)) {
            return false;
        }
        for (const int shape : tile.shapes) {
            Rasterize(data.shapes[shape], region, *solid);
        }
        const int headroom = HeightCells(settings.agentHeight);
        // On a slope, neighbouring cells differ in height by more than a step if the cells are
        // large. At 45 degrees a coarse cell rises 1 m, so the climb limit becomes 1.05 m; a step
        // height of 0.4 m alone would tear the slope apart.
        const float slopeRise = grain.cellSize * std::tan(Radians(settings.slopeLimit)) + CellHeight;
        // This filter can make low obstacles walkable, so the headroom check has to follow it, or
        // it could bring back places too low to stand in.
        rcFilterLowHangingWalkableObstacles(&context, HeightCells(settings.stepHeight), *solid);
        rcFilterWalkableLowHeightSpans(&context, headroom, *solid);
        if (!rcBuildCompactHeightfield(&context, headroom, HeightCells(std::max(settings.stepHeight, slopeRise)),
                                       *solid, surface) ||
            !rcErodeWalkableArea(&context, ClearanceCells(settings, grain), surface)) {
            return false;
        }
        CutIntoPatches(surface);
        return true;
    }

    void Rasterize(const PlacedShape& placed, const Bounds& region, rcHeightfield& solid) {
        facets.clear();
        if (placed.shape.IsRound()) {
            AppendRoundTriangles(placed.AsRoundSolid(), facets);
        } else {
            placed.AppendFacets(region, facets);
        }
        // The size is measured along the shape's own axes, before any rotation.
        const Vec3 size = placed.shape.LocalBounds().Size() * placed.scale;
        // On a coarse tile, a footbridge 2 m wide still enters the grid as an obstacle, but nobody
        // can walk on it.
        const bool mayCarry = tile.detailed || std::min(size.x, size.z) >= CoarseCrossingWidth;
        const float walkableNormal = std::cos(Radians(settings.slopeLimit));
        for (const Facet& facet : facets) {
            // One corner below the limit is enough to rule out the whole triangle.
            const float lowest = std::min({facet.corners[0].y, facet.corners[1].y, facet.corners[2].y});
            const bool isWalkable = facet.normal.y >= walkableNormal && lowest >= settings.lowestGround;
            const unsigned char area = mayCarry && isWalkable ? RC_WALKABLE_AREA : RC_NULL_AREA;
            // Where surfaces overlap and their tops differ by no more than a step, the walkable
            // mark wins.
            rcRasterizeTriangle(&context, &facet.corners[0].x, &facet.corners[1].x, &facet.corners[2].x, area, solid,
                                HeightCells(settings.stepHeight));
        }
    }

    /// Marks the ground with two kinds of area in a chessboard pattern. This limits the size of the polygons, because
    /// none spans two areas.
    void CutIntoPatches(rcCompactHeightfield& surface) const {
        for (int row = 0; row < surface.height; ++row) {
            // Integer division rounds towards zero, so one patch is added to keep border cells
            // from falling into the first patch of the tile. With a border of 4 and patches of 40,
            // row 3 is in patch 0, and rows 4 to 43 are in patch 1.
            const int patchRow = (row - border + grain.patchCells) / grain.patchCells;
            for (int column = 0; column < surface.width; ++column) {
                const int patchColumn = (column - border + grain.patchCells) / grain.patchCells;
                const rcCompactCell& cell = surface.cells[row * surface.width + column];
                for (unsigned char& area : std::span(surface.areas + cell.index, cell.count)) {
                    area = area == RC_NULL_AREA ? RC_NULL_AREA : 1 + (patchRow + patchColumn) % 2;
                }
            }
        }
    }

    std::vector<unsigned char> Pack(rcPolyMesh& polygons, const rcPolyMeshDetail& relief) const {
        // Recast leaves the flags at zero, and a Detour filter rejects polygons without any flag.
        std::fill_n(polygons.flags, polygons.npolys, WalkableFlag);
        dtNavMeshCreateParams parameters{};
        parameters.verts = polygons.verts;
        parameters.vertCount = polygons.nverts;
        parameters.polys = polygons.polys;
        parameters.polyAreas = polygons.areas;
        parameters.polyFlags = polygons.flags;
        parameters.polyCount = polygons.npolys;
        parameters.nvp = polygons.nvp;
        parameters.detailMeshes = relief.meshes;
        parameters.detailVerts = relief.verts;
        parameters.detailVertsCount = relief.nverts;
        parameters.detailTris = relief.tris;
        parameters.detailTriCount = relief.ntris;
        parameters.walkableHeight = settings.agentHeight;
        parameters.walkableRadius = settings.agentRadius;
        parameters.walkableClimb = SeamTolerance;
        // Tiles are numbered row after row: with 10 columns, tile 23 is at column 3, row 2.
        parameters.tileX = tileIndex % data.columns;
        parameters.tileY = tileIndex / data.columns;
        // The outline stage has already taken the border off these bounds, so they are those of
        // the tile itself.
        rcVcopy(parameters.bmin, polygons.bmin);
        rcVcopy(parameters.bmax, polygons.bmax);
        parameters.cs = grain.cellSize;
        parameters.ch = CellHeight;
        parameters.buildBvTree = true;

        unsigned char* bytes = nullptr;
        int size = 0;
        dtCreateNavMeshData(&parameters, &bytes, &size);
        // The bytes are copied into the result before the owner frees them. If the library
        // produced none, the pointer is null, the size is 0 and the result is empty.
        const auto owner = Owned<dtFree>(bytes);
        return {bytes, bytes + size};
    }

    const NavigationMesh::Data& data;
    const NavigationSettings& settings;
    int tileIndex;
    const NavigationMesh::Data::Tile& tile;
    Grain grain;
    int border;  ///< cells
    // False turns off the library's own logging and timing.
    rcContext context{false};
    std::vector<Facet> facets;
};

}  // namespace

// For a radius of 0.4 m this is 0.8 m on a detailed tile (4 cells) and 3 m on a coarse one (3
// cells).
float TileBorder(const NavigationSettings& settings, bool detailed) {
    const Grain& grain = detailed ? Fine : Coarse;
    return BorderCells(settings, grain) * grain.cellSize;
}

std::vector<unsigned char> BuildTile(const NavigationMesh::Data& data, const NavigationSettings& settings,
                                     int tileIndex) {
    if (data.tiles[tileIndex].shapes.empty()) {
        return {};
    }
    return TileBuilder(data, settings, tileIndex).Build();
}

}  // namespace Engine
