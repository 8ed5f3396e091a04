/*
 * Plays scenes with enemies in a running match and checks what they notice, how they fight and
 * what the clients see of it. Most tests set up an Operation, thin out its enemies, place a
 * soldier and run the world until a state or a time limit is reached. The enemies are read in the
 * master's game, while copies in other players' games are looked up separately to compare them. An
 * EnemyWatch gathers figures from the moment it is created, so it has to exist before the events
 * it judges.
 */
#include <gtest/gtest.h>

#include "engine/audio/audio_source.h"
#include "engine/navigation/navigation.h"
#include "engine/navigation/navigation_agent.h"
#include "engine/physics/collider.h"
#include "engine/physics/rigid_body.h"
#include "engine/render/particles.h"
#include "engine/ui/image.h"
#include "game/match/combat/bullet_decals.h"
#include "game/match/enemies/enemy_animation.h"
#include "game/match/enemies/enemy_weapon.h"
#include "game/match/enemies/state_controller.h"
#include "game/match/hud/hurt_hud.h"
#include "game/match/operation/task_information.h"
#include "game/match/operation/task_panels.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/match/soldier/player_weapon.h"
#include "game/match/soldier/target_dedector.h"
#include "game/services/record/user_data.h"
#include "operation.h"
#include "support/playtest/observations.h"
#include "support/playtest/range.h"
#include "support/playtest/veteran.h"

