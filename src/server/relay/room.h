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
    /// Whether it stays for a member who loses the link. An operation under way does, as its card is spent.
    bool AwaitsTheLost() const;
    Online::RoomListing Listing() const;
    /// Whether the listed properties equal these in type and value.
    bool Matches(const Online::RelayTable& expected) const;
    /// Answers whether a message has changed Listing, or named the scene, since the last call.
    bool TakeListingChange();

    /// Why this user cannot enter, or nothing.
    std::optional<Online::JoinFailure> Obstacle(const Session& session) const;
    /// Whether a member who leaves can come straight back: the room is open, and does not end with him.
    bool LetsMembersBackIn() const;
    /// For how long somebody has been in it, in ms.
    std::int64_t TimePlayed(std::int64_t time) const { return timePlayed + (IsEmpty() ? 0 : time - filledAt); }
    void Enter(Session& session, std::int64_t time);
    void Leave(Session& session, std::int64_t time);
    /// How much speaks against the match for a member who is leaving: enough if it never began. Otherwise 2 if he goes
    /// within two minutes, but 1 if he has hit enemies or scored, as he may only be off to buy gear while his friends
    /// play on, or if the round is over, which any member can bring about.
    int LetdownOf(const Session& session, std::int64_t time);
    static constexpr int EnoughLetdown = 8;
    /// Of a room that is not empty.
    const Session& MasterSession() const { return *members.front().session; }
    /// How long its members have stayed, in ms, where two minutes of each count at most and all at one address are one,
    /// but for a searcher who shares it. So most players make the most popular match, and neither one who idles in his
    /// for hours nor the guests of one stranger draw everybody. Of equals, the one whose master has stayed longer wins.
    std::pair<std::int64_t, std::int64_t> Popularity(const Session& searcher, std::int64_t time) const;
    /// After the session's nickname has changed.
    void TellNickname(Session& session, std::int64_t time);
    /// Answers false for a message that no sound client sends.
    [[nodiscard]] bool Handle(Session& session, Protocol::RoomMessage message, Online::Delivery delivery,
                              std::int64_t time);

private:
    struct Member {
        Session* session = nullptr;
        int actor = 0;
        Online::RelayTable properties;
        Online::ViewId nextView = 0;  ///< the lowest id that it may still use
        std::int64_t entryTime = 0;
        bool hasBegun = false;  ///< Every game opens an operation once it has loaded it.
        bool hasFought = false;
    };

    /// A message on its way through the room.
    struct Passage {
        Member& sender;
        Online::Delivery delivery;
        std::int64_t time;
    };

    bool IsClosed() const;

    bool On(Protocol::PlayerEntered&, const Passage&) { return false; }
    bool On(Protocol::PlayerLeft&, const Passage&) { return false; }
    bool On(Protocol::SetNickname&, const Passage&) { return false; }
    bool On(Protocol::WriteProperties& write, const Passage& passage);
    bool On(Protocol::SetRoomFlags& flags, const Passage& passage);
    bool On(Protocol::RaiseEvent& event, const Passage& passage);
    bool On(Protocol::CreateObject& creation, const Passage& passage);
    bool On(Protocol::DestroyObject& destruction, const Passage& passage);
    bool On(Protocol::RemoteCall& call, const Passage& passage);
    bool On(Protocol::RequestOwnership& request, const Passage& passage);
    bool On(Protocol::TransferOwnership& transfer, const Passage& passage);
    bool On(Protocol::StateBatch& batch, const Passage& passage);

    Member* FindMember(int actor);
    Member& MemberOf(const Session& session);
    int Master() const { return members.front().actor; }
    Protocol::PlayerRecord RecordOf(const Member& member) const;
    Objection ObjectionTo(const Protocol::CreateObject& creation, const Member& creator) const;
    void ReplayObjects(const std::vector<Online::ViewId>& ids, Session& receiver, std::int64_t time) const;
    void RemoveObject(Online::ViewId id);
    void ForwardRequests(Online::ViewId view, std::int64_t time);
    void Forward(Protocol::RoomMessage message, Online::Receivers receivers, const Passage& passage);
    /// Tells the sender; answers true, as a refusal is no reason to drop anyone.
    static bool Refuse(const Passage& passage, std::string reason);

    Online::RoomOptions settings;
    std::span<const Rules::CreationRight> creationRights;
    std::vector<Member> members;  ///< in actor order, so the master is first
    int nextActor = 1;
    std::int64_t timePlayed = 0;  ///< until it was last empty
    std::int64_t filledAt = 0;
    Online::ObjectTable objects;
    /// Who is waiting for each view. When a view changes hands, its new controller is asked in turn. Who asks again is
    /// also put to the master, or a controller could keep it by not answering.
    std::map<Online::ViewId, std::vector<int>> ownershipRequests;
    bool listingChanged = false;
};

}  // namespace Server::Relay
