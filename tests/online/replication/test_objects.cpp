/*
 * Builds the networked objects that the tests share and keeps a record of what befalls them.
 * Furnish gives a peer its scenes and templates, and each template puts a Probe and a NetworkView
 * on its entities. The probe writes creations, calls, ownership changes and destruction into the
 * peer's diary, and received states into armourHeard. Create, CreateForRoom and ProbeOf
 * dereference what they find, so the object must exist on that peer.
 */
#include "online/replication/test_objects.h"

namespace Testing {

using namespace Online;
using Engine::Entity;

void Probe::OnCreate() {
    wasMineAtCreation = view->IsMine();
    view->Register(Calls::Hit, this, &Probe::Hit);
    view->Register(Calls::HitEnemy, this, &Probe::HitEnemy);
    view->Register(Calls::Die, this, &Probe::Die);
    view->Register(Calls::Complete, this, &Probe::Complete);
    view->Register(Calls::Explode, this, &Probe::Explode);
    // Every request is granted at once, so a test needs only RequestOwnership and time for the
    // messages.
    view->ownershipRequested.Add(this, [this](const PlayerRef& requester) { view->TransferOwnership(requester); });
    view->ownershipTransferred.Add(this, [this](const PlayerRef& previous) {
        // A null previous owner stands for the room.
        peer->diary.push_back(fmt::format("{} from {} to {}", GetEntity().Name(),
                                          previous ? previous->nickname : "room", view->Owner()->nickname));
    });
}

void Probe::OnDestroy() {
    peer->diary.push_back(fmt::format("destroyed {}{}", GetEntity().Name(), peer->relay.InRoom() ? "" : " outside"));
}

void Probe::OnNetworkCreate(const RelayArray& creationData, const MessageInfo&) {
    // The creation data must arrive before OnStart and outside the menu scene.
    EXPECT_FALSE(hasStarted);
    EXPECT_NE(GetApp().GetScenes().ActiveName(), "menu");
    data = creationData;
    peer->diary.push_back("created " + GetEntity().Name());
    // Every peer runs this for its own copy, so without the check on control each of them would
    // create a soldier.
    if (GetEntity().Name() == "Task" && view->IsMine()) {
        Relay().CreateRoomObject("Soldier", {}, {});
    }
}

void Probe::ReadState(StreamReader& stream, const MessageInfo& info) {
    EXPECT_TRUE(hasStarted);
    EXPECT_FALSE(info.sender->isLocal);
    stream.Read(armour);
    armourHeard.push_back(armour);
}

void Probe::Hit(float damage, PlayerRef attacker, const MessageInfo& info) {
    peer->diary.push_back(fmt::format("hit {} by {} from {}", damage, attacker ? attacker->nickname : "nobody",
                                      info.sender ? info.sender->nickname : "nobody"));
}

void Probe::HitEnemy(std::uint8_t reason, bool headshot) {
    EXPECT_TRUE(hasStarted);
    peer->diary.push_back(fmt::format("enemy hit {} {}", reason, headshot));
}

void Probe::Die() {
    peer->diary.emplace_back("died");
    // The call is noted wherever it arrives, but only the controlling side destroys the object.
    if (view->IsMine()) {
        view->DestroyObject();
    }
}

void Probe::Complete() {
    peer->diary.emplace_back("complete");
}

void Probe::Explode() {
    peer->diary.emplace_back("exploded");
}

void Furnish(RelayPeer& peer) {
    const auto addProbe = [&peer](Entity& entity) {
        Probe& probe = entity.Add<Probe>();
        // OnCreate uses the view and the diary entries use the peer, so both must be set before
        // those run.
        probe.peer = &peer;
        probe.view = entity.Add<NetworkView>();
    };
    const Engine::Template templates[] = {
        {"Soldier", addProbe},
        {"Task", addProbe},
        {"Tank",
         [addProbe](Entity& root) {
             // The hull comes before the turret, and the tests rely on this order when they reach
             // the turret as the tank's id plus one.
             addProbe(root);
             addProbe(root.AddChild("Turret"));
         }},
    };
    for (const Engine::Template& recipe : templates) {
        // The recipe is captured by value because the array ends with this function.
        peer.app.GetAssets().Add<Engine::Template>(recipe.name, [recipe] { return recipe; });
    }
    for (const char* scene : {"menu", "game_scene_0", "game_scene_1"}) {
        peer.app.GetScenes().Add({scene, [&peer, scene] { peer.diary.push_back(fmt::format("loaded {}", scene)); }});
    }
}

Probe& ProbeOf(RelayPeer& peer, ViewId id) {
    return *peer.relay.FindView(id)->GetEntity().Get<Probe>();
}

ViewId Create(RelayPeer& peer, std::string_view path) {
    return peer.relay.CreateObject(path, {}, {})->Get<NetworkView>()->Id();
}

ViewId CreateForRoom(RelayPeer& peer, std::string_view path) {
    return peer.relay.CreateRoomObject(path, {}, {})->Get<NetworkView>()->Id();
}

void WithObjects::SettleQuietly() {
    world.Settle();
    for (const auto& peer : world.peers) {
        peer->diary.clear();
    }
}

}  // namespace Testing
