#pragma once

#include <functional>

#include "game/base/framework/engine.h"

namespace Engine {
class App;
}

namespace Content {

/// Turns the current App into this game: adds every table, template and scene, and sets up the framework. The App must
/// already have its CloudServices. No scene is loaded yet.
void InstallGame(App& app);

/// Returns work that prepares models, pictures and sounds, because making them at their first use would cause stutter.
/// Run it on a worker thread during the first scene. It must end before the current App does.
std::function<void()> PlanWarmUp();

}  // namespace Content
