#pragma once

#include <cstddef>
#include <map>
#include <string>

#include "support/playtest/player.h"

namespace Testing {

/// Counts what could pile up in a game.
std::map<std::string, std::size_t> Census(Player& player);

}  // namespace Testing
