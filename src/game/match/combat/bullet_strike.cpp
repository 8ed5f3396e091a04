/*
 * Resolves a bullet's hit and times a tracer's flight. StrikeWith picks the mark from the most
 * specific knowledge first: the victim's own, then flesh if the root entity is organic, then the
 * collider's material. The push needs only a rigid body, so it also moves things that cannot be
 * hurt.
 */
#include "game/match/combat/bullet_strike.h"

#include "engine/physics/rigid_body.h"
#include "engine/scene/scene.h"
#include "game/base/framework/game_layers.h"
#include "game/match/combat/bullet_decals.h"
#include "game/match/combat/shot_layers.h"

namespace Kestrum::Morvask2 {

Harm StrikeWith(const PlayerBullet& bullet, const RaycastHit& hit, Vec3 impulse) {
    const Ref<Vulnerable> victim = Vulnerable::Of(hit.GetEntity());
    const BulletDecals& decals = *BulletDecals::Instance();
    if (victim) {
        decals.InstantiateStaticDecals(hit, victim->BulletMark());
    } else if (hit.GetEntity().Root().Layer() == GameLayers::ORGANIC) {
        decals.InstantiateStaticDecals(hit, BulletDecals::Flesh);
    } else {
        decals.InstantiateDynamicDecals(hit);
    }
    if (const Ref<RigidBody> body = hit.collider->Body()) {
        body->AddForce(impulse, ForceMode::Impulse);
    }
    return victim ? victim->TakeBullet(bullet, hit.GetEntity()) : Harm::None;
}

float TracerSeconds(Vec3 middle, Vec3 velocity, float length) {
    // Vehicles are left out, because the muzzle of a vehicle's gun may lie inside its armour.
    constexpr LayerMask Walls = SceneryLayers & ~MaskOf(GameLayers::VEHICLE);
    constexpr float Reach = 100;  // m, farther than any tracer is visible
    const Vec3 muzzle = middle - Normalized(velocity) * (length / 2);
    const auto wall = Physics::Raycast({muzzle, velocity}, Reach, {.layers = Walls});
    // The head starts one length ahead of the muzzle, so it has that much less to travel: a wall
    // at 50 m, a tracer of 2 m and a speed of 400 m/s give 48 / 400 = 0.12 s. The result is
    // negative if the wall is nearer than the tracer's length.
    return wall ? (wall->distance - length) / glm::length(velocity) : Infinity;
}

}  // namespace Kestrum::Morvask2
