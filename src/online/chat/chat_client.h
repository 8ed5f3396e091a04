#pragma once

#include <memory>

#include "engine/core/clock.h"
#include "online/chat/login_session.h"

namespace Online {
class DatagramNetwork;
}

namespace Online::Chat {

/// One player's way to the chat server: sign-in, channels, text and voice.
///
///     client.Initialize();
///     login = client.GetLoginSession({issuer, userId, domain, userName});
///     co_await login->BeginLogin(server, signInToken);
///     channel = login->GetChannelSession({issuer, "productionworld_0", domain});
///     channel->messageAdded.Add(this, &ChatPanel::Show);
///     co_await channel->BeginConnect(false, true, true, joinToken);
///
/// Every signal is raised from Pump, in the order in which things happened, and never inside the call that asked for
/// it. A handler may disconnect, detach itself, delete its channel or uninitialise the client.
class Client final : public Engine::Object {
public:
    Client(const Engine::Clock& clock, std::unique_ptr<DatagramNetwork> network);
    ~Client() override;

    void Initialize();
    /// Signs out and forgets every session. Nothing more is reported.
    void Uninitialize();

    /// Takes in what has arrived and raises the signals.
    void Pump();
    /// Sends what has been queued.
    void Flush();

    /// The account's session. Asking for another account's ends the last one. Empty unless initialised.
    Engine::Ref<LoginSession> GetLoginSession(const AccountId& account);

    /// Without one nothing is heard or said.
    void SetVoiceEngine(std::unique_ptr<VoiceEngine> engine);
    void MuteMicrophone(bool muted);

private:
    const Engine::Clock& clock;
    std::unique_ptr<DatagramNetwork> network;
    std::unique_ptr<VoiceEngine> voice;
    std::unique_ptr<LoginSession> login;
    bool initialized = false;
    bool microphoneMuted = false;
};

}  // namespace Online::Chat
