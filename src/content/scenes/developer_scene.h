#pragma once

#include "engine/scene/scenes.h"
#include "game/base/framework/engine.h"

namespace Content {

inline constexpr const char* DeveloperSceneName = "Developer";

/// A flag to try the atlas on, and the debug panels. `morvask --developer` starts in it.
SceneDefinition DeveloperScene();

}  // namespace Content
