/*
 * Represents colliders and rigid bodies in the dynamics library's world. An obstacle is a single
 * collider that is moved from outside, while a simulated body joins its solid colliders into one
 * compound around its center of mass. BeforeStep hands pose and velocity to the library and
 * AfterStep reads them back; FindImpact and Rebound then correct a fast body, and Show poses the
 * entity. `previous` and `current` are the poses at the step's two ends. `shown` is the pose the
 * entity was last known to have, so any difference from it means that something else has moved the
 * entity.
 */
#include "engine/physics/internal/participants.h"

#include <BulletCollision/CollisionShapes/btCompoundShape.h>
#include <BulletDynamics/Dynamics/btDiscreteDynamicsWorld.h>
#include <BulletDynamics/Dynamics/btRigidBody.h>

#include "engine/physics/internal/bullet.h"
#include "engine/physics/internal/collider_index.h"
#include "engine/physics/internal/wheel_solver.h"
#include "engine/physics/rigid_body.h"

namespace Engine {
namespace {

constexpr float SleepSpeed = 0.08f;      ///< m/s
constexpr float SleepSpin = 0.1f;        ///< rad/s
constexpr float TeleportSpeed = 60;      ///< a faster obstacle was teleported, and flings no bodies (m/s)
constexpr float ReachMargin = 0.5f;      ///< m
constexpr float PartTolerance = 0.002f;  ///< how far a part may shift on its body unnoticed (m)
constexpr float TurnTolerance = 1e-6f;   ///< how far a part may turn unnoticed (0.16 degrees), as 1 - cos(angle / 2)
constexpr float CoreShare = 0.8f;        ///< fraction of a part's size that is swept along a fast body's path
constexpr float DeepestTouch = 0.05f;    ///< how far a fast body's part may sink in (m), so that it can slide on ground

// Compares exactly, so even the smallest movement counts. A quaternion and its negative count as
// different, although they are the same rotation.
bool operator==(const Pose& first, const Pose& second) {
    return first.position == second.position && first.rotation == second.rotation;
}

Pose PoseOf(const Entity& entity) {
    return {entity.Position(), entity.Rotation()};
}

/// The inside of a fast body's part, which must not enter anything within a step.
class Core {
public:
    explicit Core(const PlacedShape& whole) : placed(whole) {
        const Bounds bounds = whole.shape.LocalBounds();
        // The lower limit keeps a flat part from causing a division by zero below.
        const Vec3 extents = glm::max(bounds.Extents() * whole.scale, PartTolerance);
        // An extent of 0.1 m is inset by 0.02 m, and one of 1 m by 0.05 m instead of 0.2 m,
        // because the depth is capped.
        inset = glm::min(extents * (1 - CoreShare), DeepestTouch);
        thinnest = std::min({extents.x, extents.y, extents.z}) * CoreShare;
        const Vec3 share = 1.0f - inset / extents;
        placed.scale *= share;
        // Scaling works from the shape's origin. This shift keeps the center in place if it lies
        // elsewhere.
        placed.position += whole.rotation * (bounds.Center() * whole.scale * (1.0f - share));
    }

