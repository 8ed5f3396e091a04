/*
 * Works out a weapon's stats with its attachments, the record field for each kind of attachment,
 * and the progress of its unlocks. The functions keep no state and change neither the catalogue
 * nor the record.
 */
#include "game/menu/equipment/weapon_stats.h"

namespace Kestrum::Morvask2::Item {

WeaponStats StatsOf(const WeaponItem& weapon, const WeaponItemVariables* owned) {
    WeaponStats stats{weapon.GetDamage(), weapon.GetAccuracy(), weapon.range, weapon.rateOfFire};
    const WeaponAttachmentItem* grip = owned ? FindById(weapon.attachments, owned->grip) : nullptr;
    const WeaponAttachmentItem* muzzle = owned ? FindById(weapon.attachments, owned->muzzle) : nullptr;
    // Adds the bonuses only if both entries are found; otherwise the figures stay those of the
    // bare weapon. A damage of 30 with a grip of 0 and a muzzle of -2 gives 28.
    if (grip && muzzle) {
        stats[0] += grip->damage + muzzle->damage;
        // Accuracy is not a plain sum, so the weapon works it out from both values.
        stats[1] = weapon.GetAccuracy(std::array{grip->accuracy, muzzle->accuracy});
        stats[2] += grip->range + muzzle->range;
        stats[3] += grip->rateOfFire + muzzle->rateOfFire;
    }
    return stats;
}

int WeaponItemVariables::* FittingOf(WeaponAttachmentType kind) {
    switch (kind) {
        case WeaponAttachmentType::Scope: return &WeaponItemVariables::scope;
        case WeaponAttachmentType::Grip: return &WeaponItemVariables::grip;
        case WeaponAttachmentType::Muzzle: return &WeaponItemVariables::muzzle;
        // Covers skins, and also noneSelected.
        default: return &WeaponItemVariables::skin;
    }
}

WeaponProgression ProgressionOf(const WeaponItem& weapon, const EquipmentStoreData& prices, int rank, int kills) {
    WeaponProgression progression;
    for (const WeaponAttachmentItem& attachment : weapon.attachments) {
        const UnlockCondition condition = ConditionOf(prices.RecordOf(attachment, weapon), rank, kills);
        // Attachments without a condition are not counted: of five, two of them free of conditions
        // and one condition met, the result is 1 of 3.
        if (condition.criteria != UnlockCriteria::None) {
            ++progression.total;
            progression.unlocked += condition.IsMet() ? 1 : 0;
        }
    }
    return progression;
}

}  // namespace Kestrum::Morvask2::Item
