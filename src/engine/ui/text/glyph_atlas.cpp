#include "engine/ui/text/glyph_atlas.h"

#include <algorithm>

namespace Engine::Ui {
namespace {

constexpr int Margin = 1;     ///< empty pixels around each glyph, so that filtering reads no neighbour
constexpr int ShelfStep = 8;  ///< shelves come in heights of this many pixels

}  // namespace

GlyphAtlas::Shelf* GlyphAtlas::ShelfFor(int width, int height) {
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
    const std::uint64_t key = std::uint64_t{glyph.face} << 48 | std::uint64_t{glyph.index} << 32 |
                              static_cast<std::uint64_t>(halfPixelsPerEm * ShiftSteps + shiftStep);
    if (const auto known = glyphs.find(key); known != glyphs.end()) {
        return known->second;
    }

    const GlyphBitmap bitmap =
        fonts.Rasterise(glyph, static_cast<float>(halfPixelsPerEm) / 2, static_cast<float>(shiftStep) / ShiftSteps);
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
    pixels.resize(static_cast<std::size_t>(Side) * Side);
    for (int row = 0; row < bitmap.height; ++row) {
        std::copy_n(bitmap.pixels.begin() + row * bitmap.width, bitmap.width,
                    pixels.begin() + (shelf->top + Margin + row) * Side + shelf->used + Margin);
    }
    changedRows = {std::min(changedRows.first, shelf->top), std::max(changedRows.second, shelf->top + shelf->height)};
    const AtlasGlyph placed{.corner = Vec2(shelf->used, shelf->top),
                            .size = Vec2(width, height),
                            .bearing = Vec2(bitmap.left - Margin, bitmap.top + Margin)};
    shelf->used += width;
    return glyphs[key] = placed;
}

void GlyphAtlas::Clear() {
    glyphs.clear();
    shelves.clear();
    std::ranges::fill(pixels, 0);
    full = false;
}

std::pair<int, int> GlyphAtlas::TakeChangedRows() {
    return std::exchange(changedRows, {Side, 0});
}

}  // namespace Engine::Ui
