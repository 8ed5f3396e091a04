/*
 * Ties a chat client to the App's frame: the Network phase pumps it, the NetworkSend phase flushes
 * it, and a headset on the same App becomes its voice engine.
 */
#include "online/voice/chat_service.h"

#include "engine/scene/app.h"
#include "online/transport/udp_network.h"
#include "online/voice/headset.h"

namespace Online {

ChatService::ChatService(Engine::App& app) : ChatService(app, std::make_unique<UdpNetwork>()) {}

ChatService::ChatService(Engine::App& app, std::unique_ptr<DatagramNetwork> network)
    : Client(app.GetClock(), std::move(network)) {
    SetVoiceEngine(std::make_unique<Voice::Headset>(app));
    app.On(Engine::Phase::Network).Add(this, [this] { Pump(); });
    app.On(Engine::Phase::NetworkSend).Add(this, [this] { Flush(); });
}

}  // namespace Online
