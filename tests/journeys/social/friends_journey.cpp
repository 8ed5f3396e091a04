/*
 * Plays the friends screens in two or more simulated games at once and checks both what the
 * players see and what the server holds. A request stands in the sender's SentInvites and the
 * receiver's IncomingInvites until it is answered; accepting it clears both and enters each player
 * in the other's MyFriends. The tests follow that path, cross it, or interrupt it by lost links,
 * missing accounts and malformed records. What one game does needs simulated time to reach
 * another, so steps wait for a text or a stored state before they check the rest.
 */
#include "game/menu/friends/friend_manager.h"
#include "game/services/character/player_visiual_manager.h"
#include "game/services/cloud/database.h"
#include "game/services/gateway/db_manager.h"
#include "game/services/gateway/friends_gateway.h"
#include "journeys/social/social_journey.h"
#include "rules/catalogue.h"

namespace Testing {
namespace {

using Kestrum::Morvask2::Database;
using Kestrum::Morvask2::DBManager;
using Kestrum::Morvask2::Item::SoldierItemType;
using Kestrum::Morvask2::Social::FR_ListUser;
using Kestrum::Morvask2::Social::FriendManager;

void Search(Player& player, std::string_view name) {
    player.Type("friendSearchName", name);
    player.Tap("friendSearch");
}

void OpenSearch(Player& player) {
    player.Tap("friends");
    player.Tap("Search Tab");
}

void SendRequest(Player& sender, std::string_view name) {
    OpenSearch(sender);
    Search(sender, name);
    sender.Tap("Add friend");
    sender.WaitToSee("Request sent");
}

std::size_t RowCount(Player& player) {
    return player.FindAll<FR_ListUser>().size();
}

// Counts what the server holds for the player, which may differ from the rows that RowCount finds
// on screen.
std::size_t EntryCount(Playtest& world, Player& player, const Path& list) {
    return Stored(world, PathOf(player, list)).ChildCount();
}

// Gives the last item of the kind in catalogue order, or 0 if there is none.
int LastItemOf(SoldierItemType kind) {
    int id = 0;
    for (const auto& item : Kestrum::Morvask2::Item::ItemManagement::Get().soldierItems) {
        id = item.itemType == kind ? item.id : id;
    }
    return id;
}

TEST_F(FriendsJourney, FromASearchToAFriendshipAndItsEnd) {
    OpenSearch(wolf);
    Search(wolf, "HAWK");
    wolf.WaitToTap("Add friend");
    Picture(world, wolf, "search");
    wolf.Tap("Add friend");
    wolf.WaitToSee("Request sent");

    hawk.WaitToSee("wolf wants to be your friend");
    EXPECT_TRUE(Shows(hawk, "Request marker"));
    Picture(world, hawk, "request_notice");
    hawk.Tap("settings");
    hawk.Tap("wolf wants to be your friend.");
    hawk.WaitToTap("Accept");
    EXPECT_FALSE(Shows(hawk, "Request marker"));
    Picture(world, hawk, "requests");
    hawk.Tap("Accept");
    hawk.WaitToSee("Nobody here yet");
    hawk.Tap("My friends Tab");
    hawk.WaitToSee("Online");
    // Accepting clears both ends of the request; a sum of 0 means that both lists are empty.
    EXPECT_EQ(EntryCount(world, wolf, UserTree::SentInvites) + EntryCount(world, hawk, UserTree::IncomingInvites), 0u);

    // The list must show nobody twice, even if the player left it for another screen than the lobby and comes back.
    hawk.Tap("Rank");
    hawk.Tap("Back");
    hawk.Tap("friends");
    hawk.WaitToSee("Online");
    EXPECT_EQ(RowCount(hawk), 1u);

    Search(wolf, "hawk");
    wolf.WaitToSee("friends already");
    wolf.Tap("My friends Tab");
    wolf.Tap("refresh");
    wolf.WaitToSee("Online");
    EXPECT_FALSE(wolf.CanTap("Join"));
    world.network.Cut("hawk");
    // Hawk does not sign off here, so the long limit leaves time for the lost link to be noticed.
    wolf.WaitToSee("Offline", 90s);
    world.network.Restore("hawk");

    wolf.Tap("Delete");
    Picture(world, wolf, "delete");
    wolf.Tap("Confirm");
    wolf.WaitToSee("Nobody here yet");
    Picture(world, wolf, "no_friends");
    EXPECT_EQ(EntryCount(world, wolf, UserTree::MyFriends) + EntryCount(world, hawk, UserTree::MyFriends), 0u);
    wolf.Tap("Search Tab");
    Search(wolf, "hawk");
    wolf.WaitToTap("Add friend");
}

TEST_F(FriendsJourney, ARefusedRequestCanBeMadeAgain) {
    SendRequest(wolf, "hawk");
    hawk.WaitToTap("wolf wants to be your friend.");
    hawk.Tap("wolf wants to be your friend.");
    hawk.WaitToTap("Decline");
    hawk.Tap("Decline");
    hawk.WaitToSee("Nobody here yet");
    Search(wolf, "hawk");
    wolf.WaitToTap("Add friend");
}

TEST_F(FriendsJourney, TheProfileShowsStatisticsAndTheDressedSoldier) {
    Player& otter = world.PlayerInMenu("otter");
    MakeFriends(world, wolf, hawk);
    MakeFriends(world, wolf, otter);
    const int helmet = LastItemOf(SoldierItemType::Helmet);
    const int suit = LastItemOf(SoldierItemType::Suit);
    Store(world, PathOf(hawk, UserTree::Kills), 5);
    // 5 + 37 = 42 kills over 4 deaths gives the 10.50 expected below.
    Store(world, PathOf(hawk, UserTree::Headshots), 37);
    Store(world, PathOf(hawk, UserTree::Deaths), 4);
    Store(world, PathOf(hawk, UserTree::Experience), 9000);
    Store(world, PathOf(hawk, UserTree::Helmet), helmet);
    Store(world, PathOf(hawk, UserTree::Suit), suit);
    Store(world, "ClanDataPublic/wolves/Profile/Summary", {{"Name", "Iron Wolves"}, {"Tag", "<b>"}});
    Store(world, PathOf(hawk, UserTree::Clan), "wolves");
    // A text in place of an item id has to make otter's profile fail, while otter must still stand
    // in the friends list.
    Store(world, PathOf(otter, UserTree::Vest), "none");
    otter.Quit();

    wolf.Tap("friends");
    wolf.WaitToSee("[<b>] hawk");
    wolf.WaitToSee("Offline");
    Picture(world, wolf, "friends");
    wolf.Tap("viewProfile", "otter");
    wolf.WaitToSee("Something went wrong");
    EXPECT_FALSE(Shows(wolf, "Friend stage"));
    world.RunFor(5s);

    wolf.Tap("viewProfile", "[<b>] hawk");
    wolf.WaitToSee("10.50");
    EXPECT_TRUE(wolf.Sees("42"));
    EXPECT_TRUE(wolf.Sees("37"));
    EXPECT_TRUE(wolf.Sees("Iron Wolves"));
    const FriendManager::ProfileView& view = wolf.Find<FriendManager>()->profile;
    EXPECT_EQ(view.playerVisualManager->Worn(SoldierItemType::Helmet), helmet);
    EXPECT_EQ(view.playerVisualManager->Worn(SoldierItemType::Suit), suit);
    Picture(world, wolf, "profile");

    const Engine::Quat atRest = view.turntable->LocalRotation();
    wolf.DragAt({200, 300}, {400, 300});
    EXPECT_NE(view.turntable->LocalRotation(), atRest);
    // Leaving has to bring the turntable back to rest, or the next profile could open with the
    // turn of this one.
    wolf.Tap("Rank");
    world.RunUntil([&] { return !Shows(wolf, "Friend stage"); });
    EXPECT_EQ(view.turntable->LocalRotation(), atRest);

    wolf.Tap("Back");
    wolf.Tap("friends");
    // One deletion is called off and another confirmed, so what must go is hawk's row and not the
    // one first chosen.
    wolf.Tap("Delete", "otter");
    wolf.Tap("Cancel");
    wolf.Tap("Delete", "[<b>] hawk");
    wolf.Tap("Confirm");
    world.RunUntil([&] { return RowCount(wolf) == 1; });
    EXPECT_TRUE(wolf.Sees("otter"));
    EXPECT_EQ(EntryCount(world, wolf, UserTree::MyFriends), 1u);
}

TEST_F(FriendsJourney, EachSearchGetsItsOwnAnswer) {
    Player& otter = world.PlayerInMenu("otter");
    MakeFriends(world, wolf, hawk);
    OpenSearch(wolf);
    // Names of 2 and 15 characters are refused for their length, while 3 and 14 get as far as the
    // lookup. No two neighbours share an answer, because the loop would accept the previous one if
    // it still stood on the screen; a new row has to keep to that.
    const std::pair<const char*, const char*> answers[] = {
        {"", "Please enter a name"},     {"ab", "3 to 14"},           {"abc", "No such account"},
        {"fifteen_letters", "3 to 14"},  {"WoLf", "own name"},        {"fourteen_chars", "No such account"},
        {"hawk/x", "That did not work"}, {"hawk", "friends already"}, {"a.b", "That did not work"}};
    for (const auto& [typed, answer] : answers) {
        Search(wolf, typed);
        EXPECT_TRUE(world.RunAtMost([&] { return wolf.Sees(answer); }, 5s)) << typed;
    }
    Picture(world, wolf, "search_refused");

    SendRequest(otter, "wolf");
    world.RunUntil([&] { return Shows(wolf, "Request marker"); });
    EXPECT_FALSE(wolf.Sees("wants to be your friend"));
    Search(otter, "wolf");
    otter.WaitToSee("Request sent");
    Search(wolf, "otter");
    wolf.WaitToTap("Decline");
    Picture(world, wolf, "search_has_asked");
    wolf.Tap("Decline");
    world.RunUntil([&] { return EntryCount(world, otter, UserTree::SentInvites) == 0; });
    EXPECT_EQ(EntryCount(world, wolf, UserTree::IncomingInvites) + EntryCount(world, otter, UserTree::MyFriends), 0u);
}

TEST_F(FriendsJourney, StrangersLeaveTimeToAnswerARequest) {
    SendRequest(hawk, "wolf");
    wolf.Tap("friends");
    wolf.Tap("Requests Tab");
    wolf.WaitToTap("Accept");
    // Each call adds a stranger's profile first and then his request, so the request does not
    // point to an account that is not there. The limits below want newcomers to be taken up, at
    // least 2 listings, without the rows being rebuilt so often that they are hard to tap, at most
    // 6.
    const int listings = CountListings<FR_ListUser>(world, wolf, [&](int number) {
        const std::string stranger = fmt::format("stranger{}", number);
        Store(world, Path("Users") / stranger / "1-PublicProfile",
              {{"Username", stranger}, {"Experience", 0}, {"isOnline", 1}});
        Store(world, PathOf(wolf, UserTree::IncomingInvites) / stranger, Online::Cloud::ServerTime());
    });
    EXPECT_GE(listings, 2);
    EXPECT_LE(listings, 6);
    world.RunFor(15s);
    wolf.Tap("Accept", "stranger0");
    world.RunUntil([&] { return !wolf.Sees("stranger0"); });
}

TEST_F(FriendsJourney, RequestsThatCrossMakeFriendsAndAreBothSettled) {
    OpenSearch(hawk);
    Search(hawk, "wolf");
    // This result stays on hawk's screen while wolf's request is made, so the button tapped
    // further down is out of date. It must lead to a friendship and not to a second open request.
    hawk.WaitToTap("Add friend");
    SendRequest(wolf, "hawk");
    hawk.Tap("Add friend");
    world.RunUntil([&] { return EntryCount(world, wolf, UserTree::MyFriends) == 1; }, 5s);
    for (Player* player : {&wolf, &hawk}) {
        EXPECT_EQ(EntryCount(world, *player, UserTree::IncomingInvites), 0u) << player->Name();
        EXPECT_EQ(EntryCount(world, *player, UserTree::SentInvites), 0u) << player->Name();
    }
}

TEST_F(FriendsJourney, WhoeverHasAcceptedIsNotOfferedAsAStranger) {
    SendRequest(wolf, "hawk");
    hawk.Tap("wolf wants to be your friend.");
    hawk.WaitToTap("Accept");
    hawk.Tap("Accept");
    hawk.WaitToSee("Nobody here yet");
    wolf.Tap("Requests Tab");
    wolf.Tap("refresh");
    wolf.WaitToSee("Nobody here yet");
    // Since the acceptance wolf has opened the Requests tab alone, so IsStranger has to know of
    // the new friend without the friends tab.
    EXPECT_FALSE(wolf.Inside([&] { return DBManager::Instance()->friends->IsStranger(IdOf(hawk)); }));
}

TEST_F(FriendsJourney, WhoeverAcceptsOnlySecondHasAFriendToo) {
    SendRequest(wolf, "hawk");
    OpenSearch(hawk);
    Search(hawk, "wolf");
    hawk.WaitToTap("Accept");
    hawk.Tap("Requests Tab");
    // Puts the opposite request straight into the store. Made through the menus it would join the
    // two at once, as the test of crossing requests expects, and neither could then accept second.
    Store(world, PathOf(wolf, UserTree::IncomingInvites) / IdOf(hawk), 1);
    Store(world, PathOf(hawk, UserTree::SentInvites) / IdOf(wolf), 1);
    wolf.Tap("Requests Tab");
    wolf.Tap("refresh");
    wolf.WaitToTap("Accept");
    wolf.Tap("Accept");
    wolf.WaitToSee("Nobody here yet");

    // Wolf's acceptance has already settled the matter, so this button is stale; it has to clear
    // hawk's list without an error.
    hawk.Tap("Accept");
    hawk.WaitToSee("Nobody here yet");
    EXPECT_FALSE(hawk.Sees("Something went wrong"));
    hawk.Tap("My friends Tab");
    hawk.WaitToSee("Online");
}

TEST_F(FriendsJourney, ARequestWhoseSenderIsGoneLeavesTheList) {
    SendRequest(wolf, "hawk");
    hawk.Tap("friends");
    hawk.Tap("Requests Tab");
    hawk.WaitToTap("Accept");
    wolf.Inside([] { Database().SignOut(); });  // Signing out deletes a guest.
    world.RunUntil([&] { return EntryCount(world, hawk, UserTree::IncomingInvites) == 0; });
    // The request has gone from the record, but its row may still be on screen, and accepting it
    // must just clear the list.
    hawk.Tap("Accept");
    hawk.WaitToSee("Nobody here yet");
}

TEST_F(FriendsJourney, OldRequestsAreListedButNotAnnounced) {
    // Hawk is away when the request is made and finds it at sign-in: it belongs in the list but
    // must not raise the marker.
    hawk.Quit();
    SendRequest(wolf, "hawk");
    hawk.Launch();
    WaitForMenu(world, hawk);
    EXPECT_FALSE(world.RunAtMost([&] { return Shows(hawk, "Request marker"); }, 2s));
    hawk.Tap("friends");
    hawk.Tap("Requests Tab");
    hawk.WaitToTap("Accept");
}

TEST_F(FriendsJourney, ARequestIsAnnouncedOnceThoughALostLinkEndsAMatch) {
    SendRequest(wolf, "hawk");
    hawk.WaitToSee("wolf wants to be your friend");
    QuickPlay(world, hawk);
    // Losing the link sends hawk through sign-in a second time with the request still unanswered,
    // which must not bring the notice back.
    world.network.Cut("hawk");
    hawk.WaitToTap("Back to sign-in", 90s);
    world.network.Restore("hawk");
    hawk.Tap("Back to sign-in");
    world.RunFor(3s);
    WaitForMenu(world, hawk);
    EXPECT_FALSE(world.RunAtMost([&] { return hawk.Sees("wolf wants to be your friend"); }, 5s));
}

TEST_F(FriendsJourney, ADeletedAccountIsSkippedButAMalformedOneFailsTheList) {
    MakeFriends(world, wolf, hawk);
    Store(world, PathOf(wolf, UserTree::MyFriends) / "gone", 1);
    wolf.Tap("friends");
    wolf.WaitToSee("Online");
    EXPECT_EQ(RowCount(wolf), 1u);

    // A text where a number belongs. Wolf sees Offline at first, and the refresh then has to fail
    // as a whole, with no rows but with a button to try again.
    Store(world, PathOf(hawk, UserTree::IsOnline), "away");
    wolf.WaitToSee("Offline");
    wolf.Tap("refresh");
    wolf.WaitToSee("That did not work");
    Picture(world, wolf, "list_failed");
    EXPECT_EQ(RowCount(wolf), 0u);
    EXPECT_TRUE(wolf.CanTap("refresh"));
}

TEST_F(FriendsJourney, WhatFailsWithoutTheCloudCanBeDoneAgain) {
    // Stops the cloud before the action so that it is bound to fail, waits for the message, and
    // gives the games 20 s to find the restarted cloud. The assertion ends the lambda alone, not
    // the test.
    const auto failOnce = [&](Player& player, const std::function<void()>& action) {
        world.Servers().StopCloud();
        action();
        player.WaitToSee("Something went wrong", 60s);
        ASSERT_TRUE(world.Servers().StartCloud());
        world.RunFor(20s);
    };

    OpenSearch(wolf);
    Search(wolf, "hawk");
    wolf.WaitToTap("Add friend");
    failOnce(wolf, [&] { wolf.Tap("Add friend"); });
    Search(wolf, "hawk");
    wolf.Tap("Add friend");

    hawk.Tap("wolf wants to be your friend.");
    hawk.WaitToTap("Accept");
    failOnce(hawk, [&] { hawk.Tap("Accept"); });
    hawk.Tap("Accept");

    hawk.Tap("My friends Tab");
    hawk.WaitToTap("Delete");
    hawk.Tap("Delete");
    failOnce(hawk, [&] { hawk.Tap("Confirm"); });
    hawk.Tap("Delete");
    hawk.Tap("Confirm");
    hawk.WaitToSee("Nobody here yet");
}

TEST_F(FriendsJourney, NobodyIsBefriendedOrInvitedUnasked) {
    const Engine::Json now = Online::Cloud::ServerTime();
    const Path invitation = PathOf(hawk, UserTree::OperationInvites) / "123456";
    // Sent from wolf's game straight to the database, past the menus: a friendship without a
    // request, a request to wolf in hawk's name, and an invitation laid with hawk. Each batch has
    // to be refused.
    const std::vector<Online::Cloud::Write> attempts[] = {
        {{PathOf(hawk, UserTree::MyFriends) / IdOf(wolf), now}, {PathOf(wolf, UserTree::MyFriends) / IdOf(hawk), now}},
        {{PathOf(wolf, UserTree::IncomingInvites) / IdOf(hawk), now}},
        {{invitation / "Sender", "wolf"}, {invitation / "SentTime", now}}};
    for (const auto& writes : attempts) {
        const auto answer = wolf.Inside([&] { return Database().Update(writes); });
        world.RunUntil([&] { return answer.IsReady(); });
        EXPECT_FALSE(answer.Get()) << writes[0].path.Text();
    }
    EXPECT_FALSE(Stored(world, PathOf(hawk, "6-Social")).Exists());
}

}  // namespace
}  // namespace Testing
