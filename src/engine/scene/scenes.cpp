/*
 * Holds the list of scenes and changes between them in two steps. Load records a request and
 * starts any preparation in the background; ChangeIfReady, once that is finished, swaps the
 * world's content and reports the end through the load's shared state and the `loaded` signal. A
 * newer request replaces one that is still waiting.
 */
#include "engine/scene/scenes.h"

#include <algorithm>

#include "engine/core/log.h"
#include "engine/scene/app.h"

namespace Engine {
namespace {

/// The progress once a scene is prepared and only remains to be built.
constexpr float PreparedProgress = 0.9f;

}  // namespace

void Scenes::Add(SceneDefinition scene) {
    scenes.push_back(std::move(scene));
}

int Scenes::IndexOf(std::string_view name) const {
    const auto found = std::ranges::find(scenes, name, &SceneDefinition::name);
    return found == scenes.end() ? -1 : static_cast<int>(found - scenes.begin());
}

SceneLoad Scenes::Load(int index) {
    if (index < 0 || index >= std::ssize(scenes)) {
        Log::Error("There is no scene {}", index);
        return {};
    }
    // Whoever waits for the replaced request is released, although its scene is never built.
    pending.state->done = true;
    pending = {};
    pendingIndex = index;

    // A share of 0.5 shows as 0.45. The state is captured by value, so late reports from a
    // replaced preparation do not touch the new request.
    const auto report = [state = pending.state](float share) { state->progress = Clamp01(share) * PreparedProgress; };
    if (const auto& prepare = scenes[index].prepare) {
        prepared = app.RunInBackground([prepare, report] {
            prepare(report);
            report(1);
        });
    } else {
        report(1);
        // Otherwise ChangeIfReady would wait for the job of an earlier request.
        prepared.reset();
    }
    return pending;
}

SceneLoad Scenes::Load(std::string_view name) {
    const int index = IndexOf(name);
    if (index < 0) {
        Log::Error("There is no scene \"{}\"", name);
        return {};
    }
    return Load(index);
}

std::string Scenes::ActiveName() const {
    return activeIndex < 0 ? "" : scenes[activeIndex].name;
}

void Scenes::ChangeIfReady() {
    if (pendingIndex < 0 || (prepared && !prepared->IsReady())) {
        return;
    }
    // The request is cleared first, because a hook may already ask for the next scene.
    const SceneLoad load = std::exchange(pending, {});
    const int index = std::exchange(pendingIndex, -1);

    changing = true;
    app.GetWorld().DestroyScene();
    // Set between the two calls, so hooks that run during Build already get the new scene's name
    // from ActiveName.
    activeIndex = index;
    app.GetWorld().Build(scenes[index].build);
    changing = false;

    load.state->done = true;
    loaded.Call();
}

}  // namespace Engine
