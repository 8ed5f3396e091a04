#pragma once

#include <span>

namespace Kestrum::Morvask2 {

/// Picks an index by the relative `chances` and a random `roll` (0..1). Returns 0 if there are no chances.
int PickWeighted(std::span<const float> chances, double roll);

}  // namespace Kestrum::Morvask2
