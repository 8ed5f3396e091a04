#pragma once

#include <cstddef>

#include "online/cloud/identity_token.h"
#include "online/transport/sealing.h"

namespace Server {

struct ChatOptions {
    Online::SealingKeyPair keys;
    /// The cloud's public key, which verifies chat tokens.
    Online::Cloud::TokenVerifier cloudKey;
    /// Let the listener accept a few more clients than this, and the server tells them that it is full.
    std::size_t mostPlayers = 4000;
};

}  // namespace Server
