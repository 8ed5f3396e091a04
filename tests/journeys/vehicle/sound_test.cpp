/*
 * Drives vehicles through simulated matches and checks what the people in and around them hear.
 * The looping sources are read straight from a vehicle's audio manager, in the owner's game and in
 * the copies that other players hold, while single clips are looked up by part of their name.
 * Where sound has to reach another game, the test first lets the world run for the longest network
 * way, because a copy learns of a change only after that delay. Actions on a soldier or vehicle
 * are run inside the game of the player who performs them.
 */
#include <algorithm>
#include <set>
#include <string>

#include "convoy.h"
#include "engine/audio/audio_mixer.h"
#include "engine/audio/audio_source.h"
#include "engine/scene/scene.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/match/vehicles/vehicle_audio_manager.h"
#include "game/match/world/water_surface.h"
#include "support/playtest/menu_steps.h"
#include "support/playtest/yard.h"

namespace Testing {
namespace {

using namespace Engine;
using Kestrum::Morvask2::Vehicle::VehicleLoops;
using Kestrum::Morvask2::World::WaterSurface;

constexpr int FieldCar = 0;

// Works for the original vehicle and for a copy found with CopyOf alike, which is how the tests
// compare two games. The result refers into the vehicle's audio manager, so it must not be used
// after the vehicle is gone.
const VehicleLoops& LoopsOf(const VehicleBehaviour& vehicle) {
    return vehicle.compoments.vehicleAudioManager->loops;
}

TEST(VehicleJourney, TheDriverAndABystanderHearItDriveCrashAndBurn) {
    auto [world, room, wolf, hawk] = TwoPlayers();
    Driver driver(world, wolf);
    VehicleBehaviour& car = driver.Call(FieldCar);
    // The car reaches the bystander's game over the network, and the next line dereferences that
    // copy.
    world.RunUntil([&] { return bool(CopyOf(car, hawk)); }, 3s);
    const VehicleBehaviour& seen = *CopyOf(car, hawk);
    // These references are kept for the whole ride, so every later check reads the volume and
    // pitch of that moment.
    const AudioSource& engine = *LoopsOf(car).engine;
    const AudioSource& heard = *LoopsOf(seen).engine;
    // Volumes are not negative, so a sum of zero means that both engines are silent before anyone
    // gets in.
    EXPECT_EQ(engine.volume + heard.volume, 0);

    driver.GetIn(car, "Drive");
    world.RunFor(world.network.LongestWay());
    EXPECT_TRUE(wolf.Hears("engine_start") && hawk.Hears("engine_start"));
    // The copy has to sound like the original: a volume between 0.35 and 0.45 and a pitch between
    // 0.2 and 0.3 in both games.
    for (const AudioSource* each : {&engine, &heard}) {
        EXPECT_NEAR(each->volume, 0.4f, 0.05f) << "idling";
        EXPECT_NEAR(each->pitch, 0.25f, 0.05f);
    }

    // The point is fixed in world space while the car still stands. Computed after the start, it
    // would move ahead along with the car.
    const Vec3 wall = car.GetEntity().TransformPoint({0, 2, 28});
    driver.Press({.throttle = 1});
    world.RunFor(2s);
    for (const AudioSource* each : {&engine, &heard}) {
        EXPECT_GT(each->volume, 0.7f) << "at full throttle";
        EXPECT_GT(each->pitch, 0.5f);
    }
    // The block is added to the driver's game alone, because that is where the crash is awaited.
    // It comes after two seconds of full throttle, so that the sound at speed is measured on a
    // free road.
    AddBlock(wolf, wall, {12, 8, 12});
    world.RunUntil([&] { return wolf.Hears("hard_impact"); }, 5s);
    driver.Press({});

    // The first change leads to the view round the car and the second into the cabin, where the
    // interior loop plays.
    driver.ChangeView();
    driver.ChangeView();
    EXPECT_EQ(LoopsOf(car).interiorAmbiance->volume, 1);
    EXPECT_EQ(LoopsOf(seen).interiorAmbiance->volume, 0) << "the cabin is the driver's";

    driver.GetOut();
    EXPECT_TRUE(wolf.Hears("engine_stop"));
    world.RunFor(world.network.LongestWay());
    EXPECT_TRUE(hawk.Hears("engine_stop"));
    // The engine loops may still be fading, so a small rest is allowed here, whereas the cabin
    // loop has to be exactly 0.
    EXPECT_LT(engine.volume + heard.volume, 0.01f);
    EXPECT_EQ(LoopsOf(car).interiorAmbiance->volume, 0);

    SoldierControls(world, wolf).PlaceAt(car.GetEntity().TransformPoint({0, 0.5f, -20}));
    // Taking away the full maximum empties the armour whatever the crash has left of it.
    wolf.Inside([&] { car.AddArmor(-car.MaxArmor()); });
    world.RunFor(12s);
    for (Player* each : {&wolf, &hawk}) {
        EXPECT_TRUE(each->Hears("engine_fire")) << "and lies there for a while";
        EXPECT_FALSE(each->Hears("vehicle/light/engine")) << "a wreck only burns";
    }
}

// The roles are spread over three games: hawk drives, wolf sits beside him and lynx stands at the
// roadside. Both listeners depend on what they are told about hawk's car.
TEST(VehicleJourney, APassengerAndABystanderHearItSkidAndCrash) {
    auto [world, room, wolf, hawk] = TwoPlayers();
    Player& lynx = room.Enter("lynx");
    Driver driver(world, hawk);
    VehicleBehaviour& car = driver.Call(FieldCar);
    driver.GetIn(car, "Drive");
    Driver passenger(world, wolf);
    passenger.GetIn(*CopyOf(car, wolf), "Get in");
    Vec3 yard;
    // Every player has a physical world of his own, so the yard is built three times. It stands in
    // the same place in each, which is why the last result serves for all.
    for (Player* player : {&wolf, &hawk, &lynx}) {
        yard = AddYard(*player);
    }
    SoldierControls(world, lynx).PlaceAt(yard + Vec3(6, 0.1f, 0));
    // Subtracting (0, -0.3, 60) puts the car 0.3 above the ground and 60 behind the middle of the
    // yard, which leaves room to gain speed.
    hawk.Inside([&] { car.GetEntity().SetPose(yard - Vec3(0, -0.3f, 60), Quat()); });
    driver.Press({.throttle = 1});
    world.RunFor(4s);
    driver.Press({.steer = 1});
    hawk.Inside([&] { car.HandbreakeEvent.Call(); });
    const auto skids = [&](Player& player) { return LoopsOf(*CopyOf(car, player)).skid->volume > 0.1f; };
    // The three have to skid in the same step. Three separate waits would also pass if one loop
    // had ended before the next began.
    world.RunUntil([&] { return skids(hawk) && skids(wolf) && skids(lynx); }, 1500ms);
    world.RunFor(3s);
    EXPECT_FALSE(skids(hawk) || skids(wolf) || skids(lynx));

    hawk.Inside([&] { car.HandbreakeEvent.Call(); });
    // Only hawk's game has this block. The other two see a car that stops at nothing, and must
    // hear the impact all the same.
    AddBlock(hawk, car.GetEntity().TransformPoint({0, 2, 24}), {12, 8, 12});
    driver.Press({.throttle = 1});
    world.RunUntil([&] { return hawk.Hears("hard_impact"); }, 6s);
    world.RunUntil([&] { return wolf.Hears("hard_impact") && lynx.Hears("hard_impact"); },
                   500ms + world.network.LongestWay());
}

/// A mirror's body does not touch exactly what its owner's does.
TEST(VehicleJourney, ABystanderHearsACarThatIsPressedAlongAWall) {
    auto [world, room, wolf, hawk] = TwoPlayers();
    const Vec3 yard = AddYard(wolf);
    AddYard(hawk);
    // Each player drives once while the other listens, so the scraping is heard from the master's
    // car as well as from a guest's.
    for (Player* player : {&wolf, &hawk}) {
        Player& other = player == &wolf ? hawk : wolf;
        Driver driver(world, *player);
        VehicleBehaviour& car = driver.Call(FieldCar);
        driver.GetIn(car, "Drive");
        // Control of the car may have to travel from the other game first. The pose is set once
        // the driver's own game has it.
        world.RunUntil([&] { return car.IsMine(); }, 3s);
        AddBlock(*player, yard + Vec3(2.2f, 2, 0), {2, 4, 120});
        SoldierControls(world, other).PlaceAt(yard + Vec3(-8, 0.1f, 0));
        player->Inside([&] { car.GetEntity().SetPose(yard + Vec3(0, 0.3f, -40), Quat()); });
        world.RunFor(1s);
        // The wall lies on the right, so a light steer in that direction keeps the car pressed
        // against it while it drives on.
        driver.Press({.steer = 0.3f, .throttle = 1});
        const auto drags = [&](Player& of) { return LoopsOf(*CopyOf(car, of)).hardDrag->volume > 0.3f; };
        world.RunUntil([&] { return drags(*player); }, 8s);
        // The driver's loop has to start first. From then on the listener has the network way and
        // 300 ms to follow.
        world.RunUntil([&] { return drags(other); }, 300ms + world.network.LongestWay());
        world.RunUntil([&] { return other.Hears("vehicle/scratch"); }, 8s);
        driver.Press({.brake = 1});
        world.RunUntil([&] { return driver.Speed() < 1; }, 10s);
        driver.Press({});
        world.RunFor(1s + world.network.LongestWay());
        EXPECT_FALSE(drags(*player) || drags(other)) << player->Name();
        driver.GetOut();
        // The car is sent back so that the yard is empty when the other player takes his turn.
        player->Inside([&] { car.OnReturnVehicleRequest(car.owner); });
        world.RunFor(1s);
    }
}

TEST(VehicleJourney, ATankThatCoastsOnlyIdles) {
    constexpr int Tank = 33;
    auto [world, room, wolf, hawk] = TwoPlayers();
    const Vec3 yard = AddYard(wolf);
    AddYard(hawk);
    for (Player* player : {&wolf, &hawk}) {
        Driver driver(world, *player);
        VehicleBehaviour& tank = driver.Call(Tank);
        driver.GetIn(tank, "Drive");
        world.RunUntil([&] { return tank.IsMine(); }, 3s);
        player->Inside([&] { tank.GetEntity().SetPose(yard + Vec3(0, 0.3f, -60), Quat()); });
        const auto pitch = [&](Player& of) { return LoopsOf(*CopyOf(tank, of)).engineRunning->pitch; };
        driver.Press({.throttle = 1});
        world.RunFor(4s + world.network.LongestWay());
        // The smaller of the two pitches is above 0.9 only if both are. Below, the larger one is
        // compared in the same way for the upper limit.
        EXPECT_GT(std::min(pitch(wolf), pitch(hawk)), 0.9f) << player->Name();
        driver.Press({});
        world.RunFor(1s);
        // The tank must still be rolling, or the low pitch would merely show that it stands.
        EXPECT_GT(driver.Speed(), 10) << player->Name();
        // The driver's own engine drops without waiting for the network, so it is checked before
        // the delay and the copy after it.
        EXPECT_LT(pitch(*player), 0.65f) << player->Name();
        world.RunFor(world.network.LongestWay());
        EXPECT_LT(std::max(pitch(wolf), pitch(hawk)), 0.65f) << player->Name();
        driver.Press({.brake = 1});
        world.RunUntil([&] { return driver.Speed() < 1; }, 10s);
        driver.GetOut();
        player->Inside([&] { tank.OnReturnVehicleRequest(tank.owner); });
        world.RunFor(1s);
    }
}

TEST(VehicleJourney, ANewcomerHearsNothingOfWhatHappenedBefore) {
    auto [world, room, wolf, hawk] = TwoPlayers();
    Player& lynx = world.PlayerInMenu("lynx");
    Driver driver(world, wolf);
    VehicleBehaviour& car = driver.Call(FieldCar);
    Driver pilot(world, hawk);
    VehicleBehaviour& craft = pilot.CallHelicopter(1);
    driver.GetIn(car, "Drive");
    SoldierControls(world, hawk).Draw();
    const VehicleRef wreck = CopyOf(craft, wolf);
    // The helicopter has no pilot in it yet, so the master's game still controls it and the damage
    // is done there.
    wolf.Inside([&] { wreck->AddArmor(-wreck->MaxArmor()); });
    world.RunFor(5s);

    std::set<std::string> heard;
    // Clips can be short, so the names are gathered in every step. The listener is added before
    // lynx enters, because the sounds of entering are the very ones that matter.
    world.stepped.Add(nullptr, [&] {
        for (const auto& sound : lynx.GetApp().Shared<AudioMixer>().PlayingSounds()) {
            heard.emplace(sound.clip->Name());
        }
    });
    room.EnterTogether({&lynx});
    world.RunFor(3s);
    const auto hasHeard = [&](std::string_view part) {
        return std::ranges::any_of(heard, [&](const std::string& name) { return name.find(part) != name.npos; });
    };
    // The states themselves must have arrived: a running engine and a wreck. Otherwise the silence
    // checked below would prove nothing.
    EXPECT_TRUE(CopyOf(car, lynx)->EngineIsRunning() && CopyOf(craft, lynx)->IsExploded());
    for (const char* event : {"vehicle/door", "engine_start", "/equip", "explosion/", "main_rotor_crash"}) {
        EXPECT_FALSE(hasHeard(event)) << event;
    }
    // The same kinds of event now happen in front of lynx. As their names were missing from the
    // set a moment ago, finding them now shows that they are new and that the search can find
    // them.
    driver.GetOut();
    driver.GetIn(car, "Drive");
    hawk.Inside([&] { SoldierOf(hawk)->EquipRifleRequest.Call(0); });
    world.RunFor(1s + world.network.LongestWay());
    for (const char* event : {"vehicle/door", "engine_start", "/equip"}) {
        EXPECT_TRUE(hasHeard(event)) << event;
    }
}

TEST(VehicleJourney, AFordIsHeardInPlaceOfTheGround) {
    Playtest world;
    Player& wolf = MatchRoom(world).Enter("wolf");
    wolf.Inside([] { CreateEntity("Flood").SetPosition({-1000, 500, -1000}).Add<WaterSurface>(Vec2(2000)); });
    Driver driver(world, wolf);
    VehicleBehaviour& car = driver.Call(FieldCar);
    driver.GetIn(car, "Drive");
    driver.Press({.throttle = 1});
    world.RunFor(2s);
    // The two loops exclude each other: water has to be clearly audible while the ground is at
    // exactly 0, not just quieter.
    EXPECT_GT(LoopsOf(car).water->volume, 0.4f);
    EXPECT_EQ(LoopsOf(car).offroad->volume, 0);
}

TEST(VehicleJourney, WhoeverLeavesTheMatchFromACabinHearsTheNextOneClearly) {
    Playtest world;
    Player& wolf = MatchRoom(world).Enter("wolf");
    Driver driver(world, wolf);
    driver.GetIn(driver.Call(FieldCar), "Drive");
    driver.ChangeView();
    driver.ChangeView();
    // The mixer belongs to the app and outlives the match, so a value left by the cabin would
    // still be there in the menu.
    const AudioMixer& mixer = wolf.GetApp().Shared<AudioMixer>();
    EXPECT_EQ(mixer.GetFloat("ExteriorLowpassWet"), 0);
    LeaveMatch(wolf);
    wolf.WaitForScene("MainMenu");
    EXPECT_EQ(mixer.GetFloat("ExteriorLowpassWet"), -80);
}

}  // namespace
}  // namespace Testing
