#pragma once

#include "content/maps/kit/structure.h"

namespace Content::Maps {

/// Who lives or works in a room.
enum class Household { Weavers, Cook, Townsman, Craftsman, Squad, Clerks };
/// Picks a household by seed. Five seeds in a row give five different ones.
Household HouseholdOf(int seed);

/// Furniture that stands on the floor, at y = 0, along the walls. It leaves room at the doors, and for a soldier at a
/// front window.
Prop Furnishings(const Room& room, Household household, int seed = 0);

}  // namespace Content::Maps
