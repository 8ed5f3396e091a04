#pragma once

#include <string>

namespace Kestrum {

/// Writes "25%" as is usual in the player's language: "%25" in Turkish, and with a space in French.
std::string LocalisePercentage(std::string percentage);

}  // namespace Kestrum
