/// Names that players choose. A user name is also its key under "Usernames", so two spellings must never mean the same
/// player.
#pragma once

#include <string>
#include <string_view>

namespace Rules {

// Lengths in UTF-16 units.
inline constexpr int ShortestFirstUsername = 3;
inline constexpr int ShortestChangedUsername = 4;
inline constexpr int LongestUsername = 14;

/// Whether a name looks like what it is: it has no blank at either end and nothing invisible, by which it could pass
/// for another. The joiners that Arabic and Indic spelling need are allowed where they show.
bool IsPlainToSee(std::string_view name);

/// What a new name is made from: no blanks around it, and single ones within.
std::string TidyBlanks(std::string_view typed);

/// What a typed name is stored and searched as: lower case and composed, by the same rule on every device. Without the
/// blanks around it, as keyboards with suggestions put one behind each word.
std::string NormalizeUsername(std::string_view typed);
/// For a new name: normalised, with tidy blanks, plain to see, of an allowed length, and usable as one database key.
/// Older ones may have two blanks beside each other.
bool IsValidUsername(std::string_view name, int shortest = ShortestFirstUsername);

}  // namespace Rules
