/// Queries on the current App's colliders, and the choice of layers that collide. Queries always see the present poses.
/// This header also brings in the physics components.
#pragma once

#include <optional>
#include <vector>

#include "engine/physics/character_controller.h"
#include "engine/physics/collider.h"
#include "engine/physics/contacts.h"
#include "engine/physics/rigid_body.h"
#include "engine/physics/wheel.h"
#include "engine/scene/entity.h"

namespace Engine {

/// Queries leave this layer out unless their mask names it.
inline constexpr int IgnoredByRaysLayer = 2;
inline constexpr LayerMask DefaultQueryLayers = ~MaskOf(IgnoredByRaysLayer);

/// Which colliders a query sees: `{.layers = MaskOf(0, 14), .ignore = &soldier}`.
struct QueryFilter {
    LayerMask layers = DefaultQueryLayers;
    bool triggers = false;
    const Entity* ignore = nullptr;  ///< Leaves out this entity and everything below it.
};

struct RaycastHit : SurfaceHit {
    Ref<Collider> collider;  ///< The very one that was hit, not its body.

    Entity& GetEntity() const { return collider->GetEntity(); }
};

namespace Physics {

inline constexpr Vec3 Gravity{0, -9.81f, 0};  ///< m/s²

/// The nearest hit. The direction may have any length; zero misses. A collider that the ray starts inside is ignored.
std::optional<RaycastHit> Raycast(const Ray& ray, float maxDistance = Infinity, const QueryFilter& filter = {});
/// Like Raycast, for a moving sphere.
std::optional<RaycastHit> SphereCast(const Ray& ray, float radius, float maxDistance = Infinity,
                                     const QueryFilter& filter = {});

/// Each collider that a sphere touches, once, oldest first.
std::vector<Ref<Collider>> OverlapSphere(Vec3 center, float radius, const QueryFilter& filter = {});
/// Fills a list that the caller keeps, for searches in every frame.
void OverlapSphere(Vec3 center, float radius, const QueryFilter& filter, std::vector<Ref<Collider>>& found);
/// Whether a sphere or capsule touches anything.
bool IsOccupied(const RoundSolid& space, const QueryFilter& filter = {});

/// Sets whether two layers meet in collisions, triggers and characters' moves. By default all do.
void SetLayersCollide(int first, int second, bool collide);

}  // namespace Physics
}  // namespace Engine
