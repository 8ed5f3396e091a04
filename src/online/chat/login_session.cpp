/*
 * Signs an account in and routes the server's messages to its channels. BeginLogin opens the link,
 * Flush sends the token once the link is sealed, and the SignedIn message completes the sign-in.
 * DispatchNext handles one event per call, which lets the client run deferred reports in between.
 * Messages find their channel by membership number until the server has given it a channel number,
 * and mostly by the latter afterwards. A sign-in ends through Logout, which reports later, through
 * EndLink, which reports at once, or through Silence, which reports nothing.
 */
#include "online/chat/login_session.h"

#include <algorithm>

#include "engine/core/log.h"
#include "online/chat/chat_client.h"
#include "online/transport/sealed_address.h"
#include "online/transport/sealed_link.h"

namespace Online::Chat {

using namespace std::chrono_literals;
using Engine::Error;
using Engine::Result;

namespace {

/// A second less than `BeginLogin` promises, because a long frame delays the timeout.
constexpr auto LoginPatience = 9s;

std::string Describe(DisconnectCause cause) {
    return fmt::format("The link to the chat server has ended (cause {})", static_cast<int>(cause));
}

}  // namespace

LoginSession::LoginSession(Client& client, AccountId account) : client(client), account(std::move(account)) {}

LoginSession::~LoginSession() = default;

// Only prepares the sign-in; the token waits for Flush. It is allowed while the state is
// LoggingOut, and the report that Logout has deferred then stays silent. If the clock reads 100 s,
// DispatchNext gives up from 109 s on.
Engine::Future<Result<>> LoginSession::BeginLogin(std::string_view server, std::string signInToken) {
    const std::optional<SealedAddress> address = SealedAddress::Parse(server);
    if (!address || state == LoginState::LoggingIn || state == LoginState::LoggedIn) {
        return Engine::Resolved<Result<>>(
            Error{address ? "Already signed in" : "The chat server's address is malformed"});
    }
    link = std::make_unique<SealedLink>(*client.network, address->place, address->key);
    state = LoginState::LoggingIn;
    wasDismissed = false;
    token = std::move(signInToken);
    deadline = client.clock.Now() + LoginPatience;
    answer = {};
    return answer.GetFuture();
}

void LoginSession::Logout() {
    if (state == LoginState::LoggedOut || state == LoginState::LoggingOut) {
        return;
    }
    // Each Disconnect queues its channel's End. These stand in the queue before the report below,
    // so the channels are reported before the sign-out.
    for (const Engine::Ref<ChannelSession>& channel : ChannelSessions()) {
        channel->Disconnect();
    }
    link.reset();
    state = LoginState::LoggingOut;
    answer.Resolve(Error{"Signed out"});
    client.Defer(*this, [this] {
        // A sign-in begun since then has changed the state, and must not be overwritten or
        // reported as a sign-out.
        if (state == LoginState::LoggingOut) {
            state = LoginState::LoggedOut;
            stateChanged.Call(LoginState::LoggedOut);
        }
    });
}

Engine::Ref<ChannelSession> LoginSession::GetChannelSession(const ChannelId& channel) {
    for (const auto& session : channels) {
        // A session that is fully disconnected is returned again and can be joined anew. One that
        // is being left cannot, because its deferred End is still to come.
        if (session->Channel() == channel && !session->IsLeaving()) {
            return *session;
        }
    }
    return *channels.emplace_back(std::make_unique<ChannelSession>(*this, channel));
}

// Returns a separate list of references, so callers can go through it while handlers add or delete
// channels.
std::vector<Engine::Ref<ChannelSession>> LoginSession::ChannelSessions() const {
    std::vector<Engine::Ref<ChannelSession>> sessions;
    for (const auto& session : channels) {
        if (!session->IsLeaving()) {
            sessions.emplace_back(*session);
        }
    }
    return sessions;
}

// Disconnect comes first, because it tells the server only while the states are still connected.
// EndSilently then finishes at once what Disconnect has deferred. The session is parked in
// departed, since a handler of its own may be making this call. A session that is not in the list
// is ignored.
void LoginSession::DeleteChannelSession(const Engine::Ref<ChannelSession>& session) {
    const auto listed = std::ranges::find(channels, session.Get(), &std::unique_ptr<ChannelSession>::get);
    if (listed == channels.end()) {
        return;
    }
    session->Disconnect();
    session->EndSilently("The channel was deleted");
    client.departed.push_back(std::move(*listed));
    channels.erase(listed);
}

bool LoginSession::DispatchNext() {
    if (!link) {
        return false;
    }
    std::string_view* const unread = link->Unread();
    // Received messages come before the link's end, so what the server sent last is still handled.
    if (unread) {
        if (const std::optional<Protocol::ServerMessage> message = Protocol::TakeServerMessage(*unread)) {
            std::visit([this](const auto& content) { On(content); }, *message);
        } else {
            link->Fail();
        }
        return true;
    }
    if (const std::optional<DisconnectCause> end = link->End()) {
        // Set before EndLink, so that a handler of stateChanged can already ask WasDismissed.
        wasDismissed = *end == DisconnectCause::DroppedByServer;
        EndLink(Describe(*end));
        return true;
    }
    if (state == LoginState::LoggingIn && client.clock.Now() >= deadline) {
        EndLink("The chat server does not answer");
        return true;
    }
    return false;
}

void LoginSession::Flush() {
    if (!link) {
        return;
    }
    // The token must not leave before the link is sealed. The exchange empties it, so that later
    // calls do not send it again.
    if (link->IsSealed() && !token.empty()) {
        Send(Protocol::SignIn{std::exchange(token, {})});
    }
    link->Flush();
}

// Without a link the message is dropped, so callers need not check for one.
void LoginSession::Send(const Protocol::ClientMessage& message, Delivery delivery) {
    if (link) {
        link->SendEncoded(Protocol::Encode(message), delivery);
    }
}

// The state is LoggingOut while the channels report their end, so a handler cannot join a channel
// but can begin a new sign-in. Such a sign-in changes the state, and the rest of this function
// then leaves it alone.
void LoginSession::EndLink(std::string_view reason) {
    state = LoginState::LoggingOut;
    link.reset();
    token.clear();
    for (const Engine::Ref<ChannelSession>& channel : ChannelSessions()) {
        // Checked for each channel, because a handler of an earlier one may have ended or deleted
        // it.
        if (channel && !channel->IsDisconnected()) {
            channel->End(reason, true);
        }
    }
    if (state == LoginState::LoggingOut) {  // a handler may have begun a new sign-in meanwhile
        state = LoginState::LoggedOut;
        answer.Resolve(Error{std::string(reason)});
        stateChanged.Call(LoginState::LoggedOut);
    }
}

// Fails the pending requests. The handlers of stateChanged are detached before anything else could
// reach them, and the channels end through EndSilently.
void LoginSession::Silence() {
    link.reset();
    answer.Resolve(Error{"Signed out"});
    stateChanged.Clear();
    for (const auto& channel : channels) {
        channel->EndSilently("Signed out");
    }
}

ChannelSession* LoginSession::FindChannel(int channel) const {
    const auto found = std::ranges::find(channels, channel, [](const auto& session) { return session->channel; });
    // Every session that the player is not in has the number 0, so a search for 0 could hit any of
    // them and must give null.
    return channel != 0 && found != channels.end() ? found->get() : nullptr;
}

ChannelSession* LoginSession::FindByMembership(int membershipId) const {
    const auto found =
        std::ranges::find(channels, membershipId, [](const auto& session) { return session->membershipId; });
    // Rejects answers that cross with a leave. If membership 3 was left and the channel joined
    // again as 4, a late message for 3 finds nothing.
    const bool isOn = found != channels.end() && !(*found)->IsDisconnected() && !(*found)->IsLeaving();
    return isOn ? found->get() : nullptr;
}

// New sessions are appended to the list, so the search runs from its end.
ChannelSession* LoginSession::Transmitting() const {
    // If several channels transmit, only the newest gets the microphone's sound.
    const auto found = std::ranges::find_if(channels.rbegin(), channels.rend(),
                                            [](const auto& session) { return session->IsTransmitting(); });
    return found != channels.rend() ? found->get() : nullptr;
}

void LoginSession::On(const Protocol::SignedIn&) {
    if (state == LoginState::LoggingIn) {
        // Changed before the answer is resolved, because code waiting for it may call
        // BeginConnect, which requires LoggedIn. A second SignedIn is ignored.
        state = LoginState::LoggedIn;
        answer.Resolve();
        stateChanged.Call(LoginState::LoggedIn);
    }
}

void LoginSession::On(const Protocol::ChannelJoined& joined) {
    // The channel has no server number yet, so the membership number has to identify it. Enter
    // stores the server's number for the messages that follow.
    if (ChannelSession* const session = FindByMembership(joined.session)) {
        session->Enter(joined.channel);
    }
}

void LoginSession::On(const Protocol::ChannelLeft& left) {
    if (ChannelSession* const session = FindByMembership(left.session)) {
        // The link still works here, so End also reports the removal of the local player.
        session->End(Chat::Describe(left.reason), false);
    }
}

void LoginSession::On(const Protocol::ParticipantsAdded& added) {
    for (const Protocol::ParticipantRecord& record : added.participants) {
        // Look the channel up for each participant, because a handler may leave it.
        if (ChannelSession* const session = FindChannel(added.channel)) {
            session->Add(record);
        }
    }
}

void LoginSession::On(const Protocol::ParticipantRemoved& removed) {
    ChannelSession* const session = FindChannel(removed.channel);
    if (Participant* const participant = session ? session->Find(removed.participant) : nullptr) {
        session->Remove(*participant);
    }
}

void LoginSession::On(const Protocol::SpeechChanged& change) {
    ChannelSession* const session = FindChannel(change.channel);
    if (Participant* const participant = session ? session->Find(change.participant) : nullptr) {
        session->SetSpeech(*participant, change.speaking);
    }
}

void LoginSession::On(const Protocol::TextSent& sent) {
    ChannelSession* const session = FindChannel(sent.channel);
    // A text whose sender is not listed is dropped, because the message must refer to a
    // participant.
    if (Participant* const sender = session ? session->Find(sent.participant) : nullptr) {
        session->messageAdded.Call({*sender, sent.text, sent.applicationNamespace, sent.applicationBody});
    }
}

void LoginSession::On(const Protocol::TextRefused& refused) {
    // Logged before the lookup, so that the refusal is recorded even if the player has left the
    // channel meanwhile.
    Engine::Log::Warning("The chat refused a text: {}", Chat::Describe(refused.reason));
    if (ChannelSession* const session = FindByMembership(refused.session)) {
        session->textRefused.Call(refused.reason);
    }
}

void LoginSession::On(const Protocol::VoiceSent& sent) {
    if (ChannelSession* const session = FindChannel(sent.channel)) {
        session->Hear(sent);
    }
}

}  // namespace Online::Chat
