#pragma once

#include "engine/physics/physics.h"
#include "game/match/combat/vulnerable.h"

namespace Kestrum::Morvask2 {

/// What a player's bullet does where it strikes: it leaves a mark, pushes a body, and hurts whoever can be hurt. For
/// every copy of the shot; `impulse` is in N s.
Harm StrikeWith(const PlayerBullet& bullet, const RaycastHit& hit, Vec3 impulse);

/// s until the head of a tracer, with its middle at that place, meets a wall or the ground.
float TracerSeconds(Vec3 middle, Vec3 velocity, float length);

}  // namespace Kestrum::Morvask2
