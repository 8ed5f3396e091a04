/*
 * Tests the limits on texts that clans type in. The Correct functions tidy a text, and the IsValid
 * functions judge it as it stands without tidying it, so typed input has to be corrected first and
 * checked afterwards.
 */
#include "rules/clan_limits.h"

#include <gtest/gtest.h>

namespace Kestrum::Morvask2::Clan {
namespace {

TEST(ClanTexts, TypedNamesAndTagsAreCorrectedBeforeTheyAreMeasured) {
    EXPECT_EQ(CorrectName("  Iron    Wolves  "), "Iron Wolves");
    EXPECT_EQ(CorrectTag(" i  wé "), "I WÉ");
    EXPECT_TRUE(IsValidName("Wolves"));
    // Exactly 22 characters, the most that pass, while 23 fail below. At the other end six pass
    // and five fail.
    EXPECT_TRUE(IsValidName("Twenty-two characters!"));
    for (const char* name : {"Wolfs", "Twenty-three characters", "Iron  Wolves", " Iron Wolves", "Iron\nWolves",
                             "Iron\u200BWolves", "Iron\xFFWolves"}) {
        EXPECT_FALSE(IsValidName(name)) << name;
    }
    for (const char* tag : {"", "iw", "FIVES", "A ", "A\u2060"}) {
        EXPECT_FALSE(IsValidTag(tag)) << tag;
    }
    // Four letters but eight bytes in UTF-8, so a tag is measured in characters.
    EXPECT_TRUE(IsValidTag("ВОЛК"));

    // A letter followed by a combining accent becomes the single accented letter. Uncorrected, the
    // two-part form is refused, so one visible name has one spelling.
    EXPECT_EQ(CorrectName("Les Pe\u0301re\u0301s"), "Les P\u00E9r\u00E9s");
    EXPECT_FALSE(IsValidName("Les Pe\u0301re\u0301s"));
    EXPECT_EQ(CorrectTag("we\u0301"), "W\u00C9");
    EXPECT_FALSE(IsValidTag("WE\u0301"));
}

TEST(ClanTexts, LongTextsMayHaveLinesAndRolesNoName) {
    // Line breaks and repeated spaces, which a name may not have, are fine here.
    EXPECT_TRUE(IsValidDescription("We howl.\n  Daily. "));
    EXPECT_FALSE(IsValidDescription(""));
    EXPECT_FALSE(IsValidDescription("We howl\a"));
    EXPECT_FALSE(IsValidDescription(std::string(LongestDescription + 1, 'a')));
    EXPECT_TRUE(IsValidAnnouncement(""));
    EXPECT_TRUE(IsValidAnnouncement(std::string(LongestAnnouncement, 'a')));
    EXPECT_TRUE(IsValidRoleName(""));
    EXPECT_FALSE(IsValidRoleName("Two\nlines"));
}

}  // namespace
}  // namespace Kestrum::Morvask2::Clan
