/*
 * Sends writes and reads straight from signed-in clients to the server and checks which of them
 * the rules of the game let through. Each test brings the store into a certain state, tries the
 * forbidden requests first and then the permitted one, so that a refusal cannot be explained by a
 * rule that refuses everything. Other tests move the simulated calendar and let the server run, to
 * see bans end, reserved names lapse and accounts disappear. Two registered players, wolf and
 * hawk, are there from the start; friendships are made with the same requests that a client sends.
 */
#include <gtest/gtest.h>

#include "engine/core/files.h"
#include "engine/core/log.h"
#include "game_world.h"

namespace Testing {
namespace {

using namespace std::chrono_literals;
using namespace Rules::UserTree;
using Engine::Json;
using Online::Cloud::ErrorCode;
using Online::Cloud::Increment;
using Online::Cloud::ServerTime;

// The static helpers build groups of writes without sending them. A test can thus send the same
// group as the wrong player first and as the right one afterwards.
class GameRules : public testing::Test, public GameWorld {
protected:
    std::string NameInToken(const User& user) {
        const std::string token = Must(Await(user.client.IdentityToken(true)));
        // The server's own verifier reads the token at the simulated time, so the name is the one
        // that others who trust this server would see.
        return server->TokenVerifier().Verify(token, clock.UnixMilliseconds()).claims.name;
    }

    // A friend request has two halves, one in each player's tree, which go into one update. The
    // time is a placeholder that the server fills in.
    static Writes Request(const User& from, const User& to) {
        return {{from.At(SentInvites) / to.id, ServerTime()}, {to.At(IncomingInvites) / from.id, ServerTime()}};
    }
    // The receiver sends this. It removes both halves of the request and enters each player with
    // the other, so neither a request nor a friendship is left on one side.
    static Writes Acceptance(const User& sender, const User& receiver) {
        return {{receiver.At(IncomingInvites) / sender.id, nullptr},
                {sender.At(SentInvites) / receiver.id, nullptr},
                {receiver.At(MyFriends) / sender.id, ServerTime()},
                {sender.At(MyFriends) / receiver.id, ServerTime()}};
    }
    static Json Invitation(const char* sender) { return {{"Sender", sender}, {"SentTime", ServerTime()}}; }

