/*
 * Resolves a struck collider to its target, through its HitZone if it has one and otherwise
 * through its tree's root.
 */
#include "game/match/combat/vulnerable.h"

#include "engine/scene/entity.h"
#include "game/match/combat/bullet_decals.h"

namespace Kestrum::Morvask2 {

Ref<Vulnerable> Vulnerable::Of(Entity& zone) {
    const Ref<HitZone> part = zone.Get<HitZone>();
    return part ? part->Body() : zone.Root().Get<Vulnerable>();
}

int Vulnerable::BulletMark() const {
    return BulletDecals::Flesh;
}

}  // namespace Kestrum::Morvask2
