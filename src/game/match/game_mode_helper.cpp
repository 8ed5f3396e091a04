/*
 * Looks up the scene's GameModeHelper through SceneInstance on each call, storing nothing here.
 */
#include "game/match/game_mode_helper.h"

#include "game/framework/scene_instance.h"

namespace Kestrum::Morvask2::GameManagement {

Ref<GameModeHelper> GameModeHelper::Instance() {
    return SceneInstance<GameModeHelper>();
}

}  // namespace Kestrum::Morvask2::GameManagement
