/*
 * Plays the store as a player would, in a world with its own clock, network and server, and
 * compares what the screen says with what the server has stored. The usual path is to prepare the
 * store or a balance with an operator command, walk through tabs and windows by tapping, wait for
 * a text or button that proves the answer has come, then read the stored value. The fixture's
 * helpers build on one another's end state: a product has to be open before it can be bought, and
 * owned before it can be worn. Links are delayed or cut and servers stopped at chosen moments, so
 * the order of those steps is what such a test is about.
 */
#include <gtest/gtest.h>

#include "engine/mesh/image.h"
#include "engine/ui/text.h"
#include "game/menu/shell/main_manager.h"
#include "game/menu/store/featured_product_entry.h"
#include "game/services/character/player_visiual_manager.h"
#include "server/host/host.h"
#include "support/playtest/menu_steps.h"
#include "support/playtest/observations.h"
#include "support/playtest/room_steps.h"

namespace Testing {
namespace {

using namespace Engine;
using Kestrum::Morvask2::Store::FeaturedProductEntry;

// GoogleTest builds a new fixture for each test, so balances, purchases and network conditions do
// not carry over from one to the next.
class StoreJourney : public testing::Test {
protected:
    // Lets half a second of the world's time pass before the screenshot, which gives windows time
    // to settle. Tests that count seconds have to include it.
    void Picture(const std::string& name) {
        world.RunFor(500ms);
        wolf.Screenshot("store/" + name);
    }
    void OpenCards() {
        wolf.Tap("store");
        wolf.WaitToTap("Cards Tab");
        wolf.Tap("Cards Tab");
    }
    /// Opens a product from the featured ones.
    void OpenProduct(const std::string& name) {
        // The store has to be open on its featured products. "Back" can be tapped once the product
        // is open, and that ends the wait.
        wolf.WaitToTap(name);
        wolf.Tap(name);
        wolf.WaitToTap("Back", 30s);
    }
    // Returns as soon as the purchase is confirmed, without waiting for the answer. The caller has
    // to wait for what it expects: "equip" after a success, "not available" after a refusal.
    void Buy() {
        wolf.WaitToTap("Buy product");
        wolf.Tap("Buy product");
        wolf.Tap("Confirm", "Buy window");
    }
    void Equip() {
        wolf.Tap("equip");
        // Otherwise "not equipped yet" would pass for "Equipped".
        world.RunUntil([&] { return !wolf.Sees("not equipped yet"); });
        wolf.WaitToSee("Equipped");
    }
    // Reads the server's stored value and not the one on the screen. It comes as text, so amounts
    // are compared with strings such as "5", and it serves for worn items as well as for money.
    std::string Balance(const Path& route) { return Stored(world, PathOf(wolf, route)).Text(); }

    Playtest world;
    // Has to stay below the world, because members are initialised in the order of their
    // declaration and this one is taken from it.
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
    // With half a second for each picture, Escape comes 1 + 5 + 5 + 1.5 = 12.5 seconds into the
    // advert, while it still runs. The second viewing gets 20 seconds, which see it through to the
    // reward.
    world.RunFor(1s);
    Picture("advert_1");
    world.RunFor(5s);
    Picture("advert_2");
    world.RunFor(5s);
    Picture("advert_3");
    wolf.Press(Key::Escape);

    // An advert that is closed early gives nothing, and can be watched again.
    wolf.WaitToTap("watchAdvert");
    wolf.Tap("watchAdvert");
    world.RunFor(20s);
    // The seconds are left out, so any moment within the first minute of the two hours' wait will
    // do.
    wolf.WaitToSee("01:59:");
    EXPECT_EQ(Balance(UserTree::RoomCards), "1");
    EXPECT_FALSE(wolf.CanTap("watchAdvert"));
    Picture("cooldown");

    // After a restart the countdown has to come from what was stored, not from the memory of the
    // client. Less than two hours are left by then, so skipping two hours is enough to end it.
    wolf.Restart();
    WaitForMenu(world, wolf);
    OpenCards();
    wolf.WaitToSee("01:5");
    world.clock.SkipCalendar(2h);
    wolf.WaitToTap("watchAdvert");
    wolf.Tap("Back", "Store");

