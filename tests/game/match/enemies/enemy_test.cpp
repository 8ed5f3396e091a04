/*
 * Plays small scenes between enemies and players to check what an enemy sees, hears, aims at,
 * hides behind and accepts from other clients. A Range holds the ground, the players and the world
 * clock; its boxes are given by place, size, layer and turn. Range::At(x, z) is a point on the
 * ground, and an enemy placed at the origin looks towards positive z. The master's app runs the
 * enemy's mind, and the other players have copies that follow it. Code that touches a player's
 * objects runs within that player's Inside, and results show only after the world has run.
 */
#include <gtest/gtest.h>
#include <nlohmann/json.hpp>

#include "engine/physics/physics.h"
#include "game/base/framework/game_layers.h"
#include "game/match/enemies/cover_lookup.h"
#include "game/match/enemies/enemy_animation.h"
#include "game/match/enemies/enemy_calls.h"
#include "game/match/enemies/enemy_health.h"
#include "game/match/enemies/enemy_weapon.h"
#include "game/match/enemies/state_controller.h"
#include "game/match/ordnance/projectiles.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/match/soldier/target_dedector.h"
#include "support/playtest/range.h"

namespace Testing {
namespace {

using namespace Engine;
using Kestrum::Morvask2::EnemyAI::CoverLookup;
using Kestrum::Morvask2::Player::TargetDedector;
using Online::Target;
namespace EnemyCalls = Kestrum::Morvask2::EnemyCalls;
namespace EnemyAI = Kestrum::Morvask2::EnemyAI;
using EnemyType = Range::EnemyType;

// The layer that marks a box as something to hide behind. Boxes without it merely block sight and
// shots.
constexpr int Cover = Kestrum::Morvask2::GameLayers::COVER;
constexpr std::uint8_t Gun = 0;

// Sends a hit from the shooter's app to the master, who decides on it. `enemy` has to be the
// shooter's own copy, and `shooterView` names the soldier whom the enemy will blame.
void Hit(Player& shooter, const EnemyRef& enemy, float damage, int shooterView) {
    shooter.Inside(
        [&] { enemy->view->Call(EnemyCalls::BulletHit, Target::Master, Gun, damage, shooterView, false, Gun); });
}

int ViewOf(Player& player) {
    return SoldierOf(player)->onlinePlayer.pw->Id();
}

// Sets the soldier down elsewhere at once, without walking, so that nothing is seen or heard on
// the way.
void Move(Range& range, Vec3 position) {
    range.master.Inside([&] { range.hands.Soldier().SetPosition(position); });
}

TEST(EnemySight, ASecondInViewIsNeededAndHidingDrainsIt) {
    Range range({{{6, 0, 18}, {4, 3, 0.5f}}});
    const EnemyRef enemy = range.AddEnemy(Range::At(0, 0));
    // In turn: behind the wall, too far to the side, too far away, and behind its back.
    for (const Vec3& unseen : {Range::At(6.6f, 20), Range::At(20, 12), Range::At(0, 58), Range::At(0, -3)}) {
        Move(range, unseen);
        range.world.RunFor(2s);
        EXPECT_EQ(StateOf(enemy), "Idle");
    }

    // Being seen for 0.6 s and hidden for 0.3 s leaves 0.3 s of the one second needed, so the
    // attack comes 0.7 s later. It would take 1 s if hiding cleared the count, and 0.4 s if hiding
    // left it alone.
    Move(range, Range::At(0, 20));
    range.world.RunFor(600ms);
    Move(range, Range::At(6.6f, 20));
    range.world.RunFor(300ms);
    Move(range, Range::At(0, 20));
    EXPECT_NEAR(range.TimeUntil([&] { return StateOf(enemy) == "Attack"; }), 0.7, 0.1);
}

TEST(EnemyHearing, SneakingGoesUnnoticedAndWalkingDoesNot) {
    Range range;
    // Stays behind the enemy's back throughout, so that only hearing can give him away.
    range.hands.PlaceAt(Range::At(0, -14));
    const EnemyRef enemy = range.AddEnemy(Range::At(0, 0));
    range.hands.Crouch();
    range.hands.WalkTo(Range::At(0, -5));
    EXPECT_EQ(StateOf(enemy), "Idle");

    // The second call stands him up again. He then walks sideways, so being noticed is owed to the
    // sound and not to coming closer.
    range.hands.Crouch();
    range.hands.Push({1, 0});
    EXPECT_LT(range.TimeUntil([&] { return StateOf(enemy) == "Attack"; }), 2);
}

TEST(EnemyTarget, ASoldierWhomItHasKilledIsNotHuntedToHisBase) {
    for (const bool touch : {true, false}) {
        Range range({{{14, 0, 26}, {3, 1.2f, 1}, Cover}}, {}, {.touchControls = touch});
        range.hands.PlaceAt(Range::At(0, 50));
        const EnemyRef enemy = range.AddEnemy(Range::At(0, 0));
        range.world.RunUntil([&] { return StateOf(enemy) == "Run"; });
        // Dies while the enemy is still running towards him, before it has come near.
        range.master.Inside([&] { range.hands.Soldier().Perish(); });
        range.world.RunFor(1s);
        EXPECT_EQ(StateOf(enemy), "Run") << "too far to notice before he lives again";
        range.world.RunUntil([&] { return range.hands.Soldier().IsAlive(); }, 5s);
        // The full 20 s have to pass without a shot. Ending in Idle then shows that the enemy has
        // given up the hunt and is not merely on its way.
        EXPECT_FALSE(range.world.RunAtMost([&] { return enemy->controller->doShot; }, 20s));
        EXPECT_EQ(StateOf(enemy), "Idle");
    }
}

TEST(EnemyTarget, WhoFollowsNobodyAnyFartherStillFiresBack) {
    // A wall low enough to fire over, right in front of the nearer of the two shooters.
    Range range({{{0, 0, -19}, {6, 1.25f, 0.5f}}});
    constexpr float BehindWall = -20;
    constexpr float FarAway = -60;
    for (const float shooter : {BehindWall, FarAway}) {
        range.hands.PlaceAt(Range::At(0, shooter));
        const EnemyRef enemy = range.AddEnemy(Range::At(0, 40));
        // The post lies 75 m behind the enemy as seen from the shooter, so following him would
        // lead it ever farther away from there.
        enemy->controller->patrolWayPoints = {Range::At(0, 115)};
        const int magazine = enemy->controller->bullets;
        Hit(range.master, enemy, 1, ViewOf(range.master));
        EXPECT_TRUE(range.world.RunAtMost([&] { return enemy->controller->bullets < magazine; }, 6s)) << shooter;
        // It has to fire from where it stands, within a metre.
        EXPECT_LT(glm::distance(PositionOf(enemy), Range::At(0, 40)), 1);
        // Removes the enemy, so that the next round has only its own.
        range.master.Inside([&] { enemy->view->DestroyObject(); });
    }
}

TEST(EnemyCover, SpotsRingATurnedBoxAndTheBestLiesBehindIt) {
    Range range({{{5, 0, 0}, {3, 1.2f, 1}, Cover, 40}, {{-12, 0, 0}, {2, 1.2f, 1}, Cover}});
    const EnemyRef enemy = range.AddEnemy(Range::At(0, 0));
    // FindEntity and the lookup work on the current app, so the master's has to be made current
    // while the test calls them directly.
    const App::Scope scope(range.master.GetApp());
    // The first child is the first box given to the range, the one turned by 40 degrees.
    const Collider& box = *FindEntity("Range")->Child(0)->Get<Collider>();
    const std::vector<Vec3> spots = CoverLookup::GetSpots(box);
    EXPECT_EQ(spots.size(), 12u);
    for (const Vec3& spot : spots) {
        // Measured along the box's own axes, less its half sizes of 1.5 and 0.5. A spot at (1.9,
        // 0.2) gives 0.4 and -0.3, and the larger tells how far it is outside: 0.4 m. The turn of
        // the box drops out this way.
        const Vec3 outside = glm::abs(box.Placed().ToLocal(spot)) - Vec3(1.5f, 0, 0.5f);
        EXPECT_NEAR(std::max(outside.x, outside.z), 0.4f, 0.3f);
        EXPECT_NEAR(spot.y, Range::At(0, 0).y, 0.05f);
    }

    auto& mind = *enemy->controller;
    mind.personalTarget = Range::At(5, 30) + Axis::Up;
    const CoverLookup::Choice best = mind.coverLookup->GetBestCoverSpot(mind).value();
    // A ray from just above the spot towards the target has to meet the box within 5 m, which
    // means that the box stands between them.
    EXPECT_TRUE(box.Placed().Raycast({best.spot + Axis::Up * 0.5f, Normalized(mind.personalTarget - best.spot)}, 5));

    // Enters the choice by hand as the cover now held, since IsSpotStillGood judges the spot
    // stored in the mind.
    mind.coverHash = best.cover;
    mind.coverSpot = best.spot;
    EXPECT_TRUE(mind.coverLookup->IsSpotStillGood(mind));
    mind.personalTarget = Range::At(5, -30) + Axis::Up;
    EXPECT_FALSE(mind.coverLookup->IsSpotStillGood(mind)) << "outflanked";

    // The target is back where it was when the first box was best. Only the cover held has changed
    // since, and the lookup now turns to the other box, at x = -12.
    mind.personalTarget = Range::At(5, 30) + Axis::Up;
    EXPECT_LT(mind.coverLookup->GetBestCoverSpot(mind).value().spot.x, Range::At(-10, 0).x);
    // The only other cover lies behind the target, who stands in the way.
    mind.personalTarget = Range::At(-6, 0) + Axis::Up;
    EXPECT_FALSE(mind.coverLookup->GetBestCoverSpot(mind));
}

// The range has no boxes at all, so the search for cover finds nothing. The guard must still go
// through its Cover state and get back to firing, without getting stuck or wandering off.
TEST(EnemyCover, WithNoneAtHandItKneelsWhereItIsAndFightsOn) {
    Range range;
    range.hands.PlaceAt(Range::At(0, 35));
    const EnemyRef enemy = range.AddEnemy(Range::At(0, 0), 0, EnemyType::Guard);
    range.world.RunUntil([&] { return StateOf(enemy) == "Cover"; });
    range.world.RunFor(1s);
    EXPECT_TRUE(enemy->controller->enemyAnimation->IsCrouching());
    EXPECT_LT(glm::distance(PositionOf(enemy), Range::At(0, 0)), 0.5f);
    range.world.RunUntil([&] { return StateOf(enemy) == "Attack" && enemy->controller->variables.currentShots == 1; });
}

TEST(EnemyGuard, ShootsThroughASlitAndBackAtWhoeverHitsItOverAWall) {
    constexpr float Sill = 1.15f;    // m
    constexpr float Lintel = 1.85f;  // m
    // The first two boxes leave a slit 0.7 m high in front of the guard. The third is the wall
    // behind its back, over which it is hit later.
    Range range({{{0, 0, 1}, {6, Sill, 0.5f}}, {{0, Lintel, 1}, {6, 1, 0.5f}}, {{0, 0, -19}, {6, Sill, 0.5f}, Cover}});
    const EnemyRef enemy = range.AddEnemy(Range::At(0, 0), 0, EnemyType::Guard);
    const auto hasFired = [&] { return enemy->controller->bullets < 30; };
    range.hands.PlaceAt(Range::At(0, 20));
    range.world.RunUntil(hasFired, 10s);

    range.hands.PlaceAt(Range::At(0, -20));
    // The guard first has to forget the player, so that what follows is caused by the hit alone.
    range.world.RunUntil([&] { return StateOf(enemy) == "Idle"; }, 60s);
    // Fills the magazine again, because hasFired only looks for fewer than 30 bullets and would
    // still be true from before.
    enemy->controller->bullets = 30;
    Hit(range.master, enemy, 1, ViewOf(range.master));
    range.world.RunUntil(hasFired, 5s);
}

TEST(EnemyRocket, OnlyArmourDrawsOneAndTheRifleComesBackAfterwards) {
    Range range;
    // Moves the clock well away from 0, the value that lastFireRocketTime has until a rocket is
    // fired.
    range.world.RunFor(30s);
    range.hands.PlaceAt(Range::At(0, 50));
    const EnemyRef enemy = range.AddEnemy(Range::At(0, 0), 0, EnemyType::Guard, true);
    const Ref<TargetDedector> target = range.master.Find<TargetDedector>();
    // Switched off so that it does not overwrite the vehicle status, which the test sets by hand
    // from here on.
    target->SetEnabled(false);

    target->vehicleStatus = TargetDedector::PlayerVehicleStatus::inVehicle;
    range.world.RunUntil([&] { return enemy->controller->variables.currentShots > 0; });
    // The launcher on its back is still shown, so an ordinary vehicle was met with the rifle.
    EXPECT_TRUE(enemy->AntiTankHolsterWeapon->IsActive());

    target->vehicleStatus = TargetDedector::PlayerVehicleStatus::inArmoredVehicle;
    range.world.RunUntil([&] { return enemy->controller->enemyAnimation->IsLauncherShouldered(); });
    target->vehicleStatus = TargetDedector::PlayerVehicleStatus::noVehicle;  // He gets out before the enemy fires.
    range.world.RunUntil([&] { return StateOf(enemy) == "Attack" && enemy->controller->variables.currentShots == 1; });
    // Still 0: the launcher was shouldered but put away without firing, and the rifle took over.
    EXPECT_EQ(enemy->controller->variables.lastFireRocketTime, 0);

    target->vehicleStatus = TargetDedector::PlayerVehicleStatus::inArmoredVehicle;
    range.world.RunUntil([&] { return StateOf(enemy) == "Rocket"; });
    // Taken before the shot, to show that a rocket costs no rifle bullets.
    const int bullets = enemy->controller->bullets;
    range.world.RunUntil([&] { return enemy->controller->enemyAnimation->IsLauncherShouldered(); });
    // The launcher is shown either on the back or in the hands, never in both places.
    EXPECT_FALSE(enemy->AntiTankHolsterWeapon->IsActive());
    range.world.RunUntil([&] { return range.master.Find<Kestrum::Morvask2::Ballistic::Rocket>() != nullptr; });
    EXPECT_EQ(enemy->controller->bullets, bullets);
    // The rocket in the launcher is only a model. It has to vanish when the real one flies, and to
    // be back by the time the rifle is in use again.
    EXPECT_FALSE(enemy->fakeRocket->IsActiveSelf());
    range.world.RunFor(100ms);
    ScreenshotFrom(range.master, Range::At(6, 2) + Vec3(0, 1.7f, 0), Range::At(0, 1) + Axis::Up, "enemy/rocket");

    // The player steps out of the rocket's way, so that he lives to see what follows.
    Move(range, Range::At(15, 45));
    range.world.RunUntil([&] { return StateOf(enemy) == "Attack" && enemy->controller->variables.currentShots == 1; });
    EXPECT_TRUE(enemy->AntiTankHolsterWeapon->IsActive());
    EXPECT_TRUE(enemy->fakeRocket->IsActiveSelf());
}

/// Uses kinds of actions that the game's own graphs do not.
TEST(EnemyGraph, AnotherGraphCanFireLocallyAndGoBackToItsCoverToReload) {
    // Takes the damage in place of the soldier and adds it up. It proves that shots landed while
    // his own health stays at 200.
    struct Plate final : EnemyAI::HealthManager {
        void TakeDamage(const DamageInfo& hit) override { damage += hit.damage; }
        float damage = 0;
    };
    Json graphs = *ReadDataJson("enemies/graphs.json");
    // Replaces one graph and keeps the real data for the rest. The enemy waits until it sees
    // someone, fires until it wants cover, then goes back and reloads. The last state has no
    // exits, so it stays there and can be examined.
    graphs["graphs"]["Patrol"] = Json::parse(R"({"start": "Wait", "states": {
        "Wait": {"exits": [{"if": "Look", "then": "Fire"}]},
        "Fire": {"do": ["SpotFocus", "FarAttack"], "exits": [{"if": "TakeCover", "then": "Back"}]},
        "Back": {"do": ["ReturnToCover", "Reload"]}}})");
    const auto setup = std::make_shared<EnemyAI::EnemySetupAllData>(
        *EnemyAI::EnemySetupAllData::Load(*ReadDataJson("enemies/stats.json"), graphs));

