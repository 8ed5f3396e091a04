/*
 * Flies the catalogue's helicopters side by side and checks speed, climbing, turning, landing,
 * standing, collisions and independence from the frame rate. Nobody sits in them: the fixture
 * keeps wanted stick positions in crafts, and a stepping callback writes these into the flight
 * controllers. A test usually starts the engines, places the craft with HangAt, sets the sticks
 * with Hold, and then lets time pass while Watch gathers extremes per craft. Results kept in
 * separate vectors share the index of crafts.
 */
#include <algorithm>
#include <array>
#include <cmath>

#include "convoy.h"
#include "engine/physics/physics.h"
#include "engine/scene/scene.h"
#include "game/base/framework/game_layers.h"
#include "game/match/vehicles/helicopter/helicopter_controller.h"
#include "game/match/vehicles/helicopter/helicopter_visual_effects.h"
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
using Kestrum::Morvask2::Vehicle::Helicopter::HelicopterController;
using Kestrum::Morvask2::Vehicle::Helicopter::HelicopterVisualEffects;

/// One helicopter, and what it has shown so far.
struct Craft {
    Entity& Root() const { return vehicle->GetEntity(); }
    HelicopterController& Flight() const { return *HelicopterController::Of(*vehicle); }
    RigidBody& Body() const { return *vehicle->compoments.body; }
    float Height() const { return Root().Position().y; }
    float Lean() const { return Angle(Root().Up(), Axis::Up); }
    // A leg counts as out only at exactly full scale, so one still moving does not. With no
    // entries in gear, all_of is true and the craft counts as having its legs out.
    bool HasLegsOut() const {
        return std::ranges::all_of(Root().Get<HelicopterVisualEffects>()->gear,
                                   [](const auto& leg) { return leg.leg->LocalScale() == Vec3(1); });
    }
    std::string Name() const { return std::string(Rules::VehicleTemplates::Helicopters[item->id]); }

    const VehicleItem* item = nullptr;
    VehicleRef vehicle;
    Sticks sticks;
    std::optional<float> heldHeight;  ///< in place of the collective
};

/// All helicopters side by side over a level field beyond the edge of a real match's land.
class Flight : public testing::Test {
protected:
    static constexpr float Ground = 20;  ///< m: the air is thinner higher up
    static constexpr float Middle = 1650;

    Flight() : wolf(MatchRoom(world).Enter("wolf")) {
        // The field reaches from 950 to 2350 along x and from -2400 to 2400 along z, with its top
        // at Ground.
        AddBlock(wolf, {Middle, Ground - 0.5f, 0}, {1400, 1, 4800});
        wolf.Inside([&] {
            for (const VehicleItem& item : ItemManagement::Get().helicopters) {
                const Ref<Entity> root = Online::Relay().CreateRoomObject(
                    Rules::VehicleTemplates::PathOf(item.type, item.id), PlaceOf(item, {0, Ground, 0}), Quat(),
                    {UserData::Instance()->GetUserId(), 0, 0, 0, 0});
                crafts.push_back({.item = &item, .vehicle = root->Get<VehicleBehaviour>()});
            }
        });
        world.stepping.Add(nullptr, [this] {
            wolf.Inside([&] {
                for (const Craft& craft : crafts) {
                    Steer(craft);
                }
            });
        });
        world.RunFor(2s);
    }

    static Vec3 PlaceOf(const VehicleItem& item, Vec3 place) {
        constexpr float Room = 50;  // m for each
        // Id 4 stands at Middle; id 0 comes out 200 m lower along x, at 1450.
        return place + Vec3(Middle + Room * static_cast<float>(item.id - 4), 0, 0);
    }

    static void Steer(const Craft& craft) {
        HelicopterController& flight = craft.Flight();
        flight.Cylics = craft.sticks.cyclic;
        flight.Pedal = craft.sticks.pedal;
        // A held height overrides the collective stick. The error is limited to 4 m either way: 10
        // m too low is passed on as 4, so a large gap asks for no more than a small one.
        flight.Collective = craft.heldHeight ? flight.CollectiveFor(Clamp(*craft.heldHeight - craft.Height(), -4, 4))
                                             : craft.sticks.collective;
    }

    void StartEngines() {
        wolf.Inside([&] {
            for (const Craft& craft : crafts) {
                craft.vehicle->EngineChangeStateEvent.Call();
            }
        });
        world.RunFor(6500ms);
    }

