/*
 * Holds a simulated gearbox to a table of wheel speeds, giving the gear and engine speed expected
 * at each, including the shift points and the limits at both ends.
 */
#include "game/match/vehicles/simulated_gears.h"

#include <gtest/gtest.h>

namespace Testing {
namespace {

using Kestrum::Morvask2::Vehicle::SimulatedGear;

TEST(SimulatedGears, FollowTheWheels) {
    struct Case {
        const char* what;
        float wheelsRpm;
        int gear;
        float engineRpm;
    };
    // The rows fit 16 engine turns to a wheel turn: 600 + 16 * 100 = 2200 in first, and 2500 + 16
    // * (431 - 275) = 4996 in second. An upshift falls back to 2500, and 6000 is the ceiling in
    // both directions.
    const Case cases[] = {
        {"standing", 0, 0, 600},
        {"as good as standing, backwards", -0.5f, 0, 608},
        {"backwards", -100, -1, 2200},
        {"backwards as fast as it turns", -1000, -1, 6000},
        {"rolling off", 100, 1, 2200},
        {"at the end of the first gear", 274, 1, 4984},
        {"into the second", 275, 2, 2500},
        {"at the end of the second", 431, 2, 4996},
        {"into the third", 431.25f, 3, 2500},
        {"in the last gear", 800, 5, 3400},
        {"beyond the last shift there is no sixth", 900, 5, 5000},
        {"as fast as it turns", 1500, 5, 6000},
    };
    for (const Case& each : cases) {
        const SimulatedGear found = SimulatedGear::At(each.wheelsRpm);
        EXPECT_EQ(found.gear, each.gear) << each.what;
        EXPECT_NEAR(found.engineRpm, each.engineRpm, 0.5f) << each.what;
    }
}

}  // namespace
}  // namespace Testing
