/*
 * Checks the gateway's single requests, from time limits and error texts to purchases, match
 * reports, look-ups and the player's own clan. Apart from the first two tests, each enlists a
 * guest, arranges records on the server with Put, makes its calls and compares answers, the game's
 * copy and the stored values. Some cut the link or stop the cloud, to tell a lost answer or a
 * failed read from a real refusal.
 */
#include "game/services/gateway/clan_gateway.h"
#include "game/services/gateway/store_gateway.h"
#include "gateway_fixture.h"
#include "rules/catalogue.h"

namespace Testing {
namespace {

using namespace Rules::UserTree;
using Item::CostType;
using Morvask2::Clan::ClanDataError;

TEST_F(Gateway, TimeTestsUseWholeSeconds) {
    const std::int64_t now = DBManager::GetCurrentTimeStamp();
    // Ages are in milliseconds, the limit in seconds. 300'999 is 300 whole seconds and still
    // within the limit, 301'000 is 301 and over it. A stamp 400 seconds ahead of now counts as
    // expired, one second ahead does not.
    for (const auto& [age, expired] : {std::pair{300'999, false}, {301'000, true}, {-400'000, true}, {-1000, false}}) {
        EXPECT_EQ(DBManager::TimeIsExpired(now - age, 300), expired) << age;
    }
    // The distance from now to the smallest number does not fit into 64 bits, yet such a stamp
    // must count as expired.
    EXPECT_TRUE(DBManager::TimeIsExpired(std::numeric_limits<std::int64_t>::min(), 300));
    // Here the limit is in hours and is met exactly at its end: 3'600'000 ms is one hour and has
    // passed, one millisecond less has not.
    EXPECT_FALSE(DBManager::IsPassed(now - 3'599'999, 1));
    EXPECT_TRUE(DBManager::IsPassed(now - 3'600'000, 1));
    EXPECT_TRUE(DBManager::IsPassed(Rules::Never, 1e9));
}

TEST_F(Gateway, ErrorKeysBecomeMessages) {
    // The first number in an "sww" key is shown and the second is not: "sww_12_7" becomes x12.
    // Without a number, or with an unknown key, the text says x404.
    const std::pair<const char*, const char*> cases[] = {{"sww_12_7", "Something went wrong (x12)"},
                                                         {"sww", "Something went wrong (x404)"},
                                                         {"", "Something went wrong (x404)"},
                                                         {"TimeLimit", "Something went wrong (x404)"},
                                                         {"noHaveItem", "You do not own this item."}};
    for (const auto& [key, message] : cases) {
        EXPECT_EQ(DBManager::GetFunctionErrorMessage(key), message);
    }
}

TEST_F(Gateway, WhatIsBoughtAndEquippedComesBackAtTheNextSignIn) {
    Enlist("wolf");
    const Item::ItemManagement& catalogue = Item::ItemManagement::Get();
    const Item::WeaponItem& smg = catalogue.weaponItems[2];
    const Item::VehicleItem& helicopter = catalogue.helicopters[1];
    const Item::SoldierItem& suit = catalogue.soldierItems[7];
    // Tried before any coins are added, so the new account's own balance must be too small.
    EXPECT_EQ(Await(Db().store->CallBuyItem(smg, CostType::VavuzizOdaz)).key, "insufficientBalance");

    Put(OwnPath(SoftCoins), 1'000'000);
    Put(OwnPath(Experience), 1'000'000);
    constexpr CostType Soft = CostType::VavuzizOdaz;
    // The elements of a braced list are evaluated from left to right, so all calls are started in
    // this order before the first is awaited. Each item must be bought before its attachment is
    // bought or it is equipped.
    for (const Future<FunctionResult>& call :
         {Db().store->CallBuyItem(smg, Soft), Db().store->CallBuyItem(helicopter, Soft),
          Db().store->CallBuyItem(suit, Soft), Db().store->CallBuyAttachmentItem(smg, smg.attachments[8], Soft),
          Db().store->CallBuyAttachmentItem(helicopter, helicopter.attachments[1], Soft),
          Db().store->CallEquipItem(smg, 1), Db().store->CallEquipItem(helicopter), Db().store->CallEquipItem(suit),
          Db().store->CallEquipItem(smg.attachments[8], smg.id),
          Db().store->CallEquipItem(helicopter.attachments[1], helicopter.id, helicopter.type),
          Db().store->CallUnequipItem(GameValues::EquippableItems::VehicleFlag, 0),
          Db().store->CallWatchedRewardedAd(0)}) {
        const FunctionResult result = Await(call);
        EXPECT_TRUE(result.success) << result.key;
    }

    // After a restart the values below can only come from the stored record, not from what the
    // game remembered.
    ASSERT_EQ(Launch(), "menu");
    // The smg was equipped with slot 1, which comes back as the secondary weapon.
    EXPECT_EQ(User().usingItemsData.secondaryWeapon, smg.id);
    EXPECT_EQ(User().usingItemsData.helicopter, helicopter.id);
    EXPECT_EQ(User().usingItemsData.suit, suit.id);
    EXPECT_EQ(User().haveItemsData.weaponItems.at(1).scope, 8);
    EXPECT_EQ(User().haveItemsData.helicopterItems.at(0).skin, 1);
    // Taking off the flag stores the id that stands for no flag.
    EXPECT_EQ(User().haveItemsData.vehicleItems.at(0).flagModel, catalogue.landVehicles[0].noneFlagId);
    EXPECT_FALSE(DBManager::IsPassed(User().other.GetAdInfo(0), 2));
}

TEST_F(Gateway, MatchReportsRaiseTheRankAndTheBalances) {
    Enlist("wolf");
    int promotions = 0;
    User().GetRankChangeEvent().Add(nullptr, [&] { ++promotions; });
    for (int kill = 0; kill < 4; ++kill) {
        Db().KillSandboxEnemy(GameValues::SandboxEnemyDamageReason::Gun, 0, false);
    }
    // Both reports carry start time 7, and a start time is paid only once, so the totals below
    // hold one task's pay.
    for (int report = 0; report < 2; ++report) {
        Db().CompleteSandboxTask(/*startTime=*/7, TaskType::Area, TaskClass::Gold);
    }
    Db().AddDeathStats();
    world.RunFor(1s);
    EXPECT_EQ(User().GetExperience(), 900);
    // 900 experience is level 3, two ranks above the first, and the event comes once for each.
    EXPECT_EQ(promotions, 2);
    EXPECT_EQ(User().characterProgression.GetZizazurCValue(), 760);
    EXPECT_EQ(User().characterProgression.GetMorvaskCValue(), 20);
    EXPECT_EQ(Stored(OwnPath(Deaths)), 1);

    world.Servers().StopCloud();
    const Future<> failing = Db().RefreshMoney();
    // Set while the refresh is under way, so a failed answer that overwrote the balance would be
    // noticed.
    User().characterProgression.SetZizazurCValue(5);
    Await(failing);
    EXPECT_EQ(User().characterProgression.GetZizazurCValue(), 5);
    const FunctionResult unreachable = Await(Db().store->CallSpendRoomCard());
    EXPECT_FALSE(unreachable.success);
    EXPECT_EQ(unreachable.key, "");
}

TEST_F(Gateway, ARoomCardIsSpentThoughTheAnswerWasLost) {
    Enlist("wolf");
    Put(OwnPath(RoomCards), 2);
    // The cards were put on the server only, so the game has to fetch them first.
    Await(Db().RefreshMoney());

    // One message gets through, the request; the answer is lost.
    world.network.CutAfter("phone", 1);
    const Future<FunctionResult> payment = Db().store->CallSpendRoomCard();
    world.RunFor(16s);
    world.network.Restore("phone");
    // The call is not made again here: the same pending future has to end well once the link is
    // back.
    EXPECT_TRUE(Await(payment).success);
    EXPECT_EQ(Stored(OwnPath(RoomCards)), 1);
}

TEST_F(Gateway, ATaskIsPaidOnceThoughTheAnswerWasLost) {
    Enlist("wolf");
    // The start time tells one task from another; type and class are the same in every report.
    const auto report = [&](int startTime) { Db().CompleteSandboxTask(startTime, TaskType::Area, TaskClass::Gold); };
    world.network.CutAfter("phone", 1);
    report(7);
    world.RunFor(16s);
    world.network.Restore("phone");
    // A report returns nothing to wait for, so the world runs on while it is sent again.
    world.RunFor(5s);
    // The pay itself is not written down here; what the first report brought serves as the measure
    // for the others.
    const int once = Stored(OwnPath(PremiumCoins)).get<int>();
    EXPECT_GT(once, 0);
    report(7);
    world.RunFor(1s);
    EXPECT_EQ(Stored(OwnPath(PremiumCoins)), once);
    // Another start time is another task and is paid in full.
    report(8);
    world.RunFor(1s);
    EXPECT_EQ(Stored(OwnPath(PremiumCoins)), 2 * once);
}

TEST_F(Gateway, PricesPacksAndBonusesAreDownloaded) {
    Enlist("wolf");
    ASSERT_TRUE(Await(Db().store->GetEquipmentStoreData()));
    EXPECT_EQ(Db().store->EquipmentStoreData.ToJson(), Item::ItemManagement::Get().listPrices.ToJson());

    const Json packs = Stored(Roots::Cards);
    // Without the packs the request must end in Error, and a later request must still be able to
    // reach Success.
    Put(Roots::Cards, nullptr);
    Db().store->RequestCards();
    world.RunUntil([&] { return Db().store->CardsDataStatus == CloudDataStatus::Error; });
    Put(Roots::Cards, packs);
    Db().store->RequestCards();
    world.RunUntil([&] { return Db().store->CardsDataStatus == CloudDataStatus::Success; });
    EXPECT_EQ(Db().store->CardData.at(1).Value, 5);

    Put("GameConfigs/TCBonus", 1.5);
    EXPECT_TRUE(Await(Db().GetBonus()).ok);
    // With one bonus missing the answer is marked as not ok, yet the other is still read as 1.5.
    Put("GameConfigs/ExpBonus", nullptr);
    const Bonus bonus = Await(Db().GetBonus());
    EXPECT_FALSE(bonus.ok);
    EXPECT_EQ(bonus.softCoins, 1.5f);
}

TEST_F(Gateway, ReportsAreStoredWithTheKeysOfTheirKind) {
    const std::string id = Enlist("wolf");
    Db().SendGeneralReport(ReportType::JoinProblem, "");
    Db().SendGeneralReport(ReportType::GeneralOther, "");
    Db().SendPlayerReport(ReportType::Cheat, "flies", "crow", "hello");
    Db().SendPlayerReport(ReportType::Spam, "", "crow", "buy buy");
    Db().SendStoreReport(ReportType::Store_Other, "no card");
    world.RunFor(1s);

    // Only the keys of each report are compared, in the order in which they are stored. Five
    // reports are sent and four expected: GeneralOther leaves none. The Cheat report has no chat
    // log although a message was passed, while Spam has one.
    std::vector<std::string> reports;
    for (const Json& report : Stored(Cloud::Path(Roots::Reports) / id)) {
        reports.emplace_back();
        for (const auto& [key, value] : report.items()) {
            reports.back() += key + " ";
        }
    }
    EXPECT_EQ(reports, (std::vector<std::string>{
                           "IsRead SentTime lng network system type ", "IsRead SentTime descrp lng suspicious type ",
                           "IsRead SentTime chatlog lng suspicious type ", "IsRead SentTime descrp lng type "}));
}

TEST_F(Gateway, LookUpsTellNobodyFromAFailedRead) {
    Enlist("wolf");
    Put("Usernames/hawk", "h1");
    Put(UserPath("h1", PublicProfile), {{"Username", "hawk"}, {"Experience", 900}, {"Clan", "flock"}});
    Put("ClanDataPublic/flock/Profile/Summary", {{"Name", "The Flock"}, {"Tag", "FLK"}});
    EXPECT_EQ(Await(Db().GetUserDataWithUseranme("hawk"))->level, 3);
    // An unknown name is a valid answer that carries NotFound, whereas a name with a slash gives
    // no answer at all.
    EXPECT_EQ(Await(Db().GetUserDataWithUseranme("crow"))->userId, OtherPlayer::NotFound);
    EXPECT_FALSE(Await(Db().GetUserDataWithUseranme("hawk/x")));
    EXPECT_FALSE(Await(Db().GetUserDataWithUseranme("")));
    EXPECT_EQ(Await(Db().clans->GetClanSummaryWithUserID("h1"))->Tag, "FLK");
    EXPECT_EQ(Await(Db().clans->GetClanProfile("gone")).Failure(), ClanDataError::NoDataAvailable);

    world.Servers().StopCloud();
    EXPECT_FALSE(Await(Db().GetUserDataWithUseranme("hawk")));
    // The cloud is stopped, so this is a failed read and differs from NoDataAvailable for a
    // missing clan.
    EXPECT_EQ(Await(Db().clans->GetClanProfile("flock")).Failure(), ClanDataError::IsCanceled);
    // Still answered without the cloud, since this summary was already read above through h1's
    // user id.
    EXPECT_EQ(Await(Db().clans->GetClanSummary("flock"))->Name, "The Flock");
}

TEST_F(Gateway, TheOwnClanIsLoadedInPagesFollowedAndForgotten) {
    const std::string id = Enlist("wolf");
    const Cloud::Path members("ClanDataPublic/pack/Members");
    for (int member = 0; member < 7; ++member) {
        const std::string other = "m" + std::to_string(member);
        // Member 6 gets an odd role, and all get negative experience, which must be read as 0
        // further down.
        Put(members / other / "Role", member == 6 ? 99 : 0);
        Put(UserPath(other, PublicProfile), {{"Username", other}, {"Experience", -5}});
    }
    Put("ClanDataPrivate/pack/Announcement/Text", "Hello");
    // The clan exists, but the player's id is not yet among its members.
    EXPECT_EQ(Await(Db().clans->RequestClanData("pack")).Failure(), ClanDataError::NotMember);

    Put(members / id / "Role", 0);
    Put(OwnPath(Rules::UserTree::Clan), "pack");
    ASSERT_TRUE(Await(Db().clans->RequestClanData("pack")));
    EXPECT_EQ(User().GetClan(), "pack");
    EXPECT_EQ(Db().clans->GetClanMemberDetail("m6")->experience, 0);
    // Seven others and the player make 8 rows: the first page brings 6, the second the remaining
    // 2.
    for (const std::size_t rows : {6u, 8u}) {
        Await(Db().clans->HandleClanMembers());
        EXPECT_EQ(Db().clans->ClanMembersDetails.size(), rows);
    }

    Put("ClanDataPrivate/pack/Announcement/Text", "Dawn");
    // The misfit time must not keep the new text from arriving.
    Put("ClanDataPrivate/pack/Announcement/updateTime", "misfit");
    world.RunFor(1s);
    EXPECT_EQ(Db().clans->CurrentClanData->PrivateClanData.Announcement.Text, "Dawn");

    // Removed on the server without a word to the game, which has to notice it by following the
    // clan and then forget it.
    Put(members / id, nullptr);
    world.RunUntil([&] { return !Db().clans->CurrentClanData; });
    EXPECT_EQ(User().GetClan(), "");
}

}  // namespace
}  // namespace Testing
