/*
 * Turns a string into glyphs on the screen in stages that are kept for as long as they hold.
 * `Shaped` parses and shapes the source, `Fitted` breaks it into lines for the element's box and
 * places them, and `Draw` lists the result. A change of text or style repeats both stages, a
 * change of the box's size only the second, and a mere move neither. The questions about carets
 * and overflow rebuild the layout first, since they need the element's current rectangle.
 */
#include "engine/ui/text.h"

#include <cmath>

#include "engine/core/text.h"
#include "engine/ui/draw_list.h"
#include "engine/ui/element.h"
#include "engine/ui/system.h"
#include "engine/ui/text/text_layout.h"

namespace Engine::Ui {
namespace {

constexpr float SmallestScale = 0.55f;
constexpr float SmallestScaleBeforeEllipsis = 0.8f;
constexpr float SmallestScaleBeforeSecondLine = 0.75f;
constexpr float LargestScaleOnSecondLine = 0.85f;
constexpr float SmallestSize = 10.5f;  ///< canvas units
constexpr float ScaleStep = 0.05f;
constexpr float CaretWidth = 2;
constexpr float SelectionAlpha = 0.35f;
constexpr float StrikeHeight = 0.3f;      ///< ems above the baseline
constexpr float StrikeThickness = 0.08f;  ///< ems
constexpr float ShadowAlpha = 0.6f;
constexpr Vec2 ShadowOffset{1, -1};

/// Whether the lines fit into the box. The line spacing above the first and below the last may stick out.
bool Fits(const TextLines& lines, Vec2 box) {
    constexpr float Tolerance = 0.5f;
    // The spacing of the first line stands for all of them. There must be at least one line.
    const float air = lines.lines.front().size * (LineSpacing - 1);
    return lines.size.x <= box.x + Tolerance && lines.size.y - air <= box.y + Tolerance;
}

std::optional<TextLines> ShrinkToFit(const ShapedText& text, Vec2 box, bool wraps, float smallest, float largest = 1) {
    // Half a step of slack lets the last scale in despite rounding: from 1 down to 0.8 it tries 1,
    // 0.95, 0.9, 0.85 and 0.8. If `smallest` lies between two steps, the last try may fall below
    // it by less than half a step.
    for (float scale = largest; scale > smallest - ScaleStep / 2; scale -= ScaleStep) {
        TextLines lines = text.Wrap(wraps ? box.x : Infinity, scale);
        if (Fits(lines, box) && !lines.splitsAWord) {
            return lines;
        }
    }
    return std::nullopt;
}

TextLines BreakLines(const ShapedText& text, const TextStyle& style, Overflow overflow, Vec2 box) {
    const float width = style.wraps ? box.x : Infinity;
    if (overflow == Overflow::Spill || overflow == Overflow::Scroll) {
        return text.Wrap(width);
    }
    if (overflow == Overflow::Ellipsis) {
        // Full size is accepted here even if a word is split, which `ShrinkToFit` refuses.
        if (TextLines full = text.Wrap(width); Fits(full, box)) {
            return full;
        }
        if (auto shrunk = ShrinkToFit(text, box, style.wraps, SmallestScaleBeforeEllipsis)) {
            return *shrunk;
        }
        // The text is cut at the smallest scale, where the most of it remains.
        TextLines cut = text.Wrap(width, SmallestScaleBeforeEllipsis);
        text.Truncate(cut, box);
        return cut;
    }
    // Size 14 may shrink to 10.5 / 14 = 0.75. Size 30 would give 0.35 and stops at 0.55, and size
    // 10 gives more than 1 and does not shrink at all.
    const float smallest = Clamp(SmallestSize / style.size, SmallestScale, 1);
    std::optional<TextLines> shrunk;
    // Text that should not wrap is first tried on a single line. Only if that fails may it take
    // more lines, and then it starts at a reduced scale.
    if (!style.wraps) {
        shrunk = ShrinkToFit(text, box, false, std::max(smallest, SmallestScaleBeforeSecondLine));
    }
    if (!shrunk) {
        shrunk = ShrinkToFit(text, box, true, smallest, style.wraps ? 1 : std::max(smallest, LargestScaleOnSecondLine));
    }
    if (shrunk) {
        return *shrunk;
    }
    // Nothing has fitted without splitting a word. Full size is used if it fits with split words,
    // otherwise the smallest scale, even though that may stick out of the box.
    TextLines full = text.Wrap(width);
    return Fits(full, box) ? full : text.Wrap(width, smallest);
}

void AddBar(DrawList& list, const Pen& pen, const Rect& rect, Color color) {
    BoxStyle style;
    style.corners.fill(color);
    list.AddBox(pen, rect, style);
}

}  // namespace

struct Text::Typeset {
    ShapedText shaped;
    bool dottedCapitalI = false;
    // The size for which the lines were last broken. It is empty after shaping, so that `Fitted`
    // places new text in any case.
    std::optional<Vec2> box;
    PlacedText placed;
    // The point that glyphs, lines and carets are relative to: the top left of the padded area,
    // less the scroll. Lines further down have smaller y.
    Vec2 origin{};
    Vec2 scroll{};
    bool overflows = false;
    bool isStale = false;  ///< The text or its style has changed since it was shaped.
};

// Both are defined here because `Typeset` is complete only in this file.
Text::Text() = default;
Text::~Text() = default;

void Text::SetText(std::string_view markup) {
    Assign(markup, false);
}

void Text::SetLiteral(std::string_view text) {
    Assign(text, true);
}

void Text::Assign(std::string_view text, bool isLiteral) {
    // Setting the same text again, even in every frame, costs no layout.
    if (source == text && sourceIsLiteral == isLiteral) {
        return;
    }
    source = text;
    sourceIsLiteral = isLiteral;
    EditStyle();
}

// The change is announced before the caller makes it. Call this anew for each change: a write
// through a reference kept from earlier goes unnoticed once the text has been shaped again.
TextStyle& Text::EditStyle() {
    if (typeset) {
        typeset->isStale = true;
    }
    GetElement().Invalidate();
    return style;
}

StyledText Text::Parse() const {
    return sourceIsLiteral || style.literal ? PlainText(source) : ParseMarkup(source);
}

std::string Text::PlainString() const {
    return EncodeUtf8(Parse().characters);
}

Text::Typeset& Text::Shaped() {
    System& system = System::Of(GetApp());
    // The rule for the dotted capital belongs to the whole system, so a switch of language is
    // noticed here and not through `EditStyle`.
    if (!typeset || typeset->isStale || typeset->dottedCapitalI != system.dottedCapitalI) {
        const Vec2 scroll = typeset ? typeset->scroll : Vec2(0);  // kept, so that the text does not jump during typing
        StyledText text = Parse();
        if (style.capitals) {
            ToCapitals(text.characters, system.dottedCapitalI);
        }
        typeset = std::make_unique<Typeset>(ShapedText(std::move(text), style.font, style.size, system.GetFonts()),
                                            system.dottedCapitalI);
        typeset->scroll = scroll;
        ++system.work.shapings;
    }
    return *typeset;
}

float Text::PreferredWidth() {
    // Rounded up, so that a box of this width is not a fraction too narrow for the text.
    return source.empty() ? 0 : std::ceil(Shaped().shaped.Wrap(Infinity).size.x);
}

float Text::PreferredHeight(float width) {
    return std::ceil(Shaped().shaped.Wrap(style.wraps ? width : Infinity).size.y);
}

Text::Typeset& Text::Fitted(const Element& element) {
    Typeset& set = Shaped();
    const Rect area = element.GetLayout().padding.Inside(element.LaidOutRect());
    if (set.box != area.Size()) {
        set.box = area.Size();
        const bool isPlayers = sourceIsLiteral || style.literal;
        // Literal text does not shrink as far as other text: it is cut with an ellipsis instead.
        const Overflow overflow = style.overflow == Overflow::Shrink && isPlayers ? Overflow::Ellipsis : style.overflow;
        const TextLines lines = BreakLines(set.shaped, style, overflow, *set.box);
        // Reported for `Overflow::Shrink` alone. Text that is cut, spills or scrolls does not
        // count as overflowing.
        set.overflows = overflow == Overflow::Shrink && !source.empty() && !Fits(lines, *set.box);
        set.placed = set.shaped.Place(lines, *set.box, style.alignment);
    }
    // Runs on every call, since the cursor can move while the text and the box stay the same.
    FollowCursor(set);
    set.origin = Vec2(area.min.x, area.max.y) - set.scroll;
    return set;
}

void Text::FollowCursor(Typeset& set) const {
    if (!cursor) {
        set.scroll = Vec2(0);
        return;
    }
    // When text has been erased, this scrolls back, so that no part of the box stays empty that text could fill.
    const std::vector<PlacedLine>& lines = set.placed.lines;
    const float left = std::ranges::min(lines, {}, &PlacedLine::left).left;
    const float right = std::ranges::max(lines, {}, &PlacedLine::right).right + CaretWidth;
    const float bottom = lines.back().top - lines.back().size * LineSpacing;
    // With text from 0 to 250, caret included, and a box 200 wide, the scroll may go from 0 to 50.
    // Once the text has shrunk to 120, the range is 0 to 0 and the scroll returns to the start.
    set.scroll.x = Clamp(set.scroll.x, std::min(left, 0.0f), std::max(right - set.box->x, 0.0f));
    set.scroll.y = Clamp(set.scroll.y, std::min(bottom + set.box->y, 0.0f), std::max(lines.front().top, 0.0f));

    const Vec2 caret = set.placed.carets[std::min(cursor->caret, set.placed.carets.size() - 1)];
    // Limited to half the box, since in a box lower than a line the bounds of the vertical clamp
    // below would otherwise cross.
    const float halfLine = std::min(style.size * LineSpacing, set.box->y) / 2;
    // Moves no further than the caret needs: at x = 230 in a box 200 wide, a scroll of 0 becomes
    // 32, which shows the caret with its width of 2.
    set.scroll.x = Clamp(set.scroll.x, caret.x + CaretWidth - set.box->x, caret.x);
    set.scroll.y = Clamp(set.scroll.y, caret.y + halfLine, caret.y - halfLine + set.box->y);
}

bool Text::Overflows() {
    GetElement().Rebuild();
    return Fitted(GetElement()).overflows;
}

Vec2 Text::CaretPoint(std::size_t character) {
    GetElement().Rebuild();
    const Typeset& set = Fitted(GetElement());
    // An index past the end gives the last caret.
    return set.origin + set.placed.carets[std::min(character, set.placed.carets.size() - 1)];
}

std::size_t Text::CharacterAt(Vec2 point) {
    GetElement().Rebuild();
    const Typeset& set = Fitted(GetElement());
    const auto nearest = std::ranges::min_element(set.placed.carets, {}, [&](Vec2 caret) {
        // Height is compared first, so the nearest line wins and then the nearest caret on it. A
        // caret 2 away in y and 50 in x beats one 20 away in y and 0 in x.
        const Vec2 apart = glm::abs(set.origin + caret - point);
        return std::pair(apart.y, apart.x);
    });
    return static_cast<std::size_t>(nearest - set.placed.carets.begin());
}

void Text::Draw(DrawList& list, const Pen& outerPen, const Element& element) {
    // An empty field with a cursor goes on, so that its caret is drawn.
    if (source.empty() && !cursor) {
        return;
    }
    const Typeset& set = Fitted(element);
    Pen pen = outerPen;
    if (style.overflow == Overflow::Scroll) {
        pen.clip = Clip{pen.toPixels.Apply(element.LaidOutRect())}.Within(pen.clip);
    }
    // The selection is listed before the glyphs, so it lies beneath them.
    if (cursor) {
        DrawCursor(list, pen, set);
    }

    const Color base = GetColor();
    // All shadows come before the first glyph, so that none falls on a neighbouring letter.
    if (style.shadow) {
        for (const PlacedGlyph& glyph : set.placed.glyphs) {
            list.AddGlyph(pen, glyph.id, set.origin + glyph.pen + ShadowOffset, glyph.size,
                          Colors::Black.WithAlpha(ShadowAlpha * base.a));
        }
    }
    for (const PlacedGlyph& glyph : set.placed.glyphs) {
        const std::optional<Color>& tagged = set.shaped.Source().styles[glyph.character].color;
        // A colour from the markup keeps its own alpha but fades with the text: 0.5 of 0.5 leaves
        // 0.25.
        list.AddGlyph(pen, glyph.id, set.origin + glyph.pen, glyph.size,
                      tagged ? tagged->WithAlpha(tagged->a * base.a) : base);
    }
    if (style.struckThrough) {
        for (const PlacedLine& line : set.placed.lines) {
            const Vec2 start = set.origin + Vec2(line.left, line.baseline + line.size * StrikeHeight);
            AddBar(list, pen, {start, start + Vec2(line.right - line.left, line.size * StrikeThickness)}, base);
        }
    }
}

void Text::DrawCursor(DrawList& list, const Pen& pen, const Typeset& set) const {
    const std::vector<Vec2>& carets = set.placed.carets;
    const Vec2 halfLine{0, style.size * LineSpacing / 2};
    // The caret may lie on either side of the anchor. Both are limited to the last caret, as they
    // may be older than the text.
    const std::size_t end = std::min(std::max(cursor->caret, cursor->anchor), carets.size() - 1);
    for (std::size_t index = std::min(cursor->caret, cursor->anchor); index < end; ++index) {
        const Vec2 from = set.origin + carets[index];
        const Vec2 to = set.origin + carets[index + 1];
        // Neighbouring carets at different heights belong to different lines, and a bar between
        // them would cover both lines.
        if (from.y != to.y) {
            continue;
        }
        AddBar(list, pen, {glm::min(from, to) - halfLine, glm::max(from, to) + halfLine},
               cursor->color.WithAlpha(SelectionAlpha));
    }
    if (cursor->caretShows) {
        const Vec2 caret = set.origin + carets[std::min(cursor->caret, carets.size() - 1)];
        AddBar(list, pen, {caret - halfLine, caret + halfLine + Vec2(CaretWidth, 0)}, cursor->color);
    }
}

}  // namespace Engine::Ui
