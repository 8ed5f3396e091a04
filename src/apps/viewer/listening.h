#pragma once

#include <filesystem>
#include <string_view>

#include "engine/core/result.h"

namespace Viewer {

/// What the names of sounds begin with: "sound/gun/carbine/fire".
inline constexpr std::string_view SoundPrefix = "sound/";

/// Prints the figures of every sound whose name begins so. With a folder it also writes each as a WAV, in there.
Engine::Result<> ShowSounds(std::string_view name, const std::filesystem::path& folder);

}  // namespace Viewer
