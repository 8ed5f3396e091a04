#pragma once

#include <string_view>

namespace Rules {

/// The tokens of the regions that a player can choose.
inline constexpr std::string_view Regions[] = {"asia", "au", "cae", "eu", "in", "jp", "ru",
                                               "rue",  "za", "sa",  "kr", "tr", "us", "usw"};

}  // namespace Rules
