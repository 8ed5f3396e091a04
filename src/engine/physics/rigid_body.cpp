/*
 * Gathers forces into velocities and derives how a body's mass is spread from its colliders.
 * Lasting forces collect in `acceleration` and `angularAcceleration` until Accelerate spends them
 * in a step, while impulses change the velocities at once. The mass properties are computed when
 * first needed, kept until they are reset, and stored per kilogram, so a new `mass` takes effect
 * without recomputing them.
 */
#include "engine/physics/rigid_body.h"

#include "engine/physics/internal/physics_world.h"
#include "engine/physics/physics.h"

namespace Engine {
namespace {

constexpr float LeastMass = 1e-4f;   ///< kg
constexpr float LeastSide = 0.01f;   ///< a flat collider weighs as if it were this thick (m)
constexpr float BareInertia = 1.0f;  ///< m², of a body without colliders
constexpr float MaxSpeed = 3'000;    ///< limits the region that a step searches for obstacles (m/s)

bool DependsOnMass(ForceMode mode) {
    return mode == ForceMode::Force || mode == ForceMode::Impulse;
}

bool ActsAtOnce(ForceMode mode) {
    return mode == ForceMode::Impulse || mode == ForceMode::VelocityChange;
}

}  // namespace

void RigidBody::OnEnable() {
    WakeUp();
    ReassignColliders();
    PhysicsWorld::Of(*this).dynamics.Add(*this);
}

void RigidBody::OnDisable() {
    ReassignColliders();
}

void RigidBody::ReassignColliders() {
    // The list is emptied before the walk, so a collider that is re-registered during
    // OnParentChanged cannot change the vector being walked.
    for (Collider* collider : std::exchange(colliders, {})) {
        collider->entry.body = nullptr;
        collider->OnParentChanged();
    }
    // The second pass reaches colliders below that had another body or none. One that was in the
    // old list may be told twice.
    for (const Ref<Collider>& collider : GetEntity().GetAllInChildren<Collider>()) {
        collider->OnParentChanged();
    }
    for (const Ref<Wheel>& wheel : GetEntity().GetAllInChildren<Wheel>()) {
        wheel->OnParentChanged();
    }
    massProperties.reset();
}

// The search starts at the entity itself and passes over bodies that are not live, so colliders
// below a disabled body can join one further up.
RigidBody* RigidBody::Above(const Entity& entity) {
    for (const Entity* above = &entity; above; above = above->ParentOrNull()) {
        if (const Ref<RigidBody> body = above->Get<RigidBody>(); body && body->IsLive()) {
            return body.Get();
        }
    }
    return nullptr;
}

void RigidBody::SetKinematic(bool value) {
    kinematic = value;
    if (kinematic) {
        // Forces already gathered are dropped too, or they would act once the body stops being
        // kinematic.
        velocity = angularVelocity = acceleration = angularAcceleration = {};
    }
    WakeUp();
}

// `mass` is public and may be set to 0 or less; the floor keeps divisions by it finite.
float RigidBody::SafeMass() const {
    return std::max(mass, LeastMass);
}

// Each collider counts as its bounding box.
RigidBody::MassProperties RigidBody::ComputeMassProperties() const {
    const Quat toBody = glm::conjugate(GetEntity().Rotation());
    float volume = 0;
    Vec3 firstMoment;
    Vec3 secondMoment;
    for (const Collider* collider : colliders) {
        if (collider->IsTrigger()) {
            continue;
        }
        const PlacedShape& placed = collider->Placed();
        const Bounds box = placed.shape.LocalBounds().Transformed(
            Compose(toBody * (placed.position - GetEntity().Position()), toBody * placed.rotation, placed.scale));
        // A flat collider of 2 x 0 x 3 m thus counts as 0.06 m³ instead of vanishing from the
        // sums.
        const Vec3 size = glm::max(box.Size(), LeastSide);
        const float share = size.x * size.y * size.z;
        volume += share;
        firstMoment += box.Center() * share;
        // A box's mean square distance from its own middle is size² / 12 along each axis; adding
        // center² moves that to the entity's origin.
        secondMoment += (box.Center() * box.Center() + size * size / 12.0f) * share;
    }
    if (volume == 0) {
        return {.inertiaPerKilogram = Vec3(BareInertia)};
    }
    const Vec3 center = firstMoment / volume;
    // Subtracting center² moves the spread to the common centre. A single box of 2 x 1 x 4 m has
    // spreads 0.333, 0.083 and 1.333, which gives inertias of 1.417, 1.667 and 0.417 m².
    const Vec3 spread = glm::max(secondMoment / volume - center * center, LeastSide * LeastSide);
    return {center, {spread.y + spread.z, spread.x + spread.z, spread.x + spread.y}};
}

const RigidBody::MassProperties& RigidBody::CurrentMassProperties() const {
    // The index keeps the list of colliders, so it is updated before the cached value is tested.
    PhysicsWorld::IndexOf(*this).Update();
    if (!massProperties) {
        massProperties = ComputeMassProperties();
    }
    return *massProperties;
}

Vec3 RigidBody::CenterOfMass() const {
    // A chosen centre moves only the point that forces turn about; the inertia still comes from
    // the colliders.
    return chosenCenterOfMass ? *chosenCenterOfMass : CurrentMassProperties().center;
}

void RigidBody::SetCenterOfMass(Vec3 local) {
    chosenCenterOfMass = local;
}

Vec3 RigidBody::WorldCenterOfMass() const {
    return GetEntity().Position() + GetEntity().TransformDirection(CenterOfMass());
}

void RigidBody::SetVelocity(Vec3 value) {
    // Setting the same velocity again does not wake the body, so a caller may repeat it and still
    // let the body sleep.
    if (!kinematic && IsFinite(value) && value != velocity) {
        velocity = value;
        WakeUp();
    }
}

void RigidBody::SetAngularVelocity(Vec3 value) {
    if (!kinematic && IsFinite(value) && value != angularVelocity) {
        angularVelocity = value;
        WakeUp();
    }
}

Vec3 RigidBody::VelocityAt(Vec3 worldPoint) const {
    return velocity + glm::cross(angularVelocity, worldPoint - WorldCenterOfMass());
}

Vec3 RigidBody::SpinFrom(Vec3 angularImpulse) const {
    const Vec3 inertia = CurrentMassProperties().inertiaPerKilogram * SafeMass();
    // The inertia is known per axis of the entity, so the impulse is turned into those axes,
    // divided, and turned back.
    return GetEntity().TransformDirection(GetEntity().InverseTransformDirection(angularImpulse) / inertia);
}

void RigidBody::AddForce(Vec3 force, ForceMode mode) {
    if (!kinematic && IsFinite(force) && force != Vec3()) {
        Vec3& changed = ActsAtOnce(mode) ? velocity : acceleration;
        // 10 N on 2 kg adds 5 m/s² here, which a step of 0.02 s turns into 0.1 m/s; an impulse of
        // 10 N s adds 5 m/s directly.
        changed += DependsOnMass(mode) ? force / SafeMass() : force;
        WakeUp();
    }
}

void RigidBody::AddLocalForce(Vec3 force, ForceMode mode) {
    AddForce(GetEntity().TransformDirection(force), mode);
}

void RigidBody::AddForceAt(Vec3 force, Vec3 worldPoint, ForceMode mode) {
    AddForce(force, mode);
    // SpinFrom divides by the mass, so a mode that ignores mass is multiplied by it first and the
    // two cancel out.
    const Vec3 torque = glm::cross(worldPoint - WorldCenterOfMass(), DependsOnMass(mode) ? force : force * SafeMass());
    AddTorque(torque, ActsAtOnce(mode) ? ForceMode::Impulse : ForceMode::Force);
}

void RigidBody::AddTorque(Vec3 torque, ForceMode mode) {
    if (!kinematic && IsFinite(torque) && torque != Vec3()) {
        Vec3& changed = ActsAtOnce(mode) ? angularVelocity : angularAcceleration;
        changed += DependsOnMass(mode) ? SpinFrom(torque) : torque;
        WakeUp();
    }
}

void RigidBody::AddLocalTorque(Vec3 torque, ForceMode mode) {
    AddTorque(GetEntity().TransformDirection(torque), mode);
}

void RigidBody::Accelerate(float seconds) {
    velocity += (std::exchange(acceleration, {}) + (useGravity ? Physics::Gravity : Vec3())) * seconds;
    // With a drag of 2 and a step of 0.02 s, 0.96 of the velocity remains. The clamp makes a huge
    // drag stop the body rather than reverse it.
    velocity = ClampLength(velocity * Clamp01(1 - drag * seconds), MaxSpeed);
    angularVelocity += std::exchange(angularAcceleration, {}) * seconds;
    angularVelocity = ClampLength(angularVelocity * Clamp01(1 - angularDrag * seconds), maxAngularSpeed);
}

}  // namespace Engine
