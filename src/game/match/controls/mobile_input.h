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

/// The local soldier's controls. Its operations serve on-screen buttons and keys alike; with touch controls it also
/// writes the hub from the stick and the pads. It takes a player who does nothing out of the match.
class MobileInput final : public Component {
public:
    Ref<Morvask2::Player::PlayerBehaviour> player;
    Ref<VirtualJoystick> joystick;         ///< Empty on a desktop.
    std::vector<Ref<Touchpad>> touchpads;  ///< The first that is pressed counts.
    VehicleInput vehicleInput;
    VehicleInputType vehicleInputType = VehicleInputType::Button;
    Ref<VirtualJoystick> cylicsJoystick;    ///< A pilot's: tilt.
    Ref<VirtualJoystick> movementJoystick;  ///< His other one: turn and climb.
    Ref<Entity> afkPanel;

    // Firing and aiming are for the vehicle's weapon while the soldier serves one.
    void OnFireRequest();
    void OnFireButtonUp();
    void OnAimRequest();
    void OnReloadRequest();
    void OnCrouchRequest();
    void OnJumpingRequest();
    void FirstWeaponRequest();
    void SecondWeaponRequest();
    void OnClickNightVision();

    // In a vehicle. On foot they do nothing.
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
    /// The commander's: his gun's sight or, in an attack helicopter, the weapon computer; and whether his gun may fire.
    void OnCommanderViewRequest();
    void OnOpenFireRequest();
    /// One of `SoldierSeat::SeatButton`.
    void ChangeSeatButtonEvent(int button);
    bool IsInVehicle() const;
    bool IsDriving() const;
    /// He has a weapon of the vehicle at hand: as its gunner, or in an attack helicopter.
    bool IsGunner() const;
    /// The helicopter whose pilot he is, or empty.
    Ref<Morvask2::Vehicle::Helicopter::HelicopterController> PilotedHelicopter() const;

    /// Lets go of the sticks and clears the hub.
    void RefreshPlayerInputs();
    /// Takes note that the player is there.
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
