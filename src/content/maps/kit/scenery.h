#pragma once

#include <memory>
#include <tuple>

#include "content/maps/kit/prop.h"
#include "engine/render/resources.h"

namespace Engine {
class Entity;
}

namespace Content::Maps {

/// Many props joined into a few meshes, one for each range and block of ground. Only Build and BuildMeshes need a
/// current App. All meshes are made when the first of them is drawn.
class Scenery {
public:
    Scenery();

    /// Adds a prop, darkened toward its foot, where the least light arrives from the sky.
    void Add(const Prop& prop, const Pose& pose);
    /// Adds a shape that is already in world space.
    void Add(Range range, const Shape& shape);
    void Add(const Solid& solid) { solids.push_back(solid); }

    const std::vector<Solid>& Solids() const { return solids; }
    /// Adds meshes, colliders and smoke under `root`. Campfires, lights and their pools on the ground go under `lamps`,
    /// because they burn only after dark. Nothing may be added to the scenery afterwards.
    void Build(Entity& root, Entity& lamps) const;
    /// Makes the meshes now, on any thread.
    void PrepareMeshes() const;
    /// Adds only the meshes that a still picture shows.
    void BuildMeshes(Entity& root) const;

private:
    struct Blocks;

    void BuildMeshes(Entity& root, bool (*isWanted)(Range)) const;
    Shape& CellAt(Range range, Vec3 position);

    std::shared_ptr<Blocks> blocks;
    std::vector<Solid> solids;
    std::vector<PlacedShape> cameraBlockers;
    std::vector<Source> sources;
    std::vector<Engine::LitRoom> rooms;
};

/// Gives all faces the grain of boards, whatever they are made of.
Shape InBoards(Shape shape);
/// Gives all faces the grain of old plaster.
Shape InPlaster(Shape shape);

/// Draws vertex colours with a little grain.
const MaterialRef& SceneryMaterial();

}  // namespace Content::Maps
