#pragma once

#include "engine/scene/component.h"

namespace Engine::Ui {

/// Fades a whole tree of elements, or takes it out of reach. The three are separate, and each is inherited. A hidden
/// group keeps running and keeps its place in the layout.
class Group final : public Component {
public:
    float Alpha() const { return alpha; }
    void SetAlpha(float value);

    /// Off, what is inside ignores touches but may still stop them.
    bool IsInteractable() const { return interactable; }
    void SetInteractable(bool value) { interactable = value; }

    /// Off, touches pass through to what is beneath.
    bool BlocksTouches() const { return blocksTouches; }
    void SetBlocksTouches(bool value);

    /// All three at once.
    void SetVisible(bool visible);
    /// Neither seen nor felt.
    bool IsAbsent() const { return alpha <= 0 && !blocksTouches; }

private:
    void NoteArrival(bool wasAbsent);

    float alpha = 1;
    bool interactable = true;
    bool blocksTouches = true;
};

/// Whether the entity is active and no group or canvas above it has taken it out of reach.
bool TakesInput(const Entity& entity);

}  // namespace Engine::Ui