    Range range;
    range.hands.PlaceAt(Range::At(0, 3));
    // Puts the plate on the soldier's spine zone. Without a zone of that name the reference would
    // be empty, and the check of its damage would fail.
    const Ref<Plate> plate = range.master.Inside([&]() -> Ref<Plate> {
        for (const Ref<HitZoneCollider>& zone : range.hands.Soldier().GetEntity().GetAllInChildren<HitZoneCollider>()) {
            if (zone->GetEntity().Name() == "Spine") {
                return zone->GetEntity().Add<Plate>();
            }
        }
        return nullptr;
    });
    const EnemyRef enemy = range.AddEnemy(Range::At(0, 0));
    enemy->controller->enemyAllData = setup;
    // The enemy was created with the usual data, so its mind is started again to take up the new
    // graph.
    range.master.Inside([&] { enemy->controller->StartEnemyAI({}); });
    // Set by hand, since none of the states in this graph looks for cover.
    enemy->controller->coverSpot = Range::At(8, -4);

    range.world.RunUntil([&] { return StateOf(enemy) == "Back"; });
    EXPECT_GT(plate->damage, 0);
    EXPECT_EQ(range.hands.Soldier().GetCurrentHP(), 200);
    range.world.RunFor(5s);
    EXPECT_LT(glm::distance(PositionOf(enemy), Range::At(8, -4)), 0.6f);
    EXPECT_GT(enemy->controller->bullets, 0);
}

