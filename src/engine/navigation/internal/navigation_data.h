/// The inside of a NavigationMesh.
#pragma once

#include <optional>
#include <vector>

#include <DetourNavMesh.h>
#include <DetourNavMeshQuery.h>

#include "engine/navigation/navigation_mesh.h"

namespace Engine {

inline constexpr float NavigationTileSize = 32;  ///< m
inline constexpr float MaxDistanceToMesh = 5;    ///< m: whoever is further off does not walk
inline constexpr int MaxPathPolygons = 1024;
inline constexpr int MaxSearchNodes = 65'535;

/// A point of the mesh. Its height is the mesh's own, which is up to some decimetres off the ground.
struct MeshLocation {
    dtPolyRef polygon = 0;
    Vec3 point;
};

struct NavigationMesh::Data {
    struct Tile {
        Bounds bounds;
        bool detailed = false;
        std::vector<int> shapes;  ///< Those that reach into the tile or its border.
    };

    /// With `sameIslandAs`, only what can be reached from that polygon counts.
    std::optional<MeshLocation> Locate(Vec3 point, float maxDistance, dtPolyRef sameIslandAs = 0) const;
    /// The polygons from a location to the nearest reachable point to a goal, which is answered.
    Vec3 Search(const dtNavMeshQuery& search, const MeshLocation& start, Vec3 goal, std::vector<dtPolyRef>& way) const;
    /// A point of the mesh at the height of the shape that it stands for.
    Vec3 OnGround(Vec3 point) const;
    /// Polygons between which one can walk have the same island.
    int IslandOf(dtPolyRef polygon) const;
    const Tile& TileAt(Vec3 point) const;

    std::vector<PlacedShape> shapes;
    std::vector<Bounds> shapeBounds;
    Bounds bounds;  ///< Of all tiles that have any shape.
    Vec3 origin;
    int columns = 0;
    int rows = 0;
    std::vector<Tile> tiles;                ///< Row after row.
    std::vector<std::vector<int>> islands;  ///< By the library's tile index, then by polygon.
    int polygonCount = 0;

    std::vector<std::vector<unsigned char>> tileBytes;  ///< What `mesh` points into.
    dtNavMesh mesh;
    dtNavMeshQuery locator;  ///< Only for calls that keep no state in it, which any thread may make.
    dtQueryFilter filter;
};

}  // namespace Engine
