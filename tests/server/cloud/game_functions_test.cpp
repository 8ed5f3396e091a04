/*
 * Calls the game's server functions as a player's client would and compares both the answer and
 * the stored tree with what the rules of the shop, the equipment and the rewards demand. The
 * fixture registers one player and wraps each function in a short helper that returns "200" or an
 * error key. A test first writes prices, ranks or balances straight into the store, then makes its
 * calls, then reads the player's records back. Time limits are tested by moving the calendar of a
 * simulated clock, so no test has to wait.
 */
#include <gtest/gtest.h>

#include "game_world.h"
#include "rules/ranks.h"

namespace Testing {
namespace {

using namespace std::chrono_literals;
using namespace Rules::UserTree;
using Engine::Json;

// The tests put balances at this value to show that they stop there.
constexpr int Most = std::numeric_limits<int>::max();

// Items of the catalogue. The tests set their prices, so that tuning those breaks nothing here.
constexpr int Hat = 13;
// Ids are counted separately for each kind of item, which is why Sight and Gunship can both be 8.
constexpr int Smg = 2;
constexpr int RankFiveRifle = 6;
constexpr int Sight = 8;
constexpr int NoFlag = 4;
constexpr int Mast = 5;
constexpr int Tank = 43;
constexpr int Gunship = 8;
// A kill reported with this id is accepted and paid, but gets no entry in the vehicle statistics.
constexpr int Unknown = 255;

class GameFunctions : public testing::Test, public GameWorld {
protected:
    // The arguments are JSON text, so that a case can also hold what the helpers below cannot
    // express: null, a number in quotes, a missing field or a number beyond 32 bits.
    struct Case {
        const char* function;
        const char* arguments;
        const char* errorKey;
    };

    /// Returns "200", or the error key.
    std::string Call(const char* function, const Json& arguments = nullptr) {
        const auto answer = Await(wolf.client.Call(function, arguments));
        return answer ? answer->Text() : answer.Failure().message;
    }
    // Currency 1 takes ZizazurValue from the soft coins, and currency 2 takes MorvaskValue from
    // the premium coins.
    std::string Buy(int kind, int id, int currency = 1) {
        return Call("BuyItem", {{"itemType", kind}, {"itemId", id}, {"costType", currency}});
    }
    std::string BuyAttachment(int kind, int parent, int id) {
        return Call("buyAttachment", {{"itemType", kind}, {"itemId", parent}, {"attachmentId", id}, {"costType", 1}});
    }
    // The slot numbers are not the kinds used for buying: a helmet is bought as kind 0 and worn in
    // slot 2, a weapon is bought as kind 1 and carried in slot 5 or 6. The parent is the weapon or
    // vehicle that an attachment belongs to.
    std::string Equip(int slot, int id, int parent = 0) {
        return Call("equipItem", {{"itemType", slot}, {"itemId", id}, {"parentItem", parent}});
    }
    std::string Kill(int reason, int weapon, bool isHeadshot = false) {
        return Call("killSandboxEnemy", {{"reason", reason}, {"wepId", weapon}, {"isHeadshot", isHeadshot}});
    }

    void SetPrice(const std::string& route, const Json& more = Json::object()) {
        // CostType 3 accepts both currencies, while 1 and 2 accept just the one of that number.
        // Fields in more replace those of the same name, so {"CostType", 2} leaves both values as
        // they are.
        Json record = {{"CostType", 3}, {"ZizazurValue", 30}, {"MorvaskValue", 4}};
        record.update(more);
        Put(Path(Rules::Roots::Prices).Join(Path(route)), record);
    }
    void SetRank(int rank) {
        // Ranks count from 1 and the table from 0, so rank 5 reads entry 4. The player gets the
        // least experience that reaches the rank. A rank of 0 would read in front of the table.
        Put(wolf.At(Experience), Kestrum::Morvask2::Rank::RankSystem::SetupRankValues()[rank - 1].MinExperience);
    }
    // A route where nothing is stored gives null, which the tests use to show that something does
    // not exist.
    Json Own(const Path& route) { return Stored(wolf.At(route)); }

