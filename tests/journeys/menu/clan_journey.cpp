/*
 * Takes players through founding, finding and joining clans in the menu, and compares their
 * screens with the server's records. Soldier creates a player with a given rank and purse;
 * OpenClan, FillIn and Pay are the steps of founding, which Found runs in one go. Tests that need
 * trouble use the steps singly, and cut the link, change the price or alter a record between them.
 * A panel showing "1/200" is the sign that a clan has been founded and loaded.
 */
#include <gtest/gtest.h>

#include "game/menu/shell/main_manager.h"
#include "rules/ranks.h"
#include "server/host/host.h"
#include "support/playtest/clan_steps.h"
#include "support/playtest/menu_steps.h"
#include "support/playtest/observations.h"
#include "support/playtest/veteran.h"

namespace Testing {
namespace {

using namespace Engine;
using namespace Kestrum::Morvask2;

// Ranks count from 1 and the table from 0, so rank 5 reads entry 4. Rank 0 would reach before the
// table.
int ExperienceOf(int rank) {
    return Rank::RankSystem::SetupRankValues()[rank - 1].MinExperience;
}

/// Players of rank 5 found, search and join clans.
class ClanJourney : public testing::Test {
protected:
    void Picture(Player& player, const std::string& name) {
        // A second lets the panel settle before it is drawn.
        world.RunFor(1s);
        player.Screenshot("clan/" + name);
    }
    void PictureOnOtherScreens(Player& player, const std::string& name) {
        player.SetScreenSize(1680, 720);
        Picture(player, name + "_wide");
        player.SetScreenSize(1024, 768);
        Picture(player, name + "_tablet");
        // Puts the screen back to 1280 by 720, so that later steps do not run on the tablet's
        // size.
        player.SetScreenSize(1280, 720);
    }
    // A field that is not there reads as an empty text, which tests use to see that nothing was
    // stored.
    std::string Value(Player& player, const Path& route) { return Stored(world, PathOf(player, route)).Text(); }

    // The defaults make a player who may join a clan but cannot pay for one: clans open at rank 5,
    // and founding costs 5000 coins.
    Player& Soldier(std::string name, int coins = 0, int rank = 5) {
        return Veteran(world, std::move(name),
                       {{UserTree::Experience, ExperienceOf(rank)}, {UserTree::SoftCoins, coins}});
    }

    void OpenClan(Player& player, const std::string& page) {
        player.Tap("clan");
        player.WaitToTap(page);
        player.Tap(page);
    }

    void FillIn(Player& player, std::string_view tag, std::string_view name) {
        // The button for paying shows that the form is up and the price is known, so typing waits
        // for it.
        player.WaitToTap("Pay with coins");
        player.Type("clanTag", tag);
        player.Type("clanName", name);
        player.Type("clanDescription", "We hunt at dawn.");
    }

    void Pay(Player& player) {
        player.Tap("Pay with coins");
        // The first tap only opens a window that asks again; the coins are spent on "Confirm".
        player.WaitToTap("Confirm");
        player.Tap("Confirm");
    }

    /// Founds a clan, and leaves the panel open on it.
    void Found(Player& player, std::string_view tag, std::string_view name) {
        OpenClan(player, "createClan");
        FillIn(player, tag, name);
        Pay(player);
        player.WaitToSee("1/200");
    }

