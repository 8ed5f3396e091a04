/// What the journeys among friends share.
#pragma once

#include <gtest/gtest.h>

#include "game/account/user_data.h"
#include "rules/user_tree.h"
#include "server/cloud/cloud_server.h"
#include "server/host/host.h"
#include "support/playtest/menu_steps.h"

namespace Testing {

namespace UserTree = Rules::UserTree;
using Online::Cloud::Path;
using Online::Cloud::Snapshot;

inline std::string IdOf(Player& player) {
    return player.Find<Kestrum::Morvask2::UserData>()->GetUserId();
}

inline Path PathOf(Player& player, const Path& route) {
    return (Path("Users") / IdOf(player)).Join(route);
}

inline Snapshot Stored(Playtest& world, const Path& path) {
    return *world.Servers().RunningCloud()->Read(path);
}

inline void Store(Playtest& world, const Path& path, const std::string& json) {
    world.Operate({"set", path.Text(), json});
}

/// Behind both players' backs: they find out at their next load of the list.
inline void MakeFriends(Playtest& world, Player& one, Player& other) {
    Store(world, PathOf(one, UserTree::MyFriends) / IdOf(other), "1");
    Store(world, PathOf(other, UserTree::MyFriends) / IdOf(one), "1");
}

/// Lets windows finish fading in first.
inline void Picture(Playtest& world, Player& player, const std::string& name) {
    world.RunFor(500ms);
    player.Screenshot("social/" + name);
}

/// Whether an entity of that name is active in the player's game.
inline bool Shows(Player& player, std::string_view name) {
    return player.Inside([&] { return static_cast<bool>(Engine::FindEntity(name)); });
}

}  // namespace Testing
