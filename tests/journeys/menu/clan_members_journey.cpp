// Tests the clan panel of players who are in a clan.

#include "game/menu/clan/clan_invite_entry.h"
#include "game/menu/clan/clan_member_entry.h"
#include "game/services/gateway/clan_gateway.h"
#include "game/services/gateway/db_manager.h"
#include "server/host/host.h"
#include "support/playtest/clan_steps.h"
#include "support/playtest/menu_steps.h"
#include "support/playtest/observations.h"

namespace Testing {
namespace {

using Kestrum::Morvask2::DBManager;
using Kestrum::Morvask2::Clan::ClanInviteEntry;

// The fixture puts two players, wolf and hawk, into the main menu of one shared world. It stores
// no clan, so each test begins by storing "wolves" with the members it needs. Most steps go
// through taps and visible texts. Stored records are written or read directly where a screen would
// be too slow or would prove too little.
class ClanMembersJourney : public testing::Test {
protected:
    // Needs a player who stands in the main menu, because the first tap does not wait for its
    // button. The tab is waited for, as the panel may still be loading its clan.
    void OpenTab(Player& player, std::string_view tab) {
        player.Tap("clan");
        player.WaitToTap(tab);
        player.Tap(tab);
    }

    /// Takes a picture once the notices have gone.
    void Picture(Player& player, const std::string& name) {
        world.RunFor(4s);
        player.Screenshot("clan/" + name);
    }

    /// Invites a player from the open clan panel.
    void Invite(Player& player, std::string_view name) {
        // Needs an open clan panel and a player who may invite. It ends on the Requests tab with
        // the search window closed, so a test can invite again or look at the list right away.
        player.Tap("Requests Tab");
        player.Tap("Invite a player");
        player.Type("friendSearchName", name);
        player.Press(Engine::Key::Enter);
        player.WaitToTap("Send clan invitation");
        player.Tap("Send clan invitation");
        player.WaitToSee("Done");
        player.Tap("Close");
    }

    // Reads the stored record and not the screen. The text is empty for a player without a clan,
    // which is what the tests compare with after a decline, a kick or a departure.
    std::string ClanOf(Player& player) { return Stored(world, PathOf(player, UserTree::Clan)).Text(); }
    // Looks only in "wolves". A missing role comes back as -1, so a player who is not a member
    // can't be mistaken for one who holds role 0.
    int RoleOf(Player& player) {
        return Stored(world, Path("ClanDataPublic/wolves/Members") / IdOf(player) / "Role").AsInt().value_or(-1);
    }

