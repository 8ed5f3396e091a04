#pragma once

#include "engine/scene/component.h"

namespace Engine::Ui {

/// Fades a whole tree of elements, or keeps touches from it. Its three settings are independent, and each applies to
/// the whole tree. A hidden group keeps running and keeps its place in the layout.
class Group final : public Component {
public:
    float Alpha() const { return alpha; }
    void SetAlpha(float value);

    /// If this is off, the elements inside ignore touches but may still stop them.
    bool IsInteractable() const { return interactable; }
    void SetInteractable(bool value) { interactable = value; }

    /// If this is off, touches pass through to what is beneath.
    bool BlocksTouches() const { return blocksTouches; }
    void SetBlocksTouches(bool value);

    /// Sets alpha, interactable and blocksTouches together.
    void SetVisible(bool visible);
    /// Whether the group can be neither seen nor touched.
    bool IsAbsent() const { return alpha <= 0 && !blocksTouches; }

private:
    void NoteArrival(bool wasAbsent);

    float alpha = 1;
    bool interactable = true;
    bool blocksTouches = true;
};

/// Whether the entity is active and no group or canvas above it keeps input from it.
bool TakesInput(const Entity& entity);

}  // namespace Engine::Ui
