#include "game/match/vehicles/land_drive.h"

#include <numeric>

#include "engine/physics/physics.h"
#include "engine/scene/scene.h"
#include "game/match/world/water_surface.h"
#include "game/services/input/input_controller.h"

namespace Kestrum::Morvask2::Vehicle {
namespace {

constexpr float KilometresPerHour = 3.6f;

}  // namespace

float LandDrive::WheelsRpm() const {
    const float sum = std::accumulate(wheels.begin(), wheels.end(), 0.0f,
                                      [](float rpm, const RoadWheel& road) { return rpm + road.wheel->Rpm(); });
    return sum / static_cast<float>(wheels.size());
}

GroundKind LandDrive::GroundUnder(const Wheel& wheel) const {
    if (!wheel.IsGrounded()) {
        return GroundKind::Air;
    }
    return water && water->DepthOf(wheel.ContactPoint()) > 0 ? GroundKind::Water : GroundOf(*wheel.Ground());
}

float LandDrive::MassOnWheel() const {
    return body->mass / static_cast<float>(wheels.size());
}

float LandDrive::SpeedLimit(bool isReversing) const {
    return (isReversing ? handling.reverseSpeed : topSpeed) * topSpeedShare / KilometresPerHour;
}

/// Sets up the wheels, with springs in proportion to the vehicle's mass.
void LandDrive::OnCreate() {
    constexpr float WheelShare = 0.05f;  // a wheel's mass, as a share of the mass that it carries
    // The wheels push the hull at this share of the height of its centre of mass, so that it slides before it tips.
    constexpr float ForceHeightShare = 0.4f;
    const float angularRate = 2 * Pi * handling.suspensionHertz;
    for (const RoadWheel& road : wheels) {
        Wheel& wheel = *road.wheel;
        wheel.mass = MassOnWheel() * WheelShare;
        wheel.travel = handling.travel;
        wheel.spring = MassOnWheel() * angularRate * angularRate;
        wheel.damper = 2 * handling.suspensionDamping * MassOnWheel() * angularRate;
        wheel.forceHeight = body->CenterOfMass().y * ForceHeightShare;
    }
}

void LandDrive::ReadInput(const InputSystem::InputController& hub) {
    TakeControls(Clamp(hub.SteerAxis, -1, 1), Clamp01(hub.ThrottleAxis), Clamp01(hub.BrakeAxis));
}

void LandDrive::OnDamaged(bool isDamaged) {
    constexpr float DamagedSpeedShare = 0.2f;
    topSpeedShare = isDamaged ? DamagedSpeedShare : 1;
}

void LandDrive::OnStart() {
    water = FindComponent<World::WaterSurface>();
}

void LandDrive::Turn(Wheel& wheel, float pull, float brake) const {
    wheel.motorTorque = wheel.IsGrounded() ? pull * MassOnWheel() * wheel.radius : 0;
    wheel.brakeTorque = brake * MassOnWheel() * wheel.radius;
}

void LandDrive::PullFree(float pull) const {
    constexpr float LeastCarried = 0.35f;  // share of the weight on the wheels; with less, the hull lies on something
    constexpr float MostCarried = 2;       // with more, the hull is caught under something
    constexpr float Effort = 1.6f;         // factor on the usual pull, because the hull rubs against what holds it
    constexpr float CreepingSpeed = 1.5f;  // m/s
    constexpr float LeastUpright = 0.7f;   // the y of the up axis at a lean of 45 degrees
    const float load = std::accumulate(wheels.begin(), wheels.end(), 0.0f,
                                       [](float sum, const RoadWheel& road) { return sum + road.wheel->Load(); });
    const float carried = load / (body->mass * -Physics::Gravity.y);
    const bool isHeld = carried < LeastCarried || carried > MostCarried;
    if (isHeld && glm::length(Velocity()) < CreepingSpeed && GetEntity().Up().y > LeastUpright) {
        body->AddForce(Flat(GetEntity().Forward()) * (pull * Effort), ForceMode::Acceleration);
    }
}

float LandDrive::BrakingFor(float pedal, bool isPulling) {
    constexpr float StandingSpeed = 0.4f;  // m/s
    constexpr float KickedSpeed = 3;       // m/s; its own gun's kick must not free a vehicle that is held in place
    if (isPulling || pedal > 0) {
        holds = false;
        return pedal * handling.braking;
    }
    holds = glm::length(Velocity()) < (holds ? KickedSpeed : StandingSpeed);
    return holds ? handling.braking : handling.coasting;
}

void LandDrive::OnLateUpdate() {
    for (const RoadWheel& road : wheels) {
        const Pose pose = road.wheel->WorldPose();
        road.model->SetPose(pose.position, pose.rotation);
    }
}

}  // namespace Kestrum::Morvask2::Vehicle
