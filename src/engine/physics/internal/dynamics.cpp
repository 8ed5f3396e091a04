/*
 * Runs one physics step from the engine's entities to the dynamics library and back. A step first
 * takes over poses that were changed outside it and updates the collider index, then loads the
 * bodies and the obstacles near them into the library's world. After the library has moved the
 * bodies, their results are read back, contacts are turned into collisions, and fast bodies are
 * set back to what they hit. Only then are the entities posed and the listeners told. The pairs
 * that touched in the previous step decide whether a collision is a start or a stay.
 */
#include "engine/physics/internal/dynamics.h"

#include <btBulletDynamicsCommon.h>

#include "engine/physics/internal/bullet.h"
#include "engine/physics/internal/collider_index.h"
#include "engine/physics/internal/listeners.h"
#include "engine/physics/internal/participants.h"
#include "engine/physics/internal/terrain_contacts.h"

namespace Engine {
namespace {

constexpr int ObstacleIdleSteps = 50;    ///< An obstacle that no body has been near for this many steps is dropped.
constexpr float TouchDistance = 0.005f;  ///< m
constexpr float LeastBounceSpeed = 1;    ///< m/s
constexpr int ContactPoolSize = 256;     ///< pairs of colliders; further ones come from the heap

/// The colliders of one contact point. Its normal points from the second to the first.
struct ContactSides {
    // Either side is null if its part number is out of range or its collider no longer exists.
    // Detection removes such points, so CollectContacts can use both sides unchecked.
    ContactSides(const btPersistentManifold& manifold, const btManifoldPoint& point)
        : first(Participant::Of(*manifold.getBody0()).ColliderAt(point.m_index0)),
          second(Participant::Of(*manifold.getBody1()).ColliderAt(point.m_index1)) {}

    Collider* first;
    Collider* second;
};

btDefaultCollisionConstructionInfo SmallPools() {
    btDefaultCollisionConstructionInfo pools;
    pools.m_defaultMaxPersistentManifoldPoolSize = ContactPoolSize;
    pools.m_defaultMaxCollisionAlgorithmPoolSize = ContactPoolSize;
    return pools;
}

/// The objects from which the library's world is made. They must exist before the world does.
struct SolverParts {
    // The order matters: the dispatcher needs the configuration, and the terrain contacts need the
    // dispatcher.
    btDefaultCollisionConfiguration configuration{SmallPools()};
    btCollisionDispatcher dispatcher{&configuration};
    TerrainContacts terrainContacts{dispatcher};
    btDbvtBroadphase broadphase;
    btSequentialImpulseConstraintSolver constraints;
};

// A root entity has depth 1, its child 2. The body must still exist, so ShowPoses drops stale
// bodies before it sorts by depth.
int DepthOf(const SimulatedBody& simulated) {
    int depth = 0;
    for (const Entity* entity = &simulated.Body()->GetEntity(); entity; entity = entity->ParentOrNull()) {
        ++depth;
    }
    return depth;
}

bool RaisesCollisionStay(const Collider& collider) {
    const RigidBody* body = ColliderIndex::BodyOf(collider);
    return body && body->raisesCollisionStay && !body->IsSleeping();
}

// Gives the same collision as seen from the other collider. Normals point from `other` to `own`,
// so a normal of (0, 1, 0) becomes (0, -1, 0) when the two change places.
Collision Mirrored(Collision collision) {
    std::swap(collision.own, collision.other);
    for (ContactPoint& contact : collision.contacts) {
        contact.normal = -contact.normal;
    }
    collision.relativeVelocity = -collision.relativeVelocity;
    collision.impulse = -collision.impulse;
    return collision;
}

}  // namespace

// SolverParts is the first base, so its objects are built before the world that receives their
// addresses, and destroyed after it.
class Dynamics::Solver final : private SolverParts, public btDiscreteDynamicsWorld {
public:
    explicit Solver(const ColliderIndex& index)
        : btDiscreteDynamicsWorld(&dispatcher, &broadphase, &constraints, &configuration), index(index) {
        // The velocities that the bodies pass in already include gravity and drag.
        setGravity(ToBullet(Vec3()));
        // Contacts that close more slowly than this do not bounce, which lets bodies come to rest.
        getSolverInfo().m_restitutionVelocityThreshold = LeastBounceSpeed;
    }

