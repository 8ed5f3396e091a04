/// Names that players choose. A player is found by his name, as a key under "Usernames", so each name must have only
/// one spelling.
#pragma once

#include <string>
#include <string_view>

namespace Rules {

// Lengths in UTF-16 units.
inline constexpr int ShortestFirstUsername = 3;
inline constexpr int ShortestChangedUsername = 4;
inline constexpr int LongestUsername = 14;

/// Whether a name has no blank at either end and no invisible characters, with which it could look like another name.
/// Joiners, which Arabic and Indic spelling need, are allowed where they change how the name is drawn.
bool HasNoHiddenCharacters(std::string_view name);

/// The text without blanks around it, and with only single ones inside.
std::string TidyBlanks(std::string_view typed);

/// The form in which a typed name is stored and searched: lower case and composed, by the same rule on every device.
/// Blanks around it are removed, because keyboards with suggestions put one behind each word.
std::string NormalizeUsername(std::string_view typed);
/// For a new name: normalised, with tidy blanks, plain to see, of an allowed length, and usable as one database key.
/// Older ones may have two blanks beside each other.
bool IsValidUsername(std::string_view name, int shortest = ShortestFirstUsername);

}  // namespace Rules
