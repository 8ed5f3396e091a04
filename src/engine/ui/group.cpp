/*
 * Keeps a group's fade and touch settings, and decides whether input reaches an entity. The alpha
 * and touch setters compare absence before and after, so the element is invalidated when the group
 * returns, not at every step of a fade.
 */
#include "engine/ui/group.h"

#include "engine/ui/canvas.h"
#include "engine/ui/element.h"

namespace Engine::Ui {

void Group::SetAlpha(float value) {
    const bool wasAbsent = IsAbsent();
    alpha = Clamp01(value);
    NoteArrival(wasAbsent);
}

void Group::SetBlocksTouches(bool value) {
    const bool wasAbsent = IsAbsent();
    blocksTouches = value;
    NoteArrival(wasAbsent);
}

void Group::SetVisible(bool visible) {
    // Alpha goes first, so an absent group returns here and SetBlocksTouches finds it present: one
    // invalidation.
    SetAlpha(visible ? 1 : 0);
    SetInteractable(visible);
    SetBlocksTouches(visible);
}

void Group::NoteArrival(bool wasAbsent) {
    if (wasAbsent && !IsAbsent()) {
        ElementOf(GetEntity()).Invalidate();
    }
}

bool TakesInput(const Entity& entity) {
    if (!entity.IsActive() || entity.IsDoomed()) {
        return false;
    }
    // The climb ends at the first ancestor without an Element, so groups beyond it have no say.
    for (const Entity* above = &entity; above && above->Get<Element>(); above = above->ParentOrNull()) {
        const Ref<Group> group = above->Get<Group>();
        const Ref<Canvas> canvas = above->Get<Canvas>();
        if ((group && !group->IsInteractable()) || (canvas && !(canvas->IsEnabled() && canvas->hitTesting))) {
            return false;
        }
    }
    return true;
}

}  // namespace Engine::Ui
