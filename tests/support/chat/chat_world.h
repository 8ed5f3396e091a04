#pragma once

#include <functional>
#include <list>
#include <string>
#include <vector>

#include "online/chat/chat_client.h"
#include "online/cloud/client.h"
#include "online/relay/relay_client.h"
#include "online/transport/sealed_address.h"
#include "online/transport/sealed_link.h"
#include "online/transport/simulated_network.h"
#include "server/host/host.h"
#include "support/basics/folders.h"
#include "support/basics/wire.h"

namespace Testing {

/// A finished account with its clients of all three services, and a diary of what it hears in the chat.
struct ChatPlayer final : Engine::Object {
    using Session = Engine::Ref<Online::Chat::ChannelSession>;

    /// Takes entries such as "wolf enters", "wolf leaves", "wolf speaks", "wolf pauses", "wolf: text", "channel left"
    /// and "signed out".
    std::vector<std::string> TakeDiary() { return std::exchange(diary, {}); }
    bool HasNoted(std::string_view entry) const { return std::ranges::count(diary, entry) > 0; }
    /// Notes in the diary what happens in a channel from now on.
    void Follow(const Session& session);
    Online::Chat::ChannelId Id(const std::string& channel) const;

    std::string name;
    std::string userId;
    std::unique_ptr<Online::Cloud::Client> cloud;
    std::unique_ptr<Online::RelayClient> relay;
    std::unique_ptr<Online::Chat::Client> chat;
    Engine::Ref<Online::Chat::LoginSession> login;
    std::vector<std::string> diary;
};

/// A client that sends the chat whatever it likes, as a cheat would.
struct RawChatClient {
    RawChatClient(std::unique_ptr<Online::DatagramNetwork> ownNetwork, const Online::SealedAddress& server)
        : network(std::move(ownNetwork)), link(*network, server.place, server.key) {}

    void Send(const Online::Chat::Protocol::ClientMessage& message,
              Online::Delivery delivery = Online::Delivery::Reliable) {
        link.SendEncoded(Online::Chat::Protocol::Encode(message), delivery);
    }
    template <class Message>
    const Message* Last() const {
        return received.empty() ? nullptr : std::get_if<Message>(&received.back());
    }
    void Poll();

    std::unique_ptr<Online::DatagramNetwork> network;
    Online::SealedLink link;
    std::vector<Online::Chat::Protocol::ServerMessage> received;
    bool isListening = true;
};

/// The real cloud, relay and chat with their clients, on one thread: on a simulated clock and network, or in real time
/// over loopback.
class ChatWorld {
public:
    explicit ChatWorld(Wire wire = Wire::Simulated);
    ~ChatWorld();

    ChatPlayer& Add(const std::string& name);
    ChatPlayer& SignedIn(const std::string& name);
    /// Signs in to the chat that the cloud names.
    Engine::Result<> SignIn(ChatPlayer& player);
    /// Asks the cloud for a token. One for a room's channel needs the relay's pass.
    Engine::Result<std::string> Token(ChatPlayer& player, const std::string& channel = {},
                                      const std::string& pass = {});
    /// Joins and waits until the player has arrived. The diary then holds everything since the join.
    ChatPlayer::Session Join(ChatPlayer& player, const std::string& channel, bool audio = false,
                             const std::string& pass = {});
    /// Enters a room of the relay for "eu". The first player creates it.
    void EnterRoom(ChatPlayer& player, const std::string& room, const std::string& version = "1.0.0");
    std::string RoomPass(ChatPlayer& player);
    /// Writes as the operator.
    void Put(const std::string& path, const Engine::Json& value);
    RawChatClient& AddRaw();

    void Step();
    void RunFor(Engine::Duration time);
    [[nodiscard]] bool RunUntil(const std::function<bool()>& condition,
                                Engine::Duration limit = std::chrono::seconds(20));
    template <class T>
    T Await(const Engine::Future<T>& future) {
        if (!RunUntil([&] { return future.IsReady(); })) {
            throw std::runtime_error("No answer came");
        }
        return future.Get();
    }
    const Engine::Clock& Clock() const;

    TemporaryFolder folder;
    Engine::SimulatedClock simulatedClock;
    Online::SimulatedNetwork network{simulatedClock};

private:
    std::unique_ptr<Online::DatagramNetwork> NetworkOf(const std::string& name);
    std::unique_ptr<Online::WebConnector> ConnectorOf(const std::string& name);

    const Wire wire;
    const Engine::SystemClock systemClock;

public:
    Server::Host host;
    std::list<ChatPlayer> players;
    std::list<RawChatClient> rawClients;
};

}  // namespace Testing
