/*
 * Drives the land vehicles of one kind side by side and checks how they speed up, brake, turn,
 * climb and get away from obstacles. The Handling fixture makes one Machine for each vehicle, and
 * before each step a handler passes its `pedals` to its drive, so a test steers by writing them.
 * LineUp() clears pose, speed and pedals and sets `start`, from which Place() measures, so it has
 * to come before PressAll() and before any measuring. The two VehicleHandling tests instead put a
 * player at the wheel of one car.
 */
#include <fmt/format.h>

#include "content/maps/kit/military.h"
#include "convoy.h"
#include "engine/physics/physics.h"
#include "engine/scene/scene.h"
#include "game/match/vehicles/land_drive.h"
#include "game/services/record/user_data.h"
#include "online/replication/relay_service.h"
#include "rules/catalogue.h"
#include "rules/vehicle_templates.h"
#include "support/playtest/yard.h"

namespace Testing {
namespace {

using namespace Engine;
using Kestrum::Morvask2::UserData;
using Kestrum::Morvask2::Item::ItemManagement;
using Kestrum::Morvask2::Item::VehicleItem;
using Kestrum::Morvask2::Item::VehicleType;
using Kestrum::Morvask2::Vehicle::LandDrive;

// The drive and the physics body work in m/s, the catalogue and most limits here in km/h: 50 km/h
// is 13.9 m/s.
constexpr float KilometresPerHour = 3.6f;

/// One vehicle on the proving ground, and what it has shown so far.
struct Machine {
    bool IsTracked() const { return item->type == VehicleType::Tracked; }
    Entity& Root() const { return vehicle->GetEntity(); }
    // The cast holds because the fixture makes land vehicles only.
    LandDrive& Drive() const { return *vehicle->compoments.drive.As<LandDrive>(); }
    RigidBody& Body() const { return *vehicle->compoments.body; }
    // Relative to `start`, which a test may move to the present position to measure only what
    // comes after.
    Vec3 Place() const { return Root().Position() - start; }
    /// The middle of the vehicle's wheels.
    Vec3 Middle() const {
        // On a turn this point gives the path of the vehicle itself, wherever its root lies. There
        // must be at least one wheel, as the sum is divided by their number.
        Vec3 sum;
        for (const Kestrum::Morvask2::Vehicle::RoadWheel& road : Drive().wheels) {
            sum += road.wheel->GetEntity().Position();
        }
        return sum / static_cast<float>(Drive().wheels.size());
    }
    std::string Name() const {
        // The id doubles as the index into the land templates.
        return fmt::format("{} {}", item->id, Rules::VehicleTemplates::Land[static_cast<std::size_t>(item->id)]);
    }

    // Points into the catalogue's own list, so the Machine does not own it.
    const VehicleItem* item = nullptr;
    VehicleRef vehicle;
    Vec3 start;
    Pedals pedals;
};

/// All land vehicles of one kind side by side on level concrete, high above a real match.
class Handling : public testing::TestWithParam<VehicleType> {
protected:
    static constexpr float Height = 300;

    Handling() : wolf(MatchRoom(world).Enter("wolf")) {
        // The block is 1 m thick and centered half a meter lower, so its surface lies exactly at
        // Height.
        AddBlock(wolf, {0, Height - 0.5f, 0}, {3000, 1, 3600});
        wolf.Inside([&] {
            for (const VehicleItem& item : ItemManagement::Get().landVehicles) {
                if (item.type == GetParam()) {
                    // Each vehicle is made 20 m from the last, so none overlap before the first
                    // LineUp().
                    const Ref<Entity> root =
                        Online::Relay().CreateRoomObject(Rules::VehicleTemplates::PathOf(item.type, item.id),
                                                         Vec3(20 * static_cast<float>(machines.size()), Height, 0),
                                                         Quat(), {UserData::Instance()->GetUserId(), 0, 0, 0, 0});
                    machines.push_back({.item = &item, .vehicle = root->Get<VehicleBehaviour>()});
                }
            }
        });
        // Controls are handed over before each step, so pedals changed in a Watch() callback count
        // from the next one. The handler captures `this`, which is fine as the fixture owns the
        // world that calls it.
        world.stepping.Add(nullptr, [this] {
            wolf.Inside([&] {
                for (const Machine& machine : machines) {
                    machine.Drive().TakeControls(machine.pedals.steer, machine.pedals.throttle, machine.pedals.brake);
                }
            });
        });
    }

