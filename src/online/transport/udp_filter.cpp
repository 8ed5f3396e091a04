#include "online/transport/udp_filter.h"

#include <algorithm>
#include <chrono>
#include <cstring>
#include <span>

#include <sodium.h>

#include "online/transport/datagram.h"

namespace Online {
namespace {

using namespace std::chrono_literals;

/// Of the connections that an address may have, 1/HalfOpenShare may be half open.
constexpr std::size_t HalfOpenShare = 2;
constexpr auto HalfOpenTime = 2s;

/// The smallest fragment of a packet that an unmodified client sends (bytes). With smaller ones, a packet could claim
/// to have a million fragments, and the library reserves memory for each.
constexpr std::size_t SmallestPiece = 512;
constexpr std::size_t MostPieces = LargestPacketToListener / SmallestPiece;
constexpr std::size_t WaitingPacketBytes = sizeof(ENetIncomingCommand) + sizeof(ENetPacket) + 3 * sizeof(std::size_t);

std::span<ENetPeer> PeersOf(ENetHost& host) {
    return {host.peers, host.peerCount};
}

/// Returns the peer slot that the library gives to the next connection, or null if all are taken.
ENetPeer* FreePlace(ENetHost& host) {
    const auto place = std::ranges::find(PeersOf(host), ENET_PEER_STATE_DISCONNECTED, &ENetPeer::state);
    return place != PeersOf(host).end() ? &*place : nullptr;
}

/// Returns when a half-open connection was first seen (µs), which is kept in the peer's private data.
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

/// Ends a half-open connection. Clears the time at which it was first seen, because its slot may go to a new
/// connection.
void End(ENetPeer& halfOpen) {
    enet_peer_reset(&halfOpen);
    halfOpen.data = nullptr;
}

/// Makes room for a new request. If many connections of the same address are half open, ends the oldest of them.
/// Otherwise, if no slot is free, ends the oldest half-open connection of all.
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

/// Gives the answer to a connection request a random number, which the client must confirm. The library would always
/// use 1, so a client with a faked address could confirm an answer that it never received.
void NumberAnswerAtRandom(ENetHost& host) {
    if (ENetPeer* const place = FreePlace(host)) {
        place->outgoingReliableSequenceNumber = static_cast<enet_uint16>(randombytes_random());
    }
}

/// Whether the datagram has a fragment of a packet that is larger than any that clients send. The library would keep
/// the fragments of such a packet, even if the last one never comes.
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
            return false;  // the library reads no further, either
        }
        datagram.remove_prefix(size);
    }
    return false;
}

/// Bytes of the peer's packets that wait for an earlier packet or for missing fragments.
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

int UdpFilter::Inspect(ENetHost* host, ENetEvent* event) {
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

void UdpFilter::EndHalfOpen(ENetHost& host) {
    const std::uintptr_t now = Now();
    ForEachHalfOpen(host, now, [now](ENetPeer& peer) {
        if (now - SeenAt(peer) >= std::uintptr_t(HalfOpenTime / 1us)) {
            End(peer);
        }
    });
}

}  // namespace Online
