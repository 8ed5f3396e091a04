#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/future.h"
#include "engine/core/signal.h"

namespace Engine {

class App;

struct SceneDefinition {
    std::string name;
    /// Makes the scene's entities with CreateEntity. No hook runs until it has returned.
    std::function<void()> build;
    /// Optional slow work that `build` would otherwise do: fills the content caches on a worker thread and reports
    /// 0..1. It must not touch the App.
    std::function<void(const std::function<void(float)>& report)> prepare;
};

/// The state of one request to load a scene.
class SceneLoad {
public:
    /// 0..0.9 while loading, and 1 when done.
    float Progress() const { return state->done ? 1 : state->progress.load(); }
    /// True once the scene's objects have woken, or a later request has replaced this one.
    bool IsDone() const { return state->done; }

private:
    friend class Scenes;

    struct State {
        std::atomic<float> progress = 0;
        bool done = false;
    };

    std::shared_ptr<State> state = std::make_shared<State>();
};

/// The list of scenes and the change from one to the next. Frames keep running while a scene is prepared; the change
/// itself happens at the end of a frame and destroys every root that is not kept across scenes.
class Scenes {
public:
    explicit Scenes(App& app) : app(app) {}

    /// Scenes are numbered in the order in which they are added.
    void Add(SceneDefinition scene);
    /// -1 for an unknown name.
    int IndexOf(std::string_view name) const;

    /// A later request replaces one that is still pending. An unknown scene is a logged error.
    SceneLoad Load(int index);
    SceneLoad Load(std::string_view name);
    /// True from the request until the new scene's objects have woken.
    bool IsLoading() const { return pendingIndex >= 0 || changing; }

    /// -1 and "" before the first scene. They already name the new scene while it is built.
    int ActiveIndex() const { return activeIndex; }
    std::string ActiveName() const;

    /// Raised after the new scene's OnCreate and OnEnable hooks and before its OnStart hooks.
    Signal<> loaded;

private:
    friend class App;

    void ChangeIfReady();

    App& app;
    std::vector<SceneDefinition> scenes;
    int activeIndex = -1;
    int pendingIndex = -1;
    SceneLoad pending;
    std::optional<Future<>> prepared;
    bool changing = false;
};

}  // namespace Engine
