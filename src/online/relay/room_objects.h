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
/// Creation and destruction take effect here at once. Ownership changes only when the server says so, so that at each
/// point of the room's message order exactly one member controls a view.
class RoomObjects {
public:
    explicit RoomObjects(RelayClient& client) : client(client) {}

    const ObjectTable& Table() const { return table; }
    /// 0 for an unknown view.
    int ControllerOf(ViewId view) const;
    /// Whether this player controls the view and is not in the middle of giving it away.
    bool HasFullControlOf(ViewId view) const;
    /// Whether `HasFullControlOf` allows it, or this player is the master and the view belongs to the room. The master
    /// steps in for a controller that does not answer.
    bool MayGiveAway(ViewId view) const;

    /// Numbers the object's views and tells the room. Returns null outside a room, and for a room object if this player
    /// is not the master.
    const NetworkObject* Create(RelayProtocol::CreateObject creation);
    /// Allowed to the controller of the object's first view, and to the master if the object is the room's.
    bool Destroy(ViewId id);
    void Call(RelayProtocol::RemoteCall call);
    void RequestOwnership(ViewId view);
    bool TransferOwnership(ViewId view, int actor);
    /// Sends one round of states to the other members, unreliably.
    void SendStates(const std::vector<ViewState>& states);

    /// Raised for the objects that other players create. Also raised if this player destroys an object that has just
    /// been given away, because the server then sends it again.
    Engine::Signal<const NetworkObject&> created;
    /// Raised for every object that is removed, whatever the reason, once it is no longer in the table.
    Engine::Signal<ViewId> removed;
    Engine::Signal<const RelayProtocol::RemoteCall&, const MessageInfo&> called;
    Engine::Signal<ViewId, PlayerRef> ownershipRequested;
    /// Carries the previous owner.
    Engine::Signal<ViewId, PlayerRef> ownershipTransferred;
    /// A player has left, so the views that he controlled have a new controller. Raised before the signals of
    /// RelayClient.
    Engine::Signal<> controllersChanged;
    /// Raised only for states from the view's controller, and never for one that is older than the last.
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
