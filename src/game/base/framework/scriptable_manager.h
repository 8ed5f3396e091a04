#pragma once

#include <concepts>

#include "engine/scene/app.h"
#include "game/base/framework/engine.h"

namespace KestrumFramework::Scriptable {

/// Marks a configuration asset that is looked up by its type alone.
struct AutoLoadableScriptable {};

struct ScriptableManager {
    /// Null if content has provided none.
    template <std::derived_from<AutoLoadableScriptable> T>
    static T* GetScriptableObject() {
        return App::Current().GetAssets().Find<T>();
    }
};

}  // namespace KestrumFramework::Scriptable
