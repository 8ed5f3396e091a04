#pragma once

#include <string>

#include "game/base/localization/localization_system.h"

namespace Kestrum::Morvask2 {

/// The release notes. They are a row of the localisation table, which has an entry for every language.
struct VersionManager {
    static std::string GetVersionNotes(LocalizationSystem::Language language);
};

}  // namespace Kestrum::Morvask2
