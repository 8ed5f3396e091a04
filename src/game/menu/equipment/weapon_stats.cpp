#include "game/menu/equipment/weapon_stats.h"

namespace Kestrum::Morvask2::Item {

WeaponStats StatsOf(const WeaponItem& weapon, const WeaponItemVariables* owned) {
    WeaponStats stats{weapon.GetDamage(), weapon.GetAccuracy(), weapon.range, weapon.rateOfFire};
    const WeaponAttachmentItem* grip = owned ? FindById(weapon.attachments, owned->grip) : nullptr;
    const WeaponAttachmentItem* muzzle = owned ? FindById(weapon.attachments, owned->muzzle) : nullptr;
    if (grip && muzzle) {
        stats[0] += grip->damage + muzzle->damage;
        stats[1] = weapon.GetAccuracy(std::array{grip->accuracy, muzzle->accuracy});
        stats[2] += grip->range + muzzle->range;
        stats[3] += grip->rateOfFire + muzzle->rateOfFire;
    }
    return stats;
}

}  // namespace Kestrum::Morvask2::Item
