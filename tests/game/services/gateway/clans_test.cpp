/*
 * Runs the clan gateway against the real server through searches, joining, cut links, loading amid
 * changes, and founding and leaving. The tests play other players by writing straight into the
 * server's tree with Put, then call the gateway as the enlisted player. Answers, the gateway's
 * copy in CurrentClanData and the stored records are compared, since the three can drift apart.
 * Enlist has to run before any clan call, as it signs the player in.
 */
#include "game/services/gateway/clan_gateway.h"
#include "gateway_fixture.h"
#include "rules/clan_rules.h"

namespace Testing {
namespace {

using namespace Rules::UserTree;
namespace Clan = Morvask2::Clan;

Clan::Profile ProfileOf(std::string name, std::string tag) {
    return {.Details = {.MinimumLevel = 5, .Description = "We howl."},
            .Summary = {.Name = std::move(name), .Tag = std::move(tag)}};
}

class ClanGatewayTest : public Gateway {
protected:
    ClanGateway& Clans() { return *Db().clans; }

    // Writes the PaidClan entry itself instead of paying, creates the clan and then loads it, so
    // CurrentClanData is filled afterwards. A failed ASSERT leaves only this helper; the calling
    // test goes on.
    void Found(const std::string& clanId, const std::string& founder, const Clan::Profile& profile) {
        Put(OwnPath(PaidClan), 1);
        ASSERT_TRUE(Await(Clans().CreateSquad(clanId, Clan::NewClan(founder, profile))));
        ASSERT_TRUE(Await(Clans().RequestClanData(clanId)));
    }
    // Membership is kept in two places, the user's profile and the clan's member list, so both are
    // written. The gateway is not told.
    void Join(const std::string& clanId, const std::string& userId) {
        Put(UserPath(userId, PublicProfile), {{"Username", userId}, {"Experience", 0}, {"Clan", clanId}});
        Put(Cloud::Path("ClanDataPublic") / clanId / "Members" / userId, {{"JoinDate", 1}, {"Role", 0}});
    }
};

TEST_F(ClanGatewayTest, SearchesFindWhatBeginsWithTheText) {
    Enlist("wolf");
    const auto add = [&](const std::string& id, std::string name, std::string tag) {
        const Clan::ClanData clan = Clan::NewClan("founder", ProfileOf(std::move(name), std::move(tag)), 1);
        Put(Cloud::Path("ClanDataPublic") / id, Clan::ToJson(clan.PublicClanData, {}));
    };
    add("a", "Wolves", "ABD");
    add("b", "Wolfpack", "AB");
    add("c", "wolfish", "ABC");
    // A dozen clans share one beginning, to show that the searches return all twelve.
    for (int clan = 0; clan < 12; ++clan) {
        add("x" + std::to_string(clan), "Xerxes " + std::to_string(clan), "X");
    }
    const auto namesOf = [](const std::optional<ClanGateway::ClanMap>& found) {
        std::vector<std::string> names;
        for (const auto& [id, clan] : found.value()) {
            names.push_back(clan.Profile.Summary.Name);
        }
        return names;
    };
    using Names = std::vector<std::string>;
    // Results are ordered by the searched text, not by id: Wolfpack (b) comes before Wolves (a),
    // and the tags run AB, ABC, ABD. Case counts in names, so "Wol" does not find wolfish.
    EXPECT_EQ(namesOf(Await(Clans().SearchClan("Wol"))), (Names{"Wolfpack", "Wolves"}));
    EXPECT_EQ(namesOf(Await(Clans().SearchClanWithTag("AB"))), (Names{"Wolfpack", "wolfish", "Wolves"}));
    EXPECT_EQ(Await(Clans().SearchClan("Xerxes"))->size(), 12u);
    EXPECT_EQ(Await(Clans().SearchClanWithTag("X"))->size(), 12u);
    EXPECT_TRUE(Await(Clans().SearchClan("Bears"))->empty());

    // One value of the wrong kind in clan a makes the whole search fail, which differs from the
    // empty but valid answer for "Bears".
    Put("ClanDataPublic/a/Profile/Details/AppType", "misfit");
    EXPECT_FALSE(Await(Clans().SearchClan("Wol")));
}

TEST_F(ClanGatewayTest, WhoComesSecondToTheLastPlaceIsToldSo) {
    Enlist("wolf");
    Clan::Profile profile = ProfileOf("Iron Wolves", "IW");
    profile.Details.AppType = Clan::ClanAppType::Open;
    profile.Details.MinimumLevel = 1;
    const Clan::ClanData clan = Clan::NewClan("founder", profile, 1);
    Put("ClanDataPublic/pack", Clan::ToJson(clan.PublicClanData, {}));
    Put("ClanDataPrivate/pack", Clan::ToJson(clan.PrivateClanData, {}));
    // The delay stretches the join over several slow round trips, leaving time to fill the clan
    // between the look at it and the entry.
    world.network.SetConditions({.delay = 200ms});
    const Future<ClanAnswer> joining = Clans().JoinDirectlyClan("pack");
    world.RunFor(700ms);  // the game has seen a free place by now
    // The founder already holds one place, so counting from 1 fills the clan exactly to
    // CLAN_MAX_SIZE.
    for (int member = 1; member < Clan::CLAN_MAX_SIZE; ++member) {
        Put(Cloud::Path("ClanDataPublic/pack/Members") / ("m" + std::to_string(member)),
            {{"JoinDate", 1}, {"Role", 0}});
    }
    EXPECT_EQ(Await(joining).key, "clanFull");
    EXPECT_EQ(User().GetClan(), "");
}

TEST_F(ClanGatewayTest, ADeadLinkIsWaitedForOnce) {
    Enlist("wolf");
    Clan::Profile profile = ProfileOf("Iron Wolves", "IW");
    profile.Details.AppType = Clan::ClanAppType::Open;
    profile.Details.MinimumLevel = 1;
    Put("ClanDataPublic/pack", Clan::ToJson(Clan::NewClan("founder", profile, 1).PublicClanData, {}));
    // The link is cut after each message in turn, from the first request to the last answer.
    for (int messages = 1; messages <= 6; ++messages) {
        SCOPED_TRACE(messages);
        world.network.CutAfter("phone", messages);
        const Future<ClanAnswer> joining = Clans().JoinDirectlyClan("pack");
        const auto reading = App::Current().Start(Clans().ReadClanInvites());
        // Both calls wait on the same dead link and must be over within these 16 seconds together,
        // not one wait after the other.
        world.RunFor(16s);
        EXPECT_TRUE(joining.IsReady() && reading.IsReady());
        world.network.Restore("phone");
        world.RunFor(15s);
        // The join may have reached the server before the cut. Taking the clan off the player's
        // record lets the next round start without one.
        Put(OwnPath(UserTree::Clan), nullptr);
    }
}

/// A stranger may renew his request to join, which changes the clan's data, as often as he likes.
TEST_F(ClanGatewayTest, AClanLoadsHoweverOftenItChangesMeanwhile) {
    Found("pack", Enlist("wolf"), ProfileOf("Iron Wolves", "IW"));
    world.network.SetConditions({.delay = 200ms});
    int requests = 0;
    // Writes a new number every 100 ms, for at most mostRequests steps, while the load runs. With
    // a delay of 200 ms, changes fall inside its round trips. The loop gives up after 50 steps,
    // which is 5 seconds.
    const auto load = [&](int mostRequests) {
        const Future<Result<void, Clan::ClanDataError>> loading = Clans().RequestClanData("pack");
        for (int asked = 0; !loading.IsReady() && asked < 50; ++asked) {
            if (asked < mostRequests) {
                Put("ClanDataPrivate/pack/Requests/Incoming/rat", ++requests);
            }
            world.RunFor(100ms);
        }
        ASSERT_TRUE(loading.IsReady() && loading.Get());
        world.RunFor(1s);
        // The counter runs on across loads, so a copy left from an earlier load cannot match by
        // chance.
        EXPECT_EQ(Clans().CurrentClanData->PrivateClanData.Requests.Incoming.at("rat"), requests);
    };
    // With 50 the changes do not stop before the load does, so it has to finish among them.
    load(50);
    // The last change may come at any moment of the load.
    for (int last = 1; last < 15; ++last) {
        load(last);
    }
}

TEST_F(ClanGatewayTest, ChangesThatNobodyToldOfAreTakenAnew) {
    const std::string id = Enlist("wolf");
    Found("pack", id, ProfileOf("Iron Wolves", "IW"));
    // After this event the gateway no longer follows the clan, so the two writes below leave its
    // copy with one member.
    Events::Get().MainMenuClosed.Call();
    Join("pack", "hawk");
    Put("ClanDataPrivate/pack/Announcement/Text", "Dawn");
    world.RunFor(1s);
    EXPECT_EQ(Clans().CurrentClanData->PublicClanData.Members.size(), 1u);
    EXPECT_FALSE(Await(Clans().LeaveClan())) << "the clan has another member, who would lose it";
    EXPECT_EQ(User().GetClan(), "pack");
    // A refused leave must also take back its mark of a change made by this client.
    EXPECT_FALSE(Clans().clanDataChangeFromClient);

    // Compares nothing by itself: it brings the copy up to date, which the next two lines show.
    ASSERT_TRUE(Await(Clans().CheckClanDataListenerState()));
    EXPECT_EQ(Clans().CurrentClanData->PublicClanData.Members.size(), 2u);
    EXPECT_EQ(Clans().CurrentClanData->PrivateClanData.Announcement.Text, "Dawn");
    // With hawk gone wolf is the last member again, so leaving now succeeds and removes both the
    // public and the private clan data.
    ASSERT_TRUE(Await(Clans().KickMember("hawk")));
    EXPECT_EQ(Stored("Users/hawk/1-PublicProfile/Clan"), nullptr);
    ASSERT_TRUE(Await(Clans().LeaveClan()));
    EXPECT_EQ(Stored("ClanDataPublic"), nullptr);
    EXPECT_EQ(Stored("ClanDataPrivate"), nullptr);
    EXPECT_EQ(User().GetClan(), "");
    EXPECT_FALSE(Clans().CurrentClanData);
}

}  // namespace
}  // namespace Testing
