#pragma once

#include <vector>

#include "engine/core/math.h"
#include "engine/scene/component.h"
#include "game/base/framework/engine.h"
#include "game/match/vehicles/vehicle_handling.h"

namespace Engine {
class Collider;
class RigidBody;
class Wheel;
}  // namespace Engine

namespace Online {
class StreamReader;
class StreamWriter;
}  // namespace Online

namespace Kestrum::Morvask2::Vehicle {

class WaterSurface;

/// What a wheel makes of the ground that it stands on.
enum class GroundKind { Hard, Offroad, Water, Air };
/// Of dry ground.
GroundKind GroundOf(const Collider& ground);

/// One wheel and what is seen of it.
struct RoadWheel {
    Ref<Wheel> wheel;
    Ref<Entity> model;
    bool steers = false;
};

/// What moves a vehicle. It runs on every copy. The driver's controls feed the owner's, and the state stream the
/// mirrors', whose bodies follow the owner's in place of the wheels.
class VehicleDrive : public Component {
public:
    Ref<RigidBody> body;
    std::vector<RoadWheel> wheels;  ///< From the front, left before right. All are driven.
    VehicleHandling handling;
    float topSpeed = 100;     ///< km/h
    float topSpeedShare = 1;  ///< Less than 1 while the vehicle is damaged.
    Vec3 mirrorVelocity;      ///< m/s at which the stream carries a mirror, whose body is at rest.

    Vec3 Velocity() const;
    /// m/s ahead, negative backwards.
    float Speed() const;
    /// The mean of its wheels, negative backwards.
    float WheelsRpm() const;
    GroundKind GroundUnder(const Wheel& wheel) const;
    /// Whether a wheel stands on soft ground.
    bool RaisesDust() const;

    virtual float Throttle() const = 0;  ///< 0..1, forwards or backwards
    virtual float Brake() const = 0;     ///< 0..1, by the pedal
    virtual float Steering() const = 0;  ///< -1..1 of the full lock, to the right

    /// From the hub's axes, in each physics step that somebody drives.
    virtual void TakeControls(float steer, float forward, float reverse) = 0;
    virtual void ToggleHandbrake() {}
    /// Lets go of everything. The vehicle then brakes to a stop and holds.
    virtual void ReleaseControls() = 0;
    /// A wreck's.
    virtual void OnExplosion() { ReleaseControls(); }
    virtual void WriteControls(Online::StreamWriter& stream) const = 0;
    /// False, and nothing changed, for a faulty message.
    virtual bool ReadControls(Online::StreamReader& stream) = 0;

    void OnCreate() override;
    void OnStart() override;
    void OnLateUpdate() override;

protected:
    /// Has a wheel do its share of speeding the vehicle up and of braking it, both in m/s².
    void Turn(Wheel& wheel, float pull, float brake) const;
    /// m/s² of braking for a pedal: rolling out, and holding once it stands, without any.
    float BrakingFor(float pedal, bool isPulling) const;
    /// m/s that the engine reaches in that direction.
    float SpeedLimit(bool isReversing) const;

private:
    float MassOnWheel() const;

    Ref<WaterSurface> water;  ///< The map's, if it has any.
};

}  // namespace Kestrum::Morvask2::Vehicle
