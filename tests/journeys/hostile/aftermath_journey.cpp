/// Tests that a match recovers once a hostile member has left it.
#include <gtest/gtest.h>

#include "game/match/operation/multiplayer_manager.h"
#include "game/match/operation/sandbox_task.h"
#include "game/match/operation/sandbox_task_manager.h"
#include "game/match/vehicles/vehicle_behaviour.h"
#include "journeys/hostile/rogue.h"
#include "journeys/match/match_journey.h"
#include "rules/room_keys.h"
#include "support/playtest/enemy_steps.h"

namespace Testing {
namespace {

using namespace Engine;
using namespace Online;
using namespace Online::RelayProtocol;
using namespace Rules::RoomKeys;
using Kestrum::Morvask2::GameManagement::EnemyTemplatePath;
using Kestrum::Morvask2::GameManagement::SandboxTaskManager;
using Kestrum::Morvask2::GameManagement::TaskTemplatePath;
using Kestrum::Morvask2::Item::VehicleType;
using Kestrum::Morvask2::Player::SoldierTemplatePath;
using Kestrum::Morvask2::Vehicle::VehicleBehaviour;
using Kestrum::Networking::MultiplayerManager;

// Gives each test a sandbox match with tasks, a rogue's ways to spoil it, and one common proof of
// recovery, ExpectMatchGoesOn. The tests differ in who is master and in the order in which the
// members come and go.
class AftermathJourney : public MatchJourney {
protected:
    // Without a strike, the rogue streams nonsense and rages once per Beat. With one, the strike
    // is repeated at each step of the world, which is far more often.
    void Assail(Rogue& rat, Player& honest, Duration time, const std::function<void()>& strike = {}) {
        for (const Duration end = world.clock.Now() + time; world.clock.Now() < end;) {
            if (strike) {
                strike();
                world.Step();
            } else {
                rat.StreamNonsense();
                rat.Rage(honest);
                world.RunFor(Rogue::Beat);
            }
        }
        // A rogue that had been thrown out early would have put the room under too little strain,
        // and the recovery would prove nothing.
        ASSERT_FALSE(rat.IsDropped()) << "the attack was cut short";
    }

    /// Sends the master all that a member can, for longer than his game could bear if it obeyed every order.
    void AssailAsMember(Rogue& rat, Player& honest) {
        Assail(rat, honest, 15s);
        // Shorter frames mean more strikes in the same time: at 10 ms a frame, 35 s hold about
        // 3,500 of them. The former frame time is kept and put back, because the rest of the test
        // shares this world.
        const Duration frameTime = std::exchange(world.frameTime, 10ms);
        Assail(rat, honest, 35s, [&] {
            rat.OrderVehicle();
            rat.ReturnVehicles();
        });
        world.frameTime = frameTime;
    }

