/*
 * Ties the encrypted connections to the chat's handling of messages, driven by a caller that
 * alternates Pump and Wait. The listener passes packets to the router, and the router queues its
 * answers in the listener as its sink. Other calls go straight to one of the two.
 */
#include "server/chat/chat_server.h"

#include "server/chat/chat_limits.h"
#include "server/chat/message_router.h"

namespace Server {

struct ChatServer::State {
    // Listener and router refer to each other. The listener comes first, so its constructor may
    // keep the reference to the router but not use it.
    State(const ChatOptions& givenOptions, const Engine::Clock& clock, std::unique_ptr<Online::DatagramHost> host)
        : options(givenOptions),
          listener(options.keys, {Chat::Limits::TimeToAuthenticate, Chat::Limits::Backlog, Chat::Limits::TotalBacklog},
                   clock, std::move(host), router),
          router(options, clock, listener) {}

    // Declared first, because the listener takes its keys from this copy and the router keeps a
    // reference to it.
    const ChatOptions options;
    Online::SealedListener listener;
    Chat::MessageRouter router;
};

ChatServer::ChatServer(ChatOptions options, const Engine::Clock& clock, std::unique_ptr<Online::DatagramHost> host)
    : state(std::make_unique<State>(options, clock, std::move(host))) {}

ChatServer::~ChatServer() = default;

// The order lets one pass finish its work: users dismissed during Receive are dropped at once, and
// what Update hands to the listener leaves with Flush.
void ChatServer::Pump() {
    state->listener.Receive();
    for (const Online::PeerId peer : state->router.TakeDismissed()) {
        state->listener.Drop(peer, Online::DisconnectCause::DroppedByServer);
    }
    state->router.Update();
    state->listener.Flush();
}

void ChatServer::Wait(std::chrono::milliseconds longest) {
    state->listener.Wait(state->router.NextFlush(), longest);
}

void ChatServer::EndSession(const std::string& userId) {
    state->router.EndSession(userId);
}

void ChatServer::SetMute(const std::string& userId, std::int64_t until) {
    state->router.SetMute(userId, until);
}

void ChatServer::Remove(const std::string& userId, const std::string& channel) {
    state->router.Remove(userId, channel);
}

std::string ChatServer::PublicKey() const {
    return state->listener.PublicKey();
}

std::uint16_t ChatServer::Port() const {
    return state->listener.Port();
}

std::size_t ChatServer::PlayerCount() const {
    return state->router.PlayerCount();
}

}  // namespace Server
