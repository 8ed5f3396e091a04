#pragma once

#include <span>

#include "content/models/vehicles/blueprint.h"
#include "engine/mesh/image.h"

/// What a driver or a pilot reads, and the boards that it is fitted to.
namespace Content::Vehicles {

enum class Instrument {
    Horizon,
    Compass,
    Speed,
    Map,
    Revolutions,
    Altitude,
    Engine,
    Fuel,
    Temperature,
    Radio,
    Warnings,
    Switches,
    Systems
};

/// Where an instrument sits on its board, as seen by whoever reads it.
struct Fitting {
    Instrument instrument = Instrument::Speed;
    Vec2 center{0};       ///< m from the board's middle
    float height = 0.1f;  ///< m
};

/// All instruments beside each other: marks and needles on a clear ground.
inline constexpr glm::ivec2 InstrumentPixels{512, 256};
Image PaintInstruments();

/// Fits instruments to a board whose -z looks at whoever reads them.
void Fit(Blueprint& vehicle, const Pose& board, std::span<const Fitting> fittings);

/// What a driver has before him.
enum class Dashboard {
    Car,
    Truck,
    Armoured,
    Open  ///< only the instruments, on a bracket
};

/// Adds a dashboard from wall to wall. `glass` is (z, y) of the windscreen's lower edge, where it ends. Its
/// instruments lie at the lower edge of the driver's view.
void AddDashboard(Blueprint& vehicle, const SeatPlace& driver, Dashboard kind, float halfWidth, Vec2 glass);

}  // namespace Content::Vehicles
