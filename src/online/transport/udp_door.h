#pragma once

// What a UDP listener lets in. Only for the files of this transport, as it brings the library's own headers.

#include <enet/enet.h>

namespace Online::UdpDoor {

/// Looks at each datagram before the library does, which would trust it: anyone can ask for links in others' names, or
/// have memory set aside for packets that never arrive.
int Judge(ENetHost* host, ENetEvent* event);

/// Ends the links that were asked for a while ago and never taken up. Call it now and then.
void EndHalfOpen(ENetHost& host);

}  // namespace Online::UdpDoor
