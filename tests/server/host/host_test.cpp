/*
 * Runs a whole host, with its cloud and its relay, against one player's real clients on a
 * simulated network and clock. Operator commands go straight to the host and answer at once, while
 * anything the clients do needs RunFor to move time and messages along. The tests mostly give a
 * command, let time pass if a client must notice, and then check the stored data or the relay
 * connection. The relay's address and key are read from the cloud's own data, so joining needs the
 * cloud to be running.
 */
#include "server/host/host.h"

#include <gmock/gmock.h>

#include "engine/core/files.h"
#include "online/relay/relay_client.h"
#include "online/transport/simulated_datagram.h"
#include "online/transport/simulated_web.h"
#include "rules/clan_rules.h"
#include "rules/mails.h"
#include "rules/user_tree.h"
#include "support/basics/expected_errors.h"
#include "support/basics/full_disk.h"
#include "support/cloud/cloud_world.h"

namespace {

using namespace std::chrono_literals;
using Engine::Json;
using Testing::Must;

/// A host on the simulated network, and the player "wolf" with a client for the cloud and one for the relay.
class HostTest : public testing::Test {
protected:
    // The host must be started before the guest can sign in, and the sign-in needs the second of
    // pumping to finish. The three writes then give the guest the name "wolf", under which the
    // commands in the tests find the account.
    HostTest() {
        Must(host.Start());
        const auto guest = cloud.SignInAsGuest();
        RunFor(1s);
        userId = Must(guest.Get()).id;
        Must(host.Operate({"set", "Usernames/wolf", Json(userId).dump()}));
        const std::string user = "Users/" + userId + "/";
        Must(host.Operate({"set", user + Rules::UserTree::Username, R"("wolf")"}));
        Must(host.Operate({"set", user + Rules::UserTree::RegisterIsComplete, "1"}));
    }

    // Advances in steps of 50 ms, so one second gives 20 rounds. Each round serves the host and
    // then both clients; without these calls no message is handled, however far the clock moves.
    void RunFor(Engine::Duration time) {
        for (const Engine::Duration end = clock.Now() + time; clock.Now() < end; clock.Advance(50ms)) {
            host.Pump();
            cloud.Pump();
            relay.Pump();
            relay.Flush();
        }
    }

    std::string FreshToken() {
        const auto token = cloud.IdentityToken(true);
        RunFor(1s);
        return Must(token.Get());
    }

    /// Connects to the relay that the cloud names.
    bool JoinRelay(const std::string& token) {
        // Reads the address and the key anew on each call, so a join after a restart uses what the
        // cloud publishes at that time.
        const Json published = Stored("0-Credentials/Relay");
        relay.Connect({.address = published.at("Hosts").at("eu"),
                       .applicationId = published.at("CloudKey"),
                       .region = "eu",
                       .userId = userId,
                       .cloudToken = token,
                       .version = "1.0.0"});
        RunFor(2s);
        return relay.IsConnected();
    }

    // Gives a JSON null for a path that holds nothing, which the tests use to check that data is
    // gone.
    Json Stored(const std::string& path) { return Json::parse(Must(host.Operate({"get", path}))); }

