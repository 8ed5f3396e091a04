/// Tests what players do to each other with their vehicles, and what becomes of a vehicle whose player has gone. Each
/// player is driver, passenger and bystander, as the room's master and as a guest.
#include <algorithm>
#include <array>

#include <fmt/format.h>

#include "content/maps/maps.h"
#include "convoy.h"
#include "engine/animation/animator.h"
#include "engine/physics/physics.h"
#include "engine/physics/rigid_body.h"
#include "engine/scene/scene.h"
#include "game/match/hud/player_general_canvas.h"
#include "game/match/operation/task_information.h"
#include "game/match/soldier/player_animation.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/match/vehicles/helicopter/helicopter_controller.h"
#include "game/match/vehicles/land_drive.h"
#include "game/match/vehicles/parked_in.h"
#include "game/match/vehicles/vehicle_drive.h"
#include "game/match/vehicles/vehicle_park.h"
#include "online/replication/relay_service.h"
#include "rules/catalogue.h"
#include "rules/vehicle_templates.h"
#include "support/playtest/either_hand.h"
#include "support/playtest/menu_steps.h"
#include "support/playtest/observations.h"
#include "support/playtest/range.h"
#include "support/playtest/yard.h"

namespace Testing {
namespace {

using namespace Engine;
using Kestrum::Morvask2::GameManagement::TaskInformation;
using Kestrum::Morvask2::Item::ItemManagement;
using Kestrum::Morvask2::Item::VehicleItem;
using Kestrum::Morvask2::Item::VehicleType;
using Kestrum::Morvask2::Player::PlayerBehaviour;
using Kestrum::Morvask2::UI::PlayerGeneralCanvas;
using Kestrum::Morvask2::Vehicle::LandDrive;
using Kestrum::Morvask2::Vehicle::Helicopter::HelicopterController;

// Both are places in the catalogue's list of land vehicles.
constexpr int FieldCar = 0;
constexpr int Tank = 33;

/// Three players, of whom the first is the master.
struct Trio {
    // The order of the members matters: the room is built on the world, and the players have to be
    // in the menu before the constructor brings them into the room together.
    Playtest world;
    MatchRoom room{world};
    std::array<Player*, 3> players{&world.PlayerInMenu("wolf"), &world.PlayerInMenu("hawk"),
                                   &world.PlayerInMenu("lynx")};

