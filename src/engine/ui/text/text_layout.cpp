/*
 * Turns styled text into positioned glyphs. The constructor shapes each newline-separated
 * paragraph once and keeps glyphs, advances, permitted breaks and paragraph directions. Wrap then
 * adds up advances to form lines, Truncate can shorten that result to a box, and Place converts it
 * into glyph, line and caret positions. Lines are index ranges into this text, so the ones given
 * to Truncate or Place must come from the same object. None of the three changes the shaped data,
 * so wrapping can be repeated at other widths and scales.
 */
#include "engine/ui/text/text_layout.h"

#include <algorithm>
#include <limits>

#include <linebreak.h>
#include <utf8proc.h>

namespace Engine::Ui {
namespace {

constexpr float CapitalHeight = 0.711f;  ///< ems; capitals sit in the middle of their line
constexpr float Tolerance = 0.01f;       ///< canvas units

int BidiClass(char32_t character) {
    return utf8proc_get_property(static_cast<utf8proc_int32_t>(character))->bidi_class;
}

bool IsRightToLeft(char32_t character) {
    return BidiClass(character) == UTF8PROC_BIDI_CLASS_R || BidiClass(character) == UTF8PROC_BIDI_CLASS_AL;
}

// The first strongly directional character decides, so digits, spaces and punctuation before it
// are passed over. Without any such character the paragraph counts as left-to-right.
bool StartsRightToLeft(std::u32string_view paragraph) {
    for (const char32_t character : paragraph) {
        if (IsRightToLeft(character)) {
            return true;
        }
        if (BidiClass(character) == UTF8PROC_BIDI_CLASS_L) {
            return false;
        }
    }
    return false;
}

/// Thai has no spaces between words, so lines break between syllables. A syllable surely begins at a leading vowel, and
/// ends after a few other signs.
bool IsThaiSyllableBoundary(char32_t before, char32_t after) {
    const auto isLeadingVowel = [](char32_t character) { return character >= U'เ' && character <= U'ไ'; };
    const auto isConsonant = [](char32_t character) { return character >= U'ก' && character <= U'ฮ'; };
    // A leading vowel is written before its consonant and must stay with it: in "ไปเที่ยว" no
    // break is found after ไ, but there is one between ป and เ.
    if (before < U'ก' || before > U'๛' || isLeadingVowel(before)) {
        return false;
    }
    const bool closesSyllable = before == U'ะ' || before == U'ำ' || before == U'ๆ' || before == U'\u0E4C';
    return isLeadingVowel(after) || (closesSyllable && isConsonant(after));
}

std::vector<bool> FindBreaks(const std::u32string& characters) {
    if (characters.empty()) {
        return {};
    }
    const std::vector<utf32_t> codes(characters.begin(), characters.end());
    std::vector<char> kinds(codes.size());
    init_linebreak();
    set_linebreaks_utf32(codes.data(), codes.size(), nullptr, kinds.data());
    std::vector<bool> breaks(codes.size());
    for (std::size_t index = 0; index + 1 < codes.size(); ++index) {
        breaks[index] =
            kinds[index] <= LINEBREAK_ALLOWBREAK || IsThaiSyllableBoundary(characters[index], characters[index + 1]);
    }
    return breaks;
}

void MeasureLines(TextLines& wrapped) {
    wrapped.size = Vec2(0);
    for (const TextLine& line : wrapped.lines) {
        wrapped.size.x = std::max(wrapped.size.x, line.width);
        wrapped.size.y += line.size * LineSpacing;
    }
}

}  // namespace

// The initializers read text.characters, which works because text is declared first in the class.
// The direction flags have one extra entry, as a line can begin at characters.size() when the text
// is empty or ends in a newline.
ShapedText::ShapedText(StyledText styled, Font font, float baseSize, Fonts& fonts)
    : text(std::move(styled)),
      size(baseSize),
      advances(text.characters.size()),
      mayBreakAfter(FindBreaks(text.characters)),
      inRightToLeftParagraph(text.characters.size() + 1) {
    for (std::size_t begin = 0; begin < text.characters.size();) {
        const std::size_t end = std::min(text.characters.find(U'\n', begin), text.characters.size());
        ShapeParagraph(begin, end, font, fonts);
        begin = end + 1;
    }
    if (const std::vector<ShapedGlyph>& dots = fonts.Shape(U"…", {font}); !dots.empty()) {
        ellipsis = dots.front();
    }
}

void ShapedText::ShapeParagraph(std::size_t begin, std::size_t end, Font font, Fonts& fonts) {
    const std::u32string_view paragraph = std::u32string_view(text.characters).substr(begin, end - begin);
    const bool rightToLeft = StartsRightToLeft(paragraph);
    std::vector<Font> typefaces;
    for (std::size_t index = begin; index < end; ++index) {
        typefaces.push_back(text.styles[index].bold && font == Font::Body ? Font::Bold : font);
        inRightToLeftParagraph[index] = rightToLeft;
    }
    for (ShapedGlyph glyph : fonts.Shape(paragraph, typefaces)) {
        // Shape counts characters from the start of the paragraph. Advances come in ems and are
        // added up, as one character can own several glyphs: 0.5 and 0.1 at size 20 make 12.
        glyph.character += static_cast<std::uint32_t>(begin);
        advances[glyph.character] += glyph.advance * SizeOf(glyph.character);
        glyphs.push_back(glyph);
    }
}

float ShapedText::SizeOf(std::size_t character) const {
    const CharacterStyle& style = text.styles[character];
    return (style.size > 0 ? style.size : size) * style.scale;
}

// Width follows the pen only at characters other than spaces, so inner spaces count and trailing
// ones do not: advances 5, 5, 3 for "ab " give 10. An empty line takes the base size, so it still
// has height.
TextLine ShapedText::MakeLine(std::size_t begin, std::size_t end, float scale) const {
    TextLine line{.begin = begin, .end = end, .size = begin == end ? size * scale : 0};
    float pen = 0;
    for (std::size_t index = begin; index < end; ++index) {
        pen += advances[index] * scale;
        if (text.characters[index] != U' ') {
            line.width = pen;
        }
        line.size = std::max(line.size, SizeOf(index) * scale);
    }
    return line;
}

// Fills each line until a visible character would cross the width. Spaces may hang over the edge,
// and characters without an advance stay with their cluster. With advances of 10 and a width of
// 35, "ab cd" overflows at c (40), so the first line is "ab " with width 20.
TextLines ShapedText::Wrap(float width, float scale) const {
    TextLines wrapped;
    wrapped.scale = scale;
    std::size_t begin = 0;
    std::size_t lastBreak = 0;
    float pen = 0;
    for (std::size_t index = 0; index < text.characters.size(); ++index) {
        const char32_t character = text.characters[index];
        const float advance = advances[index] * scale;
        if (character == U'\n') {
            wrapped.lines.push_back(MakeLine(begin, index, scale));
            begin = index + 1;
            pen = 0;
        } else if (character != U' ' && advance > 0 && index > begin && pen + advance > width + Tolerance) {
            // Goes back to the last permitted break in this line, or cuts before the current
            // character if there is none. As index is beyond begin here, the cut line has at least
            // one character and the loop makes progress even at width 0.
            const std::size_t end = lastBreak > begin ? lastBreak : index;
            wrapped.splitsAWord = wrapped.splitsAWord || lastBreak <= begin;
            wrapped.lines.push_back(MakeLine(begin, end, scale));
            begin = end;
            // The loop's increment brings index to the new begin, so characters after the break
            // are measured again.
            index = end - 1;
            pen = 0;
        } else {
            pen += advance;
            if (mayBreakAfter[index]) {
                lastBreak = index + 1;
            }
        }
    }
    wrapped.lines.push_back(MakeLine(begin, text.characters.size(), scale));
    MeasureLines(wrapped);
    return wrapped;
}

void ShapedText::Truncate(TextLines& wrapped, Vec2 box) const {
    std::size_t kept = 0;
    float height = 0;
    for (const TextLine& line : wrapped.lines) {
        // The last line needs room for its size, not its spacing: two lines of size 20 fit a
        // height of 45 (25 + 20). The first line is kept however low the box is.
        if (kept > 0 && height + line.size > box.y + Tolerance) {
            break;
        }
        height += line.size * LineSpacing;
        ++kept;
    }
    const bool dropsLines = kept < wrapped.lines.size();
    wrapped.lines.resize(kept);
    const float ellipsisWidth = ellipsis.advance * size * wrapped.scale;
    for (TextLine& line : wrapped.lines) {
        if (line.width <= box.x + Tolerance && !(dropsLines && &line == &wrapped.lines.back())) {
            continue;
        }
        std::size_t end = line.begin;
        // Starting at the ellipsis width reserves its room.
        for (float pen = ellipsisWidth; end < line.end; ++end) {
            pen += advances[end] * wrapped.scale;
            if (pen > box.x) {
                break;
            }
        }
        while (end > line.begin && text.characters[end - 1] == U' ') {
            --end;
        }
        line = MakeLine(line.begin, end, wrapped.scale);
        line.width += ellipsisWidth;
        line.endsInEllipsis = true;
    }
    MeasureLines(wrapped);
}

PlacedText ShapedText::Place(const TextLines& wrapped, Vec2 box, Vec2 alignment) const {
    PlacedText placed;
    placed.carets.resize(text.characters.size() + 1);
    float top = -(box.y - wrapped.size.y) * alignment.y;
    for (const TextLine& line : wrapped.lines) {
        // The lines of a right-to-left paragraph are ragged on the left, though the block keeps its place.
        const float ragged = inRightToLeftParagraph[line.begin] && alignment.x == 0 ? 1 : alignment.x;
        const float left = (box.x - wrapped.size.x) * alignment.x + (wrapped.size.x - line.width) * ragged;
        placed.lines.push_back({.left = left,
                                .right = left + line.width,
                                .top = top,
                                .baseline = top - line.size * (LineSpacing + CapitalHeight) / 2,
                                .size = line.size});
        PlaceLine(line, wrapped.scale, placed.lines.back(), placed);
        top -= line.size * LineSpacing;
    }
    return placed;
}

/// Places the glyphs of one line, in the visual order that they have in their paragraph.
void ShapedText::PlaceLine(const TextLine& line, float scale, const PlacedLine& where, PlacedText& placed) const {
    const bool rightToLeft = inRightToLeftParagraph[line.begin];
    const float middle = where.top - line.size * LineSpacing / 2;
    float pen = where.left;
    if (rightToLeft) {
        pen = where.right;
        // These advances include trailing spaces, which the line's width does not, so the pen can
        // start left of where.left. After a cut it starts further right instead, which leaves room
        // for the ellipsis.
        for (std::size_t index = line.begin; index < line.end; ++index) {
            pen -= advances[index] * scale;
        }
    }
    // Covers an empty line, for which the glyph loop sets no caret.
    placed.carets[line.begin] = {pen, middle};

    std::size_t previous = std::numeric_limits<std::size_t>::max();
    for (const ShapedGlyph& glyph : glyphs) {
        const std::size_t character = glyph.character;
        if (character < line.begin || character >= line.end) {
            continue;
        }
        if (character != previous) {
            const char32_t code = text.characters[character];
            // The caret before a right-to-left character is at its right edge. Following
            // characters without an advance of their own get the opposite edge, as does the end of
            // the line.
            const bool backwards = IsRightToLeft(code) || (rightToLeft && code == U' ');
            const float farEdge = pen + advances[character] * scale;
            placed.carets[character] = {backwards ? farEdge : pen, middle};
            std::size_t next = character + 1;
            for (; next < line.end && advances[next] == 0; ++next) {
                placed.carets[next] = {backwards ? pen : farEdge, middle};
            }
            if (next == line.end) {
                placed.carets[next] = {backwards ? pen : farEdge, middle};
            }
            previous = character;
        }
        const float glyphSize = SizeOf(character) * scale;
        placed.glyphs.push_back({glyph.id, Vec2(pen, where.baseline) + glyph.offset * glyphSize, glyphSize, character});
        pen += glyph.advance * glyphSize;
    }
    if (line.endsInEllipsis && !text.characters.empty()) {
        const float x = rightToLeft ? where.left : where.right - ellipsis.advance * size * scale;
        // The ellipsis refers to the character at the cut, or to the last one if the line reaches
        // the end of the text.
        const std::size_t styleFrom = std::min(line.end, text.characters.size() - 1);
        placed.glyphs.push_back({ellipsis.id, {x, where.baseline}, size * scale, styleFrom});
    }
}

}  // namespace Engine::Ui