TEST(EnemyActor, FaultyCreationDataAndUnknownShootersHarmNobody) {
    Range range;
    // Indices beyond the lists, too large or negative, fall back to the first skin and the first
    // weapon. An unknown class or too little data leaves no usable mind, so the controller stays
    // inactive.
    const EnemyRef oddlyDressed = range.AddEnemy(Range::At(0, 0), 0, {1, 99, 99, -1, false});
    const EnemyRef classless = range.AddEnemy(Range::At(3, 0), 0, {7, 0, 0, 0, false});
    const EnemyRef unexplained = range.AddEnemy(Range::At(6, 0), 0, {0, 0});
    EXPECT_TRUE(oddlyDressed->AllSkins[0]->IsActive());
    EXPECT_EQ(&oddlyDressed->CurrentWeapon(), oddlyDressed->AllWeapon[0].Get());
    EXPECT_FALSE(classless->controller->IsActive());
    EXPECT_FALSE(unexplained->controller->IsActive());

    // A guard without posts is hit, then sent after a soldier who does not exist and into a state that does not exist.
    Hit(range.master, oddlyDressed, 10, ViewOf(range.master));
    range.world.RunFor(1s);
    range.master.Inside([&] { oddlyDressed->controller->AlertTarget(4242); });
    // A state number that does not exist has to lead back to Wait.
    oddlyDressed->controller->FollowState(99);
    range.world.RunUntil([&] { return StateOf(oddlyDressed) == "Wait"; }, 1s);
    // Turning towards a target that does not exist could leave a rotation that is not finite,
    // which would spread to whatever is computed from it.
    EXPECT_TRUE(IsFinite(oddlyDressed->GetEntity().Rotation()));
    EXPECT_LT(glm::distance(PositionOf(oddlyDressed), Range::At(0, 0)), 0.5f);

    range.master.Inside(
        [&] { classless->view->Call(EnemyCalls::ExplosionDamage, Target::AllViaServer, Gun, 250.0f, 4242, Gun); });
    range.world.RunFor(1s);
    // An enemy without a mind can still be killed, even by an unknown shooter: 250 is more than
    // its health, and the reference empties when it is removed.
    EXPECT_FALSE(classless);
}

