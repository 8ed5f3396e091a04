/*
 * Turns on-screen widgets, buttons and keys into actions of the local soldier and his vehicle.
 * ReadControls copies the state of the sticks, pads and pedals into the shared InputController
 * after physics, while the request methods run once per press and raise events on the player, the
 * seat or the vehicle. The seat is asked anew on each request which weapon or vehicle applies, so
 * none of that is cached here. Separately, a repeating check compares the time of the last input
 * with the idle limit, shows a panel, and leaves the match unless input comes in time.
 */
#include "game/match/controls/mobile_input.h"

#include "engine/input/input.h"
#include "engine/scene/scene.h"
#include "engine/ui/widgets/steering_wheel.h"
#include "game/match/mode/match_controller.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/match/vehicles/attack_weapon_behaviour.h"
#include "game/match/vehicles/driver_rocket_launcher.h"
#include "game/match/vehicles/helicopter/helicopter_controller.h"
#include "game/match/vehicles/soldier_seat.h"
#include "game/match/vehicles/vehicle_behaviour.h"
#include "game/match/vehicles/vehicle_weapon_behaviour.h"
#include "game/services/input/axis_input_button.h"
#include "game/services/input/input_controller.h"
#include "game/services/input/touchpad.h"
#include "game/services/input/virtual_joystick.h"

