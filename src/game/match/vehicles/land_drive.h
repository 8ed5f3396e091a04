#pragma once

#include <vector>

#include "game/match/vehicles/vehicle_drive.h"
#include "game/match/vehicles/vehicle_handling.h"

namespace Engine {
class Wheel;
}

namespace Kestrum::Morvask2::World {
class WaterSurface;
}

namespace Kestrum::Morvask2::Vehicle {

/// One wheel and its model.
struct RoadWheel {
    Ref<Wheel> wheel;
    Ref<Entity> model;
    bool steers = false;
};

/// The drive of a vehicle that stands on wheels, with tracks around them or without.
class LandDrive : public VehicleDrive {
public:
    std::vector<RoadWheel> wheels;  ///< From the front, left before right. All are driven.
    VehicleHandling handling;
    float topSpeed = 100;     ///< km/h
    float topSpeedShare = 1;  ///< Less than 1 while the vehicle is damaged.

    /// The mean speed of the wheels, in revolutions a minute; negative backwards.
    float WheelsRpm() const;
    GroundKind GroundUnder(const Wheel& wheel) const;

    virtual float Throttle() const = 0;  ///< 0..1, forwards or backwards
    virtual float Brake() const = 0;     ///< 0..1, by the pedal
    virtual float Steering() const = 0;  ///< -1..1 of the full lock; positive to the right

    virtual void TakeControls(float steer, float forward, float reverse) = 0;
    void ReadInput(const InputSystem::InputController& hub) override;
    void OnDamaged(bool isDamaged) override;

    void OnCreate() override;
    void OnStart() override;
    void OnLateUpdate() override;

protected:
    /// Makes a wheel do its share of accelerating and braking the vehicle, both in m/s².
    void Turn(Wheel& wheel, float pull, float brake) const;
    /// Moves a vehicle that is stuck and can't get free by its wheels: its hull lies on something, or is caught under
    /// something. `pull` is in m/s².
    void PullFree(float pull) const;
    /// Returns the braking for a position of the pedal, in m/s². While no pedal is pressed, a vehicle rolls to a stop
    /// and is then held in place.
    float BrakingFor(float pedal, bool isPulling);
    /// Returns the top speed in that direction, in m/s.
    float SpeedLimit(bool isReversing) const;

private:
    float MassOnWheel() const;

    Ref<World::WaterSurface> water;  ///< Empty on a map without water.
    bool holds = false;              ///< The vehicle is held in place.
};

}  // namespace Kestrum::Morvask2::Vehicle
