/*
 * Checks the damage tables for hits on enemies and on soldiers, whose zones have different names
 * and different rules for unknown ones.
 */
#include "game/match/combat/damage.h"

#include <gtest/gtest.h>

namespace Kestrum::Morvask2 {
namespace {

// The factor is the result over 22: 330 is 15 times. Names are case sensitive, so "spine" counts
// as unknown.
TEST(Damage, EnemyZonesScaleAHitAndOtherNamesTakeItRaw) {
    const std::pair<const char*, float> cases[] = {{"Head", 330},      {"Spine", 33},        {"Hips", 33},
                                                   {"UpLeg.L", 25.3f}, {"ForeArm.R", 19.8f}, {"Leg.L", 19.8f},
                                                   {"Arm.L", 22},      {"spine", 22},        {"Neck1", 22}};
    for (const auto& [zone, expected] : cases) {
        EXPECT_FLOAT_EQ(Damage::CalculateEnemyDamage(22, zone), expected) << zone;
    }
}

TEST(Damage, EachSoldierZoneHasItsOwnArmourAndOtherNamesTakeNothing) {
    struct Case {
        const char* zone;
        float damage;
        bool headshot = false;
    };
    const Case cases[] = {{"Neck1", 96, true},  {"Spine", 24},       {"Hips", 18},
                          {"LeftUpLeg", 25.2f}, {"RightArm", 25.2f}, {"LeftForeArm", 18},
                          {"RightLeg", 18},     {"Head", 0},         {"spine", 0}};
    for (const Case& hit : cases) {
        // Starts as the opposite of what is expected, so that the function has to write it in
        // every case, even for an unknown zone.
        bool headshot = !hit.headshot;
        EXPECT_FLOAT_EQ(Damage::CalculatePlayerDamage(40, hit.zone, 0.8f, 0.5f, 0.9f, headshot), hit.damage)
            << hit.zone;
        EXPECT_EQ(headshot, hit.headshot) << hit.zone;
    }
}

}  // namespace
}  // namespace Kestrum::Morvask2
