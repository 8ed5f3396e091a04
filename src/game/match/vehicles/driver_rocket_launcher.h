#pragma once

#include "engine/scene/component.h"
#include "game/match/vehicles/helicopter_launcher.h"
#include "online/replication/network_view.h"

namespace Kestrum::Morvask2::Vehicle {

/// The rocket pods of an attack helicopter, which its pilot fires straight ahead. They are refilled at the base.
class DriverRocketLauncher final : public Component {
public:
    HelicopterLauncher pods;        ///< With a pad for each rocket, from the right and the left pod in turn.
    float FireRate = 3;             ///< rockets in a second
    float safeCollisionMeter = 10;  ///< m from its pad within which a rocket flies through everything

    int MaxRocketCount() const { return static_cast<int>(pods.pads.size()); }
    int CurrentAmmo() const { return currentRocket; }
    void SetCurrentAmmo(int count);
    /// Where rockets that leave now strike, midway between the two pods' own; far ahead if nothing is in their way.
    Vec3 ImpactPoint() const;

    /// In every frame in which the trigger is held.
    void FireRequest();
    /// On the owner's copy, from which the others learn it.
    void Reload();

    void OnCreate() override;

private:
    void RocketFireSync(int ownerId, Vec3 position, Quat rotation, Online::MessageInfo info);

    int currentRocket = 0;
    double nextTimeToFire = 0;  ///< game time
};

}  // namespace Kestrum::Morvask2::Vehicle
