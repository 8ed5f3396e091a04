/*
 * Packs rasterised glyphs into one square picture, in shelves that fill from left to right and
 * stack downwards. Find returns a known glyph at once; a new one is rasterised, given a place by
 * ShelfFor and copied in. Single glyphs are never removed, so room comes back only through Clear,
 * which makes all places handed out before invalid.
 */
#include "engine/ui/text/glyph_atlas.h"

#include <algorithm>

namespace Engine::Ui {
namespace {

constexpr int Margin = 1;     ///< empty pixels around each glyph, so that filtering reads no neighbour
constexpr int ShelfStep = 8;  ///< shelf heights are multiples of this (pixels)

}  // namespace

GlyphAtlas::Shelf* GlyphAtlas::ShelfFor(int width, int height) {
    // Rounds up: 21 rows take a shelf of 24.
    const int shelfHeight = (height + ShelfStep - 1) / ShelfStep * ShelfStep;
    for (Shelf& shelf : shelves) {
        if (shelf.height == shelfHeight && shelf.used + width <= Side) {
            return &shelf;
        }
    }
    const int top = shelves.empty() ? 0 : shelves.back().top + shelves.back().height;
    if (top + shelfHeight > Side || width > Side) {
        return nullptr;
    }
    return &shelves.emplace_back(Shelf{.top = top, .height = shelfHeight});
}

AtlasGlyph GlyphAtlas::Find(Fonts& fonts, GlyphId glyph, int halfPixelsPerEm, int shiftStep) {
    // The low half joins size and shift: 41 half pixels with shift 2 give 41 * 3 + 2 = 125.
    // `shiftStep` must stay below ShiftSteps to keep this unique.
    const std::uint64_t key = std::uint64_t{glyph.face} << 48 | std::uint64_t{glyph.index} << 32 |
                              static_cast<std::uint64_t>(halfPixelsPerEm * ShiftSteps + shiftStep);
    if (const auto known = glyphs.find(key); known != glyphs.end()) {
        return known->second;
    }

    const GlyphBitmap bitmap =
        fonts.Rasterise(glyph, static_cast<float>(halfPixelsPerEm) / 2, static_cast<float>(shiftStep) / ShiftSteps);
    // A space has nothing to place, but its empty entry saves rasterising it again.
    if (bitmap.pixels.empty()) {
        return glyphs[key];
    }
    const int width = bitmap.width + 2 * Margin;
    const int height = bitmap.height + 2 * Margin;
    Shelf* shelf = ShelfFor(width, height);
    if (!shelf) {
        full = true;
        return {};
    }
    Picture().Update({shelf->used + Margin, shelf->top + Margin}, {bitmap.width, bitmap.height}, bitmap.pixels);
    // Corner and size include the margin, so the bearing moves outwards by one pixel.
    const AtlasGlyph placed{.corner = Vec2(shelf->used, shelf->top),
                            .size = Vec2(width, height),
                            .bearing = Vec2(bitmap.left - Margin, bitmap.top + Margin)};
    shelf->used += width;
    return glyphs[key] = placed;
}

void GlyphAtlas::Clear() {
    glyphs.clear();
    shelves.clear();
    picture.reset();
    full = false;
}

Texture& GlyphAtlas::Picture() {
    if (!picture) {
        picture = Texture::Coverage("glyphs", {Side, Side});
    }
    return *picture;
}

}  // namespace Engine::Ui
