/// A soldier's looks and weapons. Every stored id is checked: if it is missing or does not belong to an item of its
/// slot, the item of a new account takes its place.
#pragma once

#include <optional>
#include <string>

#include "engine/core/task.h"
#include "game/match/soldier/player_records.h"

namespace Kestrum::Morvask2::Player {

struct SoldierProfile {
    PlayerAllValue values;
    WeaponItemCache weapon1;
    WeaponItemCache weapon2;
    std::string clanId;
};

/// Returns the profile of the signed-in player.
SoldierProfile OwnProfile();

/// Reads another player's profile from the cloud. Returns nothing if any read fails.
Task<std::optional<SoldierProfile>> GetPlayerItemData(std::string userId);

}  // namespace Kestrum::Morvask2::Player
