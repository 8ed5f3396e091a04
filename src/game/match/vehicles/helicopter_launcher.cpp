/*
 * Turns an accepted shot into a flash, a sound and a projectile, and shows which rounds still wait
 * on their pads. Launch leaves the pads as they are, so a fired round disappears only through
 * ShowLoaded.
 */
#include "game/match/vehicles/helicopter_launcher.h"

#include <algorithm>

#include "engine/physics/rigid_body.h"
#include "engine/render/particles.h"
#include "game/match/ordnance/projectiles.h"
#include "game/match/soldier/game_controller.h"
#include "game/match/vehicles/vehicle_behaviour.h"
#include "game/match/vehicles/vehicle_sounds.h"
#include "rules/catalogue.h"

namespace Kestrum::Morvask2::Vehicle {

Entity& HelicopterLauncher::Pad(int round) const {
    // With four pads, round 6 gives pad 3 and round -1 gives pad 0. At least one pad must exist,
    // or the upper bound falls below the lower.
    return *pads[std::clamp(round, 0, static_cast<int>(pads.size()) - 1)];
}

void HelicopterLauncher::ShowLoaded(int count) const {
    for (int round = 0; round < std::ssize(pads); ++round) {
        // A count of 2 leaves pads 0 and 1 visible, so the highest visible pad fires next.
        pads[round]->SetActive(round < count);
    }
}

Ref<Ballistic::Warhead> HelicopterLauncher::Launch(int ownerId, const Pose& start, int round,
                                                   const Online::MessageInfo& info) {
    const VehicleBehaviour& helicopter = *vehicleBehaviour;
    // This comes before any effect, so a refused shot is neither seen nor heard.
    if (!helicopter.MayHaveFired(ownerId, start.position, info)) {
        return nullptr;
    }
    // Flash and sound use the pad's pose on this copy, while the projectile takes the `start`
    // passed in.
    const Entity& pad = Pad(round);
    flash->GetEntity().SetPose(pad.Position(), pad.Rotation());
    flash->Play();
    report.Play(pad.Position(), IsHeardInside(helicopter) ? Fire1P : Fire3P);

    const Ref<Ballistic::Warhead> warhead =
        Instantiate(projectile, start.position, start.rotation).Get<Ballistic::Warhead>();
    warhead->shooter = {ownerId, static_cast<std::uint8_t>(helicopter.vehicleAbilities->id),
                        ExplosionReason::Helicopter};
    warhead->body->ignoredBody = helicopter.compoments.body;
    return warhead;
}

}  // namespace Kestrum::Morvask2::Vehicle
