#include "online/transport/udp_network.h"

#include <algorithm>
#include <condition_variable>
#include <cstring>
#include <deque>
#include <future>
#include <mutex>
#include <span>
#include <thread>
#include <utility>
#include <vector>

#include <enet/enet.h>

namespace Online {

using namespace std::chrono_literals;

namespace {

constexpr enet_uint8 ReliableChannel = 0;
/// Of its own, so that a lost reliable packet does not hold up the streams.
constexpr enet_uint8 UnreliableChannel = 1;
constexpr std::size_t ChannelCount = 2;
constexpr std::size_t MostWaitingBytes = 1024 * 1024;  ///< for each peer, received out of order or not yet polled
constexpr std::size_t HalfOpenShare = 2;               ///< One in so many of a host's places may be half open.
constexpr enet_uint32 HalfOpenMilliseconds = 2000;
constexpr int ListenerBufferBytes = 4 * 1024 * 1024;
constexpr auto KeepAlivePeriod = 200ms;
/// Each look at a listener's socket costs a walk over all its peers, so packets that follow closely share one.
constexpr auto ShortestRound = 1ms;

struct Library {
    Library() { enet_initialize(); }
    ~Library() { enet_deinitialize(); }
};

bool IsLoopback(const ENetAddress& address) {
    return ENET_NET_TO_HOST_32(address.host) >> IN_CLASSA_NSHIFT == IN_LOOPBACKNET;
}

/// Debian resolves a machine's own name to 127.0.1.1, and a server that listens on every address answers that from
/// 127.0.0.1. The library would take the answer for a stranger's.
int AcceptAnyLoopbackAnswer(ENetHost* host, ENetEvent*) {
    if (const ENetAddress& dialled = host->peers[0].address; IsLoopback(dialled) && IsLoopback(host->receivedAddress)) {
        host->receivedAddress.host = dialled.host;
    }
    return 0;  // to be handled as usual
}

bool IsFromStranger(const ENetHost& host) {
    constexpr int OtherBits = ENET_PROTOCOL_HEADER_FLAG_MASK | ENET_PROTOCOL_HEADER_SESSION_MASK;
    std::uint16_t peer = 0;
    if (host.receivedDataLength < sizeof(peer)) {
        return false;
    }
    std::memcpy(&peer, host.receivedData, sizeof(peer));
    return (ENET_NET_TO_HOST_16(peer) & ~OtherBits) == ENET_PROTOCOL_MAXIMUM_PEER_ID;
}

/// Anyone can ask for a link in another's name and never take up the answer. So before each request, the oldest link
/// that is only half open ends if its address has many of them, or if no slot is free.
int MakeWayForStranger(ENetHost* host, ENetEvent*) {
    if (!IsFromStranger(*host)) {
        return 0;
    }
    // A half-open link's private data is its place in the order of arrival.
    const auto orderOf = [](const ENetPeer* peer) { return reinterpret_cast<std::uintptr_t>(peer->data); };
    std::vector<ENetPeer*> halfOpen;
    std::uintptr_t newest = 0;
    bool hasFreeSlot = false;
    for (ENetPeer& peer : std::span(host->peers, host->peerCount)) {
        hasFreeSlot = hasFreeSlot || peer.state == ENET_PEER_STATE_DISCONNECTED;
        if (peer.state == ENET_PEER_STATE_ACKNOWLEDGING_CONNECT) {
            halfOpen.push_back(&peer);
            newest = std::max(newest, orderOf(&peer));
        } else {
            peer.data = nullptr;
        }
    }
    for (ENetPeer* peer : halfOpen) {
        if (!peer->data) {
            peer->data = reinterpret_cast<void*>(++newest);  // NOLINT(performance-no-int-to-ptr): a number
            enet_peer_timeout(peer, ENET_PEER_TIMEOUT_LIMIT, HalfOpenMilliseconds, HalfOpenMilliseconds);
        }
    }
    std::ranges::sort(halfOpen, {}, orderOf);
    const auto isNeighbour = [host](const ENetPeer* peer) { return peer->address.host == host->receivedAddress.host; };
    const std::size_t mostNeighbours = std::max<std::size_t>(host->duplicatePeers / HalfOpenShare, 1);
    if (std::cmp_greater_equal(std::ranges::count_if(halfOpen, isNeighbour), mostNeighbours)) {
        enet_peer_reset(*std::ranges::find_if(halfOpen, isNeighbour));
    } else if (!hasFreeSlot && !halfOpen.empty()) {
        enet_peer_reset(halfOpen.front());
    }
    return 0;
}

/// Without a network the system may take half a minute to give a name up, so nobody waits for the thread that asks it.
std::future<std::optional<ENetAddress>> LookUp(std::string hostName, std::uint16_t port) {
    std::promise<std::optional<ENetAddress>> answer;
    std::future<std::optional<ENetAddress>> found = answer.get_future();
    std::thread([hostName = std::move(hostName), port, answer = std::move(answer)]() mutable {
        ENetAddress address{.host = 0, .port = port};
        const bool isKnown = enet_address_set_host(&address, hostName.c_str()) == 0;
        answer.set_value(isKnown ? std::optional(address) : std::nullopt);
    }).detach();
    return found;
}

/// A bound socket with its peers, which are named by their slots.
class EnetHost final : public DatagramHost {
public:
    /// Without an address the host only dials.
    EnetHost(const ENetAddress* address, std::size_t mostPeers, const UdpOptions& options)
        : slots(mostPeers), timeout(options.timeout), host(enet_host_create(address, mostPeers, ChannelCount, 0, 0)) {
        if (!host) {
            return;
        }
        host->maximumPacketSize = LargestPacket;
        host->maximumWaitingData = MostWaitingBytes;
        host->duplicatePeers = options.mostPeersPerHost;
        if (address) {
            enet_socket_set_option(host->socket, ENET_SOCKOPT_RCVBUF, ListenerBufferBytes);
            enet_socket_set_option(host->socket, ENET_SOCKOPT_SNDBUF, ListenerBufferBytes);
            host->intercept = MakeWayForStranger;
        } else {
            host->intercept = AcceptAnyLoopbackAnswer;
        }
    }

