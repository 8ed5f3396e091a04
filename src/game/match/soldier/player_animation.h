#pragma once

#include "engine/core/math.h"
#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Engine {
class Animator;
}

namespace Kestrum::Morvask2::Player {

class PlayerBehaviour;

/// The names of the animator's parameters. "Strafe" really is the forward value, and "Forward" the sideways one.
namespace PlayerAnimationParameters {
inline constexpr const char* horizontalMovementFloat = "Forward";
inline constexpr const char* verticalMovementFloat = "Strafe";
inline constexpr const char* runBool = "IsRun";
inline constexpr const char* crouchBool = "IsCrouching";
inline constexpr const char* weaponInt = "WeaponMod";
inline constexpr const char* leftHandValue = "LeftHandValue";
inline constexpr const char* weaponTypeInt = "WeaponType";
inline constexpr const char* reloadTrigger = "Reload";
}  // namespace PlayerAnimationParameters

/// Drives a soldier's animator and, on the owner's copy, moves the soldier: by root motion on the ground and on an arc
/// in the air. He moves once a frame and not once a physics step, or the camera that follows him would judder.
class PlayerAnimation final : public Component {
public:
    /// The argument of SetLeftHandValue that takes the hand off the weapon.
    static constexpr float FreeHand = 1;

    Ref<Animator> anim;
    Ref<PlayerBehaviour> playerBehaviour;
    float stepDown = 0.1f;    ///< m down with every move, to keep the soldier on the ground
    float jumpHeight = 0.5f;  ///< m
    float gravity = 20;       ///< m/s²
    float airControl = 1;     ///< m/s at a full stick
    float jumpDamp = 0.2f;    ///< The share of his speed that a soldier keeps in the air.

    void Jump();
    /// Whether the owner's soldier is in the air.
    bool IsJumping() const { return isJumping; }

    void UpdateMovementValue(float forward, float strafe);
    void UpdateRunValue(bool running);
    void SetCrouching(bool crouching);
    void SetWeaponIndex(int index);
    void SetLeftHandValue(float value);
    void ReloadingTrigger();
    void StopReloading();
    void PlayEmote(int index);
    void PlayDieAnim(bool isSeated);
    /// Plays an animator state for a soldier in a vehicle, who may also stand or lie there.
    void PlayInVehicleAnimation(const std::string& state);
    void PlayStandingAnim();
    /// Whether the animator is blending between unarmed and armed walking.
    bool AnimationTranstionState() const;

    void OnCreate() override;

private:
    void ReloadingIsFinish();
    void Move();
    void Fly(float seconds);
    void LeaveGround(float upwardSpeed);
    void LieDown();

    bool isJumping = false;
    Vec3 velocity;
};

/// The animator state of an emote, or of walking unarmed for NoEmote; null for any other index.
const char* GetAnimationStringIndex(int index);

}  // namespace Kestrum::Morvask2::Player
