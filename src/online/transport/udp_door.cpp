#include "online/transport/udp_door.h"

#include <algorithm>
#include <chrono>
#include <cstring>
#include <span>

#include <sodium.h>

#include "online/transport/datagram.h"

namespace Online {
namespace {

using namespace std::chrono_literals;

constexpr std::size_t HalfOpenShare = 2;  ///< One in so many of a host's places may be half open.
constexpr auto HalfOpenTime = 2s;

/// The library sets aside an eighth of a byte for each piece that a packet claims to have, up to a million.
constexpr std::size_t SmallestPiece = 512;
constexpr std::size_t MostPieces = LargestPacketToListener / SmallestPiece;
constexpr std::size_t WaitingPacketBytes = sizeof(ENetIncomingCommand) + sizeof(ENetPacket) + 3 * sizeof(std::size_t);

std::span<ENetPeer> PeersOf(ENetHost& host) {
    return {host.peers, host.peerCount};
}

/// The place that the library gives to the next link, if there is one.
ENetPeer* FreePlace(ENetHost& host) {
    const auto place = std::ranges::find(PeersOf(host), ENET_PEER_STATE_DISCONNECTED, &ENetPeer::state);
    return place != PeersOf(host).end() ? &*place : nullptr;
}

/// A half-open link's private data is the time, in microseconds, when it was first seen.
std::uintptr_t SeenAt(const ENetPeer& peer) {
    return reinterpret_cast<std::uintptr_t>(peer.data);
}

std::uintptr_t Now() {
    return std::chrono::steady_clock::now().time_since_epoch() / 1us;
}

template <class Visit>
void ForEachHalfOpen(ENetHost& host, std::uintptr_t now, Visit visit) {
    for (ENetPeer& peer : PeersOf(host)) {
        if (peer.state != ENET_PEER_STATE_ACKNOWLEDGING_CONNECT) {
            peer.data = nullptr;
            continue;
        }
        if (!peer.data) {
            peer.data = reinterpret_cast<void*>(now);  // NOLINT(performance-no-int-to-ptr): a number
        }
        visit(peer);
    }
}

/// Its place is free for another, who has not waited yet.
void End(ENetPeer& halfOpen) {
    enet_peer_reset(&halfOpen);
    halfOpen.data = nullptr;
}

/// Before a request, the oldest link that is only half open ends if its address has many of them, or if no place is
/// free.
void MakeWay(ENetHost& host) {
    ENetPeer* oldest = nullptr;
    ENetPeer* oldestNeighbour = nullptr;
    std::size_t neighbours = 0;
    const auto takeOlder = [](ENetPeer*& known, ENetPeer& peer) {
        if (!known || SeenAt(peer) < SeenAt(*known)) {
            known = &peer;
        }
    };
    ForEachHalfOpen(host, Now(), [&](ENetPeer& peer) {
        takeOlder(oldest, peer);
        if (peer.address.host == host.receivedAddress.host) {
            takeOlder(oldestNeighbour, peer);
            ++neighbours;
        }
    });
    if (neighbours >= std::max<std::size_t>(host.duplicatePeers / HalfOpenShare, 1)) {
        End(*oldestNeighbour);
    } else if (oldest && !FreePlace(host)) {
        End(*oldest);
    }
}

/// The library numbers its answer to a request 1, so whoever asks in another's name could confirm it without having
/// seen it.
void NumberAnswerAtRandom(ENetHost& host) {
    if (ENetPeer* const place = FreePlace(host)) {
        place->outgoingReliableSequenceNumber = static_cast<enet_uint16>(randombytes_random());
    }
}

/// Whether the datagram begins a packet that no client sends. Such a one never ends.
bool HoldsPartOfHugePacket(std::string_view datagram, bool hasTime) {
    datagram.remove_prefix(std::min(datagram.size(), hasTime ? sizeof(ENetProtocolHeader) : sizeof(std::uint16_t)));
    while (datagram.size() >= sizeof(ENetProtocolCommandHeader)) {
        ENetProtocol command{};
        std::memcpy(&command, datagram.data(), std::min(datagram.size(), sizeof(command)));
        const int kind = command.header.command & ENET_PROTOCOL_COMMAND_MASK;
        std::size_t size = enet_protocol_command_size(command.header.command);
        if (kind == ENET_PROTOCOL_COMMAND_SEND_FRAGMENT || kind == ENET_PROTOCOL_COMMAND_SEND_UNRELIABLE_FRAGMENT) {
            if (ENET_NET_TO_HOST_32(command.sendFragment.totalLength) > LargestPacketToListener ||
                ENET_NET_TO_HOST_32(command.sendFragment.fragmentCount) > MostPieces) {
                return true;
            }
            size += ENET_NET_TO_HOST_16(command.sendFragment.dataLength);
        } else if (kind == ENET_PROTOCOL_COMMAND_SEND_RELIABLE) {
            size += ENET_NET_TO_HOST_16(command.sendReliable.dataLength);
        } else if (kind == ENET_PROTOCOL_COMMAND_SEND_UNRELIABLE || kind == ENET_PROTOCOL_COMMAND_SEND_UNSEQUENCED) {
            size += ENET_NET_TO_HOST_16(command.sendUnreliable.dataLength);
        }
        if (size == 0 || size > datagram.size()) {
            return false;  // the library stops here, too
        }
        datagram.remove_prefix(size);
    }
    return false;
}

/// What is held of the peer's packets until an earlier one, or their other pieces, arrive.
std::size_t WaitingBytes(const ENetPeer& peer) {
    std::size_t bytes = 0;
    for (const ENetChannel& channel : std::span(peer.channels, peer.channelCount)) {
        for (const ENetList* list : {&channel.incomingReliableCommands, &channel.incomingUnreliableCommands}) {
            for (const ENetListNode* node = list->sentinel.next; node != &list->sentinel; node = node->next) {
                bytes += WaitingPacketBytes + reinterpret_cast<const ENetIncomingCommand*>(node)->packet->dataLength;
            }
        }
    }
    return bytes;
}

}  // namespace

int UdpDoor::Judge(ENetHost* host, ENetEvent* event) {
    constexpr int HandledAsUsual = 0;
    constexpr int Ignored = 1;
    constexpr int OtherBits = ENET_PROTOCOL_HEADER_FLAG_MASK | ENET_PROTOCOL_HEADER_SESSION_MASK;
    const std::string_view datagram(reinterpret_cast<const char*>(host->receivedData), host->receivedDataLength);
    std::uint16_t header = 0;
    if (datagram.size() < sizeof(header)) {
        return Ignored;
    }
    std::memcpy(&header, datagram.data(), sizeof(header));
    header = ENET_NET_TO_HOST_16(header);
    const std::size_t number = header & ~OtherBits;
    if (number == ENET_PROTOCOL_MAXIMUM_PEER_ID) {
        const Arrivals& arrivals = *static_cast<Event*>(event)->arrivals;
        const auto known = arrivals.find(host->receivedAddress.host);
        if (known != arrivals.end() && known->second.IsSpent(Engine::SystemClock().Now())) {
            return Ignored;
        }
        MakeWay(*host);
        NumberAnswerAtRandom(*host);
        return HandledAsUsual;
    }
    if (number >= host->peerCount || HoldsPartOfHugePacket(datagram, header & ENET_PROTOCOL_HEADER_FLAG_SENT_TIME)) {
        return Ignored;
    }
    ENetPeer& peer = host->peers[number];
    const bool isSender =
        peer.address.host == host->receivedAddress.host && peer.address.port == host->receivedAddress.port;
    if (isSender && WaitingBytes(peer) > MostWaitingBytes) {
        enet_peer_disconnect(&peer, 0);
    }
    return HandledAsUsual;
}

void UdpDoor::EndHalfOpen(ENetHost& host) {
    const std::uintptr_t now = Now();
    ForEachHalfOpen(host, now, [now](ENetPeer& peer) {
        if (now - SeenAt(peer) >= std::uintptr_t(HalfOpenTime / 1us)) {
            End(peer);
        }
    });
}

}  // namespace Online
