/*
 * Checks what the equipment menu works out about an item: how it is offered, what its fittings do
 * to a weapon's stats, and how much of its equipment is unlocked. The inputs are plain records
 * built in the tests, so no screen or store is involved.
 */
#include <gtest/gtest.h>

#include "game/menu/equipment/item_offer.h"
#include "game/menu/equipment/weapon_stats.h"

namespace Kestrum::Morvask2::Item {
namespace {

TEST(Equipment, AnItemOffersWhatItsOwnerAndItsPriceAllow) {
    struct Case {
        Ownership ownership;
        UnlockCondition condition;
        CostType cost;
        ItemState state;
        bool takesSoft = false;
        bool takesPremium = false;
    };
    using enum ItemState;
    const UnlockCondition achievement{UnlockCriteria::Achievement};
    // The numbers are what is required and what the player has: level 4 of 5 is locked, level 5 of
    // 5 is not.
    const UnlockCondition low{UnlockCriteria::Level, 5, 4};
    const UnlockCondition high{UnlockCriteria::Level, 5, 5};
    // The rows show which answer goes first. Owning an item beats any lock, so an owned one with
    // an unmet level is still Owned. A lock beats the price, and the price counts last.
    for (const Case& expected : {
             Case{{.owned = true, .equipped = true}, achievement, CostType::Both, Equipped},
             Case{{.owned = true}, low, CostType::NotSold, Owned},
             Case{{}, achievement, CostType::Both, Achievement},
             Case{{}, low, CostType::Both, LevelLock},
             Case{{}, {UnlockCriteria::kill, 50, 49}, CostType::Both, KillLock},
             Case{{}, {UnlockCriteria::kill, 50, 50}, CostType::Both, ForSale, true, true},
             Case{{}, {}, CostType::Both, ForSale, true, true},
             Case{{}, high, CostType::NotSold, NotSold},
             Case{{}, high, CostType::VavuzizOdaz, ForSale, true, false},
             Case{{}, high, CostType::MorvaskCoin, ForSale, false, true},
         }) {
        const ItemOffer offer = OfferOf({.CostType = expected.cost}, expected.ownership, expected.condition);
        EXPECT_EQ(offer.state, expected.state);
        // An item that is not for sale takes neither currency, even if its price names both. That
        // is why the locked rows leave the two flags false.
        EXPECT_EQ(offer.Takes(CostType::VavuzizOdaz), expected.takesSoft);
        EXPECT_EQ(offer.Takes(CostType::MorvaskCoin), expected.takesPremium);
    }
}

TEST(Equipment, FittedGripAndMuzzleCountInAWeaponsStats) {
    WeaponItem weapon;
    weapon.range = 400;
    weapon.rateOfFire = 10;
    weapon.attachments.resize(5);
    // Fittings refer to attachments by index, so the list is filled up to 4 and the first two
    // entries stay plain.
    weapon.attachments[2] = {.damage = 2, .accuracy = 0.1f, .range = 30, .rateOfFire = 1};
    weapon.attachments[3] = {.damage = 1, .accuracy = 0.2f, .range = -10, .rateOfFire = 2};
    weapon.attachments[4] = {.damage = 5, .accuracy = -0.1f, .range = 50};
    const WeaponItemVariables owned = WeaponItemVariables::Bought(0);
    WeaponItemVariables otherMuzzle = owned;
    // FittingOf returns a pointer to a member, which picks the field of the owned record that
    // belongs to this type of attachment.
    otherMuzzle.*FittingOf(WeaponAttachmentType::Muzzle) = 4;
    WeaponItemVariables otherSkin = owned;
    otherSkin.*FittingOf(WeaponAttachmentType::Skin) = 4;

    struct Case {
        const WeaponItemVariables* owned;
        WeaponStats gains;
    };
    const WeaponStats bare{weapon.GetDamage(), weapon.GetAccuracy(), 400, 10};
    // A new weapon carries attachments 2 and 3: damage 2 + 1 = 3, range 30 - 10 = 20 and rate 1 +
    // 2 = 3. Accuracy is subtracted, -(0.1 + 0.2) = -0.3. With 4 as the muzzle, damage is 2 + 5 =
    // 7 and range 30 + 50 = 80. The same 4 as a skin changes nothing.
    for (const Case& expected : {Case{nullptr, {0, 0, 0, 0}}, Case{&owned, {3, -0.3f, 20, 3}},
                                 Case{&otherMuzzle, {7, 0, 80, 1}}, Case{&otherSkin, {3, -0.3f, 20, 3}}}) {
        const WeaponStats stats = StatsOf(weapon, expected.owned);
        for (std::size_t index = 0; index < stats.size(); ++index) {
            EXPECT_NEAR(stats[index], bare[index] + expected.gains[index], 1e-4f) << index;
        }
    }

    weapon.weaponType = WeaponType::SniperRifle;
    EXPECT_FLOAT_EQ(StatsOf(weapon, &otherMuzzle)[1], StatsOf(weapon, nullptr)[1]) << "no fitting steadies these";
}

TEST(Equipment, ProgressionCountsWhatHasBeenUnlocked) {
    WeaponItem weapon;
    EquipmentStoreData prices;
    prices.Weapons.resize(1);
    using enum UnlockCriteria;
    for (const auto& [criteria, kills, level] :
         {std::tuple(None, 0, 0), std::tuple(kill, 10, 0), std::tuple(kill, 11, 0), std::tuple(Level, 0, 5),
          std::tuple(Achievement, 0, 0)}) {
        // The id is the size before the push, so it equals the attachment's index and that of its
        // record in the prices.
        weapon.attachments.push_back({{.id = static_cast<int>(weapon.attachments.size())}});
        WeaponAttachmentData record;
        record.UnlockCriteria = criteria;
        record.RequireKill = kills;
        record.RequireLevel = level;
        prices.Weapons[0].Attachments.push_back(record);
    }
    // The arguments are level 5 and 10 kills. The attachment without a condition is left out of
    // the total, which makes 4. Ten kills and level 5 are just met, while eleven kills and the
    // achievement are not, so 2 are unlocked.
    const WeaponProgression progression = ProgressionOf(weapon, prices, 5, 10);
    EXPECT_EQ(progression.unlocked, 2);
    EXPECT_EQ(progression.total, 4);
}

}  // namespace
}  // namespace Kestrum::Morvask2::Item
