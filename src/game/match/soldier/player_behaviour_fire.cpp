#include "engine/animation/solvers.h"
#include "engine/physics/physics.h"
#include "engine/scene/scene.h"
#include "engine/ui/image.h"
#include "game/match/combat/alert_management.h"
#include "game/match/combat/bullet_strike.h"
#include "game/match/combat/cadence.h"
#include "game/match/combat/shot_layers.h"
#include "game/match/soldier/character_sounds.h"
#include "game/match/soldier/game_controller.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/match/soldier/player_weapon.h"
#include "game/match/soldier/soldier_calls.h"
#include "game/match/soldier/weapon/recoil_fps.h"
#include "game/services/settings/options_manager.h"

namespace Kestrum::Morvask2::Player {

using Online::Target;
using Weapon::PlayerWeapon;

namespace {

constexpr float SilencedNoiseShare = 0.05f;
constexpr float SniperBonus = 2;           ///< On the damage to enemies.
constexpr float ShotImpulse = 100;         ///< N s
constexpr float WeaponRayDistance = 1.1f;  ///< m; from the hip, a nearer point does not turn the muzzle
constexpr double HitMarkerSeconds = 0.2;
constexpr Color HeadshotColor{1, 0, 0, 1};

}  // namespace

void PlayerBehaviour::FireRequested() {
    if (!IsFreeToAct() || IsUnarmedMode() || reloading || IsSwapingWeapon()) {
        return;
    }
    triggerFrame = Time::Frame();
    firesAfterRun = running;
    if (running || Time::Now() < nextTimeToFire) {
        return;
    }
    const PlayerWeapon& weapon = *CurrentWeaponBehaviour();
    nextTimeToFire = NextShotTime(nextTimeToFire, weapon.abilities->rateOfFire);
    if (weapon.CanShoot()) {
        WeaponFire();
    } else {
        onlinePlayer.pw->Call(SoldierCalls::PlayerEmptyWeaponFire, Target::All);
    }
}

void PlayerBehaviour::WeaponFire() {
    CurrentWeaponBehaviour()->FireAction();
    onlinePlayer.pw->Call(SoldierCalls::PlayerFireMethod, Target::All);
    ReloadIfEmpty();
}

void PlayerBehaviour::PlayerEmptyWeaponFire() {
    playerAudio.characterSound->DoEmptyFireAudio();
}

void PlayerBehaviour::PlayerFireMethod() {
    const Ref<PlayerWeapon> weapon = CurrentWeaponBehaviour();
    if (!weapon) {
        return;
    }
    if (const auto alertManager = gameController->GetEntity().Get<AlertManagement>()) {
        const float noise = GameValues::GetWeaponNoise(weapon->abilities->bullet);
        alertManager->AlertNearby(playerObject->Position(), weapon->Slincer() ? noise * SilencedNoiseShare : noise);
    }
    if (IsMine()) {
        PlayerFire.Call();
    }
    if (!aiming) {
        playerCompoments.recoil->Fire(weapon->abilities->TpsRecoilSettings.recoilMagnitude);
    } else if (!weapon->IsSniperRifle()) {
        weapon->fpsRecoil->Fire();
    }
    UpdateFirePoint();
    CastShot();
    weapon->ShowShot();
}

/// Turns the muzzle to what lies under the crosshair, which the barrel alone would miss by the camera's offset.
void PlayerBehaviour::UpdateFirePoint() {
    Entity& muzzle = *CurrentWeaponBehaviour()->firePoint;
    const Entity& sight = *playerCompoments.cameraRaycastPosition;
    const Ray lineOfSight{sight.Position(), sight.Forward()};
    const auto seen = Physics::Raycast(lineOfSight, Infinity, {.layers = ShotLayers, .ignore = &GetEntity()});
    const bool isFarEnough = seen && (seen->distance > WeaponRayDistance || aiming || IsAimingOther);
    if (isFarEnough && glm::dot(seen->point - muzzle.Position(), lineOfSight.direction) > 0) {
        muzzle.LookAt(seen->point);
    } else {
        muzzle.SetRotation(sight.Rotation());
    }
}

void PlayerBehaviour::CastShot() {
    const PlayerWeapon& weapon = *CurrentWeaponBehaviour();
    // The ray begins beside the body, or a barrel that pokes through a wall or an enemy would shoot past it.
    const Vec3 direction = weapon.firePoint->Forward();
    const float weaponLength =
        std::max(glm::dot(weapon.firePoint->Position() - spineTarget->Position(), direction), 0.0f);
    const std::optional<RaycastHit> hit =
        Physics::Raycast({weapon.firePoint->Position() - direction * weaponLength, direction},
                         weapon.abilities->range + weaponLength, {.layers = ShotLayers, .ignore = &GetEntity()});
    if (!hit) {
        return;
    }
    ShowHitMarker(StrikeWith({.isMine = IsMine(),
                              .damage = weapon.Damage(),
                              .enemyFactor = weapon.IsSniperRifle() ? SniperBonus : 1,
                              .weaponId = weapon.abilities->id,
                              .shooter = onlinePlayer.pw->Owner(),
                              .shooterView = onlinePlayer.pw->Id(),
                              .team = Team,
                              .origin = playerObject},
                             *hit, direction * ShotImpulse));
}

void PlayerBehaviour::ShowHitMarker(Harm harm) {
    if (harm == Harm::None || Options::OptionsManager::Instance()->optionsData.HitMarker != 1) {
        return;
    }
    playerCompoments.HitMarker->SetColor(harm == Harm::Headshot ? HeadshotColor : Colors::White);
    playerCompoments.HitMarker->GetEntity().SetActive(true);
    playerAudio.characterSound->PlayHitMarkerAudio();
    hitMarkerTimer.Stop();
    hitMarkerTimer = After(HitMarkerSeconds, [this] { HideHitMarker(); });
}

void PlayerBehaviour::HideHitMarker() {
    playerCompoments.HitMarker->GetEntity().SetActive(false);
}

}  // namespace Kestrum::Morvask2::Player
