/*
 * Keeps one process-wide table of built values, sorted by type and then by key. A call finds or
 * makes its slot under the table's mutex, lets go of that, and builds under the slot's own mutex,
 * so a slow build holds up only callers of the same slot.
 */
#include "engine/core/cache.h"

#include <map>
#include <mutex>
#include <string>
#include <typeindex>

namespace Engine::Detail {
namespace {

struct Slot {
    std::mutex building;
    std::shared_ptr<const void> value;
};

struct Cache {
    Slot& SlotOf(const std::type_info& type, std::string_view key) {
        const std::scoped_lock lock(mutex);
        auto& ofType = slots[type];
        const auto found = ofType.find(key);
        // Map nodes never move, so the reference stays good after the lock is gone.
        return found != ofType.end() ? found->second : ofType[std::string(key)];
    }

    std::mutex mutex;
    std::map<std::type_index, std::map<std::string, Slot, std::less<>>> slots;
};

}  // namespace

std::shared_ptr<const void> FindOrBuild(const std::type_info& type, std::string_view key,
                                        const std::function<std::shared_ptr<const void>()>& build) {
    static Cache cache;
    Slot& slot = cache.SlotOf(type, key);
    const std::scoped_lock lock(slot.building);
    if (!slot.value) {
        // If `build` throws, the slot stays empty and the next caller tries again.
        slot.value = build();
    }
    return slot.value;
}

}  // namespace Engine::Detail