    std::span<btPersistentManifold*> Manifolds() {
        return {dispatcher.getInternalManifoldPointer(), static_cast<std::size_t>(dispatcher.getNumManifolds())};
    }

    /// Drops the contacts of colliders that do not affect each other, and sets friction and bounce. All this belongs to
    /// single colliders, while the library knows only whole bodies.
    void performDiscreteCollisionDetection() override {
        // The filter runs between detection and the solving of contacts, so a point removed here
        // never exerts a force.
        btDiscreteDynamicsWorld::performDiscreteCollisionDetection();
        for (btPersistentManifold* manifold : Manifolds()) {
            // Counts down because the library fills a removed point's place with the last one. If
            // point 1 of 3 goes, point 2 takes its place, and that one has already been checked.
            for (int pointIndex = manifold->getNumContacts() - 1; pointIndex >= 0; --pointIndex) {
                btManifoldPoint& point = manifold->getContactPoint(pointIndex);
                const auto [first, second] = ContactSides(*manifold, point);
                if (first && second && DoMeet(*first, *second)) {
                    point.m_combinedFriction = CombinedFriction(*first, *second);
                    point.m_combinedRestitution = CombinedBounciness(*first, *second);
                } else {
                    manifold->removeContactPoint(pointIndex);
                }
            }
        }
    }

private:
    // The layers must collide and neither side's body may be unaffected by the other collider. A
    // collider without a body sets no condition of its own.
    bool DoMeet(const Collider& first, const Collider& second) const {
        const auto isAffected = [](const Collider& own, const Collider& other) {
            const RigidBody* body = ColliderIndex::BodyOf(own);
            return !body || IsAffectedBy(*body, other);
        };
        return (index.LayersCollidingWith(first.GetEntity().Layer()) & MaskOf(second.GetEntity().Layer())) &&
               isAffected(first, second) && isAffected(second, first);
    }

    /// Does nothing, because obstacles set their own velocities.
    void saveKinematicState(btScalar /*seconds*/) override {}

