/// The ways in which game code finds the one instance of a type. Each App has its own.
#pragma once

#include <typeinfo>

#include "engine/scene/app.h"
#include "engine/scene/world.h"
#include "game/base/framework/engine.h"

namespace Kestrum {

struct InstanceSlot {
    Ref<Component> instance;
    bool wasFilled = false;

    /// The instance, or else one that a scene holds, or else a new one. Null once it has been destroyed.
    Component* FindOrCreate(const std::type_info& type, bool (*isOne)(const Component&), Component& (*addTo)(Entity&));
};

/// Where the current App remembers its T.
template <class T>
InstanceSlot& SlotOfInstance() {
    struct Slot : InstanceSlot {};
    return Shared<Slot>();
}

/// The scene's first T, or empty. It is searched for once and then remembered for as long as it lives, so it can be
/// asked for from any hook, whatever the order of waking.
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
    /// The App's T: one found in the scene, or else a new one that is kept across scenes. Once that is destroyed the
    /// answer is empty for good, so test it in whatever may run at quit.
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
    /// Empty until one has been created, and again once that one is destroyed.
    static Ref<T> Instance() { return static_cast<T*>(SlotOfInstance<T>().instance.Get()); }

protected:
    /// For OnCreate. The first one becomes the instance; a later one destroys its entity and answers false.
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

/// The base of configuration assets of which content provides one.
template <class T>
struct SingletonConfigAsset {
    /// Null if content has provided none.
    static T* Instance() { return App::Current().GetAssets().Find<T>(); }
};

}  // namespace Kestrum
