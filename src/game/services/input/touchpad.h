/// Areas on which the player drags a finger. Each is an invisible element: `Stack().Add<Touchpad>()`.
#pragma once

#include <span>
#include <vector>

#include "engine/scene/component.h"
#include "engine/ui/pointer.h"
#include "game/base/framework/engine.h"

namespace Kestrum::InputSystem {

/// Turns the view.
class Touchpad final : public Component, public Ui::PressHandler, public Ui::DragHandler {
public:
    bool IsPressed() const { return fingers > 0; }
    /// Returns the degrees of the latest movement since the last call, to the right and up. Earlier movements are lost,
    /// so call it in every frame. The last part of a swipe is still returned after the finger has lifted.
    Vec2 TakeValue();

    void OnPointerDown(const Ui::Pointer& pointer) override;
    void OnPointerUp(const Ui::Pointer& pointer) override;
    void OnDrag(const Ui::Pointer& pointer) override;

private:
    int fingers = 0;
    Vec2 value;
};

/// Writes the rotation from the pressed touchpad to the InputController. If several are pressed, the first one counts.
void WriteLook(std::span<const Ref<Touchpad>> touchpads);

/// Lets touchpads turn the models in menus, through the InputController.
class UITouchInput final : public Component {
public:
    std::vector<Ref<Touchpad>> touchpads;

    void OnUpdate() override { WriteLook(touchpads); }
};

/// Pans with one finger, and zooms with two or with the mouse wheel.
class AdvancedTouchpad final : public Component,
                               public Ui::PressHandler,
                               public Ui::DragHandler,
                               public Ui::WheelHandler {
public:
    float sensitivity = 5;

    /// The latest movement since the last call, to the right and up.
    Vec2 TakeDrag();
    /// The pinch of this frame: positive while the fingers spread.
    float Value() const;

    void OnPointerDown(const Ui::Pointer& pointer) override;
    void OnPointerUp(const Ui::Pointer& pointer) override;
    void OnDrag(const Ui::Pointer& pointer) override;
    void OnDisable() override { drag = {}; }
    void OnWheel(float notches) override;

private:
    bool isPressed = false;
    bool isDragging = false;  ///< The player drags with two fingers.
    std::uint64_t wheelFrame = 0;
    Vec2 drag;
};

}  // namespace Kestrum::InputSystem
