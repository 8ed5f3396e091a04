/*
 * Checks how the members of a room follow its master from the menu into a match scene, and that
 * objects, calls and events wait until that scene is loaded. Wolf names the scene through
 * LoadRoomScene; the others learn it from a room property and load it only if their scene sync is
 * on. InMenu brings a peer as far as being connected, and WaitingMember also takes it into the
 * room. StartMatch waits for wolf's own load alone, so the others may still be behind when it
 * returns.
 */
#include <gmock/gmock.h>

#include "online/relay/room_objects.h"
#include "online/replication/test_objects.h"

namespace Testing {
namespace {

using namespace Online;
using testing::ElementsAre;
using testing::IsEmpty;

class SceneSync : public WithObjects {
protected:
    RelayPeer& InMenu(const std::string& name, bool syncs = true) {
        RelayPeer& peer = world.Add(name);
        // The menu is loaded and the switch is set before connecting, so that no room traffic can
        // find the peer without a scene or with the wrong setting.
        peer.app.GetScenes().Load("menu");
        peer.relay.SetSceneSync(syncs);
        world.Connect(peer);
        return peer;
    }

    RelayPeer& WaitingMember(const std::string& name, bool syncs = true) {
        RelayPeer& peer = InMenu(name, syncs);
        world.Enter(peer);
        return peer;
    }

    void StartMatch() {
        wolf.relay.LoadRoomScene("game_scene_1");
        ASSERT_TRUE(world.RunUntil([&] { return wolf.HasNoted("loaded game_scene_1"); }));
    }

    // Runs a method of the fixture during its construction. This works because it uses only world,
    // which belongs to the base class and exists by then. Wolf enters first and is the master.
    RelayPeer& wolf = WaitingMember("wolf");
};

TEST_P(SceneSync, TrafficIsHeldAcrossTheLoadAndThenDeliveredInOrder) {
    RelayPeer& hawk = WaitingMember("hawk");
    // The witness does not follow scenes, so no load holds up his events. When he has event 2, the
    // relay has passed on all that wolf sent before it.
    RelayPeer& witness = WaitingMember("bear", false);
    hawk.isAlive = false;  // hawk then hears of the scene and of everything after it in one frame
    StartMatch();
    const ViewId task = CreateForRoom(wolf, "Task");
    wolf.relay.FindView(task)->Call(Calls::Complete, Target::Others);
    wolf.relay.RaiseEvent(2, {}, Receivers::Others);
    ASSERT_TRUE(world.RunUntil([&] { return witness.HasNoted("event 2 from wolf"); }));

    hawk.isAlive = true;
    world.Settle();
    EXPECT_THAT(hawk.diary, ElementsAre("room _scn", "loaded game_scene_1", "created Task", "created Soldier",
                                        "complete", "event 2 from wolf"));
    // Wolf also hears the property that he wrote himself and must not load the scene a second time
    // because of it.
    EXPECT_EQ(std::ranges::count(wolf.diary, "loaded game_scene_1"), 1);
}

TEST_P(SceneSync, ALateJoinerFollowsAndBuildsNothingInTheMenu) {
    StartMatch();
    CreateForRoom(wolf, "Task");
    RelayPeer& hawk = InMenu("hawk");
    hawk.relay.JoinRoom("123456");
    ASSERT_TRUE(world.RunUntil([&] { return hawk.HasNoted("created Soldier"); }));
    // There is no "room _scn" line, since the scene was already among the room's properties on
    // joining. The copies come after the load, so none is built in the menu.
    EXPECT_THAT(hawk.diary, ElementsAre("roomJoined", "loaded game_scene_1", "created Task", "created Soldier"));
}

TEST_P(SceneSync, TurningTheSwitchLaterCatchesUpWithTheObjectsAndTheirOwners) {
    RelayPeer& hawk = WaitingMember("hawk", false);
    StartMatch();
    const ViewId tank = CreateForRoom(wolf, "Tank");
    wolf.relay.FindView(tank)->RequestOwnership();
    // Created and destroyed while hawk is not following, so it must not appear when he catches up.
    wolf.relay.FindView(Create(wolf, "Soldier"))->DestroyObject();
    world.Settle();
    EXPECT_THAT(hawk.TakeDiary(), ElementsAre("room _scn"));

    hawk.relay.SetSceneSync(true);
    world.Settle();
    // No change of owner is noted: the tank is created with wolf as its owner, although it was
    // made for the room and handed to him later.
    EXPECT_THAT(hawk.diary, ElementsAre("loaded game_scene_1", "created Tank", "created Turret"));
    EXPECT_EQ(hawk.relay.FindView(tank)->Owner()->userId, "wolf");
}

TEST_P(SceneSync, APlainLoadIsNeitherPassedOnNorUndone) {
    RelayPeer& hawk = WaitingMember("hawk");
    StartMatch();
    const ViewId tank = CreateForRoom(wolf, "Tank");
    SettleQuietly();
    wolf.app.GetScenes().Load("menu");
    world.Settle();
    EXPECT_THAT(hawk.diary, IsEmpty());
    // Wolf is in the menu when this creation reaches him. It must not pull him back into the
    // room's scene.
    Create(hawk, "Soldier");
    world.Settle();
    EXPECT_EQ(wolf.app.GetScenes().ActiveName(), "menu");
    EXPECT_TRUE(hawk.relay.FindView(tank));
}

TEST_P(SceneSync, OnlyMatchScenesOfThisBuildAreFollowed) {
    RelayPeer& hawk = WaitingMember("hawk");
    // Writes the property directly, because the point is what hawk does with a name that he cannot
    // follow. He notes the change, loads nothing and builds no Soldier.
    wolf.relay.SetRoomProperties({{"GMP", std::uint8_t{9}}, {SceneKey, "game_scene_9"}});
    wolf.relay.Objects().Create({.templatePath = "Soldier"});
    world.Settle();
    EXPECT_THAT(hawk.diary, ElementsAre("room GMP _scn"));
}

TEST_P(SceneSync, OneWhoLeavesOnJoiningStaysInTheMenu) {
    StartMatch();
    RelayPeer& hawk = InMenu("hawk");
    // Hawk leaves inside the signal itself, before the room's scene has been loaded for him. The
    // load must then not happen at all, which is why the diary holds no "loaded" line.
    hawk.relay.roomJoined.Add(&hawk, [&] { hawk.relay.LeaveRoom(); });
    hawk.relay.JoinRoom("123456");
    ASSERT_TRUE(world.RunUntil([&] { return hawk.HasNoted("roomLeft"); }));
    EXPECT_THAT(hawk.diary, ElementsAre("roomJoined", "roomLeft", "connectedToMaster"));
}

RUN_OVER_BOTH_WIRES(SceneSync);

}  // namespace
}  // namespace Testing
