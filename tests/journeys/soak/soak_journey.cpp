/// Plays for long, to find the faults that only time brings out.
#include <deque>
#include <map>
#include <set>

#include "content/maps/maps.h"
#include "engine/audio/audio_mixer.h"
#include "engine/input/input.h"
#include "engine/navigation/navigation.h"
#include "engine/ui/text.h"
#include "game/match/enemies/enemy_calls.h"
#include "game/match/operation/sandbox_task.h"
#include "game/match/operation/sandbox_task_manager.h"
#include "game/match/operation/task_information.h"
#include "game/match/vehicles/soldier_seat.h"
#include "game/menu/chat/chat_roster.h"
#include "journeys/match/match_journey.h"
#include "rules/catalogue.h"
#include "support/playtest/census.h"
#include "support/playtest/scripted_soldier.h"
#include "support/playtest/vehicle_steps.h"
#include "support/speech/speech.h"

namespace Testing {
namespace {

using namespace Engine;
using namespace Kestrum::Morvask2::GameManagement;
using Kestrum::Comms::PlayerRoosterObject;
using Kestrum::Morvask2::Item::ItemManagement;
using Kestrum::Morvask2::Item::VehicleItem;
using Kestrum::Morvask2::Vehicle::SoldierSeat;
using Kestrum::Morvask2::Vehicle::VehicleBehaviour;
using Online::Relay;
namespace EnemyCalls = Kestrum::Morvask2::EnemyCalls;

const Content::Maps::MapSites& Sites() {
    return Content::Maps::PrepareMap(Content::Maps::MapId::Marusha);
}

/// What a player has earned or holds.
struct Earnings {
    int experience = 0;
    int softCoins = 0;
    int premiumCoins = 0;
};

/// One of the people in the room, and what they have seen happen.
struct Member {
    Member(Playtest& world, Player& player, SimulatedMicrophone::Signal voice)
        : hands(player, world.NextSeed()), player(player), microphone(world.clock, std::move(voice)) {}

    ScriptedSoldier hands;
    Player& player;
    SimulatedMicrophone microphone;
    bool hasHeardOthers = false;
    Earnings atStart;
    // While true, the stepping hook lets the script play; Master and BringToTheFight pass over the
    // others.
    bool isPlaying = false;
    // Refreshed only while the member is in a room, so it may be out of date once isPlaying is
    // false.
    Ref<SandboxTask> task;
    std::optional<int> taskGrade;  ///< Of the task that is running in their game.
    bool hasWonTask = false;       ///< Its enemies have fallen, so a player who leaves now is paid for it.
    std::vector<int> gradesCompleted;
    Duration lastCompletion{};
    // The state one step earlier, by which Watch tells a new death from a soldier still lying
    // dead.
    bool wasAlive = true;
    int deaths = 0;
};

/// A vehicle with a gun, and another one for each turn.
const VehicleItem& RideOf(int turn) {
    constexpr int GunTruck = 14;
    constexpr int Tank = 35;
    constexpr int Nightjar = 1;
    const ItemManagement& catalogue = ItemManagement::Get();
    // Turns 0, 3 and 6 give the gun truck, 1, 4 and 7 the tank, 2 and 5 the helicopter.
    return turn % 3 == 2 ? catalogue.helicopters.at(Nightjar)
                         : catalogue.landVehicles.at(turn % 3 == 1 ? Tank : GunTruck);
}

// Plays scripted soldiers in the background: whenever a test lets the world run, the hook set up
// in the constructor watches each running game and then moves the members who are playing. A test
// steers a member by hand between StopPlaying and the moment isPlaying is set again. What Watch
// collects is set against the server's record at the end by ExpectPaidInFull.
class SoakJourney : public MatchJourney, public Object {
protected:
    SoakJourney() {
        world.frameTime = 50ms;
        world.stepping.Add(this, [this] {
            for (Member& member : members) {
                if (member.player.IsRunning()) {
                    member.player.Inside([&] { Watch(member); });
                }
                // Does not ask whether the player is running, so isPlaying has to be cleared
                // before a game is killed or left.
                if (member.isPlaying) {
                    member.hands.Play();
                }
            }
        });
    }

    /// Ends the games, which use the members' microphones.
    ~SoakJourney() override {
        for (Member& member : members) {
            member.player.Quit();
        }
    }

