#pragma once

namespace Kestrum::Morvask2::Player {

/// How long a soldier can run.
struct Stamina {
    static constexpr float Full = 100;

    /// Sets how fast running tires a soldier who carries that many kilograms.
    void ConfigStaminaValues(float characterWeight);

    void Advance(bool running, bool moving, float seconds);

    float value = Full;
    float calculatedTireValue = 0;  ///< points lost in a second of running
    bool tired = false;             ///< He has used up his stamina, and can't run until enough of it is back.
};

}  // namespace Kestrum::Morvask2::Player
