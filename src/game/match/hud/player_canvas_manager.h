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
    Ref<Entity> unarmedHint;               ///< Visible in place of `weaponInput`.
    Ref<WeaponSelection> weaponSelection;  ///< Part of the HUD; visible while `main` is.
    Ref<Entity> nightVisionButton;
    Ref<Entity> nightVisionOnMark;
};

struct HelicopterUI {
    Ref<Entity> hudRoot;    ///< The readings.
    Ref<Entity> inputRoot;  ///< The pilot's controls.
    // For attack helicopters:
    Ref<Entity> rockets;   ///< The pilot's.
    Ref<Entity> computer;  ///< The co-pilot's.
};

struct OnVehicleCanvas {
    Ref<Entity> vehicleControl;            ///< The buttons for getting out, the view and the seats.
    Ref<Entity> vehicleInput;              ///< The driver's controls.
    std::vector<Ref<Entity>> wheeledOnly;  ///< The driver's controls that a vehicle on tracks does not have.
    Ref<Entity> handbrakeOnMark;           ///< Empty on a desktop, where the brake is held by its key.
    Ref<Entity> vehicleHUD;                ///< The readings.
    HelicopterUI helicopter;               ///< Replaces `vehicleInput` and `vehicleHUD` in a helicopter.
    Ref<Entity> viewButton;                ///< Hidden for a gunner, who has only one view.
    Ref<Entity> vehicleWeapon;             ///< The gunner's controls.
    Ref<Entity> vehicleCommander;          ///< The controls of a gun's commander.
    std::vector<Ref<Entity>> SeatButtons;  ///< Driver, commander, passenger, gunner and stretcher.
    std::vector<Ref<Entity>> seatMarks;    ///< One on each: "you sit here".
    Ref<Entity> Buttons;                   ///< The steering buttons. The player can choose `SteeringWheel` instead.
    Ref<Entity> SteeringWheel;
};

/// Decides which groups of the local soldier's controls and HUD show. It is on the entity that contains them all.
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

/// Shows the crosshair while the soldier can fire from the hip. If a wall stops the shot but not the camera's view, the
/// crosshair pales, and a mark shows where the shot would strike.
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
