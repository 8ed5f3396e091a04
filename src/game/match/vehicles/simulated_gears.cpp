/*
 * Turns the speed of the wheels into a gear and engine revs, without keeping any state between
 * calls.
 */
#include "game/match/vehicles/simulated_gears.h"

#include <algorithm>
#include <cmath>

namespace Kestrum::Morvask2::Vehicle {

SimulatedGear SimulatedGear::At(float wheelsRpm) {
    constexpr float Standing = 1;  // rpm of the wheels
    constexpr float GearDownRpm = 2500;
    constexpr float GearUpRpm = 5000;
    constexpr float First = GearUpRpm - IdleRpm;      // the range of the first gear
    constexpr float Other = GearUpRpm - GearDownRpm;  // the range of each later gear
    const float driven = std::abs(wheelsRpm) * EngineToWheels;
    int gear = 1;
    float engineRpm = IdleRpm + driven;
    if (std::abs(wheelsRpm) < Standing) {
        gear = 0;
    } else if (wheelsRpm < 0) {
        gear = -1;
    } else if (driven >= First) {
        // At 700 rpm of the wheels, `driven` is 11200. Less 4400 for the first gear, 6800 remain,
        // which is 2 shifts: fourth gear at 2500 + 6800 - 5000 = 4300 rpm. In the top gear the
        // revs rise until `MaxRpm` caps them.
        const int shifts = std::min(static_cast<int>((driven - First) / Other), Count - 2);
        gear = shifts + 2;
        engineRpm = GearDownRpm + driven - First - Other * static_cast<float>(shifts);
    }
    return {gear, std::min(engineRpm, MaxRpm)};
}

}  // namespace Kestrum::Morvask2::Vehicle
