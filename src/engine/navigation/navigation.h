/// The navigation mesh of the current App's scene. This header also brings in the mesh and the agent.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "engine/navigation/navigation_agent.h"
#include "engine/navigation/navigation_mesh.h"
#include "engine/scene/entity.h"

namespace Engine {

/// Provides the mesh on which the App's agents walk, from OnCreate until the component is destroyed. The mesh is in
/// world space.
class NavigationSurface final : public Component {
public:
    explicit NavigationSurface(std::shared_ptr<const NavigationMesh> mesh) : mesh(std::move(mesh)) {}

    const std::shared_ptr<const NavigationMesh>& GetMesh() const { return mesh; }

    void OnCreate() override;

private:
    std::shared_ptr<const NavigationMesh> mesh;
};

namespace Navigation {

/// Null when the scene has no NavigationSurface.
std::shared_ptr<const NavigationMesh> CurrentMesh();
/// The nearest point of the scene's mesh, if there is one within the distance.
std::optional<Vec3> NearestPoint(Vec3 point, float maxDistance);
/// Returns the colliders to build a mesh from: the enabled solid ones on and below `root`, without bodies and
/// characters.
std::vector<PlacedShape> CollectScenery(const Entity& root, LayerMask layers = AllLayers);

}  // namespace Navigation
}  // namespace Engine
