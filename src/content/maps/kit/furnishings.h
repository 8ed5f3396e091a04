#pragma once

#include "content/maps/kit/structure.h"

namespace Content::Maps {

/// Who lives or works in a room.
enum class Household { Weavers, Cook, Townsman, Craftsman, Squad, Clerks };
/// Each seed in a row of five is another one's home.
Household HouseholdOf(int seed);

/// What they have set along the walls, clear of the doors and of whoever stands at a front window. It stands on the
/// floor, at y = 0.
Prop Furnishings(const Room& room, Household household, int seed = 0);

}  // namespace Content::Maps
