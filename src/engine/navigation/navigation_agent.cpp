#include "engine/navigation/navigation_agent.h"

#include <array>
#include <cmath>

#include <DetourPathCorridor.h>

#include "engine/navigation/internal/navigation_world.h"
#include "engine/scene/app.h"

namespace Engine {
namespace {

constexpr float SameDestination = 0.1f;  ///< m
constexpr float SamePlace = 0.05f;       ///< m
constexpr float OtherStorey = 1.5f;      ///< m
constexpr float ShortcutRange = 30;      ///< how far ahead a straighter path is looked for (m)
/// How fast an agent's height may change (m/s), in addition to its walking speed. The limit makes the agent rise
/// smoothly on stairs.
constexpr float StepClimbSpeed = 1.5f;
constexpr float Swerve = 0.8f;         ///< Tangent of the sharpest turn to avoid another agent.
constexpr float CrowdDepth = 2;        ///< how near a goal agents stop behind others, as a multiple of `personalSpace`
constexpr float StandingSpeed = 0.3f;  ///< m/s
constexpr float JostleSpeed = 0.7f;    ///< m/s
constexpr int CornersAhead = 8;

}  // namespace

/// Where the agent is on the mesh, and the polygons that lead to its goal.
struct NavigationAgent::Route {
    Route() { corridor.init(MaxPathPolygons + 1); }

    const NavigationMesh::Data& Data() const { return surface->GetMesh()->GetData(); }
    Vec3 Position() const { return ToVector(corridor.getPos()); }
    Vec3 Goal() const { return ToVector(corridor.getTarget()); }
    void SlideTo(Vec3 point) { corridor.movePosition(&point.x, search, &Data().filter); }

    static Vec3 ToVector(const float* coordinates) { return {coordinates[0], coordinates[1], coordinates[2]}; }

