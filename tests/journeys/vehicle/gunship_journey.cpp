/*
 * Plays the two-man crew of an attack helicopter through two joined games and checks what its
 * rockets, gun and missiles do in both. A Gunship boards the pilot in his own game's copy and the
 * co-pilot in the other, so the rocket pods are read from `craft` and the weapon computer from
 * `seen`. The GunshipCrew journeys run once for each kind of controls, while the GunshipWeapons
 * tests each build a scene of their own. Handlers on the world's step events count launches and
 * shells frame by frame, and the checks then compare bursts, magazines and armor.
 */
#include <algorithm>
#include <set>
#include <vector>

#include <fmt/format.h>

#include "engine/input/input.h"
#include "engine/physics/rigid_body.h"
#include "engine/render/camera.h"
#include "engine/scene/scene.h"
#include "game/match/enemies/enemy_behaviour.h"
#include "game/match/hud/helicopter_avionics.h"
#include "game/match/ordnance/projectiles.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/match/vehicles/attack_weapon_behaviour.h"
#include "game/match/vehicles/driver_rocket_launcher.h"
#include "game/match/vehicles/helicopter/helicopter_controller.h"
#include "game/match/vehicles/vehicle_calls.h"
#include "gun_crew.h"
#include "rules/user_tree.h"
#include "support/playtest/either_hand.h"
#include "support/playtest/observations.h"
#include "support/playtest/range.h"
#include "support/playtest/yard.h"

namespace Testing {
namespace {

using namespace Engine;
using Kestrum::Morvask2::Explosion;
using Kestrum::Morvask2::Ballistic::Projectile;
using Kestrum::Morvask2::Ballistic::UnguidedRocket;
using Kestrum::Morvask2::Ballistic::Warhead;
using Kestrum::Morvask2::UI::HelicopterCoPilotHUD;
using Kestrum::Morvask2::UI::HelicopterRocketMark;
using Kestrum::Morvask2::Vehicle::AttackWeaponBehaviour;
using Kestrum::Morvask2::Vehicle::DriverRocketLauncher;
namespace VehicleCalls = Kestrum::Morvask2::VehicleCalls;

// Also the last part of the path under which the co-pilot's kills are stored.
constexpr int Goshawk = 6;
constexpr int Shrike = 7;

/// An attack helicopter with both of its crew.
struct Gunship {
    // The co-pilot has to board the copy in his own game, which appears there some time after the
    // pilot's call, hence the wait before anyone gets in. `seen` is set last, so Computer() and
    // Left() must not be used before the constructor is done.
    Gunship(Playtest& world, Player& first, Player& second, int id = Goshawk)
        : pilot(world, first), copilot(world, second), craft(pilot.CallHelicopter(id)) {
        world.RunUntil([&] { return bool(CopyOf(craft, second)); }, 3s);
        pilot.GetIn(craft, "Fly");
        copilot.GetIn(*CopyOf(craft, second), "Get in");
        seen = CopyOf(craft, second);
    }

    // Reads the pilot's copy. The co-pilot's copy of the launcher is reached through `seen`, and a
    // test compares the two.
    DriverRocketLauncher& Pods() const { return *craft.compoments.driverWeapon; }
    /// The co-pilot's copy.
    AttackWeaponBehaviour& Computer() const { return *seen->compoments.attackWeaponBehaviour; }
    // `weapon` is an index into WeaponSets, such as AttackWeaponBehaviour::Gun or Missiles.
    int Left(int weapon) const { return Computer().WeaponSets[weapon].currentAmmoInMag; }

    // Must stay declared before `craft`, whose initialiser calls the helicopter through this
    // driver.
    Driver pilot;
    Driver copilot;
    VehicleBehaviour& craft;
    VehicleRef seen;
};

/// A gunship on the ground before a wall, once by touch and once by keyboard and mouse.
class GunshipCrew : public testing::TestWithParam<bool> {
protected:
    // The hull stands at -50, so a rocket flies about 110 m to the wall.
    static constexpr float Wall = 60;  ///< m

    // The members below are built before this body runs, so the crew is already seated when the
    // hull is moved. It is moved in the pilot's game, and the second that follows gives the other
    // game time to see it there.
    GunshipCrew() {
        wolf.Inside([&] { hull.SetPose(Range::At(0, -50), Quat()); });
        world.RunFor(1s);
    }

