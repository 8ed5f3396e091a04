#pragma once

#include "engine/core/result.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Vehicle::Helicopter {

/// How all helicopters fly, from data/helicopter_handling.json. Everything is for each kilogram, so they differ only in
/// their top speed.
struct HelicopterHandling {
    float mainRotorPower = 30;    ///< m/s² of lift at full collective, at sea level
    float effectiveHeight = 300;  ///< m above sea level at which the lift has faded to nothing
    float tailRotorPower = 1;     ///< rad/s² for a full pedal
    float cylicsForce = 1;        ///< rad/s² for a full stick
    float cylicsTorque = 0.1f;    ///< share by which a held stick gains force in a second
    float cylicsDeadHeight = 6;   ///< m above the ground below which the stick is weaker
    float autoLevelForce = 2;     ///< rad/s² that right a hull lying on its side
    float drag = 3;               ///< 1/s
    float angularDrag = 1;        ///< 1/s

    /// m/s² along the ground for each unit of tilt, at which a stick held forward ends in that speed, in km/h.
    float PushFor(float topSpeed) const;

    static Result<HelicopterHandling> Load();
};

}  // namespace Kestrum::Morvask2::Vehicle::Helicopter
