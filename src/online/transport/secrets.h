#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

namespace Online {

/// Makes libsodium ready. Any thread may call it, any number of times.
void PrepareCryptography();

std::string ToHex(std::span<const std::uint8_t> bytes);
/// Returns false unless the text is `bytes.size()` bytes in hex.
bool FromHex(std::string_view text, std::span<std::uint8_t> bytes);

/// 256 unguessable bits, in hex.
std::string NewSecret();
/// A one-way hash in hex: what is stored in place of a secret.
std::string Digest(std::string_view text);
/// 64 unguessable bits.
std::uint64_t NewSeed();

}  // namespace Online
