/*
 * Fires vehicle guns and compares the blast with the aim, the rules and what other players see.
 * The usual path is to place the vehicle, lay the gun, fire once and wait for the explosion in a
 * given player's game. The tank test goes on in one game through shot, second gun, reloading and
 * the loss of the gunner, so its steps depend on their order. The others cover the howitzer's
 * range marker, a friend in the line of fire, and a wall closer than the muzzle.
 */
#include <algorithm>
#include <cmath>
#include <optional>

#include <fmt/format.h>

#include "engine/scene/scene.h"
#include "game/match/enemies/enemy_behaviour.h"
#include "game/match/ordnance/projectiles.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/match/vehicles/vehicle_calls.h"
#include "game/match/vehicles/vehicle_weapon_rotar.h"
#include "gun_crew.h"
#include "rules/user_tree.h"
#include "support/playtest/observations.h"
#include "support/playtest/range.h"
#include "support/playtest/yard.h"

namespace Testing {
namespace {

using namespace Engine;
using Kestrum::Morvask2::Explosion;
using Kestrum::Morvask2::Ballistic::Projectile;
using Kestrum::Morvask2::Vehicle::VehicleWeaponBehaviour;

constexpr int Car = 0;
constexpr int Tank = 33;
constexpr int SelfPropelledGun = 39;

/// Waits for the one blast of that game, and returns its place.
Vec3 BlastIn(Playtest& world, Player& player) {
    // The blast is looked up again after the wait, so it must still exist then. Asking a second
    // player's game about the same shot returns at once if the blast is there already.
    world.RunUntil([&] { return bool(player.Find<Explosion>()); }, 20s);
    return player.Find<Explosion>()->GetEntity().Position();
}

TEST(TurretJourney, Tank) {
    Range range;
    Playtest& world = range.world;
    Player& wolf = range.master;
    Player& hawk = range.Enter("hawk", Range::At(4, -60));
    GunCrew crew(world, wolf, hawk, Tank);
    crew.PutAt(Range::At(0, -50));
    const Entity& hull = crew.vehicle.GetEntity();
    const EnemyRef enemy = range.AddEnemy(Range::At(10, 50), 0);
    world.RunFor(500ms);
    hawk.Screenshot("turrets/tank_sight");
    crew.LayOn(ZoneOf(enemy, "Spine"));
    const Entity& muzzle = *crew.gun->weaponSettings.cannonBarrelPoint;
    for (Player* player : {&wolf, &hawk}) {
        AddBlock(*player, muzzle.Position() + 2.0f * muzzle.Forward(), Vec3(0.2f));  // below his sight
    }
    hawk.Screenshot("turrets/tank_aimed");

    hawk.Inside([&] {
        // Sends the fire call from the gunner's game with false details: first in the driver's
        // name from the true muzzle, then in his own name from 200 m above it. Neither may produce
        // a shell in either game.
        const auto pretend = [&](Player& shooter, Vec3 start) {
            crew.gun->pw->Call(Kestrum::Morvask2::VehicleCalls::TankGunFireSync, Online::Target::All,
                               SoldierOf(shooter, hawk)->onlinePlayer.pw->Id(), start, muzzle.Rotation());
        };
        pretend(wolf, muzzle.Position());
        pretend(hawk, muzzle.Position() + Vec3(0, 200, 0));
    });
    world.RunFor(300ms);
    EXPECT_FALSE(wolf.Find<Projectile>() || hawk.Find<Projectile>()) << "fired in another's name, or from elsewhere";

    const Quat atRest = hull.Rotation();
    float rocked = 0;             // degrees
    std::optional<float> beside;  // m from the bore to the tracer when it is first seen
    const Object watch;
    world.stepped.Add(&watch, [&] {
        // The angle between the hull's present and resting rotation, of which the largest over the
        // steps is kept. The resting one has to be copied before the shot.
        rocked = std::max(rocked, glm::degrees(glm::angle(hull.Rotation() * glm::conjugate(atRest))));
        if (const Ref<Projectile> shell = wolf.Find<Projectile>(); shell && !beside) {
            // The cross product with the unit vector of the bore leaves only the sideways
            // distance: a tracer 5 m along and 0.3 m off the line gives 0.3. It is taken once, at
            // the first sighting, before the drop of the shell counts.
            beside = glm::length(glm::cross(shell->tracer->Position() - muzzle.Position(), muzzle.Forward()));
        }
    });
    crew.FireOnce();
    hawk.Screenshot("turrets/tank_firing");
    for (const char* moment : {"firing_seen", "fired_seen"}) {
        ScreenshotFrom(wolf, hull.TransformPoint({-9, 3, 12}), hull.TransformPoint({0, 1.5f, 4}),
                       fmt::format("turrets/tank_{}", moment));
        world.RunFor(100ms);
    }
    EXPECT_LT(glm::distance(BlastIn(world, hawk), BlastIn(world, wolf)), 1);
    EXPECT_TRUE(hawk.Sees("Loading"));
    EXPECT_GT(rocked, 0.5f);
    // If the driver's game never showed the shell, there is no value here, and the exception fails
    // the test.
    EXPECT_LT(beside.value(), 0.6f) << "the shell is seen to leave the muzzle";
    world.RunUntil([&] { return !enemy || !enemy->IsAlive(); }, 1s);

    hawk.Tap("Second gun");
    // The main gun is still loading after its shot, so its count has to stay 0 while the second
    // gun fires. The heat proves that the second gun did fire.
    crew.HoldFire(1s);
    EXPECT_EQ(crew.Shells(), 0);
    EXPECT_TRUE(hawk.Sees("Ready")) << "the gun beside it is";
    EXPECT_GT(crew.gun->HeatValue(), 3);
    hawk.Screenshot("turrets/tank_coaxial");
    hawk.Tap("First gun");
    world.RunUntil([&] { return crew.Shells() == 1; }, 4s);
    const Path kills = Path(UserTree::LandVehicleKills) / Tank;
    world.RunUntil([&] { return StoredNumber(world, hawk, kills) == 1; }, 5s);

    // The gunner's game dies while his gun is being loaded, and the driver finds it ready.
    crew.FireOnce();
    world.RunFor(500ms);
    hawk.Kill();
    const VehicleWeaponBehaviour& gun = *crew.vehicle.seats.weaponBehaviours.front();
    EXPECT_EQ(gun.TankWeapons.front().currentAmmoInMag, 0);
    // Before the driver can take over, the gun must belong to his game and the gunner's soldier
    // must be gone from the seat.
    world.RunUntil([&] { return gun.pw->IsMine() && !gun.seatTransform->Child(0); }, 30s);
    wolf.Tap("Gunner seat");
    // Long enough for a whole load, which was allowed 4 seconds above.
    world.RunFor(5s);
    EXPECT_TRUE(wolf.Sees("Ready"));
    EXPECT_EQ(gun.TankWeapons.front().currentAmmoInMag, 1);
}

TEST(TurretJourney, Howitzer) {
    constexpr Vec3 Ground{0, 300, 0};
    Playtest world;
    MatchRoom room(world);
    Player& wolf = room.Enter("wolf");
    // The block is 1 m thick with its centre half a metre down, so its top lies exactly at the
    // ground height. It reaches 1000 m to each side, well past the longest range.
    AddBlock(wolf, Ground - Vec3(0, 0.5f, 0), {2000, 1, 2000});
    Driver gunner(world, wolf);
    VehicleBehaviour& howitzer = gunner.Call(SelfPropelledGun);
    gunner.GetIn(howitzer, "Drive");
    wolf.Inside([&] { howitzer.GetEntity().SetPose(Ground, Quat()); });
    wolf.Tap("Gunner seat");
    world.RunFor(2s);
    const VehicleWeaponBehaviour& gun = *gunner.Seat().CurrentVehicleWeapon();
    // Looked up afresh on each call, as the marker may be missing or inactive for a while after a
    // shot.
    const auto marker = [&] { return wolf.Inside([] { return FindEntity("Projectile Target"); }); };
    const auto range = [&] { return marker()->Position().z - Ground.z; };

    // The range grows up to an elevation of 45 degrees, and then shrinks.
    float farthest = 0;
    for (float elevation = 0; elevation <= 65; elevation += 2.5f) {
        // Negative values raise the barrel.
        gun.weaponRotar->_newY = -elevation;
        world.RunFor(400ms);
        EXPECT_NEAR(marker()->Position().y, Ground.y, 0.1f) << elevation;
        farthest = std::max(farthest, range());
    }
    EXPECT_NEAR(farthest, 600, 30);

    gun.weaponRotar->_newY = 0;
    world.RunFor(500ms);
    for (const float distance : {150.0f, 300.0f, 500.0f}) {
        // The distances ascend and the barrel is only ever raised, from level, so the search stays
        // on the flat side of the arc, where more elevation means more range.
        while (range() < distance) {
            gun.weaponRotar->_newY -= 0.25f;
            world.RunFor(100ms);
        }
        world.RunFor(500ms);
        const std::string shot = fmt::format("turrets/howitzer_{:.0f}", distance);
        wolf.Screenshot(shot);
        // Copied before firing, because the marker can't be relied on until the wait at the end of
        // the round has seen it active again.
        const Vec3 wanted = marker()->Position();
        wolf.FingerDown(3, wolf.PointOf("Fire"));
        world.RunFor(100ms);
        wolf.FingerUp(3);
        wolf.Screenshot(shot + "_firing");
        EXPECT_LT(glm::distance(BlastIn(world, wolf), wanted), 5);
        world.RunUntil([&] { return marker() && marker()->IsActive(); }, 10s);
    }
    wolf.Tap("Minimap");
    world.RunFor(1s);
    wolf.Screenshot("turrets/howitzer_map");
}

// The parameter says whether friendly fire is on.
class FriendsInTheWay : public testing::TestWithParam<bool> {};

TEST_P(FriendsInTheWay, AreHurtByShellsOnlyWithFriendlyFire) {
    Range range({}, {.friendlyFire = GetParam()});
    Playtest& world = range.world;
    GunCrew crew(world, range.master, range.Enter("hawk", Range::At(4, -60)), Tank);
    crew.PutAt(Range::At(0, -50));
    Player& crow = range.Enter("crow", Range::At(30, 0));
    Driver bystander(world, crow);
    VehicleBehaviour& car = bystander.Call(Car);
    bystander.GetIn(car, "Drive");
    world.RunUntil([&] { return car.IsMine(); }, 3s);
    // The car is moved only once it belongs to its driver's game, and is turned side on, 50 m in
    // front of the tank.
    crow.Inside([&] { car.GetEntity().SetPose(Range::At(0, 0), Euler(0, 90, 0)); });
    world.RunFor(2s);
    crew.LayOn(Range::At(0, 0) + Vec3(0, 1, 0));
    crew.FireOnce();
    const float burstAt = BlastIn(world, range.master).z - Range::At(0, 0).z;
    world.RunFor(1s);
    // With friendly fire the shell must burst within 3 m of the car; without it, it must pass and
    // burst elsewhere. A burst 1 m short suits only the first case, one 40 m behind only the
    // second.
    EXPECT_EQ(std::abs(burstAt) < 3, GetParam()) << burstAt;
    EXPECT_EQ(car.CurrentArmor() < car.MaxArmor(), GetParam());
    EXPECT_EQ(SoldierOf(crow)->GetCurrentHP() < 200, GetParam());
}

TEST(TurretJourney, ATankCannotFireThroughTheWallThatItsBarrelPokesInto) {
    constexpr float Wall = -45;  // between the bow and the muzzle
    Range range({{{0, 0, Wall}, {12, 6, 0.5f}}});
    GunCrew crew(range.world, range.master, range.Enter("hawk", Range::At(4, -60)), Tank);
    crew.PutAt(Range::At(0, -50));
    crew.FireOnce();
    // The muzzle is already beyond the wall, so a shell that simply started there would burst
    // farther on. The blast has to be at the wall itself.
    EXPECT_NEAR(BlastIn(range.world, range.master).z, Range::At(0, Wall).z, 1);
}

INSTANTIATE_TEST_SUITE_P(TurretJourney, FriendsInTheWay, testing::Bool());

}  // namespace
}  // namespace Testing
