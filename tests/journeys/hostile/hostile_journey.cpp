/// One member of the room is out to spoil the match for the others.
#include "game/match/mode/relay_extensions.h"
#include "game/match/operation/multiplayer_manager.h"
#include "game/match/operation/sandbox_task_manager.h"
#include "game/match/soldier/soldier_calls.h"
#include "game/match/vehicles/soldier_seat.h"
#include "game/match/vehicles/vehicle_behaviour.h"
#include "game/match/vehicles/vehicle_weapon_behaviour.h"
#include "journeys/hostile/rogue.h"
#include "journeys/match/match_journey.h"
#include "rules/catalogue.h"
#include "support/playtest/enemy_steps.h"
#include "support/playtest/observations.h"

namespace Testing {
namespace {

using namespace Engine;
using namespace Online;
using namespace Online::RelayProtocol;
using Kestrum::Morvask2::GameManagement::SandboxTaskManager;
using Kestrum::Morvask2::Player::PlayerBehaviour;
namespace UserTree = Rules::UserTree;

constexpr const char* SoldierPath = "Relay/Player/RelayPlayer";
constexpr const char* EnemyPath = "Relay/Enemy/Enemy_1";

class HostileJourney : public MatchJourney, public Object {
protected:
    HostileJourney() {
        // Stray bullets of enemies are no attack.
        world.stepping.Add(this, [this] {
            for (Player* player : honest) {
                player->Inside([&] {
                    const auto soldier = SoldierOf(*player);
                    if (soldier && soldier->IsAlive()) {
                        soldier->AddDeltaHP(PlayerBehaviour::MaxHP);
                    }
                });
            }
            mostEntities = std::max(mostEntities, Entities());
        });
    }

    Player& Enter(std::string name) { return *honest.emplace_back(&room.Enter(std::move(name))); }

    /// What is brought into the honest players' games counts from here.
    void BeginAttack() {
        world.RunFor(3s);
        entitiesBefore = Entities();
        mostEntities = 0;
    }

    /// Props fall, wrecks burn and a master makes enemies, but never without end.
    void ExpectFewNewEntities() const { EXPECT_LT(mostEntities - entitiesBefore, 1500); }

    /// All that a rogue can think of, for a while.
    void Endure(Rogue& rogue, Duration time) {
        for (const Duration end = world.clock.Now() + time; world.clock.Now() < end;) {
            rogue.StreamNonsense();
            rogue.Rage(*honest.back());
            world.Step();
        }
        ASSERT_FALSE(rogue.IsDropped()) << "the attack was cut short";
    }

    /// Nobody has lost a soldier.
    void ExpectUnharmed() {
        for (Player* player : honest) {
            SCOPED_TRACE(player->Name());
            const auto soldier = SoldierOf(*player);
            ASSERT_TRUE(soldier);
            EXPECT_TRUE(soldier->IsAlive());
            EXPECT_EQ(Stored(*player, UserTree::Deaths), 0);
        }
        ExpectFewNewEntities();
    }

    void FinishTask(Player& master) {
        const auto task = [&] {
            return master.Inside([] { return SandboxTaskManager::Instance()->GetCurrentTask(); });
        };
        ASSERT_TRUE(task());
        KillEnemies(master, EnemyCount(master));
        world.RunUntil([&] { return !task(); });
    }

