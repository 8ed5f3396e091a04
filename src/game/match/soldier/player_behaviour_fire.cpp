#include <algorithm>
#include <vector>

#include "engine/animation/solvers.h"
#include "engine/physics/physics.h"
#include "engine/render/camera.h"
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
constexpr float CloseQuarters = 2;         ///< m; a foe so near stands beside the barrel, which points past him
constexpr float ShoulderWidth = 0.25f;     ///< m, from the spine
constexpr float EyeHeight = 0.12f;         ///< m, above the neck
constexpr float TargetDepth = 0.3f;        ///< m; what is struck so little before a target belongs to it
constexpr float ObstacleDepth = 2;         ///< m; a wall that he faces at an angle is no obstacle
constexpr double HitMarkerSeconds = 0.2;
constexpr Color HeadshotColor{1, 0, 0, 1};

/// From the eye through the crosshair.
struct SightLine {
    Vec3 eye;
    Vec3 ahead;
    std::optional<RaycastHit> seen;
    bool isTarget = false;  ///< Shots go to what is seen, and not just ahead.

    Vec3 WayFrom(Vec3 place) const { return isTarget ? Normalized(seen->point - place) : ahead; }
    /// Whether a shot ends there more than `depth` before what is seen.
    bool IsBefore(const std::optional<RaycastHit>& hit, float depth) const {
        return hit && glm::dot(hit->point - eye, ahead) + depth < (seen ? seen->distance : Infinity);
    }
};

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
    CastShot();
    weapon->ShowShot();
}

struct PlayerBehaviour::ShotPath {
    Vec3 direction;
    std::optional<RaycastHit> hit;
    bool isObstructed = false;  ///< It ends well before what lies under the crosshair.
};

/// From the weapon to what lies under the crosshair, which the barrel alone would miss by the camera's offset.
PlayerBehaviour::ShotPath PlayerBehaviour::FindShotPath() const {
    const auto cast = [this](Vec3 from, Vec3 direction, float distance) {
        return Physics::Raycast({from, direction}, distance, {.layers = ShotLayers, .ignore = &GetEntity()});
    };
    const PlayerWeapon& weapon = *CurrentWeaponBehaviour();
    const Vec3 muzzle = weapon.firePoint->Position();
    const bool isAimed = aiming || IsAimingOther;
    const Entity& crosshair = *playerCompoments.cameraRaycastPosition;
    SightLine sight{.eye = crosshair.Position(), .ahead = crosshair.Forward()};
    sight.seen = cast(sight.eye, sight.ahead, Infinity);
    if (IsFoeAtHand(sight.seen, muzzle.y)) {
        return {sight.ahead, sight.seen};  // From a muzzle beside him, the way to him would be across the barrel.
    }
    sight.isTarget = sight.seen && (sight.seen->distance > WeaponRayDistance || isAimed) &&
                     glm::dot(sight.seen->point - muzzle, sight.ahead) > 0;

    const Vec3 direction = sight.WayFrom(muzzle);
    // The ray begins beside the body, or a barrel that pokes through a wall or an enemy would shoot past it.
    const float weaponLength = std::max(glm::dot(muzzle - spineTarget->Position(), direction), 0.0f);
    const float range = weapon.abilities->range + weaponLength;
    const Vec3 stock = muzzle - direction * weaponLength;
    const std::optional<RaycastHit> straight = cast(stock, direction, range);
    const auto reachesTarget = [&](const std::optional<RaycastHit>& hit) {
        return !sight.IsBefore(hit, TargetDepth) || IsFoe(hit->GetEntity());
    };
    if (reachesTarget(straight)) {
        return {direction, straight};
    }
    for (const Vec3& stance : isAimed ? std::vector{sight.eye} : StancesBesideCover(stock.y)) {
        if (const auto hit = cast(stance, sight.WayFrom(stance), range); reachesTarget(hit)) {
            return {direction, hit};
        }
    }
    return {direction, straight, sight.IsBefore(straight, ObstacleDepth)};
}

/// Somebody whom he can strike where he sees him, wherever the barrel reaches.
bool PlayerBehaviour::IsFoeAtHand(const std::optional<RaycastHit>& seen, float weaponHeight) const {
    if (!seen || seen->distance > CloseQuarters || !IsFoe(seen->GetEntity())) {
        return false;
    }
    return std::ranges::any_of(StancesBesideCover(weaponHeight), [&](Vec3 stance) {
        const Vec3 way = seen->point - stance;
        return !Physics::Raycast({stance, way}, glm::length(way), {.layers = SceneryLayers});
    });
}

/// A shot that strikes one has found its target, though the crosshair may lie beside him.
bool PlayerBehaviour::IsFoe(Entity& zone) const {
    const Ref<PlayerBehaviour> soldier = zone.Root().Get<PlayerBehaviour>();
    return soldier ? soldier->Team != Team : zone.Layer() == GameLayers::ENEMY;
}

/// Beside a trunk or an edge he brings the weapon to where he sees past it. That is never outside his own outline: whom
/// he can shoot can shoot him. Another player must also see who shoots him, so that in a deathmatch only the eyes
/// count.
std::vector<Vec3> PlayerBehaviour::StancesBesideCover(float weaponHeight) const {
    const Vec3 eyes = playerBody.headCollider->GetEntity().Position() + Axis::Up * EyeHeight;
    if (currentPlayerGameMode == GameValues::GameMode::TDM) {
        return {eyes};
    }
    const Vec3 spine = spineTarget->Position();
    const Vec3 chest(spine.x, weaponHeight, spine.z);
    const Vec3 shoulder = playerCompoments.cameraRaycastPosition->Right() * ShoulderWidth;
    return {chest + shoulder, eyes, chest - shoulder};
}

std::optional<Vec3> PlayerBehaviour::ShotObstacle() const {
    if (!CurrentWeaponBehaviour()) {
        return std::nullopt;
    }
    const ShotPath path = FindShotPath();
    if (!path.isObstructed) {
        return std::nullopt;
    }
    // Close to a wall at an angle, the line of sight begins beyond it, and what he looks at is that wall.
    const Vec3 camera = currentActiveCamera->GetEntity().Position();
    const Vec3 toSight = playerCompoments.cameraRaycastPosition->Position() - camera;
    const bool facesWall =
        Physics::Raycast({camera, toSight}, glm::length(toSight), {.layers = SceneryLayers}).has_value();
    return facesWall ? std::nullopt : std::optional(path.hit->point);
}

void PlayerBehaviour::CastShot() {
    const PlayerWeapon& weapon = *CurrentWeaponBehaviour();
    const ShotPath path = FindShotPath();
    weapon.firePoint->SetRotation(LookRotation(path.direction));
    if (!path.hit) {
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
                             *path.hit, path.direction * ShotImpulse));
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
