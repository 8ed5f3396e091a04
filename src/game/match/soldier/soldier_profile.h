/// Where a soldier's looks and weapons come from. Stored ids are never trusted: one that is missing, no number or no
/// item of its slot reads as what a new account has.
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

/// From the signed-in player's record.
SoldierProfile OwnProfile();

/// Another player's, from the cloud. Nothing if any read fails.
Task<std::optional<SoldierProfile>> GetPlayerItemData(std::string userId);

}  // namespace Kestrum::Morvask2::Player
