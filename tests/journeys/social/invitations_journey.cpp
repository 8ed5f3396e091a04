/*
 * Follows an invitation from the room owner's invite panel to the friend's notice, the invitations
 * tab and the shared room, and also joins rooms through the friends list and the play panel. An
 * invitation is stored under the receiver, keyed by the room's id, and runs out after five
 * minutes; much of the code checks that sender, receiver and server agree on that moment.
 * Friendship and an open room must exist before the panel can send anything. The clock tests build
 * a new world for each pass, the others use the fixture's wolf and hawk.
 */
#include "game/services/chat/main_chat_manager.h"
#include "journeys/social/social_journey.h"
#include "support/playtest/enemy_steps.h"
#include "support/playtest/match_room.h"
#include "support/playtest/room_steps.h"

namespace Testing {
namespace {

// The member must already be in a room. Waiting for the title keeps later taps from going out
// before the window is there.
void OpenInvitePanel(Player& member) {
    member.Tap("roomInvite");
    member.WaitToSee("Invite friends");
}

// The node disappears with its last invitation, so the tests can ask whether it exists instead of
// counting its children.
Snapshot InvitationsOf(Playtest& world, Player& player) {
    return Stored(world, PathOf(player, UserTree::OperationInvites));
}

TEST_F(FriendsJourney, OneFriendIsInvitedAndAnotherFollowsIntoTheRunningMatch) {
    Player& otter = world.PlayerInMenu("otter");
    MakeFriends(world, wolf, hawk);
    MakeFriends(world, wolf, otter);
    // With otter gone the panel has one friend offline and one online. He comes back later,
    // uninvited, to follow wolf into the match.
    otter.Quit();
    const std::string roomId = OpenRoom(world, wolf);
    OpenInvitePanel(wolf);
    wolf.WaitToSee("Offline");
    EXPECT_TRUE(wolf.Sees("Online"));
    Picture(world, wolf, "invite_panel");
    wolf.Tap("Send invitation");

    hawk.WaitToSee("wolf invites you");
    EXPECT_TRUE(Shows(hawk, "Invitation marker"));
    Picture(world, hawk, "invitation_notice");
    wolf.WaitToSee("Sent");
    wolf.Tap("Close", "Invite window");
    // A panel opened anew must still know what was sent, so the sent state may not live in the
    // closed window alone.
    OpenInvitePanel(wolf);
    wolf.WaitToSee("Sent");
    EXPECT_FALSE(wolf.CanTap("Send invitation"));
    Picture(world, wolf, "invite_panel_sent");
    wolf.Tap("Close", "Invite window");

    hawk.Tap("invitations");
    hawk.WaitToSee(roomId);
    // Looking at the tab clears the marker although the invitation is still waiting to be
    // answered.
    EXPECT_FALSE(Shows(hawk, "Invitation marker"));
    Picture(world, hawk, "invitation_tab");
    hawk.Tap("Accept");
    hawk.Tap("Confirm", "Question window");
    EXPECT_EQ(WaitForRoomPanel(hawk), roomId);
    // Accepting takes the invitation off the server; otherwise it would go on offering a room hawk
    // is already in.
    EXPECT_FALSE(InvitationsOf(world, hawk).Exists());
    world.RunFor(500ms);
    EXPECT_FALSE(hawk.Sees("Invitations"));

    StartRoomMatch(wolf);
    WaitForMatch(world, wolf);
    WaitForMatch(world, hawk);
    StartTask(world, wolf, 0);
    // Enemies have to exist before otter joins. He must then be told of those he did not see
    // appear, which the equal counts at the end show.
    world.RunUntil([&] { return !EnemiesOf(wolf).empty(); });

    otter.Launch();
    WaitForMenu(world, otter);
    otter.Tap("Play");
    otter.WaitToSee("wolf");
    Picture(world, otter, "play_panel");
    otter.Tap("wolf");
    otter.Tap("Confirm", "Question window");
    WaitForMatch(world, otter);
    EXPECT_TRUE(SoldierOf(wolf, otter));
    world.RunUntil([&] { return EnemiesOf(otter).size() == EnemiesOf(wolf).size(); });
}

TEST_F(FriendsJourney, TheInvitePanelKnowsWhoHasBecomeAFriendSinceAndWhoHasNot) {
    Player& otter = world.PlayerInMenu("otter");
    MakeFriends(world, wolf, hawk);
    OpenRoom(world, wolf);
    // Each side stores its own half of a friendship, so both are removed. Wolf is already in the
    // room by then: a panel working from an older list would still show hawk and miss otter.
    Store(world, PathOf(wolf, UserTree::MyFriends), nullptr);
    Store(world, PathOf(hawk, UserTree::MyFriends), nullptr);
    MakeFriends(world, wolf, otter);
    OpenInvitePanel(wolf);
    wolf.WaitToTap("Send invitation");
    EXPECT_TRUE(wolf.Sees("otter"));
    EXPECT_FALSE(wolf.Sees("hawk"));
}

TEST_F(FriendsJourney, AFriendsRowLeadsIntoTheirRoomUnlessTheRelayIsGone) {
    MakeFriends(world, wolf, hawk);
    hawk.Tap("friends");
    hawk.WaitToSee("Online");
    const std::string roomId = OpenRoom(world, wolf);
    hawk.WaitToSee("In a room");
    Picture(world, hawk, "friend_in_room");
    hawk.Tap("Join");
    hawk.Tap("Confirm", "Question window");
    EXPECT_EQ(WaitForRoomPanel(hawk), roomId);

    Player& otter = world.PlayerInMenu("otter");
    Player& lynx = world.PlayerInMenu("lynx");
    MakeFriends(world, otter, lynx);
    // Lynx stays in the menu and only his stored state names the room. The number in IsOnline is
    // enough to make otter's row offer "Join".
    Store(world, PathOf(lynx, UserTree::IsOnline), std::stoi(roomId));
    otter.Tap("friends");
    otter.Tap("Join");
    world.Servers().StopRelay();
    // The relay goes after the question has opened and before it is confirmed, and the test waits
    // until otter's game has noticed. The join therefore fails at the confirmation, not earlier.
    world.RunUntil([&] { return !RelayOf(otter).IsConnected(); }, 60s);
    otter.Tap("Confirm", "Question window");
    otter.WaitToSee("Could not join", 12s);
    otter.Tap("Cancel", "Question window");
    otter.WaitToTap("Join");
}

TEST_F(FriendsJourney, AFriendFollowsIntoADeathmatchWithoutAMicrophone) {
    MakeFriends(world, wolf, hawk);
    wolf.Tap("Lobby choice");
    wolf.Tap("Voice", "Quick play window");
    wolf.Tap("Confirm", "Quick play window");
    QuickPlay(world, wolf, "Karst Depot");
    hawk.Tap("friends");
    hawk.WaitToSee("In a room");
    hawk.Tap("Join");
    hawk.Tap("Confirm", "Question window");
    hawk.WaitToTap("Deploy", 60s);
    // Asks the chat manager inside hawk's own game whether the voice slot is offered at all.
    EXPECT_FALSE(hawk.Inside(
        [] { return Kestrum::Comms::MainChatManager::Instance()->IsOffered(Kestrum::Comms::ChatSlot::Operation); }));

    // Where there is no voice, different choices of it keep nobody apart.
    Player& otter = world.PlayerInMenu("otter");
    // Wolf changed the voice choice before his quick play and otter leaves it alone, yet both must
    // end up in the same room.
    QuickPlay(world, otter, "Karst Depot");
    EXPECT_EQ(RelayOf(otter).CurrentRoom()->name, RelayOf(wolf).CurrentRoom()->name);
}

TEST_F(FriendsJourney, AnInvitationArrivesThoughItsWindowIsClosedAtOnce) {
    MakeFriends(world, wolf, hawk);
    OpenRoom(world, wolf);
    OpenInvitePanel(wolf);
    wolf.WaitToTap("Send invitation");
    // The delay starts only once the button is ready. Closing the window then comes before an
    // answer can be back, so the sending must not depend on the window staying open.
    world.network.SetConditions({.delay = 400ms});
    wolf.Tap("Send invitation");
    wolf.Tap("Close", "Invite window");
    hawk.WaitToSee("wolf invites you");
}

TEST_F(FriendsJourney, AnInvitationOutlastsARefusal) {
    MakeFriends(world, wolf, hawk);
    OpenRoomBrowser(wolf);
    world.Operate({"grant", "wolf", "cards", "1"});
    wolf.Tap("Create room");
    // A room for four is full with wolf, lynx, otter and kestrel, which makes hawk the fifth.
    wolf.Tap("4", "roomSize");
    ConfirmRoomCreation(wolf);
    const std::string roomId = WaitForRoomPanel(wolf);
    OpenInvitePanel(wolf);
    wolf.WaitToTap("Send invitation");
    wolf.Tap("Send invitation");
    hawk.WaitToSee("wolf invites you");
    std::vector<Player*> others;
    for (const char* name : {"lynx", "otter", "kestrel"}) {
        others.push_back(&world.PlayerInMenu(name));
        EnterRoom(*others.back(), roomId);
    }
    // Used for both attempts, so finding the room's id again the second time proves that the
    // refusal did not use up the invitation.
    const auto accept = [&] {
        hawk.Tap("invitations");
        hawk.WaitToSee(roomId);
        world.RunFor(500ms);
        hawk.Tap("Accept");
        hawk.Tap("Confirm", "Question window");
    };
    accept();
    hawk.WaitToSee("This room is full");
    hawk.Tap("OK", "Question window");
    hawk.Tap("Close");
    others.back()->Quit();
    // Waits until the room itself counts three players; asking earlier could meet the same refusal
    // while the seat is still held.
    world.RunUntil([&] { return RelayOf(wolf).Players().size() == 3; });
    accept();
    EXPECT_EQ(WaitForRoomPanel(hawk), roomId);
}

TEST_F(FriendsJourney, AnInvitationCanBeSentAgainAfterAFailureAndExpires) {
    MakeFriends(world, wolf, hawk);
    const std::string roomId = OpenRoom(world, wolf);
    OpenInvitePanel(wolf);
    wolf.WaitToTap("Send invitation");
    // Only hawk's half of the friendship is removed. Wolf's panel still offers the button, and it
    // is the sending that fails.
    Store(world, PathOf(hawk, UserTree::MyFriends), nullptr);
    wolf.Tap("Send invitation");
    wolf.WaitToSee("Something went wrong");
    MakeFriends(world, wolf, hawk);
    // Sent from the same open window, so the failure must have left the button usable.
    wolf.Tap("Send invitation");

    hawk.Tap("invitations");
    hawk.WaitToSee(roomId);
    hawk.Tap("Close");
    // One second more than the five minutes an invitation lasts.
    world.clock.SkipCalendar(301s);
    hawk.Tap("invitations");
    world.RunFor(2s);
    EXPECT_FALSE(hawk.Sees(roomId));
    EXPECT_FALSE(InvitationsOf(world, hawk).Exists());
}

TEST_F(FriendsJourney, AnInvitationIsNewAgainOnceTheLastOneHasRunOut) {
    MakeFriends(world, wolf, hawk);
    OpenRoom(world, wolf);
    // Each pass proves that the one before it expired properly, since the button must work again.
    // The last pass, without a cut, is there to send after the expiry that fell into the 20 s cut.
    for (const Engine::Duration cut : {0s, 20s, 0s}) {
        SCOPED_TRACE(fmt::format("runs out during a cut of {} s", cut / 1s));
        OpenInvitePanel(wolf);
        wolf.Tap("Send invitation");
        hawk.WaitToSee("wolf invites you");
        wolf.Tap("Close", "Invite window");
        // Stops at 295 s. Without a cut the next 8 s lead to 303 s, just past the end; with the 20
        // s cut they lead to 323 s, so the limit at 300 s passes while hawk is unreachable.
        world.RunFor(5min - 5s);
        if (cut > 0s) {
            world.network.Cut("hawk");
        }
        world.RunFor(8s + cut);
        world.network.Restore("hawk");
        EXPECT_FALSE(Shows(hawk, "Invitation marker"));
        world.RunFor(cut);
    }
}

TEST_F(FriendsJourney, AnInvitationIsNewAgainThoughTheDeviceSleptMeanwhile) {
    MakeFriends(world, wolf, hawk);
    OpenRoom(world, wolf);
    // In the first pass the calendar jumps 240 s and 63 s are really run, 303 s together. A game
    // that counted only running time would see 63 s and refuse the second invitation. The second
    // pass only has to get its own through.
    for (const Engine::Duration sleep : {4min, 0min}) {
        OpenInvitePanel(wolf);
        wolf.Tap("Send invitation");
        hawk.WaitToSee("wolf invites you");
        wolf.Tap("Close", "Invite window");
        world.clock.SkipCalendar(sleep);
        world.RunFor(1min + 3s);
    }
}

/// The start of his game took the first invitation off the server, so that the sender can send another.
TEST_F(FriendsJourney, AnInvitationIsNewAgainToWhoeverHasRestartedTheGame) {
    MakeFriends(world, wolf, hawk);
    const std::string roomId = OpenRoom(world, wolf);
    const auto invite = [&] {
        OpenInvitePanel(wolf);
        wolf.WaitToTap("Send invitation");
        wolf.Tap("Send invitation");
        hawk.WaitToSee("wolf invites you");
        wolf.Tap("Close", "Invite window");
    };
    invite();
    hawk.Restart();
    WaitForMenu(world, hawk);
    // The second invitation goes out at about four minutes and is looked at two minutes later. By
    // then the first would be six minutes old, so its expiry at five must not take the newer one
    // along.
    world.RunFor(4min);
    invite();
    world.RunFor(2min);
    hawk.Tap("invitations");
    hawk.WaitToSee(roomId, 1s);
}

TEST_F(FriendsJourney, AnInvitationThatPushesAnotherDownCatchesNotItsTap) {
    // Writes the invitation straight into hawk's tree, which needs neither a sender's room nor a
    // friendship, and waits until the open tab lists it.
    const auto invite = [&](const char* room) {
        Store(world, PathOf(hawk, UserTree::OperationInvites) / room,
              {{"Sender", "wolf"}, {"SentTime", world.clock.UnixMilliseconds()}});
        hawk.WaitToSee(room);
    };
    hawk.Tap("invitations");
    invite("200001");
    world.RunFor(1s);
    // Remembers the place on the screen, not the button. The second invitation then moves in
    // there, and a tap already under way must not reject it.
    const Engine::Vec2 first = hawk.PointOf("Reject");
    invite("200002");
    hawk.TapAt(first);
    EXPECT_TRUE(hawk.Sees("200002"));
    // A tap by name finds the button where it now is and rejects the newer invitation, so the
    // earlier tap was ignored only for a while.
    hawk.Tap("Reject");
    EXPECT_FALSE(hawk.Sees("200002"));
}

/// Times in the database are the server's, whatever the devices think.
TEST(WrongClocks, RequestsAndInvitationsReachThePlayer) {
    // The two devices are wrong in opposite directions, so they are two hours apart in either
    // pass.
    for (const Engine::Duration error : {Engine::Duration(1h), Engine::Duration(-1h)}) {
        SCOPED_TRACE(error / 1min);
        Playtest world;
        Player& wolf = world.PlayerInMenu("wolf", {.clockError = error});
        Player& hawk = world.PlayerInMenu("hawk", {.clockError = -error});
        wolf.Tap("friends");
        wolf.Tap("Search Tab");
        wolf.Type("friendSearchName", "hawk");
        wolf.Tap("friendSearch");
        wolf.Tap("Add friend");
        hawk.WaitToSee("wolf wants to be your friend");
        hawk.Tap("wolf wants to be your friend.");
        hawk.Tap("Accept");
        hawk.WaitToSee("Nobody here yet");
        hawk.Tap("Back");

        wolf.Tap("Back");
        const std::string roomId = OpenRoom(world, wolf);
        OpenInvitePanel(wolf);
        // Hawk's calendar jumps forward an hour in the first pass and back an hour in the second,
        // before the invitation is sent. Its age must not be taken from an offset measured before
        // the jump.
        hawk.SetClockError({});  // his device corrects its calendar
        wolf.Tap("Send invitation");
        hawk.WaitToSee("wolf invites you");
        hawk.Tap("invitations");
        hawk.WaitToSee(roomId);
    }
}

TEST(WrongClocks, NoInvitationIsLostWhenTheCalendarIsSetWhileTheLinkIsCut) {
    for (const bool cameBefore : {true, false}) {
        SCOPED_TRACE(cameBefore ? "came before the cut" : "waits behind the cut");
        Playtest world;
        Player& wolf = world.PlayerInMenu("wolf");
        Player& hawk = world.PlayerInMenu("hawk", {.clockError = 1h});
        MakeFriends(world, wolf, hawk);
        const std::string roomId = OpenRoom(world, wolf);
        OpenInvitePanel(wolf);
        if (cameBefore) {
            wolf.Tap("Send invitation");
            hawk.WaitToSee("wolf invites you");
        }
        world.network.Cut("hawk");
        // Sets the calendar back an hour while no server time can reach hawk, so his game has to
        // cope with the jump alone.
        hawk.SetClockError({});
        if (cameBefore) {
            world.RunFor(1s);
            hawk.Tap("invitations");
            // The link is still cut, so the invitation must come from what the game already holds.
            hawk.WaitToSee(roomId, 1s);
            hawk.Tap("Close");
        }
        world.RunFor(20s);
        if (!cameBefore) {
            // Sent while hawk is cut off, so it can reach him only after the link is restored.
            wolf.Tap("Send invitation");
            world.RunFor(1s);
        }
        world.network.Restore("hawk");
        world.RunFor(10s);
        // In the first case this also shows that reconnecting does not drop an invitation that was
        // already listed; it is about half a minute old.
        hawk.Tap("invitations");
        hawk.WaitToSee(roomId, 1s);
    }
}

}  // namespace
}  // namespace Testing
