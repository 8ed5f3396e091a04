// Taps twice on the same place, where the first tap has brought up something else.
#include <gtest/gtest.h>

#include "game/menu/shell/main_manager.h"
#include "support/playtest/clan_steps.h"
#include "support/playtest/menu_steps.h"
#include "support/playtest/observations.h"

namespace Testing {
namespace {

using Engine::Json;

class DoubleTaps : public testing::Test {
protected:
    // The point is read once, before the first tap, so the second tap lands on the same spot
    // whatever lies there by then. Tapping by name again would look the target up anew. The 250 ms
    // let the first tap take effect, and the last second lets the outcome settle before the caller
    // checks it.
    void TapTwice(std::string_view target) {
        wolf.WaitToTap(target);
        world.RunFor(1s);
        const Engine::Vec2 point = wolf.PointOf(target);
        wolf.TapAt(point);
        world.RunFor(250ms);
        wolf.TapAt(point);
        world.RunFor(1s);
    }

    Playtest world;
    Player& wolf = world.PlayerInMenu("wolf");
};

TEST_F(DoubleTaps, BuyNothing) {
    world.Operate({"grant", "wolf", "premium", "5000"});
    const auto coins = [&] { return StoredNumber(world, wolf, UserTree::PremiumCoins); };
    wolf.Tap("store");
    wolf.Tap("Cards Tab");
    TapTwice("Pack 2");
    // Had the second tap confirmed the purchase, the coins would already be below 5000. The
    // deliberate confirmation that follows shows that buying does work, so this check cannot pass
    // merely because nothing can be bought.
    EXPECT_EQ(coins(), 5000);
    wolf.Tap("Confirm", "Buy window");
    world.RunUntil([&] { return coins() < 5000; });
}

TEST_F(DoubleTaps, LeadNoFurther) {
    for (const char* way : {"settings", "friends", "Play"}) {
        wolf.Tap(way);
        TapTwice("Back");
        // The first tap on "Back" returns to the lobby, so the second falls on whatever the lobby
        // has at that spot, and must not open it.
        EXPECT_EQ(wolf.Find<Kestrum::Morvask2::GameManagement::MainManager>()->currentActivePanel, "Lobby") << way;
    }
    wolf.Tap("store");
    wolf.WaitToTap("VK-4 Carbine");
    wolf.Tap("VK-4 Carbine");
    TapTwice("getFree");
    wolf.WaitToTap("equip");
}

TEST_F(DoubleTaps, AnswerOneAtATime) {
    StoreClan(world, "wolves", {&wolf});
    const Path invitations = PathOf(wolf, UserTree::OperationInvites);
    const Path friendRequests = PathOf(wolf, UserTree::IncomingInvites);
    const Path clanRequests = "ClanDataPrivate/wolves/Requests/Incoming";
    const Json now = world.clock.UnixMilliseconds();
    for (const char* name : {"hawk", "lynx", "otter"}) {
        Store(world, Path("Users") / name / "1-PublicProfile",
              {{"Username", name}, {"Experience", 0}, {"isOnline", 1}});
        Store(world, friendRequests / name, now);
        Store(world, clanRequests / name, now);
    }
    for (const char* room : {"200001", "200002", "200003"}) {
        Store(world, invitations / room, {{"Sender", "hawk"}, {"SentTime", now}});
    }
    // Each list starts with three entries, so there is still something for a stray second tap to
    // answer: one answer leaves 2, two would leave 1. The count is unsigned, so the list must not
    // be empty beforehand.
    const auto expectOneAnswer = [&](const Path& list, std::string_view button) {
        const std::size_t before = Stored(world, list).ChildCount();
        TapTwice(button);
        EXPECT_EQ(Stored(world, list).ChildCount(), before - 1) << button;
    };

    wolf.Tap("invitations");
    expectOneAnswer(invitations, "Reject");
    wolf.Tap("Close", "Invitation tab");
    wolf.Tap("friends");
    wolf.Tap("Requests Tab");
    expectOneAnswer(friendRequests, "rejectFriend");
    wolf.Tap("Back");
    wolf.Tap("clan");
    wolf.Tap("Requests Tab");
    expectOneAnswer(clanRequests, "Decline request");
}

}  // namespace
}  // namespace Testing
