/// Feeds the relay whatever four clients might send, from the hello of the handshake to sealed room messages. They
/// share a room with a sound client, which reads what the relay passes on and must come through unharmed.
///
///   input   step...
///   step    action u8 | control u8 | length u8 | bytes        control: peer 2 bits, unreliable 1, ticks to wait 5

#include <cstdlib>

#include "engine/core/log.h"
#include "engine/core/text.h"
#include "online/relay/relay_client.h"
#include "online/relay/room_objects.h"
#include "online/relay/state_stream.h"
#include "online/transport/simulated_datagram.h"
#include "online/transport/simulated_network.h"
#include "server/relay/relay_server.h"

namespace {

using namespace Online;
using namespace Online::RelayProtocol;
using namespace std::chrono_literals;

constexpr int PeerCount = 4;
constexpr auto Tick = 30ms;
constexpr const char* RoomName = "123456";

/// "Altered" is the sound packet with the step's bytes laid over it by exclusive or; the first says where.
enum class Action : std::uint8_t {
    Dial,
    AlteredHello,
    AlteredLogin,
    AlteredSealed,
    AlteredAnswer,  ///< as a client would get it from a false server
    Unsealed,
    Replay,
    Rejoin,
    Ban,
    Loiter,
    Sealed,  ///< and every higher number
};

void Require(bool holds, std::string_view what) {
    if (!holds) {
        fmt::print(stderr, "Broken: {}\n", what);
        std::abort();
    }
}

std::string Altered(std::string packet, std::string_view mask) {
    if (mask.empty()) {
        return packet;
    }
    const std::size_t start = static_cast<std::uint8_t>(mask.front()) % packet.size();
    mask.remove_prefix(1);
    packet.resize(std::max(packet.size(), start + mask.size()));
    const std::span<char> covered = std::span(packet).subspan(start);
    std::ranges::transform(mask, covered, covered.begin(), std::bit_xor<char>());
    return packet;
}

bool ProvesIdentity(std::string_view packet, const Authenticate& issued) {
    const std::optional<ClientMessage> message = TakeClientMessage(packet);
    const auto* login = message ? std::get_if<Authenticate>(&*message) : nullptr;
    // The signature's hex digits are read in either case.
    return login && login->userId == issued.userId && Engine::ToLower(login->cloudToken) == issued.cloudToken;
}

struct Credentials {
    Cloud::TokenSigner signer{"the cloud's secret while fuzzing"};
    Server::RelayOptions options{.keys = SealingKeyPair::Generate(), .cloudKey = signer.Verifier()};
    ClientHandshake handshake{options.keys.publicKey};
    std::vector<Authenticate> logins;  ///< the sound client's comes last

    Credentials() {
        Engine::Log::SetEnabled(false);
        for (int peer = 0; peer <= PeerCount; ++peer) {
            const std::string user = "u" + std::to_string(peer);
            const std::int64_t expiry = Engine::SimulatedClock().UnixMilliseconds() + 24h / 1ms;
            logins.push_back({user, user, signer.Issue({user, expiry}), "1.0.0", "1.0.0", "eu"});
        }
    }
};

/// A client that speaks the handshake by hand.
struct Peer {
    std::unique_ptr<DatagramHost> host;
    std::optional<Seal> seal;
    std::string lastPacket;
    bool isGreeted = false;
    bool helloWasSound = false;
    bool mayBeWelcomed = false;

    void Send(std::string packet, Delivery delivery) {
        lastPacket = std::move(packet);
        host->Send(0, lastPacket, delivery);
    }

    std::string Sealed(std::string_view plain, Delivery delivery) {
        std::string packet(plain);
        if (seal) {
            seal->Close(plain, delivery, packet);
        }
        return packet;
    }

    void Say(const ClientMessage& message) { Send(Sealed(Encode(message), Delivery::Reliable), Delivery::Reliable); }

    /// Whatever one client sends, the others must only ever get packets that they can open and read.
    void Listen(const ClientHandshake& handshake) {
        while (const std::optional<DatagramEvent> event = host->Poll()) {
            if (event->kind != DatagramEvent::Kind::Received) {
                continue;
            }
            if (!std::exchange(isGreeted, true)) {
                seal = handshake.Finish(event->packet);
                Require(seal.has_value(), "the answer to a hello is sound");
            } else {
                Read(*event);
            }
        }
    }

