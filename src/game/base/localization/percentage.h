#pragma once

#include <string>

namespace Kestrum {

/// "25%" as the player's language writes it: "%25" in Turkish, and with a blank in French.
std::string LocalisePercentage(std::string percentage);

}  // namespace Kestrum
