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
/// A finger belongs to the entity that it pressed. OnPointerUp goes to this entity wherever the finger is lifted, even
/// if the entity is hidden by then.
class PressHandler {
public:
    virtual void OnPointerDown(const Pointer&) {}
    virtual void OnPointerUp(const Pointer&) {}
    /// After OnPointerUp, if the finger was lifted on the element and did not drag.
    virtual void OnClick(const Pointer&) {}

protected:
    ~PressHandler() = default;
};

/// The direction in which a drag begins.
enum class DragAxis { Any, Horizontal, Vertical };

/// Makes a component hear drags, in each frame at most one for each finger. All such components of an entity hear them.
class DragHandler {
public:
    virtual void OnBeginDrag(const Pointer&) {}
    virtual void OnDrag(const Pointer&) {}
    virtual void OnEndDrag(const Pointer&) {}
    /// How many pixels a finger may move before a drag begins. An entity needs a threshold only if it contains buttons,
    /// which then get the taps, or if it wants one direction, which is not clear at once.
    virtual float DragThreshold() const { return 0; }
    /// A drag in another direction goes to the nearest ancestor that wants it, if there is any: a swipe over a slider
    /// scrolls the page.
    virtual DragAxis WantedAxis() const { return DragAxis::Any; }

protected:
    ~DragHandler() = default;
};

/// Makes a component hear the mouse wheel.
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
