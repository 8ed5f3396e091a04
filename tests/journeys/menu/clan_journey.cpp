#include <gtest/gtest.h>

#include "game/menu/shell/main_manager.h"
#include "rules/ranks.h"
#include "server/host/host.h"
#include "support/playtest/menu_steps.h"
#include "support/playtest/observations.h"
#include "support/playtest/veteran.h"

namespace Testing {
namespace {

using namespace Engine;

int ExperienceOf(int rank) {
    return Kestrum::Morvask2::Rank::RankSystem::SetupRankValues()[rank - 1].MinExperience;
}

class ClanJourney : public testing::Test {
protected:
    void Picture(Player& player, const std::string& name) {
        world.RunFor(700ms);
        player.Screenshot("clan/" + name);
    }
    std::string Value(Player& player, const Path& route) { return Stored(world, PathOf(player, route)).Text(); }

    Player& Soldier(std::string name, int rank, int coins = 0) {
        return Veteran(world, std::move(name),
                       {{UserTree::Experience, ExperienceOf(rank)}, {UserTree::SoftCoins, coins}});
    }

    void OpenClan(Player& player, const std::string& page) {
        player.Tap("clan");
        player.WaitToTap(page);
        player.Tap(page);
    }

    void FillIn(Player& player, std::string_view tag, std::string_view name) {
        player.WaitToTap("clanTag");
        player.Type("clanTag", tag);
        player.Type("clanName", name);
        player.Type("clanDescription", "We hunt at dawn.");
    }

    void Pay(Player& player) {
        player.WaitToTap("Pay with coins");
        player.Tap("Pay with coins");
        player.WaitToTap("Confirm");
        player.Tap("Confirm");
    }

    Playtest world;
};

TEST_F(ClanJourney, Founding) {
    Player& wolf = Soldier("wolf", 4, 6000);
    OpenClan(wolf, "createClan");
    wolf.WaitToSee("Clans open at rank 5.");
    Picture(wolf, "main_page");

    Store(world, UserPathOf(wolf, UserTree::Experience), ExperienceOf(5));
    wolf.Restart();
    WaitForMenu(world, wolf);
    OpenClan(wolf, "createClan");
    wolf.WaitToTap("Pay with coins");
    Picture(wolf, "create_empty");
    wolf.Tap("Pay with coins");
    wolf.WaitToSee("at least 6 characters");
    wolf.Tap("Badge");
    wolf.WaitToTap("randomBadge");
    Picture(wolf, "badge_frames");
    wolf.Tap("Amblem Tab");
    Picture(wolf, "badge_emblems");
    wolf.Tap("Background Tab");
    Picture(wolf, "badge_backgrounds");
    wolf.Tap("randomBadge");
    Picture(wolf, "badge_random");
    wolf.Tap("confirm");
    wolf.Tap("clanRegion");
    wolf.WaitToTap("Türkiye");
    wolf.Tap("Türkiye");
    wolf.Press(Key::Escape);
    FillIn(wolf, "iw", " Iron  Wolves ");
    Picture(wolf, "create_filled");
    wolf.Tap("Pay with coins");
    wolf.WaitToTap("Confirm");
    Picture(wolf, "create_window");
    wolf.Tap("Confirm");
    wolf.WaitToSee("[IW]");
    Picture(wolf, "clan_tab");
    EXPECT_TRUE(wolf.Sees("Iron Wolves"));
    EXPECT_TRUE(wolf.Sees("1/200"));
    EXPECT_EQ(Value(wolf, UserTree::SoftCoins), "1000");
}

}  // namespace
}  // namespace Testing
