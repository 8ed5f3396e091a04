/*
 * Checks how the text table is read, what a lookup gives when something is missing, and that
 * labels follow the language. Three cases of missing text must stay apart: an unknown key gives an
 * empty text and an error, an empty translation stays empty, and an unknown language gives the key
 * itself. The last is used to change the language in a way that shows in any label.
 */
#include <gtest/gtest.h>

#include "engine/ui/text.h"
#include "game/base/framework/events.h"
#include "game/base/localization/country_names.h"
#include "game/base/localization/text_localiser_ui.h"
#include "game/base/localization/text_table.h"
#include "game/services/settings/network_regions.h"
#include "rules/catalogue.h"
#include "support/basics/expected_errors.h"
#include "support/basics/test_app.h"

namespace Kestrum {
namespace {

using Language = LocalizationSystem::Language;

// The sample mixes what pieces may contain: both kinds of line ends, quotes within quotes, an
// unquoted key, blanks around a field and a missing last line break. The first text of a key wins,
// within a piece as well as across pieces, so "Second" and "Third" are dropped.
TEST(Localization, PiecesAreSplitTrimmedAndJoined) {
    TextTable table;
    table.Join(
        "\"key\",\"en\",\"tr\"\r\n"
        "\"hello\",\"Hello, \"big\" world\",\"Merhaba\"\r\n"
        "\"hello\",\"Second\",\"İkinci\"\n"
        "code, \"Error \",\"\"\n\n");
    // This piece has no column but the English, so "bye" is empty in the other languages.
    table.Join("\"key\",\"en\"\n\"hello\",\"Third\"\n\"bye\",\"Bye\"");

    // A row is indexed by the number of the language. The result of Find is used unchecked, so ask
    // only for keys that were joined above.
    const auto text = [&](const char* key, Language language) {
        return table.Find(key)->at(static_cast<int>(language));
    };
    EXPECT_EQ(text("hello", Language::english), "Hello, \"big\" world");
    EXPECT_EQ(text("hello", Language::turkish), "Merhaba");
    EXPECT_EQ(text("code", Language::english), "Error ");
    EXPECT_EQ(text("code", Language::turkish), "") << "and never the English";
    EXPECT_EQ(text("bye", Language::thai), "");
}

TEST(Localization, AMissingKeyIsAnErrorAndNoText) {
    Testing::TestApp game;
    const Testing::ExpectedErrors missing("Missing text key \"noSuchKey\"");
    EXPECT_EQ(LocalizationSystem::GetLocalisedValue("noSuchKey"), "");
    // A number that belongs to no language. The key exists, so this is no error, and the key is
    // shown in place of a text.
    LocalizationSystem::SetLanguage(static_cast<Language>(20));
    EXPECT_EQ(LocalizationSystem::GetLocalisedValue("sww"), "sww");
}

TEST(Localization, EveryLanguageRegionAndItemHasAName) {
    // Works for any list whose items have a nameRef, so that attachments can go through the same
    // check as the items they belong to. The key is printed on failure.
    const auto expectNamed = [](const auto& items) {
        for (const auto& item : items) {
            EXPECT_TRUE(LocalizationSystem::HasKey(item.nameRef)) << item.nameRef;
        }
    };
    const auto expectNamedWithAttachments = [&](const auto& items) {
        expectNamed(items);
        for (const auto& item : items) {
            expectNamed(item.attachments);
        }
    };
    const auto& catalogue = Morvask2::Item::ItemManagement::Get();
    expectNamed(catalogue.soldierItems);
    expectNamedWithAttachments(catalogue.weaponItems);
    expectNamedWithAttachments(catalogue.landVehicles);
    expectNamedWithAttachments(catalogue.helicopters);
    for (int index = 0; index < LocalizationSystem::LanguageCount; ++index) {
        EXPECT_TRUE(LocalizationSystem::HasKey(LocalizationSystem::NameKey(static_cast<Language>(index)))) << index;
        EXPECT_TRUE(LocalizationSystem::HasKey(Morvask2::NetworkRegions::NameKey(index))) << index;
    }
}

TEST(Localization, CountriesAreNamedInThePlayersLanguage) {
    EXPECT_EQ(CountryName("de", Language::english), "Germany");
    EXPECT_EQ(CountryName("de", Language::turkish), "Almanya");
    EXPECT_EQ(CountryName("de", Language::simplifiedChinese), "德国");
    // An unknown code gives an empty name, without falling back to the code.
    EXPECT_EQ(CountryName("zz", Language::french), "");
}

TEST(Localization, ALabelFollowsTheLanguageUnlessCodeHasFilledIt) {
    Testing::TestApp game;
    // Adding the localiser fills the text at once from the key. The returned reference points into
    // the entity and is valid only as long as that lives.
    const auto makeLabel = []() -> Ui::Text& {
        Entity& entity = CreateEntity("Label");
        Ui::Text& text = entity.Add<Ui::Text>();
        entity.Add<TextLocaliserUI>("sww");
        return text;
    };
    const Ui::Text& fixed = makeLabel();
    Ui::Text& filled = makeLabel();
    EXPECT_EQ(fixed.GetText(), "Something went wrong");
    // From here on the label holds something other than the localiser's text. The localiser has to
    // notice this and leave it alone when the language changes.
    filled.SetText("12 kills");

    // An unknown language shows the keys, which differ from the texts of every language.
    LocalizationSystem::SetLanguage(static_cast<Language>(20));
    // The labels are brought up to date through this event, so it has to come after the language
    // is set.
    Events::Get().ChangeLanguageEvent.Call();
    EXPECT_EQ(fixed.GetText(), "sww");
    EXPECT_EQ(filled.GetText(), "12 kills");
}

}  // namespace
}  // namespace Kestrum
