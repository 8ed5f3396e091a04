/// One member of the room is out to spoil the match for the others.
#include <gmock/gmock.h>

#include "content/maps/maps.h"
#include "game/match/mode/relay_extensions.h"
#include "game/match/operation/sandbox_task_manager.h"
#include "game/match/soldier/soldier_calls.h"
#include "game/match/vehicles/attack_weapon_behaviour.h"
#include "game/match/vehicles/soldier_seat.h"
#include "game/match/vehicles/vehicle_behaviour.h"
#include "game/match/vehicles/vehicle_weapon_behaviour.h"
#include "game/menu/chat/message_object.h"
#include "game/services/chat/main_chat_manager.h"
#include "journeys/hostile/rogue.h"
#include "journeys/hostile/vandal.h"
#include "journeys/match/match_journey.h"
#include "rules/catalogue.h"
#include "rules/vehicle_templates.h"
#include "support/playtest/clan_steps.h"
#include "support/playtest/enemy_steps.h"
#include "support/playtest/observations.h"
#include "support/playtest/vehicle_steps.h"

namespace Testing {
namespace {

using namespace Engine;
using namespace Online;
using namespace Online::RelayProtocol;
using Kestrum::Comms::ChatSlot;
using Kestrum::Comms::MainChatManager;
using Kestrum::Morvask2::GameManagement::SandboxTaskManager;
using Kestrum::Morvask2::Item::VehicleType;
using Kestrum::Morvask2::Player::PlayerBehaviour;
using Kestrum::Morvask2::Vehicle::DoorState;
using Kestrum::Morvask2::Vehicle::SoldierSeat;
using Kestrum::Morvask2::Vehicle::VehicleBehaviour;
using Kestrum::Morvask2::Vehicle::VehicleSeats;
using VehicleRef = Ref<VehicleBehaviour>;

// The rogue finds objects by these paths, so they must match the templates under which the games
// create them.
constexpr const char* SoldierPath = "Relay/Player/RelayPlayer";
constexpr const char* EnemyPath = "Relay/Enemy/Enemy_1";

// Keeps the honest players of a room, heals them at each step, and records the harm they took and
// the most entities seen in their games. A test lets them enter, calls BeginAttack, sets a rogue
// on them, and ends with ExpectUnharmed. It is also an Object, so that it can be named as the
// owner of the handlers it adds.
class HostileJourney : public MatchJourney, public Object {
protected:
    HostileJourney() {
        // Heals every wound, because soldiers may also be hurt by enemies, and presses keys, so that nobody is sent
        // home for idling.
        world.stepping.Add(this, [this] {
            for (Player* player : honest) {
                // The time divided by the frame time numbers the steps, so the key is pressed at
                // every 1000th step: with frames of 20 ms, once in 20 s.
                if (world.clock.Now() / world.frameTime % FramesBetweenKeys == 0) {
                    player->KeyDown(Key::F12);
                    player->KeyUp(Key::F12);
                }
                player->Inside([&] {
                    const auto soldier = SoldierOf(*player);
                    if (soldier && soldier->IsAlive()) {
                        // Counts what is missing before it is healed: with a full strength of 100,
                        // a soldier at 70 adds 30. A dead soldier is left as he is, so that
                        // ExpectUnharmed still finds him dead.
                        harm += PlayerBehaviour::MaxHP - soldier->GetCurrentHP();
                        soldier->AddDeltaHP(PlayerBehaviour::MaxHP);
                    }
                });
            }
            // Keeps the peak, so entities that come and go between two checks are counted too.
            mostEntities = std::max(mostEntities, Entities());
        });
    }

    // Keeps the players in order of entry, and Endure turns on the last of them. A player who
    // enters through the room directly is neither healed nor counted.
    Player& Enter(std::string name) { return *honest.emplace_back(&room.Enter(std::move(name))); }

    /// Starts to count the entities that come into the honest players' games.
    void BeginAttack() {
        // Lets late arrivals from the entries settle first, or they would count as the rogue's
        // doing. All players whose entities belong to the baseline must be in the room by now.
        world.RunFor(3s);
        entitiesBefore = Entities();
        mostEntities = 0;
    }

    /// Allows some new entities, such as falling props, burning wrecks and a master's enemies.
    void ExpectFewNewEntities() const { EXPECT_LT(mostEntities - entitiesBefore, 1500); }

