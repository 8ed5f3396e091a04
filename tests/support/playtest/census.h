#pragma once

#include <cstddef>
#include <map>
#include <string>

#include "support/playtest/player.h"

namespace Testing {

/// What a game holds that could pile up.
std::map<std::string, std::size_t> Census(Player& player);

}  // namespace Testing
