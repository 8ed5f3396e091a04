/// The whole namespace `GameValues`: tables shared with the server, the keys of rooms, and functions that need a
/// running game.
#pragma once

#include <string>

#include "game/base/framework/engine.h"
#include "game/base/framework/game_layers.h"
#include "rules/game_values.h"
#include "rules/room_keys.h"

namespace Kestrum::Morvask2::GameCore::GameValues {

using namespace Rules::RoomKeys;

inline constexpr const char* MainMenuSceneName = "MainMenu";

/// Web pages and addresses for players, from data/links.json.
struct ExternalLinks {
    std::string PLAY_STORE_LINK;
    std::string APP_STORE_LINK;
    std::string DISCORD_LINK;    ///< The community's chat.
    std::string INSTAGRAM_LINK;  ///< The social page.
    std::string supportAddress;  ///< An e-mail address.
};

const ExternalLinks& Links();

/// Returns the localised name of an operation. Only the first one has a name.
std::string GetOperationType(int opIndex);
std::string GetMapName(int opIndex);
bool inMainMenu();

}  // namespace Kestrum::Morvask2::GameCore::GameValues
