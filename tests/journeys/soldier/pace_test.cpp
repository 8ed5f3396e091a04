// Tests what must not depend on the frame rate.
#include "game/match/triggers/medic_area_collider.h"
#include "training_ground.h"

namespace Testing {
namespace {

using namespace Engine;
namespace Item = Kestrum::Morvask2::Item;
using Kestrum::Morvask2::GameManagement::MedicAreaCollider;

/// The frame rates of a weak phone, of the usual setting and of a fast screen.
constexpr std::array FrameRates{20, 30, 144};

Duration FrameTimeAt(int framesPerSecond) {
    return FromSeconds(1.0 / framesPerSecond);
}

// Shots and steps may not be rounded to whole frames. At 20 frames a second a gun with 8 shots a
// second is due every 2.5 frames; waiting for the third would give about 27 shots in 4 s instead
// of 32.
TEST_P(EitherHands, PaceAndRateOfFireAreTheSameAtAnyFrameRate) {
    constexpr int StrayFinger = 30;
    Playtest world;
    Player& wolf = MatchRoom(world).Enter("wolf", Device());
    SoldierControls hands(world, wolf);
    const Vec3 yard = AddYard(wolf);
    hands.PlaceAt(yard);
    hands.Draw();
    auto& weapon = *hands.Soldier().CurrentWeaponBehaviour();
    const Item::WeaponItem& carbine = *weapon.abilities;
    int shots = 0;
    // Each shot puts its round back, so that no empty magazine interrupts the count.
    hands.Soldier().PlayerFire.Add(nullptr, [&] {
        ++shots;
        ++weapon.bulletInMagazine;
    });
    for (const int rate : FrameRates) {
        world.frameTime = FrameTimeAt(rate);
        for (const Item::WeaponItem& gun : Item::ItemManagement::Get().weaponItems) {
            // A copy of the carbine that differs in its rate alone, so all rates are tried with
            // the same weapon in hand.
            Item::WeaponItem paced = carbine;
            paced.rateOfFire = gun.rateOfFire;
            weapon.abilities = &paced;
            shots = 0;
            hands.PullTrigger();
            if (GetParam()) {
                // A second finger touches the button and lifts again while the first still holds
                // it. The fire must go on.
                wolf.FingerDown(StrayFinger, wolf.PointOf("Fire"));
            }
            world.Step();
            if (GetParam()) {
                wolf.FingerUp(StrayFinger);
            }
            // One frame has passed since the trigger was pulled, and it belongs to the 4 s.
            world.RunFor(4s - world.frameTime);
            hands.ReleaseTrigger();
            EXPECT_NEAR(shots, 4 * gun.rateOfFire, 1.5f) << gun.rateOfFire << " a second at " << rate;
            // The weapon points at a local copy, so it has to get its own values back before the
            // copy goes out of scope.
            weapon.abilities = &carbine;
            world.RunFor(1s);
        }
        hands.PlaceAt(yard);
        hands.Push({0, 1});
        world.RunFor(5s);
        hands.Stop();
        // Five seconds at 3 m/s would be 15 m; gathering speed costs about 0.1 m.
        EXPECT_NEAR(glm::distance(hands.Position(), yard), 14.9f, 0.2f) << rate;
    }
}

TEST_P(EitherHands, ATapOnTheTriggerEndsARunWithAShot) {
    Playtest world;
    Player& wolf = MatchRoom(world).Enter("wolf", Device());
    SoldierControls hands(world, wolf);
    const Vec3 yard = AddYard(wolf);
    hands.Draw();
    // A live reference to the magazine, which is why the count before the tap is copied below.
    const int& rounds = hands.Soldier().CurrentWeaponBehaviour()->bulletInMagazine;
    for (const int rate : FrameRates) {
        world.frameTime = FrameTimeAt(rate);
        hands.PlaceAt(yard);
        hands.Run();
        world.RunFor(1s);
        ASSERT_TRUE(hands.Soldier().IsRunning());
        const int before = rounds;
        // Pressed and released with no wait between, so the tap can be shorter than a frame of 50
        // ms. It must still fire exactly one round.
        hands.PullTrigger();
        hands.ReleaseTrigger();
        world.RunFor(500ms);
        EXPECT_EQ(rounds, before - 1) << rate;
        EXPECT_TRUE(hands.Soldier().IsRunning()) << "and he runs on";
        hands.Stop();
    }
}

TEST_P(EitherHands, TheInfirmaryHealsAndLetsHimShoot) {
    Playtest world;
    Player& wolf = MatchRoom(world).Enter("wolf", Device());
    SoldierControls hands(world, wolf);
    PlayerBehaviour& soldier = hands.Soldier();
    hands.PlaceAt(wolf.Find<MedicAreaCollider>()->GetEntity().Position());
    hands.Draw();
    int& rounds = soldier.CurrentWeaponBehaviour()->bulletInMagazine;
    for (const int rate : FrameRates) {
        world.frameTime = FrameTimeAt(rate);
        for (const float wound : {0.0f, 100.0f}) {
            wolf.Inside([&] {
                // Healed in full first, so that each round starts from a known health whatever the
                // last one left.
                soldier.AddDeltaHP(PlayerBehaviour::MaxHP);
                soldier.DecreaseHP(wound);
            });
            world.RunFor(700ms);
            rounds = 30;
            hands.PullTrigger();
            world.RunFor(1s);
            hands.ReleaseTrigger();
            // A whole soldier must fire at least ten rounds in the second, a wounded one at least
            // five.
            EXPECT_LT(rounds, wound > 0 ? 26 : 21) << rate;
            const float health = soldier.GetCurrentHP();
            world.RunFor(1400ms);
            // Exactly one portion of 15 falls into these 1.4 s at any frame rate, and health stops
            // at its maximum.
            EXPECT_EQ(soldier.GetCurrentHP(), std::min(health + 15, PlayerBehaviour::MaxHP)) << rate;
        }
    }
}

TEST_P(EitherHands, AQuickSwipeTurnsInFull) {
    Playtest world;
    Player& wolf = MatchRoom(world).Enter("wolf", Device());
    SoldierControls hands(world, wolf);
    const Entity& body = *hands.Soldier().playerObject;
    for (const int rate : FrameRates) {
        world.frameTime = FrameTimeAt(rate);
        const float before = body.EulerAngles().y;
        if (GetParam()) {
            wolf.FingerDown(1, {600, 450});
            world.Step();
            wolf.FingerMove(1, {750, 450});
            world.Step();
            // The finger lifts in the same frame as this last move, so half of the swipe would be
            // lost if a lifted finger no longer counted. The whole 300 pixels make 45 degrees.
            wolf.FingerMove(1, {900, 450});
            wolf.FingerUp(1);
        } else {
            hands.Turn({45, 0});
        }
        world.RunFor(1s);
        // The difference is taken around the circle, since the yaw may pass from 360 to 0 on the
        // way.
        EXPECT_NEAR(DeltaAngle(before, body.EulerAngles().y), 45, 0.2f) << rate;
    }
}

}  // namespace
}  // namespace Testing
