#pragma once

#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::GameManagement {
class MainManager;
}

namespace Content {

/// Builds the camp and what each panel shows of it: the lobby with the player's soldier, the plain background, the
/// clan's flag, and the stage of a friend's profile. That one holds a PlayerVisiualManager, in the left third of the
/// view.
void BuildMenuStages(Kestrum::Morvask2::GameManagement::MainManager& menu);

}  // namespace Content
