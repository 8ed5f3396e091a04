/*
 * Tests which usernames are accepted and how typed ones are normalized. Validation expects the
 * normalized form, so capitals, outer spaces and separate accents are refused until
 * NormalizeUsername has dealt with them.
 */
#include "rules/names.h"

#include <gtest/gtest.h>

namespace Rules {
namespace {

TEST(Usernames, AreOneLowerCaseKeyOfThreeToFourteenUnits) {
    // Length is counted in UTF-16 units. Two wolves are four units and pass the minimum of three,
    // while eight are sixteen and exceed fourteen.
    for (const char* name : {"abc", "fourteen_units", "волк", "grey wolf", "🐺🐺"}) {
        EXPECT_TRUE(IsValidUsername(name)) << name;
    }
    for (const char* name : {"", "ab", "grey  wolf", "fifteen_units_x", "Wolf", "ВОЛК", "a/b", "a.b", "a#b", "$ab",
                             "[ab]", "a\nb", "ab\xC2\x85", "ab\xFF", "🐺🐺🐺🐺🐺🐺🐺🐺"}) {
        EXPECT_FALSE(IsValidUsername(name)) << name;
    }
    // A changed name has a higher minimum, so three letters no longer suffice.
    EXPECT_FALSE(IsValidUsername("abc", ShortestChangedUsername));
    EXPECT_EQ(NormalizeUsername("IRIS"), "iris");
    EXPECT_EQ(NormalizeUsername(" Grey Wolf "), "grey wolf");
    EXPECT_TRUE(IsValidUsername(NormalizeUsername("İSTANBUL")));
    EXPECT_FALSE(IsValidUsername("jose\u0301"));
    EXPECT_EQ(NormalizeUsername("JOSE\u0301"), "jos\u00E9");
}

TEST(Usernames, NobodyCanPassForAnother) {
    // Some scripts need invisible joiners for correct spelling, so these are allowed between
    // letters where they have an effect.
    for (const char* name : {"grey wolf", "می‌خواهم", "क्‍ष ख", "র‍্যাব", "naïve"}) {
        EXPECT_TRUE(HasNoHiddenCharacters(name)) << name;
    }
    // The same joiners are refused between Latin letters, at the end of a word and after a letter
    // that does not join the next, where two names would look alike.
    for (const char* name : {"   ", " wolf", "wolf ", "wolf\u3000", "wo\u00A0lf", "wo\u200Blf", "wo\u200Dlf",
                             "wo\u200Clf", "\u202Eflow", "wo\u00ADlf", "wolf\uFE0F", "\u3164\u3164\u3164",
                             "\u2800\u2800\u2800", "wolf\U000E0061", "دا\u200Cر", "می\u200C"}) {
        EXPECT_FALSE(HasNoHiddenCharacters(name)) << name;
        EXPECT_FALSE(IsValidUsername(name)) << name;
    }
}

}  // namespace
}  // namespace Rules
