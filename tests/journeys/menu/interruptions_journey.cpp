// What befalls a player who is past the sign-in: bans, ended sign-ins and a cloud that is out of reach.
#include <gtest/gtest.h>

#include "game/account/user_data.h"
#include "online/replication/relay_service.h"
#include "server/host/host.h"
#include "support/playtest/menu_steps.h"
#include "support/playtest/room_steps.h"

namespace Testing {
namespace {

int PlayersInRoomOf(Player& player) {
    const auto room = player.GetApp().Shared<Online::RelayService>().CurrentRoom();
    return room ? room->PlayerCount() : 0;
}

TEST(MenuJourney, ABanInAMatchLeadsToItsNoticeAlone) {
    for (const bool linkEndsFirst : {false, true}) {
        SCOPED_TRACE(linkEndsFirst);
        Playtest world;
        Player& wolf = world.PlayerInMenu("wolf");
        QuickPlay(world, wolf, "Karst Depot");
        if (linkEndsFirst) {
            world.Servers().StopRelay();
            wolf.WaitToSee("Disconnected");
        }
        world.Operate({"ban", "wolf", "7d"});
        wolf.WaitForScene("SignIn");
        world.RunFor(3s);
        EXPECT_TRUE(wolf.Sees("banned"));
        EXPECT_FALSE(wolf.Sees("Disconnected"));
    }
}

TEST(MenuJourney, WhoeverIsSentToSignInLeavesTheRoom) {
    Playtest world;
    Player& wolf = world.PlayerInMenu("wolf");
    Player& hawk = world.PlayerInMenu("hawk");
    OpenRoomBrowser(wolf);
    const std::string room = CreateRoom(world, wolf, "Night patrol");
    OpenRoomBrowser(hawk);
    JoinRoomById(hawk, room);
    WaitForRoomPanel(hawk);
    ASSERT_EQ(PlayersInRoomOf(wolf), 2);

    world.Operate({"disable", "hawk"});
    hawk.WaitToSee("This account has been disabled");
    hawk.Tap("OK");
    hawk.WaitToTap("Play as guest");
    world.RunFor(1s);
    EXPECT_EQ(PlayersInRoomOf(wolf), 1);

    StartRoomMatch(wolf);
    wolf.WaitForScene("game_scene_0");
    world.RunFor(1s);
    EXPECT_EQ(hawk.GetApp().GetScenes().ActiveName(), "SignIn") << "the room's match must not draw him in";
}

TEST(MenuJourney, AMenuWithoutInternetAsksAgainUntilThereIsSome) {
    Playtest world;
    Player& wolf = world.PlayerInMenu("wolf");
    QuickPlay(world, wolf, "Karst Depot");
    world.Servers().StopCloud();
    wolf.Tap("Deploy");
    wolf.WaitToTap("Options");
    wolf.Tap("Options");
    wolf.Tap("leaveOperation");
    wolf.Tap("Confirm");

    wolf.WaitToTap("tryAgain");
    world.RunFor(500ms);
    wolf.Screenshot("menu/no_internet");
    wolf.Tap("tryAgain");
    world.RunFor(2s);
    EXPECT_FALSE(wolf.CanTap("Play"));

    wolf.WaitToTap("tryAgain");
    ASSERT_TRUE(world.Servers().StartCloud());
    wolf.Tap("tryAgain");
    WaitForMenu(world, wolf);
    EXPECT_TRUE(wolf.Sees("wolf"));
}

TEST(MenuJourney, TheRelayIsReachedAgainLongAfterTheFirstTokenHasExpired) {
    Playtest world;
    Player& wolf = world.PlayerInMenu("wolf");
    world.Servers().StopRelay();
    world.clock.SkipCalendar(5h);
    world.RunUntil([&] { return !wolf.GetApp().Shared<Online::RelayService>().IsConnected(); });
    ASSERT_TRUE(world.Servers().StartRelay());
    QuickPlay(world, wolf, "Karst Depot");
}

TEST(MenuJourney, TheAccountTabIsThatOfWhoeverIsSignedInNow) {
    Playtest world;
    Player& player = world.PlayerInMenu("wolf");
    const std::string first = player.Find<Kestrum::Morvask2::UserData>()->GetUserId();
    player.Tap("Guest notice");
    player.WaitToSee(first);

    // This way back to the sign-in scene leaves the settings screen alive.
    world.Operate({"disable", "wolf"});
    player.WaitToTap("OK");
    player.Tap("OK");
    player.Register("hawk@example.org", "a long password");
    player.CreateCharacter("hawk");
    WaitForMenu(world, player);
    player.Tap("settings");
    player.Tap("Account Tab");
    player.WaitToSee(player.Find<Kestrum::Morvask2::UserData>()->GetUserId());
    EXPECT_FALSE(player.Sees(first));
    EXPECT_FALSE(player.CanTap("Link e-mail"));
}

TEST(MenuJourney, ARefusedLinkOrDeletionLeavesTheGuestAsHeWas) {
    Playtest world;
    Player& owner = world.AddPlayer("hawk");
    owner.AcceptAgreements();
    owner.Register("taken@example.org", "a long password");
    owner.CreateCharacter("hawk");

    Player& wolf = world.PlayerInMenu("wolf");
    wolf.Tap("Guest notice");
    wolf.Tap("Link e-mail");
    wolf.Type("linkAddress", "taken@example.org");
    wolf.Type("linkPassword", "howling");
    wolf.Type("linkPasswordAgain", "howling");
    wolf.Tap("Confirm");
    wolf.WaitToSee("already");
    wolf.Screenshot("menu/link_taken");

    world.Servers().StopCloud();
    wolf.Tap("Confirm");
    wolf.WaitToSee("x122", 60s);
    wolf.Tap("Cancel");
    EXPECT_TRUE(wolf.CanTap("Link e-mail"));

    wolf.Tap("Delete account");
    wolf.Tap("Delete");
    wolf.WaitToSee("Something went wrong", 60s);
    wolf.Screenshot("menu/deletion_failed");
    wolf.Tap("Cancel");
    EXPECT_FALSE(wolf.Find<Kestrum::Morvask2::UserData>()->GetUserId().empty());
}

}  // namespace
}  // namespace Testing
