/// Feeds the chat whatever four clients might send, from the hello of the handshake to sealed texts and voice. They
/// share a room's channel with an honest client, which must stay connected and be able to read all that the chat passes
/// on.

#include "engine/core/log.h"
#include "fuzz/sealed_peer.h"
#include "online/chat/chat_client.h"
#include "online/cloud/chat_token.h"
#include "online/transport/sealed_address.h"
#include "online/transport/simulated_datagram.h"
#include "online/transport/simulated_network.h"
#include "server/chat/chat_server.h"

namespace {

using namespace Fuzzing;
using namespace Online;
using namespace Online::Chat;
using namespace Online::Chat::Protocol;
using namespace std::chrono_literals;

constexpr int PeerCount = 4;
constexpr auto Tick = 30ms;
constexpr const char* Room = "room/eu/123456";
// The number by which a peer's messages name the channel that `Join` enters. An altered join uses
// the next one, to ask for a second channel beside it.
constexpr int Stay = 1;

/// An "Altered" action sends a valid packet that the step's bytes have changed.
enum class Action : std::uint8_t {
    Dial,
    AlteredHello,
    AlteredSignIn,
    AlteredJoin,
    AlteredText,
    AlteredVoice,
    Unsealed,
    Replay,
    Rejoin,
    EndSession,
    Remove,
    Mute,
    Loiter,
    Sealed,  ///< and every higher number
};

// Made once and shared by all runs. The members build on each other in this order: the options
// need the signer, and the handshake needs the options' public key.
struct Credentials {
    Cloud::TokenSigner signer{"the cloud's secret while fuzzing"};
    Server::ChatOptions options{.keys = SealingKeyPair::Generate(), .cloudKey = signer.Verifier()};
    ClientHandshake handshake{options.keys.publicKey};

    Credentials() { Engine::Log::SetEnabled(false); }
};

/// Stands for loudspeaker and microphone, and checks the voice that it is given.
class Ear final : public VoiceEngine {
public:
    void SetMicrophoneOpen(bool) override {}
    // With no frame to take, the honest client only listens.
    std::optional<VoiceFrame> TakeFrame() override { return std::nullopt; }
    void Hear(TalkerId, const VoiceFrame& frame) override {
        // Frame numbers start at 1 in `Act`, so a 0 can only come from altered or made-up bytes,
        // which must be dropped before they get here.
        Require(frame.opus.size() <= LongestVoiceFrame && frame.number > 0, "only sound voice is passed on");
    }
    void Forget(TalkerId) override {}
};

// Every input gets its own run with a new clock, network and server, so that a finding can be
// repeated from its input alone. The credentials are only referred to and must outlive the run.
class Run : public Engine::Object {
public:
    /// Puts three peers and then the honest client into a room's channel. The fourth peer has only dialled.
    explicit Run(const Credentials& credentials) : credentials(credentials) {
        for (int index = 0; index < PeerCount; ++index) {
            Dial(peers[index]);
        }
        for (int index = 0; index < PeerCount - 1; ++index) {
            Join(index);
        }
        honest.Initialize();
        honest.SetVoiceEngine(std::make_unique<Ear>());
        login = honest.GetLoginSession({.name = "sound"});
        const SealedAddress address{{"server", server.Port()}, credentials.options.keys.publicKey};
        std::ignore = login->BeginLogin(address.ToString(), Token("sound", ""));
        // Login and connection go on only while the parties are pumped, so their state is polled
        // and the results of the calls are ignored.
        PumpUntil([&] { return login->State() == LoginState::LoggedIn; });
        channel = login->GetChannelSession({.name = Room});
        channel->messageAdded.Add(this, [](const ChannelMessage& message) {
            Require(message.sender && !message.text.empty() && message.text.size() <= 3 * LongestText,
                    "a text is sound");
        });
        std::ignore = channel->BeginConnect(true, true, true, Token("sound", Room));
        PumpUntil([&] { return channel->TextState() == ConnectionState::Connected; });
    }

