/*
 * Keeps track of the objects in the room, of who controls their views, and of the newest state
 * received for each view. Begin sets the range of ids and must run before Create; End removes
 * every object. The client's own actions are checked for control and sent through SendToRoom,
 * while the message handlers bring in the server's news through Remove, ApplyTransfer and
 * ApplyStates. The marks in beingGivenAway and newestStates are kept per view and go when its
 * object does.
 */
#include "online/relay/room_objects.h"

#include "online/relay/relay_client_detail.h"

namespace Online {

namespace Protocol = RelayProtocol;

int RoomObjects::ControllerOf(ViewId view) const {
    // Asks for the room and not for InRoom(), so that it still answers while a room that has been
    // left is being closed.
    return client.room ? table.ControllerOf(view, client.room->Master()->actor) : 0;
}

bool RoomObjects::HasFullControlOf(ViewId view) const {
    return client.InRoom() && ControllerOf(view) == localActor && !beingGivenAway.contains(view);
}

bool RoomObjects::MayGiveAway(ViewId view) const {
    const NetworkObject* object = table.Find(view);
    // The master may give away a room object even when another player controls it.
    const bool isMasters = object && object->creation.roomObject && client.IsMaster();
    return HasFullControlOf(view) || (isMasters && !beingGivenAway.contains(view));
}

const NetworkObject* RoomObjects::Create(Protocol::CreateObject creation) {
    // Each actor has a range of ids of his own, so clients need not agree on them. If
    // ViewIdsPerActor were 1000, actor 2 would use 2001 to 2999.
    const bool hasIds = creation.viewCount >= 1 && creation.viewCount <= Protocol::MostViewsPerObject &&
                        nextView + creation.viewCount <= (localActor + 1) * Protocol::ViewIdsPerActor;
    creation.id = nextView;
    if (!hasIds || (creation.roomObject && !client.IsMaster()) || !RelayClient::Handlers{client}.SendToRoom(creation)) {
        return nullptr;
    }
    // Advances only after a successful send, so a refused creation uses up no ids.
    nextView += creation.viewCount;
    return &table.Add(std::move(creation), localActor, client.ServerMilliseconds());
}

bool RoomObjects::Destroy(ViewId id) {
    const NetworkObject* object = table.Find(id);
    // An object is destroyed by its first view; the id of a later one is refused.
    if (!object || object->creation.id != id) {
        return false;
    }
    const bool isMasters = object->creation.roomObject && client.IsMaster();
    if (!isMasters && !HasFullControlOf(id)) {
        return false;
    }
    RelayClient::Handlers{client}.SendToRoom(Protocol::DestroyObject{id});
    Remove(id);
    return true;
}

void RoomObjects::Call(Protocol::RemoteCall call) {
    RelayClient::Handlers{client}.SendToRoom(std::move(call));
}

void RoomObjects::RequestOwnership(ViewId view) {
    RelayClient::Handlers{client}.SendToRoom(Protocol::RequestOwnership{view});
}

bool RoomObjects::TransferOwnership(ViewId view, int actor) {
    if (!MayGiveAway(view)) {
        return false;
    }
    // From here the client no longer has full control, and a second transfer is refused, until
    // ApplyTransfer lifts the mark.
    beingGivenAway.insert(view);
    return RelayClient::Handlers{client}.SendToRoom(Protocol::TransferOwnership{view, actor});
}

void RoomObjects::SendStates(const std::vector<ViewState>& states) {
    // All batches of one call share a round number, by which receivers recognise states that
    // arrive late.
    for (std::string& bytes : PackStates(nextRound++, states)) {
        RelayClient::Handlers{client}.SendToRoom(Protocol::StateBatch{std::move(bytes)}, Delivery::Unreliable);
    }
}

void RoomObjects::Begin(int actor) {
    localActor = actor;
    nextView = actor * Protocol::ViewIdsPerActor + 1;
    nextRound = 0;
}

void RoomObjects::End() {
    for (const ViewId id : table.IdsInOrderOfCreation()) {
        Remove(id);
    }
}

void RoomObjects::Remove(ViewId id) {
    const NetworkObject* object = table.Find(id);
    if (!object || object->creation.id != id) {
        return;
    }
    // The views of an object have consecutive ids: an object 2001 with three views covers 2001 to
    // 2003.
    for (ViewId view = id; view < id + object->creation.viewCount; ++view) {
        beingGivenAway.erase(view);
        newestStates.erase(view);
    }
    table.Remove(id);
    removed.Call(id);
}

void RoomObjects::RemoveObjectsOf(int actor) {
    for (const ViewId id : table.IdsBelongingTo(actor)) {
        Remove(id);
    }
}

void RoomObjects::ReleaseViewsOf(int actor) {
    table.ReleaseViewsOf(actor);
    controllersChanged.Call();
}

void RoomObjects::ApplyTransfer(const Protocol::TransferOwnership& transfer) {
    beingGivenAway.erase(transfer.view);
    // Read before SetOwner replaces it. A transfer to the present owner raises no signal.
    const int previous = table.OwnerOf(transfer.view);
    if (table.Find(transfer.view) && previous != transfer.owner) {
        table.SetOwner(transfer.view, transfer.owner);
        ownershipTransferred.Call(transfer.view, client.room->FindPlayer(previous));
    }
}

void RoomObjects::ApplyStates(const Protocol::StateBatch& batch, const MessageInfo& info) {
    const std::optional<StateRound> round = UnpackStates(batch.bytes);
    if (!round || !info.sender) {
        return;
    }
    const int sender = info.sender->actor;
    for (const ViewState& state : round->states) {
        // Tested for each state, because a handler of stateReceived may leave the room or change
        // who controls a view.
        if (!client.InRoom() || ControllerOf(state.view) != sender) {
            continue;
        }
        NewestState& newest = newestStates[state.view];
        // After round 7, a late 6 or a second 7 from the same sender is dropped. A new controller
        // counts for himself, so his first state is taken whatever its number.
        if (newest.sender != sender || round->number > newest.round) {
            newest = {sender, round->number};
            stateReceived.Call(state, info);
        }
    }
}

}  // namespace Online
