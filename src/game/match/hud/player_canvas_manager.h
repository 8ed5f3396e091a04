#pragma once

#include <vector>

#include "engine/ui/forward.h"
#include "game/match/soldier/soldier_canvases.h"

namespace Kestrum::Morvask2::Player {
class PlayerBehaviour;
}

namespace Kestrum::InputSystem {
class MobileInput;
}

namespace Kestrum::Morvask2::UI {

class WeaponSelection;

struct OnPlayerCanvas {
    Ref<Entity> main;                      ///< All that belongs to a living soldier on foot.
    Ref<Entity> weaponInput;               ///< The controls that need a weapon in hand.
    Ref<Entity> unarmedHint;               ///< Shows in their place.
    Ref<WeaponSelection> weaponSelection;  ///< It lies in the HUD, and comes and goes with `main`.
    Ref<Entity> nightVisionButton;
    Ref<Entity> nightVisionOnMark;
};

struct HelicopterUI {
    Ref<Entity> hudRoot;    ///< The readings.
    Ref<Entity> inputRoot;  ///< The pilot's own.
    // Of an attack helicopter.
    Ref<Entity> rockets;   ///< The pilot's.
    Ref<Entity> computer;  ///< The co-pilot's.
};

struct OnVehicleCanvas {
    Ref<Entity> vehicleControl;            ///< Getting out, the view and the seats.
    Ref<Entity> vehicleInput;              ///< The driver's own.
    std::vector<Ref<Entity>> wheeledOnly;  ///< Of these, what a vehicle on tracks does not have.
    Ref<Entity> handbrakeOnMark;           ///< Empty on a desktop, where the brake is held by its key.
    Ref<Entity> vehicleHUD;                ///< The readings.
    HelicopterUI helicopter;               ///< In place of the last two.
    Ref<Entity> viewButton;                ///< A gunner has but one view.
    Ref<Entity> vehicleWeapon;             ///< The gunner's own.
    Ref<Entity> vehicleCommander;          ///< Of whoever commands a remote gun.
    std::vector<Ref<Entity>> SeatButtons;  ///< Driver, commander, passenger, gunner and stretcher.
    std::vector<Ref<Entity>> seatMarks;    ///< One on each: "you sit here".
    Ref<Entity> Buttons;                   ///< The two ways to steer by touch.
    Ref<Entity> SteeringWheel;
};

/// Decides which groups of the local soldier's controls and HUD show. It is on the root of them all.
class PlayerCanvasManager final : public Morvask2::Player::SoldierCanvases {
public:
    Ref<Morvask2::Player::PlayerBehaviour> playerBehaviour;
    OnPlayerCanvas onPlayerCanvas;
    OnVehicleCanvas onVehicleCanvas;
    Ref<InputSystem::MobileInput> mobileInput;
    Ref<Ui::Group> AllUIGroup;

    void SetupWeaponSelector(int weapon1, int weapon2) override;
    void SetAllUIVisibilty(bool state) override;
    void SetActiveNightVisionButton(bool state) override;
    void SetStateNightVisionEffect(bool state) override;
    void OnStart() override;
    void OnUpdate() override;

private:
    void ShowOnFootGroup(bool state);
    void OnChangeWeapon(int index);
    void ShowUnarmedHint();
    void ShowVehicleGroups(int seat);
    void HideVehicleGroups();
    void ShowSeatButtons();
    void ApplyControlType();
};

/// Shows the crosshair while the soldier can fire from the hip. Beside a wall that only the camera sees past, the
/// crosshair pales, and a mark lies where the shot would strike.
class PlayerCrosshair final : public Component {
public:
    Ref<Morvask2::Player::PlayerBehaviour> playerBehaviour;
    Ref<Entity> crosshairParent;
    Ref<Ui::Group> crosshairGroup;
    Ref<Entity> obstacleMark;

    void OnUpdate() override;
    void OnLateUpdate() override;

private:
    float obstructedSeconds = 0;
};

}  // namespace Kestrum::Morvask2::UI
