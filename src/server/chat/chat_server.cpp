#include "server/chat/chat_server.h"

#include "server/chat/chat_limits.h"
#include "server/chat/exchange.h"

namespace Server {

struct ChatServer::State {
    State(const ChatOptions& givenOptions, const Engine::Clock& clock, std::unique_ptr<Online::DatagramHost> host)
        : options(givenOptions),
          listener(options.keys, {Chat::Limits::TimeToAuthenticate, Chat::Limits::Backlog, Chat::Limits::TotalBacklog},
                   clock, std::move(host), exchange),
          exchange(options, clock, listener) {}

    const ChatOptions options;
    Online::SealedListener listener;
    Chat::Exchange exchange;
};

ChatServer::ChatServer(ChatOptions options, const Engine::Clock& clock, std::unique_ptr<Online::DatagramHost> host)
    : state(std::make_unique<State>(options, clock, std::move(host))) {}

ChatServer::~ChatServer() = default;

void ChatServer::Pump() {
    state->listener.Receive();
    for (const Online::PeerId peer : state->exchange.TakeDismissed()) {
        state->listener.Drop(peer, Online::DisconnectCause::DroppedByServer);
    }
    state->exchange.Update();
    state->listener.Flush();
}

void ChatServer::Wait(std::chrono::milliseconds longest) {
    state->listener.Wait(state->exchange.NextFlush(), longest);
}

void ChatServer::EndSession(const std::string& userId) {
    state->exchange.EndSession(userId);
}

void ChatServer::SetMute(const std::string& userId, std::int64_t until) {
    state->exchange.SetMute(userId, until);
}

void ChatServer::Remove(const std::string& userId, const std::string& channel) {
    state->exchange.Remove(userId, channel);
}

std::string ChatServer::PublicKey() const {
    return state->listener.PublicKey();
}

std::uint16_t ChatServer::Port() const {
    return state->listener.Port();
}

std::size_t ChatServer::PlayerCount() const {
    return state->exchange.PlayerCount();
}

}  // namespace Server
