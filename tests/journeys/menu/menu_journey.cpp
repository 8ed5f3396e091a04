/*
 * Drives the main menu through simulated players, from the lobby and quick play to sign-out,
 * regions, the inbox and a lost relay. A test usually builds its own Playtest world, brings
 * players to the menu and works by taps on what they see. It then compares the screen with the
 * state of the relay client and with the stored records. Where no tap leads to a state, Inside
 * runs code in that player's own game, which is how managers such as MainManager are reached.
 * Changes made on the server for the next start of a game have to come before its Launch or
 * Restart.
 */
#include <gtest/gtest.h>

#include "engine/render/renderer.h"
#include "engine/ui/text.h"
#include "game/base/ui/widgets/question_window.h"
#include "game/match/mode/match_controller.h"
#include "game/menu/news/slide_show_ui.h"
#include "game/menu/shell/main_manager.h"
#include "game/services/character/player_visiual_manager.h"
#include "game/services/gateway/db_manager.h"
#include "game/services/gateway/friends_gateway.h"
#include "game/services/loading/timeout_helper.h"
#include "game/services/record/user_data.h"
#include "game/services/relay/network_status.h"
#include "game/services/settings/options_manager.h"
#include "server/host/host.h"
#include "support/playtest/match_room.h"
#include "support/playtest/menu_steps.h"
#include "support/playtest/observations.h"
#include "support/playtest/room_steps.h"

