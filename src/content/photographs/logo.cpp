/*
 * Paints the logo from polygons on a grid of 76 by 19 units. Name and Two supply the shapes, each
 * drawn from its own top left corner. PaintLogo moves them into place, slants them and divides by
 * the grid to get picture coordinates. Later shapes cover earlier ones, so the plate must come
 * before the numeral on it.
 */
#include "content/photographs/title_art.h"
#include "content/pictures/theme.h"
#include "engine/core/cache.h"
#include "engine/mesh/painter.h"
#include "engine/render/texture.h"

namespace Content {
namespace {

// The logo's grid, with y down. A letter is 10 high.
constexpr Vec2 Grid{76, 76 / LogoAspect};
constexpr glm::ivec2 Pixels{1280, 320};
constexpr float Slant = 0.16f;
constexpr float LetterTop = 3;

// `advance` is the distance to the next letter's origin, not the letter's width. The chevron is
// 8.2 wide but advances by 6.4, because the next letter is the same shape upside down and fits
// against its slope, with a gap of 1.1.
struct StencilLetter {
    float advance;
    std::vector<Outline> pieces;
};

Outline Bar(Vec2 corner, Vec2 opposite) {
    return {corner, {opposite.x, corner.y}, opposite, {corner.x, opposite.y}};
}

std::vector<StencilLetter> Name() {
    const Outline stem = Bar({0, 0}, {2.2f, 10});
    const Outline peaks{{0, 10},    {0, 0},       {2.6f, 0},    {4.7f, 4.6f}, {6.8f, 0},    {9.4f, 0}, {9.4f, 10},
                        {7.2f, 10}, {7.2f, 4.4f}, {5.4f, 8.2f}, {4, 8.2f},    {2.2f, 4.4f}, {2.2f, 10}};
    const Outline halfRing{{1.6f, 0}, {3.2f, 0}, {3.2f, 2},  {2.7f, 2},  {2.2f, 2.5f}, {2.2f, 7.5f},
                           {2.7f, 8}, {3.2f, 8}, {3.2f, 10}, {1.6f, 10}, {0, 8.4f},    {0, 1.6f}};
    const Outline bowlAndLeg{{2.8f, 0},    {5.4f, 0},    {7, 1.6f},    {7, 4.6f},    {5.8f, 5.8f},
                             {7.3f, 10},   {4.9f, 10},   {3.6f, 6.2f}, {2.8f, 6.2f}, {2.8f, 4.2f},
                             {4.3f, 4.2f}, {4.8f, 3.7f}, {4.8f, 2.5f}, {4.3f, 2},    {2.8f, 2}};
    const Outline chevron{{0, 0}, {2.3f, 0}, {4.1f, 6.8f}, {5.9f, 0}, {8.2f, 0}, {5.3f, 10}, {2.9f, 10}};
    const Outline crossbar = Bar({2, 6.6f}, {6.2f, 8.4f});
    const Outline snake{{1.6f, 0},    {6.6f, 0},    {6.6f, 2},    {2.7f, 2},  {2.2f, 2.5f}, {2.2f, 3.5f}, {2.7f, 4},
                        {5.2f, 4},    {6.8f, 5.6f}, {6.8f, 8.4f}, {5.2f, 10}, {0.2f, 10},   {0.2f, 8},    {4.1f, 8},
                        {4.6f, 7.5f}, {4.6f, 6.5f}, {4.1f, 6},    {1.6f, 6},  {0, 4.4f},    {0, 1.6f}};
    const Outline arms{{2.8f, 4.2f}, {4.9f, 0}, {7.3f, 0}, {4.8f, 4.9f}, {7.5f, 10}, {5, 10}, {2.8f, 5.7f}};
    // The plain half ring covers 0 to 3.2 and the mirrored one 3.8 to 7. The 0.6 between them is
    // the stencil's bridge, and `stem` leaves the same gap before its neighbour.
    return {{10.4f, {peaks}},    {8, {halfRing, Placed(halfRing, {7, 0}, {-1, 1})}},    {7.4f, {stem, bowlAndLeg}},
            {6.4f, {chevron}},   {8.6f, {Placed(chevron, {0, 10}, {1, -1}), crossbar}}, {7.8f, {snake}},
            {7.5f, {stem, arms}}};
}

Outline Two() {
    return {{0.2f, 0},    {5.2f, 0}, {6.8f, 1.6f}, {6.8f, 4.4f}, {5.2f, 6}, {2.7f, 6},
            {2.2f, 6.5f}, {2.2f, 8}, {6.8f, 8},    {6.8f, 10},   {0, 10},   {0, 5.6f},
            {1.6f, 4},    {4.1f, 4}, {4.6f, 3.5f}, {4.6f, 2.5f}, {4.1f, 2}, {0.2f, 2}};
}

Image PaintLogo() {
    constexpr float RuleTop = 14.4f;
    constexpr float Bottom = 15.6f;
    constexpr int TickCount = 3;
    constexpr float TickPitch = 2.2f;
    constexpr float PlateWidth = 12.6f;

    // Clear pixels still carry the text colour, so smoothed edges don't pick up a dark fringe.
    Image image(Pixels.x, Pixels.y, Color32::From(Theme::Text.WithAlpha(0)));
    Painter painter(image);
    const auto draw = [&](Outline outline, Vec2 at) {
        for (Vec2& point : outline) {
            point += at;
            // The slant is applied after `at`, so the whole logo leans about one line at Bottom.
            // The top of a letter, at 3, moves by 12.6 * 0.16 + 0.2, or 2.2.
            point = Vec2(point.x + (Bottom - point.y) * Slant + 0.2f, point.y) / Grid;
        }
        painter.Polygon(outline);
    };

    float x = 0;
    painter.Use(Theme::Text);
    for (const StencilLetter& letter : Name()) {
        for (const Outline& piece : letter.pieces) {
            draw(piece, {x, LetterTop});
        }
        x += letter.advance;
    }

    painter.Use(Theme::Accent);
    for (int tick = 0; tick < TickCount; ++tick) {
        draw(Bar({0, RuleTop}, {1.4f, Bottom}), {static_cast<float>(tick) * TickPitch, 0});
    }
    // x is still the end of the name here, 56.1, so the rule stops there. It must be drawn before
    // x moves on to the plate.
    draw(Bar({TickCount * TickPitch, RuleTop}, {x, Bottom}), {0, 0});
    x += 1.6f;
    draw({{0, LetterTop}, {PlateWidth, LetterTop}, {PlateWidth, Bottom - 2}, {PlateWidth - 2, Bottom}, {0, Bottom}},
         {x, 0});
    painter.Use(Theme::Ink);
    // The scaled numeral is 8.8 high, which leaves 1.9 above and below it on the plate.
    draw(Placed(Two(), {0, 0}, {1.02f, 0.88f}), {x + 2.8f, LetterTop + 1.9f});
    return image;
}

}  // namespace

TextureRef LogoPicture() {
    return Cached<Texture>("title/logo", [] { return Texture::Lazy("Logo", Pixels, PaintLogo, {.repeats = false}); });
}

}  // namespace Content
