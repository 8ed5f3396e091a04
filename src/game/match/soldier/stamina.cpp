/*
 * Turns carried weight into a drain rate, then spends or renews points over time and derives the
 * tired flag from the result.
 */
#include "game/match/soldier/stamina.h"

#include "engine/core/math.h"
#include "game/base/ui/extension_methods.h"
#include "rules/catalogue.h"

namespace Kestrum::Morvask2::Player {

namespace {

// Points a second.
constexpr float LightestDrain = 3.2f;
constexpr float HeaviestDrain = 10;
constexpr float RestingRenewal = 10;
constexpr float WalkingRenewal = 5;

constexpr float Spent = 0.01f;
constexpr float Recovered = 30;

}  // namespace

void Stamina::ConfigStaminaValues(float characterWeight) {
    const Item::ItemManagement& catalogue = Item::ItemManagement::Get();
    calculatedTireValue = ExtensionMethods::Remap(characterWeight, catalogue.GetMinCharacterWeight(),
                                                  catalogue.GetMaxCharacterWeight(), LightestDrain, HeaviestDrain);
}

void Stamina::Advance(bool running, bool moving, float seconds) {
    if (!running) {
        value += (moving ? WalkingRenewal : RestingRenewal) * seconds;
    } else if (!tired) {
        // At the heaviest weight, a full 100 points last about 10 seconds. A tired soldier who is
        // still running neither loses nor regains points.
        value -= calculatedTireValue * seconds;
    }
    value = Clamp(value, 0, Full);
    // He becomes tired at 0.01 or less and stays so until he has 30. At 20 points he is therefore
    // tired on the way up, but not on the way down.
    tired = value <= Spent || (tired && value < Recovered);
}

}  // namespace Kestrum::Morvask2::Player
