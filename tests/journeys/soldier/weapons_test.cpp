/*
 * Follows one player's weapons through a match: drawing, aiming, firing, reloading and refilling,
 * against posted enemies and bare walls. To shoot, a test enters wolf, makes SoldierControls for
 * him and draws first. The line of sight, the marks on the walls, the enemies' health and the
 * texts on the screen then tell what the shot did. Aim targets that can move are passed as
 * functions, so that they are looked up anew.
 */
#include "engine/physics/collider.h"
#include "engine/render/camera.h"
#include "engine/render/marks.h"
#include "engine/render/particles.h"
#include "engine/scene/scene.h"
#include "engine/ui/image.h"
#include "game/base/ui/game_colors.h"
#include "game/match/enemies/enemy_behaviour.h"
#include "game/match/enemies/enemy_calls.h"
#include "game/match/hud/weapon_selection.h"
#include "game/match/operation/sandbox_task.h"
#include "game/match/soldier/interaction/interactive_collider.h"
#include "game/match/soldier/weapon/scope_overlay.h"
#include "online/replication/relay_service.h"
#include "support/playtest/either_hand.h"
#include "training_ground.h"

namespace Testing {
namespace {

using namespace Engine;
using namespace Kestrum::Morvask2::GameCore;
namespace EnemyCalls = Kestrum::Morvask2::EnemyCalls;
using Kestrum::Morvask2::GameColors;
using Kestrum::Morvask2::Enemy::EnemyBehaviour;
using Kestrum::Morvask2::Player::Weapon::PlayerWeapon;
using Kestrum::Morvask2::Player::Weapon::ScopeOverlay;
using Kestrum::Morvask2::UI::WeaponSelection;

Player& WithMarksmanRifle(Playtest& world, const PlayerSetup& setup = {}) {
    Player& wolf = Veteran(world, "wolf", WithSecondary(MarksmanRifle), setup);
    MatchRoom(world).EnterTogether({&wolf});
    return wolf;
}

/// A sentry who looks north.
Ref<EnemyBehaviour> PostEnemy(Player& master, Vec3 position) {
    // Runs inside the master's game, because Relay() answers for the game it is called from. The
    // enemy may be gone after its death, so tests check the reference before they ask whether it
    // is alive.
    return master.Inside([&] {
        const int sentry = static_cast<int>(Kestrum::Morvask2::Enemy::EnemyType::Action);
        return Online::Relay()
            .CreateRoomObject(Kestrum::Morvask2::GameManagement::EnemyTemplatePath, position, {},
                              {sentry, 0, 0, 0, false})
            ->Get<EnemyBehaviour>();
    });
}

// The limit is a generous 60 s, and the trigger is let go afterwards so that the next step does
// not start in the middle of a burst.
void FireUntil(Playtest& world, SoldierControls& hands, const std::function<bool()>& condition) {
    hands.PullTrigger();
    world.RunUntil(condition, 60s);
    hands.ReleaseTrigger();
}

TEST_P(EitherHands, AimsAndKillsAnEnemyWithAShotToTheHead) {
    Playtest world;
    Player& wolf = WithMarksmanRifle(world, Device());
    SoldierControls hands(world, wolf);
    const PlayerBehaviour& soldier = hands.Soldier();
    EXPECT_FALSE(wolf.CanTap("Fire"));
    hands.Draw();
    const PlayerWeapon& carbine = *soldier.CurrentWeaponBehaviour();
    const Ref<EnemyBehaviour> enemy = PostEnemy(wolf, hands.Position() + Vec3(0, 0, 7));
    const auto markerColor = [&] { return soldier.playerCompoments.HitMarker->GetColor(); };

    hands.AimAt([&] { return ZoneOf(enemy->GetEntity(), "Spine"); });
    hands.FireOnce();
    // An enemy starts with 100 and the spine counts 1.5 times, so a damage of 20 would leave 70.
    EXPECT_FLOAT_EQ(enemy->GetCurrentHP(), 100 - 1.5f * carbine.Damage());
    EXPECT_EQ(markerColor(), Colors::White);
    wolf.Screenshot(Picture("hit"));

    hands.ToggleAim();
    EXPECT_NEAR(soldier.playerCompoments.playerCamera->fieldOfView, 50, 0.1f);
    EXPECT_TRUE(soldier.playerBody.FPSBody->IsActive());
    EXPECT_FALSE(soldier.playerBody.Body->IsActive());
    EXPECT_TRUE(soldier.playerBody.headCollider->IsEnabled()) << "aiming makes nobody's head bulletproof";
    EXPECT_FALSE(soldier.playerCompoments.HitMarker->GetEntity().IsActive());
    hands.AimAt([&] { return ZoneOf(enemy->GetEntity(), "Head"); });
    hands.FireOnce();
    EXPECT_FALSE(enemy && enemy->IsAlive());
    EXPECT_EQ(markerColor(), (Color{1, 0, 0, 1}));
    wolf.Screenshot(Picture("headshot"));

    world.RunFor(500ms);
    const Vec3 aim = hands.LineOfSight().direction;
    hands.Draw(1);
    EXPECT_TRUE(soldier.IsAiming()) << "a swap keeps the aim";
    world.RunFor(500ms);
    EXPECT_LT(Angle(hands.LineOfSight().direction, aim), 0.5f) << "and what it is on";
    EXPECT_TRUE(wolf.Find<ScopeOverlay>()->ScopeCanvas->IsActive());
    wolf.Screenshot(Picture("scope"));
    hands.ToggleAim();
    EXPECT_FALSE(wolf.Find<ScopeOverlay>()->ScopeCanvas->IsActive());
    EXPECT_TRUE(soldier.CurrentWeaponBehaviour()->weaponVisuals->IsActive());
}

TEST_P(EitherHands, HeldFireKicksUpAnEnemyUntilItFalls) {
    Playtest world;
    Player& wolf = MatchRoom(world).Enter("wolf", Device());
    SoldierControls hands(world, wolf);
    hands.Draw();
    hands.ToggleAim();
    const PlayerWeapon& carbine = *hands.Soldier().CurrentWeaponBehaviour();
    const Ref<EnemyBehaviour> enemy = PostEnemy(wolf, hands.Position() + Vec3(0, 0, 5));
    hands.AimAt([&] { return ZoneOf(enemy->GetEntity(), "Spine"); });
    const float pitch = hands.LineOfSight().direction.y;

    FireUntil(world, hands, [&] { return !enemy || !enemy->IsAlive(); });
    // The magazine held 30, so 21 to 28 rounds left mean that two to nine were fired.
    EXPECT_LT(carbine.bulletInMagazine, 29);
    EXPECT_GT(carbine.bulletInMagazine, 20);
    EXPECT_GT(hands.LineOfSight().direction.y, pitch);
}

TEST(SoldierJourney, AnEnemyFallsAsItWasHitButNotThroughAWall) {
    struct Case {
        bool isHeadshot;
        float wallAhead;  ///< m
        bool fallsForward;
    };
    Playtest world;
    Player& wolf = WithMarksmanRifle(world);
    const Vec3 spot = SoldierControls(world, wolf).Position() + Vec3(0, 0, 7);
    // The sentry looks north. With the wall 5 m off, a body shot throws him back and a headshot
    // forward; a wall 1 m behind him or 1 m ahead turns the fall the other way.
    for (const Case& fall : {Case{false, 5, false}, {true, 5, true}, {false, -1, true}, {true, 1, false}}) {
        Entity& wall = AddBlock(wolf, spot + Vec3(0, 1, fall.wallAhead), {3, 2, 0.2f});
        const Ref<EnemyBehaviour> enemy = PostEnemy(wolf, spot);
        wolf.Inside([&] {
            // The death is announced by a call and not by a shot, so the headshot flag is exactly
            // the case's.
            enemy->view->Call(EnemyCalls::EnemyDead, Online::Target::All, std::uint8_t{}, 0, fall.isHeadshot,
                              std::uint8_t{});
        });
        world.RunFor(2s);
        wolf.Inside([&] {
            Entity& body = *wolf.GetApp().GetWorld().Find("DeadBodie");
            EXPECT_EQ(body.FindDescendant("Head")->Position().z > spot.z, fall.fallsForward) << fall.wallAhead;
            // The next round looks for a body by the same name and needs this one gone.
            body.Destroy();
            wall.Destroy();
        });
        world.RunFor(100ms);
    }
}

TEST_P(EitherHands, EmptiesEveryMagazineAndRefillsAtASupply) {
    Playtest world;
    Player& wolf = MatchRoom(world).Enter("wolf", Device());
    SoldierControls hands(world, wolf);
    const PlayerBehaviour& soldier = hands.Soldier();
    const Vec3 yard = AddYard(wolf);
    // Centred at 12.5 m and 1 m deep, so the face he shoots at lies 12 m north.
    AddBlock(wolf, yard + Vec3(0, 10, 12.5f), {20, 20, 1});
    hands.PlaceAt(yard);
    hands.Draw();
    const PlayerWeapon& carbine = *soldier.CurrentWeaponBehaviour();
    EXPECT_EQ(soldier.Ammo(), 6 * 30);

    // Kept before the shot, because the kick moves the view away from where the round went.
    const Ray sight = hands.LineOfSight();
    hands.FireOnce();
    EXPECT_TRUE(wolf.Hears("/fire"));
    EXPECT_EQ(carbine.bulletCasingParticle->ParticleCount(), 1);
    // Follows the sight to the wall's face: with an eye 2 m south of the yard and a level look due
    // north the distance is 12 + 2 = 14 m.
    const Vec3 underCrosshair = sight.At((yard.z + 12 - sight.origin.z) / sight.direction.z);
    ASSERT_TRUE(wolf.Find<Decal>());
    EXPECT_LT(glm::distance(wolf.Find<Decal>()->GetEntity().Position(), underCrosshair), 0.03f);

    FireUntil(world, hands, [&] { return carbine.bulletInMagazine == 10 && carbine.muzzleParticle->IsAlive(); });
    EXPECT_TRUE(wolf.Sees("10/180"));
    EXPECT_GT(Angle(sight.direction, hands.LineOfSight().direction), 2) << "the kick";
    // Holding the trigger until the magazine is empty starts the reload without a key, and it
    // takes 30 of the 180 in reserve.
    FireUntil(world, hands, [&] { return soldier.IsReloading(); });
    world.RunUntil([&] { return wolf.Hears("/reload"); }, 500ms);
    wolf.WaitToSee("30/150", 3s);
    FireUntil(world, hands, [&] { return wolf.Hears("/empty"); });
    EXPECT_EQ(soldier.Ammo() + carbine.bulletInMagazine, 0);
    EXPECT_EQ(wolf.Find<WeaponSelection>()->weaponSlots[0].Icon->GetColor(),
              wolf.Inside([] { return GameColors::Instance()->Get(GameColors::WeaponSlots, 2); }));
    const char* hint = "Out of ammunition. Resupply at the base.";
    EXPECT_TRUE(wolf.Sees(hint));

    hands.PlaceAt(Interactive::AmmoSupply);
    // Levels the view: with direction.y at 0.5 the pitch is 30 degrees, so he turns by -30.
    hands.Turn({0, -Degrees(std::asin(hands.LineOfSight().direction.y))});
    wolf.WaitToSee("Take ammo", 1s);
    wolf.Screenshot(Picture("supply"));
    // A zone that is entered later does not take over the prompt.
    wolf.Inside([&] {
        Entity& overlapping = CreateEntity("Spawner").SetTag(InteractiveTag).SetPosition(hands.Position());
        overlapping.Add<Collider>(ColliderShape::Box(Vec3(4)), Solidity::Trigger);
        overlapping.Add<InteractiveCollider>(Interactive::vehicleSpawner);
    });
    world.RunFor(200ms);
    Operate(wolf, "Take ammo", Key::F);
    // After the first supply the empty magazine is filled too, which leaves 150 of the 180 in
    // reserve; the second brings the reserve back up.
    wolf.WaitToSee("30/150", 3s);
    EXPECT_FALSE(wolf.Sees(hint));
    wolf.WaitToTap("Take ammo", 1s);
    Operate(wolf, "Take ammo", Key::F);
    wolf.WaitToSee("30/180", 1s);
    world.RunFor(100ms);
    EXPECT_FALSE(wolf.Sees("Take ammo")) << "he can carry no more";
    hands.PlaceAt(yard);
    EXPECT_FALSE(wolf.Sees("Take ammo"));
}

TEST_P(EitherHands, ANearTargetStaysUnderTheCrosshairIntoTheSightAndOutOfIt) {
    Playtest world;
    Player& wolf = MatchRoom(world).Enter("wolf", Device());
    SoldierControls hands(world, wolf);
    const Vec3 yard = AddYard(wolf);
    hands.PlaceAt(yard);
    EXPECT_TRUE(wolf.Sees("Draw your weapon"));
    hands.Draw();
    EXPECT_FALSE(wolf.Sees("Draw your weapon"));

    const Vec3 target = yard + Vec3(1, 0.8f, 5);
    AddBlock(wolf, target, Vec3(0.2f));
    hands.AimAt(target);
    for (const char* view : {"down the sight", "over the shoulder"}) {
        hands.ToggleAim();
        const Ray sight = hands.LineOfSight();
        // The sight's direction has length 1, so the cross product's length is the distance from
        // the target to the line. It must stay under 5 cm in both views, though the eye moves
        // between them.
        EXPECT_LT(glm::length(glm::cross(target - sight.origin, sight.direction)), 0.05f) << view;
    }
}

TEST(SoldierJourney, AimingGivesWayToReloadsAndComesBack) {
    Playtest world;
    Player& wolf = WithMarksmanRifle(world);
    SoldierControls hands(world, wolf);
    const PlayerBehaviour& soldier = hands.Soldier();
    // The reserve is six average magazines of the two weapons: (30 + 12) / 2 = 21, so 126.
    EXPECT_EQ(soldier.Ammo(), 6 * ((30 + 12) / 2));
    hands.Draw();

    // Two taps with no wait between them: aiming is called off while the camera is still on its
    // way, and it must return over the shoulder.
    wolf.Tap("Aim");
    wolf.Tap("Aim");
    world.RunFor(1s);
    EXPECT_TRUE(soldier.playerBody.Body->IsActive()) << "left before the camera was at the sight";
    EXPECT_GT(glm::distance(hands.LineOfSight().origin, hands.Position()), 2);

    hands.ToggleAim();
    hands.FireOnce();
    hands.Reload();
    // The tap comes during the reload and has no effect: weapon 0 is still in hand once it is
    // done.
    wolf.Tap("Weapon 2");
    EXPECT_FALSE(soldier.IsAiming());
    world.RunUntil([&] { return !soldier.IsReloading(); }, 3s);
    EXPECT_EQ(soldier.CurrentWeaponIndex(), 0);
    EXPECT_TRUE(soldier.IsAiming());

    wolf.Tap("Weapon 2");
    world.Step();
    EXPECT_FALSE(soldier.CurrentWeaponBehaviour()->weaponVisuals->IsActive()) << "it would be in the scope's picture";
    hands.Draw(0);

    // Emptied by hand so that taking up this weapon starts a reload at once; the aim then waits
    // until 12 rounds are in.
    soldier.SecondWeaponBehavior()->bulletInMagazine = 0;
    wolf.Tap("Weapon 2");
    EXPECT_TRUE(soldier.IsReloading());
    EXPECT_FALSE(soldier.IsAiming());
    world.RunUntil([&] { return soldier.IsAiming(); }, 3s);
    EXPECT_EQ(soldier.SecondWeaponBehavior()->bulletInMagazine, 12);

    // Tapping the slot of the weapon in hand puts it away, and the aim with it.
    wolf.Tap("Weapon 2");
    EXPECT_TRUE(soldier.IsUnarmedMode());
    EXPECT_FALSE(soldier.IsAiming());
}

TEST(SoldierJourney, ABarrelThatPokesThroughAWallDoesNotShootPastIt) {
    Playtest world;
    Player& wolf = MatchRoom(world).Enter("wolf");
    SoldierControls hands(world, wolf);
    const Vec3 yard = AddYard(wolf);
    // The wall reaches from 0.4 to 0.5 m ahead, so close that the barrel sticks through. The mark
    // has to be on the near face at 0.4; the 3 cm of tolerance leave out the far one.
    AddBlock(wolf, yard + Vec3(0, 2, 0.45f), {8, 4, 0.1f});
    hands.PlaceAt(yard);
    hands.Draw();
    hands.FireOnce();
    ASSERT_TRUE(wolf.Find<Decal>());
    EXPECT_NEAR(wolf.Find<Decal>()->GetEntity().Position().z, yard.z + 0.4f, 0.03f);
}

TEST(SoldierJourney, AnEnemyAtArmsLengthIsStruckWhereTheCrosshairLies) {
    Playtest world;
    Player& wolf = MatchRoom(world).Enter("wolf");
    SoldierControls hands(world, wolf);
    hands.Draw();
    // At 1.3 m the line from the camera and the line from the barrel differ widely, so the hit is
    // checked as well as the barrel's direction, which must stay within 10 degrees of the sight.
    const Ref<EnemyBehaviour> enemy = PostEnemy(wolf, hands.Position() + Vec3(0, 0, 1.3f));
    hands.AimAt([&] { return ZoneOf(enemy->GetEntity(), "Spine"); });
    hands.FireOnce();
    const PlayerWeapon& carbine = *hands.Soldier().CurrentWeaponBehaviour();
    EXPECT_FLOAT_EQ(enemy->GetCurrentHP(), 100 - 1.5f * carbine.Damage());
    EXPECT_LT(Angle(carbine.firePoint->Forward(), hands.LineOfSight().direction), 10) << "the tracer leaves the barrel";
}

}  // namespace
}  // namespace Testing
