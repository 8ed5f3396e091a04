#pragma once

#include <cstdint>

namespace Kestrum::Morvask2::TDM {

/// The team for a newcomer: the smaller one, and team 1 of two alike. The `waitingAhead` players who joined earlier but
/// have no team yet are choosing by the same rule, so they are counted where they will land.
constexpr std::uint8_t ChooseTeam(int team1Members, int team2Members, int waitingAhead) {
    for (; waitingAhead > 0; --waitingAhead) {
        ++(team2Members < team1Members ? team2Members : team1Members);
    }
    return team2Members < team1Members ? 2 : 1;
}

/// Of a player in team 1 or 2.
constexpr std::uint8_t OpposingTeam(std::uint8_t team) {
    return team == 1 ? 2 : 1;
}

}  // namespace Kestrum::Morvask2::TDM
