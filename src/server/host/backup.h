#pragma once

#include <filesystem>

#include "engine/core/result.h"

namespace Server {

/// Copies a server's folder, running or not, into a new one from which a server can start. A failure leaves no copy.
Engine::Result<> BackUp(const std::filesystem::path& folder, const std::filesystem::path& destination);

}  // namespace Server
