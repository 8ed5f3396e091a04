#include "game/match/combat/bullet_strike.h"

#include "engine/physics/rigid_body.h"
#include "engine/scene/scene.h"
#include "game/base/framework/game_layers.h"
#include "game/match/combat/bullet_decals.h"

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

}  // namespace Kestrum::Morvask2
