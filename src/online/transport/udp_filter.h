#pragma once

// Decides which datagrams a UDP listener lets in. Include this only in this transport, because it includes the
// library's headers.

#include <unordered_map>

#include <enet/enet.h>

#include "engine/core/rate_limit.h"

namespace Online::UdpFilter {

/// The most bytes of a peer's packets that a listener holds while it waits for a lost one. An unmodified client sends
/// no more than 64 KB beyond a lost packet.
inline constexpr std::size_t MostWaitingBytes = 128 * 1024;

/// How many more connections each address may open now. This is limited because a connection costs the listener far
/// more than the client.
using Arrivals = std::unordered_map<enet_uint32, Engine::RateLimit>;

/// Call the library's service function with this event. The library passes it on to `Inspect`, which needs the
/// arrivals.
struct Event : ENetEvent {
    const Arrivals* arrivals = nullptr;
};

/// Checks each datagram before the library handles it. The library trusts them all, so anyone could fake the sender of
/// a request or fill the memory with packets that never end.
int Inspect(ENetHost* host, ENetEvent* event);

/// Ends the connections that were requested a while ago and never confirmed. Call it regularly.
void EndHalfOpen(ENetHost& host);

}  // namespace Online::UdpFilter
