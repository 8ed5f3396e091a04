#pragma once

#include <vector>

#include "engine/core/math.h"
#include "engine/scene/template.h"
#include "game/match/soldier/shot_report.h"

namespace Engine {
class ParticleSystem;
}

namespace Online {
struct MessageInfo;
}

namespace Kestrum::Morvask2::Ballistic {
class Warhead;
}

namespace Kestrum::Morvask2::Vehicle {

class VehicleBehaviour;

/// A weapon of a helicopter's crew. The shooter's copy reports each shot, and every client creates a projectile of its
/// own.
struct HelicopterLauncher {
    Ref<VehicleBehaviour> vehicleBehaviour;
    std::vector<Ref<Entity>> pads;  ///< Where the rounds wait, in reverse order of firing. They leave along +z.
    Template projectile;
    Ref<ParticleSystem> flash;
    AudioSettings Fire1P;  ///< In the cockpit.
    AudioSettings Fire3P;

    /// Returns the pad of a round, counted from 0. A number out of range, as a mirror may have, gives the nearest pad.
    Entity& Pad(int round) const;
    /// Hides the rounds that have left.
    void ShowLoaded(int count) const;
    /// Fires a round and returns the projectile. Returns nothing if the sender fires in another player's name, or from
    /// too far away.
    Ref<Ballistic::Warhead> Launch(int ownerId, const Pose& start, int round, const Online::MessageInfo& info);

private:
    ShotReport report;
};

}  // namespace Kestrum::Morvask2::Vehicle
