#include "game/match/controls/desktop_input.h"

#include "engine/input/input.h"
#include "engine/scene/scene.h"
#include "engine/ui/group.h"
#include "engine/ui/system.h"
#include "game/match/controls/mobile_input.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/services/input/input_controller.h"

namespace Kestrum::InputSystem {

namespace {

struct PointerPanels {
    std::vector<Ref<NeedsPointer>> all;
};

bool IsViewCovered() {
    Ui::System& screen = Ui::System::Current();
    return static_cast<bool>(screen.HitTest(screen.ScreenSize() / 2.0f));
}

}  // namespace

void DesktopInput::OnStart() {
    // Ahead of every OnUpdate, so that the soldier answers in the very frame of the key.
    GetApp().On(Phase::AfterPhysics).Add(this, &DesktopInput::ReadControls);
}

void DesktopInput::OnDisable() {
    Input::Current().SetPointerLocked(false);
}

void DesktopInput::ReadControls() {
    if (!IsLive()) {
        return;
    }
    InputController::Get().ResetValues();
    Input& input = Input::Current();
    const bool isPlaying = Ui::TakesInput(GetEntity()) && !IsViewCovered();
    const bool wantsPointer = input.IsHeld(Key::Tab) || NeedsPointer::AnyShows();
    input.SetPointerLocked(isPlaying && !wantsPointer);
    if (isPlaying) {
        ReadKeys();
    }
    if (input.IsPointerLocked()) {
        ReadMouse();
    }
}

void DesktopInput::ReadKeys() {
    const Input& input = Input::Current();
    // The soldier eases its own steps, so the keys count in full at once.
    const auto push = [&](Key letter, Key arrow) { return input.IsHeld(letter) || input.IsHeld(arrow) ? 1.0f : 0.0f; };
    const Vec2 movement = ClampLength(
        Vec2(push(Key::D, Key::Right) - push(Key::A, Key::Left), push(Key::W, Key::Up) - push(Key::S, Key::Down)), 1);
    InputController& hub = InputController::Get();
    hub.HorizontalMovement = movement.x;
    hub.VerticalMovement = movement.y;
    hub.IsRun = input.IsHeld(runKeyCode);
    if (movement != Vec2()) {
        operations->PlayerBackToGame();
    }

    const std::pair<Key, void (MobileInput::*)()> bindings[] = {
        {crouchKeyCode, &MobileInput::OnCrouchRequest},
        {jumpKeyCode, &MobileInput::OnJumpingRequest},
        {reloadKeyCode, &MobileInput::OnReloadRequest},
        {firstWeaponEqiupKeyCode, &MobileInput::FirstWeaponRequest},
        {secondWeaponEqiupKeyCode, &MobileInput::SecondWeaponRequest},
    };
    for (const auto& [key, operation] : bindings) {
        if (input.WasPressed(key)) {
            std::invoke(operation, *operations);
        }
    }
}

void DesktopInput::ReadMouse() {
    const Input& input = Input::Current();
    InputController& hub = InputController::Get();
    hub.HorizontalRotation = input.Axis("Mouse X") * mouseSensitivity * LookSensitivity();
    hub.VerticalRotation = input.Axis("Mouse Y") * mouseSensitivity * LookSensitivity();
    // Whoever clicks with the rifle slung wants it in hand.
    if (input.WasPressed(MouseButton::Left) && operations->player->IsUnarmedMode()) {
        operations->FirstWeaponRequest();
    }
    if (input.WasPressed(MouseButton::Right)) {
        operations->OnAimRequest();
    }
    if (input.IsHeld(MouseButton::Left) || input.WasPressed(MouseButton::Left)) {
        operations->OnFireRequest();
        operations->PlayerBackToGame();
    }
}

void NeedsPointer::OnCreate() {
    std::vector<Ref<NeedsPointer>>& panels = Shared<PointerPanels>().all;
    std::erase(panels, Ref<NeedsPointer>());
    panels.emplace_back(this);
}

bool NeedsPointer::AnyShows() {
    return std::ranges::any_of(Shared<PointerPanels>().all, [](const Ref<NeedsPointer>& panel) {
        return panel && Ui::TakesInput(panel->GetEntity());
    });
}

}  // namespace Kestrum::InputSystem
