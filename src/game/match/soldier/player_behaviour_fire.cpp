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
constexpr float SniperBonus = 2;           ///< Multiplies the damage to enemies.
constexpr float ShotImpulse = 100;         ///< N s
constexpr float WeaponRayDistance = 1.1f;  ///< m; at anything nearer, a shot from the hip goes straight ahead
constexpr float CloseQuarters = 2;         ///< m; a foe so near stands beside the barrel, which points past him
constexpr float ShoulderWidth = 0.25f;     ///< m, from the spine
constexpr float EyeHeight = 0.12f;         ///< m, above the neck
constexpr float TargetDepth = 0.3f;        ///< m; a hit this close to the target counts as a hit on it
/// m. A shot that ends nearer to its target than this is not obstructed: it may strike the same wall at an angle.
constexpr float ObstacleDepth = 2;
constexpr double HitMarkerSeconds = 0.2;
constexpr Color HeadshotColor{1, 0, 0, 1};

/// The line of sight, from the eye through the crosshair.
struct SightLine {
    Vec3 eye;
    Vec3 ahead;
    std::optional<RaycastHit> seen;
    bool isTarget = false;  ///< Shots go to the `seen` point, and not just ahead.

    Vec3 WayFrom(Vec3 place) const { return isTarget ? Normalized(seen->point - place) : ahead; }
    /// Whether `hit` is nearer than the seen point by more than `depth`.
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
    bool isObstructed = false;  ///< The shot ends well before the point under the crosshair.
};

/// Returns the path of a shot from the weapon to what is under the crosshair. A shot straight ahead would miss that,
/// because the camera is beside the barrel.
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
        return {sight.ahead, sight.seen};  // The muzzle is beside the foe, and a shot from there would go sideways.
    }
    sight.isTarget = sight.seen && (sight.seen->distance > WeaponRayDistance || isAimed) &&
                     glm::dot(sight.seen->point - muzzle, sight.ahead) > 0;

    const Vec3 direction = sight.WayFrom(muzzle);
    // The ray begins beside the body. From the muzzle it would miss a wall or an enemy that the barrel pokes through.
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

/// Whether a foe is under the crosshair and so near that a shot hits him wherever the barrel points.
bool PlayerBehaviour::IsFoeAtHand(const std::optional<RaycastHit>& seen, float weaponHeight) const {
    if (!seen || seen->distance > CloseQuarters || !IsFoe(seen->GetEntity())) {
        return false;
    }
    return std::ranges::any_of(StancesBesideCover(weaponHeight), [&](Vec3 stance) {
        const Vec3 way = seen->point - stance;
        return !Physics::Raycast({stance, way}, glm::length(way), {.layers = SceneryLayers});
    });
}

/// Whether a hit zone belongs to an enemy or to a soldier of another team. A shot that strikes one has found its
/// target, even if the crosshair is beside him.
bool PlayerBehaviour::IsFoe(Entity& zone) const {
    const Ref<PlayerBehaviour> soldier = zone.Root().Get<PlayerBehaviour>();
    return soldier ? soldier->Team != Team : zone.Layer() == GameLayers::ENEMY;
}

/// Returns the places from which a soldier behind a tree or an edge can shoot past it: his eyes and shoulders, so that
/// his victim can hit him, too. In a deathmatch only the eyes count, because the victim must be able to see who shoots
/// him.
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
    // The line of sight begins beside the soldier, which may be behind a wall. The player sees such a wall, so it is
    // not reported as an obstacle.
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
