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

/// The chat: its channels, texts and voices, and who may use them. It has no thread, keeps nothing on disk and logs no
/// text, name or token.
///
///     ChatServer chat(options, clock, network.Listen(host, port, Online::MostPeers));
///     while (running) {
///         chat.Pump();
///         chat.Wait(20ms);
///     }
class ChatServer {
public:
    ChatServer(ChatOptions options, const Engine::Clock& clock, std::unique_ptr<Online::DatagramHost> host);
    /// Closes every connection.
    ~ChatServer();

    /// Handles what has arrived and sends what is due, without blocking.
    void Pump();
    /// Sleeps until Pump has something to do. Returns at once on a simulated network.
    void Wait(std::chrono::milliseconds longest);

    // Decisions of the cloud or the relay. Each also overrules older tokens.

    /// Signs out a user who was banned or disabled.
    void EndSession(const std::string& userId);
    /// Keeps the user from writing texts until this time (Unix ms).
    void SetMute(const std::string& userId, std::int64_t until);
    /// Takes a user out of a channel. `channel` is the name in the chat tokens.
    void Remove(const std::string& userId, const std::string& channel);

    std::string PublicKey() const;
    std::uint16_t Port() const;
    std::size_t PlayerCount() const;

private:
    struct State;

    std::unique_ptr<State> state;
};

}  // namespace Server
