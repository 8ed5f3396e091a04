/*
 * Fires an enemy's weapons and keeps count of its ammunition. In each frame the owner's copy tests
 * whether a bullet or a rocket may go, takes it from its own count and sends a remote call.
 * ShotNow and FireRPG then carry out the shot on every copy that gets the call, the owner's
 * included, and mirrors take the round from their count there. A finished reload refills the local
 * copy, and the owner passes the refill on to the others.
 */
#include "engine/physics/physics.h"
#include "engine/scene/scene.h"
#include "game/match/combat/bullet_decals.h"
#include "game/match/combat/cadence.h"
#include "game/match/enemies/enemy_animation.h"
#include "game/match/enemies/enemy_behaviour.h"
#include "game/match/enemies/enemy_calls.h"
#include "game/match/enemies/enemy_weapon.h"
#include "game/match/enemies/state_controller.h"
#include "game/match/ordnance/projectiles.h"

namespace Kestrum::Morvask2::EnemyAI {

void StateController::CheckShotState() {
    const bool ready = doShot && enemyAnimation->IsAimSteady() && IsFinite(personalTarget);
    if (!ready || reloading || bullets <= 0 || Time::Now() < nextTimeToFire) {
        return;
    }
    nextTimeToFire = NextShotTime(nextTimeToFire, enemyBehaviour->CurrentWeapon().weaponAbilities.rateOfFire);
    // The owner pays for the bullet here, and ShotNow takes one only on mirrors. Counting in both
    // places would cost the owner two bullets a shot.
    --bullets;
    ++variables.currentShots;
    CastShot();
    AlertComrades();
}

void StateController::CastShot() {
    const Enemy::EnemyWeapon& weapon = enemyBehaviour->CurrentWeapon();
    // The vector keeps its full length, because ShotNow adds it to the muzzle to get the point
    // aimed at. The random offset is rolled once and sent, so that all copies use the same one.
    enemyBehaviour->view->Call(EnemyCalls::ShotNow, Online::Target::All, personalTarget - weapon.FirePoint->Position(),
                               RandomImprecision());
}

Vec3 StateController::RandomImprecision() const {
    // The offset is added to a unit direction, so the error grows with distance. At a rate of
    // 0.05, a shot straight ahead over 20 m strays by up to 1 m sideways and 1 m up or down.
    const float error = Class().shotErrorRate;
    const float sideways = Dice().Float(-error, error);
    const float upwards = Dice().Float(-error, error);
    return GetEntity().Right() * sideways + GetEntity().Up() * upwards;
}

std::optional<RaycastHit> StateController::TraceShot(Vec3 shotDirection, Vec3 imprecision) const {
    const Vec3 muzzle = enemyBehaviour->CurrentWeapon().FirePoint->Position();
    const QueryFilter targets{.layers = General().shotMask};
    // A ray from a muzzle inside a soldier or a vehicle would miss them. So the way to the muzzle is checked first.
    const Vec3 barrel = Flat(muzzle - Position());
    auto touched = Physics::Raycast({muzzle - barrel, barrel}, glm::length(barrel), targets);
    // Only something vulnerable ends the search here. Anything else touched on the way to the
    // muzzle is ignored, and the ray from the muzzle decides.
    if (touched && Vulnerable::Of(touched->GetEntity())) {
        return touched;
    }
    return Physics::Raycast({muzzle, Normalized(shotDirection) + imprecision}, Class().shotDistance, targets);
}

void StateController::ShotNow(Vec3 shotDirection, Vec3 imprecision) {
    // The call can arrive before this copy has started its AI or has weapons, and its numbers come
    // from the network. A rejected call costs a mirror no bullet.
    if (!IsActive() || !enemyBehaviour->HasWeapons() || !IsFinite(shotDirection) || !IsFinite(imprecision)) {
        return;
    }
    if (!IsMine()) {
        // An enemy that another client controls counts its shots here too, to show the reload of an empty magazine.
        bullets = std::max(bullets - 1, 0);
    }
    // Each copy traces the shot against its own scene, so the same call may hit on one client and
    // miss on another.
    if (const std::optional<RaycastHit> hit = TraceShot(shotDirection, imprecision)) {
        const BulletDecals& decals = *BulletDecals::Instance();
        if (const Ref<Vulnerable> victim = Vulnerable::Of(hit->GetEntity())) {
            decals.InstantiateStaticDecals(*hit, victim->BulletMark());
            victim->TakeEnemyBullet(enemyBehaviour->CurrentWeapon().Damage(), hit->GetEntity(), GetEntity());
        } else {
            decals.InstantiateDynamicDecals(*hit);
        }
    }
    Enemy::EnemyWeapon& weapon = enemyBehaviour->CurrentWeapon();
    weapon.PlayShot(weapon.FirePoint->Position() + shotDirection);
}

void StateController::CheckRocketFire() {
    const Enemy::EnemyWeapon& weapon = enemyBehaviour->CurrentWeapon();
    // No firing interval is tested here; the count is the limit. With one rocket loaded, the first
    // launch leaves 0, and nothing more goes until RefreshAmmo.
    if (doFireRocket && rocket > 0 && weapon.weaponAbilities.weaponType == Item::WeaponType::RocketLauncher &&
        enemyAnimation->IsLauncherShouldered() && enemyAnimation->IsAimSteady()) {
        --rocket;
        CastFireRocket();
        AlertComrades();
    }
}

void StateController::CastFireRocket() {
    const Entity& firePoint = *enemyBehaviour->CurrentWeapon().FirePoint;
    // The launcher's pose is sent along, so the rocket starts from the same place on each copy,
    // even where the animation differs.
    enemyBehaviour->view->Call(EnemyCalls::FireRPG, Online::Target::AllViaServer, firePoint.Position(),
                               firePoint.Rotation());
}

void StateController::FireRPG(Vec3 position, Quat rotation) {
    if (!IsActive() || !enemyBehaviour->HasWeapons() || !IsFinite(position) || !IsFinite(rotation)) {
        return;
    }
    if (!IsMine()) {
        rocket = std::max(rocket - 1, 0);
    }
    // Each copy notes the time when the call arrives, by its own clock, and not when the owner
    // fired.
    variables.lastFireRocketTime = Time::Now();
    Instantiate(enemyBehaviour->rocketPrefab, position, rotation).Get<Ballistic::Rocket>()->InitRocket();
    enemyBehaviour->AntiTankWeapon->PlayShot(personalTarget);
    enemyBehaviour->fakeRocket->SetActive(false);
}

void StateController::EndReloadWeapon() {
    RefreshAmmo();
    if (IsMine()) {
        enemyBehaviour->view->Call(EnemyCalls::RefreshAmmo, Online::Target::Others);
    }
}

void StateController::RefreshAmmo() {
    reloading = false;
    // The counts are set and not added to, so a mirror that is refilled both by its own reload and
    // by the owner's call cannot exceed a full magazine. Without an anti-tank weapon
    // `maxRocketCap` is 0, and `rocket` stays 0.
    bullets = magBullets;
    rocket = maxRocketCap;
    if (enemyBehaviour->fakeRocket) {
        enemyBehaviour->fakeRocket->SetActive(true);
    }
}

}  // namespace Kestrum::Morvask2::EnemyAI
