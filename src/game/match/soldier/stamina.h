#pragma once

namespace Kestrum::Morvask2::Player {

/// How long a soldier can run.
struct Stamina {
    static constexpr float Full = 100;

    /// Sets what running costs under a load of that many kilograms.
    void ConfigStaminaValues(float characterWeight);

    void Advance(bool running, bool moving, float seconds);

    float value = Full;
    float calculatedTireValue = 0;  ///< points that a second of running costs
    bool tired = false;             ///< From running dry until a good part has come back. A tired soldier cannot run.
};

}  // namespace Kestrum::Morvask2::Player
