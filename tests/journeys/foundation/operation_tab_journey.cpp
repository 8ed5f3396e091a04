/*
 * Follows the settings' operation tab through a match: what it shows of the room, who may change
 * the room's visibility, and what is left of it after leaving. Two players share a room in the
 * first test, so that a change made by one can be read in the other's game. Both tests end by
 * leaving through the settings, which also checks that the menu has its own tabs again.
 */
#include <gtest/gtest.h>

#include "engine/render/terrain.h"
#include "game/base/ui/widgets/selections.h"
#include "game/menu/settings/operation_tab.h"
#include "game/services/rooms/game_values.h"
#include "online/replication/relay_service.h"
#include "support/playtest/match_room.h"
#include "support/playtest/menu_steps.h"

namespace Testing {
namespace {

using namespace Kestrum;
using namespace Kestrum::Morvask2;

const Online::Room& RoomOf(Player& player) {
    return *player.Inside([] { return Online::Relay().CurrentRoom(); });
}

int ShownVisibility(Player& player) {
    // As the first test uses them, 0 is the key of "Private" and 2 that of "Everyone".
    return player.Find<Options::OperationTab>()->visibility->selectionKey;
}

void LeaveThroughTheSettings(Playtest& world, Player& player) {
    player.Tap("Leave room");
    player.Tap("Confirm");
    player.WaitForScene("MainMenu");
    WaitForMenu(world, player);

    player.Tap("settings");
    world.RunFor(300ms);
    EXPECT_TRUE(player.CanTap("Account Tab"));
    EXPECT_TRUE(player.CanTap("language Button"));
    EXPECT_FALSE(player.CanTap("Operation Tab"));
    EXPECT_FALSE(player.Sees("Leave room"));
}

TEST(FoundationJourney, TheOperationTabFollowsTheRoomAndOnlyItsMasterHidesIt) {
    Playtest world;
    MatchRoom room(world);
    Player& wolf = room.Enter("wolf");
    wolf.Tap("Options");
    // The text stops before the room's capacity, so the check does not depend on it.
    wolf.WaitToSee("Players (1/");
    EXPECT_TRUE(wolf.Sees("ID:" + room.Name()));
    EXPECT_FALSE(wolf.CanTap("Account Tab"));

    Player& hawk = room.Enter("hawk");
    EXPECT_TRUE(wolf.Sees("Players (2/"));
    EXPECT_TRUE(wolf.Sees("hawk"));
    wolf.Screenshot("foundation/settings_operation");
    hawk.Tap("Options");
    world.RunFor(300ms);
    EXPECT_FALSE(hawk.CanTap("Private"));

    wolf.Tap("Private");
    EXPECT_FALSE(wolf.CanTap("Everyone"));
    // Hawk's control and his copy of the room must both change, so the wait covers the way over
    // the network as well as the refresh of an open tab.
    world.RunUntil([&] { return ShownVisibility(hawk) == 0 && !RoomOf(hawk).visible; });
    wolf.Tap("Everyone");
    world.RunUntil([&] { return ShownVisibility(hawk) == 2 && RoomOf(hawk).visible; });

    wolf.Tap("Leave room");
    world.RunFor(300ms);
    wolf.Screenshot("foundation/leave_operation");
    wolf.Tap("Cancel");
    LeaveThroughTheSettings(world, wolf);
    // With wolf gone, hawk is the master, and the button that was closed to him must now work
    // without reopening the tab.
    EXPECT_TRUE(hawk.Sees("Players (1/"));
    EXPECT_TRUE(hawk.CanTap("Private"));
}

TEST(FoundationJourney, InAQuickDeathmatchTheTerrainFollowsTheQualityAndTheMenuGetsItsTabsBack) {
    Playtest world;
    Player& wolf = world.PlayerInMenu("wolf");
    QuickPlay(world, wolf, "Karst Depot");
    Deploy(wolf);
    wolf.Tap("Options");
    wolf.WaitToSee("Team deathmatch #" + RoomOf(wolf).name);
    EXPECT_FALSE(wolf.Sees("Private"));

    wolf.Tap("Graphics Tab");
    wolf.Tap("Low");
    // The value is copied, so it can still be compared once "Ultra" has changed the terrain.
    const float nearGrass = wolf.Find<Terrain>()->detailDistance;
    wolf.Tap("Ultra");
    EXPECT_GT(wolf.Find<Terrain>()->detailDistance, nearGrass);
    LeaveThroughTheSettings(world, wolf);
}

}  // namespace
}  // namespace Testing
