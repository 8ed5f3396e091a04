#pragma once

#include <span>

#include "content/models/vehicles/blueprint.h"
#include "engine/mesh/image.h"

/// The instruments of drivers and pilots, and the boards that hold them.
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

/// Where an instrument sits on its board, as the driver or pilot sees it.
struct Fitting {
    Instrument instrument = Instrument::Speed;
    Vec2 center{0};       ///< m from the board's middle
    float height = 0.1f;  ///< m
};

/// Size of the texture that holds all instruments side by side, as marks and needles on a transparent ground.
inline constexpr glm::ivec2 InstrumentPixels{512, 256};
Image PaintInstruments();

/// Fits instruments to a board whose -z looks at the driver or pilot.
void Fit(Blueprint& vehicle, const Pose& board, std::span<const Fitting> fittings);

enum class Dashboard {
    Car,
    Truck,
    Armoured,
    Open  ///< only the instruments, on a bracket
};

/// Adds a dashboard from wall to wall, with its instruments at the lower edge of the driver's view. `glass` is (z, y)
/// of the windscreen's lower edge, where the dashboard ends.
void AddDashboard(Blueprint& vehicle, const SeatPlace& driver, Dashboard kind, float halfWidth, Vec2 glass);

}  // namespace Content::Vehicles
