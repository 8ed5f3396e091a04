/*
 * Plays helicopter flights in simulated matches and checks what pilots, passengers, gunners and
 * bystanders see, hear and survive. A helicopter has a copy in the game of each player, so the
 * tests act on the pilot's copy, wait for the news to cross the simulated network and then look at
 * the copy of somebody else. Some tests fly through the real controls, with a loop that reads the
 * flight and answers with fingers or keys step by step; others set pose and speed outright to
 * reach a crash quickly. The order matters throughout: a seat first, then the engine, then about
 * 6.5 s for the rotor, and only then lift.
 */
#include <algorithm>
#include <array>
#include <cmath>
#include <set>

#include <fmt/format.h>

#include "content/maps/maps.h"
#include "convoy.h"
#include "engine/audio/audio_source.h"
#include "engine/physics/physics.h"
#include "engine/render/mesh_renderer.h"
#include "engine/render/particles.h"
#include "engine/scene/scene.h"
#include "engine/ui/element.h"
#include "engine/ui/image.h"
#include "game/match/combat/shot_layers.h"
#include "game/match/controls/mobile_input.h"
#include "game/match/operation/sandbox_task.h"
#include "game/match/soldier/interaction/interactive_collider.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/match/vehicles/helicopter/helicopter_controller.h"
#include "game/match/vehicles/helicopter/helicopter_visual_effects.h"
#include "game/match/vehicles/hull_contacts.h"
#include "game/match/vehicles/vehicle_weapon_behaviour.h"
#include "game/services/input/virtual_joystick.h"
#include "gun_crew.h"
#include "online/replication/relay_service.h"
#include "rules/user_tree.h"
#include "support/playtest/either_hand.h"
#include "support/playtest/enemy_steps.h"
#include "support/playtest/observations.h"
#include "support/playtest/range.h"
#include "support/playtest/veteran.h"
#include "support/playtest/yard.h"

namespace Testing {
namespace {

using namespace Engine;
using Kestrum::InputSystem::MobileInput;
using Kestrum::InputSystem::VirtualJoystick;
using Kestrum::Morvask2::GameCore::Interactive;
using Kestrum::Morvask2::GameManagement::SandboxTask;
using Kestrum::Morvask2::Vehicle::Helicopter::HelicopterController;
using Kestrum::Morvask2::Vehicle::Helicopter::HelicopterVisualEffects;

// Ids of helicopters, as the records and CallHelicopter take them. Quarry counts among the tasks
// instead, so its equality with Gunship means nothing.
constexpr int Wren = 2;
constexpr int Nightjar = 1;
constexpr int Gunship = 6;
constexpr int Quarry = 6;  // among the first map's tasks

// Puts the fields of a new vehicle record under the path of one helicopter, so that a player owns
// it from his first moment. With id 2, a field "x" lands at HelicopterItems/2/x.
Record WithHelicopter(int id) {
    Record record;
    for (const auto& [route, value] : Rules::NewVehicleRecord(1)) {
        record[fmt::format("{}/{}/{}", Rules::UserTree::HelicopterItems, id, route)] = value;
    }
    return record;
}

constexpr QueryFilter Scenery{.layers = Kestrum::Morvask2::GroundLayers};

// Looks straight down from a height of 300 m over 400 m, so it finds surfaces between 300 and
// -100. Where it hits nothing the height is minus infinity, which fails the comparisons in HasRoom
// and FindFlatRoof without a separate check.
Vec3 TopOf(Vec3 place, const QueryFilter& filter = Scenery) {
    const auto hit = Physics::Raycast({{place.x, 300, place.z}, -Axis::Up}, 400, filter);
    return hit ? hit->point : Vec3(place.x, -Infinity, place.z);
}

/// Whether a small helicopter can stand there, with that much room around its rotor.
bool HasRoom(Vec3 place, float unevenness, float rotorRoom) {
    constexpr float SkidRoom = 3.5f;  // m to each side
    constexpr std::array Sides{Axis::Forward, -Axis::Forward, Axis::Right, -Axis::Right};
    // The centre lies one metre more than the radius above the ground, so the ground itself
    // doesn't count as an obstacle. A room of 12 m gives a ball from 1 m to 25 m above the place.
    const Vec3 rotor = place + Axis::Up * (rotorRoom + 1);
    // Four points around the middle must lie at nearly its height. This comes first because it
    // also rejects a place of infinite height before the physics is asked about the ball.
    return std::ranges::all_of(
               Sides, [&](Vec3 side) { return std::abs(TopOf(place + side * SkidRoom).y - place.y) < unevenness; }) &&
           !Physics::IsOccupied({.start = rotor, .end = rotor, .radius = rotorRoom},
                                {.layers = Kestrum::Morvask2::SceneryLayers});
}

// Bounds the search for a meadow, and at the end of AnyPilot's flight it is also the limit for how
// far from the task the soldier may stand.
constexpr float WalkingDistance = 160;  // m

/// The last open ground on a pilot's way to a task that is out of the enemies' fire.
Vec3 FindMeadow(Vec3 task, Vec3 from) {
    constexpr float OutOfFire = 90;  // m
    // A level direction of length one from the task towards the pilot's start. The two places must
    // differ on the map, or there is no direction to take.
    const Vec3 back = Normalized(Flat(from - task));
    // Tries 90, 94 and so on up to 158 m from the task. As it walks away from the task, the first
    // place with room is the last one that the pilot meets on his way in.
    for (float distance = OutOfFire; distance < WalkingDistance; distance += 4) {
        const Vec3 place = TopOf(task + back * distance);
        if (HasRoom(place, 0.6f, 12)) {
            return place;
        }
    }
    throw std::logic_error("There is no open ground before the task");
}

/// A pilot who flies by what he sees, by touch or by keyboard.
class Pilot {
public:
    // Keeps references, so the world, the player and the helicopter must outlive the pilot. He
    // neither takes the seat nor starts the engine: both must be done before he flies. `touch` has
    // to match the controls that the player's screen shows.
    Pilot(Playtest& world, Player& player, VehicleBehaviour& helicopter, bool touch)
        : world(world),
          player(player),
          hull(helicopter.GetEntity()),
          flight(HelicopterController::Of(helicopter)),
          touch(touch) {}

    // Asks for the missing height as a climb rate. For 30 m he wishes 20 at a height of 10 m,
    // which Hold limits for the stick. He stops 2 m short, so the wish is still at least 2 until
    // the end, enough to keep the climb key down. If he is already higher, he does nothing.
    void ClimbTo(float altitude) {
        Until([&] { return flight->SensorAltitude() > altitude - 2; },
              [&] { return Wish{.climb = altitude - flight->SensorAltitude()}; });
    }

