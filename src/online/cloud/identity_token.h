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
    /// A banned player still signs in, to see the notice, but other services must refuse it.
    bool banned = false;
    /// Empty until the account is finished, and then other services must refuse the player too. A token keeps the name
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

    /// `now` is in Unix milliseconds. The caller still compares the user id and tests `banned` and `name`.
    TokenCheck Verify(std::string_view token, std::int64_t now) const;
    /// What follows the prefix of a text that `TokenSigner::Sign` has signed. Nothing for any other.
    std::optional<std::string_view> SignedText(std::string_view token, std::string_view prefix) const;
};

class TokenSigner {
public:
    /// The same secret (see `NewSecret`) always gives the same key.
    explicit TokenSigner(std::string_view secret);

    const TokenVerifier& Verifier() const { return verifier; }
    std::string Issue(const IdentityClaims& claims) const;
    /// The text, a dot and its signature in hex. Each kind of text needs a prefix that no other kind has.
    std::string Sign(std::string_view text) const;
    /// The same key in the form that opens what was sealed for the `Verifier`'s.
    std::array<std::uint8_t, 32> SealingSecret() const;

private:
    std::array<std::uint8_t, 64> privateKey{};
    TokenVerifier verifier;
};

}  // namespace Online::Cloud
