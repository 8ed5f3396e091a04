#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "online/transport/datagram.h"
#include "online/transport/sealing.h"

namespace Online {

/// Where a sealed server is and how to recognise it. Written `host:port/key`.
struct SealedAddress {
    HostAndPort place;
    SealingKey key{};

    static std::optional<SealedAddress> Parse(std::string_view text);
    std::string ToString() const;
};

}  // namespace Online
