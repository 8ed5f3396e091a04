/// What a player does alike with thumbs on the glass and with keyboard and mouse.
#pragma once

#include <string_view>

#include "engine/input/key.h"
#include "support/playtest/player.h"

namespace Testing {

bool UsesTouch(Player& player);

/// Taps the button, or presses the key that does the same.
void Operate(Player& player, std::string_view button, Engine::Key key);

/// Taps the target, or clicks on it. Tab frees a pointer that is locked to the view for as long as that takes.
void PointAt(Player& player, std::string_view target);

}  // namespace Testing
