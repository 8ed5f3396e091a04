/*
 * Plays a vehicle in its owner's game and measures how well the copy in the other player's game,
 * the mirror, keeps to it over a simulated network. Follow steps the shared world, records the
 * owner's way frame by frame and finds through NearestOn and SpeedAt where on that way the mirror
 * is; the tests then set bounds on the Following it returns. As the mirror is compared with the
 * way and not with the owner's present place, lag and straying are judged apart. Two tests at the
 * end compare places directly, once the vehicle has come to rest or landed.
 */
#include <algorithm>
#include <cmath>

#include "convoy.h"
#include "engine/physics/rigid_body.h"
#include "engine/scene/scene.h"
#include "game/match/vehicles/helicopter/helicopter_controller.h"
#include "game/match/vehicles/vehicle_drive.h"
#include "support/playtest/yard.h"

namespace Testing {
namespace {

using namespace Engine;
using Kestrum::Morvask2::Vehicle::Helicopter::HelicopterController;

/// Where a vehicle was in one frame.
struct Moment {
    double time = 0;  ///< s
    Vec3 position;
};

/// How near a point lies to the vehicle's latest way, and when the vehicle was there.
std::pair<float, double> NearestOn(const std::vector<Moment>& way, Vec3 point) {
    // Only the end of the way is searched, so that a stretch driven long ago, which the vehicle
    // may cross again, is not taken for the mirror's place. With the last moment at 20 s the
    // search begins at 18.5 s.
    constexpr double LongestDelay = 1.5;  // s
    float nearest = Infinity;
    double time = 0;
    const auto first = std::ranges::lower_bound(way, way.back().time - LongestDelay, {}, &Moment::time);
    // Each leg needs both its ends. A way of one moment has no leg and gives Infinity; an empty
    // way is not allowed, as its back is read above.
    for (std::size_t index = first - way.begin(); index + 1 < way.size(); ++index) {
        const Vec3 from = way[index].position;
        const Vec3 leg = way[index + 1].position - from;
        // The foot of the perpendicular as a share of the leg, held between its ends: 4 m along a
        // leg of 10 m gives 40 / 100 = 0.4. The lower limit keeps the leg of a standing vehicle,
        // whose length is 0, from dividing by zero.
        const float share = Clamp01(glm::dot(point - from, leg) / std::max(glm::dot(leg, leg), 1e-6f));
        const float distance = glm::distance(point, from + leg * share);
        // Among equally near legs the earliest wins, so a vehicle that stands still yields the
        // largest delay.
        if (distance < nearest) {
            nearest = distance;
            time = std::lerp(way[index].time, way[index + 1].time, static_cast<double>(share));
        }
    }
    return {nearest, time};
}

/// How many m the vehicle went in the frame of that time.
float SpeedAt(const std::vector<Moment>& way, double time) {
    // The first moment after `time` and the one before it bound the frame in question. At either
    // end of the way there is no such pair and the latest frame serves instead, so the way needs
    // two moments.
    const auto next = std::ranges::upper_bound(way, time, {}, &Moment::time);
    return next == way.begin() || next == way.end() ? glm::distance(way.end()[-1].position, way.end()[-2].position)
                                                    : glm::distance(next->position, next[-1].position);
}

/// How well a mirror keeps to its owner's path.
struct Following {
    int frames = 0;
    int astray = 0;
    float farthest = 0;        ///< m from the path
    double latest = 0;         ///< s behind
    float slowest = Infinity;  ///< of its owner's speed at the same place
    float fastest = 0;
    float lowestReading = Infinity;  ///< the passengers' speedometer, compared in the same way
    float highestReading = 0;
};

/// Watches for 20 s, after the first 8. `steer` is told the time.
Following Follow(Playtest& world, const VehicleBehaviour& owner, const VehicleBehaviour& mirror, float closeEnough,
                 const std::function<void(float)>& steer) {
    Following seenAs;
    std::vector<Moment> way;
    Vec3 last;
    // The loop counts from here, whereas the moments keep the world's own time; delays are
    // therefore taken between moments only.
    const double start = ToSeconds(world.clock.Now());
    for (double time = 0; time < 28; time = ToSeconds(world.clock.Now()) - start) {
        steer(static_cast<float>(time));
        world.Step();
        way.push_back({ToSeconds(world.clock.Now()), owner.GetEntity().Position()});
        const Vec3 seen = mirror.GetEntity().Position();
        // The first 8 s only fill `way` and `last`, so the first measured frame already has a full
        // search window and a predecessor.
        if (time > 8) {
            const auto [distance, when] = NearestOn(way, seen);
            const float trueSpeed = SpeedAt(way, when);
            // Both are distances covered in one frame, so 1 means equal speed: 0.6 m against the
            // owner's 0.66 m gives 0.91. The owner must be moving, or this divides by zero.
            const float pace = glm::distance(seen, last) / trueSpeed;
            const auto frameSeconds = static_cast<float>(ToSeconds(world.frameTime));
            // The velocity is per second and has to be brought to one frame before it is compared:
            // 16 m/s at 25 frames per second are 0.64 m.
            const float reading = glm::length(mirror.compoments.drive->Velocity()) * frameSeconds / trueSpeed;
            ++seenAs.frames;
            seenAs.astray += distance > closeEnough;
            seenAs.farthest = std::max(seenAs.farthest, distance);
            seenAs.latest = std::max(seenAs.latest, way.back().time - when);
            seenAs.slowest = std::min(seenAs.slowest, pace);
            seenAs.fastest = std::max(seenAs.fastest, pace);
            seenAs.lowestReading = std::min(seenAs.lowestReading, reading);
            seenAs.highestReading = std::max(seenAs.highestReading, reading);
        }
        last = seen;
    }
    return seenAs;
}

/// How many s a mirror may be behind its owner. Call it before the link is set to lose messages: the longest way then
/// counts resends, but no pose is sent again.
double LongestLag(const Playtest& world) {
    // The network's longest way counts only above 0.3 s, so the bound is 0.45 s at least; a way of
    // 0.5 s gives 0.65 s.
    return 0.15 + std::max(0.3, ToSeconds(world.network.LongestWay()));
}

TEST(VehicleMirror, FollowsItsOwnerSmoothlyOverAPoorLink) {
    constexpr Vec3 Ground{0, 300, 0};
    constexpr float Speed = 60 / 3.6f;
    auto [world, room, wolf, hawk] = TwoPlayers();
    const double longestLag = LongestLag(world);
    world.network.SetConditions({.delay = 150ms, .loss = 0.05});
    for (Player* player : {&wolf, &hawk}) {
        // Each game has its own scene and needs its own ground. The block is 1 m thick and centred
        // 0.5 m lower, which puts its top at Ground.
        AddBlock(*player, Ground - Vec3(0, 0.5f, 0), {2000, 1, 2000});
    }
    Driver driver(world, wolf);
    VehicleBehaviour& car = driver.Call(0);
    driver.GetIn(car, "Drive");
    const auto startOver = [&] {
        // From z = -300 the 28 s at 60 km/h, about 467 m, end well within the block, which reaches
        // from -1000 to 1000.
        wolf.Inside([&] { car.GetEntity().SetPose(Ground - Vec3(0, 0, 300), Quat()); });
        world.RunFor(2s);
    };
    startOver();
    const VehicleBehaviour& mirror = *CopyOf(car, hawk);

    const auto steer = [&](float time) {
        // Full throttle until 1 m/s below the wanted speed, then less and less: at 58.2 km/h half
        // of it is left, at 60 none. The sine swings the wheel from side to side about every 7 s.
        driver.Press({.steer = std::sin(time * 0.9f), .throttle = Clamp01(Speed - driver.Speed() / 3.6f)});
    };
    const Following seenAs = Follow(world, car, mirror, 1, steer);
    EXPECT_LT(seenAs.astray, seenAs.frames / 20);
    EXPECT_LT(seenAs.farthest, 2.5f);
    EXPECT_LT(seenAs.latest, longestLag);
    EXPECT_GT(seenAs.slowest, 0.85f);
    EXPECT_LT(seenAs.fastest, 1.15f);
    EXPECT_GT(seenAs.lowestReading, 0.85f);
    EXPECT_LT(seenAs.highestReading, 1.15f);

    driver.Press({.brake = 1});
    // At rest the lag no longer matters, so the two places can be compared directly and far more
    // strictly.
    world.RunUntil([&] { return driver.Speed() < 1; }, 6s);
    driver.Press({});
    world.RunFor(4s);
    EXPECT_LT(glm::distance(mirror.GetEntity().Position(), car.GetEntity().Position()), 0.05f);

    // Messages that take unevenly long must not throw the mirror forwards and back.
    startOver();  // The car would otherwise leave the operation's area.
    world.network.SetConditions({.delay = 130ms, .jitter = 40ms});
    const Following unevenly = Follow(world, car, mirror, 1, steer);
    // Uneven delays may change the pace along the way but not the way itself, hence wide bounds
    // for the pace and a narrow one for the distance.
    EXPECT_LT(unevenly.farthest, 1);
    EXPECT_GT(unevenly.slowest, 0.3f);
    EXPECT_LT(unevenly.fastest, 1.7f);
}

/// Most frame rates are no multiple of the rate at which states are sent.
TEST(VehicleMirror, GoesEvenlyAtEveryFrameRate) {
    constexpr Vec3 Ground{0, 300, 0};
    constexpr float Speed = 60 / 3.6f;
    for (const int framesPerSecond : {22, 25, 27, 45}) {
        auto [world, room, wolf, hawk] = TwoPlayers();
        for (Player* player : {&wolf, &hawk}) {
            AddBlock(*player, Ground - Vec3(0, 0.5f, 0), {2000, 1, 2000});
        }
        Driver driver(world, wolf);
        VehicleBehaviour& car = driver.Call(0);
        driver.GetIn(car, "Drive");
        wolf.Inside([&] { car.GetEntity().SetPose(Ground - Vec3(0, 0, 300), Quat()); });
        // The step is changed only once the car is in place, and 2 s pass at the new rate before
        // anything is measured.
        world.frameTime = FromSeconds(1.0 / framesPerSecond);
        world.RunFor(2s);
        const Following seenAs = Follow(world, car, *CopyOf(car, hawk), 1, [&](float time) {
            driver.Press({.steer = std::sin(time * 0.9f), .throttle = Clamp01(Speed - driver.Speed() / 3.6f)});
        });
        EXPECT_GT(seenAs.slowest, 0.9f) << framesPerSecond;
        EXPECT_LT(seenAs.fastest, 1.1f) << framesPerSecond;
    }
}

TEST(VehicleMirror, FollowsAHelicopterInFastTurns) {
    constexpr float Height = 150;
    constexpr float Speed = 200;  // km/h
    auto [world, room, wolf, hawk] = TwoPlayers();
    const double longestLag = LongestLag(world);
    world.network.SetConditions({.delay = 150ms, .loss = 0.05});
    Driver pilot(world, wolf);
    VehicleBehaviour& craft = pilot.CallHelicopter(7);
    pilot.GetIn(craft, "Fly");
    wolf.Inside([&] { craft.EngineChangeStateEvent.Call(); });
    world.RunFor(7s);
    wolf.Inside([&] { craft.GetEntity().SetPose({0, Height, 0}, Quat()); });
    const HelicopterController& flight = *HelicopterController::Of(craft);
    const auto steer = [&](float time) {
        wolf.Inside([&] {
            // The pedal stays between 0.05 and 0.55, so the craft keeps turning the same way, now
            // tighter, now wider. The height error is capped at 3 either way: 10 m too low asks
            // for no more than 3 m too low.
            pilot.Fly({.cyclic = {0, 0.8f},
                       .pedal = 0.3f + 0.25f * std::sin(time * 0.7f),
                       .collective = flight.CollectiveFor(Clamp(Height - craft.GetEntity().Position().y, -3, 3))});
        });
    };
    const Following seenAs = Follow(world, craft, *CopyOf(craft, hawk), 2, steer);
    // Shows that the craft was fast at the end; a slow one would meet the bounds below too easily.
    EXPECT_GT(flight.AirSpeed(), Speed);
    EXPECT_LT(seenAs.astray, seenAs.frames / 20);
    EXPECT_LT(seenAs.farthest, 5);
    EXPECT_LT(seenAs.latest, longestLag);
    EXPECT_GT(seenAs.slowest, 0.85f);
    EXPECT_LT(seenAs.fastest, 1.15f);
    EXPECT_GT(seenAs.lowestReading, 0.85f);
    EXPECT_LT(seenAs.highestReading, 1.15f);

    // A late message must not throw the mirror back to where the helicopter was.
    world.network.SetConditions({.delay = 100ms, .jitter = 150ms, .loss = 0.05});
    const Following unevenly = Follow(world, craft, *CopyOf(craft, hawk), 2, steer);
    // The mirror may wait for a late message, so no lower bound is set. Pace has no sign, and a
    // leap backwards would show in `fastest` too.
    EXPECT_LT(unevenly.farthest, 10);
    EXPECT_LT(unevenly.fastest, 2.5f);
}

TEST(VehicleMirror, SinksIntoNoGround) {
    constexpr Vec3 Ground{0, 100, 0};
    auto [world, room, wolf, hawk] = TwoPlayers();
    for (Player* player : {&wolf, &hawk}) {
        AddBlock(*player, Ground - Vec3(0, 0.5f, 0), {100, 1, 100});
    }
    Driver pilot(world, wolf);
    VehicleBehaviour& craft = pilot.CallHelicopter(1);
    const VehicleRef mirror = CopyOf(craft, hawk);
    wolf.Inside([&] { craft.GetEntity().SetPose(Ground + Axis::Up * 8.0f, Quat()); });
    // The mirror must have been seen in the air first, or `lowest` could come from the place where
    // it stood before.
    world.RunUntil([&] { return mirror->GetEntity().Position().y > Ground.y; }, 2s);
    float lowest = Infinity;
    Watch(world, hawk, 4, [&](float) { lowest = std::min(lowest, mirror->GetEntity().Position().y); });
    // Checks both sides: the mirror has come down to the ground and has not dipped below it on the
    // way.
    EXPECT_NEAR(lowest, Ground.y, 0.05f);
}

TEST(VehicleMirror, LeavesAWallSoon) {
    constexpr Vec3 Ground{0, 300, 0};
    auto [world, room, wolf, hawk] = TwoPlayers();
    for (Player* player : {&wolf, &hawk}) {
        AddBlock(*player, Ground - Vec3(0, 0.5f, 0), {100, 1, 100});
        AddBlock(*player, Ground + Vec3(0, 2, 30), {20, 4, 1});
    }
    Driver driver(world, wolf);
    VehicleBehaviour& car = driver.Call(0);
    driver.GetIn(car, "Drive");
    wolf.Inside([&] {
        car.GetEntity().SetPose(Ground, Quat());
        car.compoments.body->SetVelocity(Axis::Forward * 25.0f);
    });
    // Gives the car time to get going, so that the wait for its standstill does not end before it
    // has started. The wall's near face is 29.5 m away, a little over 1 s at 25 m/s.
    world.RunFor(100ms);
    world.RunUntil([&] { return driver.Speed() < 1; }, 2s);
    world.RunFor(1s + world.network.LongestWay());
    EXPECT_LT(glm::distance(CopyOf(car, hawk)->GetEntity().Position(), car.GetEntity().Position()), 0.4f);
}

TEST(VehicleMirror, GoesOnEvenlyForWhoeverGivesTheWheelAway) {
    constexpr Vec3 Ground{0, 300, 0};
    auto [world, room, wolf, hawk] = TwoPlayers();
    for (Player* player : {&wolf, &hawk}) {
        AddBlock(*player, Ground - Vec3(0, 0.5f, 0), {100, 1, 1000});
    }
    Driver first(world, wolf);
    Driver next(world, hawk);
    VehicleBehaviour& car = first.Call(0);
    first.GetIn(car, "Drive");
    next.GetIn(*CopyOf(car, hawk), "Get in");
    wolf.Inside([&] { car.GetEntity().SetPose(Ground - Vec3(0, 0, 400), Quat()); });
    world.network.SetConditions({.delay = 100ms, .jitter = 150ms, .loss = 0.05});
    first.Press({.throttle = 0.5f});
    world.RunFor(6s);
    wolf.Inside([&] { first.Seat().ChangeSeatButtonEvent(SoldierSeat::SeatButton::Passenger); });
    // The second player can take the wheel only once his own game shows the seat as empty, which
    // the poor link delays.
    world.RunUntil([&] { return !CopyOf(car, hawk)->IsSeatFull(SoldierSeat::Driver); }, 3s);
    hawk.Inside([&] { next.Seat().ChangeSeatButtonEvent(SoldierSeat::SeatButton::Driver); });
    next.Press({.throttle = 0.3f});
    const float speed = glm::length(car.compoments.drive->Velocity());
    Vec3 last = car.GetEntity().Position();
    Watch(world, wolf, 4, [&](float passed) {
        const Vec3 place = car.GetEntity().Position();
        // Measured along the road and with its sign, so that sliding back shows as a negative
        // pace.
        const float pace = (place.z - last.z) / static_cast<float>(ToSeconds(world.frameTime));
        EXPECT_GT(pace, -1) << passed;
        EXPECT_LT(pace, 2 * speed) << passed;
        last = place;
    });
    // Without the handover the test would only have watched the first player's own physics.
    EXPECT_FALSE(car.IsMine());
}

}  // namespace
}  // namespace Testing
