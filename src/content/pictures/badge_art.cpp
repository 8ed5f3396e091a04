/*
 * Paints the layers of a badge: cloth, printed background, emblem and frame. Frames, emblems and
 * patterns are picked by number from tables, and a number outside a table throws
 * std::out_of_range. Frames and emblems are drawn around the origin with y up, and OnPicture
 * brings them into the picture, while a background is computed point by point. PaintFrame and
 * PaintEmblem use the colour that the caller has set.
 */
#include "content/pictures/badge_art.h"

#include <array>
#include <cmath>

namespace Content::BadgeArt {
namespace {

constexpr Vec2 Center{0.5f, 0.5f};

/// Scales a drawing, whose coordinates run from -1 to 1 with y up, to `radius`. Places it in the middle of the picture,
/// whose side is 1.
Outline OnPicture(Outline drawing, float radius) {
    // The negative height turns y over: with radius 0.47, the point (0, 1) lands at (0.5, 0.03),
    // near the top of the picture.
    return Placed(std::move(drawing), Center, {radius, -radius});
}

Outline Turned(Outline outline, float degrees) {
    const Vec2 right(std::cos(Radians(degrees)), std::sin(Radians(degrees)));
    for (Vec2& corner : outline) {
        corner = right * corner.x + Vec2(-right.y, right.x) * corner.y;
    }
    return outline;
}

Outline FrameOutline(int frame) {
    // The position in the list is the frame's number, so a new frame belongs at the end.
    // FrameCount must grow with it, and a count larger than the list would leave empty outlines.
    // Symmetric is given only the right half of a shape, from top to bottom.
    const std::array<Outline, FrameCount> frames{
        Symmetric({{0, 1}, {0.4f, 0.88f}, {0.86f, 0.84f}, {0.86f, -0.05f}, {0.76f, -0.42f}, {0.48f, -0.75f}, {0, -1}}),
        EllipseOutline(Vec2(0.98f), 40),
        Turned(EllipseOutline(Vec2(1), 6), 30),
        Rounded(RectangleOutline(Vec2(1.8f)), 0.35f, 4),
        Symmetric({{0.84f, 0.94f}, {0.84f, -0.52f}, {0, -1}}),
        StarOutline(14, 1, 0.87f),
        Symmetric({{0, 1}, {0.5f, 0.8f}, {0.8f, 0.4f}, {0.86f, -0.1f}, {0.86f, -0.96f}, {0, -0.8f}}),
        Symmetric({{0.5f, 0.86f}, {1, 0.96f}, {0.84f, 0.4f}, {0.84f, -0.4f}, {0.36f, -0.96f}}),
    };
    return OnPicture(frames.at(frame), 0.47f);
}

/// An emblem's figures, and the holes that are cut from them.
struct Emblem {
    std::vector<Outline> figures;
    std::vector<Outline> holes;
};

Outline Oval(Vec2 center, Vec2 radii) {
    return Placed(EllipseOutline(radii, 24), center);
}

Outline Bar(Vec2 center, Vec2 size) {
    return Placed(RectangleOutline(size), center);
}

Outline Flipped(Outline outline) {
    return Placed(std::move(outline), {0, 0}, {-1, 1});
}

Emblem Skull() {
    const Outline eye = Oval({0.36f, 0.05f}, {0.24f, 0.22f});
    // The two narrow bars reach down to -1.05, past the jaw's lower edge at -0.95, so they cut it
    // open at the bottom.
    return {{Oval({0, 0.22f}, {0.82f, 0.76f}), Rounded(Bar({0, -0.6f}, {0.94f, 0.7f}), 0.15f)},
            {eye,
             Flipped(eye),
             {{0, -0.16f}, {0.13f, -0.44f}, {-0.13f, -0.44f}},
             Bar({0.16f, -0.85f}, {0.08f, 0.4f}),
             Bar({-0.16f, -0.85f}, {0.08f, 0.4f})}};
}

Emblem Wolf() {
    const Outline eye{{0.16f, -0.06f}, {0.52f, 0.16f}, {0.42f, -0.08f}};
    return {{Symmetric(
                {{0, 0.52f}, {0.3f, 0.5f}, {0.74f, 1}, {0.78f, 0.3f}, {0.98f, -0.18f}, {0.42f, -0.56f}, {0.22f, -1}})},
            {eye, Flipped(eye), {{-0.15f, -0.66f}, {0.15f, -0.66f}, {0, -0.86f}}}};
}

Emblem Eagle() {
    return {{Symmetric({{0, 0.72f},
                        {0.16f, 0.52f},
                        {0.14f, 0.26f},
                        {0.42f, 0.42f},
                        {1.1f, 0.8f},
                        {0.98f, 0.36f},
                        {0.72f, 0.24f},
                        {0.94f, 0.2f},
                        {0.76f, -0.08f},
                        {0.52f, -0.06f},
                        {0.66f, -0.22f},
                        {0.2f, -0.32f},
                        {0.4f, -0.8f},
                        {0, -0.98f}})}};
}

Emblem Swords() {
    const Outline sword = Turned(Symmetric({{0, 1.3f},
                                            {0.14f, 1.02f},
                                            {0.12f, -0.55f},
                                            {0.36f, -0.55f},
                                            {0.36f, -0.7f},
                                            {0.08f, -0.7f},
                                            {0.1f, -1.2f}}),
                                 42);
    return {{sword, Flipped(sword)}};
}

Emblem Chevrons() {
    const Outline chevron{{0, 0.3f}, {0.8f, -0.16f}, {0.8f, -0.5f}, {0, -0.04f}, {-0.8f, -0.5f}, {-0.8f, -0.16f}};
    return {{Placed(chevron, {0, 0.64f}), Placed(chevron, {0, 0.12f}), Placed(chevron, {0, -0.4f})}};
}

Emblem Crosshair() {
    Emblem emblem{{Oval({0, 0}, Vec2(0.16f))}};
    for (const float angle : {0.0f, 90.0f, 180.0f, 270.0f}) {
        Outline arc;
        // Traces a quarter of the ring as a closed band. Steps 0 to 6 follow the outer edge
        // through 90 degrees, and steps 7 to 13 come back along the inner edge. A disc with a hole
        // would not do: holes are cut after all figures, so this one would also take the dot and
        // the inner ends of the bars.
        for (int step = 0; step <= 13; ++step) {
            const bool outer = step <= 6;
            arc.push_back(
                Turned({{outer ? 0.8f : 0.64f, 0}}, angle + 15.0f * static_cast<float>(outer ? step : 13 - step))[0]);
        }
        emblem.figures.push_back(arc);
        // Before it is turned, the bar runs from 0.38 to 1.02. It crosses the ring and stops short
        // of the dot, whose radius is 0.16.
        emblem.figures.push_back(Turned(Bar({0, 0.7f}, {0.16f, 0.64f}), angle));
    }
    return emblem;
}

Emblem Claws() {
    const Outline claw{{0.34f, 1}, {0.16f, 0}, {-0.34f, -1}, {-0.16f, 0.1f}};
    return {{claw, Placed(claw, {0.52f, -0.1f}, Vec2(0.85f)), Placed(claw, {-0.52f, 0.1f}, Vec2(0.85f))}};
}

Emblem Cartridges() {
    const Outline round = Symmetric({{0, 0.95f}, {0.13f, 0.6f}, {0.13f, 0.36f}, {0.22f, 0.2f}, {0.22f, -0.9f}});
    // One bar cuts the line across all three. It reaches 0.9 to each side, and the outer rounds
    // end at 0.77.
    return {{round, Placed(round, {0.58f, -0.1f}, Vec2(0.88f)), Placed(round, {-0.58f, -0.1f}, Vec2(0.88f))},
            {Bar({0, -0.7f}, {1.8f, 0.07f})}};
}

Emblem EmblemOf(int emblem) {
    // Each call builds the whole table and copies one emblem out of it. The position in the list
    // is the emblem's number, so reordering it would change what existing numbers show.
    const std::array<Emblem, EmblemCount> emblems{
        Emblem{{StarOutline(5, 1.05f, 0.42f)}},
        Wolf(),
        Eagle(),
        Skull(),
        Swords(),
        Chevrons(),
        Crosshair(),
        Claws(),
        Cartridges(),
        // Lightning
        Emblem{{{{0.45f, 1.05f}, {-0.62f, -0.14f}, {-0.08f, -0.14f}, {-0.42f, -1.05f}, {0.64f, 0.24f}, {0.1f, 0.24f}}}},
        // Crown
        Emblem{{Symmetric({{0, 0.85f}, {0.4f, 0.05f}, {0.95f, 0.55f}, {0.72f, -0.75f}})},
               {Bar({0, -0.45f}, {1.8f, 0.1f})}},
        // Mountains
        Emblem{{{{-1.05f, -0.65f}, {-0.2f, 0.85f}, {0.22f, 0.08f}, {0.48f, 0.42f}, {1.05f, -0.65f}}},
               {{{-0.2f, 0.56f}, {0, 0.18f}, {-0.2f, 0.26f}, {-0.46f, 0.08f}}}},
        // Trident
        Emblem{{Symmetric({{0, 1.05f},
                           {0.24f, 0.62f},
                           {0.1f, 0.62f},
                           {0.1f, -0.1f},
                           {0.5f, 0.02f},
                           {0.5f, 0.44f},
                           {0.38f, 0.44f},
                           {0.7f, 0.9f},
                           {0.72f, -0.16f},
                           {0.1f, -0.38f},
                           {0.1f, -1.05f}})}},
        // Flame
        Emblem{
            {Rounded(
                {{0.1f, 1.2f}, {0.36f, 0.2f}, {0.62f, 0.56f}, {0.86f, -0.5f}, {0.3f, -1}, {-0.4f, -1}, {-0.86f, -0.3f}},
                0.25f, 3)},
            {Rounded({{0, 0.1f}, {0.4f, -0.6f}, {0, -0.9f}, {-0.4f, -0.6f}}, 0.2f, 3)}},
        // Tower
        Emblem{{Symmetric({{0.16f, 0.9f},
                           {0.16f, 0.62f},
                           {0.38f, 0.62f},
                           {0.38f, 0.9f},
                           {0.7f, 0.9f},
                           {0.7f, 0.36f},
                           {0.48f, 0.2f},
                           {0.62f, -0.9f}})},
               {Symmetric({{0, -0.2f}, {0.2f, -0.4f}, {0.2f, -1}})}},
        // Compass rose
        Emblem{{StarOutline(4, 1.1f, 0.3f), Turned(StarOutline(4, 0.75f, 0.3f), 45)}, {Oval({0, 0}, Vec2(0.15f))}},
    };
    return emblems.at(emblem);
}

/// Returns the pattern's value at a point, about -1..1. It is printed where the value is positive.
float PatternAt(int background, Vec2 at) {
    // `at` is measured from the middle of the picture, with y down. The halves and quarters use a
    // steep slope instead of a wave: 20 * x crosses the soft edge of PaintBackground, -0.15 to
    // 0.15, within a width of 0.015. Their values go beyond -1..1, and SmoothStep limits them.
    const std::array<float, BackgroundCount> patterns{
        1,
        std::sin(12 * std::atan2(at.y, at.x)),
        std::sin(36 * (at.x + at.y)),
        20 * at.x,
        400 * at.x * at.y,
        std::sin(64 * glm::length(at)),
        std::sin(40 * (at.y - std::abs(at.x))),
        std::sin(36 * at.x) * std::sin(36 * at.y),
    };
    return patterns.at(background);
}

}  // namespace

void PaintFrame(Painter& painter, int frame) {
    constexpr float Width = 0.055f;
    const Outline outline = FrameOutline(frame);
    // The frame is what remains between the outline and its inset. The inside is erased, so a fill
    // painted earlier on the same image would be lost.
    painter.Polygon(outline).Erase().Polygon(Inset(outline, Width));
}

void PaintFrameFill(Painter& painter, int frame) {
    // Less than the frame's width of 0.055, so the cloth reaches 0.035 under the frame and no gap
    // shows between them.
    constexpr float UnderFrame = 0.02f;
    painter.Use(Cloth).Polygon(Inset(FrameOutline(frame), UnderFrame));
}

void PaintEmblem(Painter& painter, int emblem) {
    constexpr float Radius = 0.255f;
    const Emblem drawing = EmblemOf(emblem);
    for (const Outline& figure : drawing.figures) {
        painter.Polygon(OnPicture(figure, Radius));
    }
    for (const Outline& hole : drawing.holes) {
        painter.Erase().Polygon(OnPicture(hole, Radius));
    }
}

void PaintBackground(Painter& painter, int background) {
    constexpr float Opacity = 0.24f;
    painter.Shade([&](Vec2 at) {
        // The edges run from high to low: a pattern is at full strength up to 0.3 from the middle
        // and gone at 0.38. Background 0 has the value 1 everywhere and fades from the very
        // middle, which makes it a soft glow with half its strength at 0.19.
        const float fade = SmoothStep(0.38f, background == 0 ? 0 : 0.3f, glm::distance(at, Center));
        // A pattern value of 0 prints at half strength, which smooths the edges of the print.
        return Colors::White.WithAlpha(Opacity * fade * SmoothStep(-0.15f, 0.15f, PatternAt(background, at - Center)));
    });
}

}  // namespace Content::BadgeArt
