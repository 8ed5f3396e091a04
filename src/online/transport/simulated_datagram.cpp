/*
 * Provides datagram hosts on top of a simulated network, with one socket per peer. Poll goes
 * through the links and turns socket states and messages into events: a peer gives Connected
 * before its first packet, and its link is removed once Ended is reported. Send and Close put a
 * mark byte in front of what they write, and PollLink reads it at the other end to tell packets
 * from a close.
 */
#include "online/transport/simulated_datagram.h"

#include <algorithm>

#include "online/transport/simulated_network.h"

namespace Online {

namespace {

/// The first byte of every message says what it is.
constexpr char ReliableMark = 'R';
constexpr char UnreliableMark = 'U';
constexpr char CloseMark = 'C';

// Either listens, with `listener` set and links added as clients arrive, or connects, with
// `listener` null and a single link from the start.
class SimulatedHost final : public DatagramHost {
public:
    SimulatedHost(std::unique_ptr<SimulatedListener> listener, std::size_t mostPeers)
        : listener(std::move(listener)), mostPeers(mostPeers) {}

    // The link of a connecting host gets peer number 0.
    explicit SimulatedHost(std::unique_ptr<SimulatedSocket> socket) { links[nextPeer++].socket = std::move(socket); }

    std::optional<DatagramEvent> Poll() override {
        AcceptNewcomers();
        // Goes on at the peer that gave the last event. If that was 1 of the peers 0, 1 and 2,
        // this call asks 1 and 2; peer 0 waits until a pass has reached the end and returned
        // nothing.
        for (auto link = links.lower_bound(pollFrom); link != links.end(); ++link) {
            if (const std::optional<DatagramEvent> event = PollLink(link->first, link->second)) {
                // A number survives the erasing of its link, where an iterator would not;
                // `lower_bound` then finds the next peer.
                pollFrom = link->first;
                if (event->kind == DatagramEvent::Kind::Ended) {
                    links.erase(link);
                }
                return event;
            }
        }
        pollFrom = 0;
        return std::nullopt;
    }

    void Send(PeerId peer, std::string_view packet, Delivery delivery) override {
        // The limit depends on the direction and does not count the mark byte. Packets that are
        // too large or for an unknown peer are dropped silently.
        const std::size_t largest = listener ? LargestPacket : LargestPacketToListener;
        if (const auto link = links.find(peer); link != links.end() && packet.size() <= largest) {
            std::string message(1, delivery == Delivery::Reliable ? ReliableMark : UnreliableMark);
            message.append(packet);
            link->second.socket->Send(std::move(message), delivery);
        }
    }

    void Close(PeerId peer, std::uint8_t code) override {
        if (const auto link = links.find(peer); link != links.end()) {
            link->second.socket->Send({CloseMark, static_cast<char>(code)});
            // The link goes at once, so Poll reports no Ended for a peer that was closed from this
            // end.
            links.erase(link);
        }
    }

    std::size_t Backlog(PeerId peer) const override {
        const auto link = links.find(peer);
        return link != links.end() ? link->second.socket->Backlog() : 0;
    }

    std::size_t TotalBacklog() const override {
        std::size_t total = 0;
        for (const auto& [peer, link] : links) {
            total += link.socket->Backlog();
        }
        return total;
    }

    PeerId FurthestBehind() const override {
        const auto backlogOf = [](const auto& entry) { return entry.second.socket->Backlog(); };
        // Without links the 0 stands for nobody, but TotalBacklog is 0 then too, so a caller that
        // compares it with a limit first does not get here.
        return links.empty() ? 0 : std::ranges::max_element(links, {}, backlogOf)->first;
    }

    std::string Address(PeerId peer) const override { return links.at(peer).socket->RemoteHost(); }
    void Flush() override {}
    void Wait(std::chrono::milliseconds) override {}
    std::uint16_t Port() const override { return listener ? listener->Port() : 0; }

private:
    struct Link {
        std::unique_ptr<SimulatedSocket> socket;
        bool announced = false;
    };

    void AcceptNewcomers() {
        // Keeps accepting when the host is full: a socket that gets no link is destroyed here
        // instead of waiting at the listener. A connecting host skips the loop.
        while (std::unique_ptr<SimulatedSocket> socket = listener ? listener->Accept() : nullptr) {
            if (links.size() < mostPeers) {
                links[nextPeer++].socket = std::move(socket);
            }
        }
    }

    std::optional<DatagramEvent> PollLink(PeerId peer, Link& link) {
        using Kind = DatagramEvent::Kind;
        const SimulatedSocket::State state = link.socket->CurrentState();
        // Tested before anything else, so a refused or silent link ends in whatever state it is.
        // It counts as Unreachable if Connected was never reported, and as TimedOut afterwards.
        if (state == SimulatedSocket::State::Refused || link.socket->Silence() >= DatagramTimeout) {
            return DatagramEvent{
                .kind = Kind::Ended, .peer = peer, .end = link.announced ? LinkEnd::TimedOut : LinkEnd::Unreachable};
        }
        if (state == SimulatedSocket::State::Connecting) {
            return std::nullopt;
        }
        // Comes before the test for Closed, so a socket that connected and closed between two
        // polls still gives Connected first and Ended next.
        if (!std::exchange(link.announced, true)) {
            return DatagramEvent{.kind = Kind::Connected, .peer = peer};
        }
        if (state == SimulatedSocket::State::Closed) {
            return DatagramEvent{.kind = Kind::Ended, .peer = peer};
        }
        std::optional<std::string> message = link.socket->Receive();
        if (!message) {
            return std::nullopt;
        }
        // The event's packet is a view into `received`, so it is valid only until a later Poll
        // takes another message.
        received = std::move(*message);
        // A message of fewer than 2 bytes also counts as a close, with code 0, so a packet needs
        // at least one byte.
        if (received.size() < 2 || received[0] == CloseMark) {
            const auto code = static_cast<std::uint8_t>(received.size() < 2 ? 0 : received[1]);
            return DatagramEvent{.kind = Kind::Ended, .peer = peer, .closeCode = code};
        }
        const Delivery delivery = received[0] == ReliableMark ? Delivery::Reliable : Delivery::Unreliable;
        return DatagramEvent{
            .kind = Kind::Received, .peer = peer, .packet = std::string_view(received).substr(1), .delivery = delivery};
    }

    std::unique_ptr<SimulatedListener> listener;
    std::size_t mostPeers = 1;
    std::map<PeerId, Link> links;
    // Only counts up, so a host does not give a number to a second peer.
    PeerId nextPeer = 0;
    PeerId pollFrom = 0;  ///< the peer at which the next `Poll` goes on; 0 once all have been polled
    std::string received;
};

}  // namespace

SimulatedDatagramNetwork::SimulatedDatagramNetwork(SimulatedNetwork& network, std::string ownHost)
    : network(network), ownHost(std::move(ownHost)) {}

// The first argument is ignored, because the listener is opened on `ownHost`. Returns null if the
// network gives no listener.
std::unique_ptr<DatagramHost> SimulatedDatagramNetwork::Listen(const std::string&, std::uint16_t port,
                                                               std::size_t mostPeers) {
    std::unique_ptr<SimulatedListener> listener = network.Listen(ownHost, port);
    return listener ? std::make_unique<SimulatedHost>(std::move(listener), mostPeers) : nullptr;
}

// Returns a host at once; a failure to connect shows later, as an Ended event from Poll.
std::unique_ptr<DatagramHost> SimulatedDatagramNetwork::Connect(const std::string& host, std::uint16_t port) {
    return std::make_unique<SimulatedHost>(network.Connect(ownHost, host, port));
}

}  // namespace Online
