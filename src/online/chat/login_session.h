#pragma once

#include "online/chat/channel_session.h"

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

    /// `server` is the address as the cloud publishes it, and the token one for signing in. Fails within 10 s.
    Engine::Future<Engine::Result<>> BeginLogin(std::string_view server, std::string token);
    /// Leaves every channel.
    void Logout();

    /// The session of that channel, made if there is none or if the last one is being left.
    Engine::Ref<ChannelSession> GetChannelSession(const ChannelId& channel);
    /// All but those being left.
    std::vector<Engine::Ref<ChannelSession>> ChannelSessions() const;
    /// Disconnects it if need be. Nothing more is reported of it.
    void DeleteChannelSession(const Engine::Ref<ChannelSession>& session);

    /// When the link is lost, each channel has been reported disconnected before. It is not restored.
    Engine::Signal<LoginState> stateChanged;

private:
    Client& client;
    const AccountId account;
    LoginState state = LoginState::LoggedOut;
};

}  // namespace Online::Chat
