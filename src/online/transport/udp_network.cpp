#include "online/transport/udp_network.h"

#include <algorithm>
#include <condition_variable>
#include <deque>
#include <future>
#include <mutex>
#include <span>
#include <thread>
#include <utility>
#include <vector>

#include <enet/enet.h>

#include "online/transport/udp_filter.h"

namespace Online {

using namespace std::chrono_literals;

namespace {

constexpr enet_uint8 ReliableChannel = 0;
/// A separate channel, so that a lost reliable packet does not hold up the unreliable ones.
constexpr enet_uint8 UnreliableChannel = 1;
constexpr std::size_t ChannelCount = 2;
constexpr std::size_t MostUnreadBytes = 1024 * 1024;  ///< received from one peer and not yet polled
static_assert(MostPeers == ENET_PROTOCOL_MAXIMUM_PEER_ID);
constexpr auto HalfOpenCheckInterval = 100ms;
/// The most bytes for one peer that the library holds at once. More would slow it down, because it goes through all of
/// them whenever it handles the peer.
constexpr std::size_t WindowBytes = ENET_PROTOCOL_MAXIMUM_WINDOW_SIZE;
constexpr auto SilenceCheckInterval = 500ms;
/// A peer that has acknowledged nothing for this long gets extra pings. On a line that works, the library's own ping
/// after 500 ms brings an acknowledgement earlier.
constexpr auto UsualSilence = 1s;
constexpr int ListenerBufferBytes = 4 * 1024 * 1024;
constexpr auto KeepAlivePeriod = 200ms;
/// The shortest time between two checks of a listener's socket, because the library goes through all peers each time.
constexpr auto ShortestRound = 1ms;

struct Library {
    Library() { enet_initialize(); }
    ~Library() { enet_deinitialize(); }
};

/// Sets the library's clock to the steady one before each use. By itself it would use the calendar time, which can
/// jump.
void SetLibraryTime() {
    enet_time_set(static_cast<enet_uint32>(std::chrono::steady_clock::now().time_since_epoch() / 1ms));
}

bool IsLoopback(const ENetAddress& address) {
    return ENET_NET_TO_HOST_32(address.host) >> IN_CLASSA_NSHIFT == IN_LOOPBACKNET;
}

/// Debian resolves a machine's own name to 127.0.1.1, but a server that listens on every address answers from
/// 127.0.0.1. The library would ignore that answer, so treat it as coming from the address that was called.
int AcceptAnyLoopbackAnswer(ENetHost* host, ENetEvent*) {
    if (const ENetAddress& dialled = host->peers[0].address; IsLoopback(dialled) && IsLoopback(host->receivedAddress)) {
        host->receivedAddress.host = dialled.host;
    }
    return 0;  // the library then handles the datagram as usual
}

/// Resolves a host name on a detached thread, because without a network the system may take half a minute.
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
    /// Without an address the host can only connect, not listen.
    EnetHost(const ENetAddress* address, std::size_t mostPeers, const UdpOptions& options)
        : slots(mostPeers),
          timeout(options.timeout),
          host(enet_host_create(address, mostPeers, ChannelCount, 0, 0)),
          isListener(address != nullptr) {
        if (!host) {
            return;
        }
        host->maximumPacketSize = LargestPacket;
        host->maximumWaitingData = MostUnreadBytes;
        host->duplicatePeers = options.mostPeersPerHost;
        if (isListener) {
            enet_socket_set_option(host->socket, ENET_SOCKOPT_RCVBUF, ListenerBufferBytes);
            enet_socket_set_option(host->socket, ENET_SOCKOPT_SNDBUF, ListenerBufferBytes);
            host->intercept = UdpFilter::Inspect;
            // Limit the memory for unfinished packets, because one datagram can begin a hundred of them.
            host->maximumWaitingData = UdpFilter::MostWaitingBytes;
        } else {
            host->intercept = AcceptAnyLoopbackAnswer;
        }
    }

    ~EnetHost() override {
        enet_packet_destroy(received);
        if (!host) {
            return;
        }
        Flush();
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
        if (isListener) {
            EndHalfOpen();
        }
        // Ignore a failed service call, because it may only mean that a batch of datagrams was full or one was too
        // large.
        UdpFilter::Event event{{}, &arrivals};
        SetLibraryTime();
        PingSilentPeers();
        while (enet_host_service(host, &event, 0) > 0) {
            if (const std::optional<DatagramEvent> translated = Translate(event)) {
                hasMore = true;
                return translated;
            }
        }
        hasMore = false;
        SendWaiting();
        return std::nullopt;
    }

    void Send(PeerId peer, std::string_view bytes, Delivery delivery) override {
        if (!IsOpen(peer) || bytes.size() > (isListener ? LargestPacket : LargestPacketToListener)) {
            return;
        }
        Slot& slot = slots[peer];
        if (delivery == Delivery::Unreliable || (slot.waiting.empty() && slot.HasRoomFor(bytes))) {
            Pass(peer, bytes, delivery);
            return;
        }
        if (slot.waiting.empty()) {
            behind.push_back(peer);
        }
        slot.waiting.emplace_back(bytes);
        CountWaiting(peer, std::ssize(bytes));
    }

