/*
 * Keeps the chosen language and turns text keys into texts in it. The language's number does three
 * jobs: it indexes the list of languages here, picks the cell in a row of the text table, and is
 * what settings store. Names put into sentences pass through NameInText, which adds direction
 * marks only in Arabic.
 */
#include "game/base/localization/localization_system.h"

#include <array>

#include <fmt/format.h>

#include "engine/core/log.h"
#include "engine/scene/app.h"
#include "engine/ui/system.h"
#include "game/base/localization/text_table.h"

namespace Kestrum {
namespace {

using Language = LocalizationSystem::Language;

struct LanguageNames {
    std::string_view code;
    std::string_view nameKey;
};

// Must stay in the order of Language. The text table looks for the first column title that
// contains the code, so a code must not also occur in the title of an earlier column.
constexpr std::array<LanguageNames, LocalizationSystem::LanguageCount> Languages{{
    {"en", "english"},
    {"tr", "turkish"},
    {"ru", "russian"},
    {"az", "azerbaycan"},
    {"esp", "spanish"},
    {"ar", "arabic"},
    {"bg", "bulgarian"},
    {"fr", "french"},
    {"id", "endonesian"},
    {"pl", "polish"},
    {"pt", "portuguese"},
    {"th", "thai"},
    {"ua", "ukrainian"},
    {"be", "belarusian"},
    {"ro", "romanian"},
    {"fil", "filipino"},
    {"vn", "vietnamese"},
    {"sc", "simplifiedChinese"},
}};

// Held through Shared, because each App has its own language. It is English until SetLanguage is
// called.
struct ChosenLanguage {
    Language language = Language::english;
};

}  // namespace

std::string LocalizationSystem::GetLocalisedValue(std::string_view key) {
    const auto column = static_cast<std::size_t>(GetLanguage());
    // For a language number outside the table, the key itself is shown. A known key without a
    // translation returns its empty cell, and nothing is logged.
    if (column >= Languages.size()) {
        return std::string(key);
    }
    const TextTable::Row* row = TextTable::Get().Find(key);
    if (!row) {
        Log::Error("Missing text key \"{}\": add it to a table in data/localisation.", key);
        return {};
    }
    return (*row)[column];
}

std::string LocalizationSystem::NameInText(std::string_view name) {
    // U+2068 and U+2069 isolate the name: its direction is worked out from its own letters, and it
    // does not reorder the text around it.
    return GetLanguage() == Language::arabic ? fmt::format("\u2068{}\u2069", name) : std::string(name);
}

std::string LocalizationSystem::SentenceAbout(std::string_view name, std::string_view key) {
    // Without the mark, a name in Latin letters at the start would turn the whole Arabic sentence left to right.
    constexpr std::string_view RightToLeftMark = "\u200F";
    const std::string_view start = GetLanguage() == Language::arabic ? RightToLeftMark : "";
    return fmt::format("{}{} {}", start, NameInText(name), GetLocalisedValue(key));
}

bool LocalizationSystem::HasKey(std::string_view key) {
    return TextTable::Get().Find(key) != nullptr;
}

Language LocalizationSystem::GetLanguage() {
    return Shared<ChosenLanguage>().language;
}

void LocalizationSystem::SetLanguage(Language language) {
    Shared<ChosenLanguage>().language = language;
    // In Turkish and Azerbaijani the capital of "i" is "İ". The flag is assigned on each change,
    // so that leaving these languages clears it again.
    Ui::System::Current().dottedCapitalI = language == Language::turkish || language == Language::azerbaycan;
}

std::string_view LocalizationSystem::ColumnCode(Language language) {
    return Languages.at(static_cast<std::size_t>(language)).code;
}

std::string_view LocalizationSystem::NameKey(Language language) {
    return Languages.at(static_cast<std::size_t>(language)).nameKey;
}

}  // namespace Kestrum
