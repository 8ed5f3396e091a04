/*
 * Plays whole journeys through the equipment screen in a simulated world: trying on, buying,
 * equipping and taking off gear, weapons and vehicles, then looking at the result in the lobby or
 * in a match. The checks compare what the screen says, what the models wear and what the server
 * has stored. Trying something on changes only the model, while buying and equipping need the
 * server's answer, so the tests let the world's time run before they look. Operator commands and
 * direct writes to the store change prices, balances and choices behind the client's back. Each
 * test builds its own world, so nothing carries over to the next.
 */
#include <gtest/gtest.h>

#include "engine/ui/text.h"
#include "game/match/soldier/interaction/interactive_collider.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/match/vehicles/vehicle_behaviour.h"
#include "game/menu/equipment/item_row.h"
#include "game/menu/shell/main_manager.h"
#include "game/menu/stage/menu_camera.h"
#include "game/services/character/player_visiual_manager.h"
#include "game/services/character/vehicle_visual_manager.h"
#include "journeys/menu/fitting_room.h"
#include "rules/catalogue.h"
#include "server/host/host.h"
#include "support/playtest/match_room.h"
#include "support/playtest/menu_steps.h"
#include "support/playtest/observations.h"
#include "support/playtest/soldier_controls.h"
#include "support/playtest/veteran.h"

