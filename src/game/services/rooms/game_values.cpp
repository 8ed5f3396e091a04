/*
 * Supplies the links for players from a data file, the localised names of operation 0 and its map,
 * and a check for the menu scene.
 */
#include "game/services/rooms/game_values.h"

#include <nlohmann/json.hpp>

#include "engine/core/cache.h"
#include "engine/scene/app.h"
#include "game/base/localization/localization_system.h"
#include "rules/json_reader.h"

namespace Kestrum::Morvask2::GameCore::GameValues {
namespace {

ExternalLinks ReadLinks() {
    // Throws if the file cannot be read, whereas a missing link falls back to an empty string.
    const Json file = Rules::ValueOrThrow(ReadDataJson("links.json"));
    const auto link = [&](std::string_view key) {
        return Rules::JsonReader(file, "links.json")[key].Required().Or<std::string>("");
    };
    // Filled by position, so the order must match the members of `ExternalLinks`.
    return {link("androidStore"), link("iosStore"), link("community"), link("social"), link("supportAddress")};
}

}  // namespace

const ExternalLinks& Links() {
    return *Cached<ExternalLinks>("links", ReadLinks);
}

std::string GetOperationType(int opIndex) {
    // Other indices give an empty string.
    return opIndex == 0 ? LocalizationSystem::GetLocalisedValue("sandbox") : "";
}

std::string GetMapName(int opIndex) {
    return opIndex == 0 ? LocalizationSystem::GetLocalisedValue("marusha") : "";
}

bool inMainMenu() {
    return App::Current().GetScenes().ActiveName() == MainMenuSceneName;
}

}  // namespace Kestrum::Morvask2::GameCore::GameValues
