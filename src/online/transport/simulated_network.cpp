/*
 * Works out at the moment of sending when a message will arrive, and compares that time with the
 * clock whenever a socket is polled. The two sockets of a connection share one `Connection`: each
 * writes to its own `Direction` and reads the other's. A cut leaves arrival times alone and only
 * hides what has arrived, so reliable messages whose time has passed show up at once when it ends.
 * All draws advance one random generator, so adding or reordering draws changes the run.
 */
#include "online/transport/simulated_network.h"

#include <algorithm>
#include <array>
#include <functional>

#include "engine/core/clock.h"

namespace Online {

using namespace std::chrono_literals;
using std::chrono::microseconds;

namespace {

constexpr std::uint16_t FirstFreePort = 49'152;
// Added to each resend, so that a loss costs time even on a link without delay.
constexpr auto ShortestResendWait = 20ms;
// Keeps a reliable message from being resent forever when `loss` is near 1: after 16 resends it
// arrives anyway.
constexpr int MostResends = 16;

}  // namespace

struct SimulatedSocket::Direction {
    struct Message {
        std::string bytes;
        Delivery delivery;
    };

    std::multimap<microseconds, Message> underWay;  ///< by time of arrival, then by order of sending
    microseconds lastReliableArrival{0};
    std::size_t reliableBytes = 0;
    std::optional<microseconds> closeArrival;  ///< set once the sending end has closed
};

struct SimulatedSocket::Connection {
    SimulatedNetwork& network;
    std::array<std::string, 2> hosts;
    // `CurrentState` sets an entry to `microseconds::min()` once that end has opened.
    std::array<microseconds, 2> opensAt;  ///< when each end learns of the connection
    bool refused = false;
    std::array<Direction, 2> from{};
    std::optional<microseconds> silentSince;  ///< set for good when the program at one end is killed

