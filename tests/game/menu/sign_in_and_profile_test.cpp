/*
 * Checks what a player meets when signing in and on his profile: the messages for failed requests,
 * the checks on what he types, the figures drawn from stored statistics, and squad badges. The
 * profile tests feed JSON to the reader directly. The badge test draws a row of badges, some with
 * values out of range, and compares the pictures and colours with the shared contents.
 */
#include <gtest/gtest.h>

#include "content/pictures/badges.h"
#include "content/screens/clan_badge.h"
#include "content/screens/kit/kit.h"
#include "engine/core/json.h"
#include "game/base/localization/localization_system.h"
#include "game/menu/profile/profile_data.h"
#include "game/services/character/squad_badge_contents.h"
#include "game/services/character/squad_badge_ui.h"
#include "game/services/gateway/auth_messages.h"
#include "online/cloud/snapshot.h"
#include "support/screen/test_screen.h"

namespace Testing {
namespace {

using namespace Engine;
using namespace Kestrum::Morvask2;

TEST(AuthMessages, EachFormHasItsOwnWordsForACode) {
    const TestApp app;
    const auto text = Kestrum::LocalizationSystem::GetLocalisedValue;
    using namespace AuthMessages;
    // The same code reads differently from form to form: 13 is the bare text at sign-in, carries
    // x115 after a password reset, and has another text with x125 at registration. The row for 42
    // shows a message that includes the number itself.
    const std::pair<std::string, std::string> cases[] = {{OfSignIn(13), text("at2")},
                                                         {OfSignIn(19), text("at2") + "x112"},
                                                         {OfSignIn(42), text("at2") + " [42] (x115)"},
                                                         {OfSignIn(999), text("timeOutError")},
                                                         {OfPasswordReset(13), text("at2") + "x115"},
                                                         {OfRegistration(8), text("emailAlreadyInUse")},
                                                         {OfRegistration(11), text("invalidEmail")},
                                                         {OfRegistration(1), text("signUpError") + "x120"},
                                                         {OfRegistration(13), text("signUpError") + "x125"},
                                                         {OfGuest(-1), text("at2") + "\n(x117)"},
                                                         {OfGuest(3), text("at2") + "\n(x1125)"},
                                                         {OfGuest(998), text("at3")},
                                                         {OfUsername(0), text("at1")}};
    for (const auto& [message, expected] : cases) {
        EXPECT_EQ(message, expected);
    }
}

TEST(AuthMessages, InputIsCheckedInOrder) {
    using namespace AuthMessages;
    // The first inputs break more than one rule at once, yet one key comes back, so the order of
    // the checks decides which message the player sees.
    EXPECT_EQ(CheckRegistration("@", "x", ""), "notification1");
    EXPECT_EQ(CheckRegistration("@example.org", "x", "y"), "notification8");
    EXPECT_EQ(CheckRegistration("a@b", "ççççç", "y"), "notification6");
    EXPECT_EQ(CheckRegistration("a@b", "123456", "123456"), std::nullopt);
    EXPECT_EQ(CheckUsername(""), "at5");
    // With their spaces both this name and the last one are four characters long. What counts is
    // the rest: two letters are too few, three are enough.
    EXPECT_EQ(CheckUsername(" ab "), "at6");
    EXPECT_EQ(CheckUsername("Çağ "), std::nullopt);
}

// Passes both records under their names as the reader expects them. A JSON null stands for a
// player who has no such record yet.
std::optional<PlayerProfileData> Profile(std::string_view stats, std::string_view weapons = "null") {
    return PlayerProfileData::Read({"stats", Json::parse(stats)}, {"weapons", Json::parse(weapons)});
}

TEST(PlayerProfileData, TheHigherIdWinsATieAndUnknownIdsAreSkipped) {
    // Vehicles 3, 10 and 2 tie at 12, and 10 wins although the tie spans two classes. The 50s of
    // 900 and -1 do not count, as no such vehicles are known. Among the weapons 4 beats 0, and 5
    // has no kill count at all.
    const auto profile = Profile(
        R"({"VehicleStats": {"Landvehicles": {"3": 12, "10": 12, "900": 50}, "Helicopters": {"2": 12, "-1": 50}}})",
        R"({"0": {"WeaponTotalKill": 5}, "4": {"WeaponTotalKill": 5}, "5": {"x": 1}, "900": {"WeaponTotalKill": 9}})");
    EXPECT_EQ(profile.value().TopVehicleId, 10);
    EXPECT_EQ(profile->TopVehicleType, Item::VehicleType::Wheeled);
    EXPECT_EQ(profile->TopWeaponId, 4);
    // A key that is not a number makes the whole read fail, unlike an unknown number, which is
    // passed over.
    EXPECT_FALSE(Profile(R"({"VehicleStats": {"Helicopters": {"first": 1}}})"));
}

TEST(PlayerProfileData, TheRatioNeedsNoDeath) {
    // Without any statistics the text is a plain 0, while a record without kills gives two
    // decimals.
    EXPECT_EQ(Profile("null")->KillDeathRatio(), "0");
    EXPECT_EQ(Profile(R"({"Deaths": 2})")->KillDeathRatio(), "0.00");
    // Headshots are added to the kills, and no deaths divide like one: (2 + 1) / 1 = 3.00.
    EXPECT_EQ(Profile(R"({"Kills": 2, "Headshots": 1})")->KillDeathRatio(), "3.00");
}

TEST(SquadBadgeUI, DrawsAnyStoredBadge) {
    TestScreen screen;
    std::vector<Ref<Clan::SquadBadgeUI>> badges;
    screen.Build([&] {
        const Content::Ui::Node row = Content::Row({.justify = Content::Align::Center});
        for (int count = 0; count < 5; ++count) {
            // Binding to a vector appends, so the badges can be reached below by their place in
            // the row. The fifth is left as built.
            row.Children(Content::ClanBadge(192).Bind(badges));
        }
        Content::Screen("Badges").Children(row);
    });
    badges[0]->SetAll(Clan::Native{
        .Amblem = 3, .AmblemColor = 1, .Background = 2, .BackgroundColor = 5, .Frame = 4, .FrameColor = 2});
    badges[1]->SetAll(Clan::Native{
        .Amblem = 9, .AmblemColor = 0, .Background = 5, .BackgroundColor = 9, .Frame = 1, .FrameColor = 3});
    // These values lie outside the contents, as stored data may. The badge must still draw, with
    // the first emblem in place of number 99.
    badges[2]->SetAll(Clan::Native{.Amblem = 99, .Background = -1, .BackgroundColor = 7, .Frame = 8, .FrameColor = 16});
    badges[3]->SetAll(Clan::Icon{});
    badges[3]->ResetData();
    screen.Screenshot("clan/badges");

    const auto contents = Content::BadgeContents();
    // The background within the frame mixes two settings: its colour comes from BackgroundColor,
    // its shape from Frame and not from Background.
    EXPECT_EQ(badges[0]->FrameBackground->GetColor(), contents->BadgeColors[5]);
    EXPECT_EQ(badges[0]->FrameBackground->GetPicture().texture, contents->FrameBackground[4]);
    EXPECT_EQ(badges[2]->Amblem->GetPicture().texture, contents->Amblem[0]);
    // A reset after an icon has been set must leave the panel for drawn badges hidden.
    EXPECT_FALSE(badges[3]->NativeIconPanel->IsActive());
}

}  // namespace
}  // namespace Testing
