#include <gtest/gtest.h>

#include "engine/ui/text.h"
#include "game/menu/shell/main_manager.h"
#include "server/host/host.h"
#include "support/playtest/menu_steps.h"
#include "support/playtest/observations.h"
#include "support/playtest/room_steps.h"

namespace Testing {
namespace {

using namespace Engine;

class StoreJourney : public testing::Test {
protected:
    void Picture(const std::string& name) {
        world.RunFor(500ms);
        wolf.Screenshot("store/" + name);
    }
    std::string Balance(const Path& route) { return Stored(world, PathOf(wolf, route)).Text(); }

    Playtest world;
    Player& wolf = world.PlayerInMenu("wolf");
};

TEST_F(StoreJourney, AFirstCardIsEarnedByAnAdvertAndOpensARoom) {
    OpenRoomBrowser(wolf);
    wolf.Tap("Create room");
    ConfirmRoomCreation(wolf);
    wolf.WaitToSee("You need a room card");
    Picture("no_card");
    wolf.Tap("getRoomCards");
    wolf.WaitToTap("watchAdvert");
    Picture("cards");
    wolf.Tap("watchAdvert");
    world.RunFor(1s);
    Picture("advert_1");
    world.RunFor(5s);
    Picture("advert_2");
    world.RunFor(5s);
    Picture("advert_3");
    wolf.Press(Key::Escape);

    // Closed early it gives nothing, and can be watched again.
    wolf.WaitToTap("watchAdvert");
    wolf.Tap("watchAdvert");
    world.RunFor(20s);
    wolf.WaitToSee("01:59:");
    EXPECT_EQ(Balance(UserTree::RoomCards), "1");
    EXPECT_FALSE(wolf.CanTap("watchAdvert"));
    Picture("cooldown");

    wolf.Restart();
    WaitForMenu(world, wolf);
    wolf.Tap("store");
    wolf.WaitToSee("01:5");
    world.clock.SkipCalendar(2h);
    wolf.WaitToTap("watchAdvert");
    wolf.Tap("Back", "Store");

    OpenRoomBrowser(wolf);
    wolf.Tap("Create room");
    ConfirmRoomCreation(wolf);
    WaitForRoomPanel(wolf);
    EXPECT_EQ(Balance(UserTree::RoomCards), "0");
}

TEST_F(StoreJourney, APackMovesBothBalances) {
    wolf.Tap("store");
    wolf.WaitToTap("Pack 1");
    wolf.Tap("Pack 1");
    Picture("buy_window");
    wolf.Tap("Confirm", "Buy window");
    wolf.WaitToSee("OK");
    Picture("not_enough_coins");
    wolf.Tap("Cancel", "Buy window");

    world.Operate({"grant", "wolf", "premium", "50"});
    wolf.WaitToTap("Pack 1");
    wolf.Tap("Pack 1");
    wolf.Tap("Confirm", "Buy window");
    const auto& texts = wolf.Find<Kestrum::Morvask2::GameManagement::MainManager>()->ui.allTexts;
    world.RunUntil([&] { return texts.roomCardTexts[0]->GetText() == "5"; });
    EXPECT_EQ(texts.morvaskCoinTexts[0]->GetText(), "10");
    EXPECT_EQ(Balance(UserTree::PremiumCoins), "10");
    Picture("bought");
}

TEST_F(StoreJourney, ALostServerCanBeAskedAgain) {
    // Fewer packs than the screen has room for.
    world.Operate({"set", "Store/Cards", R"([{"Price": 10, "Value": 1}])"});
    world.Servers().StopCloud();
    wolf.Tap("store");
    wolf.WaitToSee("The server cannot be reached", 60s);
    wolf.WaitToTap("Ask for an advert again", 60s);
    Picture("offline");
    ASSERT_TRUE(world.Servers().StartCloud());
    world.RunFor(30s);
    wolf.Tap("Ask for an advert again");
    wolf.WaitToTap("watchAdvert");
    wolf.Tap("tryAgain", "Store");
    wolf.WaitToTap("Pack 0");
    EXPECT_FALSE(wolf.CanTap("Pack 1"));
    Picture("one_pack");
}

TEST_F(StoreJourney, TheOperatorCanCloseIt) {
    world.Operate({"config", "StoreMain", "false"});
    wolf.Restart();
    WaitForMenu(world, wolf);
    wolf.Tap("store");
    wolf.WaitToSee("The store is closed");
    world.RunFor(5s);
    EXPECT_FALSE(wolf.CanTap("watchAdvert") || wolf.CanTap("Pack 0"));
    Picture("closed");
    wolf.Tap("help-circle");
    Picture("help");
}

}  // namespace
}  // namespace Testing
