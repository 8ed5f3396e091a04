/*
 * Follows vehicles from the moment they are called to their removal: driving, cameras, lamps,
 * dust, damage, doors and the sharing of seats. Each player runs a game of his own with his own
 * copy of a vehicle, and the tests compare these copies after giving the network time to carry the
 * news. Many conflicts are provoked on purpose, by delaying or cutting a connection so that two
 * games hold different truths for a while. The player who entered the room first then keeps a
 * contested seat, and every game has to end up with the same picture.
 */
#include <gtest/gtest.h>

#include "content/maps/maps.h"
#include "convoy.h"
#include "engine/audio/audio_mixer.h"
#include "engine/physics/character_controller.h"
#include "engine/physics/physics.h"
#include "engine/render/camera.h"
#include "engine/render/particles.h"
#include "engine/render/sky.h"
#include "engine/scene/scene.h"
#include "engine/ui/group.h"
#include "game/match/combat/shot_layers.h"
#include "game/match/ordnance/projectiles.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/match/soldier/player_camera.h"
#include "game/match/vehicles/vehicle_drive.h"
#include "game/match/vehicles/vehicle_visual_effects.h"
#include "game/match/vehicles/wheel_dust.h"
#include "rules/user_tree.h"
#include "support/playtest/observations.h"
#include "support/playtest/range.h"
#include "support/playtest/vehicle_steps.h"

