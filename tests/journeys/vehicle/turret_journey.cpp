/*
 * Puts gunners on vehicle weapons and checks aiming, firing, heat and seat changes, both in the
 * gunner's game and in the games of those who watch. Most tests follow one path: call a vehicle,
 * sit down, move to the gunner's seat, wait about two seconds for the change, then fetch the
 * weapon from the seat. Heat serves as the measure of fire, since it rises with the shots and can
 * be compared between games. The last test repeats one such session under different frame rates,
 * controls and room roles and expects like results.
 */
#include <cmath>

#include <fmt/format.h>

#include "engine/input/input.h"
#include "engine/render/camera.h"
#include "engine/scene/scene.h"
#include "game/match/enemies/enemy_behaviour.h"
#include "game/match/enemies/state_controller.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/match/vehicles/vehicle_weapon_behaviour.h"
#include "game/match/vehicles/vehicle_weapon_rotar.h"
#include "gun_crew.h"
#include "support/playtest/either_hand.h"
#include "support/playtest/range.h"
#include "support/playtest/yard.h"

namespace Testing {
namespace {

using namespace Engine;
using Kestrum::Morvask2::Vehicle::VehicleWeaponBehaviour;

// These numbers are passed to Driver::Call, and each picks the vehicle whose mount a test needs.
constexpr int OpenCar = 25;
constexpr int ShieldedCar = 14;
constexpr int RemoteCar = 3;
constexpr int CannonCar = 7;
constexpr int Tank = 35;

TEST(TurretJourney, OpenMount) {
    Range range;
    Playtest& world = range.world;
    Player& wolf = range.master;
    Player& hawk = range.Enter("hawk", Range::At(4, -60));
    Driver gunner(world, wolf);
    Driver driver(world, hawk);
    VehicleBehaviour& car = gunner.Call(OpenCar);
    world.RunUntil([&] { return bool(CopyOf(car, hawk)); }, 3s);
    const VehicleRef seen = CopyOf(car, hawk);
    // Hawk drives while wolf shoots, so the car and its gun are controlled from two different
    // games.
    driver.GetIn(*seen, "Drive");
    gunner.GetIn(car, "Get in");
    hawk.Inside([&] { seen->GetEntity().SetPose(Range::At(0, -40), Quat()); });
    world.RunFor(2s);
    const Vec2 driverSeat = wolf.PointOf("Driver seat");
    wolf.Tap("Gunner seat");
    world.RunFor(2s);
    // The buttons must not shift when the seat changes. The point was taken before the change and
    // has to be exactly the same after it.
    EXPECT_EQ(wolf.PointOf("Driver seat"), driverSeat) << "where the gunner's thumb expects it";
    const Ref<VehicleWeaponBehaviour> gun = gunner.Seat().CurrentVehicleWeapon();
    // The gun must belong to the gunner's game even though the car itself belongs to the driver's.
    ASSERT_TRUE(gun && gun->controlOn && gun->pw->IsMine());
    // This is hawk's copy of the same gun. It has to follow the heat and the direction that wolf's
    // game produces.
    const VehicleWeaponBehaviour& copy = *seen->seats.weaponBehaviours.at(0);
    wolf.Screenshot("turrets/sight");
    const Entity& hull = seen->GetEntity();
    ScreenshotFrom(hawk, hull.TransformPoint({2.2f, 2.9f, 1.5f}), hull.TransformPoint({0, 2, -0.7f}), "turrets/gunner");

    const EnemyRef enemy = range.AddEnemy(Range::At(0, 0), 0);
    // The neighbour stands well off the line of fire, so a change of its state comes from the
    // noise and not from a hit.
    const EnemyRef neighbour = range.AddEnemy(Range::At(12, 10), 0);
    const std::string asleep = StateOf(neighbour);
    LayOn(world, wolf, *gun, ZoneOf(enemy, "Spine"));
    const Entity& muzzle = *gun->weaponSettings.raycastPoint;
    // The small block is put before the muzzle in both games, and the enemy behind it must still
    // be brought down.
    for (Player* player : {&wolf, &hawk}) {
        AddBlock(*player, muzzle.Position() + 2.0f * muzzle.Forward(), Vec3(0.2f));  // below his sight
    }
    wolf.Screenshot("turrets/aimed");
    wolf.FingerDown(3, wolf.PointOf("Fire"));
    world.RunFor(120ms);
    wolf.Screenshot("turrets/firing");
    ScreenshotFrom(hawk, hull.TransformPoint({3, 2.6f, 3}), hull.TransformPoint({0, 2, 0}), "turrets/firing_seen");
    // The enemy may be removed soon after its death, so the reference is tested before it is used.
    range.TimeUntil([&] { return !enemy || !enemy->IsAlive(); });
    EXPECT_NE(StateOf(neighbour), asleep) << "the noise wakes it";

    // Aims high and far to the side, so that the gun can fire until it overheats without hitting
    // anyone.
    LayOn(world, wolf, *gun, Range::At(-60, 0) + Vec3(0, 15, 0));
    range.TimeUntil([&] { return gun->IsHeat(); });
    world.RunFor(500ms + world.network.LongestWay());
    wolf.Screenshot("turrets/overheated");
    EXPECT_TRUE(copy.IsHeat());
    // One rotation times the inverse of the other leaves the turn between them. With the gun at 30
    // degrees and its copy at 30.3, the angle is 0.3 and passes.
    EXPECT_LT(glm::degrees(glm::angle(copy.weaponRotar->pivot->LocalRotation() *
                                      glm::conjugate(gun->weaponRotar->pivot->LocalRotation()))),
              0.5f);
    wolf.FingerUp(3);
    world.RunFor(5s + world.network.LongestWay());
    EXPECT_FALSE(gun->IsHeat() || copy.IsHeat());

    const EnemyRef attacker = range.AddEnemy(Range::At(5, -15), 180);
    // Waits until the gunner has been hit often enough that the 200 points taken from him below
    // will kill him.
    range.TimeUntil([&] { return SoldierOf(wolf)->GetCurrentHP() < 200; });
    // The copy in hawk's game can be missing for a moment, hence the check for it before its
    // controller is asked.
    range.TimeUntil([&] { return CopyOf(attacker, hawk) && CopyOf(attacker, hawk)->controller->Target(); });
    wolf.Inside([&] { attacker->controller->AlertTarget(SoldierOf(wolf)->onlinePlayer.pw->Id()); });
    EXPECT_TRUE(attacker->controller->Target()) << "one who is hit turns to the gunner";
    wolf.Inside([&] { SoldierOf(wolf)->DecreaseHP(200); });
    world.RunFor(1s);
    // A dead gunner must lose control of the gun although he never left the seat himself.
    EXPECT_FALSE(gun->controlOn);
    ScreenshotFrom(hawk, hull.TransformPoint({2.2f, 2.9f, 1.5f}), hull.TransformPoint({0, 2, -0.7f}), "turrets/dead");
}

// The parameter is a vehicle number, and the whole test runs once for each value listed below.
class AnyGun : public testing::TestWithParam<int> {};

TEST_P(AnyGun, IsServedByKeyboardAndMouse) {
    const std::string picture = fmt::format("turrets/vehicle_{}", GetParam());
    Playtest world;
    MatchRoom room(world);
    Player& wolf = room.Enter("wolf", {.touchControls = false});
    Driver gunner(world, wolf);
    VehicleBehaviour& car = gunner.Call(GetParam());
    gunner.GetIn(car, "Drive");
    wolf.Press(Key::Digit4);
    world.RunFor(2s);
    const Ref<VehicleWeaponBehaviour> gun = gunner.Seat().CurrentVehicleWeapon();
    ASSERT_TRUE(gun && gun->controlOn);
    wolf.Screenshot(picture);
    wolf.Press(Key::E);  // a tank's machine gun
    // A step follows each change of the button. Without it, the press and release of a click would
    // fall into one frame.
    const auto mouse = [&](MouseButton button, bool isDown) {
        wolf.GetApp().Shared<Input>().FeedMouseButton(button, isDown);
        world.Step();
    };
    mouse(MouseButton::Left, true);
    world.RunFor(1s);
    wolf.Screenshot(picture + "_firing");
    mouse(MouseButton::Left, false);
    // A second of fire should give the rate of fire times the heat of one shot. With 10 shots a
    // second and 2 of heat for each, about 20 is expected, give or take 3. The value is read
    // before the gun has had time to cool.
    EXPECT_NEAR(gun->HeatValue(), gun->weaponAbilities.fireRate * gun->weaponAbilities.HeatMultiplier, 3);
    mouse(MouseButton::Right, true);
    mouse(MouseButton::Right, false);
    world.RunFor(200ms);
    EXPECT_EQ(gun->OpticZoomIndex(), 1);
    wolf.Screenshot(picture + "_zoomed");
    wolf.Press(Key::F);
    world.RunFor(2s);
    EXPECT_FALSE(SoldierOf(wolf)->InVehicle() || gun->controlOn);
}

INSTANTIATE_TEST_SUITE_P(TurretJourney, AnyGun, testing::Values(ShieldedCar, CannonCar, Tank));

TEST(TurretJourney, RemoteGun) {
    auto [world, room, wolf, hawk] = TwoPlayers();
    Driver commander(world, wolf);
    Driver gunner(world, hawk);
    VehicleBehaviour& car = commander.Call(RemoteCar);
    world.RunUntil([&] { return bool(CopyOf(car, hawk)); }, 3s);
    // The order matters: the first to get in takes the commander's seat, and hawk goes on from the
    // next one to the gun.
    commander.GetIn(car, "Get in");
    gunner.GetIn(*CopyOf(car, hawk), "Get in");
    hawk.Tap("Gunner seat");
    world.RunFor(2s + world.network.LongestWay());
    const Ref<VehicleWeaponBehaviour> gun = gunner.Seat().CurrentVehicleWeapon();
    ASSERT_TRUE(gun && gun->controlOn && gun->pw->IsMine());
    // Compares the heat before and after one second on the trigger, so warmth left from an earlier
    // burst does not count as firing.
    const auto firesWhenHeld = [&] {
        const float before = gun->HeatValue();
        hawk.FingerDown(3, hawk.PointOf("Fire"));
        world.RunFor(1s);
        hawk.FingerUp(3);
        return gun->HeatValue() > before + 1;
    };
    EXPECT_FALSE(firesWhenHeld());
    EXPECT_TRUE(hawk.Sees("Awaiting order"));
    hawk.Screenshot("turrets/remote_withheld");
    wolf.Screenshot("turrets/commander");
    // The gunner asks for permission directly, past the buttons, and must still be refused.
    hawk.Inside([&] { gun->OpenFireRequested(); });
    EXPECT_FALSE(gun->IsOpenFire()) << "only the commander decides";

    wolf.Tap("Fire order");
    world.RunFor(500ms + 2 * world.network.LongestWay());  // The order travels there, and the gun's state back.
    EXPECT_TRUE(firesWhenHeld());
    EXPECT_TRUE(wolf.Sees("Hold fire"));
    hawk.Screenshot("turrets/remote");
    wolf.Tap("Gun sight");
    world.RunFor(1s);
    wolf.Screenshot("turrets/commander_sight");
    EXPECT_TRUE(commander.Seat().ViewedWeapon());
    commander.GetOut();
    EXPECT_FALSE(commander.Seat().ViewedWeapon());
    wolf.Screenshot("turrets/commander_out");

    // A commander who dies at the sight sees his vehicle from outside until he rises.
    commander.GetIn(car, "Get in");
    wolf.Tap("Gun sight");
    world.RunFor(1s);
    wolf.Inside([&] { SoldierOf(wolf)->DecreaseHP(1000); });
    world.RunFor(1s);
    EXPECT_FALSE(commander.Seat().ViewedWeapon());
    wolf.Screenshot("turrets/commander_fallen");
}

/// What a gunner gets out of his gun at one frame rate.
struct Performance {
    // A fraction is possible, because the number is worked out from the heat and not counted.
    double shotsInThreeSeconds = 0;
    double secondsToOverheat = 0;
    float degreesForOneDrag = 0;
    float degreesAtOnce = 0;  ///< of a turn by 20, in two frames at 30 a second
};

// Tells whether the gunner was the first to enter the room or joined someone who was already
// there.
enum class Standing { Master, Guest };

// Each call builds a fresh world, so no heat or aim is carried over between measurements. Without
// touch controls the two angles stay 0 and must not be compared.
Performance PerformAt(int framesPerSecond, bool touch = true, Standing standing = Standing::Master) {
    Playtest world;
    MatchRoom room(world);
    // Whoever enters first becomes the master. Hawk therefore has to enter before wolf if wolf is
    // to be a guest.
    Player* master = standing == Standing::Guest ? &room.Enter("hawk") : nullptr;
    Player& wolf = room.Enter("wolf", {.touchControls = touch});
    Driver gunner(world, wolf);
    VehicleBehaviour& car = gunner.Call(ShieldedCar);
    gunner.GetIn(car, "Drive");
    Operate(wolf, "Gunner seat", Key::Digit4);
    world.RunFor(2s);
    const Ref<VehicleWeaponBehaviour> gun = gunner.Seat().CurrentVehicleWeapon();
    // The frame time changes only once the gunner is in place, so that calling and boarding run
    // alike in every measurement.
    world.frameTime = FromSeconds(1.0 / framesPerSecond);

    Performance result;
    if (touch) {
        const float before = gun->weaponRotar->_newX;
        wolf.DragAt({700, 400}, {900, 400});
        world.RunFor(1s);
        result.degreesForOneDrag = gun->weaponRotar->_newX - before;
        const float resting = gun->weaponRotar->RotationOfTheGun();
        // This moves the wanted direction at once, while the gun itself turns after it. The
        // difference after 66 ms shows how far it came: about two frames at 30 a second, but nine
        // or ten at 144.
        gun->weaponRotar->_newX += 20;
        world.RunFor(66ms);
        result.degreesAtOnce = gun->weaponRotar->RotationOfTheGun() - resting;
    }
    const Duration start = world.clock.Now();
    touch ? wolf.FingerDown(3, wolf.PointOf("Fire"))
          : wolf.GetApp().Shared<Input>().FeedMouseButton(MouseButton::Left, true);
    world.RunFor(3s);
    // Heat divided by the heat of one shot gives the shots: 60 at 2 each would be 30. This holds
    // as long as the gun has not begun to cool.
    result.shotsInThreeSeconds = gun->HeatValue() / gun->weaponAbilities.HeatMultiplier;
    world.RunUntil([&] { return gun->IsHeat(); }, 20s);
    result.secondsToOverheat = ToSeconds(world.clock.Now() - start);
    // With a guest at the gun, the master's copy has to overheat as well, within the network way
    // and half a second.
    if (master) {
        const VehicleWeaponBehaviour& copy = *CopyOf(car, *master)->seats.weaponBehaviours.at(0);
        world.RunUntil([&] { return copy.IsHeat(); }, 500ms + world.network.LongestWay());
    }
    return result;
}

TEST(TurretJourney, NeitherAFastScreenNorAMouseMakesABetterGunner) {
    const Performance slow = PerformAt(30);
    const Performance fast = PerformAt(144);
    // The tolerance is 5 percent of the first value, so 30 shots may differ by 1.5.
    const auto expectAlike = [](double first, double second) { EXPECT_NEAR(first, second, 0.05 * first); };
    for (const Performance& other :
         {fast, PerformAt(30, false), PerformAt(30, true, Standing::Guest), PerformAt(30, false, Standing::Guest)}) {
        expectAlike(slow.shotsInThreeSeconds, other.shotsInThreeSeconds);
        expectAlike(slow.secondsToOverheat, other.secondsToOverheat);
    }
    // Two angles of 0 would also count as alike, so the drag must first be shown to have turned
    // the gun.
    EXPECT_GT(slow.degreesForOneDrag, 5);
    expectAlike(slow.degreesForOneDrag, fast.degreesForOneDrag);
    expectAlike(slow.degreesAtOnce, fast.degreesAtOnce);
}

}  // namespace
}  // namespace Testing
