#pragma once

// Proves to the cloud that a player is in a room. A relay gives the pass to the player's game, which hands it to the
// cloud. It is sealed with the keys that relay and cloud already have:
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
    std::string realm;  ///< region and version; rooms of different realms may have the same name
    std::string room;
    std::int64_t expiresAt = 0;  ///< Unix ms
};

std::string IssueRoomPass(const SealingKeyPair& relay, const TokenVerifier& cloud, const RoomPass& pass);
/// Returns nothing unless the relay made the pass for this cloud. The caller must still check `expiresAt`.
std::optional<RoomPass> ReadRoomPass(const TokenSigner& cloud, const SealingKey& relayKey, std::string_view text);

}  // namespace Online::Cloud
