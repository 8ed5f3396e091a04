#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace Online {

/// Where an HTTPS server is and how to recognise it. Written `host[:port][/fingerprint]`.
struct WebAddress {
    static constexpr std::uint16_t DefaultPort = 443;

    std::string host;
    std::uint16_t port = DefaultPort;
    /// SHA-256 of the server's certificate in lower-case hex. When empty, the certificate must
    /// come from an authority that the system trusts and must name the host.
    std::string fingerprint;

    static std::optional<WebAddress> Parse(std::string_view text);

    std::string ToString() const;
    /// `host:port`, with an IPv6 host in brackets.
    std::string HostAndPort() const;

    bool operator==(const WebAddress&) const = default;
};

/// An `https://` address, split into the server and the target of a request.
struct WebUrl {
    WebAddress server;
    std::string target;  ///< path and query, beginning with '/'

    static std::optional<WebUrl> Parse(std::string_view text);
};

/// Escapes everything but letters, digits, `-._~` and '/'.
std::string PercentEncode(std::string_view text);
/// Returns nothing if an escape is malformed.
std::optional<std::string> PercentDecode(std::string_view text);
/// One field of a query or of a posted form (`a=1&b=2`); empty when absent or malformed.
std::string FormField(std::string_view form, std::string_view name);

}  // namespace Online
