#pragma once

#include "engine/scene/app.h"
#include "game/base/framework/engine.h"

namespace KestrumFramework::Core {

/// Turns the engine's scene, focus and pause notices into events of the bus.
class ApplicationManager final : public Component {
public:
    void OnCreate() override;
};

/// Holds every tween while the app is in the background.
class TweenManager final : public Object {
public:
    explicit TweenManager(App& app);
};

struct AutoLoader {
    /// Sets up the framework in the current App, before its first scene. A second call does nothing.
    static void LoadAutoLoadableObjects();
};

}  // namespace KestrumFramework::Core
