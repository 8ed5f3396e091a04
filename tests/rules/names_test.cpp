#include "rules/names.h"

#include <gtest/gtest.h>

namespace Rules {
namespace {

TEST(Usernames, AreOneLowerCaseKeyOfThreeToFourteenUnits) {
    for (const char* name : {"abc", "fourteen_units", "волк", "grey wolf", "🐺🐺"}) {
        EXPECT_TRUE(IsValidUsername(name)) << name;
    }
    for (const char* name : {"", "ab", "fifteen_units_x", "Wolf", "ВОЛК", "a/b", "a.b", "a#b", "$ab", "[ab]", "a\nb",
                             "ab\xC2\x85", "ab\xFF", "🐺🐺🐺🐺🐺🐺🐺🐺"}) {
        EXPECT_FALSE(IsValidUsername(name)) << name;
    }
    EXPECT_FALSE(IsValidUsername("abc", ShortestChangedUsername));
    EXPECT_EQ(NormalizeUsername("IRIS"), "iris");
    EXPECT_TRUE(IsValidUsername(NormalizeUsername("İSTANBUL")));
}

}  // namespace
}  // namespace Rules
