#pragma once

#include <cstdint>
#include <memory>
#include <unordered_map>
#include <vector>

#include "engine/render/texture.h"
#include "engine/ui/text/fonts.h"

namespace Engine::Ui {

/// Where a glyph lies in the atlas, and where to draw it from the pen, in pixels.
struct AtlasGlyph {
    Vec2 corner{};  ///< first column and first row
    Vec2 size{};
    Vec2 bearing{};  ///< from the pen to the top left corner, y up
};

/// One coverage picture holding every glyph at the size at which it is shown, so text is sharp at any scale.
class GlyphAtlas {
public:
    static constexpr int Side = 2048;
    static constexpr int ShiftSteps = 3;  ///< pen positions within one pixel

    /// Rasterises the glyph if it is new. When there is no room it answers an empty glyph and `IsFull` turns true.
    AtlasGlyph Find(Fonts& fonts, GlyphId glyph, int halfPixelsPerEm, int shiftStep);

    bool IsFull() const { return full; }
    void Clear();

    /// Made when it is first needed, so never in a game that draws nothing.
    Texture& Picture();

private:
    struct Shelf {
        int top = 0;
        int height = 0;
        int used = 0;
    };

    Shelf* ShelfFor(int width, int height);

    std::unordered_map<std::uint64_t, AtlasGlyph> glyphs;
    std::vector<Shelf> shelves;
    std::shared_ptr<Texture> picture;
    bool full = false;
};

}  // namespace Engine::Ui
