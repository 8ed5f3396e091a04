#pragma once

#include <cstdint>
#include <vector>

namespace Engine {

class Shape;

/// Returns, for each point, the number of a point that stands for its part. A part is a set of points connected by
/// faces.
std::vector<std::uint32_t> PartsOf(const Shape& shape);

}  // namespace Engine