    Member& AddMember(std::string name) {
        Player& player = world.PlayerInMenu(std::move(name), ScriptedSoldier::Setup());
        Member& member = members.emplace_back(world, player, TalkNowAndThen(static_cast<int>(members.size())));
        // The baseline for ExpectPaidInFull, which has to be read before the member can earn
        // anything.
        member.atStart = StoredEarnings(player);
        PlugIn(member);
        return member;
    }

    Earnings StoredEarnings(Player& player) {
        return {Stored(player, UserTree::Experience), Stored(player, UserTree::SoftCoins),
                Stored(player, UserTree::PremiumCoins)};
    }

    /// A sentence every twenty seconds, each member in turn.
    SimulatedMicrophone::Signal TalkNowAndThen(int turn) {
        constexpr double Period = 20;  // s
        constexpr double Sentence = 2;
        return [turn, words = Speech(Sentence, world.NextSeed())](double seconds) {
            // Turn 3 speaks from second 6 to 8 of each period: at 47 s, 47 mod 20 - 6 = 1, which
            // is inside the sentence. Ten turns fill the 20 s; an eleventh member would stay
            // silent, because the result would never reach 0.
            const double spoken = std::fmod(seconds, Period) - turn * Sentence;
            return spoken >= 0 && spoken < Sentence
                       ? words.at(static_cast<std::size_t>(spoken * Microphone::SampleRate) % words.size())
                       : 0;
        };
    }

    // The mixer belongs to the running app, so this must be repeated after each launch.
    static void PlugIn(Member& member) {
        member.player.GetApp().Shared<AudioMixer>().SetMicrophone(&member.microphone);
    }

    /// Lets a member join while nobody fires, because a player who comes just as a task ends is paid for it, though his
    /// game never shows it.
    void Join(Member& member) {
        HoldFire(true);
        world.RunFor(3s + 2 * world.network.LongestWay());
        room.EnterTogether({&member.player});
        HoldFire(false);
        member.isPlaying = true;
    }

    void HoldFire(bool holds) {
        for (Member& member : members) {
            member.hands.holdsFire = holds;
        }
    }

    /// Withdraws to the base first, because a reward that is under way when its earner leaves is lost.
    void StopPlaying(Member& member) {
        // Has to come before any time passes, or the hook would go on steering a soldier whom the
        // caller is about to move.
        member.isPlaying = false;
        member.hands.LetGo();
        // Otherwise shots that are still under way would ring out at the base, in every game but the shooter's own.
        world.RunFor(world.network.LongestWay());
        const auto soldier = SoldierOf(member.player);
        world.RunUntil([&] { return soldier->IsAlive(); });
        member.player.Inside([&] { soldier->SetPosition(Sites().spawnAreas.front().center + Axis::Up); });
        world.RunFor(3s);
        // Watch keeps running meanwhile, so a task that ends during the wait extends it: one seen
        // to end at 100 s holds the member until after 103 s.
        world.RunUntil([&] { return soldier->IsAlive() && world.clock.Now() > member.lastCompletion + 3s; });
    }

    /// Calls a vehicle, drives or flies a little, tries its gun, and sends it back.
    void Ride(Member& member, const VehicleItem& item) {
        Player& player = member.player;
        StopPlaying(member);
        VehicleBehaviour& vehicle = CallVehicle(world, player, item);
        const SoldierSeat& seat = SoldierSeat::Of(*SoldierOf(player));
        const auto hold = [&](Key key, Duration duration) {
            player.KeyDown(key);
            world.RunFor(duration);
            player.KeyUp(key);
        };
        SoldierControls(world, player).PlaceAt(vehicle.seats.exitPosition.front()->Position());
        player.WaitToTap("Prompt");
        player.Press(Key::F);
        world.RunUntil([&] { return seat.IsDriver() && vehicle.IsMine(); });  // two round trips
        world.RunFor(1s);
        // Measured once the soldier has the driver's seat and a second has gone by, so that the
        // distance below is owed to the keys.
        const Vec3 start = vehicle.GetEntity().Position();
        if (item.IsHelicopter()) {
            player.Press(Key::R);
            world.RunFor(7s);
            hold(Key::LeftShift, 3s);
        } else {
            hold(Key::W, 2s);
        }
        EXPECT_GT(glm::distance(vehicle.GetEntity().Position(), start), 2) << item.nameRef;
        hold(item.IsHelicopter() ? Key::LeftControl : Key::Space, item.IsHelicopter() ? 6s : 2s);

        player.Press(Key::Digit4);
        world.RunUntil([&] { return bool(seat.CurrentVehicleWeapon()); });
        world.RunFor(2s);
        player.GetApp().Shared<Input>().FeedMouseButton(MouseButton::Left, true);
        world.RunFor(1s);
        player.GetApp().Shared<Input>().FeedMouseButton(MouseButton::Left, false);
        player.Press(Key::F);
        world.RunUntil([&] { return !seat.CurrentVehicleBehaviour(); });
        world.RunFor(1s);
        player.Inside([&] { vehicle.OnReturnVehicleRequest(vehicle.owner); });
        world.RunUntil([&] { return !OwnVehicleOf(player); });
        member.isPlaying = true;
    }