    /// Puts all of them at rest in the air, side by side, and holds them at that height.
    void HangAt(float height, float z = 0) {
        wolf.Inside([&] {
            for (Craft& craft : crafts) {
                // Clears the sticks, so Hold must come after HangAt, and so must a velocity or
                // rotation that a test wants to start with. No time passes in here.
                craft.sticks = {};
                craft.heldHeight = height;
                craft.Root().SetPose(PlaceOf(*craft.item, {0, height, z}), Quat());
                craft.Body().SetVelocity({});
                craft.Body().SetAngularVelocity({});
            }
        });
    }

    // Leaves heldHeight alone: while that is set, the collective given here has no effect.
    void Hold(Sticks sticks) {
        for (Craft& craft : crafts) {
            craft.sticks = sticks;
        }
    }

    /// Calls `look` for each helicopter in each frame, with the seconds since the start.
    void Watch(double seconds, const std::function<void(Craft&, std::size_t, float)>& look) {
        // The qualified name is needed because this method hides the free function it calls.
        Testing::Watch(world, wolf, seconds, [&](float passed) {
            for (std::size_t index = 0; index < crafts.size(); ++index) {
                look(crafts[index], index, passed);
            }
        });
    }

    template <class Check>
    void ForEach(Check check) {
        wolf.Inside([&] {
            for (const Craft& craft : crafts) {
                SCOPED_TRACE(craft.Name());
                check(craft);
            }
        });
    }

    Playtest world;
    Player& wolf;
    std::vector<Craft> crafts;
};

TEST_F(Flight, ReachesItsTopSpeedAndStopsByItself) {
    constexpr float Height = 60;
    StartEngines();
    // Starting at -2300 leaves 4700 m of field ahead; 25 s at 300 km/h would use about 2083 m.
    HangAt(Height, -2300);
    Hold({.cyclic = {0, 1}});
    std::vector<float> fastest(crafts.size());
    std::vector<float> strayed(crafts.size());
    // Used in all three phases, so strayed covers speeding up, braking and hovering, while fastest
    // is checked before the braking starts.
    const auto look = [&](Craft& craft, std::size_t index, float) {
        fastest[index] = std::max(fastest[index], craft.Flight().AirSpeed());
        strayed[index] = std::max(strayed[index], std::abs(craft.Height() - Height));
    };
    Watch(25, look);
    for (std::size_t index = 0; index < crafts.size(); ++index) {
        SCOPED_TRACE(crafts[index].Name());
        EXPECT_NEAR(fastest[index], crafts[index].item->maxSpeed, 0.1f * crafts[index].item->maxSpeed);
    }
    Hold({});
    Watch(5, look);
    ForEach([](const Craft& craft) { EXPECT_LT(craft.Flight().AirSpeed(), 10); });
    Watch(3, look);
    ForEach([](const Craft& craft) { EXPECT_LT(craft.Lean(), 2); });
    for (std::size_t index = 0; index < crafts.size(); ++index) {
        SCOPED_TRACE(crafts[index].Name());
        EXPECT_LT(strayed[index], 5);
    }
}

TEST_F(Flight, ClimbsTurnsAndComesDownUnharmed) {
    StartEngines();
    HangAt(40);
    for (Craft& craft : crafts) {
        // Without this the height control would replace the full collective that Hold sets.
        craft.heldHeight.reset();
    }
    Hold({.collective = 1});
    world.RunFor(1s);
    ForEach([](const Craft& craft) { EXPECT_GT(craft.Body().Velocity().y, 4); });

    HangAt(40);
    Hold({.pedal = 1});
    std::vector<float> turned(crafts.size());
    std::vector<float> yaw(crafts.size());
    std::vector<float> seconds(crafts.size());
    Watch(9, [&](Craft& craft, std::size_t index, float passed) {
        const float now = craft.Root().EulerAngles().y;
        // The remainder folds the change into -180..180, so a step from 350 to 10 counts as 20 and
        // not as -340. The first difference is right because HangAt leaves the yaw at 0, as yaw
        // starts.
        turned[index] += std::remainder(now - std::exchange(yaw[index], now), 360.0f);
        // Zero means no full turn yet, since the first passed is already above zero. A craft that
        // never gets round keeps 0 and fails the lower limit.
        if (turned[index] >= 360 && seconds[index] == 0) {
            seconds[index] = passed;
        }
    });
    for (std::size_t index = 0; index < crafts.size(); ++index) {
        SCOPED_TRACE(crafts[index].Name());
        EXPECT_GT(seconds[index], 5);
        EXPECT_LT(seconds[index], 8);
    }
    EXPECT_EQ(std::ranges::count_if(crafts, [](const Craft& craft) { return !craft.HasLegsOut(); }), 4)
        << "those with wheels, but for the one with guns in its doors";

    // Height 30 is 10 m above the field; with the hold released and the collective at zero they
    // sink from there.
    HangAt(30);
    for (Craft& craft : crafts) {
        craft.heldHeight.reset();
    }
    Hold({});
    bool everTouchedWithoutLegs = false;
    Watch(6, [&](const Craft& craft, std::size_t, float) {
        // Gathered over all frames, so one early touch with the legs still in is remembered even
        // if they are out at the end.
        everTouchedWithoutLegs |= craft.Flight().SensorAltitude() < 0.2f && !craft.HasLegsOut();
    });
    EXPECT_FALSE(everTouchedWithoutLegs);
    ForEach([](const Craft& craft) {
        EXPECT_LT(craft.Flight().SensorAltitude(), 0.2f);
        EXPECT_EQ(craft.vehicle->CurrentArmor(), craft.vehicle->MaxArmor());
        EXPECT_FALSE(craft.Flight().MainRotorFail() || craft.Flight().TailRotorFail());
    });
}