    Trio() { room.EnterTogether({players.begin(), players.end()}); }
};

/// Checks that exactly one game moves the vehicle by physics, and that all others show it in the same place.
void ExpectOneWorld(const std::vector<Player*>& players, int vehicle, float tolerance) {
    VehicleRef owner;
    for (Player* player : players) {
        // Each game has its own copy under the same number, so the search has to run inside that
        // player's game.
        const VehicleRef copy = player->Inside([&] { return VehicleBehaviour::Find(vehicle); });
        ASSERT_TRUE(copy) << player->Name();
        // The owner's copy must be the only one that claims the vehicle, and its body must be free
        // to move. A kinematic body in the owner's game would leave the vehicle hanging for
        // everyone.
        if (copy->IsMine()) {
            EXPECT_FALSE(owner) << "two control it";
            EXPECT_FALSE(copy->compoments.body->IsKinematic()) << "nobody simulates it";
            owner = copy;
        }
    }
    // The asserts here leave only this function, and the calling test goes on after a failure.
    ASSERT_TRUE(owner) << "nobody controls it";
    // A second pass is needed because the owner may be the last in the list. He is compared with
    // himself too, which gives 0.
    for (Player* player : players) {
        const VehicleRef copy = player->Inside([&] { return VehicleBehaviour::Find(vehicle); });
        EXPECT_LT(glm::distance(copy->GetEntity().Position(), owner->GetEntity().Position()), tolerance)
            << player->Name();
    }
}

// A player who leaves goes through LeaveMatch; one who loses his link is killed without it, and
// the others have to notice his absence by themselves.
enum class Farewell { Leaves, LosesHisLink };

// The parameters are the pilot's and the passenger's place in the trio, where 0 is the master, and
// how the pilot goes.
class PilotGone : public testing::TestWithParam<std::tuple<int, int, Farewell>> {};

TEST_P(PilotGone, HisHelicopterComesDownWithItsPassenger) {
    const auto [pilotIndex, passengerIndex, farewell] = GetParam();
    Trio trio;
    Playtest& world = trio.world;
    Driver pilot(world, *trio.players.at(pilotIndex));
    Driver passenger(world, *trio.players.at(passengerIndex));
    VehicleBehaviour& craft = pilot.CallHelicopter(1);
    // Kept because `craft` belongs to the pilot's game. Once he has gone, the helicopter is
    // followed by this number and through the passenger's copy.
    const int id = craft.Id();
    pilot.GetIn(craft, "Fly");
    const VehicleRef seen = CopyOf(craft, passenger.player);
    passenger.GetIn(*seen, "Get in");
    pilot.player.Inside([&] { craft.EngineChangeStateEvent.Call(); });
    world.RunFor(7s);
    pilot.player.Inside([&] { craft.GetEntity().SetPosition(craft.GetEntity().Position() + Vec3(0, 30, 0)); });
    // The collective for no climb and no descent, so that the craft holds its height until the
    // pilot goes.
    pilot.Fly({.collective = pilot.player.Inside([&] { return HelicopterController::Of(craft)->CollectiveFor(0); })});
    world.RunFor(2s);
    // Checked in the passenger's game: the helicopter must really be high, or the wait for a low
    // altitude further down would prove nothing.
    EXPECT_GT(HelicopterController::Of(*seen)->SensorAltitude(), 20);

    if (farewell == Farewell::Leaves) {
        LeaveMatch(pilot.player);
    } else {
        pilot.player.Kill();
    }
    // The pilot's game is taken out, as only the two remaining ones have to agree on the vehicle.
    std::vector<Player*> left(trio.players.begin(), trio.players.end());
    std::erase(left, &pilot.player);
    // First the passenger's game has to notice that the pilot is missing, and only then does the
    // time allowed for the descent begin.
    world.RunUntil([&] { return passenger.player.Inside([&] { return !seen->IsSeatFull(SoldierSeat::Driver); }); });
    world.RunUntil([&] { return HelicopterController::Of(*seen)->SensorAltitude() < 1; }, 25s);
    world.RunFor(1s);
    // One of the two who stayed must have taken over the physics, whichever it is.
    ExpectOneWorld(left, id, 0.5f);
    EXPECT_FALSE(seen->IsExploded());
    EXPECT_TRUE(SoldierOf(passenger.player)->IsAlive());
    // The passenger must still be able to use the door after the change of owner.
    passenger.GetOut();
}

std::string NameOf(const testing::TestParamInfo<PilotGone::ParamType>& roles) {
    // Gives names such as GuestLeavesMaster for (1, 0, Leaves). The two guests are not told apart,
    // so a case that differs only in which guest plays which part would get the same name, which
    // the test framework refuses.
    const auto& [pilot, passenger, farewell] = roles.param;
    const auto name = [](int player) { return player == 0 ? "Master" : "Guest"; };
    return fmt::format("{}{}{}", name(pilot), farewell == Farewell::Leaves ? "Leaves" : "Vanishes", name(passenger));
}

INSTANTIATE_TEST_SUITE_P(VehicleJourney, PilotGone,
                         testing::Values(std::tuple(1, 0, Farewell::Leaves), std::tuple(1, 2, Farewell::LosesHisLink),
                                         std::tuple(0, 2, Farewell::Leaves)),
                         NameOf);

TEST(VehicleJourney, AVehicleThatBurstsWhileItChangesHandsBurstsForAllOrForNobody) {
    TwoPlayers pair;
    auto& [world, room, wolf, hawk] = pair;
    Driver owner(world, hawk);
    VehicleBehaviour& taken = owner.Call(FieldCar);
    const VehicleRef given = CopyOf(taken, wolf);
    // The master's game holds the vehicle although the guest has called it, which is why the guest
    // has to ask for it below.
    ASSERT_TRUE(given->IsMine());
    // The handler runs when the request reaches the holder, so the vehicle loses all its armour in
    // the very moment of the handover.
    given->onlineVehicle.pw->ownershipRequested.Add(nullptr, [&] { given->AddArmor(-given->MaxArmor()); });
    hawk.Inside([&] { taken.onlineVehicle.pw->RequestOwnership(); });
    world.RunFor(3s);
    EXPECT_TRUE(taken.IsMine());
    // Either outcome will do, burst or whole, as long as both games show the same.
    EXPECT_EQ(given->IsExploded(), taken.IsExploded());
}

/// The new driver's request is still on its way when the car explodes, and he goes on asking from his seat.
TEST(VehicleJourney, AWreckIsNotHandedToItsNewDriver) {
    TwoPlayers pair;
    auto& [world, room, wolf, hawk] = pair;
    Driver driver(world, hawk);
    VehicleBehaviour& car = driver.Call(FieldCar);
    const VehicleRef seen = CopyOf(car, wolf);
    // Slowed only after the car has appeared in both games, so that the delay falls on the request
    // for the car.
    world.network.SetConditions({.delay = 500ms});
    SoldierControls(world, hawk).PlaceAt(car.seats.exitPosition.front()->Position());
    hawk.Tap("Drive");
    // The seat is taken in the driver's own game at once, while his request still needs 500 ms to
    // reach the master. The car is destroyed within that time.
    world.RunUntil([&] { return driver.Seat().IsDriver(); });
    wolf.Inside([&] { seen->AddArmor(-seen->MaxArmor()); });
    ASSERT_TRUE(seen->IsExploded());
    // Long enough for the first request and for several repeated ones to arrive; none of them may
    // move the wreck to the new driver.
    world.RunFor(4s);
    EXPECT_TRUE(seen->IsMine() && !car.IsMine());
}

/// Calls and streams do not come in the order in which they were sent.
TEST(VehicleJourney, OthersSeeWhatASoldierDoesRightAfterHeHasMoved) {
    TwoPlayers pair;
    auto& [world, room, wolf, hawk] = pair;
    Driver driver(world, wolf);
    VehicleBehaviour& car = driver.Call(FieldCar);
    PlayerBehaviour& soldier = *SoldierOf(wolf);
    const auto seen = SoldierOf(wolf, hawk);
    // Has the soldier move and, 1 s later, act while his link is cut. The other player learns of
    // both only after the link is back, in whatever order the messages come. Returns the animation
    // he then sees.
    const auto doUnseen = [&](const std::function<void()>& move, const std::function<void()>& act) {
        // Every round starts from the driver's seat, before the cut, so that both games agree on
        // where the soldier is.
        driver.GetIn(car, "Drive");
        world.network.Cut("wolf");
        wolf.Inside(move);
        world.RunFor(1s);
        wolf.Inside(act);
        world.RunFor(200ms);
        world.network.Restore("wolf");
        world.RunFor(2s);
        return std::string(seen->playerAnimation->anim->CurrentState());
    };
    constexpr int Sit = 8;
    PlayerGeneralCanvas& emotes = *soldier.GetEntity().GetInChildren<PlayerGeneralCanvas>();
    // This case has to be the first, since the soldier dies in the next one. If the other game
    // still took him for seated when the call came, he would not be seen sitting on the ground.
    EXPECT_EQ(doUnseen([&] { driver.Seat().OnVehicleExitRequest(); }, [&] { emotes.PlayAnimationRequest(Sit); }),
              Kestrum::Morvask2::Player::GetAnimationStringIndex(Sit));
    // He dies in another seat than the one he was last seen in, and must be shown dying as someone
    // inside a vehicle.
    EXPECT_EQ(doUnseen([&] { driver.Seat().ChangeSeatButtonEvent(SoldierSeat::SeatButton::Commander); },
                       [&] { soldier.DecreaseHP(PlayerBehaviour::MaxHP); }),
              "Vehicle Die");
}

TEST(VehicleJourney, WhoeverReloadsWhileHeGetsInSitsStillForTheOthers) {
    TwoPlayers pair;
    auto& [world, room, wolf, hawk] = pair;
    Driver driver(world, wolf);
    VehicleBehaviour& car = driver.Call(FieldCar);
    SoldierControls hands(world, wolf);
    const auto seen = SoldierOf(wolf, hawk);
    // The reload begins together with the request to get in, or 150 ms after it.
    for (const Duration wait : {0ms, 150ms}) {
        hands.Draw();
        // One round has to be missing, so that there is something to reload.
        hands.FireOnce();
        hands.PlaceAt(car.seats.exitPosition[0]->Position());
        wolf.Inside([&] { car.VehicleEnterRequest(SoldierSeat::Driver, hands.Soldier()); });
        world.RunFor(wait);
        wolf.Inside([&] { hands.Soldier().ReloadRequested.Call(); });
        // Makes sure that the reload has really begun; otherwise the other player would see no
        // motion in any case.
        EXPECT_TRUE(hands.Soldier().IsReloading());
        world.RunUntil([&] { return seen->InVehicle(); }, 2s);
        world.RunFor(300ms);
        EXPECT_EQ(seen->playerAnimation->anim->CurrentState(2), "NO_MOTION");
        // The next round draws, fires and gets in again, which he can do only on foot.
        driver.GetOut();
    }
}

/// Two vehicles on a yard, each simulated by its own player. The third player rides along if it is the tank that rams,
/// and otherwise looks on.
class Ramming : public testing::TestWithParam<std::pair<int, std::chrono::milliseconds>> {
protected:
    /// What is left of the ramming vehicle's speed, in km/h, and how many m it has pushed the other one.
    struct Outcome {
        float speedLeft = 0;
        float shoved = 0;
    };

