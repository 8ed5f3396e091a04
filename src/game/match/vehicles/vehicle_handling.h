#pragma once

#include "engine/core/result.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Item {
struct VehicleItem;
}

namespace Kestrum::Morvask2::Vehicle {

/// How a family of vehicles drives, from data/vehicle_handling.json. Forces are for each kilogram. Mass and top speed
/// are in the catalogue.
struct VehicleHandling {
    float acceleration = 5;   ///< m/s² from rest
    float power = 50;         ///< W/kg, which limits the pull of a moving vehicle
    float braking = 8;        ///< m/s²
    float coasting = 0.5f;    ///< deceleration while no pedal is pressed (m/s²)
    float reverseSpeed = 25;  ///< km/h
    float grip = 6;           ///< greatest sideways acceleration from steering (m/s²)
    float fullLock = 36;      ///< degrees that the front wheels turn
    float turnRate = 50;      ///< degrees/s at which a tracked vehicle turns on the spot
    float suspensionHertz = 1.6f;
    float suspensionDamping = 0.45f;  ///< share of the critical damping
    float travel = 0.3f;              ///< m

    /// Returns the acceleration that the engine gives at a speed, in m/s². It is 0 from `limit` on. Both speeds are in
    /// m/s.
    float PullAt(float speed, float limit) const;

    static Result<VehicleHandling> Load(const Item::VehicleItem& vehicle);
};

}  // namespace Kestrum::Morvask2::Vehicle