    Vec3 Center() const { return placed.ToWorld(placed.shape.LocalBounds().Center()); }
    /// Whether the core moves so far that it could pass through something thin.
    bool CanPassThrough(Vec3 travel) const { return glm::length(travel) > thinnest; }
    /// Returns how far the part extends beyond its core in some direction, in m.
    float InsetAlong(Vec3 direction) const {
        // The direction is turned into the part's own axes, since the inset is measured along
        // those.
        return glm::dot(glm::abs(glm::conjugate(placed.rotation) * direction), inset);
    }
    Bounds Way(Vec3 travel) const {
        const Bounds start = placed.WorldBounds();
        return {start.min + glm::min(travel, 0.0f), start.max + glm::max(travel, 0.0f)};
    }
    /// The hit's distance is a fraction of `travel`.
    std::optional<SurfaceHit> Sweep(Vec3 travel, const PlacedShape& other) const {
        if (placed.shape.kind != ColliderShape::Kind::Sphere) {
            return SweepShape(placed, travel, other);
        }
        const RoundSolid sphere = placed.AsRoundSolid();
        // Not zero, because FindImpact sweeps only after CanPassThrough has found the travel long
        // enough.
        const float distance = glm::length(travel);
        std::optional<SurfaceHit> hit = other.SphereCast({sphere.start, travel / distance}, sphere.radius, distance);
        if (hit) {
            // A hit 0.5 m along a travel of 2 m becomes 0.25.
            hit->distance /= distance;
        }
        return hit;
    }

private:
    PlacedShape placed;
    Vec3 inset;
    float thinnest;
};

}  // namespace

// It is enough if one of the two bodies ignores the other. A body heavier than the collider can
// stop is not affected: with a limit of 50 kg, one of 80 kg goes through.
bool IsAffectedBy(const RigidBody& body, const Collider& other) {
    const RigidBody* otherBody = ColliderIndex::BodyOf(other);
    const bool isPassed = otherBody && (body.ignoredBody.Get() == otherBody || otherBody->ignoredBody.Get() == &body);
    return !isPassed && body.mass <= other.maxStoppedMass;
}

// The more slippery side decides: 0.1 and 0.9 give 0.1.
float CombinedFriction(const Collider& first, const Collider& second) {
    return std::min(first.material.friction, second.material.friction);
}

float CombinedBounciness(const Collider& first, const Collider& second) {
    return (first.material.bounciness + second.material.bounciness) / 2;
}

// ---- Participant

Participant::Participant(btDiscreteDynamicsWorld& world) : world(world) {}

Participant::~Participant() {
    LeaveWorld();
}

Participant& Participant::Of(const btCollisionObject& object) {
    // Valid only for objects made by EnterWorld, which stores the pointer.
    return *static_cast<Participant*>(object.getUserPointer());
}

Collider* Participant::ColliderAt(int partIndex) const {
    // If there is only one part, the library may give a triangle's index instead.
    const std::size_t index = parts.size() == 1 ? 0 : partIndex;
    // A part number of -1 becomes a huge unsigned value and so gives null as well.
    return index < parts.size() ? parts[index].collider.Get() : nullptr;
}

// Adds the speed that the spin gives to the point. The values are those of the last SetMotion,
// which the solver does not touch.
Vec3 Participant::VelocityBeforeAt(Vec3 point) const {
    return velocityBefore + glm::cross(spinBefore, point - centerBefore);
}

void Participant::EnterWorld(btCollisionShape& shape, float mass, Vec3 inertia, const Pose& pose) {
    btRigidBody::btRigidBodyConstructionInfo info(mass, nullptr, &shape, ToBullet(inertia));
    info.m_startWorldTransform = ToBullet(pose);
    info.m_linearSleepingThreshold = SleepSpeed;
    info.m_angularSleepingThreshold = SleepSpin;
    object = std::make_unique<btRigidBody>(info);
    object->setUserPointer(this);
    // The library turns on gyroscopic forces for new bodies; this turns them off.
    object->setFlags(0);
    // Must be set before the object is added, because the library then decides what it can collide
    // with.
    if (mass == 0) {
        object->setCollisionFlags(btCollisionObject::CF_KINEMATIC_OBJECT);
    }
    world.addRigidBody(object.get());
}

void Participant::LeaveWorld() {
    if (object) {
        // The world keeps a plain pointer, so the object must be removed before it is destroyed.
        // Its shape must also still exist.
        world.removeRigidBody(object.get());
        object.reset();
    }
}

void Participant::SetMotion(Vec3 velocity, Vec3 angularVelocity) {
    object->setLinearVelocity(ToBullet(velocity));
    object->setAngularVelocity(ToBullet(angularVelocity));
    // Callers that move the object must do so first, or VelocityBeforeAt would measure from the
    // old center.
    centerBefore = FromBullet(object->getCenterOfMassPosition());
    velocityBefore = velocity;
    spinBefore = angularVelocity;
}

// ---- Obstacle

Obstacle::Obstacle(btDiscreteDynamicsWorld& world, Collider& collider)
    : Participant(world), pose(BulletPose(collider.Placed())), bounds(ColliderIndex::BoundsOf(collider)) {
    parts.push_back(
        {collider, ColliderIndex::RevisionOf(collider), collider.GetShape(), MakeBulletShape(collider.Placed())});
    EnterWorld(*parts[0].shape, 0, {}, pose);
}

bool Obstacle::IsCurrent() const {
    const Collider* collider = ColliderAt(0);
    if (!collider || !collider->IsLive() || collider->IsTrigger()) {
        return false;
    }
    const RigidBody* body = ColliderIndex::BodyOf(*collider);
    // The revision is the one the library's shape was built from. After a change the obstacle is
    // dropped, and built again when a body is near.
    return ColliderIndex::RevisionOf(*collider) == parts[0].revision && (!body || body->IsKinematic());
}

void Obstacle::Follow(float seconds) {
    const Collider& collider = *ColliderAt(0);
    const Pose before = std::exchange(pose, BulletPose(collider.Placed()));
    if (pose == before) {
        SetMotion({}, {});
        // An active kinematic object would keep waking the bodies that rest on it.
        object->forceActivationState(ISLAND_SLEEPING);
        return;
    }
    const Vec3 velocity = (pose.position - before.position) / seconds;
    bounds = ColliderIndex::BoundsOf(collider);
    object->setWorldTransform(ToBullet(pose));
    // With 0.02 s between moves, 0.1 m gives 5 m/s, while 2 m gives 100 m/s and counts as a
    // teleport. A turn is passed on only through the pose, not as a spin.
    SetMotion(glm::length(velocity) < TeleportSpeed ? velocity : Vec3(), {});
    // The library ignores a plain request to activate a kinematic object, so it is forced.
    object->activate(true);
}

// ---- SimulatedBody

SimulatedBody::SimulatedBody(btDiscreteDynamicsWorld& world, RigidBody& body) : Participant(world), body(body) {
    previous = current = shown = PoseOf(body.GetEntity());
}

SimulatedBody::~SimulatedBody() {
    // Leaves the world while this class's members still exist. The base destructor's own call then
    // finds no object.
    LeaveWorld();
}

bool SimulatedBody::IsDynamic() const {
    return body && body->IsLive() && !body->IsKinematic();
}

Bounds SimulatedBody::Reach(float seconds) const {
    if (!object) {
        return {};
    }
    btVector3 low;
    btVector3 high;
    object->getAabb(low, high);
    Bounds reach{FromBullet(low), FromBullet(high)};
    reach.Add(wheelReach);
    // At 10 m/s and 0.02 s the box grows by 0.2 m in the direction of travel, besides the margin
    // on all sides.
    const Vec3 travel = velocityBefore * seconds;
    return {reach.min + glm::min(travel, 0.0f) - ReachMargin, reach.max + glm::max(travel, 0.0f) + ReachMargin};
}

void SimulatedBody::TakeOverPose() {
    const Pose actual = PoseOf(body->GetEntity());
    if (actual == shown || !IsFinite(actual.position) || !IsFinite(actual.rotation)) {
        return;
    }
    // Position and rotation are taken over separately. If the entity is shown at 1.5 between 1 and
    // 2 and is only turned, its simulated position must stay at 2.
    if (actual.position != shown.position) {
        // Both ends change, so that Show does not blend across the jump.
        previous.position = current.position = actual.position;
    }
    if (actual.rotation != shown.rotation) {
        previous.rotation = current.rotation = actual.rotation;
    }
    shown = actual;
    // Makes the next BeforeStep hand the new pose to the library.
    displaced = true;
    body->WakeUp();
}

void SimulatedBody::Show(float blend) {
    if (!IsDynamic()) {
        previous = current = shown;
        return;
    }
    Pose pose = current;
    if (body->interpolate && blend < 1 && !(previous == current)) {
        pose = {Lerp(previous.position, current.position, blend), Slerp(previous.rotation, current.rotation, blend)};
    }
    Entity& entity = body->GetEntity();
    if (!(pose == PoseOf(entity))) {
        entity.SetPose(pose.position, pose.rotation);
    }
    // Read back, not copied from `pose`, because the entity may return slightly different numbers.
    // TakeOverPose would take those for a movement.
    shown = PoseOf(entity);
}

Pose SimulatedBody::CenterPose() const {
    return {current.position + current.rotation * center, current.rotation};
}

Pose SimulatedBody::PoseOfPart(const Collider& collider) const {
    const Pose pose = BulletPose(collider.Placed());
    // Uses `shown` because the colliders stand where the entity does, which need not be at
    // `current`.
    const Quat toBody = glm::conjugate(shown.rotation);
    return {toBody * (pose.position - shown.position) - center, toBody * pose.rotation};
}

bool SimulatedBody::PartsAreCurrent() const {
    auto part = parts.begin();
    for (const Collider* collider : body->colliders) {
        if (collider->IsTrigger()) {
            continue;
        }
        // The parts must match in order too, since a part's place in the list is also its number
        // in the compound.
        if (part == parts.end() || part->collider.Get() != collider ||
            part->revision != ColliderIndex::RevisionOf(*collider)) {
            return false;
        }
        const Pose pose = PoseOfPart(*collider);
        if (glm::distance(pose.position, part->pose.position) > PartTolerance ||
            1 - std::abs(glm::dot(pose.rotation, part->pose.rotation)) > TurnTolerance) {
            return false;
        }
        ++part;
    }
    // Parts left over belong to colliders that the body no longer has.
    return part == parts.end();
}

void SimulatedBody::Rebuild() {
    // The library's object still uses the old shapes, so it must go before they are replaced.
    LeaveWorld();
    // Must be set before the parts are placed, because PoseOfPart measures from the center of
    // mass.
    center = body->CenterOfMass();
    mass = body->SafeMass();
    compound = std::make_unique<btCompoundShape>();
    parts.clear();
    for (Collider* collider : body->colliders) {
        if (!collider->IsTrigger()) {
            parts.push_back({collider, ColliderIndex::RevisionOf(*collider), collider->GetShape(),
                             MakeConvexBulletShape(collider->Placed()), PoseOfPart(*collider)});
            compound->addChildShape(ToBullet(parts.back().pose), parts.back().shape.get());
        }
    }
    EnterWorld(*compound, mass, body->CurrentMassProperties().inertiaPerKilogram * mass, CenterPose());
    body->WakeUp();
}

void SimulatedBody::BeforeStep(float seconds, float sinceMoves, WheelSolver& wheels) {
    previous = current;
    if (!IsDynamic()) {
        // A body that is not dynamic has no object of its own. Its colliders can then serve as
        // obstacles, and it is built again when it becomes dynamic.
        LeaveWorld();
        wheels.Follow(*body, seconds, sinceMoves);
        return;
    }
    if (!object || mass != body->SafeMass() || glm::distance(center, body->CenterOfMass()) > PartTolerance ||
        !PartsAreCurrent()) {
        Rebuild();
    }
    // Loaded only after a displacement, so that the library otherwise goes on from its own result.
    if (std::exchange(displaced, false)) {
        object->setCenterOfMassTransform(ToBullet(CenterPose()));
    }
    const bool isDriven = WheelSolver::AreDriven(*body);
    const bool pushed = isDriven || body->acceleration != Vec3() || body->angularAcceleration != Vec3();
    if (isDriven) {
        body->WakeUp();
    }
    if (!body->IsSleeping()) {
        body->Accelerate(seconds);
        wheels.Carry(*body, seconds);
        wheelReach = WheelSolver::ReachOf(*body);
        // Activating restarts the library's countdown to sleep, so a body that nothing pushes is
        // left alone unless it has just been woken.
        if (pushed || !object->isActive()) {
            object->activate();
        }
    }
    // Done for sleeping bodies too, so that the velocities kept for contacts are always those of
    // this step.
    SetMotion(body->velocity, body->angularVelocity);
}

void SimulatedBody::AfterStep() {
    body->sleeping = !object->isActive();
    body->velocity = FromBullet(object->getLinearVelocity());
    body->angularVelocity = ClampLength(FromBullet(object->getAngularVelocity()), body->maxAngularSpeed);
    // A sleeping body keeps its exact pose instead of picking up rounding errors.
    if (!body->sleeping) {
        const Pose pose = FromBullet(object->getWorldTransform());
        // The reverse of CenterPose: with the center 0.5 m above the origin and no rotation, a
        // library height of 2.5 m gives an entity height of 2 m.
        current = {pose.position - pose.rotation * center, pose.rotation};
    }
}

std::optional<SimulatedBody::Impact> SimulatedBody::FindImpact(ColliderIndex& index) const {
    std::optional<Impact> first;
    for (const Part& part : parts) {
        // The entities have not been moved yet, so the core is where the step began.
        const Core core(part.collider->Placed());
        // Takes the core's center back into the body's space and out again at the end pose, so
        // movement caused by the body's turning is included.
        const Vec3 travel = current.Point(previous.Inverse().Point(core.Center())) - core.Center();
        // Slower parts are left to the library's ordinary contacts.
        if (!core.CanPassThrough(travel)) {
            continue;
        }
        const LayerMask layers = index.LayersCollidingWith(part.collider->GetEntity().Layer());
        for (const auto& candidate : index.Within(core.Way(travel), {.solids = layers})) {
            Collider& other = *candidate.collider;
            if (ColliderIndex::BodyOf(other) == Body() || !IsAffectedBy(*Body(), other)) {
                continue;
            }
            const std::optional<SurfaceHit> hit = core.Sweep(travel, other.Placed());
            // Distances are fractions of the step, so hits of parts that travel different lengths
            // can be compared.
            if (hit && (!first || hit->distance < first->hit.distance)) {
                first = Impact{part.collider.Get(), &other, *hit, core.InsetAlong(hit->normal)};
            }
        }
    }
    return first;
}

Vec3 SimulatedBody::Rebound(const Impact& impact) {
    const Vec3 normal = impact.hit.normal;
    // Between x = 0 and x = 4, a hit at 0.25 puts the body at x = 1. The clearance then moves it
    // out, since it was the smaller core that touched, not the whole part.
    current = {Lerp(previous.position, current.position, impact.hit.distance) + normal * impact.clearance,
               Slerp(previous.rotation, current.rotation, impact.hit.distance)};
    displaced = true;

    // Measured from the corrected pose, which is why `current` is set first.
    const Vec3 arm = impact.hit.point - CenterPose().position;
    const Vec3 turn = glm::cross(arm, normal);
    Vec3 ownVelocity = body->velocity + glm::cross(body->angularVelocity, arm);
    // How much speed along the normal a unit of impulse changes. For 2 kg hit in line with the
    // center it is 0.5, so closing at 10 m/s without bounce takes an impulse of 20.
    float give = 1 / mass + glm::dot(turn, body->SpinFrom(turn));
    RigidBody* other = ColliderIndex::BodyOf(*impact.other);
    if (other && !other->IsKinematic()) {
        ownVelocity -= other->VelocityAt(impact.hit.point);
        // The other body's turning is left out, and accordingly it gets a push below but no
        // torque.
        give += 1 / other->SafeMass();
    } else {
        // A kinematic body is treated as fixed and must not be pushed below.
        other = nullptr;
    }
    // Bodies that are already separating get no impulse, as it would pull them together.
    const float closingSpeed = std::max(-glm::dot(ownVelocity, normal), 0.0f);
    const Vec3 impulse = normal * (closingSpeed * (1 + CombinedBounciness(*impact.own, *impact.other)) / give);
    body->AddForce(impulse, ForceMode::Impulse);
    body->AddTorque(glm::cross(arm, impulse), ForceMode::Impulse);
    if (other) {
        other->AddForce(-impulse, ForceMode::Impulse);
    }
    return impulse;
}

}  // namespace Engine
