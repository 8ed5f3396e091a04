// Tests how others see a soldier move.
#include <algorithm>

#include "training_ground.h"

namespace Testing {
namespace {

using namespace Engine;

/// A soldier on open ground, and his copy in the other player's game.
class SoldierMirror : public testing::Test, protected TwoPlayers {
protected:
    SoldierMirror() { AddYard(hawk); }

    const Vec3 yard = AddYard(wolf);
    SoldierControls hands{world, wolf};
    const Entity& own = *hands.Soldier().playerObject;
    const Entity& seen = *SoldierOf(wolf, hawk)->playerObject;
};

/// Most frame rates are no multiple of the rate at which states are sent.
TEST_F(SoldierMirror, RunsEvenlyAtEveryFrameRate) {
    for (const int framesPerSecond : {20, 22, 27, 30, 45, 60, 144}) {
        world.frameTime = FromSeconds(1.0 / framesPerSecond);
        hands.PlaceAt(yard - Vec3(0, 0, 30));
        hands.Run();
        world.RunFor(2s + world.network.LongestWay());
        float slowest = Infinity;
        float fastest = 0;
        const Vec3 start = own.Position();
        for (int frame = 0; frame < 3 * framesPerSecond; ++frame) {
            const Vec3 before = seen.Position();
            world.Step();
            const float way = glm::distance(seen.Position(), before);
            slowest = std::min(slowest, way);
            fastest = std::max(fastest, way);
        }
        const float usual = glm::distance(own.Position(), start) / static_cast<float>(3 * framesPerSecond);
        EXPECT_GT(slowest, 0.9f * usual) << framesPerSecond;
        EXPECT_LT(fastest, 1.1f * usual) << framesPerSecond;
        hands.Stop();
    }
}

TEST_F(SoldierMirror, GoesOnWhenAMessageIsLost) {
    world.network.SetConditions({.delay = 40ms, .loss = 0.05});
    hands.PlaceAt(yard - Vec3(0, 0, 60));
    hands.Push({0, 1});
    world.RunFor(2s + world.network.LongestWay());
    const int frames = static_cast<int>(30s / world.frameTime);  // Few seconds may hold one bad moment by chance.
    int stops = 0;
    for (int frame = 0; frame < frames; ++frame) {
        const Vec3 before = seen.Position();
        world.Step();
        stops += glm::distance(seen.Position(), before) < 0.2f * ToSeconds(world.frameTime);
    }
    EXPECT_LT(stops, frames / 50);

    hands.Stop();
    world.RunFor(2s + world.network.LongestWay());
    EXPECT_LT(glm::distance(seen.Position(), own.Position()), 0.05f);
}

}  // namespace
}  // namespace Testing
