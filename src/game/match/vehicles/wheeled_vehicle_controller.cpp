#include "game/match/vehicles/wheeled_vehicle_controller.h"

#include <algorithm>

#include "engine/physics/physics.h"
#include "engine/scene/scene.h"
#include "online/relay/state_stream.h"

namespace Kestrum::Morvask2::Vehicle {
namespace {

constexpr float SteeringRate = 3.5f;  ///< full locks in a second
constexpr float PedalThreshold = 0.1f;
constexpr float RollingSpeed = 0.1f;  ///< m/s

}  // namespace

void WheeledVehicleController::OnCreate() {
    LandDrive::OnCreate();
    int fixed = 0;
    for (const RoadWheel& road : wheels) {
        if (!road.steers) {
            pivot += road.wheel->GetEntity().LocalPosition().z;
            ++fixed;
        }
    }
    pivot /= static_cast<float>(std::max(fixed, 1));
    wheelbase = wheels.front().wheel->GetEntity().LocalPosition().z - pivot;
}

/// The two pedals drive forwards, brake or reverse, depending on which way the vehicle moves.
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

/// Disables three of a wreck's first four wheels, so that it lies askew.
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
    isParked = false;
    throttleInput = Clamp(throttle, -1, 1);
    steerInput = Clamp(steer, -1, 1);
    brakeInput = Clamp01(brake);
    handbrakeInput = Clamp01(handbrake);
    return true;
}

void WheeledVehicleController::OnFixedUpdate() {
    Steer(Time::Delta());
    Drive();
}

/// Returns the greatest steering angle, in degrees, at which the wheels still grip at that speed. Keys and buttons
/// would always steer all the way.
float WheeledVehicleController::LockAt(float speed) const {
    const float held = Degrees(std::atan(wheelbase * handling.grip / std::max(speed * speed, 0.01f)));
    return std::min(handling.fullLock, held);
}

/// The inner wheel turns more than the outer one, and a second steered axle less than the first.
void WheeledVehicleController::Steer(float seconds) {
    steering = MoveTowards(steering, steerInput, SteeringRate * seconds);
    const float angle = steering * LockAt(std::abs(Speed()));
    const float curve = std::tan(Radians(angle)) / wheelbase;  // 1/m
    for (const RoadWheel& road : wheels) {
        if (road.steers) {
            const Vec3 place = road.wheel->GetEntity().LocalPosition();
            road.wheel->steerAngle = Degrees(std::atan2((place.z - pivot) * curve, 1 - place.x * curve));
        }
    }
}

void WheeledVehicleController::Drive() {
    const bool isReversing = throttleInput < 0;
    const float speed = isReversing ? -Speed() : Speed();
    const float pull = throttleInput * handling.PullAt(speed, SpeedLimit(isReversing));
    const float brake = isParked ? handling.braking : BrakingFor(brakeInput, throttleInput != 0);
    for (std::size_t index = 0; index < wheels.size(); ++index) {
        // The handbrake locks the last axle, so that the rear slides out.
        const bool isLast = index + 2 >= wheels.size();
        const float held = isLast ? handbrakeInput * 2 * handling.braking : 0;
        Turn(*wheels[index].wheel, held > 0 ? 0 : pull, std::max(brake, held));
    }
    PullFree(pull);
}

}  // namespace Kestrum::Morvask2::Vehicle