    Ref<NavigationSurface> surface;  ///< Empty while the agent is off the mesh.
    dtNavMeshQuery* search = nullptr;
    dtPathCorridor corridor;
    std::optional<Vec3> lastPlaced;  ///< The entity's position as the agent last set it.
};

NavigationAgent::NavigationAgent() : route(std::make_unique<Route>()) {}

NavigationAgent::~NavigationAgent() = default;

bool NavigationAgent::SetDestination(Vec3 point) {
    if (!IsFinite(point)) {
        return false;
    }
    if (!destination || glm::distance(point, plannedDestination) > SameDestination) {
        plannedDestination = point;
        pathPending = true;
    }
    destination = point;
    return true;
}

Vec3 NavigationAgent::Destination() const {
    return destination.value_or(GetEntity().Position());
}

Vec3 NavigationAgent::DesiredVelocity() const {
    if (stopped || remainingDistance <= stoppingDistance) {
        return {};
    }
    const float brakingSpeed = std::sqrt(2 * acceleration * (remainingDistance - stoppingDistance / 2));
    return heading * std::min(speed, brakingSpeed);
}

void NavigationAgent::SetVelocity(Vec3 value) {
    if (IsFinite(value) && !stopped) {
        velocity = Flat(value);
        velocityGiven = true;
    }
}

void NavigationAgent::SetStopped(bool value) {
    stopped = value;
    if (stopped) {
        velocity = {};
    }
}

bool NavigationAgent::IsOnMesh() const {
    return static_cast<bool>(route->surface);
}

void NavigationAgent::OnEnable() {
    GetApp().Shared<NavigationWorld>().agents.push_back(this);
}

void NavigationAgent::OnDisable() {
    std::erase(GetApp().Shared<NavigationWorld>().agents, this);
}

void NavigationAgent::OnLateUpdate() {
    const float seconds = GetApp().GetTime().delta;
    if (!FollowEntity()) {
        heading = velocity = {};
        pathPending = destination.has_value();
        return;
    }
    if (speed > 0 && std::exchange(pathPending, false)) {
        Plan();
    }
    if (!std::exchange(velocityGiven, false)) {
        velocity = MoveTowards(velocity, DesiredVelocity(), acceleration * seconds);
    }
    Advance(seconds);
    Steer();
    AvoidOthers();
}

bool NavigationAgent::FollowEntity() {
    NavigationWorld& world = GetApp().Shared<NavigationWorld>();
    const Vec3 position = GetEntity().Position();
    const bool onMesh = route->surface && route->surface == world.surface;
    if (onMesh && position == route->lastPlaced) {
        return true;
    }
    const std::optional<MeshLocation> location =
        world.surface ? world.surface->GetMesh()->GetData().Locate(position, MaxDistanceToMesh) : std::nullopt;
    route->surface = location ? world.surface : nullptr;
    route->search = &world.search;
    route->lastPlaced.reset();
    if (!location) {
        return false;
    }
    if (onMesh) {
        // After a nudge the planned path still holds. After a jump through a wall or to another storey, the agent needs
        // a new one.
        route->SlideTo(location->point);
        const Vec3 shortfall = location->point - route->Position();
        if (glm::length(Flat(shortfall)) < SamePlace && std::abs(shortfall.y) < OtherStorey) {
            return true;
        }
    }
    route->corridor.reset(location->polygon, &location->point.x);
    pathPending = destination.has_value();
    return true;
}

void NavigationAgent::Plan() {
    std::vector<dtPolyRef>& way = GetApp().Shared<NavigationWorld>().way;
    const MeshLocation start{route->corridor.getFirstPoly(), route->Position()};
    const Vec3 goal = route->Data().Search(*route->search, start, *destination, way);
    route->corridor.setCorridor(&goal.x, way.data(), static_cast<int>(way.size()));
}

void NavigationAgent::Advance(float seconds) {
    const Vec3 before = route->Position();
    if (const Vec3 motion = velocity + Jostle(); motion != Vec3()) {
        route->SlideTo(before + motion * seconds);
    }
    Entity& entity = GetEntity();
    Vec3 position = route->Data().OnGround(route->Position());
    if (route->lastPlaced) {
        const float maxClimb = glm::length(Flat(position - before)) + StepClimbSpeed * seconds;
        position.y = MoveTowards(route->lastPlaced->y, position.y, maxClimb);
    }
    if (position != entity.Position()) {
        entity.SetPosition(position);
    }
    route->lastPlaced = entity.Position();
}

void NavigationAgent::Steer() {
    heading = {};
    remainingDistance = 0;
    if (!destination || pathPending) {
        return;
    }
    const dtQueryFilter& filter = route->Data().filter;
    std::array<Vec3, CornersAhead> corners;
    std::array<unsigned char, CornersAhead> flags;
    std::array<dtPolyRef, CornersAhead> polygons;
    const int count =
        route->corridor.findCorners(&corners[0].x, flags.data(), polygons.data(), CornersAhead, route->search, &filter);
    if (count == 0) {
        return;
    }
    Vec3 reached = route->Position();
    heading = Normalized(Flat(corners[0] - reached));
    for (const Vec3& corner : std::span(corners).first(count)) {
        remainingDistance += glm::length(Flat(corner - std::exchange(reached, corner)));
    }
    remainingDistance += glm::length(Flat(route->Goal() - reached));
    if (count > 1) {
        route->corridor.optimizePathVisibility(&corners[1].x, ShortcutRange, route->search, &filter);
    }
}

/// Returns a velocity that separates agents who touch in spite of all steering, such as two that have halted at the
/// same corner.
Vec3 NavigationAgent::Jostle() const {
    if (personalSpace <= 0 || stopped) {
        return {};
    }
    const Vec3 position = GetEntity().Position();
    // Two agents at the very same point have no direction between them: the older goes west and the younger east.
    Vec3 fromSameSpot = Axis::Right;
    for (const NavigationAgent* other : GetApp().Shared<NavigationWorld>().agents) {
        const Vec3 away = position - other->GetEntity().Position();
        const float touching = radius + other->radius;
        if (other == this) {
            fromSameSpot = -Axis::Right;
        } else if (SquaredLength(away) < touching * touching) {
            const Vec3 direction = Normalized(Flat(away));
            return (direction == Vec3() ? fromSameSpot : direction) * JostleSpeed;
        }
    }
    return {};
}

void NavigationAgent::AvoidOthers() {
    if (personalSpace <= 0 || remainingDistance <= stoppingDistance) {
        return;
    }
    const Vec3 position = GetEntity().Position();
    const Vec3 right = glm::cross(Axis::Up, heading);
    float swerve = 0;
    for (const NavigationAgent* other : GetApp().Shared<NavigationWorld>().agents) {
        const Vec3 offset = other->GetEntity().Position() - position;
        const float distance = glm::length(offset);
        const float ahead = glm::dot(offset, heading);
        if (other == this || distance >= personalSpace || ahead < -radius) {
            continue;
        }
        if (ahead > 0 && remainingDistance < CrowdDepth * personalSpace &&
            glm::length(other->velocity) < StandingSpeed &&
            glm::distance(other->GetEntity().Position(), route->Goal()) < remainingDistance) {
            remainingDistance = 0;
            return;
        }
        // How far to the right of this agent's course the other one is. If they meet head-on, both turn right.
        const float beside = glm::dot(offset, right);
        swerve += (beside > 0 ? -1.0f : 1.0f) * Clamp01(1 - 2 * std::abs(beside) / personalSpace);
    }
    heading = Normalized(heading + right * Clamp(swerve, -1, 1) * Swerve);
}

}  // namespace Engine
