/// The flags that a player can carry. An id is the position in data/catalogue/flags.json and the cell of the atlas.
#pragma once

#include <filesystem>
#include <string>

namespace Rules {

inline constexpr int FlagCount = 188;
/// The flag of no country.
inline constexpr int DefaultFlag = 0;

constexpr bool IsFlag(int id) {
    return id >= 0 && id < FlagCount;
}

/// The country's two ISO 3166 letters in lower case. Here and below an unknown id counts as the default flag.
const std::string& FlagCode(int id);
/// A 320 by 240 PNG of the system's flag package.
std::filesystem::path FlagPicturePath(int id);

}  // namespace Rules