    /// Turns, flies there at that height above the ground, and stops above it.
    void FlyTo(Vec3 goal, float altitude) {
        constexpr float CloseEnough = 8;  // m
        const auto way = [&] { return Flat(goal - hull.Position()); };
        // Being near is not enough: a fast helicopter would glide on past the goal, so it must
        // have slowed down too.
        Until([&] { return glm::length(way()) < CloseEnough && flight->AirSpeed() < 10; },
              [&] {
                  // A reading below zero counts as no error, so he keeps his height on it.
                  const float low = flight->SensorAltitude() < 0 ? 0 : altitude - flight->SensorAltitude();
                  // Errors up to 6 m are left alone, so that bumps in the ground don't make him
                  // pump the lift. At a goal of 40 m, 35 m is good enough, but 33 m makes him
                  // climb.
                  Wish wish{.climb = std::abs(low) > 6 ? low : 0};
                  // In the axes of the helicopter, x is to its right and z is ahead, which is also
                  // how the sticks and keys push.
                  const Vec3 local = hull.InverseTransformDirection(way());
                  const Vec3 velocity = hull.InverseTransformDirection(flight->Velocity());
                  const float speed = glm::length(velocity);
                  // The distance at which he stops pushing grows with the speed: 40 m at rest, 90
                  // m at 20 m/s. Inside it he wishes no tilt until the speed is under 5 m/s, and
                  // so lets the helicopter slow down by itself.
                  if (glm::length(way()) > 40 + 2.5f * speed) {
                      // Zero is straight ahead and positive is to the right. At 45 degrees he
                      // turns fully and doesn't push ahead; at 10 he flies ahead and turns by
                      // half; under 4 he leaves the heading as it is.
                      const float bearing = Degrees(std::atan2(local.x, local.z));
                      wish.tilt.y = std::abs(bearing) < 15 ? 1 : 0;
                      wish.turn = std::abs(bearing) > 4 ? Clamp(bearing / 20, -1, 1) : 0;
                  } else if (speed < 5) {
                      // Small taps bring the helicopter over the place.
                      const Vec3 push = local / 30.0f - velocity / 4.0f;
                      // The speed is subtracted, so he eases off before he arrives. At rest 15 m
                      // away the push is 0.5 and counts; 6 m away it is 0.2 and is dropped, which
                      // keeps him from chasing small errors.
                      wish.tilt = glm::length(push) > 0.3f ? Vec2(push.x, push.z) : Vec2();
                  }
                  return wish;
              });
    }

    // Sinks until the sensor is almost at the ground, and then waits a second for the helicopter
    // to settle on its skids.
    void Land() {
        Until([&] { return flight->SensorAltitude() < 0.1f; }, [&] { return Wish{.climb = -3}; });
        // Lifts the fingers just if they are down, which they are not at the keyboard. Clearing
        // the flag makes a later flight put them down anew instead of moving fingers that aren't
        // there.
        if (std::exchange(holdsSticks, false)) {
            player.FingerUp(TiltFinger);
            player.FingerUp(LiftFinger);
        }
        world.RunFor(1s);
    }

private:
    // What the pilot wants, apart from how he does it; Hold turns it into sticks or keys. Tilt has
    // x to the right and y ahead, and a positive turn is to the right. A default Wish means level,
    // no turn and a steady height.
    struct Wish {
        Vec2 tilt;
        float turn = 0;
        float climb = 0;  ///< m/s
    };
    // These ids must differ from those of other fingers that the same player has on the screen,
    // such as LiftThumb in the test below.
    enum : int { TiltFinger = 5, LiftFinger = 6 };

    // The loop behind the manoeuvres: decide, push the controls, step the world, look again. The
    // wish is worked out inside the player's game. It has to return void, because a failed
    // ASSERT_LT leaves it with a plain return.
    template <class Condition, class Decide>
    void Until(Condition isDone, Decide decide) {
        // The deadline is taken once, before the first check, and counts the time of the simulated
        // world.
        for (const Duration latest = world.clock.Now() + 2min; !isDone();) {
            ASSERT_LT(world.clock.Now(), latest) << "it takes him more than two minutes";
            Hold(player.Inside(decide));
            world.Step();
        }
        // Without this the last wish would stay on the controls, and the helicopter would go on
        // climbing or turning after the manoeuvre.
        Hold({});
    }

    // Called once per step. By touch it sets two sticks by degrees, while keys are either down or
    // up, so that there a wish counts only past a threshold.
    void Hold(const Wish& wish) {
        if (touch) {
            const Ref<MobileInput> input = player.Find<MobileInput>();
            // The first call puts the fingers down, later ones move them. A second touch-down
            // without a lift in between would be no gesture of a real hand.
            const bool isDown = std::exchange(holdsSticks, true);
            Push(TiltFinger, *input->cylicsJoystick, ClampLength(wish.tilt, 1), isDown);
            // The thumb holds the stick where the helicopter climbs at the wanted rate.
            const float lift = player.Inside([&] { return flight->CollectiveFor(Clamp(wish.climb, -3, 4)); });
            Push(LiftFinger, *input->movementJoystick, {wish.turn, lift}, isDown);
            return;
        }
        // How much of a full push is worth a key. A bearing of 10 degrees gives a turn of 0.5 and
        // presses E; one of 6 degrees gives 0.3 and doesn't.
        constexpr float Wanted = 0.4f;
        const std::pair<Key, bool> keys[] = {{Key::W, wish.tilt.y > Wanted},   {Key::S, wish.tilt.y < -Wanted},
                                             {Key::D, wish.tilt.x > Wanted},   {Key::A, wish.tilt.x < -Wanted},
                                             {Key::E, wish.turn > Wanted},     {Key::Q, wish.turn < -Wanted},
                                             {Key::LeftShift, wish.climb > 1}, {Key::LeftControl, wish.climb < -1}};
        // Goes through the whole table, so a key whose wish has ended is let go in the same step.
        for (const auto& [key, isDown] : keys) {
            isDown ? player.KeyDown(key) : player.KeyUp(key);
        }
    }

    // `radii` counts in radii of the stick's ring, from its centre. On a ring 200 pixels wide
    // around (300, 300), the push (0.5, 0) puts the thumb at (350, 300). The ring is measured
    // afresh, so the layout may change in flight.
    void Push(int finger, VirtualJoystick& stick, Vec2 radii, bool isDown) {
        const Rect ring = player.Inside([&] { return stick.imgBackground->ScreenRect(); });
        const Vec2 thumb = ring.Center() + radii * ring.Size() / 2.0f;
        isDown ? player.FingerMove(finger, thumb) : player.FingerDown(finger, thumb);
    }

