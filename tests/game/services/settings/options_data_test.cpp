/*
 * Checks how the options get their first values from the device, and how they are written to JSON
 * and read back. Parse takes the text and a set of defaults. It gives no result for damaged text,
 * but replaces a single index that is out of range.
 */
#include "game/services/settings/options_data.h"

#include <gtest/gtest.h>

namespace Testing {
namespace {

using Kestrum::Morvask2::Options::OptionsData;

TEST(OptionsData, DefaultsFollowTheDevice) {
    struct Case {
        const char* systemLanguage;
        int megabytes;
        int language;
        int region;
        int quality;
        float renderScale;
    };
    // 2999 and 3000 megabytes lie on either side of a limit: quality goes from 1 to 2 and the
    // scale from 0.5 to 0.7. More memory does not always mean more quality, as the last case
    // shows.
    for (const Case& expected : {Case{"ru", 4096, 2, 6, 2, 0.7f}, Case{"ja", 2999, 0, 5, 1, 0.5f},
                                 Case{"zh", 3000, 17, 0, 2, 0.7f}, Case{"de", 6000, 0, 3, 1, 0.8f}}) {
        SCOPED_TRACE(expected.systemLanguage);
        const auto data = OptionsData::DefaultsFor({expected.systemLanguage, expected.megabytes});
        EXPECT_EQ(data.Language, expected.language);
        EXPECT_EQ(data.CloudRegion, expected.region);
        EXPECT_EQ(data.mainGrapics, expected.quality);
        EXPECT_EQ(data.renderScale, expected.renderScale);
    }
}

TEST(OptionsData, IsWrittenCompactlyAndReadBackExactly) {
    const OptionsData data{.Language = 5, .Nametag = 0, .music = 0.0001f, .Scope4xSens = 14.25f, .userAgrVersion = 7};
    const std::string json = data.ToJson();
    EXPECT_TRUE(json.starts_with(R"({"Language":5,"CloudRegion":3,)")) << json;
    // Widened to a double, the float 0.7 would be written as 0.699999988. The short form must
    // still read back as the same float.
    EXPECT_NE(json.find(R"("renderScale":0.7,)"), std::string::npos) << json;
    EXPECT_EQ(*OptionsData::Parse(json, {}), data);
}

TEST(OptionsData, MissingKeysAreZeroButNameTagsStayOn) {
    const OptionsData data = *OptionsData::Parse(R"({"Language":1})", {});
    EXPECT_EQ(data.HitMarker, 0);
    EXPECT_EQ(data.Nametag, 1);
}

TEST(OptionsData, IndicesThatDoNotExistGiveWayToTheDefaults) {
    const OptionsData defaults{.Language = 2, .CloudRegion = 6, .mainGrapics = 2};
    // 17 is a language in use, as the "zh" case shows, and 18 lies beyond it. The values come from
    // the defaults passed in, not from zero.
    const OptionsData data = *OptionsData::Parse(R"({"Language":18,"CloudRegion":-1,"mainGrapics":4})", defaults);
    EXPECT_EQ(data.Language, 2);
    EXPECT_EQ(data.CloudRegion, 6);
    EXPECT_EQ(data.mainGrapics, 2);
}

TEST(OptionsData, DamageIsAFailure) {
    // 1e39 is more than a float can hold (about 3.4e38), and 3e9 more than a 32-bit int
    // (2,147,483,647). Both must fail rather than be cut down.
    for (const char* json :
         {"", "null", "[1]", R"({"music":)", R"({"music":"loud"})", R"({"music":1e39})", R"({"hdr":3e9})"}) {
        EXPECT_FALSE(OptionsData::Parse(json, {})) << json;
    }
}

}  // namespace
}  // namespace Testing
