#include "game/match/vehicles/simulated_gears.h"

#include <gtest/gtest.h>

namespace Testing {
namespace {

using Kestrum::Morvask2::Vehicle::SimulatedGear;
using Kestrum::Morvask2::Vehicle::WheelsToEngineRatio;

TEST(SimulatedGears, FollowTheWheels) {
    struct Case {
        float driven;  // rpm of the wheels, geared up
        int gear;
        float rpm;
    };
    for (const Case& wanted :
         {Case{0, 0, 600}, Case{1600, 1, 2200}, Case{9000, 3, 4600}, Case{20'000, 5, 6000}, Case{-1600, -1, 2200}}) {
        const SimulatedGear sounds = SimulatedGear::At(wanted.driven / WheelsToEngineRatio);
        EXPECT_EQ(sounds.gear, wanted.gear) << wanted.driven;
        EXPECT_NEAR(sounds.rpm, wanted.rpm, 0.1f) << wanted.driven;
    }
}

}  // namespace
}  // namespace Testing
