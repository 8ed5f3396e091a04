#pragma once

#include "engine/core/math.h"
#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Engine {
class Animator;
}

namespace Kestrum::Morvask2::Player {

class PlayerBehaviour;

/// The names of the soldier's animator. "Strafe" really is the forward value, and "Forward" the sideways one.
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
/// in the air. It moves once a frame and not once a physics step, so that the camera on it never judders.
class PlayerAnimation final : public Component {
public:
    /// The left-hand value that takes the hand off the weapon.
    static constexpr float FreeHand = 1;

    Ref<Animator> anim;
    Ref<PlayerBehaviour> playerBehaviour;
    float stepDown = 0.1f;    ///< m that every move on the ground also goes down
    float jumpHeight = 0.5f;  ///< m
    float gravity = 20;       ///< m/s²
    float airControl = 1;     ///< m/s at a full stick
    float jumpDamp = 0.2f;    ///< The share of its pace that it takes into the air.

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
    /// A pose for a seat, by the name of its animator state.
    void PlayInVehicleAnimation(const std::string& state);
    void PlayStandingAnim();
    /// Whether it is between unarmed and armed walking.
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