    ~EnetHost() override {
        enet_packet_destroy(received);
        if (!host) {
            return;
        }
        enet_host_flush(host);
        for (PeerId peer = 0; peer < slots.size(); ++peer) {
            enet_peer_disconnect_now(&host->peers[peer], FirstCloseData);
        }
        enet_host_destroy(host);
    }

    bool IsBound() const { return host != nullptr; }

    bool Dial(const ENetAddress& address) {
        ENetPeer* const peer = host ? enet_host_connect(host, &address, ChannelCount, 0) : nullptr;
        if (peer) {
            slots[peer->incomingPeerID].state = Slot::State::Dialling;
            SetTimeout(*peer);
        }
        return peer != nullptr;
    }

    std::optional<DatagramEvent> Poll() override {
        enet_packet_destroy(std::exchange(received, nullptr));
        // A failed service call is not fatal: it also reports a full batch of datagrams or one that was too large.
        ENetEvent event;
        while (enet_host_service(host, &event, 0) > 0) {
            if (const std::optional<DatagramEvent> translated = Translate(event)) {
                return translated;
            }
        }
        return std::nullopt;
    }

    void Send(PeerId peer, std::string_view bytes, Delivery delivery) override {
        if (!IsOpen(peer)) {
            return;
        }
        const bool reliable = delivery == Delivery::Reliable;
        ENetPacket* const packet = enet_packet_create(
            bytes.data(), bytes.size(), reliable ? ENET_PACKET_FLAG_RELIABLE : ENET_PACKET_FLAG_UNRELIABLE_FRAGMENT);
        if (!packet) {
            return;
        }
        slots[peer].backlog += packet->dataLength;
        packet->userData = &slots[peer];
        packet->freeCallback = [](ENetPacket* done) {
            static_cast<Slot*>(done->userData)->backlog -= done->dataLength;
        };
        if (enet_peer_send(&host->peers[peer], reliable ? ReliableChannel : UnreliableChannel, packet) != 0) {
            enet_packet_destroy(packet);
        }
    }

