/*
 * Runs a server host and its clients together in one test, over simulated networks or real
 * sockets. Step lets time pass, then pumps the clients and the host; RunFor and RunUntil repeat
 * it, and the longer operations wait through them. A player is added as a registered guest, then
 * signed in to chat with a token from the cloud, and can then join channels. Session signals write
 * what happens into the player's diary, which Join watches to learn of the arrival.
 */
#include "support/chat/chat_world.h"

#include "online/transport/simulated_datagram.h"
#include "online/transport/simulated_web.h"
#include "online/transport/tls_web.h"
#include "online/transport/udp_network.h"
#include "server/cloud/game/caller.h"
#include "support/cloud/cloud_world.h"

namespace Testing {

using namespace std::chrono_literals;
using namespace Online::Chat;
using Engine::Json;

namespace {

Server::HostSettings SettingsFor(Wire wire, const std::filesystem::path& folder) {
    Server::HostSettings settings = Server::HostSettings::ForSimulation(folder);
    if (wire == Wire::Real) {
        settings.publicHost = settings.bindAddress;
        // Port 0 lets the system pick a free port, so clients must ask the host for its address
        // after the start, as Add and AddRaw do.
        settings.cloudPort = settings.relayPort = settings.chatPort = 0;
    }
    return settings;
}

}  // namespace

// Turns the events of a session into diary lines such as "Ann enters" or "Ann: hello". The
// handlers hold this player's address, so the player must not move while they are registered. Old
// handlers go first, or a second stay would note each event twice.
void ChatPlayer::Follow(const Session& session) {
    for (Engine::SignalBase* const signal : std::initializer_list<Engine::SignalBase*>{
             &session->participantAdded, &session->participantRemoved, &session->speechDetectedChanged,
             &session->messageAdded, &session->stateChanged}) {
        signal->RemoveAll(this);  // this session may have been followed in an earlier stay
    }
    const auto note = [&](Engine::Signal<ParticipantRef>& signal, std::string entry) {
        // The handler needs its own copy of `entry`, since it runs after this call has returned.
        signal.Add(this, [this, entry](const ParticipantRef& who) { diary.push_back(who->displayName + entry); });
    };
    note(session->participantAdded, " enters");
    note(session->participantRemoved, " leaves");
    session->speechDetectedChanged.Add(this, [this](const ParticipantRef& who) {
        diary.push_back(who->displayName + (who->speechDetected ? " speaks" : " pauses"));
    });
    session->messageAdded.Add(this, [this](const ChannelMessage& message) {
        diary.push_back(message.sender->displayName + ": " + message.text);
    });
    session->stateChanged.Add(this, [this, session](Medium) {
        // Text and audio change state separately. While one of them is still connected nothing is
        // written, so the line marks the end of both.
        if (session->TextState() == ConnectionState::Disconnected && session->AudioState() == session->TextState()) {
            diary.emplace_back("channel left");
        }
    });
}

// Reads the issuer and domain from the login, so SignIn must have set it before.
ChannelId ChatPlayer::Id(const std::string& channel) const {
    return {login->Account().issuer, channel, login->Account().domain};
}

void RawChatClient::Poll() {
    // A client that is not listening leaves its incoming messages unread, but still flushes what
    // it has to send.
    while (std::string_view* const unread = isListening ? link.Unread() : nullptr) {
        std::optional<Protocol::ServerMessage> message = Protocol::TakeServerMessage(*unread);
        if (!message) {
            throw std::runtime_error("The chat server sent nonsense");
        }
        received.push_back(std::move(*message));
    }
    link.Flush();
}

// Members are built in the order of their declaration, so `wire` and `folder` must be declared
// before `host`, whose arguments read them.
ChatWorld::ChatWorld(Wire wire)
    : wire(wire), host(SettingsFor(wire, folder.Path() / "server"), Clock(), wire == Wire::Real ? nullptr : &network) {
    Must(host.Start());
}

ChatWorld::~ChatWorld() = default;

const Engine::Clock& ChatWorld::Clock() const {
    // The cast gives both branches the base type; two different derived clocks would have no
    // common type.
    return wire == Wire::Real ? static_cast<const Engine::Clock&>(systemClock) : simulatedClock;
}

std::unique_ptr<Online::DatagramNetwork> ChatWorld::NetworkOf(const std::string& name) {
    if (wire == Wire::Real) {
        return std::make_unique<Online::UdpNetwork>();
    }
    return std::make_unique<Online::SimulatedDatagramNetwork>(network, name);
}

std::unique_ptr<Online::WebConnector> ChatWorld::ConnectorOf(const std::string& name) {
    return wire == Wire::Real ? Online::MakeTlsConnector() : Online::MakeSimulatedConnector(network, name);
}

// The name also serves as storage folder, network name and key under "Usernames/", so each player
// needs a different one.
ChatPlayer& ChatWorld::Add(const std::string& name) {
    ChatPlayer& player = players.emplace_back();
    player.name = name;
    player.cloud = std::make_unique<Online::Cloud::Client>(
        Online::Cloud::ClientSettings{host.Address(), folder.Path() / name}, Clock(), ConnectorOf(name));
    player.relay = std::make_unique<Online::RelayClient>(Clock(), NetworkOf(name));
    player.chat = std::make_unique<Client>(Clock(), NetworkOf(name));
    player.chat->Initialize();
    // The sign-in comes before the writes because the id it returns is part of their paths. Put
    // writes through the running host, not through the player's own client.
    player.userId = Must(Await(player.cloud->SignInAsGuest())).id;
    const std::string user = "Users/" + player.userId + "/";
    Put(user + Rules::UserTree::Username, name);
    Put(user + Rules::UserTree::RegisterIsComplete, 1);
    Put("Usernames/" + name, player.userId);
    return player;
}

ChatPlayer& ChatWorld::SignedIn(const std::string& name) {
    ChatPlayer& player = Add(name);
    Must(SignIn(player));
    return player;
}

// A refused token or login comes back as a failure, so a test can check it; SignedIn is for tests
// that need success.
Engine::Result<> ChatWorld::SignIn(ChatPlayer& player) {
    const Online::Cloud::Snapshot published = Must(Await(player.cloud->Read("0-Credentials/Voice")));
    player.login = player.chat->GetLoginSession(
        {published.Child("TokenIssuer").Text(), player.userId, published.Child("Domain").Text(), player.name});
    // If this login session was used before, its old handler would note each change a second time.
    player.login->stateChanged.RemoveAll(&player);
    player.login->stateChanged.Add(&player, [&player](LoginState state) {
        player.diary.emplace_back(state == LoginState::LoggedIn ? "signed in" : "signed out");
    });
    const Engine::Result<std::string> token = Token(player);
    return token ? Await(player.login->BeginLogin(published.Child("Server").Text(), *token)) : token.Failure();
}

// SignIn uses such a token for the login, and Join uses one for its channel.
Engine::Result<std::string> ChatWorld::Token(ChatPlayer& player, const std::string& channel, const std::string& pass) {
    const auto answer = Await(player.cloud->Call("RequestChatToken", {{"channel", channel}, {"pass", pass}}));
    return answer ? Engine::Result<std::string>(answer->Text()) : answer.Failure();
}

ChatPlayer::Session ChatWorld::Join(ChatPlayer& player, const std::string& channel, bool audio,
                                    const std::string& pass) {
    const std::string token = Must(Token(player, channel, pass));
    const ChatPlayer::Session session = player.login->GetChannelSession(player.Id(channel));
    // Cleared before connecting, so the wait below cannot be satisfied by an "enters" line from an
    // earlier stay.
    player.diary.clear();
    // Followed before connecting, because the arrival may be signalled while the connection is
    // still being awaited.
    player.Follow(session);
    Must(Await(session->BeginConnect(audio, true, true, token)));
    if (!RunUntil([&] { return player.HasNoted(player.name + " enters"); })) {
        throw std::runtime_error("The player did not arrive");
    }
    return session;
}

// Several players can call this with the same room: the one who finds no such room creates it, and
// the others, whose creation fails, join it.
void ChatWorld::EnterRoom(ChatPlayer& player, const std::string& room, const std::string& version) {
    const Online::Cloud::Snapshot published = Must(Await(player.cloud->Read("0-Credentials/Relay")));
    player.relay->Connect({.address = published.Child("Hosts").Child("eu").Text(),
                           .applicationId = published.Child("CloudKey").Text(),
                           .region = "eu",
                           .userId = player.userId,
                           .cloudToken = Must(Await(player.cloud->IdentityToken(true))),
                           .fullVersion = "1.0.0.0",
                           .version = version});
    bool isDone = RunUntil([&] { return player.relay->IsConnected(); });
    player.relay->CreateRoom({.name = room, .maxPlayers = 12});
    // Leaving the Joining state only means that the attempt is over, so InRoom decides below
    // whether to join instead. A timeout is kept in `isDone` and thrown at the end.
    isDone = isDone && RunUntil([&] { return player.relay->State() != Online::RelayState::Joining; });
    if (!player.relay->InRoom()) {
        player.relay->JoinRoom(room);
    }
    if (!isDone || !RunUntil([&] { return player.relay->InRoom(); })) {
        throw std::runtime_error("The room could not be entered");
    }
}

std::string ChatWorld::RoomPass(ChatPlayer& player) {
    return Await(player.relay->RequestRoomPass());
}

void ChatWorld::Put(const std::string& path, const Json& value) {
    Must(host.RunningCloud()->Set(Online::Cloud::Path(path), value));
}

RawChatClient& ChatWorld::AddRaw() {
    const auto address = Online::SealedAddress::Parse(host.ChatAddress()).value();
    RawChatClient& client = rawClients.emplace_back(NetworkOf("raw"), address);
    // The client is already in `rawClients`, so the steps of this wait poll it and its link can
    // make progress.
    if (!RunUntil([&] { return client.link.IsSealed(); })) {
        throw std::runtime_error("The chat server does not answer");
    }
    return client;
}

void ChatWorld::Step() {
    constexpr auto Frame = 16ms;
    if (wire == Wire::Real) {
        // Real sockets need real time, and the short sleep keeps the waiting loops from using a
        // whole processor core.
        std::this_thread::sleep_for(1ms);
    } else {
        simulatedClock.Advance(Frame);
    }
    for (ChatPlayer& player : players) {
        player.cloud->Pump();
        player.relay->Pump();
        player.relay->Flush();
        player.chat->Pump();
        player.chat->Flush();
    }
    for (RawChatClient& client : rawClients) {
        client.Poll();
    }
    // The host is pumped after the clients, so what it answers here is handled by them in the next
    // step at the earliest.
    host.Pump();
}

void ChatWorld::RunFor(Engine::Duration time) {
    // Time moves in whole steps and can pass the end: one simulated second takes 63 steps of 16
    // ms, which is 1008 ms.
    for (const Engine::Duration end = Clock().Now() + time; Clock().Now() < end;) {
        Step();
    }
}

// A condition that already holds costs no step. The final call also catches a change made by the
// step that reached the limit, and it means that a condition is evaluated again after it came
// true, so it should have no side effects.
bool ChatWorld::RunUntil(const std::function<bool()>& condition, Engine::Duration limit) {
    for (const Engine::Duration end = Clock().Now() + limit; !condition() && Clock().Now() < end;) {
        Step();
    }
    return condition();
}

}  // namespace Testing
