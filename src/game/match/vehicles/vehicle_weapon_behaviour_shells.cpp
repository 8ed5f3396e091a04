// Main guns and howitzers: shells, their loading, and where they will land.

#include <fmt/format.h>

#include "engine/physics/physics.h"
#include "engine/render/camera.h"
#include "engine/render/particles.h"
#include "engine/scene/scene.h"
#include "game/match/combat/shot_layers.h"
#include "game/match/ordnance/projectiles.h"
#include "game/match/soldier/game_controller.h"
#include "game/match/vehicles/ground_dust.h"
#include "game/match/vehicles/vehicle_behaviour.h"
#include "game/match/vehicles/vehicle_calls.h"
#include "game/match/vehicles/vehicle_weapon_behaviour.h"
#include "game/match/vehicles/vehicle_weapon_rotar.h"
#include "rules/catalogue.h"

namespace Kestrum::Morvask2::Vehicle {

using GameManagement::GameController;

void VehicleWeaponBehaviour::FireShell(SpecialWeaponSet& set) {
    if (set.currentAmmoInMag > 0) {
        --set.currentAmmoInMag;
        UpdateFirePoint();
        const Pose start = ShellStart();
        pw->Call(VehicleCalls::TankGunFireSync, Online::Target::All, GameController::Instance()->GetMyViewId(),
                 start.position, start.rotation);
    }
}

void VehicleWeaponBehaviour::TankGunFireSync(int ownerId, Vec3 position, Quat rotation, Online::MessageInfo info) {
    if (TankWeapons.empty() || !vehicleBehaviour->MayHaveFired(ownerId, position, info)) {
        return;
    }
    const SpecialWeaponSet& set = TankWeapons.front();
    const Entity& barrel = *weaponSettings.cannonBarrelPoint;
    RigidBody& body = *vehicleBehaviour->compoments.body;
    const Ref<Ballistic::Projectile> shell =
        Instantiate(set.ProjectilePrefab, position, rotation).Get<Ballistic::Projectile>();
    shell->shooter = {ownerId, static_cast<std::uint8_t>(vehicleBehaviour->vehicleAbilities->id),
                      ExplosionReason::Tank};
    shell->body->ignoredBody = body;
    shell->StartTracerAt(barrel.Position());
    body.AddForceAt(-barrel.Forward() * set.abilities.rackRecoilForce, weaponRotar->cradle->Position(),
                    ForceMode::Impulse);

    Instantiate(set.muzzleEffect, barrel.Position(), barrel.Rotation());
    RaiseDust(set);
    weaponRotar->Recoil(0.5f, 0.1f, 0.3f);
    DoFireSound();
    WakeEnemies();
}

/// Raises dust from the ground below the vehicle, where that is dry and soft.
void VehicleWeaponBehaviour::RaiseDust(const SpecialWeaponSet& set) const {
    const Entity& hull = vehicleBehaviour->GetEntity();
    const auto ground =
        Physics::Raycast({hull.Position() + Axis::Up, -Axis::Up}, 2, {.layers = SceneryLayers, .ignore = &hull});
    if (!ground || GroundWater::Find().At(ground->point) > GroundWater::Damp) {
        return;
    }
    if (const GroundDust dust = GroundDust::At(*ground->collider, ground->point); dust.amount > 0) {
        const Entity& cloud =
            Instantiate(set.groundEffect, ground->point, FromToRotation(Axis::Forward, ground->normal));
        dust.Tint(cloud.Get<ParticleSystem>()->settings);
    }
}

/// A howitzer's shell leaves the muzzle. A main gun's shell starts beside the muzzle, on the gunner's line of sight:
/// from the muzzle, which is lower, it would hit a post or a crest that he sees past. If the long barrel reaches into a
/// wall, the shell starts before the wall.
Pose VehicleWeaponBehaviour::ShellStart() const {
    const Vec3 breech = weaponRotar->cradle->Position();
    const Entity& barrel = *weaponSettings.cannonBarrelPoint;
    const auto strikes = [&](Vec3 from, Vec3 to, LayerMask layers) {
        return Physics::Raycast({from, to - from}, glm::distance(from, to),
                                {.layers = layers, .ignore = &vehicleBehaviour->GetEntity()});
    };
    if (const auto wall = strikes(breech, barrel.Position(), SceneryLayers)) {
        return {Lerp(wall->point, breech, 0.1f), barrel.Rotation()};
    }
    const Entity& sight = weaponSettings.weaponCamera->GetEntity();
    const Vec3 beside =
        sight.Position() + sight.Forward() * glm::dot(barrel.Position() - sight.Position(), sight.Forward());
    if (System() == WeaponSystem::Artillery || strikes(sight.Position(), beside, ShotLayers)) {
        return {barrel.Position(), barrel.Rotation()};
    }
    return {beside, sight.Rotation()};
}

/// A client that gets control of the gun starts the loading anew. Otherwise the gun would stay empty if its gunner left
/// the room.
void VehicleWeaponBehaviour::UpdateReload() {
    const auto empty = std::ranges::find_if(TankWeapons, &SpecialWeaponSet::NeedsReload);
    if (!pw->IsMine() || empty == TankWeapons.end()) {
        loadedAt.reset();
    } else if (!loadedAt) {
        loadedAt = Time::Now() + empty->abilities.reloadTime;
    } else if (Time::Now() >= *loadedAt) {
        empty->LoadNext();
        loadedAt.reset();
    }
}

void VehicleWeaponBehaviour::UpdateProjectileTarget() {
    if (System() != WeaponSystem::Artillery) {
        return;
    }
    if (!controlOn) {
        if (const Ref<Entity> marker = std::exchange(projectileTarget, nullptr)) {
            marker->Destroy();
        }
        return;
    }
    const SpecialWeaponSet& set = TankWeapons.front();
    if (!projectileTarget) {
        projectileTarget = Instantiate(set.MinimapMarker, {.parent = GetEntity()}).SetName("Projectile Target");
    }
    projectileTarget->SetActive(set.currentAmmoInMag > 0);
    const Pose start = ShellStart();
    projectileTarget->SetPose(Ballistic::PredictImpact(set.abilities.shell, start.position,
                                                       start.rotation * Axis::Forward, vehicleBehaviour->GetEntity()),
                              Quat());
}

std::string VehicleWeaponBehaviour::GetProjectileMeterAndCoordinate() const {
    if (!projectileTarget) {
        return "∞";
    }
    const Vec3 point = glm::round(projectileTarget->Position() * 100.0f) / 100.0f + 0.0f;  // never "-0.00"
    return fmt::format("{:.2f}m\n<size=16>X: {:.2f}, Y: {:.2f}, Z: {:.2f}</size>",
                       glm::distance(GetEntity().Position(), point), point.x, point.y, point.z);
}

/// Plays the sound of a shot and, a moment later, that of the breech, which only the gunner hears.
void VehicleWeaponBehaviour::DoFireSound() {
    constexpr float ReloadDelay = 1.5f;  // s
    PlayOneShotAt(GetEntity().Position(), IsHeardFromWithin() ? weaponAudio.Cannon1P : weaponAudio.Cannon3P);
    After(ReloadDelay, [this] {
        if (controlOn) {
            PlayOneShotAt(GetEntity().Position(), weaponAudio.ReloadSound);
        }
    });
}

}  // namespace Kestrum::Morvask2::Vehicle
