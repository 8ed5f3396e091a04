// The profile panel and the change of name.

#include "game/services/gateway/db_manager.h"
#include "rules/catalogue.h"
#include "sign_in_journey.h"

namespace Testing {
namespace {

/// Whether the screen shows these texts one after the other.
bool SeesInTurn(Player& player, std::initializer_list<std::string_view> texts) {
    const std::vector<std::string> visible = player.VisibleTexts();
    // Search looks for one unbroken run, so another text between a label and its value gives
    // false. So does an empty list of texts, because its match is an empty range.
    return !std::ranges::search(visible, texts).empty();
}

TEST_F(SignInJourney, TheProfileShowsWhatTheServerHoldsNow) {
    Player& player = world.PlayerInMenu("wolf");
    // Written after the player has reached the menu, so figures kept from sign-in would fail the
    // checks below.
    Store(world, PathOf(player, UserTree::Stats), Json::parse(R"({"Kills": 7, "Headshots": 3, "Deaths": 4,
        "Sandbox": {"TaskType": {"0": 3, "1": 2, "2": 1}}, "VehicleStats": {"Landvehicles": {"1": 12}, "Helicopters": {"0": 13}}})"));
    player.Tap("Profile");
    player.WaitToTap("Change name");
    world.RunFor(1s);
    Picture(player, "profile");
    // Kills on the panel are the stored 7 plus 3 headshots, so 10; 10 over 4 deaths is 2.50; the
    // tasks are 3 + 2 + 1 = 6.
    EXPECT_TRUE(SeesInTurn(player, {"Kills", "10", "Deaths", "4", "Kills per death", "2.50", "Tasks done", "6"}));
    const std::string weaponCount = std::to_string(Item::ItemManagement::Get().weaponItems.size());
    EXPECT_TRUE(SeesInTurn(player, {"Weapons", "1/" + weaponCount}));
    EXPECT_TRUE(player.Sees("Heron"));
    player.Tap("Back");

    // A text where a count belongs has to fail the panel with a message, and the menu must then
    // offer Profile again.
    Store(world, PathOf(player, UserTree::Deaths), "many");
    player.Tap("Profile");
    player.WaitToSee("Something went wrong");
    player.WaitToTap("Profile");
}

TEST_F(SignInJourney, ANewNameIsPaidForOnlyWhenItIsGranted) {
    Player& other = world.PlayerInMenu("hawk");
    Player& player = world.PlayerInMenu("wolf");
    const Path coins = PathOf(player, UserTree::PremiumCoins);
    const auto ask = [&](std::string_view name, std::string_view answer) {
        player.Type("profileNewName", name);
        player.Tap("Confirm");
        player.WaitToSee(answer);
    };
    player.Tap("Profile");
    player.Tap("Change name");
    ask("fox", "(x2)");
    ask("a fifteen units", "(x3)");
    ask("WOLF", "That name is taken. (x4)");
    Store(world, coins, 49);
    ask("falcon", "enough coins");
    EXPECT_EQ(Stored(world, coins).AsInt(), 49);
    Picture(player, "rename");

    Store(world, coins, 120);
    // Hawk differs from the other player's name only in its capital, which must not make it a new
    // name. The refusal costs nothing: the balance stays at 120.
    ask("Hawk", "That name is taken");
    EXPECT_EQ(Stored(world, coins).AsInt(), 120);
    world.Operate({"set", Rules::Roots::UsernameChangePrice, "60"});
    // The price changed while the window was open, so this first ask is turned down without
    // payment. The second goes through at the new price: 120 - 60 leaves the 60 checked below.
    ask("<b>Falcon", "The price has changed.");
    EXPECT_EQ(Stored(world, coins).AsInt(), 120);
    ask("<b>Falcon", "From now on you are <b>falcon");
    Picture(player, "renamed");
    player.Tap("OK");
    player.Tap("Back");
    player.WaitToTap("Profile");
    player.WaitToSee("<b>falcon");
    player.WaitToSee("60");
    EXPECT_EQ(Stored(world, coins).AsInt(), 60);

    // Asked from the other player's game, so the answer cannot come from the memory of the one who
    // was renamed. The lookup needs the world to run, hence the wait before Get.
    const auto found =
        other.Inside([] { return App::Current().Start(DBManager::Instance()->GetUserDataWithUseranme("<b>falcon")); });
    world.RunUntil([&] { return found.IsReady(); });
    EXPECT_EQ(found.Get().value().userId, RecordOf(player).GetUserId());
    player.Tap("Chat ticker");
    player.WaitToTap("send");
    player.Type("chatPlaceholder", "It is me");
    player.Tap("send");
    other.WaitToSee("<b>falcon: It is me");
    // The old name is free again: a newcomer who asks for Wolf is shown as wolf.
    EXPECT_TRUE(world.PlayerInMenu("Wolf").Sees("wolf"));
}

TEST_F(SignInJourney, ClosingTheNameWindowNeitherHidesARefusalNorAllowsASecondPurchase) {
    Player& player = world.PlayerInMenu("wolf");
    const auto askAndClose = [&] {
        player.WaitToTap("Confirm");
        player.Type("profileNewName", "falcon");
        player.Tap("Confirm");
        player.Tap("Close", "Name window");
    };
    player.Tap("Profile");
    player.Tap("Change name");
    // A slow link lets the window close before the answer comes; the refusal must still be shown.
    world.network.SetConditions("wolf", {.delay = 1s});
    Store(world, PathOf(player, UserTree::PremiumCoins), 0);
    askAndClose();
    player.WaitToSee("enough coins", 5s);

    Store(world, PathOf(player, UserTree::PremiumCoins), 120);
    askAndClose();
    player.Tap("Change name");
    // The window is open again soon after the purchase was sent. RunAtMost has to use up its 5 s
    // without Confirm becoming tappable, or a second payment could follow.
    EXPECT_FALSE(world.RunAtMost([&] { return player.CanTap("Confirm"); }, 5s));
    EXPECT_TRUE(player.Sees("From now on you are falcon"));
}

TEST_F(SignInJourney, TheOtherDeviceLearnsTheNewNameRankAndFlag) {
    constexpr const char* Mail = "wolf@example.org";
    Player& phone = RegisteredInMenu(world, "phone", Mail, "wolf");
    Player& tablet = SignedInInMenu(world, "tablet", Mail);
    world.Operate({"grant", "wolf", "premium", "500"});
    const auto rename = [&](std::string_view name) {
        phone.Tap("Profile");
        phone.Tap("Change name");
        phone.Type("profileNewName", name);
        phone.Tap("Confirm");
        phone.Tap("OK");
        phone.Tap("Back");
    };
    rename("falcon");
    world.Operate({"grant", "falcon", "experience", "100"});
    phone.Tap("menuFlag");
    phone.Tap("Austria");
    tablet.WaitToSee("falcon");
    world.RunUntil([&] { return RecordOf(tablet).GetRank() == 2; });
    world.RunUntil([&] { return RecordOf(tablet).GetCountryFlag() != 0; });
    world.RunFor(5s);
    phone.Tap("Close", "Flag picker");

    // The tablet sits in a match during the second rename, so its menu must catch up on return.
    QuickPlay(world, tablet);
    rename("kestrel");
    LeaveMatch(tablet);
    WaitForMenu(world, tablet);
    tablet.WaitToSee("kestrel");
}

}  // namespace
}  // namespace Testing
