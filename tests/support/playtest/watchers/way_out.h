#pragma once

#include <map>

#include "support/playtest/watchers/watcher.h"

namespace Testing {

/// "A way out": every player has something to press at least once a minute. Each screen that waits for something must
/// either end or offer a button. Only the notices of a ban and of a closed service may hold a player, so no journey may
/// stay on them for a minute.
class WayOut final : public Watcher {
public:
    using Watcher::Watcher;

    void Look() override;

private:
    std::map<const Player*, Spell> shut;
};

}  // namespace Testing