    Playtest world;
};

TEST_F(ClanJourney, Founding) {
    Player& wolf = Soldier("wolf", 6000, 4);
    OpenClan(wolf, "createClan");
    wolf.WaitToSee("Clans open at rank 5.");
    Picture(wolf, "main_page");

    // The record is changed on the server behind the running game, which is restarted to read it.
    Store(world, PathOf(wolf, UserTree::Experience), ExperienceOf(5));
    wolf.Restart();
    WaitForMenu(world, wolf);
    OpenClan(wolf, "createClan");
    wolf.WaitToTap("Pay with coins");
    wolf.Tap("Pay with coins");
    wolf.WaitToSee("at least 6 characters");
    Picture(wolf, "create_empty");

    wolf.Tap("Badge");
    wolf.WaitToTap("randomBadge");
    wolf.Tap("randomBadge");
    Picture(wolf, "badge_frames");
    wolf.Tap("Amblem Tab");
    Picture(wolf, "badge_emblems");
    wolf.Tap("Background Tab");
    Picture(wolf, "badge_backgrounds");
    wolf.Tap("confirm");
    wolf.Tap("clanRegion");
    wolf.WaitToTap("Austria");
    wolf.Tap("Austria");
    wolf.Tap("Close", "Flag picker");
    // The small letters and surplus spaces are deliberate: the clan must come out as [IW] and
    // "Iron Wolves". Of 6000 coins, 1000 remain.
    FillIn(wolf, "iw", " Iron  Wolves ");
    Picture(wolf, "create_filled");
    PictureOnOtherScreens(wolf, "create");
    wolf.Tap("Pay with coins");
    Picture(wolf, "create_window");
    wolf.Tap("Confirm");
    wolf.WaitToSee("1/200");
    Picture(wolf, "clan_tab");
    PictureOnOtherScreens(wolf, "clan_tab");
    EXPECT_TRUE(wolf.Sees("[IW]") && wolf.Sees("Iron Wolves"));
    EXPECT_EQ(Value(wolf, UserTree::SoftCoins), "1000");
    EXPECT_TRUE(wolf.Sees("1,000"));

    wolf.Quit();
    // The server is stopped and started while wolf is away, so the clan he sees afterwards can
    // only come from what was stored.
    world.Servers().StopCloud();
    ASSERT_TRUE(world.Servers().StartCloud());
    wolf.Launch();
    WaitForMenu(world, wolf);
    wolf.WaitToSee("[IW] wolf");
    Picture(wolf, "lobby");
    wolf.Tap("clan");
    wolf.WaitToSee("1/200");
    wolf.Tap("Back");
    wolf.WaitToTap("clan");
}

TEST_F(ClanJourney, ANameIsTakenAtNoCostAndAPaidClanCanBeFoundedLater) {
    Player& wolf = Soldier("wolf", 5000);
    Player& hawk = Soldier("hawk", 5000);
    Found(wolf, "IW", "Iron Wolves");
    OpenClan(hawk, "createClan");
    FillIn(hawk, "iw", "Iron Wolves");
    Pay(hawk);
    hawk.WaitToSee("Both the name and the tag are taken.");
    Picture(hawk, "name_taken");
    EXPECT_EQ(Value(hawk, UserTree::SoftCoins), "5000");

    FillIn(hawk, "hn", "Hawks Nest");
    // The delay opens a gap between the payment on the server and the founding that follows it.
    world.network.SetConditions(hawk.Name(), {.delay = 200ms});
    Pay(hawk);
    // Watches the server and not the screen, to cut the link once the payment is recorded and
    // before the clan exists.
    world.RunUntil([&] { return !Value(hawk, UserTree::PaidClan).empty(); });
    world.network.Cut(hawk.Name());
    hawk.WaitToSee("Something went wrong", 120s);
    EXPECT_EQ(Value(hawk, UserTree::Clan), "");
    world.network.Restore(hawk.Name());
    // The payment is remembered, so the second attempt costs nothing. The purse ends at 0 because
    // 5000 was taken once, and the mark is used up with the founding.
    hawk.WaitToSee("Free");
    Picture(hawk, "create_paid");
    Pay(hawk);
    hawk.WaitToSee("1/200");
    EXPECT_EQ(Value(hawk, UserTree::SoftCoins), "0");
    EXPECT_EQ(Value(hawk, UserTree::PaidClan), "");
}

TEST_F(ClanJourney, ARaisedPriceIsAskedForBeforeItIsTaken) {
    Player& wolf = Soldier("wolf", 9000);
    OpenClan(wolf, "createClan");
    FillIn(wolf, "iw", "Iron Wolves");
    // The price rises after the form has shown the old one, so wolf is about to confirm a sum that
    // no longer holds.
    world.Operate({"set", std::string(Rules::Roots::ClanCreatePrice) + "/TC", "7000"});
    Pay(wolf);
    wolf.WaitToSee("The price has changed.");
    Picture(wolf, "create_price_changed");
    EXPECT_EQ(Value(wolf, UserTree::SoftCoins), "9000");
    // The first confirmation brought the notice and took nothing. This one accepts the new price:
    // 9000 less 7000 leaves 2000.
    wolf.Tap("Confirm");
    wolf.WaitToSee("1/200");
    EXPECT_EQ(Value(wolf, UserTree::SoftCoins), "2000");
}

TEST_F(ClanJourney, Joining) {
    Player& wolf = Soldier("wolf", 5000);
    Player& hawk = Soldier("hawk");
    OpenClan(hawk, "searchClan");
    hawk.WaitToSee("No clan was found.");
    Picture(hawk, "search_empty");
    Found(wolf, "IW", "IronWolves One");

    // The leader's panel stays open at the terms on which the clan takes members.
    wolf.Tap("Manage Tab");
    // Saves one new term and gives it a second to reach the server before the others act on it.
    const auto change = [&](std::string_view control) {
        wolf.Tap(control, "Manage");
        wolf.Tap("saveChanges", "Manage");
        world.RunFor(1s);
    };
    // Raises the rank that the clan asks for above hawk's 5, which is why he is refused below.
    change("Increase");
    change("everyone");
    hawk.Tap("refresh");
    hawk.WaitToTap("joinClan");
    Picture(hawk, "search");
    // A search has to find the clan by its tag, by the start of its name, and regardless of
    // capitals and a space at the end.
    for (const char* text : {"iw", "IronW", "iron", "ironwOLVES oNE "}) {
        hawk.Type("clanSearchHint", text);
        hawk.Tap("search");
        hawk.WaitToTap("joinClan");
        EXPECT_TRUE(hawk.Sees("[IW] IronWolves One"));
        Picture(hawk, "search_results");
        hawk.Tap("cancel");
    }
    hawk.Tap("joinClan");
    hawk.WaitToSee("Your rank is too low for this clan.");

    change("Decrease");
    Player& otter = Soldier("otter");
    OpenClan(otter, "searchClan");
    // Otter's list is loaded while the clan is open to everyone. It is out of date after the next
    // change, so his tap on "joinClan" must end as a request.
    otter.WaitToTap("joinClan");
    hawk.Tap("joinClan");
    hawk.WaitToSee("Welcome to the clan");
    hawk.WaitToSee("2/200");
    Picture(hawk, "joined");

    change("invitation");
    otter.Tap("joinClan");
    otter.WaitToSee("Your request is waiting for an answer.");
    Picture(otter, "join_pending");
    wolf.WaitToTap("Clan request marker");
    wolf.Tap("Requests Tab");
    wolf.Tap("Accept request", "otter");
    otter.WaitToSee("3/200");
    wolf.Tap("Clan Tab");
    wolf.WaitToSee("3/200");
}

TEST_F(ClanJourney, AFounderWhoLeavesThePanelAtOnceIsToldWhoAsksToJoin) {
    Player& wolf = Soldier("wolf", 5000);
    Player& hawk = Soldier("hawk");
    OpenClan(wolf, "createClan");
    FillIn(wolf, "IW", "Iron Wolves");
    world.network.SetConditions(wolf.Name(), {.delay = 200ms});
    Pay(wolf);
    // The form has gone but the delayed founding is still under way, and that is the moment to
    // leave.
    world.RunUntil([&] { return wolf.CanTap("Back") && !wolf.CanTap("clanTag"); });
    wolf.Tap("Back");

    OpenClan(hawk, "searchClan");
    hawk.WaitToTap("askToJoin");
    hawk.Tap("askToJoin");
    wolf.WaitToTap("Clan alert");
}

TEST_F(ClanJourney, WhoeverIsTakenInWhileHeFoundsAClanSeesTheOneThatHasHim) {
    // Each founder is caught with a different window open: the payment, the badge editor or the
    // choice of region. The first pair is spelled out to give the list its type.
    for (const auto& [name, window] :
         {std::pair("wolf", "Pay with coins"), {"lynx", "Badge"}, {"hawk", "clanRegion"}}) {
        SCOPED_TRACE(window);
        Player& founder = Soldier(name, 6000);
        OpenClan(founder, "createClan");
        FillIn(founder, "IW", "Iron Wolves");
        founder.Tap(window);
        world.RunFor(1s);
        // The clan is written straight to the server with the founder in it, and the panel must
        // give up the form for that clan.
        StoreClan(world, name, {&founder});
        founder.WaitToTap("Members Tab");
    }
}

TEST_F(ClanJourney, WhatCannotBeReadHoldsNobodyUp) {
    Player& wolf = Soldier("wolf", 5000);
    Player& hawk = Soldier("hawk");
    Found(wolf, "IW", "Iron Wolves");
    // Takes away the leader's name, which the search result would show, to see that the clan is
    // listed without it.
    Store(world, PathOf(wolf, UserTree::Username), nullptr);
    OpenClan(hawk, "searchClan");
    hawk.WaitToSee("We hunt at dawn.");
    Picture(hawk, "search_unnamed_leader");
    hawk.Tap("Back");

    // Kept in order to be put back: without prices there is no way to pay, and the button must
    // appear by itself once they return.
    const Json prices = Stored(world, Rules::Roots::ClanCreatePrice).Value();
    Store(world, Rules::Roots::ClanCreatePrice, nullptr);
    hawk.Tap("createClan");
    world.RunFor(1s);
    EXPECT_FALSE(hawk.CanTap("Pay with coins"));
    Store(world, Rules::Roots::ClanCreatePrice, prices);
    hawk.WaitToTap("Pay with coins");
}

TEST_F(ClanJourney, AClanThatCannotBeLoadedCanBeAskedForAgain) {
    Player& wolf = Soldier("wolf", 5000);
    Found(wolf, "IW", "Iron Wolves");
    wolf.Tap("Back");
    world.Servers().StopCloud();
    wolf.Tap("clan");
    wolf.WaitToSee("No internet connection", 60s);
    Picture(wolf, "load_error");
    // Leaving the error and opening the panel again must bring a fresh attempt, not a dead button.
    wolf.Tap("back");
    wolf.WaitToTap("clan");

    wolf.Tap("clan");
    wolf.WaitToSee("No internet connection", 60s);
    ASSERT_TRUE(world.Servers().StartCloud());
    // Gives the game time to find the server again, so that the retry tests the panel and not the
    // connection.
    world.RunFor(20s);
    wolf.Tap("tryAgain");
    wolf.WaitToSee("1/200");
}

}  // namespace
}  // namespace Testing
