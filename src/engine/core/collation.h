#pragma once

#include <string>
#include <string_view>

namespace Engine {

/// What to sort or find a name by, so that a list reads as in a dictionary: case and accents do not count.
std::string CollationKey(std::string_view text);

}  // namespace Engine
