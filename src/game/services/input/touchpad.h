/// Pads that are dragged. Each is an invisible element: `Stack().Add<Touchpad>()`.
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
    /// The degrees dragged since the last call, to the right and up. The end of a swipe waits here for it, though the
    /// finger has lifted.
    Vec2 TakeValue();

    void OnPointerDown(const Ui::Pointer& pointer) override;
    void OnPointerUp(const Ui::Pointer& pointer) override;
    void OnDrag(const Ui::Pointer& pointer) override;

private:
    int fingers = 0;
    Vec2 value;
};

/// Gives the hub the turn of the first pad that is pressed.
void WriteLook(std::span<const Ref<Touchpad>> touchpads);

/// The source of the hub in menus, whose models are turned by pads.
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

    /// The drag since the last call, to the right and up.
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
    bool isDragging = false;  ///< With two fingers.
    std::uint64_t wheelFrame = 0;
    Vec2 drag;
};

}  // namespace Kestrum::InputSystem