    MatchRoom room{world};
    std::vector<Player*> honest;
    int entitiesBefore = 0;
    int mostEntities = 0;

private:
    /// In the fullest of the honest players' games.
    int Entities() const {
        int most = 0;
        for (Player* player : honest) {
            most = std::max(most, player->GetApp().GetWorld().EntityCount());
        }
        return most;
    }
};

TEST_P(HostileJourney, AMemberSpoilsNothing) {
    Player& wolf = Enter("wolf");
    Player& hawk = Enter("hawk");
    StartTask(world, wolf, 0);
    Rogue rat(world, world.PlayerInMenu("rat"), room.Name());
    const ViewId hawksSoldier = SoldierOf(hawk)->onlinePlayer.pw->Id();
    const int enemies = EnemyCount(hawk);
    rat.TakeVehicle();
    BeginAttack();

    // Objects of its own, and another soldier.
    for (const char* path : {EnemyPath, "Relay/Task/Task", "Relay/Vehicle/Defender", SoldierPath}) {
        rat.Create(path, false, {0, 0, 0, 0, false});
    }
    world.RunFor(2s);
    ASSERT_EQ(rat.ObjectsOf(SoldierPath).size(), 3u);
    EXPECT_EQ(EnemyCount(hawk), enemies);

    // A soldier that is forced on another, dies in another's name, and goes where there is nothing.
    rat.Send(TransferOwnership{rat.Soldier(), 2});
    rat.Call(rat.Soldier(), "PlayerDeadBy", {ActorNumber{2}, 1, true});
    rat.Call(rat.Soldier(), "ReSpawn", {Vec3(0, 0, -1e30f)});
    rat.Call(rat.Soldier(), "ReSpawn", {Vec3(2400, 900, -2400)});
    // Others' deaths, and hits in their name.
    for (const ViewId soldier : rat.ObjectsOf(SoldierPath)) {
        rat.Call(soldier, "BulletHit", {1e5f});
        rat.Call(soldier, "TakeExplosionDamage", {1e5f});
        rat.Call(soldier, "SyncDamage", {1e5f, ActorNumber{rat.Actor()}, 1, true});
        rat.Call(soldier, "PlayerDead", {});
    }
    for (const ViewId enemy : rat.ObjectsOf(EnemyPath)) {
        rat.Call(enemy, "BulletHit", {std::uint8_t{0}, 1e5f, hawksSoldier, true, std::uint8_t{0}});
        rat.Call(enemy, "EnemyDead", {std::uint8_t{0}, hawksSoldier, true, std::uint8_t{0}});
        for (int rocket = 0; rocket < 20; ++rocket) {
            rat.Call(enemy, "FireRPG", {Vec3(0, 5, 0), Quat()});
        }
    }
    world.RunFor(2s);
    EXPECT_EQ(EnemyCount(hawk), enemies);

    Endure(rat, 30s);
    ExpectUnharmed();
    // What is left of the task is theirs, and so is the credit for it.
    const int left = EnemyCount(wolf);
    FinishTask(wolf);
    world.RunFor(3s);
    EXPECT_EQ(Stored(wolf, UserTree::Kills) + Stored(wolf, UserTree::Headshots), left);
    EXPECT_EQ(Stored(hawk, UserTree::Kills) + Stored(hawk, UserTree::Headshots), 0);
}

TEST_P(HostileJourney, ACrewKeepsItsTank) {
    using namespace Kestrum::Morvask2::Vehicle;
    constexpr int Tank = 35;
    Player& wolf = Enter("wolf");
    Player& hawk = Enter("hawk");
    const std::string owner = IdOf(wolf);
    const auto tankOf = [&](Player& player) { return player.Inside([&] { return VehicleBehaviour::OwnedBy(owner); }); };
    const auto board = [&](Player& player, int seat) {
        world.RunUntil([&] { return bool(tankOf(player)); });
        player.Inside([&] { SoldierSeat::Of(*SoldierOf(player)).AcceptVehicleEnter(seat, *tankOf(player)); });
    };
    wolf.Inside([&] {
        const auto& tank = Kestrum::Morvask2::Item::ItemManagement::Get().landVehicles.at(Tank);
        Kestrum::Networking::MultiplayerManager::SpawnVehicleRequestEvent(tank.id, tank.type, 0, {.owner = owner});
    });
    board(wolf, SoldierSeat::Driver);
    board(hawk, VehicleSeats::FirstGunner);
    Rogue rat(world, world.PlayerInMenu("rat"), room.Name());
    BeginAttack();
    const auto hull = tankOf(wolf);
    const auto gun = tankOf(hawk)->WeaponOf(VehicleSeats::FirstGunner);
    ASSERT_TRUE(hull->IsMine() && gun->pw->IsMine());

    Endure(rat, 30s);
    ASSERT_TRUE(hull && gun);
    EXPECT_FALSE(hull->IsExploded());
    EXPECT_TRUE(hull->IsMine());
    EXPECT_TRUE(gun->pw->IsMine());
    ExpectUnharmed();
}

TEST_P(HostileJourney, AMasterStopsNobodysGame) {
    Player& wolf = Enter("wolf");
    StartTask(world, wolf, 0);
    Rogue rat(world, world.PlayerInMenu("rat"), room.Name());
    rat.TakeVehicle();
    Player& hawk = Enter("hawk");
    Enter("lynx");
    honest.erase(honest.begin());
    MatchJourney::Leave(wolf);
    ASSERT_TRUE(rat.IsMaster());
    BeginAttack();

    for (const ViewId enemy : rat.ObjectsOf(EnemyPath)) {
        for (int rocket = 0; rocket < 50; ++rocket) {
            rat.Call(enemy, "FireRPG", {Vec3(0, 5, 0), Quat()});
        }
    }
    Endure(rat, 30s);
    ExpectFewNewEntities();
    for (Player* player : honest) {
        EXPECT_TRUE(SoldierOf(*player)) << player->Name() << " is out of the match";
    }

    rat.Leave();
    world.RunUntil([&] { return hawk.Inside([] { return Relay().IsMaster(); }); });
}

TEST_P(HostileJourney, InADeathmatchNobodyIsGivenKillsThatHeDidNotMake) {
    namespace SoldierCalls = Kestrum::Morvask2::SoldierCalls;
    MatchRoom arena(world, {.map = DeathmatchMap});
    Player& wolf = arena.Enter("wolf");
    Deploy(wolf);
    Rogue rat(world, world.PlayerInMenu("rat"), arena.Name());
    const auto dieInWolfsName = [&] {
        for (int death = 0; death < 3; ++death) {
            rat.Call(rat.Soldier(), "PlayerDeadBy", {ActorNumber{1}, 1, true});
            rat.Call(rat.Soldier(), "ReSpawn", {Vec3(0, 1, 0)});
        }
        world.RunFor(2s);
        return wolf.Inside([] { return Kestrum::Morvask2::Network::RelayExtensions::GetKills(Relay().LocalPlayer()); });
    };
    world.RunFor(3s);
    EXPECT_EQ(dieInWolfsName(), 0);
    wolf.Inside([&] {
        Relay()
            .FindView(rat.Soldier())
            ->Call(SoldierCalls::SyncDamage, Target::All, 500.0f, Relay().LocalPlayer(), 1, true);
    });
    EXPECT_EQ(dieInWolfsName(), 1);
}

INSTANTIATE_TEST_SUITE_P(On, HostileJourney, testing::Values(Link::Clean, Link::Poor), LinkName);

}  // namespace
}  // namespace Testing
