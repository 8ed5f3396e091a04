/*
 * Wraps libsodium's randomness, hashing and hex conversion; whatever draws random bytes or hashes
 * prepares the library first.
 */
#include "online/transport/secrets.h"

#include <array>
#include <cstdlib>

#include <sodium.h>

namespace Online {

void PrepareCryptography() {
    // `sodium_init` returns 1 if it has run before, so only a negative result is a failure.
    if (sodium_init() < 0) {
        std::abort();  // no source of randomness: nothing that follows would be safe
    }
}

std::string ToHex(std::span<const std::uint8_t> bytes) {
    std::string text(bytes.size() * 2, '\0');
    // libsodium also writes a terminating zero, which lands on the string's own terminator.
    sodium_bin2hex(text.data(), text.size() + 1, bytes.data(), bytes.size());
    return text;
}

bool FromHex(std::string_view text, std::span<std::uint8_t> bytes) {
    // Without an output for the length, `sodium_hex2bin` would not report a text that is too
    // short, so 32 bytes require exactly 64 characters.
    return text.size() == bytes.size() * 2 &&
           sodium_hex2bin(bytes.data(), bytes.size(), text.data(), text.size(), nullptr, nullptr, nullptr) == 0;
}

std::string NewSecret() {
    PrepareCryptography();
    std::array<std::uint8_t, 32> bytes{};
    randombytes_buf(bytes.data(), bytes.size());
    return ToHex(bytes);
}

std::string Digest(std::string_view text) {
    PrepareCryptography();
    std::array<std::uint8_t, crypto_generichash_BYTES> hash{};
    crypto_generichash(hash.data(), hash.size(), reinterpret_cast<const std::uint8_t*>(text.data()), text.size(),
                       nullptr, 0);
    return ToHex(hash);
}

std::uint64_t NewSeed() {
    PrepareCryptography();
    std::uint64_t seed = 0;
    randombytes_buf(&seed, sizeof seed);
    return seed;
}

}  // namespace Online