TEST_F(Flight, StandsStillAndStartsOnALevelPadAndOnASlope) {
    constexpr float Steep = 10;  // degrees
    std::vector<Vec3> places(crafts.size());
    // Lets go of the controls, notes where each craft is, and compares after 6 s. Steer goes on
    // writing zero sticks meanwhile, and the bodies must fall asleep in spite of that. The tilt is
    // the ground's, so a craft should lean with it.
    const auto stand = [&](const Quat& tilt) {
        wolf.Inside([&] {
            for (std::size_t index = 0; index < crafts.size(); ++index) {
                crafts[index].heldHeight.reset();
                crafts[index].sticks = {};
                places[index] = crafts[index].Root().Position();
            }
        });
        world.RunFor(6s);
        wolf.Inside([&] {
            for (std::size_t index = 0; index < crafts.size(); ++index) {
                SCOPED_TRACE(crafts[index].Name());
                EXPECT_LT(glm::distance(crafts[index].Root().Position(), places[index]), 0.1f);
                EXPECT_LT(Angle(crafts[index].Root().Up(), tilt * Axis::Up), 2);
                EXPECT_TRUE(crafts[index].Body().IsSleeping());
            }
        });
    };
    stand(Quat());

    Entity& slope = AddBlock(wolf, {Middle, Ground + 20, 300}, {1400, 1, 60});
    const Quat tilt = Euler(Steep, 0, 0);
    wolf.Inside([&] {
        slope.SetRotation(tilt);
        for (const Craft& craft : crafts) {
            // The slab's top is 0.5 above its centre, so 0.55 leaves a gap of 5 cm. At 10 degrees
            // the point lies about 0.54 m up and 0.10 m along z from the centre. The tilt is about
            // x, the direction of the row, so one point serves all craft.
            const Vec3 above = slope.TransformPoint({0, 0.55f, 0});
            craft.Root().SetPose(PlaceOf(*craft.item, {0, above.y, above.z}), tilt);
            craft.Body().SetVelocity({});
        }
    });
    // Lets them drop onto the slope first, so that stand measures creeping and not the landing.
    world.RunFor(1s);
    stand(tilt);
    StartEngines();
    ForEach([](const Craft& craft) {
        EXPECT_TRUE(craft.Flight().CanFly());
        EXPECT_LT(craft.Flight().SensorAltitude(), 0.5f);
    });
    Hold({.collective = 0.8f});
    world.RunFor(4s);
    ForEach([](const Craft& craft) {
        EXPECT_GT(craft.Flight().SensorAltitude(), 5);
        EXPECT_FALSE(craft.Flight().MainRotorFail() || craft.Flight().TailRotorFail());
    });
}

TEST_F(Flight, PassesThroughNoWallAtTopSpeed) {
    StartEngines();
    HangAt(60, -100);
    wolf.Inside([&] {
        for (const Craft& craft : crafts) {
            // Set after HangAt, which zeroes it; maxSpeed is in km/h. At 288 km/h a craft does 80
            // m/s, or 1.33 m in a step of 1/60 s, several times the wall's thickness of 0.4 m.
            craft.Body().SetVelocity(Axis::Forward * craft.item->maxSpeed / 3.6f);
        }
    });
    // The wall stands from the field at 20 up to 100, with the held height of 60 at its middle.
    AddBlock(wolf, {Middle, 60, 0}, {1400, 80, 0.4f});
    Hold({.cyclic = {0, 1}});
    world.RunFor(4s);
    ForEach([](const Craft& craft) { EXPECT_LT(craft.Root().Position().z, 0); });
}