    Playtest& world;
    Player& player;
    const Entity& hull;
    Ref<HelicopterController> flight;
    bool touch;
    // Whether the two fingers are on the sticks. It stays false for a pilot at the keyboard.
    bool holdsSticks = false;
};

/// Where an icon stands on the screen, in pixels.
Vec2 PointOfIcon(Player& player, std::string name) {
    const Ui::Picture wanted = Ui::Picture::Icon(std::move(name));
    const auto images = player.FindAll<Ui::Image>();
    const auto icon =
        std::ranges::find(images, wanted, [](const Ref<Ui::Image>& image) { return image->GetPicture(); });
    // Stops the test with the name of the icon, rather than reading past the end of the list.
    if (icon == images.end()) {
        throw std::logic_error("The screen has no icon " + wanted.icon);
    }
    return player.Inside([&] { return Ui::ElementOf((*icon)->GetEntity()).ScreenRect().Center(); });
}

/// Flies once by touch and once by keyboard and mouse. The passenger plays the other way.
class AnyPilot : public testing::TestWithParam<bool> {
protected:
    // The device is part of the name, so that the second run doesn't overwrite the first one's
    // pictures: "list" becomes helicopters/list_touch or helicopters/list_desktop.
    std::string Picture(std::string_view name) const {
        return fmt::format("helicopters/{}_{}", name, GetParam() ? "touch" : "desktop");
    }
};

// One whole trip: call the helicopter, get in, start, climb, be refused the door in the air, fly
// to a meadow by the task, land and walk off. `craft` and `flight` are in wolf's game, `seen` and
// `mirror` are the same helicopter in hawk's.
TEST_P(AnyPilot, Fly) {
    const bool touch = GetParam();
    Playtest world;
    Player& wolf = Veteran(world, "wolf", WithHelicopter(Wren), {.touchControls = touch});
    // Hawk gets the other kind of controls, so both kinds of screen are used in either run.
    Player& hawk = world.PlayerInMenu("hawk", {.touchControls = !touch});
    MatchRoom room(world);
    room.EnterTogether({&wolf, &hawk});
    // Takes a button's label together with its key, so that the same script serves both devices.
    const auto press = [&](std::string_view button, Key key) { Operate(wolf, button, key); };

    StartTask(world, wolf, Quarry);
    SoldierControls(world, wolf).PlaceAt(Interactive::HelicopterSpawner);
    world.RunFor(500ms);
    press("Call a helicopter", Key::F);
    wolf.Screenshot(Picture("list"));
    wolf.Tap("Wren");
    wolf.WaitToSee("is waiting on its pad", 6s);
    const VehicleRef craft = wolf.Inside([&] { return VehicleBehaviour::OwnedBy(SoldierOf(wolf)->userId); });
    ASSERT_TRUE(craft);
    // The helicopter reaches hawk's game some time after it stands in wolf's. Before that there is
    // no copy to ask for.
    world.RunUntil([&] { return bool(CopyOf(*craft, hawk)); }, 3s);
    const VehicleRef seen = CopyOf(*craft, hawk);
    SoldierControls(world, wolf).PlaceAt(craft->seats.exitPosition[0]->Position());
    SoldierControls(world, hawk).PlaceAt(seen->seats.exitPosition[0]->Position());
    // Remembered while both buttons are still there, to check below that this one doesn't jump
    // when wolf takes the pilot's seat and "Fly" goes away.
    const Vec2 getIn = hawk.PointOf("Get in");
    press("Fly", Key::F);
    world.RunUntil([&] { return SoldierSeat::Of(*SoldierOf(wolf)).IsDriver(); }, 3s);
    world.RunFor(1s);
    wolf.Screenshot(Picture("pilot"));
    EXPECT_TRUE(hawk.Sees("Get in") && !hawk.Sees("Fly")) << "there is a pilot";
    EXPECT_EQ(hawk.PointOf("Get in"), getIn) << "where hawk's thumb may be on its way";
    Driver passenger(world, hawk);
    passenger.GetIn(*seen, "Get in");

    const Ref<HelicopterController> flight = HelicopterController::Of(*craft);
    const Ref<HelicopterController> mirror = HelicopterController::Of(*seen);
    const Vec3 pad = craft->GetEntity().Position();
    press("Engine", Key::R);
    EXPECT_TRUE(wolf.Hears("helicopter/startup"));
    wolf.KeyDown(Key::LeftShift);
    world.RunFor(5s);
    EXPECT_LT(flight->SensorAltitude(), 0.1f) << "no lift until the rotor is up to speed";
    wolf.KeyUp(Key::LeftShift);
    EXPECT_TRUE(hawk.Hears("helicopter/startup"));
    // Together with the 5 s above this makes the 6.5 s that the other tests give the rotor before
    // they fly.
    world.RunFor(1500ms);
    wolf.Screenshot(Picture("started"));
    // Taken from hawk's game, so the lamps and the dust are checked as a passenger sees them, not
    // as the pilot does.
    const HelicopterVisualEffects& effects = *hawk.Find<HelicopterVisualEffects>();
    EXPECT_TRUE(effects.lamps->IsActive());
    EXPECT_FALSE(effects.dustParticle->IsEmitting()) << "the pad is of concrete";

    // The screen tells the pilot what climbs: by a mark on one of two sticks, or by the key's name.
    constexpr int LiftThumb = 7;
    if (touch) {
        wolf.FingerDown(LiftThumb, wolf.PointOf("Lift stick"));
        // A step between touch and drag lets the game see the thumb land on the stick before it
        // moves.
        world.Step();
        wolf.FingerMove(LiftThumb, PointOfIcon(wolf, "airplane-takeoff"));
    } else {
        EXPECT_TRUE(wolf.Sees("Climb") && wolf.Sees("Shift"));
        // The left key was tried above. The screen just says "Shift", so the right one has to lift
        // the helicopter too.
        wolf.KeyDown(Key::RightShift);
    }
    world.RunUntil([&] { return flight->SensorAltitude() > 3; }, 10s);
    touch ? wolf.FingerUp(LiftThumb) : wolf.KeyUp(Key::RightShift);
    Pilot pilot(world, wolf, *craft, touch);
    pilot.ClimbTo(30);
    wolf.Screenshot(Picture("aloft"));
    press("Leave vehicle", Key::F);
    world.RunFor(500ms);
    EXPECT_TRUE(wolf.Sees("Land before you get out"));
    press("Engine", Key::R);
    world.RunUntil([&] { return wolf.Sees("Land before you stop the engine"); }, 6s);
    world.RunFor(300ms);  // The notice before it is gone.
    wolf.CheckOverflows();
    // A refusal must change nothing: the engine still turns and the pilot still sits inside.
    EXPECT_TRUE(flight->EngineState() && SoldierOf(wolf)->InVehicle());

    const Vec3 task = wolf.Find<SandboxTask>()->GetEntity().Position();
    // Run inside wolf's game, since the search casts its rays through the physics there.
    const Vec3 meadow = wolf.Inside([&] { return FindMeadow(task, pad); });
    pilot.FlyTo(meadow, 40);
    wolf.Screenshot(Picture("there"));
    hawk.Screenshot(Picture("passenger"));
    const auto isSeenThere = [&] {
        return glm::distance(seen->GetEntity().Position(), craft->GetEntity().Position()) < 3;
    };
    world.RunUntil(isSeenThere, 3s);  // The helicopter may still glide, and others hear of that later.
    int blows = 0;
    // Counted from here on, so that bumps during the start and the flight don't spoil the check of
    // the landing. The counter is captured by reference and must outlive the flight.
    craft->GetEntity().Get<Kestrum::Morvask2::Vehicle::HullContacts>()->onImpact.Add(nullptr, [&] { ++blows; });
    pilot.Land();
    EXPECT_TRUE(touch || blows == 0) << "a gentle landing is no crash, and keys make no other";
    // The same effect was off on the pad, so it follows what lies under the helicopter and not
    // just the running rotor.
    EXPECT_TRUE(effects.dustParticle->IsEmitting());
    wolf.Screenshot(Picture("landed"));
    EXPECT_EQ(craft->CurrentArmor(), craft->MaxArmor());
    press("Engine", Key::R);
    world.RunFor(6s);
    EXPECT_EQ(mirror->EnginePower(), 0);
    for (Player* player : {&wolf, &hawk}) {
        Operate(*player, "Leave vehicle", Key::F);
        world.RunUntil([&] { return !SoldierOf(*player)->InVehicle(); }, 3s);
    }
    world.RunFor(1s);
    // Holds because FindMeadow searches below this distance, and the few metres around the
    // helicopter are all that a soldier adds.
    EXPECT_LT(glm::distance(SoldierOf(wolf, hawk)->playerObject->Position(), task), WalkingDistance);
    wolf.Screenshot(Picture("out"));
}

/// An attack helicopter with a pilot at the keyboard, whose engine runs.
struct KeyboardFlight {
    // After construction the pilot sits in the seat and the rotor is up to speed, so a test may
    // lift off at once.
    KeyboardFlight(Playtest& world, Player& player)
        : world(world), player(player), pilot(world, player), craft(pilot.CallHelicopter(Gunship)) {
        pilot.GetIn(craft, "Fly");
        player.Press(Key::R);
        world.RunFor(6500ms);
    }

