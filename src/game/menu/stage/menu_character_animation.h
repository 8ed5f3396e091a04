#pragma once

#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Engine {
class Animator;
class LimbSolver;
}  // namespace Engine

namespace Kestrum::Morvask2 {

/// Where a menu soldier stands: in the lobby with a weapon, on the soldier page, or in a friend's profile.
enum class AnimSceneType { None, main, soldier, friend_ };

/// Gives a menu's soldier the pose for his AnimSceneType whenever he appears.
class MenuCharacterAnimation final : public Component {
public:
    AnimSceneType type = AnimSceneType::None;
    Ref<Animator> anim;
    Ref<LimbSolver> LeftHandIK;
    Ref<LimbSolver> RightHandIK;

    /// Sets how the left hand grips the weapon. The value is kept for the next time that the soldier appears.
    void SetLeftHandValue(float value);

    void OnCreate() override;
    void OnEnable() override;

private:
    void SetLobbyCharacterSettings();
    void PlaySceneAnimaton();

    float cacheHandValue = 0;
};

}  // namespace Kestrum::Morvask2
