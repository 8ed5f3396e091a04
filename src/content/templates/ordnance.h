#pragma once

#include "engine/scene/template.h"
#include "game/match/ordnance/shell_flight.h"
#include "rules/game_values.h"

/// Explosions, and the projectiles that cause them.
namespace Content {

using Kestrum::Morvask2::GameValues::ExplosionType;

/// `ownerPlayer` is false for an explosion that an enemy causes.
Template ExplosionTemplate(ExplosionType type, bool ownerPlayer = true);

Template EnemyRocketTemplate();
Template ShellTemplate(ExplosionType type, const Kestrum::Morvask2::Ballistic::ShellFlight& flight);
Template GuidedMissileTemplate();
Template PodRocketTemplate();

}  // namespace Content