namespace Kestrum::InputSystem {

using namespace Morvask2;

namespace {

// Seconds.
constexpr double FirstIdleCheck = 20;
// Checks fall at 20, 35, 50 seconds and so on after the start, so the idle panel can appear up to
// 15 seconds after the limit is reached.
constexpr double IdleCheckInterval = 15;
constexpr double IdleGrace = 10;

}  // namespace

void MobileInput::OnStart() {
    // Until this runs, seat is empty. The queries below test for that, but the request methods use
    // seat directly and so need OnStart to have run.
    seat = Vehicle::SoldierSeat::Of(*player);
    RefreshPlayerInputs();
    // Each of these events can change which controls apply. Without the refresh, a stick held at
    // that moment would carry its value over into the new situation.
    player->PlayerDeadEvent.Add(this, &MobileInput::RefreshPlayerInputs);
    seat->VehicleEnterEvent.Add(this, &MobileInput::RefreshPlayerInputs);
    seat->OnPlayerChangeSeatEvent.Add(this, &MobileInput::RefreshPlayerInputs);
    // This runs before every OnUpdate, so that the soldier reacts in the same frame.
    GetApp().On(Phase::AfterPhysics).Add(this, &MobileInput::ReadControls);
    // Starts the idle clock now. With the default of 0, the first check would count all the game
    // time so far as idle.
    lastInputTimeStamp = Time::Now();
    Every(FirstIdleCheck, IdleCheckInterval, [this] { CheckPlayerAFKStatus(); });
}

void MobileInput::OnDestroy() {
    InputController::Get().ResetValues();
}

void MobileInput::ReadControls() {
    InputController& hub = InputController::Get();
    // The joystick stands for the whole touch set. The pilot's sticks and the driving widgets are
    // used here without a check of their own, so they must be assigned whenever it is.
    if (joystick) {
        hub.HorizontalMovement = joystick->Value().x;
        hub.VerticalMovement = joystick->Value().y;
        hub.IsRun = joystick->IsRun();
        hub.Cylics = cylicsJoystick->Value();
        hub.Pedals = movementJoystick->Value().x;
        hub.Collective = movementJoystick->Value().y;
        WriteLook(touchpads);
        ReadPedals();
    }
    // This has to follow the writes above, which would otherwise put the hidden controls' values
    // back in the same frame.
    if (!player->IsInPlay()) {
        // Controls that have just been hidden may still report a thumb or a swipe.
        hub.ResetValues();
    }
    // Presence is read from the raw input, not from the hub, so a dead or undeployed player counts
    // as present too. A finger that merely rests on the screen is enough.
    const Input& input = Input::Current();
    if (input.HadActivity() || !input.Touches().empty()) {
        PlayerBackToGame();
    }
}

void MobileInput::ReadPedals() {
    InputController& hub = InputController::Get();
    // With buttons, the two sides are subtracted: right 0.75 and left 0.25 give 0.5, and equal
    // presses cancel out.
    hub.SteerAxis = vehicleInputType == VehicleInputType::Wheel
                        ? vehicleInput.steeringWheel->Value()
                        : vehicleInput.rightButton->Value() - vehicleInput.leftButton->Value();
    hub.ThrottleAxis = vehicleInput.throttleButton->Value();
    hub.BrakeAxis = vehicleInput.breakeButton->Value();
}

void MobileInput::OnFireRequest() {
    if (player->IsAlive() && player->IsInPlay()) {
        InputController::Get().PressFireButton = true;
        // The first weapon found gets the request: the seat's own, then the co-pilot's, then the
        // driver's rockets. A passenger whose seat offers none of them fires his own weapon.
        if (const auto weapon = seat->CurrentVehicleWeapon()) {
            weapon->FireRequested(seat->CurrentSelectedWeaponIndex());
        } else if (const auto computer = seat->ActiveCopilotWeapon()) {
            computer->FireRequest();
        } else if (const auto pods = DriverWeapon()) {
            pods->FireRequest();
        } else {
            player->FireRequest.Call();
        }
    }
}

void MobileInput::OnFireButtonUp() {
    // Unlike the press, the release is not tied to being alive or in play, so a soldier who dies
    // with the button held does not keep firing.
    InputController::Get().PressFireButton = false;
}

void MobileInput::OnAimRequest() {
    if (const auto weapon = seat->CurrentVehicleWeapon()) {
        weapon->OpticZoomRequested();
    } else if (const auto computer = seat->ActiveCopilotWeapon()) {
        computer->OpticZoomRequested();
    } else if (!IsInVehicle()) {
        player->AimActivateRequested.Call();
    }
}

void MobileInput::OnReloadRequest() {
    player->ReloadRequested.Call();
}

void MobileInput::OnCrouchRequest() {
    player->CrouchRequestEvent.Call();
}

void MobileInput::OnJumpingRequest() {
    player->JumpRequest.Call();
}

void MobileInput::FirstWeaponRequest() {
    player->EquipRifleRequest.Call(Player::PrimarySlot);
}

void MobileInput::SecondWeaponRequest() {
    player->EquipRifleRequest.Call(Player::SecondarySlot);
}

void MobileInput::OnClickNightVision() {
    player->OnClickNightVision();
}

// ---- In a vehicle

Ref<Vehicle::VehicleBehaviour> MobileInput::CurrentVehicle() const {
    return seat ? seat->CurrentVehicleBehaviour() : nullptr;
}

bool MobileInput::IsInVehicle() const {
    return static_cast<bool>(CurrentVehicle());
}

bool MobileInput::IsDriving() const {
    return seat && seat->IsDriver();
}

bool MobileInput::IsGunner() const {
    return seat && (seat->CurrentVehicleWeapon() || seat->ActiveCopilotWeapon() || DriverWeapon());
}

Ref<Vehicle::DriverRocketLauncher> MobileInput::DriverWeapon() const {
    // Being the driver has to imply a current vehicle, since it is dereferenced without a further
    // check. PilotedHelicopter relies on the same rule.
    return IsDriving() ? CurrentVehicle()->compoments.driverWeapon : nullptr;
}

void MobileInput::OnVehicleExitRequest() {
    seat->OnVehicleExitRequest();
}

void MobileInput::OnVehicleCameraChangeRequest() {
    seat->ChangeVehicleCameraRequested();
}

void MobileInput::OnVehicleLightRequest() {
    if (const auto vehicle = CurrentVehicle()) {
        vehicle->VehicleLightRequest.Call();
    }
}

void MobileInput::OnVehicleSignalRequest(int index) {
    if (const auto vehicle = CurrentVehicle()) {
        vehicle->VehicleSignalEvent.Call(index);
    }
}

void MobileInput::OnHandbreakeRequest() {
    if (const auto vehicle = CurrentVehicle()) {
        vehicle->HandbreakeEvent.Call();
    }
}

bool MobileInput::IsHandbrakeOn() const {
    const auto vehicle = CurrentVehicle();
    return vehicle && vehicle->compoments.drive->IsHandbrakeOn();
}

void MobileInput::OnHornRequest() {
    if (const auto vehicle = CurrentVehicle()) {
        vehicle->HornEvent.Call();
    }
}

void MobileInput::OnEngine() {
    if (const auto vehicle = CurrentVehicle()) {
        vehicle->EngineChangeStateEvent.Call();
    }
}

Ref<Vehicle::Helicopter::HelicopterController> MobileInput::PilotedHelicopter() const {
    return IsDriving() ? Vehicle::Helicopter::HelicopterController::Of(*CurrentVehicle()) : nullptr;
}

void MobileInput::OnCommanderViewRequest() {
    seat->ComWeaponCamRequested();
}

void MobileInput::OnOpenFireRequest() {
    if (const auto weapon = seat->CommandedWeapon(); weapon && player->IsAlive()) {
        weapon->OpenFireRequested();
    }
}

void MobileInput::ChangeSeatButtonEvent(int button) {
    // The number is cast without a range check, so the caller must pass a valid SeatButton value.
    seat->ChangeSeatButtonEvent(static_cast<Vehicle::SoldierSeat::SeatButton>(button));
}

// ---- Presence

void MobileInput::RefreshPlayerInputs() {
    // The sticks are released before the hub is cleared. Clearing the hub alone would not last,
    // because the next ReadControls would copy the old stick values in again.
    for (const Ref<VirtualJoystick>& stick : {joystick, cylicsJoystick, movementJoystick}) {
        if (stick) {
            stick->RefreshJoystick();
        }
    }
    InputController::Get().ResetValues();
}

void MobileInput::PlayerBackToGame() {
    // Runs in each frame with input. It cancels a pending departure as well as hiding the panel;
    // with the panel merely hidden, the player would still be taken out.
    lastInputTimeStamp = Time::Now();
    afkCoroutine.Stop();
    afkPanel->SetActive(false);
}

void MobileInput::CheckPlayerAFKStatus() {
    // If the limit were 60 seconds and no input came after the start, the check at 65 would show
    // the panel and the player would leave at 75. The panel test keeps a later check from starting
    // a second countdown.
    if (Time::Now() - lastInputTimeStamp >= GameValues::PLAYER_AFK_TIME && !afkPanel->IsActiveSelf()) {
        afkPanel->SetActive(true);
        afkCoroutine = After(IdleGrace, [this] { AFKDisconnectRequest(); });
    }
}

void MobileInput::AFKDisconnectRequest() {
    GameManagement::MatchController::Instance()->LeaveGame();
}

}  // namespace Kestrum::InputSystem
