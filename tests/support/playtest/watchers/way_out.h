#pragma once

#include <map>

#include "support/playtest/watchers/watcher.h"

namespace Testing {

/// "A way out": nobody has nothing to press for a whole minute. Each screen that waits for something must either end or
/// offer a button; only the notices of a ban and of a closed service may hold a player.
class WayOut final : public Watcher {
public:
    using Watcher::Watcher;

    void Look() override;

private:
    std::map<const Player*, Spell> shut;
};

}  // namespace Testing
