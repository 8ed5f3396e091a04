/*
 * Sends reports from a match, from the menu and from the store page, then reads the stored entries
 * to see what arrived. After a report its page is locked for a while, and the tests measure that
 * time from both sides: still locked shortly before the end, open again shortly after. The match
 * test also covers the friend requests made from the same player list. Reports are stored under
 * the id of the player who sent them.
 */
#include "game/menu/reports/report_manager.h"
#include "game/services/gateway/db_manager.h"
#include "journeys/social/social_journey.h"
#include "support/playtest/match_room.h"

namespace Testing {
namespace {

using Kestrum::Morvask2::ReportType;
using Kestrum::Morvask2::Social::ReportManager;

// Runs the world for a second first, so that a report just sent can reach the store. That second
// counts towards the lock times below.
std::vector<Snapshot> ReportsOf(Playtest& world, Player& player) {
    world.RunFor(1s);
    return Stored(world, Path("Reports") / IdOf(player)).Children();
}

ReportType TypeOf(const Snapshot& report) {
    // A missing or unreadable type becomes -1, so it cannot pass for a type numbered 0.
    return static_cast<ReportType>(report.Child("type").AsInt().value_or(-1));
}

void ExpectLocked(Player& player) {
    player.WaitToSee("your report has been sent");
    EXPECT_FALSE(player.CanTap("Send report"));
}

TEST(ReportsJourney, APlayerInAMatchIsReportedOnceAndAskedToBeAFriend) {
    Playtest world;
    MatchRoom room(world);
    Player& wolf = world.PlayerInMenu("wolf");
    Player& hawk = world.PlayerInMenu("hawk");
    // The tag in the name must appear as plain text wherever it is shown, and rows are looked up
    // by it.
    Player& otter = world.PlayerInMenu("<i>otter");
    room.EnterTogether({&wolf, &hawk, &otter});
    wolf.Tap("Options");
    Picture(world, wolf, "match_players");
    wolf.Tap("report", "hawk");
    wolf.WaitToSee("REPORT: hawk");
    wolf.Tap("Spam");
    wolf.Type("reportDetails", "Will not stop");
    Picture(world, wolf, "report_player");
    wolf.Tap("Send report");
    const std::vector<Snapshot> reports = ReportsOf(world, wolf);
    ASSERT_EQ(reports.size(), 1u);
    EXPECT_EQ(TypeOf(reports[0]), ReportType::Spam);
    EXPECT_EQ(reports[0].Child("suspicious").Text(), IdOf(hawk));
    EXPECT_EQ(reports[0].Child("descrp").Text(), "Will not stop");

    // The report on hawk must not lock the page for another player.
    wolf.Tap("report", "<i>otter");
    wolf.WaitToSee("REPORT: <i>otter");
    wolf.WaitToTap("Send report");
    wolf.Tap("Close");
    // With the second spent reading the reports, about 11 s have passed and hawk's page is still
    // locked. Five more make about 16 s, and it is open.
    world.RunFor(10s);
    wolf.Tap("report", "hawk");
    ExpectLocked(wolf);
    Picture(world, wolf, "report_sent");
    wolf.Tap("Close");
    world.RunFor(5s);
    wolf.Tap("report", "hawk");
    wolf.WaitToTap("Send report");
    wolf.Press(Engine::Key::Escape);

    wolf.Tap("addFriend", "hawk");
    world.RunUntil([&] { return Stored(world, PathOf(wolf, UserTree::SentInvites)).ChildCount() == 1; });
    // Otter opens his list before wolf asks, so both can tap without a pause and the requests may
    // cross. Both must end as friends with no incoming request left over.
    otter.Tap("Options");
    wolf.Tap("addFriend", "<i>otter");
    otter.Tap("addFriend", "wolf");
    for (Player* player : {&wolf, &otter}) {
        world.RunUntil([&] { return Stored(world, PathOf(*player, UserTree::MyFriends)).ChildCount() == 1; }, 5s);
        EXPECT_FALSE(Stored(world, PathOf(*player, UserTree::IncomingInvites)).Exists());
    }
    world.RunFor(1s);
    EXPECT_FALSE(wolf.Sees("Add friend"));

    LeaveMatch(hawk);
    world.RunUntil([&] { return !wolf.CanTap("report", "hawk"); }, 5s);
    EXPECT_FALSE(wolf.CanTap("report", "<i>otter")) << "he stands where a finger may be on its way to hawk";
    // Otter's button stays dead for a moment after the rows have moved and works again by the end
    // of this wait.
    world.RunFor(600ms);
    EXPECT_TRUE(wolf.CanTap("report", "<i>otter"));
    // The request was made during the match but is awaited only now that hawk has left it.
    hawk.WaitToSee("wolf wants to be your friend", 30s);
}

TEST(ReportsJourney, TheGeneralAndStorePagesLockApartAndWantADescriptionForOther) {
    Playtest world;
    Player& wolf = world.PlayerInMenu("wolf");
    wolf.Tap("report");
    wolf.Tap("Something else");
    // Two blanks do not count as a description, so nothing may be sent.
    wolf.Type("reportDetails", "  ");
    wolf.Tap("Send report");
    EXPECT_TRUE(ReportsOf(world, wolf).empty());
    EXPECT_TRUE(wolf.Sees("Please say in a few words"));
    Picture(world, wolf, "report_general");
    wolf.Type("reportDetails", std::string(35, 'x'));
    wolf.Tap("Send report");

    // Opens the store page from inside the game. The general page has just been used, and its lock
    // must not stop this one.
    wolf.Inside([] { ReportManager::Instance()->OpenStoreReport(); });
    wolf.Tap("I would like a refund");
    Picture(world, wolf, "report_store");
    wolf.Type("reportDetails", std::string(101, 'y'));
    wolf.Tap("Send report");
    const std::vector<Snapshot> reports = ReportsOf(world, wolf);
    ASSERT_EQ(reports.size(), 2u);
    EXPECT_EQ(TypeOf(reports[0]), ReportType::GeneralOther);
    // Of 35 letters typed here 34 are stored, and of 101 on the store page 100, so each page cuts
    // at its own length.
    EXPECT_EQ(reports[0].Child("descrp").Text(), std::string(34, 'x'));
    EXPECT_EQ(TypeOf(reports[1]), ReportType::Store_Refund);
    EXPECT_EQ(reports[1].Child("descrp").Text(), std::string(100, 'y'));

    // About 25 s after the last report the general page is still locked; six seconds later, at
    // about 31 s, it is open.
    world.RunFor(24s);
    wolf.Tap("report");
    ExpectLocked(wolf);
    wolf.Tap("Close");
    world.RunFor(6s);
    wolf.Tap("report");
    wolf.WaitToTap("Send report");
}

TEST(ReportsJourney, TheOperatorCanSwitchReportsOff) {
    Playtest world;
    // Set before wolf enters the menu, so his game meets the switch from the start.
    world.Operate({"config", "ReportService", "false"});
    Player& wolf = world.PlayerInMenu("wolf");
    wolf.Tap("report");
    wolf.WaitToSee("Reports are switched off");
    EXPECT_FALSE(wolf.CanTap("Send report"));
    Picture(world, wolf, "report_service_off");
}

}  // namespace
}  // namespace Testing
