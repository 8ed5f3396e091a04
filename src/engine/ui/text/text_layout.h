#pragma once

#include <cstddef>
#include <vector>

#include "engine/ui/text/fonts.h"
#include "engine/ui/text/markup.h"

namespace Engine::Ui {

/// The distance between baselines, in ems.
constexpr float LineSpacing = 1.25f;

/// Characters `begin` to `end`, without the break that ends them. Lengths are canvas units.
struct TextLine {
    std::size_t begin = 0;
    std::size_t end = 0;
    float width = 0;  ///< without trailing spaces
    float size = 0;   ///< of the largest character
    bool endsInEllipsis = false;
};

struct TextLines {
    std::vector<TextLine> lines;
    Vec2 size{};
    float scale = 1;           ///< factor by which the text was shrunk
    bool splitsAWord = false;  ///< a word was wider than the box
};

/// Positions are from the box's top left corner, y up.
struct PlacedGlyph {
    GlyphId id;
    Vec2 pen{};
    float size = 0;
    std::size_t character = 0;
};

/// The position of one line.
struct PlacedLine {
    float left = 0;
    float right = 0;
    float top = 0;
    float baseline = 0;
    float size = 0;
};

struct PlacedText {
    std::vector<PlacedGlyph> glyphs;
    std::vector<PlacedLine> lines;
    std::vector<Vec2> carets;  ///< the middle of the caret before each character, and after the last
};

/// Text turned into glyphs, with its possible line breaks known. Wrapping and placing it at any size is arithmetic.
class ShapedText {
public:
    ShapedText(StyledText text, Font font, float size, Fonts& fonts);

    const StyledText& Source() const { return text; }

    /// Breaks into lines no wider than `width`, which may be infinite.
    TextLines Wrap(float width, float scale = 1) const;

    /// Drops what does not fit into `box` and marks the cut with an ellipsis.
    void Truncate(TextLines& wrapped, Vec2 box) const;

    /// `alignment` is 0..1 from left to right and from top to bottom.
    PlacedText Place(const TextLines& wrapped, Vec2 box, Vec2 alignment) const;

private:
    void ShapeParagraph(std::size_t begin, std::size_t end, Font font, Fonts& fonts);
    float SizeOf(std::size_t character) const;
    TextLine MakeLine(std::size_t begin, std::size_t end, float scale) const;
    void PlaceLine(const TextLine& line, float scale, const PlacedLine& where, PlacedText& placed) const;

    StyledText text;
    float size;
    std::vector<ShapedGlyph> glyphs;  ///< paragraph by paragraph, each from left to right
    std::vector<float> advances;      ///< width of each character at full size; 0 inside a cluster
    std::vector<bool> mayBreakAfter;
    std::vector<bool> inRightToLeftParagraph;
    ShapedGlyph ellipsis;
};

}  // namespace Engine::Ui