    /// Has one vehicle driven into the other's side, at `speed` km/h.
    Outcome Ram(int rammer, int parked, float speed) {
        const auto [driverIndex, delay] = GetParam();
        Player& driverPlayer = *trio.players.at(driverIndex);
        // The parts go round the trio: with driver 2 the owner is 0 and the third is 1. So the
        // master rams, is rammed or rides along, depending on the parameter.
        Player& ownerPlayer = *trio.players.at((driverIndex + 1) % 3);
        world.network.SetConditions({.delay = delay});
        Driver driver(world, driverPlayer);
        Driver owner(world, ownerPlayer);
        VehicleBehaviour& target = owner.Call(parked);
        // Whoever drives a vehicle gets its physics. The owner gets in for that alone and leaves
        // again before the blow, so his game simulates an empty parked vehicle.
        owner.GetIn(target, "Drive");
        VehicleBehaviour& ram = driver.Call(rammer);
        driver.GetIn(ram, "Drive");
        Driver third(world, *trio.players.at((driverIndex + 2) % 3));
        if (rammer == Tank) {
            third.GetIn(*CopyOf(ram, third.player), "Get in");
        }
        // Turned by 90 degrees, so that it shows its side to the one coming along z. It is set 0.3
        // m too high and settles during the next second.
        ownerPlayer.Inside([&] { target.GetEntity().SetPose(yard + Vec3(0, 0.3f, 0), Euler(0, 90, 0)); });
        world.RunFor(1s);
        owner.GetOut();
        EXPECT_TRUE(target.IsMine());
        // Taken after it has settled, so that the drop does not count as a shove.
        const Vec3 place = target.GetEntity().Position();
        driverPlayer.Inside([&] {
            // The minus turns -0.3 into 0.3 m above the yard, and 20 into 20 m before it.
            ram.GetEntity().SetPose(yard - Vec3(0, -0.3f, 20), Quat());
            ram.compoments.body->SetVelocity({});
        });
        world.RunFor(1s);
        // The speed is given outright instead of being built up on the way: 60 km/h are 16.7 m/s,
        // which leave a little under 1 s until the blow.
        driverPlayer.Inside([&] { ram.compoments.body->SetVelocity({0, 0, speed / 3.6f}); });
        driver.Press({.throttle = 0.3f});
        const VehicleRef seen = CopyOf(target, driverPlayer);
        // About where the two meet. The 700 ms after it let the blow take effect before the speed
        // is read.
        world.RunUntil([&] { return ram.GetEntity().Position().z > yard.z - 5.5f; }, 5s);
        world.RunFor(700ms);
        // Has to be read before the brake is pressed, or the brake would be measured and not the
        // blow.
        const Outcome outcome{.speedLeft = glm::length(ram.compoments.body->Velocity()) * 3.6f};
        driver.Press({.brake = 1});
        ScreenshotFrom(third.player, yard + Vec3(12, 6, -8), yard + Vec3(0, 1, 2),
                       fmt::format("vehicles/rammed_{}_{}", rammer, driverIndex));
        world.RunUntil([&] { return driver.Speed() < 1; }, 5s);
        driver.Press({});
        // Both vehicles must be at rest and their last states must have arrived everywhere, for
        // the copies are compared within 0.5 m.
        world.RunFor(2s + world.network.LongestWay());
        const std::vector<Player*> all(trio.players.begin(), trio.players.end());
        ExpectOneWorld(all, target.Id(), 0.5f);
        ExpectOneWorld(all, ram.Id(), 0.5f);
        // The passenger must not have been thrown out of the tank by the blow. When the car rams,
        // the third player was never in a vehicle.
        EXPECT_EQ(third.Seat().CurrentVehicleBehaviour(), rammer == Tank ? CopyOf(ram, third.player) : nullptr);
        EXPECT_EQ(SoldierOf(third.player)->GetCurrentHP(), SoldierOf(third.player)->GetMaxHP());
        // How far it was pushed is measured only now, in its owner's game, when it has stopped
        // sliding.
        return {outcome.speedLeft, glm::distance(target.GetEntity().Position(), place)};
    }

