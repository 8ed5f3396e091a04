#pragma once

// What the cloud lets a player do at the chat server, once and soon. Signed like an identity token (identity_token.h):
//
//     m2chat1.<the permit's fields in hex>.<Ed25519 signature in hex>

#include <optional>

#include "online/cloud/identity_token.h"

namespace Online::Cloud {

struct ChatPermit {
    std::string userId;
    std::string userName;
    std::string channel;  ///< which the player may join; empty for the sign-in
    bool allowsVoice = false;
    std::int64_t mutedUntil = 0;  ///< Unix ms
    std::int64_t id = 0;          ///< no two permits share it
    std::int64_t expiresAt = 0;   ///< Unix ms
};

std::string IssueChatToken(const TokenSigner& signer, const ChatPermit& permit);
/// Nothing unless the cloud has signed it. The caller still tests `expiresAt`, and that the id is new.
std::optional<ChatPermit> ReadChatToken(const TokenVerifier& cloud, std::string_view token);

}  // namespace Online::Cloud
