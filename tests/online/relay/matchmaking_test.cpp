/*
 * Drives several relay peers through creating, listing, finding, joining and leaving rooms, and
 * checks the lines that each peer notes in its diary. A request is made on peer.relay; Outcome
 * then pumps the world until the answer is there and takes the diary away, so that the next check
 * sees only what came later. Host builds on this to open a room, and unless a test changes the
 * name, that room is "123456". The tests in this suite run once for each wire, and where the two
 * differ a test asks GetParam.
 */
#include <gmock/gmock.h>

#include "support/relay/relay_world.h"

namespace Testing {
namespace {

using namespace Online;
using testing::ElementsAre;
using testing::IsEmpty;
using Diary = std::vector<std::string>;

class RelayMatchmaking : public OverBothWires {
protected:
    /// Runs until the request has been answered.
    Diary Outcome(RelayPeer& peer) {
        // Both conditions count. A peer that leaves a room notes "roomLeft" while it is still on
        // its way back, so waiting for a diary entry alone could return before "connectedToMaster"
        // has followed.
        world.Step();
        EXPECT_TRUE(world.RunUntil([&] { return peer.relay.IsConnectedAndReady() && !peer.diary.empty(); }));
        return peer.TakeDiary();
    }

    // The change is applied on top of TestRoom's options, so a test names only what differs, or
    // assigns a whole new RoomOptions. The host's diary has been taken on return and starts empty.
    RelayPeer& Host(const std::string& name, const std::function<void(RoomOptions&)>& change) {
        RelayPeer& host = world.Connected(name);
        RoomOptions options = TestRoom(name);
        change(options);
        host.relay.CreateRoom(options);
        EXPECT_THAT(Outcome(host), ElementsAre("roomCreated", "roomJoined"));
        return host;
    }

    /// Names the scene, as every game does at once in a quick room.
    static void NameScene(RelayPeer& master) { master.relay.SetRoomProperties({{SceneKey, "game_scene_1"}}); }

