#pragma once

#include <cstdint>
#include <deque>
#include <map>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "server/relay/relay_options.h"
#include "server/relay/room.h"

namespace Server::Relay {

/// The players of one version in one region, with their lobbies and rooms. Realms know nothing of each other.
/// Times are the server's, in ms.
class Realm {
public:
    Realm(std::string name, const RelayOptions& options) : realmName(std::move(name)), settings(options) {}

    const std::string& Name() const { return realmName; }

    void Add(Session& session);
    /// Call this when the session's connection has ended.
    void Remove(Session& session, std::int64_t time);
    int PlayerCount() const { return static_cast<int>(sessions.size()); }
    bool IsIdle() const { return sessions.empty() && rooms.empty(); }

    /// A player has lost the connection, and his room stays open for him, even if it is empty.
    struct Absence {
        std::string room;
        std::int64_t end = 0;
        std::string address;
        std::int64_t timePlayed = 0;  ///< how long the room has had members, in ms
    };
    /// By user id. Only one room waits for each user, or he could fill the server with empty ones.
    const std::map<std::string, Absence>& Absences() const { return absences; }
    void EndAbsence(const std::string& userId);

    void JoinLobby(Session& session, const std::string& lobby);
    void LeaveLobby(Session& session);
    void CreateRoom(Session& session, Online::RoomOptions options, std::int64_t time);
    void JoinRoom(Session& session, const std::string& name, std::int64_t time);
    /// Puts the player into the most popular match that suits him, so that matches fill up and friends who search
    /// together meet. Skips the matches of masters whom he avoids, and rooms that have no scene yet.
    ///
    /// If there is no match, the player is told so at once, and his game usually opens a room. Others who search for
    /// the same wait a moment for that room. Otherwise two friends could end up in a room each.
    void JoinRandomRoom(Session& session, const Online::RelayTable& expected, std::int64_t time);
    /// If the player who was told that there is no match has opened no room in time, tells the next of those who wait.
    /// If that one opens none either, tells all of them.
    void ChooseWhoOpensRooms(std::int64_t time);
    void LeaveRoom(Session& session, std::int64_t time);
    /// Closes the empty rooms to which nobody has come back in time, and forgets old strikes.
    void RemoveExpired(std::int64_t time);
    /// Call this after each message of a member. If the message has changed how the room is listed or who may enter it,
    /// lets waiting searchers in and returns true.
    bool NoteChanges(Room& room, std::int64_t time);

    /// Tells the players in each lobby which rooms have changed since the last call.
    void PublishRoomLists();
    void PublishPlayerCount();

private:
    struct Lobby {
        std::map<Online::PeerId, Session*> visitors;
        std::set<std::string> listed;   ///< the rooms that a visitor may have heard of
        std::set<std::string> changed;  ///< since the last list
        /// The whole list, encoded when the first newcomer asks for it after a change.
        std::vector<std::string> messages;
    };

    /// All players who search for a room with the same properties.
    struct Search {
        Online::RelayTable expected;
        std::vector<Session*> waiting;
        const Session* opener = nullptr;  ///< The last player who was told that there is no match.
        std::int64_t end = 0;             ///< until when the others wait for the opener's room
        int turns = 0;                    ///< how many openers were chosen since a room last let waiting players in
    };

    /// The strikes that one user has given the matches of one master, or of all masters at an address.
    struct Strikes {
        int sum = 0;           ///< see Room::StrikesFrom
        std::int64_t end = 0;  ///< From then on it is forgotten.
    };
    /// By the user's id and the master's identity (see `Session::IdentityFor`).
    using StrikesByMaster = std::map<std::pair<std::string, std::string>, Strikes>;

    /// Tells the player of the hidden room that waits for him, as he may not remember its name.
    void ShowHiddenRoom(Session& session) const;
    bool Suits(const Room& room, const Session& session, const Online::RelayTable& expected) const;
    void CountStrikes(const Session& session, std::int64_t time);
    bool IsAvoidedBy(const Session& master, const Session& session) const;
    void LetSearchersIn(Room& room, std::int64_t time);
    /// Ends the player's search. If others wait for him to open a room, they go on waiting until `roomDue`.
    void EndSearch(const Session& session, std::int64_t roomDue = 0);
    /// Ends the player's search and leaves the lobby. Returns false, and tells the client, if he is in a room.
    bool BeginJoin(Session& session, std::int64_t roomDue = 0);
    void Enter(Session& session, Room& room, bool bySearch, std::int64_t time);
    void CloseIfAbandoned(const std::string& name);
    void MarkChanged(const Room& room);

    const std::string realmName;
    const RelayOptions& settings;
    std::map<Online::PeerId, Session*> sessions;
    std::map<std::string, Room> rooms;
    std::map<std::string, Absence> absences;
    StrikesByMaster strikes;
    std::deque<StrikesByMaster::iterator> strikesInOrder;  ///< The oldest first, so that those to forget are in front.
    std::map<std::string, Lobby> lobbies;
    std::vector<Search> searches;
};

}  // namespace Server::Relay
