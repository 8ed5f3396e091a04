/*
 * Checks the player's data in memory, without a server: what can be paid for, what clearing
 * resets, and how owned items are kept. The first test works on the shared UserData instance
 * inside a TestApp, the second on a HaveItemsData of its own.
 */
#include "game/services/record/user_data.h"

#include <gtest/gtest.h>

#include "game/base/framework/events.h"
#include "support/basics/test_app.h"

namespace Kestrum::Morvask2 {
namespace {

using namespace Item;

TEST(UserData, PayingNeedsOneCurrencyAndClearingIsSilent) {
    Testing::TestApp game;
    UserData& user = *UserData::Instance();
    CharacterProgression& balances = user.characterProgression;
    balances.SetZizazurCValue(120);
    int changes = 0;
    // Added after the balance was set to 120, so that change is not counted.
    Events::Get().ChangeMoney.Add(nullptr, [&] { ++changes; });

    EXPECT_TRUE(balances.IsMoneyEnough(120, CostType::VavuzizOdaz));
    EXPECT_FALSE(balances.IsMoneyEnough(1, CostType::MorvaskCoin));
    // Both is not a currency to pay with: even a price of 0 is refused, and the remainder below is
    // 0. With a single currency, 120 - 50 leaves 70.
    EXPECT_FALSE(balances.IsMoneyEnough(0, CostType::Both));
    EXPECT_EQ(balances.RemaningMoney(50, CostType::Both), 0);
    EXPECT_EQ(balances.RemaningMoney(50, CostType::VavuzizOdaz), 70);

    user.SetClan("pack");
    user.SetDeleteAccountTimestamp(5);
    user.other.muteValue = Rules::Permanent;
    user.ClearAllUserData();
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(balances.GetZizazurCValue(), 0);
    EXPECT_EQ(user.GetClan(), "");
    EXPECT_EQ(user.GetDeleteAccountTimestamp(), Rules::Never);
    EXPECT_EQ(user.other.muteValue, Rules::Never);
}

TEST(OwnedItems, RecordsAreReplacedByIdAndUnownedIdsChangeNothing) {
    HaveItemsData owned;
    owned.AddWeaponItem(WeaponItemVariables::Bought(3));
    owned.AddWeaponAttachment(3, 8);
    owned.AddWeaponAttachment(3, 8);
    owned.ChangeWeaponAttachment(3, 8, WeaponAttachmentType::Scope);
    owned.ChangeWeaponAttachment(3, 9, WeaponAttachmentType::noneSelected);
    // Weapon 4 and helicopter 0 are not owned. These calls must neither fail nor create a record,
    // so the kills read 0 and not 10.
    owned.AddWeaponAttachment(4, 9);
    owned.SetWeaponTotalKill(4, 10);
    owned.ChangeHelicopterAttachment(0, 1, VehicleAttachmentType::Skin);
    EXPECT_EQ(owned.weaponItems.at(0).HaveAttachments, (std::vector{0, 1, 2, 3, 8}));
    EXPECT_EQ(owned.weaponItems.at(0).scope, 8);
    EXPECT_EQ(owned.GetWeaponTotalKill(4), 0);
    EXPECT_FALSE(owned.HaveWeaponAttachment(4, 9));

    // Buying the same id again replaces the record, so there is still one weapon, and attachment 8
    // is lost with the old record.
    owned.AddWeaponItem(WeaponItemVariables::Bought(3));
    EXPECT_EQ(owned.weaponItems.size(), 1u);
    EXPECT_FALSE(owned.HaveWeaponAttachment(3, 8));
}

}  // namespace
}  // namespace Kestrum::Morvask2
