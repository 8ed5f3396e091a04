#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/color.h"

namespace Engine::Ui {

/// The style that the open tags give to one character.
struct CharacterStyle {
    std::optional<Color> color;
    float size = 0;   ///< canvas units; 0 keeps the label's size
    float scale = 1;  ///< factor for the size
    bool bold = false;
};

/// Characters with the tags taken out. Both lists have the same length.
struct StyledText {
    std::u32string characters;
    std::vector<CharacterStyle> styles;
};

/// Reads `<b>`, `<br>`, `<color=#RRGGBB>`, `<color=name>`, `<size=20>`, `<size=70%>` and their closing tags. An
/// unclosed tag runs to the end, a stray closing tag is dropped, and anything else in angle brackets is ordinary text.
StyledText ParseMarkup(std::string_view markup);

/// The text as it stands, with no tags read.
StyledText PlainText(std::string_view text);

/// Makes text safe to put inside markup: it will be shown exactly as written.
std::string Escape(std::string_view text);

/// Turns letters into capitals. In Turkish and Azerbaijani the capital of "i" keeps its dot.
void ToCapitals(std::u32string& characters, bool dottedCapitalI);

}  // namespace Engine::Ui
