/// The version of this build, and how the operator's lowest one is compared with a player's.
#pragma once

#include <array>
#include <optional>
#include <string_view>

namespace Rules {

/// "1.2.0", from the project's CMakeLists.txt.
std::string_view GameVersion();

/// In the remote configuration's "GameVersion": every version may play.
inline constexpr std::string_view AnyVersion = "-1";

using Version = std::array<int, 3>;

/// The first three parts of "1.2.0.345"; nothing unless they are whole numbers.
std::optional<Version> ParseVersion(std::string_view text);

}  // namespace Rules
