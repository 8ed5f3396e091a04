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
    Ref<Camera> weaponCamera;  ///< Its entity is active only for the local gunner.
    // At the muzzles; +z is the shot.
    Ref<Entity> raycastPoint;       ///< of a machine gun
    Ref<Entity> cannonBarrelPoint;  ///< of what fires shells, or empty
    VehicleIK grips;                ///< Where the gunner's hands are.
};

struct VehicleWeaponEffects {
    Ref<ParticleSystem> muzzleEffect;
    Ref<ParticleSystem> bulletCasingEffect;
};

/// The first of each kind is for the gunner, who hears his gun from its works.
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

/// A mounted gun, on an entity below its vehicle. It has a view of its own, which goes to whoever takes its seat. That
/// copy decides on every shot; all the others play it.
///
/// Machine guns have cartridges without end, but run hot. A main gun and a howitzer fire one shell at a time, which
/// every copy makes and lets fly. Their aspect is in vehicle_weapon_behaviour_shells.cpp.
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
    std::string fallenAnim;     ///< The same once he is dead; empty for that of any passenger.
    VehicleWeaponSettings weaponSettings;
    VehicleWeaponEffects weaponEffects;
    VehicleWeaponAudio weaponAudio;
    std::vector<SpecialWeaponSet> TankWeapons;  ///< What its gunner chooses from. The first one fires the shells.

    bool controlOn = false;  ///< The local soldier serves it.

    WeaponSystem System() const { return weaponAbilities.weaponSystem; }
    bool IsOpenFire() const { return isOpenFire; }
    /// There is a commander, and he has not released its fire.
    bool IsWithheld() const;
    bool IsHeat() const { return isHeat; }  ///< It has locked, and cools down.
    float HeatValue() const { return heatValue; }
    int OpticZoomIndex() const { return opticZoomIndex; }
    /// The metres to what the local gunner aims at; 0 for the sky.
    float HitRange() const { return hitRange; }
    /// How far away and where the next shell will land.
    std::string GetProjectileMeterAndCoordinate() const;
    /// What fires with that choice among `TankWeapons`: the cannon, or null for the machine gun beside it.
    SpecialWeaponSet* ChosenCannon(int chosenSet);

    // ---- The gunner's requests
    /// In every frame in which the trigger is held. `chosenSet` is one of `TankWeapons`.
    void FireRequested(int chosenSet);
    void OpticZoomRequested();

    /// The commander's: releases its fire, or withdraws that.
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
    /// Answers what lies under the crosshair.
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
    bool isTriggerHeld = false;  ///< Since the last update. A touch and a key ask at different times of a frame.
    int opticZoomIndex = 0;
    float hitRange = 0;
    bool shake = false;              ///< The barrel still answers a machine gun's last shot.
    std::optional<double> loadedAt;  ///< game time, while this copy loads a shell
    Ref<Entity> projectileTarget;    ///< The marker where a howitzer's shell will land, for its gunner only.
    ShotReport report;
};

}  // namespace Kestrum::Morvask2::Vehicle
