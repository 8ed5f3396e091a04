#pragma once

// A short-lived proof of who a player is, signed by the cloud server and checked by other
// services with its public key alone.
//
//     m2id2.<user id>.<user name in hex>.<expiry, Unix ms>.<1 if banned, else 0>.<Ed25519 signature in hex>
//
// The signature covers everything before the last dot. A token is a secret: never log one.

#include <array>
#include <chrono>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace Online::Cloud {

/// How long a chat token (chat_token.h) or a room pass (room_pass.h) may be used.
inline constexpr std::chrono::milliseconds PermitLifetime = std::chrono::seconds(90);

struct IdentityClaims {
    std::string userId;
    std::int64_t expiresAt = 0;  ///< Unix ms
    /// A banned player can still sign in, to see the notice, but other services must refuse his token.
    bool banned = false;
    /// Empty until the account is complete. Until then, other services must refuse the player. A token keeps the name
    /// that the player had when it was issued.
    std::string name = {};
};

struct TokenCheck {
    enum class Verdict { Valid, Invalid, Expired };

    Verdict verdict = Verdict::Invalid;
    IdentityClaims claims;  ///< empty when invalid
};

/// The public half of the cloud server's key.
struct TokenVerifier {
    std::array<std::uint8_t, 32> publicKey{};

    static std::optional<TokenVerifier> FromText(std::string_view hex);
    std::string ToText() const;

    /// `now` is in Unix milliseconds. The caller must still check the user id, `banned` and `name`.
    TokenCheck Verify(std::string_view token, std::int64_t now) const;
    /// Returns a signed text without its prefix and signature, or nothing if either is wrong.
    std::optional<std::string_view> SignedText(std::string_view token, std::string_view prefix) const;
};

class TokenSigner {
public:
    /// The same secret (see `NewSecret`) always gives the same key.
    explicit TokenSigner(std::string_view secret);

    const TokenVerifier& Verifier() const { return verifier; }
    std::string Issue(const IdentityClaims& claims) const;
    /// Returns the text, a dot and the signature in hex. Each kind of text needs a prefix of its own. Otherwise one
    /// kind could be presented as another.
    std::string Sign(std::string_view text) const;
    /// The private key for decrypting what was sealed for the verifier's public key.
    std::array<std::uint8_t, 32> SealingSecret() const;

private:
    std::array<std::uint8_t, 64> privateKey{};
    TokenVerifier verifier;
};

}  // namespace Online::Cloud
