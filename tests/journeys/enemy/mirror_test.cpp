// Tests how others see the master's enemies move.
#include <algorithm>

#include <gtest/gtest.h>

#include "engine/navigation/navigation_agent.h"
#include "game/match/enemies/state_controller.h"
#include "operation.h"
#include "support/playtest/range.h"

namespace Testing {
namespace {

using namespace Engine;
using EnemyType = Operation::EnemyType;

/// A patrol that runs to where it has heard a shot, and its copy in the other player's game.
struct RunningPatrol {
    // The shot comes from a hidden place and the master returns to the base at once, so the patrol
    // sets off for a spot where nobody stands any more.
    RunningPatrol() {
        operation.KeepOnly({own});
        operation.hands.Draw();
        const Vec3 base = operation.hands.Position();
        const Vec3 place = operation.PlaceNear(own, 72, false);
        operation.hands.PlaceAt(place);
        operation.hands.AimAt(place + Vec3(0, 30, 40));
        operation.hands.FireOnce();
        operation.hands.PlaceAt(base);
        operation.world.RunUntil([&] { return StateOf(own) == "Search"; }, 5s);
        // The copy learns of each state only after the network's delay, so that delay is added to
        // the two seconds in which the run gets going.
        operation.world.RunFor(2s + operation.world.network.LongestWay());
    }

    // The order of these members matters: the match must exist before hawk enters it, and both
    // hawk and the original before the copy can be looked up.
    Operation operation;
    Player& hawk = operation.room.Enter("hawk");
    EnemyRef own = operation.First(EnemyType::Patrol);
    EnemyRef seen = CopyOf(own, hawk);
};

/// Most frame rates are no multiple of the rate at which the master sends its states.
TEST(EnemyMirror, RunsEvenlyAtEveryFrameRate) {
    RunningPatrol patrol;
    Playtest& world = patrol.operation.world;
    for (const int framesPerSecond : {20, 27, 60, 144}) {
        world.frameTime = FromSeconds(1.0 / framesPerSecond);
        // Half a second at the new frame rate passes unmeasured, so that the change itself does
        // not count as uneven running.
        world.RunFor(500ms);
        float slowest = Infinity;
        float fastest = 0;
        float sum = 0;
        for (int frame = 0; frame < 2 * framesPerSecond; ++frame) {
            const Vec3 before = PositionOf(patrol.seen);
            world.Step();
            const float way = glm::distance(PositionOf(patrol.seen), before);
            slowest = std::min(slowest, way);
            fastest = std::max(fastest, way);
            sum += way;
        }
        // Had the patrol already arrived, the distances below would say nothing about even
        // running.
        ASSERT_EQ(StateOf(patrol.own), "Search");
        const float usual = sum / static_cast<float>(2 * framesPerSecond);
        // With a usual way of 0.25 m, each frame must cover more than 0.2 m and less than 0.3 m. A
        // copy that stands still fails too, as 0 is not greater than 0.
        EXPECT_GT(slowest, 0.8f * usual) << framesPerSecond;
        EXPECT_LT(fastest, 1.2f * usual) << framesPerSecond;
    }
}

TEST(EnemyMirror, StandsWhileTheMastersLinkIsCutAndThenCatchesUp) {
    RunningPatrol patrol;
    Playtest& world = patrol.operation.world;
    world.network.Cut("wolf");
    // States already on their way still arrive after the cut, so the copy gets time to receive and
    // use them up before its place is noted.
    world.RunFor(3s + world.network.LongestWay());
    const Vec3 place = PositionOf(patrol.seen);
    world.RunFor(1s);
    EXPECT_LT(glm::distance(PositionOf(patrol.seen), place), 0.1f);
    EXPECT_EQ(patrol.seen->controller->nav->DesiredVelocity(), Vec3()) << "It does not run on the spot.";

    world.network.Restore("wolf");
    // The copy may lag by what the original runs during the delay, reckoned at 5 m/s: a delay of
    // 0.2 s allows 1 m, on top of the fixed metre below.
    const float untold = 5 * static_cast<float>(ToSeconds(world.network.LongestWay()));  // m
    const auto runsBesideIt = [&] {
        return glm::distance(PositionOf(patrol.seen), PositionOf(patrol.own)) < 1 + untold &&
               patrol.seen->controller->nav->DesiredVelocity() != Vec3();
    };
    world.RunUntil(runsBesideIt, 5s);
}

TEST(EnemyMirror, GoesRoundAWallOnTheSameSide) {
    Range range({{{0, 0, 3}, {12, 3, 0.5f}}});
    Playtest& world = range.world;
    Player& hawk = range.Enter("hawk", Range::At(4, -60));
    const EnemyRef own = range.AddEnemy(Range::At(0.3f, 0), 180);
    range.hands.PlaceAt(Range::At(0, 50));
    range.hands.Draw();
    range.hands.FireOnce();
    const EnemyRef seen = CopyOf(own, hawk);
    // The condition also puts the copy back at each check, until the original has passed x = 1 and
    // so has shown which way round it goes. Only then is the copy free to run.
    world.RunUntil(
        [&] {
            hawk.Inside([&] { seen->GetEntity().SetPosition(Range::At(-0.5f, 0)); });  // nearer to the wall's other end
            return PositionOf(own).x > Range::At(1, 0).x;
        },
        20s);
    world.RunFor(1s + world.network.LongestWay());
    EXPECT_LT(glm::distance(PositionOf(seen), PositionOf(own)), 1 + 5 * ToSeconds(world.network.LongestWay()));
}

}  // namespace
}  // namespace Testing
