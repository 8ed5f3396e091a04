#pragma once

#include "engine/core/math.h"
#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Kestrum::InputSystem {
class VirtualJoystick;
}

namespace Kestrum::Morvask2::Player {

/// Moves its entity around a target by an on-screen stick.
class FreeLookCamera final : public Component {
public:
    Ref<Entity> playerTransform;
    Ref<InputSystem::VirtualJoystick> joystick;
    float rotationSpeed = 100;  ///< degrees a second while the stick is pushed all the way

    void OnStart() override;
    void OnLateUpdate() override;

private:
    Vec3 initialOffset;
    float angleAroundPlayer = 0;
    float angleAbovePlayer = 0;
};

}  // namespace Kestrum::Morvask2::Player
