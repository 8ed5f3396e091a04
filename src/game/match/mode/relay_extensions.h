#pragma once

#include <cstdint>

#include "online/relay/relay_value.h"

/// The scores and the players' properties of a team deathmatch. A missing property reads as 0, and so do all properties
/// of a player who has left. A client writes only its own player's properties. The server does the adding, so
/// simultaneous additions all count.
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
