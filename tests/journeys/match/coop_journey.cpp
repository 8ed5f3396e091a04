/*
 * Plays cooperative matches with several simulated players in one test world and checks that each
 * sees the same task, enemies, clock and weather as the others. A typical test describes a room,
 * brings the players in, lets the master take a task card, kills enemies and then compares what
 * the players' own worlds hold. Time passes in the steps RunFor and RunUntil, so nearly every
 * check comes after a wait long enough for news to cross the network. Much of the testing is about
 * who is master: that role is handed over by leaving, quitting or being killed at awkward moments,
 * and the cycle of countdown, choice, task and reward has to go on. The journeys run over both a
 * clean and a poor link, except for one lamp test at the end.
 */
#include <fmt/format.h>

#include "content/maps/maps.h"
#include "engine/render/camera.h"
#include "engine/render/particles.h"
#include "engine/render/sky.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "game/match/enemies/enemy_behaviour.h"
#include "game/match/operation/multiplayer_manager.h"
#include "game/match/operation/sandbox_task.h"
#include "game/match/operation/sandbox_task_manager.h"
#include "game/match/operation/task_information.h"
#include "game/match/operation/task_panels.h"
#include "game/match/soldier/game_controller.h"
#include "game/match/soldier/player_weapon.h"
#include "game/match/triggers/medic_area_collider.h"
#include "game/match/world/world_manager.h"
#include "game/services/loading/loading_scene_manager.h"
#include "journeys/match/match_journey.h"
#include "rules/room_keys.h"
#include "support/playtest/room_steps.h"
#include "support/playtest/yard.h"

namespace Testing {
namespace {

using namespace Engine;
using namespace Kestrum::Morvask2::GameManagement;
using Kestrum::Morvask2::TaskFullStateUI;
using Kestrum::Morvask2::TaskSelectionPanelUI;
using Kestrum::Morvask2::Enemy::EnemyBehaviour;
using Kestrum::Morvask2::World::Weather;
using Kestrum::Morvask2::World::WorldManager;
using Kestrum::Networking::MultiplayerManager;
using Online::Relay;
using Rules::UserTree::Experience;

constexpr const char* Cards = "Choose the next task";
constexpr const char* Countdown = "Next task in";
constexpr const char* Notice = "New task";
// Weather item numbers depend on the map: item 1 is partly cloudy on map 1 but a thunderstorm on
// map 2, as the table at the end shows. This one is used with maps where item 4 is rain.
constexpr std::uint8_t RainItem = 4;

// Null while no task runs, so the tests use the result both as a flag and as a handle. The lookup
// goes through Inside because each player has a task manager of his own, and the answer can differ
// between players for as long as news is under way.
Ref<TaskInformation> RunningTask(Player& player) {
    const Ref<SandboxTask> task = player.Inside([] { return SandboxTaskManager::Instance()->GetCurrentTask(); });
    return task ? task->Location() : nullptr;
}

// Reads the bar that the player really has on screen, not the task's own count. The fill grows
// with the kills: 3 of 12 enemies give 0.25. Nothing is checked for null here, so the player needs
// a soldier in the match.
float Progress(Player& player) {
    return SoldierOf(player)->GetEntity().GetInChildren<TaskFullStateUI>()->m_taskProgress->Fill();
}

// Each player has a world of his own, which is what makes comparing two of them meaningful. The
// instance is dereferenced unchecked, so call this only once the player is in a match.
WorldManager& WorldOf(Player& player) {
    return *player.Inside(WorldManager::Instance);
}

// A day of 24 * 60 = 1440 game minutes passes in 20 * 60 = 1200 seconds, which makes 1.2. Rooms
// with another day length would need another factor.
constexpr double MinutesPerSecond = 1.2;  ///< of a game whose day lasts twenty minutes

/// game minutes
double ClockGap(Player& one, Player& other) {
    // The absolute value makes the order of the players irrelevant, and the cast comes before the
    // division so that gaps below a minute keep their fraction.
    return static_cast<double>(std::abs(WorldOf(one).sky->Ticks() - WorldOf(other).sky->Ticks())) / Sky::TicksPerMinute;
}

/// The game minutes since noon that the clock should show by the room's age.
double MinutesPlayed(Player& player) {
    return player.Inside([] {
        // The creation time is in milliseconds of the relay's clock, so it must be compared with
        // that clock and not a local one. A room 30,000 ms old gives 30 * 1.2 = 36 minutes, that
        // is 12:36. Without the property the start counts as 0 and the result becomes absurdly
        // large, which fails the comparison instead of hiding the gap.
        const double start = Relay().CurrentRoom()->properties.GetOr<double>(Rules::RoomKeys::ROOM_CREATE_TIME, 0);
        return (static_cast<double>(Relay().ServerMilliseconds()) - start) / 1000 * MinutesPerSecond;
    });
}

// Holds the steps that several tests share; the world they act on comes from the base class.
class CoopJourney : public MatchJourney {
protected:
    /// Lets the countdown pass, takes the first card, and returns the number of enemies. If the others came late, the
    /// card has been taken by then.
    int StartTask(Player& master, const std::vector<Player*>& others = {}) {
        // Either condition may come first: if the others took long to enter, the choice may have
        // run out and started a task by itself. Waiting for the cards alone would then never
        // succeed.
        world.RunUntil([&] { return master.Sees(Cards) || RunningTask(master); }, 40s);
        // The cards slide in for 0.4 s before they settle, and a choice lasts 10 s after that, so
        // 1.1 s is late enough to tap and early enough to be in time. The task is looked up again
        // afterwards because it may have begun during this wait.
        world.RunFor(1100ms);
        if (!RunningTask(master)) {
            master.Tap("First task");
        }
        // The result is dereferenced straight after the tap, so the task has to start at the
        // master without any wait for the network.
        const int total = RunningTask(master)->TotalEnemies();
        // Enemies reach the other players later than the master. Waiting for the full number lets
        // callers kill or count on any of these players' sides at once.
        for (Player* player : others) {
            world.RunUntil([&] { return EnemyCount(*player) == total; });
        }
        return total;
    }