    /// Puts the machines in rows with that much room for each, at that speed in km/h.
    void LineUp(float room, float speed, int columns = 40, float z = 0) {
        wolf.Inside([&] {
            for (std::size_t index = 0; index < machines.size(); ++index) {
                Machine& machine = machines[index];
                const auto place = static_cast<int>(index);
                // Columns are centered around x 0, and the integer division starts a new row when
                // one is full. With 20 m and 40 columns, machine 0 stands at x -400, machine 20 at
                // 0, and machine 40 begins the second row 20 m farther on.
                machine.start = {room * (static_cast<float>(place % columns) - static_cast<float>(columns) / 2), Height,
                                 z + room * static_cast<float>(place / columns)};
                // Without this, the pedals of the last run would act on the fresh start.
                machine.pedals = {};
                machine.Root().SetPose(machine.start, Quat());
                machine.Body().SetAngularVelocity({});
                machine.Body().SetVelocity(Axis::Forward * speed / KilometresPerHour);
            }
        });
    }

    void PressAll(Pedals pedals) {
        for (Machine& machine : machines) {
            machine.pedals = pedals;
        }
    }

    /// Calls `look` for each machine in each frame, with the seconds since the start.
    void Watch(double seconds, const std::function<void(Machine&, std::size_t, float)>& look) {
        // The name has to be qualified, since this member hides the function of the same name.
        Testing::Watch(world, wolf, seconds, [&](float passed) {
            for (std::size_t index = 0; index < machines.size(); ++index) {
                look(machines[index], index, passed);
            }
        });
    }

