#include "rules/names.h"

#include <algorithm>

#include "engine/core/text.h"

namespace Rules {

std::string NormalizeUsername(std::string_view typed) {
    return Engine::ToLower(typed);
}

bool IsValidUsername(std::string_view name, int shortest) {
    constexpr std::string_view IllegalInKeys = "./#$[]";
    if (!Engine::IsValidUtf8(name) || name.find_first_of(IllegalInKeys) != std::string_view::npos) {
        return false;
    }
    const int length = Engine::Utf16Length(name);
    return length >= shortest && length <= LongestUsername && name == NormalizeUsername(name) &&
           std::ranges::none_of(Engine::DecodeUtf8(name), Engine::IsControl);
}

}  // namespace Rules
