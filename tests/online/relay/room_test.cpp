/*
 * Checks what three peers in one room see of each other's property writes, additions, teams and
 * events. Nothing a peer sends counts as done when the call returns, so the tests act, let the
 * world settle and only then compare diaries and room contents. The last test pumps one peer by
 * hand to show that messages can be taken in and kept back without being acted on.
 */
#include <gmock/gmock.h>

#include "support/relay/relay_world.h"

namespace Testing {
namespace {

using namespace Online;
using testing::ElementsAre;
using testing::IsEmpty;

class RelayRoom : public OverBothWires {
protected:
    // Members are initialised in the order of their declaration, so wolf enters first and is the
    // master, and hawk is next in line. Changing the order would change who gets the events for
    // the master and who takes over.
    RelayPeer& wolf = world.Member("wolf");
    RelayPeer& hawk = world.Member("hawk");
    RelayPeer& bear = world.Member("bear");
};

TEST_P(RelayRoom, AWriteShowsOnlyWithItsEchoAndReachesEveryone) {
    std::optional<int> seenInSignal;
    // The handler reads the room and not the signal, which proves that the new value is in place
    // before the signal is raised.
    wolf.relay.roomPropertiesChanged.Add(&wolf,
                                         [&] { seenInSignal = wolf.relay.CurrentRoom()->properties.Get<int>("NTC"); });
    wolf.relay.SetRoomProperties({{"NTC", 7}, {"GMP", std::uint8_t{1}}});
    // The writer himself still reads the old value, since his write counts only when it comes back
    // from the relay.
    EXPECT_EQ(wolf.relay.CurrentRoom()->properties.Get<int>("NTC"), 0);
    world.Settle();
    EXPECT_EQ(seenInSignal, 7);
    for (RelayPeer* peer : {&wolf, &hawk}) {
        // Two keys written together arrive as one change, in the order in which they were written.
        // Keys that were not written keep their values.
        EXPECT_THAT(peer->diary, ElementsAre("room NTC GMP"));
        EXPECT_EQ(peer->relay.CurrentRoom()->properties.Get<std::string>("CID"), "wolf");
    }
}

TEST_P(RelayRoom, AdditionsMadeAtOnceAllCount) {
    // Hawk comes twice, so "sT1" must reach 4 and his own "pKi" 2. Reading the value and writing
    // back a sum would lose additions here, because nobody has seen the others' yet.
    for (RelayPeer* peer : {&wolf, &hawk, &bear, &hawk}) {
        peer->relay.AddToRoomProperty("sT1", 1);
        peer->relay.AddToPlayerProperty("pKi", 1);
    }
    bear.relay.AddToRoomProperty("sT2", std::numeric_limits<int>::max());
    // Adding 5 to the largest int must stop at that limit and not wrap round to a negative number.
    bear.relay.AddToRoomProperty("sT2", 5);
    world.Settle();
    const Engine::Ref<const Room> room = bear.relay.CurrentRoom();
    EXPECT_EQ(room->properties.Get<int>("sT1"), 4);
    EXPECT_EQ(room->properties.Get<int>("sT2"), std::numeric_limits<int>::max());
    EXPECT_EQ(room->FindUser("hawk")->properties.Get<int>("pKi"), 2);
}

TEST_P(RelayRoom, TeamZeroDiffersFromNoTeam) {
    hawk.relay.JoinTeam(0);
    bear.relay.JoinTeam(2);
    world.Settle();
    const Engine::Ref<const Room> room = wolf.relay.CurrentRoom();
    EXPECT_EQ(room->FindUser("hawk")->Team(), 0);
    EXPECT_EQ(room->FindUser("bear")->Team(), 2);
    // Tests for an empty optional and not for zero: hawk's team 0 is a real team, while wolf has
    // none.
    EXPECT_FALSE(room->FindUser("wolf")->Team());
    EXPECT_TRUE(hawk.HasNoted("hawk _pt"));
}

TEST_P(RelayRoom, EventsReachTheirReceiversInOrderWithWrites) {
    wolf.relay.SetRoomProperties({{"RS", std::uint8_t{1}}});
    wolf.relay.RaiseEvent(1, true, Receivers::Others);
    wolf.relay.RaiseEvent(2, std::int64_t{5}, Receivers::All);
    // Without this wait, hawk's event and wolf's would be under way together, and their order in
    // wolf's diary would not be fixed.
    world.Settle();
    hawk.relay.RaiseEvent(3, {}, Receivers::Master);
    world.Settle();
    EXPECT_THAT(wolf.diary, ElementsAre("room RS", "event 2 from wolf", "event 3 from hawk"));
    // Event 1 went to the others and so is missing from wolf's diary; event 3 went to the master
    // alone and is missing here.
    EXPECT_THAT(bear.diary, ElementsAre("room RS", "event 1 from wolf", "event 2 from wolf"));
}

TEST_P(RelayRoom, ValuesKeepTheirTypes) {
    // The values lie where a careless conversion would show: 200 does not fit a signed byte, 0.1f
    // and 0.1 are different numbers, and the text is not plain ASCII. The table ends in an array
    // that holds an empty value.
    const RelayValue sent = RelayArray{std::uint8_t{200},
                                       -200,
                                       std::numeric_limits<std::int64_t>::min(),
                                       0.1f,
                                       0.1,
                                       true,
                                       "çay",
                                       Engine::Vec2(1, 2),
                                       Engine::Vec3(Engine::Infinity),
                                       Engine::Quat(4, 1, 2, 3),
                                       hawk.relay.LocalPlayer(),
                                       RelayTable{{"mt", 1}, {"inner", RelayArray{RelayValue()}}}};
    std::optional<RoomEvent> received;
    bear.relay.eventReceived.Add(&bear, [&](const RoomEvent& event) { received = event; });
    hawk.relay.RaiseEvent(4, sent, Receivers::All, Delivery::Unreliable);
    ASSERT_TRUE(world.RunUntil([&] { return received.has_value(); }));
    EXPECT_EQ(received->value, sent);
    EXPECT_NEAR(received->info.sendTime, bear.relay.ServerSeconds(), 5);
}

TEST_P(RelayRoom, HeldTrafficWaitsInOrder) {
    hawk.relay.HoldRoomTraffic(true);
    hawk.isAlive = false;  // so that only this test pumps it
    wolf.relay.RaiseEvent(2, {}, Receivers::All);
    wolf.relay.LeaveRoom();
    hawk.relay.RaiseEvent(9, {}, Receivers::Others);
    hawk.relay.Flush();
    // The byte count shows that hawk's link really goes on reading. Without it, an empty diary
    // could simply mean that nothing had arrived.
    const std::int64_t bytesBefore = hawk.relay.BytesIn();
    ASSERT_TRUE(world.RunUntil([&] {
        hawk.relay.Pump();
        hawk.relay.Flush();
        return bear.HasNoted("event 9 from hawk") && bear.HasNoted("playerLeft wolf") &&
               hawk.relay.BytesIn() > bytesBefore;
    }));
    EXPECT_THAT(hawk.diary, IsEmpty());
    // Wolf has left and bear knows it, but for hawk the message is still waiting, so he does not
    // yet count himself as master.
    EXPECT_FALSE(hawk.relay.IsMaster());

    hawk.relay.HoldRoomTraffic(false);
    hawk.isAlive = true;
    world.Settle();
    // Released traffic runs in the order of its arrival, and the new master is announced before
    // the departure that made him so.
    EXPECT_THAT(hawk.diary, ElementsAre("event 2 from wolf", "masterSwitched hawk", "playerLeft wolf"));
    EXPECT_TRUE(hawk.relay.IsMaster());
}

RUN_OVER_BOTH_WIRES(RelayRoom);

}  // namespace
}  // namespace Testing
