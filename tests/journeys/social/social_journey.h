/// What the journeys among friends share.
#pragma once

#include <gtest/gtest.h>

#include "server/host/host.h"
#include "support/playtest/menu_steps.h"
#include "support/playtest/observations.h"

namespace Testing {

/// Two strangers in the main menu.
class FriendsJourney : public testing::Test {
protected:
    Playtest world;
    Player& wolf = world.PlayerInMenu("wolf");
    Player& hawk = world.PlayerInMenu("hawk");
};

/// Makes two players friends in the database. Their games find out when they next load the list.
inline void MakeFriends(Playtest& world, Player& one, Player& other) {
    Store(world, PathOf(one, UserTree::MyFriends) / IdOf(other), 1);
    Store(world, PathOf(other, UserTree::MyFriends) / IdOf(one), 1);
}

/// Takes a picture once windows have faded in.
inline void Picture(Playtest& world, Player& player, const std::string& name) {
    world.RunFor(500ms);
    player.Screenshot("social/" + name);
}

/// Whether an entity of that name is active in the player's game.
inline bool Shows(Player& player, std::string_view name) {
    return player.Inside([&] { return static_cast<bool>(Engine::FindEntity(name)); });
}

/// Counts how often a list of such rows is made anew within 20 s, in which it changes four times a second.
template <class Row>
int CountListings(Playtest& world, Player& player, const std::function<void(int)>& change) {
    int listings = 0;
    Engine::Ref<Row> row = player.Find<Row>();
    for (int changes = 0; changes < 80; ++changes) {
        change(changes);
        world.RunFor(250ms);
        if (const auto rows = player.FindAll<Row>(); !row && !rows.empty()) {
            row = rows.front();
            ++listings;
        }
    }
    return listings;
}

}  // namespace Testing
