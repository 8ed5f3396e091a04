#include <gmock/gmock.h>

#include "online/relay/room_objects.h"
#include "online/transport/simulated_datagram.h"
#include "server/relay/relay_limits.h"
#include "support/relay/relay_world.h"

namespace Testing {
namespace {

using namespace Online;
using namespace Online::RelayProtocol;
using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::IsEmpty;
namespace Limits = Server::Relay::Limits;

class RelayChecks : public OverBothWires {
protected:
    RelayPeer& master = world.Member("wolf");
};

TEST_P(RelayChecks, WhatAMemberMayNotDoIsRefusedAndChangesNothing) {
    const ViewId mastersView = master.relay.Objects().Create({.roomObject = true})->creation.id;
    RoguePeer& rogue = world.RogueMember("rat");
    std::vector<RoomMessage> forbidden = {
        WriteProperties{.values = {{"ST", 1.0}}},
        WriteProperties{.values = {{"STK", "111"}}},
        WriteProperties{.values = {{"NTC", 1}}, .add = true},
        WriteProperties{.values = {{SceneKey, "game_scene_0"}}},
        WriteProperties{.values = {{"sT1", 1}, {"NTC", 1}}},
        WriteProperties{.values = {{"sT1", "many"}}},
        WriteProperties{.values = {{"sT1", 0.5}}, .add = true},
        WriteProperties{.actor = 1, .values = {{"pKi", 0}}},
        WriteProperties{.actor = 2, .values = {{"_pt", 1}}},
        WriteProperties{.actor = 2, .values = {{"motto", std::string(Limits::PlayerPropertyBytes, 'x')}}},
        SetRoomFlags{.open = false},
        SetRoomFlags{.visible = false},
        RaiseEvent{.code = 1},
        RaiseEvent{.code = 2},
        CreateObject{.id = 200'001, .roomObject = true},
        CreateObject{.id = 200'002, .position = Engine::Vec3(Engine::Infinity)},
        CreateObject{.id = 200'003, .data = {std::string(Limits::CreationDataBytes, 'x')}},
        CreateObject{.id = 200'004, .data = RelayArray(Limits::CreationValues + 1)},
        CreateObject{.id = 200'005, .data = {RelayArray(1), 1}},
    };
    for (const char* key : {"GMP", "RV", "FF", "TP", "DL", "W", "GSW", "GST", "RS", "GS"}) {
        forbidden.push_back(WriteProperties{.values = {{key, std::uint8_t{1}}}});
    }
    int refusals = 0;
    for (const RoomMessage& message : forbidden) {
        rogue.link.Send(message);
        ++refusals;
        ASSERT_TRUE(world.RunUntil([&] { return rogue.Count<Refused>() == refusals; })) << "case " << refusals;
    }
    // These bring no refusal: an honest member may send them, too, while the view is taken from him.
    rogue.link.Send(RequestOwnership{mastersView});
    rogue.link.Send(DestroyObject{mastersView});
    rogue.link.Send(TransferOwnership{mastersView, 2});
    world.Settle();
    EXPECT_THAT(master.diary, IsEmpty());
    EXPECT_TRUE(master.relay.CurrentRoom()->open && master.relay.CurrentRoom()->visible);
    EXPECT_THAT(master.relay.Objects().Table().IdsInOrderOfCreation(), ElementsAre(mastersView));
    EXPECT_EQ(master.relay.Objects().Table().OwnerOf(mastersView), 0);
}

TEST_P(RelayChecks, NotEvenTheMasterRewritesTheFixedKeys) {
    for (const RelayTable::Entry& entry : std::initializer_list<RelayTable::Entry>{
             {"C", "x"}, {"CID", "wolf"}, {"D", "x"}, {"GM", std::uint8_t{1}}, {"VS", std::uint8_t{1}}}) {
        master.relay.SetRoomProperties({entry});
        world.Settle();
        EXPECT_THAT(master.TakeDiary(), ElementsAre("refused")) << entry.key;
    }
}

TEST_P(RelayChecks, AMatchKeepsItsSceneAndSettings) {
    const auto write = [&](const RelayTable& changes) {
        master.relay.SetRoomProperties(changes);
        world.Settle();
        return std::ranges::count(master.TakeDiary(), "refused") == 0;
    };
    EXPECT_FALSE(write({{SceneKey, "menu"}}) || write({{SceneKey, "game_scene_2"}}));
    EXPECT_FALSE(write({{"motto", 1}}) || write({{"STK", std::string(101, '1')}})) << "they would crowd out the others";
    EXPECT_TRUE(write({{"STK", "000"}}) && write({{"STK", "100"}, {SceneKey, "game_scene_1"}}));
    EXPECT_FALSE(write({{"STK", "000"}}) || write({{SceneKey, "game_scene_2"}}));
    EXPECT_FALSE(write({{"GMP", std::uint8_t{2}}, {SceneKey, "game_scene_2"}}));
    EXPECT_TRUE(write({{"DL", std::uint8_t{1}}})) << "what was missing can still be added";
    master.relay.SetRoomOpen(false);
    world.Settle();
    EXPECT_TRUE(master.relay.CurrentRoom()->open) << "for those who come back";
    master.relay.SetRoomVisible(false);
    world.Settle();
    EXPECT_TRUE(master.relay.CurrentRoom()->visible) << "searches would never find whom he leaves behind there";
    RelayPeer& lynx = world.Connected("lynx");
    lynx.relay.CreateRoom({.name = "654321"});
    ASSERT_TRUE(world.RunUntil([&] { return lynx.relay.InRoom(); }));
    lynx.relay.SetRoomProperties({{SceneKey, "game_scene_1"}});
    world.Settle();
    EXPECT_FALSE(lynx.relay.CurrentRoom()->properties.Contains(SceneKey)) << "without a map it could change for ever";
}

TEST_P(RelayChecks, ADeathmatchGoesOneWay) {
    RelayPeer& host = world.Connected("bear");
    host.relay.CreateRoom({.name = "654321", .properties = {{"GM", std::uint8_t{1}}}});
    RelayPeer& hawk = world.Connected("hawk");
    hawk.relay.JoinRoom("654321");
    ASSERT_TRUE(world.RunUntil([&] { return hawk.relay.InRoom(); }));
    hawk.relay.AddToRoomProperty("sT1", 29);
    hawk.relay.AddToRoomProperty("sT1", -1);
    hawk.relay.SetRoomProperties({{"sT2", -100'000}});
    host.relay.SetRoomOpen(false);
    world.Settle();
    hawk.relay.SetRoomOpen(true);
    world.Settle();
    EXPECT_FALSE(host.relay.CurrentRoom()->open);
    EXPECT_EQ(host.relay.CurrentRoom()->properties.Get<int>("sT1"), 29);
    EXPECT_FALSE(host.relay.CurrentRoom()->properties.Contains("sT2"));

    host.relay.SetRoomOpen(true);
    const auto canJoin = [&](const std::string& name) {
        RelayPeer& newcomer = world.Connected(name);
        newcomer.relay.JoinRoom("654321");
        world.Settle();
        return newcomer.relay.InRoom();
    };
    EXPECT_TRUE(canJoin("lynx"));
    hawk.relay.AddToRoomProperty("sT1", 2);
    host.relay.SetRoomOpen(true);
    EXPECT_FALSE(canJoin("crow")) << "the round is over";
}

TEST_P(RelayChecks, AnyMemberOpensTheRoomAndWritesTheScores) {
    RelayPeer& hawk = world.Member("hawk");
    master.relay.SetRoomOpen(false);
    world.Settle();
    ASSERT_FALSE(hawk.relay.CurrentRoom()->open);
    hawk.relay.SetRoomOpen(true);
    hawk.relay.SetRoomProperties({{"sT1", 1}, {"sT2", 2}});
    world.Settle();
    EXPECT_TRUE(master.relay.CurrentRoom()->open);
    EXPECT_THAT(master.diary, ElementsAre("room sT1 sT2"));
}

TEST_P(RelayChecks, OneWhoHasLeftIsNotHeard) {
    RoguePeer& rogue = world.RogueMember("rat");
    rogue.link.Send(LeaveRoom{});
    rogue.link.Send(RoomMessage(RaiseEvent{.code = 4}));
    rogue.link.Send(RoomMessage(WriteProperties{.values = {{"sT1", 99}}}));
    ASSERT_TRUE(world.RunUntil([&] { return rogue.Count<RoomLeft>() == 1; }));
    world.Settle();
    EXPECT_THAT(master.diary, ElementsAre("playerLeft rat"));
}

TEST_P(RelayChecks, AnObjectBeyondTheLimitIsTakenBackFromItsCreator) {
    RelayPeer& hawk = world.Member("hawk");
    const auto countBySide = [&] {
        return std::pair(master.relay.Objects().Table().IdsBelongingTo(2).size(),
                         hawk.relay.Objects().Table().IdsBelongingTo(2).size());
    };
    const std::string path = std::string(SingleObjects) + "Soldier";
    const ViewId first = hawk.relay.Objects().Create({.templatePath = path})->creation.id;
    hawk.relay.Objects().Create({.templatePath = path});
    master.relay.Objects().Create({.templatePath = path});
    world.Settle();
    EXPECT_THAT(hawk.TakeDiary(), ElementsAre("refused"));
    EXPECT_THAT(countBySide(), testing::Pair(1, 1));

    hawk.relay.Objects().Destroy(first);
    hawk.relay.Objects().Create({.templatePath = path});
    world.Settle();
    EXPECT_THAT(hawk.diary, IsEmpty());
    EXPECT_THAT(countBySide(), testing::Pair(1, 1));
}

TEST_P(RelayChecks, OnlyTheRoomsViewsChangeHandsAndOnlyToWhoAskedForThem) {
    RelayPeer& hawk = world.Member("hawk");
    RoomObjects& objects = master.relay.Objects();
    const ViewId tank = objects.Create({.roomObject = true})->creation.id;
    const ViewId soldier = objects.Create({})->creation.id;
    hawk.relay.Objects().RequestOwnership(soldier);
    world.Settle();
    objects.TransferOwnership(tank, 2);
    objects.TransferOwnership(soldier, 2);
    world.Settle();
    hawk.relay.Objects().RequestOwnership(tank);
    world.Settle();
    EXPECT_EQ(hawk.relay.Objects().ControllerOf(tank), 1);
    EXPECT_EQ(hawk.relay.Objects().ControllerOf(soldier), 1);

    objects.TransferOwnership(tank, 2);
    world.Settle();
    EXPECT_EQ(objects.ControllerOf(tank), 2);
}

TEST_P(RelayChecks, TheMasterHandsOnAViewWhoseControllerDoesNotAnswer) {
    RoguePeer& keeper = world.RogueMember("rat");
    RelayPeer& bear = world.Member("bear");
    const ViewId tank = master.relay.Objects().Create({.roomObject = true})->creation.id;
    keeper.link.Send(RequestOwnership{tank});
    world.Settle();
    master.relay.Objects().TransferOwnership(tank, 2);
    world.Settle();
    int requests = 0;
    master.relay.Objects().ownershipRequested.Add(&master, [&] { ++requests; });
    for (const int putToMaster : {0, 1}) {
        bear.relay.Objects().RequestOwnership(tank);
        world.Settle();
        EXPECT_EQ(requests, putToMaster);
    }
    master.relay.Objects().TransferOwnership(tank, 3);
    world.Settle();

    // If the keeper removes the tank before he has heard of the transfer, the relay gives it back to him.
    const auto lastIs = [&]<class Message>(Message) {
        const auto* traffic = std::get_if<RoomTraffic>(&keeper.received.back());
        return traffic && std::holds_alternative<Message>(traffic->message);
    };
    keeper.link.Send(DestroyObject{tank});
    EXPECT_TRUE(world.RunUntil([&] { return lastIs(TransferOwnership{}); }));
    keeper.received.pop_back();
    EXPECT_TRUE(lastIs(CreateObject{}));
    EXPECT_EQ(master.relay.Objects().ControllerOf(tank), 3);
    EXPECT_EQ(bear.relay.Objects().ControllerOf(tank), 3);
}

TEST_P(RelayChecks, AMasterDestroysWhatIsTheRoomsAndNobodysSoldier) {
    RoguePeer& rogue = world.RogueMember("rat");
    RelayPeer& hawk = world.Member("hawk");
    const ViewId soldier = hawk.relay.Objects().Create({})->creation.id;
    const ViewId tank = master.relay.Objects().Create({.roomObject = true})->creation.id;
    world.Settle();
    EXPECT_FALSE(master.relay.Objects().Destroy(soldier));
    master.relay.LeaveRoom();
    world.Settle();
    for (const ViewId object : {soldier, tank}) {
        rogue.link.Send(RoomMessage(DestroyObject{object}));
    }
    const Online::ObjectTable& objects = hawk.relay.Objects().Table();
    ASSERT_TRUE(world.RunUntil([&] { return !objects.Find(tank); }));
    EXPECT_TRUE(objects.Find(soldier));
}

TEST_P(RelayChecks, AMalformedClientIsDroppedAndTheRoomGoesOn) {
    const auto encoded = [](RoomMessage message) { return Encode(ClientMessage(std::move(message))); };
    const std::pair<std::string, DisconnectCause> cases[] = {
        {"\xff\xff\xff", DisconnectCause::DroppedByServer},
        {encoded(PlayerLeft{}), DisconnectCause::DroppedByServer},
        {encoded(CreateObject{.id = 100'001}), DisconnectCause::DroppedByServer},
        {encoded(SetNickname{"wolf"}), DisconnectCause::DroppedByServer},
        {encoded(RaiseEvent{.code = 4, .value = std::string(LargestClientMessage, 'x')}),
         DisconnectCause::DroppedByServer},
        {Encode(ClientMessage(JoinRandomRoom{{{"GM", std::string(Limits::SearchBytes, 'x')}}})),
         DisconnectCause::DroppedByServer},
        {Encode(ClientMessage(Authenticate{})), DisconnectCause::NotAllowedNow},
    };
    for (const auto& [bytes, cause] : cases) {
        RoguePeer& rogue = world.RogueMember("rat");
        rogue.link.SendEncoded(bytes, Delivery::Reliable);
        ASSERT_TRUE(world.RunUntil([&] { return rogue.link.End().has_value(); }));
        EXPECT_EQ(rogue.link.End(), cause);
        world.Settle();
        EXPECT_THAT(master.TakeDiary(), ElementsAre("playerLeft rat"));
    }
}

TEST_P(RelayChecks, NothingIsServedBeforeTheToken) {
    RoguePeer& rogue = world.SealedRogue("rat");
    rogue.link.Send(JoinRoom{"123456"});
    ASSERT_TRUE(world.RunUntil([&] { return rogue.link.End().has_value(); }));
    EXPECT_EQ(rogue.link.End(), DisconnectCause::NotAllowedNow);
    EXPECT_THAT(rogue.received, IsEmpty());
}

TEST_P(RelayChecks, AFloodIsCutOff) {
    const std::tuple<std::string, RoomMessage, int> floods[] = {{"rat", RequestOwnership{1}, 5000},
                                                                {"mouse", StateBatch{std::string(1000, 'x')}, 50}};
    for (const auto& [name, message, perFrame] : floods) {
        RoguePeer& rogue = world.RogueMember(name);
        ASSERT_TRUE(world.RunUntil([&] {
            for (int count = 0; count < perFrame; ++count) {
                rogue.link.Send(message);
            }
            return rogue.link.End().has_value();
        }));
        EXPECT_EQ(rogue.link.End(), DisconnectCause::OperationLimit);
        world.Settle();
        EXPECT_THAT(master.TakeDiary(), ElementsAre("playerLeft " + name));
    }
}

/// A user may have four sessions: two devices, each with a new link and with one that broke a moment ago.
TEST_P(RelayChecks, AFifthSessionEndsTheUsersOldest) {
    RoguePeer& oldest = world.RogueMember("rat");
    const auto signIn = [&]() -> RoguePeer& {
        RoguePeer& session = world.SealedRogue("rat");
        const ConnectOptions options = world.OptionsFor("rat");
        session.link.Send(Authenticate{"rat", options.cloudToken, "1.2.3.4", "1.2.3", "eu"});
        EXPECT_TRUE(world.RunUntil([&] { return session.Count<Welcome>() == 1; }));
        return session;
    };
    const RoguePeer& second = signIn();
    signIn();
    signIn();
    world.Settle();
    EXPECT_FALSE(oldest.link.End());
    const RoguePeer& fifth = signIn();
    EXPECT_TRUE(world.RunUntil([&] { return oldest.link.End().has_value(); }));
    EXPECT_FALSE(second.link.End() || fifth.link.End());
    EXPECT_THAT(master.TakeDiary(), ElementsAre("playerLeft rat"));
}

RUN_OVER_BOTH_WIRES(RelayChecks);

/// Adds a player who connects from that address.
RelayPeer& AddFrom(RelayWorld& world, const std::string& address, const std::string& name) {
    auto way = std::make_unique<SimulatedDatagramNetwork>(world.network, address);
    return *world.peers.emplace_back(std::make_unique<RelayPeer>(name, world.Clock(), std::move(way)));
}

TEST(RelayLimits, OneWhoNeverAuthenticatesIsDropped) {
    RelayWorld world(Wire::Simulated);
    RelayPeer& wolf = world.Connected("wolf");
    RoguePeer& rogue = world.SealedRogue("rat");
    ASSERT_TRUE(world.RunUntil([&] { return rogue.link.End().has_value(); }, 60));
    EXPECT_EQ(rogue.link.End(), DisconnectCause::ServerTimeout);
    EXPECT_TRUE(wolf.relay.IsConnected());
}

TEST(RelayLimits, OneWhoStopsTakingIsDropped) {
    RelayWorld world(Wire::Simulated);
    world.frameTime = 500ms;
    RelayPeer& wolf = world.Member("wolf");
    world.RogueMember("rat").isListening = false;
    const auto isDropped = [&] {
        wolf.relay.RaiseEvent(4, std::string(1000, 'x'), Receivers::Others);
        return wolf.HasNoted("playerLeft rat");
    };
    EXPECT_TRUE(world.RunUntil(isDropped, 1000));
    EXPECT_TRUE(wolf.relay.InRoom());
}

/// All that the rogues send waits for the player who is cut off, and each rogue comes back again and again.
TEST(RelayLimits, AFewRoguesDriveOutNobodyWhoIsCutOffForAMoment) {
    constexpr int Rogues = 5;  // as many as can join a player in a quick room
    RelayWorld world(Wire::Simulated);
    const RelayPeer& wolf = world.Member("wolf");
    const RelayPeer& hawk = world.Member("hawk");
    world.network.Cut("hawk");
    const Engine::Duration end = world.Clock().Now() + 8s;
    for (int link = 0; world.Clock().Now() < end; ++link) {
        const std::string name = "rat" + std::to_string(link % Rogues);
        RoguePeer& rogue = world.SealedRogue(name);
        const ConnectOptions options = world.OptionsFor(name);
        rogue.link.Send(Authenticate{name, options.cloudToken, options.fullVersion, options.version, options.region});
        rogue.link.Send(JoinRoom{"123456"});
        for (int event = 0; event < 900; ++event) {
            rogue.link.Send(RoomMessage(RaiseEvent{.code = 4, .value = std::string(1000, 'x')}));
        }
        world.RunFor(0.05);
        rogue.link.Send(LeaveRoom{});
    }
    world.network.Restore("hawk");
    world.RunFor(5);
    EXPECT_TRUE(hawk.relay.InRoom() && wolf.relay.InRoom());
}

TEST(RelayLimits, OnlySoMuchOfAMembersStatesIsPassedOn) {
    RelayWorld world(Wire::Simulated);
    world.Member("wolf");
    RoguePeer& rat = world.RogueMember("rat");
    const RoguePeer& mouse = world.RogueMember("mouse");
    constexpr int Seconds = 20;
    constexpr int PerSecond = 80;
    for (int second = 0; second < Seconds; ++second) {
        for (int batch = 0; batch < PerSecond; ++batch) {
            rat.link.Send(RoomMessage(StateBatch{std::string(1000, 'x')}), Delivery::Unreliable);
        }
        world.RunFor(1);
    }
    EXPECT_FALSE(rat.link.End());
    EXPECT_GT(mouse.Count<RoomTraffic>(), Seconds * PerSecond / 2);
    EXPECT_LT(mouse.Count<RoomTraffic>(), Seconds * PerSecond);
}

/// Each guest keeps within his own allowance, but all together exceed that of their address.
TEST(RelayLimits, ACrowdOfGuestsIsCutOffAndItsNeighbourPlaysOn) {
    RelayWorld world(Wire::Simulated);
    RelayPeer& wolf = AddFrom(world, "den", "wolf");
    world.Connect(wolf);
    world.Enter(wolf);
    std::vector<RelayPeer*> guests;
    for (int number = 0; number < 16; ++number) {
        guests.push_back(&AddFrom(world, "den", "rat" + std::to_string(number)));
        world.Connect(*guests.back());
    }
    for (RelayPeer* guest : guests) {
        for (int list = 0; list < 45; ++list) {
            guest->relay.JoinLobby("PL");
        }
    }
    world.RunFor(1);
    EXPECT_TRUE(std::ranges::any_of(guests, [](RelayPeer* guest) { return !guest->relay.IsConnected(); }));
    wolf.relay.LeaveRoom();
    world.RunFor(1);
    world.Enter(wolf);
}

TEST(RelayLimits, AMasterWhoKeepsChangingTheRoomListIsCutOff) {
    RelayWorld world(Wire::Simulated);
    RelayPeer& rat = world.Member("rat");
    for (int change = 0; change < 600; ++change) {
        rat.relay.SetRoomProperties({{"GMP", std::uint8_t{1}}});
    }
    EXPECT_TRUE(world.RunUntil([&] { return !rat.relay.IsConnected(); }));
}

/// Players who search for operations, some of them from one address.
class RelaySearches : public testing::Test {
protected:
    RelayPeer& From(const std::string& address, const std::string& name) {
        RelayPeer& peer = AddFrom(world, address, name);
        world.Connect(peer);
        return peer;
    }

    void Open(RelayPeer& peer, const std::string& room) {
        RoomOptions options = TestRoom(peer.name);
        options.name = room;
        peer.relay.CreateRoom(options);
        ASSERT_TRUE(world.RunUntil([&] { return peer.relay.InRoom(); }));
        peer.relay.SetRoomProperties({{SceneKey, "game_scene_1"}});
        peer.relay.Objects().Create({.roomObject = true});
        world.Settle();
    }

    /// Searches for a room, and returns its name or nothing.
    std::string Find(RelayPeer& peer) {
        peer.relay.JoinRandomRoom({{"GM", std::uint8_t{0}}});
        world.RunFor(0.5);
        if (!peer.relay.InRoom()) {
            return "";
        }
        peer.relay.SetRoomOpen(true);  // as a game does once it has loaded the match
        return peer.relay.CurrentRoom()->name;
    }

    void Leave(RelayPeer& peer) {
        peer.relay.LeaveRoom();
        world.RunFor(0.5);
    }

    RelayWorld world{Wire::Simulated};
};

TEST_F(RelaySearches, LeadNobodyBackToWhoHasLetHimDown) {
    RelayPeer& rat = From("den", "rat");
    Open(rat, "100001");
    /// Returns how many of five searches led into the room.
    const auto visit = [&](RelayPeer& guest, double seconds, bool hitsEnemies = false) {
        int visits = 0;
        for (int search = 0; search < 5; ++search) {
            if (Find(guest).empty()) {
                continue;
            }
            ++visits;
            const ViewId enemy = guest.relay.Objects().Table().IdsBelongingTo(0).front();
            guest.relay.Objects().Call({.view = enemy, .receivers = hitsEnemies ? Receivers::Master : Receivers::All});
            world.RunFor(seconds);
            Leave(guest);
        }
        return visits;
    };
    EXPECT_EQ(visit(world.Connected("bear"), 130), 5) << "he liked it there";
    EXPECT_EQ(visit(world.Connected("lynx"), 30, /*hitsEnemies=*/true), 5) << "he may have gone to buy gear";
    RelayPeer& hawk = world.Connected("hawk");
    EXPECT_EQ(visit(hawk, 30), 4);
    Leave(rat);

    Open(From("den", "mouse"), "100002");
    RelayPeer& brother = From("den", "brother");
    EXPECT_EQ(visit(brother, 1), 4);
    EXPECT_EQ(Find(hawk), "") << "it is that master's address again";
    Open(rat, "100003");
    EXPECT_EQ(Find(brother), "100003") << "who share one know each other by account";
    world.RunFor(900);
    EXPECT_NE(Find(hawk), "") << "long ago";
}

TEST_F(RelaySearches, LeadNobodyBackToWhoLetNoMatchBegin) {
    Open(world.Connected("idler"), "100001");
    const auto wait = [&](RelayPeer& guest) {
        guest.relay.JoinRandomRoom({{"GM", std::uint8_t{0}}});
        world.RunFor(30);
        EXPECT_TRUE(guest.relay.InRoom());
    };
    RelayPeer& hawk = world.Connected("hawk");
    wait(hawk);
    Leave(hawk);
    EXPECT_EQ(Find(hawk), "");
    RelayPeer& boar = world.Connected("boar");
    wait(boar);
    boar.relay.Disconnect();
    world.RunFor(0.5);
    world.Connect(boar);
    EXPECT_EQ(Find(boar), "100001") << "he has only lost the link";
}

TEST_F(RelaySearches, LeadFriendsWhoLeaveAStrangersMatchToEachOther) {
    Open(world.Connected("stranger"), "100001");
    RelayPeer& wolf = world.Connected("wolf");
    RelayPeer& hawk = world.Connected("hawk");
    const auto playAndLeave = [&] {
        world.RunFor(60);
        Leave(hawk);
        Leave(wolf);
    };
    for (int match = 0; match < 4; ++match) {
        ASSERT_EQ(Find(wolf) + Find(hawk), "100001100001");
        playAndLeave();
    }
    for (const char* room : {"200001", "200002", "200003"}) {
        ASSERT_EQ(Find(wolf), "");
        Open(wolf, room);
        EXPECT_EQ(Find(hawk), room);
        playAndLeave();
    }
}

/// A round that has ended counts less against its master, because any member can end it.
TEST_F(RelaySearches, HoldAFinishedRoundLessAgainstItsMaster) {
    const RelayTable deathmatch{{"GM", std::uint8_t{1}}, {"GMP", std::uint8_t{3}}};
    RelayPeer& wolf = world.Connected("wolf");
    RelayPeer& hawk = world.Connected("hawk");
    for (int round = 0; round < 8; ++round) {
        wolf.relay.CreateRoom({.name = "10000" + std::to_string(round),
                               .maxPlayers = 8,
                               .properties = deathmatch,
                               .listedKeys = {"GM", "GMP"}});
        world.RunFor(0.5);
        wolf.relay.SetRoomProperties({{SceneKey, "game_scene_3"}});
        world.RunFor(0.5);
        hawk.relay.JoinRandomRoom(deathmatch);
        world.RunFor(60);
        ASSERT_TRUE(hawk.relay.InRoom()) << round;
        hawk.relay.SetRoomProperties({{"sT1", 30}});
        world.RunFor(0.5);
        Leave(hawk);
        Leave(wolf);
    }
}

TEST_F(RelaySearches, CountTheGuestsOfOneAddressAsOne) {
    Open(From("den", "rat"), "100001");
    for (const char* guest : {"mouse", "mole"}) {
        From("den", guest).relay.JoinRoom("100001");
    }
    Open(world.Connected("wolf"), "100002");
    world.Connected("hawk").relay.JoinRoom("100002");
    world.RunFor(130);
    EXPECT_EQ(Find(world.Connected("lynx")), "100002");
    EXPECT_EQ(Find(From("den", "sister")), "100001") << "they are hers";
}

TEST(RelayLimits, SearchesLeadToWhereMostHaveStayed) {
    RelayWorld world(Wire::Simulated);
    const auto gather = [&](const std::string& room, const std::vector<std::string>& players) {
        for (const std::string& player : players) {
            RoomOptions options = TestRoom(player);
            options.name = room;
            RelayPeer& peer = world.Connected(player);
            if (player == players.front()) {
                peer.relay.CreateRoom(options);
            } else {
                peer.relay.JoinRoom(room);
            }
            EXPECT_TRUE(world.RunUntil([&] { return peer.relay.InRoom(); }));
            peer.relay.SetRoomProperties({{SceneKey, "game_scene_1"}});
        }
    };
    const auto find = [&](const std::string& player) {
        RelayPeer& peer = world.Connected(player);
        peer.relay.JoinRandomRoom({{"GM", std::uint8_t{0}}});
        EXPECT_TRUE(world.RunUntil([&] { return peer.relay.InRoom(); }));
        return peer.relay.CurrentRoom()->name;
    };
    gather("100001", {"idler"});
    world.RunFor(600);
    gather("100002", {"wolf", "hawk"});
    EXPECT_EQ(find("lynx"), "100001") << "they may only be passing through";
    world.RunFor(120);
    world.peers.back()->relay.LeaveRoom();
    EXPECT_EQ(find("boar"), "100002");

    for (const auto& peer : world.peers) {
        peer->relay.LeaveRoom();
    }
    gather("100004", {"rogue"});
    RelayPeer& rogue = *world.peers.back();
    EXPECT_EQ(find("crow"), "100004");
    rogue.relay.LeaveRoom();
    world.RunFor(1);
    gather("100003", {"rogue"});
    world.RunFor(600);
    EXPECT_EQ(find("bear"), "100004") << "where somebody has waited longer";
}

TEST(RelayLimits, AnOperationWaitsAWhileForWhoHasLostTheLink) {
    RelayWorld world(Wire::Simulated);
    RelayPeer& wolf = world.Connected("wolf");
    RelayPeer& hawk = world.Connected("hawk");
    const auto loseTheLink = [&] {
        world.network.Cut("wolf");
        world.RunFor(15);
        world.network.Restore("wolf");
        world.Connect(wolf);
    };
    const auto open = [&](const std::string& room) {
        wolf.relay.CreateRoom(
            {.name = room,
             .properties = {{"GMP", std::uint8_t{0}}, {SceneKey, std::string(MatchScenePrefix) + "0"}},
             .lobby = "PL"});
        ASSERT_TRUE(world.RunUntil([&] { return wolf.relay.InRoom(); }));
    };
    const auto visits = [&](RelayPeer& guest, const std::string& room) {
        guest.relay.JoinRoom(room);
        world.RunFor(1);
        const bool entered = guest.relay.InRoom();
        guest.relay.LeaveRoom();
        world.RunFor(1);
        return entered;
    };
    open("100001");
    loseTheLink();
    EXPECT_TRUE(visits(hawk, "100001"));
    EXPECT_TRUE(visits(wolf, "100001")) << "no visitor has closed it";
    EXPECT_FALSE(visits(hawk, "100001")) << "it waited for nobody else";

    open("100002");
    hawk.relay.JoinRoom("100002");
    loseTheLink();
    hawk.relay.LeaveRoom();
    world.RunFor(1);
    EXPECT_TRUE(visits(hawk, "100002")) << "his company has not closed it either";

    open("100003");
    loseTheLink();
    EXPECT_FALSE(visits(hawk, "100002")) << "only one waits for each user";
    world.RunFor(180);
    EXPECT_FALSE(visits(wolf, "100003"));
}

/// A stranger can have any number of accounts, and a changed client can name any version, each of which has its own
/// rooms.
TEST(RelayLimits, OfTooManyWhoAreAwaitedAtOneAddressTheShortestMatchGivesWay) {
    constexpr int MostAbsent = 500;
    RelayWorld world(Wire::Simulated, 1, MostAbsent + 10);
    SimulatedDatagramNetwork den(world.network, "den");
    const auto optionsFor = [&](int number) {
        ConnectOptions options = world.OptionsFor("rat" + std::to_string(number));
        options.version = std::to_string(number % 10);
        return options;
    };
    const auto play = [&](int number, double seconds) {
        const ConnectOptions options = optionsFor(number);
        RelayLink guest(den, *ParseHostAndPort(options.address), *SealingKeyFromText(options.applicationId));
        ASSERT_TRUE(world.RunUntil([&] { return !guest.Receive() && guest.IsSealed(); }));
        guest.Send(Authenticate{options.userId, options.cloudToken, "1.2.3.4", options.version, options.region});
        guest.Send(CreateRoom{{.name = std::to_string(100'000 + number),
                               .properties = {{"GMP", std::uint8_t{0}}, {SceneKey, "game_scene_0"}},
                               .lobby = "PL"}});
        guest.Flush();
        world.RunFor(seconds);
    };
    const auto comesBack = [&](int number) {
        RelayPeer& guest = AddFrom(world, "den", "rat" + std::to_string(number));
        guest.relay.Connect(optionsFor(number));
        EXPECT_TRUE(world.RunUntil([&] { return guest.relay.IsConnected(); }));
        guest.relay.JoinRoom(std::to_string(100'000 + number));
        world.RunFor(1);
        return guest.relay.InRoom();
    };
    play(0, 0.1);
    for (int number = 1; number < MostAbsent; ++number) {
        play(number, 0.2);
    }
    play(MostAbsent, 10);
    world.RunFor(1);
    EXPECT_TRUE(comesBack(MostAbsent));
    EXPECT_TRUE(comesBack(1));
    EXPECT_FALSE(comesBack(0));
}

TEST(RelayLimits, WhoIsBackBeforeHisOldLinkHasEndedIsShownHisHiddenRoom) {
    RelayWorld world(Wire::Simulated);
    RelayPeer& killed = world.Connected("wolf");
    killed.relay.CreateRoom({.name = "100001",
                             .visible = false,
                             .properties = {{"GMP", std::uint8_t{0}}, {SceneKey, std::string(MatchScenePrefix) + "0"}},
                             .lobby = "PL"});
    ASSERT_TRUE(world.RunUntil([&] { return killed.relay.InRoom(); }));
    world.network.Cut("wolf");
    RelayPeer& startedAgain = world.Add("phone");
    RelayPeer& hawk = world.Connected("hawk");
    startedAgain.relay.Connect(world.OptionsFor("wolf"));
    ASSERT_TRUE(world.RunUntil([&] { return startedAgain.relay.IsConnected(); }));
    startedAgain.relay.JoinLobby("PL");
    hawk.relay.JoinLobby("PL");
    EXPECT_TRUE(world.RunUntil([&] { return startedAgain.lastRoomList.size() == 1; }, 15));
    EXPECT_TRUE(hawk.lastRoomList.empty());
}

TEST(RelayLimits, ALongRoomListArrivesInPieces) {
    RelayWorld world(Wire::Simulated);
    constexpr int Rooms = 50;
    for (int index = 0; index < Rooms; ++index) {
        world.Connected("host" + std::to_string(index))
            .relay.CreateRoom({.name = std::to_string(100'000 + index),
                               .properties = {{"STK", std::string(100, '0')}},
                               .listedKeys = {"STK"}});
    }
    RelayPeer& hawk = world.Connected("hawk");
    std::set<std::string> listed;
    hawk.relay.roomListUpdated.Add(&hawk, [&](const std::vector<RoomListing>& rooms) {
        for (const RoomListing& room : rooms) {
            listed.insert(room.name);
        }
    });
    hawk.relay.JoinLobby();
    EXPECT_TRUE(world.RunUntil([&] { return listed.size() == Rooms; }));
}

}  // namespace
}  // namespace Testing
