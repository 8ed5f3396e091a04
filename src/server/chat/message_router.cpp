/*
 * Turns the packets of each client into actions on sessions and channels. Receive splits a packet
 * into messages, charges them to the session's rate limits and hands them to the overload of On
 * for their type. Signing in and joining each use up a token through Redeem, which also applies
 * the decisions that Note has recorded. Answers gather in `outgoing` until Update flushes them,
 * and `outgoing.now` is the time that rate limits and channels work with, so entry points set it
 * first. Memberships point into `channels` and participants back to sessions, which relies on both
 * maps keeping their elements in place.
 */
#include "server/chat/message_router.h"

#include <algorithm>

#include "engine/core/text.h"
#include "server/chat/chat_limits.h"

namespace Server::Chat {

using namespace std::chrono_literals;
using Online::Delivery;
using Online::DisconnectCause;
using Online::PeerId;
using Online::Cloud::PermitLifetime;
using Verdict = MessageRouter::Verdict;

namespace {

// Validity is checked first, so that the functions after it get proper UTF-8. The text is measured
// in UTF-16 units but attachments in bytes: an emoji outside the basic plane counts as 2 in the
// text and 4 in an attachment. Attachments may contain control characters.
bool IsWellFormed(const Protocol::SendText& message) {
    const auto isAttachment = [](const std::string& text) {
        return text.size() <= Online::Chat::LongestAttachment && Engine::IsValidUtf8(text);
    };
    return !message.text.empty() && Engine::IsValidUtf8(message.text) &&
           Engine::Utf16Length(message.text) <= Online::Chat::LongestText &&
           std::ranges::none_of(Engine::DecodeUtf8(message.text), Engine::IsControl) &&
           isAttachment(message.applicationNamespace) && isAttachment(message.applicationBody);
}

}  // namespace

MessageRouter::MessageRouter(const ChatOptions& options, const Engine::Clock& clock, Online::PacketSink& sink)
    : options(options), clock(clock), outgoing(sink, clock.Now()) {}

// The time is set first because the new session's rate limits start from it.
void MessageRouter::Open(PeerId peer, const std::string&) {
    outgoing.now = clock.Now();
    sessions.try_emplace(peer, peer, outgoing);
}

void MessageRouter::Close(PeerId peer) {
    const auto found = sessions.find(peer);
    if (found == sessions.end()) {
        return;
    }
    // Must come before the erasure, since channels hold pointers to the session.
    SignOut(found->second);
    sessions.erase(found);
    std::erase(dismissed, peer);  // the number may be given to another client
}

bool MessageRouter::IsAuthenticated(PeerId peer) const {
    const auto found = sessions.find(peer);
    return found != sessions.end() && found->second.IsSignedIn();
}

// Returns a cause if the client is to be disconnected, otherwise nothing. Messages ahead of the
// offending one in the packet have already taken effect. The peer must have been opened, or `at`
// throws.
Verdict MessageRouter::Receive(PeerId peer, std::string_view packet, Delivery delivery) {
    Session& session = sessions.at(peer);
    outgoing.now = clock.Now();
    // The overhead of sealing is counted too, so that many tiny packets are not almost free.
    if (!session.byteRate.Spend(static_cast<double>(packet.size() + Online::Seal::Overhead), outgoing.now)) {
        return DisconnectCause::OperationLimit;
    }
    while (!packet.empty()) {
        std::string_view window = packet.substr(0, Online::Chat::LargestClientMessage);
        const std::size_t offered = window.size();
        std::optional<Protocol::ClientMessage> message = Protocol::TakeClientMessage(window);
        if (!message) {
            return DisconnectCause::DroppedByServer;
        }
        // TakeClientMessage shortens the window by what it has read. If 100 bytes were offered and
        // 30 are left, the message took 70, and the next one starts there.
        packet.remove_prefix(offered - window.size());
        // The allowance holds at most 600, so a client can join ten times in a burst, and after
        // that about once a second.
        const double cost = std::holds_alternative<Protocol::JoinChannel>(*message) ? Limits::JoinCost : 1;
        if (!session.messageRate.Spend(cost, outgoing.now)) {
            return DisconnectCause::OperationLimit;
        }
        // Both sides being equal covers two mistakes: signing in twice, and sending anything else
        // before signing in. It is checked for each message, so a packet may hold a sign-in
        // followed by a join.
        if (session.IsSignedIn() == std::holds_alternative<Protocol::SignIn>(*message)) {
            return DisconnectCause::NotAllowedNow;
        }
        if (delivery == Delivery::Unreliable && !std::holds_alternative<Protocol::SendVoice>(*message)) {
            return DisconnectCause::DroppedByServer;
        }
        const Verdict verdict = std::visit([&](auto& content) { return On(session, content); }, *message);
        if (verdict) {
            return verdict;
        }
    }
    return std::nullopt;
}

// A token is marked as used only after it has passed all checks here. It then stays used even if
// the caller turns the request down, so the client needs a new one to try again.
std::variant<MessageRouter::Permit, MessageRouter::Refusal> MessageRouter::Redeem(std::string_view token) {
    std::optional<Permit> permit = Online::Cloud::ReadChatToken(options.cloudKey, token);
    if (!permit || usedPermits.contains(permit->id)) {
        return Refusal::BadToken;
    }
    const std::int64_t now = clock.UnixMilliseconds();
    if (now >= permit->expiresAt) {
        return Refusal::ExpiredToken;
    }
    for (const Notice& notice : notices) {
        // The permit's expiry less its lifetime is the time of its issue. With a lifetime of 300,
        // a permit that expires at 1000 was issued at 700: a notice from 650 is skipped, while one
        // from 700 or later applies.
        if (notice.userId != permit->userId || notice.time < permit->expiresAt - PermitLifetime.count()) {
            continue;
        }
        // Notices are in the order they were made, so the last mute wins. A removal refuses tokens
        // for its own channel alone.
        if (notice.kind == Notice::Kind::Muted) {
            permit->mutedUntil = notice.mutedUntil;
        } else if (notice.kind == Notice::Kind::SessionEnded || notice.channel == permit->channel) {
            return Refusal::BadToken;
        }
    }
    usedPermits.insert(permit->id);
    // Remembered for a full lifetime from now instead of until the permit's own expiry. This keeps
    // the queue sorted by time, so that Update need only look at its front.
    usedInOrder.emplace_back(now + PermitLifetime.count(), permit->id);
    return *std::move(permit);
}

// A token that names a channel cannot be used to sign in. A refusal here ends the connection,
// unlike one in JoinChannel.
Verdict MessageRouter::On(Session& session, Protocol::SignIn& request) {
    auto redeemed = Redeem(request.token);
    const auto* const refusal = std::get_if<Refusal>(&redeemed);
    if (refusal && *refusal == Refusal::ExpiredToken) {
        return DisconnectCause::TokenExpired;
    }
    auto* const permit = std::get_if<Permit>(&redeemed);
    if (!permit || !permit->channel.empty() || permit->userId.empty()) {
        return DisconnectCause::TokenRefused;
    }
    // A user has one session at a time, and the newer one replaces the earlier. This leaves the
    // number of players unchanged, so such a user gets in even when the server is full.
    if (Session* const earlier = FindUser(permit->userId)) {
        Dismiss(*earlier);
    } else if (PlayerCount() >= options.mostPlayers) {
        return DisconnectCause::ServerFull;
    }
    session.userId = std::move(permit->userId);
    session.userName = std::move(permit->userName);
    TakeMute(session, *permit);
    peersByUser[session.userId] = session.outbox.peer;
    session.Send(Protocol::SignedIn{});
    return std::nullopt;
}

// `request.session` is the client's own number for the membership. Reusing one that is taken ends
// the connection, while a refused token is answered with ChannelLeft and the client stays.
Verdict MessageRouter::On(Session& session, Protocol::JoinChannel& request) {
    if (session.memberships.contains(request.session)) {
        return DisconnectCause::DroppedByServer;
    }
    auto redeemed = Redeem(request.token);
    const auto* const permit = std::get_if<Permit>(&redeemed);
    const std::optional<Refusal> objection =
        permit ? ObjectionTo(session, request, *permit) : std::get<Refusal>(redeemed);
    if (objection) {
        session.Send(Protocol::ChannelLeft{request.session, *objection});
        return std::nullopt;
    }
    // Must follow the objections, which make sure that the permit belongs to this user. Otherwise
    // somebody else's token could change the mute.
    TakeMute(session, *permit);
    // Looked up first, so that `nextChannel` advances only when a channel is really created.
    auto channel = channels.find(permit->channel);
    if (channel == channels.end()) {
        channel = channels.try_emplace(permit->channel, permit->channel, nextChannel++).first;
    }
    channel->second.Enter(session, request.session, request.audio, request.text, outgoing.now);
    return std::nullopt;
}

// Tokens may be redeemed in a different order than they were issued, so the expiry decides. If the
// newest so far expires at 500, a permit with 400 is ignored, and one with 500 or 600 is taken.
void MessageRouter::TakeMute(Session& session, const Permit& permit) {
    if (permit.expiresAt >= session.newestPermit) {
        session.newestPermit = permit.expiresAt;
        session.mutedUntil = permit.mutedUntil;
    }
}

std::optional<MessageRouter::Refusal> MessageRouter::ObjectionTo(const Session& session,
                                                                 const Protocol::JoinChannel& request,
                                                                 const Permit& permit) const {
    if (permit.userId != session.userId || permit.channel.empty() || (request.audio && !permit.allowsVoice)) {
        return Refusal::BadToken;
    }
    if (session.memberships.size() >= Online::Chat::MostChannels) {
        return Refusal::TooManyChannels;
    }
    const auto channel = channels.find(permit.channel);
    const bool isThere = channel != channels.end() && channel->second.Has(session);
    return isThere ? std::optional(Refusal::AlreadyInChannel) : std::nullopt;
}

Verdict MessageRouter::On(Session& session, Protocol::LeaveChannel& request) {
    Leave(session, request.session);
    return std::nullopt;
}

Verdict MessageRouter::On(Session& session, Protocol::SendText& message) {
    if (const std::optional<Refusal> objection = ObjectionTo(session, message)) {
        session.Send(Protocol::TextRefused{message.session, *objection});
    } else {
        // ObjectionTo has just found this membership, so `at` cannot throw.
        const Session::Membership& membership = session.memberships.at(message.session);
        membership.channel->SendText(membership.participant, std::move(message));
    }
    return std::nullopt;
}

std::optional<MessageRouter::Refusal> MessageRouter::ObjectionTo(Session& session, const Protocol::SendText& message) {
    const auto membership = session.memberships.find(message.session);
    if (membership == session.memberships.end() ||
        !membership->second.channel->HasText(membership->second.participant)) {
        return Refusal::NotInChannel;
    }
    if (session.mutedUntil > clock.UnixMilliseconds()) {
        return Refusal::Muted;
    }
    if (!IsWellFormed(message)) {
        return Refusal::BadText;
    }
    // Comes last, so that texts refused above cost no allowance. The sender's own limit is asked
    // first: whoever exceeds it does not also use up what the channel passes on for everybody.
    if (!session.textRate.TrySpend(1, outgoing.now) ||
        !membership->second.channel->AdmitText(membership->second.participant, outgoing.now)) {
        return Refusal::TooFast;
    }
    return std::nullopt;
}

Verdict MessageRouter::On(Session& session, Protocol::SendVoice& message) {
    // Voice is unreliable, so it can arrive after its sender has left.
    const auto membership = session.memberships.find(message.session);
    // Frames that fail a check are dropped without an answer. A mute is not looked at, as it
    // applies to texts.
    if (membership != session.memberships.end() && message.frame.opus.size() <= Online::Chat::LongestVoiceFrame &&
        session.voiceRate.Spend(1, outgoing.now)) {
        membership->second.channel->SendVoice(membership->second.participant, std::move(message), outgoing.now);
    }
    return std::nullopt;
}

void MessageRouter::Update() {
    outgoing.now = clock.Now();
    const std::int64_t now = clock.UnixMilliseconds();
    for (; !usedInOrder.empty() && usedInOrder.front().first <= now; usedInOrder.pop_front()) {
        usedPermits.erase(usedInOrder.front().second);
    }
    // After a full lifetime, the tokens that were issued before the notice have expired, and it
    // has nothing left to overrule.
    while (!notices.empty() && notices.front().notedAt + PermitLifetime < outgoing.now) {
        notices.pop_front();
    }
    // Done before the flush, so that whatever the channels announce goes out with it.
    for (auto& [name, channel] : channels) {
        channel.EndPauses(outgoing.now);
    }
    outgoing.Flush();
}

void MessageRouter::EndSession(const std::string& userId) {
    Note({.kind = Notice::Kind::SessionEnded, .userId = userId});
    if (Session* const session = FindUser(userId)) {
        Dismiss(*session);
    }
}

// Changes a signed-in user at once. The notice gives the same mute to older tokens that are
// redeemed later, so they cannot undo it.
void MessageRouter::SetMute(const std::string& userId, std::int64_t until) {
    Note({.kind = Notice::Kind::Muted, .userId = userId, .mutedUntil = until});
    if (Session* const session = FindUser(userId)) {
        session->mutedUntil = until;
    }
}

void MessageRouter::Remove(const std::string& userId, const std::string& channel) {
    Note({.kind = Notice::Kind::Removed, .userId = userId, .channel = channel});
    Session* const session = FindUser(userId);
    if (!session) {
        return;
    }
    const auto membership = std::ranges::find_if(
        session->memberships, [&](const auto& entry) { return entry.second.channel->Name() == channel; });
    if (membership != session->memberships.end()) {
        // Sent before Leave, which erases the membership and with it the number needed here.
        session->Send(Protocol::ChannelLeft{membership->first, Refusal::Removed});
        Leave(*session, membership->first);
    }
}

// Also refreshes `outgoing.now`, since these decisions arrive outside Receive and Update and may
// send messages.
void MessageRouter::Note(Notice notice) {
    outgoing.now = clock.Now();
    notice.notedAt = outgoing.now;
    notice.time = clock.UnixMilliseconds();
    notices.push_back(std::move(notice));
}

// An entry in `peersByUser` is removed by SignOut before its session is erased, so `at` finds the
// session.
Session* MessageRouter::FindUser(const std::string& userId) {
    const auto peer = peersByUser.find(userId);
    return peer != peersByUser.end() ? &sessions.at(peer->second) : nullptr;
}

void MessageRouter::SignOut(Session& session) {
    while (!session.memberships.empty()) {
        Leave(session, session.memberships.begin()->first);
    }
    // Clearing the user's id marks the session as signed out. When a replaced connection closes
    // later, SignOut runs again with no id and leaves the entry of the user's new session alone.
    peersByUser.erase(std::exchange(session.userId, {}));
}

// Ends the session now but leaves the connection to the owner of the listener, who collects the
// list. The session object stays until Close, so references to it remain valid.
void MessageRouter::Dismiss(Session& session) {
    SignOut(session);
    dismissed.push_back(session.outbox.peer);
}

// Ignores a number without a membership, such as one from a client that was removed meanwhile. The
// last to leave takes the channel along, and a later join creates it anew with another number.
void MessageRouter::Leave(Session& session, int number) {
    const auto membership = session.memberships.find(number);
    if (membership == session.memberships.end()) {
        return;
    }
    Channel& channel = *membership->second.channel;
    channel.Leave(membership->second.participant);
    session.memberships.erase(membership);
    if (channel.IsEmpty()) {
        channels.erase(channels.find(channel.Name()));
    }
}

}  // namespace Server::Chat
