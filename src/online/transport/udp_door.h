#pragma once

// What a UDP listener lets in. Only for the files of this transport, as it brings the library's own headers.

#include <unordered_map>

#include <enet/enet.h>

#include "engine/core/rate_limit.h"

namespace Online::UdpDoor {

/// Held for a peer whose packets wait for one that was lost. The library sends no more than 64 KB beyond that one.
inline constexpr std::size_t MostWaitingBytes = 128 * 1024;

/// How many links each address may still open, as each costs a listener far more than its owner.
using Arrivals = std::unordered_map<enet_uint32, Engine::RateLimit>;

/// To service a listener with: the library hands it on to `Judge`.
struct Event : ENetEvent {
    const Arrivals* arrivals = nullptr;
};

/// Looks at each datagram before the library does, which would trust it: anyone can ask for links in others' names, or
/// have memory set aside for packets that never arrive.
int Judge(ENetHost* host, ENetEvent* event);

/// Ends the links that were asked for a while ago and never taken up. Call it now and then.
void EndHalfOpen(ENetHost& host);

}  // namespace Online::UdpDoor
