#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "support/playtest/playtest.h"

namespace Kestrum::Morvask2::Player {
class PlayerBehaviour;
}

namespace Testing {

inline constexpr int DeathmatchMap = 3;

/// A room's properties. The defaults keep everything still: a sunny noon without tasks.
struct MatchSettings {
    int map = 0;                 ///< 0..2 for an operation, or DeathmatchMap
    std::uint8_t startTime = 2;  ///< 0..4: 5, 7, 12, 19 or 0 o'clock
    bool timeProgress = false;
    std::uint8_t startWeather = 0;  ///< An item of the map in data/weather.json.
    bool changingWeather = false;
    bool friendlyFire = false;
    bool voice = false;
    bool isQuickRoom = false;
    std::string tasks = "000";  ///< A "1" for each type that is played: area, residential, patrol.
    std::string withoutKey;     ///< A property that the room is created without.
    int size = 8;               ///< The most players.
};

/// Takes players from the main menu straight into a match with any settings. It asks the relay for the room itself, in
/// place of the menu's room panels; all else is as in play.
///
///     MatchRoom room(world, {.tasks = "100"});
///     Player& wolf = room.Enter("wolf");
class MatchRoom {
public:
    explicit MatchRoom(Playtest& world, MatchSettings settings = {});

    /// Signs a new player in and takes them into the match, until its loading screen has lifted. The first one creates
    /// the room and is its master. In a deathmatch they stand before the deploy screen: see Deploy.
    Player& Enter(std::string name, const PlayerSetup& setup = {});
    /// Takes players who are in the menu into the match. They join at the same moment.
    void EnterTogether(const std::vector<Player*>& players);
    /// Only lets them join the room, and does not wait for the match.
    void Join(const std::vector<Player*>& players);

    const std::string& Name() const { return name; }

private:
    void Create(Player& master);

    Playtest& world;
    MatchSettings settings;
    std::string name;
    bool exists = false;
};

/// Two players in one match, of which wolf is the master.
///
///     auto [world, room, wolf, hawk] = TwoPlayers({.friendlyFire = true});
struct TwoPlayers {
    explicit TwoPlayers(MatchSettings settings = {}, const PlayerSetup& hawksSetup = {});

    Playtest world;
    MatchRoom room;
    Player& wolf;
    Player& hawk;
};

/// Waits until the player is in a match whose loading screen has lifted, and every soldier there is dressed and armed.
void WaitForMatch(Playtest& world, Player& player);
/// In a deathmatch: waits for the deploy button and taps it.
void Deploy(Player& player);

/// The soldier of `owner` in the game of `viewer`; empty if there is none.
Engine::Ref<Kestrum::Morvask2::Player::PlayerBehaviour> SoldierOf(Player& owner, Player& viewer);
Engine::Ref<Kestrum::Morvask2::Player::PlayerBehaviour> SoldierOf(Player& player);

}  // namespace Testing