    void Close(PeerId peer, std::uint8_t code) override {
        if (IsOpen(peer)) {
            Free(peer);
            enet_peer_disconnect(&host->peers[peer], FirstCloseData + code);
        }
    }

    void Wait(std::chrono::milliseconds longest) override {
        if (isListener && hasMore) {
            return;  // the library may have more events, already read from the socket
        }
        std::this_thread::sleep_until(lastWoken + ShortestRound);
        enet_uint32 condition = ENET_SOCKET_WAIT_RECEIVE | ENET_SOCKET_WAIT_INTERRUPT;
        enet_socket_wait(host->socket, &condition, static_cast<enet_uint32>(longest.count()));
        lastWoken = std::chrono::steady_clock::now();
    }

    void Flush() override {
        SetLibraryTime();
        enet_host_flush(host);
    }
    std::size_t Backlog(PeerId peer) const override {
        return IsOpen(peer) ? slots[peer].passedBytes + slots[peer].waitingBytes : 0;
    }
    std::size_t TotalBacklog() const override { return totalBacklog; }
    PeerId FurthestBehind() const override {
        const auto backlogOf = [this](PeerId peer) { return Backlog(peer); };
        return behind.empty() ? 0 : std::ranges::max(behind, {}, backlogOf);
    }
    std::string Address(PeerId peer) const override {
        char text[16] = {};
        enet_address_get_host_ip(&host->peers[peer].address, text, sizeof(text));
        return text;
    }
    std::uint16_t Port() const override { return host->address.port; }

private:
    /// The library reports a timeout as 0, so the codes of deliberate closes begin here.
    static constexpr enet_uint32 FirstCloseData = 0x100;

    struct Slot {
        enum class State { Free, Dialling, Open };
        State state = State::Free;
        std::size_t passedBytes = 0;      ///< given to the library, which still holds them
        std::deque<std::string> waiting;  ///< reliable packets, until the library has room for them
        std::size_t waitingBytes = 0;

        bool HasRoomFor(std::string_view packet) const {
            return passedBytes == 0 || passedBytes + packet.size() <= WindowBytes;
        }
    };

    bool IsOpen(PeerId peer) const { return peer < slots.size() && slots[peer].state == Slot::State::Open; }

    void EndHalfOpen() {
        if (const auto now = std::chrono::steady_clock::now(); now >= nextHalfOpenCheck) {
            nextHalfOpenCheck = now + HalfOpenCheckInterval;
            UdpFilter::EndHalfOpen(*host);
            std::erase_if(arrivals, [now = clock.Now()](const auto& entry) { return entry.second.IsFull(now); });
        }
    }

    /// Pings the peers that have acknowledged nothing for a while. By itself the library sends no pings while a lost
    /// packet waits to be sent again, and it waits longer each time. So when a dead line works again, the library would
    /// not notice for seconds, and then close the connection.
    void PingSilentPeers() {
        const auto now = std::chrono::steady_clock::now();
        if (now < nextSilenceCheck) {
            return;
        }
        nextSilenceCheck = now + SilenceCheckInterval;
        for (ENetPeer& peer : std::span(host->peers, host->peerCount)) {
            const std::chrono::milliseconds silence(enet_time_get() - peer.lastReceiveTime);
            if (silence > UsualSilence) {
                enet_peer_ping(&peer);  // does nothing unless the peer is connected
            }
            if (silence > timeout) {
                // Let the library notice the timeout now. By itself it checks only when the first lost packet is due to
                // be sent again, which can be 10 s later.
                peer.nextTimeout = enet_time_get();
            }
        }
    }

    /// Counts a new connection from this address. In each second, it may open as many as it may have at a time.
    void CountArrival(const ENetAddress& from) {
        const auto most = static_cast<double>(host->duplicatePeers);
        const Engine::RateLimit all(most, most, clock.Now());
        arrivals.try_emplace(from.host, all).first->second.Spend(1, clock.Now());
    }

    /// Hands a packet to the library.
    void Pass(PeerId peer, std::string_view bytes, Delivery delivery) {
        const bool reliable = delivery == Delivery::Reliable;
        ENetPacket* const packet = enet_packet_create(
            bytes.data(), bytes.size(), reliable ? ENET_PACKET_FLAG_RELIABLE : ENET_PACKET_FLAG_UNRELIABLE_FRAGMENT);
        if (!packet) {
            return;
        }
        slots[peer].passedBytes += packet->dataLength;
        packet->userData = &slots[peer];
        packet->freeCallback = [](ENetPacket* done) {
            static_cast<Slot*>(done->userData)->passedBytes -= done->dataLength;
        };
        if (enet_peer_send(&host->peers[peer], reliable ? ReliableChannel : UnreliableChannel, packet) != 0) {
            enet_packet_destroy(packet);
        }
    }

