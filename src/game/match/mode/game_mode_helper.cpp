/*
 * Finds a team by its code and builds the localisation keys of its names from its squad.
 */
#include "game/match/mode/game_mode_helper.h"

#include <algorithm>

#include <fmt/format.h>

#include "game/base/localization/localization_system.h"

namespace Kestrum::Morvask2::GameManagement {
namespace {

std::string NameKeyOf(GameTeam::Squad squad) {
    // The enum counts from 0 but the keys from 1: Squad2 has the value 1 and gives "Squad2", or
    // "Squad2short" for the short name.
    return fmt::format("Squad{}", static_cast<int>(squad) + 1);
}

}  // namespace

std::string GameTeam::GetTeamName() const {
    return LocalizationSystem::GetLocalisedValue(NameKeyOf(squad));
}

std::string GameTeam::GetTeamShortName() const {
    return LocalizationSystem::GetLocalisedValue(NameKeyOf(squad) + "short");
}

GameTeam GameModeProfile::GetTeam(std::uint8_t teamCode) const {
    const auto found = std::ranges::find(Teams, teamCode, &GameTeam::TeamCode);
    return found != Teams.end() ? *found : GameTeam();
}

}  // namespace Kestrum::Morvask2::GameManagement
