#pragma once

namespace Rules {

/// How many languages the game has. Reports name the player's language by its number, from 0.
inline constexpr int LanguageCount = 18;

}  // namespace Rules
