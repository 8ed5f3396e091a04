#pragma once

#include <chrono>
#include <cstdint>
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <random>
#include <string>
#include <utility>

#include "online/transport/delivery.h"

namespace Engine {
class Clock;
}

namespace Online {

/// The quality of the connection between two hosts, in each direction.
struct LinkConditions {
    std::chrono::milliseconds delay{0};
    std::chrono::milliseconds jitter{0};  ///< a message takes up to this much longer
    double loss = 0;                      ///< share of transmissions that are lost, below 1
};

class SimulatedNetwork;

/// One end of a connection that carries whole messages. It is polled: a message can be received once the clock has
/// reached its time of arrival. Destroying a socket closes it.
class SimulatedSocket {
public:
    enum class State {
        Connecting,  ///< lasts for as long as either host is cut off
        Open,
        Refused,  ///< nobody listens at the address
        Closed,   ///< this end has closed, or the other end has and all its messages have been received
    };

    ~SimulatedSocket();

    State CurrentState() const;
    const std::string& RemoteHost() const;

    /// May be called while still connecting; does nothing once closed.
    void Send(std::string message, Delivery delivery = Delivery::Reliable);
    std::optional<std::string> Receive();
    /// The other end learns of the closing after it has received everything that was sent reliably.
    void Close();

    /// Bytes of reliable messages that the other end has not taken yet.
    std::size_t Backlog() const;
    /// How long the connection has been cut; zero while it works. As on a real network, the caller decides when to give
    /// up.
    std::chrono::microseconds Silence() const;

private:
    friend class SimulatedNetwork;
    friend class SimulatedListener;
    struct Connection;
    struct Direction;

    SimulatedSocket(std::shared_ptr<Connection> connection, int side);
    Direction& Inbound() const;
    Direction& Outbound() const;
    bool HasArrived(std::chrono::microseconds arrival) const;

    std::shared_ptr<Connection> connection;
    int side;  ///< 0 for the end that connected, 1 for the one that listened
};

/// A listening port. Destroying it frees the port, but accepted sockets live on.
class SimulatedListener {
public:
    ~SimulatedListener();

    /// The next connection that has come in, or null.
    std::unique_ptr<SimulatedSocket> Accept();
    std::uint16_t Port() const { return address.second; }

private:
    friend class SimulatedNetwork;
    using Address = std::pair<std::string, std::uint16_t>;

    SimulatedListener(SimulatedNetwork& network, Address address);

    SimulatedNetwork& network;
    Address address;
    std::deque<std::unique_ptr<SimulatedSocket>> waiting;
};

/// A network of named hosts inside one process, with delay, loss and cuts. The same seed and the same calls give the
/// same run. It needs no pumping, is for one thread, and must outlive its listeners and sockets.
class SimulatedNetwork {
public:
    explicit SimulatedNetwork(const Engine::Clock& clock, std::uint64_t seed = 1);
    SimulatedNetwork(const SimulatedNetwork&) = delete;
    SimulatedNetwork& operator=(const SimulatedNetwork&) = delete;

    /// Sets the conditions between hosts that have none of their own. A new network is instant and loses nothing.
    void SetConditions(const LinkConditions& conditions);
    /// Sets the conditions for all traffic to and from one host.
    void SetConditions(const std::string& host, const LinkConditions& conditions);

    /// Pulls a host's cable: nothing reaches it or leaves it, and nobody is told. Reliable messages wait for `Restore`.
    void Cut(const std::string& host);
    /// Cuts the host once this many more reliable messages to or from it have been received.
    void CutAfter(const std::string& host, int messages);
    void Restore(const std::string& host);
    bool IsCut(const std::string& host) const;
    /// Runs `end` as if the programs on the host were killed: other hosts do not learn that its sockets close, and what
    /// it sent last is lost.
    void Kill(const std::string& host, const std::function<void()>& end);

    /// Port 0 picks a free one. Null when the port is taken.
    std::unique_ptr<SimulatedListener> Listen(const std::string& host, std::uint16_t port);
    std::unique_ptr<SimulatedSocket> Connect(const std::string& fromHost, const std::string& toHost,
                                             std::uint16_t port);

    std::chrono::microseconds Now() const;

private:
    friend class SimulatedSocket;
    friend class SimulatedListener;

    const LinkConditions& ConditionsBetween(const std::string& first, const std::string& second) const;
    /// When a message sent now arrives, or nothing if it is lost.
    std::optional<std::chrono::microseconds> DrawArrival(const std::string& from, const std::string& to,
                                                         Delivery delivery);
    double DrawShare();
    void CountMessage(const std::string& host);

    const Engine::Clock& clock;
    std::mt19937_64 random;
    LinkConditions commonConditions;
    std::map<std::string, LinkConditions> hostConditions;
    std::map<std::string, std::chrono::microseconds> cutSince;
    std::map<std::string, int> messagesUntilCut;
    std::optional<std::string> dying;
    std::map<SimulatedListener::Address, SimulatedListener*> listeners;
};

}  // namespace Online
