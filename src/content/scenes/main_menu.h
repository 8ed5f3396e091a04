/*
 * Declares the main menu's scene, which InstallGame registers as the third.
 */
#pragma once

#include "engine/scene/scenes.h"
#include "game/base/framework/engine.h"

namespace Content {

SceneDefinition MainMenuScene();

}  // namespace Content
