/*
 * Paints the faces of the instruments into one shared texture and builds the boards that show them
 * in a vehicle. CellsOf ties the two halves together: a painter draws in the cells it names and
 * Fit maps a plate to the same cells, so a change there moves both. Painters work in shares of
 * their picture, from 0 to 1 with y running down, from the back layer to the front, and a colour
 * stays in force until the next Use. AddDashboard derives the height of the dials from the
 * driver's eyes, fits a cluster under a hood and, unless the kind is Open, adds a board from wall
 * to wall.
 */
#include "content/models/vehicles/instruments.h"

#include <cmath>

#include "content/models/vehicles/parts.h"
#include "engine/mesh/painter.h"

namespace Content::Vehicles {
namespace {

// With 512 by 256 pixels for 8 by 4 cells, a cell is 64 pixels square, and an instrument of 2 by 2
// cells gets 128 by 128.
constexpr glm::ivec2 SheetCells{8, 4};

/// The cells of the texture that an instrument occupies.
struct Cells {
    glm::ivec2 corner;
    glm::ivec2 size;
    // Decides the shape of the dark backing that Fit puts behind the picture: an ellipse or a full
    // rectangle. The painters don't read it.
    bool isRound = true;
};

// Each corner must be a multiple of its size, because PainterOf divides one by the other in whole
// numbers. The blocks fill all 32 cells without overlap, so one more instrument needs a larger
// sheet or smaller neighbours. The default case serves Systems, and an enumerator without a case
// of its own would land on those cells too.
Cells CellsOf(Instrument instrument) {
    switch (instrument) {
        case Instrument::Horizon: return {{0, 0}, {2, 2}};
        case Instrument::Compass: return {{2, 0}, {2, 2}};
        case Instrument::Speed: return {{4, 0}, {2, 2}};
        case Instrument::Map: return {{6, 0}, {2, 2}, false};
        case Instrument::Revolutions: return {{0, 2}, {2, 2}};
        case Instrument::Altitude: return {{2, 2}, {1, 1}};
        case Instrument::Engine: return {{3, 2}, {1, 1}};
        case Instrument::Fuel: return {{2, 3}, {1, 1}};
        case Instrument::Temperature: return {{3, 3}, {1, 1}};
        case Instrument::Radio: return {{4, 2}, {2, 1}, false};
        case Instrument::Warnings: return {{6, 2}, {2, 1}, false};
        case Instrument::Switches: return {{4, 3}, {2, 1}, false};
        default: return {{6, 3}, {2, 1}, false};
    }
}

// Treats the sheet as a grid of blocks as large as this instrument and counts them row by row. For
// Radio, the size {2, 1} gives a grid of 4 by 4 and the corner {4, 2} gives place {2, 2}, hence
// block 2 * 4 + 2 = 10.
Painter PainterOf(Image& sheet, Instrument instrument) {
    const Cells cells = CellsOf(instrument);
    const glm::ivec2 grid = SheetCells / cells.size;
    const glm::ivec2 place = cells.corner / cells.size;
    return Painter(sheet).Cell(place.y * grid.x + place.x, grid.x, grid.y);
}

constexpr Color Mark = Color::Hex(0xE4E6DC);
constexpr Color Faint = Color::Hex(0x8C948E);
constexpr Color Amber = Color::Hex(0xF0A63A);
constexpr Color Red = Color::Hex(0xD8483A);
constexpr Color Green = Color::Hex(0x86C070);
constexpr Color Heaven = Color::Hex(0x4A88B8);
constexpr Color Earth = Color::Hex(0x87603C);
constexpr Color Lit = Color::Hex(0x3E7A6A, 0.5f);  ///< background of a screen, dimmer than what it shows
constexpr Color Casing = Color::Hex(0x6E7674, 0.45f);
constexpr Color Plastic = Plain(0x1D1B17);  ///< of a car's dashboard
constexpr Color Olive = Plain(0x2F2F20);    ///< the paint of an armoured dashboard
constexpr Color Hood = Plain(0x1E1913);

/// A point on a round face. Angles run clockwise from 0 degrees, which is up.
Vec2 Around(float degrees, float radius) {
    // The cosine is negated because y runs down in a picture: 0 degrees gives (0.5, 0.5 - radius),
    // and 90 degrees gives (0.5 + radius, 0.5), on the right.
    return Vec2(0.5f) + radius * Vec2(std::sin(Radians(degrees)), -std::cos(Radians(degrees)));
}

// Draws in the colour that the caller chose last, so Use has to come first.
void DrawArc(Painter& face, float from, float to, float radius, float width) {
    constexpr float Step = 12;  // degrees
    std::vector<Vec2> points;
    // Rounds down, so a piece can span more than 12 degrees but stays below 24: an arc of 30
    // degrees becomes two pieces of 15. The minimum of one keeps short arcs visible and prevents a
    // division by zero below.
    const int pieces = std::max(static_cast<int>(std::abs(to - from) / Step), 1);
    for (int piece = 0; piece <= pieces; ++piece) {
        points.push_back(Around(Lerp(from, to, static_cast<float>(piece) / static_cast<float>(pieces)), radius));
    }
    face.Line(points, width);
}

/// Draws a scale of `count` steps from one angle to another. Every `longEvery`th mark is longer.
void DrawScale(Painter& face, float from, float to, int count, int longEvery) {
    face.Use(Mark);
    // Both ends get a mark, which makes count + 1 of them. Neither `count` nor `longEvery` may be
    // zero, as both are divisors. The outer ends line up at 0.41, and long marks grow towards the
    // centre.
    for (int mark = 0; mark <= count; ++mark) {
        const float angle = Lerp(from, to, static_cast<float>(mark) / static_cast<float>(count));
        const bool isLong = mark % longEvery == 0;
        face.Line({Around(angle, isLong ? 0.31f : 0.36f), Around(angle, 0.41f)}, isLong ? 0.034f : 0.018f);
    }
}

// The needle starts 0.07 behind the centre, on the side opposite to its angle, and the hub covers
// the pivot. It picks its own colours and leaves Faint in force.
void DrawNeedle(Painter& face, float angle, float length, float width = 0.045f) {
    face.Use(Mark).Line({Around(angle + 180, 0.07f), Around(angle, length)}, width).Use(Faint).Disc(Vec2(0.5f), 0.055f);
}

void DrawRim(Painter& face) {
    face.Use(Color::Hex(0x5F6664)).Ring(Vec2(0.5f), 0.465f, 0.045f);
}

void PaintHorizon(Painter face) {
    constexpr float Bank = 0.06f;  // difference in height between the ends of the horizon
    face.Use(Heaven).Disc(Vec2(0.5f), 0.4f);
    face.Use(Earth).Figure({{0, 0}, {1, 1}}, [](Vec2 at) {
        // Negative below the tilted horizon, since y grows downwards. The larger of this and the
        // distance to the disc's edge is negative only where both are, which cuts the ground to
        // the round face. At (0.5, 0.6) the values are -0.08 and -0.3, so the point is ground.
        const float below = 0.52f + Bank * (at.x - 0.5f) - at.y;
        return std::max(glm::distance(at, Vec2(0.5f)) - 0.4f, below);
    });
    face.Use(Mark).Line({{0.11f, 0.5f}, {0.89f, 0.54f}}, 0.014f);
    for (const float rung : {-0.2f, -0.1f, 0.1f, 0.2f}) {
        // The outer rungs, 0.2 from the horizon, are nearly twice as wide as the inner ones at
        // 0.1.
        const float half = std::abs(rung) > 0.15f ? 0.11f : 0.06f;
        face.Line({{0.5f - half, 0.52f + rung}, {0.5f + half, 0.525f + rung}}, 0.012f);
    }
    face.Use(Amber).Line({{0.22f, 0.5f}, {0.4f, 0.5f}, {0.45f, 0.55f}}, 0.032f);
    face.Line({{0.78f, 0.5f}, {0.6f, 0.5f}, {0.55f, 0.55f}}, 0.032f).Disc(Vec2(0.5f), 0.024f);
    DrawRim(face);
}

void PaintCompass(Painter face) {
    // 23 steps over 345 degrees put a mark at every 15, with a long one at each quarter. The scale
    // stops short of 360 because that mark would fall on the one at 0.
    DrawScale(face, 0, 345, 23, 6);
    for (const float quarter : {0.0f, 90.0f, 180.0f, 270.0f}) {
        face.Use(quarter == 0 ? Amber : Mark);
        // The tip lies farther out than the two base points, so each triangle points at the rim.
        // The amber one marks 0 degrees.
        face.Polygon({Around(quarter, 0.29f), Around(quarter - 15, 0.2f), Around(quarter + 15, 0.2f)});
    }
    // The craft seen from above, and the course that is set.
    face.Use(Green).Line({Around(38, 0.4f), Around(38, 0.22f)}, 0.04f);
    face.Use(Mark).Line({{0.5f, 0.38f}, {0.5f, 0.62f}}, 0.03f).Line({{0.42f, 0.48f}, {0.58f, 0.48f}}, 0.026f);
    face.Line({{0.46f, 0.61f}, {0.54f, 0.61f}}, 0.02f);
    DrawRim(face);
}

void PaintSpeed(Painter face) {
    face.Use(Green);
    // At a radius of 0.435 the coloured arcs run just outside the marks, which end at 0.41.
    // DrawScale switches to Mark, so each arc needs its colour set before it.
    DrawArc(face, -60, 60, 0.435f, 0.02f);
    face.Use(Red);
    DrawArc(face, 105, 135, 0.435f, 0.02f);
    DrawScale(face, -135, 135, 24, 4);
    face.Use(Color::Hex(0x3A403E)).Rectangle({0.38f, 0.64f}, {0.62f, 0.73f}, 0.02f);
    face.Use(Mark);
    for (int digit = 0; digit < 4; ++digit) {
        const float x = 0.41f + 0.06f * static_cast<float>(digit);
        face.Line({{x, 0.665f}, {x, 0.705f}}, 0.02f);
    }
    face.Use(Faint).Disc(Vec2(0.5f), 0.055f);  // the needle's hub; the needle itself is a SpeedNeedle
    DrawRim(face);
}

void PaintRevolutions(Painter face) {
    face.Use(Red);
    // The red range starts on a mark: 16 steps over 240 degrees are 15 each, and the 13th step
    // from -120 is 75. It is painted before the scale so that the marks stay on top.
    DrawArc(face, 75, 120, 0.42f, 0.05f);
    DrawScale(face, -120, 120, 16, 2);
    face.Use(Amber).Rectangle({0.4f, 0.68f}, {0.47f, 0.73f}, 0.01f);
    face.Use(Green).Rectangle({0.53f, 0.68f}, {0.6f, 0.73f}, 0.01f);
    DrawNeedle(face, -78, 0.36f);
    DrawRim(face);
}

/// A lit map: contours, a road, the vehicle's own position, and the keys along the frame.
void PaintMap(Painter screen) {
    screen.Use(Casing).Rectangle({0.02f, 0.02f}, {0.98f, 0.98f}, 0.05f);
    screen.Use(Faint);
    for (int key = 0; key < 5; ++key) {
        // Five keys centred on 0.2 to 0.8, drawn along all four edges in one pass. They end at
        // 0.075 from the edge, clear of the screen that starts at 0.11.
        const float at = 0.2f + 0.15f * static_cast<float>(key);
        screen.Rectangle({at - 0.04f, 0.035f}, {at + 0.04f, 0.075f})
            .Rectangle({at - 0.04f, 0.925f}, {at + 0.04f, 0.965f});
        screen.Rectangle({0.035f, at - 0.04f}, {0.075f, at + 0.04f})
            .Rectangle({0.925f, at - 0.04f}, {0.965f, at + 0.04f});
    }
    screen.Use(Lit).Rectangle({0.11f, 0.11f}, {0.89f, 0.89f}, 0.02f);
    screen.Use(Color::Hex(0x3F7A62));
    for (const float size : {0.08f, 0.15f, 0.22f}) {
        screen.Ring({0.34f, 0.36f}, size, 0.012f);
    }
    screen.Line({{0.12f, 0.74f}, {0.3f, 0.68f}, {0.5f, 0.78f}, {0.88f, 0.7f}}, 0.012f);
    screen.Use(Color::Hex(0xC8D8B0)).Line({{0.2f, 0.88f}, {0.46f, 0.6f}, {0.62f, 0.52f}, {0.72f, 0.12f}}, 0.022f);
    screen.Use(Amber).Polygon({{0.54f, 0.46f}, {0.49f, 0.6f}, {0.54f, 0.57f}, {0.59f, 0.6f}});
    screen.Use(Red).Rectangle({0.73f, 0.26f}, {0.79f, 0.32f});
}

void PaintAltitude(Painter face) {
    // Ten marks, 36 degrees apart, divide the full circle. The last one stands at 324, as 360
    // would repeat the first, and with `longEvery` at 1 all are long.
    DrawScale(face, 0, 324, 9, 1);
    DrawNeedle(face, 70, 0.2f, 0.09f);
    DrawNeedle(face, 205, 0.36f, 0.05f);
    DrawRim(face);
}

void PaintEngine(Painter face) {
    face.Use(Green);
    DrawArc(face, -110, 60, 0.39f, 0.07f);
    face.Use(Red);
    DrawArc(face, 75, 110, 0.39f, 0.07f);
    DrawNeedle(face, 30, 0.34f, 0.07f);
    face.Use(Mark).Rectangle({0.34f, 0.68f}, {0.66f, 0.8f});
    DrawRim(face);
}

void PaintFuel(Painter face) {
    face.Use(Red);
    DrawArc(face, -60, -42, 0.36f, 0.09f);
    face.Use(Mark);
    DrawArc(face, -30, 60, 0.36f, 0.05f);
    DrawNeedle(face, 34, 0.32f, 0.07f);
    DrawRim(face);
}

void PaintTemperature(Painter face) {
    face.Use(Heaven);
    DrawArc(face, -60, -25, 0.36f, 0.07f);
    face.Use(Mark);
    DrawArc(face, -15, 25, 0.36f, 0.05f);
    face.Use(Red);
    DrawArc(face, 38, 60, 0.36f, 0.09f);
    DrawNeedle(face, -8, 0.32f, 0.07f);
    DrawRim(face);
}

void PaintRadio(Painter face) {
    face.Use(Casing).Rectangle({0.01f, 0.03f}, {0.99f, 0.97f}, 0.03f);
    face.Use(Lit).Rectangle({0.24f, 0.14f}, {0.76f, 0.52f}, 0.01f);
    face.Use(Amber);
    for (int digit = 0; digit < 5; ++digit) {
        const float x = 0.31f + 0.085f * static_cast<float>(digit);
        face.Rectangle({x, 0.22f}, {x + 0.05f, 0.44f});
    }
    face.Use(Faint);
    for (int key = 0; key < 5; ++key) {
        const float x = 0.25f + 0.105f * static_cast<float>(key);
        face.Rectangle({x, 0.66f}, {x + 0.08f, 0.84f}, 0.01f);
    }
    for (const float x : {0.06f, 0.82f}) {
        face.Use(Faint).Rectangle({x, 0.28f}, {x + 0.12f, 0.7f}, 0.05f);
        face.Use(Mark).Rectangle({x + 0.05f, 0.3f}, {x + 0.07f, 0.46f});
    }
}

void PaintWarnings(Painter panel) {
    constexpr std::array Lamps{Green, Amber, Faint, Green, Faint, Red, Faint, Amber, Green, Faint, Faint, Green};
    for (std::size_t lamp = 0; lamp < Lamps.size(); ++lamp) {
        // Two rows of six: lamp 7 falls in column 1 of the lower row, at (0.19, 0.55). The row
        // test and the remainder both rely on six lamps in a row.
        const Vec2 corner(0.03f + 0.16f * static_cast<float>(lamp % 6), lamp < 6 ? 0.1f : 0.55f);
        panel.Use(Lamps[lamp].Shaded(0.75f)).Rectangle(corner, corner + Vec2(0.13f, 0.34f), 0.01f);
    }
}

void PaintSwitches(Painter panel) {
    for (int lever = 0; lever < 6; ++lever) {
        const float x = 0.05f + 0.16f * static_cast<float>(lever);
        // Levers 1 and 4 are down and the others up, so that the row looks used.
        const bool isOn = lever % 3 != 1;
        panel.Use(Faint.Shaded(0.7f)).Rectangle({x, 0.2f}, {x + 0.1f, 0.64f}, 0.02f);
        panel.Use(Mark).Rectangle({x + 0.03f, isOn ? 0.1f : 0.42f}, {x + 0.07f, isOn ? 0.46f : 0.76f}, 0.01f);
        panel.Use(Faint).Rectangle({x, 0.84f}, {x + 0.1f, 0.9f});
    }
}

void PaintSystems(Painter screen) {
    constexpr std::array Levels{0.5f, 0.62f, 0.46f, 0.7f, 0.3f};
    screen.Use(Casing).Rectangle({0.01f, 0.03f}, {0.99f, 0.97f}, 0.03f);
    screen.Use(Lit).Rectangle({0.06f, 0.12f}, {0.94f, 0.88f}, 0.01f);
    for (std::size_t bar = 0; bar < Levels.size(); ++bar) {
        const float x = 0.12f + 0.09f * static_cast<float>(bar);
        // Bars stand on 0.8 and grow upwards, so 0.7 reaches up to 0.24. A level above 0.85 would
        // leave the screen, whose upper edge is at 0.12.
        screen.Use(bar == 4 ? Amber : Green).Rectangle({x, 0.8f - Levels[bar] * 0.8f}, {x + 0.05f, 0.8f});
    }
    screen.Use(Color::Hex(0xC8D8B0));
    for (int line = 0; line < 4; ++line) {
        const float y = 0.22f + 0.16f * static_cast<float>(line);
        screen.Rectangle({0.62f, y}, {line % 2 == 0 ? 0.88f : 0.8f, y + 0.06f});
    }
}

/// A hood over a driver's instruments, and the board that holds them. The board's -z points at the driver.
struct Binnacle {
    Pose board;
    Vec2 size;  ///< m, within the hood

