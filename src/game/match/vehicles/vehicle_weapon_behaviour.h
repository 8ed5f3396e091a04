#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/audio/audio_source.h"
#include "engine/scene/component.h"
#include "game/match/soldier/shot_report.h"
#include "game/match/vehicles/vehicle_records.h"
#include "game/match/vehicles/vehicle_weapon_abilities.h"
#include "online/replication/network_view.h"
#include "rules/game_values.h"

namespace Engine {
class Camera;
class ParticleSystem;
struct RaycastHit;
}  // namespace Engine

namespace Kestrum::Morvask2::Player {
class PlayerBehaviour;
}

namespace Kestrum::Morvask2::Vehicle {

class VehicleBehaviour;
class VehicleWeaponRotar;

struct VehicleWeaponSettings {
    Ref<Camera> weaponCamera;  ///< Its entity is active only while the local player looks through it.
    // At the muzzles. +z is the direction of the shot.
    Ref<Entity> raycastPoint;       ///< of a machine gun
    Ref<Entity> cannonBarrelPoint;  ///< of a gun that fires shells; otherwise empty
    VehicleIK grips;                ///< Where the gunner's hands are.
};

struct VehicleWeaponEffects {
    Ref<ParticleSystem> muzzleEffect;
    Ref<ParticleSystem> bulletCasingEffect;
};

/// The 1P sounds are for the gunner and for others inside the cabin.
struct VehicleWeaponAudio {
    AudioSettings Fire1P;
    AudioSettings Fire3P;
    AudioSettings FireDistant;
    AudioSettings Cannon1P;
    AudioSettings Cannon3P;
    AudioSettings ZoomSound;
    AudioSettings HeatSound;
    AudioSettings ReloadSound;
};

/// A mounted gun, on an entity below its vehicle. It has a network view of its own, and the player who takes its seat
/// gets control of that. His copy decides on every shot; all others play it.
///
/// Machine guns never run out of ammunition, but run hot. A main gun and a howitzer fire one shell at a time, which
/// every copy creates and lets fly. That part is in vehicle_weapon_behaviour_shells.cpp.
class VehicleWeaponBehaviour final : public Component {
public:
    static constexpr float MaxHeat = GameValues::HMG_HEAT_VALUE;

    // ---- Set by content
    VehicleWeaponAbilities weaponAbilities;
    Ref<VehicleBehaviour> vehicleBehaviour;
    Ref<Online::NetworkView> pw;
    Ref<VehicleWeaponRotar> weaponRotar;
    Ref<Entity> seatTransform;  ///< Its only child is the gunner's body.
    std::string weaponAnim;     ///< The animator state of the gunner.
    std::string fallenAnim;     ///< The animator state of a dead gunner; if empty, he looks like a dead passenger.
    VehicleWeaponSettings weaponSettings;
    VehicleWeaponEffects weaponEffects;
    VehicleWeaponAudio weaponAudio;
    std::vector<SpecialWeaponSet> TankWeapons;  ///< The gunner chooses one of these. The first one fires the shells.

    bool controlOn = false;  ///< The local soldier operates it.

    WeaponSystem System() const { return weaponAbilities.weaponSystem; }
    bool IsOpenFire() const { return isOpenFire; }
    /// Whether the gun may not fire, because there is a commander who has not released it.
    bool IsWithheld() const;
    bool IsHeat() const { return isHeat; }  ///< The gun has locked, and cools down.
    float HeatValue() const { return heatValue; }
    int OpticZoomIndex() const { return opticZoomIndex; }
    /// The metres to what the local gunner aims at; 0 for the sky.
    float HitRange() const { return hitRange; }
    /// Returns the distance and the coordinates of the place where the next shell will land.
    std::string GetProjectileMeterAndCoordinate() const;
    /// Returns the cannon if that is the chosen one of `TankWeapons`, or null for the machine gun beside it.
    SpecialWeaponSet* ChosenCannon(int chosenSet);

    // ---- The gunner's requests
    /// Called in every frame in which the trigger is held. `chosenSet` is an index into `TankWeapons`.
    void FireRequested(int chosenSet);
    void OpticZoomRequested();

    /// For the commander: releases the gun's fire, or withholds it again.
    void OpenFireRequested();

    // ---- What a mirror learns from its owner
    void ChangeHeatValue(float value);
    void ChangeOpticZoomValue(int value);
    void ChangeOpenFireState(bool state) { isOpenFire = state; }

    void OnCreate() override;
    void OnUpdate() override;

private:
    void FireRay();
    void Fire();
    void RPC_OpenFireState(bool state, Online::MessageInfo info);
    void StrikeTarget(const std::optional<RaycastHit>& seen);
    void WakeEnemies() const;
    /// Points the muzzles at what is under the crosshair, and returns that.
    std::optional<RaycastHit> UpdateFirePoint();
    void UpdateHmgHeatValue();
    void SetHeat(float value);
    void ShakeWeapon();
    bool IsHeardFromWithin() const;
    void DoFireSoundEffect();
    void DoWeaponHeatSoundEffect();

    // Shells
    void FireShell(SpecialWeaponSet& set);
    void TankGunFireSync(int ownerId, Vec3 position, Quat rotation, Online::MessageInfo info);
    void RaiseDust(const SpecialWeaponSet& set) const;
    Pose ShellStart() const;
    void UpdateReload();
    void UpdateProjectileTarget();
    void DoFireSound();

    bool isOpenFire = false;
    float heatValue = 0;
    bool isHeat = false;
    double lockedUntil = 0;      ///< game time
    double nextTimeToFire = 0;   ///< game time
    bool isTriggerHeld = false;  ///< The trigger was held at some time since the last update.
    int opticZoomIndex = 0;
    float hitRange = 0;
    bool shake = false;              ///< The barrel still moves from the last shot.
    std::optional<double> loadedAt;  ///< game time at which the next shell is loaded; empty if none is on its way
    Ref<Entity> projectileTarget;    ///< The marker where a howitzer's shell will land, for its gunner only.
    ShotReport report;
};

}  // namespace Kestrum::Morvask2::Vehicle
