#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "engine/physics/collider_shape.h"

namespace Engine {

/// Who walks on a navigation mesh, and how finely it is made.
struct NavigationSettings {
    /// What is covered, as (x, z). Empty means everything that the shapes cover.
    Rect area;
    /// Where doors, stairs and the gaps between props must be right, as (x, z). Empty means everywhere. The rest is
    /// open country: some ten times cheaper, it keeps a metre or two from obstacles and only crosses wide ones.
    std::vector<Rect> detailedAreas;
    /// m: nobody walks on ground below this, such as the bottom of a lake.
    float lowestGround = -Infinity;

    float agentRadius = 0.25f;  ///< m kept from walls; an opening should be 1.1 m wide
    float agentHeight = 1.8f;   ///< m
    float stepHeight = 0.4f;    ///< m
    float slopeLimit = 45;      ///< degrees
};

struct NavigationPath {
    std::vector<Vec3> corners;  ///< From the start to the end; empty when the start is far from the mesh.
    bool complete = false;      ///< False when it ends at the nearest reachable point in place of the goal.

    float Length() const;
};

/// Where agents can walk. It is immutable and needs no App: build it on a worker thread, share it between Apps, and
/// put it to use with a NavigationSurface. Building uses all cores and gives the same result every time.
class NavigationMesh {
public:
    struct Data;

    /// `shapes` are the solid colliders that are walked on or round. Leave out the leaves of doors.
    explicit NavigationMesh(std::vector<PlacedShape> shapes, const NavigationSettings& settings = {});
    ~NavigationMesh();

    /// The nearest point of the mesh, set down on the real ground, if there is one within the distance.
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