TEST_F(Flight, EntersNoHillsideAtTopSpeed) {
    constexpr LayerMask Land = MaskOf(Kestrum::Morvask2::GameLayers::TERRAIN);
    // The ray starts at 500 whatever the height of the place, so it finds the surface above a
    // craft that has sunk into a hill. Where there is no land the result is -Infinity, which can
    // never raise deepest.
    const auto groundBelow = [](Vec3 place) {
        const auto ground = Physics::Raycast({{place.x, 500, place.z}, -Axis::Up}, 600, {.layers = Land});
        return ground ? ground->point.y : -Infinity;
    };
    StartEngines();
    wolf.Inside([&] {
        for (Craft& craft : crafts) {
            const Vec3 place(60.0f * static_cast<float>(craft.item->id - 4), 0, 350);
            craft.Root().SetPose(place + Axis::Up * (groundBelow(place) + 12), Quat());
            craft.Body().SetVelocity(Axis::Forward * craft.item->maxSpeed / 3.6f);
            // Read after SetPose, so it is the height at the start. Holding it keeps the craft
            // from following the land as it rises.
            craft.heldHeight = craft.Height();
        }
    });
    Hold({.cyclic = {0, 1}});
    std::vector<float> deepest(crafts.size());
    Watch(8, [&](Craft& craft, std::size_t index, float) {
        deepest[index] = std::max(deepest[index], groundBelow(craft.Root().Position()) - craft.Height());
    });
    for (std::size_t index = 0; index < crafts.size(); ++index) {
        SCOPED_TRACE(crafts[index].Name());
        EXPECT_LT(deepest[index], 1);
    }
}

TEST_F(Flight, IsTheSameAtAnyFrameRate) {
    constexpr std::array Rates{30, 144};
    std::array<std::vector<Vec3>, 2> flown;
    std::array<std::vector<float>, 2> fallen;
    StartEngines();
    for (std::size_t run = 0; run < Rates.size(); ++run) {
        world.frameTime = FromSeconds(1.0 / Rates[run]);
        HangAt(60, -1200);
        // HangAt resets only pose, speeds and controls; these 2 s at the new frame rate let other
        // flight state settle before the second HangAt restores the exact start.
        world.RunFor(2s);
        HangAt(60, -1200);
        Hold({.cyclic = {0, 1}});
        world.RunFor(8s);
        Hold({.cyclic = {0.4f, 0.6f}, .pedal = 0.3f});
        world.RunFor(6s);
        Hold({.cyclic = {0, -0.5f}});
        world.RunFor(6s);
        ForEach([&](const Craft& craft) {
            // Taken relative to the craft's own start, so that the lengths below are distances
            // flown and not positions in the world.
            flown[run].push_back(craft.Root().Position() - PlaceOf(*craft.item, {0, 60, -1200}));
        });

        HangAt(170);
        for (Craft& craft : crafts) {
            craft.heldHeight.reset();
        }
        wolf.Inside([&] {
            for (const Craft& craft : crafts) {
                // Turned over after HangAt, which sets them upright. With the height hold off they
                // drop for 3 s from 150 m above the field.
                craft.Root().SetRotation(Euler(0, 0, 180));
            }
        });
        world.RunFor(3s);
        ForEach([&](const Craft& craft) { fallen[run].push_back(170 - craft.Height()); });
    }
    for (std::size_t index = 0; index < crafts.size(); ++index) {
        SCOPED_TRACE(crafts[index].Name());
        // The minimum distances keep two runs that hardly moved from passing as equal. The
        // tolerance grows with the way covered: 20 m for 1000 m flown, 0.8 m for a fall of 40 m.
        EXPECT_GT(glm::length(flown[0][index]), 200);
        EXPECT_LT(glm::distance(flown[0][index], flown[1][index]), 0.02f * glm::length(flown[0][index]));
        EXPECT_GT(fallen[0][index], 5);
        EXPECT_NEAR(fallen[0][index], fallen[1][index], 0.02f * fallen[0][index]);
    }
}

}  // namespace
}  // namespace Testing
