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

/// One wheel and what is seen of it.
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

    /// The mean of its wheels, negative backwards.
    float WheelsRpm() const;
    GroundKind GroundUnder(const Wheel& wheel) const;

    virtual float Throttle() const = 0;  ///< 0..1, forwards or backwards
    virtual float Brake() const = 0;     ///< 0..1, by the pedal
    virtual float Steering() const = 0;  ///< -1..1 of the full lock, to the right

    virtual void TakeControls(float steer, float forward, float reverse) = 0;
    void ReadInput(const InputSystem::InputController& hub) override;
    void OnDamaged(bool isDamaged) override;

    void OnCreate() override;
    void OnStart() override;
    void OnLateUpdate() override;

protected:
    /// Has a wheel do its share of speeding the vehicle up and of braking it, both in m/s².
    void Turn(Wheel& wheel, float pull, float brake) const;
    /// Has a hull creep off what it has run aground on, or from under what it is caught by, where its wheels alone
    /// cannot pull it. The pull is in m/s².
    void WorkFree(float pull) const;
    /// m/s² of braking for a pedal: rolling out, and holding once it has stood, without any.
    float BrakingFor(float pedal, bool isPulling);
    /// m/s that the engine reaches in that direction.
    float SpeedLimit(bool isReversing) const;

private:
    float MassOnWheel() const;

    Ref<World::WaterSurface> water;  ///< The map's, if it has any.
    bool holds = false;              ///< It has stood since a pedal was pressed.
};

}  // namespace Kestrum::Morvask2::Vehicle
