#pragma once

#include <cstddef>

#include "online/cloud/identity_token.h"
#include "online/transport/sealing.h"

namespace Server {

struct ChatOptions {
    Online::SealingKeyPair keys;
    /// All that the chat knows of the cloud.
    Online::Cloud::TokenVerifier cloudKey;
    /// Listen for some more peers than this, so that those beyond it can be told that the server is full.
    std::size_t mostPlayers = 4000;
};

}  // namespace Server
