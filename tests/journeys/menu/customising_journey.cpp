/*
 * Follows weapons through the customising screens: unlocking, buying, equipping and previewing,
 * and then into a match. The first test checks the same fitted weapon in the menu and on the
 * soldier in the match. The second disturbs the exchange with the server by delays, a withdrawn
 * item, a changed slot and an outage. In both, the stored records and the visible models must
 * agree in the end.
 */
#include <gtest/gtest.h>

#include "engine/render/mesh_renderer.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/match/soldier/player_weapon.h"
#include "game/menu/shell/main_manager.h"
#include "game/menu/stage/all_weapon_menu_manager.h"
#include "game/services/character/player_visiual_manager.h"
#include "game/services/items/weapon_visual_manager.h"
#include "journeys/menu/fitting_room.h"
#include "server/host/host.h"
#include "support/playtest/menu_steps.h"
#include "support/playtest/observations.h"
#include "support/playtest/range.h"
#include "support/playtest/veteran.h"

namespace Testing {
namespace {

using namespace Engine;
using Kestrum::Morvask2::GameManagement::MainManager;
using namespace Kestrum::Morvask2::Item;

// These ids are also keys in the stored records, so the numbers must match the game's data:
// Carbine is the 0 and PrismSight the 9 in the path that the first test sets.
constexpr int Carbine = 0;
constexpr int Smg = 2;
constexpr int Woodland = 5;
constexpr int PrismSight = 9;
constexpr int Silencer = 14;

void OpenWeapons(Player& player) {
    player.WaitToTap("Equipment");
    player.Tap("Equipment");
    player.WaitToTap("Weapon");
    player.Tap("Weapon");
}

/// Checks that the model shows the chosen paint and attachments.
void ExpectFitted(const WeaponVisualManager& weapon) {
    EXPECT_EQ(weapon.UsingSkin(), Woodland);
    const MaterialRef paint = weapon.mainObject->GetInChildren<MeshRenderer>(Inactive::Include)->Materials().at(0);
    for (const WeaponSkin& skin : weapon.weaponSkins) {
        // Compares in both directions: Woodland must be the material in use, and no other skin may
        // be.
        EXPECT_EQ(skin.skin_1024 == paint, skin.id == Woodland) << skin.id;
    }
    for (const WeaponAttachment& attachment : weapon.weaponAttachmentItems) {
        // NoGrip counts as fitted because the test only looks at a grip and never buys one, so the
        // model for the empty place has to be shown.
        const bool isFitted = attachment.id == PrismSight || attachment.id == Silencer || attachment.id == NoGrip;
        EXPECT_EQ(attachment.model->IsActiveSelf(), isFitted) << attachment.id;
    }
}

TEST(EquipmentJourney, KillsUnlockASightThatIsThenSeenThroughInTheMatch) {
    Range range;
    Playtest& world = range.world;
    Player& wolf = range.master;
    // One kill is now enough for the sight; the angled grip keeps its own requirement and stays
    // locked further down.
    world.Operate({"set", "Store/Equipments/PublicData/Weapons/0/Attachments/9/RequireKill", "1"});
    const EnemyRef enemy = range.AddEnemy(Range::At(0, -40));
    range.hands.Draw();
    // Aims at the head for as long as the enemy exists. Its reference turns empty with its death,
    // which ends the shooting; 60 seconds is the limit.
    range.hands.ShootAt([&] { return enemy ? ZoneOf(enemy, "Head") : Vec3(); }, [&] { return !enemy; }, 60s);
    world.RunFor(2s);
    LeaveMatch(wolf);
    WaitForMenu(world, wolf);
    // The grants are made while the game is closed, so it starts with the new experience and
    // coins.
    wolf.Quit();
    world.Operate({"grant", "wolf", "experience", "9000"});
    world.Operate({"grant", "wolf", "soft", "9000"});
    wolf.Launch();
    WaitForMenu(world, wolf);

    const Ref<Entity> lobbySoldier = wolf.Find<MainManager>()->lobbySoldier->GetEntity();
    // Kept from before the weapon is dragged around, to show later that the soldier in the lobby
    // did not turn with it.
    const Quat stance = lobbySoldier->LocalRotation();
    OpenWeapons(wolf);
    Picture(world, wolf, "weapon_equipped");
    wolf.Tap("Inspect");
    Picture(world, wolf, "weapon_inspected");
    wolf.DragAt({200, 360}, {420, 360});
    Picture(world, wolf, "weapon_turned");
    wolf.Tap("Back");
    wolf.Tap("Customise");
    Picture(world, wolf, "customise");
    wolf.Tap("Grip Tab");
    wolf.Tap("Angled Grip");
    // The kill from the range counts here too, but the grip needs 40.
    EXPECT_TRUE(wolf.Sees("1/40"));
    EXPECT_FALSE(wolf.CanTap("Buy with coins"));
    Picture(world, wolf, "attachment_kill_lock");
    wolf.Tap("Scope Tab");
    wolf.Tap("2x Prism Sight");
    Picture(world, wolf, "attachment_for_sale");
    BuyAndEquip(world, wolf);
    wolf.Tap("Muzzle Tab");
    wolf.Tap("Silencer");
    BuyAndEquip(world, wolf);
    wolf.Tap("Skin Tab");
    wolf.Tap("Woodland");
    BuyAndEquip(world, wolf);
    Picture(world, wolf, "attachments_equipped");
    // Only a preview, as the rank is too low. After "Back" the weapon must wear the bought
    // Woodland again, which ExpectFitted checks below.
    wolf.Tap("Tiger Stripe");
    Picture(world, wolf, "attachment_rank_lock");
    wolf.Tap("Back");
    Picture(world, wolf, "weapon_after_customising");
    wolf.Tap("Back");
    Picture(world, wolf, "lobby_with_customised_weapon");
    EXPECT_EQ(lobbySoldier->LocalRotation(), stance) << "only the weapon was turned";
    for (const auto& set : wolf.FindAll<AllWeaponMenuManager>(Inactive::Include)) {
        ExpectFitted(*set->ModelOf(Carbine));
    }

    OpenWeapons(wolf);
    wolf.Tap("SMGs");
    wolf.Tap("Skarn 9");
    wolf.Tap("Slot 2");
    BuyAndEquip(world, wolf);

    Player& hawk = world.PlayerInMenu("hawk");
    MatchRoom(world).EnterTogether({&wolf, &hawk});
    SoldierControls hands(world, wolf);
    hands.Draw(1);
    // The second slot has index 1 in the match, and the weapon put there in the menu must come
    // out.
    EXPECT_EQ(hands.Soldier().CurrentWeaponBehaviour()->abilities->id, Smg);
    hands.Draw(0);
    ExpectFitted(*SoldierOf(wolf, hawk)->GetEntity().GetInChildren<WeaponVisualManager>());
    hands.FireOnce();
    // The silencer must work in the other player's game as well, not just on the model.
    world.RunUntil([&] { return hawk.Hears("silenced"); }, 2s);
    hands.ToggleAim();
    Picture(world, wolf, "through_the_sight");
}

TEST(EquipmentJourney, AnAnswerFitsTheWeaponThatItWasAskedFor) {
    Playtest world;
    Player& wolf = Veteran(world, "wolf", {{UserTree::SoftCoins, 5'000}, {UserTree::Experience, 9'000}});
    OpenWeapons(wolf);
    wolf.Tap("SMGs");
    wolf.Tap("Skarn 9");
    wolf.Tap("Buy with coins");
    wolf.Tap("Buy");
    wolf.WaitToTap("Equip");
    wolf.Tap("Slot 2");
    wolf.Tap("Equip");
    wolf.WaitToTap("Customise");
    wolf.Tap("Customise");
    wolf.Tap("Desert");
    wolf.Tap("Buy with coins");
    wolf.Tap("Buy");
    wolf.WaitToTap("Equip");

    // Points to the record that says wolf owns skin 4, Desert, for this weapon. Removing it makes
    // the server's answer differ from what the screen showed.
    const std::string desert = PathOf(wolf, Path(UserTree::WeaponItems) / Smg / "HaveAttachments" / "4").Text();
    world.network.SetConditions("wolf", {.delay = 700ms});
    wolf.Tap("Equip");
    // Takes the skin away while the request to equip it is still travelling. The refusal must turn
    // the button back into an offer to buy.
    world.Operate({"set", desert, "null"});
    wolf.WaitToSee("You do not own");
    EXPECT_TRUE(wolf.CanTap("Buy with coins"));
    world.Operate({"set", desert, "1"});
    wolf.WaitToTap("Equip");

    wolf.Tap("Equip");
    wolf.Tap("Back");
    // Moves on to the other weapon before the delayed answer arrives. The skin must go to the SMG
    // it was asked for, and the carbine now on screen must keep its own.
    wolf.Tap("Slot 1");
    wolf.Tap("Customise");
    world.RunFor(6s);
    const auto skinOf = [&](int weapon) {
        return Stored(world, PathOf(wolf, Path(UserTree::WeaponItems) / weapon / "UsingAttachments" / "Skin")).Text();
    };
    EXPECT_EQ(skinOf(Smg), "4");
    EXPECT_EQ(skinOf(Carbine), "0");
    const Ref<AllWeaponMenuManager> held = wolf.Find<MainManager>()->lobbyWeapons;
    EXPECT_EQ(held->ModelOf(Smg)->UsingSkin(), 4);
    EXPECT_EQ(held->ModelOf(Carbine)->UsingSkin(), 0);
    EXPECT_EQ(held->currentPrimaryWeapon, Carbine) << "the first weapon stays in hand";

    // The player leaves in the middle of a preview, by another way than "Back".
    wolf.Tap("Woodland");
    wolf.Tap("Store diamond");
    wolf.WaitToSee("Room cards");
    wolf.Tap("Back");
    OpenWeapons(wolf);
    wolf.WaitToTap("Slot 1");
    EXPECT_TRUE(wolf.Sees("Inspect")) << "the lists are back";
    wolf.Tap("Customise");
    wolf.Tap("Desert");

    // Remembered before the cloud stops between opening the purchase and confirming it. The lost
    // purchase must not cost any coins.
    const std::string coins = Stored(world, PathOf(wolf, UserTree::SoftCoins)).Text();
    wolf.Tap("Buy with coins");
    world.Servers().StopCloud();
    wolf.Tap("Buy");
    wolf.WaitToSee("Connection lost", 60s);
    ASSERT_TRUE(world.Servers().StartCloud());
    EXPECT_EQ(Stored(world, PathOf(wolf, UserTree::SoftCoins)).Text(), coins);
}

}  // namespace
}  // namespace Testing
