#pragma once

namespace Kestrum::Morvask2::Vehicle {

/// The gear that an engine sounds to be in, and the revs that belong to it. Nothing else in the game has gears.
struct SimulatedGear {
    static constexpr float IdleRpm = 600;
    static constexpr float MaxRpm = 6000;
    static constexpr float EngineToWheels = 16;  ///< turns of the engine for one of the wheels, in the first gear
    static constexpr int Count = 5;

    /// `wheelsRpm` is the mean of the wheels, and negative backwards.
    static SimulatedGear At(float wheelsRpm);

    int gear = 0;  ///< -1 reverse, 0 neutral, then 1 to `Count`
    float engineRpm = IdleRpm;
};

}  // namespace Kestrum::Morvask2::Vehicle
