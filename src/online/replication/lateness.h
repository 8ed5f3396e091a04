#pragma once

#include <optional>

#include "online/relay/relay_types.h"

namespace Online {

/// How much later than usual a sender's messages come. He has gone on meanwhile.
class Lateness {
public:
    /// In s; below 0 for a message that comes early, and 0 for a sender's first.
    float Of(const MessageInfo& info);

private:
    PlayerRef sender;
    std::optional<double> usualDelay;  ///< s
};

}  // namespace Online
