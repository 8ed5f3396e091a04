/*
 * Switches the groups of controls and HUD as the soldier walks, rides, dies or changes weapon, and
 * handles the crosshair. The canvas manager works mostly from events: OnStart subscribes to the
 * soldier, the seat and the options, then applies the present state by hand. For a vehicle it
 * hides all groups first and turns on what the seat and the vehicle call for. The crosshair works
 * in two steps per frame: the update decides whether it shows, and the late update reads that
 * state to warn of an obstacle in the line of fire.
 */
#include "game/match/hud/player_canvas_manager.h"

#include "engine/render/camera.h"
#include "engine/ui/group.h"
#include "engine/ui/system.h"
#include "game/base/framework/events.h"
#include "game/match/controls/mobile_input.h"
#include "game/match/hud/weapon_selection.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/match/vehicles/soldier_seat.h"
#include "game/match/vehicles/vehicle_behaviour.h"
#include "game/services/settings/options_manager.h"
#include "rules/catalogue.h"

namespace Kestrum::Morvask2::UI {

void PlayerCanvasManager::OnStart() {
    playerBehaviour->OnFootEvent.Add(this, [this] {
        ShowOnFootGroup(true);
        HideVehicleGroups();
    });
    Vehicle::SoldierSeat& seat = Vehicle::SoldierSeat::Of(*playerBehaviour);
    // The seat buttons depend on the vehicle alone, so they are set on entering and not again at a
    // change of seat.
    seat.VehicleEnterEvent.Add(this, [this](int number) {
        ShowOnFootGroup(false);
        ShowSeatButtons();
        ShowVehicleGroups(number);
    });
    seat.OnPlayerChangeSeatEvent.Add(this, &PlayerCanvasManager::ShowVehicleGroups);
    Events::Get().ChangeOptions.Add(this, [this](const std::string& key) {
        // The event reports every option by its key; the others do not concern the steering.
        if (key == "Controller") {
            ApplyControlType();
        }
    });
    // The event tells of changes only, so the stored choice has to be applied once at the start.
    ApplyControlType();
    playerBehaviour->PlayerRespawnEvent.Add(this, [this] { ShowOnFootGroup(true); });
    // Death clears both sides, since the soldier may die on foot or in a seat. Respawning then
    // needs to bring back just the group on foot.
    playerBehaviour->PlayerDeadEvent.Add(this, [this] {
        ShowOnFootGroup(false);
        HideVehicleGroups();
    });
    playerBehaviour->ChangeWeapon.Add(this, &PlayerCanvasManager::OnChangeWeapon);
    playerBehaviour->GenericAnimStartPlaying.Add(this, &PlayerCanvasManager::ShowUnarmedHint);
    playerBehaviour->GenericAnimIsStopped.Add(this, &PlayerCanvasManager::ShowUnarmedHint);
    // The weapon may have been chosen before the subscription, so the present one is reported by
    // hand. This also sets the hint for the first time.
    OnChangeWeapon(playerBehaviour->CurrentWeaponIndex());
}

void PlayerCanvasManager::OnUpdate() {
    onVehicleCanvas.viewButton->SetActive(Vehicle::SoldierSeat::Of(*playerBehaviour).CanChangeView());
    // The mark is optional, unlike the view button.
    if (onVehicleCanvas.handbrakeOnMark) {
        onVehicleCanvas.handbrakeOnMark->SetActive(mobileInput->IsHandbrakeOn());
    }
}

void PlayerCanvasManager::SetupWeaponSelector(int weapon1, int weapon2) {
    onPlayerCanvas.weaponSelection->InitWeapons(weapon1, weapon2);
}

void PlayerCanvasManager::SetAllUIVisibilty(bool state) {
    AllUIGroup->SetVisible(state);
}

void PlayerCanvasManager::SetActiveNightVisionButton(bool state) {
    onPlayerCanvas.nightVisionButton->SetActive(state);
}

void PlayerCanvasManager::SetStateNightVisionEffect(bool state) {
    onPlayerCanvas.nightVisionOnMark->SetActive(state);
}

void PlayerCanvasManager::ShowOnFootGroup(bool state) {
    onPlayerCanvas.main->SetActive(state);
    onPlayerCanvas.weaponSelection->GetEntity().SetActive(state);
}

void PlayerCanvasManager::OnChangeWeapon(int index) {
    onPlayerCanvas.weaponSelection->ChangeWeapon(index);
    // The hint is updated together with the weapon's controls, because it takes their place when
    // the hands are empty.
    onPlayerCanvas.weaponInput->SetActive(index != Morvask2::Player::NoWeapon);
    ShowUnarmedHint();
}

/// Shows the hint while the soldier is unarmed, except during an emote, which it would cover.
void PlayerCanvasManager::ShowUnarmedHint() {
    const bool isGesturing = playerBehaviour->currentGenericAnim != Morvask2::Player::NoEmote;
    onPlayerCanvas.unarmedHint->SetActive(playerBehaviour->IsUnarmedMode() && !isGesturing);
}

// ---- In a vehicle

void PlayerCanvasManager::HideVehicleGroups() {
    for (const Ref<Entity>& group :
         {onVehicleCanvas.vehicleControl, onVehicleCanvas.vehicleInput, onVehicleCanvas.vehicleHUD,
          onVehicleCanvas.vehicleWeapon, onVehicleCanvas.vehicleCommander, onVehicleCanvas.helicopter.hudRoot,
          onVehicleCanvas.helicopter.inputRoot, onVehicleCanvas.helicopter.rockets,
          onVehicleCanvas.helicopter.computer}) {
        group->SetActive(false);
    }
}

void PlayerCanvasManager::ShowVehicleGroups(int seat) {
    // Starting from nothing removes what an earlier seat or another type of vehicle has left on.
    // Otherwise a driver who becomes a gunner would keep the driver's controls.
    HideVehicleGroups();
    // The soldier must be seated here: the vehicle is used without a test.
    const auto vehicle = Vehicle::SoldierSeat::Of(*playerBehaviour).CurrentVehicleBehaviour();
    const bool flies = vehicle->vehicleAbilities->IsHelicopter();
    const HelicopterUI& helicopter = onVehicleCanvas.helicopter;
    (flies ? helicopter.hudRoot : onVehicleCanvas.vehicleHUD)->SetActive(true);
    (flies ? helicopter.inputRoot : onVehicleCanvas.vehicleInput)->SetActive(seat == Vehicle::SoldierSeat::Driver);
    for (const Ref<Entity>& control : onVehicleCanvas.wheeledOnly) {
        control->SetActive(vehicle->Type() == Item::VehicleType::Wheeled);
    }
    // Both conditions count: the pilot of a helicopter without a driver's weapon sees no rockets,
    // nor does a passenger of an armed one.
    helicopter.rockets->SetActive(seat == Vehicle::SoldierSeat::Driver && vehicle->compoments.driverWeapon);
    onVehicleCanvas.vehicleControl->SetActive(true);
    // This relies on the numbering of seats: from `FirstGunner` upwards they get the gunner's
    // controls.
    onVehicleCanvas.vehicleWeapon->SetActive(seat >= Vehicle::VehicleSeats::FirstGunner);
    helicopter.computer->SetActive(bool(Vehicle::SoldierSeat::Of(*playerBehaviour).CopilotWeapon()));
    const auto commanded = Vehicle::SoldierSeat::Of(*playerBehaviour).CommandedWeapon();
    onVehicleCanvas.vehicleCommander->SetActive(static_cast<bool>(commanded));
    const auto own = static_cast<std::size_t>(Vehicle::SoldierSeat::Of(*playerBehaviour).OwnButton());
    for (std::size_t index = 0; index < onVehicleCanvas.seatMarks.size(); ++index) {
        // Visits all marks, so that the mark of the seat just left goes out.
        onVehicleCanvas.seatMarks[index]->SetActive(index == own);
    }
}

/// Shows buttons only for seats that the vehicle has.
void PlayerCanvasManager::ShowSeatButtons() {
    const Vehicle::VehicleBehaviour& vehicle = *Vehicle::SoldierSeat::Of(*playerBehaviour).CurrentVehicleBehaviour();
    const int seats = static_cast<int>(vehicle.seats.seat.size());
    const int stretchers = vehicle.vehicleAbilities->stretcher;
    // In the order of `SeatButtons`, which may not be longer than this array. Stretchers do not
    // count as passenger seats: with 6 seats, 4 of them stretchers, 6 - 4 = 2 is not above 2, and
    // the passenger's button stays hidden.
    const bool exists[] = {true, seats > 1, seats - stretchers > 2, !vehicle.seats.weaponBehaviours.empty(),
                           stretchers > 0};
    for (std::size_t index = 0; index < onVehicleCanvas.SeatButtons.size(); ++index) {
        onVehicleCanvas.SeatButtons[index]->SetActive(exists[index]);
    }
}

void PlayerCanvasManager::ApplyControlType() {
    // Zero means the steering buttons; any other value means the wheel.
    const bool usesWheel = Options::OptionsManager::Instance()->optionsData.vehicleControllerType != 0;
    // The input type and the visible controls are set from the same value, or the player would see
    // one control while the other is read.
    mobileInput->vehicleInputType =
        usesWheel ? InputSystem::VehicleInputType::Wheel : InputSystem::VehicleInputType::Button;
    // Where `Buttons` is empty, the wheel is left alone too, so the two references have to be
    // filled together.
    if (onVehicleCanvas.Buttons) {
        onVehicleCanvas.Buttons->SetActive(!usesWheel);
        onVehicleCanvas.SteeringWheel->SetActive(usesWheel);
    }
}

void PlayerCrosshair::OnUpdate() {
    const auto& soldier = *playerBehaviour;
    crosshairParent->SetActive(!soldier.IsUnarmedMode() && !soldier.IsRunning() && !soldier.IsAiming());
}

void PlayerCrosshair::OnLateUpdate() {
    constexpr float LeastGap = 0.04f;  // of the screen's height; nearer to the crosshair, no mark is needed
    constexpr float Paled = 0.5f;
    constexpr float NoticeSeconds = 0.3f;  // delays the mark, so that it does not flash at each post on the way
    // Relies on OnUpdate having set the crosshair for this frame. A hidden crosshair gives no
    // strike, so `place` stays zero, fails the test of z below, and the mark goes out.
    const std::optional<Vec3> strike = crosshairParent->IsActiveSelf() ? playerBehaviour->ShotObstacle() : std::nullopt;
    const Vec3 place = strike ? playerBehaviour->currentActiveCamera->WorldToScreen(*strike) : Vec3();
    const Vec2 screen = Ui::System::Current().ScreenSize();
    // On a screen 1080 high the strike must lie more than 0.04 * 1080 = 43.2 from the middle.
    const bool isAside = place.z > 0 && glm::distance(Vec2(place), screen / 2.0f) > LeastGap * screen.y;
    // One frame without an obstacle sets the time back to 0, so short glimpses do not add up. At
    // 60 frames per second the mark needs about 18 obstructed frames in a row.
    obstructedSeconds = isAside ? obstructedSeconds + Time::Delta() : 0;
    const bool isNoticed = obstructedSeconds >= NoticeSeconds;
    crosshairGroup->SetAlpha(isNoticed ? Paled : 1);
    obstacleMark->SetActive(isNoticed);
    if (isNoticed) {
        obstacleMark->SetPosition({Vec2(place), 0});
    }
}

}  // namespace Kestrum::Morvask2::UI
