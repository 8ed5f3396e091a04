/// What the soldier's journeys have in common.
#pragma once

#include <string>

#include <gtest/gtest.h>

#include "game/match/soldier/player_behaviour.h"
#include "game/match/soldier/player_weapon.h"
#include "rules/user_tree.h"
#include "support/playtest/enemy_steps.h"
#include "support/playtest/match_room.h"
#include "support/playtest/soldier_controls.h"
#include "support/playtest/veteran.h"
#include "support/playtest/yard.h"

namespace Testing {

using Kestrum::Morvask2::Player::PlayerBehaviour;

/// Runs each test once by touch and once by keyboard and mouse.
class EitherHands : public testing::TestWithParam<bool> {
protected:
    PlayerSetup Device() const { return {.touchControls = GetParam()}; }
    std::string Picture(std::string_view name) const;
};

}  // namespace Testing
