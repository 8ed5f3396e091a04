#pragma once

#include "support/playtest/enemy_steps.h"
#include "support/playtest/match_room.h"
#include "support/playtest/soldier_controls.h"

namespace Testing {

struct Obstacle {
    Engine::Vec3 foot;  ///< The middle of its underside, in the range's space.
    Engine::Vec3 size;
    int layer = 0;
    float yaw = 0;  ///< degrees
    std::string material = "Concrete";
};

/// A real operation, played on a level square that hangs above the map. Only what the test puts there stands on it, so
/// distances and lines of sight are exact.
class Range {
public:
    using EnemyType = Kestrum::Morvask2::Enemy::EnemyType;

    /// The master enters at once, at (0, -60): out of sight of an enemy at the middle who faces north.
    explicit Range(std::vector<Obstacle> obstacles = {}, MatchSettings settings = {}, const PlayerSetup& setup = {});

    /// The point of the floor that lies so many metres east and north of its middle.
    static Engine::Vec3 At(float east, float north);

    Player& Enter(std::string name, Engine::Vec3 position, const PlayerSetup& setup = {});
    EnemyRef AddEnemy(Engine::Vec3 position, float yaw = 0, EnemyType type = EnemyType::Patrol, bool launcher = false);
    EnemyRef AddEnemy(Engine::Vec3 position, float yaw, Online::RelayArray data);
    /// Runs until the condition holds, and returns the seconds that it took. Ends the test after a minute.
    double TimeUntil(const std::function<bool()>& condition);

    Playtest world;

private:
    MatchRoom room;
    std::vector<Obstacle> obstacles;

public:
    Player& master;
    SoldierControls hands;
};

}  // namespace Testing
