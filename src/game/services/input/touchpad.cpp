/*
 * Turns finger drags into look rotation and zoom. Touchpad keeps a drag until WriteLook moves it
 * into InputController, while AdvancedTouchpad keeps its own for TakeDrag and reports the zoom
 * separately. Taking a drag clears it, so it counts once.
 */
#include "game/services/input/touchpad.h"

#include "engine/input/input.h"
#include "engine/scene/scene.h"
#include "engine/ui/system.h"
#include "game/services/input/input_controller.h"

namespace Kestrum::InputSystem {

namespace {

/// Returns a drag in percent of the screen's width plus height, so that a pad feels the same at any resolution.
Vec2 ScaledDrag(const Ui::Pointer& pointer) {
    const Vec2 screen = Ui::System::Current().ScreenSize();
    // On a 1920 by 1080 screen the factor is 100 / 3000, so a drag of 30 pixels gives 1.
    return pointer.delta * (100 / (screen.x + screen.y));
}

}  // namespace

Vec2 Touchpad::TakeValue() {
    return std::exchange(value, {});
}

void Touchpad::OnPointerDown(const Ui::Pointer&) {
    ++fingers;
}

void Touchpad::OnPointerUp(const Ui::Pointer&) {
    fingers = std::max(fingers - 1, 0);
}

void Touchpad::OnDrag(const Ui::Pointer& pointer) {
    value = ScaledDrag(pointer) * LookSensitivity();
}

void WriteLook(std::span<const Ref<Touchpad>> touchpads) {
    Vec2 turn;
    bool isTurning = false;
    for (const Ref<Touchpad>& pad : touchpads) {
        // The drag is taken even from a pad that is then ignored, or it would turn the view later.
        const Vec2 drag = pad->TakeValue();
        // Of the pressed pads only the first in the list counts; a released pad still adds the
        // drag it has left.
        if (!pad->IsPressed() || !std::exchange(isTurning, true)) {
            turn += drag;
        }
    }
    InputController& hub = InputController::Get();
    hub.HorizontalRotation = turn.x;
    hub.VerticalRotation = turn.y;
}

Vec2 AdvancedTouchpad::TakeDrag() {
    return std::exchange(drag, {});
}

float AdvancedTouchpad::Value() const {
    constexpr float ZoomPerPixel = 0.01f;
    return isDragging || wheelFrame == Time::Frame() ? Input::Current().Pinch() * ZoomPerPixel : 0;
}

void AdvancedTouchpad::OnPointerDown(const Ui::Pointer&) {
    // A second finger switches from turning to zooming. Lifting either one ends both, so the
    // finger that stays turns nothing until a new press.
    isDragging = Input::Current().Touches().size() > 1;
    isPressed = !isDragging;
}

void AdvancedTouchpad::OnPointerUp(const Ui::Pointer&) {
    isPressed = false;
    isDragging = false;
}

void AdvancedTouchpad::OnDrag(const Ui::Pointer& pointer) {
    if (isPressed) {
        drag = ScaledDrag(pointer) * sensitivity;
    }
}

void AdvancedTouchpad::OnWheel(float) {
    wheelFrame = Time::Frame();
}

}  // namespace Kestrum::InputSystem