    /// Hands over the waiting packets for which the library has room now.
    void SendWaiting() {
        bool hasPassed = false;
        std::erase_if(behind, [&](PeerId peer) {
            std::deque<std::string>& waiting = slots[peer].waiting;
            for (; !waiting.empty() && slots[peer].HasRoomFor(waiting.front()); waiting.pop_front()) {
                Pass(peer, waiting.front(), Delivery::Reliable);
                CountWaiting(peer, -std::ssize(waiting.front()));
                hasPassed = true;
            }
            return waiting.empty();
        });
        if (hasPassed) {
            Flush();
        }
    }

    void CountWaiting(PeerId peer, std::ptrdiff_t bytes) {
        slots[peer].waitingBytes += bytes;
        totalBacklog += bytes;
    }

    void Free(PeerId peer) {
        CountWaiting(peer, -static_cast<std::ptrdiff_t>(slots[peer].waitingBytes));
        slots[peer].waiting.clear();
        slots[peer].state = Slot::State::Free;
    }

    void SetTimeout(ENetPeer& peer) const {
        const auto longest = static_cast<enet_uint32>(timeout.count());
        enet_peer_timeout(&peer, ENET_PEER_TIMEOUT_LIMIT, longest, longest);
    }

    std::optional<DatagramEvent> Translate(const ENetEvent& event) {
        DatagramEvent translated{.peer = event.peer->incomingPeerID};
        Slot& slot = slots[translated.peer];
        if (event.type == ENET_EVENT_TYPE_CONNECT) {
            slot.state = Slot::State::Open;
            SetTimeout(*event.peer);
            if (isListener) {
                CountArrival(event.peer->address);
            }
            // By default the library drops unreliable packets whenever the round trip varies, and on a phone it always
            // does.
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
        Free(translated.peer);
        return translated;
    }

    Library library;
    std::vector<Slot> slots;
    std::vector<PeerId> behind;    ///< peers with waiting packets
    std::size_t totalBacklog = 0;  ///< bytes of all waiting packets
    std::chrono::milliseconds timeout;
    ENetHost* host;
    const bool isListener;
    ENetPacket* received = nullptr;
    bool hasMore = false;  ///< whether the last poll returned an event
    std::chrono::steady_clock::time_point lastWoken;
    std::chrono::steady_clock::time_point nextHalfOpenCheck;
    std::chrono::steady_clock::time_point nextSilenceCheck;
    Engine::SystemClock clock;
    UdpFilter::Arrivals arrivals;  ///< an address is forgotten once its allowance is full again
};

/// A client's host, with a thread that polls it whenever the owner does not.
class KeepAliveClient final : public DatagramHost {
public:
    KeepAliveClient(const std::string& hostName, std::uint16_t port, const UdpOptions& options)
        : options(options), host(nullptr, 1, options) {
        ENetAddress address{.host = 0, .port = port};
        if (enet_address_set_host_ip(&address, hostName.c_str()) == 0) {
            Dial(address);
        } else {
            lookup = LookUp(hostName, port);
        }
        keepAliveThread = std::jthread(std::bind_front(&KeepAliveClient::KeepAlive, this));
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
            current.packet = event->packet;  // a copy, as the thread may poll while the owner is still reading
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

    std::size_t TotalBacklog() const override {
        const std::scoped_lock lock(mutex);
        return host.TotalBacklog();
    }

    PeerId FurthestBehind() const override { return 0; }

    std::string Address(PeerId) const override { return {}; }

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

    void KeepAlive(const std::stop_token& stop) {
        std::condition_variable_any stopped;
        std::unique_lock lock(mutex);
        while (!stopped.wait_for(lock, stop, KeepAlivePeriod, [&] { return stop.stop_requested(); })) {
            DialOnceFound();
            const auto sincePoll = std::chrono::steady_clock::now() - lastPoll;
            if (!dialled || sincePoll < KeepAlivePeriod || sincePoll > options.longestKeepAlive) {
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
    std::future<std::optional<ENetAddress>> lookup;  ///< finds the server's address, until the client connects to it
    bool dialled = false;
    std::chrono::steady_clock::time_point lastPoll = std::chrono::steady_clock::now();
    std::deque<KeptEvent> kept;
    KeptEvent current;  ///< only the owner touches it
    std::jthread keepAliveThread;
};

}  // namespace

std::unique_ptr<DatagramHost> UdpNetwork::Listen(const std::string& hostName, std::uint16_t port,
                                                 std::size_t mostPeers) {
    const Library library;
    ENetAddress address{.host = 0, .port = port};
    if (enet_address_set_host(&address, hostName.c_str()) != 0) {
        return nullptr;
    }
    auto host = std::make_unique<EnetHost>(&address, std::min(mostPeers, MostPeers), options);
    return host->IsBound() ? std::move(host) : nullptr;
}

std::unique_ptr<DatagramHost> UdpNetwork::Connect(const std::string& host, std::uint16_t port) {
    return std::make_unique<KeepAliveClient>(host, port, options);
}

}  // namespace Online
