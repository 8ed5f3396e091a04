#pragma once

#include <string>
#include <unordered_map>

#include "engine/core/clock.h"

namespace Server::Cloud {

/// Allows so many attempts for each key, in a window that begins with the first.
class Throttle {
public:
    Throttle(const Engine::Clock& clock, int attempts, Engine::Duration window);

    /// Counts an attempt, or answers false when there have been too many.
    bool Admit(const std::string& key);
    void Forget(const std::string& key);

private:
    struct Count {
        Engine::Duration windowEnd{};
        int attempts = 0;
    };

    const Engine::Clock& clock;
    const int maxAttempts;
    const Engine::Duration window;
    std::unordered_map<std::string, Count> counts;
    Engine::Duration nextSweep{};
};

}  // namespace Server::Cloud