namespace Testing {
namespace {

using namespace Engine;
using Kestrum::Morvask2::GameCore::Interactive;
using Kestrum::Morvask2::GameManagement::MainManager;
using Kestrum::Morvask2::Item::ItemRow;
using Kestrum::Morvask2::Item::NoHelmet;
using Kestrum::Morvask2::Item::SoldierItemType;
using Kestrum::Morvask2::Vehicle::VehicleBehaviour;

constexpr int WoodlandHat = 13;
constexpr int OliveHelmet = 15;

// Reads the soldier in this player's own lobby, so it also reports a helmet that is only tried on.
// What is really equipped has to be checked with StoredText.
int HelmetOf(Player& player) {
    return player.Find<MainManager>()->lobbySoldier->Current(SoldierItemType::Helmet);
}

// Stored numbers come back as text, hence the comparisons with "0", "-1" or std::to_string
// throughout the tests.
std::string StoredText(Playtest& world, Player& player, const Path& route) {
    return Stored(world, PathOf(player, route)).Text();
}

// Each button is waited for before it is tapped, so this can be called straight after the menu has
// loaded or another screen was left.
void OpenHelmets(Player& player) {
    player.WaitToTap("Equipment");
    player.Tap("Equipment");
    player.WaitToTap("Helmet");
    player.Tap("Helmet");
}

/// Whether the open list shows an item as equipped.
bool IsTicked(Player& player, std::string_view item) {
    const auto rows = player.FindAll<ItemRow>();
    // An item that the open list does not hold also gives false, so a false result means something
    // only while the right tab is open.
    return std::ranges::any_of(
        rows, [&](const auto& row) { return row->itemName->GetText() == item && row->usingItemIcon->IsActive(); });
}

// Has coins and experience enough that the tests can buy what they need without granting anything
// first.
Player& RichVeteran(Playtest& world) {
    return Veteran(world, "wolf", {{UserTree::SoftCoins, 50'000}, {UserTree::Experience, 200'000}});
}

TEST(EquipmentJourney, TheFirstCoinsBuyAHelmetThatStaysOn) {
    Playtest world;
    Player& wolf = world.PlayerInMenu("wolf");
    Picture(world, wolf, "lobby");
    wolf.Tap("Equipment");
    wolf.WaitToTap("Helmet");
    wolf.Tap("Field Fatigues (Woodland)");
    EXPECT_TRUE(wolf.Sees("Equipped"));
    Picture(world, wolf, "suits");
    wolf.Tap("Helmet");
    wolf.Tap("Combat Helmet (Olive)");
    // The model wears the helmet as soon as it is chosen, before anything is paid.
    EXPECT_EQ(HelmetOf(wolf), OliveHelmet) << "tried on";
    Picture(world, wolf, "helmet_for_sale");

    wolf.Tap("Buy with coins");
    Picture(world, wolf, "buy_window");
    wolf.Tap("Buy");
    wolf.WaitToTap("Equip");
    Picture(world, wolf, "helmet_owned");
    // A new player has 100 coins and this helmet costs them all, which is why the next purchase
    // further down is refused.
    EXPECT_EQ(StoredText(world, wolf, UserTree::SoftCoins), "0");
    EXPECT_TRUE(wolf.Sees("Yours, but not equipped yet."));
    wolf.Tap("Equip");
    // The stored value changes first; the extra second gives the screen time to follow before the
    // hint is expected to be gone.
    world.RunUntil([&] { return StoredText(world, wolf, UserTree::Helmet) == std::to_string(OliveHelmet); });
    world.RunFor(1s);
    EXPECT_FALSE(wolf.Sees("Yours, but not equipped yet."));
    Picture(world, wolf, "helmet_equipped");

    wolf.Tap("Combat Helmet (Olive)");
    wolf.WaitToTap("Take off");
    Picture(world, wolf, "helmet_chosen");
    wolf.Tap("Boonie Hat (Desert)");
    wolf.Tap("Buy with coins");
    Picture(world, wolf, "pale_buy_button");
    wolf.Tap("Buy");
    wolf.WaitToSee("Complete tasks in operations to earn more.");
    Picture(world, wolf, "too_dear");
    wolf.Tap("OK");
    wolf.ScrollTo("Breacher Helmet (Black)");
    // The locked helmet is chosen last, so it is what the soldier is trying on when the screen is
    // left. "Back" has to return him to the stored helmet, not to the last one he looked at.
    wolf.Tap("Breacher Helmet (Black)");
    EXPECT_TRUE(wolf.Sees("Unlocks at rank 14"));
    EXPECT_FALSE(wolf.CanTap("Buy with coins"));
    Picture(world, wolf, "helmet_locked");
    wolf.Tap("Back");
    world.RunFor(1s);
    EXPECT_EQ(HelmetOf(wolf), OliveHelmet) << "what was only tried on comes off";

    // After a restart nothing is left in the client's memory, so the helmet can only come from the
    // stored record.
    wolf.Restart();
    WaitForMenu(world, wolf);
    EXPECT_EQ(HelmetOf(wolf), OliveHelmet);
    Picture(world, wolf, "lobby_with_helmet");
    OpenHelmets(wolf);
    // Choosing "Standard issue" takes the helmet off without a tap on "Equip", and the empty
    // choice is stored as a number of its own.
    wolf.Tap("Standard issue");
    world.RunFor(3s);
    EXPECT_EQ(HelmetOf(wolf), NoHelmet);
    EXPECT_EQ(StoredText(world, wolf, UserTree::Helmet), std::to_string(NoHelmet));
    for (const char* kind : {"Vest", "Backpack", "Extra"}) {
        wolf.Tap(kind);
        Picture(world, wolf, kind);
    }
}

TEST(EquipmentJourney, AChangedPriceIsAskedForBeforeItIsTaken) {
    Playtest world;
    Player& wolf = world.PlayerInMenu("wolf");
    OpenHelmets(wolf);
    wolf.Tap("Combat Helmet (Olive)");
    wolf.Tap("Buy with coins");
    const std::string price = fmt::format("{}/Soldier/{}/ZizazurValue", Rules::Roots::Prices, OliveHelmet);
    // The price changes while the buy window is already open with the old one. The first "Buy"
    // must therefore take nothing and leave all 100 coins; the second accepts the new price, and
    // 100 - 60 leaves 40.
    world.Operate({"set", price, "60"});
    wolf.Tap("Buy");
    wolf.WaitToSee("The price has changed.");
    Picture(world, wolf, "price_changed");
    EXPECT_EQ(StoredText(world, wolf, UserTree::SoftCoins), "100");
    wolf.Tap("Buy");
    wolf.WaitToTap("Equip");
    EXPECT_EQ(StoredText(world, wolf, UserTree::SoftCoins), "40");
}

TEST(EquipmentJourney, TwoDevicesPayOnceAndSeeWhatIsLeft) {
    constexpr const char* Mail = "wolf@example.org";
    Playtest world;
    Player& phone = RegisteredInMenu(world, "phone", Mail, "wolf");
    Player& tablet = SignedInInMenu(world, "tablet", Mail);
    const std::array devices{&phone, &tablet};
    // This is the balance as the device itself displays it. The stored one could be right while a
    // device still shows old coins.
    const auto balance = [](Player& player) {
        return player.Find<MainManager>()->ui.allTexts.vavuzizOdazTexts.at(0)->GetText();
    };

    for (Player* device : devices) {
        OpenHelmets(*device);
        device->Tap("Boonie Hat (Woodland)");
        device->Tap("Buy with coins");
    }
    // Both windows are open before either device buys, and neither purchase is waited for in
    // between. The hat must be paid for once, yet both devices must offer to equip it and show the
    // 40 coins that are left.
    phone.Tap("Buy");
    tablet.Tap("Buy");
    for (Player* device : devices) {
        device->WaitToTap("Equip");
        world.RunUntil([&] { return balance(*device) == "40"; });
    }
    EXPECT_EQ(StoredText(world, phone, UserTree::SoftCoins), "40");

    // The tablet learns that the phone has spent the coins, too.
    world.Operate({"grant", "wolf", "soft", "60"});
    // The grant brings 40 up to 100, and the phone spends it all on the helmet. The tablet has had
    // no purchase of its own since, so its refusal and its balance of 0 both depend on what the
    // phone did.
    phone.Tap("Combat Helmet (Olive)");
    phone.Tap("Buy with coins");
    phone.Tap("Buy");
    phone.WaitToTap("Equip");
    tablet.Tap("Boonie Hat (Desert)");
    tablet.Tap("Buy with coins");
    tablet.Tap("Buy");
    tablet.WaitToSee("Complete tasks in operations to earn more.");
    world.RunUntil([&] { return balance(tablet) == "0"; });
}

TEST(EquipmentJourney, WhatOneDeviceBuysAndEquipsTheOtherKnowsAtOnce) {
    constexpr const char* Mail = "wolf@example.org";
    Playtest world;
    Player& phone = RegisteredInMenu(world, "phone", Mail, "wolf");
    world.Operate({"grant", "wolf", "experience", "9000"});
    world.Operate({"grant", "wolf", "soft", "9000"});
    // The phone starts again and the tablet signs in only after the grants, so both begin with the
    // granted rank and coins.
    phone.Restart();
    WaitForMenu(world, phone);
    Player& tablet = SignedInInMenu(world, "tablet", Mail);
    const auto chooseSmg = [](Player& player) {
        player.Tap("Equipment");
        player.WaitToTap("Weapon");
        player.Tap("Weapon");
        player.Tap("SMGs");
        player.Tap("Skarn 9");
    };
    // The tablet opens the weapon first and is then left alone while the phone buys and equips it.
    // The checks below tap nothing on the tablet, so its open page has to update by itself.
    chooseSmg(tablet);
    EXPECT_TRUE(tablet.CanTap("Buy with coins"));
    chooseSmg(phone);
    phone.Tap("Slot 2");
    BuyAndEquip(world, phone, "Skarn 9");
    EXPECT_FALSE(tablet.Sees("Empty")) << "the second slot";
    EXPECT_FALSE(tablet.CanTap("Buy with coins") || tablet.CanTap("Equip"));
    EXPECT_TRUE(tablet.CanTap("Customise"));
    EXPECT_TRUE(tablet.Sees("8,500")) << "what is left of the coins";

    phone.Tap("Soldier");
    phone.Tap("Helmet");
    BuyAndEquip(world, phone, "Combat Helmet (Olive)");
    // The tablet had its weapons open while the phone equipped the helmet, so this list was not on
    // show when the change arrived and must still tick the right row once opened.
    tablet.Tap("Soldier");
    tablet.Tap("Helmet");
    EXPECT_TRUE(IsTicked(tablet, "Combat Helmet (Olive)")) << "in a tab that was closed at the time";

    tablet.Tap("Back");
    BuyAndEquip(world, phone, "Boonie Hat (Woodland)");
    EXPECT_EQ(HelmetOf(tablet), WoodlandHat) << "in its lobby";
}

TEST(EquipmentJourney, WhatIsEquippedElsewhereWhileItOpensIsTicked) {
    constexpr int Nothing = -1;
    Playtest world;
    Player& wolf = Veteran(world, "wolf", WithSecondary(MarksmanRifle));
    // The stored weapon is changed 0 to 9 frames after the tap on "Equipment", so that the change
    // falls at different moments of the screen's opening. Odd passes store the rifle and even ones
    // nothing; as the player starts with the rifle, every pass is a real change from the one
    // before.
    for (int frames = 0; frames < 10; ++frames) {
        const bool carriesIt = frames % 2 != 0;
        wolf.Tap("Equipment");
        world.RunFor(frames * world.frameTime);
        Store(world, PathOf(wolf, UserTree::Secondary), carriesIt ? MarksmanRifle : Nothing);
        wolf.WaitToTap("Weapon");
        wolf.Tap("Weapon");
        wolf.Tap("Snipers");
        EXPECT_EQ(IsTicked(wolf, "Halvik DMR"), carriesIt) << frames;
        wolf.Tap("Back");
    }
}

TEST(EquipmentJourney, AHoodTellsThatItCoversTheHelmet) {
    Playtest world;
    Player& wolf = RichVeteran(world);
    wolf.Tap("Equipment");
    wolf.WaitToTap("Helmet");
    wolf.ScrollTo("Hooded Smock (Tiger)");
    BuyAndEquip(world, wolf, "Hooded Smock (Tiger)");
    wolf.Tap("Helmet");
    wolf.Tap("Combat Helmet (Olive)");
    // The helmet is only chosen here, not bought: the hint must already appear for something that
    // is being tried on.
    EXPECT_TRUE(wolf.Sees("Covered by your other gear."));
    Picture(world, wolf, "helmet_below_a_hood");
    wolf.Tap("Vest");
    wolf.Tap("Standard issue");
    // The hint belongs to the item that is chosen, so it must go once a piece from another tab is
    // chosen.
    EXPECT_FALSE(wolf.Sees("Covered by your other gear."));
}

TEST(EquipmentJourney, TheLobbysKeysLeaveItsCameraAlone) {
    Playtest world;
    Player& wolf = world.PlayerInMenu("wolf", {.touchControls = false});
    const Entity& camera = wolf.Find<MainManager>()->menuCameraAnimation->GetEntity();
    // The two seconds let the camera finish its move, so that places at rest are compared and not
    // points along the way.
    const auto placeAfter = [&](Key key) {
        wolf.Press(key);
        world.RunFor(2s);
        return camera.Position();
    };
    const Vec3 lobby = placeAfter(Key::U);
    // This shows that the keys do move the camera in the lobby. Without it, the check in the
    // equipment screen would also pass if the key presses had no effect anywhere.
    EXPECT_GT(glm::distance(placeAfter(Key::Y), lobby), 0.1f);
    OpenHelmets(wolf);
    world.RunFor(2s);
    const Vec3 head = camera.Position();
    for (const Key key : {Key::Y, Key::U}) {
        EXPECT_LT(glm::distance(placeAfter(key), head), 0.01f);
    }
}

TEST(EquipmentJourney, ASecondWeaponGoesIntoItsOwnSlot) {
    Playtest world;
    Player& wolf = world.PlayerInMenu("wolf");
    const auto openWeapons = [&] {
        wolf.Tap("Equipment");
        wolf.WaitToTap("Weapon");
        wolf.Tap("Weapon");
        world.RunFor(500ms);
    };
    openWeapons();
    Picture(world, wolf, "weapons_new_player");
    // The second slot is still locked for a new player, so this tap must change nothing: the
    // comparison stays with the carbine in the first slot.
    wolf.Tap("Slot 2");
    wolf.Tap("SMGs");
    wolf.Tap("Skarn 9");
    EXPECT_TRUE(wolf.Sees("Compared with VK-4 Carbine")) << "the locked slot is not selected";

    const std::string secondSlot = PathOf(wolf, UserTree::Secondary).Text();
    // The client is closed while rank, coins and the second slot are changed, so it meets the
    // weapon number 99 in the record it loads at the start. Such an unknown number must show as an
    // empty slot.
    wolf.Quit();
    world.Operate({"grant", "wolf", "experience", "9000"});
    world.Operate({"grant", "wolf", "soft", "5000"});
    world.Operate({"set", secondSlot, "99"});
    wolf.Launch();
    WaitForMenu(world, wolf);
    openWeapons();
    wolf.Tap("Slot 2");
    EXPECT_TRUE(wolf.Sees("Empty")) << "no weapon has that number";
    wolf.Tap("Slot 1");
    wolf.Tap("SMGs");
    wolf.Tap("Skarn 9");
    Picture(world, wolf, "weapon_for_sale");
    wolf.Tap("Buy with coins");
    wolf.Tap("Buy");
    wolf.WaitToTap("Equip");
    // "Equip" acts on the slot that is selected. The weapon was bought with the first slot
    // selected, so changing over here must leave the carbine, number 0, where it is and put number
    // 2 into the second.
    wolf.Tap("Slot 2");
    EXPECT_FALSE(wolf.Sees("Compared with")) << "an empty slot has nothing to compare with";
    wolf.Tap("Equip");
    wolf.WaitToTap("Take off");
    Picture(world, wolf, "two_weapons");
    EXPECT_EQ(StoredText(world, wolf, UserTree::Primary), "0");
    EXPECT_EQ(StoredText(world, wolf, UserTree::Secondary), "2");
    wolf.Tap("Snipers");
    wolf.Tap("Halvik DMR");
    // The second slot is still selected, so the comparison is now with the weapon that was just
    // put there and no longer with the carbine.
    EXPECT_TRUE(wolf.Sees("Compared with Skarn 9"));
    Picture(world, wolf, "weapon_compared");
    wolf.Tap("Ostrel 50");
    Picture(world, wolf, "longest_weapon");
    wolf.Tap("Inspect");
    Picture(world, wolf, "longest_weapon_inspected");
    wolf.Tap("Back");

    wolf.Tap("Slot 2");
    wolf.Tap("Take off");
    wolf.WaitToTap("Equip");
    // An empty slot is stored as -1, because 0 is already the number of the carbine.
    EXPECT_EQ(StoredText(world, wolf, UserTree::Secondary), "-1");
    wolf.Tap("Slot 1");
    wolf.Tap("SMGs");
    wolf.Tap("Skarn 9");
    // The same weapon now goes into the first slot, where it replaces the carbine: the stored
    // number turns from 0 into 2. It was taken out of the second slot beforehand.
    wolf.Tap("Equip");
    world.RunFor(3s);
    EXPECT_EQ(StoredText(world, wolf, UserTree::Primary), "2");
    wolf.Tap("Back");
    Picture(world, wolf, "lobby_with_smg");
}

void OpenVehicles(Player& player, const std::string& tab) {
    player.Tap("Equipment");
    player.WaitToTap(tab);
    player.Tap(tab);
}

/// Goes to the board in a match where such vehicles are called, and opens it.
void OpenSpawner(Player& player, SoldierControls& hands, Interactive kind, const std::string& prompt) {
    // The soldier is put beside the board first, and the prompt is waited for before it is tapped.
    hands.PlaceAt(kind);
    player.WaitToTap(prompt);
    player.Tap(prompt);
}

TEST(EquipmentJourney, ABoughtVehicleWaitsAtTheBaseAsItWasPainted) {
    constexpr int Quad = 23;
    constexpr int Desert = 1;
    constexpr int Mast = 5;
    Playtest world;
    Player& wolf = RichVeteran(world);
    OpenVehicles(wolf, "Vehicle");
    Picture(world, wolf, "vehicles");
    wolf.DragAt({150, 420}, {300, 420});
    Picture(world, wolf, "vehicle_turned");
    wolf.Tap("MRAP Tab");
    wolf.Tap("Adder");
    Picture(world, wolf, "armed_vehicle");
    wolf.Tap("MBT Tab");
    // Only the tab has been tapped, no vehicle in it, so the weight has to be on show without a
    // choice.
    EXPECT_TRUE(wolf.Sees("55,000 kg")) << "the stage still shows what another tab lists";
    Picture(world, wolf, "tanks");
    wolf.Tap("Colossus");
    EXPECT_TRUE(wolf.Sees("Unlocks at rank 33"));
    Picture(world, wolf, "largest_vehicle");
    wolf.Tap("Inspect");
    Picture(world, wolf, "largest_vehicle_inspected");
    wolf.DragAt({400, 420}, {200, 420});
    Picture(world, wolf, "largest_vehicle_turned");
    wolf.Tap("Back");

    wolf.Tap("UTV Tab");
    BuyAndEquip(world, wolf, "Hare Quad");
    // The number stored here is the one that the called vehicle must carry in the match further
    // down.
    EXPECT_EQ(StoredText(world, wolf, UserTree::MainVehicle), std::to_string(Quad));
    Picture(world, wolf, "vehicle_equipped");
    wolf.Tap("Customise");
    wolf.Tap("Woodland");
    Picture(world, wolf, "vehicle_paint");
    BuyAndEquip(world, wolf, "Desert");
    wolf.Tap("Flag Tab");
    BuyAndEquip(world, wolf, "Flag Mast");
    Picture(world, wolf, "vehicle_flag");
    wolf.Tap("Back");
    wolf.Tap("Truck Tab");
    wolf.Tap("Packhorse");
    Picture(world, wolf, "vehicle_compared");
    wolf.Tap("Back");
    Picture(world, wolf, "lobby_after_vehicles");

    // The second player is there to show that the vehicle, its paint and its flag look the same to
    // others as to the owner.
    Player& hawk = world.PlayerInMenu("hawk");
    MatchRoom(world).EnterTogether({&wolf, &hawk});
    SoldierControls hands(world, wolf);
    OpenSpawner(wolf, hands, Interactive::vehicleSpawner, "Call a vehicle");
    Picture(world, wolf, "call_a_vehicle");
    wolf.Tap("Hare Quad");
    wolf.WaitToSee("is waiting in the vehicle park", 6s);
    world.RunFor(1s);
    for (Player* player : {&wolf, &hawk}) {
        // The look-up is static, so it is run inside each player in turn to search that player's
        // own copy of the match. The owner is the first player both times.
        const auto quad = player->Inside([&] { return VehicleBehaviour::OwnedBy(hands.Soldier().userId); });
        ASSERT_TRUE(quad);
        EXPECT_EQ(quad->vehicleAbilities->id, Quad);
        EXPECT_EQ(quad->vehicleRenderer.vehicleVisualManager->UsingSkin(), Desert);
        EXPECT_EQ(quad->vehicleRenderer.vehicleVisualManager->UsingFlag(), Mast);
    }
    const auto quad = wolf.Inside([&] { return VehicleBehaviour::OwnedBy(hands.Soldier().userId); });
    // The point lies 0.8 above the vehicle's origin, so that the picture is not aimed at its base.
    hands.AimAt(quad->GetEntity().TransformPoint({0, 0.8f, 0}));
    Picture(world, wolf, "called_vehicle");
}

TEST(EquipmentJourney, AFirstHelicopterIsPaintedAndCarriesNoFlag) {
    Playtest world;
    Player& wolf = RichVeteran(world);
    world.Operate({"set", "Store/Equipments/PublicData/Helicopters/4/HideInEquipment", "true"});
    OpenVehicles(wolf, "Helicopter");
    Picture(world, wolf, "helicopters");
    wolf.Tap("Pelican");
    Picture(world, wolf, "largest_helicopter");
    wolf.Tap("Inspect");
    Picture(world, wolf, "largest_helicopter_inspected");
    wolf.Tap("Back");
    wolf.Tap("Attack Tab");
    wolf.Tap("Harpy");
    Picture(world, wolf, "attack_helicopter");
    wolf.Tap("Utility Tab");
    BuyAndEquip(world, wolf, "Heron");
    // The Heron has number 0, and so has the first land vehicle. Both are painted or flagged below
    // to show that their looks are kept apart although the number is the same.
    EXPECT_EQ(StoredText(world, wolf, UserTree::Helicopter), "0");
    wolf.Tap("Customise");
    EXPECT_FALSE(wolf.CanTap("Flag Tab"));
    BuyAndEquip(world, wolf, "Desert");
    Picture(world, wolf, "helicopter_paint");

    // The land vehicle of the same number keeps its own paint, and its flag can be taken off again.
    wolf.Tap("Back");
    wolf.Tap("Vehicle");
    wolf.Tap("Customise");
    Picture(world, wolf, "first_vehicle_paint");
    wolf.Tap("Flag Tab");
    BuyAndEquip(world, wolf, "Flag Mast");
    // The mast is bought and equipped first, so that choosing "None" really has a flag to take
    // off.
    wolf.Tap("None");
    world.RunFor(3s);
    Picture(world, wolf, "flag_taken_off");
    // Inactive models are included because the helicopter and the land vehicle are not both on
    // show at once.
    const auto models = wolf.FindAll<Kestrum::Morvask2::VehicleVisualManager>(Inactive::Include);
    std::vector<std::pair<int, int>> looks;
    for (const auto& model : models) {
        if (model->item->id == 0) {
            looks.emplace_back(model->UsingSkin(), model->UsingFlag());
        }
    }
    std::ranges::sort(looks);
    // Sorting makes the order in which the models are found irrelevant. {0, 4} is the land
    // vehicle, with its own paint and the mast taken off; {1, -1} is the helicopter in Desert,
    // which has no flag at all.
    EXPECT_EQ(looks, (std::vector<std::pair<int, int>>{{0, 4}, {1, -1}}));

    MatchRoom(world).EnterTogether({&wolf});
    SoldierControls hands(world, wolf);
    OpenSpawner(wolf, hands, Interactive::HelicopterSpawner, "Call a helicopter");
    Picture(world, wolf, "call_a_helicopter");
    wolf.Tap("Heron");
    wolf.WaitToSee("is waiting", 6s);
    const auto heron = wolf.Inside([&] { return VehicleBehaviour::OwnedBy(hands.Soldier().userId); });
    EXPECT_EQ(heron->vehicleRenderer.vehicleVisualManager->UsingSkin(), 1);
    hands.AimAt(heron->GetEntity().TransformPoint({0, 1.5f, 0}));
    Picture(world, wolf, "called_helicopter");
}

TEST(EquipmentJourney, AnAnswerFindsItsItemAfterTheScreenWasLeft) {
    Playtest world;
    Player& wolf = world.PlayerInMenu("wolf");
    const std::string prices = "Store/Equipments/PublicData/Soldier/";
    // Three items are changed before the list is opened: 15 costs 90, which a new player's 100
    // coins still cover, 14 can no longer be bought, and 13 is hidden.
    world.Operate({"set", prices + "15/ZizazurValue", "90"});
    world.Operate({"set", prices + "14/CostType", "0"});
    world.Operate({"set", prices + "13/HideInEquipment", "true"});
    OpenHelmets(wolf);
    EXPECT_FALSE(wolf.Sees("Boonie Hat (Woodland)"));
    wolf.Tap("Boonie Hat (Desert)");
    EXPECT_TRUE(wolf.Sees("Not for sale"));
    wolf.Tap("Standard issue");
    EXPECT_EQ(HelmetOf(wolf), NoHelmet) << "what was only tried on comes off";
    wolf.Tap("Combat Helmet (Olive)");
    EXPECT_TRUE(wolf.Sees("90"));
    wolf.Tap("Buy with coins");
    wolf.Tap("Buy");
    wolf.WaitToTap("Equip");

    // With 400 ms of delay, the answer cannot be there after 300 ms, so the lobby must still show
    // a bare head. The screen is then opened anew while the request is under way, and the answer
    // has to reach the soldier although the screen that asked is gone.
    world.network.SetConditions("wolf", {.delay = 400ms});
    wolf.Tap("Equip");
    wolf.Tap("Back");
    world.RunFor(300ms);
    EXPECT_EQ(HelmetOf(wolf), NoHelmet) << "not before the server agrees";
    OpenHelmets(wolf);
    world.RunFor(5s);
    EXPECT_EQ(HelmetOf(wolf), OliveHelmet);

    world.Servers().StopCloud();
    wolf.Tap("Back");
    wolf.Tap("Equipment");
    // The opening has to give up before the lobby can be used again, hence the long wait.
    wolf.WaitToTap("Play", 60s);
    EXPECT_FALSE(wolf.Sees("Backpack")) << "without prices the screen stays shut";
}

}  // namespace
}  // namespace Testing
