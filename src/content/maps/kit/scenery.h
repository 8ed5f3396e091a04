#pragma once

#include <memory>
#include <tuple>

#include "content/maps/kit/prop.h"
#include "engine/render/resources.h"

namespace Engine {
class Entity;
}

namespace Content::Maps {

/// Many props joined into a few meshes, one for each range and block of ground. It needs no App until it is built,
/// and makes its meshes when one of them is first drawn.
class Scenery {
public:
    Scenery();

    /// The prop is darkened toward its foot, where the sky reaches least.
    void Add(const Prop& prop, const Pose& pose);
    /// A shape that is already in place.
    void Add(Range range, const Shape& shape);
    void Add(const Solid& solid) { solids.push_back(solid); }

    const std::vector<Solid>& Solids() const { return solids; }
    /// Adds meshes, colliders and smoke under `root`, and what only burns after dark under `lamps`: campfires, lights
    /// and their pools on the ground. Nothing may be added afterwards.
    void Build(Entity& root, Entity& lamps) const;
    /// Makes the meshes now, on any thread.
    void PrepareMeshes() const;
    /// Only what a still picture shows.
    void BuildMeshes(Entity& root) const;

private:
    struct Blocks;

    void BuildMeshes(Entity& root, bool (*isWanted)(Range)) const;
    Shape& CellAt(Range range, Vec3 position);

    std::shared_ptr<Blocks> blocks;
    std::vector<Solid> solids;
    std::vector<PlacedShape> veils;
    std::vector<Source> sources;
    std::vector<Engine::LitRoom> rooms;
};

/// Gives all faces the grain of boards, even on a solid of something else.
Shape InBoards(Shape shape);
/// The same with old plaster.
Shape InPlaster(Shape shape);

/// Vertex colours with a little grain.
const MaterialRef& SceneryMaterial();

}  // namespace Content::Maps
