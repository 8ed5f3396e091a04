#include "engine/physics/internal/wheel_solver.h"

#include <cmath>

#include "engine/physics/physics.h"

namespace Engine {
namespace {

constexpr int Iterations = 8;
constexpr float LooseShare = 0.1f;     ///< fraction of a body's mass; its wheels ignore lighter bodies
constexpr float SteepestContact = 75;  ///< angle from the rim's lowest point (degrees); contacts farther up are walls
constexpr float SteepestPush = 30;     ///< greatest tilt of the ground's push (degrees), so that a kerb lifts the wheel
constexpr float LeastWidth = 0.02f;    ///< m
constexpr float FanStep = 25;          ///< degrees
constexpr float LeastEdge = 0.0005f;   ///< how far an edge must stand out to be searched for (m)
constexpr int EdgeSearchSteps = 8;
constexpr float HardestLoad = 5;        ///< greatest load, even from a kerb or a landing, as a multiple of that at rest
constexpr float MaxPushOut = 1.5f;      ///< greatest speed at which a spring recovers when pressed too far (m/s)
constexpr float LeastSlipSpeed = 0.5f;  ///< slip is relative to at least this speed (m/s)
constexpr float LeastExtremumSlip = 0.01f;
constexpr float MaxTreadSpeed = 150;    ///< m/s
constexpr float TeleportSpeed = 100;    ///< a kinematic body that moves faster was teleported (m/s)
constexpr float StandingSpeed = 0.01f;  ///< of a kinematic body (m/s)
/// Fraction of a kinematic body's speed change that its wheels follow in a step.
constexpr float FollowShare = 0.2f;
constexpr float LeastMoment = 0.001f;  ///< keeps the matrix invertible for a body on one or two wheels
constexpr float Tiny = 1e-6f;

/// How the weight of a level body rests on its wheels.
class Balance {
public:
    Balance(const Entity& entity, Vec3 center, float mass, std::span<Wheel* const> wheels)
        : entity(entity), center(center) {
        Mat3 moments(LeastMoment);
        for (const Wheel* wheel : wheels) {
            moments += glm::outerProduct(LeverOf(*wheel), LeverOf(*wheel));
        }
        spread = glm::inverse(moments) * Vec3(mass * -Physics::Gravity.y, 0, 0);
    }

    /// Returns the weight on a wheel, in N.
    float On(const Wheel& wheel) const { return std::max(glm::dot(spread, LeverOf(wheel)), 0.0f); }

private:
    Vec3 LeverOf(const Wheel& wheel) const {
        const Vec3 local = entity.InverseTransformDirection(wheel.GetEntity().Position() - center);
        return {1, local.x, local.z};
    }

    const Entity& entity;
    Vec3 center;
    Vec3 spread;
};

/// Returns the force between the ground and a wheel at rest, in N. `drop` is how far the wheel is below its highest
/// position, in m.
float SpringForce(const Wheel& wheel, float drop, float weight) {
    return weight + wheel.spring * (wheel.targetPosition * wheel.travel - drop);
}

}  // namespace

/// A wheel's circle, with a round tyre on it, at its highest position.
struct WheelSolver::Rim {
    explicit Rim(const Wheel& wheel)
        : center(wheel.GetEntity().Position()),
          up(wheel.GetEntity().Up()),
          axle(wheel.GetEntity().Rotation() * AngleAxis(wheel.steerAngle, Axis::Up) * Axis::Right),
          forward(glm::cross(axle, up)),
          tyre(Clamp(wheel.width, LeastWidth, wheel.radius) / 2),
          circle(wheel.radius - tyre),
          travel(wheel.travel) {}

    Bounds Reach() const {
        Bounds reach;
        reach.Add(center);
        reach.Add(center - up * travel);
        return {reach.min - (circle + tyre), reach.max + (circle + tyre)};
    }

    /// Lowers the wheel until its rim meets a facet, `angle` degrees from the lowest point. The distance is negative if
    /// the wheel has to rise above its highest position. At the front and the back of the rim it may rise less, because
    /// it would climb walls otherwise.
    std::optional<SurfaceHit> Sweep(float angle, const Facet& facet) const {
        const float headroom = circle * std::cos(Radians(angle));
        const Vec3 start = center + forward * (circle * std::sin(Radians(angle)));
        std::optional<SurfaceHit> hit = SweepAgainst({start, start, tyre}, -up, headroom + travel, facet);
        if (hit) {
            hit->distance -= headroom;
        }
        return hit;
    }

