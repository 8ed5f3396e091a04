/*
 * Plays vehicle journeys from start to finish through simulated players, who tap, press keys and
 * walk about, and then checks what they see and what state the vehicle is in. Input changes
 * nothing until the world is run on, so a step that acts is followed by RunFor, RunUntil or
 * WaitToSee before its result is read. With two or three players in a room each has a copy of a
 * vehicle of his own, and CopyOf picks the one that belongs to whoever is about to use it. Code
 * that must run within one player's game goes through Inside, while SoldierControls and Driver
 * move his soldier and seat him.
 */
#include <array>

#include <fmt/format.h>

#include "content/maps/maps.h"
#include "convoy.h"
#include "engine/physics/rigid_body.h"
#include "engine/render/renderer.h"
#include "engine/scene/scene.h"
#include "game/base/framework/events.h"
#include "game/match/combat/footing.h"
#include "game/match/hud/player_canvas_manager.h"
#include "game/match/soldier/interaction/interactive_collider.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/match/soldier/player_weapon.h"
#include "game/match/vehicles/vehicle_drive.h"
#include "game/match/vehicles/vehicle_nitro.h"
#include "game/match/vehicles/vehicle_park.h"
#include "game/match/vehicles/vehicle_visual_effects.h"
#include "game/services/input/input_controller.h"
#include "game/services/settings/options_manager.h"
#include "online/replication/relay_service.h"
#include "rules/catalogue.h"
#include "rules/vehicle_templates.h"
#include "support/playtest/either_hand.h"
#include "support/playtest/vehicle_steps.h"
#include "support/playtest/yard.h"