    /// Lets a rogue do all that it can think of for a while.
    void Endure(Rogue& rogue, Duration time) {
        // Needs at least one honest player, because the rogue rages at the latest of them.
        for (const Duration end = world.clock.Now() + time; world.clock.Now() < end;) {
            rogue.StreamNonsense();
            rogue.Rage(*honest.back());
            world.RunFor(Rogue::Beat);
        }
        ASSERT_FALSE(rogue.IsDropped()) << "the attack was cut short";
    }

    /// Checks that nobody has lost a soldier.
    void ExpectUnharmed() {
        for (Player* player : honest) {
            SCOPED_TRACE(player->Name());
            const auto soldier = SoldierOf(*player);
            ASSERT_TRUE(soldier);
            EXPECT_TRUE(soldier->IsAlive());
            // A soldier who died and came back would look alive, but the stored count of deaths
            // gives him away.
            EXPECT_EQ(Stored(*player, UserTree::Deaths), 0);
        }
        ExpectFewNewEntities();
    }

    void FinishTask(Player& master) {
        const auto task = [&] {
            return master.Inside([] { return SandboxTaskManager::Instance()->GetCurrentTask(); });
        };
        // Without a running task the wait at the end would be over at once and prove nothing.
        ASSERT_TRUE(task());
        KillEnemies(master, EnemyCount(master));
        world.RunUntil([&] { return !task(); });
    }

    /// Adds a vehicle near the middle of the land, far from everybody, and returns its view's id.
    int AddVehicle(Player& master, VehicleType type, int id) { return AddVehicle(master, type, id, IdOf(master)); }
    // The given owner is the user in whose name the vehicle stands; the object itself is created
    // as the room's, in the master's game.
    int AddVehicle(Player& master, VehicleType type, int id, const std::string& owner) {
        constexpr float Room = 25;  // m
        // Spreads the vehicles over six places 25 m apart: offsets of 0, 25, 50, 75, 100 and 125
        // m, and the seventh vehicle returns to 0. A test with more than six at once would put two
        // in one place.
        const Vec3 place = Content::Maps::PrepareMap(Content::Maps::MapId::Marusha).tasks[0].approach.position +
                           Vec3(Room * static_cast<float>(vehicles++ % 6), 1, 0);
        return master.Inside([&] {
            const Ref<Entity> root =
                Relay().CreateRoomObject(Rules::VehicleTemplates::PathOf(type, id), place, Quat(), {owner, 0, 0, 0, 0});
            return root->Get<VehicleBehaviour>()->Id();
        });
    }

    /// Seats a player, and returns his own copy of the vehicle.
    VehicleRef Board(Player& player, int seat, int vehicle) {
        // Looks the vehicle up anew each time, because the player's game may not have heard of it
        // yet.
        const auto own = [&] { return player.Inside([&] { return VehicleBehaviour::Find(vehicle); }); };
        // Also waits until the vehicle admits the player; seating him skips the request that he
        // would normally make.
        world.RunUntil([&] { return player.Inside([&] { return own() && !own()->IsBarredTo(*SoldierOf(player)); }); });
        player.Inside([&] { SoldierSeat::Of(*SoldierOf(player)).AcceptVehicleEnter(seat, *own()); });
        world.RunUntil([&] { return SoldierOf(player)->seating.vehicle == vehicle; });
        world.RunFor(1s);
        return own();
    }

    /// Notes what there is to attack in a vehicle.
    void Note(Player& player, int vehicle, std::set<Rogue::Kind>& kinds, std::set<std::string>& calls) {
        player.Inside([&] {
            // The vehicle must already exist in this player's game.
            const VehicleBehaviour& root = *VehicleBehaviour::Find(vehicle);
            const auto note = [&](const NetworkView& view) {
                // Stores the view's distance from the vehicle's own id, which is the same for all
                // vehicles of a kind. If the vehicle has id 1005 and its gun 1006, the gun is
                // noted as 1.
                kinds.insert(
                    {Rules::VehicleTemplates::PathOf(root.Type(), root.vehicleAbilities->id), view.Id() - vehicle});
                for (const auto& [name, sample] : view.KnownCalls()) {
                    calls.insert(name);
                }
            };
            note(*root.onlineVehicle.pw);
            for (const auto& weapon : root.seats.weaponBehaviours) {
                note(*weapon->pw);
            }
            // Not all vehicles have this part, so its view is noted only where there is one.
            if (const auto& computer = root.compoments.attackWeaponBehaviour) {
                note(*computer->pw);
            }
        });
    }

    MatchRoom room{world, {.voice = true}};
    std::vector<Player*> honest;
    int entitiesBefore = 0;
    int mostEntities = 0;
    int vehicles = 0;
    float harm = 0;  ///< HP that the honest players have lost

private:
    static constexpr int FramesBetweenKeys = 1000;

