#include <gtest/gtest.h>

#include "game/menu/equipment/item_offer.h"
#include "game/menu/equipment/weapon_stats.h"

namespace Kestrum::Morvask2::Item {
namespace {

TEST(Equipment, AnItemOffersWhatItsOwnerAndItsPriceAllow) {
    struct Case {
        Ownership ownership;
        bool isAchievement;
        int rank;
        CostType cost;
        ItemState state;
        bool takesSoft;
        bool takesPremium;
    };
    using enum ItemState;
    for (const Case& expected : {
             Case{{.owned = true, .equipped = true}, true, 1, CostType::Both, Equipped, false, false},
             Case{{.owned = true}, false, 1, CostType::NotSold, Owned, false, false},
             Case{{}, true, 1, CostType::Both, Achievement, false, false},
             Case{{}, false, 4, CostType::Both, LevelLock, false, false},
             Case{{}, false, 5, CostType::NotSold, NotSold, false, false},
             Case{{}, false, 5, CostType::Both, ForSale, true, true},
             Case{{}, false, 5, CostType::VavuzizOdaz, ForSale, true, false},
             Case{{}, false, 5, CostType::MorvaskCoin, ForSale, false, true},
         }) {
        CatalogueEntry item;
        item.requireLevel = 5;
        item.achievementItem = expected.isAchievement;
        const ItemOffer offer = OfferOf(item, {.CostType = expected.cost}, expected.ownership, expected.rank);
        EXPECT_EQ(offer.state, expected.state);
        EXPECT_EQ(offer.Takes(CostType::VavuzizOdaz), expected.takesSoft);
        EXPECT_EQ(offer.Takes(CostType::MorvaskCoin), expected.takesPremium);
    }
}

TEST(Equipment, FittedGripAndMuzzleCountInAWeaponsStats) {
    WeaponItem weapon;
    weapon.range = 400;
    weapon.rateOfFire = 10;
    weapon.attachments.resize(4);
    weapon.attachments[2] = {.damage = 2, .accuracy = 0.1f, .range = 30, .rateOfFire = 1};
    weapon.attachments[3] = {.damage = 1, .accuracy = 0.2f, .range = -10, .rateOfFire = 2};
    const WeaponItemVariables owned = WeaponItemVariables::Bought(0);

    const WeaponStats bare = StatsOf(weapon, nullptr);
    const WeaponStats fitted = StatsOf(weapon, &owned);
    EXPECT_FLOAT_EQ(bare[0], weapon.GetDamage());
    EXPECT_FLOAT_EQ(fitted[0], bare[0] + 3);
    EXPECT_NEAR(fitted[1], bare[1] - 0.3f, 1e-5f);
    EXPECT_FLOAT_EQ(fitted[2], 420);
    EXPECT_FLOAT_EQ(fitted[3], 13);
}

}  // namespace
}  // namespace Kestrum::Morvask2::Item
