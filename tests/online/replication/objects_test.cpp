/*
 * Follows networked objects through creation, change of owner, remote calls, state updates and
 * destruction, as three peers in one room see them. An object has the same ViewId on each peer, so
 * a test acts on one peer's view and looks the id up on the others. A child view comes right after
 * its parent: a Tank has the id and its Turret the id plus 1, each with an owner of its own. Setup
 * is followed by SettleQuietly where its diary lines should not count. The last test runs a view
 * outside a room.
 */
#include <gmock/gmock.h>

#include "online/relay/room_objects.h"
#include "online/replication/test_objects.h"
#include "support/basics/expected_errors.h"

namespace Testing {
namespace {

using namespace Online;
using Engine::Vec3;
using testing::ElementsAre;
using testing::IsEmpty;

class NetworkObjects : public WithObjects {
protected:
    /// Removes the master, who has a soldier of his own and controls the room's tank while the bear controls its
    /// turret. Checks who gets what.
    void ExpectHandOver(const std::function<void()>& removeMaster) {
        const ViewId soldier = Create(wolf, "Soldier");
        const ViewId tank = CreateForRoom(wolf, "Tank");
        world.Settle();
        // Until now the tank belongs to the room and wolf controls it as master. After this he
        // owns it by name, so his departure has to give it back to the room.
        wolf.relay.FindView(tank)->RequestOwnership();
        bear.relay.FindView(tank + 1)->RequestOwnership();
        SettleQuietly();
        // These checks run inside the signal. At that moment the leaver is already off the player
        // list and the tank already answers to hawk, but the leaver's own soldier can still be
        // found.
        hawk.relay.masterSwitched.Add(&hawk, [&] {
            EXPECT_TRUE(hawk.relay.IsMaster());
            EXPECT_EQ(hawk.relay.Players().size(), 2u);
            EXPECT_TRUE(hawk.relay.FindView(tank)->IsMine());
            EXPECT_FALSE(hawk.relay.FindView(soldier)->IsMine());
        });
        // The soldier can no longer be looked up here, although the diary notes its destruction
        // only after "playerLeft wolf".
        hawk.relay.playerLeft.Add(&hawk, [&] { EXPECT_FALSE(hawk.relay.FindView(soldier)); });

        removeMaster();
        ASSERT_TRUE(
            world.RunUntil([&] { return hawk.HasNoted("playerLeft wolf") && bear.HasNoted("playerLeft wolf"); }));
        for (RelayPeer* peer : {&hawk, &bear}) {
            EXPECT_THAT(peer->diary, ElementsAre("masterSwitched hawk", "playerLeft wolf", "destroyed Soldier"));
            // The tank has no owner again and is controlled by the new master, while the turret
            // stays with bear, who has not left.
            EXPECT_FALSE(peer->relay.FindView(tank)->Owner());
            EXPECT_EQ(peer->relay.FindView(tank)->Controller()->userId, "hawk");
            EXPECT_EQ(peer->relay.FindView(tank + 1)->Owner()->userId, "bear");
        }
    }

