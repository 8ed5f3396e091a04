/*
 * Answers queries about colliders in two stages: the ColliderIndex of the shared PhysicsWorld
 * proposes candidates, then the filter's ignored entity and the collider's placed shape decide.
 * Rays and moving spheres share one search for the nearest hit, while the overlap queries test a
 * standing solid. Nothing is kept here between calls, as the index holds the colliders and the
 * layer pairs.
 */
#include "engine/physics/physics.h"

#include "engine/physics/internal/physics_world.h"
#include "engine/scene/app.h"

namespace Engine::Physics {
namespace {

ColliderIndex& Index() {
    return Shared<PhysicsWorld>().index;
}

// A mask of 0 asks for no triggers at all. Solids and hit zones follow the layers regardless of
// that flag.
ColliderIndex::Wanted WantedBy(const QueryFilter& filter) {
    return {.solids = filter.layers, .triggers = filter.triggers ? filter.layers : 0, .hitZones = filter.layers};
}

bool IsIgnored(const Collider& collider, const QueryFilter& filter) {
    return filter.ignore && collider.GetEntity().IsWithin(*filter.ignore);
}

}  // namespace

// Radius 0 makes SphereCast use the shape's ray test.
std::optional<RaycastHit> Raycast(const Ray& ray, float maxDistance, const QueryFilter& filter) {
    return SphereCast(ray, 0, maxDistance, filter);
}

std::optional<RaycastHit> SphereCast(const Ray& ray, float radius, float maxDistance, const QueryFilter& filter) {
    const Ray unit{ray.origin, Normalized(ray.direction)};
    // The negated comparison also rejects a NaN distance, which `maxDistance < 0` would let
    // through.
    if (!IsFinite(unit.origin) || !IsFinite(unit.direction) || unit.direction == Vec3() || !(maxDistance >= 0)) {
        return std::nullopt;
    }
    std::optional<RaycastHit> nearest;
    for (const auto& [collider, distance] : Index().Along(unit, radius, maxDistance, WantedBy(filter))) {
        // This relies on candidates ordered by distance. Each hit lowers maxDistance, so after a
        // hit at 3 m, a candidate listed at 5 m ends the search.
        if (distance > maxDistance) {
            break;
        }
        if (IsIgnored(*collider, filter)) {
            continue;
        }
        const PlacedShape& placed = collider->Placed();
        const auto hit = radius > 0 ? placed.SphereCast(unit, radius, maxDistance) : placed.Raycast(unit, maxDistance);
        if (hit && (!nearest || hit->distance < nearest->distance)) {
            nearest = RaycastHit{*hit, collider};
            maxDistance = hit->distance;
        }
    }
    return nearest;
}

std::vector<Ref<Collider>> OverlapSphere(Vec3 center, float radius, const QueryFilter& filter) {
    std::vector<Ref<Collider>> found;
    OverlapSphere(center, radius, filter, found);
    return found;
}

void OverlapSphere(Vec3 center, float radius, const QueryFilter& filter, std::vector<Ref<Collider>>& found) {
    // Clearing comes first, so a center that is not finite leaves an empty list rather than old
    // results.
    found.clear();
    if (!IsFinite(center)) {
        return;
    }
    const RoundSolid sphere{center, center, radius};
    for (const auto& candidate : Index().Within(sphere.WorldBounds(), WantedBy(filter))) {
        if (!IsIgnored(*candidate.collider, filter) && candidate.collider->Placed().Overlaps(sphere)) {
            found.emplace_back(candidate.collider);
        }
    }
}

bool IsOccupied(const RoundSolid& space, const QueryFilter& filter) {
    // Stops at the first touching collider, so it costs less than collecting them all.
    return std::ranges::any_of(Index().Within(space.WorldBounds(), WantedBy(filter)), [&](const auto& candidate) {
        return !IsIgnored(*candidate.collider, filter) && candidate.collider->Placed().Overlaps(space);
    });
}

void SetLayersCollide(int first, int second, bool collide) {
    Index().SetLayersCollide(first, second, collide);
}

}  // namespace Engine::Physics
