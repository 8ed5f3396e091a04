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

/// One player's connection to the chat server: sign-in, channels, text and voice.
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
    /// Signs out and forgets every session. Pending requests fail, and no signal is raised.
    void Uninitialize();

    /// Handles the received messages and raises the signals.
    void Pump();
    /// Sends what has been queued.
    void Flush();

    /// Returns the account's session, and ends that of any other account. Returns an empty reference before
    /// `Initialize`.
    Engine::Ref<LoginSession> GetLoginSession(const AccountId& account);

    /// Without a voice engine the client neither plays nor sends speech.
    void SetVoiceEngine(std::unique_ptr<VoiceEngine> engine) { voice = std::move(engine); }
    void MuteMicrophone(bool muted) { microphoneMuted = muted; }

    /// Bytes received since the last sign-in began, headers included.
    std::int64_t BytesIn() const;

private:
    struct Deferred {
        Engine::Lifetime owner;
        std::function<void()> report;
    };

    friend class LoginSession;
    friend class ChannelSession;

    /// The next Pump calls `report` before it handles any message, unless the owner has been destroyed by then.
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
    std::vector<std::unique_ptr<Engine::Object>> departed;  ///< old sessions and participants, readable until next Pump
    std::unique_ptr<LoginSession> login;
    std::deque<Deferred> deferred;
};

}  // namespace Online::Chat
