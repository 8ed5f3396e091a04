#pragma once

#include <memory>
#include <vector>

#include "support/playtest/watchers/watcher.h"

namespace Testing {

/// All watchers of one Playtest. Outside a test, as in a benchmark, there are none.
class Watchers {
public:
    explicit Watchers(Playtest& world);
    ~Watchers();

    /// After each frame.
    void Look();

private:
    struct Shift {
        std::unique_ptr<Watcher> watcher;
        Engine::Duration interval{};
        Engine::Duration next{};
    };

    template <class T>
    void Add(Engine::Duration interval);

    Playtest& world;
    std::vector<Shift> shifts;
};

}  // namespace Testing