    const ColliderIndex& index;
};

Dynamics::Dynamics(ColliderIndex& index) : index(index), solver(std::make_unique<Solver>(index)) {}

// Members are destroyed in reverse order, so obstacles and bodies leave the library's world while
// the solver still exists.
Dynamics::~Dynamics() = default;

void Dynamics::Add(RigidBody& body) {
    // A body that is added again replaces its old entry, so it is never simulated twice.
    std::erase_if(bodies, [&](const auto& simulated) { return simulated->Body() == &body; });
    bodies.push_back(std::make_unique<SimulatedBody>(*solver, body));
}

void Dynamics::ShowPoses(float blend) {
    DropStaleBodies();
    // Posing a body also moves the bodies below it in the tree, so those are posed later.
    const auto isHigher = [](const auto& first, const auto& second) { return DepthOf(*first) < DepthOf(*second); };
    if (!std::ranges::is_sorted(bodies, isHigher)) {
        std::ranges::sort(bodies, isHigher);
    }
    // All poses are taken over before any is shown. Showing a parent moves its children, and a
    // child read after that would seem to have been moved from outside.
    for (const auto& simulated : bodies) {
        simulated->TakeOverPose();
    }
    for (const auto& simulated : bodies) {
        simulated->Show(blend);
    }
}

void Dynamics::Step(float seconds, float sinceMoves) {
    // Ends any interpolation, so that the colliders stand at the simulated poses when the index
    // reads them.
    ShowPoses(1);
    index.Update();
    std::swap(touching, touchedBefore);
    // NoteTouch and CollectContacts look pairs up by binary search. A pair with several contact
    // points is listed several times, which does no harm.
    std::ranges::sort(touchedBefore);
    touching.clear();

    DropStaleObstacles();
    for (const auto& simulated : bodies) {
        simulated->BeforeStep(seconds, sinceMoves, wheels);
    }
    if (std::ranges::any_of(bodies, &SimulatedBody::IsDynamic)) {
        // If `sinceMoves` is 0, the step's own length stands in for it, because Obstacle::Follow
        // divides by this time.
        Simulate(seconds, sinceMoves > 0 ? sinceMoves : seconds);
        // Listeners then find the entities where the step has left them.
        ShowPoses(1);
        RaiseEvents();
    } else {
        // Without a dynamic body, the obstacles are not updated. To the next body, all their movement since then would
        // look like a single blow.
        obstacles.clear();
    }
}

void Dynamics::Simulate(float seconds, float sinceMoves) {
    UpdateObstacles(seconds, sinceMoves);
    // With 0 substeps, the library makes one step of exactly this length instead of dividing the
    // time into fixed steps of its own.
    solver->stepSimulation(seconds, 0);
    for (const auto& simulated : bodies) {
        if (simulated->IsDynamic()) {
            simulated->AfterStep();
        }
    }
    CollectContacts();
    // Comes last because it needs the poses that AfterStep has read, and changes velocities.
    StopFastBodies();
}

void Dynamics::WakeBodiesNear(const Bounds& region) {
    for (const auto& simulated : bodies) {
        if (simulated->IsDynamic() && simulated->Body()->IsSleeping() && simulated->Reach(0).Intersects(region)) {
            simulated->Body()->WakeUp();
        }
    }
}

void Dynamics::DropStaleBodies() {
    const auto isStale = [](const auto& simulated) { return !simulated->Body() || !simulated->Body()->IsLive(); };
    // The neighbors are woken before anything is erased, because the reach comes from the
    // library's object, which goes with the entry.
    for (const auto& simulated : bodies) {
        if (isStale(simulated)) {
            WakeBodiesNear(simulated->Reach(0));
        }
    }
    std::erase_if(bodies, isStale);
}

void Dynamics::DropStaleObstacles() {
    std::erase_if(obstacles, [&](const auto& entry) {
        Obstacle& obstacle = *entry.second;
        if (obstacle.IsCurrent()) {
            // UpdateObstacles sets the count back to 0 while a dynamic body is near. Otherwise the
            // obstacle survives 50 checks and goes at the 51st. No body is woken then, as none was
            // in reach.
            return ++obstacle.idleSteps > ObstacleIdleSteps;
        }
        // The stored bounds are used because the collider itself may be gone.
        WakeBodiesNear(obstacle.LastBounds());
        return true;
    });
}

void Dynamics::UpdateObstacles(float seconds, float sinceMoves) {
    for (const auto& simulated : bodies) {
        if (!simulated->IsDynamic()) {
            continue;
        }
        for (const auto& candidate : index.Within(simulated->Reach(seconds), {.solids = AllLayers})) {
            const RigidBody* body = ColliderIndex::BodyOf(*candidate.collider);
            // Dynamic bodies are in the library's world already. A kinematic body's colliders take
            // part as obstacles, like those without a body.
            if ((body && !body->IsKinematic()) || !IsAffectedBy(*simulated->Body(), *candidate.collider)) {
                continue;
            }
            // A new id gets an empty entry here, which is filled at once. A known obstacle keeps
            // its library object and its last pose.
            std::unique_ptr<Obstacle>& obstacle = obstacles[ColliderIndex::IdOf(*candidate.collider)];
            if (!obstacle) {
                obstacle = std::make_unique<Obstacle>(*solver, *candidate.collider);
            }
            obstacle->idleSteps = 0;
        }
    }
    // Idle obstacles follow too, so that their movement does not pile up into one large jump.
    for (const auto& [id, obstacle] : obstacles) {
        obstacle->Follow(sinceMoves);
    }
}

Collision* Dynamics::NoteTouch(Collider& own, Collider& other, Vec3 relativeVelocity) {
    // The smaller id comes first, so colliders 7 and 3 give (3, 7) in either order. The braces
    // make `minmax` return values, not references to temporaries.
    const PairIds ids = std::minmax({ColliderIndex::IdOf(own), ColliderIndex::IdOf(other)});
    // The touch is noted even if no event is needed, or the next step would take it for a new one.
    touching.push_back(ids);
    const bool hasLasted = std::ranges::binary_search(touchedBefore, ids);
    if (hasLasted && !RaisesCollisionStay(own) && !RaisesCollisionStay(other)) {
        return nullptr;
    }
    std::vector<Collision>& collisions = hasLasted ? lasting : started;
    for (Collision& collision : collisions) {
        if (collision.own.Get() == &other && collision.other.Get() == &own) {
            // The stored collision is turned to the caller's point of view, so that the contacts
            // and impulses added to it have the right sign.
            collision = Mirrored(std::move(collision));
        }
        if (collision.own.Get() == &own && collision.other.Get() == &other) {
            return &collision;
        }
    }
    // The pointer holds only until another collision is added to the same list.
    return &collisions.emplace_back(Collision{.own = own, .other = other, .relativeVelocity = relativeVelocity});
}

void Dynamics::CollectContacts() {
    for (const btPersistentManifold* manifold : solver->Manifolds()) {
        for (int pointIndex = 0; pointIndex < manifold->getNumContacts(); ++pointIndex) {
            const btManifoldPoint& point = manifold->getContactPoint(pointIndex);
            const auto [own, other] = ContactSides(*manifold, point);
            // The library also keeps points that are merely near. They keep a touch alive but do not begin one.
            const PairIds ids = std::minmax({ColliderIndex::IdOf(*own), ColliderIndex::IdOf(*other)});
            // A point 0.02 m apart without an impulse is skipped for a new pair, but counts for a
            // pair that touched in the last step. This keeps a slightly trembling contact from
            // starting again and again.
            if (point.getDistance() > TouchDistance && point.getAppliedImpulse() <= 0 &&
                !std::ranges::binary_search(touchedBefore, ids)) {
                continue;
            }
            const ContactPoint contact{FromBullet(point.getPositionWorldOnB()), FromBullet(point.m_normalWorldOnB)};
            // Uses the velocities from before the step, because the solver has already changed the
            // current ones. If `own` falls at 5 m/s onto still ground, the result is 5 m/s upward.
            const Vec3 relativeVelocity = Participant::Of(*manifold->getBody1()).VelocityBeforeAt(contact.point) -
                                          Participant::Of(*manifold->getBody0()).VelocityBeforeAt(contact.point);
            if (Collision* collision = NoteTouch(*own, *other, relativeVelocity)) {
                collision->contacts.push_back(contact);
                // This sums the push along the normals; friction is not part of it.
                collision->impulse += contact.normal * point.getAppliedImpulse();
            }
        }
    }
}

// Stops bodies that would pass through something. The library's own detection ignores bodies that are made of parts, as
// all of ours are.
void Dynamics::StopFastBodies() {
    for (const auto& simulated : bodies) {
        if (!simulated->IsDynamic() || !simulated->Body()->continuous) {
            continue;
        }
        const std::optional<SimulatedBody::Impact> impact = simulated->FindImpact(index);
        if (!impact) {
            continue;
        }
        const RigidBody* other = ColliderIndex::BodyOf(*impact->other);
        // Must be read before Rebound, which changes the velocities.
        const Vec3 relativeVelocity = (other ? other->Velocity() : Vec3()) - simulated->Body()->Velocity();
        const Vec3 impulse = simulated->Rebound(*impact);
        // If the library found a contact for the same pair, this adds to that collision instead of
        // making a second one.
        if (Collision* collision = NoteTouch(*impact->own, *impact->other, relativeVelocity)) {
            collision->contacts.push_back({impact->hit.point, impact->hit.normal});
            collision->impulse += impulse;
        }
    }
}

void Dynamics::RaiseEvents() {
    const auto raise = [](const Collision& collision, void (ContactListener::*event)(const Collision&)) {
        // Each side gets a view in which its own collider is `own`. Liveness is checked per side,
        // because a listener called earlier may have disabled the collider.
        for (const Collision& side : {collision, Mirrored(collision)}) {
            if (side.own->IsLive()) {
                NotifyListeners(*side.own, [&](ContactListener& listener) { (listener.*event)(side); });
            }
        }
    };
    for (const Collision& collision : started) {
        raise(collision, &ContactListener::OnCollisionStart);
    }
    for (const Collision& collision : lasting) {
        raise(collision, &ContactListener::OnCollisionStay);
    }
    // NoteTouch searches these lists for the current step's collisions, so none may remain from an
    // earlier step.
    started.clear();
    lasting.clear();
}

}  // namespace Engine
