/*
 * Plays team deathmatch with scripted players in one simulated world, and checks what each of them
 * sees: scores, boards, feed, kill camera and places to deploy. Most tests gather their players
 * with Muster, which brings them into the fixture's room and deploys them. Kills mostly come from
 * ShootDead, which sends the damage call directly; tests about aiming, ammunition or cover drive
 * SoldierControls instead. A soldier exists once in each player's game, so SoldierOf with two
 * players means the first one's copy in the second one's game. What one player does reaches the
 * others only while the world runs, so checks follow a wait.
 */
#include "engine/physics/physics.h"
#include "engine/render/camera.h"
#include "engine/ui/group.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "game/base/framework/events.h"
#include "game/base/ui/game_colors.h"
#include "game/match/combat/shot_layers.h"
#include "game/match/deathmatch/tdm_manager.h"
#include "game/match/deathmatch/tdm_ui.h"
#include "game/match/feed/kill_feed_manager.h"
#include "game/match/feed/kill_feed_ui.h"
#include "game/match/hud/name_tags.h"
#include "game/match/mode/game_mode_helper.h"
#include "game/match/mode/relay_extensions.h"
#include "game/match/mode/spawn_point.h"
#include "game/match/soldier/camera/kill_cam.h"
#include "game/match/soldier/interaction/interactive_collider.h"
#include "game/match/soldier/player_weapon.h"
#include "game/match/soldier/soldier_calls.h"
#include "journeys/match/match_journey.h"
#include "rules/room_keys.h"
#include "support/playtest/either_hand.h"
#include "support/playtest/enemy_steps.h"
#include "support/playtest/yard.h"

namespace Testing {
namespace {

using namespace Engine;
using namespace Kestrum::Morvask2::Network::RelayExtensions;
namespace SoldierCalls = Kestrum::Morvask2::SoldierCalls;
using Kestrum::Morvask2::GameColors;
using Kestrum::Morvask2::GameCore::KillCam;
using Kestrum::Morvask2::GameManagement::GameModeHelper;
using Kestrum::Morvask2::GameManagement::KillFeedManager;
using Kestrum::Morvask2::Player::PlayerBehaviour;
using Kestrum::Morvask2::TDM::TDM_Manager;
using Kestrum::Morvask2::UI::KillFeedUIBinding;
using Kestrum::Morvask2::UI::TDM_UI;
using Online::Relay;
using Lines = std::vector<std::string>;

// The teams are 1 and 2, and 0 means that the player has not been given one yet.
int TeamOf(Player& player) {
    return player.Inside(GetLocalTeamCode);
}

// The pointer is dereferenced at once, so the player's match screen must exist by then.
TDM_UI& ScreenOf(Player& player) {
    return *player.Inside(TDM_UI::Instance);
}

// The player must be in a room, for CurrentRoom is dereferenced without a test.
std::string RoomNameOf(Player& player) {
    return player.Inside([] { return Relay().CurrentRoom()->name; });
}

/// "ours:theirs"
std::string ScoreOf(Player& player) {
    // The order depends on whose screen it is: after one kill by wolf, he reads "1:0" and hawk
    // reads "0:1".
    const TDM_UI& screen = ScreenOf(player);
    return screen.ourTeam.scores[0]->GetText() + ":" + screen.opposingTeam.scores[0]->GetText();
}

/// "name kills/deaths" for each row.
Lines Board(const TDM_UI::SideUI& side) {
    Lines lines;
    for (const auto& row : side.rows) {
        // Rows that are switched off are skipped, so the number of lines is the number of players
        // shown. The order is that of the screen, and tests rely on it.
        if (row->GetEntity().IsActiveSelf()) {
            lines.push_back(row->Username->GetText() + " " + row->Kill->GetText() + "/" + row->Death->GetText());
        }
    }
    return lines;
}

/// Sends what the shooter's game sends for a deadly hit.
void ShootDead(Player& shooter, Player& victim) {
    // The call goes through the shooter's copy of the victim and names the shooter's local player
    // as the one who did it, so it has to be made inside his game. MaxHP kills even a soldier with
    // full health. Nothing has arrived when this returns: the caller must let the world run.
    const Ref<PlayerBehaviour> target = SoldierOf(victim, shooter);
    shooter.Inside([&] {
        target->onlinePlayer.pw->Call(SoldierCalls::SyncDamage, Online::Target::All, PlayerBehaviour::MaxHP,
                                      Relay().LocalPlayer(), 0, false);
    });
}

// Adds a deathmatch room to the world of MatchJourney. The base class owns the world, so it exists
// before the room is built on it.
class DeathmatchJourney : public MatchJourney {
protected:
    /// Lets players join at the same moment, and deploys them. Every other one has a keyboard and a mouse: on the clean
    /// link the second, and on the poor one the first.
    std::vector<Player*> Muster(const Lines& names) {
        // The result keeps the order of the names, which need not be the order in which the room
        // let the players in.
        std::vector<Player*> players;
        for (const std::string& name : names) {
            // The size is the index of the player about to be added. For index 0 the left side is
            // true, so he gets touch controls on the clean link and none on the poor one; for
            // index 1 it is the other way round.
            const bool touch = (players.size() % 2 == 0) == IsClean();
            players.push_back(&world.PlayerInMenu(name, {.touchControls = touch}));
        }
        room.EnterTogether(players);
        for (Player* player : players) {
            Deploy(*player);
        }
        // Gives the deployments time to reach the other games, so that tests can look up each
        // other's soldiers at once.
        world.RunFor(1s);
        return players;
    }

