#pragma once

#include <map>

#include "engine/core/math.h"
#include "support/playtest/watchers/watcher.h"

namespace Testing {

/// "Free to move": a living soldier on foot can walk away in some direction. What is parked or placed around him must
/// not shut him in.
class FreeToMove final : public Watcher {
public:
    using Watcher::Watcher;

    void Look() override;

private:
    struct Stay {
        Engine::Vec3 place{0};
        Engine::Duration since{};
        Engine::Duration lastTry{};
    };

    std::map<const Player*, Stay> stays;
};

}  // namespace Testing
