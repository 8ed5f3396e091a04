/*
 * Issues and checks dotted text tokens signed with Ed25519. `Issue` joins the claims behind the
 * prefix and `Sign` appends the signature. `Verify` lets `SignedText` check and strip both ends,
 * then takes the fields off from the right.
 */
#include "online/cloud/identity_token.h"

#include <fmt/format.h>
#include <sodium.h>

#include "online/cloud/path.h"
#include "online/transport/secrets.h"

namespace Online::Cloud {
namespace {

constexpr std::string_view Prefix = "m2id2.";

using Signature = std::array<std::uint8_t, crypto_sign_BYTES>;

const std::uint8_t* BytesOf(std::string_view text) {
    return reinterpret_cast<const std::uint8_t*>(text.data());
}

/// Removes the last field and the dot before it from `text`, and returns the field.
std::string_view TakeLastField(std::string_view& text) {
    // `a.b.c` gives `c` and leaves `a.b`. Without a dot the result is empty and `text` stays as it
    // was.
    const std::size_t dot = text.rfind('.');
    if (dot == std::string_view::npos) {
        return {};
    }
    const std::string_view field = text.substr(dot + 1);
    text = text.substr(0, dot);
    return field;
}

}  // namespace

std::optional<TokenVerifier> TokenVerifier::FromText(std::string_view hex) {
    TokenVerifier verifier;
    return FromHex(hex, verifier.publicKey) ? std::optional(verifier) : std::nullopt;
}

std::string TokenVerifier::ToText() const {
    return ToHex(publicKey);
}

TokenCheck TokenVerifier::Verify(std::string_view token, std::int64_t now) const {
    std::optional<std::string_view> fields = SignedText(token, Prefix);
    if (!fields) {
        return {};
    }
    IdentityClaims claims;
    // The fields come off in the reverse of the order in which `Issue` writes them. Anything but
    // `0` counts as banned.
    claims.banned = TakeLastField(*fields) != "0";
    // An unreadable expiry becomes 0, so the token counts as expired.
    claims.expiresAt = KeyAsInteger(TakeLastField(*fields)).value_or(0);
    const std::string_view name = TakeLastField(*fields);
    // Two hex digits make one byte: the six digits `416e6e` give the three letters of `Ann`.
    claims.name.resize(name.size() / 2);
    FromHex(name, {reinterpret_cast<std::uint8_t*>(claims.name.data()), claims.name.size()});
    claims.userId = *fields;
    const bool expired = now >= claims.expiresAt;
    return {expired ? TokenCheck::Verdict::Expired : TokenCheck::Verdict::Valid, claims};
}

std::optional<std::string_view> TokenVerifier::SignedText(std::string_view token, std::string_view prefix) const {
    PrepareCryptography();
    Signature signature{};
    // The order matters: `TakeLastField` cuts the signature off `token` and so leaves exactly the
    // signed text for the two checks after it.
    const bool isSigned =
        FromHex(TakeLastField(token), signature) && token.starts_with(prefix) &&
        crypto_sign_verify_detached(signature.data(), BytesOf(token), token.size(), publicKey.data()) == 0;
    return isSigned ? std::optional(token.substr(prefix.size())) : std::nullopt;
}

TokenSigner::TokenSigner(std::string_view secret) {
    std::array<std::uint8_t, crypto_sign_SEEDBYTES> seed{};
    FromHex(Digest(secret), seed);
    crypto_sign_seed_keypair(verifier.publicKey.data(), privateKey.data(), seed.data());
}

std::string TokenSigner::Issue(const IdentityClaims& claims) const {
    const std::string name = ToHex({BytesOf(claims.name), claims.name.size()});
    // `{:d}` writes the flag as 1 or 0, the form that `Verify` reads, instead of true or false.
    return Sign(fmt::format("{}{}.{}.{}.{:d}", Prefix, claims.userId, name, claims.expiresAt, claims.banned));
}

std::string TokenSigner::Sign(std::string_view text) const {
    Signature signature{};
    crypto_sign_detached(signature.data(), nullptr, BytesOf(text), text.size(), privateKey.data());
    return fmt::format("{}.{}", text, ToHex(signature));
}

std::array<std::uint8_t, 32> TokenSigner::SealingSecret() const {
    std::array<std::uint8_t, crypto_scalarmult_BYTES> secret{};
    // Signing and sealing use different forms of key, so the Ed25519 key is converted to its
    // X25519 counterpart.
    crypto_sign_ed25519_sk_to_curve25519(secret.data(), privateKey.data());
    return secret;
}

}  // namespace Online::Cloud
