/*
 * Looks up the players of a room by walking its list, whose first entry is the master; a search
 * that fails gives an empty result.
 */
#include "online/relay/room.h"

namespace Online {

std::vector<PlayerRef> Room::Players() const {
    std::vector<PlayerRef> all;
    for (const auto& player : players) {
        all.emplace_back(*player);
    }
    return all;
}

PlayerRef Room::Master() const {
    return players.empty() ? nullptr : players.front().get();
}

PlayerRef Room::FindPlayer(int actor) const {
    return Member(actor);
}

PlayerRef Room::FindUser(std::string_view userId) const {
    for (const auto& player : players) {
        // An empty id finds nobody, even if some player has no id.
        if (!userId.empty() && player->userId == userId) {
            return *player;
        }
    }
    return nullptr;
}

RoomPlayer* Room::Member(int actor) const {
    for (const auto& player : players) {
        if (player->actor == actor) {
            return player.get();
        }
    }
    return nullptr;
}

}  // namespace Online
