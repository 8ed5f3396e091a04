#pragma once

#include <vector>

#include "game/match/vehicles/vehicle_drive.h"

namespace Engine {
class RigidBody;
}

namespace Kestrum::Morvask2::Vehicle {

/// What a family of vehicles can do. Everything that its wheels need follows from this, the mass and the top speed.
struct WheeledHandling {
    float topSpeed = 100;     ///< km/h
    float reverseSpeed = 25;  ///< km/h
    float acceleration = 5;   ///< m/s² from rest
    float braking = 8;        ///< m/s²
    float fullLock = 36;      ///< degrees
    float sidewaysGrip = 6;   ///< m/s²: the lock narrows with the speed, so that no bend asks for more
    float suspensionHertz = 1.6f;
    float suspensionDamping = 0.45f;  ///< share of the critical
    float travel = 0.3f;              ///< m
};

/// One wheel and what is seen of it.
struct DrivenWheel {
    Ref<Wheel> wheel;
    Ref<Entity> model;
    bool steers = false;
};

/// The drive of a vehicle on wheels, all of which are driven.
class WheeledVehicleController final : public VehicleDrive {
public:
    std::vector<DrivenWheel> wheels;  ///< From the front, left before right.
    WheeledHandling handling;

    float steerInput = 0;      ///< -1..1, to the right
    float throttleInput = 0;   ///< -1..1; negative drives backwards
    float brakeInput = 0;      ///< 0..1
    float handbrakeInput = 0;  ///< 0..1

    float Throttle() const override { return std::abs(throttleInput); }
    float Brake() const override { return brakeInput; }
    float Steering() const override { return steering; }
    bool RaisesDust() const override;

    void TakeControls(float steer, float forward, float reverse) override;
    void ToggleHandbrake() override { handbrakeInput = handbrakeInput > 0 ? 0 : 1; }
    void ReleaseControls() override;
    void OnExplosion() override;
    void WriteControls(Online::StreamWriter& stream) const override;
    bool ReadControls(Online::StreamReader& stream) override;

    void OnCreate() override;
    void OnFixedUpdate() override;
    void OnLateUpdate() override;

private:
    void Steer(float seconds);
    void Drive();
    float LockAt(float speed) const;

    float wheelbase = 0;   ///< m from the first axle to the last
    float steering = 0;    ///< The wheels' share of the full lock, on its way to `steerInput`.
    bool isParked = true;  ///< Nobody drives.
};

}  // namespace Kestrum::Morvask2::Vehicle