namespace Testing {
namespace {

using namespace Engine;
using Kestrum::Morvask2::SceneryLayers;
using Kestrum::Morvask2::Player::PlayerBehaviour;
using Kestrum::Morvask2::Vehicle::WheelDust;
namespace GameLayers = Kestrum::Morvask2::GameLayers;

// These numbers are passed to Driver::Call. The tank is the same one that the sound tests use.
constexpr int FieldCar = 0;
constexpr int Tank = 33;

/// Takes a seat in the player's own game.
void SitDown(Player& player, const VehicleBehaviour& vehicle, int seat) {
    player.Inside([&] { CopyOf(vehicle, player)->VehicleEnterRequest(seat, *SoldierOf(player)); });
}

/// Lets two players take the same seat while one of them is cut off, and then joins their games again.
void BothSitDown(Playtest& world, const VehicleBehaviour& vehicle, int seat, Player& cutOff, Player& other) {
    world.network.Cut(cutOff.Name());
    for (Player* player : {&cutOff, &other}) {
        SitDown(*player, vehicle, seat);
    }
    world.RunFor(5s);
    world.network.Restore(cutOff.Name());
    world.RunFor(8s);
}

TEST(VehicleJourney, ADriveOutOfTheBaseAndBackOnFoot) {
    auto [world, room, wolf, hawk] = TwoPlayers();
    Driver driver(world, wolf);

    VehicleBehaviour& car = driver.Call(FieldCar);
    world.RunUntil([&] { return bool(CopyOf(car, hawk)); }, 3s);
    const VehicleRef seen = CopyOf(car, hawk);
    driver.GetIn(car, "Drive");
    EXPECT_TRUE(driver.Seat().IsDriver());
    wolf.Screenshot("vehicles/start");
    SoldierControls watcher(world, hawk);
    // Positions are given in the car's own space: 5 to the right, 0.5 up and 7 ahead, so the
    // pictures do not depend on where the car was parked.
    watcher.PlaceAt(car.GetEntity().TransformPoint({5, 0.5f, 7}));
    watcher.AimAt(car.GetEntity().TransformPoint({0, 1.2f, 0}));
    hawk.Screenshot("vehicles/seen_at_rest");
    watcher.PlaceAt(car.GetEntity().TransformPoint({-1.7f, 0.3f, 1.5f}));
    watcher.AimAt(car.GetEntity().TransformPoint({-0.4f, 1.3f, 0.3f}));
    hawk.Screenshot("vehicles/hands");
    watcher.PlaceAt(car.GetEntity().TransformPoint({5, 0.5f, 7}));
    watcher.AimAt(car.GetEntity().TransformPoint({0, 1.2f, 0}));

    const Vec3 start = car.GetEntity().Position();
    driver.Press({.throttle = 1});
    world.RunFor(300ms + world.network.LongestWay());
    // The burst is looked for on hawk's copy, which is why the wait includes the network way.
    EXPECT_GT(seen->GetEntity().FindDescendant("Exhaust burst")->Get<ParticleSystem>()->ParticleCount(), 0);
    ScreenshotFrom(hawk, seen->GetEntity().TransformPoint({3, 1.4f, -5}),
                   seen->GetEntity().TransformPoint({0, 0.7f, -2}), "vehicles/exhaust");
    world.RunUntil([&] { return glm::distance(car.GetEntity().Position(), start) > 12; }, 6s);
    wolf.Screenshot("vehicles/behind");
    EXPECT_GT(driver.Speed(), 15);
    hawk.Screenshot("vehicles/seen");
    // The distance the car covers before its position reaches the other game. Speed is in km/h, so
    // at 36 km/h and a delay of 0.1 s this is 10 m/s times 0.1 s, or 1 m. The copy may lag by that
    // much and 2 m more.
    const float untold = driver.Speed() / 3.6f * static_cast<float>(ToSeconds(world.network.LongestWay()));
    EXPECT_LT(glm::distance(seen->GetEntity().Position(), car.GetEntity().Position()), 2 + untold);
    EXPECT_TRUE(SoldierOf(wolf, hawk)->InVehicle());

    driver.Press({.brake = 1});
    // The car has to come almost to a halt first, because the brake pedal drives it backwards from
    // there.
    world.RunUntil([&] { return driver.Speed() < 1; }, 4s);
    driver.Press({.steer = 1, .brake = 1});
    world.RunFor(2s);
    EXPECT_LT(driver.Speed(), -5) << "the same pedal reverses";
    driver.Press({});

    driver.ChangeView();
    wolf.Screenshot("vehicles/round");
    driver.ChangeView();
    wolf.Screenshot("vehicles/inside");
    EXPECT_EQ(wolf.GetApp().Shared<AudioMixer>().GetFloat("ExteriorLowpassWet"), 0) << "the cabin muffles the outside";
    // A drag inside the cabin turns the driver's head, here down towards the dashboard.
    wolf.DragAt({700, 400}, {700, 300});
    world.RunFor(500ms);
    wolf.Screenshot("vehicles/looking_down");
    driver.ChangeView();
    EXPECT_FALSE(wolf.CanTap("Emotes")) << "whoever is seated stays so";

    driver.GetOut();
    EXPECT_FALSE(SoldierOf(wolf)->InVehicle());
    // Without a driver the car must stay where it was left, and after two seconds both games must
    // agree on the place within 5 cm.
    const Vec3 stopped = car.GetEntity().Position();
    world.RunFor(2s);
    wolf.Screenshot("vehicles/out");
    EXPECT_LT(glm::distance(car.GetEntity().Position(), stopped), 0.05f);
    EXPECT_FALSE(SoldierOf(wolf, hawk)->InVehicle());
    EXPECT_LT(glm::distance(seen->GetEntity().Position(), car.GetEntity().Position()), 0.05f);

    // The soldier's camera turns round him, and must not look out of the car's windows.
    const Bounds cabin{{-0.7f, 1, -1.8f}, {0.7f, 1.8f, 0.6f}};
    SoldierControls hands(world, wolf);
    // Eighteen turns of 20 degrees make a full circle.
    for (int turn = 0; turn < 18; ++turn) {
        hands.Turn({20, 0});
        // The camera's position is taken back into the car's space, where the cabin is a plain box
        // along the axes.
        const Vec3 eye = SoldierOf(wolf)->currentActiveCamera->GetEntity().Position();
        EXPECT_FALSE(cabin.Contains(car.GetEntity().InverseTransformPoint(eye))) << "after " << turn << " turns";
    }
}

TEST(VehicleJourney, NobodyBehindATruckLooksOutOfItsTilt) {
    // The space under the truck's cover, in the truck's own coordinates.
    const Bounds tilt{{-1, 1.3f, -2.9f}, {1, 2.7f, -0.2f}};
    Playtest world;
    Player& wolf = MatchRoom(world).Enter("wolf");
    Driver driver(world, wolf);
    const VehicleBehaviour& truck = driver.Call(1);
    // He stands 0.6 behind the rear end of the cover, at -3.5, with hardly any room for a camera
    // between his back and the truck.
    SoldierControls(world, wolf).PlaceAt(truck.GetEntity().TransformPoint({0.3f, 0, tilt.min.z - 0.6f}));
    const auto soldier = SoldierOf(wolf);
    for (float yaw = 0; yaw < 360; yaw += 15) {
        wolf.Inside([&] { soldier->playerCompoments.playerCameraScript->LookAlong(yaw); });
        // The camera needs a frame or two to follow the new direction before its position means
        // anything.
        world.RunFor(2 * world.frameTime);
        const Vec3 eye = soldier->currentActiveCamera->GetEntity().Position();
        EXPECT_FALSE(tilt.Contains(truck.GetEntity().InverseTransformPoint(eye))) << yaw;
    }
}

TEST(VehicleJourney, LampsShowTheWayAtNightAndOthersSeeThem) {
    auto [world, room, wolf, hawk] = TwoPlayers({.startTime = 4});
    Driver driver(world, wolf);
    VehicleBehaviour& car = driver.Call(FieldCar);
    driver.GetIn(car, "Drive");
    wolf.Tap("Lights");
    wolf.Tap("Both signals");
    const VehicleRef seen = CopyOf(car, hawk);
    // The lamps are read from hawk's copy, so the wait below ends only when both switches have
    // reached the other game.
    const auto& lamps = *seen->compoments.vehicleVisualEffect;
    world.RunUntil([&] { return lamps.MainLightsIsOn() && lamps.SignalIndex() == 3; }, 2s);
    world.RunFor(1s);
    wolf.Screenshot("vehicles/night");
    const Entity& root = car.GetEntity();
    ScreenshotFrom(hawk, root.TransformPoint({4, 1.8f, 8}), root.TransformPoint({0, 1, 0}), "vehicles/night_front");
    // The car gets moving first. Braking at rest would drive it backwards instead of slowing it.
    driver.Press({.throttle = 1});
    world.RunFor(1s);
    driver.Press({.brake = 1});
    world.RunFor(300ms);
    ScreenshotFrom(hawk, root.TransformPoint({-3, 1.8f, -7}), root.TransformPoint({0, 1, 0}), "vehicles/night_brakes");
    driver.ChangeView();
    wolf.Screenshot("vehicles/night_round");
    driver.ChangeView();
    wolf.Screenshot("vehicles/night_inside");
}

TEST(VehicleJourney, ItRaisesDustFromDrySoilSprayFromWetAndNothingFromDryConcrete) {
    // One kind of ground and wetness, with what the wheels are expected to throw up there.
    struct Case {
        const char* ground;
        float wetness;
        bool dust;
        bool spray;
    };
    for (const auto& [ground, wetness, dust, spray] :
         {Case{"Dirt", 0, true, false}, Case{"Dirt", 1, false, true}, Case{"Concrete", 0, false, false}}) {
        Range range({{{0, 0, 0}, {12, 0.1f, 110}, GameLayers::DEFAULT, 0, ground}});
        Player& hawk = range.Enter("hawk", Range::At(15, 0));
        Driver driver(range.world, range.master);
        VehicleBehaviour& car = driver.Call(FieldCar);
        driver.GetIn(car, "Drive");
        range.master.Inside([&] { car.GetEntity().SetPose(Range::At(0, -50) + Vec3(0, 0.3f, 0), Quat()); });
        range.world.RunFor(1s);
        // Each game has its own sky, so the wetness has to be set in both, or the copy would raise
        // dust on ground that is wet for the driver.
        for (Player* player : {&range.master, &hawk}) {
            player->Inside([&] { FindComponent<Sky>()->wetness = wetness; });
        }
        driver.Press({.throttle = 1});
        range.world.RunFor(5s);
        for (Player* player : {&range.master, &hawk}) {
            player->Inside([&] {
                // The emitters are checked in the driver's game and on the bystander's copy, which
                // has to work out the same effect for itself.
                const auto trails = CopyOf(car, *player)->GetEntity().GetAllInChildren<WheelDust>();
                EXPECT_EQ(trails.size(), 2u);
                for (const Ref<WheelDust>& trail : trails) {
                    // The comparison works both ways: missing dust fails where it is expected, and
                    // a single particle fails where it is not.
                    EXPECT_EQ(trail->offroadDustEmitter->ParticleCount() > 0, dust) << ground << ' ' << wetness;
                    EXPECT_EQ(trail->sprayEmitter->ParticleCount() > 0, spray) << ground << ' ' << wetness;
                }
            });
        }
    }
}

/// A driver on the range who looks at his vehicle from behind.
struct ViewFromOutside {
    explicit ViewFromOutside(std::vector<Obstacle> obstacles, int vehicleId = FieldCar, float east = 0)
        : range(std::move(obstacles)), driver(range.world, range.master), vehicle(driver.Call(vehicleId)) {
        driver.GetIn(vehicle, "Drive");
        // The vehicle is put 50 m south of the middle with its front to the north. Obstacles
        // further south than that therefore stand behind it, where the camera is.
        range.master.Inside([&] { vehicle.GetEntity().SetPose(Range::At(east, -50), Quat()); });
    }

    Vec3 Lens() const { return vehicle.GetEntity().GetInChildren<Camera>()->GetEntity().Position(); }
    /// Calls `look` in both views, once the camera has settled.
    void InBothViews(const std::function<void(std::string_view view)>& look) {
        // A driver starts in the view from behind. The change after the second call leads on into
        // the cabin, so this can be run only once for each vehicle.
        for (const char* view : {"behind", "round"}) {
            // The camera glides to its place, and four seconds let it come to rest.
            range.world.RunFor(4s);
            look(view);
            driver.ChangeView();
        }
    }

