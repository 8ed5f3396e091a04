#include "game/match/vehicles/tracked_vehicle_controller.h"

#include <algorithm>

#include "engine/physics/physics.h"
#include "engine/render/material.h"
#include "engine/render/mesh_renderer.h"
#include "engine/scene/scene.h"
#include "online/relay/state_stream.h"

namespace Kestrum::Morvask2::Vehicle {
namespace {

constexpr float PedalThreshold = 0.1f;
constexpr float SecondsToReverse = 0.5f;
constexpr float NearlyStanding = 1.4f;  ///< m/s
constexpr float RollingSpeed = 1;       ///< m/s
constexpr float CenteringRate = 6;      ///< 1/s; damps the drift of a hull that turns on the spot
constexpr float TurnGain = 8;           ///< rad/s² for each rad/s below the wanted turn rate
constexpr float SoftGroundGrip = 0.9f;  ///< share of the grip on a road; also for water

}  // namespace

float TrackedVehicle_Controller::Throttle() const {
    return Clamp01(direction > 0 ? gasInput : brakeInput);
}

void TrackedVehicle_Controller::TakeControls(float steer, float forward, float reverse) {
    isParked = false;
    gasInput = reverse > PedalThreshold ? -reverse : forward;
    brakeInput = reverse;
    steerInput = steer;
}

void TrackedVehicle_Controller::ReleaseControls() {
    isParked = true;
    gasInput = 0;
    brakeInput = 0;
    steerInput = 0;
}

void TrackedVehicle_Controller::WriteControls(Online::StreamWriter& stream) const {
    stream.Write(Online::Coarse(gasInput), Online::Coarse(steerInput), Online::Coarse(brakeInput));
}

bool TrackedVehicle_Controller::ReadControls(Online::StreamReader& stream) {
    float gas = 0;
    float steer = 0;
    float brake = 0;
    if (!stream.Read(gas, steer, brake) || !std::isfinite(gas + steer + brake)) {
        return false;
    }
    isParked = false;
    gasInput = Clamp(gas, -1, 1);
    steerInput = Clamp(steer, -1, 1);
    brakeInput = Clamp01(brake);
    return true;
}

void TrackedVehicle_Controller::OnFixedUpdate() {
    ChooseDirection(Time::Delta());
    if (!body->IsKinematic()) {
        Drive();
        TurnHull();
    }
}

/// The brake pedal first stops the vehicle, and only then drives it backwards.
void TrackedVehicle_Controller::ChooseDirection(float seconds) {
    const float ahead = Speed();
    if (brakeInput > PedalThreshold && std::abs(ahead) < NearlyStanding) {
        reverseDelay += seconds;
    } else if (brakeInput > 0 && ahead > RollingSpeed) {
        reverseDelay = 0;
    }
    const bool reverses = gasInput < 0 && ahead < RollingSpeed && reverseDelay >= SecondsToReverse;
    direction = reverses ? -1.0f : 1.0f;
}

void TrackedVehicle_Controller::Drive() {
    const float drive = Throttle() * direction;
    const float pull = handling.PullAt(glm::length(body->Velocity()), SpeedLimit(direction < 0));
    const bool isPulling = drive != 0 || steerInput != 0;
    const float brake = isParked ? handling.braking : BrakingFor(Brake(), isPulling);
    for (std::size_t side = 0; side < tracks.size(); ++side) {
        const float turn = side == 0 ? steerInput : -steerInput;
        const float sidePull = pull * Clamp(drive + turn, -1, 1);
        // In reverse, the wheels on the ground also pull for those that hang free. Forwards, so much pull would make
        // the vehicle climb an obstacle and tip over.
        const float share = drive < 0 ? BeltShare(side) : 1;
        for (std::size_t index = side; index < wheels.size(); index += tracks.size()) {
            Wheel& wheel = *wheels[index].wheel;
            wheel.forwardFriction.stiffness = wheel.sidewaysFriction.stiffness =
                GroundUnder(wheel) == GroundKind::Hard ? 1 : SoftGroundGrip;
            Turn(wheel, sidePull * share, brake);
        }
    }
    PullFree(drive * pull);
}

float TrackedVehicle_Controller::BeltShare(std::size_t side) const {
    constexpr float LeastShare = 0.05f;  // share of its usual load from which a wheel counts as on the ground
    const float least = LeastShare * body->mass * -Physics::Gravity.y / static_cast<float>(wheels.size());
    float carrying = 0;
    for (std::size_t index = side; index < wheels.size(); index += tracks.size()) {
        carrying += wheels[index].wheel->Load() > least ? 1.0f : 0.0f;
    }
    const std::size_t wheelsOfBelt = wheels.size() / tracks.size();
    return static_cast<float>(wheelsOfBelt) / std::max(carrying, 1.0f);
}

/// Turns the hull itself, because long tracks resist a turn. On the spot it turns at its full rate, and at speed only
/// as fast as the grip allows.
void TrackedVehicle_Controller::TurnHull() {
    const bool isOnGround = MiddleWheel(0).IsGrounded() || MiddleWheel(1).IsGrounded();
    if (steerInput == 0 || !isOnGround) {
        return;
    }
    const float speed = std::max(glm::length(body->Velocity()), 0.1f);
    const float wanted = steerInput * std::min(Radians(handling.turnRate), handling.grip / speed);
    const float lacking = wanted - glm::dot(body->AngularVelocity(), GetEntity().Up());
    // This keeps the hull in place. Otherwise it would sooner or later turn about one of its outer wheels.
    if (gasInput == 0 && speed < RollingSpeed) {
        body->AddForce(-Flat(body->Velocity()) * CenteringRate, ForceMode::Acceleration);
    }
    body->AddLocalTorque(Axis::Up * Clamp(lacking * TurnGain, -steerTorque, steerTorque), ForceMode::Acceleration);
}

const Wheel& TrackedVehicle_Controller::MiddleWheel(std::size_t side) const {
    return *wheels[wheels.size() / 4 * 2 + side].wheel;
}

void TrackedVehicle_Controller::OnLateUpdate() {
    LandDrive::OnLateUpdate();
    for (std::size_t side = 0; side < tracks.size(); ++side) {
        TrackedVehicle_Track& track = tracks[side];
        const Wheel& middle = MiddleWheel(side);
        track.travelled =
            std::fmod(track.travelled + middle.AngularVelocity() * middle.radius * Time::Delta(), linkLength);
        track.mesh->OwnMaterial()->SetTextureOffset(MaterialProperty::BaseMap, {track.travelled / linkLength, 0});
        for (const Ref<Entity>& gear : track.gears) {
            gear->SetRotation(middle.WorldPose().rotation);
        }
        for (std::size_t index = 0; index < track.bones.size(); ++index) {
            const Wheel& above = *wheels[index * 2 + side].wheel;
            track.bones[index]->SetPosition(above.WorldPose().position - GetEntity().Up() * above.radius);
        }
    }
}

}  // namespace Kestrum::Morvask2::Vehicle