    // For example, "gun" by touch becomes "helicopters/attack_gun_touch", so the two runs do not
    // overwrite each other's pictures.
    std::string Picture(std::string_view name) const {
        return fmt::format("helicopters/attack_{}_{}", name, touch ? "touch" : "desktop");
    }

    // Waits a second after the press, so a caller can check the screen straight away.
    void Press(Player& player, std::string_view button, Key key) {
        Operate(player, button, key);
        world.RunFor(1s);
    }

    // The order of these members matters: `setup` copies `touch`, `range` and `hawk` take `setup`,
    // `gunship` needs both players, and `hull` refers into the gunship.
    const bool touch = GetParam();
    const PlayerSetup setup{.touchControls = touch};
    Range range{{{{0, 0, Wall}, {60, 12, 1}}}, {}, setup};
    Playtest& world = range.world;
    Player& wolf = range.master;
    Player& hawk = range.Enter("hawk", Range::At(4, -60), setup);
    Gunship gunship{world, wolf, hawk};
    Entity& hull = gunship.craft.GetEntity();
};

TEST_P(GunshipCrew, ThePilotFiresRockets) {
    // The mark is taken as hidden when its x is not above 0, so the test needs no look at its
    // visibility flags.
    const Ref<Entity> mark = wolf.Find<HelicopterRocketMark>()->GetEntity();
    const auto isOnScreen = [&] { return mark->Position().x > 0; };
    EXPECT_TRUE(isOnScreen()) << "from outside he has nothing else to aim with";
    wolf.Screenshot(Picture("outside"));

    // The pilot's windscreen shows its readings only while the engine runs.
    Press(wolf, "Vehicle view", Key::C);
    // It takes two changes of view to get from outside to the windscreen, where the rocket mark
    // must be gone.
    Press(wolf, "Vehicle view", Key::C);
    EXPECT_FALSE(wolf.Sees("Torque"));
    EXPECT_TRUE(wolf.Sees("0 km/h"));
    EXPECT_FALSE(isOnScreen());
    Press(wolf, "Engine", Key::R);
    EXPECT_TRUE(wolf.Sees("Torque"));
    EXPECT_FALSE(wolf.Sees("0 km/h")) << "it tells the speed too";
    EXPECT_FALSE(wolf.Sees("hawk")) << "a tag in front of the sight";

    int rockets = gunship.Pods().CurrentAmmo();
    std::vector<Duration> launches;
    std::set<bool> sides;
    const Object watch;
    world.stepped.Add(&watch, [&] {
        // std::exchange stores the new count and hands back the one of the frame before. Each
        // change is noted as one launch, so nothing may refill the pods while this handler runs.
        if (std::exchange(rockets, gunship.Pods().CurrentAmmo()) != rockets) {
            launches.push_back(world.clock.Now());
        }
        for (const Ref<UnguidedRocket>& rocket : wolf.FindAll<UnguidedRocket>()) {
            // The hull stands at x 0 of the range and is not turned, so a rocket's x tells the
            // left pod from the right. Two different values in the set mean that both have fired.
            sides.insert(rocket->GetEntity().Position().x < Range::At(0, 0).x);
        }
    });
    SoldierControls trigger(world, wolf);
    trigger.PullTrigger();
    world.RunFor(400ms);
    wolf.Screenshot(Picture("rockets"));
    ScreenshotFrom(hawk, hull.TransformPoint({-9, 4, 12}), hull.TransformPoint({0, 1.5f, 2}), Picture("rockets_seen"));
    world.RunFor(2400ms);
    trigger.ReleaseTrigger();
    // An ASSERT, because front(), back() and the division below need at least two launches.
    ASSERT_GE(launches.size(), 8u);
    // The mean gap is the whole span over one less than the number of launches: 8 launches in 1.4
    // s would make 1.4 / 7 = 0.2 s, the gap of a FireRate of 5.
    EXPECT_NEAR(ToSeconds(launches.back() - launches.front()) / static_cast<double>(launches.size() - 1),
                1 / gunship.Pods().FireRate, 0.012);
    EXPECT_EQ(sides.size(), 2u) << "both pods take turns";
    if (!touch) {
        world.RunFor(400ms);  // The next rocket is due.
        const int left = gunship.Pods().CurrentAmmo();
        // This is the player's own Press and not the fixture's, so no second passes before the
        // count is read. One stroke must cost exactly one rocket.
        wolf.Press(Key::N);
        EXPECT_EQ(gunship.Pods().CurrentAmmo(), left - 1);
    }
    world.RunUntil([&] { return bool(hawk.Find<Explosion>()); }, 3s);
    // The burst is looked up in hawk's game although wolf fired, so rockets must fly in both. The
    // wall is 1 m thick, and its near face at 59.5 lies well within the 2 m allowed.
    EXPECT_NEAR(hawk.Find<Explosion>()->GetEntity().Position().z, Range::At(0, Wall).z, 2);
    world.RunFor(1s);
    EXPECT_EQ(gunship.seen->compoments.driverWeapon->CurrentAmmo(), gunship.Pods().CurrentAmmo());
    // The crew's own rockets must not have cost the craft any armor.
    EXPECT_EQ(gunship.craft.CurrentArmor(), gunship.craft.MaxArmor());
}

TEST_P(GunshipCrew, TheCopilotFiresGunAndMissiles) {
    const EnemyRef enemy = range.AddEnemy(Range::At(10, 30), 0);
    Press(hawk, "Weapon computer", Key::R);
    // An open computer is not enough: its `pw` must also have passed to the co-pilot.
    world.RunUntil([&] { return gunship.Computer().IsOpen() && gunship.Computer().pw->IsMine(); }, 3s);
    EXPECT_FALSE(hawk.CanTap("Vehicle view")) << "he has only the one";
    hawk.Screenshot(Picture("gun"));
    const auto zoom = [&] {
        if (touch) {
            hawk.Tap("Zoom");
        } else {
            Input& input = hawk.GetApp().Shared<Input>();
            input.FeedMouseButton(MouseButton::Right, true);
            // The button has to be down for a whole step. Pressed and released without one, it
            // would never be down in a frame.
            world.Step();
            input.FeedMouseButton(MouseButton::Right, false);
        }
        world.RunFor(300ms);
    };
    zoom();
    SoldierControls hands(world, hawk);
    // Aiming comes after the zoom, so the gun is laid through the sight it is fired with.
    hands.AimAt(ZoneOf(enemy, "Spine"));
    EXPECT_EQ(gunship.Computer().OpticZoomIndex(), 1);
    hands.PullTrigger();
    world.RunFor(200ms);
    hawk.Screenshot(Picture("gun_firing"));
    ScreenshotFrom(wolf, hull.TransformPoint({-5, 2, 9}), hull.TransformPoint({0, 1.2f, 3}), Picture("gun_seen"));
    // The gun is fired in hawk's game and must be heard in wolf's.
    world.RunUntil([&] { return wolf.Hears("gatling"); }, 2s);
    // The reference turns false once the enemy is removed, so it is tested before IsAlive() is
    // asked. The same holds for the second enemy below.
    world.RunUntil([&] { return !enemy || !enemy->IsAlive(); }, 4s);
    hands.ReleaseTrigger();
    const Path kills = Path(UserTree::HelicopterKills) / Goshawk;
    // Waits for exactly one kill, so this must come before the second enemy is shot.
    world.RunUntil([&] { return StoredNumber(world, hawk, kills) == 1; }, 5s);

    const EnemyRef next = range.AddEnemy(Range::At(7, 30), 180);
    Press(hawk, "Second gun", Key::E);
    EXPECT_EQ(gunship.Computer().ChosenSet(), AttackWeaponBehaviour::Missiles);
    hands.AimAt(PositionOf(next));
    hawk.Screenshot(Picture("thermal"));
    hands.PullTrigger();
    // Short enough for a single missile: a full load is 8, and 7 must be left.
    world.RunFor(100ms);
    hands.ReleaseTrigger();
    hawk.Screenshot(Picture("missile"));
    world.RunFor(1s);
    EXPECT_EQ(gunship.Left(AttackWeaponBehaviour::Missiles), 7);
    world.RunUntil([&] { return !next || !next->IsAlive(); }, 3s);
    Press(hawk, "Weapon computer", Key::R);
    EXPECT_FALSE(gunship.Computer().IsOpen());
    hawk.Screenshot(Picture("closed"));
}

// The names come from the parameter, so a run is called, for example,
// HelicopterJourney/GunshipCrew.ThePilotFiresRockets/Touch.
INSTANTIATE_TEST_SUITE_P(HelicopterJourney, GunshipCrew, testing::Bool(),
                         [](const auto& device) { return device.param ? "Touch" : "KeyboardAndMouse"; });

TEST(GunshipWeapons, FromOutsideThePilotsMarkLiesWhereRocketsStrike) {
    // The wall is only 40 m in front of the craft, which is set at -50 below.
    Range range({{{0, 0, -10}, {60, 12, 1}}});
    Player& wolf = range.master;
    Driver pilot(range.world, wolf);
    VehicleBehaviour& craft = pilot.CallHelicopter(Shrike);
    pilot.GetIn(craft, "Fly");
    wolf.Inside([&] { craft.GetEntity().SetPose(Range::At(0, -50), Quat()); });
    range.world.RunFor(3s);  // until the camera has caught up
    // Read before the shot, while the craft stands still. The strike is later projected through
    // the same player's active camera.
    const float mark = wolf.Find<HelicopterRocketMark>()->GetEntity().Position().y;
    wolf.Tap("Fire");
    range.world.RunUntil([&] { return bool(wolf.Find<Explosion>()); }, 3s);
    const Vec3 strike = wolf.Find<Explosion>()->GetEntity().Position();
    constexpr float Tolerance = 8;  // pixels
    // Only the height on the screen is compared, because the pods sit to the sides of the hull.
    EXPECT_NEAR(wolf.Inside([&] { return SoldierOf(wolf)->currentActiveCamera->WorldToScreen(strike); }).y, mark,
                Tolerance);
}

TEST(GunshipWeapons, MissilesStrikeWhatTheLaserMarks) {
    constexpr float Distance = 300;
    Range range;
    Player& hawk = range.Enter("hawk", Range::At(4, -60));
    Gunship gunship(range.world, range.master, hawk);
    // The nose points 25 degrees away from the mark, so the missile cannot hit by flying straight
    // ahead.
    range.master.Inside([&] { gunship.craft.GetEntity().SetPose(Range::At(0, -50), Euler(0, 25, 0)); });
    const Vec3 mark = Range::At(0, -50) + Vec3(0, 6, Distance);
    for (Player* player : {&range.master, &hawk}) {
        // The block is 4 m deep and its center lies 2 m behind the mark, so the near face passes
        // exactly through the mark. Each game needs its own block, since each is checked for a
        // burst.
        AddBlock(*player, mark + Vec3(0, 0, 2), {40, 40, 4});
    }
    hawk.Tap("Weapon computer");
    range.world.RunFor(1s);
    hawk.Tap("Second gun");
    LayOn(range.world, hawk, *gunship.Computer().weaponRotar, *gunship.Computer().ComputerCamera(), mark);
    hawk.Tap("Fire");
    range.world.RunUntil([&] { return range.master.Find<Explosion>() && hawk.Find<Explosion>(); }, 8s);
    EXPECT_LT(glm::distance(range.master.Find<Explosion>()->GetEntity().Position(), mark), 3);
    EXPECT_LT(glm::distance(hawk.Find<Explosion>()->GetEntity().Position(), mark), 3);
}

TEST(GunshipWeapons, MissilesStrikeWhatLiesCloseBelow) {
    Range range;
    Player& wolf = range.master;
    Player& hawk = range.Enter("hawk", Range::At(4, -60));
    Gunship gunship(range.world, wolf, hawk);
    hawk.Tap("Weapon computer");
    range.world.RunFor(1s);
    hawk.Tap("Second gun");
    const Vec3 mark = Range::At(0, -10);
    // The mark is 40 m ahead on the ground, so the sight looks down about 21 degrees from 15 m and
    // about 48 degrees from 45 m.
    for (const float height : {15.0f, 45.0f}) {
        const Vec3 place = Range::At(0, -50) + Vec3(0, height, 0);
        // The block is 1 m thick and centered half a meter below `place`, so its top carries the
        // craft there with no need to fly.
        AddBlock(wolf, place - Vec3(0, 0.5f, 0), {4, 1, 5});
        wolf.Inside([&] { gunship.craft.GetEntity().SetPose(place, Quat()); });
        range.world.RunFor(1s);
        LayOn(range.world, hawk, *gunship.Computer().weaponRotar, *gunship.Computer().ComputerCamera(), mark);
        hawk.Tap("Fire");
        range.world.RunUntil([&] { return bool(wolf.Find<Explosion>()); }, 3s);
        EXPECT_LT(glm::distance(wolf.Find<Explosion>()->GetEntity().Position(), mark), 3) << "from " << height << " m";
        // The old burst must be gone, or the next round would find it at once and measure that
        // one.
        range.world.RunUntil([&] { return !wolf.Find<Explosion>(); }, 20s);
    }
}

TEST(GunshipWeapons, EveryGameMakesEachShellOfAGunnerOnAJitteryLink) {
    Range range;
    Playtest& world = range.world;
    Player& hawk = range.Enter("hawk", Range::At(4, -60));
    Gunship gunship(world, range.master, hawk);
    range.master.Inside([&] { gunship.craft.GetEntity().SetPose(Range::At(0, -50), Quat()); });
    hawk.Tap("Weapon computer");
    world.RunFor(1s);
    world.RunUntil([&] { return gunship.Computer().pw->IsMine(); }, 3s);
    // The jitter is larger than the delay, so shells fired at an even pace can arrive bunched
    // together.
    world.network.SetConditions("hawk", {.delay = 40ms, .jitter = 50ms});
    const int before = gunship.Left(AttackWeaponBehaviour::Gun);
    std::vector<Ref<Projectile>> shells;
    const Object watch;
    world.stepped.Add(&watch, [&] {
        for (const Ref<Projectile>& shell : range.master.FindAll<Projectile>()) {
            // A shell is seen in many frames but listed once, and it stays listed after it is
            // gone, so the size is the total made and not the number in the air.
            if (std::ranges::find(shells, shell) == shells.end()) {
                shells.push_back(shell);
            }
        }
    });
    hawk.Hold("Fire", 4);
    // The last shells are still on their way when the trigger is let go, and the exact comparison
    // below needs them all.
    world.RunFor(1s + world.network.LongestWay());
    const int fired = before - gunship.Left(AttackWeaponBehaviour::Gun);
    // 32 shells in 4 s are 8 in a second, so the 2 allowed amount to a quarter of a second.
    EXPECT_NEAR(fired, 32, 2);
    EXPECT_EQ(std::ssize(shells), fired);
    // The sky must be empty first, or the last check could not tell an old shell from a new one.
    world.RunUntil([&] { return !range.master.Find<Warhead>(); }, 10s);

    // Nobody can fire in another's name, nor for a crew to which he does not belong.
    hawk.Inside([&] {
        // The first two calls carry the id of wolf's soldier. The third carries hawk's own, but
        // for the rockets, which are the pilot's.
        const int other = SoldierOf(range.master, hawk)->onlinePlayer.pw->Id();
        const Vec3 place = gunship.seen->GetEntity().Position();
        gunship.Computer().pw->Call(VehicleCalls::CannonSync, Online::Target::All, other, place, Quat());
        gunship.Computer().pw->Call(VehicleCalls::TVMissleSync, Online::Target::All, other, place, Quat(), place);
        gunship.seen->onlineVehicle.pw->Call(VehicleCalls::RocketFireSync, Online::Target::All,
                                             SoldierOf(hawk)->onlinePlayer.pw->Id(), place, Quat());
    });
    world.RunFor(300ms);
    EXPECT_FALSE(range.master.Find<Warhead>());
}

TEST(GunshipWeapons, AFallenCopilotLetsGoOfThem) {
    Range range;
    Playtest& world = range.world;
    Player& hawk = range.Enter("hawk", Range::At(4, -60));
    Gunship gunship(world, range.master, hawk);
    const Ref<Entity> compass = hawk.Find<HelicopterCoPilotHUD>()->GlobalCompass;
    hawk.Tap("Weapon computer");
    world.RunFor(1s);
    EXPECT_FALSE(compass->IsActive()) << "the computer has one of its own";
    hawk.Inside([&] { SoldierOf(hawk)->DecreaseHP(1000); });
    // Waits until he is alive again and out of the seat, as the checks are about what he can still
    // do from outside.
    world.RunUntil([&] { return SoldierOf(hawk)->IsAlive() && !SoldierOf(hawk)->InVehicle(); }, 20s);
    world.RunFor(1s);
    EXPECT_FALSE(gunship.Computer().IsOpen() || hawk.CanTap("Second gun"));
    EXPECT_TRUE(compass->IsActive());
    const float aim = gunship.Computer().weaponRotar->_newX;
    SoldierControls(world, hawk).Turn({30, 0});
    // Compared exactly: his turn of 30 must not touch the value at all.
    EXPECT_EQ(gunship.Computer().weaponRotar->_newX, aim);
}

TEST(GunshipWeapons, AFastOneOutrunsNothingThatItFiresAndIsRefilledOnThePad) {
    // With friendly fire on, a shell that the craft ran into could cost it armor, which the check
    // after the burst of fire would show.
    auto [world, room, wolf, hawk] = TwoPlayers({.startTime = 4, .friendlyFire = true});
    Gunship gunship(world, wolf, hawk, Shrike);
    VehicleBehaviour& craft = gunship.craft;
    const Vec3 pad = craft.GetEntity().Position();
    // Sets the place, takes away all speed and gives the collective for holding still in one go,
    // so that no leftover motion carries the craft off.
    const auto hoverAt = [&](Vec3 place) {
        wolf.Inside([&] {
            craft.GetEntity().SetPose(place, Quat());
            craft.compoments.body->SetVelocity({});
            gunship.pilot.Fly(
                {.collective =
                     Kestrum::Morvask2::Vehicle::Helicopter::HelicopterController::Of(craft)->CollectiveFor(0)});
        });
        world.RunFor(1s);
    };
    wolf.Inside([&] { craft.EngineChangeStateEvent.Call(); });
    // The engine gets its time to run up on the ground before the craft is put 90 m up.
    world.RunFor(6500ms);
    hoverAt(pad + Vec3(0, 90, 0));
    hawk.Tap("Weapon computer");
    world.RunFor(1s);
    {
        const Object fullSpeed;
        // Set anew before each step, so drag cannot slow the craft: 88 m/s is about 317 km/h. The
        // handler belongs to `fullSpeed` and ends with this block, before hoverAt() needs the
        // craft at rest.
        world.stepping.Add(&fullSpeed, [&] { craft.compoments.body->SetVelocity({0, 0, 88}); });
        world.RunFor(1s);
        // The finger stays down while the co-pilot fires, so all three weapons are used at full
        // speed.
        wolf.FingerDown(3, wolf.PointOf("Fire"));
        hawk.Hold("Fire", 1);
        hawk.Tap("Second gun");
        hawk.Hold("Fire", 2);
        wolf.FingerUp(3);
    }
    EXPECT_EQ(craft.CurrentArmor(), craft.MaxArmor());
    EXPECT_LT(gunship.Left(AttackWeaponBehaviour::Missiles), 8);
    EXPECT_LT(gunship.Pods().CurrentAmmo(), gunship.Pods().MaxRocketCount());

    hoverAt(pad + Vec3(0, 45, -60));
    LayOn(world, hawk, *gunship.Computer().weaponRotar, *gunship.Computer().ComputerCamera(), pad);
    hawk.Screenshot("helicopters/night_thermal");
    hawk.Tap("First gun");
    world.RunFor(300ms);
    hawk.Screenshot("helicopters/night_gun");
    wolf.Screenshot("helicopters/night_flight");
    gunship.pilot.ChangeView();
    gunship.pilot.ChangeView();
    wolf.Screenshot("helicopters/night_cockpit");

    // Just above the place where the craft first stood. The two seconds here must fill all three
    // magazines.
    hoverAt(pad + Vec3(0, 0.2f, 0));
    world.RunFor(1s);
    EXPECT_EQ(gunship.Pods().CurrentAmmo(), gunship.Pods().MaxRocketCount());
    EXPECT_EQ(gunship.Left(AttackWeaponBehaviour::Missiles), 8);
    EXPECT_EQ(gunship.Left(AttackWeaponBehaviour::Gun), 300);
}

}  // namespace
}  // namespace Testing
