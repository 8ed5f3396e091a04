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
    std::vector<int> owners;        ///< owner of each view, or 0: then the master controls it
    std::uint64_t sequence = 0;     ///< grows with each creation

    /// The owner of every view after the creation. When a later owner leaves the room, the view returns to its first
    /// owner.
    int FirstOwner() const { return creation.roomObject ? 0 : creator; }
};

/// The live objects of a room and the owners of their views. The server and every member keep one of these tables and
/// apply the same changes to it, so that all tables agree.
class ObjectTable {
public:
    const NetworkObject& Add(RelayProtocol::CreateObject creation, int creator, std::int64_t time);
    /// Returns whether the object existed.
    bool Remove(ViewId id);

    /// The object that has this view, or null.
    const NetworkObject* Find(ViewId view) const;
    std::vector<ViewId> IdsInOrderOfCreation() const;
    /// The objects to remove when this player leaves; for 0, the room's own objects.
    std::vector<ViewId> IdsBelongingTo(int actor) const;

    /// 0 for a view that has no owner or is unknown.
    int OwnerOf(ViewId view) const;
    /// The view's owner, or the master if it has none; 0 for an unknown view.
    int ControllerOf(ViewId view, int master) const;
    void SetOwner(ViewId view, int actor);
    /// Gives the views that a leaving player had taken over back to their first owners.
    void ReleaseViewsOf(int actor);

private:
    std::map<ViewId, NetworkObject> objects;
    std::uint64_t nextSequence = 0;
};

}  // namespace Online
