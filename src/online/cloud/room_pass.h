#pragma once

// By which a relay tells the cloud, through the player's own game, that the player is in a room. It is sealed between
// the keys that the two know each other by, so it needs no key of its own:
//
//     <nonce 24 | box of the fields>, in hex

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "online/cloud/identity_token.h"
#include "online/transport/sealing.h"

namespace Online::Cloud {

struct RoomPass {
    std::string userId;
    std::string realm;  ///< In which no other room has that name: those of other versions have chats of their own.
    std::string room;
    std::int64_t expiresAt = 0;  ///< Unix ms
};

std::string IssueRoomPass(const SealingKeyPair& relay, const TokenVerifier& cloud, const RoomPass& pass);
/// Nothing unless the relay has made it for this cloud. The caller still tests `expiresAt`.
std::optional<RoomPass> ReadRoomPass(const TokenSigner& cloud, const SealingKey& relayKey, std::string_view text);

}  // namespace Online::Cloud
