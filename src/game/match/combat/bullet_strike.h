#pragma once

#include "engine/physics/physics.h"
#include "game/match/combat/vulnerable.h"

namespace Kestrum::Morvask2 {

/// Lets a player's bullet strike: it leaves a mark, pushes a rigid body, and hurts whoever can be hurt. Every client
/// calls this for its copy of the shot. `impulse` is in N s.
Harm StrikeWith(const PlayerBullet& bullet, const RaycastHit& hit, Vec3 impulse);

/// Returns after how many seconds the head of a tracer meets a wall or the ground. `middle` is the point halfway along
/// the tracer.
float TracerSeconds(Vec3 middle, Vec3 velocity, float length);

}  // namespace Kestrum::Morvask2
