/// Small motions of an aimed weapon. Each component moves its own entity about its local origin. In the tree, that
/// entity is between the camera's pivot and the weapon.
#pragma once

#include "engine/core/math.h"
#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Player {
class PlayerBehaviour;
}

namespace Kestrum::Morvask2::Utilitis {

/// Lets the weapon lag behind when the player turns.
class WeaponSway final : public Component {
public:
    Ref<Player::PlayerBehaviour> playerBehaviour;
    float amount = 0.005f;     ///< m for each degree turned in a physics step
    float maxAmount = 0.03f;   ///< m
    float smoothTime = 0.12f;  ///< s

    void OnUpdate() override;

private:
    Vec3 velocity;
};

/// Moves the weapon up and down with the steps.
class HeadBob final : public Component {
public:
    Ref<Player::PlayerBehaviour> playerBehaviour;
    float bobbingSpeed = 12;       ///< rad/s
    float bobbingAmount = 0.002f;  ///< m

    void OnUpdate() override;

private:
    float phase = 0;  ///< rad
};

}  // namespace Kestrum::Morvask2::Utilitis
