/*
 * Takes the packets of the relay's clients, charges for them and hands their messages to the right
 * realm or room. `Receive` splits a packet into messages, `Handle` checks that each comes in turn,
 * and an `On` overload carries it out; a returned `DisconnectCause` ends the work on that packet.
 * A peer needs `Open` before `Receive`, and has no realm until it authenticates. Peers that must
 * go for other reasons are gathered for `TakeDismissed`. `Update` does the periodic work. Entry
 * points that handle traffic set `outgoing.now` first, so that everything below them works with
 * one time.
 */
#include "server/relay/message_router.h"

#include <algorithm>

#include "online/cloud/room_pass.h"
#include "rules/room_keys.h"
#include "server/relay/relay_limits.h"

namespace Server::Relay {

using namespace std::chrono_literals;
using Online::Delivery;
using Online::DisconnectCause;
using Online::PeerId;
using Verdict = MessageRouter::Verdict;

namespace {

constexpr auto RoomListInterval = 250ms;
constexpr auto PlayerCountInterval = 3s;
/// How long a banned player stays connected. His game needs this time to hear of the ban from the cloud and to leave
/// with the right notice.
constexpr auto BanGrace = 5s;
/// How many sessions a user may have: two devices, each with an old session after a lost connection. With fewer, a
/// device that comes back would end the match of the other.
constexpr std::ptrdiff_t SessionsPerUser = 4;
/// How many absent players of one address can have rooms that wait for them. Without a limit, one stranger's accounts
/// could fill the memory.
constexpr std::size_t MostAbsentPerAddress = 500;
/// A session that has missed three pings may belong to a killed game.
constexpr auto StaleSessionSilence = 3s;

double CostOf(const Protocol::RoomMessage& message) {
    if (const auto* creation = std::get_if<Protocol::CreateObject>(&message)) {
        return creation->roomObject ? Limits::RoomObjectCost : Limits::MemberObjectCost;
    }
    return std::holds_alternative<Protocol::StateBatch>(message) ? 1 : Limits::RoomEventCost;
}

// These requests share one price, and `Receive` charges them again for the length of their
// answers. A new kind of request with a long answer belongs here too.
bool IsMatchmaking(const Protocol::ClientMessage& message) {
    return std::holds_alternative<Protocol::JoinLobby>(message) ||
           std::holds_alternative<Protocol::CreateRoom>(message) ||
           std::holds_alternative<Protocol::JoinRoom>(message) ||
           std::holds_alternative<Protocol::JoinRandomRoom>(message) ||
           std::holds_alternative<Protocol::RequestRoomPass>(message);
}

double CostOf(const Protocol::ClientMessage& message) {
    if (IsMatchmaking(message)) {
        return Limits::MatchmakingCost;
    }
    if (std::holds_alternative<Protocol::ShowToken>(message)) {
        return Limits::TokenCost;
    }
    const auto* roomMessage = std::get_if<Protocol::RoomMessage>(&message);
    return roomMessage ? CostOf(*roomMessage) : 1;
}

/// What the message costs the relay itself. `CostOf` is higher for calls, events and objects, because it also counts
/// the work of every game in the room.
double RelayCostOf(const Protocol::ClientMessage& message) {
    const auto* roomMessage = std::get_if<Protocol::RoomMessage>(&message);
    if (!roomMessage) {
        return CostOf(message);
    }
    const bool isMerelyPassedOn = std::holds_alternative<Protocol::RemoteCall>(*roomMessage) ||
                                  std::holds_alternative<Protocol::RaiseEvent>(*roomMessage);
    // The creation of an object is capped at `RoomEventCost`, since its higher price stands for
    // work in the games and not in the relay.
    return isMerelyPassedOn ? 1 : std::min(CostOf(*roomMessage), Limits::RoomEventCost);
}

}  // namespace

MessageRouter::MessageRouter(const RelayOptions& options, const Engine::Clock& clock, Online::PacketSink& sink)
    : options(options),
      clock(clock),
      outgoing(sink, clock.Now()),
      calendarOffset(std::chrono::milliseconds(clock.UnixMilliseconds()) - outgoing.now) {}

void MessageRouter::Open(PeerId peer, const std::string& address) {
    outgoing.now = clock.Now();
    // The first `peer` is the key and the second goes to the session. A peer that is already open
    // keeps its session.
    sessions.try_emplace(peer, peer, address, outgoing);
}

void MessageRouter::Close(PeerId peer) {
    const auto found = sessions.find(peer);
    if (found == sessions.end()) {
        return;
    }
    // Only a session with a realm is counted in `playerCount` and listed in `peersByUser`, so only
    // such a one has something to undo.
    if (found->second.realm) {
        outgoing.now = clock.Now();
        Leave(found->second);
    }
    // Otherwise `TakeDismissed` could still name a peer that is gone.
    std::erase(givenUp, peer);
    sessions.erase(found);
}

// Undoes what `Authenticate` set up and needs `session.realm`. The removal comes first, because it
// can leave an absence behind that `LimitAbsences` must count. The search goes by peer and not by
// user, so that the user's other sessions keep their entries.
void MessageRouter::Leave(Session& session) {
    session.realm->Remove(session, ServerTime());
    LimitAbsences(session.address);
    --playerCount;
    std::erase_if(peersByUser, [&](const auto& entry) { return entry.second == session.peer; });
    // This may destroy the realm that the session was in, so no reference to it may be used after
    // this call unless somebody else keeps it from being idle.
    std::erase_if(realms, [](const auto& entry) { return entry.second.IsIdle(); });
}

// Counts the absences of one address over all realms and remembers the one with the least time
// played; on a tie, the first one found. At 500 nothing happens. At 501 that one ends, so
// newcomers lose their place before somebody who is far into a match. One is enough per departure,
// because this runs after each.
void MessageRouter::LimitAbsences(const std::string& address) {
    std::size_t count = 0;
    Realm* place = nullptr;
    const std::pair<const std::string, Realm::Absence>* shortest = nullptr;
    for (auto& [name, realm] : realms) {  // all realms, because a client can choose one by naming any version
        for (const auto& entry : realm.Absences()) {
            if (entry.second.address != address) {
                continue;
            }
            ++count;
            if (!shortest || entry.second.timePlayed < shortest->second.timePlayed) {
                shortest = &entry;
                place = &realm;
            }
        }
    }
    if (count > MostAbsentPerAddress) {
        // The name is copied, so that it stays valid even if ending the absence erases the entry
        // that holds it.
        place->EndAbsence(std::string(shortest->first));
    }
}

// Makes way for a player who comes back to a room in which his old session still sits. The old
// session must be in the same realm and in that very room, the room must let members back in, and
// nothing may have been heard for more than three seconds. The asking session cannot match itself,
// because `Receive` has just set its `lastHeard` to now.
void MessageRouter::EndStaleSession(const Session& session, const std::string& room) {
    const auto [first, last] = peersByUser.equal_range(session.userId);
    const auto predecessor = std::find_if(first, last, [&](const auto& entry) {
        const Session& other = sessions.at(entry.second);
        return other.realm == session.realm && other.room && other.room->Name() == room &&
               other.room->LetsMembersBackIn() && outgoing.now - other.lastHeard > StaleSessionSilence;
    });
    if (predecessor != last) {
        // Note the peer before `Leave`, which erases the entry that `predecessor` points to. The
        // session itself stays in `sessions` until `Close`.
        givenUp.push_back(predecessor->second);
        Leave(sessions.at(predecessor->second));
    }
}

void MessageRouter::SetBan(const std::string& userId, std::int64_t until) {
    bannedUntil[userId] = until;
    // Drops expired bans, including the one just set if `until` is not in the future. A time in
    // the past therefore lifts a ban.
    std::erase_if(bannedUntil, [this](const auto& ban) { return ban.second <= clock.UnixMilliseconds(); });
    // New logins are refused at once through `Identify`; this sweep is for sessions that are
    // already connected. The grace is constant, so the queue stays in order of time and only its
    // front needs a look.
    banSweeps.push_back(clock.Now() + BanGrace);
}

// Hands over the peers to disconnect and empties the lists they came from. A peer can appear
// twice, for instance as an excess session of a banned user, and `Close` ignores a peer that it no
// longer knows. The entries in `peersByUser` stay until then.
std::vector<PeerId> MessageRouter::TakeDismissed() {
    std::vector<PeerId> peers = std::exchange(givenUp, {});
    for (const std::string& userId : std::exchange(crowdedUsers, {})) {
        // This relies on `peersByUser` keeping the entries of one user in the order they were
        // added. With six sessions the excess is 2, so the two oldest go. If some have closed in
        // the meantime and four or fewer are left, none goes.
        auto [oldest, end] = peersByUser.equal_range(userId);
        for (auto excess = std::distance(oldest, end) - SessionsPerUser; excess > 0; --excess) {
            peers.push_back((oldest++)->second);
        }
    }
    if (!banSweeps.empty() && banSweeps.front() <= clock.Now()) {
        banSweeps.pop_front();
        // Bans are looked up anew here, so one that was lifted during the grace disconnects
        // nobody.
        for (const auto& [userId, peer] : peersByUser) {
            if (IsBanned(userId)) {
                peers.push_back(peer);
            }
        }
    }
    return peers;
}

bool MessageRouter::IsBanned(const std::string& userId) const {
    const auto ban = bannedUntil.find(userId);
    return ban != bannedUntil.end() && ban->second > clock.UnixMilliseconds();
}

// A session gets its realm only at the end of a successful `Authenticate`, so the realm serves as
// the mark.
bool MessageRouter::IsAuthenticated(PeerId peer) const {
    const auto found = sessions.find(peer);
    return found != sessions.end() && found->second.realm;
}

// The peer must be open, or `at` throws. Bytes are charged before anything is decoded, and each
// message before it is handled, so a client over its limit causes no further work. The first
// verdict leaves the rest of the packet unread.
Verdict MessageRouter::Receive(PeerId peer, std::string_view packet, Delivery delivery) {
    Session& session = sessions.at(peer);
    outgoing.now = clock.Now();
    session.lastHeard = outgoing.now;
    if (!session.allowance->bytes.Spend(static_cast<double>(packet.size() + Online::Seal::Overhead), outgoing.now)) {
        return DisconnectCause::OperationLimit;
    }
    while (!packet.empty()) {
        // One message may take no more than this window, however long the packet is.
        // `TakeClientMessage` shortens the window by what it has read: if 300 bytes are offered
        // and 180 remain, the message took 120, and the packet moves on by these.
        std::string_view window = packet.substr(0, Protocol::LargestClientMessage);
        const std::size_t offered = window.size();
        std::optional<Protocol::ClientMessage> message = Protocol::TakeClientMessage(window);
        if (!message) {
            return DisconnectCause::DroppedByServer;
        }
        packet.remove_prefix(offered - window.size());
        // `messages` pays the price that includes the other games' work, and `Charge` the price
        // for the relay alone.
        if (!session.allowance->messages.Spend(CostOf(*message), outgoing.now) ||
            !Charge(session, RelayCostOf(*message))) {
            return DisconnectCause::OperationLimit;
        }
        const bool isAnsweredAtLength = IsMatchmaking(*message);
        // Only bytes to this session count. What the request makes the relay send to others is not
        // in the difference.
        const std::size_t sentBefore = session.bytesSent;
        if (const Verdict verdict = Handle(session, *message, delivery)) {
            return verdict;
        }
        // The length of an answer is known only now, so its cost counts against the client's next requests.
        if (isAnsweredAtLength) {
            const double answered =
                static_cast<double>(session.bytesSent - sentBefore) / Limits::AnsweredBytesPerMessage;
            session.allowance->messages.Spend(answered, outgoing.now);
            // Charge no more than this, because others can make the list of rooms long.
            Charge(session, std::min(answered, Limits::MatchmakingCost));
        }
    }
    return std::nullopt;
}

// Tries the user's own pace first and then the allowance that all users of his address share. Only
// if neither suffices does the last `Spend` decide whether the message is still accepted. Some
// callers ignore the result, and then the debt counts against the client's later messages.
bool MessageRouter::Charge(const Session& session, double work) {
    const Engine::Duration now = outgoing.now;
    Engine::RateLimit& pace = session.allowance->pace;
    if (pace.TrySpend(work, now)) {
        return true;
    }
    // Used only if the address has no shared allowance yet; otherwise `try_emplace` keeps the
    // present one with what is left of it.
    const Engine::RateLimit full = NewRateLimit(Limits::SharedPerSecond, now);
    Engine::RateLimit& shared = sharedAllowances.try_emplace(session.address, full).first->second;
    // If neither allowance is enough, the user's own goes into debt.
    return shared.TrySpend(work, now) || pace.Spend(work, now);
}

Verdict MessageRouter::Handle(Session& session, Protocol::ClientMessage& message, Delivery delivery) {
    const bool introduces = std::holds_alternative<Protocol::Authenticate>(message);
    // Before authentication only `Authenticate` and `Ping` pass, and afterwards everything but a
    // second `Authenticate`. That is why the other `On` overloads may use `session.realm` without
    // checking it.
    const bool isInTurn = session.realm ? !introduces : introduces || std::holds_alternative<Protocol::Ping>(message);
    if (!isInTurn) {
        return DisconnectCause::NotAllowedNow;
    }
    return std::visit(
        [&](auto& content) -> Verdict {
            // An overload that takes `delivery` accepts both kinds, as for pings and room
            // messages. A message whose overload does not take it must arrive reliably, so a new
            // kind is reliable unless its handler asks for more.
            if constexpr (requires { On(session, content, delivery); }) {
                return On(session, content, delivery);
            } else {
                return delivery == Delivery::Reliable ? On(session, content) : DisconnectCause::DroppedByServer;
            }
        },
        message);
}

// Refusals come before the expiry check, so an expired token that is for another user or a banned
// one is refused, not reported as expired. `IsBanned` catches a ban that is newer than the token.
// The nickname comes from the token and not from the client's request.
Verdict MessageRouter::Identify(Session& session, const std::string& userId, std::string_view cloudToken) {
    using Online::Cloud::TokenCheck;
    TokenCheck check = options.cloudKey.Verify(cloudToken, clock.UnixMilliseconds());
    if (check.verdict == TokenCheck::Verdict::Invalid || check.claims.userId != userId || check.claims.banned ||
        check.claims.name.empty() || IsBanned(userId)) {
        return DisconnectCause::TokenRefused;
    }
    if (check.verdict == TokenCheck::Verdict::Expired) {
        return DisconnectCause::TokenExpired;
    }
    session.nickname = std::move(check.claims.name);
    return std::nullopt;
}

Verdict MessageRouter::On(Session& session, Protocol::Authenticate& request) {
    // The version becomes part of a realm's name and may be any text, so its length is limited
    // here. The region must be one of the configured ones.
    if (request.version.size() > Limits::LongestLabel) {
        return DisconnectCause::DroppedByServer;
    }
    if (std::ranges::count(options.regions, request.region) == 0) {
        return DisconnectCause::UnknownRegion;
    }
    if (const Verdict verdict = Identify(session, request.userId, request.cloudToken)) {
        return verdict;
    }
    if (playerCount >= options.mostPlayers) {
        return DisconnectCause::ServerFull;
    }
    session.userId = std::move(request.userId);
    // The first session of a user brings its own allowance into the map, and later ones take over
    // the one found there. All his sessions thus share one budget, and connecting again does not
    // refill it.
    session.allowance = allowances.try_emplace(session.userId, session.allowance).first->second;
    // Region "eu" and version "1.4" give the realm "eu/1.4", so players of different versions do
    // not meet.
    const std::string name = request.region + "/" + request.version;
    Realm& realm = realms.try_emplace(name, name, options).first->second;
    realm.Add(session);
    ++playerCount;
    peersByUser.emplace(session.userId, session.peer);
    // The fifth session marks the user, and `TakeDismissed` then picks his oldest. The newcomer
    // stays. `cmp_greater` compares the unsigned count with the signed limit correctly.
    if (std::cmp_greater(peersByUser.count(session.userId), SessionsPerUser)) {
        crowdedUsers.insert(session.userId);
    }
    session.Send(Protocol::Welcome{realm.PlayerCount()});
    return std::nullopt;
}

Verdict MessageRouter::On(Session& session, Protocol::Ping& ping, Delivery delivery) {
    session.SendEncoded(Protocol::Encode(Protocol::Pong{ping.clientTime, ServerTime()}), delivery);
    if (delivery == Delivery::Unreliable) {
        session.Flush(delivery);  // send it at once, because the client measures the time until the answer
    }
    return std::nullopt;
}

Verdict MessageRouter::On(Session& session, Protocol::JoinLobby& request) {
    if (session.room || (request.name != Rules::RoomKeys::PRIVATE_LOBBY && !request.name.empty())) {
        // This is an answer and not a verdict, so the client stays connected.
        session.Send(Protocol::Refused{"that lobby cannot be joined"});
    } else {
        session.realm->JoinLobby(session, request.name);
    }
    return std::nullopt;
}

Verdict MessageRouter::On(Session& session, Protocol::LeaveLobby&) {
    session.realm->LeaveLobby(session);
    return std::nullopt;
}

Verdict MessageRouter::On(Session& session, Protocol::CreateRoom& request) {
    session.realm->CreateRoom(session, std::move(request.options), ServerTime());
    return std::nullopt;
}

Verdict MessageRouter::On(Session& session, Protocol::JoinRoom& request) {
    // Must come before the join, while the old session still sits in the room.
    EndStaleSession(session, request.name);
    session.realm->JoinRoom(session, request.name, ServerTime());
    return std::nullopt;
}

Verdict MessageRouter::On(Session& session, Protocol::JoinRandomRoom& request) {
    if (Protocol::EncodedSize(request.expected) > Limits::SearchBytes) {
        return DisconnectCause::DroppedByServer;
    }
    session.realm->JoinRandomRoom(session, request.expected, ServerTime());
    return std::nullopt;
}

Verdict MessageRouter::On(Session& session, Protocol::LeaveRoom&) {
    session.realm->LeaveRoom(session, ServerTime());
    session.Send(Protocol::RoomLeft{});
    return std::nullopt;
}

// Outside a room the pass is empty, but it is sent all the same, so the client need not wait in
// vain. Otherwise it is tied to this user, realm and room, and to an expiry.
Verdict MessageRouter::On(Session& session, Protocol::RequestRoomPass&) {
    std::string pass;
    if (session.room) {
        const std::int64_t expiry = clock.UnixMilliseconds() + Online::Cloud::PermitLifetime.count();
        pass = Online::Cloud::IssueRoomPass(options.keys, options.cloudKey,
                                            {session.userId, session.realm->Name(), session.room->Name(), expiry});
    }
    session.Send(Protocol::RoomPass{std::move(pass)});
    return std::nullopt;
}

Verdict MessageRouter::On(Session& session, Protocol::ShowToken& request) {
    // Checked against the session's own user, so a new token can change the nickname or end the
    // session but not switch to another user.
    const Verdict verdict = Identify(session, session.userId, request.cloudToken);
    if (!verdict && session.room) {
        session.room->AnnounceNickname(session, ServerTime());
    }
    return verdict;
}

Verdict MessageRouter::On(Session& session, Protocol::RoomMessage& message, Delivery delivery) {
    // An unreliable message can arrive after its sender has left, so one from outside a room is only ignored.
    Room* const room = session.room;
    if (!room) {
        return std::nullopt;
    }
    const bool isSound = room->Handle(session, std::move(message), delivery, ServerTime());
    // A change that the realm takes note of costs as much as matchmaking, on top of the message's
    // own price. The result is ignored, so this alone disconnects nobody.
    if (session.realm->NoteChanges(*room, ServerTime())) {
        Charge(session, Limits::MatchmakingCost);
    }
    if (session.allowance->reliableBytes.IsSpent(outgoing.now)) {
        return DisconnectCause::OperationLimit;
    }
    return isSound ? Verdict() : DisconnectCause::DroppedByServer;
}

// Does some work on every call, the room lists every 250 ms and the player counts every 3 s. The
// next time is counted from now and not from when it was due, so after a long pause each happens
// once instead of catching up.
void MessageRouter::Update() {
    const Engine::Duration now = outgoing.now = clock.Now();
    for (auto& [key, realm] : realms) {
        realm.ChooseWhoOpensRooms(ServerTime());
    }
    if (now >= nextRoomLists) {
        nextRoomLists = now + RoomListInterval;
        for (auto& [key, realm] : realms) {
            // Expired rooms go before the lists are published, so that no list offers them.
            realm.RemoveExpired(ServerTime());
            realm.PublishRoomLists();
        }
        std::erase_if(realms, [](const auto& entry) { return entry.second.IsIdle(); });
    }
    if (now >= nextPlayerCount) {
        nextPlayerCount = now + PlayerCountInterval;
        for (auto& [key, realm] : realms) {
            realm.PublishPlayerCount();
        }
        // An allowance goes only when no session holds it, which leaves the map's own pointer, and
        // when it is full. Dropping it in debt would let a user clear the debt by connecting
        // again.
        std::erase_if(allowances,
                      [now](const auto& entry) { return entry.second.use_count() == 1 && entry.second->IsFull(now); });
        std::erase_if(sharedAllowances, [now](const auto& entry) { return entry.second.IsFull(now); });
    }
    // Comes last, so that the messages queued above go out in this same call.
    outgoing.Flush();
}

// Counts on from the calendar time at construction with `clock.Now()`, so a later jump of the
// calendar does not show. If `Now` was 5,000 ms at Unix time 1,000,000, the offset is 995,000, and
// at 5,250 the result is 1,000,250.
std::int64_t MessageRouter::ServerTime() const {
    return (outgoing.now + calendarOffset) / 1ms;
}

}  // namespace Server::Relay
