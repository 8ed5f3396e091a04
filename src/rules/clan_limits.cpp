/*
 * Brings typed clan names and tags into their stored form and checks clan texts against the
 * limits. Names and tags are valid only if correcting them again would change nothing, while
 * descriptions and announcements go through a check that allows line breaks.
 */
#include "rules/clan_limits.h"

#include <algorithm>

#include "engine/core/letter_case.h"
#include "engine/core/text.h"
#include "rules/names.h"

namespace Kestrum::Morvask2::Clan {
namespace {

bool HasLength(std::string_view text, int shortest, int longest) {
    const int length = Engine::Utf16Length(text);
    return Engine::IsValidUtf8(text) && length >= shortest && length <= longest;
}

bool IsLongText(std::string_view text, int shortest, int longest) {
    const auto isAllowed = [](char32_t character) { return character == U'\n' || !Engine::IsControl(character); };
    // The length check comes first because it also refuses invalid UTF-8, which then never reaches
    // the decoding.
    return HasLength(text, shortest, longest) && std::ranges::all_of(Engine::DecodeUtf8(text), isAllowed);
}

}  // namespace

std::string CorrectName(std::string_view typed) {
    return Engine::Compose(Rules::TidyBlanks(typed));
}

std::string CorrectTag(std::string_view typed) {
    // Composed again because changing the case can leave text that is no longer in composed form.
    return Engine::Compose(Engine::ToUpper(CorrectName(typed)));
}

bool IsValidName(std::string_view name) {
    return HasLength(name, ShortestName, LongestName) && Rules::HasNoHiddenCharacters(name) &&
           name == CorrectName(name);
}

bool IsValidTag(std::string_view tag) {
    return HasLength(tag, 1, LongestTag) && Rules::HasNoHiddenCharacters(tag) && tag == CorrectTag(tag);
}

bool IsValidRoleName(std::string_view name) {
    return HasLength(name, 0, LongestRoleName) && Rules::HasNoHiddenCharacters(name);
}

bool IsValidDescription(std::string_view text) {
    return IsLongText(text, 1, LongestDescription);
}

bool IsValidAnnouncement(std::string_view text) {
    return IsLongText(text, 0, LongestAnnouncement);
}

}  // namespace Kestrum::Morvask2::Clan
