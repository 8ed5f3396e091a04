/*
 * Plays rooms from the browser to the match: setup, payment, the panel with its members and
 * settings, refusals, invitations and lost servers. A room passes through two servers. The relay
 * holds its members and properties, while cards, presence, friends and profiles are stored in the
 * cloud, so tests can stop or slow one of them and watch the other. A change by the commander
 * reaches the members' panels as a room property. Rooms that no screen would make are written
 * straight to the relay with Inside, to see what the game does with unsound data.
 */
#include <gtest/gtest.h>

#include "engine/render/sky.h"
#include "engine/ui/text.h"
#include "game/match/world/world_manager.h"
#include "game/menu/rooms/room_browser.h"
#include "game/menu/rooms/room_invite_panel.h"
#include "game/menu/rooms/room_players.h"
#include "game/menu/shell/main_manager.h"
#include "rules/room_keys.h"
#include "server/host/host.h"
#include "support/playtest/match_room.h"
#include "support/playtest/menu_steps.h"
#include "support/playtest/observations.h"
#include "support/playtest/room_steps.h"

namespace Testing {
namespace {

using namespace Engine;
using namespace Kestrum::Networking;
using namespace Rules::RoomKeys;
using Kestrum::Morvask2::GameManagement::MainManager;
using Rows = std::vector<std::string>;

// Longer than the settings stay locked after a change. A test that taps a second setting sooner
// would find its button dead.
constexpr Duration SettingLock = 2400ms;

void Picture(Playtest& world, Player& player, const std::string& name) {
    world.RunFor(500ms);
    player.Screenshot("rooms/" + name);
}

// The player belongs to the world, so the reference is good as long as the world is.
Player& PlayerInBrowser(Playtest& world, std::string name) {
    Player& player = world.PlayerInMenu(std::move(name));
    OpenRoomBrowser(player);
    return player;
}

/// The names in the room panel from the top, the commander's with a star.
Rows Members(Player& player) {
    Rows rows;
    for (const auto& row : player.FindAll<PlayerListEntry>()) {
        // Reads what the row displays and not the relay's list, so the result can have fewer names
        // than the room has players, as when a profile cannot be read.
        rows.push_back(row->plate.usernameTxt->GetText() + (row->commanderArea->IsActive() ? "*" : ""));
    }
    return rows;
}

void LeaveRoom(Player& player) {
    player.Tap("Back");
    player.Tap("Confirm", "Question window");
    // The button belongs to the browser, so the caller gets the player back there, ready to join
    // or open another room.
    player.WaitToTap("Create room");
}

/// Opens a room without the game's screens, as another program could.
void OpenRawRoom(Playtest& world, Player& owner, const std::string& name, const Online::RelayTable& changes) {
    owner.Inside([&] {
        // NewRoom gives a sound room to begin with. The name is then fixed, and the changes are
        // merged last, so that they win over its values.
        Online::RoomOptions room = NewRoom({.tasks = "100"}, SmallestRoom, "Raw room");
        room.name = name;
        room.properties.Merge(changes);
        Online::Relay().CreateRoom(room);
    });
    // The creation is a request, so the function waits for the relay's answer. A taken name would
    // never be answered with a room, and the wait would run out.
    world.RunUntil([&] { return RelayOf(owner).InRoom(); });
}

// Waits for the reason, checks the heading and closes the window, which leaves the player where he
// was and able to go on.
void ExpectRefusal(Player& player, std::string_view reason) {
    player.WaitToSee(reason);
    EXPECT_TRUE(player.Sees("Could not join"));
    player.Tap("Cancel", "Question window");
}

TEST(MenuJourney, APaidRoomTakesTwoPlayersIntoItsMatch) {
    Playtest world;
    Player& wolf = PlayerInBrowser(world, "wolf");
    Player& hawk = PlayerInBrowser(world, "hawk");
    // Hawk looks at the list before there is a room, so the room has to appear later without his
    // asking again.
    hawk.WaitToSee("No rooms to show");
    Picture(world, hawk, "browser_empty");

    wolf.Tap("Create room");
    // The name holds a tag that must not be taken for markup. Hawk has to see it in his list
    // exactly as it was typed.
    wolf.Type("roomName", "Night <b>patrol");
    Picture(world, wolf, "setup");
    ConfirmRoomCreation(wolf);
    wolf.WaitToSee("You need a room card");
    Picture(world, wolf, "no_card");
    // Back in the setup, the name is still filled in. The second attempt below does not type it
    // again.
    wolf.Tap("Cancel", "Create room window");

    world.Operate({"grant", "wolf", "cards", "3"});
    // The creation is taken up again from the same setup, now that a card is there.
    wolf.Tap("createOperation");
    Picture(world, wolf, "create_window");
    wolf.Tap("Confirm", "Create room window");
    const std::string id = WaitForRoomPanel(wolf);
    // One of the three cards is paid, so 2 is expected twice: on the screen, which follows the
    // store after a moment, and in the store itself.
    world.RunUntil([&] { return wolf.Find<MainManager>()->ui.allTexts.roomCardTexts[0]->GetText() == "2"; });
    EXPECT_EQ(Stored(world, PathOf(wolf, UserTree::RoomCards)).Text(), "2");
    // The presence of a player in a room is the room's id. In the menu it is "1", as other tests
    // check.
    world.RunUntil([&] { return Stored(world, PathOf(wolf, UserTree::IsOnline)).Text() == id; }, 1s);

    hawk.WaitToSee("Night <b>patrol");
    hawk.Tap("Filters");
    // Each of these filters fits the room: the first tap hides it and the second brings it back.
    for (const char* filter : {"sandbox filter", "marusha filter", "roomWaiting filter"}) {
        hawk.Tap(filter);
        hawk.WaitToSee("No rooms to show", 1s);
        hawk.Tap(filter);
        hawk.WaitToSee("ID: " + id, 1s);
    }
    // These two describe other rooms, so switching them must leave this one on the list and ready
    // to be joined.
    hawk.Tap("orlava filter");
    hawk.Tap("roomPlaying filter");
    hawk.Tap("Join");
    Picture(world, hawk, "join_question");
    hawk.Tap("Confirm", "Question window");
    WaitForRoomPanel(hawk);
    wolf.WaitToSee("Players (2/6)");
    world.RunFor(100ms);
    // Each player finds himself at the top, whether or not he is the commander. The star goes with
    // the commander.
    EXPECT_EQ(Members(wolf), (Rows{"wolf*", "hawk"}));
    EXPECT_EQ(Members(hawk), (Rows{"hawk", "wolf*"}));

    wolf.Tap("Previous", "Map");
    // After one change the other settings are locked too, and not just the map.
    EXPECT_FALSE(wolf.CanTap("FriendlyFire")) << "one change at a time";
    hawk.WaitToSee("Port Selmin");
    // A member sees the settings but cannot change them or start the match.
    EXPECT_FALSE(hawk.CanTap("Next", "Map"));
    EXPECT_FALSE(hawk.CanTap("startGame"));
    world.RunFor(SettingLock);
    Picture(world, wolf, "commander");
    Picture(world, hawk, "member");
    wolf.Tap("Time and weather");
    hawk.Tap("Time and weather");
    for (const char* hour : {"12:00", "19:00"}) {
        // Two steps lead to 12:00 and then to 19:00. Each must arrive at hawk before the lock has
        // run out for the next.
        wolf.Tap("Next", "StartTime");
        hawk.WaitToSee(hour);
        world.RunFor(SettingLock);
    }
    EXPECT_TRUE(hawk.Sees("Rain"));
    Picture(world, wolf, "world_tab");
    wolf.Tap("Tasks");
    wolf.Tap("Residential");
    world.RunFor(SettingLock);
    // The tasks travel as a string of digits. Read from hawk's side, it shows that the change has
    // crossed the relay.
    EXPECT_EQ(RelayOf(hawk).CurrentRoom()->properties.Get<std::string>(SANDBOX_TASKS), "101");
    Picture(world, wolf, "tasks_tab");
    hawk.Tap("roomInvite");
    hawk.WaitToSee("No friends to invite");
    Picture(world, hawk, "invite_empty");
    hawk.Tap("Close", "Invite window");

    StartRoomMatch(wolf);
    // After four seconds the countdown must still be on hawk's screen, and the scene has to follow
    // within two more.
    world.RunFor(4s);
    EXPECT_TRUE(hawk.Sees("The operation begins"));
    Picture(world, hawk, "starting");
    hawk.WaitForScene("game_scene_2", 2s);
    for (Player* player : {&wolf, &hawk}) {
        WaitForMatch(world, *player);
        EXPECT_EQ(player->GetApp().GetScenes().ActiveName(), "game_scene_2");
        // The room's start time has to reach the sky of both games. The tolerance of 0.3 hours, or
        // 18 minutes, leaves room for the time that has passed in the match.
        EXPECT_NEAR(player->Find<Kestrum::Morvask2::World::WorldManager>()->sky->Hour(), 19, 0.3);
    }
}

TEST(MenuJourney, AMemberWhoseAccountIsGoneKeepsNobodyOut) {
    Playtest world;
    Player& wolf = world.PlayerInMenu("wolf");
    Player& rat = world.PlayerInMenu("rat");
    const std::string id = OpenRoom(world, wolf);
    EnterRoom(rat, id);
    // The record goes while rat is still in the room, so the relay counts a player whose profile
    // can no longer be read.
    Store(world, Path("Users") / IdOf(rat), nullptr);
    Player& hawk = world.PlayerInMenu("hawk");
    EnterRoom(hawk, id);
    hawk.WaitToSee("Players (3/6)");
    // The heading counts three players by the relay, but there are two rows. Rat gets none, and he
    // must hold up neither hawk's row nor the start.
    EXPECT_EQ(Members(hawk), (Rows{"hawk", "wolf*"}));
    StartRoomMatch(wolf);
    WaitForMatch(world, hawk);
}

TEST(MenuJourney, VisibilityDecidesWhoFindsARoom) {
    Playtest world;
    Player& wolf = PlayerInBrowser(world, "wolf");
    Player& lynx = PlayerInBrowser(world, "lynx");
    Player& hawk = world.PlayerInMenu("hawk");
    // The friendship is written into hawk's record, under wolf's id. The restart makes sure that
    // his game begins with it.
    world.Operate({"set", (PathOf(hawk, UserTree::MyFriends) / IdOf(wolf)).Text(), "1"});
    hawk.Restart();
    WaitForMenu(world, hawk);
    OpenRoomBrowser(hawk);

    const std::string id = CreateRoom(world, wolf, "Night patrol");
    lynx.WaitToSee("Night patrol");
    wolf.Tap("visibilityFriends");
    // For lynx, a stranger, the room disappears, while hawk must still see it once the change has
    // had time to arrive.
    lynx.WaitToSee("No rooms to show");
    world.RunFor(SettingLock);
    EXPECT_TRUE(hawk.Sees("Night patrol"));
    Picture(world, hawk, "browser_friend");

    // The list of rooms can be there before the news of a friendship.
    Player& otter = world.PlayerInMenu("otter");
    // Unlike hawk, otter does not restart. The entry may reach the game after the list, so the row
    // has to be added when the news comes.
    Store(world, PathOf(otter, UserTree::MyFriends) / IdOf(wolf), 1);
    world.network.SetConditions("otter", {.delay = 200ms});
    OpenRoomBrowser(otter);
    otter.WaitToSee("Night patrol", 5s);
    wolf.Tap("visibilityPrivate");
    hawk.WaitToSee("No rooms to show");

    // Cutting off the first digit turns an id like 123456 into 23456. Lynx must stay in the
    // browser.
    JoinRoomById(lynx, id.substr(1));
    world.RunFor(1s);
    EXPECT_TRUE(lynx.CanTap("Create room")) << "five digits are no id";
    // A private room is on no list but opens to whoever knows its id.
    JoinRoomById(lynx, id);
    WaitForRoomPanel(lynx);

    lynx.Tap("Rank");
    lynx.Tap("Back");
    world.RunFor(500ms);
    EXPECT_TRUE(lynx.Sees("Waiting for the commander")) << "the profile leads back into the room";

    LeaveRoom(wolf);
    // The commander has left, so the command passes to lynx, who gets the start button. The room
    // stays private until he changes that.
    lynx.WaitToTap("startGame");
    EXPECT_EQ(Members(lynx), Rows{"lynx*"});
    EXPECT_EQ(Stored(world, PathOf(wolf, UserTree::IsOnline)).Text(), "1");
    lynx.Tap("visibilityPublic");
    wolf.WaitToSee("Night patrol");
}

TEST(MenuJourney, EachRefusalHasItsMessageAndTheListGoesOn) {
    Playtest world;
    Player& wolf = PlayerInBrowser(world, "wolf");
    Player& late = PlayerInBrowser(world, "late");
    JoinRoomById(late, "999999");
    late.WaitToSee("no room with this id");
    Picture(world, late, "refused");
    // The message is still up after the picture. It is closed here, and the list behind it has to
    // go on.
    ExpectRefusal(late, "no room with this id");

    world.Operate({"grant", "wolf", "cards", "1"});
    wolf.Tap("Create room");
    wolf.Tap("4", "roomSize");
    ConfirmRoomCreation(wolf);
    const std::string id = WaitForRoomPanel(wolf);
    // Late only watches from now on. His numbers change from 1/4 to 4/4 and back to 3/4 without a
    // visit to another screen.
    late.WaitToSee("1/4");
    std::vector<Player*> members;
    for (const char* name : {"hawk", "lynx", "otter"}) {
        members.push_back(&PlayerInBrowser(world, name));
        JoinRoomById(*members.back(), id);
    }
    late.WaitToSee("4/4");
    // A full room keeps its row and its button. The refusal comes from the attempt to join.
    late.Tap("Join");
    late.Tap("Confirm", "Question window");
    ExpectRefusal(late, "This room is full");
    // The last member, otter, makes way, so hawk and lynx are the two left beside the commander.
    LeaveRoom(*members.back());
    late.WaitToSee("3/4");

    StartRoomMatch(wolf);
    // A room that is starting leaves the list, and knowing its id does not help either.
    late.WaitToSee("No rooms to show");
    JoinRoomById(late, id);
    ExpectRefusal(late, "starting its match");

    // The commander leaves in the half second between the members' countdown and the match, so the next player has to
    // load the scene.
    members[0]->WaitToSee("Marusha");
    world.RunUntil([&] { return !members[0]->Sees("The operation begins"); }, 6s);
    // If the scene were named already, the commander's leaving would fall after the gap and test
    // nothing.
    ASSERT_FALSE(RelayOf(wolf).CurrentRoom()->properties.Contains(Online::SceneKey));
    wolf.Quit();
    WaitForMatch(world, *members[0]);
    WaitForMatch(world, *members[1]);

    // The match is running by now, so its room is listed again and leads straight into it.
    late.Tap("Join");
    late.Tap("Confirm", "Question window");
    WaitForMatch(world, late);
}

TEST(MenuJourney, TheBrowserListsOnlyTheRoomsOfItsRegion) {
    Playtest world;
    Player& wolf = PlayerInBrowser(world, "wolf");
    const std::array rooms = {std::pair{"hawk", "Night patrol"}, std::pair{"kestrel", "Armour only"},
                              std::pair{"otter", "NEW PLAYERS ARE VERY WELCOME"}};
    int map = 0;
    for (const auto& [name, description] : rooms) {
        Player& owner = PlayerInBrowser(world, name);
        CreateRoom(world, owner, description);
        // The owners write values that their screens would not give at this point. The three rooms
        // get maps 0, 1 and 2 and statuses 0, 1 and 0, so the list shows rows of different kinds.
        owner.Inside([&] {
            Online::Relay().SetRoomProperties(
                {{GAME_MAP, static_cast<std::uint8_t>(map)}, {ROOM_STATUS, static_cast<std::uint8_t>(map % 2)}});
        });
        ++map;
    }
    // A new room does not begin on this map, so its name shows that a written property has
    // arrived.
    wolf.WaitToSee("Port Selmin");
    Picture(world, wolf, "browser");
    wolf.Tap("Filters");
    Picture(world, wolf, "browser_filters");

    wolf.Tap("Back");
    // Closing the browser must end the subscription to the list too, and not just hide it.
    EXPECT_FALSE(RelayOf(wolf).InLobby());
    wolf.Tap("Play");
    wolf.Tap("Region");
    wolf.Tap("Japan");
    wolf.Tap("Confirm");
    wolf.WaitForScene("SignIn");
    WaitForMenu(world, wolf);
    OpenRoomBrowser(wolf);
    // The three rooms still exist in the first region. None of them may be carried over to the
    // list of the new one.
    wolf.WaitToSee("No rooms to show");
}

TEST(MenuJourney, ACardIsNeverLostToAFailedCreation) {
    Playtest world;
    Player& wolf = PlayerInBrowser(world, "wolf");
    Player& hawk = world.PlayerInMenu("hawk");
    world.Operate({"grant", "wolf", "cards", "2"});
    wolf.Tap("Create room");
    // The grant has to be known to the game before the cloud goes, or the creation would stop for
    // want of a card.
    world.RunUntil([&] { return wolf.Find<MainManager>()->ui.allTexts.roomCardTexts[0]->GetText() == "2"; });

    // Without the cloud nothing is paid, and the window can be closed.
    world.Servers().StopCloud();
    ConfirmRoomCreation(wolf);
    wolf.WaitToSee("Could not create the room", 60s);
    Picture(world, wolf, "create_failed");
    wolf.Tap("Cancel", "Create room window");
    ASSERT_TRUE(world.Servers().StartCloud());
    // Gives the game time to find the cloud again before the next payment.
    world.RunFor(30s);

    // The relay goes away between the payment and the creation.
    world.network.SetConditions("wolf", {.delay = 300ms});
    // On the slow link the store shows the payment before the answer has come back to wolf. In
    // that gap the relay is stopped.
    ConfirmRoomCreation(wolf);
    world.RunUntil([&] { return Stored(world, PathOf(wolf, UserTree::RoomCards)).Text() == "1"; });
    world.Servers().StopRelay();
    world.network.SetConditions("wolf", {});
    wolf.WaitToSee("Connection lost", 90s);
    ASSERT_TRUE(world.Servers().StartRelay());
    wolf.Tap("Back to sign-in");
    wolf.WaitForScene("SignIn");
    WaitForMenu(world, wolf);
    // Hawk lost the same relay and needs a new connection before he can open his room.
    hawk.Restart();
    WaitForMenu(world, hawk);

    // The next try is free, and goes on when a name is taken: the dice are set to draw the name of hawk's room first.
    wolf.Inside([] { Dice() = Random(7); });
    // The name is drawn with the game's own dice from seed 7. Setting the same seed again makes
    // the game draw the same name.
    const std::string taken = wolf.Inside(RandomRoomName);
    OpenRawRoom(world, hawk, taken, {});
    OpenRoomBrowser(wolf);
    wolf.Tap("Create room");
    ConfirmRoomCreation(wolf);
    int requests = 0;
    RelayOf(wolf).createRoomFailed.Add(&RelayOf(wolf), [&](const Online::JoinFailure&) { ++requests; });
    world.RunUntil([&] {
        // The dice are set anew in each step while wolf is in the lobby, so other draws cannot
        // shift the sequence and the first try meets the taken name. Once he has left the lobby
        // they run on, so the second try draws another name.
        if (RelayOf(wolf).InLobby()) {
            wolf.Inside([] { Dice() = Random(7); });
        }
        return RelayOf(wolf).InRoom();
    });
    EXPECT_EQ(requests, 1);
    EXPECT_NE(WaitForRoomPanel(wolf), taken);
    // The count went from 2 to 1 before the relay was lost. It is still 1, so this room was paid
    // for by that first card.
    EXPECT_EQ(Stored(world, PathOf(wolf, UserTree::RoomCards)).Text(), "1");

    // Leaving uses up the paid room, so the next creation costs the second card and the count ends
    // at 0.
    LeaveRoom(wolf);
    wolf.Tap("Create room");
    ConfirmRoomCreation(wolf);
    WaitForRoomPanel(wolf);
    EXPECT_EQ(Stored(world, PathOf(wolf, UserTree::RoomCards)).Text(), "0");
}

TEST(MenuJourney, QuickPlayOutlivesATakenNumber) {
    Playtest world;
    Player& wolf = world.PlayerInMenu("wolf");
    wolf.Inside([] { Dice() = Random(7); });
    OpenRawRoom(world, world.PlayerInMenu("hawk"), wolf.Inside(RandomRoomName), {});
    StartQuickPlay(wolf);
    int refusals = 0;
    RelayOf(wolf).createRoomFailed.Add(&RelayOf(wolf), [&](const Online::JoinFailure&) { ++refusals; });
    world.RunUntil([&] {
        // The seed is held until the first refusal. If it were set after that as well, each new
        // try would draw the same taken name.
        if (refusals == 0) {
            wolf.Inside([] { Dice() = Random(7); });
        }
        return RelayOf(wolf).InRoom();
    });
    EXPECT_GT(refusals, 0);
}

TEST(MenuJourney, UnsoundRoomsAreNotListedJoinedOrFollowed) {
    Playtest world;
    Player& wolf = PlayerInBrowser(world, "wolf");
    Player& rogue = world.PlayerInMenu("rogue");
    // Rogue is the master of his room, so the relay takes his values as they are. The two seconds
    // let them reach wolf.
    const auto write = [&](const Online::RelayTable& changes) {
        rogue.Inside([&] { Online::Relay().SetRoomProperties(changes); });
        world.RunFor(2s);
    };
    OpenRawRoom(world, rogue, "123456", {{GAME_MAP, std::uint8_t{200}}});
    world.RunFor(2s);
    EXPECT_TRUE(wolf.Sees("No rooms to show"));
    JoinRoomById(wolf, "123456");
    // Gives a join that was begun in spite of the data time to finish. The count of 1 on rogue's
    // side then shows that wolf has not stayed in the room.
    world.RunFor(3s);
    ExpectRefusal(wolf, "could not be loaded");
    EXPECT_EQ(RelayOf(rogue).CurrentRoom()->PlayerCount(), 1);

    // With a map that the game knows, the same room must be listed and open to wolf.
    write({{GAME_MAP, std::uint8_t{1}}});
    EXPECT_TRUE(wolf.Sees("Raw room"));
    JoinRoomById(wolf, "123456");
    WaitForRoomPanel(wolf);
    // The values go bad while wolf is inside. His panel must stay with the last sound ones, Orlava
    // and 05:00.
    write({{GAME_MAP, std::uint8_t{3}}, {GAME_START_TIME, std::uint8_t{9}}});
    EXPECT_TRUE(wolf.Sees("Orlava"));
    wolf.Tap("Time and weather");
    wolf.WaitToSee("05:00", 1s);
}

TEST(MenuJourney, AMasterWhoNamesNoSceneTrapsNobodyBehindTheLoadingScreen) {
    Playtest world;
    Player& wolf = PlayerInBrowser(world, "wolf");
    Player& hawk = world.PlayerInMenu("hawk");
    Player& rogue = world.PlayerInMenu("rogue");
    OpenRawRoom(world, rogue, "123456", {});
    JoinRoomById(wolf, "123456");
    WaitForRoomPanel(wolf);
    // The members are told to start, but no scene is ever named. Wolf's loading screen has to give
    // up by itself within 45 s.
    rogue.Inside([] { Online::Relay().RaiseEvent(START_OP_EVENT_CODE, true, Online::Receivers::Others); });
    wolf.WaitToSee("Connection lost", 45s);

    Player& vandal = world.PlayerInMenu("vandal");
    vandal.Inside([] {
        // This room lists the same kinds of keys as a quick match, all with value 0, but names no
        // scene. Hawk's search must pass it by and not wait in it.
        Online::Relay().CreateRoom(
            {.name = "654321",
             .maxPlayers = 6,
             .properties = {{GAME_MODE, std::uint8_t{0}},
                            {GAME_MAP, std::uint8_t{0}},
                            {VOICE_SUPPORT, std::uint8_t{0}}},
             .listedKeys = {std::string(GAME_MODE), std::string(GAME_MAP), std::string(VOICE_SUPPORT)}});
    });
    QuickPlay(world, hawk);
    EXPECT_NE(RelayOf(hawk).CurrentRoom()->name, "654321");
}

TEST(MenuJourney, WhoeverJoinsDuringAnOutageIsListedAfterIt) {
    Playtest world;
    Player& wolf = world.PlayerInMenu("wolf");
    Player& hawk = world.PlayerInMenu("hawk");
    const std::string id = OpenRoom(world, wolf);
    world.Servers().StopCloud();
    // Joins through the relay directly, which needs nothing from the cloud.
    hawk.Inside([&] { Online::Relay().JoinRoom(id); });
    world.RunUntil([&] { return RelayOf(wolf).CurrentRoom()->PlayerCount() == 2; });
    world.RunFor(5s);
    // The relay counts two players, but hawk's profile cannot be read, so he has no row yet. It
    // must come once the cloud is back, without his joining again.
    EXPECT_EQ(Members(wolf), Rows{"wolf*"});
    ASSERT_TRUE(world.Servers().StartCloud());
    world.RunUntil([&] { return Members(wolf) == Rows{"wolf*", "hawk"}; }, 60s);
}

TEST(MenuJourney, ALostRelayEndsTheRoomAndTheList) {
    Playtest world;
    Player& wolf = PlayerInBrowser(world, "wolf");
    Player& hawk = PlayerInBrowser(world, "hawk");
    CreateRoom(world, wolf, "Night patrol");
    hawk.WaitToSee("Night patrol");
    world.Servers().StopRelay();
    for (Player* player : {&wolf, &hawk}) {
        player->WaitToSee("Connection lost", 90s);
        // The old name must be gone from wolf's panel and from hawk's list, and not just covered
        // by the notice.
        EXPECT_FALSE(player->Sees("Night patrol"));
    }
    // The cloud has not been stopped, so the presence has to fall back from the room's id to "1".
    // Otherwise friends would be pointed to a room that is gone.
    EXPECT_EQ(Stored(world, PathOf(wolf, UserTree::IsOnline)).Text(), "1");
}

TEST(MenuJourney, AFriendWithoutAProfileKeepsNobodyOffTheInvitationList) {
    Playtest world;
    Player& wolf = PlayerInBrowser(world, "wolf");
    Player& hawk = world.PlayerInMenu("hawk");
    CreateRoom(world, wolf, "Night patrol");
    // The id "gone" has no record behind it. It stands beside a real friend, to show that the
    // failed look-up does not hold up the other.
    Store(world, PathOf(wolf, UserTree::MyFriends), {{"gone", 1}, {IdOf(hawk), 1}});
    Rows listed;
    // Replaces the drawing of a row with a note of the name, so the test sees exactly who would be
    // listed.
    wolf.Find<RoomInvitePanel>()->addRow = [&](Entity&, const auto& person, int) { listed.push_back(person.username); };
    wolf.Tap("roomInvite");
    world.RunFor(1s + 4 * world.network.LongestWay());
    EXPECT_EQ(listed, Rows{"hawk"});
}

TEST(MenuJourney, AnInvitationEndsInTheRoomPanelOrInAMessage) {
    Playtest world;
    Player& wolf = PlayerInBrowser(world, "wolf");
    Player& hawk = world.PlayerInMenu("hawk");
    const std::string id = CreateRoom(world, wolf, "Night patrol");
    const auto accept = [&](const std::string& roomId) {
        hawk.Inside([&] { MainManager::Instance()->AcceptOperationInvite(roomId); });
        hawk.Tap("Confirm", "Question window");
    };
    accept("999999");
    ExpectRefusal(hawk, "or it is in another region");
    // The mark of an invitation must be cleared after a refusal, and hawk must not be left in the
    // lobby, since he came from the menu and not from the browser.
    EXPECT_FALSE(hawk.Find<MainManager>()->directJoinRoomFromInvite);
    EXPECT_FALSE(RelayOf(hawk).InLobby());

    // On a slow link hawk has come and gone before wolf has read the profile.
    world.network.SetConditions("wolf", {.delay = 2s});
    accept(id);
    WaitForRoomPanel(hawk);
    EXPECT_TRUE(hawk.Sees("Night patrol"));
    LeaveRoom(hawk);
    // Wolf's slow answer arrives in this time. Hawk's profile must not put a row in the panel for
    // someone who has left.
    world.RunFor(10s);
    EXPECT_EQ(Members(wolf), Rows{"wolf*"});

    world.network.SetConditions("hawk", {.delay = 2s});
    accept(id);
    world.RunFor(2s);
    // The relay stops while hawk's request is on its way. The loss has a notice of its own, and
    // the message for a refused join must not appear with it.
    world.Servers().StopRelay();
    hawk.WaitToSee("Connection lost", 60s);
    EXPECT_FALSE(hawk.Sees("Could not join"));
}

}  // namespace
}  // namespace Testing
