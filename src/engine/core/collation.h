#pragma once

#include <string>
#include <string_view>

namespace Engine {

/// Returns a key by which to sort or find names. It ignores case and accents, so that a list reads as in a dictionary.
std::string CollationKey(std::string_view text);

}  // namespace Engine
