/// The inside of a NavigationMesh.
#pragma once

#include <optional>
#include <vector>

#include <DetourNavMesh.h>
#include <DetourNavMeshQuery.h>

#include "engine/navigation/navigation_mesh.h"

namespace Engine {

inline constexpr float NavigationTileSize = 32;  ///< m
inline constexpr float MaxDistanceToMesh = 5;    ///< an agent farther away does not walk (m)
inline constexpr int MaxPathPolygons = 1024;
inline constexpr int MaxSearchNodes = 65'535;

/// A point on the mesh, whose height may differ from that of the ground by some decimetres.
struct MeshLocation {
    dtPolyRef polygon = 0;
    Vec3 point;
};

struct NavigationMesh::Data {
    struct Tile {
        Bounds bounds;
        bool detailed = false;
        std::vector<int> shapes;  ///< The shapes that reach into the tile or its border.
    };

    /// Finds the nearest point on the mesh. With `sameIslandAs`, only points that can be reached from that polygon
    /// count.
    std::optional<MeshLocation> Locate(Vec3 point, float maxDistance, dtPolyRef sameIslandAs = 0) const;
    /// Finds the polygons that lead from a location to the reachable point nearest to a goal. Returns that point.
    Vec3 Search(const dtNavMeshQuery& search, const MeshLocation& start, Vec3 goal, std::vector<dtPolyRef>& way) const;
    /// Returns a point of the mesh, moved to the height of the real ground.
    Vec3 OnGround(Vec3 point) const;
    /// Returns the number of a polygon's island. Polygons between which one can walk have the same number.
    int IslandOf(dtPolyRef polygon) const;
    const Tile& TileAt(Vec3 point) const;

    std::vector<PlacedShape> shapes;
    std::vector<Bounds> shapeBounds;
    Bounds bounds;  ///< Around all tiles that have any shape.
    Vec3 origin;
    int columns = 0;
    int rows = 0;
    std::vector<Tile> tiles;                ///< Row after row.
    std::vector<std::vector<int>> islands;  ///< Island numbers, by the library's tile index and then by polygon.
    int polygonCount = 0;

    std::vector<std::vector<unsigned char>> tileBytes;  ///< The memory that `mesh` points into.
    dtNavMesh mesh;
    dtNavMeshQuery locator;  ///< Any thread may use it, but only for calls that keep no state in it.
    dtQueryFilter filter;
};

}  // namespace Engine