    void Close(PeerId peer, std::uint8_t code) override {
        if (IsOpen(peer)) {
            slots[peer].state = Slot::State::Free;
            enet_peer_disconnect(&host->peers[peer], FirstCloseData + code);
        }
    }

    void Wait(std::chrono::milliseconds longest) override {
        std::this_thread::sleep_until(lastWoken + ShortestRound);
        enet_uint32 condition = ENET_SOCKET_WAIT_RECEIVE | ENET_SOCKET_WAIT_INTERRUPT;
        enet_socket_wait(host->socket, &condition, static_cast<enet_uint32>(longest.count()));
        lastWoken = std::chrono::steady_clock::now();
    }

    void Flush() override { enet_host_flush(host); }
    std::size_t Backlog(PeerId peer) const override { return IsOpen(peer) ? slots[peer].backlog : 0; }
    std::uint16_t Port() const override { return host->address.port; }

private:
    /// A time-out is reported with the data 0, so a deliberate close carries its code above this.
    static constexpr enet_uint32 FirstCloseData = 0x100;

    struct Slot {
        enum class State { Free, Dialling, Open };
        State state = State::Free;
        std::size_t backlog = 0;
    };

    bool IsOpen(PeerId peer) const { return peer < slots.size() && slots[peer].state == Slot::State::Open; }

    void SetTimeout(ENetPeer& peer) const {
        // Resends back off by doubling and the limit is only looked at on a resend, so the lower bound sits well below
        // the aim.
        const auto aim = static_cast<enet_uint32>(timeout.count());
        enet_peer_timeout(&peer, ENET_PEER_TIMEOUT_LIMIT, aim * 2 / 3, aim);
    }

    std::optional<DatagramEvent> Translate(const ENetEvent& event) {
        DatagramEvent translated{.peer = event.peer->incomingPeerID};
        Slot& slot = slots[translated.peer];
        if (event.type == ENET_EVENT_TYPE_CONNECT) {
            slot.state = Slot::State::Open;
            SetTimeout(*event.peer);
            // Left to itself the library sheds unreliable packets whenever the round trip varies, which on a phone is
            // always.
            enet_peer_throttle_configure(event.peer, ENET_PEER_PACKET_THROTTLE_INTERVAL,
                                         ENET_PEER_PACKET_THROTTLE_ACCELERATION, 0);
            return translated;
        }
        if (slot.state == Slot::State::Free) {
            enet_packet_destroy(event.packet);
            return std::nullopt;
        }
        if (event.type == ENET_EVENT_TYPE_RECEIVE) {
            received = event.packet;
            translated.kind = DatagramEvent::Kind::Received;
            translated.packet = {reinterpret_cast<const char*>(received->data), received->dataLength};
            translated.delivery = event.channelID == ReliableChannel ? Delivery::Reliable : Delivery::Unreliable;
            return translated;
        }
        translated.kind = DatagramEvent::Kind::Ended;
        if (event.data >= FirstCloseData) {
            translated.closeCode = static_cast<std::uint8_t>(event.data - FirstCloseData);
        } else {
            translated.end = slot.state == Slot::State::Dialling ? LinkEnd::Unreachable : LinkEnd::TimedOut;
        }
        slot.state = Slot::State::Free;
        return translated;
    }

    Library library;
    std::vector<Slot> slots;
    std::chrono::milliseconds timeout;
    ENetHost* host;
    ENetPacket* received = nullptr;
    std::chrono::steady_clock::time_point lastWoken;
};

/// A dialling host with an attendant thread, which stands in whenever the owner stops polling.
class AttendedClient final : public DatagramHost {
public:
    AttendedClient(const std::string& hostName, std::uint16_t port, const UdpOptions& options)
        : options(options), host(nullptr, 1, options) {
        ENetAddress address{.host = 0, .port = port};
        if (enet_address_set_host_ip(&address, hostName.c_str()) == 0) {
            Dial(address);
        } else {
            lookup = LookUp(hostName, port);
        }
        attendant = std::jthread(std::bind_front(&AttendedClient::Attend, this));
    }

