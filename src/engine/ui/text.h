#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "engine/ui/geometry.h"
#include "engine/ui/graphic.h"
#include "engine/ui/text/fonts.h"
#include "engine/ui/text/markup.h"

namespace Engine::Ui {

/// What becomes of text that is too large for its box.
enum class Overflow {
    Shrink,    ///< It gets smaller. If that is not enough, it runs over, which means that its box should be larger. A
               ///< text that a player wrote gets an ellipsis instead.
    Ellipsis,  ///< It gets a little smaller and is then cut off with "…".
    Spill,     ///< It runs over on purpose.
    Scroll     ///< It is clipped and follows the cursor.
};

struct TextStyle {
    Font font = Font::Body;
    float size = 20;          ///< canvas units to the em
    Vec2 alignment{0, 0.5f};  ///< 0..1 from left to right and from top to bottom
    Overflow overflow = Overflow::Shrink;
    bool wraps = false;
    bool capitals = false;
    bool struckThrough = false;
    bool shadow = false;   ///< for text directly over the 3D view
    bool literal = false;  ///< even SetText reads no tags
};

/// A caret and a selection, as indices of characters.
struct TextCursor {
    std::size_t caret = 0;
    std::size_t anchor = 0;
    bool caretShows = true;
    Color color;
};

/// Text in any script, inside its element's padding. It is shaped when first measured or drawn, and again only after a
/// change.
class Text final : public Graphic {
public:
    Text();
    ~Text() override;

    /// Returns the text as it was set, with its tags.
    const std::string& GetText() const { return source; }
    /// Reads tags (see ParseMarkup). For text from players, use Escape first, or SetLiteral.
    void SetText(std::string_view markup);
    /// For text from players: shown exactly, and cut off with an ellipsis if it is too long.
    void SetLiteral(std::string_view text);
    bool IsLiteral() const { return sourceIsLiteral; }
    /// Without tags.
    std::string PlainString() const;

    const TextStyle& Style() const { return style; }
    /// For changing: `label->EditStyle().struckThrough = true`.
    TextStyle& EditStyle();

    /// Returns the width on one line, at full size.
    float PreferredWidth() override;
    float PreferredHeight(float width) override;
    /// True when the text does not fit its box although it should.
    bool Overflows();

    // For text fields. Points are in the entity's space.

    void SetCursor(std::optional<TextCursor> value) { cursor = value; }
    Vec2 CaretPoint(std::size_t character);
    std::size_t CharacterAt(Vec2 point);

    void Draw(DrawList& list, const Pen& pen, const Element& element) override;

private:
    struct Typeset;

    void Assign(std::string_view text, bool isLiteral);
    StyledText Parse() const;
    Typeset& Shaped();
    /// Returns the text as laid out for the element's box. `origin` is the box's top left corner, moved by the
    /// scrolling.
    Typeset& Fitted(const Element& element);
    void FollowCursor(Typeset& set) const;
    void DrawCursor(DrawList& list, const Pen& pen, const Typeset& set) const;

    std::string source;
    bool sourceIsLiteral = false;
    TextStyle style;
    std::optional<TextCursor> cursor;
    std::unique_ptr<Typeset> typeset;
};

}  // namespace Engine::Ui
