#pragma once

#include <string>
#include <string_view>

#include "game/base/framework/engine.h"

namespace Kestrum {

/// Every text that a player reads, by key, from the tables in data/localisation (see docs/languages.md).
class LocalizationSystem {
public:
    /// The numbers are stored in the settings and in reports.
    enum class Language {
        english,
        turkish,
        russian,
        azerbaycan,
        spanish,
        arabic,
        bulgarian,
        french,
        endonesian,
        polish,
        portuguese,
        thai,
        ukrainian,
        belarusian,
        romanian,
        filipino,
        vietnamese,
        simplifiedChinese
    };
    static constexpr int LanguageCount = 18;

    /// An unknown key gives no text and logs an error, so that tests fail on it.
    static std::string GetLocalisedValue(std::string_view key);
    static bool HasKey(std::string_view key);
    /// A name followed by that text, as in "wolf joined".
    static std::string SentenceAbout(std::string_view name, std::string_view key);

    static Language GetLanguage();
    /// For the settings, which also announce the change.
    static void SetLanguage(Language language);

    // Both need one of the 18 languages.

    /// The title of the language's column: "en", "tr", ...
    static std::string_view ColumnCode(Language language);
    /// The key of the language's name, which is the name of its enumerator.
    static std::string_view NameKey(Language language);
};

}  // namespace Kestrum
