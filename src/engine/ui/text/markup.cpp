/*
 * Turns a string with tags into characters and a style for each, in one pass from left to right.
 * Read alternates between plain stretches, which Append decodes and styles, and tags, which
 * ApplyTag turns into changes of the reader's state: a stack of colours, a stack of sizes and a
 * depth for bold. Append looks only at the tops of the stacks, so inner tags replace outer ones
 * until they close. Text without markup goes through Append alone.
 */
#include "engine/ui/text/markup.h"

#include <algorithm>
#include <charconv>
#include <cstdint>

#include <utf8proc.h>

#include "engine/core/text.h"

namespace Engine::Ui {
namespace {

// Counts both brackets, so at most 22 characters can stand between them.
constexpr std::size_t LongestTag = 24;
constexpr int LargestSize = 400;  ///< units or per cent

struct NamedColor {
    std::string_view name;
    std::uint32_t rgb;
};

constexpr NamedColor NamedColors[] = {
    {"black", 0x0E1216},  {"white", 0xFFFFFF},  {"grey", 0x93A1AD}, {"gray", 0x93A1AD},
    {"red", 0xE5484D},    {"green", 0x6CC24A},  {"blue", 0x4DA3FF}, {"yellow", 0xFFD940},
    {"orange", 0xFFA125}, {"purple", 0xB07CFF}, {"cyan", 0x4DD9E8}, {"lightblue", 0xA6D1FF},
};

std::optional<Color> ParseColor(std::string_view value) {
    for (const NamedColor& named : NamedColors) {
        if (named.name == value) {
            return Color::Hex(named.rgb);
        }
    }
    return value.starts_with('#') ? Color::Parse(value) : std::nullopt;
}

class MarkupReader {
public:
    StyledText Read(std::string_view markup) {
        while (!markup.empty()) {
            const std::size_t open = std::min(markup.find('<'), markup.size());
            Append(markup.substr(0, open));
            markup.remove_prefix(open);
            if (markup.empty()) {
                break;
            }
            const std::size_t close = markup.substr(0, LongestTag).find('>');
            if (close != std::string_view::npos && ApplyTag(markup.substr(1, close - 1))) {
                markup.remove_prefix(close + 1);
            } else {
                // Only the bracket is consumed, so a tag can still follow: in "<<b>x" the first
                // "<" is shown and "<b>" is then read.
                Append("<");
                markup.remove_prefix(1);
            }
        }
        return std::move(text);
    }

    void Append(std::string_view bytes) {
        // Entries in `sizes` set only size and scale; bold and colour are filled in here.
        CharacterStyle style = sizes.empty() ? CharacterStyle{} : sizes.back();
        style.bold = boldDepth > 0;
        if (!colors.empty()) {
            style.color = colors.back();
        }
        for (const char32_t character : DecodeUtf8(bytes)) {
            // Dropped so that a Windows line ending makes one line break.
            if (character == U'\r') {
                continue;
            }
            const bool isControl = character < U' ' && character != U'\n';
            text.characters.push_back(isControl ? U' ' : character);
            text.styles.push_back(style);
        }
    }

    StyledText text;

private:
    bool ApplyTag(std::string_view tag) {
        if (tag == "br" || tag == "lt") {
            Append(tag == "br" ? "\n" : "<");
        } else if (tag == "b") {
            ++boldDepth;
        } else if (tag == "/b") {
            // Without the floor, a stray closing tag would cancel the next opening one.
            boldDepth = std::max(boldDepth - 1, 0);
        } else if (tag == "/color") {
            if (!colors.empty()) {
                colors.pop_back();
            }
        } else if (tag == "/size") {
            if (!sizes.empty()) {
                sizes.pop_back();
            }
        } else {
            const std::size_t equals = tag.find('=');
            if (equals == std::string_view::npos) {
                return false;
            }
            const std::string_view name = tag.substr(0, equals);
            const std::string_view value = tag.substr(equals + 1);
            return (name == "color" && OpenColor(value)) || (name == "size" && OpenSize(value));
        }
        return true;
    }

    bool OpenColor(std::string_view value) {
        const std::optional<Color> color = ParseColor(value);
        if (color) {
            colors.push_back(*color);
        }
        return color.has_value();
    }

    bool OpenSize(std::string_view value) {
        const bool relative = value.ends_with('%');
        const char* end = value.data() + value.size() - (relative ? 1 : 0);
        int number = 0;
        // The whole value must be a number above 0: "20px" stops short of the end, and an empty or
        // overflowing value leaves 0. "70%" is read without its sign and gives a scale of 0.7;
        // "500" is cut to 400.
        if (std::from_chars(value.data(), end, number).ptr != end || number <= 0) {
            return false;
        }
        const auto amount = static_cast<float>(std::min(number, LargestSize));
        CharacterStyle style;
        if (relative) {
            style.scale = amount / 100;
        } else {
            style.size = amount;
        }
        sizes.push_back(style);
        return true;
    }

    std::vector<Color> colors;
    std::vector<CharacterStyle> sizes;
    int boldDepth = 0;
};

}  // namespace

StyledText ParseMarkup(std::string_view markup) {
    return MarkupReader().Read(markup);
}

StyledText PlainText(std::string_view text) {
    MarkupReader reader;
    // With no tag open, each character gets the default style; control characters are still
    // replaced.
    reader.Append(text);
    return std::move(reader.text);
}

std::string Escape(std::string_view text) {
    // Only "<" can start a tag, so ">" stays as it is. Escaping twice would show the "<lt>" of the
    // first round.
    return ReplaceAll(text, "<", "<lt>");
}

void ToCapitals(std::u32string& characters, bool dottedCapitalI) {
    // Replaces one for one, so the styles of a StyledText still match its characters.
    for (char32_t& character : characters) {
        if (dottedCapitalI && character == U'i') {
            character = U'İ';
        } else {
            character = static_cast<char32_t>(utf8proc_toupper(static_cast<utf8proc_int32_t>(character)));
        }
    }
}

}  // namespace Engine::Ui
