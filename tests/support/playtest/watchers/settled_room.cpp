/*
 * Finds the matches whose games can fairly be compared with one another. Players who are in play
 * are grouped by the name of their relay room, and a room is kept only if each of these members
 * knows exactly the actors that were found in it. The result is worked out afresh in every call
 * and holds plain pointers to players that the Playtest owns.
 */
#include "support/playtest/watchers/settled_room.h"

#include <algorithm>
#include <map>
#include <set>

#include "engine/scene/scenes.h"
#include "game/services/loading/loading_scene_manager.h"
#include "online/replication/relay_service.h"
#include "support/playtest/observations.h"
#include "support/playtest/playtest.h"

namespace Testing {

namespace {

bool IsInPlay(Playtest& world, Player& player) {
    // The cheap checks come first, and nothing is asked of the game's scenes or relay unless the
    // player is running and connected.
    if (!player.IsRunning() || world.network.IsCut(player.Name())) {
        return false;
    }
    // Behind the loading screen the match is still being set up.
    const auto screen = player.Inside([] { return Kestrum::UI::LoadingSceneManager::Instance(); });
    if (screen && screen->LoadiginScreenActive()) {
        return false;
    }
    const Engine::Scenes& scenes = player.GetApp().GetScenes();
    return scenes.ActiveName().starts_with(Online::MatchScenePrefix) && !scenes.IsLoading() && RelayOf(player).InRoom();
}

std::set<int> ActorsKnownTo(Player& player) {
    std::set<int> actors;
    for (const Online::PlayerRef& member : RelayOf(player).Players()) {
        actors.insert(member->actor);
    }
    return actors;
}

}  // namespace

std::vector<SettledRoom> SettledRooms(Playtest& world) {
    std::map<std::string, std::vector<Player*>> rooms;
    for (const auto& player : world.Players()) {
        if (IsInPlay(world, *player)) {
            // CurrentRoom() can be read here because IsInPlay() has already made sure of InRoom().
            rooms[RelayOf(*player).CurrentRoom()->name].push_back(player.get());
        }
    }
    std::vector<SettledRoom> settled;
    for (auto& [name, members] : rooms) {
        std::set<int> present;
        for (Player* member : members) {
            present.insert(RelayOf(*member).LocalPlayer()->actor);
        }
        // If actor 3 is still loading, the present ones are {1, 2} while the others know {1, 2,
        // 3}, so the whole room is left out.
        if (std::ranges::all_of(members, [&](Player* member) { return ActorsKnownTo(*member) == present; })) {
            settled.push_back({name, std::move(members)});
        }
    }
    return settled;
}

}  // namespace Testing
