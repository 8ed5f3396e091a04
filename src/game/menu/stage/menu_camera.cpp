#include "game/menu/stage/menu_camera.h"

#include "engine/animation/animator.h"
#include "engine/input/input.h"
#include "engine/scene/scene.h"
#include "game/services/input/input_controller.h"

namespace Kestrum::Morvask2::Menu {

namespace {

constexpr float TurnShare = -2.5f;  ///< degrees for each degree of drag
constexpr float FadeShare = 0.3f;

}  // namespace

void MenuCamera::OnUpdate() {
    // A drag is a distance already. Counted by physics steps, it would turn the further the fewer frames there are.
    const float degrees = TurnShare * InputSystem::InputController::Get().HorizontalRotation;
    if (degrees != 0) {
        rotateObject->SetLocalRotation(glm::normalize(rotateObject->LocalRotation() * Euler(0, degrees, 0)));
    }
}

void MenuCameraAnimation::OnOpenProfile() {
    animator->CrossFadeShare("Profile_Pos", FadeShare);
}

void MenuCameraAnimation::OnOpenLobby() {
    animator->CrossFadeShare("Default_Pos", FadeShare);
}

void MenuCameraAnimation::OnOpenView(std::string_view view) {
    constexpr float FadeSeconds = 0.3f;
    animator->CrossFadeSeconds(view, FadeSeconds);
}

void MenuCameraAnimation::OnUpdate() {
    const Input& input = Input::Current();
    if (input.IsTyping()) {
        return;
    }
    if (input.WasReleased(Key::Y)) {
        OnOpenProfile();
    } else if (input.WasReleased(Key::U)) {
        OnOpenLobby();
    }
}

}  // namespace Kestrum::Morvask2::Menu
