#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>

#include "online/transport/sealed_listener.h"
#include "server/relay/realm.h"
#include "server/relay/relay_options.h"

namespace Server::Relay {

/// The relay's handling of messages, on decrypted packets: it authenticates, limits rates and passes each message to
/// its realm or room.
class MessageRouter final : public Online::PacketHandler {
public:
    MessageRouter(const RelayOptions& options, const Engine::Clock& clock, Online::PacketSink& sink);

    void Open(Online::PeerId peer, const std::string& address) override;
    [[nodiscard]] Verdict Receive(Online::PeerId peer, std::string_view packet, Online::Delivery delivery) override;
    void Close(Online::PeerId peer) override;
    bool IsAuthenticated(Online::PeerId peer) const override;

    /// Does what has become due and hands the gathered packets to the sink.
    void Update();

    void SetBan(const std::string& userId, std::int64_t until);
    /// Returns the clients to disconnect: those who were banned a while ago, the oldest ones of a user who has too
    /// many, and those whose session was given up for a newer one.
    std::vector<Online::PeerId> TakeDismissed();

    std::size_t PlayerCount() const { return playerCount; }
    /// When `Update` will next have packets to hand over, even if nothing arrives.
    std::optional<Engine::Duration> NextFlush() const { return outgoing.NextFlush(); }

private:
    Verdict On(Session& session, Protocol::Authenticate& request);
    Verdict On(Session& session, Protocol::JoinLobby& request);
    Verdict On(Session& session, Protocol::LeaveLobby& request);
    Verdict On(Session& session, Protocol::CreateRoom& request);
    Verdict On(Session& session, Protocol::JoinRoom& request);
    Verdict On(Session& session, Protocol::JoinRandomRoom& request);
    Verdict On(Session& session, Protocol::LeaveRoom& request);
    Verdict On(Session& session, Protocol::RequestRoomPass& request);
    Verdict On(Session& session, Protocol::ShowToken& request);
    Verdict On(Session& session, Protocol::Ping& ping, Online::Delivery delivery);
    Verdict On(Session& session, Protocol::RoomMessage& message, Online::Delivery delivery);
    /// Checks that the token is for this user and that his account is complete. Takes the player's name from the token.
    Verdict Identify(Session& session, const std::string& userId, std::string_view cloudToken);
    Verdict Handle(Session& session, Protocol::ClientMessage& message, Online::Delivery delivery);
    void Leave(Session& session);
    /// Limits the rooms that wait for absent players of this address. If there are too many, gives up the one that was
    /// played for the shortest time, which is probably an attacker's.
    void LimitAbsences(const std::string& address);
    /// A player who has started his killed game again still has a silent session in this room, which would keep him
    /// out. Ends that session.
    void EndStaleSession(const Session& session, const std::string& room);
    /// Charges the relay's work to the user. What exceeds the pace of a match is charged to his address instead.
    /// Returns false if neither allowance is enough.
    bool Charge(const Session& session, double work);
    bool IsBanned(const std::string& userId) const;
    /// Milliseconds since 1970. The time follows the steady clock, so setting the machine's date does not disturb a
    /// match.
    std::int64_t ServerTime() const;

    const RelayOptions& options;
    const Engine::Clock& clock;
    Online::Outgoing outgoing;
    Engine::Duration calendarOffset;
    Engine::Duration nextRoomLists{};
    Engine::Duration nextPlayerCount{};
    std::unordered_map<Online::PeerId, Session> sessions;
    std::map<std::string, Realm> realms;  ///< by name
    std::size_t playerCount = 0;
    std::multimap<std::string, Online::PeerId> peersByUser;  ///< the oldest session first
    /// By user. They are kept until they are full again.
    std::map<std::string, std::shared_ptr<Allowance>> allowances;
    std::map<std::string, Engine::RateLimit> sharedAllowances;  ///< by address, kept until they are full again
    std::set<std::string> crowdedUsers;                         ///< those with more sessions than `SessionsPerUser`
    std::vector<Online::PeerId> givenUp;
    std::map<std::string, std::int64_t> bannedUntil;  ///< Unix ms, by user id
    std::deque<Engine::Duration> banSweeps;
};

}  // namespace Server::Relay
