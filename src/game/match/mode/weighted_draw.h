#pragma once

#include <span>

namespace Kestrum::Morvask2 {

/// The first index at which the running sum of `chances` reaches `roll` (0..1) of their total; 0 if there are none.
int DrawByChance(std::span<const float> chances, double roll);

}  // namespace Kestrum::Morvask2