    /// Gives the player's team all but one of the kills that it needs to win.
    void BringToMatchPoint(Player& player) {
        // SetTeamScore adds to the score, which is why the present score is taken off. With a goal
        // of 50 and 1 kill made, it adds 48 and the team stands at 49. A test then wins with one
        // more kill or with SetTeamScore(team, 1).
        player.Inside([] {
            const std::uint8_t team = GetLocalTeamCode();
            SetTeamScore(team, GameModeHelper::Instance()->GameModeProfile.tdm_KillGoal - 1 - GetRoomScore(team));
        });
        world.RunFor(1s);
    }

    MatchRoom room{world, {.map = DeathmatchMap}};
};

// One round from end to end: quick play, deployment, a real headshot, the kill camera, the way
// back into the match, victory and the menu.
TEST_P(DeathmatchJourney, RoundFromQuickPlayBackToTheMenu) {
    Player& wolf = world.PlayerInMenu("wolf");
    Player& hawk = world.PlayerInMenu("hawk");
    QuickPlay(world, wolf, "Karst Depot");
    QuickPlay(world, hawk, "Karst Depot");
    // The team arrives some time after the room has been entered, and the checks below would read
    // 0 without this wait.
    world.RunUntil([&] { return TeamOf(hawk) != 0; });
    // The server's record holds the number of the room while a player is in a match. Leave later
    // waits for the same field to say that he is in the menu.
    EXPECT_EQ(std::to_string(Stored(wolf, Rules::UserTree::IsOnline)), RoomNameOf(wolf)) << "so friends can follow";
    EXPECT_EQ(TeamOf(wolf), 1);
    EXPECT_EQ(TeamOf(hawk), 2);
    // Time counts from the moment at which hawk has his team, so the wait above must end promptly.
    EXPECT_NEAR(SecondsUntil([&] { return hawk.CanTap("Deploy"); }), 3, 0.15);
    Picture(hawk, "deathmatch/deploy");
    Deploy(wolf);
    Deploy(hawk);
    world.RunFor(1s);
    EXPECT_FALSE(wolf.Sees("No opponents yet"));
    // This watches hawk's copy in wolf's game, which comes up from below the ground only when word
    // of the deployment has crossed the network.
    world.RunUntil([&] { return SoldierOf(hawk, wolf)->playerObject->Position().y > -5; }, world.network.LongestWay());
    Picture(wolf, "deathmatch/deployed");

    SoldierControls wolfsHands(world, wolf);
    SoldierControls hawksHands(world, hawk);
    const Vec3 middle = wolf.Inside(TDM_Manager::Instance)->SpawnPoints[0]->GetEntity().Position();
    wolfsHands.PlaceAt(middle - Vec3(3, 0, 0));
    hawksHands.PlaceAt(middle + Vec3(3, 0, 0));
    world.RunFor(1s);
    // Wolf's shots are aimed at what his own game shows, so the head comes from his copy of hawk.
    // Hitting it is also what puts the headshot sign into the feed.
    const Ref<Collider> head = SoldierOf(hawk, wolf)->playerBody.headCollider;
    std::optional<Duration> death;
    // The handler stays on, so hawk's second death overwrites this time. The checks at 2 and 6
    // seconds have to come before it.
    SoldierOf(hawk)->PlayerDeadEvent.Add(nullptr, [&] { death = world.clock.Now(); });
    // The target is a function, so the aim follows the head until hawk's own game reports the
    // death.
    wolfsHands.ShootAt([&] { return head->WorldBounds().Center(); }, [&] { return death.has_value(); });
    hawk.WaitToSee("Killed by");
    EXPECT_NEAR(ToSeconds(world.clock.Now() - *death), 2, 0.15);
    // Both see wolf's name as the killer, but wolf in the colour of his own side and hawk in that
    // of the other.
    for (const auto& [viewer, side] :
         {std::pair(&wolf, GameColors::OwnSide), std::pair(&hawk, GameColors::OtherSide)}) {
        const Ref<KillFeedUIBinding> row = viewer->Find<KillFeedUIBinding>();
        if (!IsClean() && (!row || row->KilledText->GetText().empty())) {
            continue;  // rows travel unreliably
        }
        EXPECT_EQ(row->KillerText->GetText() + ">" + row->KilledText->GetText(), "wolf>hawk");
        EXPECT_TRUE(row->KillTypeImage->GetEntity().IsActive()) << "a headshot";
        EXPECT_EQ(row->KillerText->GetColor(),
                  viewer->Inside([&] { return GameColors::Instance()->GetTeamColor(side); }));
    }
    world.RunUntil([&] { return ScoreOf(wolf) == "1:0" && ScoreOf(hawk) == "0:1"; }, world.network.LongestWay());
    Picture(wolf, "deathmatch/kill");
    Picture(hawk, "deathmatch/kill_camera");

    world.RunUntil([&] { return hawk.Sees("Change team"); });
    // Counted from the death and not from the kill camera: about 2 s until it shows, and about 4 s
    // with it.
    EXPECT_NEAR(ToSeconds(world.clock.Now() - *death), 6, 0.3);
    EXPECT_FALSE(hawk.Sees("Killed by"));
    EXPECT_EQ(Board(ScreenOf(hawk).ourTeam), Lines{"hawk 0/1"});
    EXPECT_EQ(Board(ScreenOf(hawk).opposingTeam), Lines{"wolf 1/0"});
    // Taken before hawk deploys again, so that the same object is watched through the change.
    const Ref<PlayerBehaviour> mirror = SoldierOf(hawk, wolf);
    Deploy(hawk);
    // The height is checked in the very step in which wolf's copy stops waiting; a later look
    // would miss a soldier who rises through the ground.
    world.RunUntil([&] { return !mirror->IsAwaitingDeployment(); });
    EXPECT_GT(mirror->playerObject->Position().y, -2) << "it appears at once, and not through the ground";
    EXPECT_TRUE(hawk.CanTap("Fire")) << "it is armed again";

    BringToMatchPoint(wolf);
    // Hawk's second death is the kill that reaches the goal.
    ShootDead(wolf, hawk);
    wolf.WaitToSee("Victory");
    hawk.WaitToSee("Defeat");
    // Eight seconds outlast the six that a death normally takes to lead back to the deployment
    // screen, so the end of the round must have stopped that return.
    EXPECT_FALSE(world.RunAtMost([&] { return hawk.Sees("Change team"); }, 8s));
    EXPECT_FALSE(hawk.Sees("Killed by"));
    Picture(wolf, "deathmatch/victory");
    Player& lynx = world.PlayerInMenu("lynx");
    QuickPlay(world, lynx, "Karst Depot");
    EXPECT_NE(RoomNameOf(lynx), RoomNameOf(wolf)) << "nobody is sent into a round that is over";
    lynx.WaitToTap("Deploy");
    lynx.Tap("Options");
    lynx.WaitToSee("Team deathmatch #", 1s);
    // Only wolf's game is listened to, and the count is read after both have left.
    int closings = 0;
    wolf.Inside([&] { Kestrum::Events::Get().GameSceneClosed.Add(nullptr, [&] { ++closings; }); });
    Leave(wolf);
    Leave(hawk);
    EXPECT_EQ(closings, 1) << "or the settings would still offer to leave the match";
}

TEST_P(DeathmatchJourney, EightJoinAtOnceAndTwoKillsInOneFrameBothCount) {
    std::vector<Player*> players = Muster({"wolf", "hawk", "lynx", "otter", "kestrel", "badger", "viper", "bison"});
    // The board has players with equal kills in this order. A poor link may let them in out of turn.
    std::ranges::sort(players, {}, [](Player* player) { return RelayOf(*player).LocalPlayer()->actor; });
    // The index is the team's number, so place 0 is for players without a team and should stay
    // empty. The size checks below stop the test before it reaches for a fourth member who is not
    // there.
    std::array<std::vector<Player*>, 3> teams;
    for (Player* player : players) {
        teams.at(TeamOf(*player)).push_back(player);
    }
    ASSERT_EQ(teams[1].size(), 4u);
    ASSERT_EQ(teams[2].size(), 4u);

    // Two players of one team each kill an opponent, and the second of them kills another.
    ShootDead(*teams[1][0], *teams[2][0]);
    ShootDead(*teams[1][1], *teams[2][1]);
    ShootDead(*teams[1][1], *teams[2][2]);
    Player& victim = *teams[2][0];
    victim.WaitToSee("Change team");
    // Three kills by team 1, seen from team 2: the victim's own side comes first.
    EXPECT_EQ(ScoreOf(victim), "0:3");
    const Lines board = Board(ScreenOf(victim).opposingTeam);
    // More kills come first, and equal ones go by actor number: the second player leads with 2,
    // the first follows with 1, and the last two keep their order with 0.
    EXPECT_EQ(board, (Lines{teams[1][1]->Name() + " 2/0", teams[1][0]->Name() + " 1/0", teams[1][2]->Name() + " 0/0",
                            teams[1][3]->Name() + " 0/0"}));
    world.RunFor(1500ms);
    EXPECT_TRUE(victim.Sees("Time to deploy 3"));
    Picture(victim, "deathmatch/full_board");

    EXPECT_FALSE(victim.CanTap("Change team")) << "the other team is full";

    // One place comes free, and two ask for it at once.
    teams[1][3]->Quit();
    // Waits until the victim's game knows of the free place, since the button depends on that.
    world.RunUntil([&] { return Board(ScreenOf(victim).opposingTeam).size() == 3; });
    EXPECT_TRUE(victim.CanTap("Change team"));
    for (Player* rival : {teams[2][0], teams[2][1]}) {
        // The button's handler is called directly in both games before the world runs again, so
        // neither request can have heard of the other.
        rival->Inside([] { TDM_UI::Instance()->OnClickChangeTeamButton(); });
    }
    world.RunFor(3s);
    // The sum tells the outcomes apart: 3 if one of them moved, 2 if both squeezed in, and 4 if
    // neither did.
    EXPECT_EQ(TeamOf(*teams[2][0]) + TeamOf(*teams[2][1]), 1 + 2);
}

TEST_P(DeathmatchJourney, ChangingTeamTurnsTheBoardRound) {
    const std::vector<Player*> players = Muster({"wolf", "hawk"});
    Player& wolf = *players[0];
    Player& hawk = *players[1];
    // The sleeves belong to wolf's copy of hawk. They are kept across the change, to show that the
    // soldier is dressed anew and not replaced.
    const Ref<Entity> sleeves = SoldierOf(hawk, wolf)->playerObject->FindDescendant("Enemy sleeves");
    EXPECT_TRUE(sleeves->IsActive());
    ShootDead(wolf, hawk);
    hawk.WaitToTap("Change team");
    hawk.Tap("Change team");
    // Hawk's own game and wolf's copy learn of the new team at different times, so both are
    // awaited.
    world.RunUntil([&] { return SoldierOf(hawk, wolf)->Team == 1 && TeamOf(hawk) == 1; });
    world.RunFor(100ms);
    EXPECT_FALSE(sleeves->IsActive());
    // The point stays with team 1, which hawk has now joined, so it has moved to his side of the
    // screen. His death moves along with him.
    EXPECT_EQ(ScoreOf(hawk), "1:0");
    EXPECT_EQ(Board(ScreenOf(hawk).ourTeam), (Lines{"wolf 1/0", "hawk 0/1"}));
    EXPECT_EQ(Board(ScreenOf(hawk).opposingTeam), Lines{});
}

TEST_P(DeathmatchJourney, VictimOfAKillerWhoHasLeftComesBack) {
    const std::vector<Player*> players = Muster({"wolf", "hawk"});
    Player& hawk = *players[1];
    Operate(hawk, "Minimap", Key::M);
    hawk.WaitToTap("Zoom in");
    ShootDead(*players[0], hawk);
    // One step lets the deadly call leave wolf's game before he quits.
    world.Step();
    players[0]->Quit();
    hawk.WaitToSee("Change team");
    EXPECT_EQ(Board(ScreenOf(hawk).ourTeam), Lines{"hawk 0/1"});
    // Hawk's death counts, but the killer's departure leaves no point for the other team.
    EXPECT_EQ(ScoreOf(hawk), "0:0");
    Deploy(hawk);
    EXPECT_TRUE(SoldierOf(hawk)->IsAlive() && SoldierOf(hawk)->IsInPlay());
    hawk.WaitToSee("No opponents yet", 1s);
    world.RunFor(500ms);
    EXPECT_FALSE(hawk.Sees("Zoom in")) << "death has closed the map";
}

TEST_P(DeathmatchJourney, TwoWhoKillEachOtherStayAboveTheGround) {
    const std::vector<Player*> players = Muster({"wolf", "hawk"});
    Player& hawk = *players[1];
    ShootDead(*players[0], hawk);
    // Both calls are sent before the world runs, so neither death can prevent the other.
    ShootDead(hawk, *players[0]);
    hawk.WaitToSee("Killed by");
    const Entity& watcher = hawk.Find<KillCam>()->GetEntity();
    // The kill camera follows a killer who is dead as well, and soldiers out of play lie below the
    // ground. It shows for about 4 s, so 3.9 s covers nearly all of it and stops just short of the
    // deployment screen.
    EXPECT_FALSE(world.RunAtMost([&] { return watcher.Position().y < -5; }, 3900ms));
    hawk.WaitToSee("Change team", 1s);
}

TEST_P(DeathmatchJourney, AKillerWithAWallBehindHimIsSeenWhole) {
    const std::vector<Player*> players = Muster({"wolf", "hawk"});
    Player& hawk = *players[1];
    const Vec3 yard = AddYard(*players[0]);
    AddYard(hawk);
    // Only hawk's game gets the wall, as it is his camera that has to cope with it. The block is
    // 0.4 m thick around -0.9, so its near face is 0.7 m behind wolf.
    AddBlock(hawk, yard + Vec3(0, 2, -0.9f), {6, 4, 0.4f});
    SoldierControls(world, *players[0]).PlaceAt(yard);
    world.RunFor(1s);
    ShootDead(*players[0], hawk);
    hawk.WaitToSee("Killed by");
    const Vec3 lens = hawk.Find<KillCam>()->mainCamera->GetEntity().Position();
    // The distance is taken from the middle of wolf's body, 1.3 m up. With 0.7 m free behind him,
    // a camera that merely stopped at the wall would be too close.
    EXPECT_GT(glm::distance(lens, yard + 1.3f * Axis::Up), 1.5f) << "and not from within";
    Picture(hawk, "deathmatch/killer_before_a_wall");
}

TEST_P(DeathmatchJourney, AnOpponentBehindOneIsInThePicture) {
    const std::vector<Player*> players = Muster({"wolf", "hawk"});
    const Vec3 yard = AddYard(*players[0]);
    AddYard(*players[1]);
    SoldierControls(world, *players[0]).PlaceAt(yard);
    // Hawk stands 1.2 m behind wolf and a little to the side, where wolf's camera may still catch
    // him although his eyes cannot.
    SoldierControls(world, *players[1]).PlaceAt(yard + Vec3(0.4f, 0, -1.2f));
    world.RunFor(1s);
    EXPECT_TRUE(SoldierOf(*players[1], *players[0])->playerBody.Body->IsActive());
}

TEST_P(DeathmatchJourney, NobodyAppearsAtAnOpponentsElbow) {
    const std::vector<Player*> players = Muster({"wolf", "hawk"});
    Entity& area = players[1]->Inside(TDM_Manager::Instance)->SpawnPoints[0]->GetEntity();
    // The area is widened in hawk's game alone, because it is his game that picks the place. Wolf
    // stands in its middle.
    area.SetLocalScale({24, 1, 24});
    SoldierControls wolfsHands(world, *players[0]);
    wolfsHands.PlaceAt(area.Position());
    world.RunFor(1s);
    // One good place could be luck, so the request is repeated.
    for (int deployment = 0; deployment < 10; ++deployment) {
        players[1]->Inside([] { TDM_Manager::Instance()->DeployRequest(); });
        EXPECT_GT(glm::distance(SoldierOf(*players[1])->playerObject->Position(), wolfsHands.Position()), 7.5f);
    }
}

TEST_P(DeathmatchJourney, NobodyAppearsBeforeAnOpponentsMuzzle) {
    constexpr float Near = 40;  // m
    constexpr Vec3 Eyes{0, 1.6f, 0};
    const std::vector<Player*> players = Muster({"wolf", "hawk"});
    SoldierControls wolfsHands(world, *players[0]);
    wolfsHands.PlaceAt(players[0]->Inside(TDM_Manager::Instance)->SpawnPoints[0]->GetEntity().Position());
    world.RunFor(1s);
    players[1]->Inside([&] {
        // The whole loop runs in hawk's game without the world moving on, so wolf stays where he
        // is, and the rays meet the scenery of hawk's game.
        for (int deployment = 0; deployment < 40; ++deployment) {
            TDM_Manager::Instance()->DeployRequest();
            const Vec3 way = SoldierOf(*players[1])->playerObject->Position() - wolfsHands.Position();
            // The ray starts at wolf's eyes and runs parallel to the line between their feet, so
            // it ends at hawk's eye level. A place 25 m away passes with scenery in between and
            // fails without it; beyond 40 m nothing need hide him.
            EXPECT_TRUE(glm::length(way) > Near ||
                        Physics::Raycast({wolfsHands.Position() + Eyes, way}, glm::length(way),
                                         {.layers = Kestrum::Morvask2::SceneryLayers}))
                << glm::length(way) << " m away, in plain view";
        }
    });
}

TEST_P(DeathmatchJourney, WhoeverHasFiredAllRoundsFindsMore) {
    Player& wolf = *Muster({"wolf"})[0];
    SoldierControls hands(world, wolf);
    const PlayerBehaviour& soldier = hands.Soldier();
    hands.PullTrigger();
    // Magazine and reserve are added, so an empty magazine with rounds left does not end the wait.
    // The trigger stays pulled through the reloads.
    world.RunUntil([&] { return soldier.Ammo() + soldier.CurrentWeaponBehaviour()->bulletInMagazine == 0; }, 60s);
    hands.ReleaseTrigger();
    wolf.WaitToSee("Out of ammunition. Resupply at the crates.", 1s);
    Picture(wolf, "deathmatch/out_of_ammunition");
    hands.PlaceAt(Kestrum::Morvask2::GameCore::Interactive::AmmoSupply);
    wolf.WaitToSee("Take ammo", 1s);
    Operate(wolf, "Take ammo", Key::F);
    wolf.WaitToSee("30/150", 3s);
    EXPECT_FALSE(wolf.Sees("Out of ammunition"));
    Picture(wolf, "deathmatch/supply");
}

TEST_P(DeathmatchJourney, WhoeverIsCutOffKillsNobodyWhoHasLongGoneOn) {
    const std::vector<Player*> players = Muster({"wolf", "hawk"});
    Player& wolf = *players[0];
    Player& hawk = *players[1];
    const Vec3 yard = AddYard(wolf);
    AddYard(hawk);
    SoldierControls hands(world, wolf);
    SoldierControls hawksHands(world, hawk);
    hands.PlaceAt(yard);
    hawksHands.PlaceAt(yard + Vec3(0, 0, 8));
    world.RunFor(1s);
    // The health is read from hawk's own game, since wolf's view of him is out of date for most of
    // this test.
    const PlayerBehaviour& victim = hawksHands.Soldier();
    const auto shootAtHead = [&] {
        // The aim follows wolf's copy, which stays at the old place while hawk has really gone 15
        // m aside.
        hands.AimAt([&] { return ZoneOf(SoldierOf(hawk, wolf)->GetEntity(), "Neck1"); });
        hands.FireOnce();
    };
    world.network.Cut("wolf");
    world.RunFor(2500ms);
    hawksHands.PlaceAt(yard + Vec3(15, 0, 8));
    for (int shot = 0; shot < 4; ++shot) {
        shootAtHead();
    }
    // He fires on while the link returns. The state of a soldier who stands still is sent only once a second.
    hands.PullTrigger();
    world.network.Restore("wolf");
    world.RunFor(500ms);
    hands.ReleaseTrigger();
    // Allows for a whole second between two states of a standing soldier, and for the way, so that
    // wolf's copy has caught up before the last shot.
    world.RunFor(1500ms + world.network.LongestWay());
    EXPECT_EQ(victim.GetCurrentHP(), PlayerBehaviour::MaxHP);
    // One hit after the copy has caught up must count, or a game that refused wolf's shots for
    // good would pass too.
    shootAtHead();
    world.RunUntil([&] { return victim.GetCurrentHP() < PlayerBehaviour::MaxHP; }, 1s + world.network.LongestWay());
}

/// The camera and a shoulder come past a corner before the eyes do.
TEST_P(DeathmatchJourney, NobodyIsShotRoundACornerByOneWhoseFaceItHides) {
    const std::vector<Player*> players = Muster({"wolf", "hawk"});
    const Vec3 yard = AddYard(*players[0]);
    AddYard(*players[1]);
    SoldierControls hands(world, *players[0]);
    SoldierControls victim(world, *players[1]);
    hands.PlaceAt(yard);
    victim.PlaceAt(yard + Vec3(0, 0, 8));
    victim.AimAt(yard + Vec3(0, 1.6f, 0));
    const Entity& seen = SoldierOf(*players[1], *players[0])->GetEntity();
    for (const bool isHidden : {true, false}) {
        const float edge = isHidden ? 0.15f : -0.3f;  // m to his right
        std::vector<Ref<Entity>> walls;
        for (Player* player : players) {
            // The block is 8 m wide and centred 4 m left of the edge, so its right end is at the
            // edge. At 0.15 it covers the eyes at 0 and leaves the shoulder free; at -0.3 the eyes
            // are clear too. Both games need the wall.
            walls.emplace_back(AddBlock(*player, yard + Vec3(edge - 4, 2, 0.8f), {8, 4, 0.2f}));
        }
        hands.AimAt([&] { return ZoneOf(seen, "Neck1") - Axis::Up * 0.25f; });
        Picture(*players[0], isHidden ? "deathmatch/corner_hidden" : "deathmatch/corner_seen");
        Picture(*players[1], isHidden ? "deathmatch/corner_hidden_victim" : "deathmatch/corner_seen_victim");
        const float before = victim.Soldier().GetCurrentHP();
        hands.FireOnce();
        world.RunFor(300ms + world.network.LongestWay());
        // The health must be unchanged behind the wall and changed without it, so one line checks
        // both rounds.
        EXPECT_EQ(victim.Soldier().GetCurrentHP() == before, isHidden);
        for (const std::size_t index : {0, 1}) {
            // Each wall goes in the game that it was built in, before the next round puts up its
            // own.
            players[index]->Inside([&] { walls[index]->Destroy(); });
        }
    }
}

TEST_P(DeathmatchJourney, AnOpponentsNameMakesWayForTheSight) {
    const std::vector<Player*> players = Muster({"wolf", "hawk"});
    Player& wolf = *players[0];
    const Vec3 yard = AddYard(wolf);
    AddYard(*players[1]);
    SoldierControls hands(world, wolf);
    hands.PlaceAt(yard);
    SoldierControls(world, *players[1]).PlaceAt(yard + Vec3(0, 0, 18));
    world.RunFor(1s);
    const Entity& enemy = SoldierOf(*players[1], wolf)->GetEntity();
    // With two players in the room there is one other soldier, so the first tag found is hawk's.
    const Ui::Group& tag = *wolf.Find<Kestrum::Morvask2::UI::PlayerNameTag>()->canvasGruop;
    hands.ToggleAim();
    // The second look aside shows that the name comes back after it has faded.
    for (const bool isAside : {true, false, true}) {
        hands.AimAt([&] { return ZoneOf(enemy, "Neck1") + Vec3(isAside ? 4 : 0, 0, 0); });
        world.RunFor(500ms);
        EXPECT_NEAR(tag.Alpha(), isAside ? 1 : 0, 0.05f);
        Picture(wolf, isAside ? "deathmatch/aim_aside" : "deathmatch/aim");
    }
    // Changes only wolf's copy of hawk, which is enough, since the tag is drawn in wolf's game.
    SoldierOf(*players[1], wolf)->SetTeam(TeamOf(wolf));
    hands.AimAt([&] { return ZoneOf(enemy, "Neck1"); });
    world.RunFor(500ms);
    EXPECT_NEAR(tag.Alpha(), 1, 0.05f) << "it tells whoever sees no red that he is a friend";
    Picture(wolf, "deathmatch/aim_at_friend");
}

TEST_P(DeathmatchJourney, NobodyAimsOnceTheRoundIsOver) {
    Player& wolf = *Muster({"wolf"})[0];
    SoldierControls hands(world, wolf);
    hands.Draw();
    hands.ToggleAim();
    // A round has to be missing from the magazine for the reload below to have something to do.
    hands.FireOnce();
    BringToMatchPoint(wolf);
    // The order matters: match point takes a second to set up, so the reload starts after it and
    // is still running when the last point ends the round. Aiming would otherwise resume once the
    // reload is done.
    hands.Reload();
    wolf.Inside([] { SetTeamScore(1, 1); });
    wolf.WaitToSee("Victory", 1s);
    EXPECT_FALSE(world.RunAtMost([&] { return hands.Soldier().IsAiming(); }, 4s)) << "as after any other reload";
}

TEST_P(DeathmatchJourney, ANewcomerSeesTheResultOfTheTeamHeGets) {
    Player& wolf = *Muster({"wolf"})[0];
    // Wolf goes over to team 2, so that the newcomer is put into team 1 and his result differs
    // from wolf's.
    wolf.Inside([] { TDM_Manager::HandleSwitchTeam(2); });
    world.RunFor(1s);
    Player& hawk = world.PlayerInMenu("hawk");
    room.Join({&hawk});
    // The round is won as soon as hawk's match has a manager, so he may learn of the result before
    // he has settled into his team.
    world.RunUntil([&] { return hawk.Inside(TDM_Manager::Instance) != nullptr; });
    wolf.Inside([] { SetTeamScore(1, GameModeHelper::Instance()->GameModeProfile.tdm_KillGoal); });
    hawk.WaitToSee("Victory");
    EXPECT_EQ(TeamOf(hawk), 1);
}

TEST_P(DeathmatchJourney, TheFinishLeavesNothingToFightFor) {
    const std::vector<Player*> players = Muster({"wolf", "hawk"});
    Player& wolf = *players[0];
    Player& hawk = *players[1];
    SoldierControls hands(world, wolf);
    // Neither the stick nor the trigger is let go, so it must be the finish itself that stops
    // wolf.
    hands.Push({0, 1});
    hands.PullTrigger();
    BringToMatchPoint(wolf);
    wolf.Inside([] { SetTeamScore(1, 1); });
    wolf.WaitToSee("Victory");
    world.RunFor(1s);

    const int rounds = hands.Soldier().CurrentWeaponBehaviour()->bulletInMagazine;
    const Vec3 place = hands.Position();
    // A goal that the other team reaches afterwards must not turn the result round, and the late
    // hit must not kill.
    hawk.Inside([] { SetTeamScore(2, GameModeHelper::Instance()->GameModeProfile.tdm_KillGoal); });
    ShootDead(wolf, hawk);
    world.RunFor(2s);
    EXPECT_EQ(hands.Soldier().CurrentWeaponBehaviour()->bulletInMagazine, rounds);
    EXPECT_LT(glm::distance(hands.Position(), place), 0.1f);
    EXPECT_TRUE(SoldierOf(hawk)->IsAlive());
    EXPECT_TRUE(wolf.Sees("Victory"));
    EXPECT_TRUE(hawk.Sees("Defeat"));
    Picture(hawk, "deathmatch/defeat");
    for (Player* player : players) {
        PointAt(*player, "Way out");
        player->Tap("Confirm");
        WaitForMenu(world, *player);
    }
}

TEST_P(DeathmatchJourney, FeedKeepsTheSixNewestRowsAndShrugsOffNonsense) {
    Player& wolf = *Muster({"wolf"})[0];
    wolf.Inside([&] {
        // Seven messages for six rows: the newest is at the front, and "row 1" has been pushed
        // out. The open tag must show as plain text, or a player's name could restyle the feed.
        for (int row = 1; row <= 7; ++row) {
            wolf.Find<KillFeedManager>()->SendMessageEvent("<b>row " + std::to_string(row), true);
        }
    });
    const auto rows = wolf.FindAll<KillFeedUIBinding>();
    ASSERT_EQ(rows.size(), 6u);
    EXPECT_EQ(rows.front()->KillerText->PlainString(), "<b>row 7");
    EXPECT_EQ(rows.back()->KillerText->PlainString(), "<b>row 2");
    EXPECT_NEAR(SecondsUntil([&] { return !wolf.Find<KillFeedUIBinding>(); }), 11, 0.15);

    // One event may be lost on its way, but hardly all five.
    for (int copy = 0; copy < 5; ++copy) {
        wolf.Inside([] {
            // The first event carries a bare number where a kill is expected. The second has a
            // negative gun and a team that does not exist, and its killer must still be shown.
            Relay().RaiseEvent(Rules::RoomKeys::KILL_FEED_EVENT_CODE, 5, Online::Receivers::All);
            KillFeedManager::SendKillMessageEvent(
                {.Killer = "ghost", .GunID = -9, .KillerTeam = 200, .KillerFlag = 255});
        });
        world.RunFor(200ms);
    }
    wolf.WaitToSee("ghost");
}

// Each test runs once per link, and LinkName ends its name with CleanLink or PoorLink.
INSTANTIATE_TEST_SUITE_P(On, DeathmatchJourney, testing::Values(Link::Clean, Link::Poor), LinkName);

}  // namespace
}  // namespace Testing