    /// Holds a key, and returns where the helicopter comes to rest.
    Vec3 Hold(Key key, Duration time) const {
        player.KeyDown(key);
        world.RunFor(time);
        player.KeyUp(key);
        // Time to level out and stop. Without it the result would be a point on the way, and
        // comparisons with it would measure the remaining glide.
        world.RunFor(4s);
        return craft.GetEntity().Position();
    }

    Playtest& world;
    Player& player;
    Driver pilot;
    // Must stay below `pilot`, because members are built in the order of declaration and he is the
    // one who calls it.
    VehicleBehaviour& craft;
};

/// Flies once as the master with a guest beside him, and once the other way round.
class KeyboardPilot : public testing::TestWithParam<bool> {};

// The order in which the two enter decides who is the master. The helicopter must hover by itself
// in both roles, also while a window takes the keyboard away from the pilot.
TEST_P(KeyboardPilot, HoldsTheHeightBehindEveryWindow) {
    const bool isMaster = GetParam();
    Playtest world;
    Player& wolf = world.PlayerInMenu("wolf", {.touchControls = false});
    Player& hawk = world.PlayerInMenu("hawk");
    MatchRoom(world).EnterTogether(isMaster ? std::vector{&wolf, &hawk} : std::vector{&hawk, &wolf});
    const KeyboardFlight flight(world, wolf);
    const VehicleBehaviour& craft = flight.craft;
    Driver passenger(world, hawk);
    passenger.GetIn(*CopyOf(craft, hawk), "Get in");
    const Vec3 start = flight.Hold(Key::LeftShift, 8s);
    EXPECT_GT(HelicopterController::Of(craft)->SensorAltitude(), 25);
    // First without a window, to show that the hover itself is steady: under half a metre sideways
    // and one metre in height over 20 s.
    world.RunFor(20s);
    const Vec3 drift = craft.GetEntity().Position() - start;
    EXPECT_LT(glm::length(Flat(drift)), 0.5f);
    EXPECT_LT(std::abs(drift.y), 1);
    for (const Key window : {Key::M, Key::Enter, Key::Escape, Key::B}) {
        // Names the key in a failure, as the checks read alike for the four windows.
        SCOPED_TRACE(static_cast<int>(window));
        wolf.Press(window);
        // Lets the window open before the position is noted, so that the 14 s after it measure the
        // hover alone.
        world.RunFor(1s);
        const Vec3 before = craft.GetEntity().Position();
        world.RunFor(14s);
        EXPECT_LT(glm::distance(craft.GetEntity().Position(), before), 0.5f) << "behind a window";
        // Compared with the pilot's position, so it catches both a drift and a copy that lags
        // behind.
        EXPECT_LT(glm::distance(CopyOf(craft, hawk)->GetEntity().Position(), before), 0.5f) << "for the passenger";
        wolf.Press(Key::Escape);
        world.RunFor(1s);
    }
}

INSTANTIATE_TEST_SUITE_P(HelicopterCrew, KeyboardPilot, testing::Bool(),
                         [](const auto& isMaster) { return isMaster.param ? "AsMaster" : "AsGuest"; });

// Follows one flight through turning, flying ahead, crossing a ridge, changing seats and landing.
// Each part starts from the state that the one before leaves, so the order and the pauses matter.
TEST(HelicopterCrew, AKeyboardHoldsTheHeight) {
    Playtest world;
    Player& wolf = MatchRoom(world).Enter("wolf", {.touchControls = false});
    const KeyboardFlight flight(world, wolf);
    const Driver& pilot = flight.pilot;
    const VehicleBehaviour& craft = flight.craft;
    const Vec3 start = flight.Hold(Key::LeftShift, 8s);
    wolf.KeyDown(Key::E);
    world.RunFor(1s);
    EXPECT_GT(craft.compoments.body->AngularVelocity().y, 0.5f);
    wolf.KeyUp(Key::E);
    world.RunFor(1s);
    EXPECT_LT(std::abs(craft.compoments.body->AngularVelocity().y), 0.05f) << "it stays where the pilot turned it";
    wolf.Press(Key::C);
    wolf.Press(Key::C);
    world.RunFor(500ms);
    wolf.Screenshot("helicopters/cockpit");

    wolf.KeyDown(Key::W);
    world.RunFor(3s);
    wolf.Screenshot("helicopters/cockpit_ahead");
    wolf.KeyUp(Key::W);
    EXPECT_GT(HelicopterController::Of(craft)->AirSpeed(), 50);
    EXPECT_NEAR(craft.GetEntity().Position().y, start.y, 5);
    // Lets it come to rest, since the ridge is placed relative to the helicopter.
    world.RunFor(5s);

    // The ridge ahead reaches above the skids. A pilot who only holds the key ahead passes over it.
    const Vec3 ridge = craft.GetEntity().TransformPoint({0, 0, 180});
    // The block is 4 m high around the height of the helicopter, so its top is 2 m above that:
    // flying straight on would hit it.
    AddBlock(wolf, ridge, {120, 4, 10});
    wolf.KeyDown(Key::W);
    // Below -20 the ridge lies 20 m behind, so the tail is over it as well.
    world.RunUntil([&] { return craft.GetEntity().InverseTransformPoint(ridge).z < -20; }, 15s);
    wolf.KeyUp(Key::W);
    // Eight metres above the middle of the ridge, which is 6 m above its top.
    EXPECT_GT(craft.GetEntity().Position().y, ridge.y + 8);

    // A pilot who comes back to the stick stays at the height that he finds.
    flight.Hold(Key::LeftShift, 8s);
    // Changes to another seat and back, so that nobody is at the stick for a while.
    wolf.Press(Key::Digit2);
    world.RunUntil([&] { return !pilot.Seat().IsDriver(); }, 3s);
    world.RunFor(1s);
    wolf.Press(Key::Digit1);
    world.RunUntil([&] { return pilot.Seat().IsDriver(); }, 3s);
    world.RunFor(2s);
    // Read after 2 s in the seat. The check compares with this height, not with the one at which
    // he left the stick.
    const float found = craft.GetEntity().Position().y;
    world.RunFor(5s);
    EXPECT_NEAR(craft.GetEntity().Position().y, found, 2);
    AddBlock(wolf, craft.GetEntity().Position() - Vec3(0, 15, 0), {60, 1, 60});  // There may be trees below.
    wolf.KeyDown(Key::LeftControl);
    world.RunUntil([&] { return HelicopterController::Of(craft)->SensorAltitude() < 0.1f; }, 60s);
    wolf.KeyUp(Key::LeftControl);
    EXPECT_EQ(craft.CurrentArmor(), craft.MaxArmor());
}

/// The middle of a roof among the map's sites on which a small helicopter has room, also for its rotor.
Vec3 FindFlatRoof() {
    constexpr float Search = 80;  // m around each site
    for (const Content::Maps::TaskSite& site : Content::Maps::PrepareMap(Content::Maps::MapId::Marusha).tasks) {
        // Walks a grid of one metre, 161 by 161 points around a site, and takes the first that
        // fits. The cheap test of height runs before the one of room, which casts four more rays.
        for (float east = -Search; east <= Search; east += 1) {
            for (float north = -Search; north <= Search; north += 1) {
                const Vec3 middle = TopOf(site.center + Vec3(east, 0, north));
                // The same column with the terrain alone. A top more than 2.5 m above it belongs
                // to something that stands on the ground, such as a roof.
                const float ground = TopOf(middle, {.layers = MaskOf(Kestrum::Morvask2::GameLayers::TERRAIN)}).y;
                if (middle.y > ground + 2.5f && HasRoom(middle, 0.05f, 5.5f)) {
                    return middle;
                }
            }
        }
    }
    throw std::logic_error("The map has no flat roof");
}

// Sets the helicopter on a roof from outside, then checks that it neither slides while the rotor
// spins up nor takes harm when it lifts off.
TEST(HelicopterCrew, AStartFromAFlatRoof) {
    Playtest world;
    Player& wolf = MatchRoom(world).Enter("wolf");
    Driver driver(world, wolf);
    VehicleBehaviour& craft = driver.CallHelicopter(Wren);
    driver.GetIn(craft, "Fly");
    const Vec3 roof = wolf.Inside(FindFlatRoof);
    wolf.Inside([&] { craft.GetEntity().SetPose(roof, Quat()); });
    world.RunFor(2s);
    wolf.Screenshot("helicopters/roof");
    wolf.Tap("Engine");
    world.RunFor(6500ms);
    EXPECT_LT(glm::distance(craft.GetEntity().Position(), roof), 0.5f);
    Pilot(world, wolf, craft, true).ClimbTo(15);
    // ClimbTo(15) ends above 13 m on the sensor, so 10 m over the roof leaves some slack.
    EXPECT_GT(craft.GetEntity().Position().y, roof.y + 10);
    EXPECT_EQ(craft.CurrentArmor(), craft.MaxArmor());
}

// At a height of 30.3 the sensor reads more than 35, as it measures down to the bottom, while the
// screen must show the 30 m to the water.
TEST(HelicopterCrew, TheAltimeterTellsOfTheSeaAndNotOfItsBottom) {
    Seaside sea(&Driver::CallHelicopter, Wren);
    sea.MoveTo({220, 30.3f, -260});
    EXPECT_GT(HelicopterController::Of(sea.vehicle)->SensorAltitude(), 35);
    EXPECT_TRUE(sea.wolf.Sees("30 m"));
}

TEST(HelicopterCrew, NobodyGetsOutOverDeepWater) {
    Seaside sea(&Driver::CallHelicopter, Wren);
    const HelicopterController& flight = *HelicopterController::Of(sea.vehicle);
    // Hovers at a place and asks whether the door would open. Both places must read under 5 m on
    // the sensor, so that the height above the bottom can't be what tells them apart.
    const auto canLeaveAt = [&](Vec3 place) {
        sea.MoveTo(place);
        EXPECT_LT(flight.SensorAltitude(), 5);
        return sea.wolf.Inside([&] { return !flight.ExitRefusal(); });
    };
    EXPECT_TRUE(canLeaveAt({200, 1, -380})) << "he can stand there";
    // Asks to get out where it is allowed. The next line then moves the helicopter over deep
    // water, so the way out has to be judged again at the moment when he would leave.
    sea.wolf.Inside([&] { sea.driver.Seat().OnVehicleExitRequest(); });
    EXPECT_FALSE(canLeaveAt({225, 1, -430})) << "the bottom is just as near, but under 3.5 m of water";
    sea.world.RunFor(200ms);
    EXPECT_TRUE(sea.driver.Seat().CurrentVehicleBehaviour()) << "it flew on while the screen turned black";
}

TEST(HelicopterCrew, NobodyGetsOutOntoABankThatIsTooSteepToStandOn) {
    Seaside sea(&Driver::CallHelicopter, Gunship);
    sea.wolf.Tap("Commander seat");
    sea.world.RunFor(1s);
    sea.MoveTo({163.8f, 2.1f, 41.2f}, 83);  // The co-pilot's door is over a bank that falls off into the harbour.
    sea.world.RunFor(1500ms);
    sea.driver.GetOut();
    sea.world.RunFor(2s);
    EXPECT_TRUE(SoldierOf(sea.wolf)->IsAlive());
    // The sea is at height 0, so he stands on land and not in the harbour.
    EXPECT_GT(SoldierOf(sea.wolf)->playerObject->Position().y, 0);
}

/// The view ids of the guns whose shots a player hears, with the spatial blends: 0 as the gunner hears his own gun, and
/// 1 as others hear it from its place. A shot from elsewhere has the id 0.
using ShotsHeard = std::set<std::pair<int, float>>;

// Matches playing shot sounds to guns by place. The result is a set, so several shots of one gun
// count once and the rate of fire doesn't matter.
ShotsHeard ShotsHeardBy(Player& listener, std::initializer_list<int> guns) {
    constexpr float AtTheGun = 0.5f;  // m
    ShotsHeard heard;
    for (const Ref<AudioSource>& source : listener.FindAll<AudioSource>()) {
        if (source->IsPlaying() && source->clip->Name().find("/fire_") != std::string::npos) {
            const auto* gun = std::ranges::find_if(guns, [&](int id) {
                // A view id names the same gun in the games of all players, but the place must
                // come from the listener's own copy, where the sound is.
                const Entity& mount = listener.Inside([&] { return Online::Relay().FindView(id); })->GetEntity();
                return glm::distance(mount.Position(), source->GetEntity().Position()) < AtTheGun;
            });
            // A sound that belongs to neither gun goes in with id 0, so it makes a comparison fail
            // instead of vanishing.
            heard.emplace(gun != guns.end() ? *gun : 0, source->spatialBlend);
        }
    }
    return heard;
}

TEST(HelicopterCrew, APilotOnASlowLinkStartsTheEngineAtOnce) {
    auto [world, room, wolf, hawk] = TwoPlayers();
    Driver pilot(world, hawk);
    VehicleBehaviour& craft = pilot.CallHelicopter(Nightjar);
    // Set after the helicopter is there, so that the delay falls on entering and starting.
    world.network.SetConditions({.delay = 400ms});
    hawk.Inside([&] { pilot.Seat().AcceptVehicleEnter(SoldierSeat::Driver, craft); });
    world.RunUntil([&] { return pilot.Seat().IsDriver(); });
    // The point of the test: he sits as the driver, but the helicopter doesn't belong to his game
    // yet. The engine event below is sent in just this gap and must not get lost.
    ASSERT_FALSE(craft.IsMine());
    hawk.Inside([&] { craft.EngineChangeStateEvent.Call(); });
    world.RunUntil([&] { return HelicopterController::Of(craft)->EngineState(); }, 5s);
    EXPECT_TRUE(craft.IsMine());
}

// Two gunners in one helicopter: first their seats and the heat of their guns, then the sound of
// their shots in flight, and last a kill that is credited to the gunner.
TEST(HelicopterCrew, DoorGuns) {
    Range range;
    Playtest& world = range.world;
    Player& wolf = range.master;
    Player& hawk = range.Enter("hawk", Range::At(4, -60));
    Driver left(world, wolf);
    Driver right(world, hawk);
    VehicleBehaviour& craft = left.CallHelicopter(Nightjar);
    world.RunUntil([&] { return bool(CopyOf(craft, hawk)); }, 3s);
    left.GetIn(craft, "Get in");
    right.GetIn(*CopyOf(craft, hawk), "Get in");
    for (Player* player : {&wolf, &hawk}) {
        // Both tap the same button, yet they must end up at different guns, which the ids below
        // prove.
        player->Tap("Gunner seat");
        world.RunFor(2s);
    }
    const auto gun = left.Seat().CurrentVehicleWeapon();
    const auto other = right.Seat().CurrentVehicleWeapon();
    ASSERT_TRUE(gun && other && gun->pw->Id() != other->pw->Id());
    wolf.Screenshot("helicopters/door_left");
    hawk.Screenshot("helicopters/door_right");
    const Entity& hull = craft.GetEntity();
    ScreenshotFrom(hawk, hull.TransformPoint({-6, 2.6f, 4}), hull.TransformPoint({0, 1.6f, 0}), "helicopters/gunners");
    wolf.FingerDown(3, wolf.PointOf("Fire"));
    world.RunFor(1s);
    wolf.Screenshot("helicopters/door_firing");
    wolf.FingerUp(3);
    // Wolf alone has fired, so the other gun must be cold: heat belongs to a gun and not to the
    // helicopter.
    EXPECT_GT(gun->HeatValue(), 2);
    EXPECT_EQ(other->HeatValue(), 0);

    Player& lynx = range.Enter("lynx", Range::At(20, -60));
    wolf.Inside([&] {
        craft.GetEntity().SetPose(Range::At(0, -50) + Axis::Up * 20.0f, Quat());
        // At 60 m/s a sound that stayed where the shot was fired would soon be farther from the
        // gun than ShotsHeardBy allows, and would show up with id 0.
        craft.compoments.body->SetVelocity({0, 0, 60});
    });
    for (Player* gunner : {&wolf, &hawk}) {
        gunner->FingerDown(3, gunner->PointOf("Fire"));
    }
    // Long enough for the shots to reach the slowest listener and to be playing there.
    world.RunFor(500ms + world.network.LongestWay());
    for (Player* listener : {&wolf, &hawk, &lynx}) {
        SCOPED_TRACE(listener->Name());
        // Wolf expects 0 for his own gun and 1 for the other, hawk the reverse, and lynx, who has
        // no gun here, 1 for both.
        EXPECT_EQ(ShotsHeardBy(*listener, {gun->pw->Id(), other->pw->Id()}),
                  (ShotsHeard{{gun->pw->Id(), listener == &wolf ? 0.0f : 1.0f},
                              {other->pw->Id(), listener == &hawk ? 0.0f : 1.0f}}));
    }
    for (Player* gunner : {&wolf, &hawk}) {
        gunner->FingerUp(3);
    }

    wolf.Inside([&] {
        // Turned by a quarter, so that a door faces the enemy and not the nose.
        craft.GetEntity().SetPose(Range::At(0, -50), Euler(0, 90, 0));
        craft.compoments.body->SetVelocity({});
    });
    world.RunFor(2s);  // until it stands
    const EnemyRef enemy = range.AddEnemy(Range::At(0, -20));
    LayOn(world, wolf, *gun, ZoneOf(enemy, "Spine"));
    wolf.FingerDown(3, wolf.PointOf("Fire"));
    // The enemy may be dead or already gone from the scene, so the reference is tested before it
    // is used.
    range.TimeUntil([&] { return !enemy || !enemy->IsAlive(); });
    wolf.FingerUp(3);
    const Path kills = Path(UserTree::HelicopterKills) / Nightjar;
    // The kill is stored some time after the shot, hence the wait.
    world.RunUntil([&] { return StoredNumber(world, wolf, kills) == 1; }, 5s);
}

class AnyMap : public testing::TestWithParam<int> {};

TEST_P(AnyMap, HasPadsToFlyFrom) {
    // Indexed by the map under test, so a further map needs a further entry here; `at` throws if
    // it is missing.
    constexpr std::array Helicopters{4, 8, 3};  // the largest, one with two rotors on a mast, and one with doors
    Playtest world;
    Player& wolf = MatchRoom(world, {.map = GetParam()}).Enter("wolf");
    Driver driver(world, wolf);
    VehicleBehaviour& craft = driver.CallHelicopter(Helicopters.at(GetParam()));
    driver.GetIn(craft, "Fly");
    wolf.Tap("Engine");
    world.RunFor(6500ms);
    wolf.Screenshot(fmt::format("helicopters/pad_map{}", GetParam()));
    Pilot pilot(world, wolf, craft, true);
    pilot.ClimbTo(35);
    const Vec3 pad = craft.GetEntity().Position();
    // Shrinks the place towards the origin of the map: (500, 300) becomes (200, 120). FlyTo
    // ignores the height of its goal and takes the 40 m instead.
    pilot.FlyTo(pad * Vec3(0.4f, 1, 0.4f), 40);
    wolf.Screenshot(fmt::format("helicopters/over_map{}", GetParam()));
    driver.ChangeView();
    driver.ChangeView();
    wolf.Screenshot(fmt::format("helicopters/inside_map{}", GetParam()));
    EXPECT_EQ(craft.CurrentArmor(), craft.MaxArmor());
}

INSTANTIATE_TEST_SUITE_P(HelicopterJourney, AnyMap, testing::Values(0, 1, 2));

/// Two players hover over the first pad.
class HelicopterJourney : public testing::Test, protected TwoPlayers {
protected:
    // Brings the helicopter to the state from which the tests start: hawk aboard as a passenger,
    // wolf at the controls, the rotor at speed and a hover 30 m above the pad. The pad is noted
    // before the lift-off, so it marks the ground.
    HelicopterJourney() {
        craft = pilot.CallHelicopter(Nightjar);
        world.RunUntil([&] { return bool(CopyOf(*craft, hawk)); }, 3s);
        seen = CopyOf(*craft, hawk);
        passenger.GetIn(*seen, "Get in");
        pilot.GetIn(*craft, "Fly");
        flight = HelicopterController::Of(*craft);
        mirror = HelicopterController::Of(*seen);
        pad = craft->GetEntity().Position();
        wolf.Inside([&] { craft->EngineChangeStateEvent.Call(); });
        world.RunFor(6500ms);
        HoverAt(pad + Vec3(0, 30, 0));
    }