    const User wolf = Registered("wolf");
};

TEST_F(GameFunctions, ARefusalGivesItsKeyAndChangesNothing) {
    // Takes the name that one of the changeUsername cases asks for.
    Registered("hawk");
    // Each price spoils one condition and leaves the others in order, so that a case gets its key
    // for the reason it is meant to test. Soldier/13, for example, takes premium coins alone:
    // paying with currency 1 gives notAvailable, and paying with currency 2 gets as far as the
    // empty purse and gives insufficientBalance.
    SetPrice("Soldier/13", {{"CostType", 2}});
    SetPrice("Soldier/14", {{"HideInEquipment", true}});
    SetPrice("Soldier/15", {{"ZizazurValue", -5}});
    SetPrice("Soldier/4");
    Put(Path(Rules::Roots::Prices) / "Soldier" / 5, nullptr);
    SetPrice("Soldier/16");
    SetPrice("Weapons/2", {{"CostType", 1}});
    SetPrice("Weapons/3", {{"HideInEquipment", true}});
    SetPrice("LandVehicles/0");
    SetPrice("LandVehicles/1", {{"CostType", 1}});
    SetPrice("LandVehicles/2");
    SetPrice("LandVehicles/0/Attachments/0");
    SetPrice("LandVehicles/0/Attachments/1", {{"CostType", 1}});
    SetPrice("Helicopters/0", {{"CostType", 2}});
    SetPrice("Helicopters/1");
    SetPrice("Weapons/0/Attachments/0");
    SetPrice("Weapons/0/Attachments/11", {{"HideInEquipment", true}});
    SetPrice("Weapons/0/Attachments/13", {{"CostType", 1}});
    // Criteria 1 asks for kills with the weapon and criteria 3 for a rank. The fresh player has
    // neither, so both give InsufficientScore, whereas criteria 2 cannot be bought at all.
    SetPrice("Weapons/0/Attachments/8", {{"UnlockCriteria", 1}, {"RequireKill", 1}});
    SetPrice("Weapons/0/Attachments/9", {{"UnlockCriteria", 3}, {"RequireLevel", 2}});
    SetPrice("Weapons/0/Attachments/10", {{"UnlockCriteria", 2}});
    // Malformed arguments give sww_1 before any price matters. The id 4294967309 is 2^32 + 13: cut
    // down to 32 bits it would become 13 and pass for the hat. The negative price of Soldier/15
    // gives sww_2 instead, since there the stored data is at fault and not the request.
    const Case cases[] = {
        {"BuyItem", "null", "sww_1"},
        {"BuyItem", R"({"itemType": 0, "itemId": "13", "costType": 2})", "sww_1"},
        {"BuyItem", R"({"itemType": 0, "itemId": -1, "costType": 2})", "sww_1"},
        {"BuyItem", R"({"itemType": 0, "itemId": 4294967309, "costType": 2})", "sww_1"},
        {"BuyItem", R"({"itemType": 0, "itemId": 13, "costType": 0})", "sww_1"},
        {"BuyItem", R"({"itemType": 0, "itemId": 13, "costType": 3})", "sww_1"},
        {"BuyItem", R"({"itemType": 4, "itemId": 0, "costType": 1})", "sww_1"},
        {"BuyItem", R"({"itemType": 0, "itemId": 13, "costType": 1})", "notAvailable"},
        {"BuyItem", R"({"itemType": 0, "itemId": 13, "costType": 2})", "insufficientBalance"},
        {"BuyItem", R"({"itemType": 0, "itemId": 14, "costType": 1})", "notAvailable"},
        {"BuyItem", R"({"itemType": 0, "itemId": 15, "costType": 1})", "sww_2"},
        {"BuyItem", R"({"itemType": 0, "itemId": 4, "costType": 1})", "notAvailable"},
        {"BuyItem", R"({"itemType": 0, "itemId": 5, "costType": 1})", "notAvailable"},
        {"BuyItem", R"({"itemType": 1, "itemId": 900, "costType": 1})", "notAvailable"},
        {"BuyItem", R"({"itemType": 1, "itemId": 6, "costType": 1})", "InsufficientScore"},
        {"BuyItem", R"({"itemType": 0, "itemId": 16, "costType": 1})", "InsufficientScore"},
        {"BuyItem", R"({"itemType": 1, "itemId": 0, "costType": 1})", "notAvailable"},
        {"BuyItem", R"({"itemType": 1, "itemId": 2, "costType": 2})", "notAvailable"},
        {"BuyItem", R"({"itemType": 1, "itemId": 3, "costType": 1})", "notAvailable"},
        {"BuyItem", R"({"itemType": 2, "itemId": 0, "costType": 1})", "notAvailable"},
        {"BuyItem", R"({"itemType": 2, "itemId": 1, "costType": 2})", "notAvailable"},
        {"BuyItem", R"({"itemType": 2, "itemId": 2, "costType": 1})", "InsufficientScore"},
        {"BuyItem", R"({"itemType": 3, "itemId": 0, "costType": 1})", "notAvailable"},
        {"BuyItem", R"({"itemType": 3, "itemId": 1, "costType": 1})", "InsufficientScore"},
        {"buyAttachment", R"({"itemType": 4, "itemId": 0, "attachmentId": 0, "costType": 1})", "notAvailable"},
        {"buyAttachment", R"({"itemType": 4, "itemId": 0, "attachmentId": 11, "costType": 1})", "notAvailable"},
        {"buyAttachment", R"({"itemType": 4, "itemId": 0, "attachmentId": 13, "costType": 2})", "notAvailable"},
        {"buyAttachment", R"({"itemType": 5, "itemId": 0, "attachmentId": 0, "costType": 1})", "notAvailable"},
        {"buyAttachment", R"({"itemType": 5, "itemId": 0, "attachmentId": 1, "costType": 2})", "notAvailable"},
        {"buyAttachment", R"({"itemType": 1, "itemId": 0, "attachmentId": 4, "costType": 1})", "sww_1"},
        {"buyAttachment", R"({"itemType": 4, "itemId": 2, "attachmentId": 4, "costType": 1})", "noHaveItem"},
        {"buyAttachment", R"({"itemType": 6, "itemId": 0, "attachmentId": 1, "costType": 1})", "noHaveItem"},
        {"buyAttachment", R"({"itemType": 4, "itemId": 0, "attachmentId": 8, "costType": 1})", "InsufficientScore"},
        {"buyAttachment", R"({"itemType": 4, "itemId": 0, "attachmentId": 9, "costType": 1})", "InsufficientScore"},
        {"buyAttachment", R"({"itemType": 4, "itemId": 0, "attachmentId": 10, "costType": 1})", "notAvailable"},
        {"equipItem", R"({"itemType": 17, "itemId": 0})", "sww_1"},
        {"equipItem", R"({"itemType": 2, "itemId": 13})", "noHaveItem"},
        {"equipItem", R"({"itemType": 2, "itemId": 4})", "notAvailable"},
        {"equipItem", R"({"itemType": 5, "itemId": 2})", "noHaveItem"},
        {"equipItem", R"({"itemType": 7, "itemId": 0})", "noHaveItem"},
        {"equipItem", R"({"itemType": 8, "itemId": 1})", "noHaveItem"},
        {"equipItem", R"({"itemType": 6, "itemId": 0})", "InsufficientScore"},
        {"equipItem", R"({"itemType": 10, "itemId": 8, "parentItem": 0})", "noHaveItem"},
        {"equipItem", R"({"itemType": 10, "itemId": 2, "parentItem": 0})", "notAvailable"},
        {"equipItem", R"({"itemType": 10, "itemId": 1, "parentItem": 2})", "noHaveItem"},
        {"equipItem", R"({"itemType": 13, "itemId": 5, "parentItem": 0})", "notAvailable"},
        {"equipItem", R"({"itemType": 13, "itemId": 1, "parentItem": 0})", "noHaveItem"},
        {"equipItem", R"({"itemType": 14, "itemId": 0, "parentItem": 0})", "noHaveItem"},
        {"equipItem", R"({"itemType": 15, "itemId": 5, "parentItem": 0})", "noHaveItem"},
        {"equipItem", R"({"itemType": 15, "itemId": 4, "parentItem": 1})", "noHaveItem"},
        {"unequipItem", R"({"itemType": 3})", "notAvailable"},
        {"unequipItem", R"({"itemType": 5})", "notAvailable"},
        {"unequipItem", R"({"itemType": 10, "parentItem": 2})", "noHaveItem"},
        {"buyRoomCard", R"({"itemId": 3})", "notAvailable"},
        {"buyRoomCard", R"({"itemId": 0})", "insufficientBalance"},
        {"spendRoomCard", "null", "insufficientBalance"},
        {"watchRewardedAd", R"({"adIndex": 1})", "sww_1"},
        {"killSandboxEnemy", R"({"reason": 4, "wepId": 0, "isHeadshot": true})", "sww_1"},
        {"killSandboxEnemy", R"({"reason": 0, "wepId": 0, "isHeadshot": 1})", "sww_1"},
        {"completeSandboxTask", R"({"taskType": 0, "taskClass": 3})", "sww_1"},
        {"changeUsername", R"({"requestedUsername": 1234})", "sww_1"},
        {"changeUsername", R"({"requestedUsername": "abc"})", "invalidUsername"},
        {"changeUsername", R"({"requestedUsername": "ab/cd"})", "invalidUsername"},
        {"changeUsername", R"({"requestedUsername": "hawk"})", "alreadyInUse"},
        {"changeUsername", R"({"requestedUsername": "lynx"})", "insufficientBalance"},
    };
    // The whole tree is compared, not just the player's part. A function that took the coins first
    // and refused afterwards would give the right key and still fail here.
    const Json before = Stored({});
    for (const auto& [function, arguments, errorKey] : cases) {
        EXPECT_EQ(Call(function, Json::parse(arguments)), errorKey) << function << arguments;
    }
    EXPECT_EQ(Stored({}), before);
}

TEST_F(GameFunctions, APurchaseIsPaidInTheChosenCurrencyAndIsNotEquipped) {
    Put(wolf.At(PremiumCoins), 10);
    // High enough that no purchase below fails for want of rank.
    SetRank(20);
    SetPrice("Soldier/13");
    SetPrice("Weapons/2");
    // The mark that makes a soldier item or a weapon unavailable does not stop the sale of a
    // helicopter.
    SetPrice("Helicopters/0", {{"HideInEquipment", true}});
    EXPECT_EQ(Buy(0, Hat), "200");
    EXPECT_EQ(Buy(1, Smg, 2), "200");
    EXPECT_EQ(Buy(3, 0), "200");
    // Two purchases at 30 leave 40 of the 100 soft coins that a new player has, and the one at 4
    // leaves 6 of the 10 premium coins.
    EXPECT_EQ(Own(Progression), Json::parse(R"({"VavuzizOdaz": 40, "MorvaskCoin": 6, "RoomCard": 0})"));
    EXPECT_EQ(Own(Helmet), 0);
    EXPECT_EQ(Own(Helicopter), nullptr);
    // A new weapon comes with one basic part for each of its four places, already owned and
    // fitted, and with a kill count of its own that starts at 0.
    const Json weapon = Own(Path(WeaponItems) / Smg);
    EXPECT_EQ(weapon["UsingAttachments"], Json::parse(R"({"Skin": 0, "Scope": 1, "Grip": 2, "Muzzle": 3})"));
    EXPECT_EQ(weapon["HaveAttachments"].size(), 4u);
    EXPECT_EQ(weapon["WeaponTotalKill"], 0);

    EXPECT_EQ(Equip(2, Hat), "200");
    EXPECT_EQ(Equip(7, 0), "200");
    EXPECT_EQ(Own(Helmet), Hat);
    EXPECT_EQ(Own(Helicopter), 0);
    // Taking a helmet off puts the basic one, 0, back in its place.
    EXPECT_EQ(Call("unequipItem", {{"itemType", 2}}), "200");
    EXPECT_EQ(Own(Helmet), 0);
}

TEST_F(GameFunctions, TheSecondWeaponNeedsRankFiveAndAnotherWeapon) {
    SetPrice("Weapons/2");
    SetPrice("Weapons/6");
    // Rank 4 is enough to buy the weapon but not to carry it as the second one, so the same call
    // to Equip is refused here and accepted one rank later.
    SetRank(4);
    ASSERT_EQ(Buy(1, Smg), "200");
    EXPECT_EQ(Equip(6, Smg), "InsufficientScore");
    SetRank(5);
    EXPECT_EQ(Buy(1, RankFiveRifle), "200");
    // Weapon 0 is already the primary one, and the same weapon cannot fill both slots. Two lines
    // below the rule is tested the other way round, with the Smg as secondary.
    EXPECT_EQ(Equip(6, 0), "notAvailable");
    EXPECT_EQ(Equip(6, Smg), "200");
    EXPECT_EQ(Equip(5, Smg), "notAvailable");
    // The second slot may be empty, which is stored as -1, as 0 is the id of a weapon.
    EXPECT_EQ(Call("unequipItem", {{"itemType", 6}, {"weaponIndex", 0}}), "200");
    EXPECT_EQ(Own(Secondary), -1);
}

TEST_F(GameFunctions, AttachmentsAreEarnedFittedAndTakenOff) {
    const Path scope = Path(WeaponItems).Join("0/UsingAttachments/Scope");
    SetPrice("Weapons/0/Attachments/8", {{"UnlockCriteria", 1}, {"RequireKill", 1}});
    // This one kill with weapon 0 fulfils RequireKill. Without it the purchase below would give
    // InsufficientScore, as it does in the test of refusals.
    ASSERT_EQ(Kill(0, 0), "200");
    EXPECT_EQ(BuyAttachment(4, 0, Sight), "200");
    EXPECT_EQ(BuyAttachment(4, 0, Sight), "notAvailable");
    EXPECT_EQ(Equip(10, Sight), "200");
    EXPECT_EQ(Own(scope), Sight);
    // The place is not left empty: scope 1, which came with the weapon, returns.
    EXPECT_EQ(Call("unequipItem", {{"itemType", 10}, {"parentItem", 0}}), "200");
    EXPECT_EQ(Own(scope), 1);

    const Path flag = Path(VehicleItems).Join("0/UsingAttachments/FlagModel");
    // The client names the Mast as the default flag, which the player does not own yet. The server
    // ignores this and stores NoFlag; otherwise the call would be a way to fit a flag without
    // paying.
    EXPECT_EQ(Call("unequipItem", {{"itemType", 15}, {"parentItem", 0}, {"defaultFlagId", Mast}}), "200");
    EXPECT_EQ(Own(flag), NoFlag);
    SetPrice("LandVehicles/0/Attachments/5");
    EXPECT_EQ(BuyAttachment(5, 0, Mast), "200");
    EXPECT_EQ(Equip(15, Mast), "200");
    EXPECT_EQ(Own(flag), Mast);
    // NoFlag needs no purchase, as long as the vehicle itself is owned.
    EXPECT_EQ(Equip(15, NoFlag), "200");
}

TEST_F(GameFunctions, TwoConnectionsCannotSpendTheSameCoins) {
    // With an email linked, a second device can sign in to the same account, so that two
    // connections act for one player.
    Must(Await(wolf.client.LinkEmail("wolf@example.org", "moonlight")));
    Client& tablet = NewClient("tablet");
    Must(Await(tablet.SignIn("wolf@example.org", "moonlight")));
    // Each price is the whole starting balance of 100, so the coins suffice for one of the two.
    SetPrice("Soldier/13", {{"ZizazurValue", 100}});
    SetPrice("Soldier/14", {{"ZizazurValue", 100}});

    // Both calls are sent before either answer is awaited. Waiting in between would turn this into
    // two ordinary purchases, one after the other.
    const auto first = wolf.client.Call("BuyItem", {{"itemType", 0}, {"itemId", 13}, {"costType", 1}});
    const auto second = tablet.Call("BuyItem", {{"itemType", 0}, {"itemId", 14}, {"costType", 1}});
    // The two comparisons differ just when one call succeeded and the other did not. Which one
    // wins is left open.
    EXPECT_NE(CodeOf(first) == Success, CodeOf(second) == Success);
    EXPECT_EQ(Own(SoftCoins), 0);
    EXPECT_EQ(Own(SoldierItems).size(), 6u);
}

TEST_F(GameFunctions, MatchesAreCountedOnceAndPaidWithTheBonusRoundedDown) {
    // One bonus is stored as a number and the other as text, and both have to be understood.
    Put("GameConfigs/TCBonus", 1.5);
    Put("GameConfigs/ExpBonus", "2");
    for (const auto& [reason, weapon] :
         {std::pair{0, Smg}, {1, Tank}, {2, Tank}, {2, Unknown}, {3, Gunship}, {3, Unknown}}) {
        ASSERT_EQ(Kill(reason, weapon), "200");
    }
    ASSERT_EQ(Kill(0, 0, true), "200");
    ASSERT_EQ(Call("completeSandboxTask", {{"taskType", 2}, {"taskClass", 1}}), "200");
    ASSERT_EQ(Call("playerDie"), "200");

    // The seven reports appear as six kills and one headshot. The tank is counted for reason 1 and
    // for reason 2, which makes 2, and the gunship once for reason 3.
    EXPECT_EQ(Own(Stats), Json::parse(R"({"Kills": 6, "Headshots": 1, "Deaths": 1, "Sandbox": {"TaskType": {"2": 1}},
        "VehicleStats": {"Landvehicles": {"43": 2}, "Helicopters": {"8": 1}}})"));
    // A kill with the Smg, which the player does not own, is paid but must not create a record for
    // that weapon. The 1 below comes from the headshot with weapon 0.
    EXPECT_EQ(Own(WeaponItems).size(), 1u);
    EXPECT_EQ(Own(Path(WeaponItems).Join("0/WeaponTotalKill")), 1);
    EXPECT_EQ(Own(Experience), 7 * 50 + 800);
    // The fraction is dropped for each kill and not at the end, so the sum is 100 + 154 + 450 =
    // 704. The 450 soft coins and the 10 premium coins are the reward for the one task.
    EXPECT_EQ(Own(SoftCoins), 100 + 7 * 22 + 450);
    EXPECT_EQ(Own(PremiumCoins), 10);
}

TEST_F(GameFunctions, ReportsThatNobodyCouldHavePlayedPayNothing) {
    int paid = 0;
    // The calendar is not moved during the loop, so these reports come practically at once. Ten
    // are paid at 20 premium coins each, which makes the 200 below, and the other ninety get
    // nothing.
    for (int report = 0; report < 100; ++report) {
        paid += Call("completeSandboxTask", {{"taskType", 0}, {"taskClass", 2}}) == "200" ? 1 : 0;
    }
    EXPECT_EQ(paid, 10);
    EXPECT_EQ(Own(PremiumCoins), 200);
    // Kills have an allowance of their own, which the used-up one for tasks does not touch.
    EXPECT_EQ(Kill(0, 0), "200");
    for (const char* answer : {"timeLimit", "200"}) {  // one in 20 s, however often one asks
        // After 11 s the report is refused and after 22 s it is paid. If the refused attempt
        // started the wait again, the second would fail too, being just 11 s after it.
        clock.SkipCalendar(11s);
        EXPECT_EQ(Call("completeSandboxTask", {{"taskType", 0}, {"taskClass", 2}}), answer);
    }
}

TEST_F(GameFunctions, ABalanceThatIsNoNumberIsNotOverwritten) {
    // Text in place of a balance is a fault in the stored data. The function must give up before
    // it writes, as counting from 0 would wipe out what the player had.
    Put(wolf.At(SoftCoins), "500");
    EXPECT_EQ(Kill(0, 0), "sww_2");
    EXPECT_EQ(Own(SoftCoins), "500");
}

TEST_F(GameFunctions, NothingOverflows) {
    for (const char* route : {Experience, SoftCoins, PremiumCoins, RoomCards, Kills}) {
        Put(wolf.At(Path(route)), Most);
    }
    // The reward alone is now far beyond an int, so it has to be limited before it is added and
    // not just the sum.
    Put("GameConfigs/ExpBonus", 1e15);
    EXPECT_EQ(Kill(0, 0), "200");
    // A card that no longer fits must not be sold. The loop below also shows that the premium
    // coins were not taken.
    EXPECT_EQ(Call("buyRoomCard", {{"itemId", 0}}), "notAvailable");
    for (const char* route : {Experience, SoftCoins, PremiumCoins, RoomCards, Kills}) {
        EXPECT_EQ(Own(Path(route)), Most) << route;
    }
}

TEST_F(GameFunctions, RoomCardsAreBoughtSpentAndEarnedEveryTwoHours) {
    Put(wolf.At(PremiumCoins), 45);
    // Pack 1 holds 5 cards and costs 40, which leaves 5 of the 45 premium coins.
    EXPECT_EQ(Call("buyRoomCard", {{"itemId", 1}}), "200");
    for (int attempt = 1; attempt <= 2; ++attempt) {
        EXPECT_EQ(Call("spendRoomCard"), "200") << "one card pays until a room has served";
    }
    EXPECT_EQ(Own(PremiumCoins), 5);

    const Json advert = {{"adIndex", 0}};
    // Asking whether an advert is due does not start the wait, so the viewing right after it still
    // counts.
    EXPECT_EQ(Call("checkAdTime", advert), "200");
    EXPECT_EQ(Call("watchRewardedAd", advert), "200");
    // One second short of the 7200 that make two hours. The next skip reaches the limit exactly.
    clock.SkipCalendar(7199s);
    EXPECT_EQ(Call("checkAdTime", advert), "timeLimit");
    EXPECT_EQ(Call("watchRewardedAd", advert), "timeLimit");
    clock.SkipCalendar(1s);
    EXPECT_EQ(Call("watchRewardedAd", advert), "200");
    // The last viewing now lies in the future. Without a rule for this the player would have to
    // wait a day and two hours.
    clock.SkipCalendar(-24h);
    EXPECT_EQ(Call("watchRewardedAd", advert), "200") << "the server's calendar was a day ahead";
    // Five bought, one spent although it was asked for twice, and one for each of the three
    // adverts: 7.
    EXPECT_EQ(Own(RoomCards), 5 - 1 + 3);
}

TEST_F(GameFunctions, ANewNameIsPaidOnceAndFreesTheOld) {
    Put(wolf.At(PremiumCoins), 120);
    EXPECT_EQ(Call("changeUsername", {{"requestedUsername", "lynx"}}), "200");
    EXPECT_EQ(Call("changeUsername", {{"requestedUsername", "lynx"}}), "200") << "the first answer may have been lost";
    // The name costs 50, so two payments would have left 20.
    EXPECT_EQ(Own(PremiumCoins), 70);
    EXPECT_EQ(Own(Username), "lynx");
    // Comparing the whole node also shows that "wolf" is free again.
    EXPECT_EQ(Stored("Usernames"), Json({{"lynx", wolf.id}}));
}

}  // namespace
}  // namespace Testing
