/// The parts of RelayClient that speak the protocol, kept out of the header that the whole game includes.
#pragma once

#include <deque>
#include <memory>

#include "online/relay/relay_client.h"
#include "online/relay/relay_link.h"
#include "online/relay/server_clock.h"

namespace Online {

struct RelayClient::Line {
    std::unique_ptr<RelayLink> link;
    bool introduced = false;  ///< the token has been sent
    Engine::Duration nextPing{};
    Engine::Duration nextQuery{};      ///< when to test a silent connection again
    Engine::Duration lastHeard{};      ///< when the server's last message came
    Engine::Duration statesFreshAt{};  ///< when, after a cut, the states of all objects have arrived again
    ServerClock serverClock;
    std::int64_t earlierBytesIn = 0;  ///< on earlier connections
    std::int64_t earlierBytesOut = 0;
    bool holding = false;
    std::deque<RelayProtocol::RoomTraffic> held;

    bool IsSilentAt(Engine::Duration time) const;
};

/// Handles each message from the server, and sends the client's messages to its room.
struct RelayClient::Handlers {
    RelayClient& client;

    void On(const RelayProtocol::Welcome& welcome);
    void On(const RelayProtocol::Pong& pong);
    void On(const RelayProtocol::PlayersOnline& online);
    void On(const RelayProtocol::LobbyJoined& joined);
    void On(const RelayProtocol::RoomList& list);
    void On(const RelayProtocol::RoomJoined& joined);
    void On(const JoinFailure& failure);
    void On(const RelayProtocol::RoomLeft& left);
    void On(const RelayProtocol::Refused& refusal);
    void On(const RelayProtocol::RoomTraffic& traffic);
    void On(const RelayProtocol::RoomPass& pass);

    /// Returns false, and sends nothing, outside a room or when the message is too large.
    bool SendToRoom(RelayProtocol::RoomMessage message, Delivery delivery = Delivery::Reliable);

private:
    struct Stamp {
        int sender;
        std::int64_t time;  ///< server ms
    };

    void On(const RelayProtocol::PlayerEntered& entered, const Stamp& stamp);
    void On(const RelayProtocol::PlayerLeft& left, const Stamp& stamp);
    void On(const RelayProtocol::SetNickname& change, const Stamp& stamp);
    void On(const RelayProtocol::WriteProperties& write, const Stamp& stamp);
    void On(const RelayProtocol::SetRoomFlags& flags, const Stamp& stamp);
    void On(const RelayProtocol::RaiseEvent& event, const Stamp& stamp);
    void On(const RelayProtocol::CreateObject& creation, const Stamp& stamp);
    void On(const RelayProtocol::DestroyObject& destruction, const Stamp& stamp);
    void On(const RelayProtocol::RemoteCall& call, const Stamp& stamp);
    void On(const RelayProtocol::RequestOwnership& request, const Stamp& stamp);
    void On(const RelayProtocol::TransferOwnership& transfer, const Stamp& stamp);
    void On(const RelayProtocol::StateBatch& batch, const Stamp& stamp);

    RoomPlayer& AddPlayer(const RelayProtocol::PlayerRecord& record);
    MessageInfo InfoOf(const Stamp& stamp) const;
};

}  // namespace Online
