/// User names. A name is also its key under "Usernames", so two spellings must never mean the same player.
#pragma once

#include <string>
#include <string_view>

namespace Rules {

// Lengths in UTF-16 units.
inline constexpr int ShortestFirstUsername = 3;
inline constexpr int ShortestChangedUsername = 4;
inline constexpr int LongestUsername = 14;

/// What a typed name is stored and searched as: lower case, by the same rule on every device.
std::string NormalizeUsername(std::string_view typed);
/// Normalised, of an allowed length, and usable as one database key.
bool IsValidUsername(std::string_view name, int shortest = ShortestFirstUsername);

}  // namespace Rules
