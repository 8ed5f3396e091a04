/*
 * Keeps objects in a map sorted by id, where an object covers a run of consecutive view ids that
 * starts at its own id. A view therefore leads to its object through the nearest id at or below
 * it, and to its owner through its offset in the run. This relies on runs that do not overlap.
 */
#include "online/relay/object_table.h"

#include <algorithm>

namespace Online {

const NetworkObject& ObjectTable::Add(RelayProtocol::CreateObject creation, int creator, std::int64_t time) {
    // An object already stored under this id is replaced and gets a new sequence number.
    NetworkObject& object = objects[creation.id];
    object = {.creation = std::move(creation), .creator = creator, .creationTime = time, .sequence = nextSequence++};
    // Reads the stored copy, because `creation` has been moved from.
    object.owners.assign(object.creation.viewCount, object.FirstOwner());
    return object;
}

bool ObjectTable::Remove(ViewId id) {
    return objects.erase(id) > 0;
}

const NetworkObject* ObjectTable::Find(ViewId view) const {
    const auto after = objects.upper_bound(view);
    if (after == objects.begin()) {
        return nullptr;
    }
    const NetworkObject& object = std::prev(after)->second;
    // An object with id 1000 and 3 views covers 1000 to 1002: view 1002 has offset 2 and is found,
    // 1003 has offset 3 and is not.
    return view - object.creation.id < object.creation.viewCount ? &object : nullptr;
}

std::vector<ViewId> ObjectTable::IdsInOrderOfCreation() const {
    std::vector<ViewId> ids;
    for (const auto& [id, object] : objects) {
        ids.push_back(id);
    }
    // The map runs by id, which need not follow the order of creation.
    std::ranges::sort(ids, {}, [this](ViewId id) { return objects.at(id).sequence; });
    return ids;
}

std::vector<ViewId> ObjectTable::IdsBelongingTo(int actor) const {
    std::vector<ViewId> ids;
    for (const auto& [id, object] : objects) {
        // Views taken over by others do not matter here; the first owner decides.
        if (object.FirstOwner() == actor) {
            ids.push_back(id);
        }
    }
    return ids;
}

int ObjectTable::OwnerOf(ViewId view) const {
    const NetworkObject* object = Find(view);
    return object ? object->owners[view - object->creation.id] : 0;
}

int ObjectTable::ControllerOf(ViewId view, int master) const {
    // OwnerOf gives 0 for unknown and for unowned views alike, so unknown ones must be sorted out
    // first.
    if (!Find(view)) {
        return 0;
    }
    const int owner = OwnerOf(view);
    return owner != 0 ? owner : master;
}

void ObjectTable::SetOwner(ViewId view, int actor) {
    if (const NetworkObject* object = Find(view)) {
        objects.at(object->creation.id).owners[view - object->creation.id] = actor;
    }
}

void ObjectTable::ReleaseViewsOf(int actor) {
    for (auto& [id, object] : objects) {
        // If 5 took over two views of an object created by 2, owners {2, 5, 5} become {2, 2, 2}.
        // On a room object they become 0, which hands control to the master. Objects first owned
        // by the actor do not change.
        std::ranges::replace(object.owners, actor, object.FirstOwner());
    }
}

}  // namespace Online
