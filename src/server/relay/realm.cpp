#include "server/relay/realm.h"

#include <algorithm>
#include <functional>
#include <span>
#include <utility>

#include "rules/room_keys.h"
#include "server/relay/relay_limits.h"

namespace Server::Relay {

using Online::JoinFailure;
using Online::RoomListing;

namespace {

/// The number of rooms that fits one packet even if each has the largest properties.
constexpr std::size_t RoomsPerList = 24;
static_assert(RoomsPerList * (Limits::RoomPropertyBytes + 64) < Online::LargestPacket);

/// How long searchers wait for the player who was told to open a room. With a slow connection, it can take this long
/// until his request arrives.
constexpr std::int64_t SearchMilliseconds = 2000;
/// How long searchers then wait until the new room has a scene. Before that, searches skip the room.
constexpr std::int64_t SceneMilliseconds = 4000;
/// When this many players, one after another, were told to open a room and none has, all others are told too. Otherwise
/// players who never open a room could keep the others waiting.
constexpr int MostTurns = 2;

/// How long a room waits for a player who has lost the connection. His phone must find a network again, and he must go
/// through the menu.
constexpr std::int64_t AbsenceMilliseconds = 180'000;

/// How long a user's strikes against a master count, from the first one on. If there are too many, the user's searches
/// skip this master's matches.
constexpr std::int64_t StrikeMilliseconds = 900'000;

/// Returns at least one message, because players must also hear of an empty list.
std::vector<std::string> EncodeLists(const std::string& lobby, std::vector<RoomListing> listings) {
    std::vector<std::string> messages;
    auto next = listings.begin();
    do {
        Protocol::RoomList list{.lobby = lobby};
        while (next != listings.end() && list.rooms.size() < RoomsPerList) {
            list.rooms.push_back(std::move(*next++));
        }
        messages.push_back(Protocol::Encode(Protocol::ServerMessage(std::move(list))));
    } while (next != listings.end());
    return messages;
}

void SendAll(Session& session, const std::vector<std::string>& messages) {
    for (const std::string& message : messages) {
        session.SendEncoded(message, Online::Delivery::Reliable);
    }
}

}  // namespace

void Realm::Add(Session& session) {
    sessions[session.peer] = &session;
    session.realm = this;
}

void Realm::Remove(Session& session, std::int64_t time) {
    EndSearch(session);
    LeaveLobby(session);
    Absence earlier;
    if (session.room && session.room->WaitsForDisconnected()) {
        earlier = std::exchange(absences[session.userId], {session.room->Name(), time + AbsenceMilliseconds,
                                                           session.address, session.room->TimePlayed(time)});
    }
    session.foundMaster.clear();  // A lost connection is no reason to avoid this master.
    LeaveRoom(session, time);
    CloseIfAbandoned(earlier.room);
    sessions.erase(session.peer);
    session.realm = nullptr;
    // If the player has started his killed game again at once, his new session entered the lobby before the old one
    // ended. So tell it of the hidden room now.
    for (const auto& [peer, other] : sessions) {
        if (other->userId == session.userId) {
            ShowHiddenRoom(*other);
        }
    }
}

void Realm::EndAbsence(const std::string& userId) {
    const auto ended = absences.extract(userId);
    CloseIfAbandoned(ended.mapped().room);
}

void Realm::JoinLobby(Session& session, const std::string& lobby) {
    LeaveLobby(session);
    session.lobby = lobby;
    Lobby& joined = lobbies[lobby];
    joined.visitors[session.peer] = &session;
    if (joined.messages.empty()) {
        std::vector<RoomListing> listings;
        for (const auto& [name, room] : rooms) {
            if (room.Lobby() == lobby && room.IsVisible()) {
                listings.push_back(room.Listing());
            }
        }
        joined.messages = EncodeLists(lobby, std::move(listings));
    }
    session.Send(Protocol::LobbyJoined{lobby});
    SendAll(session, joined.messages);
    ShowHiddenRoom(session);
}

void Realm::ShowHiddenRoom(Session& session) const {
    const auto absence = absences.find(session.userId);
    if (absence == absences.end()) {
        return;
    }
    const Room& room = rooms.at(absence->second.room);
    if (room.Lobby() == session.lobby && !room.IsVisible()) {
        RoomListing listing = room.Listing();
        listing.visible = true;
        session.Send(Protocol::RoomList{.lobby = room.Lobby(), .rooms = {std::move(listing)}});
    }
}

void Realm::LeaveLobby(Session& session) {
    if (const std::optional<std::string> lobby = std::exchange(session.lobby, std::nullopt)) {
        lobbies[*lobby].visitors.erase(session.peer);
    }
}

bool Realm::BeginJoin(Session& session, std::int64_t roomDue) {
    EndSearch(session, roomDue);
    LeaveLobby(session);
    if (session.room) {
        session.Send(JoinFailure{JoinFailure::WrongState, "Already in a room"});
    }
    return !session.room;
}

void Realm::CreateRoom(Session& session, Online::RoomOptions options, std::int64_t time) {
    if (!BeginJoin(session, time + SceneMilliseconds)) {
        return;
    }
    const std::string name = options.name;
    if (options.lobby.empty()) {
        // Games recognise a quick room by this mark, and play it by the usual rules whatever its creator has set.
        options.properties.Set(Rules::RoomKeys::CREATOR, Rules::RoomKeys::PUBLIC_LOBBY);
    }
    if (Objection objection = CheckRoomOptions(options, session.userId)) {
        session.Send(JoinFailure{JoinFailure::BadOptions, std::move(*objection)});
    } else if (rooms.contains(name)) {
        session.Send(JoinFailure{JoinFailure::NameTaken, "The name is taken"});
    } else {
        Room& room = rooms.try_emplace(name, std::move(options), settings.creationRights).first->second;
        Enter(session, room, /*bySearch=*/false, time);
    }
}

void Realm::JoinRoom(Session& session, const std::string& name, std::int64_t time) {
    if (!BeginJoin(session)) {
        return;
    }
    const auto room = rooms.find(name);
    if (room == rooms.end()) {
        session.Send(JoinFailure{JoinFailure::NoSuchRoom, "There is no such room"});
    } else if (const std::optional<JoinFailure> obstacle = room->second.Obstacle(session)) {
        session.Send(*obstacle);
    } else {
        Enter(session, room->second, /*bySearch=*/false, time);
    }
}

void Realm::JoinRandomRoom(Session& session, const Online::RelayTable& expected, std::int64_t time) {
    if (!BeginJoin(session)) {
        return;
    }
    Room* best = nullptr;
    std::pair<std::int64_t, std::int64_t> highest;
    for (auto& [name, room] : rooms) {
        if (Suits(room, session, expected)) {
            const auto popularity = room.Popularity(session, time);
            if (!best || popularity > highest) {
                highest = popularity;
                best = &room;
            }
        }
    }
    if (best) {
        Enter(session, *best, /*bySearch=*/true, time);
        return;
    }
    auto search = std::ranges::find(searches, expected, &Search::expected);
    if (search == searches.end()) {
        search = searches.insert(search, {.expected = expected});
    }
    search->waiting.push_back(&session);
    ChooseWhoOpensRooms(time);
}

bool Realm::Suits(const Room& room, const Session& session, const Online::RelayTable& expected) const {
    return room.Lobby().empty() && room.IsVisible() && room.HasScene() && room.Matches(expected) &&
           !room.Obstacle(session) && !IsAvoidedBy(room.MasterSession(), session);
}

void Realm::CountStrikes(const Session& session, std::int64_t time) {
    const int count = session.foundMaster.empty() ? 0 : session.room->StrikesFrom(session, time);
    if (count == 0) {
        return;
    }
    const auto [found, isFirst] = strikes.try_emplace({session.userId, session.foundMaster});
    found->second.sum += count;
    if (isFirst) {
        found->second.end = time + StrikeMilliseconds;
        strikesInOrder.push_back(found);
    }
}

bool Realm::IsAvoidedBy(const Session& master, const Session& session) const {
    const auto found = strikes.find({session.userId, master.IdentityFor(session)});
    return found != strikes.end() && found->second.sum >= Room::StrikesUntilAvoided;
}

void Realm::LetSearchersIn(Room& room, std::int64_t time) {
    for (Search& search : searches) {
        const std::size_t entered = std::erase_if(search.waiting, [&](Session* session) {
            const bool enters = Suits(room, *session, search.expected);
            if (enters) {
                LeaveLobby(*session);
                Enter(*session, room, /*bySearch=*/true, time);
            }
            return enters;
        });
        if (entered > 0) {
            search.turns = 0;
            if (!search.opener) {
                search.end = 0;  // nobody is about to open a room, so do not let those who still search wait for one
            }
        }
    }
}

void Realm::ChooseWhoOpensRooms(std::int64_t time) {
    for (Search& search : searches) {
        if (search.waiting.empty() || time < search.end) {
            continue;
        }
        const bool isInVain = ++search.turns > MostTurns;
        const auto told = search.waiting.begin() + (isInVain ? std::ssize(search.waiting) : 1);
        for (Session* session : std::span(search.waiting.begin(), told)) {
            session->Send(JoinFailure{JoinFailure::NoMatch, "No room matches"});
            search.opener = session;
        }
        search.waiting.erase(search.waiting.begin(), told);
        search.end = time + SearchMilliseconds;
    }
    std::erase_if(searches, [&](const Search& search) { return search.waiting.empty() && search.end <= time; });
}

void Realm::EndSearch(const Session& session, std::int64_t roomDue) {
    for (Search& search : searches) {
        std::erase(search.waiting, &session);
        if (search.opener == &session) {
            search.opener = nullptr;
            search.end = roomDue;
        }
    }
}

void Realm::Enter(Session& session, Room& room, bool bySearch, std::int64_t time) {
    std::erase_if(absences,
                  [&](const auto& entry) { return entry.first == session.userId && entry.second.room == room.Name(); });
    session.foundMaster = bySearch ? room.MasterSession().IdentityFor(session) : "";
    room.Enter(session, time);
    MarkChanged(room);
}

void Realm::LeaveRoom(Session& session, std::int64_t time) {
    Room* const room = session.room;
    if (!room) {
        return;
    }
    CountStrikes(session, time);
    room->Leave(session, time);
    if (settings.memberLeft) {
        settings.memberLeft(session.userId, realmName, room->Name());
    }
    MarkChanged(*room);
    CloseIfAbandoned(room->Name());
}

void Realm::RemoveExpired(std::int64_t time) {
    for (; !strikesInOrder.empty() && strikesInOrder.front()->second.end <= time; strikesInOrder.pop_front()) {
        strikes.erase(strikesInOrder.front());
    }
    std::vector<std::string> names;
    std::erase_if(absences, [&](const auto& entry) {
        const bool isOver = entry.second.end <= time;
        if (isOver) {
            names.push_back(entry.second.room);
        }
        return isOver;
    });
    std::ranges::for_each(names, std::bind_front(&Realm::CloseIfAbandoned, this));
}

void Realm::CloseIfAbandoned(const std::string& name) {
    const auto room = rooms.find(name);
    const auto isAwaited = [&](const auto& entry) { return entry.second.room == name; };
    if (room != rooms.end() && room->second.IsEmpty() && std::ranges::none_of(absences, isAwaited)) {
        MarkChanged(room->second);
        rooms.erase(room);
    }
}

bool Realm::NoteChanges(Room& room, std::int64_t time) {
    const bool hasChanged = room.TakeListingChange();
    if (hasChanged) {
        MarkChanged(room);
        LetSearchersIn(room, time);
    }
    return hasChanged;
}

void Realm::MarkChanged(const Room& room) {
    Lobby& lobby = lobbies[room.Lobby()];
    if (room.IsVisible()) {
        lobby.listed.insert(room.Name());
    }
    // Do not tell the lobby about a hidden room that was never listed, because whoever knows its name can enter it.
    if (lobby.listed.contains(room.Name())) {
        lobby.changed.insert(room.Name());
    }
}

void Realm::PublishRoomLists() {
    for (auto& [lobbyName, lobby] : lobbies) {
        std::vector<RoomListing> listings;
        for (const std::string& name : std::exchange(lobby.changed, {})) {
            const auto room = rooms.find(name);
            if (room != rooms.end() && room->second.Lobby() == lobbyName && room->second.IsVisible()) {
                listings.push_back(room->second.Listing());
            } else {
                listings.push_back({.name = name, .removed = true});
                lobby.listed.erase(name);
            }
        }
        if (listings.empty()) {
            continue;
        }
        lobby.messages.clear();
        const std::vector<std::string> messages = EncodeLists(lobbyName, std::move(listings));
        for (const auto& [peer, visitor] : lobby.visitors) {
            SendAll(*visitor, messages);
        }
    }
}

void Realm::PublishPlayerCount() {
    for (const auto& [peer, session] : sessions) {
        session->Send(Protocol::PlayersOnline{PlayerCount()});
    }
}

}  // namespace Server::Relay
