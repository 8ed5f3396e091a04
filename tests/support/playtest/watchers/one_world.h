#pragma once

#include <map>
#include <string>
#include <utility>

#include "engine/core/math.h"
#include "support/playtest/watchers/watcher.h"

namespace Testing {

struct SettledRoom;

/// The state of a shared thing in one player's game.
struct Reading {
    bool operator==(const Reading&) const = default;

    std::string state;      ///< "alive", "task 3"
    Engine::Vec3 place{0};  ///< m
};

/// "One world": once a thing has rested for some seconds in the game that decides on it, it has the same place and
/// state in every game of the match.
class OneWorld final : public Watcher {
public:
    using Watcher::Watcher;

    void Look() override;

private:
    /// What the deciding game shows, and since when.
    struct Rest {
        Reading reading;
        Engine::Duration since{};
    };
    using Key = std::pair<std::string, std::string>;  ///< the room and its members, and the thing

    struct Memory {
        std::map<Key, Rest> rests;
        std::map<std::pair<Key, const Player*>, Engine::Duration> differsSince;
    };

    void Compare(const SettledRoom& room, Memory& present);

    Memory memory;
};

}  // namespace Testing
