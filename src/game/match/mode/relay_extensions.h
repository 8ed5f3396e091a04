#pragma once

#include <cstdint>

#include "online/relay/relay_value.h"

/// The scores of a team deathmatch and what its players publish. Whatever is absent reads as 0, and so does a player
/// who has left. A player writes only its own properties, and the server does the adding, so additions made at once all
/// count.
namespace Kestrum::Morvask2::Network::RelayExtensions {

int GetRoomScore(std::uint8_t team);
/// Does nothing for a team other than 1 and 2.
void SetTeamScore(std::uint8_t team, int scoreToAdd);

std::uint8_t GetTeamCode(const Online::PlayerRef& player);
std::uint8_t GetLocalTeamCode();
std::uint8_t GetPlayerFlag(const Online::PlayerRef& player);
std::uint8_t GetPlayerLevel(const Online::PlayerRef& player);
int GetKills(const Online::PlayerRef& player);
int GetDeaths(const Online::PlayerRef& player);

void SetPlayerFirstProperties(std::uint8_t flag, std::uint8_t level, int kills, int deaths);
void PostKill(int killsToAdd);
void PostDeaths(int deathsToAdd);

}  // namespace Kestrum::Morvask2::Network::RelayExtensions