    Range range;
    Driver driver;
    VehicleBehaviour& vehicle;
};

TEST(VehicleJourney, FromOutsideItIsSeenOverAWallAndBeforeALattice) {
    // The lattice is in a layer that rays usually pass, so that layer is added here. Otherwise an
    // obscured view would go unnoticed.
    constexpr LayerMask Seen = SceneryLayers | MaskOf(GameLayers::IGNORE_RAYCAST);
    const Obstacle wall{{0, 0, -53}, {12, 2.4f, 0.3f}};
    const Obstacle lattice{{0, 0, -55.5f}, {3, 6, 3}, GameLayers::IGNORE_RAYCAST};
    for (const Obstacle& behind : {wall, lattice}) {
        ViewFromOutside outside({behind});
        outside.InBothViews([&](std::string_view view) {
            outside.range.master.Inside([&] {
                const Vec3 body = outside.vehicle.GetEntity().TransformPoint({0, 1, 0});
                // The ray runs from the lens to a point 1 m above the vehicle's origin. The first
                // thing it meets must be the vehicle itself, as anything else would stand in the
                // picture.
                const auto hit = Physics::Raycast({outside.Lens(), body - outside.Lens()}, Infinity, {.layers = Seen});
                ASSERT_TRUE(hit);
                EXPECT_EQ(hit->GetEntity().Layer(), GameLayers::VEHICLE) << view << ", " << behind.size.y << " m high";
            });
        });
    }
}

// The foot of the tower stands 5 m behind the car and its deck is more than 7 m up. A camera that
// climbed over the foot could end on the deck.
TEST(VehicleJourney, BeforeATowerItIsSeenFromTheSideAndNotFromItsDeck) {
    const Obstacle foot{{0, 0, -55}, {2, 3, 2}};
    const Obstacle roof{{0, 7.6f, -58.5f}, {3, 0.2f, 3}};
    ViewFromOutside outside({foot, roof});
    outside.range.world.RunFor(4s);
    const Vec3 lens = outside.Lens() - outside.vehicle.GetEntity().Position();
    // The lens has to stay low and still keep its distance, so neither a climb nor a view from
    // right at the car will do.
    EXPECT_LT(lens.y, 5);
    EXPECT_GT(glm::length(lens), 6);
}

TEST(VehicleJourney, TheViewStaysOnATanksSideOfAWallButNotOfAPost) {
    constexpr float Behind = -58;  // m north
    // A wide wall has to hold the camera back, whereas a narrow post may stand between it and the
    // tank.
    for (const float width : {12.0f, 0.4f}) {
        ViewFromOutside outside({{{0, 0, Behind}, {width, 3.2f, 0.4f}}}, Tank);
        outside.InBothViews([&](std::string_view view) {
            // The lens is on the tank's side if it lies further north than the obstacle. That must
            // be so at a width of 12 m and must not be so at 0.4 m.
            EXPECT_EQ(outside.Lens().z > Range::At(0, Behind).z, width > 1) << view << ", " << width << " m wide";
        });
    }
}

TEST(VehicleJourney, APostThatPassesBehindItDoesNotJerkTheView) {
    ViewFromOutside outside({{{0, 0, -55}, {0.4f, 8, 0.4f}}}, FieldCar, -8);
    outside.range.world.RunFor(2s);
    outside.driver.ChangeView();
    // Measured from the car, so the car's own movement drops out and only a jump of the camera
    // remains.
    const auto distance = [&] { return glm::distance(outside.Lens(), outside.vehicle.GetEntity().Position()); };
    float last = distance();
    // In 1.6 s the car goes from 8 m west to 8 m east, at 10 m/s. The post 5 m behind its path
    // crosses the view at about half time.
    Watch(outside.range.world, outside.range.master, 1.6, [&](float passed) {
        // The distance is compared before the car is moved on, so each check covers the camera's
        // move since the previous frame.
        EXPECT_LT(std::abs(distance() - last), 0.8f) << passed;
        last = distance();
        outside.vehicle.GetEntity().SetPose(Range::At(-8 + 10 * passed, -50), Quat());
    });
}

TEST(VehicleJourney, ATankRunsOverAnEnemyAndItsDriverIsPaidOnce) {
    Range range;
    Player& wolf = range.master;
    Driver driver(range.world, wolf);
    VehicleBehaviour& tank = driver.Call(Tank);
    driver.GetIn(tank, "Drive");
    wolf.Inside([&] { tank.GetEntity().SetPose(Range::At(0, -50), Quat()); });
    // The enemy stands half a metre off the middle of the tank's path, with 35 m for the tank to
    // gain speed.
    const EnemyRef enemy = range.AddEnemy(Range::At(0.5f, -15), 0);
    const int before = StoredNumber(range.world, wolf, UserTree::Experience);
    driver.Press({.throttle = 1});
    range.TimeUntil([&] { return !enemy || !enemy->IsAlive(); });
    EXPECT_GT(driver.Speed(), 15) << "no figure slows it";
    driver.Press({.brake = 1});
    range.world.RunFor(2s);
    wolf.Screenshot("vehicles/tank");
    // Two seconds let the reward reach the store. Five seconds later the sum must still be the
    // same, which rules out a second payment for the same enemy.
    const int paid = StoredNumber(range.world, wolf, UserTree::Experience) - before;
    EXPECT_GT(paid, 0);
    range.world.RunFor(5s);
    EXPECT_EQ(StoredNumber(range.world, wolf, UserTree::Experience) - before, paid);
    EXPECT_EQ(tank.CurrentArmor(), tank.MaxArmor());
}

TEST(VehicleJourney, GuardsKeepTheirRocketsForArmour) {
    constexpr int ArmouredCar = 4;
    for (const int vehicle : {FieldCar, ArmouredCar}) {
        Range range;
        Driver driver(range.world, range.master);
        VehicleBehaviour& target = driver.Call(vehicle);
        driver.GetIn(target, "Drive");
        range.master.Inside([&] { target.GetEntity().SetPose(Range::At(0, 30), Euler(0, 90, 0)); });
        range.AddEnemy(Range::At(0, 0), 0, Range::EnemyType::Guard, true);
        // A loss of more than 50 tells a rocket's strike from the small damage of other fire.
        const auto isStruck = [&] { return target.CurrentArmor() < target.MaxArmor() - 50; };
        if (vehicle == FieldCar) {
            // For the light car the guard must not fire at all in this time. The 45 seconds are
            // longer than the launcher takes to get ready, so the wait really gives him the
            // chance.
            EXPECT_FALSE(range.world.RunAtMost(isStruck, 45s)) << "the launcher is ready after 30 s";
        } else {
            range.TimeUntil(isStruck);
            EXPECT_FALSE(target.IsExploded()) << "armour stands one hit";
            range.master.Screenshot("vehicles/struck");
        }
    }
}

TEST(VehicleJourney, ARifleAtItsDoorStrikesTheArmourAndNotTheDriver) {
    constexpr int ArmouredCar = 4;
    Range range;
    Driver driver(range.world, range.master);
    VehicleBehaviour& car = driver.Call(ArmouredCar);
    driver.GetIn(car, "Drive");
    range.master.Inside([&] { car.GetEntity().SetPose(Range::At(0, 0), Quat()); });
    // The enemy stands 2 m to the left of the car's middle and faces it, so his bullets meet the
    // door from close by.
    range.AddEnemy(Range::At(-2, 0.3f), 90);
    range.world.RunFor(6s);
    EXPECT_LT(car.CurrentArmor(), car.MaxArmor());
    // Armour is lost, but the driver's health has to be untouched.
    EXPECT_EQ(range.hands.Soldier().GetCurrentHP(), range.hands.Soldier().GetMaxHP());
}

TEST(VehicleJourney, ARocketStrikesTheGunnerWhoStandsInTheOpen) {
    constexpr int GunTruck = 14;
    Range range;
    Driver gunner(range.world, range.master);
    VehicleBehaviour& truck = gunner.Call(GunTruck);
    gunner.GetIn(truck, "Drive");
    range.master.Inside([&] { truck.GetEntity().SetPose(Range::At(0, 20), Euler(0, 90, 0)); });
    range.master.Tap("Gunner seat");
    range.AddEnemy(Range::At(0, 0), 0, Range::EnemyType::Guard, true);
    // Waits first for a rocket to exist at all, and then leaves it little more than a second to
    // reach the truck 20 m away.
    range.world.RunUntil([&] { return bool(range.master.Find<Kestrum::Morvask2::Ballistic::Rocket>()); }, 20s);
    range.world.RunUntil([&] { return truck.CurrentArmor() < truck.MaxArmor() - 50; },
                         1s + range.world.network.LongestWay());
}

TEST(VehicleJourney, DamageSlowsAndDestroysItWithEveryoneAboard) {
    auto [world, room, wolf, hawk] = TwoPlayers();
    Driver driver(world, wolf);
    Driver passenger(world, hawk);
    VehicleBehaviour& car = driver.Call(FieldCar);
    driver.GetIn(car, "Drive");
    const VehicleRef seen = CopyOf(car, hawk);
    passenger.GetIn(*seen, "Get in");
    // A passenger who gets in first is given the commander's seat.
    EXPECT_EQ(passenger.Seat().CurrentSeatNumber(), SoldierSeat::Commander);
    world.RunUntil([&] { return SoldierOf(hawk, wolf)->InVehicle(); }, 2s);

    // Takes a share of the full armour, not of what is left. After 0.8 a fifth remains, and a
    // further call with 1 empties it in any case.
    const auto hurt = [&](float share) { wolf.Inside([&] { car.AddArmor(-share * car.MaxArmor()); }); };
    hurt(0.8f);
    world.RunUntil([&] { return seen->IsDamaged(); }, 2s);
    driver.Press({.throttle = 1});
    world.RunFor(3s);
    // With a fifth of its armour the car reaches only a fifth of 120 km/h, so 24, give or take 3.
    EXPECT_NEAR(driver.Speed(), 0.2f * 120, 3);
    wolf.Screenshot("vehicles/damaged");
    driver.Press({.brake = 1});
    world.RunUntil([&] { return driver.Speed() < 1; }, 3s);
    driver.Press({});
    const Content::Maps::Volume workshop = Content::Maps::PrepareMap(Content::Maps::MapId::Marusha).repairZones.at(0);
    wolf.Inside([&] { car.GetEntity().SetPose(workshop.center + Vec3(0, 0.3f, 0), Euler(0, workshop.yaw, 0)); });
    // Standing in the repair zone is enough to mend the car, and the passenger's copy must learn
    // of it too.
    world.RunUntil([&] { return !car.IsDamaged() && !seen->IsDamaged(); }, 6s);

    hurt(1);
    world.RunUntil([&] { return seen->IsExploded(); }, 2s);
    EXPECT_TRUE(car.IsExploded());
    EXPECT_FALSE(SoldierOf(wolf)->IsAlive() || SoldierOf(hawk)->IsAlive());
    world.RunFor(1s);
    wolf.Screenshot("vehicles/wreck");
    for (Player* player : {&wolf, &hawk}) {
        // Both died with the car. Each has to rise again, and on foot, not in the seat he died in.
        world.RunUntil([&] { return SoldierOf(*player)->IsAlive(); }, 20s);
        EXPECT_FALSE(SoldierOf(*player)->InVehicle());
    }
    world.RunUntil([&] { return wolf.FindAll<VehicleBehaviour>().empty() && hawk.FindAll<VehicleBehaviour>().empty(); },
                   20s);
    world.RunFor(1s);
    wolf.Screenshot("vehicles/after_the_wreck");
    // A further call shows that the lost car no longer stops its owner from having a new one.
    driver.Call(FieldCar);
}

TEST(VehicleJourney, AWreckGoesThoughItsMasterVanishes) {
    auto [world, room, wolf, hawk] = TwoPlayers();
    Driver driver(world, wolf);
    VehicleBehaviour& car = driver.Call(FieldCar);
    const VehicleRef seen = CopyOf(car, hawk);
    SoldierControls(world, hawk).PlaceAt(seen->seats.exitPosition[0]->Position());
    // Makes sure that the button is offered while the car is whole, so its absence at the wreck
    // means something.
    world.RunUntil([&] { return hawk.CanTap("Drive"); }, 2s);
    wolf.Inside([&] { car.AddArmor(-car.MaxArmor()); });
    world.RunFor(13s);
    EXPECT_TRUE(seen->IsExploded() && SoldierOf(hawk)->IsAlive());
    EXPECT_FALSE(hawk.Sees("Drive"));
    // Wolf's game controlled the wreck and now ends without a farewell. The one that is left has
    // to take over and clear it away.
    wolf.Kill();
    world.RunUntil([&] { return hawk.FindAll<VehicleBehaviour>().empty(); }, 40s);
}

TEST(VehicleJourney, ANewDriverIsNoRepair) {
    auto [world, room, wolf, hawk] = TwoPlayers();
    Driver owner(world, wolf);
    Driver guest(world, hawk);
    VehicleBehaviour& car = owner.Call(FieldCar);
    wolf.Inside([&] { car.AddArmor(-10.2f); });  // The stream rounds the rest of the armour up.
    world.RunFor(1s);
    int repairs = 0;
    // Counts in the first owner's game. With 100 points, 89.8 would be left and streamed as 90.
    // Once the guest controls the car, that 90 comes back and must not pass for a repair.
    car.ArmourRose.Add(nullptr, [&] { ++repairs; });
    guest.GetIn(*CopyOf(car, hawk), "Drive");
    world.RunFor(1s);
    // Control has to have changed hands, or the count of zero would say nothing about a new
    // driver.
    EXPECT_FALSE(car.IsMine());
    EXPECT_EQ(repairs, 0);
}

TEST(VehicleJourney, WhoeverDiesBetweenTwoSeatsComesBackOutOfTheDark) {
    Playtest world;
    Player& wolf = MatchRoom(world).Enter("wolf");
    Driver driver(world, wolf);
    VehicleBehaviour& car = driver.Call(FieldCar);
    PlayerBehaviour& soldier = *SoldierOf(wolf);
    // The black picture that covers the view while a seat is changed, and also after a death.
    const Ui::Group& black = *soldier.playerCompoments.playerCameraScript->blackCanvas;
    // The three ways to be between seats: getting in, moving to another seat and getting out.
    const std::function<void()> changes[] = {
        [&] { car.VehicleEnterRequest(SoldierSeat::Driver, soldier); },
        [&] { driver.Seat().ChangeSeatButtonEvent(SoldierSeat::SeatButton::Commander); },
        [&] { driver.Seat().OnVehicleExitRequest(); },
    };
    for (const auto& change : changes) {
        // The first change is the getting in itself and starts from outside. The others need a
        // driver who is already seated.
        if (&change != changes) {
            driver.GetIn(car, "Drive");
        }
        wolf.Inside(change);
        // A tenth of a second falls into the middle of the change, so the death and the change
        // both have a hold on the black picture.
        world.RunFor(100ms);
        wolf.Inside([&] { soldier.DecreaseHP(PlayerBehaviour::MaxHP); });
        world.RunFor(4500ms);
        EXPECT_FALSE(soldier.IsAlive());
        // Still fully dark shortly before he rises. The change he died in must not lift the black
        // early.
        EXPECT_EQ(black.Alpha(), 1);
        world.RunUntil([&] { return soldier.IsAlive(); }, 2s);
        world.RunFor(1s);
        EXPECT_EQ(black.Alpha(), 0);
        EXPECT_FALSE(soldier.InVehicle());
    }
}

TEST(VehicleJourney, NobodyGetsOutIntoTheHarbour) {
    constexpr Vec3 Quay{164, 2.2f, 4};  // The driver's door is over the water.
    Seaside sea(&Driver::Call, FieldCar);
    sea.MoveTo(Quay + Vec3(0, 0.3f, 0), 180);
    sea.world.RunFor(2s);
    sea.driver.GetOut();
    // His height tells where he ended up: at most 0.2 from the quay's surface, and not down in the
    // water.
    EXPECT_NEAR(SoldierOf(sea.wolf)->playerObject->Position().y, Quay.y, 0.2f);
}

TEST(VehicleJourney, TwoWhoUseOneDoorAtOnceDoNotPushEachOtherToTheEdgeOfAQuay) {
    constexpr int GunTruck = 14;
    constexpr Vec3 Quay{162.5f, 2.2f, 4};  // The edge is a metre from the driver's door.
    auto [world, room, wolf, hawk] = TwoPlayers({.map = 2});
    // The slow connection lets both leave before either knows that the other is doing so.
    world.network.SetConditions({.delay = 150ms});
    Driver driver(world, wolf);
    VehicleBehaviour& truck = driver.Call(GunTruck);
    driver.GetIn(truck, "Drive");
    // He takes a passenger's seat first and moves to the gun from there a second later.
    SitDown(hawk, truck, SoldierSeat::Commander);
    world.RunFor(1s);
    hawk.Tap("Gunner seat");
    wolf.Inside([&] { truck.GetEntity().SetPose(Quay + Vec3(0, 0.3f, 0), Euler(0, 180, 0)); });
    world.RunFor(2s);
    for (Player* player : {&wolf, &hawk}) {
        player->Tap("Leave vehicle");
    }
    world.RunFor(3s);
    for (Player* player : {&wolf, &hawk}) {
        EXPECT_FALSE(SoldierOf(*player)->InVehicle());
        // The truck is turned round, so its driver's door faces the edge, at a greater x. A push
        // outwards would show as an x beyond the door.
        EXPECT_LT(SoldierOf(*player)->playerObject->Position().x, truck.seats.exitPosition[0]->Position().x + 0.3f)
            << player->Name();
    }
}

TEST(VehicleJourney, AWholeCrewThatUsesOneDoorAtOnceStaysBesideIt) {
    constexpr int Raider = 17;
    constexpr Vec3 Jetty{189, 1.2f, -184.9f};  // The jetty ends three metres ahead of the only door over it.
    auto [world, room, wolf, hawk] = TwoPlayers({.map = 2});
    Player& lynx = room.Enter("lynx");
    world.network.SetConditions({.delay = 150ms});
    Driver driver(world, wolf);
    VehicleBehaviour& car = driver.Call(Raider);
    driver.GetIn(car, "Drive");
    for (Player* player : {&hawk, &lynx}) {
        SitDown(*player, car, SoldierSeat::Commander);
        // A second between the two lets the first be seated everywhere. The second then asks for
        // the same seat and has to be given another.
        world.RunFor(1s);
    }
    wolf.Inside([&] { car.GetEntity().SetPose(Jetty + Vec3(0, 0.3f, 0), Quat()); });
    world.RunFor(2s);
    for (Player* player : {&wolf, &hawk, &lynx}) {
        player->Tap("Leave vehicle");
        // The taps are 50 ms apart, less than the delay of 150 ms, so nobody knows yet that the
        // place at the door is being used.
        world.RunFor(50ms);
    }
    world.RunFor(4s);
    for (Player* player : {&wolf, &hawk, &lynx}) {
        EXPECT_FALSE(SoldierOf(*player)->InVehicle());
        const Vec3 place = SoldierOf(*player)->playerObject->Position();
        // All three must stand within 2 m of the door, closer than the end of the jetty.
        EXPECT_LT(glm::distance(place, car.seats.exitPosition[0]->Position()), 2) << player->Name();
    }
}

TEST(VehicleJourney, NobodyGivesWayAtADoorWhileDeepWaterIsBesideHim) {
    constexpr Vec3 QuayEdge{165, 2.2f, 4};
    auto [world, room, wolf, hawk] = TwoPlayers({.map = 2});
    Driver driver(world, wolf);
    VehicleBehaviour& car = driver.Call(FieldCar);
    driver.GetIn(car, "Drive");
    SitDown(hawk, car, SoldierSeat::Commander);
    world.RunFor(1s);
    for (Player* player : {&wolf, &hawk}) {
        player->Tap("Leave vehicle");
    }
    // Waits for the two views that take longest, including hawk's picture of wolf, before anyone
    // is moved.
    world.RunUntil([&] { return !SoldierOf(wolf, hawk)->InVehicle() && !SoldierOf(hawk)->InVehicle(); }, 3s);
    // Puts both there, as if a third player had pushed them.
    for (Player* player : {&wolf, &hawk}) {
        // Wolf stands 0.2 inland and hawk right at the edge, so their bodies overlap and one of
        // them would have to step aside.
        const float inland = player == &wolf ? 0.2f : 0;
        player->Inside([&] { SoldierOf(*player)->SetPosition(QuayEdge - Axis::Right * inland); });
    }
    world.RunFor(2s);
    // Hawk would normally be the one to give way, but here that means falling into the water. He
    // must still be at the height of the quay.
    EXPECT_NEAR(SoldierOf(hawk)->playerObject->Position().y, QuayEdge.y, 0.2f) << "he came to the room last";
}

TEST(VehicleJourney, TwoShareItAndTheWheelPassesOn) {
    auto [world, room, wolf, hawk] = TwoPlayers();
    Driver first(world, wolf);
    Driver second(world, hawk);
    VehicleBehaviour& car = first.Call(FieldCar);
    const VehicleRef seen = CopyOf(car, hawk);

    // Both want to drive in the same moment.
    for (Player* player : {&wolf, &hawk}) {
        // One stands at the first door and the other at the second, so both are offered the wheel.
        SoldierControls(world, *player).PlaceAt(car.seats.exitPosition[player == &wolf ? 0 : 1]->Position());
    }
    world.RunUntil([&] { return wolf.CanTap("Drive") && hawk.CanTap("Drive"); }, 2s);
    // The two requests are made in the same step, so each game sees a free seat when it asks.
    SitDown(wolf, car, SoldierSeat::Driver);
    SitDown(hawk, car, SoldierSeat::Driver);
    hawk.WaitToSee("seat is taken", 3s);
    world.RunFor(4s);
    EXPECT_TRUE(first.Seat().IsDriver());
    EXPECT_FALSE(second.Seat().CurrentVehicleBehaviour()) << "the one who came to the room last gets out";
    EXPECT_TRUE(hawk.Sees("Get in") && !hawk.Sees("Drive")) << "the wheel is taken";

    second.GetIn(*seen, "Get in");
    // Asking for the wheel from inside the car must be refused just as it is from the door.
    hawk.Tap("Driver seat");
    hawk.WaitToSee("seat is taken", 1s);
    Player& lynx = room.Enter("lynx", {.touchControls = false});
    // Lynx enters when both are already seated and has to learn it from the state of the match,
    // not from having seen it happen.
    world.RunUntil([&] { return SoldierOf(wolf, lynx)->InVehicle() && SoldierOf(hawk, lynx)->InVehicle(); }, 3s);
    EXPECT_FALSE(SoldierOf(wolf, lynx)->characterController->IsEnabled()) << "it would push the car about";
    EXPECT_FALSE(SoldierOf(wolf, lynx)->playerBody.BackpackRoot->IsActiveSelf()) << "the seat has no room for it";
    SoldierControls onlooker(world, lynx);
    // The place is kept so that lynx can go back there and is out of the way when the car drives
    // off.
    const Vec3 base = onlooker.Position();
    onlooker.PlaceAt(CopyOf(car, lynx)->seats.exitPosition[0]->Position());
    EXPECT_TRUE(lynx.Sees("Get in") && !lynx.Sees("Drive")) << "nor is it offered to a keyboard";
    onlooker.PlaceAt(base);

    first.Press({.throttle = 1});
    world.RunFor(1500ms);
    // The driver's game ends at full throttle. Neither the throttle nor the occupied seat may
    // remain behind.
    wolf.Kill();
    // The seat becomes free only when the others notice that wolf is gone, which can take many
    // seconds.
    world.RunUntil([&] { return hawk.Inside([&] { return !seen->IsSeatFull(SoldierSeat::Driver); }); }, 20s);
    world.RunFor(4s);
    EXPECT_LT(std::abs(second.Speed()), 0.5f) << "nobody drives on";
    hawk.Inside([&] { second.Seat().ChangeSeatButtonEvent(SoldierSeat::SeatButton::Driver); });
    world.RunFor(2s);
    // With the seat the control of the car must pass over as well, or hawk's pedals would have no
    // effect.
    EXPECT_TRUE(second.Seat().IsDriver() && seen->IsMine());
    second.Press({.brake = 1});
    world.RunFor(2s);
    EXPECT_LT(second.Speed(), -5);
    second.GetOut();
    // The player who called the car has left and now nobody sits in it, so it has to disappear by
    // itself.
    world.RunUntil([&] { return hawk.FindAll<VehicleBehaviour>().empty(); }, 15s);
}

TEST(VehicleJourney, NoSeatIsSharedHoweverLateTheNewsOfItComes) {
    auto [world, room, wolf, hawk] = TwoPlayers();
    Driver first(world, wolf);
    VehicleBehaviour& car = first.Call(FieldCar);
    world.network.SetConditions({.delay = 500ms});
    SitDown(hawk, car, SoldierSeat::Driver);
    world.RunFor(950ms);
    // Wolf asks nearly a second after hawk and still has to win. What counts is who entered the
    // room first, not who sat down first.
    SitDown(wolf, car, SoldierSeat::Driver);
    // Looks at both soldiers through both games, because a conflict may be settled in one and
    // linger in the other.
    const auto expectWolfAlone = [&] {
        for (Player* viewer : {&wolf, &hawk}) {
            EXPECT_TRUE(SoldierOf(wolf, *viewer)->InVehicle());
            EXPECT_FALSE(SoldierOf(hawk, *viewer)->InVehicle()) << "he came to the room last";
        }
        EXPECT_TRUE(car.IsMine());
    };
    world.RunFor(8s);
    expectWolfAlone();

    first.GetOut();
    world.RunFor(2s);
    BothSitDown(world, car, SoldierSeat::Driver, hawk, wolf);
    expectWolfAlone();

    first.GetOut();
    Driver second(world, hawk);
    // This time hawk called the vehicle himself, which must not give him a better claim to its
    // seat.
    const VehicleBehaviour& tank = second.Call(Tank);
    world.RunFor(2s);
    BothSitDown(world, tank, SoldierSeat::Commander, hawk, wolf);
    expectWolfAlone();
}

TEST(VehicleJourney, FriendsWhoTakeSeatsAtOnceAllHaveOne) {
    auto [world, room, wolf, hawk] = TwoPlayers();
    Player& lynx = room.Enter("lynx");
    Driver driver(world, wolf);
    VehicleBehaviour& car = driver.Call(FieldCar);
    driver.GetIn(car, "Drive");
    // Collects the seat numbers in the order wolf, hawk, lynx, after giving every request time to
    // go there and back.
    const auto seats = [&] {
        world.RunFor(2s + 2 * world.network.LongestWay());
        std::vector<int> taken;
        for (Player* player : {&wolf, &hawk, &lynx}) {
            EXPECT_TRUE(SoldierOf(*player)->InVehicle()) << player->Name();
            taken.push_back(SoldierSeat::Of(*SoldierOf(*player)).CurrentSeatNumber());
        }
        return taken;
    };
    // Wolf keeps the wheel. In the first round the other two are not seated yet, so the request
    // also reaches soldiers who have nothing to leave.
    const auto getOut = [&] {
        for (Player* player : {&hawk, &lynx}) {
            player->Inside([&] { SoldierSeat::Of(*SoldierOf(*player)).OnVehicleExitRequest(); });
        }
        world.RunFor(2s);
    };
    for (int rides = 0; rides < 6; ++rides) {
        getOut();
        for (Player* player : {&hawk, &lynx}) {
            SitDown(*player, car, SoldierSeat::Commander);
        }
        // Hawk and lynx both asked for seat 1. Hawk entered the room earlier and gets it, and lynx
        // is moved on to seat 2 and not turned away.
        EXPECT_EQ(seats(), (std::vector{0, 1, 2})) << "after " << rides << " rides";
    }
    // Both ask for the last free seat. The one who does not get it keeps his own, because he would otherwise fall from
    // the sky.
    for (Player* player : {&wolf, &hawk}) {
        player->Inside(
            [&] { SoldierSeat::Of(*SoldierOf(*player)).ChangeSeatButtonEvent(SoldierSeat::SeatButton::Passenger); });
    }
    // Wolf moves from seat 0 to seat 3, hawk loses the race for it and stays in 1, and lynx in 2
    // is not affected.
    EXPECT_EQ(seats(), (std::vector{3, 1, 2}));

    getOut();
    // Hawk is cut off while both take seat 1. After the reunion he keeps it, and lynx has to end
    // in seat 2, not outside.
    BothSitDown(world, car, SoldierSeat::Commander, hawk, lynx);
    EXPECT_EQ(seats(), (std::vector{3, 1, 2})) << "each was there first in his own game";
}

TEST(VehicleJourney, AParkGivesEachPlayerOneVehicle) {
    auto [world, room, wolf, hawk] = TwoPlayers();
    Driver host(world, wolf);
    Driver guest(world, hawk);
    VehicleBehaviour& first = host.Call(FieldCar);
    const Vec3 slot = first.GetEntity().Position();
    VehicleBehaviour& other = guest.Call(Tank);
    EXPECT_GT(glm::distance(other.GetEntity().Position(), slot), 4);
    // A second order from someone who already has a vehicle must be ignored, so the count stays at
    // two.
    guest.Order(FieldCar);
    world.RunFor(2s);
    EXPECT_EQ(wolf.FindAll<VehicleBehaviour>().size(), 2);

    // Only the owner can send a vehicle back or lock it.
    const std::string owner = first.owner;
    hawk.Inside([&] {
        // Hawk gives the right owner's name, but from his own game. The name alone must not be
        // enough.
        CopyOf(first, hawk)->OnReturnVehicleRequest(owner);
        CopyOf(first, hawk)->OnChangeDoorSettings(owner, Kestrum::Morvask2::Vehicle::DoorState::Locked);
    });
    world.RunFor(1s);
    EXPECT_EQ(wolf.FindAll<VehicleBehaviour>().size(), 2);
    EXPECT_EQ(first.doorState, Kestrum::Morvask2::Vehicle::DoorState::Open);
    wolf.Inside([&] { first.OnReturnVehicleRequest(owner); });
    world.RunUntil([&] { return hawk.FindAll<VehicleBehaviour>().size() == 1; }, 3s);
    world.RunFor(100ms);  // The park looks for a free slot once in a physics step.
    EXPECT_LT(glm::distance(host.Call(FieldCar).GetEntity().Position(), slot), 0.5f) << "its slot is free again";
}

TEST(VehicleJourney, VehiclesThatAreCalledAtOnceShareNoPlace) {
    auto [world, room, wolf, hawk] = TwoPlayers();
    Driver host(world, wolf);
    Driver guest(world, hawk);
    for (int frames = 0; frames < 6; ++frames) {
        guest.Order(FieldCar);
        // The gap grows from no frames to five, so the second order meets the first at different
        // stages of its handling.
        world.RunFor(frames * world.frameTime);
        host.Order(FieldCar);
        world.RunUntil([&] { return OwnVehicleOf(wolf) && OwnVehicleOf(hawk); }, 8s);
        const Vec3 place = OwnVehicleOf(wolf)->GetEntity().Position();
        // Two vehicles in one slot would stand almost on each other. More than 4 m between them
        // means two slots.
        EXPECT_GT(glm::distance(OwnVehicleOf(hawk)->GetEntity().Position(), place), 4) << frames << " frames apart";
        for (Player* player : {&wolf, &hawk}) {
            player->Inside([&] { OwnVehicleOf(*player)->OnReturnVehicleRequest(OwnVehicleOf(*player)->owner); });
        }
        // Both slots have to be free again before the next round.
        world.RunFor(4s);
    }
}

TEST(VehicleJourney, DoorsStayLockedWhenTheirOwnerTakesTheWheelAtOnce) {
    using Kestrum::Morvask2::Vehicle::DoorState;
    auto [world, room, wolf, hawk] = TwoPlayers();
    Driver owner(world, hawk);
    VehicleBehaviour& car = owner.Call(FieldCar);
    world.network.SetConditions({.delay = 400ms});
    hawk.Inside([&] {
        // The lock and the entry happen in one step, so the lock has had no time to reach the
        // master before control of the car changes.
        car.OnChangeDoorSettings(car.owner, DoorState::Locked);
        owner.Seat().AcceptVehicleEnter(SoldierSeat::Driver, car);
    });
    // The master, who still controls the car, has not heard of the lock, and streams a change.
    wolf.Inside([&] { CopyOf(car, wolf)->AddArmor(-1); });
    world.RunUntil([&] { return car.IsMine(); });
    world.RunFor(2s);
    EXPECT_EQ(car.doorState, DoorState::Locked);
    EXPECT_EQ(CopyOf(car, wolf)->doorState, DoorState::Locked);
}

TEST(VehicleJourney, WhoeverGetsInDuringACutSitsThereForBothOrForNeither) {
    // Who is cut off and for how long: the guest for a short and for a longer time, then the
    // owner.
    const std::pair<const char*, Duration> cuts[] = {{"hawk", 2700ms}, {"hawk", 7s}, {"wolf", 7s}};
    for (const auto& [cutOff, length] : cuts) {
        SCOPED_TRACE(fmt::format("{} for {:.1f} s", cutOff, ToSeconds(length)));
        auto [world, room, wolf, hawk] = TwoPlayers();
        Driver owner(world, wolf);
        VehicleBehaviour& van = owner.Call(FieldCar);
        SoldierControls(world, hawk).PlaceAt(CopyOf(van, hawk)->seats.exitPosition[0]->Position());
        world.RunFor(12s);
        world.network.Cut(cutOff);
        // The doors are locked while the connection is down. Hawk still sees them open and gets
        // in, so the two games disagree about whether he was allowed to.
        wolf.Inside([&] { van.OnChangeDoorSettings(van.owner, Kestrum::Morvask2::Vehicle::DoorState::Locked); });
        hawk.Tap("Get in");
        world.RunFor(length);
        EXPECT_TRUE(SoldierOf(hawk)->InVehicle());
        world.network.Restore(cutOff);
        world.RunFor(4s);
        // Either outcome is accepted. What must not happen is that he sits in the van in one game
        // and stands outside in the other.
        EXPECT_EQ(SoldierOf(hawk)->InVehicle(), SoldierOf(hawk, wolf)->InVehicle());
    }
}

TEST(VehicleJourney, WhoeverGetsInAsItIsLockedIsSeenInsideByAThirdWhoWasCutOff) {
    auto [world, room, wolf, hawk] = TwoPlayers();
    Player& lynx = room.Enter("lynx");
    Driver owner(world, wolf);
    VehicleBehaviour& van = owner.Call(FieldCar);
    // Only hawk's connection is slow, so the lock reaches lynx before hawk hears of it.
    world.network.SetConditions("hawk", {.delay = 400ms});
    world.RunFor(12s);
    wolf.Inside([&] { van.OnChangeDoorSettings(van.owner, Kestrum::Morvask2::Vehicle::DoorState::Locked); });
    SitDown(hawk, van, SoldierSeat::Commander);
    world.RunUntil([&] { return CopyOf(van, lynx)->doorState == Kestrum::Morvask2::Vehicle::DoorState::Locked; }, 2s);
    // Lynx knows of the lock but not of hawk's entry when the connection breaks. Afterwards the
    // seat has to be shown although the doors count as locked.
    world.network.Cut("lynx");
    world.RunFor(7s);
    EXPECT_TRUE(SoldierOf(hawk)->InVehicle());
    EXPECT_FALSE(SoldierOf(hawk, lynx)->InVehicle());
    world.network.Restore("lynx");
    world.RunFor(4s);
    EXPECT_TRUE(SoldierOf(hawk, lynx)->InVehicle());
}

TEST(VehicleJourney, DoorsForFriendsLetANewOneInAtHisNextTry) {
    using Kestrum::Morvask2::Vehicle::DoorState;
    auto [world, room, wolf, hawk] = TwoPlayers();
    Driver host(world, wolf);
    VehicleBehaviour& car = host.Call(FieldCar);
    const VehicleRef seen = CopyOf(car, hawk);
    wolf.Inside([&] { car.OnChangeDoorSettings(car.owner, DoorState::FriendsOnly); });
    world.RunUntil([&] { return seen->doorState == DoorState::FriendsOnly; }, 2s);
    // Writes the friendship straight into the store, past hawk's running game. That is why his
    // first try below is still refused.
    Store(world, PathOf(hawk, UserTree::MyFriends) / IdOf(wolf), 1);
    SoldierControls(world, hawk).PlaceAt(seen->seats.exitPosition[0]->Position());
    hawk.Tap("Get in");
    hawk.WaitToSee("This vehicle is locked", 1s);
    world.RunFor(1s);
    // The same tap a second later has to succeed, without leaving the match or waiting for the
    // doors to change.
    hawk.Tap("Get in");
    world.RunUntil([&] { return SoldierOf(hawk)->InVehicle(); }, 2s);
}

TEST(VehicleJourney, LockedDoorsRefuseAndNobodyIsLostWithAVehicle) {
    using Kestrum::Morvask2::Vehicle::DoorState;
    auto [world, room, wolf, hawk] = TwoPlayers();
    Driver host(world, wolf);
    Driver guest(world, hawk);
    VehicleBehaviour& car = host.Call(FieldCar);
    const VehicleRef seen = CopyOf(car, hawk);
    wolf.Inside([&] { car.OnChangeDoorSettings(car.owner, DoorState::Locked); });
    world.RunUntil([&] { return seen->doorState == DoorState::Locked; }, 2s);
    SoldierControls(world, hawk).PlaceAt(seen->seats.exitPosition[0]->Position());
    hawk.Tap("Get in");
    world.RunFor(1s);
    hawk.Screenshot("vehicles/locked");
    EXPECT_FALSE(guest.Seat().CurrentVehicleBehaviour());

    const auto unlock = [&] {
        wolf.Inside([&] { car.OnChangeDoorSettings(car.owner, DoorState::Open); });
        world.RunUntil([&] { return seen->doorState == DoorState::Open; }, 2s);
    };
    unlock();
    SitDown(hawk, car, SoldierSeat::Commander);
    wolf.Inside([&] { car.OnChangeDoorSettings(car.owner, DoorState::Locked); });
    world.RunUntil([&] { return seen->doorState == DoorState::Locked; }, 2s);
    // It is a race whether he sat before the lock arrived. Both results are fine, but the one seen
    // here must not change afterwards.
    const bool wasFaster = SoldierOf(hawk)->InVehicle();
    world.RunFor(1s);
    EXPECT_EQ(SoldierOf(hawk)->InVehicle(), wasFaster) << "the doors were locked before he sat";
    // Whichever way the race ended, he has to be outside before the next part begins.
    if (wasFaster) {
        guest.GetOut();
    }

    // The car is sent back while the guest gets in, which its owner cannot know yet.
    unlock();
    guest.GetIn(*seen, "Get in");
    // The car is destroyed under a guest whose entry its owner has not heard of. He must be left
    // standing and alive in both games.
    wolf.Inside([&] { car.onlineVehicle.pw->DestroyObject(); });
    world.RunUntil([&] { return hawk.FindAll<VehicleBehaviour>().empty(); }, 2s);
    world.RunFor(1s);
    EXPECT_TRUE(SoldierOf(hawk)->IsAlive() && SoldierOf(hawk, wolf)->IsAlive());
    EXPECT_FALSE(SoldierOf(hawk)->InVehicle() || SoldierOf(hawk, wolf)->InVehicle());

    // The passenger is cut off for a while when another player enters the match.
    Player& lynx = world.PlayerInMenu("lynx");
    VehicleBehaviour& taxi = host.Call(FieldCar);
    guest.GetIn(*CopyOf(taxi, hawk), "Get in");
    wolf.Inside([&] { taxi.OnChangeDoorSettings(taxi.owner, DoorState::Locked); });
    world.RunFor(1s);
    world.network.Cut("hawk");
    // Lynx enters while hawk cannot report where he sits. When hawk returns, he must be shown in
    // his seat, although the taxi is locked.
    room.Join({&lynx});
    world.RunFor(8s);
    world.network.Restore("hawk");
    world.RunFor(2s);
    EXPECT_TRUE(SoldierOf(hawk, lynx)->InVehicle());
    lynx.Quit();
    guest.GetOut();
    wolf.Inside([&] { taxi.OnReturnVehicleRequest(taxi.owner); });
    world.RunUntil([&] { return wolf.FindAll<VehicleBehaviour>().empty(); }, 3s);

    // Where a soldier falls to his death, so does a vehicle.
    VehicleBehaviour& next = host.Call(FieldCar);
    host.GetIn(next, "Drive");
    const Content::Maps::Volume& depths = Content::Maps::PrepareMap(Content::Maps::MapId::Marusha).fallingZones.at(0);
    // Puts the car with its driver into a zone where falling is fatal. The vehicle must be
    // destroyed and the driver die, and then he has to rise again outside it.
    wolf.Inside([&] { next.GetEntity().SetPosition(depths.center); });
    world.RunUntil([&] { return next.IsExploded() && !SoldierOf(wolf)->IsAlive(); }, 2s);
    world.RunUntil([&] { return SoldierOf(wolf)->IsAlive() && !SoldierOf(wolf)->InVehicle(); }, 20s);
}

}  // namespace
}  // namespace Testing