    // Expects one update that holds a single room, so two changes must not be made before one
    // call. The listing is returned by value and stays as it was when the next update arrives.
    RoomListing NextListing(RelayPeer& visitor) {
        EXPECT_THAT(Outcome(visitor), ElementsAre("roomList 1"));
        return visitor.lastRoomList.at(0);
    }
};

TEST_P(RelayMatchmaking, CreatesJoinsAndLeaves) {
    RelayPeer& wolf = Host("wolf", [](RoomOptions&) {});
    RelayPeer& hawk = world.Connected("hawk");
    hawk.relay.JoinRoom("123456");
    EXPECT_THAT(Outcome(hawk), ElementsAre("roomJoined"));
    EXPECT_THAT(Outcome(wolf), ElementsAre("playerEntered hawk"));

    const Engine::Ref<const Room> room = hawk.relay.CurrentRoom();
    EXPECT_EQ(room->name, "123456");
    EXPECT_EQ(room->maxPlayers, 12);
    RelayTable expected = TestRoom("wolf").properties;
    expected.Set("C", "M2PBLC");  // The relay marks its quick rooms.
    EXPECT_EQ(room->properties, expected);
    EXPECT_EQ(room->Master()->userId, "wolf");
    // Actor numbers follow the order of entry: the host came first, so hawk is 2.
    EXPECT_EQ(room->LocalPlayer()->actor, 2);

    hawk.relay.JoinTeam(1);
    hawk.relay.LeaveRoom();
    // Checked before anything is pumped: the room is gone for the caller as soon as LeaveRoom
    // returns, while the link itself stays up. The signals follow later through Outcome.
    EXPECT_FALSE(hawk.relay.InRoom());
    EXPECT_TRUE(hawk.relay.IsConnected());
    EXPECT_THAT(Outcome(hawk), ElementsAre("roomLeft", "connectedToMaster"));

    // Changes only the name in the claims. The user is still "hawk", which is why FindUser("hawk")
    // goes on finding him under his new names.
    const auto rename = [&](const std::string& name) {
        Cloud::IdentityClaims claims = world.ClaimsOf("hawk");
        claims.name = name;
        hawk.relay.ShowToken(world.TokenFor(claims));
    };
    rename("falcon");
    world.Enter(hawk);
    const PlayerRef again = wolf.relay.CurrentRoom()->FindUser("hawk");
    // The number 2 of the first visit is not given out again, so an actor number tells two visits
    // of one user apart.
    EXPECT_EQ(again->actor, 3);
    EXPECT_EQ(again->nickname, "falcon");
    // This time hawk is inside the room when he shows the new token. The check reads through the
    // reference taken before, so the player must be updated in place and not replaced by a new
    // one.
    rename("kestrel");
    world.Settle();
    EXPECT_EQ(again->nickname, "kestrel");
    // The team joined just before leaving must not come back with the second visit.
    EXPECT_EQ(again->Team(), std::nullopt);
}

TEST_P(RelayMatchmaking, JoinRefusalsComeInTheirOrder) {
    RelayPeer& wolf = Host("wolf", [](RoomOptions& options) { options.maxPlayers = 4; });
    RelayPeer& twin = world.Add("twin");
    // The peer is called twin but signs in as the user wolf, who is already in the room. The
    // refusal 32751 is for that user, since three of the four places are still free.
    twin.relay.Connect(world.OptionsFor("wolf"));
    Outcome(twin);
    twin.relay.JoinRoom("123456");
    EXPECT_THAT(Outcome(twin), ElementsAre("joinRoomFailed 32751"));

    // With wolf these three fill the four places, so the next join meets a full room.
    for (const char* name : {"bear", "lynx", "boar"}) {
        world.Member(name);
    }
    RelayPeer& hawk = world.Connected("hawk");
    hawk.relay.JoinRoom(std::string(10'000, '9'));
    EXPECT_THAT(Outcome(hawk), ElementsAre("joinRoomFailed 32758"));
    hawk.relay.JoinRoom("123456");
    EXPECT_THAT(Outcome(hawk), ElementsAre("joinRoomFailed 32765"));
    // The room is now closed as well as full, and the answer changes from 32765 to 32764: being
    // closed is looked at before being full.
    wolf.relay.SetRoomOpen(false);
    world.Settle();
    hawk.relay.JoinRoom("123456");
    EXPECT_THAT(Outcome(hawk), ElementsAre("joinRoomFailed 32764"));
    // Three refusals in a row have left the peer able to make its next request.
    EXPECT_EQ(hawk.relay.State(), RelayState::Ready);
}

TEST_P(RelayMatchmaking, AUserTakesThePlaceOfHisSessionThatHasFallenSilent) {
    // Hawk stays in the room throughout, so the room outlives the killed session and there is
    // someone to count its players.
    RelayPeer& hawk = world.Member("hawk");
    RelayPeer& killed = world.Member("wolf", /*mayBeKilled=*/true);
    RelayPeer& restarted = world.Add("restarted");
    restarted.relay.Connect(world.OptionsFor("wolf"));
    Outcome(restarted);
    world.Kill(killed);
    // Straight after the kill the old session still counts as present, so the same user is refused
    // just as a second live one would be.
    restarted.relay.JoinRoom("123456");
    EXPECT_THAT(Outcome(restarted), ElementsAre("joinRoomFailed 32751"));

    world.RunFor(4);
    if (GetParam() == Wire::Simulated) {  // Over loopback the silent link has ended by now.
        // A join that is refused for another reason must not push the silent session out. With the
        // room closed the answer is 32764 and both players remain.
        hawk.relay.SetRoomOpen(false);
        world.Settle();
        restarted.relay.JoinRoom("123456");
        EXPECT_THAT(Outcome(restarted), ElementsAre("joinRoomFailed 32764"));
        world.RunFor(0.2);
        EXPECT_EQ(hawk.relay.CurrentRoom()->PlayerCount(), 2) << "it may only have stalled";
        hawk.relay.SetRoomOpen(true);
    }
    hawk.TakeDiary();
    world.Enter(restarted);
    // Still two, hawk and the restarted wolf: the new session has replaced the old one and not
    // been added as a third.
    EXPECT_EQ(hawk.relay.CurrentRoom()->PlayerCount(), 2);
    EXPECT_TRUE(restarted.relay.IsConnected());
}

TEST_P(RelayMatchmaking, BadRoomsAreNotCreated) {
    // Wolf's room has the same name but lies in the lobby "PL". Hawk's attempt in the default
    // lobby still fails with 32752, so a name is taken across lobbies.
    Host("wolf", [](RoomOptions& options) { options.lobby = "PL"; });
    RelayPeer& hawk = world.Connected("hawk");
    hawk.relay.CreateRoom(TestRoom("hawk"));
    EXPECT_THAT(Outcome(hawk), ElementsAre("createRoomFailed 32752"));

    // The player limits are tried just outside the range: 3 and 13 are refused here, while 4 and
    // 12 are accepted in other tests. Types count too: "GM" is given as an int here, while the
    // rooms that the lobby lists hold it as std::uint8_t.
    const RoomOptions bad[] = {
        {.name = "12345"},
        {.name = "12345a"},
        {.name = "654321", .maxPlayers = 3},
        {.name = "654321", .maxPlayers = 13},
        {.name = "654321", .properties = {{"CID", "wolf"}}},
        {.name = "654321", .properties = {{"GM", 0}}},
        {.name = "654321", .properties = {{"motto", "x"}}},
        {.name = "654321", .properties = {{"STK", std::string(101, '1')}}},
        {.name = "654321", .properties = {{"D", std::string(29, 'x')}}},
        {.name = "654321", .properties = {{"C", "wolf\n\n\n"}}, .lobby = "PL"},
        {.name = "654321", .properties = {{"sT1", -1}}},
        {.name = "654321", .lobby = "secret"},
    };
    // The loop variable must be a reference into the array, because the case number is worked out
    // from its address. The third entry gives 2.
    for (const RoomOptions& options : bad) {
        hawk.relay.CreateRoom(options);
        EXPECT_THAT(Outcome(hawk), ElementsAre("createRoomFailed 32753")) << "case " << &options - bad;
    }
}

TEST_P(RelayMatchmaking, ARequestInTheWrongStateFailsFromThePump) {
    RelayPeer& wolf = world.Member("wolf");
    // Two wrong states: wolf is already in a room, and hawk has been added but never connected.
    for (RelayPeer* peer : {&wolf, &world.Add("hawk")}) {
        peer->relay.CreateRoom(TestRoom(peer->name));
        peer->relay.JoinRoom("123456");
        peer->relay.JoinRandomRoom({});
        // Nothing is noted inside the calls themselves. The failures come with the next step, in
        // the order of the requests, so a caller is not called back in the middle of his own
        // request.
        EXPECT_THAT(peer->diary, IsEmpty());
        world.Step();
        EXPECT_THAT(peer->diary,
                    ElementsAre("createRoomFailed 32750", "joinRoomFailed 32750", "joinRandomFailed 32750"));
    }
    EXPECT_TRUE(wolf.relay.InRoom());
}

TEST_P(RelayMatchmaking, TheLobbyListsEverythingAndThenChanges) {
    RelayPeer& hawk = world.Connected("hawk");
    // The second visit must begin with a full list again, and an empty lobby still sends its list
    // of 0 rooms.
    for (int visit = 0; visit < 2; ++visit) {
        hawk.relay.JoinLobby("PL");
        EXPECT_THAT(Outcome(hawk), ElementsAre("lobbyJoined", "roomList 0"));
    }
    // Neither this room, which is in the default lobby, nor the next one, which is invisible, may
    // reach hawk. Either would make his first update differ from "roomList 1" with wolf's room.
    Host("bear", [](RoomOptions& options) { options.name = "111111"; });
    Host("lynx", [](RoomOptions& options) { options = {.name = "222222", .visible = false, .lobby = "PL"}; });
    RelayPeer& wolf = Host("wolf", [](RoomOptions& options) { options.lobby = "PL"; });

    const RoomListing listing = NextListing(hawk);
    EXPECT_EQ(listing.name, "123456");
    EXPECT_TRUE(listing.open && listing.visible && !listing.removed);
    EXPECT_EQ(listing.playerCount, 1);
    EXPECT_EQ(listing.properties, (RelayTable{{"GM", std::uint8_t{0}}, {"GMP", std::uint8_t{1}}}));

    wolf.relay.SetRoomProperties({{"GMP", std::uint8_t{2}}});
    EXPECT_EQ(NextListing(hawk).properties.Get<std::uint8_t>("GMP"), 2);
    // Boar is now the newest peer, which is how world.peers.back() finds him again below. A peer
    // added in between would break that.
    world.Connected("boar").relay.JoinRoom("123456");
    EXPECT_EQ(NextListing(hawk).playerCount, 2);
    world.peers.back()->relay.LeaveRoom();
    EXPECT_EQ(NextListing(hawk).playerCount, 1);
    wolf.relay.SetRoomOpen(false);
    EXPECT_FALSE(NextListing(hawk).open);
    // For those in the lobby a hidden room looks the same as one that has ended: it is reported as
    // removed. Showing it again brings a normal listing.
    wolf.relay.SetRoomVisible(false);
    EXPECT_TRUE(NextListing(hawk).removed);
    wolf.relay.SetRoomVisible(true);
    EXPECT_FALSE(NextListing(hawk).removed);
    wolf.relay.LeaveRoom();
    EXPECT_TRUE(NextListing(hawk).removed);

    hawk.relay.LeaveLobby();
    // Being invisible only keeps a room out of the list; whoever knows its name can still join.
    hawk.relay.JoinRoom("222222");
    EXPECT_THAT(Outcome(hawk), ElementsAre("lobbyLeft", "roomJoined"));
}

TEST_P(RelayMatchmaking, ARandomJoinTakesOnlyAnExactMatchFromTheDefaultLobby) {
    // Each of these three rooms differs from a findable one in one way: its lobby, its visibility
    // or being closed.
    Host("bear", [](RoomOptions& options) { options.name = "111111", options.lobby = "PL"; });
    Host("lynx", [](RoomOptions& options) { options.name = "222222", options.visible = false; });
    Host("boar", [](RoomOptions& options) { options.name = "333333", options.open = false; });
    const RelayTable wanted{{"GM", std::uint8_t{0}}, {"GMP", std::uint8_t{1}}};
    RelayPeer& hawk = world.Connected("hawk");
    // Hawk searches from inside "PL", where bear's room would match. The search takes him out of
    // that lobby and still does not find it.
    hawk.relay.JoinLobby("PL");
    ASSERT_TRUE(world.RunUntil([&] { return hawk.relay.InLobby(); }));
    hawk.diary.clear();
    hawk.relay.JoinRandomRoom(wanted);
    EXPECT_THAT(Outcome(hawk), ElementsAre("lobbyLeft", "joinRandomFailed 32760"));

    RelayPeer& wolf = Host("wolf", [](RoomOptions&) {});
    NameScene(wolf);
    // The first table has the right number as an int and not as std::uint8_t, the second has the
    // right type with another number. Neither matches.
    for (const RelayTable& other : {RelayTable{{"GMP", 1}}, RelayTable{{"GMP", std::uint8_t{2}}}}) {
        hawk.relay.JoinRandomRoom(other);
        EXPECT_THAT(Outcome(hawk), ElementsAre("joinRandomFailed 32760"));
    }
    hawk.relay.JoinRandomRoom(wanted);
    ASSERT_THAT(Outcome(hawk), ElementsAre("roomJoined"));
    EXPECT_EQ(hawk.relay.CurrentRoom()->name, "123456");
}

TEST_P(RelayMatchmaking, WhoSearchesJustAfterAnotherGetsTheRoomThatThisOneOpens) {
    const RelayTable wanted{{"GM", std::uint8_t{0}}, {"GMP", std::uint8_t{1}}};
    RelayPeer& wolf = world.Connected("wolf");
    RelayPeer& hawk = world.Connected("hawk");
    RelayPeer& lynx = world.Connected("lynx");
    // Wolf is the first to search and is told at once that there is nothing. Hawk, who asks for
    // the same, gets no answer yet, because wolf is now expected to open such a room. True means
    // that hawk is still waiting.
    const auto waitsAfterWolf = [&] {
        wolf.relay.JoinRandomRoom(wanted);
        EXPECT_THAT(Outcome(wolf), ElementsAre("joinRandomFailed 32760"));
        hawk.relay.JoinRandomRoom(wanted);
        world.RunFor(0.5);
        return hawk.diary.empty();
    };
    EXPECT_TRUE(waitsAfterWolf());
    // A different "GMP" is a different search, so lynx does not have to wait behind wolf.
    lynx.relay.JoinRandomRoom({{"GM", std::uint8_t{0}}, {"GMP", std::uint8_t{2}}});
    EXPECT_THAT(Outcome(lynx), ElementsAre("joinRandomFailed 32760")) << "nobody opens a room of that kind";
    wolf.relay.CreateRoom(TestRoom("wolf"));
    world.RunFor(1.5);
    EXPECT_THAT(hawk.diary, IsEmpty()) << "the match may never begin";
    // Only now may hawk be let in. A room counts as a match once its scene is named, not when it
    // is created.
    NameScene(wolf);
    EXPECT_THAT(Outcome(hawk), ElementsAre("roomJoined"));
    EXPECT_FALSE(hawk.relay.IsMaster());

    // If the first player opens no room after all, the others do not wait long. Then only one of them opens a room for
    // all.
    for (RelayPeer* peer : {&wolf, &hawk}) {
        peer->relay.LeaveRoom();
        ASSERT_TRUE(world.RunUntil([&] { return peer->relay.IsOnMasterServer(); }));
        // waitsAfterWolf looks for an empty diary, so the lines about leaving must go before the
        // second round.
        peer->diary.clear();
    }
    EXPECT_TRUE(waitsAfterWolf());
    lynx.relay.JoinRandomRoom(wanted);
    // Wolf opens nothing this time, so hawk's wait ends with a failure and the task of opening a
    // room passes to him. Lynx, who asked later, must go on waiting, or two rooms would be opened
    // for one match.
    EXPECT_THAT(Outcome(hawk), ElementsAre("joinRandomFailed 32760"));
    world.RunFor(1);
    EXPECT_THAT(lynx.diary, IsEmpty());
    hawk.relay.CreateRoom(TestRoom("hawk"));
    ASSERT_TRUE(world.RunUntil([&] { return hawk.relay.InRoom(); }));
    NameScene(hawk);
    EXPECT_THAT(Outcome(lynx), ElementsAre("roomJoined"));
}

TEST_P(RelayMatchmaking, ACrowdThatOpensNoRoomHoldsNobodyUpForLong) {
    const RelayTable wanted{{"GM", std::uint8_t{0}}, {"GMP", std::uint8_t{1}}};
    for (const char* name : {"boar", "bear", "bison", "lynx", "otter", "wolf", "hawk"}) {
        world.Connected(name).relay.JoinRandomRoom(wanted);
        world.Step();
    }
    // Hawk is the last name in the list and so stands behind six others who open nothing. The
    // waits for them must not add up beyond the limit given to RunUntil.
    RelayPeer& hawk = *world.peers.back();
    EXPECT_TRUE(world.RunUntil([&] { return !hawk.diary.empty(); }, 6));
}

RUN_OVER_BOTH_WIRES(RelayMatchmaking);

}  // namespace
}  // namespace Testing
