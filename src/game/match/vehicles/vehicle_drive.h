#pragma once

#include "engine/core/math.h"
#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Engine {
class RigidBody;
class Wheel;
}  // namespace Engine

namespace Online {
class StreamReader;
class StreamWriter;
}  // namespace Online

namespace Kestrum::Morvask2::Vehicle {

/// What a wheel makes of the ground that it stands on.
enum class GroundKind { Hard, Offroad, Air };
GroundKind GroundUnder(const Wheel& wheel);

/// What moves a vehicle: wheels, tracks or rotors. It runs on every copy. The driver's controls feed the owner's, and
/// the state stream the mirrors', whose bodies follow the owner's in place of the wheels.
class VehicleDrive : public Component {
public:
    Ref<RigidBody> body;
    float topSpeedShare = 1;  ///< Less than 1 while the vehicle is damaged.
    Vec3 mirrorVelocity;      ///< m/s at which the stream carries a mirror, whose body is at rest.

    Vec3 Velocity() const;
    /// m/s ahead, negative backwards.
    float Speed() const;
    virtual float Throttle() const = 0;   ///< 0..1, forwards or backwards
    virtual float Brake() const = 0;      ///< 0..1, by the pedal
    virtual float Steering() const = 0;   ///< -1..1 of the full lock, to the right
    virtual bool RaisesDust() const = 0;  ///< Whether a wheel stands on soft ground.

    /// From the hub's axes, in each physics step that somebody drives.
    virtual void TakeControls(float steer, float forward, float reverse) = 0;
    virtual void ToggleHandbrake() {}
    /// Lets go of everything. The vehicle then brakes to a stop and holds.
    virtual void ReleaseControls() = 0;
    /// A wreck's.
    virtual void OnExplosion() = 0;
    virtual void WriteControls(Online::StreamWriter& stream) const = 0;
    /// False, and nothing changed, for a faulty message.
    virtual bool ReadControls(Online::StreamReader& stream) = 0;
};

}  // namespace Kestrum::Morvask2::Vehicle