TEST(EnemyActor, GuestsSeeItReload) {
    Range range;
    Player& hawk = range.Enter("hawk", Range::At(0, -20));
    Player& lynx = range.Enter("lynx", Range::At(4, -20), {.touchControls = false});
    range.hands.PlaceAt(Range::At(0, 20));
    // Heals the soldier at every step of the world, so that he survives until the enemy has
    // emptied its magazine.
    range.world.stepped.Add(nullptr, [&] { range.hands.Soldier().AddDeltaHP(200); });
    const EnemyRef enemy = range.AddEnemy(Range::At(0, 0));
    range.world.RunUntil([&] { return enemy->controller->reloading; });
    // Gives the news time to reach the guests, who learn of it over the network.
    range.world.RunFor(500ms);
    const EnemyRef copy = CopyOf(enemy, hawk);
    EXPECT_TRUE(copy->controller->reloading && CopyOf(enemy, lynx)->controller->reloading);
    ScreenshotFrom(hawk, PositionOf(copy) + copy->GetEntity().TransformDirection({1.5f, 1.6f, 2}),
                   PositionOf(copy) + Axis::Up, "enemy/reload_seen");
    range.world.RunUntil([&] { return !enemy->controller->reloading; });
    range.world.RunFor(100ms);
    EXPECT_FALSE(copy->controller->reloading || CopyOf(enemy, lynx)->controller->reloading);
}

