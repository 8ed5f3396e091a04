/*
 * Takes the client from the master server into a lobby or a room and back. Requests go out over
 * the link, and an answer counts only while the client still waits for it, judged by state or
 * wantedLobby, so late answers fall away. The three ways into a room share BeginJoin, which notes
 * in pendingJoin the failure signal of the attempt; both outcomes clear it. Signals that no server
 * message causes are put in deferred and not called within the request.
 */
#include "online/relay/relay_client_detail.h"
#include "online/relay/room_objects.h"

namespace Online {

namespace Protocol = RelayProtocol;

void RelayClient::JoinLobby(std::string_view name) {
    if (IsOnMasterServer()) {
        wantedLobby = name;
        line->link->Send(Protocol::JoinLobby{*wantedLobby});
    }
}

void RelayClient::LeaveLobby() {
    if (!wantedLobby) {
        return;
    }
    wantedLobby.reset();
    line->link->Send(Protocol::LeaveLobby{});
    // A lobby left before the server confirmed it raises no lobbyLeft. Its late LobbyJoined then
    // finds wantedLobby empty and is ignored.
    if (InLobby()) {
        state = RelayState::Ready;
        deferred.push_back([this] { lobbyLeft.Call(); });
    }
}

void RelayClient::Handlers::On(const Protocol::LobbyJoined& joined) {
    if (client.wantedLobby == joined.name) {
        client.state = RelayState::InLobby;
        client.lobbyJoined.Call();
    }
}

void RelayClient::Handlers::On(const Protocol::RoomList& list) {
    if (client.InLobby() && client.wantedLobby == list.lobby) {
        client.roomListUpdated.Call(list.rooms);
    }
}

bool RelayClient::BeginJoin(FailureSignal& failed) {
    if (!IsOnMasterServer()) {
        deferred.push_back([&failed] { failed.Call({JoinFailure::WrongState, "Not on the master server"}); });
        return false;
    }
    LeaveLobby();
    state = RelayState::Joining;
    pendingJoin = &failed;
    return true;
}

void RelayClient::CreateRoom(const RoomOptions& options) {
    if (BeginJoin(createRoomFailed)) {
        line->link->Send(Protocol::CreateRoom{options});
    }
}

void RelayClient::JoinRoom(std::string_view name) {
    // The player may have pasted anything as the name, and the server ends a connection that brings an oversized
    // message.
    constexpr std::size_t LongestName = 64;
    if (BeginJoin(joinRoomFailed)) {
        line->link->Send(Protocol::JoinRoom{std::string(name.substr(0, LongestName))});
    }
}

void RelayClient::JoinRandomRoom(const RelayTable& expected) {
    if (BeginJoin(joinRandomFailed)) {
        line->link->Send(Protocol::JoinRandomRoom{expected});
    }
}

void RelayClient::Handlers::On(const JoinFailure& failure) {
    if (client.state == RelayState::Joining) {
        client.state = RelayState::Ready;
        // Clears pendingJoin before the call, so that a handler which starts another join at once
        // keeps the signal that BeginJoin sets.
        std::exchange(client.pendingJoin, nullptr)->Call(failure);
    }
}

void RelayClient::Handlers::On(const Protocol::RoomJoined& joined) {
    if (client.state != RelayState::Joining || joined.players.empty()) {
        return;
    }
    client.room = std::make_unique<Room>();
    Room& room = *client.room;
    room.name = joined.name;
    room.open = joined.open;
    room.visible = joined.visible;
    room.maxPlayers = joined.maxPlayers;
    room.properties = joined.properties;
    // The last record is the local player. With actors 2, 5 and 7 this client is 7, and 2 is the
    // master because AddPlayer marks the first one added. AddPlayer compares with localActor, so
    // this must come before the loop.
    room.localActor = joined.players.back().actor;
    for (const Protocol::PlayerRecord& record : joined.players) {
        AddPlayer(record);
    }
    client.objects->Begin(room.localActor);
    client.state = RelayState::InRoom;
    if (std::exchange(client.pendingJoin, nullptr) == &client.createRoomFailed) {
        client.roomCreated.Call();
    }
    client.roomJoined.Call();
}

void RelayClient::LeaveRoom() {
    if (!InRoom()) {
        return;
    }
    state = RelayState::Leaving;
    line->holding = false;
    line->held.clear();
    line->link->Send(Protocol::LeaveRoom{});
    deferred.push_back([this] { CloseRoom(); });
}

void RelayClient::CloseRoom() {
    if (room) {
        // The objects go first, while the room still exists for whoever hears of their removal.
        objects->End();
        departed.push_back(std::move(room));
    }
}

void RelayClient::Handlers::On(const Protocol::RoomLeft&) {
    if (client.state != RelayState::Leaving) {
        return;
    }
    client.state = RelayState::Ready;
    client.roomLeft.Call();
    // A handler of roomLeft may have changed the state, so it is tested afresh.
    if (client.IsOnMasterServer()) {
        client.connectedToMaster.Call();
    }
}

}  // namespace Online
