#pragma once

#include <cstdint>
#include <map>
#include <vector>

#include "online/relay/protocol.h"

namespace Online {

/// What a room remembers of a live networked object.
struct NetworkObject {
    RelayProtocol::CreateObject creation;
    int creator = 0;
    std::int64_t creationTime = 0;  ///< server ms
    std::vector<int> owners;        ///< for each view an actor, or 0 when it has none and the master controls it
    std::uint64_t sequence = 0;     ///< grows with each creation

    /// The owner that its views start with, and go back to when a later one leaves.
    int FirstOwner() const { return creation.roomObject ? 0 : creator; }
};

/// The live objects of a room and the owners of their views. The server and every member keep one and apply the same
/// changes to it, which is how they stay agreed.
class ObjectTable {
public:
    const NetworkObject& Add(RelayProtocol::CreateObject creation, int creator, std::int64_t time);
    /// Answers whether there was such an object.
    bool Remove(ViewId id);

    /// The object that has this view, or null.
    const NetworkObject* Find(ViewId view) const;
    std::vector<ViewId> IdsInOrderOfCreation() const;
    /// The objects that leave with a player; for 0, the room's own.
    std::vector<ViewId> IdsBelongingTo(int actor) const;

    /// 0 for a view that has no owner or is unknown.
    int OwnerOf(ViewId view) const;
    /// The owner, else the master; 0 for an unknown view.
    int ControllerOf(ViewId view, int master) const;
    void SetOwner(ViewId view, int actor);
    /// Gives back every view that a leaver had taken over.
    void ReleaseViewsOf(int actor);

private:
    std::map<ViewId, NetworkObject> objects;
    std::uint64_t nextSequence = 0;
};

}  // namespace Online
