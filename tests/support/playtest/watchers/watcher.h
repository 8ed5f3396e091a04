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

/// Judges every player of every journey, whatever the journey itself looks at: most faults of play together show at
/// the one whom a test does not follow. It looks a few times in a second of game time and must cost next to nothing.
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

/// Tells for how long something has been so without a break.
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
