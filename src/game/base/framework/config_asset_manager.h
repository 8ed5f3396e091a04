#pragma once

#include <concepts>

#include "engine/scene/app.h"
#include "game/base/framework/engine.h"

namespace KestrumFramework::ConfigAssets {

/// Marks a configuration asset that is looked up by its type alone.
struct AutoLoadableConfigAsset {};

struct ConfigAssetManager {
    /// Returns null if there is no such asset.
    template <std::derived_from<AutoLoadableConfigAsset> T>
    static T* GetConfigAsset() {
        return App::Current().GetAssets().Find<T>();
    }
};

}  // namespace KestrumFramework::ConfigAssets
