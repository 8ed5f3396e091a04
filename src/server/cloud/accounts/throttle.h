#pragma once

#include <map>
#include <string>

#include "engine/core/clock.h"

namespace Server::Cloud {

/// Limits the attempts for each key in a window of time, which begins with the first attempt.
class Throttle {
public:
    Throttle(const Engine::Clock& clock, int attempts, Engine::Duration window);

    /// Counts an attempt. Returns false if there have been too many.
    bool Admit(const std::string& key);
    /// Forgets the attempts of each key that begins with `prefix`.
    void Forget(const std::string& prefix);

private:
    struct Count {
        Engine::Duration windowEnd{};
        int attempts = 0;
    };

    const Engine::Clock& clock;
    const int maxAttempts;
    const Engine::Duration window;
    std::map<std::string, Count> counts;
    Engine::Duration nextSweep{};
};

}  // namespace Server::Cloud