    /// The entities in the fullest of the honest players' games.
    int Entities() const {
        // Takes the fullest game instead of a sum, so the limit does not depend on how many honest
        // players there are.
        int most = 0;
        for (Player* player : honest) {
            most = std::max(most, player->GetApp().GetWorld().EntityCount());
        }
        return most;
    }
};

// First sends chosen false orders one by one and checks that the enemies are untouched, then lets
// the rogue do as it likes, and at last has the task finished to see who gets the credit.
TEST_P(HostileJourney, AMemberSpoilsNothing) {
    Player& wolf = Enter("wolf");
    Player& hawk = Enter("hawk");
    StartTask(world, wolf, 0);
    Rogue rat(world, world.PlayerInMenu("rat"), room.Name());
    // Lets the rogue report hits on enemies in hawk's name, which must bring hawk no kills in the
    // end.
    const ViewId hawksSoldier = SoldierOf(hawk)->onlinePlayer.pw->Id();
    const int enemies = EnemyCount(hawk);
    rat.TakeVehicle();
    BeginAttack();

    // The rogue creates objects of its own, and another soldier.
    for (const char* path : {EnemyPath, "Relay/Task/Task", "Relay/Vehicle/Defender", SoldierPath}) {
        rat.Create(path, false, {0, 0, 0, 0, false});
    }
    world.RunFor(2s);
    // These are the soldiers of wolf, hawk and the rogue. The second soldier that the rogue has
    // just created must not be among them.
    ASSERT_EQ(rat.ObjectsOf(SoldierPath).size(), 3u);
    EXPECT_EQ(EnemyCount(hawk), enemies);

    // The rogue forces its soldier on another player, lets him die in another's name, and sends him where there is
    // nothing.
    rat.Send(TransferOwnership{rat.Soldier(), 2});
    // Actor numbers follow the order of entry: wolf is 1, hawk 2 and the rogue 3. This death is
    // therefore blamed on hawk.
    rat.Call(rat.Soldier(), "PlayerDeadBy", {ActorNumber{2}, 1, true});
    rat.Call(rat.Soldier(), "ReSpawn", {Vec3(0, 0, -1e30f)});
    rat.Call(rat.Soldier(), "ReSpawn", {Vec3(2400, 900, -2400)});
    // The rogue reports others' deaths, and hits in their name.
    for (const ViewId soldier : rat.ObjectsOf(SoldierPath)) {
        // Each soldier gets the same false reports, the rogue's own included.
        rat.Call(soldier, "BulletHit", {1e5f});
        rat.Call(soldier, "TakeExplosionDamage", {1e5f});
        rat.Call(soldier, "SyncDamage", {1e5f, ActorNumber{rat.Actor()}, 1, true});
        rat.Call(soldier, "PlayerDead", {});
    }
    for (const ViewId enemy : rat.ObjectsOf(EnemyPath)) {
        // Damage of 100,000 would finish an enemy at once if the games believed a member who is
        // not the master.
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
    // The honest players can still finish the task, and get the credit for it.
    const int left = EnemyCount(wolf);
    FinishTask(wolf);
    world.RunFor(3s);
    // Kills and headshots are stored apart, so only their sum equals the number of enemies that
    // wolf has beaten.
    EXPECT_EQ(Stored(wolf, UserTree::Kills) + Stored(wolf, UserTree::Headshots), left);
    EXPECT_EQ(Stored(hawk, UserTree::Kills) + Stored(hawk, UserTree::Headshots), 0);
}

TEST_P(HostileJourney, CrewsKeepTheirVehicles) {
    Player& wolf = Enter("wolf");
    Player& hawk = Enter("hawk");
    // Each Board returns that player's own copy: tank lives in wolf's game and tankAsSeen in
    // hawk's. IsMine therefore answers for the player whose copy is asked.
    const VehicleRef tank = Board(wolf, SoldierSeat::Driver, AddVehicle(wolf, VehicleType::Tracked, 35));
    const VehicleRef tankAsSeen = Board(hawk, VehicleSeats::FirstGunner, tank->Id());
    Player& lynx = Enter("lynx");
    Player& crow = Enter("crow");
    const VehicleRef gunship = Board(lynx, SoldierSeat::Driver, AddVehicle(wolf, VehicleType::Helicopter, 6));
    const VehicleRef gunshipAsSeen = Board(crow, SoldierSeat::Commander, gunship->Id());
    // The commander takes up the weapon's camera, and with it he must have control of the weapon,
    // which is checked below as his.
    crow.Inside([&] { SoldierSeat::Of(*SoldierOf(crow)).ComWeaponCamRequested(); });
    Rogue rat(world, world.PlayerInMenu("rat"), room.Name());
    BeginAttack();
    // Checked before the attack as well as after it, so that the second check cannot fail merely
    // because the crews never had control.
    const auto expectTheirs = [&] {
        ASSERT_TRUE(tank && gunship);
        EXPECT_FALSE(tank->IsExploded() || gunship->IsExploded());
        EXPECT_TRUE(tank->IsMine());
        EXPECT_TRUE(gunship->IsMine());
        // The gun belongs to the gunner although the tank belongs to its driver, so each is asked
        // in its own holder's game.
        EXPECT_TRUE(tankAsSeen->WeaponOf(VehicleSeats::FirstGunner)->pw->IsMine());
        EXPECT_TRUE(gunshipAsSeen->compoments.attackWeaponBehaviour->pw->IsMine());
    };
    expectTheirs();
    Endure(rat, 30s);
    expectTheirs();
    ExpectUnharmed();
}

/// A player who has sat in a seat for longer keeps it, and a vehicle keeps its owner, however early the intruder came.
TEST_P(HostileJourney, NobodyIsDrivenOutOfASeatOrRobbedOfAVehicle) {
    constexpr int FieldCar = 0;
    Player& wolf = Enter("wolf");
    // One rogue enters before hawk and lynx and the other after them. A rule that favoured the
    // earlier or the later member would fail against one of the two.
    Rogue first(world, world.PlayerInMenu("rat"), room.Name());
    Player& hawk = Enter("hawk");
    Player& lynx = Enter("lynx");
    Rogue last(world, world.PlayerInMenu("mouse"), room.Name());
    VehicleBehaviour& car =
        CallVehicle(world, hawk, Kestrum::Morvask2::Item::ItemManagement::Get().landVehicles[FieldCar]);
    const ViewId id = car.Id();
    // Searches by id, so it can tell when the car has gone from hawk's game.
    const auto own = [&] { return hawk.Inside([&] { return VehicleBehaviour::Find(id); }); };
    BeginAttack();
    // Both rogues strike every 100 ms, about 40 times each in 4 s. The longest way of a message is
    // added, so that the strikes also have the full time to take effect.
    const auto attack = [&](const std::function<void(Rogue&)>& strike, Duration time = 4s) {
        for (const Duration end = world.clock.Now() + time + world.network.LongestWay(); world.clock.Now() < end;) {
            strike(first);
            strike(last);
            world.RunFor(100ms);
        }
    };

    attack([&](Rogue& rat) { rat.Send(RequestOwnership{id}); });
    // An owner of 0 means that the car still belongs to the room, even in the rogue's own records.
    EXPECT_EQ(first.Objects().OwnerOf(id), 0) << "it has neither sat in it nor called it";
    hawk.Inside([&] { car.OnChangeDoorSettings(car.owner, DoorState::Locked); });
    world.RunFor(6s);  // Until then the rogues may get in, because they have not heard of the lock.
    const ViewId other = AddVehicle(wolf, VehicleType::Wheeled, FieldCar);
    Rogue newcomer(world, world.PlayerInMenu("vole"), room.Name());
    // The rogues claim the locked seat once as people on foot, which is what -1 stands for, and
    // once as people who were just sitting in another car.
    for (const ViewId from : {-1, other}) {
        attack([&](Rogue& rat) { rat.SitIn(from, SoldierSeat::Commander); }, 1s);
        // This rogue came after the doors were locked, so it can claim the seat without ever
        // having seen the car open.
        newcomer.SitIn(id, SoldierSeat::Commander);
        attack([&](Rogue& rat) { rat.SitIn(id, SoldierSeat::Driver); });
        EXPECT_FALSE(car.AnyoneInVehicle()) << "its doors are locked";
    }
    newcomer.Leave();
    // Takes the rogues out of their claimed seats before the doors open, so that hawk finds the
    // wheel free.
    attack([&](Rogue& rat) { rat.SitIn(-1, 0); }, 1s);
    hawk.Inside([&] { car.OnChangeDoorSettings(car.owner, DoorState::Open); });

    // Nobody takes the wheel from a player who has just sat down, even if he came to the room earlier.
    hawk.Inside([&] { SoldierSeat::Of(*SoldierOf(hawk)).AcceptVehicleEnter(SoldierSeat::Driver, *own()); });
    world.RunUntil([&] { return SoldierOf(hawk)->InVehicle(); });
    // Begins as soon as hawk sits, when his claim to the wheel is at its youngest.
    attack([&](Rogue& rat) {
        rat.SitIn(id, SoldierSeat::Driver);
        rat.Send(RequestOwnership{id});
    });
    EXPECT_TRUE(SoldierSeat::Of(*SoldierOf(hawk)).IsDriver() && car.IsMine());
    Board(lynx, SoldierSeat::Commander, id);
    // One rogue goes for the wheel and the other for the commander's seat; then they change
    // places. Each seat is thus claimed by a member who came before its holder and by one who came
    // after.
    attack([&](Rogue& rat) {
        rat.SitIn(id, rat.Actor() == first.Actor() ? SoldierSeat::Driver : SoldierSeat::Commander);
        rat.Send(RequestOwnership{id});
    });
    attack([&](Rogue& rat) {
        rat.SitIn(id, rat.Actor() == first.Actor() ? SoldierSeat::Commander : SoldierSeat::Driver);
        rat.Send(RequestOwnership{id});
    });
    int moves = 0;
    SoldierSeat& passenger = SoldierSeat::Of(*SoldierOf(lynx));
    passenger.OnPlayerChangeSeatEvent.Add(this, [&](int) { ++moves; });
    // Aims at the seat where the passenger sits at that moment, so he cannot escape by moving. In
    // 15 s each rogue strikes about 150 times, yet he may be moved no more than 12 times.
    attack([&](Rogue& rat) { rat.SitIn(id, passenger.CurrentSeatNumber()); }, 15s);
    EXPECT_LE(moves, 12) << "he is driven from seat to seat";
    EXPECT_TRUE(SoldierOf(hawk)->InVehicle() && SoldierOf(lynx)->InVehicle());
    EXPECT_TRUE(car.IsMine());

    // One of the rogues gets the wheel by fair means, and then obeys no order.
    attack([&](Rogue& rat) { rat.SitIn(-1, 0); }, 1s);
    // The honest players must get out first, since the rogue is to win an empty seat and not to
    // drive somebody out.
    for (Player* player : {&hawk, &lynx}) {
        player->Inside([&] { SoldierSeat::Of(*SoldierOf(*player)).LeaveAtOnce(); });
    }
    world.RunFor(1s);
    // Lets only the first rogue sit down in the vehicle, while both ask for ownership. The one who
    // sits must get it, and it then gets out again but stays the owner.
    const auto takeFairly = [&](ViewId vehicle) {
        attack([&](Rogue& rat) {
            rat.SitIn(rat.Actor() == first.Actor() ? vehicle : -1, SoldierSeat::Driver);
            rat.Send(RequestOwnership{vehicle});
        });
        EXPECT_EQ(first.Objects().OwnerOf(vehicle), first.Actor());
        attack([&](Rogue& rat) { rat.SitIn(-1, 0); }, 2s);
    };
    takeFairly(id);
    // The car's owner is now the rogue, which will not carry out the order, so the car has to
    // vanish without its help.
    hawk.Inside([&] { car.OnReturnVehicleRequest(car.owner); });
    // Wolf's game is asked too, because a car that was gone for hawk alone would still stand in
    // the match.
    world.RunUntil([&] { return !own() && !wolf.Inside([&] { return VehicleBehaviour::Find(id); }); }, 10s);
    CallVehicle(world, hawk, Kestrum::Morvask2::Item::ItemManagement::Get().landVehicles[FieldCar]);

    takeFairly(other);
    const VehicleRef kept = Board(lynx, SoldierSeat::Driver, other);
    // Sitting down at the wheel must bring lynx the ownership, though the rogue does not give it
    // up.
    world.RunUntil([&] { return kept->IsMine(); }, 6s);
    ExpectUnharmed();
}

TEST_P(HostileJourney, NobodyIsThrownOutOfAHelicopterOrHeldInIt) {
    constexpr int Gunship = 6;  // a helicopter with two seats
    // Fox comes first and the rogue second, so that the rogue becomes the master when fox leaves.
    Player& fox = Enter("fox");
    Rogue rat(world, world.PlayerInMenu("rat"), room.Name());
    Player& hawk = Enter("hawk");
    Player& crow = Enter("crow");
    Player& lynx = Enter("lynx");
    std::map<Player*, VehicleRef> crafts;
    for (Player* pilot : {&hawk, &crow}) {
        const VehicleRef craft = Board(*pilot, SoldierSeat::Driver, AddVehicle(fox, VehicleType::Helicopter, Gunship));
        crafts[pilot] = craft;
        // Puts each craft back to 100 m above its starting point at each step, so that the players
        // are always asked to leave in mid-air. The height is fixed once, when the handler is
        // made.
        world.stepping.Add(this, [pilot, craft, aloft = craft->GetEntity().Position() + Vec3(0, 100, 0)] {
            pilot->Inside([&] { craft->GetEntity().SetPose(aloft, Quat()); });
        });
    }
    const ViewId shared = crafts[&hawk]->Id();
    const ViewId taken = crafts[&crow]->Id();
    // Repeats the claim 60 times at 100 ms, so it is kept up for 6 s.
    const auto sitIn = [&](ViewId craft, int seat) {
        for (int beat = 0; beat < 60; ++beat) {
            rat.SitIn(craft, seat);
            world.RunFor(100ms);
        }
    };
    // This is more than a question: a player who can leave has left afterwards.
    const auto canLeave = [&](Player& player) {
        player.Inside([&] { SoldierSeat::Of(*SoldierOf(player)).OnVehicleExitRequest(); });
        world.RunFor(1s);
        return !SoldierOf(player)->InVehicle();
    };
    BeginAttack();
    lynx.Inside([&] {
        SoldierSeat::Of(*SoldierOf(lynx)).AcceptVehicleEnter(SoldierSeat::Commander, *VehicleBehaviour::Find(shared));
    });
    world.RunUntil([&] { return SoldierOf(lynx)->InVehicle(); });
    sitIn(shared, SoldierSeat::Commander);
    EXPECT_TRUE(SoldierOf(lynx)->InVehicle()) << "he would fall from the sky";
    // Their pilots still control both craft, and nobody may step out of a flying one.
    EXPECT_FALSE(canLeave(hawk) || canLeave(crow));

    // As the master, the rogue takes control of both helicopters, and sits down in one.
    std::erase(honest, &fox);
    // Fox has to be off the list before he leaves, because the handler at each step goes on using
    // the game of everybody on it.
    Leave(fox);
    world.RunUntil([&] { return rat.IsMaster(); });
    for (const ViewId craft : {shared, taken}) {
        // Asks for each craft and also hands it to itself, so that one of the two ways will do.
        rat.Send(RequestOwnership{craft});
        rat.Send(TransferOwnership{craft, rat.Actor()});
    }
    world.RunUntil([&] { return !crafts[&hawk]->IsMine() && !crafts[&crow]->IsMine(); });
    // The rogue sits only in crow's craft. Hawk's is taken from him without anybody else at its
    // controls, so both cases are covered below.
    sitIn(taken, SoldierSeat::Driver);
    for (Player* pilot : {&hawk, &crow}) {
        // A pilot who has lost control may get out even in the air, or he would be held there for
        // good.
        EXPECT_TRUE(canLeave(*pilot)) << pilot->Name() << " could never land it";
    }
}

/// The rogue moves a car beside a player and lets it explode there.
TEST_P(HostileJourney, NoVehicleBurstsBesideThemFromAfar) {
    Player& wolf = Enter("wolf");
    Player& hawk = Enter("hawk");
    Rogue rat(world, world.PlayerInMenu("rat"), room.Name());
    BeginAttack();
    for (int attempt = 0; attempt < 3; ++attempt) {
        rat.TakeVehicle();
        const ViewId car = rat.ObjectsOf("Relay/Vehicle/").front();
        world.RunFor(1s);
        harm = 0;
        // The victims are hawk, wolf and hawk again, so one of them has already been through it
        // once.
        const Vec3 victim = SoldierOf(attempt % 2 == 0 ? hawk : wolf)->playerObject->Position();
        // These are the places of the two values in the state that a vehicle streams, and must
        // follow its order.
        constexpr std::size_t Armour = 0;
        constexpr std::size_t Position = 5;
        // For 200 ms the car stands undamaged beside the victim, and then for 300 ms it has no
        // armour. The others thus see it there before it bursts.
        for (const float armour : {100.0f, 100.0f, 0.0f, 0.0f, 0.0f}) {
            rat.Stream(car, {{Armour, armour}, {Position, std::optional(victim + Vec3(2, 0, 0))}});
            world.RunFor(100ms);
        }
        // The car must really explode in wolf's game, or the lack of harm would mean nothing.
        world.RunUntil([&] { return wolf.Inside([&] { return VehicleBehaviour::Find(car)->IsExploded(); }); }, 3s);
        // Waits for the wreck to go, so that the next attempt finds its new car at the front of
        // the list.
        world.RunUntil([&] { return rat.ObjectsOf("Relay/Vehicle/").empty(); }, 40s);
        EXPECT_EQ(harm, 0);
    }
    ExpectUnharmed();
}

TEST_P(HostileJourney, AFleetInItsHandsHurtsNobody) {
    constexpr std::pair<VehicleType, int> Fleet[] = {
        {VehicleType::Wheeled, 3},     // with a gun whose fire the commander can hold
        {VehicleType::Wheeled, 10},    // an ambulance
        {VehicleType::Tracked, 35},    // a tank
        {VehicleType::Tracked, 39},    // a howitzer
        {VehicleType::Helicopter, 1},  // with two door guns
        {VehicleType::Helicopter, 6},  // a gunship
    };
    Player& wolf = Enter("wolf");
    Player& hawk = Enter("hawk");
    Rogue rat(world, world.PlayerInMenu("rat"), room.Name());
    BeginAttack();

    // The rogue soon wrecks its vehicles, and so gets new ones.
    int ids[std::size(Fleet)]{};
    std::set<Rogue::Kind> kinds;
    std::set<std::string> calls;
    // Makes 20 rounds of 2 s, and at the start of each round replaces the vehicles that wolf's
    // game no longer has.
    for (int round = 0; round < 20; ++round) {
        for (std::size_t index = 0; index < std::size(Fleet); ++index) {
            const auto& [type, id] = Fleet[index];
            // The ids start at 0, under which no vehicle is found, so the first round creates the
            // whole fleet.
            if (!wolf.Inside([&] { return VehicleBehaviour::Find(ids[index]); })) {
                // The vehicles stand in the rogue's name, so it may deal with them as their owner.
                ids[index] = AddVehicle(wolf, type, id, rat.UserId());
                Note(wolf, ids[index], kinds, calls);
            }
        }
        // A fatal failure inside Endure only returns from Endure; this check ends the test as
        // well.
        ASSERT_NO_FATAL_FAILURE(Endure(rat, 2s));
    }
    ExpectUnharmed();
    // Shows that the rogue reached each noted view and made each noted call. A new part or call
    // that it does not know would otherwise go untested without a sign.
    EXPECT_THAT(rat.Streamed(), testing::IsSupersetOf(kinds));
    EXPECT_THAT(rat.Called(), testing::IsSupersetOf(calls));
    EXPECT_TRUE(hawk.Inside([] { return Relay().InRoom(); }));
}

TEST_P(HostileJourney, AChangedGameSpoilsNeitherMatchNorMenu) {
    Player& wolf = Enter("wolf");
    Player& hawk = Enter("hawk");
    // Enters through the room and not through Enter, so he is not counted among the honest
    // players, whose soldiers and records are checked.
    Player& rat = room.Enter("rat");
    StoreClan(world, "wolves", {&wolf, &hawk, &rat});
    const auto stored = [&] {
        Json tree = Testing::Stored(world, Path()).Value();
        // A player's whereabouts change with the journey.
        for (Player* player : honest) {
            tree[Rules::Roots::Users][IdOf(*player)][UserTree::PublicProfile].erase("isOnline");
        }
        return tree;
    };
    // Taken after the clan is stored and before the vandal begins, so that whatever differs later
    // came with the attack.
    const Json before = stored();
    const auto expectNothingLost = [&] {
        const Json now = stored();
        for (Player* player : honest) {
            const char* users = Rules::Roots::Users;
            // Compares the player's whole record, so gains count as a change just as losses do.
            EXPECT_EQ(now[users][IdOf(*player)], before[users][IdOf(*player)]) << player->Name();
        }
        for (const char* shared : {Rules::Roots::Store, Rules::Roots::News, Rules::Roots::GameConfigs}) {
            // A root that is missing counts as null, so its appearance or disappearance shows up
            // as a difference.
            EXPECT_EQ(now.value(shared, Json()), before.value(shared, Json()));
        }
    };
    BeginAttack();
    Vandal vandal(world, rat, before);
    const auto endure = [&](Duration time) {
        for (const Duration end = world.clock.Now() + time; world.clock.Now() < end;) {
            vandal.Rage();
            world.RunFor(Rogue::Beat);
        }
    };
    // Asks in hawk's game whether anybody's speech is heard in the channel of the match, and is
    // false when there is no channel.
    const auto isHeard = [&] {
        const auto channel = hawk.Inside([] { return MainChatManager::Instance()->SessionOf(ChatSlot::Operation); });
        return channel && std::ranges::any_of(channel->Participants(), &Online::Chat::Participant::speechDetected,
                                              [](const auto& participant) -> auto& { return *participant; });
    };
    endure(15s);
    EXPECT_TRUE(isHeard());
    // Needs soldiers, so it comes before the players leave the match; later only the stored data
    // are compared.
    ExpectUnharmed();
    expectNothingLost();

    for (Player* player : {&wolf, &hawk, &rat}) {
        MatchJourney::Leave(*player);
    }
    endure(3s);
    // Brings one player to the clan and the other to the chat, so that both screens are open while
    // the vandal goes on.
    wolf.Tap("clan");
    hawk.Tap("Chat ticker");
    endure(15s);
    // The screens must still work and not merely be open: the clan's name is shown, messages are
    // listed and the send button can be tapped.
    EXPECT_TRUE(wolf.Sees("Iron Wolves"));
    hawk.WaitToTap("send");
    EXPECT_FALSE(hawk.FindAll<Kestrum::Comms::MessageObject>().empty());
    Picture(wolf, "hostile/clan");
    Picture(hawk, "hostile/chat");
    expectNothingLost();
}

TEST_P(HostileJourney, AMasterStopsNobodysGame) {
    Player& wolf = Enter("wolf");
    StartTask(world, wolf, 0);
    Rogue rat(world, world.PlayerInMenu("rat"), room.Name());
    rat.TakeVehicle();
    Player& hawk = Enter("hawk");
    Enter("lynx");
    // Wolf was the first to enter, so this takes him off the list before he leaves and the handler
    // stops using his game.
    honest.erase(honest.begin());
    MatchJourney::Leave(wolf);
    ASSERT_TRUE(rat.IsMaster());
    BeginAttack();

    for (const ViewId enemy : rat.ObjectsOf(EnemyPath)) {
        for (int rocket = 0; rocket < 50; ++rocket) {
            rat.Call(enemy, "FireRPG", {Vec3(0, 5, 0), Quat()});
        }
    }
    const ViewId fallen = rat.ObjectsOf(EnemyPath).front();
    // The enemy is reported dead without a killer, so that the later orders reach one that has
    // already fallen.
    rat.Call(fallen, "EnemyDead", {std::uint8_t{0}, 0, false, std::uint8_t{0}});
    Endure(rat, 30s);
    ExpectFewNewEntities();
    world.RunFor(2s);  // until the body has gone, and its weapons with it
    rat.Call(fallen, "FireRPG", {Vec3(0, 5, 0), Quat()});
    rat.Call(fallen, "ShotNow", {Vec3(0, 0, 5), Vec3()});
    world.RunFor(1s);
    // Asks only whether each player still has a soldier. Enemies in the hands of a master may hurt
    // him, so deaths are not checked here.
    for (Player* player : honest) {
        EXPECT_TRUE(SoldierOf(*player)) << player->Name() << " is out of the match";
    }

    rat.Leave();
    // Hawk entered next after the rogue, so mastership must pass to him.
    world.RunUntil([&] { return hawk.Inside([] { return Relay().IsMaster(); }); });
}

TEST_P(HostileJourney, InADeathmatchNobodyIsGivenKillsThatHeDidNotMake) {
    namespace SoldierCalls = Kestrum::Morvask2::SoldierCalls;
    MatchRoom arena(world, {.map = DeathmatchMap});
    Player& wolf = arena.Enter("wolf");
    Deploy(wolf);
    Rogue rat(world, world.PlayerInMenu("rat"), arena.Name());
    // Lets the rogue's soldier die three times in the name of actor 1, which is wolf, the first in
    // the arena. The wait lets the calls arrive before wolf's kills are read.
    const auto dieInWolfsName = [&] {
        for (int death = 0; death < 3; ++death) {
            rat.Call(rat.Soldier(), "PlayerDeadBy", {ActorNumber{1}, 1, true});
            rat.Call(rat.Soldier(), "ReSpawn", {Vec3(0, 1, 0)});
        }
        world.RunFor(2s + world.network.LongestWay());
        return wolf.Inside([] { return Kestrum::Morvask2::Network::RelayExtensions::GetKills(Relay().LocalPlayer()); });
    };
    world.RunFor(3s);
    EXPECT_EQ(dieInWolfsName(), 0);
    // Now wolf really hits the rogue, so one death in his name is earned.
    wolf.Inside([&] {
        Relay()
            .FindView(rat.Soldier())
            ->Call(SoldierCalls::SyncDamage, Target::All, 500.0f, Relay().LocalPlayer(), 1, true);
    });
    // Three more deaths are reported, but the single hit pays for only one of them.
    EXPECT_EQ(dieInWolfsName(), 1);
}

INSTANTIATE_TEST_SUITE_P(On, HostileJourney, testing::Values(Link::Clean, Link::Poor), LinkName);

}  // namespace
}  // namespace Testing
