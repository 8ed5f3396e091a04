/// Plays whole fights at every task site.
#include <gtest/gtest.h>

#include "content/maps/maps.h"
#include "engine/navigation/navigation.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/match/soldier/player_weapon.h"
#include "operation.h"

namespace Testing {
namespace {

using namespace Engine;

/// Walks straight at the enemy, is slow to react, fires from the hip with a shaky aim, and never takes cover.
class Beginner final : public Object {
public:
    // The two counters are fed by the soldier's own events, so they count rounds and hits as the
    // game reports them, not trigger pulls.
    explicit Beginner(Operation& operation) : operation(operation), hands(operation.hands) {
        hands.Soldier().PlayerFire.Add(this, [this] { ++roundsFired; });
        hands.Soldier().ShotFrom.Add(this, [this] { ++hitsTaken; });
        hands.Draw();
    }

    /// Plays for about a second.
    void Play() {
        const EnemyRef seen = Nearest(true);
        if (!seen) {
            Approach();
            return;
        }
        hands.Push({});
        // The exchange stores the new target and yields the old one, so the 1.2 s reaction is paid
        // only when the target changes. The world runs on meanwhile: the enemy may die or the
        // soldier may be shot, which is why Fire checks both again.
        if (std::exchange(target, seen) != seen) {
            operation.world.RunFor(1200ms);
        }
        Fire();
    }

    int roundsFired = 0;
    int hitsTaken = 0;

private:
    static constexpr float Eyesight = 45;  ///< m
    static constexpr float Shake = 2;      ///< degrees

    // With `visible` false neither eyesight nor walls matter, and the nearest living enemy is
    // found wherever he is. The result is empty when nobody qualifies.
    EnemyRef Nearest(bool visible) const {
        EnemyRef nearest;
        float best = visible ? Eyesight : Infinity;
        for (const EnemyRef& enemy : operation.Enemies()) {
            // The present target counts as nearer than it is, so he doesn't switch between two
            // enemies at similar range. A target 20 m away counts as 12 m, and another enemy at 13
            // m doesn't replace it.
            const float distance = glm::distance(PositionOf(enemy), hands.Position()) * (enemy == target ? 0.6f : 1);
            if (distance < best &&
                (!visible || operation.IsClear(hands.Position() + Axis::Up * 1.45f, ZoneOf(enemy, "Spine")))) {
                nearest = enemy;
                best = distance;
            }
        }
        return nearest;
    }

    // Needs at least one enemy left, since the goal is the position of the nearest one. The loop
    // in PlayAsBeginner checks that before each call of Play.
    void Approach() {
        const Vec3 goal = PositionOf(Nearest(false));
        const NavigationPath way =
            operation.master.Inside([&] { return Navigation::CurrentMesh()->FindPath(hands.Position(), goal); });
        // Corners within half a metre are skipped, as the path begins where he stands and such a
        // corner gives no usable heading. If none is left, he heads straight for the goal.
        const auto next = std::ranges::find_if(
            way.corners, [&](Vec3 corner) { return glm::length(Flat(corner - hands.Position())) > 0.5f; });
        const Vec3 heading = Flat((next == way.corners.end() ? goal : *next) - hands.Position());
        const float turn = SignedAngle(Flat(hands.LineOfSight().direction), heading, Axis::Up);
        // Small errors of up to 8 degrees are left alone. For a larger one he stops first, so that
        // he doesn't walk on in the old direction while turning.
        if (std::abs(turn) > 8) {
            hands.Push({});
            hands.Turn({turn, 0});
        }
        hands.Push({0, 1});
        // The step is short because Play then looks for enemies again and the path is found anew.
        operation.world.RunFor(200ms);
    }

    void Fire() {
        if (!target || !hands.Soldier().IsAlive()) {
            return;
        }
        const Vec3 chest = ZoneOf(target, "Spine");
        const float range = glm::distance(chest, hands.Position());
        // The error grows with the range, so it stays the same as an angle: at 20 m the random
        // offset is scaled by 20 * 0.035 = 0.7 m.
        hands.AimAt(chest + dice.InsideSphere() * range * Radians(Shake));
        if (hands.Soldier().IsAlive()) {
            hands.PullTrigger();
            operation.world.RunFor(400ms);
            hands.ReleaseTrigger();
            operation.world.RunFor(400ms);
        }
    }

