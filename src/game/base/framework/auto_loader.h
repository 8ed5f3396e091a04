#pragma once

#include "engine/scene/app.h"
#include "game/base/framework/engine.h"

namespace KestrumFramework::Core {

/// Raises events on the event bus when a scene has loaded, and when the app is paused or resumed. Losing the focus
/// counts as a pause.
class ApplicationManager final : public Component {
public:
    void OnCreate() override;
};

/// Pauses every tween while the app is in the background.
class TweenManager final : public Object {
public:
    explicit TweenManager(App& app);
};

struct AutoLoader {
    /// Creates the pools, the ApplicationManager and the TweenManager of the current App, before its first scene. A
    /// second call does nothing.
    static void LoadAutoLoadableObjects();
};

}  // namespace KestrumFramework::Core
