/*
 * Raises a button's click either on press or on release, and lets a key stand in for a finger.
 * KeyShortcut polls its key at each update and calls the entity's PressHandlers with the hooks of
 * a press: down, then up, then click. The click is left out if the entity is out of reach by then.
 */
#include "engine/ui/widgets/button.h"

#include "engine/input/input.h"
#include "engine/ui/element.h"
#include "engine/ui/group.h"
#include "engine/ui/system.h"

namespace Engine::Ui {

void Button::OnPointerDown(const Pointer& pointer) {
    Control::OnPointerDown(pointer);
    if (clicksOnPress && IsInteractable()) {
        onClick.Raise();
    }
}

void Button::OnClick(const Pointer&) {
    if (!clicksOnPress && IsInteractable()) {
        onClick.Raise();
    }
}

void KeyShortcut::OnUpdate() {
    const Input& input = Input::Current();
    if (isDown && !input.IsHeld(key)) {
        isDown = false;
        Send(&PressHandler::OnPointerUp);
        if (IsWithinReach()) {
            Send(&PressHandler::OnClick);
        }
    } else if (!isDown && input.WasPressed(key) && IsWithinReach()) {
        isDown = true;
        Send(&PressHandler::OnPointerDown);
    }
}

void KeyShortcut::OnDisable() {
    // Ends an unfinished press without a click, so that a handler that counts fingers is not left
    // one too high.
    if (std::exchange(isDown, false)) {
        Send(&PressHandler::OnPointerUp);
    }
}

bool KeyShortcut::IsWithinReach() const {
    Entity& self = GetEntity();
    if (!TakesInput(self)) {
        return false;
    }
    // The centre stands for the whole entity: if the hit there lies outside it, the key does
    // nothing.
    const Ref<Entity> hit = System::Of(GetApp()).HitTest(ElementOf(self).ScreenRect().Center());
    return hit && hit->IsWithin(self);
}

void KeyShortcut::Send(void (PressHandler::*hook)(const Pointer&)) const {
    const Vec2 centre = GetEntity().Position();
    const Pointer pointer{.position = centre, .pressPosition = centre, .over = GetEntity()};
    ForEachHandler<PressHandler>(GetEntity(), [&](PressHandler& handler) { (handler.*hook)(pointer); });
}

}  // namespace Engine::Ui