    // The second argument permits the test to kill wolf later.
    RelayPeer& wolf = world.Member("wolf", true);
    RelayPeer& hawk = world.Member("hawk");
    RelayPeer& bear = world.Member("bear");
};

TEST_P(NetworkObjects, ACopyHasItsPoseDataAndOwnerFromTheStart) {
    const RelayArray data{"hawk", 3};
    const Engine::Ref<Engine::Entity> made = hawk.relay.CreateObject("Tank", {1, 2, 3}, Engine::Euler(0, 90, 0), data);
    const ViewId id = made->Get<NetworkView>()->Id();
    // The creator has his own copies when CreateObject returns, before anything has travelled.
    EXPECT_THAT(hawk.diary, ElementsAre("created Tank", "created Turret"));
    // Hawk is not the master, so he gets no room object, and no peer may see one.
    EXPECT_FALSE(hawk.relay.CreateRoomObject("Tank", {}, {}));
    world.Settle();
    for (RelayPeer* peer : {&wolf, &hawk}) {
        const Probe& turret = ProbeOf(*peer, id + 1);
        EXPECT_EQ(turret.GetEntity().Name(), "Turret");
        EXPECT_EQ(turret.GetEntity().Position(), Vec3(1, 2, 3));
        EXPECT_NEAR(turret.GetEntity().EulerAngles().y, 90, 0.01f);
        EXPECT_EQ(turret.data, data);
        // Ownership has to be known when the copy starts and not arrive afterwards: the flag,
        // taken at creation, is true on hawk's side only.
        EXPECT_EQ(turret.wasMineAtCreation, peer == &hawk);
        EXPECT_EQ(turret.view->Owner()->userId, "hawk");
    }
}

TEST_P(NetworkObjects, ALateJoinerGetsTheLiveObjectsInOrderAndTheirOwners) {
    const ViewId tank = CreateForRoom(wolf, "Tank");
    // Created and later destroyed before lynx joins, so he must hear of neither.
    const ViewId gone = Create(bear, "Soldier");
    world.Settle();
    const ViewId soldier = Create(hawk, "Soldier");
    world.Settle();
    CreateForRoom(wolf, "Task");
    bear.relay.FindView(gone)->DestroyObject();
    // This move, the call and the event are things of the past for a late joiner. He gets the tank
    // at the place where it was created and no trace of the other two.
    wolf.relay.FindView(tank)->GetEntity().SetPosition({50, 0, 0});
    wolf.relay.FindView(tank)->Call(Calls::Complete, Target::All);
    wolf.relay.RaiseEvent(2, {}, Receivers::All);
    hawk.relay.FindView(tank + 1)->RequestOwnership();
    hawk.relay.JoinTeam(2);
    ProbeOf(hawk, soldier).armour = 70;
    world.Settle();

    RelayPeer& lynx = world.Connected("lynx");
    lynx.relay.JoinRoom("123456");
    // The armour travels with the states and not with the creation, so it may arrive after the
    // copy. That is why the wait asks for both.
    ASSERT_TRUE(world.RunUntil([&] { return lynx.relay.FindView(soldier) && ProbeOf(lynx, soldier).armour == 70; }));
    world.Settle();
    // The objects come in the order of their creation, each parent before its child. The last
    // Soldier is part of the Task. Changes of owner follow when the objects are there.
    EXPECT_THAT(lynx.diary, ElementsAre("roomJoined", "created Tank", "created Turret", "created Soldier",
                                        "created Task", "created Soldier", "Turret from room to hawk"));
    EXPECT_EQ(lynx.relay.FindView(tank)->GetEntity().Position(), Vec3(0));
    EXPECT_EQ(lynx.relay.CurrentRoom()->FindUser("hawk")->Team(), 2);
}

TEST_P(NetworkObjects, AMasterWhoLeavesHandsOver) {
    ExpectHandOver([&] { wolf.relay.LeaveRoom(); });
}

TEST_P(NetworkObjects, AMasterWhoIsKilledHandsOver) {
    ExpectHandOver([&] { world.Kill(wolf); });
}

TEST_P(NetworkObjects, LeavingRemovesTheCopiesHereOnly) {
    const ViewId task = CreateForRoom(wolf, "Task");
    SettleQuietly();
    // This reference keeps the view itself alive after the room has gone, so that it can still be
    // called below.
    const Engine::Ref<NetworkView> view = wolf.relay.FindView(task);
    wolf.relay.LeaveRoom();
    view->Call(Calls::Complete, Target::All);
    view->DestroyObject();
    // A call and a destruction on a view whose room has just been left must have no effect at
    // once; the removal is noted only when the world runs on.
    EXPECT_THAT(wolf.diary, IsEmpty());
    ASSERT_TRUE(world.RunUntil([&] { return wolf.relay.IsOnMasterServer(); }));
    world.Settle();
    EXPECT_THAT(wolf.diary, testing::UnorderedElementsAre("destroyed Task outside", "destroyed Soldier outside",
                                                          "roomLeft", "connectedToMaster"));
    // The others note no destruction: the Task belongs to the room, and wolf's leaving removes
    // only his own copies of it.
    EXPECT_THAT(hawk.diary, ElementsAre("masterSwitched hawk", "playerLeft wolf"));
}

TEST_P(NetworkObjects, TwoRequestsAtOnceAreBothGrantedInTurn) {
    const ViewId tank = CreateForRoom(wolf, "Tank");
    SettleQuietly();
    hawk.relay.FindView(tank)->RequestOwnership();
    bear.relay.FindView(tank)->RequestOwnership();
    // Wolf's diary grows by one line for each grant, so two lines mean that both requests have
    // been dealt with.
    ASSERT_TRUE(world.RunUntil([&] { return wolf.diary.size() == 2; }));
    world.Settle();
    // The second grant starts from hawk and not from the room, so the requests were handled one
    // after the other and the later one wins.
    EXPECT_THAT(wolf.diary, ElementsAre("Tank from room to hawk", "Tank from hawk to bear"));
    for (RelayPeer* peer : {&wolf, &hawk, &bear}) {
        EXPECT_EQ(peer->diary, wolf.diary);
        EXPECT_EQ(peer->relay.FindView(tank)->IsMine(), peer == &bear);
        // Handing over the tank does not take the turret along; it stays under the master's
        // control.
        EXPECT_EQ(peer->relay.FindView(tank + 1)->IsMine(), peer == &wolf);
    }
}

TEST_P(NetworkObjects, ARequestThatALeaverDidNotAnswerGoesToTheNewController) {
    const ViewId tank = CreateForRoom(wolf, "Tank");
    world.Settle();
    // Wolf stays connected but is no longer pumped, so bear's request reaches him and gets no
    // answer.
    wolf.isAlive = false;
    bear.relay.FindView(tank)->RequestOwnership();
    world.Settle();
    wolf.relay.Disconnect();
    EXPECT_TRUE(world.RunUntil([&] { return bear.relay.FindView(tank)->IsMine(); }));
}

// True when a Hit call with exactly these value types compiles. The static_asserts make it a rule
// that int or double do not pass for float and that no argument may be missing, so such a mistake
// stops the build.
template <class... Values>
concept CanHit =
    requires(NetworkView& view, const Values&... values) { view.Call(Calls::Hit, Target::All, values...); };
static_assert(CanHit<float, PlayerRef>);
static_assert(!CanHit<int, PlayerRef> && !CanHit<double, PlayerRef> && !CanHit<float, int> && !CanHit<float>);

// The same for the receiving side. A handler may take its values by const reference and may add a
// MessageInfo at the end, but it must accept each value in its declared type.
template <class Method>
concept CanAnswerHit =
    requires(NetworkView& view, Probe* probe, Method method) { view.Register(Calls::Hit, probe, method); };
static_assert(CanAnswerHit<void (Probe::*)(float, PlayerRef)>);
static_assert(CanAnswerHit<void (Probe::*)(float, const PlayerRef&, const MessageInfo&)>);
static_assert(!CanAnswerHit<void (Probe::*)(double, PlayerRef)> && !CanAnswerHit<void (Probe::*)(float)>);

TEST_P(NetworkObjects, EachTargetReachesItsCopies) {
    const ViewId id = Create(hawk, "Soldier");
    SettleQuietly();
    const struct {
        RelayPeer& caller;
        Target target;
        // Whether the caller's own copy runs inside Call, before any message has travelled. It
        // does for All, and for Master when the caller is the master, but not for AllViaServer,
        // where it waits for its turn.
        bool runsAtOnce;
        std::vector<RelayPeer*> reached;
    } cases[] = {
        {bear, Target::All, true, {&wolf, &hawk, &bear}},
        {bear, Target::AllViaServer, false, {&wolf, &hawk, &bear}},
        {bear, Target::Others, false, {&wolf, &hawk}},
        {bear, Target::Master, false, {&wolf}},
        {wolf, Target::Master, true, {&wolf}},
    };
    for (const auto& call : cases) {
        SCOPED_TRACE(&call - cases);
        call.caller.relay.FindView(id)->Call(Calls::Hit, call.target, 2.5f,
                                             call.caller.relay.CurrentRoom()->FindUser("hawk"));
        EXPECT_EQ(!call.caller.diary.empty(), call.runsAtOnce);
        world.Settle();
        for (RelayPeer* peer : {&wolf, &hawk, &bear}) {
            // Builds as many copies of the line as the peer occurs in the reached list: one if it
            // is there, and an empty diary if not.
            const std::vector expected(std::ranges::count(call.reached, peer),
                                       "hit 2.5 by hawk from " + call.caller.name);
            EXPECT_EQ(peer->TakeDiary(), expected);
        }
    }
}

TEST_P(NetworkObjects, ACallRightAfterTheCreationFindsTheCopyStarted) {
    // Create and Call follow each other with no step between them. The receivers must therefore
    // finish starting the copy before they run the call.
    hawk.relay.FindView(Create(hawk, "Soldier"))->Call(Calls::HitEnemy, Target::Others, std::uint8_t{2}, true);
    world.Settle();
    EXPECT_THAT(wolf.diary, ElementsAre("created Soldier", "enemy hit 2 true"));
}

TEST_P(NetworkObjects, AnObjectDestroyedInsideItsOwnCallIsHeardEverywhereOnce) {
    const ViewId enemy = CreateForRoom(wolf, "Soldier");
    SettleQuietly();
    const Engine::Ref<NetworkView> view = wolf.relay.FindView(enemy);
    view->Call(Calls::Die, Target::All);
    // The first call has already destroyed the soldier. The reference keeps the view valid, but
    // this second call must leave no further "died" anywhere.
    view->Call(Calls::Die, Target::All);
    world.Settle();
    for (RelayPeer* peer : {&wolf, &hawk, &bear}) {
        EXPECT_THAT(peer->diary, ElementsAre("died", "destroyed Soldier"));
        EXPECT_FALSE(peer->relay.FindView(enemy));
    }
}

TEST_P(NetworkObjects, CallsStatesAndObjectsOfTheWrongSenderOrShapeNeverReachTheGame) {
    const ViewId id = Create(hawk, "Soldier");
    SettleQuietly();
    // Going straight to RoomObjects passes by the type checks of NetworkView::Call, so messages
    // can be sent that the normal interface would not compile.
    RoomObjects& cheat = bear.relay.Objects();
    using RelayProtocol::HashCallName;
    cheat.Call({id, HashCallName("Die"), Receivers::Others});
    cheat.Call({id, HashCallName("Complete"), Receivers::Others});
    // Bear sends these for hawk's soldier. This one has an int where other calls send a float or a
    // std::uint8_t, and the next one lacks its second value.
    cheat.Call({id, HashCallName("Hit"), Receivers::Others, {2, true}});
    cheat.Call({id, HashCallName("Hit"), Receivers::Others, {2.5f}});
    cheat.Call({id, HashCallName("Format"), Receivers::Others});
    // A Soldier has one view, so this id belongs to no object.
    cheat.Call({id + 1, HashCallName("Hit"), Receivers::Others, {std::uint8_t{2}, true}});
    cheat.Create({.templatePath = "Dragon"});
    // A Tank consists of two views, so a count of 3 does not fit the template.
    cheat.Create({.viewCount = 3, .templatePath = "Tank"});
    StreamWriter stream;
    stream.Write(999);
    stream.EndSection();
    cheat.SendStates({{id, stream.Bytes()}, {id + 1, stream.Bytes()}});
    bear.relay.FindView(id)->Call(Calls::Die, Target::All);
    bear.relay.FindView(id)->DestroyObject();
    // Hawk's real states go on arriving. Waiting for three more of them gives bear's messages time
    // to arrive too, so an empty diary afterwards means that they were refused and not merely
    // late.
    const std::size_t heard = ProbeOf(wolf, id).armourHeard.size();
    ASSERT_TRUE(world.RunUntil([&] { return ProbeOf(wolf, id).armourHeard.size() > heard + 2; }));
    world.Settle();
    for (RelayPeer* peer : {&wolf, &hawk, &bear}) {
        EXPECT_THAT(peer->diary, IsEmpty());
        EXPECT_THAT(ProbeOf(*peer, id).armourHeard, testing::Each(0));
    }

    // The declared types agree with the values, so this compiles. That no handler takes Hit in
    // this form shows only at run time, as an error with the call's signature in it.
    constexpr RemoteCall<int, bool> Unanswered{"Hit", Sender::Anyone};
    const ExpectedErrors mistake("Hit(int, bool)");
    bear.relay.FindView(id)->Call(Unanswered, Target::All, 2, true);
}

TEST_P(NetworkObjects, AFloodOfHeavyCallsIsHeldAgainstItsSenderAlone) {
    constexpr std::size_t Flood = 200;
    const auto explode = [](RelayPeer& peer, ViewId id, std::size_t times) {
        for (std::size_t count = 0; count < times; ++count) {
            peer.relay.FindView(id)->Call(Calls::Explode, Target::Others);
        }
    };
    const ViewId first = CreateForRoom(wolf, "Soldier");
    SettleQuietly();
    explode(bear, first, Flood);
    world.Settle();
    // Some calls get through, but fewer than 100 of the 200.
    EXPECT_THAT(wolf.diary.size(), testing::AllOf(testing::Gt(0u), testing::Lt(Flood / 2)));

    for (RelayPeer* peer : {&wolf, &hawk, &bear}) {
        peer->relay.LeaveRoom();
        ASSERT_TRUE(world.RunUntil([&] { return peer->relay.IsOnMasterServer(); }));
    }
    // Hawk and bear enter in the opposite order this time, so hawk receives actor number 3, which
    // bear had during the flood. A limit remembered by number alone would now hold back hawk's
    // single call.
    for (RelayPeer* peer : {&wolf, &bear, &hawk}) {
        world.Enter(*peer);
    }
    ASSERT_EQ(hawk.relay.LocalPlayer()->actor, 3) << "which was the bear's number";
    const ViewId second = CreateForRoom(wolf, "Soldier");
    SettleQuietly();
    explode(hawk, second, 1);
    world.Settle();
    EXPECT_THAT(wolf.diary, ElementsAre("exploded"));
}

RUN_OVER_BOTH_WIRES(NetworkObjects);

TEST(OfflineView, IsMineAndRunsItsCallsAtOnce) {
    RelayWorld world(Wire::Simulated);
    world.furnish = Furnish;
    RelayPeer& wolf = world.Add("wolf");
    // Relay() and Instantiate are not told which app they are for; they work on the one that this
    // scope makes current.
    const Engine::App::Scope scope(wolf.app);
    EXPECT_FALSE(Relay().CreateObject("Soldier", {}, {}));

    const auto view = Instantiate(*wolf.app.GetAssets().Find<Engine::Template>("Soldier")).Get<NetworkView>();
    // Without a room there are no others, so this call leaves no line in the diary.
    view->Call(Calls::Complete, Target::Others);
    // With no server to go through, the call runs here directly. Both the empty player and the
    // missing sender are written as "nobody".
    view->Call(Calls::Hit, Target::AllViaServer, 1.0f, PlayerRef());
    view->Call(Calls::Die, Target::All);
    world.Step();
    EXPECT_THAT(wolf.diary, ElementsAre("hit 1 by nobody from nobody", "died", "destroyed Soldier outside"));
}

}  // namespace
}  // namespace Testing
