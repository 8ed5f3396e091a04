#pragma once

#include <array>
#include <optional>
#include <vector>

#include "engine/core/rate_limit.h"
#include "game/match/vehicles/helicopter_launcher.h"
#include "game/match/vehicles/vehicle_weapon_abilities.h"
#include "game/match/vehicles/vehicle_weapon_rotar.h"
#include "online/replication/network_view.h"

namespace Engine {
class Camera;
}

namespace Kestrum::Morvask2::Vehicle {

class AttackWeaponBehaviour;
class GatlingBarrel;

/// Turns the gun below a helicopter's nose to where its co-pilot looks.
class AttackHeliWeaponRotar final : public GunMount {
public:
    Ref<AttackWeaponBehaviour> vehicleWeaponBehaviour;

private:
    std::optional<float> LookRate() const override;
};

/// The weapon computer of an attack helicopter, with which its co-pilot aims and fires the nose gun and the guided
/// missiles. It is on the gun, and has a network view of its own. The player who opens the computer becomes the owner
/// of that view. His copy decides on every shot; all others create the same shell or missile.
class AttackWeaponBehaviour final : public Component {
public:
    /// Indices into `WeaponSets` and `m_computerCameras`.
    enum : int { Gun, Missiles };

    // ---- Set by content
    VehicleWeaponAbilities weaponAbilities;
    std::vector<SpecialWeaponSet> WeaponSets;
    Ref<VehicleBehaviour> vehicleBehaviour;
    Ref<Online::NetworkView> pw;
    Ref<AttackHeliWeaponRotar> weaponRotar;
    std::array<Ref<Camera>, 2> m_computerCameras;  ///< Only the chosen weapon's is active, and only for the co-pilot.
    HelicopterLauncher gun;                        ///< Its only pad is the muzzle.
    HelicopterLauncher missiles;
    Ref<GatlingBarrel> gatlingBarrel;
    Ref<ParticleSystem> bulletCasingEffect;
    AudioSettings ZoomSound;

    /// Shows the local soldier what the chosen weapon's camera sees, and lets him aim and fire.
    void OpenComputer(int chosenSet);
    void CloseComputer();
    bool IsOpen() const { return controlOn; }
    int ChosenSet() const { return chosenSet; }
    Ref<Camera> ComputerCamera() const { return m_computerCameras[chosenSet]; }
    int OpticZoomIndex() const { return opticZoomIndex; }

    /// Called in every frame in which the trigger is held.
    void FireRequest();
    void OpticZoomRequested();
    /// Refills both weapons on the owner's copy, which all others follow.
    void Reload();

    // ---- What a mirror learns from its owner
    void ChangeOpticZoomValue(int value);
    void ShowMissiles() const { missiles.ShowLoaded(WeaponSets[Missiles].currentAmmoInMag); }

    void OnCreate() override;
    void OnUpdate() override;

private:
    void FireCannon();
    void FireTVMissle();
    void CannonSync(int ownerId, Vec3 position, Quat rotation, Online::MessageInfo info);
    void TVMissleSync(int ownerId, Vec3 position, Quat rotation, Vec3 target, Online::MessageInfo info);
    /// What the missiles' camera looks at, or a point far ahead in the sky.
    Vec3 LaserTarget() const;

    bool controlOn = false;
    int chosenSet = Gun;
    int opticZoomIndex = 0;
    double nextTimeToFire = 0;             ///< game time
    double nextMissile = 0;                ///< game time
    std::optional<RateLimit> heardShells;  ///< Limits the shells that a mirror creates; on the server's clock.
};

}  // namespace Kestrum::Morvask2::Vehicle