    bool IsCut() const { return silentSince || network.IsCut(hosts[0]) || network.IsCut(hosts[1]); }
};

SimulatedSocket::SimulatedSocket(std::shared_ptr<Connection> connection, int side)
    : connection(std::move(connection)), side(side) {}

SimulatedSocket::~SimulatedSocket() {
    Close();
}

SimulatedSocket::Direction& SimulatedSocket::Inbound() const {
    return connection->from[1 - side];
}

SimulatedSocket::Direction& SimulatedSocket::Outbound() const {
    return connection->from[side];
}

const std::string& SimulatedSocket::RemoteHost() const {
    return connection->hosts[1 - side];
}

bool SimulatedSocket::HasArrived(microseconds arrival) const {
    return arrival <= connection->network.Now() && !connection->IsCut();
}

// The order of the checks matters: an end that has closed itself is `Closed` whatever the network
// does, and a refusal shows only after its round trip.
SimulatedSocket::State SimulatedSocket::CurrentState() const {
    if (Outbound().closeArrival) {
        return State::Closed;
    }
    // A reference into the shared connection, so this const method can record the opening.
    microseconds& opensAt = connection->opensAt[side];
    if (opensAt != microseconds::min()) {
        if (!HasArrived(opensAt)) {
            return State::Connecting;
        }
        opensAt = microseconds::min();  // once open, it stays open even if the network is cut
    }
    if (connection->refused) {
        return State::Refused;
    }
    const Direction& inbound = Inbound();
    // Messages still under way keep the state `Open`, because `Receive` returns nothing in another
    // state.
    const bool closedByPeer = inbound.closeArrival && HasArrived(*inbound.closeArrival) && inbound.underWay.empty();
    return closedByPeer ? State::Closed : State::Open;
}

void SimulatedSocket::Send(std::string message, Delivery delivery) {
    Direction& outbound = Outbound();
    // A cut drops unreliable messages here, while reliable ones are queued and wait.
    if (outbound.closeArrival || connection->refused || (delivery == Delivery::Unreliable && connection->IsCut())) {
        return;
    }
    std::optional<microseconds> arrival =
        connection->network.DrawArrival(connection->hosts[side], RemoteHost(), delivery);
    if (!arrival) {
        return;
    }
    if (delivery == Delivery::Reliable) {
        // Never earlier than the reliable message before it: if that one arrives at 80 ms and this
        // one draws 60 ms, it moves to 80 ms, where the multimap keeps the order of insertion.
        // Unreliable messages skip this and may overtake.
        arrival = std::max(*arrival, outbound.lastReliableArrival);
        outbound.lastReliableArrival = *arrival;
        outbound.reliableBytes += message.size();
    }
    outbound.underWay.emplace(*arrival, Direction::Message{std::move(message), delivery});
}

std::optional<std::string> SimulatedSocket::Receive() {
    Direction& inbound = Inbound();
    if (inbound.underWay.empty() || !HasArrived(inbound.underWay.begin()->first) || CurrentState() != State::Open) {
        return std::nullopt;
    }
    Direction::Message message = std::move(inbound.underWay.extract(inbound.underWay.begin()).mapped());
    if (message.delivery == Delivery::Reliable) {
        inbound.reliableBytes -= message.bytes.size();
        // Counted after the message has been taken, so the one that triggers a cut is still
        // delivered.
        std::ranges::for_each(connection->hosts,
                              std::bind_front(&SimulatedNetwork::CountMessage, &connection->network));
    }
    return std::move(message.bytes);
}

void SimulatedSocket::Close() {
    Direction& outbound = Outbound();
    // Runs even when this end has closed before, since a kill also hides a closing that is still
    // on its way.
    if (connection->network.dying == connection->hosts[side]) {
        connection->silentSince = connection->silentSince.value_or(connection->network.Now());
    }
    if (!outbound.closeArrival) {
        // `DrawArrival` returns nothing only for unreliable messages, so the value is there.
        const microseconds arrival =
            *connection->network.DrawArrival(connection->hosts[side], RemoteHost(), Delivery::Reliable);
        outbound.closeArrival = std::max(arrival, outbound.lastReliableArrival);
    }
}

std::size_t SimulatedSocket::Backlog() const {
    return Outbound().reliableBytes;
}

// The longest span counts: with one host cut at 3 s and the other at 5 s, it is 6 s at 9 s.
microseconds SimulatedSocket::Silence() const {
    const SimulatedNetwork& network = connection->network;
    microseconds longest = connection->silentSince ? network.Now() - *connection->silentSince : 0us;
    for (const std::string& host : connection->hosts) {
        if (const auto cut = network.cutSince.find(host); cut != network.cutSince.end()) {
            longest = std::max(longest, network.Now() - cut->second);
        }
    }
    return longest;
}

SimulatedListener::SimulatedListener(SimulatedNetwork& network, Address address)
    : network(network), address(std::move(address)) {
    network.listeners.emplace(this->address, this);
}

SimulatedListener::~SimulatedListener() {
    network.listeners.erase(address);
}

std::unique_ptr<SimulatedSocket> SimulatedListener::Accept() {
    // A connection still on its way is passed over, so a later one over a faster link can be
    // accepted first.
    const auto arrived = std::ranges::find_if(
        waiting, [](const auto& socket) { return socket->CurrentState() != SimulatedSocket::State::Connecting; });
    if (arrived == waiting.end()) {
        return nullptr;
    }
    std::unique_ptr<SimulatedSocket> socket = std::move(*arrived);
    waiting.erase(arrived);
    return socket;
}

SimulatedNetwork::SimulatedNetwork(const Engine::Clock& clock, std::uint64_t seed) : clock(clock), random(seed) {}

void SimulatedNetwork::SetConditions(const LinkConditions& conditions) {
    commonConditions = conditions;
}

void SimulatedNetwork::SetConditions(const std::string& host, const LinkConditions& conditions) {
    hostConditions[host] = conditions;
}

void SimulatedNetwork::Cut(const std::string& host) {
    // Keeps the first time if the host is already cut, so `Silence` does not start again.
    cutSince.try_emplace(host, Now());
}

void SimulatedNetwork::CutAfter(const std::string& host, int messages) {
    messagesUntilCut[host] = messages;
}

void SimulatedNetwork::CountMessage(const std::string& host) {
    if (const auto count = messagesUntilCut.find(host); count != messagesUntilCut.end() && --count->second == 0) {
        messagesUntilCut.erase(count);
        Cut(host);
    }
}

// Also cancels a pending `CutAfter`, but does not revive connections that `Kill` silenced.
void SimulatedNetwork::Restore(const std::string& host) {
    messagesUntilCut.erase(host);
    cutSince.erase(host);
}

// `Close` reads `dying`, so only sockets closed or destroyed while `end` runs are silenced.
void SimulatedNetwork::Kill(const std::string& host, const std::function<void()>& end) {
    dying = host;
    end();
    dying.reset();
}

bool SimulatedNetwork::IsCut(const std::string& host) const {
    return cutSince.contains(host);
}

std::unique_ptr<SimulatedListener> SimulatedNetwork::Listen(const std::string& host, std::uint16_t port) {
    if (port == 0) {
        port = FirstFreePort;
        while (listeners.contains({host, port})) {
            ++port;
        }
    } else if (listeners.contains({host, port})) {
        return nullptr;
    }
    return std::unique_ptr<SimulatedListener>(new SimulatedListener(*this, {host, port}));
}

std::unique_ptr<SimulatedSocket> SimulatedNetwork::Connect(const std::string& fromHost, const std::string& toHost,
                                                           std::uint16_t port) {
    const microseconds there = *DrawArrival(fromHost, toHost, Delivery::Reliable);
    // Both draws count from now, so now is subtracted once: at 100 ms with a delay of 30 ms, the
    // listening end opens at 130 ms and the connecting end at 160 ms.
    const microseconds andBack = there + (*DrawArrival(toHost, fromHost, Delivery::Reliable) - Now());
    const auto listener = listeners.find({toHost, port});
    const bool refused = listener == listeners.end();
    const auto connection = std::make_shared<SimulatedSocket::Connection>(
        SimulatedSocket::Connection{*this, {fromHost, toHost}, {andBack, there}, refused});
    if (!refused) {
        listener->second->waiting.push_back(std::unique_ptr<SimulatedSocket>(new SimulatedSocket(connection, 1)));
    }
    return std::unique_ptr<SimulatedSocket>(new SimulatedSocket(connection, 0));
}

microseconds SimulatedNetwork::Now() const {
    return std::chrono::duration_cast<microseconds>(clock.Now());
}

const LinkConditions& SimulatedNetwork::ConditionsBetween(const std::string& first, const std::string& second) const {
    // The first host's own conditions win. `DrawArrival` passes the sender first, so with A at 10
    // ms and B at 50 ms, A to B takes 10 ms and B to A 50 ms.
    for (const std::string* host : {&first, &second}) {
        if (const auto own = hostConditions.find(*host); own != hostConditions.end()) {
            return own->second;
        }
    }
    return commonConditions;
}

std::optional<microseconds> SimulatedNetwork::DrawArrival(const std::string& from, const std::string& to,
                                                          Delivery delivery) {
    const LinkConditions& conditions = ConditionsBetween(from, to);
    microseconds arrival =
        Now() + conditions.delay + std::chrono::duration_cast<microseconds>(conditions.jitter * DrawShare());
    // With a delay of 50 ms, no jitter and one loss, a reliable message takes 50 + 120 = 170 ms.
    for (int resends = 0; resends < MostResends && DrawShare() < conditions.loss; ++resends) {
        if (delivery == Delivery::Unreliable) {
            return std::nullopt;
        }
        // A resend costs about a round trip, because the sender first waits for the acknowledgement.
        arrival += 2 * conditions.delay + ShortestResendWait;
    }
    return arrival;
}

// Scales the top 53 bits, as many as a double holds exactly, to a value from 0 up to but not
// including 1. So a `loss` of 0 never loses.
double SimulatedNetwork::DrawShare() {
    // The standard distributions differ between libraries; this gives the same run everywhere.
    return static_cast<double>(random() >> 11) * 0x1p-53;
}

}  // namespace Online
