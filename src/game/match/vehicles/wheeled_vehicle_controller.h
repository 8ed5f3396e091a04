#pragma once

#include "game/match/vehicles/land_drive.h"

namespace Kestrum::Morvask2::Vehicle {

/// The drive of a vehicle that steers with its wheels.
class WheeledVehicleController final : public LandDrive {
public:
    float steerInput = 0;      ///< -1..1, to the right
    float throttleInput = 0;   ///< -1..1; negative drives backwards
    float brakeInput = 0;      ///< 0..1
    float handbrakeInput = 0;  ///< 0..1

    float Throttle() const override { return std::abs(throttleInput); }
    float Brake() const override { return brakeInput; }
    float Steering() const override { return steering; }

    void TakeControls(float steer, float forward, float reverse) override;
    void ToggleHandbrake() override { handbrakeInput = IsHandbrakeOn() ? 0 : 1; }
    bool IsHandbrakeOn() const override { return handbrakeInput > 0; }
    void ReleaseControls() override;
    void OnExplosion() override;
    void WriteControls(Online::StreamWriter& stream) const override;
    bool ReadControls(Online::StreamReader& stream) override;

    void OnCreate() override;
    void OnFixedUpdate() override;

private:
    void Steer(float seconds);
    void Drive();
    float LockAt(float speed) const;

    float pivot = 0;       ///< The local z about which the vehicle turns: the middle of the axles that do not steer.
    float wheelbase = 0;   ///< m from `pivot` to the first axle
    float steering = 0;    ///< The wheels' share of the full lock, on its way to `steerInput`.
    bool isParked = true;  ///< Nobody drives.
};

}  // namespace Kestrum::Morvask2::Vehicle
