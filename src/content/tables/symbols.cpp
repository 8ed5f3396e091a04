/*
 * Draws signs from polygons, lines, discs and rings in a unit square whose y grows downwards.
 * Symmetric figures are written as their right half and mirrored. Painter calls carry state from
 * one to the next: Use sets the colour, and after Erase the shapes cut holes, so solid parts must
 * come first. The public functions take the painter by value, which keeps such changes from
 * reaching the caller.
 */
#include "content/tables/symbols.h"

#include <array>

#include "content/pictures/theme.h"

namespace Content::Symbols {
namespace {

using Kestrum::Morvask2::TaskClass;
using Kestrum::Morvask2::TaskType;

constexpr Vec2 Middle(0.5f, 0.5f);
// Insignia picks one by rank and TaskMedal by grade. Five metals of twenty ranks each cover ranks
// 1 to 100, and at() throws beyond that.
constexpr std::array<Color, 5> Metals{Color::Hex(0xD2925A), Color::Hex(0xCDD6DD), Color::Hex(0xFFC94A),
                                      Color::Hex(0x7FD8F0), Color::Hex(0xFF6B57)};

/// Completes the right half of a symmetric figure, and scales it about the middle of the picture. x counts from the
/// middle.
Outline Mirrored(const Outline& rightHalf, float scale = 1) {
    // The vertical shift keeps the middle in place: at scale 0.66 it is 0.17, and y 0.5 lands on
    // 0.17 + 0.33 = 0.5.
    return Placed(Symmetric(rightHalf), {0.5f, 0.5f - 0.5f * scale}, Vec2(scale));
}

void Chevron(Painter& painter, float top) {
    painter.Polygon(Mirrored({{0, top}, {0.25f, top + 0.15f}, {0.25f, top + 0.245f}, {0, top + 0.095f}}));
}

// Takes the painter by reference and sets no colour, so the sign appears in whatever the caller
// chose. Line widths and radii are scaled along with positions, which keeps the proportions in a
// medal.
void TaskSign(Painter& painter, TaskType type, float scale) {
    switch (type) {
        case TaskType::Area:
            painter.Ring(Middle, 0.32f * scale, 0.09f * scale).Disc(Middle, 0.1f * scale);
            for (const Vec2& way : {Vec2(1, 0), Vec2(-1, 0), Vec2(0, 1), Vec2(0, -1)}) {
                // The arms run from 0.24 to 0.44, so they cross the ring at 0.32 and leave a gap
                // around the central disc.
                painter.Line({Middle + way * 0.24f * scale, Middle + way * 0.44f * scale}, 0.08f * scale);
            }
            break;
        case TaskType::Residential:
            painter.Polygon(Mirrored(
                {{0, 0.08f}, {0.46f, 0.5f}, {0.32f, 0.5f}, {0.32f, 0.86f}, {0.09f, 0.86f}, {0.09f, 0.6f}, {0, 0.6f}},
                scale));
            break;
        case TaskType::Patrol: {
            // The points count from the middle of the picture. The line and the discs share this
            // outline, so waypoints sit on its corners at any scale.
            const Outline route =
                Placed({{-0.32f, 0.28f}, {-0.14f, -0.24f}, {0.14f, 0.2f}, {0.32f, -0.3f}}, Middle, Vec2(scale));
            painter.Line(route, 0.07f * scale);
            for (const Vec2& waypoint : route) {
                painter.Disc(waypoint, 0.115f * scale);
            }
            break;
        }
    }
}

}  // namespace

void Insignia(Painter painter, int rank) {
    constexpr int RanksPerDevice = 5;
    constexpr int DevicesPerMetal = 4;
    // Counting from zero makes the divisions work. Rank 37 becomes 36: step 1, device 7 % 4 = 3
    // and metal 7 / 4 = 1, which is a star with one pip in the second metal.
    const int step = (rank - 1) % RanksPerDevice;
    const int device = (rank - 1) / RanksPerDevice % DevicesPerMetal;
    const Color metal = Metals.at((rank - 1) / RanksPerDevice / DevicesPerMetal);

    const Outline shield = Rounded(Mirrored({{0, 0.02f}, {0.4f, 0.1f}, {0.4f, 0.76f}, {0, 0.99f}}), 0.04f, 3);
    // The smaller shield covers all but a rim 0.045 wide of the darker one. The last Use sets the
    // colour for the emblem and pips below.
    painter.Use(metal.Shaded(0.8f)).Polygon(shield).Use(Theme::Raised).Polygon(Inset(shield, 0.045f)).Use(metal);
    if (device == DevicesPerMetal - 1) {
        painter.Polygon(Placed(StarOutline(5, 0.27f, 0.11f), {0.5f, 0.43f}, {1, -1}));
    } else {
        for (int chevron = 0; chevron <= device; ++chevron) {
            // The first chevron starts higher as more are added, which keeps the stack roughly
            // centred. Three of them have their tops at 0.15, 0.285 and 0.42.
            Chevron(painter, 0.3f - 0.075f * device + 0.135f * chevron);
        }
    }
    for (int pip = 0; pip < step; ++pip) {
        // Dividing by 2.f keeps the half steps that centre an even number of pips. Four sit at x
        // 0.3275, 0.4425, 0.5575 and 0.6725.
        painter.Disc({0.5f + (pip - (step - 1) / 2.f) * 0.115f, 0.735f}, 0.042f);
    }
}

void Task(Painter painter, TaskType type) {
    TaskSign(painter, type, 1);
}

void TaskMedal(Painter painter, TaskType type, TaskClass grade) {
    // The grade's number is the index, so it must stay within the five metals.
    const Color metal = Metals.at(static_cast<int>(grade));
    // The inner disc leaves a rim 0.06 wide. Metal is chosen again at the end because TaskSign
    // draws in the current colour.
    painter.Use(metal).Disc(Middle, 0.48f).Use(Theme::Raised).Disc(Middle, 0.42f).Use(metal);
    TaskSign(painter, type, 0.66f);
}

void Skull(Painter painter) {
    painter.Disc({0.5f, 0.43f}, 0.39f).Rectangle({0.29f, 0.6f}, {0.71f, 0.95f}, 0.06f).Erase();
    painter.Polygon(Mirrored({{0, 0.57f}, {0.07f, 0.71f}, {0, 0.71f}}));
    for (const float side : {-1.f, 1.f}) {
        painter.Disc({0.5f + 0.17f * side, 0.46f}, 0.105f);
        // The gaps between the teeth run to y 1, past the jaw's edge at 0.95, so they are open at
        // the bottom.
        painter.Line({{0.5f + 0.075f * side, 0.84f}, {0.5f + 0.075f * side, 1}}, 0.05f);
    }
}

void Wolf(Painter painter) {
    painter.Polygon(Mirrored({{0, 0.24f},
                              {0.13f, 0.24f},
                              {0.36f, 0.03f},
                              {0.37f, 0.36f},
                              {0.46f, 0.56f},
                              {0.19f, 0.73f},
                              {0.11f, 0.95f},
                              {0, 0.98f}}));
    painter.Erase().Polygon(Mirrored({{0, 0.78f}, {0.07f, 0.78f}, {0, 0.88f}}));
    for (const float side : {-1.f, 1.f}) {
        // The eye is written for the right side, and an x scale of -1 mirrors it to the left.
        painter.Polygon(Placed({{0.08f, 0.55f}, {0.28f, 0.42f}, {0.22f, 0.56f}}, {0.5f, 0}, {side, 1}));
    }
}

void Viper(Painter painter) {
    painter.Line({{0.56f, 0.2f},
                  {0.34f, 0.2f},
                  {0.23f, 0.28f},
                  {0.23f, 0.41f},
                  {0.34f, 0.5f},
                  {0.64f, 0.56f},
                  {0.75f, 0.65f},
                  {0.75f, 0.78f},
                  {0.64f, 0.87f},
                  {0.34f, 0.87f}},
                 0.16f);
    // The tail's wide end spans y 0.79 to 0.95, exactly the width of the body line around 0.87, so
    // the join doesn't show.
    painter.Polygon({{0.34f, 0.79f}, {0.34f, 0.95f}, {0.06f, 0.84f}});
    painter.Polygon({{0.5f, 0.12f}, {0.62f, 0.04f}, {0.86f, 0.15f}, {0.86f, 0.25f}, {0.62f, 0.36f}, {0.5f, 0.28f}});
    // The tongue must be drawn before Erase, which then cuts the eye out of the head.
    painter.Line({{0.86f, 0.2f}, {0.96f, 0.2f}}, 0.035f).Erase().Disc({0.7f, 0.16f}, 0.035f);
}

void Raven(Painter painter) {
    painter.Polygon(Mirrored({{0, 0.08f},
                              {0.08f, 0.22f},
                              {0.07f, 0.34f},
                              {0.49f, 0.14f},
                              {0.42f, 0.38f},
                              {0.34f, 0.4f},
                              {0.33f, 0.51f},
                              {0.24f, 0.51f},
                              {0.21f, 0.62f},
                              {0.08f, 0.62f},
                              {0.19f, 0.87f},
                              {0, 0.96f}}));
}

void BearPaw(Painter painter) {
    painter.Polygon(Mirrored({{0, 0.5f}, {0.17f, 0.54f}, {0.3f, 0.74f}, {0.24f, 0.92f}, {0, 0.88f}}));
    for (const float side : {-1.f, 1.f}) {
        // Each pass adds an inner and an outer toe on one side, the inner one higher and slightly
        // larger.
        painter.Disc({0.5f + 0.13f * side, 0.27f}, 0.11f).Disc({0.5f + 0.35f * side, 0.45f}, 0.1f);
    }
}

void Helmet(Painter painter) {
    const Outline shell{{0.08f, 0.54f}, {0.17f, 0.47f}, {0.22f, 0.25f}, {0.52f, 0.14f},
                        {0.82f, 0.26f}, {0.92f, 0.68f}, {0.56f, 0.68f}, {0.46f, 0.54f}};
    painter.Polygon(Rounded(shell, 0.06f, 4)).Line({{0.42f, 0.56f}, {0.4f, 0.84f}, {0.68f, 0.68f}}, 0.05f);
}

void Vest(Painter painter) {
    painter.Polygon(Mirrored({{0, 0.28f},
                              {0.1f, 0.25f},
                              {0.13f, 0.1f},
                              {0.26f, 0.1f},
                              {0.27f, 0.38f},
                              {0.37f, 0.48f},
                              {0.37f, 0.9f},
                              {0, 0.9f}}));
    painter.Erase();
    // Three pouches 0.15 wide with gaps of 0.045 fill x 0.23 to 0.77, centred on the vest.
    for (const float left : {0.23f, 0.425f, 0.62f}) {
        painter.Rectangle({left, 0.58f}, {left + 0.15f, 0.8f}, 0.02f);
    }
}

void Backpack(Painter painter) {
    painter.Ring({0.5f, 0.2f}, 0.1f, 0.05f).Rectangle({0.23f, 0.2f}, {0.77f, 0.9f}, 0.12f);
    painter.Rectangle({0.1f, 0.52f}, {0.2f, 0.84f}, 0.04f).Rectangle({0.8f, 0.52f}, {0.9f, 0.84f}, 0.04f);
    // The seam runs from 0.2 to 0.8, beyond both edges of the body, so it cuts right across. It
    // stays above the side pockets, which start at 0.52.
    painter.Erase().Line({{0.2f, 0.44f}, {0.8f, 0.44f}}, 0.04f).Rectangle({0.36f, 0.6f}, {0.64f, 0.78f}, 0.03f);
}

void Cartridges(Painter painter) {
    // This outline is centred on x 0, unlike those from Mirrored, so one shift places each copy.
    const Outline cartridge =
        Symmetric({{0, 0.08f}, {0.045f, 0.19f}, {0.055f, 0.36f}, {0.095f, 0.44f}, {0.095f, 0.9f}, {0, 0.9f}});
    for (const float middle : {0.24f, 0.5f, 0.76f}) {
        painter.Polygon(Placed(cartridge, {middle, 0}));
    }
    painter.Erase().Line({{0, 0.82f}, {1, 0.82f}}, 0.03f).Line({{0, 0.33f}, {1, 0.33f}}, 0.02f);
}

void Helicopter(Painter painter) {
    // Each part gets its own copy of the painter. The body ends in Erase mode, which would
    // otherwise turn the rotors and tail into holes.
    for (const auto part : {HelicopterBody, HelicopterMainRotor, HelicopterTail, HelicopterTailRotor}) {
        part(painter);
    }
}

void HelicopterBody(Painter painter) {
    const Outline hull{{0.4f, 0.44f},  {0.5f, 0.36f}, {0.78f, 0.38f}, {0.97f, 0.58f},
                       {0.88f, 0.66f}, {0.5f, 0.66f}, {0.4f, 0.54f}};
    painter.Polygon(Rounded(hull, 0.04f, 3)).Line({{0.48f, 0.75f}, {0.88f, 0.75f}, {0.93f, 0.72f}}, 0.03f);
    // The struts start just inside the hull and end on the skid, joining the two.
    painter.Line({{0.58f, 0.65f}, {0.56f, 0.75f}}, 0.03f).Line({{0.78f, 0.65f}, {0.8f, 0.75f}}, 0.03f);
    painter.Erase().Polygon({{0.72f, 0.43f}, {0.77f, 0.43f}, {0.88f, 0.55f}, {0.72f, 0.55f}});
}

void HelicopterMainRotor(Painter painter) {
    painter.Line({{0.27f, 0.26f}, {0.97f, 0.26f}}, 0.035f).Line({{0.62f, 0.24f}, {0.62f, 0.33f}}, 0.05f);
}

void HelicopterTail(Painter painter) {
    // The front edge stops at 0.39, just short of the hull's 0.4, so the two layers meet without
    // overlapping.
    painter.Polygon({{0.39f, 0.45f}, {0.39f, 0.54f}, {0.12f, 0.5f}, {0.1f, 0.42f}, {0.17f, 0.45f}});
}

void HelicopterTailRotor(Painter painter) {
    painter.Line({{0.04f, 0.33f}, {0.16f, 0.45f}}, 0.03f).Line({{0.04f, 0.45f}, {0.16f, 0.33f}}, 0.03f);
}

}  // namespace Content::Symbols
