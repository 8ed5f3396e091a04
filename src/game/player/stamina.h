#pragma once

namespace Kestrum::Morvask2::Player {

/// How long a soldier can run.
struct Stamina {
    static constexpr float Full = 100;

    /// Points a second that running costs under a load of that many kilograms.
    static float DrainFor(float weight);

    void Advance(bool running, bool moving, float seconds);

    float value = Full;
    float drain = 0;     ///< points a second
    bool tired = false;  ///< From running dry until a good part has come back. A tired soldier cannot run.
};

}  // namespace Kestrum::Morvask2::Player
