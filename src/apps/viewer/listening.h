#pragma once

#include <filesystem>
#include <string_view>

#include "engine/core/result.h"

namespace Viewer {

/// What the names of sounds begin with: "sound/gun/carbine/fire".
inline constexpr std::string_view SoundPrefix = "sound/";

/// Prints the figures of every sound whose name begins with `name`. If a folder is given, also writes the sounds there
/// as WAV files.
Engine::Result<> ShowSounds(std::string_view name, const std::filesystem::path& folder);

}  // namespace Viewer
