#pragma once

#include <typeinfo>

#include "engine/scene/app.h"
#include "game/framework/engine.h"

namespace Kestrum {

/// Where an App keeps the one instance of a service.
class SingletonSlot {
public:
    Component* Resolve(const std::type_info& type, bool (*isOne)(const Component&), Component& (*addTo)(Entity&));

private:
    Ref<Component> instance;
    bool wasFilled = false;
};

/// The base of services that last across scenes: `class UserData : public Singleton<UserData>`.
template <class T>
class Singleton : public Component {
public:
    /// The App's T: one found in the scene, or else a new one that is kept across scenes. Once that is destroyed the
    /// answer is empty for good, so test it in whatever may run at quit.
    static Ref<T> Instance() {
        return static_cast<T*>(Shared<Slot>().Resolve(
            typeid(T), [](const Component& component) { return dynamic_cast<const T*>(&component) != nullptr; },
            [](Entity& entity) -> Component& { return entity.Add<T>(); }));
    }

private:
    struct Slot : SingletonSlot {};
};

/// The base of configuration assets of which content provides one.
template <class T>
struct SingletonScriptableObject {
    /// Null if content has provided none.
    static T* Instance() { return App::Current().GetAssets().Find<T>(); }
};

}  // namespace Kestrum
