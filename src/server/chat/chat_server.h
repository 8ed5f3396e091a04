#pragma once

#include <chrono>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>

#include "engine/core/clock.h"
#include "online/transport/datagram.h"
#include "server/chat/chat_options.h"

namespace Server {

/// The chat: channels, what is written and said in them, and who may. It has no thread, keeps nothing on disk and logs
/// no text, name or token.
///
///     ChatServer chat(options, clock, network.Listen(host, port, Online::MostPeers));
///     while (running) {
///         chat.Pump();
///         chat.Wait(20ms);
///     }
class ChatServer {
public:
    ChatServer(ChatOptions options, const Engine::Clock& clock, std::unique_ptr<Online::DatagramHost> host);
    /// Closes every link.
    ~ChatServer();

    /// Handles what has arrived and sends what is due, without blocking.
    void Pump();
    /// Sleeps until Pump has something to do. Returns at once on a simulated network.
    void Wait(std::chrono::milliseconds longest);

    // What the cloud or the relay has decided. Each also counts against the tokens from before it.

    /// For one who was banned or disabled.
    void EndSession(const std::string& userId);
    /// Until that time (Unix ms) the user cannot write.
    void SetMute(const std::string& userId, std::int64_t until);
    /// Takes a user out of a channel, named as in its tokens.
    void Remove(const std::string& userId, const std::string& channel);

    std::string PublicKey() const;
    std::uint16_t Port() const;
    std::size_t PlayerCount() const;

private:
    struct State;

    std::unique_ptr<State> state;
};

}  // namespace Server
