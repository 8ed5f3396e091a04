#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <iterator>
#include <span>
#include <string>
#include <vector>

#include "online/cloud/identity_token.h"
#include "online/transport/sealing.h"
#include "rules/creation_rights.h"
#include "rules/regions.h"

namespace Server {

struct RelayOptions {
    /// The public half, as SealingKeyToText writes it, is the application id that clients are given.
    Online::SealingKeyPair keys;
    /// The cloud's public key, which verifies identity tokens.
    Online::Cloud::TokenVerifier cloudKey;
    std::vector<std::string> regions{std::begin(Rules::Regions), std::end(Rules::Regions)};
    /// Let the listener accept a few more clients than this, and the server tells them that it is full.
    std::size_t mostPlayers = 4000;
    /// Called when a user has left a room, with the user's id, the realm's name and the room's.
    std::function<void(const std::string&, const std::string&, const std::string&)> memberLeft = {};
    std::span<const Rules::CreationRight> creationRights = Rules::CreationRights;
};

}  // namespace Server
