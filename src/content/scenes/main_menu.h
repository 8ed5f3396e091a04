#pragma once

#include "engine/scene/scenes.h"
#include "game/framework/engine.h"

namespace Content {

SceneDefinition MainMenuScene();

}  // namespace Content
