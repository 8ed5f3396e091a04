#pragma once

#include <memory>

#include "online/chat/chat_client.h"

namespace Engine {
class App;
}

namespace Online {

/// The App's chat client, pumped every frame, with the player's headset.
///
/// It goes over UDP unless it is given another network before its first use:
/// `app.Provide<ChatService>(app, std::make_unique<SimulatedDatagramNetwork>(network, "wolf"))`.
class ChatService final : public Chat::Client {
public:
    explicit ChatService(Engine::App& app);
    ChatService(Engine::App& app, std::unique_ptr<DatagramNetwork> network);
};

}  // namespace Online