    Trio trio;
    Playtest& world = trio.world;
    // Lays the yard in each player's scene and keeps the middle that the last call returns. It has
    // to stand after `trio`, since members are initialised in the order in which they are
    // declared.
    Vec3 yard = [this] {
        Vec3 middle;
        for (Player* player : trio.players) {
            middle = AddYard(*player);
        }
        return middle;
    }();
};

TEST_P(Ramming, ATankShovesAFriendsCarAside) {
    const Outcome outcome = Ram(Tank, FieldCar, 60);
    // The tank may lose less than a third of its speed, and the car has to give way instead of
    // stopping it like a wall.
    EXPECT_GT(outcome.speedLeft, 40);
    EXPECT_GT(outcome.shoved, 3);
}

TEST_P(Ramming, ACarDoesNotMoveAFriendsTank) {
    const Outcome outcome = Ram(FieldCar, Tank, 60);
    // The reverse: the car has to lose more than two thirds of its speed, while the tank stays
    // within 1 m of its place.
    EXPECT_LT(outcome.speedLeft, 20);
    EXPECT_LT(outcome.shoved, 1);
}

// The suffix tells the two runs with driver 0 apart. As NameOf now has two overloads, the suite
// below calls it through a lambda, where the argument's type picks the right one.
std::string NameOf(const testing::TestParamInfo<Ramming::ParamType>& run) {
    const auto& [driver, delay] = run.param;
    return fmt::format("DrivenBy{}{}", driver, delay > 0ms ? "OnASlowLink" : "");
}

/// On the slow link the tank overtakes the car before its owner hears of the blow.
INSTANTIATE_TEST_SUITE_P(VehicleJourney, Ramming,
                         testing::Values(std::pair(0, 0ms), std::pair(1, 0ms), std::pair(2, 0ms), std::pair(0, 400ms)),
                         [](const auto& run) { return NameOf(run); });

/// Two players, one by touch and one by keyboard, and vehicles that the master puts where he likes.
class Parking : public testing::Test {
protected:
    // Creates the vehicle from the master's game as an object of the room and waits until the
    // other player has his copy. The reference returned is the master's copy.
    VehicleBehaviour& Park(const VehicleItem& item, const Pose& place) {
        VehicleBehaviour& vehicle = wolf.Inside([&]() -> VehicleBehaviour& {
            const std::string path = Rules::VehicleTemplates::PathOf(item.type, item.id);
            const std::string owner = SoldierOf(wolf)->userId;
            return *Online::Relay()
                        .CreateRoomObject(path, place.position, place.rotation, {owner, 0, 0, 0, 0})
                        ->Get<VehicleBehaviour>();
        });
        world.RunUntil([&] { return bool(CopyOf(vehicle, hawk)); }, 5s);
        return vehicle;
    }
    // The number is read first, because the vehicle cannot be asked for it after it has been
    // destroyed. Waiting until the other game has lost it too keeps the next vehicle from
    // appearing on top of its copy.
    void Remove(VehicleBehaviour& vehicle) {
        const int id = vehicle.Id();
        wolf.Inside([&] { vehicle.onlineVehicle.pw->DestroyObject(); });
        world.RunFor(100ms);
        world.RunUntil([&] { return !hawk.Inside([&] { return VehicleBehaviour::Find(id); }); }, 5s);
    }
    /// Whether the player stands on the ground that the vehicle covers.
    static bool IsInside(Player& player, const VehicleBehaviour& vehicle) {
        // In the vehicle's own coordinates its direction no longer matters. The height is replaced
        // by that of the hull's centre, so someone standing on the roof or beneath the floor
        // counts as inside as well.
        const Vec3 place = vehicle.GetEntity().InverseTransformPoint(SoldierOf(player)->playerObject->Position());
        return vehicle.hull.Contains({place.x, vehicle.hull.Center().y, place.z});
    }
    /// Whether the player is outside the vehicle already, or can walk out of it, as from an open car.
    bool CanLeave(Player& player, const VehicleBehaviour& vehicle) {
        SoldierControls hands(world, player);
        // Tries the four directions in turn, 1.5 s each, without going back in between. The check
        // comes before each attempt, so whoever is outside already does not move at all; the last
        // attempt is checked after the loop.
        for (const Vec2& way : {Vec2(1, 0), Vec2(-1, 0), Vec2(0, 1), Vec2(0, -1)}) {
            if (!IsInside(player, vehicle)) {
                return true;
            }
            hands.Push(way);
            world.RunFor(1500ms);
            hands.Stop();
        }
        return !IsInside(player, vehicle);
    }
    // The slots are the children of "Park" below the spawn manager, read in the master's game.
    Pose Slot(int index) {
        return wolf.Inside([&] {
            const auto parks = FindComponent<Kestrum::Morvask2::GameManagement::VehicleSpawnManager>();
            const Entity& slot = *parks->GetEntity().Find("Park")->Child(index);
            return Pose{slot.Position(), slot.Rotation()};
        });
    }

