#pragma once

#include <initializer_list>
#include <string_view>

#include "support/playtest/playtest.h"

namespace Testing {

/// Stores the clan "Iron Wolves" with the tag "IW" under that id, without going through the menu. The first member is
/// its leader, and the others have the default role.
void StoreClan(Playtest& world, std::string_view clanId, std::initializer_list<Player*> members);

}  // namespace Testing
