/*
 * Covers number and date formatting, strict parsing, Unicode handling and search keys. Text is
 * UTF-8 throughout, while lengths and limits count UTF-16 units.
 */
#include "engine/core/text.h"

#include <gtest/gtest.h>

#include "engine/core/collation.h"

using namespace Engine;

namespace {

TEST(Text, FormatsNumbersAndDates) {
    // 0.125 is exact in binary, so 0.13 shows a tie rounded away from zero. A negative number that
    // rounds to zero loses its sign, padding counts digits without the sign, and dates are
    // milliseconds since 1970 in UTC, held at year 9999.
    const std::pair<std::string, std::string_view> cases[] = {
        {FormatGrouped(-1234567), "-1,234,567"},
        {FormatGrouped(-100), "-100"},
        {FormatFixed(0.125, 2), "0.13"},
        {FormatFixed(-0.001, 2), "0.00"},
        {FormatTrimmed(1.5, 2), "1.5"},
        {FormatTrimmed(100, 2), "100"},
        {FormatPercent(0.77f), "77%"},
        {FormatPadded(-7, 3), "-007"},
        {FormatDate(1'709'210'096'000, "MM/dd/yyyy HH:mm:ss"), "02/29/2024 12:34:56"},
        {FormatDate(INT64_MAX, "yyyy"), "9999"},
    };
    for (const auto& [actual, expected] : cases) {
        EXPECT_EQ(actual, expected);
    }
}

TEST(Text, ParsesOnlyWholeNumbers) {
    EXPECT_EQ(ParseInt(" +42 "), 42);
    EXPECT_EQ(ParseDouble("-1.5"), -1.5);
    // The last one is well formed but too large for an int.
    for (const char* bad : {"", "4x", "1.0", "+-1", "99999999999"}) {
        EXPECT_FALSE(ParseInt(bad)) << bad;
    }
    EXPECT_FALSE(ParseDouble("nan"));
    EXPECT_FALSE(ParseDouble("1,5"));
}

TEST(Text, CountsAndMapsCharactersNotBytes) {
    EXPECT_EQ(Utf16Length("волк😀"), 6);
    // The emoji takes two units, so a limit of 5 would split it; it is dropped whole.
    EXPECT_EQ(TruncateUtf16("волк😀", 5), "волк");
    EXPECT_EQ(ToLower("WOLF Волк I"), "wolf волк i");
    EXPECT_FALSE(IsValidUtf8("a\xC3"));
    // The bad byte becomes one replacement character and the text after it survives.
    EXPECT_EQ(DecodeUtf8("a\xFFz"), U"a\uFFFDz");
}

TEST(Text, NamesAreFoundWithoutTheirCaseAndMarks) {
    // Letters such as Ł, Đ and ı have no Unicode decomposition, so stripping accents alone would
    // miss them. The curly apostrophe stays.
    for (const auto& [name, plain] : {std::pair("Türkiye", "turkiye"),
                                      {"Côte d’Ivoire", "cote d’ivoire"},
                                      {"IĞDIR ığdır İ", "igdir igdir i"},
                                      {"Łotwa", "lotwa"},
                                      {"Đan Mạch", "dan mach"}}) {
        EXPECT_EQ(CollationKey(name), plain);
    }
}

}  // namespace
