/// Finds the one instance of a type. Each App has its own instances.
#pragma once

#include <typeinfo>

#include "engine/scene/app.h"
#include "engine/scene/world.h"
#include "game/base/framework/engine.h"

namespace Kestrum {

struct InstanceSlot {
    Ref<Component> instance;
    bool wasFilled = false;

    /// Returns the instance. If there is none yet, takes it from the scene or creates it. Returns null once the
    /// instance has been destroyed.
    Component* FindOrCreate(const std::type_info& type, bool (*isOne)(const Component&), Component& (*addTo)(Entity&));
};

/// Returns the slot in which the current App keeps its T.
template <class T>
InstanceSlot& SlotOfInstance() {
    struct Slot : InstanceSlot {};
    return Shared<Slot>();
}

/// Returns the scene's first T, or empty, and remembers it. Any hook may call this, even before the T's own hooks have
/// run.
template <class T>
Ref<T> SceneInstance() {
    Ref<Component>& instance = SlotOfInstance<T>().instance;
    if (!instance) {
        instance = FindComponent<T>().Get();
    }
    return static_cast<T*>(instance.Get());
}

/// The base of services that are made on demand and last across scenes: `class UserData : public Singleton<UserData>`.
template <class T>
class Singleton : public Component {
public:
    /// Returns the App's T: one found in the scene, or a new one that is kept across scenes. Returns empty for good
    /// once the instance is destroyed, so test the result in code that may run at quit.
    static Ref<T> Instance() {
        return static_cast<T*>(SlotOfInstance<T>().FindOrCreate(
            typeid(T), [](const Component& component) { return dynamic_cast<const T*>(&component) != nullptr; },
            [](Entity& entity) -> Component& { return entity.Add<T>(); }));
    }
};

/// The base of a component that a scene builds and that then lasts across scenes.
template <class T>
class LastingInstance : public Component {
public:
    /// Returns empty before the instance is created and after it is destroyed.
    static Ref<T> Instance() { return static_cast<T*>(SlotOfInstance<T>().instance.Get()); }

protected:
    /// Call this in OnCreate. The first component becomes the instance, and gets true. A later one destroys its entity.
    bool BecomeLastingInstance() {
        if (Instance()) {
            GetEntity().Destroy();
            return false;
        }
        SlotOfInstance<T>().instance = this;
        GetEntity().KeepAcrossScenes();
        return true;
    }
};

/// The base of a configuration asset that exists once in each App.
template <class T>
struct SingletonConfigAsset {
    /// Returns null if there is no such asset.
    static T* Instance() { return App::Current().GetAssets().Find<T>(); }
};

}  // namespace Kestrum
