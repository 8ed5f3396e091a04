/*
 * Turns text into HTTPS server addresses and URLs and back, and handles percent escapes and form
 * fields. Both parsers cut the text at its first slash and pass the front to `ParseHostAndPort`,
 * so the same host and port rules hold for each. Malformed text gives an empty result, not an
 * exception.
 */
#include "online/transport/web_address.h"

#include <algorithm>
#include <charconv>

#include <fmt/format.h>

namespace Online {
namespace {

constexpr std::size_t FingerprintLength = 64;
constexpr std::string_view HexDigits = "0123456789abcdef";

bool IsLetterOrDigit(char c) {
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9');
}

bool ConsistsOf(std::string_view text, std::string_view punctuation) {
    return std::ranges::all_of(
        text, [&](char c) { return IsLetterOrDigit(c) || punctuation.find(c) != std::string_view::npos; });
}

template <typename Integer>
bool ParseWhole(std::string_view text, Integer& value, int base) {
    const char* last = text.data() + text.size();
    const auto [end, error] = std::from_chars(text.data(), last, value, base);
    // `from_chars` stops at the first character that doesn't fit, so "80x" is refused only by the
    // comparison with `last`. Empty text and overflow, such as 65536 for a port, set `error`.
    return error == std::errc() && end == last;
}

std::optional<WebAddress> ParseHostAndPort(std::string_view text) {
    WebAddress address;
    const std::size_t colon = text.rfind(':');
    // The last colon in "[::1]" belongs to the host, but in "[::1]:8443" it begins the port. A
    // bare "::1" splits into host ":" and port 1, and the character check below then refuses it.
    if (colon != std::string_view::npos && !text.ends_with(']')) {
        if (!ParseWhole(text.substr(colon + 1), address.port, 10) || address.port == 0) {
            return std::nullopt;
        }
        text = text.substr(0, colon);
    }
    const bool bracketed = text.starts_with('[') && text.ends_with(']');
    if (bracketed) {
        text = text.substr(1, text.size() - 2);
    }
    if (text.empty() || !ConsistsOf(text, bracketed ? ":." : "-._")) {
        return std::nullopt;
    }
    address.host = text;
    return address;
}

}  // namespace

std::optional<WebAddress> WebAddress::Parse(std::string_view text) {
    const std::size_t slash = text.find('/');
    std::optional<WebAddress> address = ParseHostAndPort(text.substr(0, slash));
    if (!address || slash == std::string_view::npos) {
        return address;
    }
    const std::string_view fingerprint = text.substr(slash + 1);
    // An address that ends in a bare slash fails here too, as its fingerprint has length 0.
    if (fingerprint.size() != FingerprintLength || fingerprint.find_first_not_of(HexDigits) != std::string_view::npos) {
        return std::nullopt;
    }
    address->fingerprint = fingerprint;
    return address;
}

std::string WebAddress::ToString() const {
    return fingerprint.empty() ? HostAndPort() : HostAndPort() + "/" + fingerprint;
}

std::string WebAddress::HostAndPort() const {
    // The parser strips the brackets, so a colon in the host is what shows that they must be put
    // back.
    if (host.find(':') != std::string::npos) {
        return fmt::format("[{}]:{}", host, port);
    }
    return fmt::format("{}:{}", host, port);
}

std::optional<WebUrl> WebUrl::Parse(std::string_view text) {
    constexpr std::string_view Scheme = "https://";
    // This keeps spaces and line breaks out of `target`, which gets no other check.
    const bool printable = std::ranges::all_of(text, [](char c) { return c > ' ' && c <= '~'; });
    if (!printable || !text.starts_with(Scheme)) {
        return std::nullopt;
    }
    text.remove_prefix(Scheme.size());
    const std::size_t slash = text.find('/');
    const std::optional<WebAddress> server = ParseHostAndPort(text.substr(0, slash));
    if (!server) {
        return std::nullopt;
    }
    return WebUrl{*server, slash == std::string_view::npos ? "/" : std::string(text.substr(slash))};
}

std::string PercentEncode(std::string_view text) {
    std::string encoded;
    for (const char c : text) {
        if (ConsistsOf({&c, 1}, "-._~/")) {
            encoded += c;
        } else {
            // Without the cast, a `char` that is signed would format bytes above 127 as negative
            // numbers.
            encoded += fmt::format("%{:02X}", static_cast<unsigned char>(c));
        }
    }
    return encoded;
}

std::optional<std::string> PercentDecode(std::string_view text) {
    std::string decoded;
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] != '%') {
            decoded += text[i];
            continue;
        }
        unsigned char byte = 0;
        // For "%41" at the start, `i + 2` is 2 and the size 3, so it passes; "%4" fails.
        if (i + 2 >= text.size() || !ParseWhole(text.substr(i + 1, 2), byte, 16)) {
            return std::nullopt;
        }
        decoded += static_cast<char>(byte);
        i += 2;
    }
    return decoded;
}

std::string FormField(std::string_view form, std::string_view name) {
    while (!form.empty()) {
        const std::string_view field = form.substr(0, form.find('&'));
        // The last field has no '&' after it, and removing more than is left would be undefined.
        form.remove_prefix(std::min(form.size(), field.size() + 1));
        if (field.starts_with(name) && field.substr(name.size()).starts_with('=')) {
            std::string value(field.substr(name.size() + 1));
            // Replace before decoding, so that an escaped plus survives: "1%2B2+3" becomes "1+2
            // 3".
            std::ranges::replace(value, '+', ' ');
            return PercentDecode(value).value_or("");
        }
    }
    return "";
}

}  // namespace Online
