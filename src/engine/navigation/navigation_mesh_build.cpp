/*
 * Builds the mesh in a fixed order: lay a grid of tiles over the area, list the shapes that matter
 * to each tile, build the tiles in parallel, join them, and number the islands. Each step relies
 * on what the one before left in Data. The tiles' bytes stay in Data for good, because the joined
 * mesh refers to them instead of copying them.
 */
#include <bit>
#include <cmath>
#include <stdexcept>

#include "engine/core/log.h"
#include "engine/core/parallel.h"
#include "engine/navigation/internal/navigation_data.h"
#include "engine/navigation/internal/tile_builder.h"

namespace Engine {
namespace {

using Data = NavigationMesh::Data;

constexpr float LeastIslandArea = 6;  ///< smaller islands are disabled, such as the top of a crate (m²)
// With 32-bit references this leaves 10 bits for the library's salt, the fewest that it accepts.
constexpr int ReferenceBits = 22;     ///< number of bits for a tile's and a polygon's index together
constexpr int MaxTiles = 4096;
constexpr std::size_t LeastTileSlots = 64;
constexpr int LocatorNodes = 4;  ///< The library's minimum, because the locator plans no paths.
constexpr int NoIsland = -1;

bool Overlap(const Rect& first, const Rect& second) {
    return glm::all(glm::lessThan(first.min, second.max)) && glm::all(glm::lessThan(second.min, first.max));
}

void LayOutTiles(Data& data, const NavigationSettings& settings) {
    Bounds all;
    for (const PlacedShape& shape : data.shapes) {
        all.Add(data.shapeBounds.emplace_back(shape.WorldBounds()));
    }
    const bool areaGiven = settings.area != Rect();
    const Rect area = areaGiven || all.IsEmpty() ? settings.area : Rect{XZ(all.min), XZ(all.max)};
    const Vec2 counts = glm::max(glm::ceil(area.Size() / NavigationTileSize), 1.0f);
    // The product is checked as a float, before the conversion to int could overflow. The negated
    // comparison also catches NaN.
    if (!(counts.x * counts.y <= MaxTiles)) {
        throw std::invalid_argument("A navigation mesh covers at most four square kilometres");
    }
    data.origin = {area.min.x, 0, area.min.y};
    data.columns = static_cast<int>(counts.x);
    data.rows = static_cast<int>(counts.y);
    data.tiles.resize(data.columns * data.rows);
    for (int index = 0; index < std::ssize(data.tiles); ++index) {
        // Tiles are stored row by row, as TileAt expects: with 3 columns, index 7 is column 1 of
        // row 2.
        const Vec2 corner = area.min + Vec2(index % data.columns, index / data.columns) * NavigationTileSize;
        const Rect square{corner, corner + NavigationTileSize};
        Data::Tile& tile = data.tiles[index];
        // The height range starts inside out, so that the first shape in AssignShapes sets both
        // ends.
        tile.bounds = {{square.min.x, Infinity, square.min.y}, {square.max.x, -Infinity, square.max.y}};
        tile.detailed =
            settings.detailedAreas.empty() ||
            std::ranges::any_of(settings.detailedAreas, [&](const Rect& wanted) { return Overlap(wanted, square); });
    }
}

void AssignShapes(Data& data, const NavigationSettings& settings) {
    // Tiles may be coarse or detailed, so the wider border serves for both.
    const float border = std::max(TileBorder(settings, false), TileBorder(settings, true));
    const Vec2 lastTile(data.columns - 1, data.rows - 1);
    for (int shape = 0; shape < std::ssize(data.shapes); ++shape) {
        const Bounds& bounds = data.shapeBounds[shape];
        // A shape from 0.9 to 1.05 tile widths, with a border of 0.2, is listed in columns 0 and
        // 1. One that lies beyond the border outside the grid gets a first index above its last,
        // and so no tile.
        const Vec2 first = glm::max(glm::floor((XZ(bounds.min - data.origin) - border) / NavigationTileSize), 0.0f);
        const Vec2 last = glm::min(glm::floor((XZ(bounds.max - data.origin) + border) / NavigationTileSize), lastTile);
        for (int row = RoundToInt(first.y); row <= RoundToInt(last.y); ++row) {
            for (int column = RoundToInt(first.x); column <= RoundToInt(last.x); ++column) {
                Data::Tile& tile = data.tiles[row * data.columns + column];
                tile.shapes.push_back(shape);
                tile.bounds.min.y = std::min(tile.bounds.min.y, bounds.min.y);
                tile.bounds.max.y = std::max(tile.bounds.max.y, bounds.max.y + settings.agentHeight);
                // Only tiles with shapes count here. Without any, the bounds stay empty and Locate
                // finds nothing.
                data.bounds.Add(tile.bounds);
            }
        }
    }
}

void JoinTiles(Data& data) {
    // Tiles and polygons share the bits of a reference, so the slots are a power of two. 100 tiles
    // take 128 slots, which leaves 32768 polygons for each.
    const int tileSlots = static_cast<int>(std::bit_ceil(std::max(data.tiles.size(), LeastTileSlots)));
    dtNavMeshParams parameters{.orig = {data.origin.x, data.origin.y, data.origin.z},
                               .tileWidth = NavigationTileSize,
                               .tileHeight = NavigationTileSize,
                               .maxTiles = tileSlots,
                               .maxPolys = (1 << ReferenceBits) / tileSlots};
    data.mesh.init(&parameters);
    for (std::vector<unsigned char>& bytes : data.tileBytes) {
        if (bytes.empty()) {
            continue;
        }
        // A polygon index above the limit would run into the tile's bits. The flags of 0 leave the
        // bytes in the hands of `tileBytes`, which must not be changed or freed while the mesh is
        // in use.
        if (reinterpret_cast<const dtMeshHeader*>(bytes.data())->polyCount > parameters.maxPolys ||
            dtStatusFailed(data.mesh.addTile(bytes.data(), static_cast<int>(bytes.size()), 0, 0, nullptr))) {
            Log::Error("A navigation tile has too many polygons and is left out");
        }
    }
    data.locator.init(&data.mesh, LocatorNodes);
}

/// Numbers the islands, which are groups of polygons between which one can walk. Disables those that are tiny or inside
/// a solid.
class IslandFinder {
public:
    explicit IslandFinder(Data& data) : data(data), mesh(data.mesh) {}

