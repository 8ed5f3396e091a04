#pragma once

#include <cstdint>
#include <vector>

namespace Engine {

class Shape;

/// For each point, one that stands for its part: all that faces join to it.
std::vector<std::uint32_t> PartsOf(const Shape& shape);

}  // namespace Engine
