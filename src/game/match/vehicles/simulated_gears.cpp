#include "game/match/vehicles/simulated_gears.h"

#include <algorithm>
#include <cmath>

namespace Kestrum::Morvask2::Vehicle {

SimulatedGear SimulatedGear::At(float wheelsRpm) {
    constexpr float GearDownRpm = 2500;
    constexpr float GearUpRpm = 5000;
    constexpr float First = GearUpRpm - IdleRpm;      // rpm that the first gear covers
    constexpr float Other = GearUpRpm - GearDownRpm;  // and each later one
    const float driven = wheelsRpm * WheelsToEngineRatio;
    if (std::abs(wheelsRpm) < 1 || driven < 0) {
        return {std::abs(wheelsRpm) < 1 ? 0 : -1, std::min(std::abs(driven) + IdleRpm, MaxRpm)};
    }
    if (driven < First) {
        return {1, driven + IdleRpm};
    }
    const int shifts = std::min(static_cast<int>((driven - First) / Other), Gears - 2);
    const float rpm = GearDownRpm + driven - First - Other * static_cast<float>(shifts);
    return {shifts + 2, std::min(rpm, MaxRpm)};
}

}  // namespace Kestrum::Morvask2::Vehicle
