#include "game/match/vehicles/vehicle_body.h"

#include <algorithm>

#include "engine/physics/physics.h"
#include "engine/scene/scene.h"
#include "game/base/framework/game_layers.h"
#include "game/match/vehicles/vehicle_behaviour.h"
#include "game/match/vehicles/vehicle_drive.h"
#include "game/match/vehicles/vehicle_variable_view.h"

namespace Kestrum::Morvask2::Vehicle {
namespace {

constexpr float MovingSpeed = 0.1f;    ///< m/s
constexpr float NearDistance = 1;      ///< m between hulls
constexpr float ForesightTime = 0.3f;  ///< s
constexpr double PartingTime = 0.5;    ///< how long two vehicles that have parted still count as near (s)

constexpr float PullRate = 5;           ///< 1/s; speed towards the streamed place for each metre of distance
constexpr float Grip = 10;              ///< m/s²
constexpr float TurningGrip = 10;       ///< rad/s²
constexpr float GapTolerance = 0.1f;    ///< how far a vehicle at rest may be out of place (m)
constexpr float TurnTolerance = 0.05f;  ///< rad

constexpr float LongGap = 1;        ///< m
constexpr float Slow = 0.5f;        ///< m/s
constexpr float LongestHoldUp = 1;  ///< s

}  // namespace

bool VehicleBody::IsLive() const {
    return !vehicle->compoments.body->IsKinematic();
}

void VehicleBody::OnStart() {
    ChooseState();
}

void VehicleBody::OnFixedUpdate() {
    LookAround();
    ChooseState();
    if (IsLive() && !vehicle->IsMine()) {
        FollowStream();
    }
}

void VehicleBody::ChooseState() {
    const bool live = vehicle->IsMine() || Time::Now() < meetsUntil || heldUpSeconds > 0;
    if (live == IsLive()) {
        return;
    }
    RigidBody& body = *vehicle->compoments.body;
    const Vec3 velocity = vehicle->compoments.drive->Velocity();
    body.SetKinematic(!live);
    body.SetVelocity(velocity);
}

double VehicleBody::SimulatedUntil() const {
    return vehicle->IsMine() ? Time::Now() + PartingTime : meetsUntil;
}

void VehicleBody::LookAround() {
    const float speed = glm::length(vehicle->compoments.drive->Velocity());
    if (speed < MovingSpeed) {
        return;
    }
    const Entity& root = vehicle->GetEntity();
    const float reach = glm::length(vehicle->hull.Extents()) + NearDistance + speed * ForesightTime;
    Physics::OverlapSphere(root.TransformPoint(vehicle->hull.Center()), reach,
                           {.layers = MaskOf(GameLayers::VEHICLE), .ignore = &root}, hulls);
    for (const Ref<Collider>& hull : hulls) {
        if (const Ref<VehicleBody> other = hull->GetEntity().Root().Get<VehicleBody>()) {
            meetsUntil = other->meetsUntil = std::max(SimulatedUntil(), other->SimulatedUntil());
        }
    }
}

/// Whether no other vehicle is in the way at `goal`. A touch at the sides does not count, because the vehicles may
/// touch on the controlling client, too.
bool VehicleBody::HasRoomAt(const Pose& goal) const {
    const Vec3 half = vehicle->hull.Extents();
    const Vec3 middle = goal.Point(vehicle->hull.Center());
    const Vec3 reach = goal.rotation * Vec3(0, 0, half.z - half.x / 2);
    return !Physics::IsOccupied({middle - reach, middle + reach, half.x / 2},
                                {.layers = MaskOf(GameLayers::VEHICLE), .ignore = &vehicle->GetEntity()});
}

void VehicleBody::FollowStream() {
    const std::optional<Network::Course> course = vehicle->onlineVehicle.vehicleView->StreamedCourse();
    if (!course) {
        return;
    }
    const bool isHeldUp =
        glm::length(course->gap) > LongGap && glm::length(vehicle->compoments.drive->Velocity()) < Slow;
    heldUpSeconds = isHeldUp ? heldUpSeconds + Time::Delta() : 0;
    if (heldUpSeconds > LongestHoldUp && HasRoomAt(course->goal)) {
        heldUpSeconds = 0;
        vehicle->GetEntity().SetPose(course->goal.position, course->goal.rotation);
        vehicle->compoments.body->SetVelocity(course->velocity);
        return;
    }
    const bool isAtRest = course->velocity == Vec3() && course->spin == Vec3();
    if (isAtRest && glm::length(course->gap) < GapTolerance && glm::length(course->turn) < TurnTolerance) {
        return;  // Otherwise the body would never fall asleep.
    }
    RigidBody& body = *vehicle->compoments.body;
    const Vec3 lacking = course->velocity + course->gap * PullRate - body.Velocity();
    const Vec3 lackingSpin = course->spin + course->turn * PullRate - body.AngularVelocity();
    body.AddForce(ClampLength(lacking / Time::Delta(), Grip), ForceMode::Acceleration);
    body.AddTorque(ClampLength(lackingSpin / Time::Delta(), TurningGrip), ForceMode::Acceleration);
}

}  // namespace Kestrum::Morvask2::Vehicle