    // Puts the helicopter there at once, facing along the world's axes and without speed, with
    // just the lift that keeps its height. Close to a surface it simply comes to stand on it. The
    // engine must run already.
    void HoverAt(Vec3 place) {
        wolf.Inside([&] {
            craft->GetEntity().SetPose(place, Quat());
            craft->compoments.body->SetVelocity({});
            pilot.Fly({.collective = flight->CollectiveFor(0)});
        });
        world.RunFor(1s);
    }

    /// Lands across two roofs, `gap` m apart, and returns the middle between them. The altitude sensor looks through
    /// the gap.
    Vec3 LandAcrossRoofs(float gap) {
        const Vec3 roofs = pad + Vec3(0, 20, 0);
        // A block exists in the game of the player it is added for. Both need the roofs, because
        // both will stand on them.
        for (Player* player : {&wolf, &hawk}) {
            for (const float side : {-1.0f, 1.0f}) {
                // The blocks are 10 m wide, so their inner edges are half a gap from the middle.
                // With 2.2 m their centres are at 6.1 and the edges at 1.1. Their tops are exactly
                // at the returned height.
                AddBlock(*player, roofs + Vec3(side * (gap / 2 + 5), -0.5f, 0), {10, 1, 20});
            }
        }
        HoverAt(roofs + Vec3(0, 0.1f, 0));
        world.RunFor(2s);
        return roofs;
    }

