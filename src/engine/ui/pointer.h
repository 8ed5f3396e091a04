#pragma once

#include "engine/scene/entity.h"

namespace Engine::Ui {

/// One finger, or the mouse. Positions are pixels from the screen's bottom left.
struct Pointer {
    int id = 0;
    Vec2 position{};
    Vec2 delta{};  ///< since the frame before
    Vec2 pressPosition{};
    Ref<Entity> over;  ///< What is under the finger as it goes down or up.
};

/// Makes a component hear presses on its element and on its children that have no such handler of their own:
///
///     class PointerStay : public Component, public Ui::PressHandler { ... };
///
/// A finger belongs to what it pressed: the up goes there wherever it is lifted, even if that is hidden by then.
class PressHandler {
public:
    virtual void OnPointerDown(const Pointer&) {}
    virtual void OnPointerUp(const Pointer&) {}
    /// After the up, if the finger was lifted on the element and did not drag.
    virtual void OnClick(const Pointer&) {}

protected:
    ~PressHandler() = default;
};

/// Which way a finger sets out.
enum class DragWay { Any, Sideways, Upright };

/// The same for drags, at most one in a frame. Every such component of the entity hears them.
class DragHandler {
public:
    virtual void OnBeginDrag(const Pointer&) {}
    virtual void OnDrag(const Pointer&) {}
    virtual void OnEndDrag(const Pointer&) {}
    /// Pixels that a finger may wander before it is a drag. Only what has buttons inside it or wants one way needs any.
    virtual float DragThreshold() const { return 0; }
    /// A drag that sets out another way goes to the nearest ancestor that wants that one, if there is any: a swipe over
    /// a slider scrolls the page.
    virtual DragWay WantedWay() const { return DragWay::Any; }

protected:
    ~DragHandler() = default;
};

/// The same for the mouse wheel.
class WheelHandler {
public:
    virtual void OnWheel(float notches) = 0;

protected:
    ~WheelHandler() = default;
};

/// Calls `visit(Handler&)` for each enabled component of the entity that is a Handler.
template <class Handler, class Visit>
void ForEachHandler(const Entity& entity, Visit&& visit) {
    entity.ForEach<Component>([&](Component& component) {
        if (auto* handler = dynamic_cast<Handler*>(&component); handler && component.IsEnabled()) {
            visit(*handler);
        }
    });
}

template <class Handler>
bool Handles(const Entity& entity) {
    bool found = false;
    ForEachHandler<Handler>(entity, [&](Handler&) { found = true; });
    return found;
}

/// The entity, or its nearest ancestor, that has such a handler.
template <class Handler>
Ref<Entity> NearestWith(const Ref<Entity>& start) {
    Entity* entity = start.Get();
    while (entity && !Handles<Handler>(*entity)) {
        entity = entity->ParentOrNull();
    }
    return entity;
}

}  // namespace Engine::Ui
