/*
 * Converts a server's address and public key to and from one text; parsing fails unless both
 * halves are valid.
 */
#include "online/transport/sealed_address.h"

#include <fmt/format.h>

namespace Online {

std::optional<SealedAddress> SealedAddress::Parse(std::string_view text) {
    const std::size_t slash = std::min(text.find('/'), text.size());
    const std::optional<HostAndPort> place = ParseHostAndPort(text.substr(0, slash));
    // Without a slash, `slash` is the text's size, and this clamp keeps `substr` from throwing;
    // the empty key is then rejected.
    const std::optional<SealingKey> key = SealingKeyFromText(text.substr(std::min(slash + 1, text.size())));
    return place && key ? std::optional(SealedAddress{*place, *key}) : std::nullopt;
}

std::string SealedAddress::ToString() const {
    return fmt::format("{}:{}/{}", place.host, place.port, SealingKeyToText(key));
}

}  // namespace Online
