/*
 * Fires and detonates ordnance on a playtest range and checks who is hurt, how far cameras shake,
 * where projectiles burst and which impact effects appear. Each player has an app of their own, so
 * the helpers enter that player's scope before they create anything, and a wound can reach another
 * player only over the simulated network. The world moves only when a test steps or runs it.
 * Set-up made between a launch and the next step therefore takes effect before the projectile
 * flies.
 */
#include <gtest/gtest.h>

#include "content/templates/ordnance.h"
#include "engine/physics/physics.h"
#include "engine/render/particles.h"
#include "game/base/framework/game_layers.h"
#include "game/match/combat/bullet_decals.h"
#include "game/match/ordnance/projectiles.h"
#include "game/match/soldier/player_behaviour.h"
#include "support/playtest/range.h"

namespace Testing {
namespace {

using namespace Engine;
using namespace Kestrum::Morvask2::Ballistic;
using Content::ExplosionType;
using Kestrum::Morvask2::BulletDecals;
using Kestrum::Morvask2::Explosion;
namespace GameLayers = Kestrum::Morvask2::GameLayers;

void Detonate(Player& player, Vec3 point, bool byPlayer) {
    // Instantiate works on the current app, so without this scope the blast would not land in this
    // player's world.
    const App::Scope scope(player.GetApp());
    Instantiate(Content::ExplosionTemplate(ExplosionType::Rocket, byPlayer), point, LookRotation(-Axis::Up))
        .Get<Explosion>()
        ->InitExplosion({});
}

template <class Kind>
Ref<Kind> Launch(Player& player, const Template& projectile, Vec3 from, Vec3 towards) {
    const App::Scope scope(player.GetApp());
    return Instantiate(projectile, from, LookRotation(towards - from)).Get<Kind>();
}

TEST(Blast, DamageAndShakeFallToOneAtTheEdgeAndToNothingBeyond) {
    const Explosion rocket;
    // Both values fall linearly over a radius of 10 but not below 1 inside it. At 4 the factor is
    // 0.6, giving 60 and 9; at 9.95 the damage would be 0.5 and is raised to 1; past 10 both are
    // 0.
    const float cases[][3] = {{0, 100, 15}, {4, 60, 9}, {9.95f, 1, 1}, {10, 1, 1}, {10.5f, 0, 0}};
    for (const auto& [distance, damage, shake] : cases) {
        EXPECT_FLOAT_EQ(rocket.GetDamageValueByDistance(distance), damage) << distance;
        EXPECT_FLOAT_EQ(rocket.GetCameraShakeValueByDistance(distance), shake) << distance;
    }
}

TEST(Blast, ARocketBetweenTwoPlayersHurtsTheOneInTheOpenOnceAndShakesBoth) {
    // The wall at 4 east stands between the blast at the origin and the master at 6. Hawk, at
    // -8.5, is in the open and still inside the radius of 10.
    Range range({{{4, 0, 0}, {0.4f, 3, 6}}});
    Player& hawk = range.Enter("hawk", Range::At(-8.5f, 0));
    range.hands.PlaceAt(Range::At(6, 0));
    SoldierControls hawksHands(range.world, hawk);
    hawksHands.Turn({90, 0});
    range.world.RunFor(2s);

    int wounds = 0;
    SoldierOf(hawk)->PlayerChangedHP.Add(nullptr, [&] { ++wounds; });
    const Vec3 views[] = {range.hands.LineOfSight().direction, hawksHands.LineOfSight().direction};
    // Each app flies its own copy of the rocket, so two blasts occur for one shot. Hawk's count of
    // wounds shows whether the damage is nevertheless applied once.
    for (Player* player : {&range.master, &hawk}) {
        Launch<Rocket>(*player, Content::EnemyRocketTemplate(), Range::At(0, 40) + Vec3(0, 12, 0), Range::At(0, -0.5f))
            ->InitRocket();
    }
    range.world.RunFor(400ms);
    ScreenshotFrom(hawk, Range::At(-14, 12) + Vec3(0, 3, 0), Range::At(0, 16) + Vec3(0, 4, 0), "effects/rocket");
    // This blast is too far off to be felt, and must not keep the next one from being felt.
    Detonate(range.master, Range::At(0, 80), false);
    // The far blast was created in the master's app while this asks hawk's, so the wait ends with
    // the rocket's own explosion.
    range.world.RunUntil([&] { return static_cast<bool>(hawk.Find<Explosion>()); }, 2s);

    float shakes[2] = {};
    for (int frame = 0; frame < 90; ++frame) {
        // The largest turn away from the resting view is kept, because a shake swings back and one
        // late sample could miss it.
        shakes[0] = std::max(shakes[0], Angle(views[0], range.hands.LineOfSight().direction));
        shakes[1] = std::max(shakes[1], Angle(views[1], hawksHands.LineOfSight().direction));
        if (frame == 1 || frame == 8 || frame == 80) {
            ScreenshotFrom(hawk, Range::At(-12, -14) + Vec3(0, 2, 0), Range::At(0, 0) + Vec3(0, 3, 0),
                           fmt::format("effects/blast_{:02}", frame));
        }
        range.world.Step();
    }
    EXPECT_EQ(wounds, 1);
    EXPECT_LT(SoldierOf(hawk)->GetCurrentHP(), 200);
    // Cover stops the damage completely but not the shake, which is checked for both players
    // below.
    EXPECT_EQ(SoldierOf(range.master)->GetCurrentHP(), 200);
    EXPECT_GT(shakes[0], 0.2f);
    EXPECT_GT(shakes[1], 0.2f);

    range.world.RunFor(6s);
    // The blast, the explosion and the rocket must clean themselves up; otherwise they would pile
    // up during a match.
    hawk.Inside([] { EXPECT_FALSE(FindEntity("Blast") || FindEntity("Explosion") || FindEntity("Enemy rocket")); });
}

TEST(Blast, WhoIsHurtDependsOnWhoFiredAndOnFriendlyFire) {
    struct Case {
        bool byPlayer, friendlyFire, hurtsSoldier, hurtsEnemy;
    };
    // A player's blast spares soldiers unless friendly fire is on and hurts enemies either way.
    // One that is not a player's hurts the soldier even with friendly fire off, and spares the
    // enemy.
    for (const Case& blast : {Case{true, false, false, true}, {true, true, true, true}, {false, false, true, false}}) {
        Range range({}, {.friendlyFire = blast.friendlyFire});
        // Soldier and enemy stand 9.6 from the centre on opposite sides, just inside the radius of
        // 10, where only a few points of damage remain.
        range.hands.PlaceAt(Range::At(0, -9.6f));
        const EnemyRef enemy = range.AddEnemy(Range::At(0, 9.6f));
        range.world.Step();
        Detonate(range.master, Range::At(0, 0) + Axis::Up, blast.byPlayer);
        range.world.RunFor(500ms);
        EXPECT_EQ(range.hands.Soldier().GetCurrentHP() < 200, blast.hurtsSoldier);
        // A Ref to an enemy that was killed and removed is false, and that counts as hurt too.
        EXPECT_EQ(!enemy || enemy->GetCurrentHP() < 100, blast.hurtsEnemy);
    }
}

TEST(Blast, AMasterWhoIsCutOffHurtsOnlyHimself) {
    Range range;
    Player& hawk = range.Enter("hawk", Range::At(-4, 0));
    range.hands.PlaceAt(Range::At(4, 0));
    // The cut round has to come first. Wounds carry over between rounds, so hawk must still have
    // the full 200 when the check demands that he was spared.
    for (const bool isCut : {true, false}) {
        if (isCut) {
            range.world.network.Cut(range.master.Name());
            // The cut needs time to be noticed, on top of whatever was still travelling when it
            // was made.
            range.world.RunFor(2500ms + range.world.network.LongestWay());
        }
        Detonate(range.master, Range::At(0, 0) + Axis::Up, false);
        range.world.RunFor(500ms);
        range.world.network.Restore(range.master.Name());
        // Hawk is checked only after the connection is back and the longest delay has passed, so a
        // wound that was merely held up would show.
        range.world.RunFor(1500ms + range.world.network.LongestWay());
        EXPECT_LT(range.hands.Soldier().GetCurrentHP(), 200);
        EXPECT_EQ(SoldierOf(hawk)->GetCurrentHP() < 200, !isCut);
    }
}

TEST(Projectiles, EachFliesItsOwnWayAndExplodesOnce) {
    // Two thin walls stand in the same line, at 3 and at 50. The shell starts beyond the first,
    // while the pod's rocket has to pass through it.
    Range range({{{20, 0, 3}, {4, 4, 0.2f}}, {{20, 0, 50}, {4, 4, 0.2f}}});
    Player& player = range.master;
    const Vec3 up(0, 2, 0);
    const auto blastOf = [&](const Ref<Warhead>& projectile) {
        // The limit of 16 s has to exceed the longest flight here, the ten seconds of the enemy's
        // rocket.
        range.world.RunUntil([&] { return !projectile; }, 16s);
        const std::vector<Ref<Explosion>> blasts = player.FindAll<Explosion>();
        EXPECT_EQ(blasts.size(), 1u);
        const Vec3 point = blasts.at(0)->GetEntity().Position();
        // This lets the explosion disappear, or the next projectile would find two and fail the
        // count.
        range.world.RunFor(2s);
        return point;
    };
    const Ref<Entity> launcher =
        player.Inside([&] { return Ref<Entity>(&CreateEntity("Pod").SetPosition(Range::At(20, 0))); });

    // A shell flies at its speed whatever its mass, passes a friend in its way, and bursts at the first thin wall.
    const Vec3 chest(0, 1.2f, 0);
    // The friend stands halfway up the first stretch of the path, at 20 between the start at 10
    // and the wall at 50.
    range.hands.PlaceAt(Range::At(20, 20));
    const auto shell = Launch<Projectile>(player, Content::ShellTemplate(ExplosionType::Hesh, {.force = 400}),
                                          Range::At(20, 10) + chest, Range::At(20, 50) + chest);
    range.world.Step();
    // At 400 a second, even a hundredth of a second covers 4, twenty times the wall's thickness,
    // so testing for overlap at each step alone could miss the wall.
    EXPECT_NEAR(shell->body->Velocity().z, 400, 1);
    EXPECT_EQ(shell->GetEntity().Layer(), GameLayers::FRIENDLY_PROJECTTILE);
    EXPECT_LT(glm::distance(blastOf(shell), Range::At(20, 50) + chest), 0.5f);

    // A pod's rocket passes through a wall within its arming distance.
    const auto pod =
        Launch<UnguidedRocket>(player, Content::PodRocketTemplate(), Range::At(20, 0) + up, Range::At(20, 50) + up);
    // The arming distance is measured from this point. The wall 3 away lies within the 5 and is
    // ignored, and the one at 50 is hit.
    pod->launcherPoint = launcher;
    pod->collisionActiveMeter = 5;
    EXPECT_LT(glm::distance(blastOf(pod), Range::At(20, 50) + up), 0.5f);

    // A missile that is fired level comes down on its target.
    const Vec3 high = Range::At(20, -150) + Vec3(0, 40, 0);
    launcher->SetPosition(high);
    // It is fired due north although the target lies 190 north and 50 west, so it has to turn as
    // well as descend.
    const auto missile = Launch<TVMissle>(player, Content::GuidedMissileTemplate(), high, high + Axis::Forward);
    missile->SetOwnerID({}, Range::At(-30, 40), launcher);
    EXPECT_LT(glm::distance(blastOf(missile), Range::At(-30, 40)), 8);

    // An enemy's rocket that hits nothing goes off after ten seconds, having sunk under a tenth of gravity.
    const auto rocket = Launch<Rocket>(player, Content::EnemyRocketTemplate(), high, high + Axis::Right);
    rocket->InitRocket();
    // The drop is half of 0.981 times ten seconds squared, about 49. Both a wrong lifetime and a
    // wrong share of gravity would move the point by more than 1.
    EXPECT_NEAR(blastOf(rocket).y, high.y - 0.981f * 10 * 10 / 2, 1);
}

TEST(Impacts, EachSurfaceHasItsOwnAndAReusedOneStartsOver) {
    std::vector<Obstacle> walls;
    for (const char* material : {"Dirt", "Concrete", "Metal", "Wood"}) {
        // The growing size of the list places the walls at 0, 1, 2 and 3 east, with a small gap
        // between them.
        walls.push_back({{static_cast<float>(walls.size()), 0, 0}, {0.95f, 2, 0.2f}, 0, 0, material});
    }
    Range range(walls);
    const auto shoot = [&](float east, float height, int staticDecal = -1) {
        const App::Scope scope(range.master.GetApp());
        const RaycastHit hit = Physics::Raycast({Range::At(east, -2) + Vec3(0, height, 0), Axis::Forward}).value();
        const BulletDecals& decals = *BulletDecals::Instance();
        // A negative number lets the surface that was hit choose the decal; any other number picks
        // a fixed kind whatever the wall is made of.
        staticDecal < 0 ? decals.InstantiateDynamicDecals(hit) : decals.InstantiateStaticDecals(hit, staticDecal);
    };
    const auto burstingKinds = [&] {
        // An impact can have several particle layers of one name, and the set counts them once.
        std::set<std::string> kinds;
        for (const Ref<ParticleSystem>& layer : range.master.FindAll<ParticleSystem>()) {
            if (layer->IsAlive() && layer->GetEntity().Name().ends_with("Impact")) {
                kinds.insert(layer->GetEntity().Name());
            }
        }
        return kinds;
    };

    // 30 shots per wall, in a grid of 5 columns and 6 rows, use up fresh impacts so that later
    // ones are reused. Round 7 falls in the middle column of the second row, at height 0.22.
    for (int round = 0; round < 30; ++round) {
        for (const Obstacle& wall : walls) {
            shoot(wall.foot.x + 0.15f * static_cast<float>(round % 5 - 2),
                  0.1f + 0.12f * std::floor(static_cast<float>(round) / 5));
        }
    }
    range.world.RunFor(2s);
    // The old bursts must have died out, or the next check could pass on their particles instead
    // of on a restarted impact.
    EXPECT_TRUE(burstingKinds().empty());

    for (const Obstacle& wall : walls) {
        shoot(wall.foot.x, 1.2f);
        range.world.Step();
        EXPECT_TRUE(burstingKinds().contains(wall.material + "Impact"));
    }
    // This hits the concrete wall at 1.4 east but asks for flesh, so a fifth kind joins the four
    // materials that are still bursting.
    shoot(1.5f - 0.1f, 1.8f, BulletDecals::Flesh);
    range.world.RunFor(100ms);
    EXPECT_EQ(burstingKinds().size(), 5u);
    ScreenshotFrom(range.master, Range::At(0, -3.5f) + Vec3(0, 1.5f, 0), Range::At(1.5f, 0) + Axis::Up,
                   "effects/impacts");
}

}  // namespace
}  // namespace Testing