    // The order of these members matters: the host uses the folder, the clock and the network, and
    // the cloud client asks the host for its address. Destruction runs the other way, so the
    // clients go before the host they talk to.
    Testing::TemporaryFolder folder;
    Engine::SimulatedClock clock;
    Online::SimulatedNetwork network{clock};
    Server::Host host{Server::HostSettings::ForSimulation(folder.Path() / "server"), clock, &network};
    Online::Cloud::Client cloud{
        {host.Address(), folder.Path() / "wolf"}, clock, Online::MakeSimulatedConnector(network, "wolf")};
    Online::RelayClient relay{clock, std::make_unique<Online::SimulatedDatagramNetwork>(network, "wolf")};
    std::string userId;
};

TEST_F(HostTest, EachServiceStopsAndStartsAloneAndKeepsItsKeys) {
    const std::string token = FreshToken();
    const Json published = Stored("0-Credentials/Relay");
    ASSERT_TRUE(JoinRelay(token));
    host.StopCloud();
    // The relay has to keep its player for 20 seconds with no cloud behind it, while a command
    // that needs the stored data fails.
    RunFor(20s);
    EXPECT_TRUE(relay.IsConnected());
    EXPECT_FALSE(host.Operate({"reports"}));

    host.StopRelay();
    RunFor(1s);
    EXPECT_FALSE(relay.IsConnected());
    Must(host.Start());
    EXPECT_EQ(Stored("0-Credentials/Relay"), published);
    // The token dates from before both services stopped, so this join also shows that the
    // restarted host still accepts what it issued earlier.
    EXPECT_TRUE(JoinRelay(token));
}

TEST_F(HostTest, ABanReachesTheRelayUntilItEnds) {
    const std::string earlierToken = FreshToken();
    ASSERT_TRUE(JoinRelay(earlierToken));
    // The player is stored as "wolf"; the capital letter shows that commands find names regardless
    // of case.
    Must(host.Operate({"ban", "Wolf", "1m"}));
    RunFor(2s);
    EXPECT_TRUE(relay.IsConnected()) << "the game gets time to leave by itself";
    // The connection must still stand 2 seconds after the ban and be gone by 12 seconds.
    RunFor(10s);
    EXPECT_FALSE(relay.IsConnected());
    EXPECT_FALSE(JoinRelay(earlierToken));
    // With the 14 seconds already spent, this passes the end of the one-minute ban.
    RunFor(1min);
    EXPECT_TRUE(JoinRelay(FreshToken()));

    Must(host.Operate({"ban", userId, "forever"}));
    // The relay is restarted while the ban stands, so it has to learn of the ban again instead of
    // remembering it from a live connection. A banned player can still get a token, which is why
    // the refusal must come from the relay.
    host.StopRelay();
    Must(host.StartRelay());
    RunFor(1s);
    EXPECT_FALSE(JoinRelay(FreshToken()));
    Must(host.Operate({"ban", "wolf", "off"}));
    EXPECT_TRUE(JoinRelay(FreshToken()));
}

TEST_F(HostTest, ADisabledAccountIsRefusedByTheRelayToo) {
    const std::string earlierToken = FreshToken();
    ASSERT_TRUE(JoinRelay(earlierToken));
    Must(host.Operate({"disable", "wolf"}));
    RunFor(12s);
    EXPECT_FALSE(relay.IsConnected());
    // This token was issued while the account was still enabled, so holding one is not enough to
    // join.
    EXPECT_FALSE(JoinRelay(earlierToken));
    Must(host.Operate({"enable", "wolf"}));
    EXPECT_TRUE(JoinRelay(FreshToken()));
}

TEST_F(HostTest, MailsArriveInOrderAndTheOldestMakesRoom) {
    Must(host.Operate({"mail", "wolf", "Prize", "Well \"played\""}));
    // Starts at 1 because the prize mail above already fills one place; the loop brings the inbox
    // exactly to its limit.
    for (std::size_t i = 1; i < Rules::MostMails; ++i) {
        Must(host.Operate({"mail", "Wolf", "1"}));
    }
    const std::string inbox = "Users/" + userId + "/" + Rules::UserTree::Inbox;
    const Json full = Stored(inbox);
    EXPECT_EQ(full.size(), Rules::MostMails);
    // All these mails carry the same time, as no command moves the clock, yet the first one sent
    // must still come first.
    EXPECT_EQ(full.front(), Json({{"contenttype", 1},
                                  {"IsRead", 0},
                                  {"SentTime", clock.UnixMilliseconds()},
                                  {"subject", "Prize"},
                                  {"content", "Well \"played\""}}));
    clock.Advance(1s);
    Must(host.Operate({"mail", "wolf", "2"}));
    const Json after = Stored(inbox);
    EXPECT_EQ(after.size(), Rules::MostMails);
    // The prize mail was the oldest and is the one dropped, so a mail with subject 1 now leads and
    // the count stays at the limit.
    EXPECT_EQ(after.front().at("subject"), 1);
    EXPECT_EQ(after.back().at("subject"), 2);

    const std::vector<std::string> refused[] = {{"mail", "wolf"},
                                                {"mail", "wolf", "3"},
                                                {"mail", "wolf", "Hello"},
                                                {"mail", "wolf", "", "A text"},
                                                {"mail", "wolf", "Hello", std::string(4001, 'x')},
                                                {"mail", "hawk", "1"}};
    for (const std::vector<std::string>& words : refused) {
        EXPECT_FALSE(host.Operate(words)) << testing::PrintToString(words);
    }
    EXPECT_EQ(Stored(inbox), after);

    // With a sent time of 1 this entry is older than every mail, so it would be the first to go if
    // invitations counted when room is made.
    Must(host.Operate({"set", inbox + "/pack", R"({"contenttype": 2, "SentTime": 1, "subject": "hawk"})"}));
    Must(host.Operate({"mail", "wolf", "2"}));
    EXPECT_TRUE(Stored(inbox).contains("pack")) << "an invitation makes no room";
}

TEST_F(HostTest, ADisbandedClanIsGoneForItsMembersAndForThoseWhoWait) {
    namespace Clan = Kestrum::Morvask2::Clan;
    const Clan::ClanData clan = Clan::NewClan(userId, {.Summary = {"Iron Wolves", "IW"}}, 1);
    Must(host.Operate({"set", "ClanDataPublic/pack", ToJson(clan.PublicClanData, {}).dump()}));
    const std::string said =
        Must(host.Operate({"set", "ClanDataPrivate/pack", ToJson(clan.PrivateClanData, {}).dump()}));
    // The command succeeds and stores the data, but its answer carries a warning. A write without
    // complaint answers just "Written", as the clan reference below does.
    EXPECT_NE(said.find("its members can only leave it"), std::string::npos) << "it has no description";
    // Each request has its counterpart with the other player: u1 asked to join and lists "pack"
    // among the sent invites, while u2 was invited and has "pack" in the inbox. Disbanding has to
    // clear both.
    Must(host.Operate({"set", "ClanDataPrivate/pack/Requests", R"({"Incoming": {"u1": 1}, "Outgoing": {"u2": 1}})"}));
    const std::string ownClan = "Users/" + userId + "/" + Rules::UserTree::Clan;
    EXPECT_EQ(Must(host.Operate({"set", ownClan, R"("pack")"})), "Written");
    Must(host.Operate({"set", "Users/u1/6-Social/3-ClanInvites/SentInvites", R"({"pack": 1, "flock": 1})"}));
    Must(host.Operate({"set", "Users/u2/7-Inbox/pack", R"({"contenttype": 2})"}));
    // Part of the name is not enough to choose a clan, while the full tag works in any case.
    EXPECT_FALSE(host.Operate({"disband", "IRON"}));
    EXPECT_EQ(Must(host.Operate({"disband", "iw"})), "The clan \"Iron Wolves\" is disbanded");
    for (const std::string& gone :
         {std::string("ClanDataPublic"), std::string("ClanDataPrivate"), ownClan, std::string("Users/u2")}) {
        // The clan was the only thing stored under these places, so they vanish with it, up to the
        // whole of Users/u2. The invite to "flock" keeps its list alive for u1.
        EXPECT_EQ(Stored(gone), nullptr) << gone;
    }
    EXPECT_EQ(Stored("Users/u1/6-Social/3-ClanInvites/SentInvites"), Json({{"flock", 1}}));
}

TEST_F(HostTest, OperatorCommandsWriteWhatTheGameReads) {
    const std::string user = "Users/" + userId;
    Must(host.Operate({"mute", "wolf", "2h"}));
    // Two hours are 7,200,000 ms. The exact match holds because commands do not move the clock.
    EXPECT_EQ(Stored(user + "/5-Others/Mute"), clock.UnixMilliseconds() + 7'200'000);
    Must(host.Operate({"mute", "wolf", "off"}));
    EXPECT_EQ(Stored(user + "/5-Others/Mute"), -1);

    Must(host.Operate({"grant", "wolf", "premium", "50"}));
    Must(host.Operate({"grant", "wolf", "premium", "-20"}));
    Must(host.Operate({"grant", "wolf", "experience", "400"}));
    Must(host.Operate({"config", "GameVersion", "-1"}));
    Must(host.Operate({"config", "Shoutdown", "true"}));
    // The balance is 50 - 20 = 30 here. Taking 31 would leave -1, and adding 2147483647 would pass
    // the largest 32-bit signed integer, so both grants are refused whole instead of being cut to
    // fit.
    const std::vector<std::string> refused[] = {
        {"grant", "wolf", "premium", "-31"},
        {"grant", "wolf", "premium", "2147483647"},
        {"grant", "wolf", "gold", "1"},
        {"grant", "hawk", "soft", "1"},
        {"ban", "wolf", "soon"},
        {"ban", "wolf"},
        {"set", "News/a", "not json"},
        {"set", user + "/2-Progression/MorvaskCoin", "\"30\""},
        {"set", "", "null"},
        {"config", "Shoutdown", "maybe"},
        {"config", "GameVersion", "2.0"},
        {"fly"},
    };
    for (const std::vector<std::string>& words : refused) {
        EXPECT_FALSE(host.Operate(words)) << testing::PrintToString(words);
    }
    EXPECT_EQ(Stored(user + "/2-Progression/MorvaskCoin"), 30);
    EXPECT_EQ(Must(host.Operate({"config", "Shoutdown"})), "true");
    for (const char* place : {"Store/Cards/0", "Store/Equipments/PublicData/Soldier/15"}) {
        const std::string record = Must(host.Operate({"get", place}));
        // Removing the record is allowed but answered with a warning. Writing back the text that
        // was read restores it, and the plain "Written" shows that the warning no longer applies.
        EXPECT_THAT(Must(host.Operate({"set", place, "null"})), testing::HasSubstr("nothing on that list is for sale"));
        EXPECT_EQ(Must(host.Operate({"set", place, record})), "Written");
    }
    Must(host.Operate({"config", "AutoLogin", "false"}));
    // Null takes the setting back to its default, which is true here, instead of storing a null.
    Must(host.Operate({"config", "AutoLogin", "null"}));
    EXPECT_EQ(Must(host.Operate({"config", "AutoLogin"})), "true");
    const Json config = Json::parse(Must(host.Operate({"config"})));
    // The version is kept as a string although it looks like a number, while the switch below is a
    // real boolean.
    EXPECT_EQ(config["GameVersion"], "-1");
    EXPECT_EQ(config["Shoutdown"], true);

    // The second message holds a real escape character, which a terminal would obey as the start
    // of a control sequence. The listing has to print it in its escaped JSON form.
    Must(host.Operate({"set", "Reports", R"({"u2": {"k1": {"m": "first"}}, "u1": {"k2": {"m": "\u001b[2J"}}})"}));
    EXPECT_EQ(Must(host.Operate({"reports"})), "Reports/u2/k1 {\"m\":\"first\"}\nReports/u1/k2 {\"m\":\"\\u001b[2J\"}");
}

TEST_F(HostTest, AnOperatorOnAFullDiskIsToldThatNothingChanged) {
    const std::vector<std::string> commands[] = {{"grant", "wolf", "premium", "50"},
                                                 {"ban", "wolf", "forever"},
                                                 {"disable", "wolf"},
                                                 {"config", "Shoutdown", "true"}};
    const Json record = Stored("Users/" + userId);
    const Testing::ExpectedErrors expected("Nothing could be committed");
    // Held in an optional so that the disk can be freed in the middle of the test, before the
    // checks and the final grant.
    std::optional<Testing::FullDisk> fullDisk(std::in_place);
    std::vector<bool> outcomes;
    for (const std::vector<std::string>& words : commands) {
        outcomes.push_back(static_cast<bool>(host.Operate(words)));
    }
    fullDisk.reset();
    EXPECT_THAT(outcomes, testing::Each(false));
    EXPECT_EQ(Stored("Users/" + userId), record);
    EXPECT_EQ(Must(host.Operate({"config", "Shoutdown"})), "false");
    Must(host.Operate(commands[0]));
    // Exactly 50 shows that the grant refused on the full disk left nothing behind; had it
    // counted, the balance would be 100.
    EXPECT_EQ(Stored("Users/" + userId + "/2-Progression/MorvaskCoin"), 50);
}

TEST_F(HostTest, TheOperatorPublishesOnlyWhatGamesCanShow) {
    // Deliberately left open after the price: each case adds its remaining fields and the closing
    // brace.
    const std::string helmet = R"({"contenttype": 0, "content": {"item": 15}, "price": 5, )";
    const std::filesystem::path files = folder.Path() / "server/files";
    Must(Engine::WriteFileAtomically(files / "notes.png", "no picture"));
    // The eight bytes of the PNG signature are enough to count as a picture here, while notes.png
    // has the right extension but the wrong content.
    Must(Engine::WriteFileAtomically(files / "helmet.png", "\x89PNG\r\n\x1a\n"));
    const Json before = Stored("");
    const std::pair<std::vector<std::string>, const char*> refused[] = {
        {{"feature", "sale"}, "as JSON too"},
        {{"feature", "sale", "off"}, "no product"},
        {{"feature", "sale", "cheap"}, "JSON object"},
        {{"feature", "a/b", helmet + R"("bannerLocation": "helmet.png"})"}, ""},
        {{"feature", "sale", helmet + R"("bannerLocation": "notes.png"})"}, "picture \"notes.png\""},
        {{"feature", "sale", helmet + R"("bannerLocation": "../cloud.db"})"}, "picture"},
        {{"feature", "sale", helmet + R"("bannerLocation": "built-in:moon"})"}, "armoury"},
        {{"feature", "sale", helmet + R"("saletype": 1, "endtime": "soon", "bannerLocation": "helmet.png"})"}, "30m"},
        {{"feature", "sale", R"({"contenttype": 0, "content": {"item": 900}, "price": 5})"}, "catalogue"},
        {{"news", "sale", R"({"titleTR": "a", "titleEN": "a", "infoTR": "a", "infoEN": "a", "newsType": 1,
                              "bannerLocation": "helmet.png"})"},
         "gameLink"},
    };
    for (const auto& [words, complaint] : refused) {
        const auto output = host.Operate(words);
        // Must stop the test on an unexpected success, because the next line reads the failure.
        ASSERT_FALSE(output) << testing::PrintToString(words);
        EXPECT_THAT(output.Failure().message, testing::HasSubstr(complaint));
    }
    EXPECT_EQ(Stored(""), before);

    const std::string sale = helmet + R"("saletype": 1, "endtime": "1h", "bannerLocation": "helmet.png"})";
    Must(host.Operate({"feature", "sale", sale}));
    EXPECT_EQ(Stored("Store/Featured/sale/endtime"), clock.UnixMilliseconds() + 3'600'000);
    Must(host.Operate({"set", "Store/Featured/sale/salecount", "4"}));
    Must(host.Operate({"feature", "sale", sale}));
    Must(host.Operate({"feature", "sale", "off"}));
    // The count of 4 was written between two publications of the same product, so neither
    // publishing again nor switching it off resets the sales.
    EXPECT_THAT(Must(host.Operate({"feature"})), testing::HasSubstr("sale  off, 5 coins, 4 sold"));
}

}  // namespace
