#pragma once

#include <map>
#include <set>

#include "engine/core/signal.h"
#include "online/relay/object_table.h"
#include "online/relay/state_batch.h"

namespace Online {

class RelayClient;

/// A client's networked objects as plain data: who owns which view, and the messages that concern them.
/// online/replication turns them into entities.
///
/// Creation and destruction take effect here at once. Ownership changes only on the server's word, so that at each
/// point of the room's message order exactly one member controls a view.
class RoomObjects {
public:
    explicit RoomObjects(RelayClient& client) : client(client) {}

    const ObjectTable& Table() const { return table; }
    /// 0 for an unknown view.
    int ControllerOf(ViewId view) const;
    /// Whether this player controls the view and is not in the middle of giving it away.
    bool MayDisposeOf(ViewId view) const;
    /// The same, or the view is the room's and this player its master, who steps in for a controller that does not
    /// answer.
    bool MayGiveAway(ViewId view) const;

    /// Numbers the views and tells the room. Null outside a room, or for a room object on another than the master.
    const NetworkObject* Create(RelayProtocol::CreateObject creation);
    /// Allowed to the controller of the object's first view, and to the master if the object is the room's.
    bool Destroy(ViewId id);
    void Call(RelayProtocol::RemoteCall call);
    void RequestOwnership(ViewId view);
    bool TransferOwnership(ViewId view, int actor);
    /// Sends one round of states to the others, unreliably.
    void SendStates(const std::vector<ViewState>& states);

    /// Only for the objects of others.
    Engine::Signal<const NetworkObject&> created;
    /// For every object that goes, whatever the reason, when it is no longer in the table.
    Engine::Signal<ViewId> removed;
    Engine::Signal<const RelayProtocol::RemoteCall&, const MessageInfo&> called;
    Engine::Signal<ViewId, PlayerRef> ownershipRequested;
    /// With the previous owner.
    Engine::Signal<ViewId, PlayerRef> ownershipTransferred;
    /// A player has left, so any view may have a new controller. It precedes the client's own signals.
    Engine::Signal<> controllersChanged;
    /// Only from the view's controller, and never older than one that came before.
    Engine::Signal<const ViewState&, const MessageInfo&> stateReceived;

private:
    friend class RelayClient;

    struct NewestState {
        int sender = 0;
        std::int64_t round = 0;
    };

    void Begin(int localActor);
    void End();
    void Remove(ViewId id);
    void RemoveObjectsOf(int actor);
    void ReleaseViewsOf(int actor);
    void ApplyTransfer(const RelayProtocol::TransferOwnership& transfer);
    void ApplyStates(const RelayProtocol::StateBatch& batch, const MessageInfo& info);

    RelayClient& client;
    ObjectTable table;
    int localActor = 0;
    ViewId nextView = 0;
    std::int64_t nextRound = 0;
    std::set<ViewId> beingGivenAway;
    std::map<ViewId, NewestState> newestStates;
};

}  // namespace Online
