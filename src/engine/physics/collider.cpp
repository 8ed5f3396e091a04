/*
 * Reports what happens to a live collider to the index that PhysicsWorld finds for it, and works
 * out the collider's pose on demand. Shape, layer and parent changes, and watched moves, all pass
 * through NoteChange, while enabling and disabling add and remove the collider. Body() has the
 * index catch up before it reads the result.
 */
#include "engine/physics/collider.h"

#include "engine/physics/internal/collider_index.h"
#include "engine/physics/internal/physics_world.h"
#include "engine/physics/rigid_body.h"

namespace Engine {
namespace {

// Keeps each scale component above zero, because PlacedShape::ToLocal divides by it.
constexpr float LeastScale = 1e-4f;

}  // namespace

Collider::Collider(ColliderShape shape, Solidity solidity) : placed{std::move(shape)}, solidity(solidity) {}

Collider::Collider(ColliderShape shape, Role role) : placed{std::move(shape)}, role(role) {}

void Collider::SetShape(ColliderShape shape) {
    placed.shape = std::move(shape);
    ++entry.revision;
    NoteChange();
}

// Works the pose out afresh at each call into one member, so a reference from an earlier call
// changes too. Column lengths are never negative, so a mirrored entity still gets a positive
// scale.
const PlacedShape& Collider::Placed() const {
    const Mat4& matrix = GetEntity().WorldMatrix();
    placed.position = Vec3(matrix[3]);
    placed.rotation = role == Role::Character ? Quat() : GetEntity().Rotation();
    placed.scale = glm::max(Vec3(glm::length(matrix[0]), glm::length(matrix[1]), glm::length(matrix[2])), LeastScale);
    return placed;
}

Ref<RigidBody> Collider::Body() const {
    if (!IsLive() || role == Role::HitZone) {
        return GetEntity().GetInParents<RigidBody>();
    }
    PhysicsWorld::IndexOf(*this).Update();
    return entry.body;
}

void Collider::NoteChange() {
    if (IsLive()) {
        PhysicsWorld::IndexOf(*this).NoteChange(*this);
    }
}

void Collider::OnEnable() {
    if (role != Role::HitZone) {
        WatchTransform();
    }
    PhysicsWorld::IndexOf(*this).Add(*this);
}

void Collider::OnDisable() {
    PhysicsWorld::IndexOf(*this).Remove(*this);
}

void Collider::OnTransformChanged() {
    if (role != Role::HitZone) {
        NoteChange();
    }
}

void Collider::OnParentChanged() {
    entry.bodyUnknown = true;
    NoteChange();
}

void Collider::OnLayerChanged() {
    NoteChange();
}

HitZoneCollider::HitZoneCollider(ColliderShape shape, Ref<Entity> figure, float reach)
    : Collider(std::move(shape), Role::HitZone), figure(std::move(figure)), reach(reach) {}

}  // namespace Engine
