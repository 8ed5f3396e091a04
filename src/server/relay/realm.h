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
    /// The link has ended.
    void Remove(Session& session, std::int64_t time);
    int PlayerCount() const { return static_cast<int>(sessions.size()); }
    bool IsIdle() const { return sessions.empty() && rooms.empty(); }

    /// Of one who has lost the link. Until it ends, the room stays for him, even if it is empty.
    struct Absence {
        std::string room;
        std::int64_t end = 0;
        std::string address;
        std::int64_t timePlayed = 0;  ///< the room's
    };
    /// By user, as nobody may fill the server with empty rooms.
    const std::map<std::string, Absence>& Absences() const { return absences; }
    void EndAbsence(const std::string& userId);

    void JoinLobby(Session& session, const std::string& lobby);
    void LeaveLobby(Session& session);
    void CreateRoom(Session& session, Online::RoomOptions options, std::int64_t time);
    void JoinRoom(Session& session, const std::string& name, std::int64_t time);
    /// Leads into the most popular match, so that matches fill up and friends who search together meet, but for those
    /// of masters who have let this user down. Nobody is led into a room whose scene is not named. The first to find no
    /// match is told so at once, and opens a room as a rule. Whoever looks for the same meanwhile waits a moment for
    /// that room, so that two friends who search together do not end up in a room each.
    void JoinRandomRoom(Session& session, const Online::RelayTable& expected, std::int64_t time);
    /// Once nobody who was told so will open a room any more, tells the next of those who wait for one, and him alone.
    /// If he opens none either, it tells them all.
    void ChooseWhoOpensRooms(std::int64_t time);
    void LeaveRoom(Session& session, std::int64_t time);
    /// Closes the empty rooms to which nobody has come back in time, and forgets what is long ago.
    void ForgetWhatIsOver(std::int64_t time);
    /// Call it after a member's message. If that has changed how the room is listed or who may enter it, all who search
    /// are looked at, and it answers true.
    bool NoteChanges(Room& room, std::int64_t time);

    /// Tells those in each lobby of the rooms that have changed since the last call.
    void PublishRoomLists();
    void PublishPlayerCount();

private:
    struct Lobby {
        std::map<Online::PeerId, Session*> visitors;
        std::set<std::string> listed;   ///< the rooms that a visitor may have heard of
        std::set<std::string> changed;  ///< since the last list
        /// The whole list for a newcomer, made at the first wish since then.
        std::vector<std::string> messages;
    };

    /// All who look for the same.
    struct Search {
        Online::RelayTable expected;
        std::vector<Session*> waiting;
        const Session* opener = nullptr;  ///< The last who was told that nothing matches.
        std::int64_t end = 0;             ///< From then on no room is expected of him.
        int turns = 0;                    ///< How often somebody was told since a room last came.
    };

    /// What one user has against the matches of one master, or of all masters at an address.
    struct Letdown {
        int sum = 0;           ///< of Room::LetdownOf
        std::int64_t end = 0;  ///< From then on it is forgotten.
    };
    using Letdowns = std::map<std::pair<std::string, std::string>, Letdown>;  ///< by the user's id and the master

    /// Lists the one that waits for him, as he may not know its name by heart.
    void ShowHiddenRoom(Session& session) const;
    bool Suits(const Room& room, const Session& session, const Online::RelayTable& expected) const;
    void NoteLetdown(const Session& session, std::int64_t time);
    bool HasLetDown(const Session& master, const Session& session) const;
    void LetSearchersIn(Room& room, std::int64_t time);
    /// Those who wait for a room of his do so until then.
    void EndSearch(const Session& session, std::int64_t roomDue = 0);
    /// Leaves the lobby. Answers false, and tells the client, when it is in a room.
    bool BeginJoin(Session& session, std::int64_t roomDue = 0);
    void Enter(Session& session, Room& room, bool bySearch, std::int64_t time);
    void CloseIfForsaken(const std::string& name);
    void MarkChanged(const Room& room);

    const std::string realmName;
    const RelayOptions& settings;
    std::map<Online::PeerId, Session*> sessions;
    std::map<std::string, Room> rooms;
    std::map<std::string, Absence> absences;
    Letdowns letdowns;
    std::deque<Letdowns::iterator> letdownsInOrder;  ///< The oldest first: a crowd causes too many to go through.
    std::map<std::string, Lobby> lobbies;
    std::vector<Search> searches;
};

}  // namespace Server::Relay
