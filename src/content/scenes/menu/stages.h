#pragma once

#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::GameManagement {
class MainManager;
}

namespace Content {

/// Builds the camp and the stages behind the menu's panels: the lobby with the player's soldier, the plain background,
/// the clan's flag, and a friend's profile, with his soldier in the left third of the view.
void BuildMenuStages(Kestrum::Morvask2::GameManagement::MainManager& menu);

}  // namespace Content
