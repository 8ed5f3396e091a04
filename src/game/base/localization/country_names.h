#pragma once

#include <string>
#include <string_view>

#include "game/base/localization/localization_system.h"

namespace Kestrum {

/// The name of a country by its two lower-case ISO 3166 letters, from the system's package of such names. It is in
/// English where the package has no translation, and empty for an unknown code.
std::string CountryName(std::string_view code, LocalizationSystem::Language language);

}  // namespace Kestrum
