/// Feeds the relay whatever four clients might send, from the hello of the handshake to sealed room messages. They
/// share a room with an honest client, which must stay connected and be able to read all that the relay passes on.

#include "engine/core/log.h"
#include "engine/core/text.h"
#include "fuzz/sealed_peer.h"
#include "online/relay/relay_client.h"
#include "online/relay/room_objects.h"
#include "online/relay/state_stream.h"
#include "online/transport/simulated_datagram.h"
#include "online/transport/simulated_network.h"
#include "server/relay/relay_server.h"

namespace {

using namespace Fuzzing;
using namespace Online;
using namespace Online::RelayProtocol;
using namespace std::chrono_literals;

constexpr int PeerCount = 4;
constexpr auto Tick = 30ms;
constexpr const char* RoomName = "123456";

/// An "Altered" action sends a valid packet that the step's bytes have changed.
enum class Action : std::uint8_t {
    Dial,
    AlteredHello,
    AlteredLogin,
    AlteredSealed,
    AlteredAnswer,  ///< an answer to a client, as from a false server
    Unsealed,
    Replay,
    Rejoin,
    Ban,
    Loiter,
    Sealed,  ///< and every higher number
};

// Tells whether an altered login may still be accepted. Only the user and the token count, so a
// change to the version or region doesn't matter. Ignoring case is lenient on purpose of the
// check: it decides when an answer is allowed, and never demands one.
bool ProvesIdentity(std::string_view packet, const Authenticate& issued) {
    const std::optional<ClientMessage> message = TakeClientMessage(packet);
    const auto* login = message ? std::get_if<Authenticate>(&*message) : nullptr;
    // The altered token may still be good, because its signature's hex digits are read in either case.
    return login && login->userId == issued.userId && Engine::ToLower(login->cloudToken) == issued.cloudToken;
}

struct Credentials {
    Cloud::TokenSigner signer{"the cloud's secret while fuzzing"};
    Server::RelayOptions options{.keys = SealingKeyPair::Generate(), .cloudKey = signer.Verifier()};
    ClientHandshake handshake{options.keys.publicKey};
    std::vector<Authenticate> logins;  ///< the last one is the honest client's

    Credentials() {
        Engine::Log::SetEnabled(false);
        // Runs one past the peers, so the honest client gets the last login.
        for (int peer = 0; peer <= PeerCount; ++peer) {
            const std::string user = "u" + std::to_string(peer);
            // Every run starts a new simulated clock, so a login that is issued once stays valid
            // for all of them. 24h / 1ms is 86,400,000, the day in milliseconds.
            const std::int64_t expiry = Engine::SimulatedClock().UnixMilliseconds() + 24h / 1ms;
            logins.push_back(
                {user, signer.Issue({.userId = user, .expiresAt = expiry, .name = user}), "1.0.0", "1.0.0", "eu"});
        }
    }
};

struct Peer : SealedPeer {
    // Hides the base's version, which takes a message that is already encoded.
    void Say(const ClientMessage& message) { SealedPeer::Say(Encode(message)); }

    bool Read(std::string_view& packet) const {
        const std::optional<ServerMessage> message = TakeServerMessage(packet);
        // A pong is allowed before the login, because a ping may be answered to anyone. A message
        // that can't be read passes this check and is reported through the return value.
        Require(!message || mayBeWelcomed || std::holds_alternative<Pong>(*message),
                "nothing is served before the token");
        return message.has_value();
    }
};

// Reads a state as a game object might: a number in a section of its own, then a pose. The bytes
// can hold anything, so reads may fail, but a rotation that is read successfully has to be finite.
void ReadState(const ViewState& state, StreamMemory& memory) {
    StreamReader stream(state.bytes);
    stream.BeginSection(memory);
    Engine::Pose pose;
    int number = 0;
    stream.Read(number);
    stream.EndSection();
    Require(!stream.Read(pose.position, pose.rotation) || Engine::IsFinite(pose.rotation), "a rotation is finite");
    stream.EndSection();
}

class Run : public Engine::Object {
public:
    /// Puts three peers and then the honest client into a room with a few objects. The fourth peer has only dialled.
    explicit Run(const Credentials& credentials) : credentials(credentials) {
        for (int index = 0; index < PeerCount; ++index) {
            Dial(peers[index]);
        }
        for (int index = 0; index < PeerCount - 1; ++index) {
            Join(index);
            // The ids lie `ViewIdsPerActor` apart, so the peers' objects, with two views each,
            // don't collide. Only the first peer's belongs to the room.
            const ViewId id = (index + 1) * ViewIdsPerActor + 1;
            peers[index].Say(RoomMessage(CreateObject{.id = id, .viewCount = 2, .roomObject = index == 0}));
        }

        const Authenticate& login = credentials.logins.back();
        // Attached before connecting, so that no state can arrive unread.
        honest.Objects().stateReceived.Add(
            this, [this](const ViewState& state, const MessageInfo&) { ReadState(state, received); });
        honest.Connect({.address = fmt::format("server:{}", server.Port()),
                        .applicationId = server.ApplicationId(),
                        .region = login.region,
                        .userId = login.userId,
                        .cloudToken = login.cloudToken,
                        .version = login.version});
        // Pumps without moving the clock and without a limit, so a connection that never comes
        // about shows up as a hanging input.
        while (!honest.IsConnected()) {
            Pump();
        }
        honest.JoinRoom(RoomName);
        while (!honest.InRoom()) {
            Pump();
        }
    }

