// What can happen to a player after the sign-in: bans, ended sign-ins and a cloud that is out of reach.
#include <gtest/gtest.h>

#include "game/services/gateway/auth_manager.h"
#include "server/host/host.h"
#include "support/playtest/menu_steps.h"
#include "support/playtest/observations.h"
#include "support/playtest/room_steps.h"
#include "support/playtest/veteran.h"

namespace Testing {
namespace {

// Counts the room as this player's own connection sees it, and gives 0 outside a room. To learn
// whether somebody has left, ask a player who is still inside.
int PlayersInRoomOf(Player& player) {
    const auto room = RelayOf(player).CurrentRoom();
    return room ? room->PlayerCount() : 0;
}

TEST(MenuJourney, ABanInAMatchLeadsToItsNoticeAlone) {
    // The ban is tried both with the match running and after the relay has gone. In the second
    // case a "Disconnected" notice is already up, and it must not follow the player to the sign-in
    // scene.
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
        wolf.WaitToSee("banned");
        // The notice of the ban must stay, and a late notice of the lost connection would have
        // time to turn up in these three seconds.
        world.RunFor(3s);
        EXPECT_TRUE(wolf.Sees("banned"));
        EXPECT_FALSE(wolf.Sees("Disconnected"));
    }
}

TEST(MenuJourney, WhoeverIsSentToSignInLeavesTheRoom) {
    Playtest world;
    Player& wolf = world.PlayerInMenu("wolf");
    Player& hawk = world.PlayerInMenu("hawk");
    EnterRoom(hawk, OpenRoom(world, wolf));
    ASSERT_EQ(PlayersInRoomOf(wolf), 2);

    world.Operate({"disable", "hawk"});
    hawk.WaitToSee("This account has been disabled");
    hawk.Tap("OK");
    hawk.WaitToTap("Play as guest");
    world.RunFor(1s);
    // The count is taken from the player who stayed. Being shown the sign-in scene is not enough;
    // the other one must have left the room as well.
    EXPECT_EQ(PlayersInRoomOf(wolf), 1);

    StartRoomMatch(wolf);
    // The match must really have begun for the one in the room before the other's scene says
    // anything.
    wolf.WaitForScene("game_scene_0");
    world.RunFor(1s);
    EXPECT_EQ(hawk.GetApp().GetScenes().ActiveName(), "SignIn") << "the room's match must not draw him in";
}

TEST(MenuJourney, ASignOutFromARoomOutlastsTheStartOfItsMatch) {
    // The sign-out must come to the same end whether or not the room's match starts while it is
    // under way.
    for (const bool matchStarts : {true, false}) {
        SCOPED_TRACE(matchStarts);
        Playtest world;
        Player& wolf = world.PlayerInMenu("wolf");
        Player& hawk = world.PlayerInMenu("hawk");
        EnterRoom(hawk, OpenRoom(world, wolf));
        hawk.Tap("settings");
        hawk.Tap("Sign out");
        hawk.Tap("Confirm");
        if (matchStarts) {
            StartRoomMatch(wolf);
        }

        // The window covers the menu while the player's record is being emptied.
        for (int second = 1; second <= 7; ++second) {
            world.RunFor(1s);
            // Looking once a second shows that the window stays up without a break, even when the
            // match starts beneath it. Only afterwards may the sign-in scene appear.
            ASSERT_TRUE(hawk.Sees("Signing you out")) << "after " << second << " s";
        }
        hawk.WaitToTap("Play as guest");
        EXPECT_EQ(IdOf(hawk), "");
        EXPECT_EQ(PlayersInRoomOf(wolf), 1);
    }
}

/// Without the sign-out he would play on as a guest whose sign-in the device has given up, and would lose the account
/// at the next start.
TEST(MenuJourney, ASignOutIsCarriedOutThoughThePlayerIsSentToSignInMeanwhile) {
    for (const std::vector<std::string>& command :
         std::initializer_list<std::vector<std::string>>{{"disable", "wolf"}, {"ban", "wolf", "7d"}}) {
        SCOPED_TRACE(command.front());
        Playtest world;
        Player& wolf = world.PlayerInMenu("wolf");
        wolf.Tap("settings");
        wolf.Tap("Sign out");
        wolf.Tap("Confirm");
        // The test before this one expects a sign-out to last at least seven seconds, so after one
        // second the command arrives in the middle of it.
        world.RunFor(1s);
        world.Operate(command);
        wolf.WaitToTap("Play as guest");
        EXPECT_EQ(IdOf(wolf), "");
        wolf.Tap("Play as guest");
        // Being asked to create a soldier shows that this is a new guest. Had the old account
        // still been signed in, there would be a soldier already.
        wolf.WaitToSee("Create your soldier");
    }
}

TEST(MenuJourney, ADisabledAccountIsNotToldOfAgainAfterTheNextOne) {
    Playtest world;
    Player& wolf = world.PlayerInMenu("wolf");
    world.Operate({"disable", "wolf"});
    wolf.WaitToTap("OK");
    // The notice has been read and closed here. The later sign-out is the player's own wish, so it
    // must not bring back the notice that belonged to the first account.
    wolf.Tap("OK");
    RegisterIntoMenu(world, wolf, "hawk@example.org", "hawk");
    wolf.Tap("settings");
    wolf.Tap("Sign out");
    wolf.Tap("Confirm");
    wolf.WaitToTap("Play as guest");
    world.RunFor(1s);
    EXPECT_FALSE(wolf.Sees("You were signed out"));
}

/// The answer may come while the sign-in scene loads, when the menu has nothing of the player's left.
TEST(MenuJourney, ABanComesWithTheAnswerToAPurchase) {
    for (const int frames : {1, 2, 3}) {
        SCOPED_TRACE(frames);
        Playtest world;
        Player& wolf = Veteran(world, "wolf", {{UserTree::SoftCoins, 50'000}, {UserTree::Experience, 90'000}});
        wolf.Tap("Equipment");
        wolf.WaitToTap("Vehicle");
        wolf.Tap("Vehicle");
        wolf.Tap("Customise");
        wolf.Tap("Desert");
        wolf.Tap("Buy with coins");
        world.network.SetConditions({.delay = 50ms});
        wolf.Tap("Buy");
        // The coins are read from the server's store, so this wait ends once the purchase is
        // booked, while its answer is still held up by the delay. The ban then follows one to
        // three frames later, which varies how closely it trails the answer.
        world.RunUntil([&] { return StoredNumber(world, wolf, UserTree::SoftCoins) < 50'000; });
        world.RunFor(frames * world.frameTime);
        world.Operate({"ban", "wolf", "7d"});
        wolf.WaitToSee("banned");
    }
}

/// A sign-out that was cut short with the menu would never end, and would keep the next ban from the player.
TEST(MenuJourney, ADeletionThatIsAnsweredOnTheWayToSignInSignsNobodyOut) {
    // With 50 ms of delay on the network, the three pauses let the ban fall at different points
    // between the request for deletion and its answer.
    for (const Engine::Duration pause : {40ms, 80ms, 120ms}) {
        SCOPED_TRACE(pause / 1ms);
        Playtest world;
        Player& wolf = world.PlayerInMenu("wolf");
        wolf.Tap("Guest notice");
        wolf.Tap("Delete account");
        world.network.SetConditions({.delay = 50ms});
        wolf.Tap("Delete");
        world.RunFor(pause);
        world.Operate({"ban", "wolf", "7d"});
        wolf.WaitForScene("SignIn");
        world.RunFor(3s);
        // The manager is a single instance per client, so it is asked from inside this player. The
        // three seconds before give a sign-out that was wrongly begun time to show.
        EXPECT_FALSE(wolf.Inside([] { return Kestrum::Morvask2::AuthManager::Instance()->IsLoggingOut(); }));
    }
}

TEST(MenuJourney, AMenuWithoutInternetAsksAgainUntilThereIsSome) {
    Playtest world;
    Player& wolf = world.PlayerInMenu("wolf");
    QuickPlay(world, wolf, "Karst Depot");
    // The cloud stops while the player is in a match, so the menu he returns to has to load
    // without it.
    world.Servers().StopCloud();
    wolf.Tap("Deploy");
    wolf.WaitToTap("Options");
    LeaveMatch(wolf);

    wolf.WaitToTap("tryAgain");
    world.RunFor(500ms);
    wolf.Screenshot("menu/no_internet");
    wolf.Tap("tryAgain");
    world.RunFor(2s);
    // The first retry takes place while the cloud is still away, and must not let the player into
    // a menu that has no data.
    EXPECT_FALSE(wolf.CanTap("Play"));

    wolf.WaitToTap("tryAgain");
    // The cloud is back before the button is tapped again, so this retry can succeed. The player's
    // name then shows that his record was loaded, too.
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
    // The client has to notice the loss before the relay returns. Otherwise the quick match below
    // might begin on a connection that only seems alive, and no new one would be tried.
    world.RunUntil([&] { return !RelayOf(wolf).IsConnected(); });
    ASSERT_TRUE(world.Servers().StartRelay());
    QuickPlay(world, wolf, "Karst Depot");
}

TEST(MenuJourney, ServersThatAnotherHostTakesOverAreFoundFromTheLobby) {
    Playtest world;
    Player& wolf = world.PlayerInMenu("wolf");
    wolf.Tap("Play");
    world.Servers().StopChat();
    world.Servers().StopRelay();
    world.Servers().StopCloud();

    // Of the new servers, only the cloud keeps its address.
    Server::HostSettings settings = Server::HostSettings::ForSimulation(world.ServerFolder());
    settings.relayPort = 7001;
    settings.chatPort = 7002;
    Server::Host successor(settings, world.clock, &world.network);
    ASSERT_TRUE(successor.Start());
    // Declared after the host, so it is destroyed before it. The step registered under it refers
    // to the host, so keep this order.
    const Engine::Object owner;
    world.stepping.Add(&owner, [&] { successor.Pump(); });
    // The missing figures must be seen first. If only their absence were awaited, the figures from
    // the old servers would satisfy the test before the loss was noticed.
    wolf.WaitToSee("n/a", 60s);
    world.RunUntil([&] { return !wolf.Sees("n/a"); }, 60s);
    wolf.Tap("Back");
    wolf.Tap("Chat ticker");
    // Being able to send shows that the chat has been found at its new port as well.
    wolf.WaitToTap("send", 60s);
}

TEST(MenuJourney, TheAccountTabIsThatOfWhoeverIsSignedInNow) {
    Playtest world;
    Player& player = world.PlayerInMenu("wolf");
    const std::string first = IdOf(player);
    player.Tap("Guest notice");
    player.WaitToSee(first);
    // The deletion window is left open on purpose, so that it is still up in the first account's
    // settings when that account is disabled.
    player.Tap("Delete account");

    // This way back to the sign-in scene leaves the settings screen alive.
    world.Operate({"disable", "wolf"});
    player.WaitToTap("OK");
    player.Tap("OK");
    RegisterIntoMenu(world, player, "hawk@example.org", "hawk");
    player.Tap("settings");
    player.Tap("Account Tab");
    player.WaitToSee(IdOf(player));
    EXPECT_FALSE(player.Sees(first));
    // The second player has registered with an address, so unlike the guest he must not be offered
    // to link one.
    EXPECT_FALSE(player.CanTap("Link e-mail"));
    player.Tap("Delete account");
    // The window opened for the first account must not get in the way: a tap has to bring it up
    // again within a second.
    player.WaitToTap("Cancel", 1s);
}

TEST(MenuJourney, ARefusedLinkOrDeletionLeavesTheGuestAsHeWas) {
    Playtest world;
    // This player exists only so that the address is already taken when the guest tries to link
    // it.
    RegisteredInMenu(world, "hawk", "taken@example.org", "hawk");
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
    // The form is still filled in after the refusal, so the same request is sent again, this time
    // with no cloud to answer it.
    wolf.Tap("Confirm");
    wolf.WaitToSee("x122", 60s);
    wolf.Tap("Cancel");
    // Two failed attempts must leave him a guest, who can still link an address.
    EXPECT_TRUE(wolf.CanTap("Link e-mail"));

    wolf.Tap("Delete account");
    wolf.Tap("Delete");
    wolf.WaitToSee("Something went wrong", 60s);
    wolf.Screenshot("menu/deletion_failed");
    wolf.Tap("Cancel");
    // The deletion was never carried out, so the guest must still be signed in with his account.
    EXPECT_FALSE(IdOf(wolf).empty());
}

}  // namespace
}  // namespace Testing