    Operation& operation;
    SoldierControls& hands;
    // Kept while nobody is in view, so an enemy who reappears is shot at without a second reaction
    // delay.
    EnemyRef target;
    Random dice;
};

// Relies on the mesh having a point within the search distance of 20; there is no fallback
// position.
Vec3 GroundBelow(Operation& operation, Vec3 point) {
    return operation.master.Inside([&] { return Navigation::NearestPoint(point, 20).value(); });
}

const std::vector<Content::Maps::TaskSite>& SitesOf(int map) {
    return Content::Maps::PrepareMap(static_cast<Content::Maps::MapId>(map)).tasks;
}

/// The results of all fights of one grade.
struct Outcome {
    float fights = 0;
    float cleared = 0;  ///< fights won with one life and one load of ammunition
    float enemies = 0;
    float kills = 0;
    float hitsTaken = 0;
};

/// Fights with one life and one load of ammunition, and prints the figures that data/enemies is tuned by.
void PlayAsBeginner(Operation& operation, Outcome& outcome) {
    constexpr float Patience = 180;  // s
    const auto& soldier = operation.hands.Soldier();
    // Counted before the fight, because the list shrinks with each kill and the kills are worked
    // out as the difference.
    const auto enemies = std::ssize(operation.Enemies());
    Beginner beginner(operation);
    const EnemyWatch watch(operation.master);
    const Duration start = operation.world.clock.Now();
    const auto elapsed = [&] { return ToSeconds(operation.world.clock.Now() - start); };
    // The reserve and the magazine are added up, so the fight goes on until the last magazine is
    // empty too.
    const auto hasRounds = [&] { return soldier.Ammo() + soldier.CurrentWeaponBehaviour()->bulletInMagazine > 0; };

    operation.hands.PlaceAt(GroundBelow(operation, operation.site.approach.position));
    // Patience is tested only between two calls of Play, so a fight can run over the limit by one
    // such turn.
    while (!operation.Enemies().empty() && soldier.IsAlive() && hasRounds() && elapsed() < Patience) {
        beginner.Play();
    }

    const auto kills = enemies - std::ssize(operation.Enemies());
    outcome.fights += 1;
    outcome.cleared += kills == enemies ? 1 : 0;
    outcome.enemies += static_cast<float>(enemies);
    outcome.kills += static_cast<float>(kills);
    outcome.hitsTaken += static_cast<float>(beginner.hitsTaken);
    fmt::print(
        "{:24} grade {}: {:2} of {:2} killed in {:3.0f} s with {:3} rounds; {:2} hits taken, {:3.0f} health; "
        "enemies moving {:2.0f} %\n",
        operation.site.nameKey, static_cast<int>(operation.site.grade), kills, enemies, elapsed(), beginner.roundsFired,
        beginner.hitsTaken, soldier.GetCurrentHP(), 100 * watch.secondsMoving / watch.seconds);
}

TEST(EnemyBalance, ABeginnerIsHurtButClearsBronzeTasksAndGoldOnesAreHarder) {
    std::array<Outcome, 3> byGrade;
    // DeathmatchMap serves as the end of the range, so that map itself is not played.
    for (int map = 0; map < DeathmatchMap; ++map) {
        for (int site = 0; site < std::ssize(SitesOf(map)); ++site) {
            Operation operation(map, site);
            // The grade is the index into the three outcomes, so its values must stay within 0 to
            // 2 and in the order in which the results are unpacked below.
            PlayAsBeginner(operation, byGrade[static_cast<int>(operation.site.grade)]);
        }
    }
    const auto& [bronze, silver, gold] = byGrade;
    // Bad luck may cost the beginner one of the fights.
    EXPECT_GE(bronze.cleared, bronze.fights - 1);
    EXPECT_GT(bronze.hitsTaken / bronze.fights, 1);
    EXPECT_GT(gold.hitsTaken / gold.fights, bronze.hitsTaken / bronze.fights);
}

class EnemySites : public testing::TestWithParam<int> {};

/// The soldier turns up all round the site, shoots into the air and cannot die.
TEST_P(EnemySites, TwoMinutesOfFightingLeaveNoEnemyOffTheMeshOrStuck) {
    // Six visits of 20 s each make the two minutes.
    constexpr int Visits = 6;
    Operation operation(GetParam());
    operation.world.frameTime = 50ms;
    Operation::Shield(operation.master);
    operation.hands.Draw();
    const auto& sites = SitesOf(GetParam());

    float secondsInCover = 0;
    float secondsSheltered = 0;
    for (int index = 0; index < std::ssize(sites); ++index) {
        SCOPED_TRACE(sites[index].nameKey);
        if (index > 0) {
            // The next site is played in the same match, so the enemies of the last one are
            // removed and given 3 s to go before the new task starts.
            operation.KeepOnly({});
            operation.world.RunFor(3s);
            StartTask(operation.world, operation.master, index);
        }
        const EnemyWatch watch(operation.master);
        for (int visit = 0; visit < Visits; ++visit) {
            // Steps of 137 degrees scatter the visits around the site: 0, 137, 274, 51, 188 and
            // 325 degrees. The distance shrinks from 48 m to 8 m at the same time.
            const Vec3 outwards = Euler(0, 137.0f * static_cast<float>(visit), 0) * Axis::Forward;
            operation.hands.PlaceAt(
                GroundBelow(operation, sites[index].center + outwards * (48 - 8.0f * static_cast<float>(visit))));
            operation.hands.AimAt(operation.hands.Position() + Vec3(0, 30, 40));
            operation.hands.FireOnce();
            operation.world.RunFor(20s);
        }
        watch.ExpectNothingWrong();
        // `at` throws if no enemy was ever in that state, so a site without any attack fails here
        // as well.
        EXPECT_GT(watch.secondsIn.at("Attack"), 0.05f * watch.seconds);
        EXPECT_GT(watch.secondsMoving, 0.15f * watch.seconds);
        EXPECT_LT(watch.secondsInsideAnother, 0.03f * watch.seconds);
        secondsInCover += watch.secondsIn.at("Cover");
        secondsSheltered += watch.secondsSheltered;
    }
    fmt::print("Sheltered for {:.0f} % of the time in cover\n", 100 * secondsSheltered / secondsInCover);
    // The times are summed over the sites first, so a site where cover was used longer weighs
    // more.
    EXPECT_GT(secondsSheltered / secondsInCover, 0.75f);
}

INSTANTIATE_TEST_SUITE_P(EnemyJourney, EnemySites, testing::Range(0, DeathmatchMap));

}  // namespace
}  // namespace Testing
