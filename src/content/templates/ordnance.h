#pragma once

#include "engine/scene/template.h"
#include "game/base/framework/engine.h"
#include "rules/game_values.h"

/// Explosions, and the projectiles that end in them.
namespace Content {

using Kestrum::Morvask2::GameValues::ExplosionType;

/// `ownerPlayer` is false for an enemy's blast.
Template ExplosionTemplate(ExplosionType type, bool ownerPlayer = true);

Template EnemyRocketTemplate();
/// `speed` is in m/s.
Template ShellTemplate(ExplosionType type, float speed);
Template GuidedMissileTemplate();
Template PodRocketTemplate();

}  // namespace Content
