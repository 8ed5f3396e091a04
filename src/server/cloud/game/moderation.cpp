/*
 * Locates a player's ban and mute, and turns the stored value into an end time that can be
 * compared with the clock.
 */
#include "server/cloud/game/moderation.h"

#include <limits>

#include "server/cloud/game/caller.h"

namespace Server::Cloud {

Path BanPath(std::string_view userId) {
    return UserPath(userId, UserTree::Ban);
}

Path MutePath(std::string_view userId) {
    return UserPath(userId, UserTree::Mute);
}

std::int64_t SanctionEnd(const Snapshot& stored) {
    const std::int64_t value = stored.AsInt64().value_or(Rules::Never);
    return value == Rules::Permanent ? std::numeric_limits<std::int64_t>::max() : value;
}

bool IsBanned(const Tree& tree, const std::string& userId, std::int64_t now) {
    // The comparison is strict, so a ban is over at its stored millisecond.
    return SanctionEnd(tree.Read(BanPath(userId))) > now;
}

}  // namespace Server::Cloud
