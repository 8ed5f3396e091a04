/*
 * Checks the shipped translations themselves, not the code that reads them: that they are
 * complete, keep the marks of the English and can be drawn in every typeface. The first test reads
 * the pieces one by one, because repeated keys can no longer be seen once the pieces are joined.
 * The other two go through the joined table together with the agreements, which are files of their
 * own, one for each language. Failures do not stop a test, so one run lists all the faulty texts.
 */
#include <map>
#include <regex>
#include <set>

#include <gtest/gtest.h>

#include "engine/core/files.h"
#include "engine/core/text.h"
#include "engine/ui/text/fonts.h"
#include "engine/ui/text/markup.h"
#include "game/base/localization/text_table.h"

namespace Kestrum {
namespace {

using Engine::DataPath;

// The index is not checked here, so callers keep it below LanguageCount.
std::string_view CodeOf(int language) {
    return LocalizationSystem::ColumnCode(LocalizationSystem::Language{language});
}

/// The table's texts, and the agreements under their file names. A missing agreement is empty.
std::map<std::string, TextTable::Row, std::less<>> AllTexts() {
    // A copy, so that dropping the header and adding the agreements leaves the shared table as it
    // is.
    auto texts = TextTable::Get().Rows();
    texts.erase("key");  // the header
    for (const std::string name : {"privacy_policy", "user_agreement"}) {
        for (int language = 0; language < LocalizationSystem::LanguageCount; ++language) {
            const std::string file = "agreements/" + name + "." + std::string(CodeOf(language)) + ".txt";
            const auto text = Engine::ReadFile(DataPath(file));
            EXPECT_TRUE(text) << file;
            texts[name][language] = text ? *text : "";
        }
    }
    return texts;
}

/// What a translation has to keep: tags, placeholders, line breaks and a blank at the end.
std::multiset<std::string> MarksOf(const std::string& text) {
    // The third alternative matches a backslash followed by the letter n, as written in the table,
    // and the fourth a real line break, as found in the agreements. The expression is static
    // because building it is slow and this runs for every text.
    static const std::regex mark(R"(<[^>]+>|\{\w*\}|\\n|\n| $)");
    // A multiset ignores the order but keeps the number: "<b>{0}</b>" gives three marks, which a
    // translation may place elsewhere but not drop or double.
    return {std::sregex_token_iterator(text.begin(), text.end(), mark), {}};
}

TEST(Translations, EveryKeyStandsOnceAndHasAllLanguages) {
    std::map<std::string, std::filesystem::path> homes;
    for (const std::filesystem::path& file : TextTable::Pieces()) {
        const std::string piece = *Engine::ReadFile(file);
        const CSVLoader loader(piece);
        const auto english = loader.GetDictionaryValues("en");
        // A repeated key is stored once, so there are fewer keys than lines: a header and three
        // lines with one repeat give 4 lines but 3 keys. Trimming keeps a final line break from
        // counting as a line. The header counts on both sides, under "key".
        EXPECT_EQ(english.size(), Engine::Split(Engine::Trim(piece), '\n').size()) << file << " repeats a key";
        for (const auto& [key, text] : english) {
            // Every piece has a header, so "key" is exempt. For other keys a failed insertion
            // means that an earlier piece has it, and homes still names that piece.
            EXPECT_TRUE(key == "key" || homes.emplace(key, file).second) << key << ": " << homes[key] << ", " << file;
        }
        for (int language = 0; language < LocalizationSystem::LanguageCount; ++language) {
            // Not const, because looking up an absent key adds it with an empty text. Absent and
            // empty translations thus fail alike.
            auto column = loader.GetDictionaryValues(CodeOf(language));
            for (const auto& [key, text] : english) {
                EXPECT_NE(column[key], "") << file << ": " << key << " lacks " << CodeOf(language);
            }
        }
    }
}

TEST(Translations, KeepTheMarksOfTheEnglishAndLeaveNoSentenceInIt) {
    for (const auto& [key, row] : AllTexts()) {
        const std::string& english = row.front();
        // Only whole sentences have to differ from the English, since single words and names may
        // rightly be the same in both. The line break covers long texts that end in one.
        const bool isSentence = english.ends_with('.') || english.ends_with('?') || english.ends_with('\n');
        const std::multiset<std::string> marks = MarksOf(english);
        // Starts at 1 because 0 is the English itself, the front of the row.
        for (int language = 1; language < LocalizationSystem::LanguageCount; ++language) {
            EXPECT_EQ(MarksOf(row[language]), marks) << key << " in " << CodeOf(language);
            EXPECT_FALSE(isSentence && row[language] == english) << key << " is English in " << CodeOf(language);
        }
    }
}

TEST(Translations, EveryCharacterHasAGlyphInEveryTypeface) {
    std::set<char32_t> characters;
    for (const auto& [key, row] : AllTexts()) {
        for (const std::string& text : row) {
            std::u32string letters = Engine::DecodeUtf8(text);
            characters.insert(letters.begin(), letters.end());
            // Changes the letters in place. Capitals are collected as well, since a text may be
            // shown in them and some never occur in the table as such.
            Engine::Ui::ToCapitals(letters, false);
            characters.insert(letters.begin(), letters.end());
        }
    }
    // A line break is not drawn, so it needs no glyph.
    characters.erase(U'\n');

    using Engine::Ui::Font;
    Engine::Ui::Fonts fonts;
    for (const char32_t character : characters) {
        const std::u32string text(1, character);
        for (const Font font : {Font::Body, Font::Bold, Font::Title}) {
            for (const Engine::Ui::ShapedGlyph& glyph : fonts.Shape(text, {font})) {
                // Index 0 is the glyph that fonts keep for characters they lack.
                EXPECT_NE(glyph.id.index, 0) << "No font has " << Engine::EncodeUtf8(text);
            }
        }
    }
}

}  // namespace
}  // namespace Kestrum
