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

/// What a helicopter's crew fires, and what is seen and heard of it. The shooter's copy tells all the others, and each
/// makes a projectile of its own.
struct HelicopterLauncher {
    Ref<VehicleBehaviour> vehicleBehaviour;
    std::vector<Ref<Entity>> pads;  ///< Where the rounds wait, the last to leave first; +z is the way they go.
    Template projectile;
    Ref<ParticleSystem> flash;
    AudioSettings Fire1P;  ///< In the cockpit.
    AudioSettings Fire3P;

    /// The pad of a round, which counts from 0. A mirror's count may be off.
    Entity& Pad(int round) const;
    /// Hides the rounds that have left.
    void ShowLoaded(int count) const;
    /// Answers the projectile, or nothing for a shot that its sender may not fire: in another's name, or from afar.
    Ref<Ballistic::Warhead> Launch(int ownerId, const Pose& start, int round, const Online::MessageInfo& info);

private:
    ShotReport report;
};

}  // namespace Kestrum::Morvask2::Vehicle
