/*
 * Runs a gun mounted on a vehicle: its firing, heat, zoom and release by a commander, with the
 * sounds and movements that go with them. A held trigger enters at FireRequested on the copy in
 * control, which fires either a shell or a ray shot. A ray shot is broadcast as Fire, where each
 * copy traces from the sight, strikes what it finds and plays the effects. The owner's copy alone
 * adds heat and throws off the aim. Mirrors take over heat, zoom and release through the Change
 * methods.
 */
#include "game/match/vehicles/vehicle_weapon_behaviour.h"

#include <algorithm>

#include "engine/physics/physics.h"
#include "engine/render/camera.h"
#include "engine/render/particles.h"
#include "engine/scene/scene.h"
#include "game/match/combat/alert_management.h"
#include "game/match/combat/bullet_strike.h"
#include "game/match/combat/cadence.h"
#include "game/match/combat/shot_layers.h"
#include "game/match/soldier/game_controller.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/match/vehicles/soldier_seat.h"
#include "game/match/vehicles/vehicle_behaviour.h"
#include "game/match/vehicles/vehicle_calls.h"
#include "game/match/vehicles/vehicle_weapon_rotar.h"
#include "rules/catalogue.h"

namespace Kestrum::Morvask2::Vehicle {

using GameManagement::GameController;
using Online::Target;

namespace {

using DamageReason = GameValues::SandboxEnemyDamageReason;

constexpr float HeatAfterLock = 0.98f;     ///< share
constexpr float CoolingRate = 3;           ///< in a second
constexpr float ShotImpulse = 250;         ///< N s
constexpr float WeaponRayDistance = 1.1f;  ///< m; the muzzle does not turn towards a nearer point

}  // namespace

void VehicleWeaponBehaviour::OnCreate() {
    pw->Register(VehicleCalls::Fire, this, &VehicleWeaponBehaviour::Fire);
    pw->Register(VehicleCalls::TankGunFireSync, this, &VehicleWeaponBehaviour::TankGunFireSync);
    pw->Register(VehicleCalls::RPC_OpenFireState, this, &VehicleWeaponBehaviour::RPC_OpenFireState);
    pw->ownershipRequested.Add(this, [this](const Online::PlayerRef& requester) {
        vehicleBehaviour->LendControls(*pw, *seatTransform, requester);
    });
    std::ranges::for_each(TankWeapons, &SpecialWeaponSet::Issue);
}

void VehicleWeaponBehaviour::OnUpdate() {
    // Elsewhere the muzzles turn only when a shot is fired, which spares the other copies a ray in
    // each frame.
    if (weaponSettings.weaponCamera->GetEntity().IsActiveSelf()) {
        UpdateFirePoint();
    }
    // Only the owner's copy cools and unlocks by its own clock. A mirror doing so would drift from
    // the values that ChangeHeatValue brings.
    if (pw->IsMine()) {
        UpdateHmgHeatValue();
    }
    UpdateReload();
    UpdateProjectileTarget();
}

// ---- Fire

void VehicleWeaponBehaviour::FireRequested(int chosenSet) {
    if (!controlOn || !pw->IsMine() || vehicleBehaviour->IsExploded()) {
        return;
    }
    if (SpecialWeaponSet* cannon = ChosenCannon(chosenSet)) {
        FireShell(*cannon);
    } else {
        FireRay();
    }
}

// An index past the end falls back to the first weapon: with two weapons, a choice of 3 becomes 0.
// Null also stands for a vehicle without special weapons, so FireRequested then fires a ray.
SpecialWeaponSet* VehicleWeaponBehaviour::ChosenCannon(int chosenSet) {
    // The gunner may have made his choice in another vehicle, which has more weapons.
    const std::size_t index = chosenSet < std::ssize(TankWeapons) ? chosenSet : 0;
    return !TankWeapons.empty() && TankWeapons[index].IsCannon() ? &TankWeapons[index] : nullptr;
}

void VehicleWeaponBehaviour::FireRay() {
    if (isHeat || IsWithheld()) {
        return;
    }
    // Set before the check of the fire rate, so that a held trigger also counts between two shots.
    // At ten shots and 60 frames a second, the gun would otherwise cool in about five of six
    // frames. A withheld gun returns earlier and so goes on cooling.
    isTriggerHeld = true;
    if (Time::Now() < nextTimeToFire) {
        return;
    }
    nextTimeToFire = NextShotTime(nextTimeToFire, weaponAbilities.fireRate);
    pw->Call(VehicleCalls::Fire, Target::All);
}

bool VehicleWeaponBehaviour::IsWithheld() const {
    const bool hasCommander =
        vehicleBehaviour->SeatPoint(SoldierSeat::Commander) && vehicleBehaviour->IsSeatFull(SoldierSeat::Commander);
    // With the commander's seat empty or absent, a Remote gun fires whatever isOpenFire says.
    return System() == WeaponSystem::Remote && hasCommander && !isOpenFire;
}

void VehicleWeaponBehaviour::OpenFireRequested() {
    if (!vehicleBehaviour->IsExploded()) {
        // Sends the wanted state instead of a toggle, so that the receiver does not depend on its
        // own previous value.
        pw->Call(VehicleCalls::RPC_OpenFireState, Target::All, !isOpenFire);
    }
}

void VehicleWeaponBehaviour::RPC_OpenFireState(bool state, Online::MessageInfo info) {
    const Ref<Entity> seat = vehicleBehaviour->SeatPoint(SoldierSeat::Commander);
    const Ref<Player::PlayerBehaviour> commander = seat ? VehicleBehaviour::OccupantOf(*seat) : nullptr;
    // The call reaches all copies, but only the gun's owner acts on it, and only if the sender
    // owns the soldier in the commander's seat. The mirrors follow through ChangeOpenFireState.
    if (pw->IsMine() && commander && commander->onlinePlayer.pw->Owner() == info.sender) {
        isOpenFire = state;
    }
}

void VehicleWeaponBehaviour::WakeEnemies() const {
    if (const auto alertManager = GameController::Instance()->GetEntity().Get<AlertManagement>()) {
        // The noise is that of one fixed bullet type, for shells too, because TankGunFireSync also
        // calls this.
        alertManager->AlertNearby(vehicleBehaviour->GetEntity().Position(),
                                  GameValues::GetWeaponNoise(Item::BulletType::_7x62_51mm));
    }
}

void VehicleWeaponBehaviour::Fire() {
    WakeEnemies();
    ShakeWeapon();
    weaponEffects.muzzleEffect->Play();
    weaponEffects.bulletCasingEffect->Emit(1);
    DoFireSoundEffect();
    // The muzzle has to be turned before the strike, because its forward direction gives the
    // impulse. On a copy whose camera is off, it still points where the last shot went.
    StrikeTarget(UpdateFirePoint());
    // Mirrors receive the aim and the heat in the state stream. Adding them there as well would
    // count each shot twice.
    if (pw->IsMine()) {
        weaponRotar->WeaponIsFire();
        SetHeat(heatValue + weaponAbilities.HeatMultiplier);
    }
}

/// Turns the muzzles to what is under the crosshair. Straight ahead they would miss it, because the sight is beside
/// them.
std::optional<RaycastHit> VehicleWeaponBehaviour::UpdateFirePoint() {
    // A howitzer's muzzles keep their direction, and with no hit returned StrikeTarget does
    // nothing.
    if (System() == WeaponSystem::Artillery) {
        return std::nullopt;
    }
    const Entity& sight = weaponSettings.weaponCamera->GetEntity();
    const auto seen = Physics::Raycast({sight.Position(), sight.Forward()}, Infinity,
                                       {.layers = ShotLayers, .ignore = &vehicleBehaviour->GetEntity()});
    hitRange = seen ? glm::distance(GetEntity().Position(), seen->point) : 0;
    for (const Ref<Entity>& muzzle : {weaponSettings.raycastPoint, weaponSettings.cannonBarrelPoint}) {
        if (!muzzle) {
            continue;
        }
        // What the sight sees may lie behind the muzzle, and LookAt would then turn the muzzle
        // backwards. With the muzzle 2 m ahead of the sight and a hit at 1.5 m, the product is
        // -0.5, so the muzzle takes the rotation of the sight.
        const bool isAhead = seen && glm::dot(seen->point - muzzle->Position(), sight.Forward()) > 0;
        if (isAhead && seen->distance > WeaponRayDistance) {
            muzzle->LookAt(seen->point);
        } else {
            muzzle->SetRotation(sight.Rotation());
        }
    }
    return seen;
}

/// Lets the shot strike what the gunner sees. From the muzzle, which is lower, it would hit a post or a crest that he
/// sees past. On a mirror that does not show the gunner yet, the shot strikes nothing, because nobody could be
/// credited.
void VehicleWeaponBehaviour::StrikeTarget(const std::optional<RaycastHit>& seen) {
    const Ref<Player::PlayerBehaviour> gunner = vehicleBehaviour->OccupantOf(*seatTransform);
    if (!seen || !gunner) {
        return;
    }
    const Item::VehicleItem& abilities = *vehicleBehaviour->vehicleAbilities;
    const Harm harm =
        StrikeWith({.isMine = pw->IsMine(),
                    .damage = weaponAbilities.damage,
                    .reason = abilities.IsHelicopter() ? DamageReason::HelicopterWeapon : DamageReason::VehicleWeapon,
                    .weaponId = abilities.id,
                    .shooter = gunner->onlinePlayer.pw->Owner(),
                    .shooterView = gunner->onlinePlayer.pw->Id(),
                    .team = gunner->Team,
                    .origin = gunner->playerObject},
                   *seen, weaponSettings.raycastPoint->Forward() * ShotImpulse);
    gunner->ShowHitMarker(harm);
}

// ---- Heat

/// Takes over the heat of the owner's copy. If the gun is locked here, it unlocks as soon as the owner's copy does.
void VehicleWeaponBehaviour::ChangeHeatValue(float value) {
    // This can only clear the lock. SetHeat sets it, so a mirror locks and plays the sound when
    // the first full value arrives.
    isHeat = isHeat && value >= MaxHeat;
    SetHeat(value);
}

void VehicleWeaponBehaviour::SetHeat(float value) {
    heatValue = Clamp(value, 0, MaxHeat);
    // The test of isHeat lets a lock start only once. More heat at the limit neither extends
    // lockedUntil nor repeats the sound.
    if (heatValue >= MaxHeat && !isHeat) {
        isHeat = true;
        lockedUntil = Time::Now() + GameValues::HMG_HEAT_COOLDOWN_TIME;
        DoWeaponHeatSoundEffect();
    }
}

void VehicleWeaponBehaviour::UpdateHmgHeatValue() {
    // Reads and clears the flag even during a lock, so that an old hold cannot delay the cooling
    // afterwards.
    const bool isFiring = std::exchange(isTriggerHeld, false);
    // The heat stands still until lockedUntil, then drops just below the limit, and normal cooling
    // starts with the next update. If MaxHeat were 100, the gun would unlock at 98 and need about
    // 33 s to reach zero. A shot adding 2 or more would lock it again.
    if (isHeat && Time::Now() >= lockedUntil) {
        isHeat = false;
        heatValue *= HeatAfterLock;
    } else if (!isHeat && !isFiring) {
        heatValue = std::max(heatValue - CoolingRate * Time::Delta(), 0.0f);
    }
}

// ---- The sight

void VehicleWeaponBehaviour::OpticZoomRequested() {
    if (controlOn) {
        // With three steps, a request at step 2 gives (2 + 1) % 3 = 0, the first again. The list
        // needs at least one entry, or this divides by zero.
        ChangeOpticZoomValue((opticZoomIndex + 1) % static_cast<int>(weaponAbilities.zoomFOV.size()));
    }
}

void VehicleWeaponBehaviour::ChangeOpticZoomValue(int value) {
    // The value may come from the state stream, so it is forced into the list: 7 with three steps
    // becomes 2.
    const int step = std::clamp(value, 0, static_cast<int>(weaponAbilities.zoomFOV.size()) - 1);
    // A repeated step does nothing, so a stream that brings the same step again causes no sound.
    if (std::exchange(opticZoomIndex, step) != step) {
        weaponSettings.weaponCamera->fieldOfView = weaponAbilities.zoomFOV[step];
        if (controlOn) {
            PlayOneShotAt(GetEntity().Position(), weaponAudio.ZoomSound);
        }
    }
}

// ---- What is seen and heard

/// Moves the barrel for a shot. A shot that comes before the barrel is back adds nothing.
void VehicleWeaponBehaviour::ShakeWeapon() {
    constexpr float ShakeSeconds = 0.1f;
    constexpr float ShakeDegrees = 1.5f;
    // The order of the tests matters: the second one sets the flag. A main gun has to return
    // before that, because no tween would clear it again.
    if (System() == WeaponSystem::TankMainGun || std::exchange(shake, true)) {
        return;
    }
    Entity& barrel = *weaponRotar->weaponRecoilPart;
    const auto settle = [this] { shake = false; };
    switch (weaponAbilities.recoilType) {
        case WeaponRecoilType::LessVibration:
            TweenShakeRotation(barrel, ShakeSeconds, ShakeDegrees, 120).OnComplete(settle);
            break;
        // Back and forward take 0.1 s each, so a shot within 0.2 s of this one moves nothing.
        case WeaponRecoilType::_25mmRecoil: weaponRotar->Recoil(0.133f, 0.1f, 0.1f).OnComplete(settle); break;
        case WeaponRecoilType::_50calRecoil:
            TweenShakeRotation(barrel, ShakeSeconds, ShakeDegrees, 50);
            weaponRotar->Recoil(0.035f, 0.015f, 0.01f).OnComplete(settle);
            break;
    }
}

bool VehicleWeaponBehaviour::IsHeardFromWithin() const {
    const Ref<Player::PlayerBehaviour> soldier = GameController::Instance()->LocalPlayerBehaviour();
    // Both cases return controlOn: true for the one who operates the gun, and false if there is no
    // local soldier who could sit inside.
    if (controlOn || !soldier) {
        return controlOn;
    }
    const SoldierSeat& seat = SoldierSeat::Of(*soldier);
    return seat.CurrentVehicleBehaviour() == vehicleBehaviour && seat.VehicleInteriorViewActive();
}

void VehicleWeaponBehaviour::DoFireSoundEffect() {
    const Vec3 position = GetEntity().Position();
    const AudioSettings& outside = IsNearLocalSoldier(position) ? weaponAudio.Fire3P : weaponAudio.FireDistant;
    if (const auto shot = report.Play(position, IsHeardFromWithin() ? weaponAudio.Fire1P : outside)) {
        shot->GetEntity().SetParent(GetEntity());  // Otherwise a helicopter would leave the sound behind.
    }
}

void VehicleWeaponBehaviour::DoWeaponHeatSoundEffect() {
    constexpr float OutsideVolume = 0.5f;
    // Works on a copy, because halving the volume in weaponAudio itself would make each further
    // sound quieter.
    AudioSettings hiss = weaponAudio.HeatSound;
    if (!controlOn) {
        hiss.volume *= OutsideVolume;
        hiss.spatialBlend = 1;
    }
    PlayOneShotAt(GetEntity().Position(), hiss);
}

}  // namespace Kestrum::Morvask2::Vehicle