    // Must stay above wolf and hawk: members are initialised in the order of their declaration,
    // and both references are taken from this world.
    Playtest world;
    Player& wolf = world.PlayerInMenu("wolf");
    Player& hawk = world.PlayerInMenu("hawk");
};

// One invitation after another is withdrawn, declined and accepted. Each part ends by waiting
// until the open invitation is gone, so that the next one starts from an empty list.
TEST_F(ClanMembersJourney, InvitationsAreWithdrawnDeclinedAndAccepted) {
    StoreClan(world, "wolves", {&wolf});
    OpenTab(wolf, "Requests Tab");
    wolf.WaitToSee("No invitation is open");
    Picture(wolf, "requests_empty");
    wolf.Tap("Invite a player");
    // The capitals are deliberate: the search has to recognise wolf's own name whatever its case.
    wolf.Type("friendSearchName", "WOLF");
    wolf.Press(Engine::Key::Enter);
    wolf.WaitToSee("That is your own name");
    wolf.Type("friendSearchName", "nobody");
    wolf.Press(Engine::Key::Enter);
    wolf.WaitToSee("No such account");
    wolf.Type("friendSearchName", "hawk");
    wolf.Press(Engine::Key::Enter);
    wolf.WaitToTap("Send clan invitation");
    Picture(wolf, "invite_player");
    wolf.Tap("Send clan invitation");
    wolf.WaitToSee("Done");
    wolf.Tap("Close");
    wolf.WaitToTap("Withdraw invitation");
    Picture(wolf, "invited");

    hawk.Tap("inbox");
    hawk.WaitToSee("Clan invitation (Iron Wolves)");
    Picture(hawk, "inbox_invitation");
    hawk.Tap("Clan invitation (Iron Wolves)");
    hawk.WaitToSee("[IW]");
    Picture(hawk, "inbox_invitation_open");
    // hawk still has the message open when it is withdrawn. His screen has to fall back to the
    // empty inbox by itself, without a tap of his.
    wolf.Tap("Withdraw invitation");
    hawk.WaitToSee("No mail yet");
    wolf.WaitToSee("No invitation is open");

    Invite(wolf, "hawk");
    // hawk has stayed in the inbox since the withdrawal, so the new mail must appear there live.
    hawk.WaitToTap("Clan invitation (Iron Wolves)");
    hawk.Tap("Clan invitation (Iron Wolves)");
    hawk.Tap("rejectFriend");
    hawk.WaitToSee("Done");
    wolf.WaitToSee("No invitation is open");

    Invite(wolf, "hawk");
    hawk.WaitToTap("Clan invitation (Iron Wolves)");
    hawk.Tap("Clan invitation (Iron Wolves)");
    hawk.Tap("acceptFriend");
    hawk.WaitToSee("Welcome to the clan");
    EXPECT_EQ(ClanOf(hawk), "wolves");
    // Accepting also uses up the mail. It was the only one, so the whole inbox node is gone from
    // the store.
    EXPECT_FALSE(Stored(world, PathOf(hawk, UserTree::Inbox)).Exists());
    hawk.Tap("Back", "Inbox");
    hawk.WaitToTap("Chat ticker");
    hawk.Tap("Chat ticker");
    // The world chat must offer a way to the clan chat now, though hawk joined after his menu had
    // loaded.
    world.RunUntil([&] { return hawk.CanTap("clan", "worldChat"); });
    wolf.Tap("Members Tab");
    wolf.WaitToSee("All members (2/200)");
    wolf.WaitToSee("[IW] hawk");
}

// Two players ask to join at once; one is accepted and the other declined. The clan, the lobby
// alert and the declined player's own list of sent requests must all agree afterwards.
TEST_F(ClanMembersJourney, ARequestToJoinIsAnswered) {
    StoreClan(world, "wolves", {&wolf});
    Player& lynx = world.PlayerInMenu("lynx");
    Store(world, "ClanDataPublic/wolves/Profile/Details/AppType", 1);
    Store(world, PathOf(lynx, UserTree::Experience), 100'000);
    // Starts the game of lynx again with the new experience already stored.
    lynx.Restart();
    WaitForMenu(world, lynx);
    const auto ask = [&](Player& player) {
        // Sends the request from inside the player's game instead of through the search screen,
        // since this test is about the side that answers.
        player.Inside([] { DBManager::Instance()->clans->SentInviteClan("wolves"); });
    };
    ask(hawk);
    ask(lynx);
    wolf.WaitToTap("Clan alert");
    Picture(wolf, "lobby_alert");
    OpenTab(wolf, "Requests Tab");
    wolf.WaitToSee("hawk");
    wolf.WaitToSee("lynx");
    Picture(wolf, "requests");
    wolf.Tap("Accept request", "hawk");
    // Follows the first answer without a wait, so the second row must be answerable while the
    // first answer is still being dealt with.
    wolf.Tap("Decline request", "lynx");
    wolf.WaitToSee("Nobody is waiting to join");
    EXPECT_EQ(ClanOf(hawk), "wolves");
    EXPECT_EQ(ClanOf(lynx), "");
    // A declined request must not stay behind with the one who sent it. Further down, lynx can ask
    // the same clan again.
    EXPECT_EQ(Stored(world, PathOf(lynx, UserTree::SentClanRequests)).ChildCount(), 0u);
    lynx.Tap("clan");
    lynx.WaitToTap("searchClan");
    lynx.Tap("searchClan");
    lynx.WaitToTap("askToJoin");
    wolf.Tap("Back");
    wolf.WaitToTap("clan");
    EXPECT_FALSE(wolf.CanTap("Clan alert"));
}

// A row that moves can't be answered for a moment, which protects against taps on the wrong one.
// Here the list changes four times a second for 20 seconds, and hawk's request must still be
// answerable for most of that time.
TEST_F(ClanMembersJourney, RequestsThatComeAndGoLeaveTimeToAnswerOne) {
    StoreClan(world, "wolves", {&wolf});
    const Path requests = "ClanDataPrivate/wolves/Requests/Incoming";
    Store(world, requests / IdOf(hawk), 1);
    OpenTab(wolf, "Requests Tab");
    wolf.WaitToTap("Accept request");
    int chances = 0;
    // Each round adds one request and removes the other: round 0 adds otter, round 1 adds lynx and
    // removes otter. hawk's own request stays throughout, so only the rows around it change.
    for (int change = 0; change < 80; ++change) {
        Store(world, requests / (change % 2 == 0 ? "otter" : "lynx"), change);
        Store(world, requests / (change % 2 == 0 ? "lynx" : "otter"), nullptr);
        world.RunFor(250ms);
        chances += wolf.CanTap("Accept request", "hawk") ? 1 : 0;
    }
    // At least 61 of the 80 looks must find the button ready. If every change locked the whole
    // list anew, hardly any would.
    EXPECT_GT(chances, 60);
}

// Four requests vanish in a single write. The pause that follows a move must be served once and
// not once for each lost row, so the buttons work again two seconds later.
TEST_F(ClanMembersJourney, RequestsThatGoTogetherMoveTheListOnce) {
    StoreClan(world, "wolves", {&wolf});
    const Path requests = "ClanDataPrivate/wolves/Requests/Incoming";
    Store(world, requests, {{"a", 1}, {"b", 2}, {"c", 3}, {"d", 4}, {"e", 5}, {"f", 6}});
    OpenTab(wolf, "Requests Tab");
    wolf.WaitToTap("Decline request");
    Store(world, requests, {{"e", 5}, {"f", 6}});
    world.RunFor(2s);
    EXPECT_TRUE(wolf.CanTap("Decline request"));
    Store(world, requests, {{"f", 6}});
    // Stops at the first moment with one row left. The check must follow at once, because the
    // pause would be over after a longer wait.
    world.RunUntil([&] { return wolf.FindAll<ClanInviteEntry>().size() == 1; });
    EXPECT_FALSE(wolf.CanTap("Decline request")) << "the last one has just moved up under the finger";
}

// Imitates someone who keeps tapping the same spot. Each decline moves the next request up to
// where the finger is, and the second tap must not answer it.
TEST_F(ClanMembersJourney, WhoAnswersManyRequestsInARowAnswersNobodyByMistake) {
    constexpr std::size_t Most = 10;
    StoreClan(world, "wolves", {&wolf});
    for (std::size_t count = 1; count <= Most; ++count) {
        Store(world, Path("ClanDataPrivate/wolves/Requests/Incoming") / fmt::format("stranger {}", count), 1);
    }
    OpenTab(wolf, "Requests Tab");
    // Without a player's name the delay holds for everybody. It keeps an answer on its way long
    // enough for a wrong second one to be noticed.
    world.network.SetConditions({.delay = 300ms});
    // Counts the rows that remain after the decline, from 9 down to 1. It stops before 0, since
    // the last decline would leave no row to move up.
    for (std::size_t left = Most - 1; left > 0; --left) {
        wolf.WaitToTap("Decline request");
        // Taken before the list moves, so that both taps land on exactly the same point of the
        // screen.
        const Engine::Vec2 first = wolf.PointOf("Decline request");
        wolf.TapAt(first);
        world.RunUntil([&] { return wolf.FindAll<ClanInviteEntry>().size() == left; });
        wolf.TapAt(first);  // The next request has just moved up under the finger.
        // Looks at the rows straight after the second tap, while a mistaken answer would still be
        // marked on its row. A failure prints how many rows were left.
        EXPECT_TRUE(std::ranges::none_of(wolf.FindAll<ClanInviteEntry>(), [](const auto& row) {
            return row->IsAnswered();
        })) << left;
    }
}

// Both officers act on the same request while neither can know yet what the other did. A decline
// that comes first must win over a later acceptance, and two acceptances must not get in each
// other's way.
TEST_F(ClanMembersJourney, TwoOfficersAnswerTheSameRequest) {
    Player& lynx = world.PlayerInMenu("lynx");
    StoreClan(world, "wolves", {&wolf, &hawk});
    Store(world, "ClanDataPublic/wolves/Profile/Details/AppType", 1);
    Store(world, "ClanDataPrivate/wolves/Roles/5", {{"name", "Officer"}, {"permission", 1}, {"color", 0}});
    Store(world, Path("ClanDataPublic/wolves/Members") / IdOf(hawk) / "Role", 5);
    // Waits for both officers before anyone answers, otherwise one of them might tap before the
    // request has reached him.
    const auto ask = [&] {
        lynx.Inside([] { DBManager::Instance()->clans->SentInviteClan("wolves"); });
        wolf.WaitToTap("Accept request");
        hawk.WaitToTap("Accept request");
    };
    for (Player* officer : {&wolf, &hawk}) {
        OpenTab(*officer, "Requests Tab");
        // Slows down the officers only. Their answers cross on the way, while the request of lynx
        // arrives without delay.
        world.network.SetConditions(officer->Name(), {.delay = 300ms});
    }
    ask();
    wolf.Tap("Decline request");
    hawk.Tap("Accept request");
    // hawk could still tap the button because the news of the decline had not reached him. He is
    // told so, and lynx stays without a clan.
    hawk.WaitToSee("This request is no longer there");
    EXPECT_EQ(ClanOf(lynx), "");

    ask();
    wolf.Tap("Accept request");
    hawk.Tap("Accept request");
    wolf.WaitToSee("Done");
    // The second acceptance finds its wish already fulfilled and counts as a success, not as a
    // missing request.
    hawk.WaitToSee("Done");
    EXPECT_EQ(ClanOf(lynx), "wolves");
}

// hawk has asked the wolves to take him in, but then joins the cats directly. The wolves accept
// him while his own join is still under way, and his panel has to show the clan that really has
// him.
TEST_F(ClanMembersJourney, WhoeverIsTakenInWhileHeJoinsAnotherClanSeesTheOneThatHasHim) {
    Player& lynx = world.PlayerInMenu("lynx");
    StoreClan(world, "wolves", {&wolf});
    StoreClan(world, "cats", {&lynx});
    Store(world, "ClanDataPublic/wolves/Profile/Details/AppType", 1);
    // A text that belongs to the wolves alone, so seeing it proves which clan hawk's panel shows.
    Store(world, "ClanDataPublic/wolves/Profile/Details/Description", "We were quicker.");
    hawk.Inside([] { DBManager::Instance()->clans->SentInviteClan("wolves"); });
    wolf.WaitToTap("Clan alert");
    hawk.Tap("clan");
    hawk.WaitToTap("searchClan");

    world.network.SetConditions(hawk.Name(), {.delay = 2s});
    hawk.Inside([] { DBManager::Instance()->clans->JoinDirectlyClan("cats"); });
    // Goes on only once hawk's game has marked its own change as started. Accepting him earlier
    // would test a plain acceptance and not the overlap.
    world.RunUntil([&] { return hawk.Inside([] { return DBManager::Instance()->clans->clanDataChangeFromClient; }); });
    wolf.Inside([&] { DBManager::Instance()->clans->ReplyClanInvite(IdOf(hawk), true); });
    hawk.WaitToSee("We were quicker.");
}

// hawk accepts, leaves the inbox and opens the clan panel without waiting for the answer, which is
// delayed by 500 ms. The panel must still end up at his clan and not stay with the choices for
// players without one.
TEST_F(ClanMembersJourney, AnInvitationAcceptedOnTheWayToTheClanPanelOpensTheClan) {
    StoreClan(world, "wolves", {&wolf});
    OpenTab(wolf, "Requests Tab");
    Invite(wolf, "hawk");
    hawk.Tap("inbox");
    hawk.WaitToTap("Clan invitation (Iron Wolves)");
    hawk.Tap("Clan invitation (Iron Wolves)");
    world.network.SetConditions(hawk.Name(), {.delay = 500ms});
    hawk.Tap("acceptFriend");
    hawk.Tap("Back");
    hawk.Tap("Back", "Inbox");
    hawk.Tap("clan");
    hawk.WaitToSee("We hold the ridge.");
}

// Follows a role from its creation to its deletion. hawk starts without rights, gets them with the
// role, uses them to publish and to kick, and loses them when the role is deleted.
TEST_F(ClanMembersJourney, ARoleGivesItsMembersTheirRights) {
    Player& lynx = world.PlayerInMenu("lynx");
    StoreClan(world, "wolves", {&wolf, &hawk, &lynx});
    OpenTab(hawk, "Members Tab");
    hawk.WaitToSee("All members (3/200)");
    hawk.Tap("[IW] lynx");
    Picture(hawk, "members_of_no_rank");
    EXPECT_FALSE(hawk.CanTap("kickMember"));
    hawk.Tap("Manage Tab");
    hawk.WaitToSee("Your role does not allow this");
    Picture(hawk, "manage_locked");

    OpenTab(wolf, "Manage Tab");
    Picture(wolf, "manage_profile");
    wolf.Tap("ClanRole Tab");
    Picture(wolf, "roles");
    wolf.Tap("createRole");
    wolf.Tap("saveChanges", "Role editor");
    wolf.WaitToSee("Please name the role");
    // The stray blanks are part of the test: the ends are trimmed and the double blank becomes
    // one, so the list shows "Scout captain".
    wolf.Type("roleName", " Scout  captain ");
    EXPECT_FALSE(wolf.Sees("Please name the role"));
    wolf.Tap("Colour 4");
    wolf.Tap("seniorCommander", "Role editor");
    Picture(wolf, "role_editor");
    wolf.Tap("saveChanges", "Role editor");
    wolf.WaitToSee("Role created");
    wolf.WaitToSee("Scout captain");
    wolf.Tap("Edit role", "Leader");
    Picture(wolf, "role_editor_leader");
    wolf.Tap("Close");

    wolf.Tap("Members Tab");
    wolf.Tap("[IW] hawk");
    Picture(wolf, "members");
    wolf.Tap("Clan card");
    Picture(wolf, "card");
    wolf.FingerDown(1, {640, 300});
    wolf.FingerMove(1, {760, 320});
    world.RunFor(100ms);
    // Taken directly, because Picture would first wait four seconds. The finger is still down
    // here, so the card is caught while it is being turned.
    wolf.Screenshot("clan/card_turned");
    wolf.FingerUp(1);
    wolf.Tap("Close");
    wolf.Tap("manageMember");
    wolf.Tap("Scout captain", "Role window");
    Picture(wolf, "role_window");
    wolf.Tap("giveRole");
    wolf.WaitToSee("hawk has a new role");
    EXPECT_EQ(RoleOf(hawk), 1);

    // The new rights show at once.
    hawk.Tap("Announcement Tab");
    hawk.WaitToTap("publishAnnouncement");
    hawk.WaitToSee("What should your clan know?");
    hawk.Type("announcementHint", "Orlava at nine.\nBring smoke.");
    hawk.Tap("publishAnnouncement");
    hawk.WaitToSee("Announcement published");
    Picture(hawk, "announcement");
    hawk.Type("announcementHint", "Or at ten.");
    hawk.Tap("publishAnnouncement");
    // A second announcement right after the first is held back. The expected text breaks off after
    // the first digit, so that the exact time left does not matter.
    hawk.WaitToSee("Please wait before trying again. (5");
    wolf.Tap("Clan Tab");
    wolf.WaitToSee("Bring smoke.");
    Picture(wolf, "clan");

    OpenTab(lynx, "Members Tab");
    lynx.WaitToTap("leaveClan");
    // lynx stops at the question whether to leave and never confirms it. He is kicked with that
    // question open, and must still get back to a usable main menu.
    lynx.Tap("leaveClan");
    hawk.Tap("Members Tab");
    hawk.Type("memberSearch", "LYNX");
    hawk.Press(Engine::Key::Enter);
    // The search leaves lynx as the match, so the button is there without a tap on his row.
    // Capitals in the search don't matter here either.
    hawk.WaitToTap("kickMember");
    Picture(hawk, "member_found");
    hawk.Tap("kickMember");
    hawk.WaitToTap("Confirm");
    Picture(hawk, "kick");
    hawk.Tap("Confirm");
    hawk.WaitToSee("lynx is no longer in the clan");
    hawk.WaitToSee("All members (2/200)");
    lynx.WaitToTap("inbox");
    EXPECT_EQ(ClanOf(lynx), "");

    wolf.Tap("Manage Tab");
    wolf.Tap("Delete role", "Scout captain");
    wolf.Tap("Confirm");
    wolf.WaitToSee("Role deleted");
    // Whoever held the deleted role falls back to role 0 and doesn't keep a number that no longer
    // exists.
    EXPECT_EQ(RoleOf(hawk), 0);
    EXPECT_FALSE(hawk.CanTap("kickMember"));
}

// The same spot can hold "kick" for another member and "leave" for oneself. When a change in the
// clan swaps them, a tap meant for hawk must not start wolf's own departure.
TEST_F(ClanMembersJourney, AChangeInTheClanTurnsNoKickIntoTheOwnDeparture) {
    Player& lynx = world.PlayerInMenu("lynx");
    StoreClan(world, "wolves", {&wolf, &hawk, &lynx});
    OpenTab(wolf, "Members Tab");
    wolf.Tap("[IW] hawk");
    const Engine::Vec2 kick = wolf.PointOf("kickMember");
    // Changes a third member's record, which is enough to rebuild the list and bring up wolf's own
    // entry.
    Store(world, Path("ClanDataPublic/wolves/Members") / IdOf(lynx) / "JoinDate", 7);
    world.RunUntil([&] { return wolf.Sees("Leave the clan"); });
    wolf.TapAt(kick);
    // A leader who taps "leave" gets this message, so its absence for a whole second shows that
    // the tap did nothing. The real tap below proves that the message would have come.
    EXPECT_FALSE(world.RunAtMost([&] { return wolf.Sees("Hand over the leadership"); }, 1s));
    wolf.Tap("leaveClan");
    wolf.WaitToSee("Hand over the leadership");
}

// A leader can't leave while others remain, so wolf first makes hawk the leader. hawk is then
// alone, may leave as leader, and takes the clan with him.
TEST_F(ClanMembersJourney, TheLeaderHandsOverAndTheLastOneDissolvesTheClan) {
    StoreClan(world, "wolves", {&wolf, &hawk});
    OpenTab(wolf, "Members Tab");
    wolf.WaitToTap("leaveClan");
    wolf.Tap("leaveClan");
    wolf.WaitToSee("Hand over the leadership before you leave");
    wolf.Tap("[IW] hawk");
    wolf.Tap("manageMember");
    wolf.Tap("Leader", "Role window");
    wolf.WaitToSee("You hand over the clan");
    Picture(wolf, "hand_over");
    wolf.Tap("giveRole");
    wolf.WaitToTap("Confirm");
    wolf.Tap("Confirm");
    wolf.WaitToSee("hawk has a new role");
    EXPECT_EQ(RoleOf(hawk), 99);
    // Handing over moves three records together: the new leader gets role 99, the old one drops to
    // 0, and the clan's Creator names the new leader.
    EXPECT_EQ(RoleOf(wolf), 0);
    EXPECT_EQ(Stored(world, "ClanDataPublic/wolves/Profile/Details/Creator").Text(), IdOf(hawk));

    wolf.Tap("leaveClan");
    wolf.WaitToTap("Confirm");
    Picture(wolf, "leave");
    wolf.Tap("Confirm");
    wolf.WaitToSee("You have left the clan");
    wolf.WaitToTap("inbox");
    EXPECT_EQ(ClanOf(wolf), "");

    OpenTab(hawk, "Members Tab");
    hawk.WaitToSee("All members (1/200)");
    hawk.Tap("leaveClan");
    hawk.Tap("Confirm");
    hawk.WaitToSee("You have left the clan");
    // Both the public and the private half must go; a half that stayed would be a clan without
    // members.
    EXPECT_FALSE(Stored(world, "ClanDataPublic/wolves").Exists());
    EXPECT_FALSE(Stored(world, "ClanDataPrivate/wolves").Exists());
}

TEST_F(ClanMembersJourney, ADisbandedClanIsGoneForItsMembersAndForWhomItInvited) {
    StoreClan(world, "wolves", {&wolf});
    OpenTab(wolf, "Requests Tab");
    Invite(wolf, "hawk");
    hawk.Tap("inbox");
    hawk.WaitToSee("Clan invitation (Iron Wolves)");
    // The operator names the clan by its tag and not by its key "wolves".
    world.Operate({"disband", "IW"});
    wolf.WaitToTap("inbox");
    hawk.WaitToSee("No mail yet");

    // A clan's invitation that is left behind is deleted as soon as the game sees it.
    Store(world, PathOf(hawk, UserTree::Inbox) / "wolves",
          {{"IsRead", 0}, {"SentTime", 5}, {"contenttype", 2}, {"subject", "wolf"}, {"content", ""}});
    // The mail was written after the clan had gone, so no disbanding could remove it. hawk's game
    // has to, and he still has the inbox open.
    world.RunUntil([&] { return !Stored(world, PathOf(hawk, UserTree::Inbox)).Exists(); });
}

TEST_F(ClanMembersJourney, AnOutageAndAMatchLeaveNothingStale) {
    // hawk comes first in the list here and so leads the clan; he needs that to edit the profile
    // below.
    StoreClan(world, "wolves", {&hawk, &wolf});
    wolf.Tap("clan");
    // wolf must have loaded the old description before the match. Otherwise the later check could
    // not tell a refreshed panel from one that loads for the first time.
    wolf.WaitToSee("We hold the ridge.");
    wolf.Tap("Back");
    QuickPlay(world, wolf);
    OpenTab(hawk, "Manage Tab");
    hawk.Type("clanDescription", "We lost the ridge.");
    hawk.Tap("saveChanges");
    world.RunFor(2s);
    LeaveMatch(wolf);
    WaitForMenu(world, wolf);
    wolf.Tap("clan");
    wolf.WaitToSee("We lost the ridge.");
    wolf.Tap("Back");

    world.Servers().StopCloud();
    wolf.Tap("clan");
    wolf.WaitToTap("tryAgain");
    Picture(wolf, "load_error_of_a_member");
    // Stops the test on failure, because without the server the rest could only time out.
    ASSERT_TRUE(world.Servers().StartCloud());
    wolf.Tap("tryAgain");
    wolf.WaitToSee("We lost the ridge.", 60s);
}

// Cuts the link 300 ms after the menu scene appears, while the first records are still loading.
// Once the link is back, the name must carry its tag again.
TEST_F(ClanMembersJourney, ALinkLostOnTheWayIntoTheMenuCostsNobodyHisTag) {
    StoreClan(world, "wolves", {&wolf});
    world.network.SetConditions({.delay = 100ms});
    wolf.Restart();
    wolf.WaitForScene("MainMenu");
    world.RunFor(300ms);
    world.network.Cut("wolf");
    world.RunFor(15s);
    world.network.Restore("wolf");
    if (wolf.CanTap("Try again")) {
        wolf.Tap("Try again");  // Over a slow link his own record was still on its way, too.
    }
    wolf.WaitToSee("[IW] wolf", 60s);
}

// Changes the description at 13 different moments of the load, from 0 to 2400 ms in steps of 200.
// Whichever step the change hits, the game must end up with the new text and not with the one it
// was already fetching.
TEST_F(ClanMembersJourney, AChangeDuringTheLoadIsNotLost) {
    StoreClan(world, "wolves", {&wolf, &hawk});
    world.network.SetConditions(hawk.Name(), {.delay = 300ms});
    // Reads what hawk's game holds in memory. It is empty while he has no clan, which also serves
    // as the sign that the reset below has arrived.
    const auto shown = [&] {
        const auto& clan = hawk.Inside([] { return DBManager::Instance()->clans; })->CurrentClanData;
        return clan ? clan->PublicClanData.Profile.Details.Description : "";
    };
    for (auto moment = 0ms; moment <= 2400ms; moment += 200ms) {
        Store(world, PathOf(hawk, UserTree::Clan), nullptr);
        world.RunUntil([&] { return shown().empty(); });
        Store(world, PathOf(hawk, UserTree::Clan), "wolves");
        world.RunFor(moment);
        // Names the moment, so each round has its own text and an old one left from the round
        // before can't pass.
        const std::string news = fmt::format("News of {}", moment.count());
        Store(world, "ClanDataPublic/wolves/Profile/Details/Description", news);
        world.RunFor(5s);
        EXPECT_EQ(shown(), news);
    }
}

// Fills the records with the widest letters, markup and unusual numbers, then visits each tab. The
// taps prove that the panel still works; whether the texts keep to their places is seen in the
// pictures.
TEST_F(ClanMembersJourney, LongAndHostileTextsStayInTheirPlaces) {
    StoreClan(world, "wolves", {&wolf, &hawk});
    Store(world, "ClanDataPublic/wolves/Profile/Summary", {{"Name", std::string(22, 'W')}, {"Tag", "WWWW"}});
    Store(world, "ClanDataPublic/wolves/Profile/Details/Description", std::string(200, 'W'));
    Store(world, "ClanDataPublic/wolves/Profile/Details/Icon/Native/Amblem", 4000);
    Store(world, "ClanDataPublic/wolves/Profile/Details/Region", -7);
    Store(world, "ClanDataPrivate/wolves/Announcement/Text", "<size=90>Big</size>\n" + std::string(280, 'M'));
    Store(world, "ClanDataPrivate/wolves/Roles/0", {{"name", std::string(20, 'W')}, {"permission", 9}, {"color", 99}});
    OpenTab(wolf, "Clan Tab");
    Picture(wolf, "long_clan");
    wolf.Tap("Members Tab");
    wolf.Tap("[WWWW] hawk");
    Picture(wolf, "long_members");
    wolf.Tap("manageMember");
    Picture(wolf, "long_role_window");
    wolf.Tap("Close");
    wolf.Tap("Manage Tab");
    Picture(wolf, "long_profile");
    wolf.Tap("ClanRole Tab");
    Picture(wolf, "long_roles");
    wolf.Tap("Announcement Tab");
    Picture(wolf, "long_announcement");
}

// Ten members, two players and eight that exist only as records, are listed 5, then 9, then 10 at
// a time. The button for more disappears once everybody is shown.
TEST_F(ClanMembersJourney, ALargeClanIsListedPageByPageAndItsProfileIsEdited) {
    StoreClan(world, "wolves", {&wolf, &hawk});
    for (int number = 10; number < 18; ++number) {
        const std::string id = fmt::format("soldier{}", number);
        Store(world, Path("Users") / id / "1-PublicProfile",
              {{"Username", id}, {"Experience", number * 1000}, {"Clan", "wolves"}});
        Store(world, Path("ClanDataPublic/wolves/Members") / id, {{"JoinDate", 1}, {"Role", 0}});
    }
    OpenTab(wolf, "Members Tab");
    wolf.WaitToSee("All members (10/200)");
    const auto rows = [&] { return wolf.FindAll<Kestrum::Morvask2::Clan::ClanMemberEntry>().size(); };
    EXPECT_EQ(rows(), 5u);
    wolf.Tap("showMoreMembers");
    world.RunUntil([&] { return rows() == 9u; });
    Picture(wolf, "members_page");
    wolf.Tap("showMoreMembers");
    // A further full page would make 13 rows; the list ends at the ten there are.
    world.RunUntil([&] { return rows() == 10u; });
    EXPECT_FALSE(wolf.CanTap("showMoreMembers"));

    wolf.Tap("Manage Tab");
    wolf.Type("clanDescription", "Nights only.");
    wolf.Tap("closedUpper");
    wolf.Tap("saveChanges");
    // Waits for the stored value, so the tabs below are opened only after the save has reached the
    // server.
    world.RunUntil([&] { return Stored(world, "ClanDataPublic/wolves/Profile/Details/AppType").AsInt() == 2; });
    wolf.Tap("Clan Tab");
    wolf.WaitToSee("Nights only.");
    wolf.Tap("Other clans Tab");
    wolf.WaitToSee("[IW] Iron Wolves");
    Picture(wolf, "other_clans");
}

TEST_F(ClanMembersJourney, ANewLeaderIsNamedThoughHisRowWasNotListedYet) {
    StoreClan(world, "wolves", {&wolf, &hawk});
    for (int number = 10; number < 18; ++number) {
        const std::string id = fmt::format("soldier{}", number);
        Store(world, Path("Users") / id / "1-PublicProfile", {{"Username", id}, {"Experience", 0}, {"Clan", "wolves"}});
        Store(world, Path("ClanDataPublic/wolves/Members") / id, {{"JoinDate", 1}, {"Role", 0}});
    }
    OpenTab(hawk, "Clan Tab");
    hawk.WaitToSee("wolf");
    // wolf has not opened the panel, so his game is first made to load the clan that he then hands
    // over.
    wolf.Inside([] { DBManager::Instance()->clans->RequestClanData("wolves"); });
    world.RunFor(2s);
    wolf.Inside([] { DBManager::Instance()->clans->TransferLeadership("soldier17"); });
    hawk.WaitToSee("soldier17");
}

// The name and rank change behind the panel's back. After it is opened again, the row tapped under
// the old name must stay selected while the new name and experience replace the old ones.
TEST_F(ClanMembersJourney, ANewNameAndRankShowSoonAfterThePanelIsOpenedAgain) {
    StoreClan(world, "wolves", {&wolf, &hawk});
    OpenTab(wolf, "Members Tab");
    wolf.WaitToSee("[IW] hawk");
    Store(world, PathOf(hawk, UserTree::Username), "falcon");
    Store(world, PathOf(hawk, UserTree::Experience), 100'000);
    wolf.Tap("Back");
    world.network.SetConditions("wolf", {.delay = 400ms});
    OpenTab(wolf, "Members Tab");
    wolf.WaitToTap("[IW] hawk");  // The old list shows until the new one is there.
    wolf.Tap("[IW] hawk");
    wolf.WaitToSee("[IW] falcon");
    EXPECT_TRUE(wolf.CanTap("kickMember"));
    EXPECT_FALSE(wolf.Sees("[IW] hawk"));
    const auto* row = wolf.Inside([&] { return DBManager::Instance()->clans->GetClanMemberDetail(IdOf(hawk)); });
    EXPECT_EQ(row->experience, 100'000);
}

// Uses its own world, because the fixture's wolf has a correct clock. Here his clock is an hour
// off, which would show in the text if it were taken from his device.
TEST(ClanTimes, AreToldByTheServersClock) {
    Playtest world;
    Player& wolf = world.PlayerInMenu("wolf", {.clockError = 1h});
    StoreClan(world, "wolves", {&wolf});
    wolf.Tap("clan");
    wolf.WaitToSee("Last update: Just now");
    world.RunFor(3min);
    // Both texts are accepted, as the label need not change exactly at the third minute.
    EXPECT_TRUE(wolf.Sees("Last update: 3 minutes ago") || wolf.Sees("Last update: 2 minutes ago"));
}

}  // namespace
}  // namespace Testing