    /// Lets both enter and the master kill everyone at a task. Its completion is still to come.
    void WinTask(MatchRoom& room, Player& master, Player& other) {
        // Returns in the short gap, about two seconds, between the last kill and the end of the
        // task. Callers that test leaving or losing the link in this gap must act right away,
        // before running the world any further.
        room.EnterTogether({&master, &other});
        KillEnemies(master, StartTask(master, {&other}));
        world.RunUntil([&] { return EnemyCount(other) == 0; });
    }

    void MasterGoesMidTask(const std::function<void(Player&)>& go);
};

TEST_P(CoopJourney, RoundFromTheRoomPanelToTheNextCountdown) {
    Player& wolf = world.PlayerInMenu("wolf");
    Player& hawk = world.PlayerInMenu("hawk");
    OpenRoomBrowser(wolf);
    OpenRoomBrowser(hawk);
    const std::string room = CreateRoom(world, wolf, "Night patrol");
    JoinRoomById(hawk, room);
    WaitForRoomPanel(hawk);
    wolf.WaitToSee("hawk");
    StartRoomMatch(wolf);

    wolf.WaitForScene("game_scene_0");
    const Ref<MultiplayerManager> match = wolf.Inside(MultiplayerManager::Instance);
    const double loading = SecondsUntil([&] { return match->IsReady(); });
    const bool stampIsLate = world.network.LongestWay() > 450ms;
    EXPECT_NEAR(loading, 5.6, stampIsLate ? 2.2 : 0.2) << "one that comes late costs one more poll";
    WaitForMatch(world, hawk);
    // While a player is in a match, IsOnline holds the number of his room, here compared as text
    // with the id that CreateRoom returned.
    world.RunUntil([&] { return std::to_string(Stored(hawk, Rules::UserTree::IsOnline)) == room; });
    wolf.WaitToSee(Countdown, 3s);

    // Both players see the countdown, but only the master gets the choice.
    hawk.WaitToSee(Countdown, 3s);
    Picture(hawk, "coop/countdown");
    // Stops at the first player whose countdown ends, so that the next line measures only how far
    // the other one lags behind.
    world.RunUntil([&] { return !wolf.Sees(Countdown) || !hawk.Sees(Countdown); });
    EXPECT_LT(SecondsUntil([&] { return !wolf.Sees(Countdown) && !hawk.Sees(Countdown); }), 0.15);
    world.RunFor(2s);
    EXPECT_TRUE(wolf.Sees(Cards));
    EXPECT_FALSE(hawk.Sees(Cards));
    EXPECT_TRUE(hawk.Sees("Choosing the next task"));
    Picture(wolf, "coop/task_choice");
    wolf.Tap("Minimap");
    world.RunFor(300ms);
    EXPECT_TRUE(wolf.CanTap("First task")) << "over the map too";
    Picture(wolf, "coop/task_choice_on_the_map");
    wolf.Tap("Close");
    // No card is tapped in this test. When the time runs out the first card is taken, so the
    // notice must later show this name to both players.
    const std::string firstCard = wolf.Find<TaskSelectionPanelUI>()->cards[0].name->GetText();
    // Of the 0.4 + 10 = 10.4 s, two have passed since the countdown ended, which leaves 8.4. The
    // 0.3 s spent on the map fall within the tolerance.
    EXPECT_NEAR(SecondsUntil([&] { return bool(RunningTask(wolf)); }), 8.4, 0.5) << "0.4 s of sliding, then 10 s";

    hawk.WaitToSee(Notice);
    world.RunFor(1s);
    const int total = RunningTask(wolf)->TotalEnemies();
    for (Player* player : {&wolf, &hawk}) {
        EXPECT_TRUE(player->Sees(Notice) && player->Sees(firstCard));
        EXPECT_TRUE(RunningTask(*player)->props->IsActive());
        EXPECT_EQ(EnemyCount(*player), total);
        // The task object must stand at the location the master chose, in both worlds.
        EXPECT_EQ(player->Find<SandboxTask>()->GetEntity().Position(), RunningTask(wolf)->GetEntity().Position());
    }
    Picture(hawk, "coop/task_received");

    // Only the master kills, so that all that the other one earns is the task's reward.
    KillEnemies(wolf, 3);
    world.RunFor(4s);
    // Written with the enemies left over: of 12, nine remain after three kills, so 1 - 9 / 12 =
    // 0.25.
    EXPECT_FLOAT_EQ(Progress(wolf), 1 - static_cast<float>(total - 3) / static_cast<float>(total));
    EXPECT_FLOAT_EQ(Progress(hawk), Progress(wolf));
    Picture(hawk, "coop/task_progress");
    // Only valid while wolf has nothing but kills to his credit, so it is taken before the task
    // ends. If three kills gave 30, each is worth 10, and with 12 enemies and a reward of 50 he
    // must end at 170.
    const int perKill = Stored(wolf, Experience) / 3;
    EXPECT_GT(perKill, 0);
    EXPECT_EQ(Stored(hawk, Experience), 0);

    // Taken now because RunningTask returns null once the task is over, and the props are checked
    // after that.
    const Ref<Entity> props = RunningTask(hawk)->props;
    KillEnemies(wolf, total - 3);
    EXPECT_NEAR(SecondsUntil([&] { return !RunningTask(wolf); }), 2, 0.15);
    world.RunUntil([&] { return wolf.Sees(Countdown) && hawk.Sees(Countdown) && Stored(hawk, Experience) > 0; });
    const int reward = Stored(hawk, Experience);
    world.RunFor(1s);
    EXPECT_TRUE(wolf.Sees("Task complete") && hawk.Sees("Task complete"));
    Picture(hawk, "coop/task_complete");
    // Long enough for a second payment to show, should the reward be given more than once.
    world.RunFor(10s);
    EXPECT_EQ(Stored(hawk, Experience), reward);
    EXPECT_EQ(Stored(wolf, Experience), reward + total * perKill);
    EXPECT_TRUE(props->IsActive()) << "props linger for a minute";
}

TEST_P(CoopJourney, EachSeesTheOtherWalkSwapWeaponsAndSalute) {
    Player& wolf = Veteran(world, "wolf", WithSecondary(MarksmanRifle));
    Player& hawk = Veteran(world, "hawk", WithSecondary(MarksmanRifle));
    MatchRoom(world).EnterTogether({&wolf, &hawk});

    // Each player is once the one who acts and once the one who watches, so both directions of the
    // traffic are covered.
    for (const auto& [actor, viewer] : {std::pair(&wolf, &hawk), std::pair(&hawk, &wolf)}) {
        SoldierControls hands(world, *actor);
        SoldierControls eyes(world, *viewer);
        // This is the actor's soldier as it exists in the viewer's world. The checks below read
        // this copy, while the controls move the original.
        const auto seen = SoldierOf(*actor, *viewer);
        hands.PlaceAt(eyes.Position() + Vec3(2, 0, 1));
        hands.WalkTo(eyes.Position() + Vec3(1, 0, 4));
        // The copy trails the original by the network's delay, so it is given time to come within
        // ten centimetres.
        world.RunUntil([&] { return glm::distance(seen->playerObject->Position(), hands.Position()) < 0.1f; }, 3s);
        eyes.AimAt(seen->spineTarget->Position());
        viewer->WaitToSee(actor->Name(), 3s);

        // The order matters: slot 1 is drawn last, so the second weapon must be in the hand and
        // the first one back in its holder when the parents are checked.
        for (const int slot : {0, 1}) {
            hands.Draw(slot);
            world.RunUntil([&] { return seen->CurrentWeaponIndex() == slot; }, 3s);
        }
        const auto& holders = seen->playerWeaponSettings;
        EXPECT_EQ(seen->SecondWeaponBehavior()->GetEntity().Parent(), holders.HandHolder);
        EXPECT_EQ(seen->FirstWeaponBehavior()->GetEntity().Parent(), holders.WeaponHolder_R);
        Picture(*viewer, "coop/second_weapon");
        actor->Tap("Emotes");
        actor->Tap("Salute");
        world.RunUntil([&] { return seen->IsUnarmedMode() && seen->currentGenericAnim >= 0; }, 5s);
        world.RunFor(1s);
        Picture(*viewer, "coop/salute");
    }
}

TEST_P(CoopJourney, ANameTagEndsTwentyMetresFromTheCamera) {
    MatchRoom room(world);
    Player& wolf = room.Enter("wolf");
    Player& hawk = room.Enter("hawk");
    const Vec3 yard = AddYard(wolf);
    // The yard has to be added in both worlds, or hawk would stand on ground that exists only for
    // wolf.
    AddYard(hawk);
    SoldierControls eyes(world, wolf);
    SoldierControls other(world, hawk);
    eyes.PlaceAt(yard);

    const Vec3 camera = eyes.Soldier().currentActiveCamera->GetEntity().Position();
    const float height = camera.y - yard.y;
    // The last value repeats the first to show that a tag which has vanished comes back.
    for (const float metres : {19.9f, 20.1f, 19.9f}) {
        // The distance is measured in space, from a camera above the ground, so the way along the
        // ground is the other side of a right triangle. With a camera 3 m up, 19.9 m need
        // sqrt(396.01 - 9), about 19.67 m. The height must stay below the distance, or the root
        // has no real value.
        other.PlaceAt({camera.x, yard.y, camera.z + std::sqrt(metres * metres - height * height)});
        world.RunFor(2s);
        EXPECT_EQ(wolf.Sees("hawk"), metres < 20) << metres;
    }
}

TEST_P(CoopJourney, LateJoinerCatchesUpWithClockWeatherAndTask) {
    Player& lynx = world.PlayerInMenu("lynx");
    // The task string decides which kind of task can come: "010" gives a residential one, as
    // checked below, while "100" gives an area task in the other tests.
    MatchRoom room(world, {.timeProgress = true, .startWeather = RainItem, .tasks = "010"});
    Player& wolf = room.Enter("wolf");
    Player& hawk = room.Enter("hawk");
    const int total = StartTask(wolf, {&hawk});
    KillEnemies(wolf, 2);

    room.Join({&lynx});
    wolf.WaitToSee("lynx joined");
    hawk.WaitToSee("lynx joined");
    Picture(wolf, "coop/player_joined");
    world.RunFor(1s);
    KillEnemies(wolf, 1);  // while the newcomer is behind the loading screen
    WaitForMatch(world, lynx);
    // Two enemies died before lynx joined and one while he was loading. The count is right only if
    // he gets both the state at his arrival and the changes that follow it.
    EXPECT_EQ(EnemyCount(lynx), total - 3);
    EXPECT_FLOAT_EQ(Progress(lynx), Progress(wolf));
    EXPECT_FALSE(lynx.Sees(Notice) || lynx.Sees(Countdown));
    EXPECT_TRUE(lynx.Sees(wolf.Inside([&] { return RunningTask(wolf)->taskGeneral.LocalisedName(); })));
    EXPECT_EQ(RunningTask(lynx)->taskGeneral.type, Kestrum::Morvask2::TaskType::Residential);
    EXPECT_NEAR((WorldOf(wolf).sky->Hour() - 12) * 60, MinutesPlayed(wolf), 1) << "his own news sets no master back";
    // One minute of tolerance plus the game time that passes while a message travels: with a
    // longest way of 0.5 s that is 1 + 0.6 = 1.6 minutes.
    EXPECT_LT(ClockGap(wolf, lynx), 1 + MinutesPerSecond * ToSeconds(world.network.LongestWay()));
    // 0.6 of an hour is 36 game minutes, or 30 s of play. A newcomer whose clock began at noon on
    // arrival would fall short of it.
    EXPECT_GT(WorldOf(lynx).sky->Hour(), 12.6f);
    EXPECT_EQ(WorldOf(lynx).CurrentWeatherItem()->weather, Weather::Rainy);
    EXPECT_TRUE(lynx.Hears("rain"));
    Picture(lynx, "coop/late_join");

    for (Player* player : {&wolf, &hawk}) {
        player->Tap("Options");
        player->WaitToSee("(3/8)", 3s);
        EXPECT_TRUE(player->Sees("lynx"));
    }
}

TEST_P(CoopJourney, ATaskThatEndsBehindALoadingScreenLeadsToTheNextCountdown) {
    MatchRoom room(world, {.tasks = "100"});
    Player& wolf = room.Enter("wolf");
    Player& lynx = world.PlayerInMenu("lynx");
    const int total = StartTask(wolf);
    KillEnemies(wolf, total - 1);

    room.Join({&lynx});
    lynx.WaitForScene("game_scene_0");
    // Lynx must have received the task before its last enemy dies; otherwise he would simply join
    // between two tasks and the case would not be tested.
    world.RunUntil([&] { return bool(RunningTask(lynx)); });
    KillEnemies(wolf, 1);
    world.RunUntil([&] { return !RunningTask(lynx); });
    // Confirms that the task really ended while lynx was still loading, which is the whole point
    // of the test.
    EXPECT_FALSE(lynx.Inside(MultiplayerManager::Instance)->IsReady());

    WaitForMatch(world, lynx);
    lynx.WaitToSee(Countdown, 3s);
    EXPECT_EQ(EnemyCount(lynx), 0);
}

// The action passed in has to take the master out of the room, since the wait after it ends only
// when hawk is master and wolf's soldier is gone from hawk's world.
void CoopJourney::MasterGoesMidTask(const std::function<void(Player&)>& go) {
    MatchRoom room(world, {.timeProgress = true, .tasks = "111"});
    Player& wolf = world.PlayerInMenu("wolf");
    Player& hawk = world.PlayerInMenu("hawk");
    room.EnterTogether({&wolf, &hawk});
    const int total = StartTask(wolf, {&hawk});
    KillEnemies(hawk, 2);
    // Has to be fetched while wolf is still there. The handle turns empty when the soldier is
    // destroyed, and the wait below relies on that.
    const auto wolfsSoldier = SoldierOf(wolf, hawk);

    go(wolf);
    world.RunUntil([&] { return hawk.Inside([] { return Relay().IsMaster(); }) && !wolfsSoldier; });
    const float hour = WorldOf(hawk).sky->Hour();
    world.RunFor(2s);
    // Neither lost nor created anew: the two that hawk killed stay dead, and the rest outlive the
    // master who started the task.
    EXPECT_EQ(EnemyCount(hawk), total - 2);
    for (const Ref<EnemyBehaviour>& enemy : hawk.FindAll<EnemyBehaviour>()) {
        EXPECT_TRUE(enemy->view->IsMine());
    }

    SoldierControls hands(world, hawk);
    // Owning the enemies is not enough, they must also still fight. Hawk is put two metres in
    // front of one, slightly above the ground, and has to lose health.
    const Entity& guard = hawk.FindAll<EnemyBehaviour>().back()->GetEntity();
    hands.PlaceAt(guard.Position() + guard.Forward() * 2.f + Axis::Up * 0.2f);
    world.RunUntil([&] { return hands.Soldier().GetCurrentHP() < hands.Soldier().GetMaxHP(); });

    KillEnemies(hawk, total - 2);
    hawk.WaitToSee(Countdown, 5s);
    hawk.WaitToSee(Cards);
    // Half an hour of game time is 25 s of play, so the clock must have kept running under the new
    // master.
    EXPECT_GT(WorldOf(hawk).sky->Hour(), hour + 0.5f);
}

TEST_P(CoopJourney, MasterLeavesMidTask) {
    MasterGoesMidTask([&](Player& master) { Leave(master); });
}

TEST_P(CoopJourney, MasterIsKilledMidTask) {
    MasterGoesMidTask([](Player& master) { master.Kill(); });
}

TEST_P(CoopJourney, WhoeverLeavesAfterTheLastKillHasEarnedTheTasksReward) {
    MatchRoom room(world, {.tasks = "100"});
    Player& wolf = world.PlayerInMenu("wolf");
    Player& hawk = world.PlayerInMenu("hawk");
    WinTask(room, wolf, hawk);
    // The task is still running, so whatever hawk has earned soon afterwards comes from leaving
    // and not from its completion.
    EXPECT_TRUE(RunningTask(hawk));
    LeaveMatch(hawk);
    world.RunUntil([&] { return Stored(hawk, Experience) > 0; }, 5s);
    const int reward = Stored(hawk, Experience);
    // The task would be completed about two seconds after the last kill, so these five seconds
    // cover that moment and show that it does not pay again.
    world.RunFor(5s);
    EXPECT_EQ(Stored(hawk, Experience), reward);
}

TEST_P(CoopJourney, WhoeverIsBackBeforeTheTaskIsCompletedIsNotRewardedAgain) {
    MatchRoom room(world, {.tasks = "100"});
    Player& wolf = world.PlayerInMenu("wolf");
    Player& hawk = world.PlayerInMenu("hawk");
    WinTask(room, wolf, hawk);
    // Keeps the master's completion from reaching the room while hawk is away. He must come back
    // to a task that is still running, as checked below, and then live through its end without a
    // second reward.
    world.network.Cut("wolf");
    Leave(hawk);
    const int reward = Stored(hawk, Experience);
    EXPECT_GT(reward, 0);
    room.Join({&hawk});
    WaitForMatch(world, hawk);
    EXPECT_TRUE(RunningTask(hawk));
    hawk.WaitToSee(Countdown);
    world.RunFor(1s);
    EXPECT_EQ(Stored(hawk, Experience), reward);
}

TEST_P(CoopJourney, ATaskGoesThoughItsMasterVanishesAtTheEnd) {
    MatchRoom room(world, {.tasks = "100"});
    Player& wolf = world.PlayerInMenu("wolf");
    Player& hawk = world.PlayerInMenu("hawk");
    room.EnterTogether({&wolf, &hawk});
    StartTask(wolf, {&hawk});
    // Sent to the others only, the call ends the task at hawk, while wolf, who would normally
    // clear it away, is killed before he does so.
    wolf.Inside([] {
        SandboxTaskManager::Instance()->GetCurrentTask()->pw->Call(TaskCalls::TaskComplate, Online::Target::Others);
    });
    world.RunUntil([&] { return !RunningTask(hawk); }, 3s);
    wolf.Kill();
    // A task that is no longer current may still exist as an object, so this looks for the object
    // itself. The new master has to remove it.
    world.RunUntil([&] { return hawk.FindAll<SandboxTask>().empty(); });
}

TEST_P(CoopJourney, PlayerWhoBecomesMasterWhileLoadingCarriesTheCycleOn) {
    MatchRoom room(world, {.tasks = "100"});
    Player& wolf = room.Enter("wolf");
    Player& hawk = world.PlayerInMenu("hawk");
    const int total = StartTask(wolf);
    room.Join({&hawk});
    // Hawk has only just begun to join, so the role falls to him while he is loading, and the
    // enemies must survive with nobody else in the match.
    wolf.Quit();

    WaitForMatch(world, hawk);
    world.RunUntil([&] { return hawk.Inside([] { return Relay().IsMaster(); }); });
    EXPECT_EQ(EnemyCount(hawk), total);
    KillEnemies(hawk, total);
    hawk.WaitToSee(Countdown, 5s);
}

TEST_P(CoopJourney, MasterLeavesBeforeStampingTheStart) {
    MatchRoom room(world, {.tasks = "100"});
    Player& wolf = world.PlayerInMenu("wolf");
    Player& hawk = world.PlayerInMenu("hawk");
    room.Join({&wolf});
    // The master names the room's scene, but never gets there.
    wolf.Inside([&] {
        // Must come before the load, or the others would be led into the stalled scene too. As it
        // is, wolf remains master, and the room still names the match scene that hawk enters.
        Relay().SetSceneSync(false);
        wolf.GetApp().GetScenes().Add({"Stalled", [] {}});
        wolf.GetApp().GetScenes().Load("Stalled");
    });
    room.Join({&hawk});
    hawk.WaitForScene("game_scene_0");
    // Longer than a normal start, which takes 5.6 s and at most 2.2 s more on a slow link, so not
    // being ready by now means that hawk is waiting for the master.
    world.RunFor(8s);
    EXPECT_FALSE(hawk.Inside(MultiplayerManager::Instance)->IsReady());
    wolf.Quit();
    WaitForMatch(world, hawk);
    hawk.WaitToSee(Countdown, 5s);
}

TEST_P(CoopJourney, TheMasterWritesASettingThatTheRoomWasCreatedWithout) {
    MatchRoom room(world, {.timeProgress = true, .tasks = "100", .withoutKey = "DL"});
    Player& wolf = room.Enter("wolf");
    // Although the room lacks one property, the clock must run with a day of twenty minutes, and
    // exactly one task must start.
    EXPECT_TRUE(WorldOf(wolf).sky->progresses);
    EXPECT_EQ(WorldOf(wolf).sky->dayLengthInMinutes, 20);
    const int total = StartTask(wolf);
    world.RunFor(1s);
    EXPECT_EQ(EnemyCount(wolf), total);
    EXPECT_EQ(wolf.FindAll<SandboxTask>().size(), 1u);
}

TEST_P(CoopJourney, OnlyTheMasterCanCompleteATaskOrSetTheClock) {
    MatchRoom room(world, {.tasks = "100"});
    Player& wolf = world.PlayerInMenu("wolf");
    Player& hawk = world.PlayerInMenu("hawk");
    room.EnterTogether({&wolf, &hawk});
    StartTask(wolf, {&hawk});

    // Hawk, who is not master, tries to end the task, to set the clock and to create another task.
    // None of it may take effect at wolf.
    hawk.Inside([] {
        SandboxTaskManager::Instance()->GetCurrentTask()->pw->Call(TaskCalls::TaskComplate, Online::Target::Others);
        MultiplayerManager::RaiseTimeSyncEvent(0);
        Relay().CreateObject(TaskTemplatePath, Vec3(0), Quat(), {0, 2, 0});
    });
    world.RunFor(4s);
    EXPECT_EQ(RunningTask(wolf)->taskGeneral.type, Kestrum::Morvask2::TaskType::Area);
    EXPECT_EQ(Stored(wolf, Experience), 0);
    // The room is created without timeProgress, so the clock stands at noon and can be compared
    // exactly.
    EXPECT_EQ(WorldOf(wolf).sky->Hour(), 12);
}

TEST_P(CoopJourney, WeatherChangesForAllAndOutlastsItsMaster) {
    constexpr std::uint8_t RainComing = 3;
    MatchRoom room(world, {.startWeather = RainComing, .changingWeather = true});
    Player& wolf = world.PlayerInMenu("wolf");
    Player& hawk = world.PlayerInMenu("hawk");
    room.EnterTogether({&wolf, &hawk});
    // Coarser frames mean fewer of them in the minutes of waiting that follow.
    world.frameTime = 100ms;
    const auto weatherId = [](Player& player) { return WorldOf(player).CurrentWeatherItem()->id; };

    world.RunUntil([&] { return weatherId(hawk) == RainItem; }, 70s);
    EXPECT_EQ(weatherId(wolf), RainItem);
    const WorldManager& seen = WorldOf(hawk);
    // Read as soon as the item changes: the number switches at once, while the fog is still on its
    // way to the new value.
    EXPECT_LT(seen.sky->fogDensity, seen.CurrentWeatherItem()->fogDensity) << "a change is gradual";
    world.RunFor(3s);
    EXPECT_TRUE(hawk.Hears("rain"));
    EXPECT_FALSE(hawk.Hears("wind"));

    wolf.Quit();
    // Stops as soon as the weather has changed and gives up after 4 * 45 = 180 s. The check after
    // it wants exactly the next item, so the cycle may neither stand still nor skip one after its
    // master has quit.
    for (int round = 0; round < 4 && weatherId(hawk) == RainItem; ++round) {
        hawk.Press(Key::Space);  // so that he is not sent to the menu for idling
        world.RunFor(45s);
    }
    EXPECT_EQ(weatherId(hawk), RainItem + 1);
}

TEST_P(CoopJourney, LostRelayShowsTheDisconnectScreen) {
    MatchRoom room(world);
    Player& wolf = room.Enter("wolf");
    world.Servers().StopRelay();
    const auto screen = wolf.Inside(Kestrum::Networking::TimeoutHelper::Instance);
    world.RunUntil([&] { return screen->window->IsOpen(); });
    wolf.WaitToSee("The server ended your connection", 5s);
}

TEST_P(CoopJourney, ARelayLostWhileTheMatchLoadsShowsItToo) {
    for (const int map : {0, DeathmatchMap}) {
        // Each map gets a fresh player, since the first one is left on the disconnect screen.
        Player& player = world.PlayerInMenu(map == 0 ? "wolf" : "hawk");
        const auto screen = player.Inside(Kestrum::Networking::TimeoutHelper::Instance);
        player.Inside([&] {
            // Loading begins and the connection drops in one step, so no frame passes in between
            // and the loss is certain to fall into the loading.
            Kestrum::UI::LoadingSceneManager::Instance()->LoadLevelInGame(map, map == 0 ? 0 : 1);
            App::Current().GetScenes().Load(std::string(Online::MatchScenePrefix) + std::to_string(map));
            Online::Relay().Disconnect();
        });
        world.RunUntil([&] { return screen->window->IsOpen(); });
        world.RunFor(3s);
        EXPECT_TRUE(player.Sees("(x15)"));
        EXPECT_TRUE(player.CanTap("Back to sign-in"));
    }
}

TEST_P(CoopJourney, WhoeverIsBelowAllThatKillsInTheDepthsDiesTooAndComesBack) {
    MatchRoom room(world);
    Player& wolf = room.Enter("wolf");
    const auto soldier = SoldierOf(wolf);
    wolf.Inside([&] { soldier->SetPosition({0, -900, 0}); });
    world.RunUntil([&] { return !soldier->IsAlive(); }, 1s);
    // Being alive again is not enough: the height shows that he was also brought back up and does
    // not die in the depths once more.
    world.RunUntil([&] { return soldier->IsAlive() && soldier->playerObject->Position().y > -10; }, 8s);
}

TEST_P(CoopJourney, AHealZoneGivesTenPointsASecondUpToTheMaximum) {
    MatchRoom room(world);
    Player& wolf = room.Enter("wolf");
    const auto soldier = SoldierOf(wolf);
    wolf.Inside([&] { soldier->DecreaseHP(50); });
    world.RunFor(1s);
    // 200 - 50 = 150, a second after the damage, which also shows that health does not return by
    // itself outside the zone.
    EXPECT_EQ(soldier->GetCurrentHP(), 150);

    wolf.Inside([&] { soldier->SetPosition(wolf.Find<MedicAreaCollider>()->GetEntity().Position()); });
    world.RunFor(2s);
    // Two seconds at ten points make 150 + 20 = 170; the tolerance of 5 allows for where the ticks
    // fall.
    EXPECT_NEAR(soldier->GetCurrentHP(), 170, 5);
    world.RunFor(5s);
    // Another five seconds would lead to 220, so the exact 200 proves the limit.
    EXPECT_EQ(soldier->GetCurrentHP(), 200);
}

// Runs each of the CoopJourney tests once per link, so their time limits have to hold on the poor
// one as well.
INSTANTIATE_TEST_SUITE_P(On, CoopJourney, testing::Values(Link::Clean, Link::Poor), LinkName);

// Pairs a map and an item number with the weather they must lead to, since the same number means
// different weather on different maps.
struct Outlook {
    const char* name;
    int map;
    std::uint8_t item;
    Weather weather;
};

class WeatherJourney : public testing::TestWithParam<std::tuple<Outlook, bool, Link>> {};

TEST_P(WeatherJourney, IsSeenAlikeByTwoPlayers) {
    const auto& [outlook, isNight, link] = GetParam();
    Playtest world;
    Connect(world, link);
    MatchRoom room(world, {.map = outlook.map,
                           .startTime = static_cast<std::uint8_t>(isNight ? 4 : 2),
                           .timeProgress = true,
                           .startWeather = outlook.item});
    Player& wolf = room.Enter("wolf");
    Player& hawk = room.Enter("hawk");
    // Away from the base's lamps.
    const Content::Maps::TaskSite& site =
        Content::Maps::PrepareMap(static_cast<Content::Maps::MapId>(outlook.map)).tasks[2];
    SoldierControls hands(world, hawk);
    hands.PlaceAt(site.approach.position);
    hands.AimAt(site.center + Vec3(0, 4, 0));
    world.RunFor(14s);

    const WorldManager& first = WorldOf(wolf);
    const WorldManager& second = WorldOf(hawk);
    EXPECT_EQ(second.CurrentWeatherItem()->weather, outlook.weather);
    // Compared exactly, so both worlds must have finished any gradual change by now; the 14 s
    // before this leave time for it.
    EXPECT_EQ(first.sky->clouds.coverage, second.sky->clouds.coverage);
    EXPECT_EQ(first.sky->fogDensity, second.sky->fogDensity);
    // One game minute is about 0.83 s of play.
    EXPECT_LT(ClockGap(wolf, hawk), 1);
    const bool isWet = outlook.weather == Weather::Rainy || outlook.weather == Weather::Thunderstorm;
    for (Player* player : {&wolf, &hawk}) {
        EXPECT_EQ(WorldOf(*player).m_RainParticle->ParticleCount() > 0, isWet);
        const std::vector<Ref<Entity>>& lamps = WorldOf(*player).lamps;
        // Also keeps the next check honest, because all_of is true for an empty list.
        EXPECT_GT(lamps.size(), 1) << "no task has lights of its own";
        EXPECT_TRUE(std::ranges::all_of(
            lamps, [&](const Ref<Entity>& group) { return group->IsActiveSelf() == (isNight || isWet); }));
        EXPECT_TRUE(player->Hears(isNight ? "night" : "day"));
    }
    // The file name does not contain the link, so taking the picture on both would write the same
    // file twice.
    if (link == Link::Clean) {
        hawk.Screenshot(fmt::format("weather/{}_{}", outlook.name, isNight ? "night" : "day"));
    }
}

TEST(WorldJourney, LampsAreLitInTheRain) {
    constexpr std::uint8_t SevenInTheEvening = 3;
    Playtest world;
    MatchRoom room(world, {.map = 1, .startTime = SevenInTheEvening});
    Player& wolf = room.Enter("wolf");
    WorldManager& sky = WorldOf(wolf);
    const Ref<Entity>& lamps = sky.lamps.front();
    EXPECT_FALSE(lamps->IsActiveSelf());
    // The lamps are checked right after each call without running the world, so they have to be
    // switched within the call itself.
    wolf.Inside([&] { sky.InitializeWeatherSystem(false, RainItem); });
    EXPECT_TRUE(lamps->IsActiveSelf());
    // Moves the clock to noon while it still rains. This separates the two causes: the lamps stay
    // lit because of the rain alone and go out only when the weather clears.
    wolf.Inside([&] { sky.SetWorldTimeParameters(false, 12, 0, 0); });
    EXPECT_TRUE(lamps->IsActiveSelf());
    wolf.Inside([&] { sky.InitializeWeatherSystem(false, 0); });
    EXPECT_FALSE(lamps->IsActiveSelf()) << "by day it is light enough";
}

// Builds names such as rain_night_ followed by the link's name. They must be unique within the
// suite and may hold only letters, digits and underscores, so keep the outlook names to these.
std::string WeatherCaseName(const testing::TestParamInfo<WeatherJourney::ParamType>& info) {
    const auto& [outlook, isNight, link] = info.param;
    return fmt::format("{}_{}_{}", outlook.name, isNight ? "night" : "day", NameOf(link));
}

// Six outlooks by day and by night on two links make 6 * 2 * 2 = 24 cases.
INSTANTIATE_TEST_SUITE_P(Each, WeatherJourney,
                         testing::Combine(testing::Values(Outlook{"sunny", 0, 0, Weather::Sunny},
                                                          Outlook{"cloudy", 1, 1, Weather::PartlyCloudy},
                                                          Outlook{"overcast", 0, 2, Weather::Overcast},
                                                          Outlook{"rain", 1, RainItem, Weather::Rainy},
                                                          Outlook{"storm", 2, 1, Weather::Thunderstorm},
                                                          Outlook{"fog", 2, 2, Weather::Foggy}),
                                          testing::Bool(), testing::Values(Link::Clean, Link::Poor)),
                         WeatherCaseName);

}  // namespace
}  // namespace Testing
