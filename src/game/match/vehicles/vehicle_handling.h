#pragma once

#include "engine/core/result.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Item {
struct VehicleItem;
}

namespace Kestrum::Morvask2::Vehicle {

/// How a family of vehicles drives, from data/vehicle_handling.json. Forces are for each kilogram. Mass and top speed
/// are the catalogue's, and everything that wheels need follows from the three.
struct VehicleHandling {
    float acceleration = 5;   ///< m/s² from rest
    float power = 50;         ///< W/kg, which limits the pull once it rolls
    float braking = 8;        ///< m/s²
    float coasting = 0.5f;    ///< m/s² that it loses while no pedal is pressed
    float reverseSpeed = 25;  ///< km/h
    float grip = 6;           ///< m/s²: no bend that the controls ask for needs more
    float fullLock = 36;      ///< degrees that the front wheels turn
    float turnRate = 50;      ///< degrees in a second that tracks turn it on the spot
    float suspensionHertz = 1.6f;
    float suspensionDamping = 0.45f;  ///< share of the critical
    float travel = 0.3f;              ///< m

    /// m/s² that the engine gives at a speed, which it never drives beyond `limit`. Both are in m/s.
    float PullAt(float speed, float limit) const;

    static Result<VehicleHandling> Load(const Item::VehicleItem& vehicle);
};

}  // namespace Kestrum::Morvask2::Vehicle