    // Backs the helicopter at 3 m/s into a thin post one metre behind the tail rotor. It pushes
    // along the world's z axis, so the helicopter should face as HoverAt leaves it. The post is in
    // wolf's game alone, whose physics decides the crash.
    void LoseTailRotor() {
        Entity& post = AddBlock(wolf, PlaceOf("TailRotor") - Vec3(0, 0, 1), {0.3f, 12, 0.3f});
        wolf.Inside([&] { craft->compoments.body->SetVelocity({0, 0, -3}); });
        world.RunUntil([&] { return flight->TailRotorFail(); }, 3s);
        // Taken away, or it would go on hitting a helicopter that spins or is being repaired.
        wolf.Inside([&] { post.Destroy(); });
    }

    Vec3 PlaceOf(std::string_view part) const { return craft->GetEntity().FindDescendant(part)->Position(); }

    // These use the world and the players of TwoPlayers, which as the base class is built before
    // the members.
    Driver pilot{world, wolf};
    Driver passenger{world, hawk};
    // The copy in wolf's game, which `flight` belongs to. `seen` and `mirror` are its counterparts
    // in hawk's game.
    VehicleRef craft;
    VehicleRef seen;
    Ref<HelicopterController> flight;
    Ref<HelicopterController> mirror;
    Vec3 pad;
};

TEST_F(HelicopterJourney, CrashOfTheTailRotorSpinsItDown) {
    HoverAt(pad + Vec3(22, 30, 0));  // The pad would repair it.
    AddBlock(wolf, PlaceOf("TailRotor") - Vec3(0, 0, 3), {0.3f, 12, 0.3f});
    wolf.Inside([&] { craft->compoments.body->SetVelocity({0, 0, -8}); });
    world.RunUntil([&] { return flight->TailRotorFail(); }, 3s);
    // The blow costs about a fifth of the armor, give or take a twentieth of the full amount.
    EXPECT_NEAR(craft->CurrentArmor(), 0.8f * craft->MaxArmor(), 0.05f * craft->MaxArmor());
    world.RunFor(700ms);
    wolf.Screenshot("helicopters/crash");
    EXPECT_FALSE(flight->MainRotorFail() || flight->TailFail());
    EXPECT_TRUE(wolf.Hears("helicopter/alarm"));
    EXPECT_GT(glm::length(craft->compoments.body->AngularVelocity()), 1);
    // Hawk's game has to know of the failure and sound the alarm within one trip over the network.
    world.RunUntil([&] { return mirror->TailRotorFail() && hawk.Hears("helicopter/alarm"); },
                   world.network.LongestWay());
    world.RunUntil([&] { return seen->GetEntity().Position().y < pad.y + 15; }, 8s);
    world.RunFor(6s);
    EXPECT_TRUE(SoldierOf(wolf)->IsAlive() && SoldierOf(hawk)->IsAlive());
    for (Player* player : {&wolf, &hawk}) {
        // Leaves without asking the helicopter, so that what follows doesn't hang on how the wreck
        // lies.
        player->Inside([&] { SoldierSeat::Of(*SoldierOf(*player)).LeaveAtOnce(); });
    }
    world.RunFor(1s);
    EXPECT_FALSE(wolf.Hears("helicopter/alarm") || hawk.Hears("helicopter/alarm")) << "nobody is left to warn";
    pilot.GetIn(*craft, "Fly");
    EXPECT_TRUE(wolf.Hears("helicopter/alarm"));
    // The event switches the engine over. It was running, so this stops it, and the alarm must end
    // with it.
    wolf.Inside([&] { craft->EngineChangeStateEvent.Call(); });
    world.RunFor(100ms);
    EXPECT_FALSE(wolf.Hears("helicopter/alarm")) << "the engine is off";
}

TEST_F(HelicopterJourney, CrashOfTheMainRotorNeedsAWallAndNoSoldier) {
    Player& lynx = room.Enter("lynx");
    HoverAt(pad + Vec3(0, 0.05f, 0));
    // A block beside the hull that lifts lynx into the disc of the rotor. It is added in all three
    // games, so that he stands on it in the eyes of everybody.
    const Vec3 step = PlaceOf("MainRotor") + Vec3(4, -2.9f, 0);
    for (Player* player : {&wolf, &hawk, &lynx}) {
        AddBlock(*player, step, {1.5f, 1, 1.5f});
    }
    SoldierControls(world, lynx).PlaceAt(step + Vec3(0, 0.6f, 0));
    world.RunFor(2s);
    EXPECT_FALSE(flight->MainRotorFail()) << "it turns through his helmet";

    HoverAt(pad + Vec3(0, 40, 0));
    // A wall as wide as 40 m, so the blades meet it before the helicopter could slip past.
    AddBlock(wolf, craft->GetEntity().Position() + Vec3(0, 0, 12), {40, 30, 1});
    wolf.Inside([&] { craft->compoments.body->SetVelocity({0, 0, 20}); });
    world.RunUntil([&] { return flight->MainRotorFail(); }, 4s);
    world.RunFor(300ms);
    EXPECT_TRUE(flight->ExitRefusal()) << "it falls";
    wolf.Screenshot("helicopters/rotor_lost");
    world.RunUntil([&] { return mirror->MainRotorFail() && hawk.Hears("main_rotor_crash"); },
                   world.network.LongestWay());
}

TEST_F(HelicopterJourney, CrashIsMendedOnThePad) {
    // The tail in the axes of its helicopter, so that places can be compared although the
    // helicopter has moved in between.
    const auto tailOf = [](const VehicleRef& copy) {
        const Entity& tail = *HelicopterController::Of(*copy)->visiualParts.Tail;
        return copy->GetEntity().InverseTransformPoint(tail.Position());
    };
    const Vec3 boom = tailOf(craft);
    world.frameTime = 50ms;  // Several steps of the physics to a frame.
    HoverAt(pad + Vec3(0, 0.05f, 0));
    // Twice, because a mended tail must be able to break and be mended again.
    for (int crash = 0; crash < 2; ++crash) {
        Entity& boulder = AddBlock(wolf, craft->GetEntity().TransformPoint({4, 2.2f, -5.5f}), {1, 1, 1});
        // A loose body of 500 kg, thrown from the right against the tail boom at 15 m/s.
        wolf.Inside([&] { boulder.Add<RigidBody>(500.0f).SetVelocity(-Axis::Right * 15.0f); });
        world.RunUntil([&] { return flight->TailFail() && mirror->TailFail(); }, 3s);
        wolf.Inside([&] { boulder.Destroy(); });
        ScreenshotFrom(hawk, pad + Vec3(14, 5, -10), pad + Vec3(0, 2, -3),
                       fmt::format("helicopters/tail_lost{}", crash));
        world.RunUntil([&] { return !flight->TailFail() && !mirror->TailFail(); }, 20s);
        EXPECT_FALSE(flight->TailRotorFail() || mirror->TailRotorFail());
        world.RunFor(1s);
        // Back within a centimetre of where it was before the first crash, in both games.
        EXPECT_LT(glm::distance(tailOf(craft), boom), 0.01f);
        EXPECT_LT(glm::distance(tailOf(seen), boom), 0.01f);
    }
    ScreenshotFrom(hawk, pad + Vec3(14, 5, -10), pad + Vec3(0, 2, -3), "helicopters/tail_mended");

    Entity& post = AddBlock(wolf, PlaceOf("MainRotor") + Vec3(0, 0, 4), {0.3f, 1, 0.3f});
    world.RunUntil([&] { return mirror->MainRotorFail(); }, 3s);
    wolf.Inside([&] { post.Destroy(); });
    // Hawk misses both the repair of the main rotor and the loss of the tail rotor. Once he is
    // back, his copy must catch up with the two changes and not just with the latest.
    world.network.Cut("hawk");
    world.RunUntil([&] { return !flight->MainRotorFail(); }, 20s);
    LoseTailRotor();
    world.network.Restore("hawk");
    world.RunUntil([&] { return !mirror->MainRotorFail() && mirror->TailRotorFail(); }, 5s);
    world.RunUntil([&] { return !flight->TailRotorFail() && !mirror->TailRotorFail(); }, 20s);
    // Full lift as the last proof: a helicopter that is mended in name only would not rise.
    pilot.Fly({.collective = 1});
    world.RunUntil([&] { return mirror->SensorAltitude() > 10; }, 10s);
}

TEST_F(HelicopterJourney, CrashAcrossTwoRoofsLetsEverybodyOut) {
    const Vec3 roofs = LandAcrossRoofs(2.2f);
    EXPECT_TRUE(flight->ExitRefusal() && mirror->ExitRefusal()) << "it can still fly";
    AddBlock(wolf, PlaceOf("MainRotor") + Vec3(0, 0, 4), {0.3f, 1, 0.3f});
    world.RunUntil([&] { return mirror->MainRotorFail(); }, 2s);
    world.RunFor(2s);
    // The sensor looks through the gap to the ground 20 m below. It reads as if in the air
    // although the helicopter stands, so the door can't go by the sensor alone.
    EXPECT_GT(flight->SensorAltitude(), 10);
    pilot.GetOut();
    passenger.GetOut();
    for (Player* player : {&wolf, &hawk}) {
        // On the roofs, and not down in the gap between them.
        EXPECT_NEAR(SoldierOf(*player)->playerObject->Position().y, roofs.y, 0.5f) << player->Name();
        EXPECT_TRUE(SoldierOf(*player)->IsAlive()) << player->Name();
    }
}

TEST_F(HelicopterJourney, CrashAcrossTwoRoofsLetsThemOutThoughItSpins) {
    LandAcrossRoofs(2.6f);
    LoseTailRotor();
    // Lets go of the controls, so that the weight comes to rest on the roofs while the hull may
    // still turn.
    pilot.Fly({});
    world.RunUntil([&] { return flight->SensorAltitude() > 10 && !flight->ExitRefusal() && !mirror->ExitRefusal(); },
                   4s);
}

TEST_F(HelicopterJourney, CrashLetsNobodyOutInTheAir) {
    HoverAt(pad + Vec3(0, 12, 0));
    LoseTailRotor();
    pilot.Fly({.collective = 1});
    world.RunUntil([&] { return mirror->TailRotorFail(); }, 2s);
    // From now on hawk's copy gets no news and stands still in the air. Stillness alone must not
    // open the door for him.
    world.network.Cut("hawk");
    world.RunFor(3s);
    EXPECT_GT(flight->SensorAltitude(), 5);
    EXPECT_TRUE(flight->ExitRefusal()) << "it hardly sinks at full lift";
    EXPECT_TRUE(mirror->ExitRefusal()) << "it stands still in the eyes of a passenger without news";
}

// Two players believe that they have the pilot's seat. When the connection returns, hawk has to
// give it up, and must then be given another place and not be put outside at 30 m.
TEST_F(HelicopterJourney, WhoLosesThePilotsSeatInTheAirStaysAboard) {
    HoverAt(pad);
    pilot.GetOut();
    passenger.GetOut();
    world.network.Cut("hawk");
    // Hawk is cut off, so his own game seats him while wolf's knows nothing of it.
    hawk.Inside([&] { seen->VehicleEnterRequest(SoldierSeat::Driver, *SoldierOf(hawk)); });
    pilot.GetIn(*craft, "Fly");
    HoverAt(pad + Vec3(0, 30, 0));
    world.network.Restore("hawk");
    EXPECT_TRUE(passenger.Seat().IsDriver()) << "in his own game";
    world.RunUntil([&] { return !passenger.Seat().IsDriver(); }, 8s);
    EXPECT_TRUE(SoldierOf(hawk)->InVehicle()) << "he would fall from the sky";
}

TEST_F(HelicopterJourney, CrashLeavesNoTailBehind) {
    // Counts loose bodies named "Tail" in one player's game.
    const auto tails = [](Player& player) {
        const auto isTail = [](const Ref<RigidBody>& part) { return part->GetEntity().Name() == "Tail"; };
        return std::ranges::count_if(player.FindAll<RigidBody>(), isTail);
    };
    // Takes the whole armor at once, which blows the helicopter up.
    wolf.Inside([&] { craft->AddArmor(-craft->MaxArmor()); });
    world.RunUntil([&] { return seen->IsExploded(); }, 2s);
    // The explosion kills those aboard. The wait gives hawk time to be back on his feet.
    world.RunUntil([&] { return SoldierOf(hawk)->IsAlive(); }, 12s);
    world.RunFor(1s);
    ScreenshotFrom(hawk, pad + Vec3(18, 8, 18), pad + Vec3(0, 4, 0), "helicopters/wreck");
    EXPECT_EQ(tails(wolf) + tails(hawk), 2);
    world.RunUntil([&] { return wolf.FindAll<VehicleBehaviour>().empty() && hawk.FindAll<VehicleBehaviour>().empty(); },
                   20s);
    world.RunFor(100ms);
    // The tail is a body of its own, so it has to be removed along with the wreck and doesn't go
    // by itself.
    EXPECT_EQ(tails(wolf) + tails(hawk), 0);
}

TEST_F(HelicopterJourney, CrashIsSeenByANewcomerWhereItHappened) {
    Player& lynx = world.PlayerInMenu("lynx");
    // Far from the pad, so that a tail shown at the place where the helicopter was called would
    // fail the distance check below.
    HoverAt(pad + Vec3(70, 15, 0));
    wolf.Inside([&] { craft->AddArmor(-craft->MaxArmor()); });
    // Lynx enters after the explosion, so he hasn't witnessed it and has to learn of the wreck
    // from the state of the match.
    room.EnterTogether({&lynx});
    const auto parts = lynx.FindAll<RigidBody>();
    const auto tail = std::ranges::find(parts, "Tail", [](const auto& part) { return part->GetEntity().Name(); });
    ASSERT_TRUE(tail != parts.end());
    EXPECT_LT(glm::distance((*tail)->GetEntity().Position(), craft->GetEntity().Position()), 25);
}

TEST_F(HelicopterJourney, CrashOfThePilotsGameBringsThePassengerDownAlive) {
    pilot.Fly({.cyclic = {0, 1}, .collective = 0.5f});
    world.RunFor(1s);
    // Ends wolf's game in full flight. From here on the test looks at hawk's copy alone.
    wolf.Kill();
    // Hawk's game must take the helicopter over and bring it down without a pilot, within a
    // minute.
    world.RunUntil([&] { return seen->IsMine() && mirror->SensorAltitude() < 0.2f; }, 60s);
    world.RunFor(2s);
    EXPECT_LT(mirror->AirSpeed(), 1);
    EXPECT_TRUE(SoldierOf(hawk)->IsAlive());
    // A tenth of the armor may go, so a firm touch-down passes but a crash does not.
    EXPECT_GT(seen->CurrentArmor(), 0.9f * seen->MaxArmor());
    passenger.GetOut();
}

INSTANTIATE_TEST_SUITE_P(HelicopterJourney, AnyPilot, testing::Bool(),
                         [](const auto& device) { return device.param ? "Touch" : "KeyboardAndMouse"; });

}  // namespace
}  // namespace Testing
