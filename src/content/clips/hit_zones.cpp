/*
 * Hangs a capsule collider for each hit zone on the bone it belongs to, as a child entity, so that
 * the zones follow the animated body. The returned list keeps the order of HitZones().
 */
#include "content/clips/rigs.h"
#include "engine/physics/collider.h"
#include "engine/scene/entity.h"

namespace Content {

using namespace Engine;

std::vector<Ref<Entity>> AddHitZones(const Figure& figure, ZoneNames names, int layer) {
    std::vector<Ref<Entity>> zones;
    for (const HitZone& zone : HitZones()) {
        const std::string name(names == ZoneNames::Soldier ? zone.soldierName : zone.enemyName);
        Entity& entity = figure[zone.bone].AddChild(name).SetLocalPosition(zone.centre).SetLayer(layer);
        entity.Add<HitZoneCollider>(ColliderShape::Capsule(zone.radius, zone.height), figure.root);
        zones.emplace_back(entity);
    }
    return zones;
}

}  // namespace Content