    // The same steps that were refused at the start now lead into a room, and the one card is
    // spent: 1 - 1 = 0.
    OpenRoomBrowser(wolf);
    wolf.Tap("Create room");
    ConfirmRoomCreation(wolf);
    WaitForRoomPanel(wolf);
    EXPECT_EQ(Balance(UserTree::RoomCards), "0");
}

TEST_F(StoreJourney, APackMovesBothBalances) {
    OpenCards();
    wolf.WaitToTap("Pack 1");
    wolf.Tap("Pack 1");
    Picture("buy_window");
    wolf.Tap("Confirm", "Buy window");
    wolf.WaitToSee("You do not have enough coins.");
    Picture("not_enough_coins");
    wolf.Tap("Cancel", "Buy window");

    // Both balances end at 5, for different reasons: 50 coins less the raised price of 45 leave 5,
    // and the pack holds 5 cards.
    world.Operate({"grant", "wolf", "premium", "50"});
    wolf.WaitToTap("Pack 1");
    wolf.Tap("Pack 1");
    // The price changes while the window still shows the old one. The first confirmation is
    // refused and takes nothing; the second, in the same window, accepts 45.
    world.Operate({"set", "Store/Cards/1/Price", "45"});
    wolf.Tap("Confirm", "Buy window");
    wolf.WaitToSee("The price has changed.");
    EXPECT_EQ(Balance(UserTree::PremiumCoins), "50");
    wolf.Tap("Confirm", "Buy window");
    const auto& texts = wolf.Find<Kestrum::Morvask2::GameManagement::MainManager>()->ui.allTexts;
    // Waits for the number on the screen, not just the stored one, so that the coin text can be
    // read right after it.
    world.RunUntil([&] { return texts.roomCardTexts[0]->GetText() == "5"; });
    EXPECT_EQ(texts.morvaskCoinTexts[0]->GetText(), "5");
    EXPECT_EQ(Balance(UserTree::PremiumCoins), "5");
    Picture("bought");
}

/// A player who has not seen the pack's cards tries again, and one who has seen them wants more.
TEST_F(StoreJourney, APackWhoseAnswerWasLostIsNotPaidTwice) {
    // Of 200 coins the first round takes 40 and leaves 160, since trying again is not paid for.
    // The second takes 40 twice, as the player wants another pack, and leaves 80.
    constexpr int Price = 40;
    world.Operate({"grant", "wolf", "premium", "200"});
    OpenCards();
    const auto coins = [&] { return StoredNumber(world, wolf, UserTree::PremiumCoins); };
    const auto choose = [&] {
        wolf.WaitToTap("Pack 1");
        wolf.Tap("Pack 1");
    };
    const auto& cards = wolf.Find<Kestrum::Morvask2::GameManagement::MainManager>()->ui.allTexts.roomCardTexts[0];
    // The delay leaves time between the moment the server stores the purchase and the moment its
    // answer arrives. Without it the answer could be there before the link is cut.
    world.network.SetConditions({.delay = 300ms});
    for (const bool hasSeenThem : {false, true}) {
        const int before = coins();
        choose();
        wolf.Tap("Confirm", "Buy window");
        world.RunUntil([&] { return coins() == before - Price; });
        world.network.Cut("wolf");
        wolf.WaitToSee("Something went wrong", 60s);
        // The first time, the pack is chosen again while the link is still down, before the new
        // cards can show. The second time, it is chosen after the card count on the screen has
        // caught up with the stored one.
        if (!hasSeenThem) {
            choose();
        }
        world.network.Restore("wolf");
        world.RunUntil([&] { return cards->GetText() == Balance(UserTree::RoomCards); });
        world.RunFor(5s);
        if (hasSeenThem) {
            choose();
        }
        wolf.Tap("Confirm", "Buy window");
        wolf.WaitToTap("Pack 1");
        EXPECT_EQ(coins(), before - (hasSeenThem ? 2 : 1) * Price);
    }
}

TEST_F(StoreJourney, APackWhoseAnswerWasLostIsFoundOnceTheLinkIsBack) {
    world.Operate({"grant", "wolf", "premium", "100"});
    OpenCards();
    wolf.WaitToTap("Pack 1");
    wolf.Tap("Pack 1");
    world.network.SetConditions({.delay = 300ms});
    wolf.Tap("Confirm", "Buy window");
    // Five stored cards prove that the purchase is done, while its answer is still held back by
    // the delay of 300 ms. The cloud is stopped at that point, so the client has to find out for
    // itself after the restart.
    world.RunUntil([&] { return Balance(UserTree::RoomCards) == "5"; });
    world.network.Kill("server", [&] { world.Servers().StopCloud(); });
    ASSERT_TRUE(world.Servers().StartCloud());
    wolf.WaitToTap("Pack 1");
    world.RunFor(500ms);
    EXPECT_FALSE(wolf.Sees("Something went wrong"));
}

TEST_F(StoreJourney, ALostServerCanBeAskedAgain) {
    // Fewer packs than the screen has room for.
    world.Operate({"set", "Store/Cards", R"([{"Price": 10, "Value": 1}])"});
    world.Servers().StopCloud();
    OpenCards();
    wolf.WaitToSee("The server cannot be reached", 60s);
    wolf.WaitToTap("Ask for an advert again", 60s);
    Picture("offline");
    ASSERT_TRUE(world.Servers().StartCloud());
    world.RunFor(30s);
    // The advert, the packs and the featured products are each asked for again with a button of
    // their own, so the test presses all three.
    wolf.Tap("Ask for an advert again");
    wolf.WaitToTap("watchAdvert");
    wolf.Tap("tryAgain", "Store");
    wolf.WaitToTap("Pack 0");
    EXPECT_FALSE(wolf.CanTap("Pack 1"));
    Picture("one_pack");

    wolf.Tap("Featured Tab");
    wolf.WaitToTap("tryAgain");
    Picture("featured_offline");
    wolf.Tap("tryAgain");
    wolf.WaitToSee("Quiet Tiger");

    // Once they are loaded, the products need no server.
    wolf.Tap("Back", "Store");
    world.Servers().StopCloud();
    wolf.Tap("store");
    // One second, where the failure above was given up to 60, so the products have to come from
    // what the client already holds.
    wolf.WaitToSee("Quiet Tiger", 1s);
    wolf.WaitToSee("100/0");
}

TEST_F(StoreJourney, EveryFeaturedProductIsShownOnItsStage) {
    wolf.Tap("store");
    wolf.WaitToSee("Quiet Tiger");
    Picture("featured");
    EXPECT_TRUE(wolf.Sees("[Vehicle]"));
    // The tile to open and the name of its picture. The first pair sets the type for the rest of
    // the list, with plain character pointers in it, hence the std::string around the prefix
    // below.
    for (const auto& [tile, picture] : {std::pair("VK-4 Carbine", "weapon_skin"),
                                        {"Combat Uniform (Tiger)", "gear"},
                                        {"Quiet Tiger", "weapon_set"},
                                        {"Desert Kit", "soldier_set"},
                                        {"Halvik DMR", "weapon"},
                                        {"Adder", "vehicle"},
                                        {"Drover", "vehicle_skin"}}) {
        OpenProduct(tile);
        Picture(std::string("product_") + picture);
        wolf.Tap("Back");
    }
    wolf.Tap("Store guest notice");
    wolf.WaitToTap("Link e-mail");
}

TEST_F(StoreJourney, WhatIsTakenAndBoughtIsWornFromThenOn) {
    // The carbine's skin is free and the set costs 285 - 165 = 120, so the uniform has to be paid
    // from the remaining 165.
    world.Operate({"grant", "wolf", "premium", "285"});
    wolf.Tap("store");
    OpenProduct("VK-4 Carbine");
    wolf.Tap("getFree");
    wolf.WaitToSee("not equipped yet");
    wolf.WaitToTap("equip");
    Equip();
    wolf.Tap("Back");
    wolf.WaitToTap("VK-4 Carbine");
    EXPECT_FALSE(wolf.Sees("Free"));
    OpenProduct("Quiet Tiger");
    Buy();
    wolf.WaitToTap("equip");
    Picture("set_owned");
    Equip();
    Picture("set_equipped");
    EXPECT_EQ(Balance(UserTree::PremiumCoins), "165");
    EXPECT_EQ(Balance(UserTree::Primary), "1");
    EXPECT_EQ(Stored(world, "Store/Featured/3-quiet-tiger/salecount").AsInt(), 1);

    wolf.Tap("Back");
    OpenProduct("Combat Uniform (Tiger)");
    Buy();
    wolf.WaitToTap("equip");
    wolf.Tap("Back");
    wolf.WaitToSee("100/1");
    // What is owned stays on show: these are as many tiles as the seven products opened in the
    // test above.
    EXPECT_EQ(wolf.FindAll<FeaturedProductEntry>().size(), 7u);
    wolf.Tap("Back", "Store");
    Picture("lobby_with_the_set");

    wolf.Tap("Equipment");
    wolf.WaitToSee("Field Fatigues");
    wolf.ScrollTo("Combat Uniform (Tiger)");  // listed for its owners only
    wolf.Tap("Weapon");
    Picture("weapon_tab_with_the_set");
    wolf.Restart();
    WaitForMenu(world, wolf);
    Picture("lobby_after_a_restart");
    QuickPlay(world, wolf, "Karst Depot");
    wolf.Tap("Deploy");
    wolf.WaitToTap("Options");
    Picture("match_with_the_set");
}

TEST_F(StoreJourney, GearIsWornHoweverSoonThePlayerGoesOn) {
    using Kestrum::Morvask2::GameManagement::MainManager;
    using Kestrum::Morvask2::Item::SoldierItemType;
    using Kestrum::Morvask2::Item::StartingSuit;
    world.Operate({"grant", "wolf", "premium", "300"});
    wolf.Tap("store");
    OpenProduct("Combat Uniform (Tiger)");
    Buy();
    wolf.WaitToTap("equip");
    for (const bool looksAtAWeapon : {false, true}) {
        // Puts the starting suit back before the restart, so each round begins with the uniform
        // owned but not worn.
        Store(world, PathOf(wolf, UserTree::Suit), StartingSuit);
        wolf.Restart();
        WaitForMenu(world, wolf);
        wolf.Tap("store");
        OpenProduct("Combat Uniform (Tiger)");
        wolf.WaitToTap("equip");
        // Slows the link just before the tap, so that the player has left the product when the
        // answer comes. It is reset at the end of the round, or the next restart would be slow
        // too.
        world.network.SetConditions(wolf.Name(), {.delay = 500ms});
        wolf.Tap("equip");
        wolf.Tap("Back");
        if (looksAtAWeapon) {
            wolf.Tap("Halvik DMR");
            world.RunFor(3s);
            wolf.Tap("Back");
        }
        world.RunFor(3s);
        wolf.Tap("Back", "Store");
        world.RunFor(1s);
        const int worn = wolf.Find<MainManager>()->lobbySoldier->Current(SoldierItemType::Suit);
        EXPECT_EQ(std::to_string(worn), Balance(UserTree::Suit)) << looksAtAWeapon;
        // Without this the comparison above would also hold if the uniform had reached neither the
        // soldier nor the store.
        EXPECT_NE(worn, StartingSuit);
        world.network.SetConditions(wolf.Name(), {});
    }
}

TEST_F(StoreJourney, TheOperatorPublishesForADay) {
    // The extra fields follow a comma inside the object, so they must not be empty. They may
    // repeat a key: "0-week" gives "contenttype" and "content" again, and the later values are the
    // ones expected on the screen.
    const auto publish = [&](const std::string& id, const std::string& more) {
        world.Operate(
            {"feature", id,
             R"({"contenttype": 0, "content": {"item": 15}, "price": 5, "bannerLocation": "sale.png", )" + more + "}"});
    };
    ASSERT_TRUE(Image(336, 168, {200, 120, 40, 255}).SavePng(world.ServerFolder() / "files/sale.png"));
    publish("0-hour", R"("saletype": 1, "endtime": "1h")");
    publish("0-week", R"("saletype": 1, "endtime": "12d", "contenttype": 2, "content": {"item": 2})");
    publish("0-elsewhere", R"("region": 9, "contenttype": 2, "content": {"item": 3})");
    publish("0-later", R"("version": "99.0", "contenttype": 2, "content": {"item": 4})");
    world.Operate({"news", "9", R"({"titleTR": "Indirim", "titleEN": "Helmet <b>sale</b>", "infoTR": "Bugun",
                                    "infoEN": "Today only", "newsType": 1, "gameLink": 1, "bannerLocation": "sale.png"})"});
    wolf.Restart();
    WaitForMenu(world, wolf);
    wolf.WaitToTap("Helmet <b>sale</b>", 90s);
    Picture("news");
    wolf.Tap("Helmet <b>sale</b>");
    // One hour reads as fifty-odd minutes by now, and twelve days are rounded up to two weeks. The
    // products for another region and for version 99.0 must not show.
    wolf.WaitToSee("00:5");
    EXPECT_TRUE(wolf.Sees("2 wk"));
    EXPECT_FALSE(wolf.Sees("Vesper 57") || wolf.Sees("Tarvos LM5"));
    Picture("limited_sales");

    // The price rises while the player looks at the old one.
    world.Operate({"grant", "wolf", "premium", "100"});
    OpenProduct("Skarn 9");
    world.Operate({"set", "Store/Featured/0-week/price", "9"});
    Buy();
    wolf.WaitToSee("not available");
    Picture("price_changed");
    EXPECT_EQ(Balance(UserTree::PremiumCoins), "100");
    // The refusal took nothing, so 100 coins are left. Buying again makes sense once the new price
    // is on the screen, as exactly one text that is "9" and nothing more; then 100 - 9 = 91
    // remain.
    world.RunUntil([&] { return std::ranges::count(wolf.VisibleTexts(), "9") == 1; });
    Buy();
    wolf.WaitToTap("equip");
    EXPECT_EQ(Balance(UserTree::PremiumCoins), "91");
    wolf.Tap("Back");

    world.clock.SkipCalendar(1h);
    world.RunUntil([&] { return !wolf.Sees("Combat Helmet (Olive)"); });

    // A missing picture hides neither the other products nor the news.
    std::filesystem::remove(world.ServerFolder() / "files/sale.png");
    wolf.Restart();
    WaitForMenu(world, wolf);
    wolf.WaitToTap("Helmet <b>sale</b>", 90s);
    wolf.Tap("Helmet <b>sale</b>");
    wolf.WaitToSee("Skarn 9");
}

TEST_F(StoreJourney, TheOperatorCanCloseIt) {
    // Closes the featured products but not the cards, whose packs can still be tapped. "StoreMain"
    // further down closes both.
    world.Operate({"config", "StoreFeatured", "false"});
    world.Operate({"config", "BannerSlide", "false"});
    wolf.Restart();
    WaitForMenu(world, wolf);
    EXPECT_FALSE(wolf.Sees("The store is open"));
    wolf.Tap("store");
    wolf.WaitToSee("The store is closed");
    wolf.Tap("Cards Tab");
    wolf.WaitToTap("Pack 0");

    world.Operate({"config", "StoreMain", "false"});
    wolf.Restart();
    WaitForMenu(world, wolf);
    wolf.Tap("store");
    wolf.WaitToSee("The store is closed");
    world.RunFor(5s);
    Picture("closed");
    wolf.Tap("Cards Tab");
    // Packs and adverts could appear late, so they get five seconds before their absence is
    // checked.
    world.RunFor(5s);
    EXPECT_FALSE(wolf.CanTap("watchAdvert") || wolf.CanTap("Pack 0"));
    wolf.Tap("help-circle");
    Picture("help");
}

}  // namespace
}  // namespace Testing
