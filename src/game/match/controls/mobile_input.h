#pragma once

#include <vector>

#include "engine/scene/component.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Player {
class PlayerBehaviour;
}

namespace Kestrum::Morvask2::Vehicle {
class DriverRocketLauncher;
class SoldierSeat;
class VehicleBehaviour;
namespace Helicopter {
class HelicopterController;
}
}  // namespace Kestrum::Morvask2::Vehicle

namespace Kestrum::InputSystem {

class AxisInputButton;
class Touchpad;
class VirtualJoystick;

enum class VehicleInputType { Button, Wheel };

/// The widgets of a driver with touch controls.
struct VehicleInput {
    Ref<Ui::SteeringWheel> steeringWheel;
    Ref<AxisInputButton> leftButton;
    Ref<AxisInputButton> rightButton;
    Ref<AxisInputButton> throttleButton;
    Ref<AxisInputButton> breakeButton;
};

/// The local soldier's controls. Its operations serve on-screen buttons and keys alike. With touch controls, it also
/// passes the stick and the pads on to the `InputController`. It takes an idle player out of the match.
class MobileInput final : public Component {
public:
    Ref<Morvask2::Player::PlayerBehaviour> player;
    Ref<VirtualJoystick> joystick;         ///< Empty on a desktop.
    std::vector<Ref<Touchpad>> touchpads;  ///< The first that is pressed counts.
    VehicleInput vehicleInput;
    VehicleInputType vehicleInputType = VehicleInputType::Button;
    Ref<VirtualJoystick> cylicsJoystick;    ///< For a pilot: tilt.
    Ref<VirtualJoystick> movementJoystick;  ///< For a pilot: turn and climb.
    Ref<Entity> afkPanel;

    // Firing and aiming are for the vehicle's weapon while the soldier operates one.
    void OnFireRequest();
    void OnFireButtonUp();
    void OnAimRequest();
    void OnReloadRequest();
    void OnCrouchRequest();
    void OnJumpingRequest();
    void FirstWeaponRequest();
    void SecondWeaponRequest();
    void OnClickNightVision();

    // Requests to the vehicle. On foot they do nothing.
    void OnVehicleExitRequest();
    void OnVehicleCameraChangeRequest();
    void OnVehicleLightRequest();
    /// 1 left, 2 right, 3 both.
    void OnVehicleSignalRequest(int index);
    void OnHandbreakeRequest();
    bool IsHandbrakeOn() const;
    void OnHornRequest();
    /// Starts a helicopter's engine, or stops it.
    void OnEngine();
    /// Switches a commander's view to his gun's sight, or a co-pilot's to his weapon computer, and back.
    void OnCommanderViewRequest();
    /// For the commander: allows his gun to fire, or forbids it again.
    void OnOpenFireRequest();
    /// One of `SoldierSeat::SeatButton`.
    void ChangeSeatButtonEvent(int button);
    bool IsInVehicle() const;
    bool IsDriving() const;
    /// Whether the soldier can fire a weapon of the vehicle, as its gunner or in an attack helicopter.
    bool IsGunner() const;
    /// The helicopter that the soldier pilots, or empty.
    Ref<Morvask2::Vehicle::Helicopter::HelicopterController> PilotedHelicopter() const;

    /// Releases the sticks and clears the `InputController`.
    void RefreshPlayerInputs();
    /// Notes that the player is not idle.
    void PlayerBackToGame();

    void OnStart() override;
    void OnDestroy() override;

private:
    void ReadControls();
    void ReadPedals();
    Ref<Morvask2::Vehicle::VehicleBehaviour> CurrentVehicle() const;
    Ref<Morvask2::Vehicle::DriverRocketLauncher> DriverWeapon() const;
    void CheckPlayerAFKStatus();
    void AFKDisconnectRequest();

    Ref<Morvask2::Vehicle::SoldierSeat> seat;
    double lastInputTimeStamp = 0;  ///< game time
    Routine afkCoroutine;
};

}  // namespace Kestrum::InputSystem
