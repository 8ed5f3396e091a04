#pragma once

#include <deque>
#include <functional>
#include <memory>
#include <vector>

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
class Client : public Engine::Object {
public:
    Client(const Engine::Clock& clock, std::unique_ptr<DatagramNetwork> network);
    ~Client() override;

    void Initialize() { initialized = true; }
    /// Signs out and forgets every session. What is pending fails, and nothing else is reported.
    void Uninitialize();

    /// Takes in what has arrived and raises the signals.
    void Pump();
    /// Sends what has been queued.
    void Flush();

    /// The account's session. Asking for another account's ends the last one. Empty unless initialised.
    Engine::Ref<LoginSession> GetLoginSession(const AccountId& account);

    /// Without one nothing is heard or said.
    void SetVoiceEngine(std::unique_ptr<VoiceEngine> engine) { voice = std::move(engine); }
    void MuteMicrophone(bool muted) { microphoneMuted = muted; }

    /// With all headers, since the last sign-in began.
    std::int64_t BytesIn() const;

private:
    struct Deferred {
        Engine::Lifetime owner;
        std::function<void()> report;
    };

    friend class LoginSession;
    friend class ChannelSession;

    /// Has the next Pump do it before it takes in anything, if the owner still exists.
    void Defer(const Engine::Object& owner, std::function<void()> report) {
        deferred.push_back({Engine::Lifetime(owner), std::move(report)});
    }
    void RunDeferred();
    void FlushVoice();
    void Forget(const Participant& talker);
    void EndLogin();

    const Engine::Clock& clock;
    const std::unique_ptr<DatagramNetwork> network;
    bool initialized = false;
    std::unique_ptr<VoiceEngine> voice;
    bool microphoneMuted = false;
    bool microphoneOpen = false;
    TalkerId nextTalker = 1;
    std::vector<std::unique_ptr<Engine::Object>> departed;  ///< kept readable until the next Pump
    std::unique_ptr<LoginSession> login;
    std::deque<Deferred> deferred;
};

}  // namespace Online::Chat
