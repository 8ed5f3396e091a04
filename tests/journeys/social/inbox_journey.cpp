/*
 * Plays through the mail inbox as a player sees it: wolf taps and reads the screen while mails
 * come from operator commands or are written straight into the stored inbox. The fixture gives
 * every test a new world with wolf already in the menu, and the tests open the inbox by tapping
 * its button. What the screen shows is compared with the stored tree where the two could differ,
 * as after a deletion and a restart. Time moves only as the test lets it, by running the world or
 * by skipping the calendar.
 */
#include "engine/ui/widgets/scroll_view.h"
#include "game/menu/inbox/inbox_list_entry.h"
#include "game/menu/inbox/inbox_manager.h"
#include "journeys/social/social_journey.h"
#include "rules/clan_rules.h"
#include "support/playtest/clan_steps.h"

namespace Testing {
namespace {

class InboxJourney : public testing::Test {
protected:
    Snapshot Inbox() { return Stored(world, PathOf(wolf, UserTree::Inbox)); }
    float HeightOf(std::string_view row) { return wolf.PointOf(row).y; }

    // Has to stand before wolf: members are initialised in the order of their declaration, and
    // wolf is a reference to a player this world creates.
    Playtest world;
    Player& wolf = world.PlayerInMenu("wolf");
};

TEST_F(InboxJourney, AMailArrivesIsReadAndDeleted) {
    EXPECT_FALSE(Shows(wolf, "Mail marker"));
    wolf.Tap("inbox");
    wolf.WaitToSee("No mail yet");
    Picture(world, wolf, "inbox_empty");
    wolf.Tap("Back", "Inbox");

    world.Operate({"mail", "wolf", "0"});
    world.RunUntil([&] { return Shows(wolf, "Mail marker"); });
    Picture(world, wolf, "inbox_marker");
    wolf.Tap("inbox");
    wolf.WaitToSee("Welcome, soldier");
    // Puts a day between the two send times, so that their order is beyond doubt: the later mail
    // must have the larger y, which is the higher place in the list.
    world.clock.SkipCalendar(24h);
    world.Operate({"mail", "wolf", "Your lost rifle", "We have put it back.\nGood hunting!"});
    wolf.WaitToSee("Your lost rifle");
    EXPECT_GT(HeightOf("Your lost rifle"), HeightOf("Welcome, soldier"));
    Picture(world, wolf, "inbox_list");

    wolf.Tap("Your lost rifle");
    wolf.WaitToSee("We have put it back.");
    EXPECT_TRUE(wolf.Sees("Support team | "));
    Picture(world, wolf, "inbox_support_mail");
    // A mail that arrives meanwhile is there when this one is closed.
    world.Operate({"mail", "wolf", "2"});
    // Gives the new mail time to arrive while another is open; the text that was being read must
    // still be there afterwards.
    world.RunFor(1s);
    EXPECT_TRUE(wolf.Sees("We have put it back."));
    wolf.Press(Engine::Key::Escape);
    wolf.Tap("Warning");
    wolf.WaitToSee("play fair");
    Picture(world, wolf, "inbox_warning");
    wolf.Tap("deleteMail");
    wolf.WaitToSee("Welcome, soldier");
    EXPECT_FALSE(wolf.Sees("Warning"));
    wolf.Tap("Welcome, soldier");
    wolf.WaitToSee("Call your friends");
    Picture(world, wolf, "inbox_welcome");
    wolf.Tap("settings");
    wolf.Tap("Audio Tab");
    wolf.Press(Engine::Key::Escape);
    world.RunFor(500ms);
    EXPECT_TRUE(wolf.Sees("Call your friends"));
    // The warning is deleted and the other two mails have been opened, so nothing unread is left
    // and the marker has to go.
    world.RunUntil([&] { return !Shows(wolf, "Mail marker"); });

    wolf.Restart();
    WaitForMenu(world, wolf);
    // Without this second the check for a missing marker could pass merely because the inbox had
    // not been loaded yet.
    world.RunFor(1s);
    EXPECT_FALSE(Shows(wolf, "Mail marker"));
    wolf.Tap("inbox");
    wolf.WaitToSee("Your lost rifle");
    Picture(world, wolf, "inbox_all_read");
    // Three mails were sent and the warning was deleted, which leaves two; reading a mail must not
    // remove it.
    EXPECT_EQ(Inbox().ChildCount(), 2);

    // The operator deletes the mails while one is open.
    wolf.Tap("Your lost rifle");
    // Storing null removes the whole inbox under the open mail, and the screen must fall back to
    // the empty list by itself.
    Store(world, PathOf(wolf, UserTree::Inbox), nullptr);
    wolf.WaitToSee("No mail yet");
    world.Operate({"mail", "wolf", "1"});
    wolf.Tap("Your report was dealt with");
    wolf.WaitToSee("looked into your report");
}

TEST_F(InboxJourney, HostileAndFaultyMailsDoNoHarm) {
    world.Operate({"mail", "wolf", "<size=400>Big</size>", "<color=#FF0000>Red <br> " + std::string(300, 'W')});
    // Every entry breaks the expected form differently: a bare number, no SentTime, an object as
    // subject, text in IsRead with a number as subject, an unknown contenttype, and an empty
    // content. Only "No time" and "Strange" are required to stay hidden; the list must survive the
    // rest and still open the good mail.
    const Engine::Json faulty = Engine::Json::parse(R"({
        "a": 7,
        "b": {"contenttype": 1, "IsRead": 0, "subject": "No time", "content": "x"},
        "c": {"contenttype": 1, "IsRead": 0, "SentTime": 5, "subject": {"deep": 1}, "content": "x"},
        "d": {"contenttype": 0, "IsRead": "new", "SentTime": 5, "subject": 1},
        "e": {"contenttype": 9, "IsRead": 0, "SentTime": 5, "subject": "Strange", "content": "x"},
        "f": {"contenttype": 2, "IsRead": 0, "SentTime": 5, "subject": {"name": "wolf"}, "content": ""}})");
    for (const auto& [key, mail] : faulty.items()) {
        Store(world, PathOf(wolf, UserTree::Inbox) / key, mail);
    }
    wolf.Tap("inbox");
    wolf.WaitToSee("<size=400>Big</size>");
    EXPECT_FALSE(wolf.Sees("No time") || wolf.Sees("Strange"));
    Picture(world, wolf, "inbox_hostile_list");
    wolf.Tap("<size=400>Big</size>");
    wolf.WaitToSee("<color=#FF0000>Red <br>");
    Picture(world, wolf, "inbox_hostile_mail");
}

TEST_F(InboxJourney, ALongListKeepsItsPlaceAndEachMailStartsAtItsTop) {
    std::string text;
    // Forty lines make the mail taller than its window, so there is something to scroll.
    for (int line = 1; line <= 40; ++line) {
        text += fmt::format("Line {}\n", line);
    }
    // Counting from 10 to 29 keeps one subject from being part of another, as "Number 1" would be
    // of "Number 12".
    for (int number = 10; number < 30; ++number) {
        world.Operate({"mail", "wolf", fmt::format("Number {}", number), text});
    }
    const auto position = [&] {
        return wolf.Find<Kestrum::Morvask2::Inbox::InboxManager>()->ui.inboxContentUI.scroll->Position();
    };
    wolf.Tap("inbox");
    wolf.WaitToSee("Number 29");
    wolf.ScrollTo("Number 12");
    wolf.Tap("Number 12");
    world.RunFor(500ms);
    wolf.DragAt({640, 200}, {640, 400});
    EXPECT_GT(position(), 0);
    Picture(world, wolf, "inbox_long_mail");
    wolf.Press(Engine::Key::Escape);
    Picture(world, wolf, "inbox_long_list");
    // The row can be tapped without scrolling again, so the list came back where it was left.
    EXPECT_TRUE(wolf.CanTap("Number 12"));
    wolf.Tap("Number 12");
    world.RunFor(500ms);
    // The same mail was left at a position above 0, so a view that kept its old offset would fail
    // here.
    EXPECT_EQ(position(), 0);
}

TEST_F(InboxJourney, AClanThatKeepsInvitingLeavesTimeToOpenAMail) {
    StoreClan(world, "pack", {&world.PlayerInMenu("hawk")});
    world.Operate({"mail", "wolf", "0"});
    wolf.Tap("inbox");
    wolf.WaitToSee("Welcome, soldier");
    // Even numbers store an invitation and odd ones remove it: 0 adds, 1 takes away, 2 adds again.
    // The list must follow such changes, hence at least two listings, but not so often that its
    // rows are replaced under a finger, hence at most six.
    const int listings = CountListings<Kestrum::Morvask2::Inbox::InboxListEntry>(world, wolf, [&](int number) {
        const Engine::Json mail = Kestrum::Morvask2::Clan::InvitationMail("hawk", number);
        Store(world, PathOf(wolf, UserTree::Inbox) / "pack", number % 2 == 0 ? mail : Engine::Json());
    });
    EXPECT_GE(listings, 2);
    EXPECT_LE(listings, 6);
    world.RunFor(5s);
    wolf.Tap("Welcome, soldier");
    wolf.WaitToTap("deleteMail");
    wolf.Tap("deleteMail");
    world.RunUntil([&] { return !wolf.Sees("Welcome, soldier"); }, 1s);
}

TEST_F(InboxJourney, ARefreshWithoutTheServerSaysSoAndCanBeRepeated) {
    world.Operate({"mail", "wolf", "0"});
    wolf.Tap("inbox");
    wolf.WaitToSee("Welcome, soldier");
    // The first refresh runs with the server up, so the error after the second can only come from
    // the stopped cloud.
    wolf.Tap("refresh");
    wolf.WaitToSee("Welcome, soldier");
    world.Servers().StopCloud();
    wolf.Tap("refresh");
    wolf.WaitToSee("The server cannot be reached");
    Picture(world, wolf, "inbox_offline");
    ASSERT_TRUE(world.Servers().StartCloud());
    world.RunFor(10s);
    wolf.Tap("refresh");
    wolf.WaitToSee("Welcome, soldier");
}

}  // namespace
}  // namespace Testing
