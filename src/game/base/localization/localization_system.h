#pragma once

#include <string>
#include <string_view>

#include "game/base/framework/engine.h"
#include "rules/languages.h"

namespace Kestrum {

/// Every text that a player reads, by its key in the tables of data/localisation (see docs/languages.md).
class LocalizationSystem {
public:
    /// Settings files and reports store these numbers, so they must not change.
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
    static constexpr int LanguageCount = Rules::LanguageCount;

    /// Returns the text of a key. For an unknown key it is empty, and an error is logged so that tests fail.
    static std::string GetLocalisedValue(std::string_view key);
    static bool HasKey(std::string_view key);
    /// Returns a name, or what a player wrote, for use inside a translated text. In Arabic, a sign or number at its
    /// edge would otherwise change sides: "wolf_" would read "_wolf".
    static std::string NameInText(std::string_view name);
    /// Returns a name followed by the text of `key`, as in "wolf joined".
    static std::string SentenceAbout(std::string_view name, std::string_view key);

    static Language GetLanguage();
    /// Only the settings call this, because they also announce the change.
    static void SetLanguage(Language language);

    // ColumnCode and NameKey throw for a number that is not a Language.

    /// The title of the language's column in the text tables: "en", "tr", ...
    static std::string_view ColumnCode(Language language);
    /// The text key of the language's name, which equals the name of its enumerator.
    static std::string_view NameKey(Language language);
};

}  // namespace Kestrum
