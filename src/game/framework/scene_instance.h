#pragma once

#include "engine/scene/app.h"
#include "engine/scene/world.h"
#include "game/framework/engine.h"

namespace Kestrum {

/// The scene's first T, or empty. It is searched for once and then remembered for as long as it lives, so it can be
/// asked for from any hook, whatever the order of waking.
template <class T>
Ref<T> SceneInstance() {
    struct Slot {
        Ref<T> instance;
    };
    Ref<T>& instance = Shared<Slot>().instance;
    if (!instance) {
        instance = FindComponent<T>();
    }
    return instance;
}

}  // namespace Kestrum
