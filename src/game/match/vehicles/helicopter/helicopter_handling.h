#pragma once

#include "engine/core/result.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Vehicle::Helicopter {

/// How all helicopters fly, from data/helicopter_handling.json. Forces are given for each kilogram, so the mass makes
/// no difference, and helicopters differ only in their top speed.
struct HelicopterHandling {
    float mainRotorPower = 30;    ///< m/s² of lift at full collective, at sea level
    float effectiveHeight = 300;  ///< m above sea level at which the lift has faded to nothing
    float tailRotorPower = 1;     ///< rad/s² for a full pedal
    float cylicsForce = 1;        ///< rad/s² for a full stick
    float cylicsTorque = 0.1f;    ///< how fast the force of a held stick grows (1/s)
    float cylicsDeadHeight = 6;   ///< height above the ground (m); below it, the stick is weaker
    float autoLevelForce = 2;     ///< rad/s² that turn a hull upright when it lies on its side
    float drag = 3;               ///< 1/s
    float angularDrag = 1;        ///< 1/s

    /// Returns the push along the ground, in m/s² for each unit of tilt, that gives a helicopter the speed `topSpeed`
    /// (km/h) while the stick is held forward.
    float PushFor(float topSpeed) const;

    static Result<HelicopterHandling> Load();
};

}  // namespace Kestrum::Morvask2::Vehicle::Helicopter
