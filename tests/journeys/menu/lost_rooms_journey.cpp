// What becomes of the list of rooms, and of a room that was paid for, when links break, minds change or rooms close.
#include <gtest/gtest.h>

#include "online/replication/relay_service.h"
#include "rules/room_keys.h"
#include "server/host/host.h"
#include "support/playtest/match_room.h"
#include "support/playtest/menu_steps.h"
#include "support/playtest/observations.h"
#include "support/playtest/room_steps.h"

namespace Testing {
namespace {

using Engine::Duration;

// The count comes from the stored record as text, so tests compare it with "0" and not with a
// number.
std::string CardsOf(Playtest& world, Player& player) {
    return Stored(world, PathOf(player, UserTree::RoomCards)).Text();
}

// The mark is judged by its existence alone. Its value is never read here, so whatever is stored
// under the path counts as paid.
bool HasPaid(Playtest& world, Player& player) {
    return Stored(world, PathOf(player, UserTree::PaidRoom)).Exists();
}

/// Opens a room, lets another player in and starts its match.
std::string StartMatchOfTwo(Playtest& world, Player& creator, Player& guest) {
    // The guest has to be in the room before the creator starts it. The function returns with the
    // start and not with the arrival, so a test that needs the players in the match must call
    // WaitForMatch itself, and one that cuts a link on the way in must not.
    const std::string id = OpenRoom(world, creator);
    EnterRoom(guest, id);
    StartRoomMatch(creator);
    return id;
}

// Restores the link without waiting for what the game makes of the break. The callers wait for
// "Back to sign-in" afterwards, so the 13 s have to be long enough for the game to give up its
// connection.
void LoseTheLink(Playtest& world, const Player& player) {
    world.network.Cut(player.Name());
    world.RunFor(13s);
    world.network.Restore(player.Name());
}

TEST(RoomList, OpensAgainHoweverTheLastVisitEnded) {
    // Four cuts by three pauses make twelve pairs. Each has a world of its own, so that nothing
    // left over from one visit can help or hinder the next.
    for (const Duration cut : {12s, 14s, 16s, 18s}) {
        for (const Duration pause : {0s, 1s, 3s}) {
            // A duration divided by a duration is a plain number: 12s / 1s gives 12, which the
            // trace can print.
            SCOPED_TRACE(fmt::format("a cut of {} s, left after {} s", cut / 1s, pause / 1s));
            Playtest world;
            Player& wolf = world.PlayerInMenu("wolf");
            OpenRoomBrowser(wolf);
            world.network.Cut("wolf");
            world.RunFor(cut);
            world.network.Restore("wolf");
            world.RunFor(pause);
            // How far the game has got with the loss depends on the pair. If the browser can no
            // longer be left by its own button, the way back to sign-in must turn up instead, and
            // there is no second visit to try for this pair.
            if (!wolf.CanTap("Back", "Room browser")) {
                wolf.WaitToTap("Back to sign-in", 60s);
                continue;
            }
            wolf.Tap("Back", "Room browser");
            wolf.Tap("Play");
            wolf.Tap("Browse rooms");
            // Either end is right, since the cut may be noticed only now. What must not happen is
            // a browser that offers neither button for 60 s.
            world.RunUntil([&] { return wolf.CanTap("Create room") || wolf.CanTap("Back to sign-in"); }, 60s);
        }
    }

    // Here the visit ends in a refused join while the link holds. The second opening must get as
    // far as the message for an empty list, which shows that the list was asked for and answered
    // again.
    Playtest world;
    Player& wolf = world.PlayerInMenu("wolf");
    OpenRoomBrowser(wolf);
    JoinRoomById(wolf, "999999");
    wolf.WaitToSee("no room with this id");
    wolf.Tap("OK", "Question window");
    wolf.Tap("Back");
    OpenRoomBrowser(wolf);
    wolf.WaitToSee("No rooms to show");
}

TEST(RoomList, ARowStaysUnderTheFingerWhileOthersChange) {
    Playtest world;
    Player& wolf = world.PlayerInMenu("wolf");
    Player& hawk = world.PlayerInMenu("hawk");
    Player& lynx = world.PlayerInMenu("lynx");
    OpenRoom(world, hawk);
    OpenRoomBrowser(wolf);
    wolf.WaitToSee("Night patrol");
    // The point is taken once, from the row as it stands now. The finger is lifted at the same
    // place later, so a row that moved or was built anew in between would lose the tap.
    wolf.FingerDown(0, wolf.PointOf("Join"));
    OpenRoomBrowser(lynx);
    CreateRoom(world, lynx, "Armour only");
    wolf.WaitToSee("Armour only");
    // For wolf, who is no friend of hawk, the room is now hidden and then public again. With
    // lynx's new room that makes three changes to the list under a resting finger.
    hawk.Tap("visibilityFriends");
    // The buttons do not answer straight after a change, so the way back to public has to be
    // waited for.
    hawk.WaitToTap("visibilityPublic");
    hawk.Tap("visibilityPublic");
    world.RunFor(1s);
    wolf.FingerUp(0);
    // The question has to come from this very release, hence the short limit of 1 s.
    wolf.WaitToSee("Join the room?", 1s);
}

TEST(PaidRoom, IsStillToBeOpenedAfterALostLink) {
    Playtest world;
    Player& wolf = world.PlayerInMenu("wolf");
    OpenRoom(world, wolf);
    // The card has left the count already. From here on the paid mark is all that stands for it.
    EXPECT_EQ(CardsOf(world, wolf), "0");
    world.network.Cut("wolf");
    // The link stays cut until wolf's own game has given up the room. Restored any earlier, it
    // might simply carry on, and no notice would come.
    world.RunUntil([&] { return !RelayOf(wolf).InRoom(); }, 30s);
    world.network.Restore("wolf");
    wolf.WaitToSee("you have left the room");
    EXPECT_TRUE(wolf.Sees("Your card is not lost"));
    world.RunFor(1s);
    wolf.Screenshot("rooms/lost");
    wolf.Tap("OK", "Question window");

    // A quick match costs no room card.
    wolf.WaitToTap("Create room");
    // Quick play starts from the main menu, so the browser is closed first. Waiting for its button
    // has shown that it works again after the loss.
    wolf.Tap("Back", "Room browser");
    QuickPlay(world, wolf, "Marusha");
    world.RunFor(1s);
    LeaveMatch(wolf);
    WaitForMenu(world, wolf);
    EXPECT_TRUE(HasPaid(world, wolf));
    OpenRoomBrowser(wolf);

    // The card is not lost, either, when the game is closed before the match.
    wolf.Tap("Create room");
    // The count stood at 0 after the first room and no card has been granted since, so this
    // creation can go through by the mark alone.
    ConfirmRoomCreation(wolf);
    WaitForRoomPanel(wolf);
    wolf.Kill();
    wolf.Launch();
    WaitForMenu(world, wolf);
    OpenRoomBrowser(wolf);
    wolf.Tap("Create room");
    ConfirmRoomCreation(wolf);
    WaitForRoomPanel(wolf);
    // This is the third room opened on one card, and the mark is still there because none of the
    // three has had its match yet.
    EXPECT_TRUE(HasPaid(world, wolf));

    StartRoomMatch(wolf);
    WaitForMatch(world, wolf);
    // The mark goes some time after the arrival in the match, so its end is waited for and not
    // checked at once.
    world.RunUntil([&] { return !HasPaid(world, wolf); });
}

/// The player pays for another room, and then comes back into the match of the first one.
void ExpectACardForAnotherRoomIsKept(Playtest& world, Player& wolf, const std::string& id) {
    LeaveMatch(wolf);
    WaitForMenu(world, wolf);
    OpenRoom(world, wolf);
    // The second room is given up in its panel, without a match, so its mark must last. The id
    // used below is that of the first room.
    wolf.Kill();
    wolf.Launch();
    WaitForMenu(world, wolf);
    OpenRoomBrowser(wolf);
    JoinRoomById(wolf, id);
    WaitForMatch(world, wolf);
    // A wrong removal would need a moment to reach the store. Without these two seconds the check
    // could pass before it happened.
    world.RunFor(2s);
    EXPECT_TRUE(HasPaid(world, wolf));
}

TEST(PaidRoom, EndsOnlyWhenItsCreatorHasComeIntoTheMatch) {
    Playtest world;
    Player& wolf = world.PlayerInMenu("wolf");
    Player& hawk = world.PlayerInMenu("hawk");
    const std::string id = StartMatchOfTwo(world, wolf, hawk);
    // StartMatchOfTwo has not waited for the match, so the cut is meant to fall on the creator's
    // way in. If he had arrived before it, the mark would be gone and the check below would fail.
    world.RunFor(6500ms);
    LoseTheLink(world, wolf);
    wolf.WaitToTap("Back to sign-in");
    wolf.Tap("Back to sign-in");
    WaitForMenu(world, wolf);
    EXPECT_TRUE(HasPaid(world, wolf));

    // The other player has gone on, so there is still a room to come back to.
    OpenRoomBrowser(wolf);
    // The match is running, so joining by id leads straight into it and not to the room panel.
    JoinRoomById(wolf, id);
    WaitForMatch(world, wolf);
    world.RunUntil([&] { return !HasPaid(world, wolf); });

    // The same world goes on: hawk is still in the match, which keeps the first room alive while
    // wolf pays for another.
    ExpectACardForAnotherRoomIsKept(world, wolf, id);
}

TEST(PaidRoom, EndsWhateverStartAMasterHasWritten) {
    Playtest world;
    Player& wolf = world.PlayerInMenu("wolf");
    OpenRoom(world, wolf);
    // Written straight to the relay, as the room's master may do. A 64-bit whole number ends near
    // 9.2e18, so 1e300 fits no count of time, and the mark must not depend on reading it as one.
    wolf.Inside([] { Online::Relay().SetRoomProperties({{Rules::RoomKeys::ROOM_CREATE_TIME, 1e300}}); });
    StartRoomMatch(wolf);
    WaitForMatch(world, wolf);
    world.RunUntil([&] { return !HasPaid(world, wolf); }, 5s);
}

/// The machine with the servers may have slept, or its calendar may have been set.
TEST(PaidRoom, ServesOneMatchWhateverTheServersCalendarDoes) {
    for (const Duration jump : {8h, -8h}) {
        SCOPED_TRACE(jump / 1h);
        Playtest world;
        Player& wolf = world.PlayerInMenu("wolf");
        Player& hawk = world.PlayerInMenu("hawk");
        // The calendar jumps before the room is opened but after both players have signed in, so
        // the games have started by one date and the room is created by another.
        world.clock.SkipCalendar(jump);
        const std::string id = StartMatchOfTwo(world, wolf, hawk);
        WaitForMatch(world, wolf);
        WaitForMatch(world, hawk);
        world.RunUntil([&] { return !HasPaid(world, wolf); }, 5s);
        // The first mark has been seen to go. Whatever tells the two rooms apart must now spare
        // the second mark on the return to the first match, with the calendar 8 hours off in
        // either direction.
        ExpectACardForAnotherRoomIsKept(world, wolf, id);
    }

    Playtest world;
    Player& wolf = world.PlayerInMenu("wolf");
    OpenRoom(world, wolf);
    // This jump falls between payment and start. A room created at 12:00 is started at 04:00 of
    // the same day, so its creation lies in the future and its age is negative.
    world.clock.SkipCalendar(-8h);
    StartRoomMatch(wolf);
    WaitForMatch(world, wolf);
    world.RunUntil([&] { return !HasPaid(world, wolf); }, 5s);
}

TEST(PaidRoom, WaitsForAPlayerWhoWasAloneInItsMatch) {
    // A private room is hidden from the lists of others, friends included, yet the player who was
    // in its match must be offered the way back.
    for (const char* visibility : {"visibilityPrivate", "visibilityFriends", "visibilityPublic"}) {
        SCOPED_TRACE(visibility);
        Playtest world;
        Player& wolf = world.PlayerInMenu("wolf");
        OpenRoom(world, wolf);
        wolf.Tap(visibility);
        StartRoomMatch(wolf);
        WaitForMatch(world, wolf);
        // With the mark gone, the row that appears later cannot come from a paid room that still
        // waits for its match.
        world.RunUntil([&] { return !HasPaid(world, wolf); });
        LoseTheLink(world, wolf);
        wolf.WaitToTap("Back to sign-in");
        wolf.Tap("Back to sign-in");
        WaitForMenu(world, wolf);
        OpenRoomBrowser(wolf);
        // No id is typed here: the browser itself has to show the room, and soon.
        wolf.WaitToTap("Join", 5s);
        wolf.Tap("Join");
        wolf.Tap("Confirm");
        WaitForMatch(world, wolf);
    }
}

/// The player is back before the relay has given up his old link.
TEST(PaidRoom, WaitsForAPlayerWhoseGameWasKilled) {
    Playtest world;
    Player& wolf = world.PlayerInMenu("wolf");
    OpenRoom(world, wolf);
    // A private room is on nobody's ordinary list, so the "Join" below has to be the offer made to
    // its own player.
    wolf.Tap("visibilityPrivate");
    StartRoomMatch(wolf);
    WaitForMatch(world, wolf);
    world.RunUntil([&] { return !HasPaid(world, wolf); });
    wolf.Kill();
    wolf.Launch();
    WaitForMenu(world, wolf);
    OpenRoomBrowser(wolf);
    wolf.WaitToTap("Join");
    wolf.Tap("Join");
    wolf.Tap("Confirm");
    WaitForMatch(world, wolf);
}

/// The relay has not given up his old link yet, unless the way back is a slow one.
TEST(PaidRoom, LetsAPlayerWhoseGameWasKilledBackInAtOnce) {
    Playtest world;
    Player& wolf = world.PlayerInMenu("wolf");
    Player& hawk = world.PlayerInMenu("hawk");
    const std::string id = StartMatchOfTwo(world, wolf, hawk);
    WaitForMatch(world, wolf);
    WaitForMatch(world, hawk);
    hawk.Kill();
    hawk.Launch();
    WaitForMenu(world, hawk);
    OpenRoomBrowser(hawk);
    JoinRoomById(hawk, id);
    WaitForMatch(world, hawk);
    // The old link and the new one must count as one player. If both were kept, wolf would see 3
    // here.
    EXPECT_EQ(RelayOf(wolf).CurrentRoom()->PlayerCount(), 2);
}

TEST(PaidRoom, EndsWhenItsCreatorLeavesIt) {
    Playtest world;
    Player& wolf = world.PlayerInMenu("wolf");
    Player& hawk = world.PlayerInMenu("hawk");
    const std::string id = OpenRoom(world, wolf);
    EnterRoom(hawk, id);
    // A guest's leaving costs the creator nothing: the room goes on and the mark stays. The
    // question says so, and the second of waiting gives a wrong removal time to show.
    hawk.Tap("Back");
    EXPECT_TRUE(hawk.Sees("The other players stay in the room"));
    hawk.Tap("Confirm", "Question window");
    hawk.WaitToTap("Create room");
    world.RunFor(1s);
    EXPECT_TRUE(HasPaid(world, wolf));

    // Now the creator leaves, and alone, so the warning is a different one and the mark has to end
    // within a second of leaving.
    wolf.Tap("Back");
    wolf.WaitToSee("its room card is used up");
    world.RunFor(500ms);
    wolf.Screenshot("rooms/leave_alone");
    wolf.Tap("Confirm", "Question window");
    wolf.WaitToTap("Create room");
    world.RunUntil([&] { return !HasPaid(world, wolf); }, 1s);
}

/// If the room stayed, the others would play in it, and its creator's next one would be free.
TEST(PaidRoom, EndsWithItsCreatorsSignOut) {
    Playtest world;
    // A registered account keeps its record after signing out. A guest's record is deleted as a
    // whole, and then a missing mark would prove nothing.
    Player& wolf = RegisteredInMenu(world, "wolf", "wolf@example.org", "wolf");
    Player& hawk = world.PlayerInMenu("hawk");
    EnterRoom(hawk, OpenRoom(world, wolf));
    // Taken while wolf is signed in, so that the last check looks under the same account once he
    // is out.
    const Path mark = PathOf(wolf, UserTree::PaidRoom);
    EXPECT_TRUE(Stored(world, mark).Exists());
    wolf.Tap("settings");
    wolf.Tap("Sign out");
    wolf.Tap("Confirm");
    wolf.WaitForScene("SignIn");
    // Checked as soon as the scene has changed, without a wait, so the mark has to be gone before
    // the sign-in screen is reached.
    EXPECT_FALSE(Stored(world, mark).Exists());
}

TEST(RoomSetup, SurvivesALookAtTheProfile) {
    Playtest world;
    Player& wolf = world.PlayerInMenu("wolf");
    world.Operate({"grant", "wolf", "cards", "1"});
    OpenRoomBrowser(wolf);
    wolf.Tap("Create room");
    // Three choices that differ from the defaults are made before the profile is opened. All three
    // are read back from the relay's room afterwards.
    wolf.Type("roomName", "   ");
    wolf.Tap("4", "roomSize");
    wolf.Tap("visibilityPrivate");
    wolf.Tap("Rank");
    world.RunFor(1s);
    wolf.Tap("Back");
    wolf.WaitToTap("createOperation");
    ConfirmRoomCreation(wolf);
    const std::string id = WaitForRoomPanel(wolf);
    const auto room = RelayOf(wolf).CurrentRoom();
    EXPECT_EQ(room->maxPlayers, 4);
    EXPECT_FALSE(room->visible);
    EXPECT_EQ(room->properties.Get<std::string>(Rules::RoomKeys::ROOM_DESCRIPTION), "wolf")
        << "a name of blanks is none";

    // The room is full when it is made public, but is listed all the same.
    std::vector<Player*> members;
    // Three guests and wolf make the four that the room holds.
    for (const char* name : {"hawk", "lynx", "otter"}) {
        members.push_back(&world.PlayerInMenu(name));
        EnterRoom(*members.back(), id);
    }
    wolf.Tap("visibilityPublic");
    world.RunFor(1s);
    EXPECT_TRUE(RelayOf(wolf).CurrentRoom()->visible);
}

TEST(Regions, OneWithoutARelayCannotBeChosen) {
    Playtest world;
    // The entry is emptied before the players come, so they find it missing from the start.
    world.Operate({"set", "0-Credentials/Relay/Hosts/jp", "null"});
    Player& wolf = world.PlayerInMenu("wolf");
    wolf.Tap("Play");
    wolf.Tap("Region");
    wolf.Tap("Japan");
    wolf.WaitToSee("This region is not available");
    EXPECT_FALSE(wolf.CanTap("Confirm"));
    // A refused choice must not spoil the panel: the next region can be confirmed as usual.
    wolf.Tap("Asia");
    wolf.WaitToTap("Confirm");

    // Before the sign-in the game does not know which regions have a relay. So it chooses another one later, and tells
    // the player.
    Player& hawk = world.AddPlayer("hawk");
    hawk.AcceptAgreements();
    hawk.Tap("Language and region");
    hawk.Tap("Japan");
    hawk.Tap("Continue");
    hawk.Tap("Play as guest");
    hawk.CreateCharacter("hawk");
    hawk.WaitToSee("This region is not available", 60s);
    EXPECT_TRUE(hawk.CanTap("Play"));
}

TEST(Regions, ASilentRelayLeavesTheChoiceOfAnother) {
    Playtest world;
    Player& wolf = world.PlayerInMenu("wolf");
    // The relay is silent before the game starts again, so the connection fails on the way to the
    // menu and not within it.
    world.Servers().StopRelay();
    wolf.Restart();
    wolf.WaitToSee("The server of your region does not answer", 90s);
    world.RunFor(500ms);
    wolf.Screenshot("menu/silent_region");
    wolf.Tap("Change region");
    wolf.WaitForScene("SignIn");
    wolf.WaitToTap("Continue");
    world.RunFor(5s);
    wolf.Screenshot("sign_in/silent_region");
    // The relay starts only now, after the list of regions has been shown. Choosing must therefore
    // work without any connection.
    ASSERT_TRUE(world.Servers().StartRelay());
    wolf.Tap("Japan");
    wolf.Tap("Continue");
    WaitForMenu(world, wolf);
    EXPECT_EQ(RelayOf(wolf).Region(), "jp");

    // The game goes on trying behind the window.
    world.Servers().StopRelay();
    wolf.Restart();
    wolf.WaitToSee("The server of your region does not answer", 90s);
    ASSERT_TRUE(world.Servers().StartRelay());
    WaitForMenu(world, wolf);
    world.RunFor(1s);
    // Nobody has tapped the window. It has to close by itself once the connection is made.
    EXPECT_FALSE(wolf.Sees("does not answer"));

    // The panel's number of players comes back by itself.
    wolf.Tap("Play");
    world.Servers().StopRelay();
    wolf.WaitToSee("n/a", 60s);
    ASSERT_TRUE(world.Servers().StartRelay());
    world.RunUntil([&] { return !wolf.Sees("n/a"); }, 60s);
}

}  // namespace
}  // namespace Testing
