/*
 * Puts soldiers into vehicle seats and out again, and keeps body, hands, camera and weapons in
 * step with the seat. The local player's requests are checked, fade the picture to black, are
 * checked again and only then carried out. Mirrors skip the requests: FollowStream() compares the
 * streamed `seating` with what is shown and calls the same Sit(), MoveTo() and StandUp(). Those
 * three change the state; ApplyView() then derives the local player's whole view from it, so it
 * has to run after each change to his own seat.
 */
#include "game/match/vehicles/soldier_seat.h"

#include <algorithm>

#include "engine/animation/solvers.h"
#include "engine/audio/audio_mixer.h"
#include "engine/core/waits.h"
#include "engine/physics/character_controller.h"
#include "engine/render/camera.h"
#include "engine/scene/scene.h"
#include "game/base/framework/events.h"
#include "game/base/localization/localization_system.h"
#include "game/base/ui/main_menu_notification.h"
#include "game/match/soldier/behaviour_helper.h"
#include "game/match/soldier/game_controller.h"
#include "game/match/soldier/interaction/interactive_collider.h"
#include "game/match/soldier/player_animation.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/match/soldier/player_camera.h"
#include "game/match/soldier/relay_player_variable_view.h"
#include "game/match/soldier/target_dedector.h"
#include "game/match/vehicles/attack_weapon_behaviour.h"
#include "game/match/vehicles/seat_periods.h"
#include "game/match/vehicles/vehicle_behaviour.h"
#include "game/match/vehicles/vehicle_camera.h"
#include "game/match/vehicles/vehicle_drive.h"
#include "game/match/vehicles/vehicle_input_system.h"
#include "game/match/vehicles/vehicle_weapon_behaviour.h"
#include "game/services/settings/options_manager.h"
#include "online/replication/relay_service.h"
#include "rules/catalogue.h"

