/*
 * Predicts a shell's impact by following its flight in short steps, each tested with a ray, so
 * that nothing thin is skipped between two places.
 */
#include "game/match/ordnance/shell_flight.h"

#include "engine/physics/physics.h"
#include "engine/scene/scene.h"

namespace Kestrum::Morvask2::Ballistic {

Vec3 PredictImpact(const ShellFlight& flight, Vec3 muzzle, Vec3 direction, const Entity& vehicle) {
    constexpr float Step = 0.05f;  // s
    Vec3 place = muzzle;
    Vec3 velocity = direction * flight.MuzzleSpeed();
    // An air time of 15 s takes about 300 steps. If none of them hits, the last place reached is
    // where the shell bursts.
    for (float time = 0; time < flight.airTime; time += Step) {
        if (flight.falls) {
            velocity += Physics::Gravity * Step;
        }
        const Vec3 way = velocity * Step;
        if (const auto hit = Physics::Raycast({place, way}, glm::length(way), {.ignore = &vehicle})) {
            return hit->point;
        }
        place += way;
    }
    return place;
}

}  // namespace Kestrum::Morvask2::Ballistic
