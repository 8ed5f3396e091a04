/// The version of this build, and how a player's version is compared with the lowest that the operator allows.
#pragma once

#include <array>
#include <optional>
#include <string_view>
#include <vector>

namespace Rules {

/// "1.2.0", from the project's CMakeLists.txt.
std::string_view GameVersion();

/// In the remote configuration's "GameVersion": every version may play.
inline constexpr std::string_view AnyVersion = "-1";

using Version = std::array<int, 3>;

/// The first three parts of "1.2.0.345"; nothing unless they are whole numbers.
std::optional<Version> ParseVersion(std::string_view text);

/// Two to four whole numbers, as in "1.2". They compare part by part, so that 1.2 is lower than 1.2.0.
std::optional<std::vector<int>> ParseVersionParts(std::string_view text);

}  // namespace Rules
