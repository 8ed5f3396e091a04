#include <algorithm>
#include <cmath>

#include "convoy.h"
#include "engine/scene/scene.h"
#include "game/match/vehicles/vehicle_drive.h"
#include "support/playtest/yard.h"

namespace Testing {
namespace {

using namespace Engine;

/// Where a vehicle was in one frame.
struct Moment {
    double time = 0;  ///< s
    Vec3 position;
};

/// The nearest that a point comes to the way of the last second, and when the vehicle was there.
std::pair<float, double> NearestOn(const std::vector<Moment>& way, Vec3 point) {
    float nearest = Infinity;
    double time = 0;
    const std::size_t first = way.size() > 45 ? way.size() - 45 : 0;
    for (std::size_t index = first; index + 1 < way.size(); ++index) {
        const Vec3 from = way[index].position;
        const Vec3 leg = way[index + 1].position - from;
        const float share = Clamp01(glm::dot(point - from, leg) / std::max(glm::dot(leg, leg), 1e-6f));
        const float distance = glm::distance(point, from + leg * share);
        if (distance < nearest) {
            nearest = distance;
            time = std::lerp(way[index].time, way[index + 1].time, static_cast<double>(share));
        }
    }
    return {nearest, time};
}

/// m that it went in the frame of that time
float SpeedAt(const std::vector<Moment>& way, double time) {
    const auto next = std::ranges::upper_bound(way, time, {}, &Moment::time);
    return next == way.begin() || next == way.end() ? glm::distance(way.end()[-1].position, way.end()[-2].position)
                                                    : glm::distance(next->position, next[-1].position);
}

TEST(VehicleMirror, FollowsItsOwnerSmoothlyOverAPoorLink) {
    constexpr Vec3 Ground{0, 300, 0};
    constexpr float Speed = 60 / 3.6f;
    Playtest world;
    world.network.SetConditions({.delay = 150ms, .loss = 0.05});
    MatchRoom room(world);
    Player& wolf = room.Enter("wolf");
    Player& hawk = room.Enter("hawk");
    for (Player* player : {&wolf, &hawk}) {
        AddBlock(*player, Ground - Vec3(0, 0.5f, 0), {2000, 1, 2000});
    }
    Driver driver(world, wolf);
    VehicleBehaviour& car = driver.Call(0);
    driver.GetIn(car, "Drive");
    wolf.Inside([&] { car.GetEntity().SetPose(Ground - Vec3(0, 0, 300), Quat()); });
    world.RunFor(2s);
    const Entity& mirror = CopyOf(car, hawk)->GetEntity();
    const Entity& owner = car.GetEntity();

    std::vector<Moment> way;
    Vec3 last;
    int frames = 0;
    int astray = 0;
    float farthest = 0;
    double latest = 0;
    float slowest = Infinity;  // of its owner's speed at the same place
    float fastest = 0;
    const double start = ToSeconds(world.clock.Now());
    for (double time = 0; time < 28; time = ToSeconds(world.clock.Now()) - start) {
        const float lacking = Speed - driver.Speed() / 3.6f;
        driver.Press({.steer = std::sin(static_cast<float>(time) * 0.9f), .throttle = Clamp01(lacking)});
        world.Step();
        way.push_back({ToSeconds(world.clock.Now()), owner.Position()});
        const Vec3 seen = mirror.Position();
        if (time > 8) {
            const auto [distance, when] = NearestOn(way, seen);
            const float pace = glm::distance(seen, last) / SpeedAt(way, when);
            ++frames;
            astray += distance > 1;
            farthest = std::max(farthest, distance);
            latest = std::max(latest, way.back().time - when);
            slowest = std::min(slowest, pace);
            fastest = std::max(fastest, pace);
        }
        last = seen;
    }
    EXPECT_LT(astray, frames / 20);
    EXPECT_LT(farthest, 2.5f);
    EXPECT_LT(latest, 0.45);
    EXPECT_GT(slowest, 0.85f);
    EXPECT_LT(fastest, 1.15f);

    driver.Press({.brake = 1});
    world.RunUntil([&] { return driver.Speed() < 1; }, 6s);
    driver.Press({});
    world.RunFor(2s);
    EXPECT_LT(glm::distance(mirror.Position(), owner.Position()), 0.05f);
}

}  // namespace
}  // namespace Testing
