/*
 * Supplies the build's version and parses dotted version texts in two ways. ParseVersion wants at
 * least three parts and drops the rest, while ParseVersionParts keeps every part and limits their
 * number.
 */
#include "rules/versions.h"

#include "engine/core/text.h"

namespace Rules {

std::string_view GameVersion() {
    return MORVASK_VERSION;
}

std::optional<Version> ParseVersion(std::string_view text) {
    const std::vector<std::string_view> parts = Engine::Split(text, '.');
    Version version{};
    for (std::size_t index = 0; index < version.size(); ++index) {
        const std::optional<int> number = index < parts.size() ? Engine::ParseInt(parts[index]) : std::nullopt;
        if (!number) {
            return std::nullopt;
        }
        version[index] = *number;
    }
    return version;
}

std::optional<std::vector<int>> ParseVersionParts(std::string_view text) {
    std::vector<int> version;
    for (const std::string_view part : Engine::Split(text, '.')) {
        // The -1 folds unreadable and negative parts into one refusal. AnyVersion is refused too,
        // so it has to be recognised before parsing.
        const int number = Engine::ParseInt(part).value_or(-1);
        if (number < 0) {
            return std::nullopt;
        }
        version.push_back(number);
    }
    return version.size() >= 2 && version.size() <= 4 ? std::optional(version) : std::nullopt;
}

}  // namespace Rules
