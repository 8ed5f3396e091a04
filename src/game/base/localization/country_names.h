#pragma once

#include <string>
#include <string_view>

#include "game/base/localization/localization_system.h"

namespace Kestrum {

/// Returns the name of a country by its two lower-case ISO 3166 letters, from the system's iso-codes package. The name
/// is in English where the package has no translation, and empty for an unknown code.
std::string CountryName(std::string_view code, LocalizationSystem::Language language);

}  // namespace Kestrum