    void Leave(Member& member) {
        StopPlaying(member);
        MatchJourney::Leave(member.player);
    }

    void Crash(Member& member) {
        StopPlaying(member);
        member.player.Kill();
        // The game ended without seeing the task out. A grade left here would be picked up by
        // Watch in the relaunched menu and, with hasWonTask still set, booked as a completed task.
        member.taskGrade.reset();
        world.RunFor(15s);
        member.player.Launch();
        PlugIn(member);
        WaitForMenu(world, member.player);
    }

    Member& Master() {
        const auto master = std::ranges::find_if(members, [](Member& member) {
            return member.isPlaying && member.player.Inside([] { return Relay().IsMaster(); });
        });
        // If nobody qualifies, the index equals the size and at() throws instead of handing out a
        // reference past the end.
        return members.at(master - members.begin());
    }

    /// Spares everyone who is far from the task the long walk.
    void BringToTheFight() {
        constexpr float Far = 120;  // m
        for (Member& member : members) {
            const auto soldier = member.isPlaying && member.task ? SoldierOf(member.player) : nullptr;
            const Vec3 place = soldier ? member.task->GetEntity().Position() : Vec3();
            if (soldier && soldier->IsAlive() && glm::distance(soldier->playerObject->Position(), place) > Far) {
                // Picks the task site whose centre lies nearest to the running task, then a random
                // spot around its approach, so that several soldiers do not land on one point. If
                // no navigable point is found for that spot, value() throws.
                const auto& site = *std::ranges::min_element(
                    Sites().tasks, {}, [&](const auto& candidate) { return glm::distance(candidate.center, place); });
                const Vec3 wanted = site.approach.position + Flat(dice.InsideSphere()) * 8.0f;
                member.player.Inside([&] { soldier->SetPosition(Navigation::NearestPoint(wanted, 20).value()); });
            }
        }
    }

    void PlayUntil(Duration end) {
        // Time passes in slices of 2 s, so the end may be overrun: a call for 5 s really plays 6.
        // If the end has passed already, nothing happens at all.
        while (world.clock.Now() < end) {
            for (Member& member : members) {
                // Checks every member, playing or not, so all must be in the match when this is
                // called. The assertion leaves this function alone; the calling test goes on.
                ASSERT_TRUE(SoldierOf(member.player)) << member.player.Name() << " is out of the match";
            }
            BringToTheFight();
            world.RunFor(2s);
        }
    }

    int KillsOf(Member& member) {
        // The record keeps headshots apart from other kills, so the sum is the total.
        return Stored(member.player, UserTree::Kills) + Stored(member.player, UserTree::Headshots);
    }

    /// Six fight over a few enemies, and on a slow link one of them may hit only those whom another has just felled.
    /// Players without a kill get the next enemies to themselves.
    void LetEachMakeAKill() {
        const Duration end = world.clock.Now() + 5min;
        const auto hasNone = [this](Member& member) { return KillsOf(member) == 0; };
        while (world.clock.Now() < end && std::ranges::any_of(members, hasNone)) {
            for (Member& member : members) {
                // Those with a kill hold fire until the next round. The holds stay as they are
                // when the loop ends, so the caller has to set them anew.
                member.hands.holdsFire = !hasNone(member);
            }
            PlayUntil(world.clock.Now() + 5s);
        }
    }

