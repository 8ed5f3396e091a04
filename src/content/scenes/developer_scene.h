#pragma once

#include "engine/scene/scenes.h"
#include "game/base/framework/engine.h"

namespace Content {

inline constexpr const char* DeveloperSceneName = "Developer";

/// The scene for `morvask --developer`, with a flag to test the atlas and the debug panels.
SceneDefinition DeveloperScene();

}  // namespace Content