    Shape Draw() const {
        constexpr float Wall = 0.014f;     // m
        constexpr float Corner = 0.035f;   // m
        constexpr float Overhang = 0.05f;  // m
        constexpr float Behind = 0.07f;    // m
        // Gives the right half of the opening, widened by `grown` at the side and the top but not
        // at the bottom. Inner and outer outlines therefore end at the same height, and the hood
        // stays open below.
        const auto arch = [&](float grown) {
            const Vec2 half = size / 2.0f + grown;
            return Outline{{half.x, -size.y / 2}, {half.x, half.y - Corner}, {half.x - Corner, half.y}};
        };
        Outline hood = Symmetric(arch(Wall));
        const Outline inner = Symmetric(arch(0));
        // The inner outline is appended backwards, so that the two join into one closed band as
        // thick as the wall. In the same direction the outline would cross itself.
        hood.insert(hood.end(), inner.rbegin(), inner.rend());
        // The band is 0.12 m deep. Moving its middle by 0.01 makes it reach from -0.05, towards
        // the driver, to 0.07 behind the board, which itself lies at z = 0.
        Shape shape = Extrude(hood, Along::Z, Overhang + Behind).Move({0, 0, (Behind - Overhang) / 2}).Paint(Hood);
        shape.Add(Facing(Polygon(Section(inner, Along::Z, {})), -Axis::Forward).Paint(Plain(0x2E2D28)));
        return shape.Apply(Compose(board.position, board.rotation));
    }
};

/// A rectangular hole with louvres, which looks along -z.
Shape AirVent(Vec2 center, Vec2 size) {
    constexpr int Louvres = 3;
    Shape vent =
        Facing(Polygon(Section(RectangleOutline(size), Along::Z, {center, -0.002f})), -Axis::Forward).Paint(Grip);
    // Each louvre is centred in its third of the height and fills 40 % of it. In a vent 0.07 m
    // high they are 0.023 m apart, with the first that far below the centre. They lie 4 mm in
    // front of the dark hole.
    const float step = size.y / Louvres;
    const Vec3 first(center.x, center.y - size.y / 2 + step / 2, -0.006f);
    return vent.Add(
        Facing(Polygon(Section(RectangleOutline({size.x * 0.92f, step * 0.4f}), Along::Z, first)), -Axis::Forward)
            .Repeat(Louvres, {0, step, 0})
            .Paint(Hood.Shaded(1.5f)));
}

// The arrays are static because the returned span only points at them; it would dangle if they
// ended with the call. Open shares the cluster of Car. Centres and heights have to fit the hood
// that AddDashboard picks for the same kind.
std::span<const Fitting> ClusterOf(Dashboard kind) {
    static constexpr std::array Car{
        Fitting{Instrument::Speed, {-0.052f, 0}, 0.1f}, Fitting{Instrument::Revolutions, {0.052f, 0}, 0.1f},
        Fitting{Instrument::Fuel, {-0.13f, -0.01f}, 0.052f}, Fitting{Instrument::Temperature, {0.13f, -0.01f}, 0.052f}};
    static constexpr std::array Truck{Fitting{Instrument::Speed, {-0.062f, 0}, 0.112f},
                                      Fitting{Instrument::Revolutions, {0.055f, 0}, 0.112f},
                                      Fitting{Instrument::Fuel, {-0.152f, 0.026f}, 0.05f},
                                      Fitting{Instrument::Temperature, {-0.152f, -0.03f}, 0.05f},
                                      Fitting{Instrument::Engine, {0.145f, 0.026f}, 0.05f},
                                      Fitting{Instrument::Altitude, {0.145f, -0.03f}, 0.05f}};
    static constexpr std::array Armoured{
        Fitting{Instrument::Speed, {0, 0}, 0.086f}, Fitting{Instrument::Engine, {-0.078f, 0.021f}, 0.042f},
        Fitting{Instrument::Temperature, {-0.078f, -0.023f}, 0.042f},
        Fitting{Instrument::Fuel, {0.078f, 0.021f}, 0.042f}, Fitting{Instrument::Altitude, {0.078f, -0.023f}, 0.042f}};
    switch (kind) {
        case Dashboard::Truck: return Truck;
        case Dashboard::Armoured: return Armoured;
        default: return Car;
    }
}

// The outline is in shares of the dial's height with the hub at the origin, so a dial of 0.1 m
// gets a needle that reaches 0.036 m up from the hub.
Shape SpeedNeedle(float height) {
    const Outline outline{{-0.026f, -0.08f}, {0.026f, -0.08f}, {0.015f, 0.36f}, {-0.015f, 0.36f}};
    return Facing(Polygon(Section(outline, Along::Z, {})), -Axis::Forward).Scale(Vec3(height)).Paint(Plain(0xE4E6DC));
}

}  // namespace

Image PaintInstruments() {
    Image sheet(InstrumentPixels.x, InstrumentPixels.y);
    std::ranges::fill(sheet.pixels, Color32::From(Colors::Clear));
    // Keep the array's size equal to the number of entries: a surplus element would hold a null
    // function pointer, which the loop below would call.
    constexpr std::array<std::pair<Instrument, void (*)(Painter)>, 13> Pictures{{
        {Instrument::Horizon, PaintHorizon},
        {Instrument::Compass, PaintCompass},
        {Instrument::Speed, PaintSpeed},
        {Instrument::Map, PaintMap},
        {Instrument::Revolutions, PaintRevolutions},
        {Instrument::Altitude, PaintAltitude},
        {Instrument::Engine, PaintEngine},
        {Instrument::Fuel, PaintFuel},
        {Instrument::Temperature, PaintTemperature},
        {Instrument::Radio, PaintRadio},
        {Instrument::Warnings, PaintWarnings},
        {Instrument::Switches, PaintSwitches},
        {Instrument::Systems, PaintSystems},
    }};
    for (const auto& [instrument, paint] : Pictures) {
        paint(PainterOf(sheet, instrument));
    }
    return sheet;
}

void Fit(Blueprint& vehicle, const Pose& board, std::span<const Fitting> fittings) {
    constexpr float Large = 0.08f;  // m
    const Mat4 place = Compose(board.position, board.rotation);
    for (const Fitting& fitting : fittings) {
        const Cells cells = CellsOf(fitting.instrument);
        // The width follows from the cells, so the picture isn't stretched: a Radio 0.075 m high
        // becomes 0.15 m wide.
        const Vec2 size = fitting.height * Vec2(static_cast<float>(cells.size.x) / static_cast<float>(cells.size.y), 1);
        // Builds a flat plate in the board's own coordinates, raised towards the viewer by `lift`.
        // Backing, picture and speed needle lie at 2, 4 and 6 mm, so that none of them flickers
        // through another.
        const auto plate = [&](const Outline& outline, float lift) {
            return Facing(Polygon(Section(outline, Along::Z, {fitting.center, -lift})), -Axis::Forward);
        };
        const Outline face =
            cells.isRound ? EllipseOutline(size * 0.49f, fitting.height > Large ? 12 : 8) : RectangleOutline(size);
        vehicle.interiorDetails.Add(plate(face, 0.002f).Apply(place).Paint(Shade.Shaded(0.6f)));
        vehicle.dials.Add(plate(RectangleOutline(size), 0.004f)
                              .MapUv([&](Vec3 at) {
                                  // Runs from (0, 0) at the upper left to (1, 1) at the lower
                                  // right; y is flipped because it runs up on the board but down
                                  // in the texture. For Fuel the upper left becomes (2, 3) / (8,
                                  // 4) = (0.25, 0.75). This must happen before the plate is moved
                                  // into the vehicle, since `fitting.center` is in board
                                  // coordinates.
                                  const Vec2 share = (Vec2(at) - fitting.center) / size * Vec2(1, -1) + 0.5f;
                                  return (Vec2(cells.corner) + share * Vec2(cells.size)) / Vec2(SheetCells);
                              })
                              .Apply(place));
        if (fitting.instrument == Instrument::Speed) {
            // The needle's shape stays in its own coordinates, with its pose in the vehicle stored
            // beside it, whereas the plates are moved into place at once.
            vehicle.speedNeedles.push_back(
                {board * Pose{Vec3(fitting.center, -0.006f), Quat()}, SpeedNeedle(fitting.height)});
        }
    }
}

void AddDashboard(Blueprint& vehicle, const SeatPlace& driver, Dashboard kind, float halfWidth, Vec2 glass) {
    constexpr float Ahead = 0.64f;  // from the hips to the instruments (m)
    constexpr float Tilt = 24;      // degrees
    const Vec3 seat = driver.pose.position;
    const Vec2 eyes(seat.z + SeatedBody::Eyes.z + 0.1f, seat.y + SeatedBody::Eyes.y);
    // Keeps the instruments at least 0.1 m behind the windscreen's lower edge when the driver sits
    // far forward.
    const float face = std::min(seat.z + Ahead, glass.x - 0.1f);
    // A driver leans forward and sees the road, with the dials at the lower edge of his view.
    constexpr float Lean = 0.2f;        // m
    constexpr float LowestView = 0.5f;  // m down for each m ahead
    // The line of sight falls 0.5 m per metre, measured from eyes that have moved 0.2 m forward.
    // Instruments 0.1 m farther ahead thus sit 0.05 m lower.
    const float rim = eyes.y - LowestView * (face - eyes.x - Lean);

    // Indexed by the value of Dashboard, so the order must match the enum.
    const std::array sizes{Vec2(0.33f, 0.125f), Vec2(0.37f, 0.13f), Vec2(0.23f, 0.1f), Vec2(0.33f, 0.125f)};
    const Vec2& size = sizes[static_cast<std::size_t>(kind)];
    const Binnacle binnacle{.board{{seat.x, rim - 0.015f - size.y / 2, face}, Euler(Tilt, 0, 0)}, .size = size};
    vehicle.Furnish(binnacle.Draw());
    Fit(vehicle, binnacle.board, ClusterOf(kind));
    // An open vehicle needs no board, so `halfWidth` and the height of `glass` have no effect for
    // it.
    if (kind == Dashboard::Open) {
        return;
    }

    const float top = rim - 0.025f;
    const float back = glass.x + 0.03f;
    const bool isArmoured = kind == Dashboard::Armoured;
    constexpr float FrontTilt = 10;  // how far the board looks up, in degrees
    const Pose front{{0, top - 0.115f, face + 0.02f}, Euler(FrontTilt, 0, 0)};
    // Turns a point on the tilted front into the (z, y) of the side outline. The slab's surface
    // and the fittings thus share one plane, and a change of FrontTilt moves both.
    const auto onFront = [&](float drop, float lift) {
        const Vec3 at = front.Point({0, -drop, -lift});
        return Vec2(at.z, at.y);
    };
    const Outline side{{back, glass.y - 0.015f}, {face + 0.055f, top},         onFront(-0.1f, 0),
                       onFront(0.09f, 0),        {face + 0.085f, top - 0.25f}, {back, top - 0.27f}};
    vehicle.Furnish(Slab(side, 2 * halfWidth).Paint(isArmoured ? Olive : Plastic));

    // A radio or a status screen in the middle, air vents for both seats, and a rail in front of the passenger.
    const std::array<Fitting, 3> middle{
        Fitting{isArmoured ? Instrument::Systems : Instrument::Radio, {0, 0.045f}, 0.075f},
        Fitting{Instrument::Switches, {0, -0.045f}, 0.06f}, Fitting{Instrument::Warnings, {0.17f, -0.045f}, 0.04f}};
    // A Car leaves out the last entry, the warning lamps, so that entry has to stay at the end.
    Fit(vehicle, front, std::span(middle).first(kind == Dashboard::Car ? 2 : 3));
    Shape details = AirVent({0.17f, 0.03f}, {0.11f, 0.07f}).Mirror();
    details.Add(AirVent({halfWidth - 0.1f, 0.03f}, {0.11f, 0.07f}).Mirror());
    // The passenger is taken to sit as far from the middle as the driver, on the other side: a
    // driver at -0.36 puts the rail between 0.23 and 0.49.
    const float rail = -seat.x;
    details.Add(Beam({rail - 0.13f, 0.02f, -0.035f}, {rail + 0.13f, 0.02f, -0.035f}, Vec2(0.02f)).Paint(Hood));
    details.Add(Beam({rail - 0.12f, 0.02f, -0.035f}, {rail - 0.12f, 0.02f, 0}, Vec2(0.02f))
                    .Repeat(2, {0.24f, 0, 0})
                    .Paint(Hood));
    // Vents and rail were built in the coordinates of the front, so one transform at the end tilts
    // and places them together.
    vehicle.interiorDetails.Add(details.Apply(Compose(front.position, front.rotation)));
}

}  // namespace Content::Vehicles
