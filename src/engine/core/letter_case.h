#pragma once

#include <string>
#include <string_view>

namespace Engine {

/// The same on every machine and in every language, character by character; ToLower is its fellow in text.h.
std::string ToUpper(std::string_view text);

}  // namespace Engine
