/// What the chat costs for each text that it passes on, compared with the least that any chat could do: seal it for
/// each of the others and send it. Everyone reads a text before the next is written, so nothing shares a datagram.

#include <benchmark/benchmark.h>

#include "online/chat/protocol.h"
#include "online/cloud/chat_token.h"
#include "online/transport/sealed_link.h"
#include "online/transport/udp_network.h"
#include "server/chat/chat_server.h"
#include "server_thread.h"

namespace {

using namespace Bench;
using namespace Online;
using namespace Online::Chat;
using namespace std::chrono_literals;

constexpr int SmallCrowd = 500;
constexpr int LargeCrowd = 1000;
constexpr int RoundCount = 6;
constexpr int TextsPerRound = 25;
constexpr int TextsPerWriter = 3;  ///< as many as a player may write in one go
constexpr std::size_t TextBytes = 60;
constexpr std::size_t AttachmentBytes = 48;
constexpr auto ServerWait = 20ms;
constexpr auto Patience = 60s;
constexpr const char* Loopback = "127.0.0.1";

/// Has `write(n)` send each text. Returns the server's time for each delivery (µs), or nothing if one got lost.
template <class Client>
std::optional<double> Measure(std::deque<Client>& clients, ServerThread& server,
                              const std::function<void(int)>& write) {
    const auto pollUntil = [&](const auto& isDone) {
        const Engine::SystemClock clock;
        const Engine::Duration deadline = clock.Now() + Patience;
        while (!std::ranges::all_of(clients, isDone) && clock.Now() < deadline) {
            for (Client& client : clients) {
                client.Poll();
            }
        }
        return std::ranges::all_of(clients, isDone);
    };
    if (!pollUntil([](const Client& client) { return client.isReady; })) {
        return std::nullopt;
    }
    double leastSeconds = std::numeric_limits<double>::max();  // other processes only slow a round down
    for (int text = 0, round = 0; round < RoundCount; ++round) {
        const double start = server.ProcessorSeconds();
        for (const int end = text + TextsPerRound; text < end; ++text) {
            write(text);
            if (!pollUntil([&](const Client& client) { return client.received > text; })) {
                return std::nullopt;
            }
        }
        leastSeconds = std::min(leastSeconds, server.ProcessorSeconds() - start);
    }
    return 1e6 * leastSeconds / (TextsPerRound * static_cast<double>(clients.size()));
}

struct BareClient {
    explicit BareClient(std::uint16_t port) : host(UdpNetwork().Connect(Loopback, port)) {}

    void Poll() {
        while (const std::optional<DatagramEvent> event = host->Poll()) {
            isReady |= event->kind == DatagramEvent::Kind::Connected;
            received += event->kind == DatagramEvent::Kind::Received ? 1 : 0;
        }
    }

    std::unique_ptr<DatagramHost> host;
    bool isReady = false;
    int received = 0;
};

std::optional<double> MeasureBare(int crowd) {
    const auto host = UdpNetwork({.mostPeersPerHost = Online::MostPeers}).Listen(Loopback, 0, Online::MostPeers);
    std::deque<BareClient> clients;
    std::vector<std::pair<PeerId, Seal>> peers;
    std::string sealed;
    ServerThread server([&] {
        while (const std::optional<DatagramEvent> event = host->Poll()) {
            if (event->kind == DatagramEvent::Kind::Connected) {
                peers.emplace_back(event->peer, Seal(SealingKey{}, SealingKey{}));
                continue;
            }
            const std::string text(event->packet);
            for (auto& [peer, seal] : peers) {
                seal.Close(text, Delivery::Reliable, sealed);
                host->Send(peer, sealed, Delivery::Reliable);
            }
        }
        host->Flush();
        host->Wait(ServerWait);
    });
    for (int index = 0; index < crowd; ++index) {
        clients.emplace_back(host->Port());
    }
    return Measure(clients, server, [&](int text) {
        DatagramHost& writer = *clients[text / TextsPerWriter].host;
        writer.Send(0, std::string(TextBytes + AttachmentBytes, 'x'), Delivery::Reliable);
        writer.Flush();
    });
}

struct ChatMember {
    ChatMember(DatagramNetwork& network, std::uint16_t port, const SealingKey& key)
        : link(network, {Loopback, port}, key) {}

    void Poll() {
        while (std::string_view* const unread = link.Unread()) {
            const std::optional<Protocol::ServerMessage> message = Protocol::TakeServerMessage(*unread);
            received += message && std::holds_alternative<Protocol::TextSent>(*message) ? 1 : 0;
            isReady |= message && std::holds_alternative<Protocol::ChannelJoined>(*message);
        }
        if (link.IsSealed() && !signInToken.empty()) {
            Send(Protocol::SignIn{std::exchange(signInToken, {})});
            Send(Protocol::JoinChannel{1, joinToken, false, true});
        }
        link.Flush();
    }
    void Send(const Protocol::ClientMessage& message) {
        link.SendEncoded(Protocol::Encode(message), Delivery::Reliable);
    }

    SealedLink link;
    std::string signInToken;
    std::string joinToken;
    bool isReady = false;
    int received = 0;
};

std::optional<double> MeasureChat(int crowd) {
    const Engine::SystemClock clock;
    const Cloud::TokenSigner signer("the cloud's secret in benchmarks");
    const SealingKeyPair keys = SealingKeyPair::Generate();
    UdpNetwork network({.mostPeersPerHost = Online::MostPeers});
    Server::ChatServer chat({.keys = keys, .cloudKey = signer.Verifier()}, clock,
                            network.Listen(Loopback, 0, Online::MostPeers));
    std::deque<ChatMember> members;
    ServerThread server([&] {
        chat.Pump();
        chat.Wait(ServerWait);
    });
    for (int index = 0; index < crowd; ++index) {
        ChatMember& member = members.emplace_back(network, chat.Port(), keys.publicKey);
        const std::string name = "player" + std::to_string(index);
        Cloud::ChatPermit permit{.userId = name,
                                 .userName = name,
                                 .id = 2 * index,
                                 .expiresAt = clock.UnixMilliseconds() + Cloud::PermitLifetime.count()};
        member.signInToken = IssueChatToken(signer, permit);
        permit.channel = "public/productionworld_0";
        ++permit.id;
        member.joinToken = IssueChatToken(signer, permit);
    }
    return Measure(members, server, [&](int text) {
        members[text / TextsPerWriter].Send(
            Protocol::SendText{1, std::string(TextBytes, 'x'), std::string(AttachmentBytes, 'x')});
    });
}

void Chat(benchmark::State& state) {
    AllowManySockets();
    for ([[maybe_unused]] auto iteration : state) {
        const std::optional<double> bare = MeasureBare(LargeCrowd);
        const std::optional<double> small = MeasureChat(SmallCrowd);
        const std::optional<double> large = MeasureChat(LargeCrowd);
        if (!bare || !small || !large) {
            state.SkipWithError("a text did not reach everyone");
            return;
        }
        state.counters["us_per_delivery"] = *large;
        state.counters["bare_us"] = *bare;
        state.counters["vs_bare"] = *large / *bare;
        state.counters["growth"] = *large * LargeCrowd / (*small * SmallCrowd);
    }
}
BENCHMARK(Chat)->Iterations(1)->UseRealTime()->Unit(benchmark::kSecond);

}  // namespace
