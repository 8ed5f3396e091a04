/*
 * Brings names to the form in which they are stored, and decides whether a new one may be taken.
 * The answer comes from IsValidUsername, which puts the name through the tidying and normalising
 * functions and accepts it only if nothing changes. It corrects nothing itself, so a caller must
 * normalise what was typed beforehand. Characters that cannot be seen are left to
 * HasNoHiddenCharacters.
 */
#include "rules/names.h"

#include "engine/core/letter_case.h"
#include "engine/core/text.h"

namespace Rules {
namespace {

constexpr char32_t NonJoiner = U'\u200C';
constexpr char32_t Joiner = U'\u200D';

bool IsArabicLetter(char32_t character) {
    return (character >= U'\u0620' && character <= U'\u064A') || (character >= U'\u0671' && character <= U'\u06D3');
}

/// Whether the Arabic letter never joins the next one. After such a letter, a character that prevents joining has no
/// visible effect.
bool NeverJoinsNext(char32_t letter) {
    constexpr std::u32string_view Single =
        U"\u0621\u0622\u0623\u0624\u0625\u0627\u0629\u0648\u0649\u06C0\u06CD\u06CF\u06D2\u06D3";
    return Single.find(letter) != std::u32string_view::npos || (letter >= U'\u062F' && letter <= U'\u0632') ||
           (letter >= U'\u0671' && letter <= U'\u0677') || (letter >= U'\u0688' && letter <= U'\u0699') ||
           (letter >= U'\u06C3' && letter <= U'\u06CB');
}

/// Whether a joiner changes how the characters around it are drawn.
bool Shows(char32_t joiner, char32_t before, char32_t after) {
    constexpr char32_t BengaliRa = U'\u09B0';
    // After a virama, either joiner can change how the consonants combine, but not if a blank or
    // another invisible character follows.
    if (Engine::IsVirama(before)) {
        return !Engine::IsWhiteSpace(after) && !Engine::IsInvisible(after);
    }
    if (joiner == Joiner) {
        return before == BengaliRa && Engine::IsVirama(after);
    }
    // A non-joiner after U+0628 parts it from the next letter, so it shows. After U+0627, which
    // does not join onwards, it would be hidden.
    return IsArabicLetter(before) && !NeverJoinsNext(before) && IsArabicLetter(after);
}

}  // namespace

bool HasNoHiddenCharacters(std::string_view name) {
    const std::u32string characters = Engine::DecodeUtf8(name);
    for (std::size_t i = 0; i < characters.size(); ++i) {
        const char32_t character = characters[i];
        const bool isOuter = i == 0 || i + 1 == characters.size();
        if (character == NonJoiner || character == Joiner) {
            // `isOuter` is tested first, which keeps both neighbours inside the text.
            if (isOuter || !Shows(character, characters[i - 1], characters[i + 1])) {
                return false;
            }
        } else if (Engine::IsControl(character) || Engine::IsInvisible(character) ||
                   (Engine::IsWhiteSpace(character) && (isOuter || character != U' '))) {
            return false;
        }
    }
    return true;
}

std::string TidyBlanks(std::string_view typed) {
    std::string name(Engine::Trim(typed));
    // One pass can leave a pair: four blanks become two, and only the next pass makes them one.
    while (name.find("  ") != std::string::npos) {
        name = Engine::ReplaceAll(name, "  ", " ");
    }
    return name;
}

std::string NormalizeUsername(std::string_view typed) {
    return Engine::Compose(Engine::ToLower(Engine::Trim(typed)));
}

bool IsValidUsername(std::string_view name, int shortest) {
    constexpr std::string_view IllegalInKeys = "./#$[]";
    if (!Engine::IsValidUtf8(name) || name.find_first_of(IllegalInKeys) != std::string_view::npos) {
        return false;
    }
    // A character beyond U+FFFF counts as two units, so seven of them fill the limit of 14.
    const int length = Engine::Utf16Length(name);
    return length >= shortest && length <= LongestUsername && name == NormalizeUsername(TidyBlanks(name)) &&
           HasNoHiddenCharacters(name);
}

}  // namespace Rules
