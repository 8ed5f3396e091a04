/*
 * Tests the item catalogue, the price table and the flags against the rules that other code may
 * rely on. Loading is tested with the shipped files, in which one value at a time is spoiled, and
 * the error must name the place. Some tests use the loaded catalogue, others build a small one by
 * hand to make the sums easy to follow. The price tests pin down what a missing list, entry or
 * value means.
 */
#include "rules/catalogue.h"

#include <set>

#include <gmock/gmock.h>
#include <nlohmann/json.hpp>

#include "rules/flags.h"

namespace Kestrum::Morvask2::Item {
namespace {

using Engine::Json;

TEST(Catalogue, NamesTheEntryThatIsWrong) {
    // A row puts one value at a JSON pointer and gives the beginning of the expected message. The
    // message may name the parent of the changed value: a soft price of -5 is reported at the
    // price. A null stays in the tree as a value, yet is reported as missing.
    const struct {
        std::string file;
        const char* pointer;
        Json value;
        const char* complaint;
    } faults[] = {
        {"gear.json", "/6/id", 7, "gear.json/6/id must equal the position"},
        {"gear.json", "/2/itemType", "Vest", "gear.json/2 is not of the kind"},
        {"gear.json", "/9/ballisticProtection", 0, "gear.json/9 needs a protection"},
        {"gear.json", "/9/price", nullptr, "gear.json/9/price is missing"},
        {"gear.json", "/9/price/soft", -5, "gear.json/9/price must not be negative"},
        {"weapons.json", "/1/bullet", "pebble", "weapons.json/1/bullet must be one of"},
        {"weapons.json", "/1/rateOfFire", 0, "weapons.json/1 needs a range, a rate of fire"},
        {"weapons.json", "/3/attachments/5", "bayonet", "weapons.json/3/attachments/5 names no attachment"},
        {"weapons.json", "/3/attachments/1", "noGrip", "weapons.json/3/attachments/1 is not of the kind"},
        {"land_vehicles.json", "/4/noneFlagId", 1, "land_vehicles.json/4/noneFlagId must be a flag"},
        {"helicopters.json", "/0/type", "Wheeled", "helicopters.json/0 is in the wrong list"},
    };
    for (const auto& fault : faults) {
        // Load asks this function for its files by name. They are read anew for each fault, so the
        // faults do not add up.
        const auto loaded = ItemManagement::Load([&](const std::string& name) {
            Engine::Result<Json> file = Engine::ReadDataJson("catalogue/" + name);
            if (name == fault.file) {
                (*file)[Json::json_pointer(fault.pointer)] = fault.value;
            }
            return file;
        });
        ASSERT_FALSE(loaded) << fault.complaint;
        EXPECT_THAT(loaded.Failure().message, testing::StartsWith(fault.complaint));
    }
}

TEST(Catalogue, TheStartingKitIsTheLightestLoadAndIsNotSold) {
    const ItemManagement& catalogue = ItemManagement::Get();
    const EquipmentStoreData& prices = catalogue.listPrices;
    const SoldierItem& suit = catalogue.soldierItems[StartingSuit];
    EXPECT_GT(suit.ammoLoad, 0);
    for (const SoldierItem& item : catalogue.soldierItems) {
        // Compares two conditions, so it fails both for a starting item that is sold and for a
        // later one that is not.
        EXPECT_EQ(prices.GetCostType(item) == CostType::NotSold, item.id <= StartingSuit) << item.nameRef;
        // Reads as: if it is a suit, it is no lighter than the starting suit.
        EXPECT_TRUE(item.itemType != SoldierItemType::Suit || item.weight >= suit.weight) << item.nameRef;
    }
    std::set<GameValues::Scope> sights;
    for (const WeaponItem& weapon : catalogue.weaponItems) {
        EXPECT_GE(weapon.weight + suit.weight, catalogue.GetMinCharacterWeight()) << weapon.nameRef;
        EXPECT_EQ(prices.GetCostType(weapon) == CostType::NotSold, weapon.id == StartingWeapon);
        for (const WeaponAttachmentItem& attachment : weapon.attachments) {
            // Attachments with ids up to NoMuzzle are not for sale, and those above it are.
            EXPECT_EQ(prices.GetCostType(attachment, weapon) == CostType::NotSold, attachment.id <= NoMuzzle);
            // Asks for every attachment, whatever its kind. The set keeps the distinct scope
            // types, of which there must be six over all weapons.
            sights.insert(weapon.ScopeSettingsOf(attachment.id).scopeType);
        }
    }
    EXPECT_EQ(sights.size(), 6u);
}

TEST(Catalogue, HeaviestLoadIsTwoWeaponsAndOneOfEachGarmentButExtras) {
    ItemManagement catalogue;
    // The heaviest weapon is neither first nor last, so a sum that took the weapons by position
    // would be wrong.
    for (const float weight : {3.f, 9.f, 5.f}) {
        catalogue.weaponItems.emplace_back().weight = weight;
    }
    using enum SoldierItemType;
    for (const auto& [type, weight] : {std::pair{Helmet, 1}, {Helmet, 2}, {Vest, 10}, {Suit, 100}, {Extra, 1000}}) {
        catalogue.soldierItems.push_back({.itemType = type, .weight = static_cast<float>(weight)});
    }
    // The two heaviest weapons give 9 + 5, the heavier helmet 2, vest and suit 10 and 100, in all
    // 126. The extra of 1000 must not count.
    EXPECT_FLOAT_EQ(catalogue.GetMaxCharacterWeight(), 9 + 5 + 2 + 10 + 100);
}

TEST(Catalogue, AccuracyFallsWithRecoilExceptOnSniperRifles) {
    WeaponItem weapon;
    const float modifiers[] = {3, 1};
    EXPECT_FLOAT_EQ(weapon.GetAccuracy(), 3.5f);
    // The modifiers 3 and 1 lower 3.5 by 4, and the result is not held at zero. With the same
    // modifiers a sniper rifle ends slightly above 3.5.
    EXPECT_FLOAT_EQ(weapon.GetAccuracy(modifiers), -0.5f);
    weapon.weaponType = WeaponType::SniperRifle;
    EXPECT_FLOAT_EQ(weapon.GetAccuracy(modifiers), 3.6f);
}

TEST(Prices, SurviveTheStoredForm) {
    const Json stored = ItemManagement::Get().listPrices.ToJson();
    EquipmentStoreData table;
    ASSERT_TRUE(table.Read(stored));
    EXPECT_TRUE(table.DataDownloaded);
    // Compares the stored forms, so a value that Read loses or changes shows up here.
    EXPECT_EQ(table.ToJson(), stored);
}

TEST(Prices, WhatTheTableLacksIsCommonAndFreeInSoftCoins) {
    EquipmentStoreData table;
    // The lists come in both stored shapes, Soldier as an object with the position as key and the
    // others as arrays. Read must accept either.
    ASSERT_TRUE(table.Read(Json::parse(R"({
        "Soldier": {"0": {"CostType": 3, "MorvaskValue": 7, "ZizazurValue": 70, "Rarity": 2}},
        "Weapons": [{}],
        "LandVehicles": [{"Attachments": [{"CostType": 1, "ZizazurValue": 11}]}],
        "Helicopters": [{"Attachments": [{"CostType": 2, "ZizazurValue": 22}]}]})")));

    SoldierItem gear;
    // The number chooses the currency: 0 gives MorvaskValue, 2 gives ZizazurValue, and so does 1
    // for the vehicles below.
    EXPECT_EQ(table.GetValue(0, gear), 7);
    EXPECT_EQ(table.GetValue(2, gear), 70);
    EXPECT_EQ(table.GetRarity(gear), ItemRarity::Epic);
    // One past the single entry and one before it: both must give the defaults and not reach
    // outside the list.
    for (const int outside : {1, -1}) {
        gear.id = outside;
        EXPECT_EQ(table.GetCostType(gear), CostType::VavuzizOdaz);
        EXPECT_EQ(table.GetValue(1, gear), 0);
        EXPECT_EQ(table.GetRarity(gear), ItemRarity::Common);
    }
    // An entry that exists without a CostType is not sold, whereas a missing entry costs
    // VavuzizOdaz. The next line shows the latter, as the weapon's entry lists no attachments.
    EXPECT_EQ(table.GetCostType(WeaponItem()), CostType::NotSold);
    EXPECT_EQ(table.GetCostType(WeaponAttachmentItem(), WeaponItem()), CostType::VavuzizOdaz);
    EXPECT_EQ(table.GetUnlockCriteria(WeaponAttachmentItem(), 5), UnlockCriteria::None);

    using enum VehicleType;
    // The vehicle's type chooses the list. Wheeled and Tracked share LandVehicles, and
    // noneSelected has no list, hence the price 0.
    for (const auto& [type, price] : {std::pair{Wheeled, 11}, {Tracked, 11}, {Helicopter, 22}, {noneSelected, 0}}) {
        EXPECT_EQ(table.GetValue(1, VehicleAttachmentItem(), VehicleItem{.type = type}), price);
    }
}

TEST(Prices, AMissingListFailsTheReadAndKeepsTheEarlierOnes) {
    EquipmentStoreData table;
    // Helicopters is missing. The lists before it have been filled by then and stay so, which
    // makes DataDownloaded the sign of a complete table.
    EXPECT_FALSE(table.Read(Json::parse(R"({"Soldier": [{}], "Weapons": [{}], "LandVehicles": [{}]})")));
    EXPECT_FALSE(table.DataDownloaded);
    EXPECT_EQ(table.LandVehicles.size(), 1u);
}

TEST(Flags, EachIsDistinctAndHasAPicture) {
    std::set<std::string> codes;
    for (int id = 0; id < Rules::FlagCount; ++id) {
        // The insertion reports false for a code that is already in the set.
        EXPECT_TRUE(codes.insert(Rules::FlagCode(id)).second) << id;
        EXPECT_TRUE(std::filesystem::exists(Rules::FlagPicturePath(id))) << Rules::FlagCode(id);
    }
    // The first id past the end falls back to the default flag.
    EXPECT_EQ(Rules::FlagCode(Rules::FlagCount), Rules::FlagCode(Rules::DefaultFlag));
}

}  // namespace
}  // namespace Kestrum::Morvask2::Item
