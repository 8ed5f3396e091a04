/*
 * Checks how a soldier's load sets the rate at which running tires him, and how one second of
 * rest, walking or running changes his stamina and his tired state.
 */
#include "game/match/soldier/stamina.h"

#include <gtest/gtest.h>

#include "rules/catalogue.h"

namespace Kestrum::Morvask2::Player {
namespace {

TEST(Stamina, DrainGrowsEvenlyWithTheLoad) {
    const float lightest = Item::ItemManagement::Get().GetMinCharacterWeight();
    const float heaviest = Item::ItemManagement::Get().GetMaxCharacterWeight();
    // The middle weight must give the middle drain, (3.2 + 10) / 2 = 6.6, which a curve through
    // the same two ends would miss.
    const std::pair<float, float> cases[] = {{lightest, 3.2f}, {(lightest + heaviest) / 2, 6.6f}, {heaviest, 10}};
    for (const auto& [weight, drain] : cases) {
        Stamina stamina;
        stamina.ConfigStaminaValues(weight);
        EXPECT_FLOAT_EQ(stamina.calculatedTireValue, drain);
    }
}

TEST(Stamina, OneSecondOfEachActivity) {
    struct Case {
        const char* what;
        Stamina before;
        bool running;
        bool moving;
        float value;
        bool tired;
    };
    // In a second rest adds 10, walking adds 5 and running takes the configured drain, here 4. The
    // result is held between 0 and 100. Tiredness sets in at 0 and lasts until 30 is reached, so
    // 29 means tired or fit depending on what came before.
    const Case cases[] = {
        {"resting", {50, 4, false}, false, false, 60, false},
        {"walking", {50, 4, false}, false, true, 55, false},
        {"running", {50, 4, false}, true, true, 46, false},
        {"never above full", {95, 4, false}, false, false, 100, false},
        {"low is not yet tired", {5, 4, false}, true, true, 1, false},
        {"running dry", {3, 4, false}, true, true, 0, true},
        {"still tired below 30", {24, 4, true}, false, true, 29, true},
        {"fit again at 30", {25, 4, true}, false, true, 30, false},
    };
    for (const Case& each : cases) {
        Stamina stamina = each.before;
        stamina.Advance(each.running, each.moving, 1);
        EXPECT_FLOAT_EQ(stamina.value, each.value) << each.what;
        EXPECT_EQ(stamina.tired, each.tired) << each.what;
    }
}

}  // namespace
}  // namespace Kestrum::Morvask2::Player
