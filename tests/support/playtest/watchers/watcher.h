#pragma once

#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <utility>

#include "engine/core/clock.h"

namespace Testing {

class Player;
class Playtest;

/// Checks a rule for every player of every journey, because most faults of play together show in the game of a player
/// whom the test does not follow. It looks up to ten times in a second of game time and must cost next to nothing.
class Watcher {
public:
    explicit Watcher(Playtest& world) : world(world) {}
    Watcher(const Watcher&) = delete;
    Watcher& operator=(const Watcher&) = delete;
    virtual ~Watcher() = default;

    virtual void Look() = 0;

protected:
    /// Fails the test with a picture of what the player sees. The same fault is reported once for each player.
    void Report(std::string_view rule, Player& player, std::string_view fault);

    Playtest& world;

private:
    std::set<std::pair<std::string, const Player*>> reported;
};

/// Measures for how long something has been so without a break.
class Spell {
public:
    Engine::Duration Note(bool isSo, Engine::Duration now) {
        if (!isSo || !since) {
            since = now;
        }
        return now - *since;
    }

private:
    std::optional<Engine::Duration> since;
};

}  // namespace Testing