    /// Compares the server's record with what the member saw. Returns his kills.
    int ExpectPaidInFull(Member& member) {
        SCOPED_TRACE(member.player.Name());
        const auto rewardOf = [&](const std::string& route) {
            const Json reward = Testing::Stored(world, Path("GameConfigs/Rewards/" + route)).Value();
            return Earnings{reward.value("Experience", 0), reward.value("TC", 0), reward.value("MC", 0)};
        };
        const int kills = KillsOf(member);
        // One kill reward for each kill, headshots included, plus one reward per completed task by
        // its grade. With 7 kills and one task of grade 1, seven times Kill plus Tasks/1 is owed
        // in each of the three kinds.
        std::vector<Earnings> rewards(kills, rewardOf("Kill"));
        for (const int grade : member.gradesCompleted) {
            rewards.push_back(rewardOf(fmt::format("Tasks/{}", grade)));
        }
        const Earnings stored = StoredEarnings(member.player);
        for (const auto kind : {&Earnings::experience, &Earnings::softCoins, &Earnings::premiumCoins}) {
            int owed = 0;
            for (const Earnings& reward : rewards) {
                owed += reward.*kind;
            }
            EXPECT_EQ(stored.*kind - member.atStart.*kind, owed);
        }
        int tasks = 0;
        for (int type = 0; type < 3; ++type) {
            tasks += Stored(member.player, Path(UserTree::CompletedTasks) / type);
        }
        EXPECT_EQ(tasks, std::ssize(member.gradesCompleted));
        EXPECT_EQ(Stored(member.player, UserTree::Deaths), member.deaths);
        EXPECT_GT(kills, 0);
        fmt::print("{:6} {:3} kills, {} tasks, {} deaths\n", member.player.Name(), kills, tasks, member.deaths);
        return kills;
    }

    MatchRoom room{world, {.timeProgress = true, .changingWeather = true, .voice = true, .tasks = "111"}};
    // A deque keeps its elements in place when it grows at the end. That matters because the audio
    // mixers are given pointers to the microphones in here, and tests keep references to members.
    std::deque<Member> members;
    std::map<int, int> enemiesByTask;  ///< by the id of the task's view
    std::set<std::string> masters;
    Random dice;

private:
    static bool HearsOthers(Player& player) {
        return std::ranges::any_of(player.FindAll<PlayerRoosterObject>(Inactive::Include), [&](const auto& row) {
            return row->PlayerNameText->GetText() != player.Name() &&
                   row->ChatStateImages[PlayerRoosterObject::Speaking]->IsActiveSelf();
        });
    }

