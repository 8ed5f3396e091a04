/*
 * Scales a bullet's raw damage by the body part it struck, looked up by exact name in a table for
 * enemies or one for soldiers. Only soldiers' damage also depends on armour.
 */
#include "game/match/combat/damage.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "online/replication/relay_service.h"

namespace Kestrum::Morvask2::Damage {
namespace {

// The order must match armourFactors in CalculatePlayerDamage, which is indexed by these values.
enum class Armour { Helmet, Vest, Suit };

struct Zone {
    std::string_view name;
    float factor = 1;
    Armour armour = Armour::Suit;
};

constexpr auto EnemyZones = std::to_array<Zone>({
    {"Head", 15},
    {"Spine", 1.5f},
    {"Hips", 1.5f},
    {"UpLeg.L", 1.15f},
    {"UpLeg.R", 1.15f},
    {"Leg.L", 0.9f},
    {"Leg.R", 0.9f},
    {"ForeArm.L", 0.9f},
    {"ForeArm.R", 0.9f},
});

constexpr auto SoldierZones = std::to_array<Zone>({
    {"Neck1", 3, Armour::Helmet},
    {"Spine", 1.2f, Armour::Vest},
    {"Hips", 0.9f, Armour::Vest},
    {"LeftUpLeg", 0.7f},
    {"RightUpLeg", 0.7f},
    {"LeftArm", 0.7f},
    {"RightArm", 0.7f},
    {"LeftLeg", 0.5f},
    {"RightLeg", 0.5f},
    {"LeftForeArm", 0.5f},
    {"RightForeArm", 0.5f},
});

}  // namespace

float CalculateEnemyDamage(float rawDamage, std::string_view bodyPart) {
    const auto zone = std::ranges::find(EnemyZones, bodyPart, &Zone::name);
    // A part that is not listed takes the raw damage unchanged, whereas a soldier's takes none. A
    // raw damage of 20 to "Head" becomes 300.
    return zone == EnemyZones.end() ? rawDamage : rawDamage * zone->factor;
}

float CalculatePlayerDamage(float rawDamage, std::string_view bodyPart, float helmet, float vest, float suit,
                            bool& headshot) {
    const auto zone = std::ranges::find(SoldierZones, bodyPart, &Zone::name);
    // Set on every path, so the caller's old value never survives.
    headshot = zone != SoldierZones.end() && zone->armour == Armour::Helmet;
    if (zone == SoldierZones.end()) {
        return 0;
    }
    const std::array armourFactors{helmet, vest, suit};
    // For example, 50 raw damage to "Spine" with a vest factor of 0.8 gives 50 * 1.2 * 0.8 = 48.
    return rawDamage * zone->factor * armourFactors[static_cast<int>(zone->armour)];
}

bool IsValid(float damage) {
    // NaN and infinity fail the first test; zero is valid.
    return std::isfinite(damage) && damage >= 0;
}

bool AreTargetsStale() {
    return Online::Relay().HasStaleStates();
}

}  // namespace Kestrum::Morvask2::Damage
