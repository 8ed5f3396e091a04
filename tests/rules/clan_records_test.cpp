/*
 * Tests how clan records are turned into JSON trees and back, and what is derived from them: a
 * member's permission and the key for a new role. The tests start from the same sample clan, which
 * holds a join date still to be filled in, a member whose role does not exist, and gaps between
 * the role keys.
 */
#include "rules/clan_records.h"

#include <gtest/gtest.h>
#include <nlohmann/json.hpp>

namespace Kestrum::Morvask2::Clan {
namespace {

using Engine::Json;

ClanData Wolves() {
    ClanData clan;
    // The date of bo is the marker WhenStored, and cy has role 7, which is not among the roles
    // below.
    clan.PublicClanData.Members = {{"ada", {10, LeaderRole}}, {"bo", {WhenStored, 5}}, {"cy", {30, 7}}};
    clan.PublicClanData.Profile = {{ClanAppType::Request, "ada", {1, {1, 2, 3, 4, 5, 6}, {7, "u"}}, 10, 5, "Howl", 42},
                                   {"Grey Wolves", "WOLF"}};
    clan.PrivateClanData = {{"Hello", 40},
                            {{{"di", 50}}, {}},
                            {{"0", {"Member", 0, 0}}, {"1", {}}, {"5", {"Scout", 2, 3}}, {"99", {"Leader", 3, 0}}}};
    return clan;
}

TEST(ClanRecords, SurviveTheStoredFormWithTheServersTimeFilledIn) {
    constexpr TimeStamp Now = 1'767'268'800'000;
    ClanData clan = Wolves();
    const Json publicTree = ToJson(clan.PublicClanData, Now);
    const Json privateTree = ToJson(clan.PrivateClanData, Now);
    EXPECT_EQ(publicTree["Profile"]["Details"]["Icon"]["Native"]["FrameColor"], 6);
    // An empty list of requests is stored as this one entry, and the comparison below shows that
    // it is read back as empty.
    EXPECT_EQ(privateTree["Requests"]["Outgoing"], Json::parse(R"({"default": 0})"));

    // ToJson puts Now in place of the marker in the tree and leaves the record alone, so the
    // original has to be brought into line before the comparison.
    clan.PublicClanData.Members["bo"].JoinDate = Now;
    EXPECT_EQ(*FromJson<PublicClanData>(publicTree), clan.PublicClanData);
    EXPECT_EQ(*FromJson<PrivateClanData>(privateTree), clan.PrivateClanData);
}

TEST(ClanRecords, MissingPartsAreEmptyAndMisfitsFail) {
    EXPECT_EQ(*FromJson<PrivateClanData>(Json::object()), PrivateClanData());
    EXPECT_EQ(FromJson<PublicClanData>(Json::parse(R"({"Profile": {"Summary": {"Tag": "A"}}})"))->ToString(),
              "[A]  | 0 | AppType:0");
    // A wrong type anywhere fails the whole read, and so does a number too large for 32 bits.
    for (const char* misfit : {R"({"Members": 3})", R"({"Members": {"ada": {"Role": "boss"}}})",
                               R"({"Profile": {"Details": {"Region": 5000000000}}})"}) {
        EXPECT_FALSE(FromJson<PublicClanData>(Json::parse(misfit))) << misfit;
    }
}

TEST(ClanRecords, PermissionComesFromAnExistingRoleOfAMember) {
    const ClanData clan = Wolves();
    EXPECT_EQ(clan.PermissionOf("ada"), RolePermission::ClanOwner);
    // The member's number 5 leads to the role with key 5, whose permission is 2.
    EXPECT_EQ(clan.PermissionOf("bo"), RolePermission::Permission2);
    // A role that does not exist and a name that is no member both end at the lowest standing, not
    // in an error.
    EXPECT_EQ(clan.PermissionOf("cy"), RolePermission::StandartMember);
    EXPECT_EQ(clan.PermissionOf("stranger"), RolePermission::StandartMember);
}

TEST(ClanRecords, NewRolesTakeTheLowestFreeKeyUntilThereAreTwentyFive) {
    PrivateClanData tree = Wolves().PrivateClanData;
    // Keys 0, 1, 5 and 99 are taken, so the first gap is 2.
    EXPECT_EQ(tree.NextRoleKey(), 2);
    while (const std::optional<int> key = tree.NextRoleKey()) {
        // The key must be stored before the next call, which would otherwise offer it again
        // without end. The four old roles and 21 new ones make 25.
        tree.Roles[std::to_string(*key)] = {};
    }
    EXPECT_EQ(tree.Roles.size(), 25u);
}

}  // namespace
}  // namespace Kestrum::Morvask2::Clan
