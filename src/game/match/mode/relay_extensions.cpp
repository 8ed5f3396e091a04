/*
 * Wraps the room's and players' relay properties in typed functions. Reads take the value from the
 * current room or the given player, with 0 as the fallback. SetTeamScore, PostKill and PostDeaths
 * send amounts to add, whereas SetPlayerFirstProperties sends absolute values.
 */
#include "game/match/mode/relay_extensions.h"

#include "online/replication/relay_service.h"
#include "rules/room_keys.h"

namespace Kestrum::Morvask2::Network::RelayExtensions {
namespace {

using namespace Rules::RoomKeys;
using Online::Relay;

std::optional<std::string_view> ScoreKeyOf(std::uint8_t team) {
    switch (team) {
        case 1: return TEAM1_SCORE;
        case 2: return TEAM2_SCORE;
        default: return std::nullopt;
    }
}

// `T` must suit the type that was written: flag and level are sent as bytes, kills and deaths as
// int.
template <class T>
T PropertyOf(const Online::PlayerRef& player, std::string_view key) {
    return player ? player->properties.GetOr<T>(key, 0) : 0;
}

}  // namespace

int GetRoomScore(std::uint8_t team) {
    const auto room = Relay().CurrentRoom();
    const auto key = ScoreKeyOf(team);
    // Outside a room, or for a team without a score key, the result is 0.
    return room && key ? room->properties.GetOr<int>(*key, 0) : 0;
}

// Adds to the score despite its name: at 10 points, passing 1 gives 11.
void SetTeamScore(std::uint8_t team, int scoreToAdd) {
    if (const auto key = ScoreKeyOf(team)) {
        Relay().AddToRoomProperty(*key, scoreToAdd);
    }
}

std::uint8_t GetTeamCode(const Online::PlayerRef& player) {
    return PropertyOf<std::uint8_t>(player, PLAYER_TEAM);
}

std::uint8_t GetLocalTeamCode() {
    return GetTeamCode(Relay().LocalPlayer());
}

std::uint8_t GetPlayerFlag(const Online::PlayerRef& player) {
    return PropertyOf<std::uint8_t>(player, PLAYER_FLAG);
}

std::uint8_t GetPlayerLevel(const Online::PlayerRef& player) {
    return PropertyOf<std::uint8_t>(player, PLAYER_LEVEL);
}

int GetKills(const Online::PlayerRef& player) {
    return PropertyOf<int>(player, PLAYER_KILL_COUNT);
}

int GetDeaths(const Online::PlayerRef& player) {
    return PropertyOf<int>(player, PLAYER_DEATH_COUNT);
}

// Replaces the counts, so it belongs before the first PostKill or PostDeaths. The team is not
// among these properties.
void SetPlayerFirstProperties(std::uint8_t flag, std::uint8_t level, int kills, int deaths) {
    Relay().SetPlayerProperties(
        {{PLAYER_FLAG, flag}, {PLAYER_LEVEL, level}, {PLAYER_KILL_COUNT, kills}, {PLAYER_DEATH_COUNT, deaths}});
}

void PostKill(int killsToAdd) {
    Relay().AddToPlayerProperty(PLAYER_KILL_COUNT, killsToAdd);
}

void PostDeaths(int deathsToAdd) {
    Relay().AddToPlayerProperty(PLAYER_DEATH_COUNT, deathsToAdd);
}

}  // namespace Kestrum::Morvask2::Network::RelayExtensions
