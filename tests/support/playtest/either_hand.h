/// Actions that a test writes alike for touch and for keyboard and mouse.
#pragma once

#include <string_view>

#include "engine/input/key.h"
#include "support/playtest/player.h"

namespace Testing {

bool UsesTouch(Player& player);

/// Taps the button, or presses the key that does the same.
void Operate(Player& player, std::string_view button, Engine::Key key);

/// Taps the target, or clicks on it. If the pointer is locked to the view, Tab frees it for the click.
void PointAt(Player& player, std::string_view target);

}  // namespace Testing
