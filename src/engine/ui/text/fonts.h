#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/math.h"

namespace Engine::Ui {

/// A typeface. Characters that it lacks come from the fonts of other scripts, in a matching weight.
enum class Font : std::uint8_t { Body, Bold, Title };

/// One glyph of one font file.
struct GlyphId {
    std::uint16_t face = 0;
    std::uint16_t index = 0;

    bool operator==(const GlyphId&) const = default;
};

/// Lengths are in ems, so one shaping serves every size.
struct ShapedGlyph {
    GlyphId id;
    std::uint32_t character = 0;  ///< index of the first character that it stands for
    float advance = 0;
    Vec2 offset{};
};

/// How much of each pixel the glyph covers, top row first.
struct GlyphBitmap {
    int width = 0;
    int height = 0;
    int left = 0;  ///< pixels from the pen to the first column
    int top = 0;   ///< pixels from the baseline up to the top edge
    std::vector<std::uint8_t> pixels;
};

/// The installed font files: shaping, rasterising and the icon font. Files are opened when first needed.
class Fonts {
public:
    /// How far the icon font's square reaches below the baseline, in ems.
    static constexpr float IconDescent = 0.125f;

    Fonts();
    ~Fonts();

    /// The glyphs of one paragraph from left to right. `fonts` names the typeface of each character.
    const std::vector<ShapedGlyph>& Shape(std::u32string_view paragraph, const std::vector<Font>& fonts);

    std::optional<GlyphId> FindIcon(const std::string& name);

    /// `shift` moves the outline right by a fraction of a pixel.
    GlyphBitmap Rasterise(GlyphId glyph, float pixelsPerEm, float shift);

private:
    struct Library;
    std::unique_ptr<Library> library;
};

}  // namespace Engine::Ui
