/*
 * Gives the game its view of the room, sends its requests to change it, and applies what the
 * server reports. The setters change nothing locally: they go through SendToRoom, and the local
 * copy changes when the server's RoomTraffic arrives. That handler works out the sender and time
 * of the message and passes both to the overload for its type. Players stay in the order in which
 * they were added, with the master at the front, and those who leave move to departed so that
 * signals can still refer to them.
 */
#include <algorithm>

#include "engine/core/log.h"
#include "online/relay/relay_client_detail.h"
#include "online/relay/room_objects.h"

namespace Online {

namespace Protocol = RelayProtocol;

Engine::Ref<const Room> RelayClient::CurrentRoom() const {
    return InRoom() ? room.get() : nullptr;
}

PlayerRef RelayClient::LocalPlayer() const {
    return InRoom() ? room->LocalPlayer() : nullptr;
}

PlayerRef RelayClient::Master() const {
    return InRoom() ? room->Master() : nullptr;
}

bool RelayClient::IsMaster() const {
    // Master() can be dereferenced because a room is never without players: a join with an empty
    // list is ignored, and the local player is never removed.
    return InRoom() && room->Master()->isLocal;
}

std::vector<PlayerRef> RelayClient::Players() const {
    return InRoom() ? room->Players() : std::vector<PlayerRef>();
}

void RelayClient::SetRoomProperties(const RelayTable& values) {
    Handlers{*this}.SendToRoom(Protocol::WriteProperties{.values = values});
}

void RelayClient::SetPlayerProperties(const RelayTable& values) {
    // Tested here as well as in SendToRoom, because localActor is read before that call.
    if (InRoom()) {
        Handlers{*this}.SendToRoom(Protocol::WriteProperties{.actor = room->localActor, .values = values});
    }
}

void RelayClient::AddToRoomProperty(std::string_view key, int amount) {
    // Sends the amount and not a total worked out from the local copy, which may be out of date:
    // two clients that each add 1 to a 5 would both write 6.
    Handlers{*this}.SendToRoom(Protocol::WriteProperties{.values = {{key, amount}}, .add = true});
}

void RelayClient::AddToPlayerProperty(std::string_view key, int amount) {
    if (InRoom()) {
        Handlers{*this}.SendToRoom(
            Protocol::WriteProperties{.actor = room->localActor, .values = {{key, amount}}, .add = true});
    }
}

void RelayClient::JoinTeam(std::uint8_t team) {
    // The team must stay a byte, since RoomPlayer::Team asks for exactly that type and would take
    // an int for no team.
    SetPlayerProperties({{TeamKey, team}});
}

Engine::Future<std::string> RelayClient::RequestRoomPass() {
    if (!InRoom()) {
        return Engine::Resolved(std::string());
    }
    line->link->Send(Protocol::RequestRoomPass{});
    // Requests and passes are matched by order alone: the next pass resolves the oldest request.
    return passRequests.emplace_back().GetFuture();
}

void RelayClient::Handlers::On(const Protocol::RoomPass& pass) {
    if (!client.passRequests.empty()) {
        client.passRequests.front().Resolve(pass.text);
        client.passRequests.pop_front();
    }
}

void RelayClient::SetRoomOpen(bool open) {
    Handlers{*this}.SendToRoom(Protocol::SetRoomFlags{.open = open});
}

void RelayClient::SetRoomVisible(bool visible) {
    Handlers{*this}.SendToRoom(Protocol::SetRoomFlags{.visible = visible});
}

void RelayClient::RaiseEvent(std::uint8_t code, RelayValue value, Receivers receivers, Delivery delivery) {
    Handlers{*this}.SendToRoom(Protocol::RaiseEvent{code, receivers, std::move(value)}, delivery);
}

void RelayClient::HoldRoomTraffic(bool hold) {
    line->holding = hold && InRoom();
}

bool RelayClient::Handlers::SendToRoom(Protocol::RoomMessage message, Delivery delivery) {
    if (!client.InRoom()) {
        return false;
    }
    // Encoded once, so that the bytes measured are the bytes sent. A message of exactly the
    // largest size still passes.
    const std::string bytes = Protocol::Encode(Protocol::ClientMessage(std::move(message)));
    if (bytes.size() > Protocol::LargestClientMessage) {
        Engine::Log::Error("A message of {} bytes is too large for the relay", bytes.size());
        return false;
    }
    client.line->link->SendEncoded(bytes, delivery);
    return true;
}

void RelayClient::Handlers::On(const Protocol::RoomTraffic& traffic) {
    if (!client.InRoom()) {
        return;
    }
    const std::int64_t now = client.ServerMilliseconds();
    // Only the low 32 bits of the sending time are used, and the age restores the rest. If now is
    // 4294967396, its low half is 100; a stamp of -50 is then 150 ms old, which gives 4294967246.
    const std::int32_t age = StampDifference(static_cast<std::int32_t>(now), static_cast<std::int32_t>(traffic.time));
    const Stamp stamp{traffic.sender, now - age};
    std::visit([&](const auto& message) { On(message, stamp); }, traffic.message);
}

MessageInfo RelayClient::Handlers::InfoOf(const Stamp& stamp) const {
    return {client.room->FindPlayer(stamp.sender), Engine::ToSeconds(std::chrono::milliseconds(stamp.time))};
}

RoomPlayer& RelayClient::Handlers::AddPlayer(const Protocol::PlayerRecord& record) {
    Room& room = *client.room;
    // The list holds pointers, so a reference to a player stays valid when the list grows.
    RoomPlayer& player = *room.players.emplace_back(std::make_unique<RoomPlayer>());
    player.actor = record.actor;
    player.isLocal = record.actor == room.localActor;
    player.isMaster = room.players.size() == 1;
    player.userId = player.isLocal ? client.UserId() : record.userId;
    player.nickname = record.nickname;
    player.properties = record.properties;
    return player;
}

void RelayClient::Handlers::On(const Protocol::PlayerEntered& entered, const Stamp&) {
    client.playerEntered.Call(AddPlayer(entered.player));
}

void RelayClient::Handlers::On(const Protocol::PlayerLeft&, const Stamp& stamp) {
    auto& players = client.room->players;
    const auto found = std::ranges::find(players, stamp.sender, &RoomPlayer::actor);
    // The local player leaves only through LeaveRoom. Ignoring him here also keeps the list from
    // becoming empty, which front() below relies on.
    if (found == players.end() || (*found)->isLocal) {
        return;
    }
    RoomPlayer& leaver = **found;
    // The player must outlive his place in the list, because the calls below still use him.
    client.departed.push_back(std::move(*found));
    players.erase(found);
    const bool wasMaster = std::exchange(leaver.isMaster, false);
    // With players 2, 5 and 7, the departure of 2 makes 5 the master. If another player left, the
    // front is the master already and this changes nothing.
    players.front()->isMaster = true;
    client.objects->ReleaseViewsOf(leaver.actor);

    if (wasMaster) {
        client.masterSwitched.Call(*players.front());
    }
    client.objects->RemoveObjectsOf(leaver.actor);
    // A handler called above may have left the room, and then the game hears no more of its
    // players.
    if (client.InRoom()) {
        client.playerLeft.Call(leaver);
    }
}

void RelayClient::Handlers::On(const Protocol::SetNickname& change, const Stamp& stamp) {
    if (RoomPlayer* player = client.room->Member(stamp.sender)) {
        player->nickname = change.nickname;
    }
}

void RelayClient::Handlers::On(const Protocol::WriteProperties& write, const Stamp&) {
    // Actor 0 stands for the room itself. In both cases the values are merged before the signal,
    // so handlers read the new state, while the signal carries only what was written.
    if (write.actor == 0) {
        client.room->properties.Merge(write.values);
        client.roomPropertiesChanged.Call(write.values);
    } else if (RoomPlayer* player = client.room->Member(write.actor)) {
        player->properties.Merge(write.values);
        client.playerPropertiesChanged.Call(*player, write.values);
    }
}

void RelayClient::Handlers::On(const Protocol::SetRoomFlags& flags, const Stamp&) {
    client.room->open = flags.open.value_or(client.room->open);
    client.room->visible = flags.visible.value_or(client.room->visible);
}

void RelayClient::Handlers::On(const Protocol::RaiseEvent& event, const Stamp& stamp) {
    // An unreliable event can arrive before the news that its sender has entered, or after the news that he has left.
    if (const MessageInfo info = InfoOf(stamp); info.sender) {
        client.eventReceived.Call({event.code, event.value, info});
    }
}

void RelayClient::Handlers::On(const Protocol::CreateObject& creation, const Stamp& stamp) {
    RoomObjects& objects = *client.objects;
    // Raised for objects that arrive from the server. RoomObjects::Create returns its object to
    // the caller instead.
    objects.created.Call(objects.table.Add(creation, stamp.sender, stamp.time));
}

void RelayClient::Handlers::On(const Protocol::DestroyObject& destruction, const Stamp&) {
    client.objects->Remove(destruction.id);
}

void RelayClient::Handlers::On(const Protocol::RemoteCall& call, const Stamp& stamp) {
    // A call to a view that is not in the table is dropped. Unlike an event, a call is passed on
    // even if its sender is no longer in the room.
    if (client.objects->table.Find(call.view)) {
        client.objects->called.Call(call, InfoOf(stamp));
    }
}

void RelayClient::Handlers::On(const Protocol::RequestOwnership& request, const Stamp& stamp) {
    const PlayerRef requester = client.room->FindPlayer(stamp.sender);
    if (requester && client.objects->MayGiveAway(request.view)) {
        client.objects->ownershipRequested.Call(request.view, requester);
    }
}

void RelayClient::Handlers::On(const Protocol::TransferOwnership& transfer, const Stamp&) {
    client.objects->ApplyTransfer(transfer);
}

void RelayClient::Handlers::On(const Protocol::StateBatch& batch, const Stamp& stamp) {
    client.objects->ApplyStates(batch, InfoOf(stamp));
}

}  // namespace Online
