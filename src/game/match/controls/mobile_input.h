#pragma once

#include <vector>

#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Player {
class PlayerBehaviour;
}

namespace Kestrum::InputSystem {

class Touchpad;
class VirtualJoystick;

/// The local soldier's controls. Its operations serve on-screen buttons and keys alike; with touch controls it also
/// writes the hub from the stick and the pads. It takes a player who does nothing out of the match.
class MobileInput final : public Component {
public:
    Ref<Morvask2::Player::PlayerBehaviour> player;
    Ref<VirtualJoystick> joystick;         ///< Empty on a desktop.
    std::vector<Ref<Touchpad>> touchpads;  ///< The first that is pressed counts.
    Ref<Entity> afkPanel;

    void OnFireRequest();
    void OnFireButtonUp();
    void OnAimRequest();
    void OnReloadRequest();
    void OnCrouchRequest();
    void OnJumpingRequest();
    void FirstWeaponRequest();
    void SecondWeaponRequest();
    void OnClickNightVision();

    /// Lets go of the stick and clears the hub.
    void RefreshPlayerInputs();
    /// Takes note that the player is there.
    void PlayerBackToGame();

    void OnStart() override;
    void OnDestroy() override;

private:
    void ReadControls();
    void CheckPlayerAFKStatus();
    void AFKDisconnectRequest();

    double lastInputTimeStamp = 0;  ///< game time
    Routine afkCoroutine;
};

}  // namespace Kestrum::InputSystem
