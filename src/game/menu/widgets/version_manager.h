#pragma once

#include <string>

#include "game/base/localization/localization_system.h"

namespace Kestrum::Morvask2 {

/// The release notes, from the localisation table.
struct VersionManager {
    static std::string GetVersionNotes(LocalizationSystem::Language language);
};

}  // namespace Kestrum::Morvask2
