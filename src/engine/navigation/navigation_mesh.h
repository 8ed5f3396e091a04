#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "engine/physics/collider_shape.h"

namespace Engine {

/// Who walks on a navigation mesh, and how finely it is made.
struct NavigationSettings {
    /// The area that the mesh covers, as (x, z). If empty, it covers all shapes.
    Rect area;
    /// Where doors, stairs and the gaps between props must be exact, as (x, z). Empty means everywhere. The mesh is
    /// coarse elsewhere, at a tenth of the cost: agents keep a metre or two from obstacles there, and cannot cross
    /// narrow bridges.
    std::vector<Rect> detailedAreas;
    /// Nobody walks on ground below this height (m), such as the bottom of a lake.
    float lowestGround = -Infinity;

    float agentRadius = 0.25f;  ///< distance kept from walls (m); openings below 1.1 m may count as closed
    float agentHeight = 1.8f;   ///< m
    float stepHeight = 0.4f;    ///< m
    float slopeLimit = 45;      ///< degrees
};

struct NavigationPath {
    std::vector<Vec3> corners;  ///< From the start to the end; empty when the start is far from the mesh.
    bool complete = false;      ///< False when the path ends at the nearest reachable point instead of the goal.

    float Length() const;
};

/// Where agents can walk. It is immutable and needs no App: build it on a worker thread, share it between Apps, and
/// put it to use with a NavigationSurface. Building uses all cores and gives the same result every time.
class NavigationMesh {
public:
    struct Data;

    /// `shapes` are the solid colliders to walk on or around. Leave out doors, because they open.
    explicit NavigationMesh(std::vector<PlacedShape> shapes, const NavigationSettings& settings = {});
    ~NavigationMesh();

    /// Returns the nearest point of the mesh within the distance, moved to the height of the real ground.
    std::optional<Vec3> NearestPoint(Vec3 point, float maxDistance) const;
    /// Whether both points are within `tolerance` metres of the mesh and one can walk between them. Cheap.
    bool AreConnected(Vec3 from, Vec3 to, float tolerance = 1) const;
    NavigationPath FindPath(Vec3 from, Vec3 to) const;
    int PolygonCount() const;

    /// For the agents.
    const Data& GetData() const { return *data; }

private:
    std::unique_ptr<Data> data;
};

}  // namespace Engine
