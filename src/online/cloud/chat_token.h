#pragma once

// A chat token lets a player sign in to the chat server or join one channel, once and within 90 s. It is signed like an
// identity token (identity_token.h):
//
//     m2chat1.<the permit's fields in hex>.<Ed25519 signature in hex>

#include <optional>

#include "online/cloud/identity_token.h"

namespace Online::Cloud {

struct ChatPermit {
    std::string userId;
    std::string userName;
    std::string channel;  ///< name of the channel that the player may join; empty in a token for the sign-in
    bool allowsVoice = false;
    std::int64_t mutedUntil = 0;  ///< Unix ms
    std::int64_t id = 0;          ///< no two permits share it
    std::int64_t expiresAt = 0;   ///< Unix ms
};

std::string IssueChatToken(const TokenSigner& signer, const ChatPermit& permit);
/// Returns nothing unless the cloud has signed the token. The caller must still check `expiresAt`, and that the id is
/// new.
std::optional<ChatPermit> ReadChatToken(const TokenVerifier& cloud, std::string_view token);

}  // namespace Online::Cloud