    /// Returns the angle on the rim at which the wheel would touch a plane.
    float AngleOn(Vec3 normal) const { return Degrees(std::atan2(-glm::dot(normal, forward), glm::dot(normal, up))); }

    /// Returns a distance that the wheel can surely go down before it meets a facet, or Infinity if it never does.
    /// Walls also give Infinity, because their upper edge belongs to the facet on top, too.
    float LeastDrop(const Facet& facet) const {
        const float reach = tyre + facet.radius;
        float nearest = Infinity;
        float farthest = -Infinity;
        for (const Vec3& corner : facet.corners) {
            const float aside = glm::dot(corner - center, axle);
            nearest = std::min(nearest, aside);
            farthest = std::max(farthest, aside);
        }
        if (nearest > reach || farthest < -reach) {
            return Infinity;
        }
        if (facet.IsRound()) {
            return -Infinity;
        }
        const float rise = glm::dot(facet.normal, up);
        if (rise < std::cos(Radians(SteepestContact))) {
            return Infinity;
        }
        const float edgewise = glm::dot(facet.normal, axle);
        const float extent = circle * std::sqrt(1 - edgewise * edgewise) + tyre;
        return (glm::dot(center - facet.corners[0], facet.normal) - extent) / rise;
    }

    Vec3 center;
    Vec3 up;
    Vec3 axle;  ///< To the right.
    Vec3 forward;
    float tyre;    ///< m
    float circle;  ///< m
    float travel;  ///< m
};

struct WheelSolver::Landing {
    SurfaceHit hit;
    Collider* collider = nullptr;  ///< Null in the air.
};

/// A body's motion while its wheels are solved. An arm is the vector from the centre of mass to where an impulse acts.
struct WheelSolver::Motion {
    void Push(Vec3 impulse, Vec3 arm) {
        velocity += impulse * inverseMass;
        spin += inverseInertia * glm::cross(arm, impulse);
    }
    Vec3 At(Vec3 arm) const { return velocity + glm::cross(spin, arm); }
    /// Returns the speed (m/s) that an impulse of 1 N s gives to the point where it acts.
    float Give(Vec3 direction, Vec3 arm) const {
        const Vec3 turn = glm::cross(arm, direction);
        return inverseMass + glm::dot(turn, inverseInertia * turn);
    }

    Vec3 center;
    Vec3 velocity;
    Vec3 spin;
    float inverseMass;
    Mat3 inverseInertia;
};

/// A wheel's spin through one step. The brake removes as much spin as it can.
struct WheelSolver::Axle {
    Axle(const Wheel& wheel, float seconds)
        : radius(wheel.radius),
          momentum(wheel.motorTorque * seconds),
          brake(wheel.brakeTorque * seconds),
          inertia(std::max(wheel.mass, Tiny) * radius * radius / 2) {
        momentum += wheel.spin * inertia;
        inertia += wheel.dampingRate * seconds;
    }

    /// Returns the spin (rad/s) after the wheel has pushed the body forwards with an impulse.
    float SpinAfter(float push) const {
        const float drive = momentum - push * radius;
        return std::copysign(std::max(std::abs(drive) - brake, 0.0f), drive) / inertia;
    }

    /// Returns the impulse at which the tyre holds the ground. `speed` is the body's speed over the ground without it.
    /// Each N s changes that speed by `give`, and lets the tyre slip by `softness`.
    float PushToGrip(float speed, float give, float softness) const {
        const float locked = -speed / (give + softness);
        const float drive = momentum - locked * radius;
        if (std::abs(drive) <= brake) {
            return locked;
        }
        const float unbraked = momentum - std::copysign(brake, drive);
        return (unbraked * radius / inertia - speed) / (give + softness + radius * radius / inertia);
    }

