#pragma once

#include <optional>

#include "online/relay/relay_types.h"

namespace Online {

/// Measures how much later than usual a message arrives, so that its state can be extrapolated by this time.
class Lateness {
public:
    /// The lateness in s: below 0 for a message that comes early, and 0 for a sender's first.
    float Of(const MessageInfo& info);

private:
    PlayerRef sender;
    std::optional<double> usualDelay;  ///< s
};

}  // namespace Online