namespace Testing {
namespace {

using namespace Engine;
using Kestrum::Morvask2::GameCore::Interactive;
using Kestrum::Morvask2::Player::PlayerBehaviour;

// The values serve as indices into the arrays in NameOf and Picture, so a new device needs an
// entry at the same place in both.
enum class Device { KeyboardAndMouse, Touch, TouchWithWheel };

// The result becomes the last part of a test's name, where GoogleTest takes only letters, digits
// and underscores. An index beyond the array makes at() throw instead of reading past the end.
std::string NameOf(Device device) {
    return std::array{"KeyboardAndMouse", "Touch", "TouchWithWheel"}.at(static_cast<std::size_t>(device));
}

/// Drives with each kind of controls, by nothing but what the player sees.
class AnyDriver : public testing::TestWithParam<Device> {
protected:
    // Gives each device a picture of its own, so that the three runs don't overwrite one another:
    // "list" becomes "vehicles/list_wheel" for TouchWithWheel.
    std::string Picture(std::string_view name) const {
        constexpr std::array Suffixes{"desktop", "touch", "wheel"};
        return fmt::format("vehicles/{}_{}", name, Suffixes.at(static_cast<std::size_t>(GetParam())));
    }
};

// One ride in a fixed order: call, get in, drive, steer, brake, light up, leave, lock and send
// back. Each stage starts from the state that the one before it left, so a stage can't be moved or
// dropped by itself.
TEST_P(AnyDriver, CallsAVehicleDrivesItLocksItAndSendsItBack) {
    Playtest world;
    MatchRoom room(world);
    // Covers both touch devices. The wheel differs from plain touch only by the option set below
    // and by the way it is steered.
    const bool touch = GetParam() != Device::KeyboardAndMouse;
    Player& wolf = room.Enter("wolf", {.touchControls = touch});
    if (GetParam() == Device::TouchWithWheel) {
        wolf.Inside([] {
            // The option is written before the event is raised, so a listener that reads it during
            // the call finds the new value.
            Kestrum::Morvask2::Options::OptionsManager::Instance()->optionsData.vehicleControllerType = 1;
            Kestrum::Events::Get().ChangeOptions.Call("Controller");
        });
    }
    const auto press = [&](std::string_view button, Key key) { Operate(wolf, button, key); };
    // Leaves the finger or key down when it returns, so that later steps can happen while the
    // pedal is held; a call to release has to follow. Finger 3 is the pedal's, which leaves 4 for
    // steering and 5 for the stray touch.
    const auto hold = [&](std::string_view pedal, Key key, Duration time) {
        touch ? wolf.FingerDown(3, wolf.PointOf(pedal)) : wolf.KeyDown(key);
        world.RunFor(time);
    };
    // Needs no pedal name, since on touch finger 3 is the one to lift whichever pedal it is on.
    const auto release = [&](Key key) { touch ? wolf.FingerUp(3) : wolf.KeyUp(key); };

    SoldierControls(world, wolf).PlaceAt(Interactive::vehicleSpawner);
    world.RunFor(500ms);
    press("Call a vehicle", Key::F);
    wolf.Screenshot(Picture("list"));
    wolf.Tap("Drover");
    // Looks the vehicle up afresh at each call, so it serves both to fetch the new vehicle and, at
    // the end, to notice that it has gone.
    const auto own = [&] { return wolf.Inside([&] { return VehicleBehaviour::OwnedBy(SoldierOf(wolf)->userId); }); };
    wolf.WaitToSee("is waiting in the vehicle park", 6s);
    world.RunFor(500ms);
    EXPECT_FALSE(wolf.Sees("Call a vehicle")) << "an offer that would stand before the one that came";
    wolf.Screenshot(Picture("arrived"));
    const VehicleRef car = own();
    SoldierControls(world, wolf).PlaceAt(car->seats.exitPosition[0]->Position());
    world.RunFor(500ms);
    press("Drive", Key::F);
    // Waits for the driver's seat itself, since getting in takes time; the second after it lets
    // the view settle for the picture.
    world.RunUntil([&] { return SoldierSeat::Of(*SoldierOf(wolf)).IsDriver(); }, 3s);
    world.RunFor(1s);
    wolf.Screenshot(Picture("driver"));
    EXPECT_FALSE(wolf.Sees("Draw your weapon"));

    // Taken before the throttle goes down. The distance checked below is covered in about two
    // seconds: 1500 ms, then 100 ms with the stray touch, then 400 ms.
    const Vec3 start = car->GetEntity().Position();
    hold("Throttle", Key::W, 1500ms);
    // A second finger that brushes the pedal, or a second key for it, does not release the first.
    constexpr int StrayFinger = 5;
    touch ? wolf.FingerDown(StrayFinger, wolf.PointOf("Throttle")) : wolf.KeyDown(Key::Up);
    world.RunFor(100ms);
    touch ? wolf.FingerUp(StrayFinger) : wolf.KeyUp(Key::Up);
    world.RunFor(400ms);
    // Read 400 ms after the second input ended, with the first still down. If the end of either
    // input released the pedal, the axis would no longer be 1.
    EXPECT_EQ(wolf.Inside([] { return Kestrum::InputSystem::InputController::Get().ThrottleAxis; }), 1);
    wolf.Screenshot(Picture("away"));
    EXPECT_GT(glm::distance(car->GetEntity().Position(), start), 5);
    // Taken while the car is still under throttle, so that the turn measured later comes from the
    // steering that follows.
    const float heading = car->GetEntity().EulerAngles().y;
    constexpr int SteeringThumb = 4;
    switch (GetParam()) {
        case Device::KeyboardAndMouse: wolf.KeyDown(Key::D); break;
        case Device::Touch: wolf.FingerDown(SteeringThumb, wolf.PointOf("Steer right")); break;
        case Device::TouchWithWheel: {
            // The finger lands 60 from the hub along y and moves to 60 from it along x: a quarter
            // turn at an unchanged radius. The step in between makes the press and the move two
            // separate events.
            const Vec2 hub = wolf.PointOf("Steering wheel");
            wolf.FingerDown(SteeringThumb, hub + Vec2(0, 60));
            world.Step();
            wolf.FingerMove(SteeringThumb, hub + Vec2(60, 0));
        }
    }
    world.RunFor(1s);
    wolf.Screenshot(Picture("bend"));
    touch ? wolf.FingerUp(SteeringThumb) : wolf.KeyUp(Key::D);
    // The throttle must come up before the brake goes down, because on touch both use finger 3.
    release(Key::W);
    EXPECT_GT(DeltaAngle(heading, car->GetEntity().EulerAngles().y), 8);
    hold("Brake", Key::S, 1500ms);
    release(Key::S);
    press("Lights", Key::L);
    world.RunFor(500ms);
    EXPECT_TRUE(car->compoments.vehicleVisualEffect->MainLightsIsOn());

    press("Leave vehicle", Key::F);
    // The vehicle has to be empty before it is sent back; a later test shows that the return is
    // refused while somebody sits in it.
    world.RunUntil([&] { return !SoldierOf(wolf)->InVehicle(); }, 3s);
    world.RunFor(1s);
    press("My vehicle", Key::B);
    wolf.Tap("Only me");
    world.RunFor(2s);
    EXPECT_EQ(car->doorState, Kestrum::Morvask2::Vehicle::DoorState::Locked);
    wolf.Screenshot(Picture("manager"));
    wolf.Tap("Send it back");
    wolf.Tap("confirm");
    // Asks for the owner's vehicle again instead of looking at car, so it proves that the player
    // no longer has one.
    world.RunUntil([&] { return !own(); }, 3s);
}

// The prefix matches the suite name of the plain tests below, so the filter VehicleJourney* runs
// them all. A full name ends in the device, as in "/Touch".
INSTANTIATE_TEST_SUITE_P(VehicleJourney, AnyDriver,
                         testing::Values(Device::KeyboardAndMouse, Device::Touch, Device::TouchWithWheel),
                         [](const auto& device) { return NameOf(device.param); });

/// Counts the pixels in which a thing stands out from what lies behind it.
int PixelsOf(Player& player, Entity& thing) {
    // Compared with the red channel alone, and strictly: a difference of 60 doesn't count, one of
    // 61 does. Taking the absolute value lets darker pixels count as well as brighter ones.
    constexpr int OutStanding = 60;  // of 255
    const auto look = [&] {
        return player.Inside([&] { return Shared<Renderer>().Screenshot(player.GetDisplay()); }).pixels;
    };
    // No time is run between the two pictures, so the thing itself is what differs, not moving
    // rain or a changing sky. Both must have the same size, as the loop below uses one index for
    // the two. The thing is active afterwards, whatever it was before.
    const std::vector<Color32> with = look();
    thing.SetActive(false);
    const std::vector<Color32> without = look();
    thing.SetActive(true);
    int count = 0;
    for (std::size_t index = 0; index < with.size(); ++index) {
        count += std::abs(with[index].r - without[index].r) > OutStanding ? 1 : 0;
    }
    return count;
}

// Measures the ring against its background under two hard skies, for a touch player and a keyboard
// player in each.
TEST(VehicleJourney, TheRingAtTheParkShowsByNightAndInRain) {
    constexpr int Orlava = 1;  // Nothing stands between the park's ring and where the players start.
    constexpr std::uint8_t Rain = 4;
    for (const MatchSettings& sky :
         {MatchSettings{.map = Orlava, .startTime = 4}, MatchSettings{.map = Orlava, .startWeather = Rain}}) {
        // The sky is part of the room's settings, so each one gets a new world and room.
        Playtest world;
        MatchRoom room(world, sky);
        for (const bool touch : {true, false}) {
            Player& player = room.Enter(touch ? "wolf" : "hawk", {.touchControls = touch});
            SoldierControls hands(world, player);
            const auto zones = player.FindAll<Kestrum::Morvask2::GameCore::InteractiveCollider>();
            // The map must have a zone of this kind, since the iterator is dereferenced without a
            // look at the end of the list.
            const auto zone = std::ranges::find(zones, Interactive::vehicleSpawner,
                                                &Kestrum::Morvask2::GameCore::InteractiveCollider::_interactive);
            Entity& ring = *(*zone)->GetEntity().Find("Ring");
            // Puts the player 12 from the ring, on the line towards where he came into the match.
            // If he started 30 to the east of it, he now stands 12 to the east. That line is the
            // one known to be free of obstacles.
            hands.PlaceAt(ring.Position() + 12.0f * Normalized(Flat(hands.Position() - ring.Position())));
            hands.AimAt(ring.Position());
            world.RunFor(2s);
            player.Screenshot(
                fmt::format("vehicles/ring_{}_{}", sky.startWeather == Rain ? "rain" : "night", player.Name()));
            EXPECT_GT(PixelsOf(player, ring), 450);
        }
    }
}

// With a keyboard the handbrake follows the key. It must not stay on from an earlier driver, nor
// because the key came up while a menu was open.
TEST(VehicleJourney, TheHandbrakeHoldsOnlyWhileItsKeyIsDown) {
    auto [world, room, wolf, hawk] = TwoPlayers({}, {.touchControls = false});
    Driver first(world, wolf);
    Driver driver(world, hawk);
    VehicleBehaviour& car = driver.Call(0);
    first.GetIn(*CopyOf(car, wolf), "Drive");
    // Wolf leaves the car with its handbrake set by a tap, so that hawk's first check shows
    // whether that setting carries over to a driver with a key.
    wolf.Tap("Handbrake");
    world.RunFor(300ms);
    first.GetOut();
    driver.GetIn(car, "Drive");
    // Not a plain read: it runs the world for 100 ms first, so that a key pressed or released just
    // before has taken effect.
    const auto isOn = [&] {
        world.RunFor(100ms);
        return car.compoments.drive->IsHandbrakeOn();
    };
    EXPECT_FALSE(isOn()) << "he holds no key";
    EXPECT_TRUE(hawk.Sees("Handbrake"));
    hawk.KeyDown(Key::Space);
    EXPECT_TRUE(isOn());
    hawk.KeyUp(Key::Space);
    EXPECT_FALSE(isOn());

    // The key comes up while the settings are open.
    hawk.KeyDown(Key::Space);
    EXPECT_TRUE(isOn());
    // Escape opens the settings, the key comes up behind them, and the second Escape closes them.
    // The brake must then be off although the release came while the settings had the input.
    hawk.Press(Key::Escape);
    world.RunFor(1s);
    hawk.KeyUp(Key::Space);
    world.RunFor(1s);
    hawk.Press(Key::Escape);
    world.RunFor(1s);
    EXPECT_FALSE(isOn());
    // A fresh press has to work too, so ignoring the key for good after the settings close would
    // not pass.
    hawk.KeyDown(Key::Space);
    EXPECT_TRUE(isOn());
    hawk.KeyUp(Key::Space);

    constexpr int Tank = 33;
    driver.GetOut();
    driver.GetIn(*CopyOf(first.Call(Tank), hawk), "Drive");
    // Seeing "Lights" proves that the driving controls are up; without it, a missing "Handbrake"
    // could just mean that nothing is shown yet.
    EXPECT_TRUE(hawk.Sees("Lights") && !hawk.Sees("Handbrake"));
}

// Here the handbrake is a button that keeps its state when drivers change, unlike the key in the
// test above. The next driver must see the mark that the last one left.
TEST(VehicleJourney, TheNextDriverSeesTheHandbrakeAndATankHasNone) {
    constexpr int Tank = 33;
    auto [world, room, wolf, hawk] = TwoPlayers();
    Driver master(world, wolf);
    Driver guest(world, hawk);
    const VehicleBehaviour& car = master.Call(0);
    const VehicleBehaviour& tank = guest.Call(Tank);
    // Reads the mark on that driver's own canvas and not the state of the car, so it tests what he
    // is shown.
    const auto isShown = [](const Driver& driver) {
        const auto hud = driver.player.Find<Kestrum::Morvask2::UI::PlayerCanvasManager>();
        return hud->onVehicleCanvas.handbrakeOnMark->IsActive();
    };
    const auto press = [&](const Driver& driver) {
        driver.player.Tap("Handbrake");
        // The wait grows with the network: for a longest way of 400 ms it comes to 1.5 s.
        world.RunFor(300ms + 3 * world.network.LongestWay());  // The controls may still be on their way to him.
    };
    // The two swap roles in the second round. Each round sets the brake with the first driver and
    // releases it with the next, and the check that it starts unset relies on the round before
    // having ended that way.
    for (const auto& [first, next] : {std::pair(&master, &guest), std::pair(&guest, &master)}) {
        SCOPED_TRACE(first->player.Name());
        // Only the round in which the guest drives first has the delay; the other runs without
        // one.
        world.network.SetConditions({.delay = first == &guest ? 400ms : 0ms});
        first->GetIn(*CopyOf(car, first->player), "Drive");
        EXPECT_FALSE(isShown(*first));
        press(*first);
        EXPECT_TRUE(isShown(*first));
        first->player.Screenshot("vehicles/handbrake");
        first->GetOut();
        next->GetIn(*CopyOf(car, next->player), "Drive");
        EXPECT_TRUE(isShown(*next));
        press(*next);
        EXPECT_FALSE(isShown(*next));
        next->GetOut();

        next->GetIn(*CopyOf(tank, next->player), "Drive");
        // Checked before the absent buttons, to show that the tank's controls can be used by now.
        EXPECT_TRUE(next->player.CanTap("Lights"));
        EXPECT_FALSE(next->player.CanTap("Handbrake") || next->player.CanTap("Left signal"));
        next->player.Screenshot("vehicles/tank_controls");
        next->GetOut();
    }
}

// A request to get in during a reload must not cut the reload short. The soldier is still outside
// when it ends, and it takes a second request to seat him.
TEST(VehicleJourney, ATapOnDriveWaitsForTheReload) {
    auto [world, room, wolf, hawk] = TwoPlayers({}, {.touchControls = false});
    Driver owner(world, wolf);
    VehicleBehaviour& car = owner.Call(0);
    // Four rounds: the owner and the other player, each by the driver's prompt and by the
    // passenger's.
    for (Player* player : {&wolf, &hawk}) {
        SoldierControls hands(world, *player);
        const PlayerBehaviour& soldier = hands.Soldier();
        const Vec3 base = hands.Position();
        for (const auto& [prompt, key] : {std::pair("Drive", Key::F), std::pair("Get in", Key::E)}) {
            SCOPED_TRACE(player->Name() + prompt);
            hands.Draw();
            // A shot leaves room in the magazine; with a full one the count could not rise and the
            // check after the reload would fail.
            hands.FireOnce();
            hands.PlaceAt(car.seats.exitPosition[0]->Position());
            const int before = soldier.CurrentWeaponBehaviour()->bulletInMagazine;
            hands.Reload();
            world.RunFor(300ms);
            // Sent 300 ms into the reload, so that the request falls in the middle of it.
            Operate(*player, prompt, key);
            world.RunUntil([&] { return !soldier.IsReloading(); }, 5s);
            EXPECT_GT(soldier.CurrentWeaponBehaviour()->bulletInMagazine, before);
            EXPECT_FALSE(soldier.InVehicle());
            Operate(*player, prompt, key);
            world.RunUntil([&] { return soldier.InVehicle(); }, 2s);
            world.RunFor(1s);
            player->Inside([&] { SoldierSeat::Of(soldier).LeaveAtOnce(); });
            // Back to where he started, so that the next round, and the other player, find the car
            // free and nobody beside it.
            hands.PlaceAt(base);
        }
    }
}

/// Both the crates and the car offer something, and the nearer one has the prompts.
TEST(VehicleJourney, ACarAtTheAmmunitionCratesCanBeDrivenOff) {
    auto [world, room, wolf, hawk] = TwoPlayers({}, {.touchControls = false});
    Driver owner(world, wolf);
    VehicleBehaviour& car = owner.Call(0);
    const Content::Maps::Volume crates = Content::Maps::PrepareMap(Content::Maps::MapId::Marusha).ammunitionZones.at(0);
    // Half the height is taken off the centre to reach the floor of the zone: a centre at 2 with a
    // height of 3 gives 0.5. Offsets passed to place.Point then turn with the zone's yaw. The zone
    // is Marusha's, so the room has to be on that map.
    const Pose place{crates.center - Vec3(0, crates.size.y / 2, 0), Euler(0, crates.yaw, 0)};
    wolf.Inside([&] { car.GetEntity().SetPose(place.Point({-0.5f, 0.3f, 3.6f}), place.rotation * Euler(0, 90, 0)); });
    // Gives the car time to settle and its new place time to reach hawk's copy.
    world.RunFor(1s + world.network.LongestWay());
    for (Player* player : {&wolf, &hawk}) {
        SoldierControls hands(world, *player);
        const Vec3 base = hands.Position();
        // Here he is about 0.9 from the middle of the zone and 3.2 from the car, measured flat. At
        // the second place below it is about 2.3 and 1.8, so the car becomes the nearer one.
        hands.PlaceAt(place.Point({0.6f, 0, 0.6f}));
        EXPECT_FALSE(player->Sees("Take ammo")) << "he has all that he can carry";
        // The shot and the reload use up a round of what he carries, and so bring about the offer
        // that was absent while he was full.
        hands.Draw();
        hands.FireOnce();
        hands.Reload();
        player->WaitToSee("Take ammo", 5s);
        EXPECT_FALSE(player->Sees("Get in"));
        hands.PlaceAt(place.Point({0.6f, 0, 2.2f}));
        player->Screenshot("vehicles/at_the_crates");
        EXPECT_FALSE(player->Sees("Take ammo"));
        Operate(*player, "Drive", Key::F);
        world.RunUntil([&] { return hands.Soldier().InVehicle(); }, 2s);
        world.RunFor(1s);
        player->Inside([&] { SoldierSeat::Of(hands.Soldier()).LeaveAtOnce(); });
        hands.PlaceAt(base);
    }
}

// A car parked on the ring must not hide the offer to call one from a player who has none, while
// the car itself can still be reached from a little further along.
TEST(VehicleJourney, ACarOnTheRingLeavesRoomToCallAnother) {
    auto [world, room, wolf, hawk] = TwoPlayers({}, {.touchControls = false});
    Driver driver(world, wolf);
    VehicleBehaviour& car = driver.Call(0);
    SoldierControls hands(world, hawk);
    // Placing hawk at the spawner is how the ring's position is found; he then steps 8 away to
    // leave it clear for the car.
    hands.PlaceAt(Interactive::vehicleSpawner);
    const Vec3 ring = hands.Position();
    hands.PlaceAt(ring + Vec3(0, 0, 8));
    wolf.Inside([&] { car.GetEntity().SetPose(ring + Vec3(0, 0.3f, 0), Quat()); });
    // The limit leaves room for the 0.3 by which the car is set down above the ring. It is hawk's
    // copy that has to arrive, as his prompts are checked below.
    world.RunUntil([&] { return glm::distance(CopyOf(car, hawk)->GetEntity().Position(), ring) < 0.4f; }, 8s);
    for (Player* player : {&wolf, &hawk}) {
        SoldierControls feet(world, *player);
        feet.PlaceAt(ring + Vec3(1.5f, 0, 0));
        player->WaitToSee(player == &hawk ? "Call a vehicle" : "Drive", 1s);  // Wolf has a vehicle, and gets no other.
        feet.PlaceAt(ring + Vec3(1.5f, 0, 2.4f));
        player->WaitToSee("Drive", 1s);
        feet.PlaceAt(ring + Vec3(0, 0, 8));
    }
}

// The same spot gives one prompt or the other depending on whether the vehicle there would let the
// player in.
TEST(VehicleJourney, ALockedTankOnTheRingLeavesThoseWhomItRefusesTheOfferToCallOne) {
    using Kestrum::Morvask2::Vehicle::DoorState;
    constexpr int Tank = 33;
    auto [world, room, wolf, hawk] = TwoPlayers({}, {.touchControls = false});
    Driver driver(world, wolf);
    VehicleBehaviour& tank = driver.Call(Tank);
    SoldierControls feet(world, hawk);
    feet.PlaceAt(Interactive::vehicleSpawner);
    const Vec3 ring = feet.Position();
    feet.PlaceAt(ring + Vec3(0, 0, 8));
    wolf.Inside([&] { tank.GetEntity().SetPose(ring + Vec3(0, 0.3f, 0), Quat()); });
    world.RunFor(3s);
    feet.PlaceAt(ring + Vec3(2.3f, 0, 0));
    // Shows first that the tank is within reach and open to him, so that the change of prompt
    // below can be put down to the lock.
    hawk.WaitToSee("Drive", 1s);
    wolf.Inside([&] { tank.OnChangeDoorSettings(tank.owner, DoorState::Locked); });
    hawk.WaitToSee("Call a vehicle", 2s);
    hawk.Screenshot("vehicles/locked_on_the_ring");
}

// Two separate checks on one tank: what a third player is told when he asks for a seat, and on
// which side of a thin wall the driver gets out.
TEST(VehicleJourney, ATanksThirdManIsToldOfTheSeatAndItsDriverStaysOnHisSideOfAWall) {
    constexpr int Tank = 33;
    auto [world, room, wolf, hawk] = TwoPlayers();
    Player& lynx = room.Enter("lynx");
    Driver driver(world, wolf);
    VehicleBehaviour& tank = driver.Call(Tank);
    driver.GetIn(tank, "Drive");
    Driver commander(world, hawk);
    commander.GetIn(*CopyOf(tank, hawk), "Get in");
    SoldierControls(world, lynx).PlaceAt(CopyOf(tank, lynx)->seats.exitPosition[0]->Position());
    lynx.Tap("Get in");
    lynx.WaitToSee("once the commander takes the gun", 1s);
    lynx.Screenshot("vehicles/third_man");

    const Vec3 yard = AddYard(wolf);
    constexpr Vec3 Wall{0.05f, 3, 12};
    // The wall is 0.05 thick and centred 2.05 to the side of the tank's middle, and its centre at
    // 1.5 makes it stand on the ground with a height of 3. An exit chosen without regard to it
    // could put the driver beyond x = -2.05, which the last check rules out.
    AddBlock(wolf, yard + Vec3(-2.05f, 1.5f, 0), Wall);
    wolf.Inside([&] { tank.GetEntity().SetPose(yard + Vec3(0, 0.2f, 0), Quat()); });
    world.RunFor(1s);
    driver.GetOut();
    EXPECT_GT(SoldierOf(wolf)->playerObject->Position().x, yard.x - 2.05f);
}

TEST(VehicleJourney, AStretcherHeals) {
    constexpr int Ambulance = 10;
    Playtest world;
    // The MatchRoom is a temporary that ends with this line, while the player is used to the end
    // of the test; he must therefore belong to something that lives longer, such as the world.
    Player& wolf = MatchRoom(world).Enter("wolf");
    Driver driver(world, wolf);
    driver.GetIn(driver.Call(Ambulance), "Drive");
    const auto isMarkedAsOwn = [&](SoldierSeat::SeatButton seat) {
        const auto hud = wolf.Find<Kestrum::Morvask2::UI::PlayerCanvasManager>();
        return hud->onVehicleCanvas.seatMarks.at(static_cast<std::size_t>(seat))->IsActive();
    };
    EXPECT_TRUE(isMarkedAsOwn(SoldierSeat::SeatButton::Driver));
    // Takes him from 200 to 100. Three seconds in the driver's seat must leave him there, which
    // shows that the ambulance alone doesn't heal and that the stretcher does.
    wolf.Inside([&] { SoldierOf(wolf)->DecreaseHP(100); });
    world.RunFor(3s);
    EXPECT_EQ(SoldierOf(wolf)->GetCurrentHP(), 100);
    wolf.Tap("Stretcher");
    world.RunUntil([&] { return SoldierOf(wolf)->GetCurrentHP() == 200; }, 15s);
    // The mark must move with him: one seat gains it and the one he left loses it.
    EXPECT_TRUE(isMarkedAsOwn(SoldierSeat::SeatButton::Stretcher));
    EXPECT_FALSE(isMarkedAsOwn(SoldierSeat::SeatButton::Driver));
    EXPECT_LT(SoldierOf(wolf)->playerObject->Get<Kestrum::Morvask2::Footing>()->Sink(), 0.01f) << "he lies on it";
    wolf.Screenshot("vehicles/stretcher");
}

TEST(VehicleJourney, NitroPushesOnlyItsDriverAlong) {
    Playtest world;
    Player& wolf = MatchRoom(world).Enter("wolf", {.touchControls = false});
    Driver driver(world, wolf);
    VehicleBehaviour& car = driver.Call(0);
    // The component is added by the test itself, and it has to be told which vehicle it belongs
    // to.
    wolf.Inside([&] { car.GetEntity().Add<Kestrum::Morvask2::Vehicle::VehicleNitro>().vehicle = car; });
    const Pose start{AddYard(wolf) - Vec3(0, 0, 70), Quat()};
    // Each run starts from the same pose at rest, so the runs don't affect one another. One second
    // lets the car settle, and the key is then held for two. The speed is read right after the key
    // comes up, before any more time passes.
    const auto speedAfterTwoSeconds = [&](bool boosted) {
        wolf.Inside([&] {
            car.GetEntity().SetPose(start.position, start.rotation);
            car.compoments.body->SetVelocity({});
        });
        world.RunFor(1s);
        boosted ? wolf.KeyDown(Key::N) : wolf.KeyUp(Key::N);
        world.RunFor(2s);
        wolf.KeyUp(Key::N);
        return glm::length(car.compoments.body->Velocity());
    };
    // Three runs isolate the cause: key without driver, driver without key, then both. Only the
    // last may gain speed, so neither a slope nor the mere presence of a driver can account for
    // it.
    EXPECT_LT(speedAfterTwoSeconds(true), 1) << "nobody sits in it";
    driver.GetIn(car, "Drive");
    EXPECT_LT(speedAfterTwoSeconds(false), 1);
    EXPECT_GT(speedAfterTwoSeconds(true), 10);
}

// A pad counts as taken while a helicopter is still in the air above it, not just once one stands
// there.
TEST(VehicleJourney, NoHelicopterComesUnderOneThatIsLanding) {
    constexpr float Height = 15;  // m
    const auto& models = Kestrum::Morvask2::Item::ItemManagement::Get().helicopters;
    auto [world, room, master, guest] = TwoPlayers();
    std::vector<Vec3> pads;
    master.Inside([&] {
        const auto parks = FindComponent<Kestrum::Morvask2::GameManagement::VehicleSpawnManager>();
        // The pads are collected in the order of the slots, so at(0) and at(1) are the first two.
        // The test needs at least two pads and two helicopter models.
        for (const Entity& slot : parks->GetEntity().Find("Pads")->Children()) {
            pads.push_back(slot.Position());
        }
        Online::Relay().CreateRoomObject(Rules::VehicleTemplates::PathOf(models[0].type, models[0].id),
                                         pads.at(0) + Axis::Up * Height, Quat(),
                                         {SoldierOf(master)->userId, 0, 0, 0, 0});
    });
    // Long enough for the new helicopter to be known, yet so short that it is still high above the
    // first pad; the guest's call must therefore go to the second.
    world.RunFor(100ms);
    const VehicleBehaviour& called = CallVehicle(world, guest, models[1]);
    EXPECT_LT(glm::distance(called.GetEntity().Position(), pads.at(1)), 1);
}

// Goes through the refusals in turn: park full, vehicle already owned, vehicle occupied, no
// helicopter owned. The calls and returns that succeed in between set up the next refusal.
TEST(VehicleJourney, APlayerIsToldWhyNoVehicleComesOrGoes) {
    auto [world, room, master, guest] = TwoPlayers();
    const std::string other = SoldierOf(master)->userId;
    // Does not wait for an answer, because each of its three uses expects a different one.
    const auto call = [&] {
        SoldierControls(world, guest).PlaceAt(Interactive::vehicleSpawner);
        guest.Tap("Call a vehicle");
        guest.Tap("Drover");
    };

    // Filled in the order of the slots, so parked[2] stands on the third. All carry the master's
    // id, so the guest owns none of them and his first call can fail only for lack of room.
    std::vector<Ref<Entity>> parked;
    master.Inside([&] {
        const auto parks = FindComponent<Kestrum::Morvask2::GameManagement::VehicleSpawnManager>();
        for (const Entity& slot : parks->GetEntity().Find("Park")->Children()) {
            parked.push_back(Online::Relay().CreateRoomObject(
                Rules::VehicleTemplates::PathOf(Kestrum::Morvask2::Item::VehicleType::Wheeled, 0), slot.Position(),
                slot.Rotation(), {other, 0, 0, 0, 0}));
        }
    });
    world.RunFor(1s);
    call();
    guest.WaitToSee("Every place here is taken", 2s);
    guest.Screenshot("vehicles/full_park");

    // Has to be read before the vehicle is destroyed, as its position can't be asked for
    // afterwards.
    const Vec3 freed = parked.at(2)->Position();
    const auto sendBack = [&](const Ref<Entity>& vehicle) {
        master.Inside([&] { vehicle->Get<VehicleBehaviour>()->onlineVehicle.pw->DestroyObject(); });
    };
    sendBack(parked[2]);
    world.RunFor(1s);
    call();
    guest.WaitToSee("is waiting in the vehicle park", 6s);
    const VehicleRef car = guest.Inside([&] { return VehicleBehaviour::OwnedBy(SoldierOf(guest)->userId); });
    EXPECT_LT(glm::distance(car->GetEntity().Position(), freed), 0.5f) << "the only free place";
    world.RunFor(5s);
    EXPECT_FALSE(guest.Sees("Call a vehicle")) << "it would stand before his own";
    guest.Screenshot("vehicles/own_in_the_park");
    // Moves the guest's car 25 away, so that the offer comes back and his next call can be
    // answered with the reason that he already has one.
    master.Inside([&] { CopyOf(*car, master)->GetEntity().SetPosition(freed + Vec3(0, 0.3f, 25)); });
    world.RunFor(2s);
    call();
    guest.WaitToSee("You already have a vehicle", 2s);
    // Index 2 is left out because that vehicle has already been sent back.
    for (const int neighbour : {0, 1, 3}) {
        sendBack(parked[neighbour]);
    }

    Driver passenger(world, master);
    passenger.GetIn(*CopyOf(*car, master), "Get in");
    const auto askForReturn = [&] {
        guest.Tap("Send it back");
        guest.Tap("confirm");
    };
    askForReturn();
    guest.WaitToSee("Somebody is still sitting in it", 2s);
    world.RunFor(300ms);
    guest.Screenshot("vehicles/return_refused");
    passenger.GetOut();
    // The refused request must have left the vehicle in place; the reference turns empty once it
    // is really gone, which the wait below relies on.
    EXPECT_TRUE(car);
    askForReturn();
    guest.WaitToSee("has been sent back", 2s);
    world.RunUntil([&] { return !car; }, 3s);

    SoldierControls(world, guest).PlaceAt(Interactive::HelicopterSpawner);
    guest.Tap("Call a helicopter");
    EXPECT_TRUE(guest.Sees("You have no helicopter yet"));
    guest.Screenshot("vehicles/no_helicopter");
}

}  // namespace
}  // namespace Testing