    float radius;
    float momentum;  ///< including the motor's part (N m s)
    float brake;     ///< N m s
    float inertia;   ///< raised by the effect of damping (kg m²)
};

/// A wheel on the ground, while it is solved.
struct WheelSolver::Footing {
    Footing(Wheel& wheel, const Rim& rim, const Motion& motion, float weight, float seconds)
        : wheel(&wheel),
          axle(wheel, seconds),
          normal(RotateTowards(rim.up, wheel.contact.normal, SteepestPush)),
          forward(glm::normalize(glm::cross(rim.axle, normal))),
          right(glm::cross(normal, forward)),
          arm(wheel.contact.point - motion.center),
          tyreArm(arm + normal * wheel.forceHeight),
          give(motion.Give(normal, arm)),
          forwardGive(motion.Give(forward, tyreArm)),
          rightGive(motion.Give(right, tyreArm)),
          impulse(wheel.impulse) {
        RigidBody* other = ColliderIndex::BodyOf(*wheel.contact.ground);
        if (other && !other->IsKinematic()) {
            under = other;
            groundVelocity = under->VelocityAt(wheel.contact.point);
        }
        const float lean = 1 / glm::dot(normal, rim.up);  // change of the spring's length for each m along the normal
        const float resistance = seconds * lean * lean * (wheel.spring * seconds + wheel.damper);
        springPush = seconds * lean * SpringForce(wheel, wheel.drop, weight);
        springResistance = resistance;
        hardestPush = seconds * weight * HardestLoad;
        leastParting = std::min(-wheel.drop / (seconds * lean), MaxPushOut);
        FindGrip(motion);
    }

    Vec3 VelocityAt(const Motion& motion, Vec3 place) const { return motion.At(place) - groundVelocity; }

    /// Finds how well the tyre holds. Slip in one direction costs grip in the other.
    void FindGrip(const Motion& motion) {
        const Vec3 velocity = VelocityAt(motion, tyreArm);
        const Vec2 passing(glm::dot(velocity, right), glm::dot(velocity, forward));
        const float tread = wheel->spin * wheel->radius;
        const float speed = std::max(glm::length(passing), std::abs(tread));
        const SlipCurve& ahead = wheel->forwardFriction;
        const SlipCurve& aside = wheel->sidewaysFriction;
        const Vec2 extrema = glm::max(Vec2(aside.extremumSlip, ahead.extremumSlip), LeastExtremumSlip);
        const float slip = glm::length(Vec2(passing.x, tread - passing.y) / std::max(speed, LeastSlipSpeed) / extrema);
        grip = {aside.GripAt(slip * extrema.x), ahead.GripAt(slip * extrema.y)};
        yielding = extrema * speed;
    }

    /// Pushes with the spring and the damper. Their forces follow from the speed at the end of the step, which keeps a
    /// stiff spring from shaking.
    void Press(Motion& motion) {
        const float parting = glm::dot(VelocityAt(motion, arm), normal) - give * impulse.y;
        const float sprung = (springPush - springResistance * parting) / (1 + springResistance * give);
        const float stopped = (leastParting - parting) / give;
        const float push = Clamp(std::max(sprung, stopped), 0, hardestPush);
        motion.Push(normal * (push - impulse.y), arm);
        impulse.y = push;
    }

    /// Applies the tyre's grip. The tyre slips in proportion to its push, up to the curve's extremum. At a standstill
    /// it does not slip at all.
    void Hold(Motion& motion) {
        const Vec3 velocity = VelocityAt(motion, tyreArm);
        const Vec2 most = glm::max(grip * impulse.y, Tiny);
        const Vec2 softness = yielding / most;
        const float passing = glm::dot(velocity, forward) - forwardGive * impulse.z;
        const float drifting = glm::dot(velocity, right) - rightGive * impulse.x;
        Vec2 push(-drifting / (rightGive + softness.x), axle.PushToGrip(passing, forwardGive, softness.y));
        push /= std::max(glm::length(push / most), 1.0f);
        motion.Push(right * (push.x - impulse.x) + forward * (push.y - impulse.z), tyreArm);
        impulse.x = push.x;
        impulse.z = push.y;
    }

    Vec3 WorldImpulse() const { return right * impulse.x + normal * impulse.y + forward * impulse.z; }

