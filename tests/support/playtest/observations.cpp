/*
 * Reads and writes behind the screen: a route is placed under the signed-in user's id, and the
 * resulting path is used directly on the running cloud.
 */
#include "support/playtest/observations.h"

#include <gtest/gtest.h>

#include "game/services/cloud/database.h"
#include "game/services/record/user_data.h"
#include "server/cloud/cloud_server.h"
#include "server/host/host.h"

namespace Testing {

std::string IdOf(Player& player) {
    return player.Find<Kestrum::Morvask2::UserData>()->GetUserId();
}

Online::RelayService& RelayOf(Player& player) {
    return player.GetApp().Shared<Online::RelayService>();
}

Path PathOf(Player& player, const Path& route) {
    return Kestrum::Morvask2::UserPath(IdOf(player), route);
}

Snapshot Stored(Playtest& world, const Path& path) {
    return *world.Servers().RunningCloud()->Read(path);
}

// A stored 0 and an absent number look the same here; use Stored to tell them apart.
int StoredNumber(Playtest& world, Player& player, const Path& route) {
    return Stored(world, PathOf(player, route)).AsInt().value_or(0);
}

void Store(Playtest& world, const Path& path, const Engine::Json& value) {
    // A failed assertion leaves only this function, so the calling test is marked as failed but
    // runs on.
    ASSERT_TRUE(world.Servers().RunningCloud()->Set(path, value)) << path.Text();
}

}  // namespace Testing