    // The control byte holds three choices: the low two bits pick the peer, the next one the
    // delivery, and the upper five the ticks to wait. For example, 30 means peer 2, unreliable
    // delivery and 3 ticks, which is 90 ms. The longest wait is 31 ticks, or 930 ms.
    void Step(Action action, std::uint8_t control, std::string_view bytes) {
        Act(action, control % PeerCount, (control & 4) != 0 ? Delivery::Unreliable : Delivery::Reliable, bytes);
        clock.Advance(Tick * (control >> 3));
        Pump();
        // Checked after each step, so a failure points to the action that caused it.
        Require(channel && channel->TextState() == ConnectionState::Connected, "nobody can cost another its place");
    }

private:
    void Act(Action action, int index, Delivery delivery, std::string_view bytes) {
        SealedPeer& peer = peers[index];
        // Alters the message before it is sealed. The seal is therefore good, and the change
        // reaches the server's reading of messages instead of being stopped at the seal.
        const auto sendAltered = [&](const ClientMessage& message) {
            peer.Send(peer.Sealed(Altered(Encode(message), bytes), delivery), delivery);
        };
        switch (action) {
            case Action::Dial: return Dial(peer);
            case Action::AlteredHello:
                return peer.Greet(Altered(credentials.handshake.Hello(), bytes), credentials.handshake);
            case Action::AlteredSignIn: return SignIn(index, bytes);
            case Action::AlteredJoin:
                // The token is for another channel than the room and doesn't allow voice, which
                // `Token` grants for the room alone.
                return sendAltered(JoinChannel{Stay + 1, Token(NameOf(index), "clan/x"), false, true});
            case Action::AlteredText: return sendAltered(SendText{Stay, "hello", "{}", "a"});
            // The number goes up across all peers, so that unaltered frames are never older than
            // the ones before.
            case Action::AlteredVoice: return sendAltered(SendVoice{Stay, {++nextFrame, 100, std::string(80, 'x')}});
            case Action::Unsealed: return peer.Send(std::string(bytes), delivery);
            case Action::Replay: return peer.Send(peer.lastPacket, delivery);
            case Action::Rejoin: return Join(index);
            case Action::EndSession: return server.EndSession(NameOf(index));
            case Action::Remove: return server.Remove(NameOf(index), Room);
            // Lasts one second of simulated time, a little more than the longest wait of a single
            // step, so later steps meet the peer both muted and free again.
            case Action::Mute: return server.SetMute(NameOf(index), clock.UnixMilliseconds() + 1000);
            // Jumps ahead with no pumping in between, so that nobody is heard from for 20 seconds.
            // The honest client has to keep its place through this too.
            case Action::Loiter: return clock.Advance(20s);
            // Takes `Sealed` and the numbers without a name, so that no action byte is wasted.
            default: return peer.Send(peer.Sealed(bytes, delivery), delivery);
        }
    }

    static std::string NameOf(int index) { return "u" + std::to_string(index); }

    // An empty room gives the token for signing in, and a named one the token for joining that
    // channel. Each has an id of its own within the run and expires after 90 simulated seconds,
    // which five loiterings outlast.
    std::string Token(const std::string& user, const std::string& room) {
        return IssueChatToken(credentials.signer, {.userId = user,
                                                   .userName = user,
                                                   .channel = room,
                                                   .allowsVoice = room == Room,
                                                   .id = ++nextPermit,
                                                   .expiresAt = clock.UnixMilliseconds() + 90'000});
    }

    // Replaces the whole peer, so that its last packet and its right to be welcomed don't carry
    // over to the new link.
    void Dial(SealedPeer& peer) { peer = {.host = peersSide.Connect("server", server.Port())}; }

    /// Signs in on a new link.
    void SignIn(int index, std::string_view mask) {
        SealedPeer& peer = peers[index];
        Dial(peer);
        peer.Greet(credentials.handshake.Hello(), credentials.handshake);
        // Lets the server answer the hello before the token is sent.
        Pump();
        const std::string token = Token(NameOf(index), "");
        const std::string message = Altered(Encode(Protocol::SignIn{token}), mask);
        // Reading works on a view of its own, so that the message is still sent whole. The altered
        // bytes are judged here with the server's key, to know beforehand whether an answer is
        // allowed.
        std::string_view unread = message;
        const std::optional<ClientMessage> altered = TakeClientMessage(unread);
        const auto* const signIn = altered ? std::get_if<Protocol::SignIn>(&*altered) : nullptr;
        // The altered token may still be good, because its hex digits are read in either case.
        peer.mayBeWelcomed = signIn && ReadChatToken(credentials.options.cloudKey, signIn->token).has_value();
        peer.Say(message);
    }

    void Join(int index) {
        SignIn(index, "");
        // Sent right behind the sign-in without waiting for its answer, so the server has to take
        // the two in order.
        peers[index].Say(Encode(JoinChannel{Stay, Token(NameOf(index), Room), true, true}));
        Pump();
    }

    // The server goes first, so that the peers and the honest client can read its answers in the
    // same round.
    void Pump() {
        server.Pump();
        for (SealedPeer& peer : peers) {
            peer.Listen(credentials.handshake, [&](std::string_view& packet) {
                Require(peer.mayBeWelcomed, "nothing is served before the token");
                return TakeServerMessage(packet).has_value();
            });
        }
        honest.Pump();
        honest.Flush();
    }

    // Neither moves the clock nor limits the rounds, so a condition that never comes true shows up
    // as a hanging input.
    void PumpUntil(const std::function<bool()>& condition) {
        while (!condition()) {
            Pump();
        }
    }

    const Credentials& credentials;
    // The order of the members matters. The network needs the clock, the server and clients need
    // the network, and the sessions are released before the client that gave them.
    Engine::SimulatedClock clock;
    SimulatedNetwork network{clock};
    SimulatedDatagramNetwork peersSide{network, "peers"};
    Server::ChatServer server{credentials.options, clock,
                              SimulatedDatagramNetwork(network, "server").Listen("", 0, Online::MostPeers)};
    std::array<SealedPeer, PeerCount> peers;
    Client honest{clock, std::make_unique<SimulatedDatagramNetwork>(network, "sound")};
    Engine::Ref<LoginSession> login;
    Engine::Ref<ChannelSession> channel;
    std::int64_t nextPermit = 0;
    int nextFrame = 0;
};

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    // Built at the first input and kept, so that keys are generated only once.
    static const Credentials credentials;
    Run run(credentials);
    RunSteps(data, size, [&](std::uint8_t action, std::uint8_t control, std::string_view bytes) {
        run.Step(static_cast<Action>(action), control, bytes);
    });
    return 0;
}