    Wheel* wheel;
    Axle axle;
    RigidBody* under = nullptr;  ///< The dynamic body that the wheel stands on.
    Vec3 groundVelocity;
    Vec3 normal;
    Vec3 forward;
    Vec3 right;
    Vec3 arm;
    Vec3 tyreArm;
    float give;
    float forwardGive;
    float rightGive;
    float springPush;        ///< push of the spring if it does not move (N s)
    float springResistance;  ///< how much `springPush` falls for each m/s at which the spring extends (N s)
    float hardestPush;       ///< N s
    float leastParting;      ///< least speed away from the ground that keeps the spring within its travel (m/s)
    Vec2 grip;               ///< Friction coefficients, sideways and forwards.
    Vec2 yielding;           ///< slip at full grip (m/s)
    Vec3 impulse;            ///< impulse on the wheel: to the right, away from the ground, forwards (N s)
};

WheelSolver::WheelSolver(ColliderIndex& index) : index(index) {}

WheelSolver::~WheelSolver() = default;

bool WheelSolver::AreDriven(const RigidBody& body) {
    return std::ranges::any_of(body.wheels, [](const Wheel* wheel) {
        return wheel->motorTorque != 0 || wheel->brakeTorque != wheel->heldBrake;
    });
}

Bounds WheelSolver::ReachOf(const RigidBody& body) {
    Bounds reach;
    for (const Wheel* wheel : body.wheels) {
        reach.Add(Rim(*wheel).Reach());
    }
    return reach;
}

void WheelSolver::CollectGround(const Wheel& wheel, const Bounds& region) {
    facets.clear();
    facetOwners.clear();
    const LayerMask layers = index.LayersCollidingWith(wheel.GetEntity().Layer());
    for (const auto& candidate : index.Within(region, {.solids = layers})) {
        const RigidBody* body = ColliderIndex::BodyOf(*candidate.collider);
        const bool isLoose = body && !body->IsKinematic() && body->mass < wheel.body->mass * LooseShare;
        if (body != wheel.body && !isLoose && wheel.body->mass <= candidate.collider->maxStoppedMass) {
            candidate.collider->Placed().AppendFacets(region, facets);
            facetOwners.resize(facets.size(), candidate.collider);
        }
    }
}

WheelSolver::Landing WheelSolver::FindLanding(const Wheel& wheel, const Rim& rim) {
    CollectGround(wheel, rim.Reach());
    Landing landing{.hit = {.distance = wheel.travel}};
    float landingAngle = 0;
    std::size_t landingFacet = 0;
    const auto attempt = [&](float angle, std::size_t facet, float leastGain) {
        const std::optional<SurfaceHit> hit = rim.Sweep(angle, facets[facet]);
        if (!hit || hit->distance >= landing.hit.distance - leastGain) {
            return false;
        }
        landing = {*hit, facetOwners[facet]};
        landingAngle = angle;
        landingFacet = facet;
        return true;
    };

    // On a flat facet, the normal tells at which angle the rim touches.
    for (std::size_t facet = 0; facet < facets.size(); ++facet) {
        if (!facets[facet].IsRound() && rim.LeastDrop(facets[facet]) < landing.hit.distance) {
            attempt(rim.AngleOn(facets[facet].normal), facet, 0);
        }
    }
    // Edges and round shapes are tried at a few angles, followed by a search around the best one.
    bool isOnEdge = false;
    for (std::size_t facet = 0; facet < facets.size(); ++facet) {
        if (rim.LeastDrop(facets[facet]) < landing.hit.distance - LeastEdge) {
            for (float angle = -SteepestContact; angle <= SteepestContact; angle += FanStep) {
                isOnEdge = attempt(angle, facet, LeastEdge) || isOnEdge;
            }
        }
    }
    float step = isOnEdge ? FanStep / 2 : 0;
    for (int search = 0; isOnEdge && search < EdgeSearchSteps; ++search, step /= 2) {
        const float middle = landingAngle;
        for (const float angle : {middle - step, middle + step}) {
            if (std::abs(angle) <= SteepestContact) {
                attempt(angle, landingFacet, 0);
            }
        }
    }
    return landing;
}

void WheelSolver::Settle(Wheel& wheel, const Rim& rim) {
    const Landing landing = FindLanding(wheel, rim);
    wheel.contact = {landing.collider, landing.hit.point, landing.hit.normal};
    wheel.dropBefore = std::exchange(wheel.drop, landing.hit.distance);
}

WheelSolver::Motion WheelSolver::MotionOf(const RigidBody& body) {
    const Mat3 turn = glm::mat3_cast(body.GetEntity().Rotation());
    const Vec3 inertia = body.CurrentMassProperties().inertiaPerKilogram * body.SafeMass();
    const Mat3 scaled(turn[0] / inertia.x, turn[1] / inertia.y, turn[2] / inertia.z);
    return {body.WorldCenterOfMass(), body.velocity, body.angularVelocity, 1 / body.SafeMass(),
            scaled * glm::transpose(turn)};
}

void WheelSolver::FinishStep(Wheel& wheel, float spin, float seconds) {
    const float fastest = MaxTreadSpeed / wheel.radius;
    wheel.spin = Clamp(spin, -fastest, fastest);
    wheel.lastTurn = Degrees(wheel.spin * seconds);
    wheel.turn = Repeat(wheel.turn + wheel.lastTurn, 360);
    wheel.carriedFrom = wheel.GetEntity().Position();
}

void WheelSolver::Carry(RigidBody& body, float seconds) {
    if (body.wheels.empty()) {
        return;
    }
    Motion motion = MotionOf(body);
    const Balance balance(body.GetEntity(), motion.center, body.SafeMass(), body.wheels);
    footings.clear();
    for (Wheel* wheel : body.wheels) {
        const Rim rim(*wheel);
        Settle(*wheel, rim);
        wheel->heldBrake = wheel->brakeTorque;
        if (wheel->IsGrounded()) {
            footings.emplace_back(*wheel, rim, motion, balance.On(*wheel), seconds);
        } else {
            wheel->load = 0;
            wheel->slip = {};
            wheel->impulse = {};
            wheel->velocity = motion.At(rim.center - motion.center);
            FinishStep(*wheel, Axle(*wheel, seconds).SpinAfter(0), seconds);
        }
    }

    // The solution starts from the impulses of the previous step, so that a body at rest is solved exactly.
    for (const Footing& footing : footings) {
        motion.Push(footing.normal * footing.impulse.y, footing.arm);
        motion.Push(footing.right * footing.impulse.x + footing.forward * footing.impulse.z, footing.tyreArm);
    }
    for (int iteration = 0; iteration < Iterations; ++iteration) {
        for (Footing& footing : footings) {
            footing.Press(motion);
            footing.Hold(motion);
        }
    }
    body.velocity = motion.velocity;
    body.angularVelocity = ClampLength(motion.spin, body.maxAngularSpeed);

    for (const Footing& footing : footings) {
        Wheel& wheel = *footing.wheel;
        FinishStep(wheel, footing.axle.SpinAfter(footing.impulse.z), seconds);
        wheel.impulse = footing.impulse;
        wheel.load = footing.impulse.y / seconds;
        wheel.velocity = footing.VelocityAt(motion, footing.arm);
        wheel.slip = {glm::dot(wheel.velocity, footing.right),
                      wheel.spin * wheel.radius - glm::dot(wheel.velocity, footing.forward)};
        if (footing.under) {
            footing.under->AddForceAt(-footing.WorldImpulse() / seconds, wheel.contact.point);
        }
    }
}

/// Turns the wheel as its body carries it along. A brake that is stronger than the grip locks the wheel. Sideways, all
/// motion is slip.
void WheelSolver::Roll(Wheel& wheel, const Rim& rim, float seconds) {
    const float speed = glm::dot(wheel.velocity, rim.forward);
    const float grip = wheel.forwardFriction.extremumValue * wheel.forwardFriction.stiffness * wheel.load;
    const bool isLocked = wheel.IsGrounded() && wheel.brakeTorque > grip * wheel.radius;
    wheel.slip = wheel.IsGrounded() ? Vec2(glm::dot(wheel.velocity, rim.axle), isLocked ? -speed : 0) : Vec2();
    FinishStep(wheel, isLocked ? 0 : speed / wheel.radius, seconds);
}

void WheelSolver::Follow(const RigidBody& body, float seconds, float sinceMoves) {
    if (body.wheels.empty()) {
        return;
    }
    const Balance balance(body.GetEntity(), body.WorldCenterOfMass(), body.SafeMass(), body.wheels);
    const float moveTime = sinceMoves > 0 ? sinceMoves : seconds;
    const float share = 1 - std::pow(1 - FollowShare, moveTime / seconds);
    for (Wheel* wheel : body.wheels) {
        if (wheel->IsGrounded() && wheel->spin == 0 && wheel->GetEntity().Position() == wheel->carriedFrom) {
            wheel->dropBefore = wheel->drop;
            wheel->velocity = {};
            wheel->slip = {};
            continue;
        }
        const Rim rim(*wheel);
        const Vec3 carried = (rim.center - wheel->carriedFrom) / moveTime;
        // Game code moves a body once a frame. In the frame's later steps the wheel has not moved, but it keeps its
        // velocity.
        if (sinceMoves > 0 || carried != Vec3()) {
            const Vec3 velocity = Lerp(wheel->velocity, carried, share);
            wheel->velocity =
                glm::length(carried) < TeleportSpeed && glm::length(velocity) > StandingSpeed ? velocity : Vec3();
        }
        Settle(*wheel, rim);
        wheel->load = wheel->IsGrounded() ? std::max(SpringForce(*wheel, wheel->drop, balance.On(*wheel)), 0.0f) : 0;
        Roll(*wheel, rim, seconds);
    }
}

}  // namespace Engine
