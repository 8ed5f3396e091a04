#pragma once

#include <functional>

#include "game/base/framework/engine.h"

namespace Engine {
class App;
}

namespace Content {

/// Makes the current App this game: gives it every table, template and scene, and sets up the framework. The App must
/// have been provided with its CloudServices. No scene is loaded yet.
void InstallGame(App& app);

/// Builds what would otherwise be built at its first use, and stutter then. The work that it answers is for a worker
/// thread, during the first scene, and must end before the current App does.
std::function<void()> PlanWarmUp();

}  // namespace Content
