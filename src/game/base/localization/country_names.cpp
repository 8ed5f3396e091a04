/*
 * Finds a country's name in a map from lower-case code to name, built for one locale at a time and
 * cached under that locale. Building joins two sources: the ISO 3166 list gives codes and English
 * names, and the locale's catalogue maps those English names to translations. The list is required
 * and its absence throws, while a missing catalogue only leaves the names in English.
 */
#include "game/base/localization/country_names.h"

#include <array>
#include <cstring>
#include <map>

#include <nlohmann/json.hpp>

#include "engine/core/cache.h"
#include "engine/core/files.h"
#include "engine/core/json.h"
#include "engine/core/text.h"
#include "rules/json_reader.h"

namespace Kestrum {
namespace {

using Names = std::map<std::string, std::string, std::less<>>;

constexpr const char* CountryList = "/usr/share/iso-codes/json/iso_3166-1.json";
constexpr const char* LocaleFolder = "/usr/share/locale";
// Indexed by the number of a Language, so the order must match that enumeration. These are the
// system's locale names and can differ from the text tables' codes: Filipino is "tl" here but
// "fil" there.
constexpr std::array<std::string_view, LocalizationSystem::LanguageCount> Locales{
    "en", "tr", "ru", "az", "es", "ar", "bg", "fr", "id", "pl", "pt", "th", "uk", "be", "ro", "tl", "vi", "zh_CN"};

/// Reads a compiled message catalogue. The C library's own reader depends on the process's locale, but each App has its
/// own language. The file begins with 32-bit words: a magic number, a revision, the number of texts, and the offsets of
/// two tables of (length, offset) pairs, for the originals and for the translations.
Names ReadTranslations(std::string_view file) {
    constexpr std::size_t Magic = 0x950412DE;
    constexpr std::size_t WordBytes = sizeof(std::uint32_t);
    constexpr std::size_t CountOffset = 2 * WordBytes;
    constexpr std::size_t OriginalsOffset = 3 * WordBytes;
    constexpr std::size_t TranslationsOffset = 4 * WordBytes;
    // A word beyond the end reads as 0, so an empty or very short file fails the check of the
    // magic number and gives no texts. Words are read in the machine's own byte order, so a
    // catalogue in the other order fails it too.
    const auto wordAt = [&](std::size_t offset) -> std::size_t {
        std::uint32_t word = 0;
        if (offset + sizeof(word) <= file.size()) {
            std::memcpy(&word, file.data() + offset, sizeof(word));
        }
        return word;
    };
    // With a table at 28, the pair of text 2 starts at 28 + 2 * 8 = 44: its length is at 44 and
    // its offset at 48. The offset is limited to the file's size because substr throws beyond it;
    // substr itself shortens a length that is too long.
    const auto textAt = [&](std::size_t table, std::size_t index) {
        const std::size_t pair = table + index * 2 * WordBytes;
        return file.substr(std::min(wordAt(pair + WordBytes), file.size()), wordAt(pair));
    };

    Names translations;
    // The limit keeps a damaged count from running the loop up to four billion times.
    const std::size_t count = wordAt(0) == Magic ? std::min(wordAt(CountOffset), file.size()) : 0;
    for (std::size_t index = 0; index < count; ++index) {
        translations.emplace(textAt(wordAt(OriginalsOffset), index), textAt(wordAt(TranslationsOffset), index));
    }
    return translations;
}

Names ReadNames(std::string_view locale) {
    const auto catalogue = std::filesystem::path(LocaleFolder) / locale / "LC_MESSAGES/iso_3166-1.mo";
    const Names translations = ReadTranslations(ReadFile(catalogue).ValueOr(""));
    const Json list = Rules::ValueOrThrow(ParseJson(Rules::ValueOrThrow(ReadFile(CountryList))));

    Names names;
    for (const Json& country : list.at("3166-1")) {
        const std::string formal = country.value("name", "");
        const std::string common = country.value("common_name", formal);
        // The list's common name is also what is shown without a translation, so its translation
        // is preferred. The formal name is the second try, for catalogues that translate only that
        // one.
        auto translation = translations.find(common);
        if (translation == translations.end()) {
            translation = translations.find(formal);
        }
        names[ToLower(country.value("alpha_2", ""))] = translation != translations.end() ? translation->second : common;
    }
    return names;
}

}  // namespace

std::string CountryName(std::string_view code, LocalizationSystem::Language language) {
    const auto index = static_cast<std::size_t>(language);
    // A number outside the enumeration, including a negative one, which the cast makes huge, falls
    // back to English.
    const std::string_view locale = Locales[index < Locales.size() ? index : 0];
    const auto names = Cached<Names>("countries/" + std::string(locale), [&] { return ReadNames(locale); });
    const auto found = names->find(code);
    return found != names->end() ? found->second : "";
}

}  // namespace Kestrum