    void Read(const DatagramEvent& event) {
        std::string plain;
        Require(helloWasSound && seal->Open(event.packet, event.delivery, plain), "only a true handshake is served");
        for (std::string_view rest = plain; !rest.empty();) {
            const std::optional<ServerMessage> message = TakeServerMessage(rest);
            Require(message.has_value(), "a client can read what the relay sends");
            Require(mayBeWelcomed || std::holds_alternative<Pong>(*message), "nothing is served before the token");
        }
    }
};

void ReadState(const ViewState& state) {
    StreamReader stream(state.bytes);
    Engine::Pose pose;
    int number = 0;
    stream.Read(number);
    stream.EndSection();
    Require(!stream.Read(pose.position, pose.rotation) || Engine::IsFinite(pose.rotation), "a rotation is finite");
    stream.EndSection();
}

class Run : public Engine::Object {
public:
    /// Three peers and then the sound client in a room with a few objects, and one peer that has only dialled.
    explicit Run(const Credentials& credentials) : credentials(credentials) {
        for (int index = 0; index < PeerCount; ++index) {
            Dial(peers[index]);
        }
        for (int index = 0; index < PeerCount - 1; ++index) {
            Join(index);
            const ViewId id = (index + 1) * ViewIdsPerActor + 1;
            peers[index].Say(RoomMessage(CreateObject{.id = id, .viewCount = 2, .roomObject = index == 0}));
        }

        const Authenticate& login = credentials.logins.back();
        sound.Objects().stateReceived.Add(this, [](const ViewState& state, const MessageInfo&) { ReadState(state); });
        sound.Connect({.address = fmt::format("server:{}", server.Port()),
                       .applicationId = server.ApplicationId(),
                       .region = login.region,
                       .userId = login.userId,
                       .cloudToken = login.cloudToken,
                       .version = login.version});
        while (!sound.IsConnected()) {
            Pump();
        }
        sound.JoinRoom(RoomName);
        while (!sound.InRoom()) {
            Pump();
        }
    }

    void Step(Action action, std::uint8_t control, std::string_view bytes) {
        Act(action, control % PeerCount, (control & 4) != 0 ? Delivery::Unreliable : Delivery::Reliable, bytes);
        clock.Advance(Tick * (control >> 3));
        Pump();
        Require(sound.InRoom(), "nobody can cost another its place");
    }

private:
    void Act(Action action, int index, Delivery delivery, std::string_view bytes) {
        Peer& peer = peers[index];
        switch (action) {
            case Action::Dial: return Dial(peer);
            case Action::AlteredHello: return Greet(peer, Altered(credentials.handshake.Hello(), bytes));
            case Action::AlteredLogin: return LogIn(index, bytes);
            case Action::AlteredSealed:
                return peer.Send(Altered(peer.Sealed(Encode(Ping{}), delivery), bytes), delivery);
            case Action::AlteredAnswer: std::ignore = credentials.handshake.Finish(bytes); return;
            case Action::Unsealed: return peer.Send(std::string(bytes), delivery);
            case Action::Replay: return peer.Send(peer.lastPacket, delivery);
            case Action::Rejoin: return Join(index);
            case Action::Ban:
                return server.SetBan(credentials.logins[index].userId, clock.UnixMilliseconds() + 1min / 1ms);
            case Action::Loiter: return clock.Advance(20s);
            default: return peer.Send(peer.Sealed(bytes, delivery), delivery);
        }
    }

    void Dial(Peer& peer) { peer = {.host = peersSide.Connect("server", server.Port())}; }

    void Greet(Peer& peer, const std::string& hello) {
        peer.helloWasSound |= !peer.isGreeted && hello == credentials.handshake.Hello();
        peer.Send(hello, Delivery::Reliable);
    }

    /// On a new link.
    void LogIn(int index, std::string_view mask) {
        Peer& peer = peers[index];
        Dial(peer);
        Greet(peer, credentials.handshake.Hello());
        Pump();
        const std::string message = Altered(Encode(credentials.logins[index]), mask);
        peer.mayBeWelcomed = ProvesIdentity(message, credentials.logins[index]);
        peer.Send(peer.Sealed(message, Delivery::Reliable), Delivery::Reliable);
    }

    void Join(int index) {
        Peer& peer = peers[index];
        LogIn(index, "");
        peer.Say(CreateRoom{
            {.name = RoomName, .maxPlayers = 12, .properties = {{"GMP", std::uint8_t{0}}}, .listedKeys = {"GMP"}}});
        peer.Say(JoinRoom{RoomName});
        Pump();
    }

    void Pump() {
        server.Pump();
        for (Peer& peer : peers) {
            peer.Listen(credentials.handshake);
        }
        sound.Pump();
        sound.Flush();
    }

    const Credentials& credentials;
    Engine::SimulatedClock clock;
    SimulatedNetwork network{clock};
    SimulatedDatagramNetwork peersSide{network, "peers"};
    Server::RelayServer server{
        credentials.options, clock,
        SimulatedDatagramNetwork(network, "server").Listen("", 0, Server::RelayServer::MostPeers)};
    std::array<Peer, PeerCount> peers;
    RelayClient sound{clock, std::make_unique<SimulatedDatagramNetwork>(network, "sound")};
};

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    constexpr std::size_t StepHead = 3;
    static const Credentials credentials;
    Run run(credentials);
    std::string_view input(reinterpret_cast<const char*>(data), size);
    while (input.size() >= StepHead) {
        const std::string_view bytes = input.substr(StepHead, static_cast<std::uint8_t>(input[2]));
        run.Step(static_cast<Action>(input[0]), static_cast<std::uint8_t>(input[1]), bytes);
        input.remove_prefix(StepHead + bytes.size());
    }
    return 0;
}
