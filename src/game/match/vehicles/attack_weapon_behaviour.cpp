/*
 * Takes the shots of a helicopter's gun and guided missiles from the trigger to the launch on all
 * clients. FireRequest runs on the copy that owns the network view: it checks ammunition and
 * timing, takes a round and sends the shot with its position and direction. CannonSync and
 * TVMissleSync then do the launch on each copy, the owner's included. Opening the computer only
 * states the wish for control; OnUpdate asks for ownership, and FireRequest refuses to fire until
 * it is granted.
 */
#include "game/match/vehicles/attack_weapon_behaviour.h"

#include <algorithm>

#include "engine/physics/physics.h"
#include "engine/render/camera.h"
#include "engine/render/particles.h"
#include "engine/scene/scene.h"
#include "game/match/combat/cadence.h"
#include "game/match/combat/shot_layers.h"
#include "game/match/ordnance/projectiles.h"
#include "game/match/soldier/game_controller.h"
#include "game/match/vehicles/gatling_barrel.h"
#include "game/match/vehicles/soldier_seat.h"
#include "game/match/vehicles/vehicle_behaviour.h"
#include "game/match/vehicles/vehicle_calls.h"

namespace Kestrum::Morvask2::Vehicle {

using GameManagement::GameController;
using Online::Target;

std::optional<float> AttackHeliWeaponRotar::LookRate() const {
    const AttackWeaponBehaviour& computer = *vehicleWeaponBehaviour;
    if (!computer.IsOpen()) {
        return std::nullopt;
    }
    // The look rate shrinks with the view: if the first zoom step has a field of view of 60 and
    // the current one 15, the rate is 0.25.
    return computer.ComputerCamera()->fieldOfView / computer.weaponAbilities.zoomFOV.front();
}

void AttackWeaponBehaviour::OnCreate() {
    pw->Register(VehicleCalls::CannonSync, this, &AttackWeaponBehaviour::CannonSync);
    pw->Register(VehicleCalls::TVMissleSync, this, &AttackWeaponBehaviour::TVMissleSync);
    pw->ownershipRequested.Add(this, [this](const Online::PlayerRef& requester) {
        vehicleBehaviour->LendControls(*pw, *vehicleBehaviour->SeatPoint(SoldierSeat::Commander), requester);
    });
    std::ranges::for_each(WeaponSets, &SpecialWeaponSet::Issue);
}

/// Repeats the local player's request for control of the weapon computer until he has it, because another player may
/// have asked at the same moment.
void AttackWeaponBehaviour::OnUpdate() {
    if (controlOn && !pw->IsMine()) {
        pw->RequestOwnership();
    }
}

// ---- The computer

/// Also hides the gun's flash, because the camera is right above the muzzle and would see nothing else.
void AttackWeaponBehaviour::OpenComputer(int set) {
    controlOn = true;
    gun.flash->GetEntity().SetActive(false);
    // This must come before the loop, which reads the choice through ComputerCamera. With two
    // sets, a request for 5 becomes 1.
    chosenSet = std::clamp(set, 0, static_cast<int>(WeaponSets.size()) - 1);
    for (const Ref<Camera>& camera : m_computerCameras) {
        camera->GetEntity().SetActive(camera == ComputerCamera());
    }
}

void AttackWeaponBehaviour::CloseComputer() {
    controlOn = false;
    gun.flash->GetEntity().SetActive(true);
    for (const Ref<Camera>& camera : m_computerCameras) {
        camera->GetEntity().SetActive(false);
    }
}

void AttackWeaponBehaviour::OpticZoomRequested() {
    // The last step wraps round to the first: with three steps, index 2 is followed by 0.
    ChangeOpticZoomValue((opticZoomIndex + 1) % static_cast<int>(weaponAbilities.zoomFOV.size()));
}

void AttackWeaponBehaviour::ChangeOpticZoomValue(int value) {
    const int step = std::clamp(value, 0, static_cast<int>(weaponAbilities.zoomFOV.size()) - 1);
    // The exchange stores the new step and compares the old one, so a repeated value neither
    // touches the cameras nor plays the sound.
    if (std::exchange(opticZoomIndex, step) == step) {
        return;
    }
    for (const Ref<Camera>& camera : m_computerCameras) {
        camera->fieldOfView = weaponAbilities.zoomFOV[step];
    }
    // Mirrors also come through here when they follow the owner, but only the player at the
    // computer should hear the zoom.
    if (controlOn) {
        PlayOneShotAt(GetEntity().Position(), ZoomSound);
    }
}

void AttackWeaponBehaviour::Reload() {
    if (pw->IsMine()) {
        std::ranges::for_each(WeaponSets, &SpecialWeaponSet::Issue);
        ShowMissiles();
    }
}

// ---- Fire

/// After any shot, both weapons wait for the gun's interval. After a missile, the next missile waits longer.
void AttackWeaponBehaviour::FireRequest() {
    SpecialWeaponSet& set = WeaponSets[chosenSet];
    const double now = Time::Now();
    if (!controlOn || !pw->IsMine() || vehicleBehaviour->IsExploded() || set.currentAmmoInMag <= 0 ||
        now < nextTimeToFire || (chosenSet == Missiles && now < nextMissile)) {
        return;
    }
    nextTimeToFire = NextShotTime(nextTimeToFire, WeaponSets[Gun].abilities.fireRate);
    // The round is taken before the launch because FireTVMissle uses the reduced count as its pad
    // index: with 4 missiles loaded, pad 3 fires.
    --set.currentAmmoInMag;
    if (chosenSet == Gun) {
        FireCannon();
    } else {
        // The rate is in shots a second, so 0.25 makes the next missile wait 4 seconds.
        nextMissile = now + 1 / set.abilities.fireRate;
        FireTVMissle();
    }
}

void AttackWeaponBehaviour::FireCannon() {
    const float spread = WeaponSets[Gun].abilities.spreadAmount;
    const auto stray = [spread] { return Dice().Float(-spread, spread); };
    const Entity& muzzle = gun.Pad(0);
    // Each axis gets its own random angle within the spread. The result is drawn once here and
    // sent, so all copies fire the shell the same way.
    const Quat way = muzzle.Rotation() * Euler(stray(), stray(), stray());
    pw->Call(VehicleCalls::CannonSync, Target::All, GameController::Instance()->GetMyViewId(), muzzle.Position(), way);
}

void AttackWeaponBehaviour::FireTVMissle() {
    const Entity& pad = missiles.Pad(WeaponSets[Missiles].currentAmmoInMag);
    ShowMissiles();
    // The target is worked out on the shooter's copy, where the camera is his, and sent so that
    // the others need not find it themselves.
    pw->Call(VehicleCalls::TVMissleSync, Target::All, GameController::Instance()->GetMyViewId(), pad.Position(),
             pad.Rotation(), LaserTarget());
}

/// Each shot must create a shell, even if many arrive at once, because only the master's shells do harm. The limit
/// stops only a client that sends more shots than the gun can fire.
void AttackWeaponBehaviour::CannonSync(int ownerId, Vec3 position, Quat rotation, Online::MessageInfo info) {
    constexpr double Tolerance = 1.5;
    constexpr double BunchedSeconds = 4;
    const float fireRate = WeaponSets[Gun].abilities.fireRate;
    const Duration sent = FromSeconds(info.sendTime);
    if (!heardShells) {
        // At 10 shots a second, the limiter is set up with 15 and 40, which leaves room for late
        // shots that arrive together.
        heardShells.emplace(Tolerance * fireRate, BunchedSeconds * fireRate, sent);
    }
    // The owner's own shells skip the limit and spend nothing from it. It goes by the time of
    // sending, so a delay on the way does not make shots look faster than they were. Barrel and
    // casing react only if the launch succeeds.
    if ((pw->IsMine() || heardShells->Spend(1, sent)) && gun.Launch(ownerId, {position, rotation}, 0, info)) {
        gatlingBarrel->AddThrottle(fireRate);
        bulletCasingEffect->Emit(1);
    }
}

void AttackWeaponBehaviour::TVMissleSync(int ownerId, Vec3 position, Quat rotation, Vec3 target,
                                         Online::MessageInfo info) {
    const int round = WeaponSets[Missiles].currentAmmoInMag;
    // If the launch yields no TVMissle, there is nothing to give a target to.
    if (const auto missile = missiles.Launch(ownerId, {position, rotation}, round, info).As<Ballistic::TVMissle>()) {
        missile->SetOwnerID(missile->shooter, target, vehicleBehaviour->GetEntity());
    }
}

Vec3 AttackWeaponBehaviour::LaserTarget() const {
    constexpr float SkyDistance = 500;  // m
    const Entity& eye = m_computerCameras[Missiles]->GetEntity();
    const Ray laser{eye.Position(), eye.Forward()};
    // The helicopter is ignored so that its own body cannot stop the ray. If nothing is hit, the
    // target lies 500 m along the view.
    const auto hit =
        Physics::Raycast(laser, Infinity, {.layers = ShotLayers, .ignore = &vehicleBehaviour->GetEntity()});
    return hit ? hit->point : laser.At(SkyDistance);
}

}  // namespace Kestrum::Morvask2::Vehicle