namespace Kestrum::Morvask2::Vehicle {

using GameValues::SensivitysType;
using Player::PlayerBehaviour;

namespace {

constexpr float ToBlackSeconds = 0.25f;
constexpr float FromBlackSeconds = 0.4f;
constexpr float BendWeight = 0.5f;
// Levels of the filtered sound: at 0 dB it is heard in full, at -80 dB practically not at all.
constexpr float MuffledDecibels = 0;
constexpr float ClearDecibels = -80;
constexpr int OnFoot = -1;  ///< As a vehicle id.

/// The local soldier.
Ref<PlayerBehaviour> OwnSoldier() {
    const Ref<GameManagement::GameController> game = GameManagement::GameController::Instance();
    return game ? game->LocalPlayerBehaviour() : nullptr;
}

}  // namespace

SoldierSeat& SoldierSeat::Of(const PlayerBehaviour& soldier) {
    return *soldier.GetEntity().Get<SoldierSeat>();
}

Online::PlayerRef SoldierSeat::Player() const {
    return soldier->onlinePlayer.pw->Owner();
}

Ref<VehicleWeaponBehaviour> SoldierSeat::CommandedWeapon() const {
    // Only the commander shares a gunner's sight, and only that of the first gunner. There is
    // nothing to share if that weapon is an open tower.
    if (!currentVehicle || CurrentSeatNumber() != Commander) {
        return nullptr;
    }
    const Ref<VehicleWeaponBehaviour> first = currentVehicle->WeaponOf(VehicleSeats::FirstGunner);
    return first && first->System() != WeaponSystem::OpenTower ? first : nullptr;
}

Ref<VehicleWeaponBehaviour> SoldierSeat::ViewedWeapon() const {
    if (hasFallen) {
        return nullptr;
    }
    // For a commander whose vehicle has only a copilot's weapon this is null even while he looks
    // through a sight. ActiveCopilotWeapon() covers that case, so callers ask for both.
    return commanderViewWeapon ? CommandedWeapon() : CurrentVehicleWeapon();
}

Ref<AttackWeaponBehaviour> SoldierSeat::CopilotWeapon() const {
    const bool isCopilot = currentVehicle && CurrentSeatNumber() == Commander;
    return isCopilot ? currentVehicle->compoments.attackWeaponBehaviour : nullptr;
}

Ref<AttackWeaponBehaviour> SoldierSeat::ActiveCopilotWeapon() const {
    return commanderViewWeapon && !hasFallen ? CopilotWeapon() : nullptr;
}

std::span<const SpecialWeaponSet> SoldierSeat::WeaponChoice() const {
    // The computer goes first, because a commander who has it open chooses among its weapons. Both
    // results are views into the weapon's own list and must not outlive it. Without a weapon the
    // list is empty.
    if (const Ref<AttackWeaponBehaviour> computer = ActiveCopilotWeapon()) {
        return computer->WeaponSets;
    }
    const Ref<VehicleWeaponBehaviour> weapon = CurrentVehicleWeapon();
    return weapon ? std::span<const SpecialWeaponSet>(weapon->TankWeapons) : std::span<const SpecialWeaponSet>();
}

std::vector<Ref<SoldierSeat>> SoldierSeat::AllIn(const VehicleBehaviour& vehicle) {
    std::vector<Ref<SoldierSeat>> passengers = FindComponents<SoldierSeat>();
    std::erase_if(passengers, [&](const Ref<SoldierSeat>& seat) { return seat->currentVehicle.Get() != &vehicle; });
    return passengers;
}

int SoldierSeat::CurrentSeatNumber() const {
    // The number outlives the ride, because StandUp() keeps it in `seating`. It says where the
    // soldier sits only while `currentVehicle` is set.
    return soldier->seating.seat;
}

Ref<VehicleWeaponBehaviour> SoldierSeat::CurrentVehicleWeapon() const {
    return currentVehicle ? currentVehicle->WeaponOf(CurrentSeatNumber()) : nullptr;
}

void SoldierSeat::OnStart() {
    startedAt = onFootSince = Time::Now();
    // Decides whether Sit() plays the door. The local soldier has been seen from the start. A
    // mirror has not, so one who is already seated when this client first hears of him appears in
    // his seat without a door sound.
    wasSeenElsewhere = soldier->IsMine();
    soldier->InteractionRequested.Add(this, &SoldierSeat::OnInteraction);
    soldier->Respawning.Add(this, &SoldierSeat::LeaveAtOnce);
    // A soldier who dies because he has left the area or fallen also destroys the vehicle, if this client controls it.
    soldier->Perishing.Add(this, [this] {
        if (currentVehicle) {
            currentVehicle->AddArmor(-currentVehicle->MaxArmor());
        }
    });
}

void SoldierSeat::OnUpdate() {
    // The owner decides where he sits, so only mirrors follow the stream. The order matters for
    // them: a mirror seated in this frame can be found dead just below.
    if (!soldier->IsMine()) {
        FollowStream();
        PassThroughAtDoor();
    } else if (currentVehicle && currentVehicle->IsStretcher(CurrentSeatNumber())) {
        soldier->HealRequest();
    }
    // The exchange comes last in the condition, so the flag is set only for a soldier who is both
    // seated and dead. OnDeath() thus runs once, until MoveTo() or StandUp() clears the flag.
    if (currentVehicle && !soldier->IsAlive() && !std::exchange(hasFallen, true)) {
        OnDeath();
    }
}

void SoldierSeat::OnDeath() {
    HoldControls(nullptr);
    const Ref<VehicleWeaponBehaviour> weapon = CurrentVehicleWeapon();
    if (weapon && !weapon->fallenAnim.empty()) {
        soldier->playerAnimation->PlayInVehicleAnimation(weapon->fallenAnim);
    } else {
        soldier->playerAnimation->PlayDieAnim(true);
    }
    if (soldier->IsMine()) {
        // `hasFallen` is already set here, so ApplyView() finds no weapon to look through and
        // shows the vehicle's own camera.
        commanderViewWeapon = false;
        ApplyView();
    }
}

/// Also destroys the body of a soldier who is seated. It is part of the vehicle's tree, and would stay there.
void SoldierSeat::OnDestroy() {
    if (currentVehicle) {
        soldier->playerObject->Destroy();
    }
    // Otherwise the next match would begin with the cabin's muffled sounds.
    const auto options = Options::OptionsManager::Instance();
    // The options may already be gone when the scene is torn down.
    if (interiorView && options) {
        options->ResetAudioEffects();
    }
}

void SoldierSeat::OnInteraction(GameCore::InteractiveCollider& zone, int option) {
    // Zones whose root is no vehicle are ignored here. A soldier who is reloading can't get in.
    const Ref<VehicleBehaviour> vehicle = zone.GetEntity().Root().Get<VehicleBehaviour>();
    if (vehicle && !soldier->IsReloading()) {
        vehicle->VehicleEnterRequest(option, *soldier);
    }
}

// ---- Requests

Task<> SoldierSeat::FadeThroughBlack(std::function<void()> change) {
    Player::PlayerCamera& view = *soldier->playerCompoments.playerCameraScript;
    // Keeps other requests out until the change is done. The world goes on during the fade, so
    // whatever the caller checked before may no longer hold, and `change` has to check it again.
    // It is taken by value, because the coroutine outlives the caller's statement.
    isChanging = true;
    view.FadeBlack(1, ToBlackSeconds);
    co_await Delay(ToBlackSeconds);
    // If the soldier has died meanwhile, the fade after his death takes over.
    if (soldier->IsAlive()) {
        change();
        view.FadeBlack(0, FromBlackSeconds);
    }
    isChanging = false;
}

void SoldierSeat::AcceptVehicleEnter(int seat, VehicleBehaviour& vehicle) {
    if (!soldier->IsAlive() || currentVehicle || isChanging) {
        return;
    }
    // Control is requested before the fade, so that the answer can arrive while the picture turns
    // black. The soldier sits down whether or not it has come.
    if (seat == Driver && !vehicle.IsMine()) {
        vehicle.onlineVehicle.pw->RequestOwnership();
    }
    // The vehicle may be destroyed during the fade, so a Ref is captured and tested instead of the
    // plain reference.
    Start(FadeThroughBlack([this, seat, target = Ref<VehicleBehaviour>(vehicle)] {
        if (!target || target->IsExploded()) {
            return;
        }
        if (target->IsBarredTo(*soldier)) {  // Locked meanwhile, maybe for so long that no other client would seat him.
            Refuse("lockVehInfo");
            return;
        }
        int free = seat;
        if (target->IsSeatFull(seat)) {  // Another soldier got in first.
            // Who wanted to drive is refused rather than put elsewhere. Anybody else takes
            // whichever seat is free.
            free = seat == Driver ? -1 : target->FreeSeat();
        }
        if (free >= 0) {
            // The event comes last, so that its listeners find the soldier seated and his view
            // set.
            Sit(*target, free);
            ApplyView();
            VehicleEnterEvent.Call(free);
        } else {
            Refuse(seat == Driver ? "driverSeatFull" : "noFreeSeat");
        }
    }));
}

int SoldierSeat::FreeSeatFor(SeatButton button) const {
    const int current = CurrentSeatNumber();
    // Gives -1 for a seat that this vehicle does not have, for the soldier's own and for a taken
    // one. Callers treat any negative number as no seat.
    const auto ifFree = [&](int seat) {
        const bool exists = seat < std::ssize(currentVehicle->seats.seat);
        return exists && seat != current && !currentVehicle->IsSeatFull(seat) ? seat : -1;
    };
    switch (button) {
        case SeatButton::Driver: return ifFree(Driver);
        case SeatButton::Commander: return ifFree(Commander);
        case SeatButton::Passenger: return currentVehicle->OtherPassangerSeat(current);
        case SeatButton::Gunner: return currentVehicle->OtherGunnerSeat(current);
        case SeatButton::Stretcher: return currentVehicle->OtherStretcher(current);
    }
    return -1;
}

SoldierSeat::SeatButton SoldierSeat::OwnButton() const {
    const int seat = CurrentSeatNumber();
    // Gunners' seats are numbered from `FirstGunner` up, so they are sorted out first, then
    // stretchers. What remains maps by number, with every later seat counted as a passenger's.
    // This relies on SeatButton starting with driver, commander and passenger in the order of the
    // seat numbers. The soldier must be in a vehicle.
    if (seat >= VehicleSeats::FirstGunner) {
        return SeatButton::Gunner;
    }
    if (currentVehicle->IsStretcher(seat)) {
        return SeatButton::Stretcher;
    }
    return std::min(static_cast<SeatButton>(seat), SeatButton::Passenger);
}

void SoldierSeat::RefuseIfTaken(SeatButton button) const {
    const auto sitsThere = [&](const Ref<SoldierSeat>& other) {
        return other.Get() != this && other->OwnButton() == button;
    };
    // The message appears only if somebody else has such a seat. A button for a kind of seat that
    // the vehicle lacks does nothing.
    if (std::ranges::any_of(AllIn(*currentVehicle), sitsThere)) {
        Refuse("seatFull");
    }
}

void SoldierSeat::ChangeSeatButtonEvent(SeatButton button) {
    if (!currentVehicle || !soldier->IsAlive() || isChanging) {
        return;
    }
    const int wanted = FreeSeatFor(button);
    if (wanted < 0) {
        RefuseIfTaken(button);
        return;
    }
    if (wanted == Driver && !currentVehicle->IsMine()) {
        currentVehicle->onlineVehicle.pw->RequestOwnership();
    }
    // A weapon has an owner of its own, apart from the vehicle's. Whoever takes a gunner's seat
    // needs that one.
    if (const Ref<VehicleWeaponBehaviour> weapon = currentVehicle->WeaponOf(wanted); weapon && !weapon->pw->IsMine()) {
        weapon->pw->RequestOwnership();
    }
    // Captures the button, not the seat found above, so that the search is repeated once the
    // picture is black.
    Start(FadeThroughBlack([this, button] {
        if (!currentVehicle) {
            return;
        }
        // Another soldier may have been faster, and there may be a second seat of that kind.
        if (const int free = FreeSeatFor(button); free >= 0) {
            // Has to be noted before ChangeTo() overwrites the seat. GiveUpSeat() sends the
            // soldier back there if he loses the new seat to somebody else.
            ride.seatBefore = CurrentSeatNumber();
            ChangeTo(free);
        } else {
            RefuseIfTaken(button);
        }
    }));
}

bool SoldierSeat::CanChangeView() const {
    // The camera modes belong to the vehicle's camera, which is off while the soldier looks
    // through a sight.
    return currentVehicle && !ViewedWeapon() && !ActiveCopilotWeapon();
}

void SoldierSeat::ChangeVehicleCameraRequested() {
    if (CanChangeView() && !isChanging) {
        currentVehicle->compoments.vehicleCamera->NextCameraMode();
        ApplyView();
    }
}

void SoldierSeat::ComWeaponCamRequested() {
    const auto hasSight = [this] { return CommandedWeapon() || CopilotWeapon(); };
    if (hasSight() && soldier->IsAlive() && !isChanging) {
        Start(FadeThroughBlack([this, hasSight] {
            // Switches the sight on or off. It is asked for again because the soldier may have
            // changed seats or left during the fade; the result is then the ordinary view.
            commanderViewWeapon = !commanderViewWeapon && hasSight();
            ApplyView();
        }));
    }
}

void SoldierSeat::SelectWeapon(int index) {
    // The choice is kept even while the computer is closed, and UseWeapons() opens it with this
    // index. If it is open already, ApplyView() passes the new index on at once.
    currentSelectedWeaponIndex = index;
    if (ActiveCopilotWeapon()) {
        ApplyView();
    }
}

void SoldierSeat::OnVehicleExitRequest() {
    if (!currentVehicle || !soldier->IsAlive() || isChanging) {
        return;
    }
    // Asked before the fade, so that a refusal does not darken the picture, and again after it.
    if (MayLeave()) {
        Start(FadeThroughBlack([this] {
            if (currentVehicle && MayLeave()) {  // The vehicle may have flown on meanwhile.
                LeaveAtOnce();
            }
        }));
    }
}

/// Whether the soldier has been in the driver's seat for so long that he must have got the controls, unless somebody
/// keeps them from him.
bool SoldierSeat::HasDriven() const {
    return IsDriver() && Time::Now() - seatedSince > SeatPeriods::Answer;
}

bool SoldierSeat::MayLeave() const {
    // A pilot who has not got the controls in time may get out anywhere, or a hostile player could hold him in the air.
    const bool lacksControls = HasDriven() && !currentVehicle->IsMine() && !Online::Relay().HasStaleStates();
    const char* refusal =
        lacksControls || ride.wasUnseatedAloft ? nullptr : currentVehicle->compoments.drive->ExitRefusal();
    if (refusal) {
        Refuse(refusal);
    }
    return !refusal;
}

void SoldierSeat::GiveUpSeat() {
    // The exchange uses the earlier seat up, so it serves for one return only. If there is none,
    // the soldier got into this seat from outside.
    const std::optional<int> before = std::exchange(ride.seatBefore, std::nullopt);
    const bool wantedToDrive = !before && CurrentSeatNumber() == Driver;
    const int free = before && !currentVehicle->IsSeatFull(*before) ? *before : currentVehicle->FreeSeat();
    // The vehicle may have taken off with him while his connection was down.
    const bool isInTheAir = currentVehicle->compoments.drive->ExitRefusal();
    // Remembered for the rest of the ride, so MayLeave() lets him out later even in the air. Sit()
    // clears it with the rest of `ride`.
    ride.wasUnseatedAloft |= isInTheAir && HasDriven();
    // Who got in only to drive is put out while the vehicle can be left, but gets another seat in
    // the air. Others keep a seat wherever one is free. With no free seat, the soldier has to get
    // out in either case.
    if (free >= 0 && (!wantedToDrive || isInTheAir)) {
        ChangeTo(free);
    } else {
        LeaveAtOnce();
        Refuse(wantedToDrive ? "driverSeatFull" : "noFreeSeat");
    }
}

bool SoldierSeat::MakesRoom() {
    // The allowance is part of `ride`, so each time the soldier gets into a vehicle it starts
    // afresh.
    return ride.roomMade.TrySpend(1, FromSeconds(Time::Now()));
}

void SoldierSeat::Refuse(std::string_view textKey) const {
    soldier->SendPlayerNotification(LocalizationSystem::GetLocalisedValue(textKey),
                                    Kestrum::UI::PlayerNotificationType::negative);
}

void SoldierSeat::LeaveAtOnce() {
    if (!currentVehicle) {
        return;
    }
    // Runs on every copy, whereas the view and the event below concern the owner alone.
    // ApplyView() must come after it, because it takes an empty `currentVehicle` to mean that the
    // soldier is on foot.
    StandUp();
    if (soldier->IsMine()) {
        ApplyView();
        soldier->OnFootEvent.Call();
    }
}

// ---- The body

void SoldierSeat::ChangeTo(int seat) {
    // For the local soldier only, because ApplyView() switches this client's camera. Mirrors call
    // MoveTo() alone.
    MoveTo(seat);
    ApplyView();
    OnPlayerChangeSeatEvent.Call(seat);
}

void SoldierSeat::Sit(VehicleBehaviour& vehicle, int seat) {
    // Set first, because ShowArmour() and MoveTo() read it. Clearing `ride` forgets the earlier
    // seat and the exceptions of the last ride.
    currentVehicle = vehicle;
    ride = {};
    if (wasSeenElsewhere) {
        vehicle.DoorEvent.Call();
    }
    ShowArmour();
    soldier->SetInVehicle(true);
    MoveTo(seat);
}

void SoldierSeat::MoveTo(int seat) {
    commanderViewWeapon = false;
    // A mirror may learn of a death before the last change of seats. OnUpdate() then notices the death again.
    hasFallen = false;
    soldier->seating = {.vehicle = currentVehicle->Id(), .seat = seat};
    // A mirror hears of the change late. If the lag is 0.3 s, the time is set back by 0.3 s, so
    // that clients agree roughly on when he sat down.
    seatedSince = Time::Now() - soldier->onlinePlayer.playerVariableView->Lag();
    Entity& body = *soldier->playerObject;
    // The parent also records which seat is shown. FollowStream() compares it with the streamed
    // seat to notice a change.
    body.SetParent(*currentVehicle->SeatPoint(seat));
    body.SetLocalPose({}, Quat());
    if (const Ref<VehicleWeaponBehaviour> weapon = CurrentVehicleWeapon()) {
        soldier->playerAnimation->PlayInVehicleAnimation(weapon->weaponAnim);
        // A gunner holds the grips of his weapon, a driver the vehicle's own controls. In other
        // seats the hands follow the animation.
        HoldControls(&weapon->weaponSettings.grips);
    } else {
        soldier->playerAnimation->PlayInVehicleAnimation(currentVehicle->seats.seatPositions[seat].animation);
        HoldControls(seat == Driver ? &currentVehicle->vehicleIk : nullptr);
    }
}

void SoldierSeat::StandUp() {
    // The exit depends on the vehicle and the seat, so it is found before `currentVehicle` is
    // cleared. The caller makes sure that there is a vehicle.
    const Pose exit = currentVehicle->GetExitPosition(CurrentSeatNumber());
    const Ref<VehicleBehaviour> left = std::exchange(currentVehicle, nullptr);
    onFootSince = Time::Now();
    commanderViewWeapon = false;
    hasFallen = false;
    left->DoorEvent.Call();
    if (soldier->IsMine()) {
        left->compoments.vehicleCamera->GetEntity().SetActive(false);
        left->compoments.vehicleInput->SetEnabled(false);
        left->OnChangeFPSViewState(false);
        left->isSeenFromWithin = false;
        // `currentVehicle` is already empty, so no weapon matches and the copilot's computer is
        // closed too. This is why the vehicle is passed in.
        UseWeapons(*left, nullptr, nullptr);
        soldier->playerCompoments.playerCameraScript->LookAlong(EulerAngles(exit.rotation).y);
    }
    ShowArmour();
    // This is what tells the mirrors that he is on foot.
    soldier->seating = {.vehicle = OnFoot, .seat = CurrentSeatNumber()};
    HoldControls(nullptr);
    Entity& body = *soldier->playerObject;
    // The parent is changed before the pose is set, and the view is told of the jump only when the
    // body stands at the exit.
    body.SetParent(soldier->GetEntity());
    body.SetPose(exit.position, exit.rotation);
    soldier->onlinePlayer.playerVariableView->OnTeleported();
    soldier->SetInVehicle(false);
    if (soldier->IsAlive()) {
        soldier->playerAnimation->PlayStandingAnim();
    } else {
        soldier->playerAnimation->PlayDieAnim(false);
    }
}

void SoldierSeat::ShowArmour() {
    using Status = Player::TargetDedector::PlayerVehicleStatus;
    constexpr int ThinArmour = 100;
    Status status = Status::noVehicle;
    if (currentVehicle) {
        const Item::VehicleItem& item = *currentVehicle->vehicleAbilities;
        const Status protection = item.IsArmed() ? Status::inArmedVehicle : Status::inArmoredVehicle;
        // The armour has to exceed 100 to count. At 100 even an armed vehicle is reported as a
        // plain one; at 101 it is reported as armed or armoured.
        status = item.armor > ThinArmour ? protection : Status::inVehicle;
    }
    soldier->playerObject->Get<Player::BehaviourHelper>()->targetDedector->vehicleStatus = status;
}

void SoldierSeat::HoldControls(const VehicleIK* places) {
    holdsControls = places != nullptr;
    FullBodySolver& solver = *soldier->playerIK.fullBodyIK;
    solver.SetEnabled(holdsControls);
    const auto hold = [&](Limb& hand, std::size_t side) {
        // Each hand is tested by itself, because a vehicle may offer a place for one only. A hand
        // without a place gets weight 0, which leaves it to the animation. A null `places`
        // releases both and switches the solver off.
        const bool isHeld = places && places->wheelTargetPositions[side];
        hand.target = isHeld ? places->wheelTargetPositions[side] : nullptr;
        hand.bendGoal = isHeld ? places->wheelBendGoalPositions[side] : nullptr;
        hand.positionWeight = isHeld ? 1 : 0;
        hand.rotationWeight = hand.positionWeight;
        hand.bendWeight = isHeld ? BendWeight : 0;
    };
    hold(solver.leftHand, 0);
    hold(solver.rightHand, 1);
}

// ---- The owner's view

void SoldierSeat::UseWeapons(VehicleBehaviour& vehicle, const Ref<VehicleWeaponBehaviour>& served,
                             const Ref<VehicleWeaponBehaviour>& viewed) {
    for (const Ref<VehicleWeaponBehaviour>& each : vehicle.seats.weaponBehaviours) {
        // Control and camera are set apart: a commander at the gunner's sight gets the camera of a
        // weapon that he does not control. Passing null for both switches all weapons off.
        each->controlOn = each == served;
        each->weaponSettings.weaponCamera->GetEntity().SetActive(each == viewed);
    }
    if (const Ref<AttackWeaponBehaviour> computer = vehicle.compoments.attackWeaponBehaviour) {
        if (computer == ActiveCopilotWeapon()) {
            computer->OpenComputer(currentSelectedWeaponIndex);
        } else {
            computer->CloseComputer();
        }
    }
}

void SoldierSeat::ApplyView() {
    const bool isSeated = static_cast<bool>(currentVehicle);
    Ref<Camera> camera = soldier->playerCompoments.playerCamera;
    // These defaults are the view on foot. The branches below replace them for a sight or a seat,
    // so nothing remains of the view before.
    SensivitysType sensitivity = SensivitysType::Player_TPS_Free;
    Player::BodyView body = Player::BodyView::Whole;
    interiorView = false;
    const Ref<VehicleWeaponBehaviour> weapon = ViewedWeapon();
    const Ref<AttackWeaponBehaviour> computer = ActiveCopilotWeapon();
    if (isSeated) {
        // A dead gunner no longer serves his weapon, although `seating` still names his seat.
        UseWeapons(*currentVehicle, hasFallen ? nullptr : CurrentVehicleWeapon(), weapon);
    }
    if (weapon || computer) {
        currentVehicle->compoments.vehicleCamera->GetEntity().SetActive(false);
        currentVehicle->compoments.vehicleInput->SetEnabled(false);
        body = Player::BodyView::None;  // The camera of a raised gun's sight is inside the gunner.
        // Sounds are muffled for sights that are used from inside the vehicle. At other guns the
        // gunner hears the world clearly.
        interiorView =
            computer || weapon->System() == WeaponSystem::Remote || weapon->System() == WeaponSystem::TankMainGun;
        camera = computer ? computer->ComputerCamera() : weapon->weaponSettings.weaponCamera;
        sensitivity = SensivitysType::Vehicle_Weapon;
    } else if (isSeated) {
        // If this is a gunner, he has died. He then sees the vehicle from outside, as a driver does.
        const int seat = CurrentVehicleWeapon() ? Driver : CurrentSeatNumber();
        VehicleCamera& view = *currentVehicle->compoments.vehicleCamera;
        view.SetSeat(seat);
        view.GetEntity().SetActive(true);
        // A dead gunner gets the driver's view as well, so the seat alone is not enough to allow
        // input.
        currentVehicle->compoments.vehicleInput->SetEnabled(seat == Driver && !hasFallen);
        const bool isFirstPerson = view.Mode() == CameraMode::AttachTo;
        body = isFirstPerson ? Player::BodyView::Headless : Player::BodyView::Whole;
        interiorView = isFirstPerson && currentVehicle->seats.seatPositions[seat].applyInteriorEffect;
        camera = view.camera;
        sensitivity = isFirstPerson ? SensivitysType::Vehicle_FPS_Free : SensivitysType::Vehicle_TPS_Free;
    }
    if (isSeated) {
        currentVehicle->isSeenFromWithin = body != Player::BodyView::Whole;
        // Being seen from within also covers sights, where no body is shown. The driver's
        // first-person state needs his own seat and the headless body, so a dead gunner with the
        // driver's view does not count.
        currentVehicle->OnChangeFPSViewState(body == Player::BodyView::Headless && CurrentSeatNumber() == Driver);
    }
    soldier->playerCompoments.playerCameraScript->SetActiveCamera(!isSeated);
    soldier->ShowBody(body);
    soldier->currentActiveCamera = camera;
    soldier->playerHudReferance = camera->GetEntity();
    Events::Get().ChangeSensivityType.Call(sensitivity);
    Shared<AudioMixer>().SetFloat("ExteriorLowpassWet", interiorView ? MuffledDecibels : ClearDecibels);
}

// ---- Mirrors

/// Lets the local soldier pass through another who got out at the same door, until they have parted. Both stand in the
/// same place, and each client sees the other soldier a moment late. If both were pushed aside, they would push each
/// other along for metres. So only the player who joined the room last is pushed, unless deep water is beside him.
void SoldierSeat::PassThroughAtDoor() {
    constexpr double AtOnce = 1;    // s since the later of the two got out
    constexpr float Touch = 0.01f;  // m
    const Ref<PlayerBehaviour> own = OwnSoldier();
    const auto cameLater = [&] {
        const Online::PlayerRef player = soldier->onlinePlayer.pw->Owner();
        const Online::PlayerRef ownPlayer = own->onlinePlayer.pw->Owner();
        // Actor numbers grow in the order of joining. Both clients compare the same two numbers
        // from opposite sides, so each pair has one player who passes through and one who is
        // pushed.
        return player && ownPlayer && player->actor > ownPlayer->actor;
    };
    const auto isInside = [&] {
        const CharacterController& body = *soldier->characterController;
        const Vec3 apart = soldier->playerObject->Position() - own->playerObject->Position();
        // Two bodies touch at twice the radius. With a radius of 0.4 m they count as parted from
        // 0.79 m on, or when one stands a full height above the other.
        return glm::length(Flat(apart)) < 2 * body.Radius() - Touch && std::abs(apart.y) < body.Height();
    };
    const bool areOut = own && !own->InVehicle() && !soldier->InVehicle();
    // Passing can begin only within the first second, but once begun it lasts until the two have
    // parted. `areOut` is tested first because `own` may be null.
    const bool mayMeet = areOut && (isPassable || Time::Now() - std::max(onFootSince, Of(*own).onFootSince) < AtOnce);
    const auto wouldDrown = [&] { return VehicleBehaviour::IsAtDeepWater(own->playerObject->Position()); };
    const bool wasPassable = std::exchange(isPassable, mayMeet && isInside() && (cameLater() || wouldDrown()));
    if (isPassable != wasPassable) {
        // Passing through works by switching off the other soldier's controller on this client. It
        // comes back when they part, unless he has died or got into a vehicle.
        soldier->SetCharacterController(!isPassable && soldier->IsAlive() && !soldier->InVehicle());
    }
}

/// Seats a mirror where its stream says. A vehicle may arrive after the soldier who sits in it, so this tries again in
/// every frame.
void SoldierSeat::FollowStream() {
    // A copy, because StandUp() writes "on foot" into `seating`. The streamed value is put back
    // afterwards, or the new seat would be lost.
    const Player::Seating wanted = soldier->seating;
    if (currentVehicle && wanted.vehicle != currentVehicle->Id()) {
        StandUp();
        soldier->seating = wanted;
    }
    if (wanted.vehicle == OnFoot) {
        // Before the first state arrives, `seating` says nothing about where he is, so it does not
        // count as having seen him.
        wasSeenElsewhere |= soldier->onlinePlayer.playerVariableView->HasReceivedState();
        return;
    }
    const Ref<VehicleBehaviour> vehicle = currentVehicle ? currentVehicle : VehicleBehaviour::Find(wanted.vehicle);
    const Ref<Entity> place = vehicle ? vehicle->SeatPoint(wanted.seat) : nullptr;
    if (!place) {
        return;
    }
    // A soldier is never shown getting in through locked doors. A client that has just joined shows those who are
    // already inside.
    const Ref<PlayerBehaviour> own = OwnSoldier();
    // Who has been here for less than `FullSync` can't tell a soldier who was inside before the
    // doors were locked from one who got in since.
    const bool isNewHere = !own || Time::Now() - Of(*own).startedAt < SeatPeriods::FullSync;
    if (!currentVehicle && !isNewHere && vehicle->IsLockedTo(*soldier)) {
        return;
    }
    if (!currentVehicle) {
        Sit(*vehicle, wanted.seat);
    } else if (soldier->playerObject->Parent() != place) {
        wasSeenElsewhere = true;
        MoveTo(wanted.seat);
    }
}

}  // namespace Kestrum::Morvask2::Vehicle
