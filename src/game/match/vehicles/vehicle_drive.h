#pragma once

#include "engine/core/math.h"
#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Engine {
class Collider;
class RigidBody;
}  // namespace Engine

namespace Online {
class StreamReader;
class StreamWriter;
}  // namespace Online

namespace Kestrum::InputSystem {
struct InputController;
}

namespace Kestrum::Morvask2::Vehicle {

/// The kinds of ground that a vehicle tells apart.
enum class GroundKind { Hard, Offroad, Water, Air };
/// Returns the kind of dry ground.
GroundKind GroundOf(const Collider& ground);

/// What moves a vehicle: wheels, tracks or rotors. It runs on every copy. The owner's copy takes the driver's controls,
/// and a mirror takes those in the stream.
class VehicleDrive : public Component {
public:
    Ref<RigidBody> body;
    Vec3 mirrorVelocity;  ///< The velocity at which the stream moves a mirror (m/s). Its body itself is at rest.

    Vec3 Velocity() const;
    /// Returns the speed ahead in m/s, negative backwards.
    float Speed() const;

    /// Called in each physics step while the local player drives.
    virtual void ReadInput(const InputSystem::InputController& hub) = 0;
    virtual void ToggleHandbrake() {}
    virtual bool IsHandbrakeOn() const { return false; }
    /// Clears the driver's inputs.
    virtual void ReleaseControls() = 0;
    /// Called when the armour falls below its limit or rises above it again.
    virtual void OnDamaged(bool /*isDamaged*/) {}
    /// Called when the vehicle explodes.
    virtual void OnExplosion() { ReleaseControls(); }
    /// Returns the text key of the reason why a soldier can't get out now; null if he can.
    virtual const char* ExitRefusal() const { return nullptr; }
    virtual void WriteControls(Online::StreamWriter& stream) const = 0;
    /// Returns false for a faulty message, and then changes nothing.
    virtual bool ReadControls(Online::StreamReader& stream) = 0;
};

}  // namespace Kestrum::Morvask2::Vehicle