    Playtest world;
    MatchRoom room{world};
    // The master comes in first, and Park and Remove rely on his game to create and destroy the
    // vehicles.
    Player& wolf = room.Enter("wolf");
    Player& hawk = room.Enter("hawk", {.touchControls = false});
    const std::array<Player*, 2> players{&wolf, &hawk};
};

/// The players take turns, at the wheel and beside it.
TEST_F(Parking, AtItsOwnDoorAPlayerGetsIntoAnyVehicle) {
    const ItemManagement& catalogue = ItemManagement::Get();
    // The tanks fill the slots on both sides of number 1, so their doors compete with those of the
    // vehicle under test.
    Park(catalogue.landVehicles.at(Tank), Slot(0));
    Park(catalogue.landVehicles.at(Tank), Slot(2));
    const Vec3 aside = Slot(3).position;
    int turn = 0;
    for (const VehicleItem& item : catalogue.landVehicles) {
        VehicleBehaviour& own = Park(item, Slot(1));
        world.RunFor(300ms);
        for (const Ref<Entity>& exit : own.seats.exitPosition) {
            Player& player = *players.at(turn % 2);
            // The turns run in fours: 0 and 1 drive, 2 and 3 ride, each time first one player and
            // then the other. A vehicle with a single seat can only be driven. The count goes on
            // from vehicle to vehicle, so the parts do not start afresh.
            const bool drives = turn % 4 < 2 || own.seats.seat.size() == 1;
            ++turn;
            SoldierSeat& seat = SoldierSeat::Of(*SoldierOf(player));
            SoldierControls hands(world, player);
            hands.PlaceAt(exit->Position());
            drives ? Operate(player, "Drive", Key::F) : Operate(player, "Get in", Key::E);
            world.RunUntil([&] { return SoldierOf(player)->InVehicle(); }, 2s);
            // Being in some vehicle is not enough; it must be the one whose door he stood at, not
            // a neighbouring tank.
            EXPECT_EQ(seat.CurrentVehicleBehaviour()->Id(), own.Id())
                << item.id << " at " << exit->SiblingIndex() << " for " << player.Name();
            world.RunFor(500ms);
            player.Inside([&] { seat.LeaveAtOnce(); });
            // Out of the way, so that he neither blocks the next door nor stands in the slot when
            // the next vehicle appears.
            hands.PlaceAt(aside);
        }
        Remove(own);
    }
}

TEST_F(Parking, WhoeverStandsWhereAVehicleAppearsGetsOut) {
    // Offsets from the middle of the slot: its centre, and one place towards each end.
    constexpr std::array Places{Vec3(0), Vec3(0.6f, 0, 1.6f), Vec3(-0.8f, 0, -2)};
    const ItemManagement& catalogue = ItemManagement::Get();
    for (const auto* vehicles : {&catalogue.landVehicles, &catalogue.helicopters}) {
        for (const VehicleItem& item : *vehicles) {
            for (std::size_t place = 0; place < Places.size(); ++place) {
                for (std::size_t index = 0; index < players.size(); ++index) {
                    SoldierControls hands(world, *players[index]);
                    hands.Turn({1, 0});  // He would otherwise count as absent.
                    // The second player stands one place further on than the first: in round 0 at
                    // 0 and 1, in round 2 at 2 and 0. So they never share a place, and each of
                    // them tries all three.
                    hands.PlaceAt(Slot(1).Point(Places[(place + index) % Places.size()]));
                }
                // The vehicle comes only after both are standing there, since the test is about
                // appearing on top of them.
                VehicleBehaviour& vehicle = Park(item, Slot(1));
                world.RunFor(700ms);
                for (Player* player : players) {
                    EXPECT_TRUE(CanLeave(*player, vehicle)) << item.nameRef << " from " << place << player->Name();
                }
                Remove(vehicle);
            }
        }
    }
}

TEST_F(Parking, NoFlagpolesFootHoldsACarThatStoodThere) {
    const VehicleBehaviour& car = Park(ItemManagement::Get().landVehicles[FieldCar], Slot(1));
    world.RunFor(1s);
    const Vec3 place = car.GetEntity().Position();
    // The block is laid where the car already stands, so the two overlap until the car is moved.
    const Entity& foot = AddBlock(wolf, place, {0.6f, 0.7f, 0.6f});
    wolf.Inside([&] { Kestrum::Morvask2::Vehicle::FreeVehiclesFrom(foot, {}); });
    // No frame passes between the call and this check, so the car must have been moved by the call
    // itself and not pushed out by physics.
    EXPECT_GT(glm::distance(car.GetEntity().Position(), place), 0.9f);
}

/// The parameter tells whose tank stands there: the master's or a guest's.
class TaskAmongVehicles : public Parking, public testing::WithParamInterface<int> {};

TEST_P(TaskAmongVehicles, HoldsNoneOfThem) {
    constexpr int Bazaar = 2;
    const auto& task = Content::Maps::PrepareMap(Content::Maps::MapId::Marusha).tasks.at(Bazaar);
    // Looks for the solid prop nearest to the middle of the task, among the props of all tasks,
    // and returns the ground at that spot.
    const Vec3 heap = wolf.Inside([&] {
        // Starts infinitely far away, so the first collider found always replaces it.
        Vec3 nearest(Infinity);
        for (const Ref<TaskInformation>& location : FindComponents<TaskInformation>()) {
            // The props are switched on only while their colliders are read. They are off again
            // when the ray is cast, so it meets what lies beneath them and not the props.
            location->props->SetActive(true);
            for (const Ref<Collider>& solid : location->props->GetAllInChildren<Collider>()) {
                const Vec3 place = solid->WorldBounds().Center();
                nearest = glm::distance(place, task.center) < glm::distance(nearest, task.center) ? place : nearest;
            }
            location->props->SetActive(false);
        }
        return Physics::Raycast({nearest + Axis::Up * 6.0f, -Axis::Up}).value().point;
    });
    Player& owner = *players.at(GetParam());
    const VehicleRef tank = CopyOf(Park(ItemManagement::Get().landVehicles[Tank], Slot(1)), owner);
    Driver driver(world, owner);
    driver.GetIn(*tank, "Drive");
    // The master creates the tank, so a guest has to wait until it has passed to him. After that
    // it stays his when he gets out, and he may place it.
    world.RunUntil([&] { return tank->IsMine(); }, 5s);
    driver.GetOut();
    owner.Inside([&] { tank->GetEntity().SetPose(heap, {}); });
    // The car stands where the task's first patrol begins, so an enemy would appear inside it if
    // it stayed there.
    const Vec3 post = task.patrols.front().position + Axis::Up;
    VehicleBehaviour& car = Park(ItemManagement::Get().landVehicles[FieldCar], {post, {}});
    world.RunFor(1s);
    StartTask(world, wolf, Bazaar);
    world.RunFor(world.network.LongestWay());
    // Taken after the task has begun, so that a push out of the appearing props does not count as
    // driving.
    const Vec3 start = tank->GetEntity().Position();
    float farthest = 0;
    Watch(world, owner, 8, [&](float passed) {
        // The third control is held for 4 s and then the second one for the other 4. As `farthest`
        // keeps the greatest distance, it is enough if the tank gets away with one of them.
        tank->compoments.drive.As<LandDrive>()->TakeControls(0, passed > 4 ? 1 : 0, passed > 4 ? 0 : 1);
        farthest = std::max(farthest, glm::distance(tank->GetEntity().Position(), start));
    });
    EXPECT_GT(farthest, 3);
    // The post is brought into the car's coordinates: the hull must no longer cover it, so the car
    // has made room.
    EXPECT_FALSE(car.hull.Contains(car.GetEntity().InverseTransformPoint(post))) << "an enemy came there";
}

INSTANTIATE_TEST_SUITE_P(Parking, TaskAmongVehicles, testing::Values(0, 1),
                         [](const auto& owner) { return owner.param == 0 ? "OfTheMaster" : "OfAGuest"; });

TEST_F(Parking, NobodyAppearsInsideAVehicle) {
    const ItemManagement& catalogue = ItemManagement::Get();
    std::vector<Ref<VehicleBehaviour>> parked;
    for (const Content::Maps::Volume& area : Content::Maps::PrepareMap(Content::Maps::MapId::Marusha).spawnAreas) {
        // Used in turn, by how many are parked already: the first area gets 1, the second the
        // field car, the third the tank, the fourth 1 again.
        const int kinds[] = {1, FieldCar, Tank};
        parked.emplace_back(Park(catalogue.landVehicles.at(kinds[parked.size() % 3]), {area.center, Quat()}));
    }
    const auto isFree = [&](Player& player) {
        return std::ranges::none_of(parked, [&](const auto& vehicle) { return IsInside(player, *vehicle); });
    };
    // Repeated because a single return could hit a free spot by chance.
    for (int death = 0; death < 6; ++death) {
        for (Player* player : players) {
            // Each soldier dies in his own player's game, and both at once, so that they also have
            // to find places at the same time.
            player->Inside([&] { SoldierOf(*player)->Perish(); });
        }
        world.RunUntil([&] { return SoldierOf(wolf)->IsAlive() && SoldierOf(hawk)->IsAlive(); }, 10s);
        world.RunFor(300ms);
        EXPECT_TRUE(isFree(wolf) && isFree(hawk)) << death;
    }
    // Players who join later are placed for the first time and not after a death, so they are
    // checked separately.
    for (const char* name : {"lynx", "crow"}) {
        Player& newcomer = room.Enter(name);
        EXPECT_TRUE(isFree(newcomer)) << name;
    }
    wolf.Screenshot("vehicles/parked_at_the_quarters");
}

}  // namespace
}  // namespace Testing
