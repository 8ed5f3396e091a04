/// Feeds the relay's message handling with whatever four clients might send once their packets have been opened, and
/// reads all that it sends back as a client would.
///
///   input   step...
///   step    control u8 | length u8 | packet        control: peer 2 bits, unreliable 1, reconnect 1, ticks to wait 4

#include <cstdlib>

#include "online/relay/state_batch.h"
#include "online/relay/state_stream.h"
#include "server/relay/switchboard.h"

namespace {

using namespace Online;
using namespace Online::RelayProtocol;
using namespace std::chrono_literals;

constexpr PeerId PeerCount = 4;
constexpr auto Tick = 30ms;

void ReadStates(const StateBatch& batch) {
    for (const ViewState& state : UnpackStates(batch.bytes).value_or(StateRound()).states) {
        StreamReader stream(state.bytes);
        Engine::Pose pose;
        int number = 0;
        stream.Read(number);
        stream.EndSection();
        if (stream.Read(pose.position, pose.rotation) && !Engine::IsFinite(pose.rotation)) {
            std::abort();
        }
        stream.EndSection();
    }
}

/// Whatever one client sends, the others must only ever get packets that fit and that they can read.
class StrictClients final : public Server::Relay::PacketSink {
public:
    void Send(PeerId, std::string_view packet, Delivery) override {
        if (packet.size() + Seal::Overhead > LargestPacket) {
            std::abort();
        }
        while (!packet.empty()) {
            const std::optional<ServerMessage> message = TakeServerMessage(packet);
            if (!message) {
                std::abort();
            }
            const auto* traffic = std::get_if<RoomTraffic>(&*message);
            if (const auto* batch = traffic ? std::get_if<StateBatch>(&traffic->message) : nullptr) {
                ReadStates(*batch);
            }
        }
    }
};

struct Credentials {
    Cloud::TokenSigner signer{"the cloud's secret while fuzzing"};
    Server::RelayOptions options{.cloudKey = signer.Verifier()};
    std::vector<Authenticate> logins;

    Credentials() {
        for (PeerId peer = 0; peer < PeerCount; ++peer) {
            const std::string user = "u" + std::to_string(peer);
            const std::int64_t expiry = Engine::SimulatedClock().UnixMilliseconds() + 24h / 1ms;
            logins.push_back({user, user, signer.Issue({user, expiry}), "1.0.0", "1.0.0", "eu"});
        }
    }
};

class Run {
public:
    /// Three peers in a room with a few objects, and one that has not authenticated.
    explicit Run(const Credentials& credentials)
        : credentials(credentials), switchboard(credentials.options, clock, clients) {
        switchboard.Open(PeerCount - 1);
        for (PeerId peer = 0; peer < PeerCount - 1; ++peer) {
            Reconnect(peer);
            const RoomOptions room{.name = "123456", .properties = {{"GMP", std::uint8_t{0}}}, .listedKeys = {"GMP"}};
            Send(peer, peer == 0 ? ClientMessage(CreateRoom{room}) : JoinRoom{room.name});
            const ViewId id = static_cast<int>(peer + 1) * ViewIdsPerActor + 1;
            Send(peer, RoomMessage(CreateObject{.id = id, .viewCount = 2, .roomObject = peer == 0}));
        }
    }

    ~Run() {
        for (PeerId peer = 0; peer < PeerCount; ++peer) {
            switchboard.Close(peer);
            switchboard.Update();
        }
    }

    void Step(std::uint8_t control, std::string_view packet) {
        const PeerId peer = control % PeerCount;
        if (control & 8) {
            Reconnect(peer);
        }
        Receive(peer, packet, control & 4 ? Delivery::Unreliable : Delivery::Reliable);
        clock.Advance(Tick * (control >> 4));
        switchboard.Update();
    }

private:
    void Reconnect(PeerId peer) {
        switchboard.Close(peer);
        switchboard.Open(peer);
        Send(peer, credentials.logins[peer]);
    }

    void Send(PeerId peer, const ClientMessage& message) { Receive(peer, Encode(message), Delivery::Reliable); }

    void Receive(PeerId peer, std::string_view packet, Delivery delivery) {
        if (switchboard.Receive(peer, packet, delivery)) {
            switchboard.Close(peer);
            switchboard.Open(peer);
        }
    }

    const Credentials& credentials;
    Engine::SimulatedClock clock;
    StrictClients clients;
    Server::Relay::Switchboard switchboard;
};

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    static const Credentials credentials;
    Run run(credentials);
    std::string_view input(reinterpret_cast<const char*>(data), size);
    while (input.size() >= 2) {
        const std::string_view packet = input.substr(2, static_cast<std::uint8_t>(input[1]));
        run.Step(static_cast<std::uint8_t>(input[0]), packet);
        input.remove_prefix(2 + packet.size());
    }
    return 0;
}
