#pragma once

#include <any>
#include <array>
#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "engine/core/ref.h"
#include "engine/core/scheduler.h"
#include "engine/core/waits.h"

namespace Engine {

class App;
class Entity;

/// A piece of data or behaviour on an Entity. Override the hooks that you need; the others cost nothing.
///
/// OnCreate runs once, when the entity is first active (whether or not the component is enabled); then OnEnable, and
/// OnStart before the first update. When a scene or template is built, every entity of it exists before the first
/// OnCreate, all OnCreate hooks run (in tree order) before the first OnEnable, and all of those before any OnStart.
/// A constructor only sets fields: the component has no entity yet.
class Component : public Object {
public:
    Entity& GetEntity() const { return *entity; }
    App& GetApp() const;

    bool IsEnabled() const { return enabled; }
    void SetEnabled(bool value);
    /// Between OnEnable and OnDisable: enabled, on an active entity.
    bool IsLive() const { return live; }
    /// Removes this component at the end of the frame. The entity stays.
    void Remove();

    /// Starts a Task, or a lambda that answers one, as a routine of this component. It runs on while the component is
    /// disabled or inactive, and ends with it. To outlive the component, start it with App::Start.
    template <class Work>
    auto Start(Work work) {
        return Routines().Start(*this, std::move(work));
    }
    /// Calls `action` once, after some seconds.
    Routine After(double seconds, std::function<void()> action);
    /// Calls `action` after `firstDelay` and then every `interval` seconds.
    Routine Every(double firstDelay, double interval, std::function<void()> action);
    void StopRoutines();

    virtual void OnCreate() {}
    virtual void OnEnable() {}
    virtual void OnStart() {}
    /// Before each physics step.
    virtual void OnFixedUpdate() {}
    virtual void OnUpdate() {}
    /// After the animators and root motion, before inverse kinematics.
    virtual void OnLateUpdate() {}
    virtual void OnDisable() {}
    /// Runs only if OnCreate has run. References to everything that is destroyed together with this component still
    /// work.
    virtual void OnDestroy() {}

    // With these hooks the engine's modules follow changes of the tree. They only run after OnCreate.

    /// The world pose has changed since it was last read; needs WatchTransform. Only take note here: do not read or
    /// change any entity. Read the pose later, because the next notice comes only after that.
    virtual void OnTransformChanged() {}
    /// This entity or an ancestor has a new parent.
    virtual void OnParentChanged() {}
    /// A direct child was added, removed, marked for destruction, reordered, or switched on or off.
    virtual void OnChildrenChanged() {}
    virtual void OnLayerChanged() {}

protected:
    void WatchTransform();

    /// Lets a method handle Entity::SendMessage(name). A message whose argument has another type is a logged error.
    template <class Self>
    void Receive(std::string name, void (Self::*method)()) {
        AddReceiver(std::move(name), [this, method](const std::any&) { (static_cast<Self*>(this)->*method)(); });
    }
    template <class Self, class Argument>
    void Receive(std::string name, void (Self::*method)(Argument)) {
        AddReceiver(std::move(name), [this, method](const std::any& argument) {
            (static_cast<Self*>(this)->*method)(std::any_cast<std::remove_cvref_t<Argument>>(argument));
        });
    }

private:
    friend class App;
    friend class Entity;
    friend class World;

    enum Loop : std::uint8_t { FixedLoop, UpdateLoop, LateLoop, LoopCount };

    struct Receiver {
        std::string name;
        std::function<void(const std::any&)> handler;
    };

    Scheduler& Routines() const;
    void AddReceiver(std::string name, std::function<void(const std::any&)> handler);

    Entity* entity = nullptr;
    std::vector<Receiver> receivers;
    std::array<int, LoopCount> loopSlots{-1, -1, -1};
    std::array<bool, LoopCount> usesLoop{};
    bool enabled = true;
    bool live = false;
    bool created = false;
    bool started = false;
    bool doomed = false;
    bool destroyed = false;
    bool watchesTransform = false;
};

}  // namespace Engine
