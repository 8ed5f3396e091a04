#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/clock.h"
#include "online/chat/channel_session.h"
#include "online/transport/delivery.h"

namespace Online {
class SealedLink;
}

namespace Online::Chat {

class Client;

struct AccountId {
    std::string issuer;
    std::string name;  ///< the user id
    std::string domain;
    std::string displayName;

    bool operator==(const AccountId&) const = default;
};

enum class LoginState { LoggedOut, LoggingIn, LoggedIn, LoggingOut };

/// An account's sign-in to the chat server, and its channels. Get it from the Client.
class LoginSession final : public Engine::Object {
public:
    LoginSession(Client& client, AccountId account);
    ~LoginSession() override;

    const AccountId& Account() const { return account; }
    LoginState State() const { return state; }
    /// Whether the server has ended the last sign-in because the account has signed in on another device, or may not
    /// chat any more. Do not sign in again automatically then, or two devices would keep ending each other's sign-ins.
    bool WasDismissed() const { return wasDismissed; }

    /// `server` is the address that the cloud publishes, and `token` a chat token for signing in. Gives up within 10 s.
    Engine::Future<Engine::Result<>> BeginLogin(std::string_view server, std::string token);
    /// Leaves every channel. The next Pump reports the sign-out, unless a new sign-in has begun by then.
    void Logout();

    /// Returns the channel's session. Makes a new one if there is none or if the player is leaving it.
    Engine::Ref<ChannelSession> GetChannelSession(const ChannelId& channel);
    /// All channels except those that the player is leaving.
    std::vector<Engine::Ref<ChannelSession>> ChannelSessions() const;
    /// Leaves the channel without raising any of its signals.
    void DeleteChannelSession(const Engine::Ref<ChannelSession>& session);

    /// Raised when the player has signed in or out. A lost connection counts as a sign-out: first every channel is
    /// reported as disconnected.
    Engine::Signal<LoginState> stateChanged;

private:
    friend class Client;
    friend class ChannelSession;

    /// Handles one message or the connection's end. Returns false if there is neither.
    bool DispatchNext();
    void Flush();
    void Send(const Protocol::ClientMessage& message, Delivery delivery = Delivery::Reliable);
    void EndLink(std::string_view reason);
    void Silence();

    /// Null for a channel that the player is not in, or is leaving.
    ChannelSession* FindChannel(int channel) const;
    ChannelSession* FindByMembership(int membershipId) const;
    ChannelSession* Transmitting() const;

    void On(const Protocol::SignedIn& signedIn);
    void On(const Protocol::ChannelJoined& joined);
    void On(const Protocol::ChannelLeft& left);
    void On(const Protocol::ParticipantsAdded& added);
    void On(const Protocol::ParticipantRemoved& removed);
    void On(const Protocol::SpeechChanged& change);
    void On(const Protocol::TextSent& sent);
    void On(const Protocol::TextRefused& refused);
    void On(const Protocol::VoiceSent& sent);

    Client& client;
    const AccountId account;
    LoginState state = LoginState::LoggedOut;
    bool wasDismissed = false;
    std::unique_ptr<SealedLink> link;
    std::string token;  ///< empty once it has been sent
    Engine::Duration deadline{};
    Engine::Promise<Engine::Result<>> answer;
    std::vector<std::unique_ptr<ChannelSession>> channels;  ///< including those that the player is leaving
    int nextMembershipId = 1;
};

}  // namespace Online::Chat
