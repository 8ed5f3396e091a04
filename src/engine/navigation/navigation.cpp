/*
 * Connects a scene to its navigation mesh. A NavigationSurface enters itself in the App's shared
 * NavigationWorld when it is created, and the lookups go through that entry, giving null or
 * nothing while there is none. Gathering scenery is independent of this and just walks the entity
 * tree.
 */
#include "engine/navigation/navigation.h"

#include "engine/navigation/internal/navigation_world.h"
#include "engine/physics/physics.h"
#include "engine/scene/app.h"

namespace Engine {
namespace {

void CollectBelow(const Entity& entity, LayerMask layers, std::vector<PlacedShape>& shapes) {
    // Returning here skips the whole branch, so colliders below a moving body or an inactive
    // entity are left out too.
    if (!entity.IsActiveSelf() || entity.Get<RigidBody>() || entity.Get<CharacterController>()) {
        return;
    }
    entity.ForEach<Collider>([&](const Collider& collider) {
        if (collider.IsEnabled() && !collider.IsTrigger() && (MaskOf(entity.Layer()) & layers) &&
            !dynamic_cast<const HitZoneCollider*>(&collider)) {
            shapes.push_back(collider.Placed());
        }
    });
    for (const Entity& child : entity.Children()) {
        CollectBelow(child, layers, shapes);
    }
}

}  // namespace

void NavigationSurface::OnCreate() {
    NavigationWorld& world = GetApp().Shared<NavigationWorld>();
    world.surface = this;
    // The search keeps a pointer to this mesh, so it has to be set up again whenever another
    // surface takes over.
    world.search.init(&mesh->GetData().mesh, MaxSearchNodes);
}

std::shared_ptr<const NavigationMesh> Navigation::CurrentMesh() {
    const Ref<NavigationSurface>& surface = Shared<NavigationWorld>().surface;
    return surface ? surface->GetMesh() : nullptr;
}

std::optional<Vec3> Navigation::NearestPoint(Vec3 point, float maxDistance) {
    const std::shared_ptr<const NavigationMesh> mesh = CurrentMesh();
    return mesh ? mesh->NearestPoint(point, maxDistance) : std::nullopt;
}

std::vector<PlacedShape> Navigation::CollectScenery(const Entity& root, LayerMask layers) {
    std::vector<PlacedShape> shapes;
    CollectBelow(root, layers, shapes);
    return shapes;
}

}  // namespace Engine
