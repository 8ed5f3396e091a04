/*
 * Picks the language's column of the notes row and turns each written-out \n into a line break; no
 * row gives an empty string.
 */
#include "game/menu/widgets/version_manager.h"

#include "engine/core/text.h"
#include "game/base/localization/text_table.h"

namespace Kestrum::Morvask2 {

std::string VersionManager::GetVersionNotes(LocalizationSystem::Language language) {
    const TextTable::Row* notes = TextTable::Get().Find("releaseNotes");
    return notes ? ReplaceAll(notes->at(static_cast<std::size_t>(language)), "\\n", "\n") : std::string();
}

}  // namespace Kestrum::Morvask2
