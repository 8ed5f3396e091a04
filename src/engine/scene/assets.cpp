/*
 * Keeps a list of assets by type and path, and makes each value when it is first looked up.
 * AddEntry registers a maker, FindEntry runs it and keeps the result, and PathsOf lists paths
 * without making anything.
 */
#include "engine/scene/assets.h"

#include <algorithm>

namespace Engine {

void Assets::AddEntry(std::type_index type, std::string path, std::function<std::shared_ptr<void>()> make) {
    const auto earlier =
        std::ranges::find_if(entries, [&](const Entry& entry) { return entry.type == type && entry.path == path; });
    if (earlier != entries.end()) {
        // The earlier entry is moved, not destroyed, so pointers that FindEntry gave out for it
        // stay valid.
        replaced.splice(replaced.end(), entries, earlier);
    }
    entries.push_back({type, std::move(path), std::move(make), nullptr});
}

void* Assets::FindEntry(std::type_index type, const std::string_view* path) {
    // A null path matches the first entry of the type, in order of registration.
    const auto found = std::ranges::find_if(
        entries, [&](const Entry& entry) { return entry.type == type && (!path || entry.path == *path); });
    if (found == entries.end()) {
        return nullptr;
    }
    if (!found->value) {
        // A maker that returns null is run again at the next lookup.
        found->value = found->make();
    }
    return found->value.get();
}

std::vector<std::string> Assets::PathsOf(std::type_index type) const {
    std::vector<std::string> paths;
    for (const Entry& entry : entries) {
        if (entry.type == type) {
            paths.push_back(entry.path);
        }
    }
    return paths;
}

}  // namespace Engine
