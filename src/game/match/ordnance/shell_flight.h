#pragma once

#include "engine/core/math.h"
#include "game/base/framework/engine.h"

namespace Engine {
class Entity;
}

namespace Kestrum::Morvask2::Ballistic {

enum class ProjectileForceType { Velocity, Impluse };

/// How a shell leaves its gun and flies. The shell itself and the prediction of its impact share these numbers.
struct ShellFlight {
    ProjectileForceType projectileType = ProjectileForceType::Velocity;
    float force = 0;     ///< m/s or N s, depending on `projectileType`
    float airTime = 15;  ///< s until it bursts in the air
    float mass = 10;     ///< kg
    bool falls = true;   ///< Whether gravity bends its flight.

    /// m/s
    float MuzzleSpeed() const { return projectileType == ProjectileForceType::Velocity ? force : force / mass; }
};

/// Returns where a shell that leaves the muzzle along `direction` strikes, or bursts in the air. It can't hit the
/// vehicle that fires it.
Vec3 PredictImpact(const ShellFlight& flight, Vec3 muzzle, Vec3 direction, const Entity& vehicle);

}  // namespace Kestrum::Morvask2::Ballistic