    void Watch(Member& member) {
        const Ref<SandboxTaskManager> tasks = SandboxTaskManager::Instance();
        const auto soldier = tasks ? GameController::Instance()->LocalPlayerBehaviour() : nullptr;
        // exchange stores the present state and hands back the one before, so a death counts once,
        // in the step where alive turns to dead.
        if (soldier && std::exchange(member.wasAlive, soldier->IsAlive()) && !soldier->IsAlive()) {
            ++member.deaths;
        }
        // Outside a room, a task still on record counts only if it was won before the member left.
        // Taking the grade out keeps later steps from counting it again.
        if (!tasks || !Relay().InRoom()) {
            const auto grade = std::exchange(member.taskGrade, std::nullopt);
            if (grade && member.hasWonTask) {
                member.gradesCompleted.push_back(*grade);
            }
            return;
        }
        if (Relay().IsMaster()) {
            masters.insert(member.player.Name());
        }
        member.hasHeardOthers = member.hasHeardOthers || HearsOthers(member.player);
        member.task = tasks->GetCurrentTask();
        if (member.task) {
            member.taskGrade = static_cast<int>(member.task->Location()->taskGeneral.taskClass);
            member.hasWonTask = SandboxTask::IsWon();
            // A task that the master begins just before a crash never reaches the room.
            if (!Relay().IsMaster()) {
                // Everyone but the master writes the same entry, so a task seen by five members is
                // counted once.
                enemiesByTask[member.task->pw->Id()] = member.task->Location()->TotalEnemies();
            }
        } else if (const auto grade = std::exchange(member.taskGrade, std::nullopt)) {
            // The task has gone while the member is still in the room, which is taken as its
            // completion.
            member.gradesCompleted.push_back(*grade);
            member.lastCompletion = world.clock.Now();
        }
    }
};

TEST_P(SoakJourney, SixPlayersFightForTenMinutesAndArePaidExactly) {
    for (const char* name : {"wolf", "hawk", "lynx", "bear", "viper", "raven"}) {
        Join(AddMember(name));
    }
    const Duration start = world.clock.Now();
    for (int turn = 0; turn < 8; ++turn) {
        // The times are fixed from the start: turn 7 rides at 25 + 7 * 65 = 480 s. A ride that
        // drags on shortens the fight after it before it can push back the next turn.
        PlayUntil(start + 25s + turn * 65s);
        Ride(members[turn % members.size()], RideOf(turn));
        PlayUntil(start + 45s + turn * 65s);
        // Turns 2 and 5 pick a member by chance, the other six the master of that moment; even
        // turns leave in good order, odd ones crash. So the room has to find a new master again
        // and again.
        Member& member = turn % 3 == 2 ? members[dice.Int(0, static_cast<int>(members.size()))] : Master();
        turn % 2 == 0 ? Leave(member) : Crash(member);
        Join(member);
    }
    PlayUntil(start + 10min);
    LetEachMakeAKill();

    HoldFire(true);
    world.RunFor(8s);
    // The count below needs a running task, whose enemies stand in enemiesByTask in full; the 3 s
    // after this let the other members see it too.
    world.RunUntil([&] { return bool(Master().task); }, 60s);
    world.RunFor(3s);
    const int enemiesLeft = EnemyCount(Master().player);
    int kills = 0;
    for (Member& member : members) {
        kills += ExpectPaidInFull(member);
        EXPECT_TRUE(member.hasHeardOthers) << member.player.Name();
        EXPECT_EQ(EnemyCount(member.player), enemiesLeft);
        EXPECT_EQ(member.player.FindAll<Kestrum::Morvask2::Player::PlayerBehaviour>().size(), members.size());
    }
    int enemies = 0;
    for (const auto& [task, count] : enemiesByTask) {
        enemies += count;
    }
    // Two finished tasks of 10 enemies and a running one of 12 with 5 left mean 32 - 5 = 27 kills.
    EXPECT_EQ(kills, enemies - enemiesLeft) << "each enemy who fell is one player's kill";
    EXPECT_GE(enemiesByTask.size(), 4u);
    EXPECT_GE(masters.size(), 4u);
}

TEST_P(SoakJourney, EnemyWhoseDeathWasTheMastersLastWordIsRemoved) {
    Player& wolf = room.Enter("wolf");
    Player& hawk = room.Enter("hawk");
    StartTask(world, wolf, 0);
    world.RunFor(2s);
    const int total = EnemyCount(hawk);
    const EnemyRef victim = EnemiesOf(wolf).front();
    const EnemyRef mirror = CopyOf(victim, hawk);
    wolf.Inside([&] {
        victim->view->Call(EnemyCalls::EnemyDead, Online::Target::Others, std::uint8_t{0}, 0, false, std::uint8_t{0});
    });
    world.RunUntil([&] { return !mirror->IsAlive(); });
    // Hawk has heard of the death by now, but the player who announced it is gone; the enemy must
    // still drop out of hawk's count.
    wolf.Kill();
    world.RunUntil([&] { return EnemyCount(hawk) == total - 1; });
}

TEST_P(SoakJourney, TenVisitsToAMatchLeaveNothingBehind) {
    Member& wolf = AddMember("wolf");
    wolf.player.Tap("Lobby choice");
    wolf.player.Tap("Voice");
    wolf.player.Tap("Confirm", "Quick play window");
    std::map<std::string, std::size_t> afterFirst;
    for (int visit = 0; visit < 10; ++visit) {
        QuickPlay(world, wolf.player);
        WaitForMatch(world, wolf.player);
        StartTask(world, wolf.player, 0);
        wolf.isPlaying = true;
        PlayUntil(world.clock.Now() + 12s);
        EXPECT_TRUE(wolf.microphone.IsOpen());
        Ride(wolf, RideOf(visit));
        Leave(wolf);
        world.RunFor(10s);
        // The first visit is the baseline, so what a game loads once and keeps is not held against
        // it. Later visits use other vehicles and must still end with the same census.
        if (visit == 0) {
            afterFirst = Census(wolf.player);
        }
        EXPECT_EQ(Census(wolf.player), afterFirst) << "after visit " << visit + 1;
    }
    EXPECT_GT(Stored(wolf.player, UserTree::Experience), 0);
}

INSTANTIATE_TEST_SUITE_P(On, SoakJourney, testing::Values(Link::Poor), LinkName);

}  // namespace
}  // namespace Testing