    // The control byte's low two bits pick the peer, the next one the delivery, and the upper five
    // the ticks to wait. For example, 255 means peer 3, unreliable delivery and 31 ticks, which is
    // 930 ms.
    void Step(Action action, std::uint8_t control, std::string_view bytes) {
        Act(action, control % PeerCount, (control & 4) != 0 ? Delivery::Unreliable : Delivery::Reliable, bytes);
        clock.Advance(Tick * (control >> 3));
        Pump();
        Require(honest.InRoom(), "nobody can cost another its place");
    }

private:
    void Act(Action action, int index, Delivery delivery, std::string_view bytes) {
        Peer& peer = peers[index];
        switch (action) {
            case Action::Dial: return Dial(peer);
            case Action::AlteredHello:
                return peer.Greet(Altered(credentials.handshake.Hello(), bytes), credentials.handshake);
            case Action::AlteredLogin: return LogIn(index, bytes);
            case Action::AlteredSealed:
                // Alters the packet after sealing, so that this tries the seal itself. Bytes that
                // should get past the seal to the reading of messages are sent by the default case
                // instead.
                return peer.Send(Altered(peer.Sealed(Encode(Ping{}), delivery), bytes), delivery);
            // Needs no server, since the bytes go straight to the client's side of the handshake.
            // Any result will do, as long as the call returns.
            case Action::AlteredAnswer: std::ignore = credentials.handshake.Finish(bytes); return;
            case Action::Unsealed: return peer.Send(std::string(bytes), delivery);
            case Action::Replay: return peer.Send(peer.lastPacket, delivery);
            case Action::Rejoin: return Join(index);
            case Action::Ban:
                // Lasts a simulated minute, about three loiterings, so a later rejoin can meet the
                // ban or come after it.
                return server.SetBan(credentials.logins[index].userId, clock.UnixMilliseconds() + 1min / 1ms);
            case Action::Loiter: return clock.Advance(20s);
            default: return peer.Send(peer.Sealed(bytes, delivery), delivery);
        }
    }

    // The inner braces fill the base `SealedPeer`. All else goes back to its defaults, so nothing
    // carries over from the old link.
    void Dial(Peer& peer) { peer = {{.host = peersSide.Connect("server", server.Port())}}; }

    /// Logs in on a new link.
    void LogIn(int index, std::string_view mask) {
        Peer& peer = peers[index];
        Dial(peer);
        peer.Greet(credentials.handshake.Hello(), credentials.handshake);
        // Lets the server answer the hello before the login is sealed.
        Pump();
        const std::string message = Altered(Encode(credentials.logins[index]), mask);
        // Decided before sending, because the next pump may already bring an answer that `Read`
        // judges by it.
        peer.mayBeWelcomed = ProvesIdentity(message, credentials.logins[index]);
        peer.Send(peer.Sealed(message, Delivery::Reliable), Delivery::Reliable);
    }

    void Join(int index) {
        Peer& peer = peers[index];
        LogIn(index, "");
        // Each peer asks to create the room and then to join it, so it doesn't matter whether the
        // room is already there.
        peer.Say(CreateRoom{
            {.name = RoomName, .maxPlayers = 12, .properties = {{"GMP", std::uint8_t{0}}}, .listedKeys = {"GMP"}}});
        peer.Say(JoinRoom{RoomName});
        Pump();
    }

    // The server goes first, so that the others can read its answers in the same round.
    void Pump() {
        server.Pump();
        for (Peer& peer : peers) {
            peer.Listen(credentials.handshake, [&](std::string_view& packet) { return peer.Read(packet); });
        }
        honest.Pump();
        honest.Flush();
    }

    const Credentials& credentials;
    // The order of the members matters: the network needs the clock, and the server and clients
    // need the network.
    Engine::SimulatedClock clock;
    SimulatedNetwork network{clock};
    SimulatedDatagramNetwork peersSide{network, "peers"};
    Server::RelayServer server{credentials.options, clock,
                               SimulatedDatagramNetwork(network, "server").Listen("", 0, Online::MostPeers)};
    std::array<Peer, PeerCount> peers;
    // Used by the honest client's callback and therefore declared before the client, so that it is
    // destroyed after it.
    StreamMemory received;
    RelayClient honest{clock, std::make_unique<SimulatedDatagramNetwork>(network, "sound")};
};

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    // Shared by all inputs, so that keys and logins are made only once. The run below is new each
    // time, and no input can affect the next.
    static const Credentials credentials;
    Run run(credentials);
    RunSteps(data, size, [&](std::uint8_t action, std::uint8_t control, std::string_view bytes) {
        run.Step(static_cast<Action>(action), control, bytes);
    });
    return 0;
}
