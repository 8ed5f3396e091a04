#include "server/relay/relay_server.h"

#include <algorithm>
#include <map>
#include <unordered_map>
#include <vector>

#include "server/relay/relay_limits.h"
#include "server/relay/switchboard.h"

namespace Server {

using Online::DatagramEvent;
using Online::Delivery;
using Online::DisconnectCause;
using Online::PeerId;

namespace {

/// So that a flood of arrivals cannot keep the answers from going out.
constexpr int MostEventsPerPump = 4096;

}  // namespace

/// Stands between the transport and the switchboard: it seals and opens, and drops whom it must.
class RelayServer::Gate final : public Relay::PacketSink {
public:
    Gate(RelayOptions options, const Engine::Clock& clock, std::unique_ptr<Online::DatagramHost> host)
        : options(std::move(options)), clock(clock), host(std::move(host)), switchboard(this->options, clock, *this) {}

    void Pump() {
        for (int handled = 0; handled < MostEventsPerPump; ++handled) {
            const std::optional<DatagramEvent> event = host->Poll();
            if (!event) {
                break;
            }
            Handle(*event);
            DropLaggards();
        }
        DropLoiterers();
        for (const PeerId peer : switchboard.TakeBannedPeers()) {
            Drop(peer, DisconnectCause::DroppedByServer);
        }
        switchboard.Update();
        DropLaggards();
        if (std::exchange(hasQueued, false)) {
            host->Flush();
        }
    }

    void Send(PeerId peer, std::string_view packet, Delivery delivery) override {
        if (host->Backlog(peer) > Relay::Limits::Backlog) {
            laggards.push_back(peer);  // not at once: a room may be going through its members
            return;
        }
        seals.at(peer).Close(packet, delivery, sealed);
        host->Send(peer, sealed, delivery);
        hasQueued = true;
    }

    const RelayOptions options;
    const Engine::Clock& clock;
    const std::unique_ptr<Online::DatagramHost> host;
    Relay::Switchboard switchboard;

private:
    void Handle(const DatagramEvent& event) {
        if (event.kind == DatagramEvent::Kind::Received) {
            if (const Relay::Switchboard::Verdict verdict = Receive(event)) {
                Drop(event.peer, *verdict);
            }
            return;
        }
        Forget(event.peer);
        if (event.kind == DatagramEvent::Kind::Connected) {
            deadlines[event.peer] = clock.Now() + Relay::Limits::TimeToAuthenticate;
        }
    }

    Relay::Switchboard::Verdict Receive(const DatagramEvent& event) {
        const auto seal = seals.find(event.peer);
        if (seal == seals.end()) {
            return Greet(event);
        }
        if (!seal->second.Open(event.packet, event.delivery, opened)) {
            if (event.delivery == Delivery::Reliable) {
                return DisconnectCause::DroppedByServer;
            }
            opened.clear();  // the network may have duplicated it
        }
        return switchboard.Receive(event.peer, opened, event.delivery);
    }

    Relay::Switchboard::Verdict Greet(const DatagramEvent& event) {
        const std::optional<Online::AcceptedHello> accepted = Online::AcceptHello(event.packet, options.keys);
        if (!accepted) {
            return DisconnectCause::UnknownApplication;
        }
        seals.emplace(event.peer, accepted->seal);
        switchboard.Open(event.peer);
        host->Send(event.peer, accepted->answer, Delivery::Reliable);
        hasQueued = true;
        return std::nullopt;
    }

    void DropLoiterers() {
        std::erase_if(deadlines, [this](const auto& entry) { return switchboard.IsAuthenticated(entry.first); });
        const Engine::Duration now = clock.Now();
        for (auto next = deadlines.begin(); next != deadlines.end();) {
            const auto [peer, deadline] = *next++;
            if (now >= deadline) {
                Drop(peer, DisconnectCause::ServerTimeout);
            }
        }
    }

    void DropLaggards() {
        while (!laggards.empty()) {
            const PeerId peer = laggards.back();
            laggards.pop_back();
            Drop(peer, DisconnectCause::ServerTimeout);
        }
    }

    void Drop(PeerId peer, DisconnectCause cause) {
        host->Close(peer, static_cast<std::uint8_t>(cause));
        hasQueued = true;
        Forget(peer);
    }

    void Forget(PeerId peer) {
        switchboard.Close(peer);
        seals.erase(peer);
        deadlines.erase(peer);
    }

    std::unordered_map<PeerId, Online::Seal> seals;
    std::map<PeerId, Engine::Duration> deadlines;  ///< of those who have not authenticated yet
    std::vector<PeerId> laggards;
    std::string opened;
    std::string sealed;
    bool hasQueued = false;
};

RelayServer::RelayServer(RelayOptions options, const Engine::Clock& clock, std::unique_ptr<Online::DatagramHost> host)
    : gate(std::make_unique<Gate>(std::move(options), clock, std::move(host))) {}

RelayServer::~RelayServer() = default;

void RelayServer::Pump() {
    gate->Pump();
}

void RelayServer::Wait(std::chrono::milliseconds longest) {
    using std::chrono::milliseconds;
    if (const std::optional<Engine::Duration> due = gate->switchboard.NextFlush()) {
        longest = std::clamp(std::chrono::ceil<milliseconds>(*due - gate->clock.Now()), milliseconds(0), longest);
    }
    gate->host->Wait(longest);
}

void RelayServer::SetBan(const std::string& userId, std::int64_t until) {
    gate->switchboard.SetBan(userId, until);
}

std::string RelayServer::ApplicationId() const {
    return Online::SealingKeyToText(gate->options.keys.publicKey);
}

std::uint16_t RelayServer::Port() const {
    return gate->host->Port();
}

std::size_t RelayServer::PlayerCount() const {
    return gate->switchboard.PlayerCount();
}

}  // namespace Server