    void Run() {
        for (int index = 0; index < mesh.getMaxTiles(); ++index) {
            const dtMeshHeader* header = mesh.getTile(index)->header;
            // The lists follow the mesh's slots, not `data.tiles`, because a tile that was left
            // out takes no slot. Unused slots get an empty list.
            data.islands.emplace_back(header ? header->polyCount : 0, NoIsland);
        }
        int islandCount = 0;
        for (int index = 0; index < mesh.getMaxTiles(); ++index) {
            for (dtPolyRef polygon = 0; polygon < data.islands[index].size(); ++polygon) {
                if (data.islands[index][polygon] == NoIsland) {
                    Flood(mesh.getPolyRefBase(mesh.getTile(index)) | polygon, islandCount++);
                }
            }
        }
    }

private:
    void Claim(dtPolyRef polygon, int island) {
        int& owner = data.islands[mesh.decodePolyIdTile(polygon)][mesh.decodePolyIdPoly(polygon)];
        // Marking a polygon as soon as it is queued keeps it from being queued twice, so a flood
        // ends.
        if (owner == NoIsland) {
            owner = island;
            members.push_back(polygon);
        }
    }

    void Flood(dtPolyRef seed, int island) {
        members.clear();
        Claim(seed, island);
        float area = 0;
        bool buried = true;
        // `members` is both the queue and the result. It grows during the loop, which is why the
        // loop uses an index.
        for (std::size_t next = 0; next < members.size(); ++next) {
            const dtMeshTile* tile = nullptr;
            const dtPoly* polygon = nullptr;
            mesh.getTileAndPolyByRefUnsafe(members[next], &tile, &polygon);
            for (unsigned link = polygon->firstLink; link != DT_NULL_LINK; link = tile->links[link].next) {
                Claim(tile->links[link].ref, island);
            }
            const auto corner = [&](int index) {
                const float* coordinates = tile->verts + 3 * polygon->verts[index];
                return Vec3(coordinates[0], coordinates[1], coordinates[2]);
            };
            // Adds up a fan of triangles as seen from above. A level square of 2 m by 2 m gives 2
            // + 2 = 4 m², too little for an island of its own.
            for (int index = 2; index < polygon->vertCount; ++index) {
                area += std::abs(glm::cross(corner(index - 1) - corner(0), corner(index) - corner(0)).y) / 2;
            }
            // One polygon whose test point, 1 m above its first triangle, is in the open is enough
            // to keep the island from counting as buried.
            buried = buried && IsInsideSolid((corner(0) + corner(1) + corner(2)) / 3.0f + Axis::Up);
        }
        if (area >= LeastIslandArea && !buried) {
            data.polygonCount += static_cast<int>(members.size());
            return;
        }
        for (const dtPolyRef polygon : members) {
            // A polygon without flags passes no query filter, so it is neither found nor crossed.
            // It keeps its island number.
            data.mesh.setPolyFlags(polygon, 0);
        }
    }

    /// The mesh is made from surfaces alone, so the ground inside a large solid looks like a room.
    bool IsInsideSolid(Vec3 point) const {
        return std::ranges::any_of(data.TileAt(point).shapes, [&](int shape) {
            return data.shapeBounds[shape].Contains(point) && data.shapes[shape].Contains(point);
        });
    }

    Data& data;
    const dtNavMesh& mesh;
    std::vector<dtPolyRef> members;
};

}  // namespace

NavigationMesh::NavigationMesh(std::vector<PlacedShape> shapes, const NavigationSettings& settings)
    : data(std::make_unique<Data>()) {
    data->shapes = std::move(shapes);
    LayOutTiles(*data, settings);
    AssignShapes(*data, settings);
    data->tileBytes.resize(data->tiles.size());
    // `tileBytes` has its full size beforehand, and each job fills only its own slot, so the order
    // in which jobs finish does not matter.
    ParallelFor(static_cast<int>(data->tiles.size()),
                [&](int tile) { data->tileBytes[tile] = BuildTile(*data, settings, tile); });
    JoinTiles(*data);
    IslandFinder(*data).Run();
}

// Defined here because the header only declares Data, and the unique_ptr needs the whole type to
// delete it.
NavigationMesh::~NavigationMesh() = default;

}  // namespace Engine
