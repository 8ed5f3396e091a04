/*
 * Plays a soldier through simulated fingers, keys and mouse and checks where he goes, what he sees
 * and hears, and when the match stops listening to him. A test builds a world, lets a player enter
 * a room and steers him through SoldierControls; it then lets simulated time pass and reads
 * positions, sounds and state straight from the running game. Many tests first move him to a bare
 * yard and set up blocks there, so that distances are known to the centimetre. Tests on
 * EitherHands take the kind of controls from their parameter, the others choose it themselves.
 * Input stays held until it is released, so the order of pushes, waits and stops matters
 * throughout.
 */
#include "engine/input/input.h"
#include "engine/physics/physics.h"
#include "engine/render/light.h"
#include "engine/render/particles.h"
#include "engine/render/terrain.h"
#include "engine/render/texture.h"
#include "engine/scene/scene.h"
#include "game/base/framework/events.h"
#include "game/match/hud/player_general_canvas.h"
#include "game/match/soldier/interaction/interactive_collider.h"
#include "game/match/soldier/interaction/interactive_door.h"
#include "game/match/soldier/target_dedector.h"
#include "game/match/soldier/wading_rings.h"
#include "training_ground.h"

namespace Testing {
namespace {

using namespace Engine;
using namespace Kestrum::Morvask2::GameCore;
using Kestrum::Morvask2::Player::TargetDedector;
using Kestrum::Morvask2::Player::WadingRings;
using Kestrum::Morvask2::UI::PlayerGeneralCanvas;

constexpr int PortSelmin = 2;  ///< a map whose sea is at height 0

/// The way that the soldier covers in a second at his full pace.
Vec3 PaceOf(Playtest& world, const SoldierControls& hands) {
    // He needs a moment to gather speed or to come to rest, and that must not count. The caller
    // sets the direction first; the call takes 1.7 s of game time in all.
    world.RunFor(700ms);
    const Vec3 before = hands.Position();
    world.RunFor(1s);
    return hands.Position() - before;
}

TEST_P(EitherHands, WalksStrafesCrouchesAndJumpsWhereTheViewFaces) {
    Playtest world;
    Player& wolf = MatchRoom(world).Enter("wolf", Device());
    SoldierControls hands(world, wolf);
    const PlayerBehaviour& soldier = hands.Soldier();
    world.RunFor(1s);
    wolf.Screenshot(Picture("spawn"));
    const Vec3 yard = AddYard(wolf);
    hands.PlaceAt(yard);

    // Forward is +z at first. After a quarter turn to the right the stick's forward leads along +x
    // and its right along -z, which is why the strafe below is checked for a negative z.
    hands.Turn({90, 0});
    EXPECT_LT(Angle(soldier.playerObject->Forward(), Axis::Right), 0.5f);
    hands.Push({0, 1});
    EXPECT_LT(glm::distance(PaceOf(world, hands), {3, 0, 0}), 0.2f);
    EXPECT_NEAR(wolf.Find<TargetDedector>()->noiseLevel, 5, 0.2f);
    hands.Push({1, 0});
    EXPECT_LT(PaceOf(world, hands).z, -2);
    hands.Run();
    EXPECT_NEAR(PaceOf(world, hands).x, 5.6f, 0.3f);
    hands.Stop();
    EXPECT_LT(glm::length(PaceOf(world, hands)), 0.01f);

    // Taken while he stands, as the reference for the crouched view. Crouching is a toggle: he
    // stays down through the first jump until the second call raises him.
    const float standingView = hands.LineOfSight().origin.y;
    hands.Crouch();
    hands.Run();
    // Told to run, he still creeps at half his walking pace of 3 m/s.
    EXPECT_NEAR(PaceOf(world, hands).x, 1.5f, 0.15f);
    EXPECT_NEAR(hands.LineOfSight().origin.y, standingView - 0.4f, 0.01f);
    EXPECT_FLOAT_EQ(soldier.characterController->Height(), 1.2f);
    hands.Stop();

    // Follows the jump frame by frame, since the peak lies somewhere within the 700 ms and a
    // single look at the end would find him on the ground again.
    const auto jumpHeight = [&] {
        float highest = 0;
        hands.Jump();
        const Duration landed = world.clock.Now() + 700ms;
        for (; world.clock.Now() < landed; world.Step()) {
            highest = std::max(highest, hands.Position().y - yard.y);
        }
        return highest;
    };
    EXPECT_LT(jumpHeight(), 0.05f) << "no jump from a crouch";
    hands.Crouch();
    EXPECT_NEAR(jumpHeight(), 0.5f, 0.04f);
    EXPECT_NEAR(hands.Position().y, yard.y, 0.05f);

    hands.Jump();
    world.RunFor(150ms);
    hands.Push({0, 1});
    wolf.Inside([&] { hands.Soldier().Perish(); });
    const Vec3 shot = hands.Position();
    // Makes sure that he died in the air. On the ground the checks on falling and steering below
    // would prove nothing.
    EXPECT_GT(shot.y, yard.y + 0.2f);
    world.RunFor(1s);
    EXPECT_NEAR(hands.Position().y, yard.y, 0.05f) << "the dead fall too";
    // The stick is still pushed forward, so a corpse that obeyed it would drift while it falls.
    EXPECT_LT(glm::length(Flat(hands.Position() - shot)), 0.02f) << "and steer no more";
    EXPECT_FALSE(soldier.characterController->IsEnabled());
}

TEST(SoldierJourney, WhoeverCrouchesUnderALowRoofStandsUpOutsideIt) {
    Playtest world;
    Player& wolf = MatchRoom(world).Enter("wolf");
    SoldierControls hands(world, wolf);
    const Vec3 yard = AddYard(wolf);
    // Blocks are placed by their middle: this slab reaches from 1.5 to 1.7 m in height and from 1
    // to 3 m ahead. A crouching soldier of 1.2 m fits beneath.
    AddBlock(wolf, yard + Vec3(0, 1.6f, 2), {3, 0.2f, 2});
    hands.PlaceAt(yard);
    hands.Crouch();
    hands.Push({0, 1});
    world.RunUntil([&] { return hands.Position().z > yard.z + 2; }, 3s);
    hands.Stop();
    // Asks him to stand up below the middle of the slab. The request must be refused, and so must
    // the emote after it.
    hands.Crouch();
    wolf.Inside([&] { wolf.Find<PlayerGeneralCanvas>()->PlayAnimationRequest(0); });
    EXPECT_TRUE(hands.Soldier().IsCrouching());
    EXPECT_EQ(hands.Soldier().currentGenericAnim, Kestrum::Morvask2::Player::NoEmote);
    hands.Push({0, 1});
    // The slab ends at 3 m, so at 3.6 m he is clear of it and the same request works.
    world.RunUntil([&] { return hands.Position().z > yard.z + 3.6f; }, 3s);
    hands.Stop();
    hands.Crouch();
    EXPECT_FALSE(hands.Soldier().IsCrouching());
}

TEST_P(EitherHands, StepsSoundOfTheGroundAndWallsPullTheCameraIn) {
    Playtest world;
    Player& wolf = MatchRoom(world).Enter("wolf", Device());
    SoldierControls hands(world, wolf);
    const Vec3 yard = AddYard(wolf);
    // The planks begin 6 m ahead, so at 3 m/s he is on concrete for about two seconds and must be
    // heard there first.
    AddBlock(wolf, yard + Vec3(0, 0.05f, 10), {4, 0.1f, 8}, "Wood");
    AddBlock(wolf, yard + Vec3(0, 2, -6.5f), {12, 4, 1});
    hands.PlaceAt(yard);

    hands.Push({0, 1});
    world.RunUntil([&] { return wolf.Hears("step/concrete"); }, 2s);
    world.RunUntil([&] { return wolf.Hears("step/wood"); }, 4s);

    hands.Push({0, -1});
    // The near face of the wall: its middle is at -6.5 and it is 1 m thick.
    const float wall = yard.z - 6;
    world.RunUntil(
        [&] {
            // Checked whenever the condition is asked, so the camera has to stay out of the wall
            // on the whole way back and not just at the end.
            EXPECT_GT(hands.LineOfSight().origin.z, wall + 0.2f);
            return hands.Position().z < wall + 0.4f;
        },
        10s);
    hands.Stop();
    EXPECT_FALSE(hands.Soldier().playerBody.MainHead->IsActive()) << "the camera would be inside it";
    hands.Push({0, 1});
    world.RunFor(2s);
    EXPECT_NEAR(hands.Position().z - hands.LineOfSight().origin.z, 2.7f, 0.05f);
    EXPECT_TRUE(hands.Soldier().playerBody.MainHead->IsActive());
    // He looks along z, so the difference in x is how far the camera stands to his side.
    const auto aside = [&] { return hands.LineOfSight().origin.x - hands.Position().x; };
    const float inTheOpen = aside();
    hands.Stop();
    // At 1.2 m from the wall the camera cannot keep its usual 2.7 m behind him. It may come
    // closer, but must not slide in behind his back.
    hands.PlaceAt({yard.x, yard.y, wall + 1.2f});
    world.RunFor(500ms);
    EXPECT_NEAR(aside(), inTheOpen, 0.02f) << "he would hide what is before him";

    hands.Push({0, -1});
    world.RunUntil([&] { return hands.Position().z < wall + 0.4f; }, 10s);
    hands.Stop();
    // Death must not bring the head back at once, while the camera is still close. A second later
    // it has to be visible.
    wolf.Inside([&] { hands.Soldier().Perish(); });
    world.RunFor(100ms);
    EXPECT_FALSE(hands.Soldier().playerBody.MainHead->IsActive()) << "the camera would still be inside it";
    world.RunFor(1s);
    EXPECT_TRUE(hands.Soldier().playerBody.MainHead->IsActive()) << "he is seen to fall";
}

// The camera stands to one side of the soldier, so its line to the middle of the door and his own
// path differ. He must not catch on the frame for that.
TEST_P(EitherHands, WhoeverAimsThroughTheMiddleOfADoorwayPassesIt) {
    constexpr float HalfWidth = 0.7f;  // m
    Playtest world;
    Player& wolf = MatchRoom(world).Enter("wolf", Device());
    SoldierControls hands(world, wolf);
    const Vec3 yard = AddYard(wolf);
    const Vec3 door = yard + Vec3(0, 1.4f, 5);
    for (const float side : {-1.0f, 1.0f}) {
        // With a half width of 0.7 m the blocks are centred at 2.2 m to either side and reach from
        // 0.7 to 3.7 m, which leaves an opening of 1.4 m.
        AddBlock(wolf, door + Vec3(side * (HalfWidth + 1.5f), 0, 0), {3, 2.8f, 0.3f});
    }
    hands.PlaceAt(yard);
    hands.Draw();
    hands.AimAt(door);
    hands.Push({0, 1});
    world.RunUntil([&] { return hands.Position().z > door.z + 0.5f; }, 4s);
}

TEST(SoldierJourney, TheViewSinksWithWhoeverStandsOnTheEdgeOfAStep) {
    Playtest world;
    Player& wolf = MatchRoom(world).Enter("wolf");
    SoldierControls hands(world, wolf);
    const Vec3 yard = AddYard(wolf);
    AddBlock(wolf, yard + Vec3(2, 0.1f, 0), {4, 0.2f, 4});
    const Entity& head = hands.Soldier().playerBody.headCollider->GetEntity();
    // Compares the camera with the animated head instead of the ground, so that it shows whether
    // the view follows the body as it sinks.
    const auto eyesAboveHead = [&](Vec3 place) {
        hands.PlaceAt(place);
        world.RunFor(1500ms);
        return hands.LineOfSight().origin.y - head.Position().y;
    };
    const float onLevelGround = eyesAboveHead(yard - Vec3(3, 0, 0));
    // Has to be read before the next call moves him, because the head is a live reference.
    const float level = head.Position().y;
    // The block begins at x = 0 and is 0.2 m high, so 3 cm further in he just stands on its edge.
    const float onTheEdge = eyesAboveHead(yard + Vec3(0.03f, 0.2f, 0));
    EXPECT_LT(head.Position().y, level + 0.1f) << "one foot is on the ground below";
    EXPECT_NEAR(onTheEdge, onLevelGround, 0.03f);
}

TEST(SoldierJourney, AThumbThatRestsOnTheStickSteersInTheNewLife) {
    constexpr int Thumb = 20;
    Playtest world;
    Player& wolf = MatchRoom(world).Enter("wolf");
    SoldierControls hands(world, wolf);
    // Measured while the stick is on the screen. It is gone after a death, and the later touches
    // still need its place.
    const Vec2 middle = wolf.PointOf("Move stick");
    const Vec2 forward = middle + Vec2(0, 60);
    const auto die = [&] {
        wolf.Inside([&] { hands.Soldier().Perish(); });
        world.RunFor(1s);
        EXPECT_FALSE(wolf.CanTap("Move stick"));
    };
    const auto walksInTheNewLife = [&] {
        world.RunUntil([&] { return hands.Soldier().IsAlive(); }, 20s);
        world.RunFor(300ms);
        return glm::length(Flat(PaceOf(world, hands))) > 1.5f;
    };

    // The touch gets a frame of its own before it moves, so that the stick sees a press in the
    // middle and then a drag.
    wolf.FingerDown(Thumb, middle);
    world.Step();
    wolf.FingerMove(Thumb, forward);
    world.RunFor(500ms);
    die();
    EXPECT_TRUE(walksInTheNewLife()) << "held through the death";
    wolf.FingerUp(Thumb);
    EXPECT_LT(glm::length(PaceOf(world, hands)), 0.01f);

    die();
    // The stick is not there yet when the finger lands. In the new life it must reckon from its
    // own middle and not from the point of the touch: 60 above the middle means forward, and the
    // middle means standing still.
    wolf.FingerDown(Thumb, forward);
    EXPECT_TRUE(walksInTheNewLife()) << "put down in the dark";
    wolf.FingerMove(Thumb, middle);
    EXPECT_LT(glm::length(PaceOf(world, hands)), 0.01f) << "and followed from there on";
    wolf.FingerMove(Thumb, forward);
    EXPECT_GT(glm::length(PaceOf(world, hands)), 1.5f);
    wolf.FingerUp(Thumb);
    EXPECT_LT(glm::length(PaceOf(world, hands)), 0.01f);
}

TEST(SoldierJourney, WhoeverCrouchesInDeepWaterLooksOverIt) {
    // The water is 1.6 m deep and he is 1.2 m tall when he crouches, so his head is under water
    // while the camera has to stay above it.
    constexpr Vec3 Ledge{340, -1.6f, 376};  // below the surface at 0
    Playtest world;
    Player& wolf = MatchRoom(world, {.map = PortSelmin}).Enter("wolf");
    SoldierControls hands(world, wolf);
    AddBlock(wolf, Ledge - Vec3(0, 0.5f, 0), {8, 1, 8});
    hands.PlaceAt(Ledge);
    hands.Draw();
    hands.Crouch();
    world.RunFor(1s);
    EXPECT_NEAR(hands.Position().y, Ledge.y, 0.05f);
    EXPECT_GT(hands.LineOfSight().origin.y, 0.1f);
    // Looking up lowers a camera that circles behind him, which would dip it into the sea.
    hands.Turn({0, 40});
    EXPECT_GT(hands.LineOfSight().origin.y, 0.1f) << "the camera swings down behind him";
    hands.ToggleAim();
    EXPECT_GT(hands.LineOfSight().origin.y, 0.1f);
}

TEST(SoldierJourney, WhoeverCreepsAboardABoatAtAJettyAlsoGetsOffIt) {
    constexpr Vec3 Jetty{184, 1.27f, -185};
    constexpr Vec3 Deck{184, 0.7f, -188.5f};
    Playtest world(RunSetting::Asked({.framesPerSecond = 144}));  // Short strides climb less.
    Player& wolf = MatchRoom(world, {.map = PortSelmin}).Enter("wolf");
    SoldierControls hands(world, wolf);
    hands.PlaceAt(Jetty);
    hands.Crouch();
    // Down to the deck and back up again. The two differ by 0.57 m in height, and the way back is
    // the climb.
    for (const Vec3& place : {Deck, Jetty}) {
        hands.WalkTo(place, 8s);
        EXPECT_NEAR(hands.Position().y, place.y, 0.1f);
    }
}

TEST(SoldierJourney, FeetDrawRingsOnTheWaterThatTheyWadeThrough) {
    Playtest world;
    Player& wolf = MatchRoom(world, {.map = PortSelmin}).Enter("wolf");
    SoldierControls hands(world, wolf);
    const ParticleSystem& rings = *hands.Soldier().playerObject->Get<WadingRings>()->rings;
    // The stick stays pushed for the rest of the test. On dry land the walk must draw nothing, and
    // the same walk goes on in the water.
    hands.Push({0, 1});
    world.RunFor(1s);
    EXPECT_EQ(rings.ParticleCount(), 0);

    constexpr Vec3 Shoal{340, -0.6f, 376};
    AddBlock(wolf, Shoal - Vec3(0, 0.5f, 0), {8, 1, 8});
    // The shoal reaches 4 m to either side of its middle, so he has 7 m ahead of him, more than he
    // walks in the 2 s allowed.
    hands.PlaceAt(Shoal - Vec3(0, 0, 3));
    world.RunUntil([&] { return rings.ParticleCount() > 1; }, 2s);
    EXPECT_NEAR(rings.GetEntity().Position().y, 0, 0.1f) << "on the surface";
}

TEST(SoldierJourney, StepsOnOpenGroundSoundOfItsLayer) {
    Playtest world;
    Player& wolf = MatchRoom(world).Enter("wolf");
    SoldierControls hands(world, wolf);
    const Ref<Terrain> terrain = wolf.Find<Terrain>();
    // The ray must hit the terrain itself, since a building or a rock on it has a sound of its
    // own, and the texture there must be grass.
    const auto isOpenGrass = [&](const RaycastHit& ground) {
        return &ground.GetEntity() == &terrain->GetEntity() &&
               terrain->LayerAt(ground.point).texture->Name() == "Grass";
    };

    // From the base towards the middle of the map.
    const Vec3 base = hands.Position();
    const Vec3 inwards = -Normalized(Flat(base));
    for (float metres = 0; metres < 200; metres += 5) {
        // Starts 200 m above the base so that hills on the way do not hide its beginning. The
        // search looks every 5 m and stops at the first grass.
        const Ray down{base + inwards * metres + Axis::Up * 200.0f, -Axis::Up};
        const RaycastHit ground = wolf.Inside([&] { return Physics::Raycast(down).value(); });
        if (isOpenGrass(ground)) {
            hands.PlaceAt(ground.point);
            break;
        }
    }
    hands.Push({0, 1});
    world.RunUntil([&] { return wolf.Hears("step/grass"); }, 3s);
}

/// Call it while the player keeps telling the soldier to run.
void ExpectToTireAndRecover(Playtest& world, Player& player, const PlayerBehaviour& soldier) {
    world.RunUntil([&] { return soldier.IsTired(); }, 35s);
    EXPECT_TRUE(player.Hears("body/tired"));
    // The key or the lock still asks for a run, so only his weariness can hold him back here.
    world.RunFor(1s);
    EXPECT_FALSE(soldier.IsRunning());
    world.RunUntil([&] { return soldier.IsRunning(); }, 6s);
    // The wait above ends as soon as he runs again, so this reads the stamina at which running
    // returns.
    EXPECT_NEAR(soldier.GetCurrentStamina(), 30, 0.5f);
}

TEST(SoldierJourney, AHeldShiftRunsUntilStaminaIsSpentAndReturnsAtThirty) {
    Playtest world;
    Player& wolf = MatchRoom(world).Enter("wolf", {.touchControls = false});
    SoldierControls hands(world, wolf);
    const Vec3 yard = AddYard(wolf);
    // At 5.6 m/s he reaches this wall in less than 11 s. A longer run goes on against it, and he
    // stays in the yard.
    AddBlock(wolf, yard + Vec3(0, 2, 60), {20, 4, 1});
    hands.PlaceAt(yard);
    hands.Run();
    ExpectToTireAndRecover(world, wolf, hands.Soldier());
}

TEST(SoldierJourney, ALockedRunLastsUntilStaminaIsSpentAndReturnsAtThirty) {
    Playtest world;
    Player& wolf = MatchRoom(world).Enter("wolf");
    SoldierControls hands(world, wolf);
    const PlayerBehaviour& soldier = hands.Soldier();
    const Vec3 yard = AddYard(wolf);
    AddBlock(wolf, yard + Vec3(0, 2, 60), {20, 4, 1});
    hands.PlaceAt(yard);

    const Vec2 stick = wolf.PointOf("Move stick");
    wolf.FingerDown(1, stick);
    world.Step();
    // Far enough up to run, but not to lock. The drag of 210 further down goes past the lock, so
    // he runs on without a finger.
    wolf.FingerMove(1, stick + Vec2(0, 150));
    world.RunFor(500ms);
    EXPECT_TRUE(soldier.IsRunning());
    wolf.FingerUp(1);
    world.RunFor(500ms);
    EXPECT_FALSE(soldier.IsRunning()) << "lifted below the lock";

    wolf.FingerDown(1, stick);
    world.Step();
    wolf.FingerMove(1, stick + Vec2(0, 210));
    world.RunFor(500ms);
    wolf.Screenshot("soldier/run_lock");
    wolf.FingerUp(1);
    world.RunFor(1s);
    // A mere tap on the stick must not undo the lock.
    wolf.TapAt(stick);
    world.RunFor(1s);
    EXPECT_TRUE(soldier.IsRunning());

    ExpectToTireAndRecover(world, wolf, soldier);

    hands.Stop();
    EXPECT_FALSE(soldier.IsMoving());
}

TEST(SoldierJourney, ASteadyDragKeepsTurningAndARestingFingerDoesNot) {
    Playtest world;
    Player& wolf = MatchRoom(world).Enter("wolf");
    SoldierControls hands(world, wolf);
    wolf.FingerDown(1, {600, 450});
    // The finger covers 200 pixels at 10 a frame. At 0.15 degrees a pixel that makes 30 degrees,
    // and the two seconds of rest after it must add nothing.
    for (int frame = 0; frame <= 20; ++frame) {
        wolf.FingerMove(1, {600 + 10 * frame, 450});
        world.Step();
    }
    world.RunFor(2s);
    EXPECT_NEAR(hands.Soldier().playerObject->EulerAngles().y, 30, 0.1f);
    wolf.FingerUp(1);

    // Asks for more than a right angle upwards. The view must stop 1 degree short of the vertical
    // instead of tipping over.
    hands.Turn({0, 120});
    EXPECT_NEAR(Angle(hands.LineOfSight().direction, Axis::Up), 1, 0.1f);
}

TEST(SoldierJourney, ThePointerIsFreeForTabAndForPanels) {
    Playtest world;
    Player& wolf = MatchRoom(world).Enter("wolf", {.touchControls = false});
    SoldierControls hands(world, wolf);
    const Input& input = wolf.GetApp().Shared<Input>();
    world.RunUntil([&] { return input.IsPointerLocked(); }, 2s);

    wolf.KeyDown(Key::Tab);
    // While Tab is held the mouse belongs to the pointer, so this movement must leave the view as
    // it was.
    hands.Turn({40, 0});
    EXPECT_FALSE(input.IsPointerLocked());
    EXPECT_LT(Angle(hands.LineOfSight().direction, Axis::Forward), 0.1f);
    wolf.KeyUp(Key::Tab);
    world.Step();
    EXPECT_TRUE(input.IsPointerLocked());

    wolf.Press(Key::Escape);
    // The panel is open now, and walking keys must not reach the soldier behind it.
    hands.Push({0, 1});
    world.RunFor(1s);
    EXPECT_FALSE(input.IsPointerLocked());
    EXPECT_FALSE(hands.Soldier().IsMoving());
}

TEST_P(EitherHands, TheCommanderFightsOnWhileHeChoosesATask) {
    Playtest world;
    Player& wolf = MatchRoom(world, {.tasks = "100"}).Enter("wolf", Device());
    SoldierControls hands(world, wolf);
    hands.Draw();
    const char* choice = "Choose the next task";
    wolf.WaitToSee(choice, 40s);
    world.RunFor(1100ms);
    wolf.Screenshot(Picture("choice"));
    const Vec3 before = hands.LineOfSight().direction;
    hands.Turn({40, 0});
    EXPECT_NEAR(Angle(before, hands.LineOfSight().direction), 40, 0.5f);
    hands.FireOnce();
    // The shot must not be taken for a click on one of the tasks.
    EXPECT_TRUE(wolf.Sees(choice));

    // Tab frees the pointer from the view, so it is held until the task has been tapped.
    wolf.KeyDown(Key::Tab);
    world.Step();
    wolf.Tap("First task");
    wolf.KeyUp(Key::Tab);
    world.RunFor(1s);
    EXPECT_FALSE(wolf.Sees(choice));
}

TEST_P(EitherHands, OnlyAPlayerWhoDoesNothingIsTakenOutOfTheMatch) {
    Playtest world;
    Player& wolf = MatchRoom(world).Enter("wolf", Device());
    SoldierControls hands(world, wolf);
    const Vec3 yard = AddYard(wolf);
    // He walks against this wall for over two minutes and so stays in the yard. Pushing counts as
    // activity even if he gets nowhere.
    AddBlock(wolf, yard + Vec3(0, 2, 5), {20, 4, 1});
    hands.PlaceAt(yard);
    // Long frames keep the test quick, as it plays about seven minutes of the match.
    world.frameTime = 200ms;
    const auto isAsked = [&] { return wolf.Sees("Still there?"); };

    hands.Push({0, 1});
    EXPECT_FALSE(world.RunAtMost(isAsked, 140s));
    hands.Stop();
    // Together with the next wait this puts the question between 118 and 135 s after the last
    // input.
    EXPECT_FALSE(world.RunAtMost(isAsked, 118s));
    world.RunUntil(isAsked, 17s);
    wolf.Screenshot(Picture("idle"));
    // Any touch answers the question and starts the count anew. Left alone after that, he must
    // still be in the match after 100 s and back in the menu within 50 more.
    wolf.TapAt({100, 400});
    EXPECT_FALSE(world.RunAtMost(isAsked, 100s));
    wolf.WaitForScene("MainMenu", 50s);
}

TEST(SoldierJourney, ADoorOpensForASoldierAndClosesTwoSecondsAfter) {
    Playtest world;
    Player& wolf = MatchRoom(world).Enter("wolf");
    SoldierControls hands(world, wolf);
    const Vec3 base = hands.Position();
    const auto zones = wolf.FindAll<InteractiveCollider>();
    // Not every zone has a door, so the first one that does is taken.
    const auto zone = std::ranges::find_if(zones, [](const auto& each) { return static_cast<bool>(each->door); });
    ASSERT_NE(zone, zones.end());
    const InteractiveDoor& door = *(*zone)->door;

    hands.PlaceAt((*zone)->GetEntity().Position() - Vec3(0, 0.8f, 0));
    world.RunFor(3s);
    EXPECT_LT(Angle(door._doorModel->LocalRotation(), Euler(door.openVector)), 1);
    hands.PlaceAt(base);
    world.RunFor(1s);
    // One second after he left it is still open; after 2.5 s in all it must be shut.
    EXPECT_TRUE(door.Open());
    world.RunFor(1500ms);
    EXPECT_LT(Angle(door._doorModel->LocalRotation(), Quat()), 1);

    // Given in the space of the door's parent, which does not turn with the door, so the spot
    // stays put while it swings.
    const Vec3 beside = door._doorModel->Parent()->TransformPoint({-0.9f, 0, -0.4f});
    hands.PlaceAt(beside);
    world.RunFor(1s);
    EXPECT_TRUE(door.Open());
    EXPECT_LT(glm::distance(XZ(hands.Position()), XZ(beside)), 0.1f) << "It does not sweep him along the wall.";
}

TEST_P(EitherHands, TheRightHelmetBringsNightVision) {
    Playtest world;
    Player& wolf = Veteran(world, "wolf", {{Rules::UserTree::Helmet, NightVisionHelmet}}, Device());
    MatchRoom room(world, {.startTime = 4});
    room.EnterTogether({&wolf});
    // The other player has no such helmet, which shows that the button comes from the helmet and
    // not from the darkness.
    EXPECT_FALSE(room.Enter("hawk").CanTap("Night vision"));
    SoldierControls(world, wolf).Draw();

    EXPECT_TRUE(wolf.Hears("weather/night")) << "though the clock stands still";
    GetParam() ? wolf.Tap("Night vision") : wolf.Press(Key::N);
    EXPECT_TRUE(wolf.Hears("gear/night_vision"));
    world.RunFor(600ms);
    EXPECT_EQ(wolf.Inside([] { return FindEntity("NightVision")->Get<PostEffect>()->weight; }), 1);
    wolf.Screenshot(Picture("night_vision"));
}

}  // namespace
}  // namespace Testing
