/*
 * Splits an address at its last colon, and accepts only a non-empty host and a whole decimal port
 * from 1 to 65535.
 */
#include "online/transport/datagram.h"

#include <charconv>

namespace Online {

std::optional<HostAndPort> ParseHostAndPort(std::string_view address) {
    const std::size_t colon = address.rfind(':');
    if (colon == std::string_view::npos || colon == 0) {
        return std::nullopt;
    }
    std::uint16_t port = 0;
    const char* const end = address.data() + address.size();
    const auto [stop, error] = std::from_chars(address.data() + colon + 1, end, port);
    // The error covers "" and "70000", and the comparison with the end refuses "80x".
    if (error != std::errc{} || stop != end || port == 0) {
        return std::nullopt;
    }
    return HostAndPort{std::string(address.substr(0, colon)), port};
}

}  // namespace Online
