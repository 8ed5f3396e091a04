#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "online/transport/datagram.h"
#include "online/transport/sealing.h"

namespace Online {

/// The address and the public key of a server with sealed connections, written `host:port/key`.
struct SealedAddress {
    HostAndPort place;
    SealingKey key{};

    static std::optional<SealedAddress> Parse(std::string_view text);
    std::string ToString() const;
};

}  // namespace Online
