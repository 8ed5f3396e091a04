#include "game/match/vehicles/wheeled_vehicle_controller.h"

#include <algorithm>
#include <numbers>

#include "engine/physics/physics.h"
#include "engine/physics/wheel.h"
#include "engine/scene/scene.h"
#include "online/relay/state_stream.h"

namespace Kestrum::Morvask2::Vehicle {
namespace {

constexpr float KilometresPerHour = 3.6f;
constexpr float NearTopSpeed = 0.1f;    ///< The last share of the top speed, over which the engine's pull fades.
constexpr float SteeringRate = 3.5f;    ///< full locks in a second
constexpr float HandbrakeShare = 0.8f;  ///< of the pedal's force, on the rear wheels
constexpr float PedalThreshold = 0.1f;
constexpr float RollingSpeed = 0.1f;  ///< m/s

}  // namespace

void WheeledVehicleController::OnCreate() {
    const float share = body->mass / static_cast<float>(wheels.size());
    const float angularRate = 2 * std::numbers::pi_v<float> * handling.suspensionHertz;
    for (const DrivenWheel& corner : wheels) {
        corner.wheel->travel = handling.travel;
        corner.wheel->spring = share * angularRate * angularRate;
        corner.wheel->damper = 2 * handling.suspensionDamping * share * angularRate;
    }
    wheelbase =
        wheels.front().wheel->GetEntity().LocalPosition().z - wheels.back().wheel->GetEntity().LocalPosition().z;
}

bool WheeledVehicleController::RaisesDust() const {
    return std::ranges::any_of(
        wheels, [](const DrivenWheel& corner) { return GroundUnder(*corner.wheel) == GroundKind::Offroad; });
}

/// One pair of pedals drives forwards, brakes and reverses, by the way that the vehicle goes.
void WheeledVehicleController::TakeControls(float steer, float forward, float reverse) {
    isParked = false;
    steerInput = Clamp(steer, -1, 1);
    const float speed = Speed();
    throttleInput = 0;
    brakeInput = 0;
    if (speed > RollingSpeed) {
        throttleInput = forward;
        brakeInput = reverse;
    } else if (reverse > PedalThreshold) {
        throttleInput = -reverse;
    } else if (forward > PedalThreshold && speed < -RollingSpeed) {
        brakeInput = forward;
    } else if (forward > PedalThreshold) {
        throttleInput = forward;
    }
}

void WheeledVehicleController::ReleaseControls() {
    isParked = true;
    steerInput = 0;
    throttleInput = 0;
    brakeInput = 0;
}

/// It stays on one wheel and on its belly.
void WheeledVehicleController::OnExplosion() {
    ReleaseControls();
    for (const std::size_t corner : {0, 2, 3}) {
        if (corner < wheels.size()) {
            wheels[corner].wheel->SetEnabled(false);
        }
    }
}

void WheeledVehicleController::WriteControls(Online::StreamWriter& stream) const {
    stream.Write(Online::Coarse(throttleInput), Online::Coarse(steerInput), Online::Coarse(brakeInput), handbrakeInput);
}

bool WheeledVehicleController::ReadControls(Online::StreamReader& stream) {
    float throttle = 0;
    float steer = 0;
    float brake = 0;
    float handbrake = 0;
    if (!stream.Read(throttle, steer, brake, handbrake) || !std::isfinite(throttle + steer + brake + handbrake)) {
        return false;
    }
    throttleInput = Clamp(throttle, -1, 1);
    steerInput = Clamp(steer, -1, 1);
    brakeInput = Clamp01(brake);
    handbrakeInput = Clamp01(handbrake);
    return true;
}

void WheeledVehicleController::OnFixedUpdate() {
    Steer(Time::Delta());
    if (!body->IsKinematic()) {
        Drive();
    }
}

/// The lock at which a bend asks for just the grip that there is.
float WheeledVehicleController::LockAt(float speed) const {
    const float held = Degrees(std::atan(wheelbase * handling.sidewaysGrip / std::max(speed * speed, 0.01f)));
    return std::min(handling.fullLock, held);
}

/// The inner wheel turns more than the outer one, and a second steered axle less than the first.
void WheeledVehicleController::Steer(float seconds) {
    steering = MoveTowards(steering, steerInput, SteeringRate * seconds);
    const float angle = steering * LockAt(std::abs(Speed()));
    const float curve = std::tan(Radians(angle)) / wheelbase;  // 1/m, of the middle of the last axle
    const float rear = wheels.back().wheel->GetEntity().LocalPosition().z;
    for (const DrivenWheel& corner : wheels) {
        if (corner.steers) {
            const Vec3 place = corner.wheel->GetEntity().LocalPosition();
            corner.wheel->steerAngle = Degrees(std::atan2((place.z - rear) * curve, 1 - place.x * curve));
        }
    }
}

void WheeledVehicleController::Drive() {
    const float speed = Speed();
    const float limit =
        (throttleInput < 0 ? handling.reverseSpeed : handling.topSpeed) * topSpeedShare / KilometresPerHour;
    const float along = throttleInput < 0 ? -speed : speed;
    const float pull = Clamp01((limit - along) / (limit * NearTopSpeed));
    const float brake = isParked ? 1 : brakeInput;

    const float share = body->mass / static_cast<float>(wheels.size());
    for (std::size_t index = 0; index < wheels.size(); ++index) {
        Wheel& wheel = *wheels[index].wheel;
        const bool isRear = index + 2 >= wheels.size();
        const float held = std::max(brake, isRear ? handbrakeInput * HandbrakeShare * 2 : 0.0f);
        wheel.motorTorque = throttleInput * pull * handling.acceleration * share * wheel.radius;
        wheel.brakeTorque = held * handling.braking * share * wheel.radius;
    }
}

void WheeledVehicleController::OnLateUpdate() {
    for (const DrivenWheel& corner : wheels) {
        const Pose pose = corner.wheel->WorldPose();
        corner.model->SetPose(pose.position, pose.rotation);
    }
}

}  // namespace Kestrum::Morvask2::Vehicle