namespace Testing {
namespace {

using namespace Engine;
using Kestrum::Morvask2::DBManager;
using Kestrum::Morvask2::UserData;
using Kestrum::Morvask2::GameManagement::MainManager;

/// Takes a picture once windows have faded in.
void Picture(Playtest& world, Player& player, const std::string& name) {
    // This half second is part of the test's own time, so checks after a picture see the settled
    // screen, and clocks on the screen have moved on by as much.
    world.RunFor(500ms);
    player.Screenshot("menu/" + name);
}

TEST(MenuJourney, ShowsThePlayersRecordOnceTheRelayIsConnected) {
    Playtest world;
    Player& wolf = world.PlayerInMenu("wolf");
    Picture(world, wolf, "lobby_new_player");
    EXPECT_TRUE(wolf.Sees("Guest account"));
    EXPECT_FALSE(wolf.Sees("bonus"));

    // The id is read while the game runs, because the paths below are needed after it has quit.
    const std::string id = IdOf(wolf);
    const std::string user = "Users/" + id + "/";
    wolf.Quit();
    // A grant adds to what is there. The lobby shows 12,450 later, which is this grant of 12,350
    // on top of the 100 that the new player had.
    world.Operate({"grant", "wolf", "soft", "12350"});
    world.Operate({"grant", "wolf", "premium", "85"});
    world.Operate({"grant", "wolf", "cards", "3"});
    world.Operate({"set", user + UserTree::Experience, "9000"});
    world.Operate({"set", user + UserTree::Clan, R"("wolves")"});
    // The tag looks like markup on purpose. It has to appear in the lobby letter by letter, as
    // "[<b>] wolf".
    world.Operate({"set", "ClanDataPublic/wolves/Profile/Summary", R"({"Name": "Iron Wolves", "Tag": "<b>"})"});
    // A factor of 1.25 is shown as a bonus of 25%. Nothing is set for coins, so the line about
    // them must be absent below.
    world.Operate({"set", "GameConfigs/ExpBonus", "1.25"});
    constexpr int OtherSuit = 7;
    world.Operate({"set", user + UserTree::Suit, std::to_string(OtherSuit)});
    // The relay is stopped while the cloud goes on, so the menu can open with the player's record
    // but without a way to play.
    world.Servers().StopRelay();

    wolf.Launch();
    wolf.WaitForScene("MainMenu");
    world.RunFor(5s);
    EXPECT_TRUE(wolf.Sees("Connecting to the server"));
    EXPECT_FALSE(wolf.CanTap("Play"));

    ASSERT_TRUE(world.Servers().StartRelay());
    WaitForMenu(world, wolf);
    EXPECT_EQ(RelayOf(wolf).UserId(), id);
    wolf.WaitToSee("[<b>] wolf");
    for (const char* text : {"12,450", "85", "Experience bonus", "25%"}) {
        EXPECT_TRUE(wolf.Sees(text)) << text;
    }
    EXPECT_FALSE(wolf.Sees("Coin bonus"));
    // The pieces of gear are indexed by item number. The new suit has to be on and the starting
    // one off, or the soldier would wear both.
    const auto& gear = wolf.Find<MainManager>()->lobbySoldier->soldierItems;
    EXPECT_TRUE(gear[OtherSuit]->IsActive());
    EXPECT_FALSE(gear[Kestrum::Morvask2::Item::StartingSuit]->IsActive());
    const auto& texts = wolf.Find<MainManager>()->ui.allTexts;
    EXPECT_EQ(texts.roomCardTexts[0]->GetText(), "3");
    EXPECT_EQ(texts.levelTexts[0]->GetText(), std::to_string(UserData::GetRankOtherUser(9000)));
    Renderer& renderer = wolf.GetApp().Shared<Renderer>();
    // The low level is drawn first, so that the last frame before the statistics is one of level
    // 1.
    renderer.SetQualityIndex(0);
    Picture(world, wolf, "lobby_low_quality");
    renderer.SetQualityIndex(1);  // the level that the budget is for
    Picture(world, wolf, "lobby");
    // Copied before the screen size changes, since LastFrame would then speak of another picture.
    const FrameStatistics drawn = renderer.LastFrame();
    // Recorded whether or not the limits hold, so the report shows how near the lobby is to them.
    RecordProperty("triangles", drawn.triangles);
    RecordProperty("drawCalls", drawn.drawCalls);
    EXPECT_LE(drawn.triangles, 120'000);
    EXPECT_LE(drawn.drawCalls, 250);
    // 1680 by 720 is a wide 21:9 screen, and 1024 by 768 a 4:3 one. The pictures show how the
    // layout takes the two extremes.
    wolf.SetScreenSize(1680, 720);
    Picture(world, wolf, "lobby_wide");
    wolf.SetScreenSize(1024, 768);
    Picture(world, wolf, "lobby_tablet");
}

TEST(MenuJourney, BannersAdvanceAndTheSoldierTurns) {
    Playtest world;
    Player& wolf = world.PlayerInMenu("wolf");
    const auto carousel = wolf.Find<Kestrum::UI::SlideShowUI>();
    EXPECT_EQ(carousel->CurrentIndex(), 0);
    // The banners go round: after index 2 comes 0 again, which also leaves the carousel where the
    // swipes below expect it.
    for (const int next : {1, 2, 3, 0}) {
        world.RunUntil([&] { return carousel->CurrentIndex() == next; }, 16s);
    }
    world.RunFor(1s);

    const Vec2 middle = wolf.PointOf("Release notes");
    const auto swipe = [&](float pixels) {
        // A positive distance pulls to the right, towards the previous banner, and a negative one
        // leads on to the next. The drag always starts from the same point, whichever banner is
        // there.
        wolf.DragAt(middle, middle + Vec2(pixels, 0), 0.4);
        world.RunFor(500ms);
        return carousel->CurrentIndex();
    };
    EXPECT_EQ(swipe(60), 0) << "there is nothing before the first";
    EXPECT_EQ(swipe(-12), 0) << "too short";
    EXPECT_EQ(swipe(-60), 1);
    EXPECT_EQ(swipe(-60), 2);
    // The swipes began on a banner, so each could have been mistaken for a tap on it.
    EXPECT_TRUE(wolf.device.openedAddresses.empty());
    wolf.Tap("Join the community");
    EXPECT_EQ(wolf.device.openedAddresses.size(), 1u);

    const Entity& soldier = wolf.Find<MainManager>()->lobbySoldier->GetEntity();
    const auto turn = [&] {
        // The angle lies between the old and the new forward direction and has no sign, so the
        // test asks how far the soldier turns and not which way.
        const Quat before = soldier.Rotation();
        wolf.DragAt({300, 300}, {400, 300}, 0.4);
        world.RunFor(200ms);
        return Angle(before * Axis::Forward, soldier.Forward());
    };
    const float turned = turn();
    EXPECT_GT(turned, 10);
    wolf.Tap("Profile");
    wolf.WaitToTap("Change name");
    // The same drag of 100 pixels now falls on a different number of frames. A turn that was added
    // up per frame would come out different from the first one.
    world.frameTime = FromSeconds(1.0 / 120);
    EXPECT_NEAR(turn(), turned, 1) << "there too, and as far at any frame rate";
    wolf.Tap("Back");

    wolf.WaitToTap("Release notes");
    wolf.Tap("Release notes");
    wolf.WaitToSee("Welcome to Morvask 2");
    wolf.Tap("Close");
    wolf.WaitToTap("Play");
}

TEST(MenuJourney, TheLeaderboardHasNothingToWaitFor) {
    Playtest world;
    Player& wolf = world.PlayerInMenu("wolf");
    // The panel is opened through the manager and closed by a tap, so the way back is still tested
    // as a player would use it.
    wolf.Inside([] { MainManager::Instance()->OpenPanel(Kestrum::Morvask2::Panels::Leaderboard); });
    Picture(world, wolf, "leaderboard");
    EXPECT_FALSE(wolf.Sees("Loading"));
    wolf.Tap("Back");
    wolf.WaitToTap("Play");
}

TEST(MenuJourney, QuickPlayGathersPlayersWithTheSameChoices) {
    Playtest world;
    Player& wolf = world.PlayerInMenu("wolf");
    Player& hawk = world.PlayerInMenu("hawk");
    Player& lynx = world.PlayerInMenu("lynx");
    // The card is there to be left alone: the count must still be 1 once the quick match has
    // begun.
    world.Operate({"grant", "wolf", "cards", "1"});

    wolf.Tap("Play");
    Picture(world, wolf, "play_panel");
    wolf.Tap("Find a match");
    // Four seconds and the half second of the picture make 4.5 s, so the clock must read 00:04 and
    // the player must not be in a room yet.
    world.RunFor(4s);
    Picture(world, wolf, "searching");
    EXPECT_TRUE(wolf.Sees("00:04"));
    EXPECT_FALSE(RelayOf(wolf).InRoom());
    // The limit allows for the rest of the search and four trips over the network, so it grows
    // with the delay that the world is set to.
    wolf.WaitForScene("game_scene_0", 2s + 4 * world.network.LongestWay());
    EXPECT_EQ(RelayOf(wolf).CurrentRoom()->maxPlayers, 6);
    EXPECT_EQ(Stored(world, PathOf(wolf, UserTree::RoomCards)).Text(), "1");

    QuickPlay(world, hawk);
    // Hawk made the same choices, so he has to land in wolf's room and not in one of his own.
    EXPECT_EQ(RelayOf(hawk).CurrentRoom()->name, RelayOf(wolf).CurrentRoom()->name);

    lynx.Tap("Lobby choice");
    lynx.Tap("Voice");
    Picture(world, lynx, "quick_play_options");
    // The restart shows that the choice of voice is stored and not just held by the open panel.
    lynx.Restart();
    WaitForMenu(world, lynx);
    QuickPlay(world, lynx);
    EXPECT_EQ(RelayOf(lynx).CurrentRoom()->PlayerCount(), 1) << "the choice of voice is kept, and keeps them apart";
}

TEST(MenuJourney, WhoSearchTogetherPlayTogether) {
    Playtest world;
    const std::array players{&world.PlayerInMenu("wolf"), &world.PlayerInMenu("hawk"), &world.PlayerInMenu("lynx")};
    // The delay is set once all three are in the menu, so it slows their searches and not their
    // way here. On slow links each could fail to see the others' rooms and open one of his own.
    world.network.SetConditions({.delay = 300ms});
    // Whether they meet is a matter of timing, so the same players try four times, one match after
    // another.
    for (int match = 0; match < 4; ++match) {
        // The panels are all opened first. The taps on "Find a match" then follow each other with
        // nothing in between.
        for (Player* player : players) {
            player->Tap("Play");
        }
        for (Player* player : players) {
            player->Tap("Find a match");
        }
        for (Player* player : players) {
            player->WaitForScene("game_scene_0");
            // The first pass compares the first player with himself, but by then he has reached
            // the scene, so the others have a room to be compared with.
            EXPECT_EQ(RelayOf(*player).CurrentRoom()->name, RelayOf(*players[0]).CurrentRoom()->name) << match;
        }
        for (Player* player : players) {
            WaitForMatch(world, *player);
            LeaveMatch(*player);
        }
        for (Player* player : players) {
            WaitForMenu(world, *player);
        }
    }
}

TEST(MenuJourney, DeathmatchIsReachedAndLeftForAWorkingMenu) {
    Playtest world;
    Player& wolf = world.PlayerInMenu("wolf");
    QuickPlay(world, wolf, "Karst Depot");
    EXPECT_EQ(wolf.GetApp().GetScenes().ActiveName(), "game_scene_3");
    EXPECT_EQ(RelayOf(wolf).CurrentRoom()->maxPlayers, 8);
    // The button shows that the match can be played and has not merely been loaded.
    wolf.WaitToTap("Deploy");

    wolf.Inside([] { Kestrum::Morvask2::GameManagement::MatchController::Instance()->LeaveGame(); });
    WaitForMenu(world, wolf);
    // The choice of map has to outlast the match, and the second quick play below must work from
    // the menu that the match returned to.
    EXPECT_TRUE(wolf.Sees("Team deathmatch · Karst Depot"));
    QuickPlay(world, wolf, "Karst Depot");
}

TEST(MenuJourney, ACancelledSearchNeverEndsInARoom) {
    Playtest world;
    Player& wolf = world.PlayerInMenu("wolf");
    Player& hawk = world.PlayerInMenu("hawk");
    // Waits until hawk's game is joining, lets it go on for the given time and cancels. The
    // request cannot be called back, so the client has to pass through Leaving before it is Ready
    // again.
    const auto cancelWhileJoining = [&](Duration after) {
        StartQuickPlay(hawk, "Karst Depot");
        world.RunUntil([&] { return RelayOf(hawk).State() == Online::RelayState::Joining; });
        world.RunFor(after);
        hawk.Tap("Cancel");
        world.RunUntil([&] { return RelayOf(hawk).State() == Online::RelayState::Leaving; });
        // An answer still on its way has time to arrive here, and it must not pull hawk into a
        // room after all.
        world.RunFor(5s);
        EXPECT_EQ(RelayOf(hawk).State(), Online::RelayState::Ready);
        EXPECT_FALSE(hawk.Find<MainManager>()->quickMatchJoin);
        // Closes the play panel, so that the next round can start from the menu.
        hawk.Tap("Back");
    };
    world.network.SetConditions("hawk", {.delay = 300ms});
    // One round trip later the search has found nothing, and is creating a room.
    cancelWhileJoining(world.network.LongestWay() + 150ms);
    // Now there is a room to be found. The second search is cancelled while it joins wolf's room,
    // where the first one had been opening its own.
    QuickPlay(world, wolf, "Karst Depot");
    cancelWhileJoining(0ms);
    // Wolf must be alone. A 2 would mean that hawk's cancelled search had left him in the room.
    EXPECT_EQ(RelayOf(wolf).CurrentRoom()->PlayerCount(), 1);
}

TEST(MenuJourney, ALostRelayInAMatchLeadsBackToSignIn) {
    Playtest world;
    Player& wolf = world.PlayerInMenu("wolf");
    // Taken beforehand, because the player's id is empty after the loss, as a check below shows,
    // and the record could not be found by it.
    const Path presence = PathOf(wolf, UserTree::IsOnline);
    QuickPlay(world, wolf);
    world.Servers().StopRelay();
    wolf.WaitToSee("Disconnected");
    Picture(world, wolf, "disconnected");
    EXPECT_TRUE(wolf.Sees("(x"));
    // The cloud is still running, so the game itself has to mark the player as offline.
    EXPECT_EQ(Stored(world, presence).Text(), "0");
    EXPECT_EQ(IdOf(wolf), "");

    // A second cause is reported while the notice is up. It must not replace the number of the
    // first one, which is what explains the loss.
    wolf.Inside([] { Kestrum::Networking::TimeoutHelper::Instance()->Timeout(12); });
    EXPECT_FALSE(wolf.Sees("(x12)")) << "the first cause stays";

    ASSERT_TRUE(world.Servers().StartRelay());
    wolf.Tap("Back to sign-in");
    wolf.WaitForScene("SignIn");
    WaitForMenu(world, wolf);
    EXPECT_FALSE(wolf.Sees("Disconnected"));
}

TEST(MenuJourney, WaitsForAnAbsentRelayEndInTheNetworkNotice) {
    for (const char* way : {"Find a match", "Browse rooms"}) {
        SCOPED_TRACE(way);
        Playtest world;
        Player& wolf = world.PlayerInMenu("wolf");
        // The panel is opened while the relay still answers. Its loss then meets a player who is
        // about to search or to browse.
        wolf.Tap("Play");
        world.Servers().StopRelay();
        wolf.Tap(way);
        wolf.WaitToSee("Connection lost", 60s);
        EXPECT_TRUE(wolf.Sees("n/a"));
        Picture(world, wolf, "network_problem");
        wolf.Tap("Back to sign-in");
        wolf.WaitForScene("SignIn");
    }
}

TEST(MenuJourney, TheNextAccountAndTheNextRegionGetTheirOwnConnection) {
    Playtest world;
    Player& player = world.PlayerInMenu("wolf");
    const std::string first = IdOf(player);
    // An empty key gives the path of the whole record. It is kept from before the sign-out, to
    // look for the guest's old record afterwards.
    const Path record = PathOf(player, {});
    player.Tap("settings");
    player.Tap("Sign out");
    player.WaitToSee("lost for good");
    Picture(world, player, "sign_out");
    player.Tap("Confirm");
    player.WaitForScene("SignIn");
    // Signing out as a guest deletes the record, as the question has warned.
    EXPECT_FALSE(Stored(world, record).Exists());

    RegisterIntoMenu(world, player, "hawk@example.org", "hawk");
    EXPECT_FALSE(player.Sees("Guest account"));
    // The same run of the game now belongs to another account. The relay must know the player by
    // the new id and not go on with the guest's connection.
    EXPECT_EQ(RelayOf(player).UserId(), IdOf(player));
    EXPECT_NE(IdOf(player), first);

    player.Tap("Play");
    player.Tap("Region");
    Picture(world, player, "regions");
    player.Tap("Japan");
    // A cancelled question must change nothing and leave the region open to be chosen again.
    player.Tap("Cancel");
    player.Tap("Japan");
    player.Tap("Confirm");
    player.WaitForScene("SignIn");
    WaitForMenu(world, player);
    EXPECT_EQ(RelayOf(player).Region(), "jp");
    OpenRoom(world, player);
    // The value comes from the account that signed in last. "wolf" here would mean that something
    // of the first one had been kept.
    EXPECT_EQ(RelayOf(player).CurrentRoom()->properties.Get<std::string>("C"), "hawk");
}

TEST(MenuJourney, APlayerOfARegionWithoutARelayIsMovedToAnother) {
    Playtest world;
    // The address is dumped as JSON, with its own quotes, so it can be put into the object below
    // as it stands.
    const std::string address = Stored(world, "0-Credentials/Relay/Hosts/tr").Value().dump();
    // The whole list of hosts is replaced, which leaves tr as the one region with a relay.
    world.Operate({"set", "0-Credentials/Relay/Hosts", "{\"tr\":" + address + "}"});
    // The device speaks Japanese, yet the player has to be moved to tr, the only region that has a
    // host left.
    Player& wolf = world.PlayerInMenu("wolf", {.device = {.language = "ja"}});
    EXPECT_EQ(RelayOf(wolf).Region(), "tr");
    wolf.Tap("Play");
    wolf.WaitToSee("Türkiye");
}

TEST(MenuJourney, TheBuyWindowIsEmptiedForItsNextUser) {
    Playtest world;
    Player& wolf = world.PlayerInMenu("wolf");
    const auto& buy = wolf.Find<MainManager>()->ui.buyItemPanel;
    // The fields are filled by hand to give the window something of each kind to forget: a
    // question, two prices and a notice of failure.
    wolf.Inside([&] {
        buy.panel->Ask("buy", "Ten room cards", [] {});
        buy.vavuzizOdazText->SetText("5,000");
        buy.morvaskCoinText->SetText("250");
        buy.faildNotification->SetActive(true);
    });
    Picture(world, wolf, "buy_window");
    const auto shown = {"Ten room cards", "5,000", "250", "to earn more", "Cancel"};
    for (const char* text : shown) {
        EXPECT_TRUE(wolf.Sees(text)) << text;
    }

    wolf.Inside([] { MainManager::Instance()->ResetBuyPanel(); });
    // One step lets the emptied window take effect on the screen before it is read.
    world.Step();
    for (const char* text : shown) {
        // "Cancel" is among these texts, so the window must be closed as well as emptied.
        EXPECT_FALSE(wolf.Sees(text)) << text;
    }
}

TEST(MenuJourney, TheOverlaysAndTheRoomHooksFollowTheRelay) {
    using Kestrum::Networking::RelayCallbackManager;
    // Declared before the world, and so destroyed after it. The hooks hold a reference to this
    // string and may still run while the games are shut down.
    std::string heard;
    Playtest world;
    Player& wolf = world.PlayerInMenu("wolf");
    Player& hawk = world.PlayerInMenu("hawk");
    wolf.Inside([&] {
        Kestrum::Morvask2::OptionsManager::Instance()->ShowFPS(true);
        // The hooks are called through this component, so it has to exist before the room is
        // opened.
        CreateEntity("Hooks").Add<RelayCallbackManager>();
        RelayCallbackManager::Hooks& hooks = RelayCallbackManager::GetHooks();
        hooks.JoinRoom.Add(nullptr, [&] { heard += "joined, "; });
        hooks.PlayerEnteredRoom.Add(nullptr, [&](Online::PlayerRef player) { heard += player->nickname + " came"; });
    });
    EnterRoom(hawk, OpenRoom(world, wolf));
    wolf.WaitToSee("Player: 2");
    // The string proves the order and the number of calls: wolf's own joining comes first, and
    // neither hook runs twice.
    EXPECT_EQ(heard, "joined, hawk came");
    Picture(world, wolf, "overlays");
}

TEST(MenuJourney, AnExpiredInvitationGetsNoRow) {
    Playtest world;
    Player& wolf = world.PlayerInMenu("wolf");
    wolf.Inside([] {
        const std::int64_t now = DBManager::GetCurrentTimeStamp();
        // The cache is a reference, so the three entries go straight into the manager's own list.
        // All happens within one call, which gives the cloud no chance to change it before the
        // check.
        auto& invitations = DBManager::Instance()->friends->operationInviteCache;
        invitations = {{"111111", "hawk", now}, {"222222", "lynx", now - 302'000}, {"333333", "otter", now}};
        MainManager::Instance()->RefreshInbox();
        // The middle entry is too old. It must get no row and must also leave the cache, while the
        // two others keep their order, so that index 1 is now otter's.
        EXPECT_EQ(MainManager::Instance()->ui.inboxContent->ChildCount(), 2);
        // Stops here if the size is wrong, since the next line would read past the end of a
        // shorter list.
        ASSERT_EQ(invitations.size(), 2u);
        EXPECT_EQ(invitations[1].opId, "333333");
    });
}

}  // namespace
}  // namespace Testing
