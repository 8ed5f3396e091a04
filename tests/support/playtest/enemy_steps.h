#pragma once

#include <string>
#include <vector>

#include "game/match/enemies/enemy_behaviour.h"
#include "support/playtest/playtest.h"

namespace Testing {

using EnemyRef = Engine::Ref<Kestrum::Morvask2::Enemy::EnemyBehaviour>;

/// Has the master start a task at once, without countdown and choice. `site` is its index among the map's tasks.
void StartTask(Playtest& world, Player& master, int site);

/// The enemies in a player's game.
std::vector<EnemyRef> EnemiesOf(Player& player);
/// The same enemy in another player's game.
EnemyRef CopyOf(const EnemyRef& enemy, Player& viewer);
/// The name of its state in data/enemies/graphs.json.
const std::string& StateOf(const EnemyRef& enemy);
Engine::Vec3 PositionOf(const EnemyRef& enemy);
/// The middle of one of a soldier's or an enemy's hit zones: "Head", "Spine".
Engine::Vec3 ZoneOf(const Engine::Entity& figure, std::string_view zone);
Engine::Vec3 ZoneOf(const EnemyRef& enemy, std::string_view zone);

/// Saves a picture of a player's game, taken by a camera of its own.
void ScreenshotFrom(Player& player, Engine::Vec3 eye, Engine::Vec3 subject, std::string_view name);

}  // namespace Testing
