#pragma once

#include "engine/core/math.h"
#include "game/base/framework/engine.h"

namespace Engine {
class Entity;
}

namespace Kestrum::Morvask2::Ballistic {

enum class ProjectileForceType { Velocity, Impluse };

/// How a shell leaves its gun and flies. The shell itself and whoever reckons where it will land share these numbers.
struct ShellFlight {
    ProjectileForceType projectileType = ProjectileForceType::Velocity;
    float force = 0;     ///< m/s or N s
    float airTime = 15;  ///< s until it bursts in the air
    float mass = 10;     ///< kg
    bool falls = true;   ///< Or it keeps to the line of sight.

    /// m/s
    float MuzzleSpeed() const { return projectileType == ProjectileForceType::Velocity ? force : force / mass; }
};

/// Where a shell strikes that leaves the muzzle along `direction`, or where it bursts in the air. It never meets the
/// vehicle that fires it.
Vec3 PredictImpact(const ShellFlight& flight, Vec3 muzzle, Vec3 direction, const Entity& vehicle);

}  // namespace Kestrum::Morvask2::Ballistic
