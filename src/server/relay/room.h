#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "online/relay/object_table.h"
#include "rules/creation_rights.h"
#include "server/relay/room_rules.h"
#include "server/relay/session.h"

namespace Server::Relay {

/// One room: its members, properties and objects. It puts everything that the members send into one order.
/// Times are the server's, in ms.
class Room {
public:
    Room(Online::RoomOptions options, std::span<const Rules::CreationRight> creationRights)
        : settings(std::move(options)), creationRights(creationRights) {}

    const std::string& Name() const { return settings.name; }
    const std::string& Lobby() const { return settings.lobby; }
    bool IsVisible() const { return settings.visible; }
    bool IsEmpty() const { return members.empty(); }
    bool HasScene() const { return settings.properties.Contains(Online::SceneKey); }
    /// Whether the room stays open for a member who loses the connection. A running operation of the private lobby
    /// does, because its creator has paid a room card for it.
    bool WaitsForDisconnected() const;
    Online::RoomListing Listing() const;
    /// Whether the listed properties equal these in type and value.
    bool Matches(const Online::RelayTable& expected) const;
    /// Returns whether, since the last call, a message has changed `Listing` or set the scene.
    bool TakeListingChange();

    /// Why this user cannot enter, or nothing.
    std::optional<Online::JoinFailure> Obstacle(const Session& session) const;
    /// Whether a member who leaves can come straight back: the room is open, and does not end with him.
    bool LetsMembersBackIn() const;
    /// How long the room has had members, in ms.
    std::int64_t TimePlayed(std::int64_t time) const { return timePlayed + (IsEmpty() ? 0 : time - filledAt); }
    void Enter(Session& session, std::int64_t time);
    void Leave(Session& session, std::int64_t time);
    /// How many strikes a leaving member gives this match: `StrikesUntilAvoided` if he has waited in vain for more
    /// than 20 s for an operation to begin, 0 if he has stayed for two minutes, and otherwise 2. Only 1 if he has hit
    /// enemies or scored (he may just want to buy gear), or if the round is over (any member can end it).
    int StrikesFrom(const Session& session, std::int64_t time);
    static constexpr int StrikesUntilAvoided = 8;
    /// The room must not be empty.
    const Session& MasterSession() const { return *members.front().session; }
    /// Ranks the room for searches. The first number is how long all members together have stayed (ms), the second how
    /// long the master has. Each member counts for two minutes at most. Members at one address count as one, unless the
    /// searcher has the same address. So neither an idle player nor a stranger with many guests attracts everybody.
    std::pair<std::int64_t, std::int64_t> Popularity(const Session& searcher, std::int64_t time) const;
    /// Call this after the session's nickname has changed.
    void AnnounceNickname(Session& session, std::int64_t time);
    /// Returns false for a message that no unmodified client sends.
    [[nodiscard]] bool Handle(Session& session, Protocol::RoomMessage message, Online::Delivery delivery,
                              std::int64_t time);

private:
    struct Member {
        Session* session = nullptr;
        int actor = 0;
        Online::RelayTable properties;
        Online::ViewId nextView = 0;  ///< the lowest view id that the member may still use
        std::int64_t entryTime = 0;
        bool hasBegun = false;  ///< his game has loaded the operation and then opened the room
        bool hasFought = false;
    };

    /// A message on its way through the room.
    struct MessageContext {
        Member& sender;
        Online::Delivery delivery;
        std::int64_t time;
    };

    bool IsClosed() const;

    bool On(Protocol::PlayerEntered&, const MessageContext&) { return false; }
    bool On(Protocol::PlayerLeft&, const MessageContext&) { return false; }
    bool On(Protocol::SetNickname&, const MessageContext&) { return false; }
    bool On(Protocol::WriteProperties& write, const MessageContext& context);
    bool On(Protocol::SetRoomFlags& flags, const MessageContext& context);
    bool On(Protocol::RaiseEvent& event, const MessageContext& context);
    bool On(Protocol::CreateObject& creation, const MessageContext& context);
    bool On(Protocol::DestroyObject& destruction, const MessageContext& context);
    bool On(Protocol::RemoteCall& call, const MessageContext& context);
    bool On(Protocol::RequestOwnership& request, const MessageContext& context);
    bool On(Protocol::TransferOwnership& transfer, const MessageContext& context);
    bool On(Protocol::StateBatch& batch, const MessageContext& context);

    Member* FindMember(int actor);
    Member& MemberOf(const Session& session);
    int Master() const { return members.front().actor; }
    Protocol::PlayerRecord RecordOf(const Member& member) const;
    Objection ObjectionTo(const Protocol::CreateObject& creation, const Member& creator) const;
    void ReplayObjects(const std::vector<Online::ViewId>& ids, Session& receiver, std::int64_t time) const;
    void RemoveObject(Online::ViewId id);
    void ForwardRequests(Online::ViewId view, std::int64_t time);
    void Forward(Protocol::RoomMessage message, Online::Receivers receivers, const MessageContext& context);
    /// Tells the sender. Returns true, because a refusal is no reason to drop anyone.
    static bool Refuse(const MessageContext& context, std::string reason);

    Online::RoomOptions settings;
    std::span<const Rules::CreationRight> creationRights;
    std::vector<Member> members;  ///< in actor order, so the master is first
    int nextActor = 1;
    std::int64_t timePlayed = 0;  ///< how long the room had members before it was last empty, in ms
    std::int64_t filledAt = 0;
    Online::ObjectTable objects;
    /// The actors that have asked for each view. If the view gets a new controller, their requests are sent to him too.
    /// A repeated request also goes to the master, because a controller could keep the view by not answering.
    std::map<Online::ViewId, std::vector<int>> ownershipRequests;
    bool listingChanged = false;
};

}  // namespace Server::Relay
