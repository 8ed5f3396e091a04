#pragma once

namespace Kestrum::Morvask2::Vehicle {

/// The gear that an engine sounds to be in, and the speed that it then turns at.
struct SimulatedGear {
    int gear = 0;   ///< -1 reverse, 0 neutral, then 1 and up
    float rpm = 0;  ///< of the engine

    static SimulatedGear At(float wheelsRpm);
};

inline constexpr float IdleRpm = 600;
inline constexpr float MaxRpm = 6000;
inline constexpr int Gears = 5;
inline constexpr float WheelsToEngineRatio = 16;

}  // namespace Kestrum::Morvask2::Vehicle