    std::optional<DatagramEvent> Poll() override {
        const std::scoped_lock lock(mutex);
        lastPoll = std::chrono::steady_clock::now();
        DialOnceFound();
        if (!kept.empty()) {
            current = std::move(kept.front());
            kept.pop_front();
        } else if (const std::optional<DatagramEvent> event = dialled ? host.Poll() : std::nullopt) {
            current.event = *event;
            current.packet = event->packet;  // a copy, as the attendant may poll while the owner is still reading
        } else {
            return std::nullopt;
        }
        current.event.packet = current.packet;
        return current.event;
    }

    void Send(PeerId peer, std::string_view packet, Delivery delivery) override {
        const std::scoped_lock lock(mutex);
        host.Send(peer, packet, delivery);
    }

    void Flush() override {
        const std::scoped_lock lock(mutex);
        if (dialled) {
            host.Flush();
        }
    }

    void Close(PeerId peer, std::uint8_t code) override {
        const std::scoped_lock lock(mutex);
        kept.clear();
        host.Close(peer, code);
    }

    std::size_t Backlog(PeerId peer) const override {
        const std::scoped_lock lock(mutex);
        return host.Backlog(peer);
    }

    void Wait(std::chrono::milliseconds longest) override {
        if (host.IsBound()) {
            host.Wait(longest);
        }
    }

    std::uint16_t Port() const override { return 0; }

private:
    struct KeptEvent {
        DatagramEvent event;
        std::string packet;
    };

    void Fail(LinkEnd end) {
        kept.push_back({.event = {.kind = DatagramEvent::Kind::Ended, .end = end}, .packet = {}});
    }

    void Dial(const ENetAddress& address) {
        dialled = host.Dial(address);
        if (!dialled) {
            Fail(LinkEnd::SocketError);
        }
    }

    void DialOnceFound() {
        if (!lookup.valid() || lookup.wait_for(0s) != std::future_status::ready) {
            return;
        }
        if (const std::optional<ENetAddress> address = lookup.get()) {
            Dial(*address);
        } else {
            Fail(LinkEnd::UnknownName);
        }
    }

    void Attend(const std::stop_token& stop) {
        std::condition_variable_any stopped;
        std::unique_lock lock(mutex);
        while (!stopped.wait_for(lock, stop, KeepAlivePeriod, [&] { return stop.stop_requested(); })) {
            DialOnceFound();
            const auto unattended = std::chrono::steady_clock::now() - lastPoll;
            if (!dialled || unattended < KeepAlivePeriod || unattended > options.longestUnattended) {
                continue;
            }
            while (const std::optional<DatagramEvent> event = host.Poll()) {
                // Unreliable packets would be stale by the time that the owner is back.
                if (event->delivery == Delivery::Reliable) {
                    kept.push_back({*event, std::string(event->packet)});
                }
            }
        }
    }

    const UdpOptions options;
    mutable std::mutex mutex;
    EnetHost host;
    std::future<std::optional<ENetAddress>> lookup;  ///< of the server's name, until it has been dialled
    bool dialled = false;
    std::chrono::steady_clock::time_point lastPoll = std::chrono::steady_clock::now();
    std::deque<KeptEvent> kept;
    KeptEvent current;  ///< only the owner touches it
    std::jthread attendant;
};

}  // namespace

std::unique_ptr<DatagramHost> UdpNetwork::Listen(const std::string& hostName, std::uint16_t port,
                                                 std::size_t mostPeers) {
    const Library library;
    ENetAddress address{.host = 0, .port = port};
    if (enet_address_set_host(&address, hostName.c_str()) != 0) {
        return nullptr;
    }
    auto host =
        std::make_unique<EnetHost>(&address, std::min<std::size_t>(mostPeers, ENET_PROTOCOL_MAXIMUM_PEER_ID), options);
    return host->IsBound() ? std::move(host) : nullptr;
}

std::unique_ptr<DatagramHost> UdpNetwork::Connect(const std::string& host, std::uint16_t port) {
    return std::make_unique<AttendedClient>(host, port, options);
}

}  // namespace Online
