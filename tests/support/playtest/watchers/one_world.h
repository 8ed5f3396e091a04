#pragma once

#include <map>
#include <string>
#include <utility>

#include "engine/core/math.h"
#include "support/playtest/watchers/watcher.h"

namespace Testing {

struct SettledRoom;

/// What one game makes of a thing that all players share.
struct Reading {
    bool operator==(const Reading&) const = default;

    std::string state;      ///< "alive", "task 3"
    Engine::Vec3 place{0};  ///< m
};

/// "One world": where a thing rests and what has become of it is the same in every game of a match, as soon as it has
/// been so for two seconds in the game that decides it.
class OneWorld final : public Watcher {
public:
    using Watcher::Watcher;

    void Look() override;

private:
    /// The deciding game's reading, and since when it is that.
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