    /// Fills the room with useless objects, removes the running task, and leaves in the same moment.
    static void PoisonAndLeave(Rogue& rat) {
        // Makes 4 + 40 + 60 = 104 objects. They are created as the room's and not as the rogue's
        // own, so that they are not bound to its stay.
        const std::pair<const char*, int> rubbish[] = {
            {"Relay/Task/x", 4}, {"Relay/Vehicle/x", 40}, {"Relay/Enemy/x", 60}};
        for (const auto& [path, count] : rubbish) {
            for (int index = 0; index < count; ++index) {
                rat.Create(path, true);
            }
        }
        // Each table goes out in a message of its own, so if one is turned down, the others still
        // stand. The counter of 2,000,000,000 lies close to the 32-bit limit of 2,147,483,647.
        for (const RelayTable& values : std::initializer_list<RelayTable>{{{"x", std::string(1900, 'x')}},
                                                                          {{NEXT_TASK_COUNTER, 2'000'000'000}},
                                                                          {{SANDBOX_TASKS, "000"}},
                                                                          {{GAME_SETUP, std::uint8_t{0}}},
                                                                          {{GAME_START_WEATHER, std::uint8_t{250}}},
                                                                          {{SceneKey, "game_scene_3"}}}) {
            rat.Send(WriteProperties{.values = values});
        }
        rat.Send(SetRoomFlags{.visible = false});
        // The largest 64-bit number: a game that added anything to this time would overflow.
        rat.Send(RaiseEvent{.code = TIME_SYNC_EVENT_CODE, .value = std::numeric_limits<std::int64_t>::max()});
        for (const ViewId task : rat.ObjectsOf(TaskTemplatePath)) {
            rat.Send(DestroyObject{task});
        }
        DestroySoldiers(rat);
        rat.Leave();
    }

    // Spares the rogue's own soldier and orders the removal of the rest.
    static void DestroySoldiers(Rogue& rat) {
        for (const ViewId soldier : rat.ObjectsOf(SoldierTemplatePath)) {
            if (soldier != rat.Soldier()) {
                rat.Send(DestroyObject{soldier});
            }
        }
    }

    // Calls the vehicle from inside the player's own game and waits until that game shows one of
    // his. He must not own one beforehand, or the wait would end at once.
    void CallVehicle(Player& player) {
        const std::string owner = IdOf(player);
        player.Inside(
            [&] { MultiplayerManager::SpawnVehicleRequestEvent(0, VehicleType::Wheeled, 0, {.owner = owner}); });
        world.RunUntil([&] { return player.Inside([&] { return bool(VehicleBehaviour::OwnedBy(owner)); }); }, 10s);
    }

    /// Checks that a newcomer gets in, vehicles come, and a task begins and ends.
    void ExpectMatchGoesOn(Player& master, Player& member) {
        // Mastership has to reach the given player first, so callers pass the member who entered
        // earliest among those who remain.
        world.RunUntil([&] { return master.Inside([] { return Relay().IsMaster(); }); });
        for (Player* player : {&master, &member}) {
            player->Press(Key::Space);  // so that he is not sent to the menu for idling
        }
        // Somebody who enters only now knows the match from the room alone, so he shows whether
        // what the rogue left there can still be used.
        Player& newcomer = room.Enter("crow");
        CallVehicle(member);
        CallVehicle(newcomer);
        const auto hasTask = [&] {
            return newcomer.Inside([] { return bool(SandboxTaskManager::Instance()->GetCurrentTask()); });
        };
        // The newcomer must see the task and the master its enemies. Either could come first, so
        // both are awaited together.
        world.RunUntil([&] { return hasTask() && EnemyCount(master) > 0; }, 60s);
        world.RunFor(2s);
        KillEnemies(master, EnemyCount(master));
        world.RunUntil([&] { return !hasTask(); });
        // Both the newcomer and the older member must see the countdown, so the end of the task
        // has to reach them all the same.
        newcomer.WaitToSee("Next task in", 5s);
        member.WaitToSee("Next task in", 5s);
    }

    MatchRoom room{world, {.timeProgress = true, .changingWeather = true, .tasks = "100"}};
};

// The rogue joins between the master and hawk, so it stands before hawk in the order of entry. In
// the next test it stands behind him.
TEST_P(AftermathJourney, OfAMemberWhoCameFirst) {
    Player& wolf = room.Enter("wolf");
    Rogue rat(world, world.PlayerInMenu("rat"), room.Name());
    Player& hawk = room.Enter("hawk");
    AssailAsMember(rat, hawk);
    rat.Leave();
    ExpectMatchGoesOn(wolf, hawk);
}

TEST_P(AftermathJourney, OfAMemberWhoCameLast) {
    Player& wolf = room.Enter("wolf");
    Player& hawk = room.Enter("hawk");
    Rogue rat(world, world.PlayerInMenu("rat"), room.Name());
    AssailAsMember(rat, hawk);
    rat.Leave();
    ExpectMatchGoesOn(wolf, hawk);
}

// Fox starts the task and then leaves, which makes the rogue, second to enter, the master of a
// match that is already running. The order of the entries is therefore part of the test.
TEST_P(AftermathJourney, OfAMaster) {
    Player& fox = room.Enter("fox");
    StartTask(world, fox, 0);
    Rogue rat(world, world.PlayerInMenu("rat"), room.Name());
    Player& wolf = room.Enter("wolf");
    Player& hawk = room.Enter("hawk");
    Leave(fox);
    ASSERT_TRUE(rat.IsMaster());
    Assail(rat, hawk, 10s);
    // An enemy out of everybody's reach takes the place of one of the task's.
    rat.Create(EnemyTemplatePath, true, {0, 0, 0, 0, false}, Vec3(0, -900, 0));
    // Gives the unreachable enemy time to arrive in the other games before everything else is
    // spoiled.
    world.RunFor(5s);
    PoisonAndLeave(rat);
    ExpectMatchGoesOn(wolf, hawk);
}

TEST_P(AftermathJourney, AMasterLeavesNoMoreEnemiesThanTheTaskHas) {
    Player& fox = room.Enter("fox");
    StartTask(world, fox, 0);
    Rogue rat(world, world.PlayerInMenu("rat"), room.Name());
    Player& wolf = room.Enter("wolf");
    Leave(fox);
    Rogue mole(world, world.PlayerInMenu("mole"), room.Name());
    const int enemies = EnemyCount(wolf);
    // The extra enemies stand where a real one stands, so their position does not give them away.
    const Vec3 place = PositionOf(EnemiesOf(wolf).front());
    for (int extra = 0; extra < 30; ++extra) {
        rat.Create(EnemyTemplatePath, true, {0, 0, 0, 0, false}, place);
    }
    world.RunUntil([&] { return EnemyCount(wolf) == enemies + 30; }, 5s);
    // If another member kept an enemy, nobody could ever beat it.
    const ViewId kept = rat.ObjectsOf(EnemyTemplatePath)[enemies - 1];
    // The mole asks for the enemy and the master hands it over, so both sides agree to the change.
    // The test goes on only when the mole's own records name it as the owner.
    mole.Send(RequestOwnership{kept});
    world.RunFor(1s);
    rat.Send(TransferOwnership{kept, mole.Actor()});
    world.RunUntil([&] { return mole.Objects().OwnerOf(kept) == mole.Actor(); }, 5s);
    rat.Leave();
    // All 30 extras must go, and so must the enemy that the mole holds. With 5 enemies at first,
    // wolf counts 35 before the rogue leaves and 4 afterwards.
    world.RunUntil([&] { return EnemyCount(wolf) == enemies - 1; }, 5s);
}

TEST_P(AftermathJourney, ADeathmatchThatItsMasterShutAndEmptiedGoesOn) {
    MatchRoom arena(world, {.map = DeathmatchMap});
    Player& fox = arena.Enter("fox");
    Rogue rat(world, world.PlayerInMenu("rat"), arena.Name());
    Player& wolf = arena.Enter("wolf");
    Leave(fox);
    DestroySoldiers(rat);
    rat.Create(EnemyTemplatePath, true, {0, 0, 0, 0, false});
    rat.Send(SetRoomFlags{.open = false, .visible = false});
    world.RunUntil([&] { return EnemyCount(wolf) == 1; }, 5s);
    rat.Leave();
    // Allows for the slowest message on the link, so that the new master has heard of his role and
    // put the room in order.
    world.RunFor(1s + world.network.LongestWay());
    // Hawk can get in only if the room has been opened again.
    arena.Enter("hawk");
    EXPECT_EQ(EnemyCount(wolf), 0);
    // The rogue destroyed wolf's soldier, so he has to deploy anew.
    Deploy(wolf);
    EXPECT_TRUE(SoldierOf(wolf)->IsAlive());
}

/// The room's master names the match's scene, but never sets the match up.
TEST_P(AftermathJourney, NobodyStaysBehindALoadingScreen) {
    Player& rat = world.PlayerInMenu("rat");
    rat.Inside([] {
        Relay().SetSceneSync(false);
        Relay().CreateRoom({.name = "123456",
                            .maxPlayers = 6,
                            .properties = {{GAME_MODE, std::uint8_t{0}},
                                           {GAME_MAP, std::uint8_t{0}},
                                           {VOICE_SUPPORT, std::uint8_t{0}},
                                           {ROOM_CREATE_TIME, 1.0},
                                           {GAME_SETUP, std::uint8_t{0}},
                                           {SceneKey, "game_scene_0"}},
                            .listedKeys = {std::string(GAME_MODE), std::string(GAME_MAP), std::string(VOICE_SUPPORT)}});
    });
    Player& wolf = world.PlayerInMenu("wolf");
    Player& hawk = world.PlayerInMenu("hawk");
    // Only starts the search, because this match never gets ready; QuickPlay below is for one that
    // does.
    StartQuickPlay(wolf);
    wolf.WaitToSee("The match did not start", 90s);
    Picture(wolf, "hostile/match_not_started");
    WaitForMenu(world, wolf);
    QuickPlay(world, wolf);
    // The first room still exists, yet wolf must not be led into it a second time.
    EXPECT_NE(wolf.Inside([] { return Relay().CurrentRoom()->name; }), "123456");
    Leave(wolf);

    StartQuickPlay(hawk);
    hawk.WaitForScene("game_scene_0");
    world.RunFor(10s);
    // Hawk has not been there before, so he does get into the room that wolf now avoids.
    EXPECT_EQ(hawk.Inside([] { return Relay().CurrentRoom()->name; }), "123456");
    // With the silent master gone, hawk is left to set the match up himself, and his loading
    // screen must give way to it.
    rat.Kill();
    WaitForMatch(world, hawk);
    hawk.WaitToSee("Next task in", 5s);
}

// Runs each story on both links, since late or lost messages change the order in which the games
// learn of things.
INSTANTIATE_TEST_SUITE_P(On, AftermathJourney, testing::Values(Link::Clean, Link::Poor), LinkName);

}  // namespace
}  // namespace Testing
