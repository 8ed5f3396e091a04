/*
 * Turns a sign into many drawings, as the game may show it, and slides them over the picture until
 * one fits. PrintsOf goes through fonts, sizes and subpixel shifts, has Draw render each
 * combination, and keeps the prints by sign, so this slow part happens once for a sign. Matches
 * compares shades relative to two reference dots, which Draw must therefore leave in front.
 */
#include "journeys/window/reader.h"

#include <algorithm>
#include <cmath>

#include "engine/core/random.h"
#include "engine/ui/text/glyph_atlas.h"
#include "engine/ui/text/text_layout.h"

namespace Testing {

using namespace Engine;
using Ui::Font;
using Ui::GlyphAtlas;
using Ui::GlyphId;

namespace {

// In units of the interface.
constexpr std::array TextSizes{16.0f, 20.0f, 24.0f, 32.0f};
constexpr std::array IconSizes{14.0f, 16.0f, 20.0f, 24.0f, 28.0f, 32.0f};

/// Every text and icon of the game is light on dark or dark on light in this channel.
int Shade(const Image& picture, glm::ivec2 point) {
    return picture.At(point.x, point.y).g;
}

}  // namespace

bool Area::Contains(glm::ivec2 point) const {
    return all(greaterThanEqual(point, start)) && all(lessThan(point, end));
}

std::optional<Area> Reader::Find(const Image& picture, const std::string& sign, const Area& within) {
    const std::vector<Print>& candidates = PrintsOf(sign);
    // Rows are the outer loop, so the topmost match wins, whichever print it belongs to. Within a
    // row, the order of the prints comes before x. A print that is too wide leaves the inner loop
    // empty.
    for (int y = within.start.y; y < within.end.y; ++y) {
        for (const Print& print : candidates) {
            if (y + print.size.y > within.end.y) {
                continue;
            }
            for (int x = within.start.x; x <= within.end.x - print.size.x; ++x) {
                if (Matches(picture, {x, y}, print)) {
                    return Area{{x, y}, glm::ivec2(x, y) + print.size};
                }
            }
        }
    }
    return std::nullopt;
}

bool Reader::Matches(const Image& picture, glm::ivec2 corner, const Print& print) {
    constexpr int LeastContrast = 48;  // of 255
    constexpr float Tolerance = 0.1f;  // of the contrast, on average
    constexpr float Leeway = 1.5f;     // added once, so that the first dots may differ more
    // Ground and contrast come from the picture itself, so the colours need not be known. For dark
    // on light the contrast is negative, and the division below still gives 0 for ground and 1 for
    // full ink. The least contrast also keeps zero out of that division.
    const int ground = Shade(picture, corner + print.dots[1].place);
    const int contrast = Shade(picture, corner + print.dots[0].place) - ground;
    if (std::abs(contrast) < LeastContrast) {
        return false;
    }
    float error = 0;
    float allowed = Leeway;
    // With ground 40 and contrast 160, a shade of 120 counts as half ink. If the two reference
    // dots fit exactly, they raise the allowance from 1.5 to 1.7. If the dots after them are each
    // wrong by 1, the third passes with 1 against 1.8 and the fourth fails with 2 against 1.9.
    for (const Dot& dot : print.dots) {
        const int shade = Shade(picture, corner + dot.place) - ground;
        error += std::abs(static_cast<float>(shade) / static_cast<float>(contrast) - dot.ink);
        allowed += Tolerance;
        if (error > allowed) {
            return false;
        }
    }
    return true;
}

const std::vector<Reader::Print>& Reader::PrintsOf(const std::string& sign) {
    const auto [entry, isNew] = prints.try_emplace(sign);
    std::vector<Print>& known = entry->second;
    if (!isNew) {
        return known;
    }
    // ":car:" looks up "car", while "::" is too short to hold a name and is read as text. A name
    // that no icon has throws at value().
    if (sign.size() > 2 && sign.starts_with(':') && sign.ends_with(':')) {
        const GlyphId icon = fonts.FindIcon(sign.substr(1, sign.size() - 2)).value();
        for (const float size : IconSizes) {
            for (int shift = 0; shift < GlyphAtlas::ShiftSteps; ++shift) {
                known.push_back(
                    Draw({icon}, {Vec2(static_cast<float>(shift) / GlyphAtlas::ShiftSteps, 0)}, size * scale));
            }
        }
        return known;
    }
    for (const Font font : {Font::Body, Font::Bold, Font::Title}) {
        for (const float size : TextSizes) {
            const Ui::ShapedText text(Ui::PlainText(sign), font, size * scale, fonts);
            const Ui::TextLines lines = text.Wrap(Infinity);
            for (int shift = 0; shift < GlyphAtlas::ShiftSteps; ++shift) {
                std::vector<GlyphId> glyphs;
                std::vector<Vec2> pens;
                for (const Ui::PlacedGlyph& glyph : text.Place(lines, lines.size, {}).glyphs) {
                    glyphs.push_back(glyph.id);
                    pens.push_back(glyph.pen + Vec2(static_cast<float>(shift) / GlyphAtlas::ShiftSteps, 0));
                }
                known.push_back(Draw(glyphs, pens, size * scale));
            }
        }
    }
    return known;
}

/// Draws glyphs as DrawList::AddGlyph does.
Reader::Print Reader::Draw(const std::vector<GlyphId>& glyphs, const std::vector<Vec2>& pens, float size) {
    constexpr int Margin = 1;  // of bare ground round the ink
    struct Placed {
        glm::ivec2 corner;
        Ui::GlyphBitmap bitmap;
    };
    std::vector<Placed> placed;
    glm::ivec2 start(std::numeric_limits<int>::max());
    glm::ivec2 end(std::numeric_limits<int>::min());
    for (std::size_t index = 0; index < glyphs.size(); ++index) {
        // Half a step is added so that rounding down picks the nearest step. If there were four
        // steps, a pen at 3.3 would become 3.425, which is column 3 with a shift of 0.25, and one
        // at 3.9 would become 4.025, which is column 4 with none.
        const float x = pens[index].x + 0.5f / GlyphAtlas::ShiftSteps;
        const float shift = std::floor((x - std::floor(x)) * GlyphAtlas::ShiftSteps) / GlyphAtlas::ShiftSteps;
        Ui::GlyphBitmap bitmap = fonts.Rasterise(glyphs[index], std::round(size * 2) / 2, shift);
        if (bitmap.pixels.empty()) {
            continue;
        }
        const glm::ivec2 corner(static_cast<int>(std::floor(x)) + bitmap.left,
                                -static_cast<int>(std::round(pens[index].y)) - bitmap.top);
        start = glm::min(start, corner - Margin);
        end = glm::max(end, corner + glm::ivec2(bitmap.width, bitmap.height) + Margin);
        placed.push_back({corner, std::move(bitmap)});
    }

    Print print{.size = end - start};
    for (int y = 0; y < print.size.y; ++y) {
        for (int x = 0; x < print.size.x; ++x) {
            print.dots.push_back({{x, y}, 0});
        }
    }
    for (const auto& [corner, bitmap] : placed) {
        for (int y = 0; y < bitmap.height; ++y) {
            for (int x = 0; x < bitmap.width; ++x) {
                const glm::ivec2 place = corner - start + glm::ivec2(x, y);
                // This index holds while the dots are in row order, so the ink must be written
                // before the shuffle. Where glyphs overlap, the stronger ink counts.
                float& ink = print.dots[static_cast<std::size_t>(place.y) * print.size.x + place.x].ink;
                ink = std::max(ink,
                               static_cast<float>(bitmap.pixels[static_cast<std::size_t>(y) * bitmap.width + x]) / 255);
            }
        }
    }
    Random dice;
    for (std::size_t index = print.dots.size() - 1; index > 0; --index) {
        std::swap(print.dots[index], print.dots[dice.Int(0, static_cast<int>(index) + 1)]);
    }
    // The margin guarantees a dot without ink, so the two extremes differ, and the second swap
    // cannot move the dot that the first has put in front.
    std::swap(print.dots[0], *std::ranges::max_element(print.dots, {}, &Dot::ink));
    std::swap(print.dots[1], *std::ranges::min_element(print.dots, {}, &Dot::ink));
    return print;
}

}  // namespace Testing