namespace Testing {
namespace {

using namespace Engine;
using Kestrum::Morvask2::UserData;
using Kestrum::Morvask2::GameManagement::TaskInformation;
using EnemyType = Operation::EnemyType;

// An offset to be added to the position of somebody's feet.
constexpr Vec3 Chest{0, 1.2f, 0};

// The target is compared with the viewer's own copy of the player, so the enemy must come from the
// viewer's game too. For a copy seen by lynx, lynx must be the viewer.
bool Aims(const EnemyRef& enemy, Player& player, Player& viewer) {
    const auto& target = enemy->controller->Target();
    return target && target->playerBehaviour == SoldierOf(player, viewer);
}

// Each check compares the rounds with those at the previous check, not with those at the start. A
// reload from 0 to 30 therefore only raises the mark, and the drop from 30 to 29 is what ends the
// wait.
void WaitForShot(Operation& operation, const EnemyRef& enemy, Duration limit = 30s) {
    int before = enemy->controller->bullets;
    operation.world.RunUntil(
        [&] { return enemy->controller->bullets < std::exchange(before, enemy->controller->bullets); }, limit);
}

// Waits until the enemy is within a metre of the point its round is currently heading for, which
// also holds if it is already resting there.
void WaitForReturn(Operation& operation, const EnemyRef& enemy) {
    const auto& mind = *enemy->controller;
    operation.world.RunUntil(
        [&] {
            operation.Step();
            return glm::distance(mind.Position(), mind.patrolWayPoints[mind.variables.waypointIndex]) < 1;
        },
        150s);
}

// `from` is an offset from the feet in world axes. Callers who want a view relative to the enemy
// turn it with TransformDirection first.
void Portrait(Player& player, Vec3 feet, Vec3 from, std::string_view name) {
    ScreenshotFrom(player, feet + from, feet + Axis::Up * 0.9f, name);
}

// The enemy is the master's, but the shooter aims at the copy in his own game, which can lag
// behind. The kill is complete once that copy is gone.
void KillByHeadshot(Operation& operation, Player& shooter, SoldierControls& hands, const EnemyRef& enemy) {
    const EnemyRef copy = CopyOf(enemy, shooter);
    hands.PlaceAt(operation.PlaceNear(enemy, 12, true));
    operation.world.RunUntil([&] { return enemy->controller->enemyAnimation->IsAimSteady(); });
    // The aim falls back to an empty vector because the copy can vanish between two shots.
    hands.ShootAt([&] { return copy ? ZoneOf(copy, "Head") : Vec3(); }, [&] { return !copy; }, 60s);
}

TEST(EnemyJourney, UnseenTheyWalkTheirRoundsAndRestAtEachPoint) {
    Operation operation;
    const EnemyWatch watch(operation.master);
    const std::vector<EnemyRef> enemies = operation.Enemies();
    // Starts at zero, as each enemy is expected to begin at the first point of its round.
    std::vector<int> points(enemies.size());
    std::vector<int> legs(enemies.size());
    std::vector<double> rests(enemies.size());

    for (int frame = 0; frame < 150 * 30; ++frame) {
        operation.Step();
        for (std::size_t index = 0; index < enemies.size(); ++index) {
            const auto& mind = *enemies[index]->controller;
            if (mind.variables.waypointIndex != points[index]) {
                // The index changes when an enemy sets off for the next point, so it must still be
                // near the one it is leaving.
                EXPECT_LT(glm::distance(mind.Position(), mind.patrolWayPoints[points[index]]), 7);
                // The first rest began before the test looked.
                EXPECT_NEAR(std::exchange(rests[index], 0), 2, legs[index] == 0 ? 0.6 : 0.15);
                // Remembered so that the next change is measured from this point. The rest time
                // was already reset by the exchange above.
                points[index] = mind.variables.waypointIndex;
                ++legs[index];
            } else if (mind.nav->HasArrived()) {
                // Time adds up only while the enemy stands at its point, so walking is not counted
                // as rest.
                rests[index] += ToSeconds(operation.world.frameTime);
            }
        }
    }
    for (std::size_t index = 0; index < enemies.size(); ++index) {
        // An enemy with a single point has nowhere to go and is exempt; the others must finish at
        // least one whole round.
        const auto round = std::ssize(enemies[index]->controller->patrolWayPoints);
        EXPECT_TRUE(round == 1 || legs[index] >= round) << "enemy " << index << " walked " << legs[index] << " legs";
    }
    // One entry means that no enemy left the state it began in.
    EXPECT_EQ(watch.secondsIn.size(), 1u);
    EXPECT_LT(watch.metresSlid, 0.1f * watch.metresGone);
    watch.ExpectNothingWrong();

    const EnemyRef patrol = operation.First(EnemyType::Patrol);
    Portrait(operation.master, PositionOf(patrol), patrol->GetEntity().TransformDirection({2, 1.6f, 4}),
             "enemy/patrol");
}

/// The round leaves the muzzle, and so passes beside and below the line of sight.
TEST(EnemyJourney, WhomTheBarrelPointsAtIsStruckThoughTheCrosshairLiesBesideHim) {
    Operation operation;
    const EnemyRef enemy = operation.First(EnemyType::Patrol);
    // With the others gone, nobody else can be hit or disturb the aim.
    operation.KeepOnly({enemy});
    Operation::Shield(operation.master);
    operation.hands.Draw();
    operation.hands.PlaceAt(operation.PlaceNear(enemy, 8, true));
    const Entity& muzzle = *operation.hands.Soldier().CurrentWeaponBehaviour()->firePoint;
    Vec3 side{};
    for (int turn = 0; turn < 3; ++turn) {  // Each turn moves the muzzle a little.
        const Ray sight = operation.hands.LineOfSight();
        // The point to hit lies 15 cm beside the spine, at right angles to the line of sight.
        side = ZoneOf(enemy, "Spine") - 0.15f * glm::cross(Axis::Up, sight.direction);
        // Aims the sight parallel to the line from the muzzle to that point, so the barrel points
        // at it while the crosshair passes beside it. Turning moves the muzzle, hence the
        // repetition.
        operation.hands.AimAt(sight.origin + 100.0f * (side - muzzle.Position()));
    }
    const Ray sight = operation.hands.LineOfSight();
    // The length of the cross product with a unit direction is the distance of the point from the
    // line of sight. It proves that the crosshair really misses the point by more than 30 cm.
    EXPECT_GT(glm::length(glm::cross(side - sight.origin, sight.direction)), 0.3f);
    operation.hands.FireOnce();
    operation.world.RunFor(200ms);
    EXPECT_LT(enemy->GetCurrentHP(), 100);
}

TEST(EnemyJourney, ASoldierInViewIsNoticedAfterASecondAndGetsABurst) {
    Operation operation;
    Player& wolf = operation.master;
    const EnemyRef enemy = operation.First(EnemyType::Patrol);
    operation.KeepOnly({enemy});
    operation.hands.Draw();
    const Vec3 place = operation.PlaceNear(enemy, 8, true);
    // He is left facing 20 degrees away from the enemy, so that the hurt marker checked later has
    // to point to the side and not just straight up. The turn comes before the move, so it takes
    // nothing from the 900 ms measured after it.
    operation.hands.Turn(
        {SignedAngle(Flat(operation.hands.LineOfSight().direction), Flat(PositionOf(enemy) - place), Axis::Up) - 20,
         0});

    wolf.Inside([&] { operation.hands.Soldier().SetPosition(place); });
    operation.world.RunFor(900ms);
    EXPECT_EQ(StateOf(enemy), "Idle");
    operation.world.RunUntil([&] { return StateOf(enemy) == "Attack"; }, 3s);

    // Read before the first shot, so that the size of the burst below includes it.
    const int magazine = enemy->controller->bullets;
    WaitForShot(operation, enemy, 3s);
    const Entity& muzzle = *enemy->CurrentWeapon().FirePoint;
    EXPECT_LT(Angle(muzzle.Forward(), place + Chest - muzzle.Position()), 3);
    EXPECT_TRUE(enemy->CurrentWeapon().MuzzleFlash->IsAlive());
    EXPECT_TRUE(wolf.Hears(enemy->CurrentWeapon().Fire3P.clip->Name()));
    Portrait(wolf, PositionOf(enemy), enemy->GetEntity().TransformDirection({2.5f, 1.5f, 2.5f}), "enemy/firing");

    operation.world.RunUntil([&] { return operation.hands.Soldier().GetCurrentHP() < 200; }, 5s);
    wolf.Screenshot("enemy/under_fire");
    const Entity& marker = *wolf.Find<Kestrum::Morvask2::UI::HurtHUD>()->GetEntity().Child(0);
    const Vec3 pointer = marker.LocalRotation() * Axis::Up;
    // With x before y, atan2 gives 0 for a marker pointing up and 90 for one pointing right. That
    // matches the angle from the line of sight to the enemy.
    EXPECT_NEAR(Degrees(std::atan2(pointer.x, pointer.y)),
                SignedAngle(Flat(operation.hands.LineOfSight().direction), Flat(PositionOf(enemy) - place), Axis::Up),
                5);

    operation.world.RunUntil([&] { return StateOf(enemy) != "Attack"; }, 6s);
    // The burst is counted once the enemy has left the attack, and must have taken 10 to 19
    // rounds.
    EXPECT_GE(magazine - enemy->controller->bullets, 10);
    EXPECT_LE(magazine - enemy->controller->bullets, 19);
    EXPECT_GE(wolf.FindAll<Kestrum::Morvask2::DecalSound>().size(), 3u);
}

TEST(EnemyJourney, AnUnawareEnemySeesWhoeverStandsRightBeforeHim) {
    Range range;
    const EnemyRef enemy = range.AddEnemy(Range::At(0, 0));
    range.hands.PlaceAt(Range::At(0, 0.6f));
    range.world.RunUntil([&] { return StateOf(enemy) == "Attack"; }, 3s);
}

TEST(EnemyJourney, ASoldierWhoStandsAtItsMuzzleIsStruck) {
    Range range;
    // The enemy is turned by 180 degrees, so the soldier placed at -1 stands in front of its
    // barrel and not behind its back.
    range.AddEnemy(Range::At(0, 0), 180);
    range.hands.PlaceAt(Range::At(0, -1));
    const auto& soldier = range.hands.Soldier();
    range.world.RunUntil([&] { return soldier.GetCurrentHP() < soldier.GetMaxHP(); }, 5s);
}

TEST(EnemyJourney, WhoeverHasHisBackToAComradesFightJoinsIt) {
    Operation operation;
    // The shield keeps him in the fight long enough for the others to join in.
    Operation::Shield(operation.master);
    const EnemyRef fighter = operation.First(EnemyType::Patrol);
    const std::vector<EnemyRef> others{operation.First(EnemyType::Guard), operation.First(EnemyType::Action)};
    operation.KeepOnly({fighter, others[0], others[1]});
    const Vec3 place = operation.PlaceNear(fighter, 8, true);
    operation.hands.PlaceAt(place);
    operation.world.RunUntil(
        [&] {
            for (const EnemyRef& enemy : others) {
                // They are turned away from the soldier again at each check until the fighter
                // shoots, so they can't have seen him themselves. After that they are free to
                // turn.
                enemy->GetEntity().SetRotation(LookRotation(Flat(PositionOf(enemy) - place)));
            }
            return fighter->controller->doShot;
        },
        10s);

    for (const EnemyRef& enemy : others) {
        EXPECT_EQ(StateOf(enemy), "Idle");
    }
    const auto fights = [&](const EnemyRef& enemy) { return Aims(enemy, operation.master, operation.master); };
    operation.world.RunUntil([&] { return std::ranges::all_of(others, fights); }, 15s);
}

TEST(EnemyJourney, AGuardWhoIsHitOnTheRunToHisPostTurnsOnTheShooterAtOnce) {
    Operation operation;
    SoldierControls& hands = operation.hands;
    const EnemyRef guard = operation.First(EnemyType::Guard);
    operation.KeepOnly({guard});
    const Vec3 place = operation.PlaceNear(guard, 40, false);
    hands.Draw();
    hands.PlaceAt(place);
    // The round goes up at a slope of 30 to 40, about 37 degrees, so it gives the alarm without
    // hitting the guard.
    hands.AimAt(place + Vec3(0, 30, 40));
    hands.FireOnce();
    operation.world.RunUntil([&] { return StateOf(guard) == "ManPost"; }, 3s);

    const int shooter = hands.Soldier().onlinePlayer.pw->Id();
    // The hit is dealt directly in the master's game and carries the id of the shooter's view. It
    // is a light one, so the guard survives to react.
    operation.master.Inside(
        [&] { guard->TakeBullet({.isMine = true, .damage = 10, .shooterView = shooter}, *guard->AllSkins.front()); });
    // The short limit is what tests "at once": a guard who first finished his run to the post
    // would be too late.
    operation.world.RunUntil([&] { return StateOf(guard) == "Attack"; }, 300ms);
}

TEST(EnemyJourney, AShotFromAfarDrawsThePatrolsWhoFindNobodyAndGoBack) {
    Operation operation;
    const EnemyWatch watch(operation.master);
    const Vec3 base = operation.hands.Position();
    const EnemyRef patrol = operation.First(EnemyType::Patrol);
    const Vec3 place = operation.PlaceNear(patrol, 72, false);
    operation.hands.Draw();
    operation.hands.PlaceAt(place);
    operation.hands.AimAt(place + Vec3(0, 30, 40));
    operation.hands.FireOnce();
    // He leaves right after the shot, so the patrol finds the place empty.
    operation.hands.PlaceAt(base);

    operation.world.RunFor(6s);
    EXPECT_EQ(StateOf(patrol), "Search");
    Portrait(operation.master, PositionOf(patrol), patrol->GetEntity().TransformDirection({4, 1.7f, 5}),
             "enemy/search");
    operation.world.RunUntil([&] { return StateOf(patrol) == "Wait"; }, 50s);
    EXPECT_LT(glm::distance(PositionOf(patrol), place), 7);
    operation.world.RunUntil([&] { return StateOf(patrol) == "Idle"; }, 7s);

    WaitForReturn(operation, patrol);
    // The watch has run since before the shot and covers the other enemies too, so an attack by
    // any of them fails the test.
    EXPECT_FALSE(watch.secondsIn.contains("Attack"));
    watch.ExpectNothingWrong();
}

TEST(EnemyJourney, NobodyFollowsASoldierHome) {
    constexpr float Stride = 5;         // m in each second
    constexpr float SafeDistance = 90;  // m
    Operation operation;
    Operation::Shield(operation.master);
    SoldierControls& hands = operation.hands;
    const Vec3 base = hands.Position();
    hands.Draw();
    const EnemyRef patrol = operation.First(EnemyType::Patrol);
    hands.PlaceAt(operation.PlaceNear(patrol, 25, true));
    // The patrol must have fought him first, otherwise the walk home would prove nothing.
    WaitForShot(operation, patrol);

    while (glm::distance(hands.Position(), base) > Stride) {
        // He moves 5 m each second, and each step is put back on the mesh. The walk ends within
        // one stride of the base, so a step can't overshoot it for ever.
        const Vec3 ahead = hands.Position() + Normalized(Flat(base - hands.Position())) * Stride;
        hands.PlaceAt(operation.master.Inside([&] { return Navigation::NearestPoint(ahead, 10).value(); }));
        operation.world.RunFor(1s);
    }
    const auto isNearBase = [&](const EnemyRef& enemy) {
        return glm::distance(PositionOf(enemy), base) < SafeDistance;
    };
    // RunAtMost is expected to run out of time: for 60 s no enemy may come within 90 m of the
    // base.
    EXPECT_FALSE(operation.world.RunAtMost(
        [&] {
            operation.Step();
            return std::ranges::any_of(operation.Enemies(), isNearBase);
        },
        60s));
}

TEST(EnemyJourney, ASilencedShotFromThereMovesNobody) {
    constexpr int Silencer = 14;
    Operation operation;
    Record record;
    // The record is prepared before hawk enters, so that he joins with the silencer on his weapon.
    AddWeapon(record, 0, {{"Muzzle", Silencer}});
    Player& hawk = Veteran(operation.world, "hawk", record);
    operation.room.EnterTogether({&hawk});

    const EnemyWatch watch(operation.master);
    SoldierControls hands(operation.world, hawk);
    const Vec3 place = operation.PlaceNear(operation.First(EnemyType::Patrol), 100, false);
    hands.Draw();
    hands.PlaceAt(place);
    hands.AimAt(place + Vec3(0, 30, 40));
    hands.FireOnce();
    operation.world.RunFor(5s);
    // The watch began before the shot, so a single state means that nobody reacted to it.
    EXPECT_EQ(watch.secondsIn.size(), 1u);
}

TEST(EnemyJourney, SneakingBehindAnEnemyGoesUnnoticedAndRunningIsHeard) {
    Operation operation;
    SoldierControls& hands = operation.hands;
    const EnemyRef enemy = operation.First(EnemyType::Action);
    operation.KeepOnly({enemy});
    WaitForReturn(operation, enemy);
    operation.world.RunFor(3s);
    const Vec3 behind = -enemy->GetEntity().Forward();
    // He faces away from the enemy, so pushing forward leads him off behind its back.
    hands.Turn({SignedAngle(Flat(hands.LineOfSight().direction), behind, Axis::Up), 0});
    hands.Crouch();
    hands.PlaceAt(PositionOf(enemy) + behind * 2.0f);

    const Vec3 start = hands.Position();
    hands.Push({0, 1});
    operation.world.RunFor(1500ms);
    hands.Stop();
    // Makes sure that he really moved; an enemy that ignores somebody standing still would prove
    // nothing.
    EXPECT_GT(glm::distance(hands.Position(), start), 0.5f);
    hands.Crouch();
    operation.world.RunFor(1s);
    EXPECT_EQ(StateOf(enemy), "Idle");

    hands.Run();
    operation.world.RunUntil([&] { return StateOf(enemy) != "Idle"; }, 1s);
    EXPECT_EQ(StateOf(enemy), "Search") << "heard, not seen";
    // The enemy goes by the spot where the noise was made, taken at chest height.
    EXPECT_LT(glm::distance(enemy->controller->personalTarget, hands.Position() + Chest), 1);
}

TEST(EnemyJourney, AfterABurstEachRunsToItsOwnCoverReloadsThereAndFiresAgain) {
    Operation operation;
    Operation::Shield(operation.master);
    const std::vector<EnemyRef> enemies = operation.Enemies();
    const Vec3 place = operation.PlaceNear(operation.First(EnemyType::Guard), 24, true);
    operation.hands.Draw();
    operation.hands.PlaceAt(place);
    operation.hands.AimAt(place + Vec3(0, 30, 40));
    operation.hands.FireOnce();

    // Being in cover takes three things: the enemy crouches, it is within 80 cm of the spot it
    // chose, and the line from half a metre above its feet to the soldier's chest is blocked.
    const auto isCovered = [&](const EnemyRef& enemy) {
        const auto& mind = *enemy->controller;
        return mind.enemyAnimation->IsCrouching() && glm::distance(mind.Position(), mind.coverSpot) < 0.8f &&
               !operation.IsClear(mind.Position() + Axis::Up * 0.5f, place + Chest);
    };
    std::vector<EnemyRef> covered;
    operation.world.RunUntil(
        [&] {
            // The list is rebuilt at each check, so the two must be in cover at the same time and
            // not one after the other.
            covered.clear();
            std::ranges::copy_if(enemies, std::back_inserter(covered), isCovered);
            return covered.size() >= 2;
        },
        90s);
    // Two enemies sharing one cover would stand closer than this.
    EXPECT_GT(glm::distance(PositionOf(covered[0]), PositionOf(covered[1])), 3);

    const EnemyRef enemy = covered[0];
    operation.world.RunUntil([&] { return enemy->controller->reloading; }, 60s);
    // The reload must follow an emptied magazine and not merely a pause in the fire.
    EXPECT_EQ(enemy->controller->bullets, 0);
    operation.world.RunUntil([&] { return StateOf(enemy) == "Cover"; });
    operation.world.RunFor(900ms);
    Portrait(operation.master, PositionOf(enemy), enemy->GetEntity().TransformDirection({3, 2, -2.5f}), "enemy/cover");
    operation.world.RunUntil([&] { return !enemy->controller->reloading; }, 3s);
    WaitForShot(operation, enemy);
    operation.hands.AimAt(PositionOf(enemy) + Chest);
    operation.master.Screenshot("enemy/fight");
}

TEST(EnemyJourney, AKillShowsOnBothClientsPaysTheShooterAndTheLastEndsTheTask) {
    Operation operation;
    Playtest& world = operation.world;
    Player& wolf = operation.master;
    Player& hawk = operation.room.Enter("hawk");
    // The delay makes the two games differ in time, as they would over a network.
    world.network.SetConditions({.delay = 30ms});
    SoldierControls hawksHands(world, hawk);
    Operation::Shield(hawk);
    hawksHands.Draw();
    const EnemyRef first = operation.First(EnemyType::Patrol);
    const EnemyRef last = operation.First(EnemyType::Guard);
    operation.KeepOnly({first, last});
    world.RunFor(1s);

    // Each player has his own UserData, so it has to be read inside his game.
    const auto earnings = [](Player& player) {
        return player.Inside([] {
            const UserData& user = *UserData::Instance();
            return std::pair(user.GetExperience(), user.characterProgression.GetZizazurCValue());
        });
    };
    const auto progress = [](Player& player) {
        return player.Find<Kestrum::Morvask2::TaskFullStateUI>()->m_taskProgress->Fill();
    };
    const auto bodyIn = [](Player& player) { return player.GetApp().GetWorld().Find("DeadBodie"); };
    const auto wolfHad = earnings(wolf);
    const auto hawkHad = earnings(hawk);
    const float progressWas = progress(wolf);

    // Earnings and progress were noted above, before this first kill, because the checks that
    // follow compare against them.
    KillByHeadshot(operation, hawk, hawksHands, first);
    world.RunFor(3s);
    for (Player* player : {&wolf, &hawk}) {
        const Entity& body = *bodyIn(*player);
        const Entity& rifle = body.GetInChildren<Kestrum::Morvask2::Enemy::EnemyWeapon>()->GetEntity();
        // Measured in the body's own space, so the slope of the ground doesn't matter: the rifle
        // must lie level with the body, and the head below must be low, as of someone lying down.
        EXPECT_NEAR(body.InverseTransformPoint(rifle.Position()).y, 0, 0.4f);
        EXPECT_LT(body.InverseTransformPoint(body.FindDescendant("Head")->Position()).y, 0.45f);
        EXPECT_GT(progress(*player), progressWas);
    }
    // Portrait looks 0.9 m above the feet it is given, so lowering the position by 0.7 m centres
    // the picture 0.2 m above the body.
    Portrait(wolf, bodyIn(wolf)->Position() - Axis::Up * 0.7f, {2, 3, 2}, "enemy/body");
    // Only the shooter is paid for a kill. The master gets nothing although the enemy ran in his
    // game.
    EXPECT_EQ(earnings(wolf), wolfHad);
    EXPECT_GT(earnings(hawk).first, hawkHad.first);
    EXPECT_GT(earnings(hawk).second, hawkHad.second);
    EXPECT_EQ(StoredNumber(world, hawk, UserTree::Headshots), 1);
    // A kill by headshot is stored as a headshot only and doesn't raise the plain count.
    EXPECT_EQ(StoredNumber(world, hawk, UserTree::Kills), 0);
    EXPECT_EQ(StoredNumber(world, wolf, UserTree::Headshots), 0);

    world.RunFor(25s - world.network.LongestWay());  // The body appeared in the master's game earlier by that.
    EXPECT_TRUE(bodyIn(wolf) && bodyIn(hawk));
    // Twice the longest way covers the time subtracted before and the news still travelling to the
    // other client. Together with the first 3 s, the bodies must last about 28 s and be gone after
    // about 31 s.
    world.RunFor(3s + 2 * world.network.LongestWay());
    EXPECT_FALSE(bodyIn(wolf) || bodyIn(hawk));

    KillByHeadshot(operation, hawk, hawksHands, last);
    // Wolf fired at nobody, so a rise in his experience comes from the end of the task and not
    // from the kill.
    world.RunUntil([&] { return earnings(wolf).first > wolfHad.first; }, 5s);
    EXPECT_FALSE(hawk.GetApp().GetWorld().FindTagged("Task"));
}

TEST(EnemyJourney, ALateJoinerSeesTheFightAndItGoesOnUnderANewMaster) {
    Operation operation;
    Playtest& world = operation.world;
    Player& wolf = operation.master;
    Player& hawk = operation.room.Enter("hawk");
    world.network.SetConditions({.delay = 30ms});
    Operation::Shield(wolf);
    Operation::Shield(hawk);
    const EnemyRef wounded = operation.First(EnemyType::Guard);
    operation.hands.Draw();
    const auto hips = [&] { return ZoneOf(wounded, "Hips"); };
    const auto isHurt = [&] { return wounded->GetCurrentHP() < 100; };
    // Once the enemy is behind something, shooting stops and the soldier is placed afresh, up to
    // ten times.
    const auto isHidden = [&] { return !operation.IsClear(operation.hands.LineOfSight().origin, hips()); };
    for (int place = 0; place < 10 && !isHurt(); ++place) {  // Under fire the enemy takes cover.
        operation.hands.PlaceAt(operation.PlaceNear(wounded, 14, true));
        operation.hands.ShootAt(hips, [&] { return isHurt() || isHidden(); });
    }
    // The rest depends on the wound: lynx must learn of it after joining, and hawk must inherit
    // it.
    ASSERT_TRUE(isHurt());

    Player& lynx = operation.room.Enter("lynx");
    world.RunUntil([&] { return wounded->controller->doShot; }, 60s);
    world.RunFor(500ms);
    ASSERT_EQ(EnemiesOf(lynx).size(), operation.Enemies().size());
    constexpr float ChaseSpeed = 5;  // m/s
    // How far an enemy may have run since the last news that reached the other client. A way of
    // 100 ms, for example, allows 0.5 m more.
    const float untold = ChaseSpeed * static_cast<float>(ToSeconds(world.network.LongestWay()));
    for (const EnemyRef& enemy : operation.Enemies()) {
        const EnemyRef copy = CopyOf(enemy, lynx);
        // Gives the index of the first skin that is switched on, or the number of skins if none
        // is. Comparing it shows whether both games dress the enemy alike.
        const auto worn = [](const EnemyRef& of) {
            return std::ranges::find_if(of->AllSkins, [](const Ref<Entity>& skin) { return skin->IsActive(); }) -
                   of->AllSkins.begin();
        };
        EXPECT_EQ(worn(copy), worn(enemy));
        EXPECT_LT(glm::distance(PositionOf(copy), PositionOf(enemy)), 1.2f + untold);
        EXPECT_EQ(Aims(copy, wolf, lynx), Aims(enemy, wolf, wolf));
    }
    const EnemyRef mirrored = CopyOf(wounded, lynx);
    EXPECT_LT(Angle(mirrored->GetEntity().Forward(), wounded->GetEntity().Forward()), 12);
    Portrait(lynx, PositionOf(mirrored), mirrored->GetEntity().TransformDirection({2.5f, 1.7f, 3}), "enemy/mirrored");

    // Noted while wolf is still there, since the enemy is read through hawk's game once he has
    // quit.
    const float hitPoints = wounded->GetCurrentHP();
    const EnemyRef inherited = CopyOf(wounded, hawk);
    const EnemyWatch watch(hawk);
    wolf.Quit();
    // The enemy belongs to hawk from here on, and only then does his game decide what it does.
    world.RunUntil([&] { return inherited->view->IsMine(); });
    world.RunFor(8s);
    EXPECT_EQ(inherited->GetCurrentHP(), hitPoints);
    for (const EnemyRef& enemy : EnemiesOf(hawk)) {
        // Wolf was the target, so neither he nor the order to fire may be left behind after he has
        // gone.
        EXPECT_FALSE(enemy->controller->Target());
        EXPECT_FALSE(enemy->controller->doShot);
    }

    // The operation worked through wolf's game until now. It must be handed over before PlaceNear
    // and KeepOnly are used again.
    operation.PassTo(hawk);
    SoldierControls hawksHands(world, hawk);
    hawksHands.Draw();
    hawksHands.PlaceAt(operation.PlaceNear(inherited, 12, true));
    hawksHands.FireOnce();  // The enemy may otherwise walk its round past him.
    WaitForShot(operation, inherited);
    EXPECT_TRUE(Aims(inherited, hawk, hawk));
    watch.ExpectNothingWrong();

    operation.KeepOnly({inherited});
    KillByHeadshot(operation, hawk, hawksHands, inherited);
    world.RunUntil([&] { return !lynx.GetApp().GetWorld().FindTagged("Task"); }, 5s);
}

class TaskProps : public testing::TestWithParam<int> {};

TEST_P(TaskProps, ShutNobodyIn) {
    Playtest world;
    MatchRoom room(world, {.map = GetParam()});
    // The first to enter becomes the master, so on map 1 hawk goes in first and wolf sees the
    // props as an ordinary client.
    Player* master = GetParam() == 1 ? &room.Enter("hawk") : nullptr;  // On the other maps wolf is the master.
    Player& wolf = room.Enter("wolf");
    SoldierControls hands(world, wolf);
    for (const Ref<TaskInformation>& task : wolf.FindAll<TaskInformation>()) {
        if (master) {
            SoldierControls(world, *master).Turn({1, 0});  // or he would be sent to the menu for idling
        }
        // Switches the props directly, only to measure and to clear the place. The appearance
        // under test goes through SetActiveProps.
        const auto show = [&](bool state) { wolf.Inside([&] { task->props->SetActive(state); }); };
        show(true);
        std::vector<Vec3> places;
        for (const Ref<Collider>& solid : task->props->GetAllInChildren<Collider>()) {
            const Bounds bounds = solid->WorldBounds();
            // The middle of each solid at its lowest height, which is where somebody could be
            // caught when it appears.
            places.emplace_back(bounds.Center().x, bounds.min.y, bounds.Center().z);
        }
        for (const Vec3& place : places) {
            show(false);
            hands.PlaceAt(place + Axis::Up);
            world.RunFor(500ms);
            wolf.Inside([&] { task->SetActiveProps(true); });
            world.RunFor(100ms);
            const Vec3 freed = hands.Position();
            // Tries up to four directions, a quarter turn apart, and stops as soon as he has got a
            // metre away. One free direction is enough.
            for (int turn = 0; turn < 4 && glm::distance(hands.Position(), freed) < 1; ++turn) {
                hands.Turn({90, 0});
                hands.Push({0, 1});
                world.RunFor(1s);
                hands.Push({});
            }
            EXPECT_GT(glm::distance(hands.Position(), freed), 1) << task->taskGeneral.nameRef << " at " << freed.x;
        }
    }
}

INSTANTIATE_TEST_SUITE_P(EnemyJourney, TaskProps, testing::Range(0, DeathmatchMap));

/// The parameter tells whether the soldier is played by touch.
class Victim : public testing::TestWithParam<bool> {};

TEST_P(Victim, IsLeftAloneWhileDeadAndAttackedAgainOnceHeReturns) {
    Operation operation(0, 0, {.touchControls = GetParam()});
    const auto& soldier = operation.hands.Soldier();
    const EnemyRef guard = operation.First(EnemyType::Guard);
    const auto all = [&](auto condition) { return std::ranges::all_of(operation.Enemies(), condition); };
    operation.hands.PlaceAt(operation.PlaceNear(guard, 9, true));
    // No shield here, as he has to be killed by the enemies themselves.
    operation.world.RunUntil([&] { return !soldier.IsAlive(); }, 90s);
    operation.world.RunFor(100ms);

    const auto holdsFire = [](const EnemyRef& enemy) { return !enemy->controller->doShot; };
    // RunAtMost must run out of time: for 10 s no enemy may hold the order to fire.
    EXPECT_FALSE(operation.world.RunAtMost([&] { return !all(holdsFire); }, 10s));
    operation.world.RunUntil([&] { return all([](const EnemyRef& enemy) { return StateOf(enemy) == "Idle"; }); });

    WaitForReturn(operation, guard);

    // Waiting for the guard's return gives the soldier time to come back to life. Without that,
    // the second attack could not be tested.
    ASSERT_TRUE(soldier.IsAlive());
    operation.hands.PlaceAt(operation.PlaceNear(guard, 9, true));
    // He came back unhurt, so health below 200 means that he has been shot again.
    operation.world.RunUntil([&] { return soldier.GetCurrentHP() < 200; });
}

INSTANTIATE_TEST_SUITE_P(EnemyJourney, Victim, testing::Bool(),
                         [](const auto& info) { return info.param ? "Touch" : "KeyboardAndMouse"; });

}  // namespace
}  // namespace Testing
