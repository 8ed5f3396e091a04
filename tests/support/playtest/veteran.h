/// Players who have more than a new account has.
#pragma once

#include <map>
#include <string>

#include "engine/core/json.h"
#include "support/playtest/playtest.h"

namespace Testing {

// Catalogue ids.
inline constexpr int MarksmanRifle = 6;
inline constexpr int NightVisionHelmet = 20;
inline constexpr int PlateCarrier = 24;

/// Values by their route in a user's tree.
using Record = std::map<std::string, Engine::Json>;

/// Makes the record own a weapon, with these attachments.
void AddWeapon(Record& record, int weaponId, const std::map<std::string, int>& attachments = {});
/// A record that owns that weapon and carries it as its second.
Record WithSecondary(int weaponId);

/// A player in the menu, whose stored record has these values.
Player& Veteran(Playtest& world, std::string name, const Record& record, const PlayerSetup& setup = {});

}  // namespace Testing
