#pragma once

#include "engine/scene/component.h"
#include "game/match/vehicles/helicopter_launcher.h"
#include "online/replication/network_view.h"

namespace Kestrum::Morvask2::Vehicle {

/// The rocket pods of an attack helicopter, which its pilot fires straight ahead. They are refilled at the base.
class DriverRocketLauncher final : public Component {
public:
    HelicopterLauncher pods;        ///< Its `pads` are the tubes, alternately of the right and the left pod.
    float FireRate = 3;             ///< rockets in a second
    float safeCollisionMeter = 10;  ///< m; nearer to its pad, a rocket flies through everything

    int MaxRocketCount() const { return static_cast<int>(pods.pads.size()); }
    int CurrentAmmo() const { return currentRocket; }
    void SetCurrentAmmo(int count);
    /// Returns where rockets would strike now, midway between the impacts of the two pods; far ahead if nothing is in
    /// their way.
    Vec3 ImpactPoint() const;

    /// Called in every frame in which the trigger is held.
    void FireRequest();
    /// Refills the pods on the owner's copy, which all others follow.
    void Reload();

    void OnCreate() override;

private:
    void RocketFireSync(int ownerId, Vec3 position, Quat rotation, Online::MessageInfo info);

    int currentRocket = 0;
    double nextTimeToFire = 0;  ///< game time
};

}  // namespace Kestrum::Morvask2::Vehicle
