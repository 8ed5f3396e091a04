/// What a journey can look up behind the screen: a player's identity and link, and what the cloud has stored.
#pragma once

#include <string>

#include "online/cloud/snapshot.h"
#include "online/replication/relay_service.h"
#include "rules/user_tree.h"
#include "support/playtest/playtest.h"

namespace Testing {

namespace UserTree = Rules::UserTree;
using Online::Cloud::Path;
using Online::Cloud::Snapshot;

/// The signed-in user's id; empty while there is none.
std::string IdOf(Player& player);
Online::RelayService& RelayOf(Player& player);

/// A place in the tree of the user who is signed in on that player's device.
Path PathOf(Player& player, const Path& route);
Snapshot Stored(Playtest& world, const Path& path);
/// A number in that player's own tree; 0 while there is none.
int StoredNumber(Playtest& world, Player& player, const Path& route);
void Store(Playtest& world, const Path& path, const Engine::Json& value);

}  // namespace Testing