TEST(EnemyActor, OthersCanOnlyWoundIt) {
    Range range;
    Player& cheat = range.Enter("hawk", Range::At(0, -20));
    const EnemyRef enemy = range.AddEnemy(Range::At(0, 0));
    range.world.RunFor(1s);
    const EnemyRef copy = CopyOf(enemy, cheat);
    // Places the master's soldier close to where the shot and the rocket below are aimed, so that
    // his health would show it if either were carried out.
    Move(range, Range::At(0, -15));

    cheat.Inside([&] {
        // These calls are for the owner of the enemy to send. Coming from another client they have
        // to be ignored, so that health, state and cover spot stay as they were.
        copy->view->Call(EnemyCalls::EnemyDead, Target::Others, Gun, ViewOf(cheat), true, Gun);
        copy->view->Call(EnemyCalls::ExplosionDamage, Target::Others, Gun, 500.0f, ViewOf(cheat), Gun);
        copy->view->Call(EnemyCalls::ShotNow, Target::Others, Vec3(0, -0.02f, -1), Vec3());
        copy->view->Call(EnemyCalls::FireRPG, Target::Others, Range::At(0, -14), LookRotation(-Axis::Up));
        copy->view->Call(EnemyCalls::ChangeCoverSpot, Target::Others, Range::At(9, 9));
    });
    // A negative amount would heal and an infinite one would kill at once. Hits from others are
    // accepted only with a sensible amount, so both are dropped.
    Hit(cheat, copy, -50, ViewOf(cheat));
    Hit(cheat, copy, Infinity, ViewOf(cheat));
    range.world.RunFor(1s);
    EXPECT_EQ(enemy->GetCurrentHP(), 100);
    EXPECT_EQ(StateOf(enemy), "Idle");
    // A spot that is not finite means that no cover has been chosen.
    EXPECT_FALSE(IsFinite(enemy->controller->coverSpot));
    EXPECT_EQ(range.hands.Soldier().GetCurrentHP(), 200);

    // An ordinary hit does count: 100 less 30 is 70, and the copy learns the new health and the
    // new target from the master.
    Hit(cheat, copy, 30, ViewOf(cheat));
    range.world.RunFor(1s);
    EXPECT_EQ(copy->GetCurrentHP(), 70);
    EXPECT_EQ(copy->controller->Target()->playerBehaviour, SoldierOf(cheat));
}

}  // namespace
}  // namespace Testing