    // Declared before `wolf`, who enters a room of this world in the constructor.
    Playtest world;
    Player& wolf;
    std::vector<Machine> machines;
};

TEST_P(Handling, PullsAwayAndReachesItsTopSpeed) {
    // The floor reaches from z -1800 to 1800, so 3500 m lie ahead: room for 45 s at an average of
    // 280 km/h.
    LineUp(20, 0, 40, -1700);
    world.RunFor(2s);
    PressAll({.throttle = 1});
    std::vector<float> seconds(machines.size());
    std::vector<float> fastest(machines.size());
    Watch(45, [&](Machine& machine, std::size_t index, float passed) {
        const float speed = machine.Drive().Speed() * KilometresPerHour;
        fastest[index] = std::max(fastest[index], speed);
        // Zero stands for "not yet", so only the first frame at the mark is noted. A machine that
        // never gets there keeps 0 and fails the EXPECT_GT below.
        if (speed >= (machine.IsTracked() ? 30 : 50) && seconds[index] == 0) {
            seconds[index] = passed;
        }
    });
    for (std::size_t index = 0; index < machines.size(); ++index) {
        const Machine& machine = machines[index];
        SCOPED_TRACE(machine.Name());
        const float tolerance = machine.IsTracked() ? 0.1f : 0.05f;
        // A wheeled vehicle listed at 100 km/h must reach between 95 and 105, a tracked one listed
        // at 60 between 54 and 66.
        EXPECT_NEAR(fastest[index], machine.item->maxSpeed, tolerance * machine.item->maxSpeed);
        EXPECT_GT(seconds[index], 0);
        // The limits are 5 s to 30 km/h for tracks, and to 50 km/h 4 s for wheels under a weight
        // of 5000 and 8 s above.
        EXPECT_LE(seconds[index], machine.IsTracked() ? 5 : machine.item->weight < 5000 ? 4 : 8);
        EXPECT_LT(std::abs(machine.Place().x), 1);
    }
}

TEST_P(Handling, StopsStraightAndStaysThere) {
    LineUp(20, 50);
    PressAll({.brake = 1});
    std::vector<float> farthest(machines.size());
    Watch(5, [&](Machine& machine, std::size_t index, float) {
        farthest[index] = std::max(farthest[index], machine.Place().z);
        // The brake pedal also drives backwards, so it is let go just before the machine stands.
        if (machine.Drive().Speed() < 0.2f) {
            machine.pedals = {};
        }
    });
    for (std::size_t index = 0; index < machines.size(); ++index) {
        const Machine& machine = machines[index];
        SCOPED_TRACE(machine.Name());
        // From 50 km/h, stopping in 16 m takes about 6 m/s² and in 22 m about 4.4 m/s².
        EXPECT_LT(farthest[index], machine.item->weight > 5000 ? 22 : 16);
        EXPECT_LT(std::abs(machine.Place().x), 0.3f);
        // The final place must be the farthest one, so a machine that rolls or drives back after
        // its stop fails.
        EXPECT_NEAR(machine.Place().z, farthest[index], 0.3f);
    }
}

TEST_P(Handling, TurnsInTheGateAndHoldsABend) {
    constexpr float BendSpeed = 35;
    LineUp(60, 0, 8, -200);
    PressAll({.steer = 1, .throttle = 0.2f});
    std::vector<Bounds> tracks(machines.size());
    std::vector<float> turned(machines.size());
    std::vector<float> yaw(machines.size());
    const auto follow = [&](Machine& machine, std::size_t index) {
        tracks[index].Add(machine.Middle());
        const float now = machine.Root().EulerAngles().y;
        // The remainder folds each step into -180 to 180 degrees, so crossing north does no harm:
        // from 350 to 10 the difference of -340 becomes 20. Sums of these steps can pass 360.
        turned[index] += std::remainder(now - std::exchange(yaw[index], now), 360.0f);
    };
    Watch(20, [&](Machine& machine, std::size_t index, float passed) {
        // Walking pace; a tracked one turns on the spot.
        const float speed = machine.Drive().Speed();
        // Throttle comes and goes around 3 m/s to hold the pace. Tracked machines get none and
        // turn by steering alone.
        machine.pedals.throttle = machine.IsTracked() || speed > 3 ? 0 : 0.3f;
        // Tracked machines are followed for 9 s only, so they must make their full turn in that
        // time.
        if (passed < (machine.IsTracked() ? 9 : 20)) {
            follow(machine, index);
        }
    });
    for (std::size_t index = 0; index < machines.size(); ++index) {
        const Machine& machine = machines[index];
        SCOPED_TRACE(machine.Name());
        // The box around the path of the middle is as wide as the turning circle: 20 m are allowed
        // with more than four wheels, 14 m with four or fewer.
        const float widest = machine.IsTracked() ? 1.5f : machine.Drive().wheels.size() > 4 ? 20 : 14;
        EXPECT_LT(std::max(tracks[index].Size().x, tracks[index].Size().z), widest);
        EXPECT_GT(turned[index], 360);
    }

    LineUp(60, BendSpeed, 8, -200);
    std::ranges::fill(tracks, Bounds());
    std::ranges::fill(turned, 0);
    // Zero is right for the last yaw, because LineUp() has just turned all machines to face
    // forward.
    std::ranges::fill(yaw, 0);
    Watch(8, [&](Machine& machine, std::size_t index, float) {
        // The target is 9.72 m/s. At 9.22 the throttle is 0.5, and above the target it is clamped
        // to 0.
        const float lacking = BendSpeed / KilometresPerHour - machine.Drive().Speed();
        machine.pedals = {.steer = 1, .throttle = Clamp01(lacking)};
        follow(machine, index);
    });
    for (std::size_t index = 0; index < machines.size(); ++index) {
        const Machine& machine = machines[index];
        SCOPED_TRACE(machine.Name());
        // A radius of 17 m at 35 km/h means about 5.6 m/s² to the side. The width alone is enough
        // to judge it, for after 150 degrees the path already spans 1.87 radii in x.
        EXPECT_LT(tracks[index].Size().x, 2 * 17);
        EXPECT_GT(turned[index], 150);
        EXPECT_GT(machine.Drive().Speed() * KilometresPerHour, 0.8f * BendSpeed);
    }
}

TEST_P(Handling, FullLockAtTopSpeedRollsNoneOver) {
    // Nine columns of 300 m run from x -1350 to 1050, inside the floor's 1500 m to each side.
    LineUp(300, 0, 9, -1400);
    wolf.Inside([&] {
        for (const Machine& machine : machines) {
            // LineUp() gives one speed to all, so each machine's own top speed is set afterwards.
            machine.Body().SetVelocity(Axis::Forward * machine.item->maxSpeed / KilometresPerHour);
        }
    });
    world.RunFor(500ms);
    PressAll({.steer = 1, .throttle = 1});
    std::vector<float> leaned(machines.size());
    Watch(4, [&](Machine& machine, std::size_t index, float passed) {
        // Throwing the wheel from one lock to the other after 2 s adds the swing of the body to
        // the pull of the bend.
        machine.pedals.steer = passed < 2 ? 1.0f : -1.0f;
        leaned[index] = std::max(leaned[index], Angle(machine.Root().Up(), Axis::Up));
    });
    for (std::size_t index = 0; index < machines.size(); ++index) {
        SCOPED_TRACE(machines[index].Name());
        EXPECT_LT(leaned[index], 15);
    }
}

TEST_P(Handling, ClimbsSlopesAndKerbsAndStaysOnThem) {
    constexpr float Steep = 25;
    constexpr float Road = 20;
    constexpr float Kerb = 0.3f;
    // The block is centered on the floor's surface, so only its upper half of 0.3 m stands out. It
    // reaches from z 30 to 50, so its edge is 20 m ahead of the first row.
    AddBlock(wolf, {0, Height, 40}, {3000, 2 * Kerb, 20});
    LineUp(20, 0, 40, 10);
    PressAll({.throttle = 0.4f});
    Watch(12, [&](Machine& machine, std::size_t, float) {
        // Holds about 4 m/s, so the kerb is climbed and not jumped.
        machine.pedals.throttle = machine.Drive().Speed() < 4 ? 0.6f : 0;
    });
    for (const Machine& machine : machines) {
        SCOPED_TRACE(machine.Name());
        EXPECT_GT(machine.Place().z, 25) << "the kerb";
        // Climbing a kerb may cost at most a twentieth of the armor.
        EXPECT_GT(machine.vehicle->CurrentArmor(), 0.95f * machine.vehicle->MaxArmor());
    }

    // Lays a tilted plate 200 m above the floor, puts the machines on it and drives them with
    // `share` as their topSpeedShare. `kick` is a sudden backward speed in m/s, and 0 leaves them
    // alone.
    const auto onSlope = [&](float angle, float share, double seconds, Pedals pedals, float kick = 0) {
        Entity& slope = AddBlock(wolf, {0, Height + 200, 0}, {3000, 2, 400});
        // A negative pitch lifts the far end, so the machines face uphill.
        const Quat tilt = Euler(-angle, 0, 0);
        wolf.Inside([&] { slope.SetRotation(tilt); });
        LineUp(20, 0);
        wolf.Inside([&] {
            for (Machine& machine : machines) {
                // The plate is 2 m thick with its surface at 1 in its own frame, so the machines
                // start 2 cm above it.
                machine.start = slope.TransformPoint({machine.start.x, 1.02f, -100});
                machine.Root().SetPose(machine.start, tilt);
                machine.Drive().topSpeedShare = share;
            }
        });
        world.RunFor(2s);
        wolf.Inside([&] {
            for (Machine& machine : machines) {
                // Measured only after two seconds of settling, so the drop onto the springs does
                // not count as movement.
                machine.start = machine.Root().Position();
                machine.Body().AddForce(-Axis::Forward * kick, ForceMode::VelocityChange);
            }
        });
        PressAll(pedals);
        world.RunFor(FromSeconds(seconds));
        // The next call lays its plate in the same place, so this one has to go first.
        wolf.Inside([&] { slope.Destroy(); });
    };
    onSlope(Steep, 1, 6, {.throttle = 1});
    for (const Machine& machine : machines) {
        SCOPED_TRACE(machine.Name());
        // A rise of 3 m on 25 degrees is about 7.1 m of slope in 6 s.
        EXPECT_GT(machine.Place().y, 3) << "25 degrees";
    }
    onSlope(Road, 0.2f, 6, {.throttle = 1});
    for (const Machine& machine : machines) {
        SCOPED_TRACE(machine.Name());
        // At a fifth of the top speed, 1 m of height on 20 degrees is still about 2.9 m of slope.
        EXPECT_GT(machine.Place().y, 1) << "damaged, 20 degrees";
    }
    onSlope(Road, 1, 30, {});
    for (const Machine& machine : machines) {
        SCOPED_TRACE(machine.Name());
        EXPECT_LT(glm::length(machine.Place()), 0.05f) << "left on 20 degrees";
        // The body must have come to rest for good, as a slow creep could stay below 5 cm and
        // still go on.
        EXPECT_TRUE(machine.Body().IsSleeping());
    }
    onSlope(Road, 1, 5, {}, 2);
    for (const Machine& machine : machines) {
        EXPECT_LT(glm::length(machine.Place()), 1.5f) << machine.Name() << " after a shot of its own gun";
    }
}

// A suite of its own, so that its tests can be run with the tracked kind only. The tests of
// Handling are not repeated for it.
class TrackedHandling : public Handling {};

TEST_P(TrackedHandling, BacksUpASlopeThatFewOfItsWheelsTouch) {
    constexpr float Slope = 14;    // degrees
    constexpr float Ridge = 0.5f;  // m
    // A positive pitch lowers the nose, so uphill is behind the machines and the brake pedal
    // drives them up.
    const Quat tilt = Euler(Slope, 0, 0);
    const Pose slope{{0, Height + 200, 0}, tilt};
    // `center` is given in the slope's frame. The block is made level and then turned, since
    // AddBlock() takes no rotation.
    const auto lay = [&](Vec3 center, Vec3 size) {
        Entity& block = AddBlock(wolf, slope.position + tilt * center, size);
        wolf.Inside([&] { block.SetRotation(tilt); });
    };
    lay({0, -1, 0}, {3000, 2, 400});
    for (int ridge = 0; ridge < 6; ++ridge) {
        // Centered on the slope's surface, each ridge stands out by 0.5 m. They lie 5 m apart,
        // from 0 to 25 along the slope.
        lay({0, 0, 5.0f * static_cast<float>(ridge)}, {3000, 2 * Ridge, 0.5f});
    }
    LineUp(20, 0);
    wolf.Inside([&] {
        for (Machine& machine : machines) {
            // At 12 the machine starts between the ridges at 10 and 15, raised to the height of
            // their tops so that it does not begin inside one.
            machine.start = slope.position + tilt * Vec3(machine.start.x, Ridge, 12);
            machine.Root().SetPose(machine.start, tilt);
        }
    });
    world.RunFor(2s);
    PressAll({.brake = 1});
    // Rising 2 m at 14 degrees takes about 8.3 m of slope.
    const auto isUp = [](const Machine& machine) { return machine.Place().y > 2; };
    // A tank that has run aground may take some seconds to work itself free.
    (void)world.RunAtMost([&] { return std::ranges::all_of(machines, isUp); }, 20s);
    // The result of the wait is dropped because this loop names each machine that is still stuck.
    for (const Machine& machine : machines) {
        EXPECT_TRUE(isUp(machine)) << machine.Name();
    }
}

TEST_P(TrackedHandling, SlidesATenthFartherOnSoftGroundThanOnARoad) {
    const auto slide = [&] {
        LineUp(20, 0);
        world.RunFor(1s);
        wolf.Inside([&] {
            for (Machine& machine : machines) {
                machine.start = machine.Root().Position();
                machine.Body().SetVelocity(Axis::Right * 5.0f);
            }
        });
        world.RunFor(3s);
        std::vector<float> ways;
        std::ranges::transform(machines, std::back_inserter(ways), [](const Machine& each) { return each.Place().x; });
        return ways;
    };
    const std::vector<float> road = slide();
    // The soil's surface lies 5 cm above the concrete and covers it around z 0, so the road has to
    // be measured first.
    AddBlock(wolf, {0, Height - 0.45f, 0}, {3000, 1, 100}, "Dirt");
    const std::vector<float> soil = slide();
    for (std::size_t index = 0; index < machines.size(); ++index) {
        // Comparing ratios leaves out how far each machine slides by itself: 2 m on the road
        // should become 2.1 to 2.3 m on soil.
        EXPECT_NEAR(soil[index] / road[index], 1.1f, 0.05f) << machines[index].Name();
    }
}

TEST_P(Handling, HangsOnNoWaistHighWall) {
    constexpr float WallHeight = 1.12f;
    LineUp(20, 20);
    for (const Machine& machine : machines) {  // Against one long wall, the contacts would not be exact.
        AddBlock(wolf, machine.start + Vec3(0, WallHeight / 2, 12), {20, WallHeight, 0.55f});
    }
    PressAll({.throttle = 0.3f});
    world.RunFor(4s);
    for (Machine& machine : machines) {
        EXPECT_GT(machine.Place().z, 3) << machine.Name();
        // From here on only the way out is measured, from wherever the wall has stopped the
        // machine.
        machine.start = machine.Root().Position();
    }
    std::vector<float> farthest(machines.size());
    for (const Pedals& way : {Pedals{.brake = 1}, Pedals{.throttle = 1}}) {
        PressAll(way);
        Watch(10, [&](Machine& machine, std::size_t index, float) {
            // `farthest` is kept over both directions, so getting away either backwards or ahead
            // is enough.
            farthest[index] = std::max(farthest[index], std::abs(machine.Place().z));
        });
    }
    for (std::size_t index = 0; index < machines.size(); ++index) {
        EXPECT_GT(farthest[index], 5) << machines[index].Name();
    }
}

TEST_P(Handling, CreepsOffABarrierUnderItsBelly) {
    constexpr Vec3 Barrier{0.44f, 1.12f, 3};
    // This first call only sets `start`, which the barriers are placed by. Each round below lines
    // the machines up again.
    LineUp(20, 0);
    for (const Machine& machine : machines) {
        AddBlock(wolf, machine.start + Vec3(0, Barrier.y / 2, 0), Barrier);
    }
    for (const Pedals& way : {Pedals{.brake = 1}, Pedals{.throttle = 1}}) {
        LineUp(20, 0);
        wolf.Inside([&] {
            for (const Machine& machine : machines) {
                // Raised by the barrier's height, the machine settles with its belly over the
                // barrier.
                machine.Root().SetPosition(machine.start + Axis::Up * Barrier.y);
            }
        });
        world.RunFor(2s);
        PressAll(way);
        world.RunFor(8s);
        for (const Machine& machine : machines) {
            // Here each direction is judged by itself, and a machine has to get off both ways.
            EXPECT_GT(std::abs(machine.Place().z), 3) << machine.Name() << (way.brake > 0 ? " backwards" : " ahead");
        }
    }
}

TEST_P(Handling, HangsOnNoTankTrap) {
    // Stands in for the whole trap by the upright box around its first solid.
    const Bounds trap = Content::Maps::TankTrap().solids.front().placed.WorldBounds();
    LineUp(20, 0);
    for (const Machine& machine : machines) {
        AddBlock(wolf, machine.start + trap.Center() + Vec3(0, 0, 6), trap.Size());
    }
    for (const float speed : {29.0f, 43.0f}) {
        // The offsets shift which part of the front meets the trap, since a machine may get stuck
        // at one and not at another.
        for (const float aside : {0.3f, 0.7f, 1.1f}) {
            LineUp(20, speed);
            wolf.Inside([&] {
                for (const Machine& machine : machines) {
                    machine.Root().SetPosition(machine.start + Axis::Right * aside);
                }
            });
            PressAll({.throttle = 1});
            world.RunFor(2500ms);
            for (Machine& machine : machines) {
                machine.start = machine.Root().Position();
            }
            std::vector<float> farthest(machines.size());
            for (const Pedals& way : {Pedals{.brake = 1}, Pedals{.throttle = 1}}) {
                PressAll(way);
                Watch(4, [&](Machine& machine, std::size_t index, float) {
                    // Distance in all directions counts, since a trap can also turn a machine
                    // aside.
                    farthest[index] = std::max(farthest[index], glm::length(machine.Place()));
                });
            }
            for (std::size_t index = 0; index < machines.size(); ++index) {
                EXPECT_GT(farthest[index], 1) << machines[index].Name() << ", " << aside << " m aside";
            }
        }
    }
}

TEST(VehicleHandling, NoFlagpoleHoldsACarThatRunsIntoIt) {
    constexpr Vec3 Flagpole{-4.4f, 23, -177};  // The base's on Marusha.
    constexpr float RunUp = 9;                 // m
    Playtest world;
    Player& wolf = MatchRoom(world).Enter("wolf");
    Driver driver(world, wolf);
    VehicleBehaviour& car = driver.Call(0);
    driver.GetIn(car, "Drive");
    // Eleven headings with two offsets make 22 runs. Steps of 30 are exact in a float, so 360 is
    // reached.
    for (float yaw = 60; yaw <= 360; yaw += 30) {  // At 30 degrees the car would start in the infirmary.
        for (const float aside : {-0.3f, 0.0f}) {
            wolf.DragAt({700, 400}, {710, 400});  // An idle player is taken out of the match.
            wolf.Inside([&] {
                const Quat heading = Euler(0, yaw, 0);
                // Makes up for the armor lost in the runs before, so the car lasts through all of
                // them.
                car.AddArmor(car.MaxArmor());
                // Starts RunUp behind the pole and facing it: with a yaw of 90 and no offset, the
                // car stands at x -13.4 and z -177.
                car.GetEntity().SetPose(Flagpole + heading * Vec3(aside, 0, -RunUp), heading);
                car.compoments.body->SetAngularVelocity({});
                car.compoments.body->SetVelocity(heading * Axis::Forward * 6.0f);
            });
            driver.Press({.throttle = 1});
            world.RunFor(2500ms);
            // At 6 m/s the 9 m take 1.5 s, so by now the car has met the pole and the way out is
            // measured from there.
            const Vec3 start = car.GetEntity().Position();
            float farthest = 0;
            for (const Pedals& way : {Pedals{.brake = 1}, Pedals{.throttle = 1}}) {
                driver.Press(way);
                Testing::Watch(world, wolf, 3, [&](float) {
                    farthest = std::max(farthest, glm::distance(car.GetEntity().Position(), start));
                });
            }
            EXPECT_GT(farthest, 1) << "heading " << yaw << ", " << aside << " m aside";
        }
    }
}

TEST(VehicleHandling, TheFrameRateDoesNotChangeTheWay) {
    // Builds a fresh world for each rate, so the two runs share nothing.
    const auto driveFor20Seconds = [](double framesPerSecond) {
        constexpr Vec3 Start{0, 300, 0};
        Playtest world;
        Player& wolf = MatchRoom(world).Enter("wolf");
        AddBlock(wolf, Start - Vec3(0, 0.5f, 0), {2000, 1, 2000});
        Driver driver(world, wolf);
        VehicleBehaviour& car = driver.Call(0);
        driver.GetIn(car, "Drive");
        wolf.Inside([&] { car.GetEntity().SetPose(Start, Quat()); });
        world.RunFor(2s);
        // Changed only after the car has settled, so both runs begin the drive from the same
        // state.
        world.frameTime = FromSeconds(1 / framesPerSecond);
        // Four legs of 5 s cover full throttle, a bend to each side and braking.
        for (const Pedals& leg : {Pedals{.throttle = 1}, Pedals{.steer = 0.5f, .throttle = 0.4f},
                                  Pedals{.steer = -0.7f, .throttle = 0.6f}, Pedals{.brake = 0.4f}}) {
            driver.Press(leg);
            world.RunFor(5s);
        }
        return Pose{car.GetEntity().Position() - Start, car.GetEntity().Rotation()};
    };
    const Pose slow = driveFor20Seconds(30);
    const Pose fast = driveFor20Seconds(144);
    // Makes sure that there was a real drive, for two cars that stood still would also agree. At
    // 50 m, the 2 % below allow 1 m.
    EXPECT_GT(glm::length(slow.position), 50);
    EXPECT_LT(glm::distance(slow.position, fast.position), 0.02f * glm::length(slow.position));
    EXPECT_LT(Angle(slow.rotation, fast.rotation), 3);
}

INSTANTIATE_TEST_SUITE_P(Land, TrackedHandling, testing::Values(VehicleType::Tracked));
// The tests of Handling run for both kinds, each with a readable name in place of an index.
INSTANTIATE_TEST_SUITE_P(Land, Handling, testing::Values(VehicleType::Wheeled, VehicleType::Tracked),
                         [](const auto& kind) { return kind.param == VehicleType::Tracked ? "Tracked" : "Wheeled"; });

}  // namespace
}  // namespace Testing
