/*
 * Holds three independent components for menu cameras. Two work on every frame, one turning a
 * model by the player's input and the other fitting the field of view to the screen. The third
 * changes the lobby's view on request or by key.
 */
#include "game/menu/stage/menu_camera.h"

#include <cmath>

#include "engine/animation/animator.h"
#include "engine/input/input.h"
#include "engine/render/camera.h"
#include "engine/scene/scene.h"
#include "engine/ui/system.h"
#include "game/services/input/input_controller.h"

namespace Kestrum::Morvask2::Menu {

namespace {

constexpr float TurnShare = -2.5f;  ///< The model turns by this many degrees for each degree of input.
constexpr float FadeShare = 0.3f;

}  // namespace

void MenuCamera::OnUpdate() {
    // HorizontalRotation is the rotation of the whole frame, so it is not multiplied by the frame time.
    const float degrees = TurnShare * InputSystem::InputController::Get().HorizontalRotation;
    if (degrees != 0 && rotateObject->IsActive()) {
        // The result is normalized because rounding errors would add up over many small turns. An
        // input of 4 turns the model by -10 degrees about its own y axis.
        rotateObject->SetLocalRotation(glm::normalize(rotateObject->LocalRotation() * Euler(0, degrees, 0)));
    }
}

void StageLens::OnCreate() {
    // Kept apart because OnUpdate overwrites the camera's value, and starting from that result
    // would widen the view again on each frame.
    composedFieldOfView = GetEntity().Get<Camera>()->fieldOfView;
}

void StageLens::OnUpdate() {
    constexpr float ComposedAspect = 16.0f / 9;
    const Vec2 screen = Ui::System::Current().ScreenSize();
    // A 4:3 screen gives 16/9 * 3/4 = 1.33. Screens of 16:9 or wider give 1 and keep the composed
    // angle.
    const float wider = std::max(ComposedAspect * screen.y / screen.x, 1.0f);
    // Visible height grows with the tangent of the half angle, not with the angle. At 4:3, 60
    // degrees become about 75.
    const float slope = std::tan(Radians(composedFieldOfView / 2)) * wider;
    GetEntity().Get<Camera>()->fieldOfView = 2 * Degrees(std::atan(slope));
}

void MenuCameraAnimation::OnOpenProfile() {
    isAtStage = false;
    animator->CrossFadeShare("Profile_Pos", FadeShare);
}

void MenuCameraAnimation::OnOpenLobby() {
    isAtStage = false;
    animator->CrossFadeShare("Default_Pos", FadeShare);
}

void MenuCameraAnimation::OnOpenView(std::string_view view) {
    constexpr float FadeSeconds = 0.3f;
    isAtStage = true;
    animator->CrossFadeSeconds(view, FadeSeconds);
}

void MenuCameraAnimation::OnUpdate() {
    const Input& input = Input::Current();
    // Letters typed into a text field must not move the camera. After OnOpenView, only a call of
    // OnOpenProfile or OnOpenLobby enables the keys again.
    if (isAtStage || input.IsTyping()) {
        return;
    }
    if (input.WasReleased(Key::Y)) {
        OnOpenProfile();
    } else if (input.WasReleased(Key::U)) {
        OnOpenLobby();
    }
}

}  // namespace Kestrum::Morvask2::Menu
