#pragma once

#include <cstdint>

namespace Kestrum::Morvask2::TDM {

/// Returns the team for a new player: the smaller one, or team 1 if both are equal. `waitingAhead` players have joined
/// earlier but have no team yet. They are counted first, in the teams that they will get by the same rule.
constexpr std::uint8_t ChooseTeam(int team1Members, int team2Members, int waitingAhead) {
    for (; waitingAhead > 0; --waitingAhead) {
        ++(team2Members < team1Members ? team2Members : team1Members);
    }
    return team2Members < team1Members ? 2 : 1;
}

/// The other team. `team` must be 1 or 2.
constexpr std::uint8_t OpposingTeam(std::uint8_t team) {
    return team == 1 ? 2 : 1;
}

}  // namespace Kestrum::Morvask2::TDM
