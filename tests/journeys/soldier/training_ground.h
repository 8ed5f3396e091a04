/// What the soldier's journeys have in common.
#pragma once

#include <map>
#include <string>

#include <gtest/gtest.h>

#include "engine/core/json.h"
#include "game/player/player_behaviour.h"
#include "game/player/weapon/player_weapon.h"
#include "rules/user_tree.h"
#include "support/playtest/match_room.h"
#include "support/playtest/soldier_controls.h"

namespace Testing {

using Kestrum::Morvask2::Player::PlayerBehaviour;

// Catalogue ids.
inline constexpr int MarksmanRifle = 6;
inline constexpr int NightVisionHelmet = 20;
inline constexpr int PlateCarrier = 24;

/// Values by their route in a user's tree.
using Record = std::map<std::string, Engine::Json>;

/// Makes the record own a weapon, with these attachments.
void AddWeapon(Record& record, int weaponId, const std::map<std::string, int>& attachments = {});
void Store(Playtest& world, const std::string& path, const Engine::Json& value);
std::string UserPathOf(Player& player, const std::string& route);

/// A player in the menu whose stored record has been changed so.
Player& Veteran(Playtest& world, std::string name, const Record& record, const PlayerSetup& setup = {});

/// Lays a level concrete yard high above the base in that player's match, so that what a journey measures does not
/// depend on the map. Answers the middle of its surface.
Engine::Vec3 AddYard(Player& player);

/// A box of scenery.
Engine::Entity& AddBlock(Player& player, Engine::Vec3 centre, Engine::Vec3 size, std::string material = "Concrete");

/// The middle of one of the figure's hit zones.
Engine::Vec3 ZoneOf(const Engine::Entity& figure, std::string_view zone);

/// Once by touch and once by keyboard and mouse.
class EitherHands : public testing::TestWithParam<bool> {
protected:
    PlayerSetup Device() const { return {.touchControls = GetParam()}; }
    std::string Picture(std::string_view name) const;
};

}  // namespace Testing