    const User wolf = Registered("wolf");
    const User hawk = Registered("hawk");
};

TEST_F(GameRules, ARawClientIsRefusedEveryCheat) {
    // With 3 coins left, writing the starting sum of 100 would be a gain. At 100 the case would
    // test nothing.
    Put(wolf.At(SoftCoins), 3);
    Put(wolf.At(Mute), Rules::Permanent);
    Put(wolf.At(AdInfo) / 0, clock.UnixMilliseconds());
    // A ban of 1000 ended one second after the beginning of 1970, so the case below is about whose
    // ban it is and not about its end.
    Put(hawk.At(Ban), 1000);
    Put(Path("Reports") / wolf.id / "old", {{"type", 2}, {"SentTime", 1}});
    const Path reports = Path("Reports") / wolf.id;
    ExpectRefused(
        wolf,
        {
            {"mint soft coins", {{wolf.At(SoftCoins), 1'000'000}}},
            {"refill to the starting sum", {{wolf.At(SoftCoins), 100}}},
            {"add premium coins", {{wolf.At(PremiumCoins), Increment(5)}}},
            {"hide cards behind an allowed write", {{wolf.At(IsOnline), 1}, {wolf.At(RoomCards), 9}}},
            {"replace the profile", {{wolf.At(PublicProfile), {{"isOnline", 1}, {"Experience", 9000}}}}},
            {"write statistics", {{wolf.At(Kills), 50}}},
            {"own a weapon", {{wolf.At(WeaponItems) / 7 / "WeaponTotalKill", 0}}},
            {"equip directly", {{wolf.At(Primary), 7}}},
            {"forget an advert", {{wolf.At(AdInfo), nullptr}}},
            {"change the face", {{wolf.At(Face), 2}}},
            {"take a name", Reservation(wolf, "hawk")},
            {"rename for free",
             {{"Usernames/wolf", nullptr}, {"Usernames/lynx", wolf.id}, {wolf.At(Username), "lynx"}}},
            {"free another's name", {{"Usernames/hawk", nullptr}}},
            {"reset the account", DefaultRecord(wolf)},
            {"reopen character creation", {{wolf.At(RegisterIsComplete), 0}}},
            {"erase the account", {{wolf.At(), nullptr}}},
            {"lift a permanent mute", {{wolf.At(Mute), nullptr}}},
            {"lift another's ended ban", {{hawk.At(Ban), nullptr}}},
            {"ban another", {{hawk.At(Ban), 99}}},
            {"set another offline", {{hawk.At(IsOnline), 0}}},
            {"change another's flag", {{hawk.At(CountryFlag), 5}}},
            {"delete another", {{Path("DeleteAccountRequest") / hawk.id / "SentTime", ServerTime()}}},
            {"backdate a deletion", {{Path("DeleteAccountRequest") / wolf.id / "SentTime", 1}}},
            {"carry an unknown flag", {{wolf.At(CountryFlag), 188}}},
            {"have a token that is six times as long in an answer", {{wolf.At(PushToken), "\x01"}}},
            {"be in an impossible room", {{wolf.At(IsOnline), 42}}},
            {"join a clan", {{wolf.At(Clan), "wolves"}}},
            {"cut a price", {{"Store/UsernameChangePrice", 0}}},
            {"raise the bonus", {{"GameConfigs/TCBonus", 100}}},
            {"edit a report", {{reports / "old" / "descrp", "never mind"}}},
            {"store data in a report", {{reports / "new", {{"type", 1}, {"SentTime", ServerTime()}, {"cargo", "x"}}}}},
            {"report in another's name",
             {{Path("Reports") / hawk.id / "a", {{"type", 1}, {"SentTime", ServerTime()}}}}},
        });
    // Set after the long list, because a running ban would itself explain some of the refusals
    // above. The value 1 is a time long past, so writing it would end the ban as surely as
    // deleting it.
    Put(wolf.At(Ban), clock.UnixMilliseconds() + 60'000);
    ExpectRefused(wolf, {{"lift a running ban", {{wolf.At(Ban), nullptr}}}, {"shorten a ban", {{wolf.At(Ban), 1}}}});
}

TEST_F(GameRules, MailsAreOnlyReadAndRemoved) {
    // The cases vary one sound mail in one respect at a time. Removing it and marking it in the
    // same update would leave a mail that consists of nothing but its mark, so the rule must look
    // at the state after the whole update.
    const Path mail = wolf.At(Inbox) / "a";
    const Json record = {{"contenttype", 1}, {"IsRead", 0}, {"SentTime", 5}, {"subject", "Hello"}, {"content", "..."}};
    Put(mail, record);
    Put(hawk.At(Inbox) / "a", record);
    ExpectRefused(wolf, {{"forge a mail", {{wolf.At(Inbox) / "b", record}}},
                         {"write to another", {{hawk.At(Inbox) / "b", record}}},
                         {"replace a mail", {{mail, {{"contenttype", 1}, {"SentTime", 5}}}}},
                         {"change a subject", {{mail / "subject", "Prize"}}},
                         {"tear a piece off", {{mail / "content", nullptr}}},
                         {"mark an absent mail", {{wolf.At(Inbox) / "b" / "IsRead", 1}}},
                         {"mark a removed mail", {{mail, nullptr}, {mail / "IsRead", 1}}},
                         {"store data in the mark", {{mail / "IsRead", 7}}},
                         {"mark another's", {{hawk.At(Inbox) / "a" / "IsRead", 1}}},
                         {"remove another's", {{hawk.At(Inbox) / "a", nullptr}}}});
    EXPECT_EQ(CodeOf(wolf.client.Read(hawk.At(Inbox))), ErrorCode::Denied);
    // The refused removals above left the mail in place, so there is still one to mark and then to
    // remove.
    EXPECT_TRUE(Allowed(wolf, {{mail / "IsRead", 1}}));
    EXPECT_TRUE(Allowed(wolf, {{mail, nullptr}}));
    EXPECT_EQ(Stored(wolf.At(Inbox)), nullptr);
}

TEST_F(GameRules, OthersSeeOnlyThePublicParts) {
    // Makes wolf a member of pack but not of flock. He may read the private part of the first
    // alone, and the public part of a clan he does not belong to.
    Put(Path("ClanDataPublic/pack/Members") / wolf.id / "Role", 0);
    const Path weapon = hawk.At(WeaponItems) / 0;
    // A read needs leave for the whole subtree. The fitted attachments of hawk's weapon are open
    // although the weapon above them is closed.
    for (const Path& open : {wolf.At(), hawk.At(PublicProfile), hawk.At(Stats), hawk.At(UsingItems),
                             weapon / "UsingAttachments", Path("Usernames/hawk"), Path("Store"), Path("News"),
                             Path("0-Credentials"), Path("ClanDataPublic/flock"), Path("ClanDataPrivate/pack")}) {
        EXPECT_EQ(CodeOf(wolf.client.Read(open)), Success) << open.Text();
    }
    // The lists themselves are closed too: a name can be looked up in Usernames, but the names
    // cannot be listed. Wolf cannot even read back his own reports.
    for (const Path& closed :
         {Path(), Path("ClanDataPublic"), Path("Users"), hawk.At(), hawk.At(Progression), hawk.At(Ban),
          hawk.At(MyFriends), weapon, hawk.At(OperationInvites) / 123456, Path("Usernames"), Path("Reports") / wolf.id,
          Path("DeleteAccountRequest") / hawk.id, Path("ClanDataPrivate/flock")}) {
        EXPECT_EQ(CodeOf(wolf.client.Read(closed)), ErrorCode::Denied) << closed.Text();
    }
}

TEST_F(GameRules, ABanCanBeLiftedOnceItHasRunOut) {
    // 3'600'000 ms are one hour, the span that is skipped below.
    Put(wolf.At(Ban), clock.UnixMilliseconds() + 3'600'000);
    EXPECT_EQ(CodeOf(wolf.client.Read(wolf.At())), Success);
    // Under a ban the player can still read his own tree, but functions refuse him with
    // securityFail.
    EXPECT_EQ(Await(wolf.client.Call("playerDie")).Failure().message, "securityFail");
    clock.SkipCalendar(1h);
    EXPECT_TRUE(Allowed(wolf, {{wolf.At(Ban), nullptr}}));
    EXPECT_EQ(CodeOf(wolf.client.Call("playerDie")), Success);
}

TEST_F(GameRules, ABannedPlayerWritesOnlyWhatConcernsNobodyElse) {
    // Wolf and hawk become friends before the ban, or the invitation below would be refused for
    // want of a friendship.
    ASSERT_TRUE(Allowed(wolf, Request(wolf, hawk)) && Allowed(hawk, Acceptance(wolf, hawk)));
    const User crow = Registered("crow");
    Put(wolf.At(Ban), Rules::Permanent);
    ExpectRefused(wolf, {{"ask for a friendship", Request(wolf, crow)},
                         {"invite a friend", {{hawk.At(OperationInvites) / 123456, Invitation("wolf")}}},
                         {"report", {{Path("Reports") / wolf.id / "a", {{"type", 1}, {"SentTime", ServerTime()}}}}},
                         {"change the flag", {{wolf.At(CountryFlag), 5}}}});
    // Going offline and asking for deletion stay open, as both concern just the player himself.
    EXPECT_TRUE(Allowed(wolf, {{wolf.At(IsOnline), 0}}));
    EXPECT_TRUE(Allowed(wolf, {{Path("DeleteAccountRequest") / wolf.id / "SentTime", ServerTime()}}));
}

TEST_F(GameRules, AnUnfinishedAccountHoldsANameForOneDay) {
    const User cub = Newcomer("cub");
    // The day begins with this first reservation.
    ASSERT_TRUE(Allowed(cub, Reservation(cub, "lynx")));
    clock.SkipCalendar(23h);
    Writes other = Reservation(cub, "puma");
    // Taking the new name and freeing the old one have to go together, since an account holds one
    // name at a time.
    other.push_back({"Usernames/lynx", nullptr});
    ASSERT_TRUE(Allowed(cub, other));
    RunFor(1s);
    EXPECT_EQ(Stored("Usernames/puma"), cub.id);
    // 24 hours after the first reservation but one hour after the change to "puma". The name goes
    // all the same, so nobody can hold names for longer by changing them. RunFor gives the server
    // time to act on the new date.
    clock.SkipCalendar(1h);
    RunFor(1s);
    EXPECT_EQ(Stored("Usernames/puma"), nullptr);
    EXPECT_EQ(Stored(cub.At(Username)), nullptr);
    EXPECT_EQ(Stored("NameReservations"), nullptr);
    // The name of a finished account must outlast the cleaning.
    EXPECT_EQ(Stored("Usernames/wolf"), wolf.id);

    ASSERT_TRUE(Allowed(cub, Reservation(cub, "puma")));
    // Finishing the registration turns the reservation into a lasting name, which the next 24
    // hours do not touch.
    EXPECT_TRUE(Allowed(cub, {{cub.At(RegisterIsComplete), ServerTime()}}));
    clock.SkipCalendar(24h);
    RunFor(1s);
    EXPECT_EQ(Stored("Usernames/puma"), cub.id);
}

TEST_F(GameRules, ANewcomerGetsTheDefaultRecordAndOneFreeName) {
    const User cub = Newcomer("cub");
    ExpectRefused(cub, {{"start rich", {{cub.At(SoftCoins), 101}}},
                        {"pick an unknown face", {{cub.At(Face), 5}}},
                        {"finish without a name", {{cub.At(RegisterIsComplete), ServerTime()}}},
                        {"take a name", Reservation(cub, "wolf")},
                        {"show an unreserved name", {{cub.At(Username), "wolf"}}},
                        {"squat on a name", {{"Usernames/lynx", cub.id}}},
                        {"use capitals", Reservation(cub, "Wolf")},
                        {"use a short name", Reservation(cub, "ab")},
                        {"use a long name", Reservation(cub, "fifteen_units_x")},
                        {"use blanks", Reservation(cub, "   ")},
                        {"look like another", Reservation(cub, "wolf\u200B")},
                        {"report without an account",
                         {{Path("Reports") / cub.id / "a", {{"type", 1}, {"SentTime", ServerTime()}}}}}});
    EXPECT_EQ(Await(cub.client.Call("playerDie")).Failure().message, "sww_3");

    EXPECT_TRUE(Allowed(cub, Reservation(cub, "lynx")));
    Writes second = Reservation(cub, "puma");
    // The same writes are refused while "lynx" is held and accepted below, once its release has
    // been added to them.
    ExpectRefused(cub, {{"hold two names", second},
                        {"show a freed name", {{"Usernames/lynx", nullptr}}},
                        {"backdate the account", {{cub.At(RegisterIsComplete), 1}}}});
    second.push_back({"Usernames/lynx", nullptr});
    EXPECT_TRUE(Allowed(cub, second));
    EXPECT_EQ(NameInToken(cub), "") << "the relay must not admit an unfinished account";
    // The face can be chosen in the very update that finishes the account. From then on it is
    // closed, as the test of raw clients shows.
    EXPECT_TRUE(Allowed(cub, {{cub.At(Face), 4}, {cub.At(RegisterIsComplete), ServerTime()}}));
    EXPECT_EQ(NameInToken(cub), "puma");
}

TEST_F(GameRules, ANewcomerMakesHisSoldierHoweverMuchHisNeighboursHaveStored) {
    StopServer();
    // Changed while no server runs, so that the next one starts with it.
    settings.limits.storedBytesBurst = 0;
    StartServer();
    // Registered throws when one of its steps is refused, so the missing exception is the whole
    // check.
    EXPECT_NO_THROW(Registered("lynx"));
}

TEST_F(GameRules, NobodyIsBefriendedOrInvitedUnasked) {
    const User crow = Registered("crow");
    const Path room = hawk.At(OperationInvites) / 123456;
    // No request exists yet, so wolf must not accept one that hawk never sent, nor write one in
    // hawk's name. The id "ghost" belongs to no account.
    ExpectRefused(wolf, {{"befriend unasked", Acceptance(hawk, wolf)},
                         {"forge a request", Request(hawk, wolf)},
                         {"ask oneself", Request(wolf, wolf)},
                         {"ask nobody", Request(wolf, {wolf.client, "ghost"})},
                         {"invite a stranger", {{room, Invitation("wolf")}}}});

    ASSERT_TRUE(Allowed(wolf, Request(wolf, hawk)));
    // Now the request exists, and what matters is who answers it: not the sender, not a third
    // player, and the receiver not for his own side alone.
    ExpectRefused(wolf, {{"accept one's own request", Acceptance(wolf, hawk)}});
    ExpectRefused(crow, {{"accept for others", Acceptance(wolf, hawk)}});
    ExpectRefused(hawk, {{"accept on one side", {{hawk.At(MyFriends) / wolf.id, ServerTime()}}}});
    ASSERT_TRUE(Allowed(hawk, Acceptance(wolf, hawk)));
    ExpectRefused(wolf, {{"ask a friend", Request(wolf, hawk)}});

    ExpectRefused(crow, {{"part others", {{hawk.At(MyFriends) / wolf.id, nullptr}}}});
    // The sender must give his own name, both fields must be there and the key must be the number
    // of a room.
    ExpectRefused(wolf, {{"invite under another name", {{room, Invitation("crow")}}},
                         {"send half an invitation", {{room / "Sender", "wolf"}}},
                         {"invite into no room", {{hawk.At(OperationInvites) / "lobby", Invitation("wolf")}}}});
    EXPECT_TRUE(Allowed(wolf, {{room, Invitation("wolf")}}));
    // The sender may read what he has sent, but cannot take it back. The receiver clears his whole
    // list at once.
    EXPECT_TRUE(Await(wolf.client.Read(room))->Exists());
    ExpectRefused(wolf, {{"withdraw an invitation", {{room, nullptr}}}});
    EXPECT_TRUE(Allowed(hawk, {{hawk.At(OperationInvites), nullptr}}));

    // Either friend can end the friendship without asking the other, provided that both entries go
    // in one update.
    EXPECT_TRUE(Allowed(wolf, {{wolf.At(MyFriends) / hawk.id, nullptr}, {hawk.At(MyFriends) / wolf.id, nullptr}}));
    ExpectRefused(wolf, {{"invite a former friend", {{room, Invitation("wolf")}}}});
}

/// A room's number is all that a player needs to enter it.
TEST_F(GameRules, OnlyFriendsLearnInWhichRoomAPlayerIs) {
    constexpr int Room = 123456;
    const User crow = Registered("crow");
    ASSERT_TRUE(Allowed(wolf, Request(wolf, hawk)) && Allowed(hawk, Acceptance(wolf, hawk)));
    // Declared before the listeners and therefore destroyed after them, since their callbacks
    // write into it.
    std::map<std::string, std::vector<int>> heard;
    std::vector<Online::Cloud::Listener> listeners;
    // Three players listen to two nodes each. The presence is stored within the profile as well,
    // so hiding it in one place would not be enough.
    for (const User& user : {wolf, hawk, crow}) {
        for (const char* node : {IsOnline, PublicProfile}) {
            const std::string what = Stored(user.At(Username)).get<std::string>() + " " + node;
            listeners.push_back(
                user.client.OnValue(wolf.At(Path(std::string_view(node))), [&, what](const auto& value) {
                    const auto presence = Must(value);
                    // The profile holds the presence as a child and the other node is the number
                    // itself. Both are reduced to the number, so that the same expectation fits
                    // both.
                    heard[what].push_back(
                        (presence.HasChild("isOnline") ? presence.Child("isOnline") : presence).AsInt().value());
                }));
        }
    }
    const auto expectHeard = [&](const char* who, const std::vector<int>& presence) {
        RunFor(1s);
        for (const char* node : {IsOnline, PublicProfile}) {
            // The exchange empties the list, so each call checks just what has come in since the
            // last one, in order and without extras.
            EXPECT_EQ(std::exchange(heard[std::string(who) + " " + node], {}), presence) << who << " " << node;
        }
    };
    const auto read = [&](const User& user) {
        const int presence = Must(Await(user.client.Read(wolf.At(IsOnline)))).AsInt().value();
        EXPECT_EQ(Must(Await(user.client.Read(wolf.At(PublicProfile)))).Child("isOnline").AsInt(), presence);
        return presence;
    };

    ASSERT_TRUE(Allowed(wolf, {{wolf.At(IsOnline), Room}}));
    expectHeard("wolf", {1, Room});
    expectHeard("hawk", {1, Room});
    // Crow sees 1, which says online and nothing more. He gets no second event either, as that
    // would tell him that wolf had changed rooms.
    expectHeard("crow", {1});
    EXPECT_EQ(read(wolf), Room);
    EXPECT_EQ(read(hawk), Room);
    EXPECT_EQ(read(crow), 1);
    // One sum would overflow and the other would not, so different answers would tell the room's number.
    for (const int number : {Room, Room + 1}) {
        // With 123456 stored, the first probe adds up to the largest number plus 1, the second to
        // exactly the largest number. Both must be denied before anything is added.
        const Json probe = Increment(std::numeric_limits<std::int64_t>::max() - number + 1);
        EXPECT_EQ(CodeOf(crow.client.Set(wolf.At(IsOnline), probe)), ErrorCode::Denied);
    }

    ASSERT_TRUE(Allowed(wolf, {{wolf.At(MyFriends) / hawk.id, nullptr}, {hawk.At(MyFriends) / wolf.id, nullptr}}));
    // Wolf's presence has not changed here, but what hawk may see of it has, so the server must
    // send him the veiled value.
    expectHeard("hawk", {1});
    ASSERT_TRUE(Allowed(wolf, {{wolf.At(IsOnline), Room + 1}}));
    // For hawk it was 1 before and is 1 now, so nothing may arrive.
    expectHeard("hawk", {});
    ASSERT_TRUE(Allowed(crow, Request(crow, wolf)) && Allowed(wolf, Acceptance(crow, wolf)));
    expectHeard("crow", {Room + 1});
    // Offline is no secret: strangers learn of the 0 as friends do.
    ASSERT_TRUE(Allowed(wolf, {{wolf.At(IsOnline), 0}}));
    expectHeard("hawk", {0});
    expectHeard("crow", {0});
}

// Signing in reads the player's whole tree, so a tree that others could fill would lock its owner out.
TEST_F(GameRules, NobodyCanFillAnothersTree) {
    const User crow = Registered("crow");
    // Both are friends of hawk, so the refusals below come from the limits alone.
    for (const User& sender : {wolf, crow}) {
        ASSERT_TRUE(Allowed(sender, Request(sender, hawk)) && Allowed(hawk, Acceptance(sender, hawk)));
    }
    Writes invitations;
    // Sixty invitations go over the limit of 50. Sent together they are refused as a whole; sent
    // singly, the first 50 pass and 10 fail.
    for (int room = 100'000; room < 100'060; ++room) {
        invitations.push_back({hawk.At(OperationInvites) / room, Invitation("wolf")});
    }
    ExpectRefused(wolf, {{"invite into many rooms at once", invitations}});
    EXPECT_EQ(std::ranges::count_if(invitations, [&](const auto& write) { return Allowed(wolf, {write}); }), 50);
    // The limit counts for each sender, so wolf cannot use up the places of hawk's other friends.
    EXPECT_TRUE(Allowed(crow, {{hawk.At(OperationInvites) / 654321, Invitation("crow")}}));

    // The entries are written straight into the store and need no accounts behind them.
    const auto strangers = [](int count) {
        Json list;
        for (int index = 0; index < count; ++index) {
            list[fmt::format("u{}", index)] = 1;
        }
        return list;
    };
    Put(crow.At(IncomingInvites), strangers(200));
    ExpectRefused(wolf, {{"ask one who has too many requests", Request(wolf, crow)}});
    // Makes room for one request at crow's end, so that the next refusal can come just from wolf's
    // own 500 sent ones.
    ASSERT_TRUE(Allowed(crow, {{crow.At(IncomingInvites) / "u0", nullptr}}));
    Put(wolf.At(SentInvites), strangers(500));
    ExpectRefused(wolf, {{"ask too many", Request(wolf, crow)}});
    Put(wolf.At(SentInvites), nullptr);
    EXPECT_TRUE(Allowed(wolf, Request(wolf, crow)));
    // The request was allowed a moment ago, so the list of 500 friends is what stops the
    // acceptance. It is the sender's list here: the limit protects both sides.
    Put(wolf.At(MyFriends), strangers(500));
    ExpectRefused(crow, {{"befriend one who has too many friends", Acceptance(wolf, crow)}});
}

TEST_F(GameRules, APlayerSendsOnlySoManyReportsInADayAndFewInTheFirst) {
    Writes reports;
    for (int key = 0; key < 25; ++key) {
        // There are more reports than either day allows, so the limit ends the count and not the
        // supply.
        reports.push_back({Path("Reports") / wolf.id / key, {{"type", 1}, {"SentTime", ServerTime()}}});
    }
    ExpectRefused(wolf, {{"send many at once", reports}});
    // The refused bundle has used up none of the allowance. A player's first day gives 5 reports
    // and the next one 20. The old ones are deleted in between, because a stored report cannot be
    // written again under the same key.
    for (const int most : {5, 20}) {
        EXPECT_EQ(std::ranges::count_if(reports, [&](const auto& write) { return Allowed(wolf, {write}); }), most);
        Put(Path("Reports") / wolf.id, nullptr);
        clock.SkipCalendar(24h);
    }
}

TEST_F(GameRules, AnAccountGoesWithItsTracesThirtyDaysAfterTheRequest) {
    const User crow = Registered("crow");
    // Leaves traces of wolf in other trees: a friendship and an invitation with hawk, and an open
    // request with crow. Deleting wolf's own tree would not reach them.
    ASSERT_TRUE(Allowed(wolf, Request(wolf, hawk)) && Allowed(hawk, Acceptance(wolf, hawk)));
    ASSERT_TRUE(Allowed(wolf, Request(wolf, crow)));
    ASSERT_TRUE(Allowed(wolf, {{hawk.At(OperationInvites) / 123456, Invitation("wolf")},
                               {Path("DeleteAccountRequest") / wolf.id / "SentTime", ServerTime()}}));
    // If this write still ran after the deletion, it would put a piece of the tree back.
    Must(Await(wolf.client.SetOnDisconnect(wolf.At(IsOnline), 0)));

    clock.SkipCalendar(29 * 24h);
    RunFor(1s);
    EXPECT_EQ(Stored("Usernames/wolf"), wolf.id);

    // Day 29 left the account whole, and this step completes the 30.
    clock.SkipCalendar(24h);
    RunFor(1s);
    const std::string tree = Stored({}).dump();
    EXPECT_EQ(tree.find(wolf.id), std::string::npos);
    // The quotes limit the search to the whole string "wolf", wherever it stands as a key or a
    // value.
    EXPECT_EQ(tree.find("\"wolf\""), std::string::npos);
    EXPECT_FALSE(wolf.client.CurrentUser());
    EXPECT_EQ(Stored(hawk.At(Username)), "hawk");
}

TEST_F(GameRules, AGuestWhoGivesHisSignInUpLeavesNothingBehind) {
    using Online::Cloud::Client;
    const User crow = Registered("crow");
    // A banned guest must not shed his ban by signing out, so his account stays and keeps its
    // name.
    Put(crow.At(Ban), Rules::Permanent);
    // With Keep the account stays on the server and can be resumed below. Hawk signs out without
    // it and has no ban, so his is the one that goes.
    wolf.client.SignOut(Client::Guest::Keep);
    crow.client.SignOut();
    hawk.client.SignOut();
    RunFor(1s);
    EXPECT_EQ(Stored(hawk.At()), nullptr);
    EXPECT_EQ(Stored("Usernames"), (Json{{"wolf", wolf.id}, {"crow", crow.id}}));
    EXPECT_EQ(Must(Await(wolf.client.ResumeGuest())).id, wolf.id);
}

TEST_F(GameRules, NoFileOrLogLineKeepsADeletedAccount) {
    std::string kept;
    // Listens before the address, the password reset and the deletion come up, so that the lines
    // about them are searched too.
    const Engine::Log::Listener log([&](Engine::Log::Level, std::string_view line) { kept += line; });
    Must(Await(wolf.client.LinkEmail("grey@example.org", "hunter22")));
    Must(Await(wolf.client.SendPasswordReset("grey@example.org")));
    // The free text lies outside the player's own tree and has to disappear with the account as
    // well.
    const Json report = {{"type", 1}, {"SentTime", ServerTime()}, {"descrp", "my own words"}};
    ASSERT_TRUE(Allowed(wolf, {{Path("Reports") / wolf.id / "a", report},
                               {Path("DeleteAccountRequest") / wolf.id / "SentTime", ServerTime()}}));
    clock.SkipCalendar(30 * 24h);
    RunFor(1s);

    for (const auto& entry : std::filesystem::recursive_directory_iterator(settings.folder)) {
        // File names count as well, since an id could be part of one. What cannot be read adds
        // just its name.
        kept += entry.path().filename().string() + Engine::ReadFile(entry.path()).ValueOr("");
    }
    // Proves that the search works: hawk still has his account, so his id must turn up. Without
    // this, an empty or unreadable folder would pass the checks below.
    EXPECT_NE(kept.find(hawk.id), std::string::npos);
    for (const std::string& trace : std::vector<std::string>{wolf.id, "wolf", "grey@example.org", "my own words"}) {
        EXPECT_EQ(kept.find(trace), std::string::npos) << trace;
    }
}

}  // namespace
}  // namespace Testing
