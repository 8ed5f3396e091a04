#pragma once

#include <map>
#include <string>
#include <utility>

#include "online/relay/relay_types.h"
#include "support/playtest/watchers/watcher.h"

namespace Testing {

/// "One who simulates": a soldier, an enemy or a vehicle is moved by exactly one of its copies, a second after any
/// change of owner at the latest. Moved by none, it hangs where it is; moved by two, it jumps.
class OneWhoSimulates final : public Watcher {
public:
    using Watcher::Watcher;

    void Look() override;

private:
    /// Since when an object of a room has been moved by none or by several of its copies.
    std::map<std::pair<std::string, Online::ViewId>, Engine::Duration> wrongSince;
};

}  // namespace Testing
