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

/// What a vehicle makes of the ground that it touches.
enum class GroundKind { Hard, Offroad, Water, Air };
/// Of dry ground.
GroundKind GroundOf(const Collider& ground);

/// What moves a vehicle: wheels, tracks or rotors. It runs on every copy. The driver's controls feed the owner's, and
/// the state stream the mirrors', whose bodies follow the owner's.
class VehicleDrive : public Component {
public:
    Ref<RigidBody> body;
    Vec3 mirrorVelocity;  ///< m/s at which the stream carries a mirror, whose body is at rest.

    Vec3 Velocity() const;
    /// m/s ahead, negative backwards.
    float Speed() const;

    /// From the hub, in each physics step that somebody drives.
    virtual void ReadInput(const InputSystem::InputController& hub) = 0;
    virtual void ToggleHandbrake() {}
    virtual bool IsHandbrakeOn() const { return false; }
    /// Lets go of everything.
    virtual void ReleaseControls() = 0;
    /// The armour has fallen below its limit, or is above it again.
    virtual void OnDamaged(bool /*isDamaged*/) {}
    /// A wreck's.
    virtual void OnExplosion() { ReleaseControls(); }
    /// The key of what a soldier is told who cannot get out now; null if he can.
    virtual const char* ExitRefusal() const { return nullptr; }
    virtual void WriteControls(Online::StreamWriter& stream) const = 0;
    /// False, and nothing changed, for a faulty message.
    virtual bool ReadControls(Online::StreamReader& stream) = 0;
};

}  // namespace Kestrum::Morvask2::Vehicle
