/*
 * Ties the relay client to the App's frame and scenes. The Network phase takes in messages and
 * starts a scene load that is due; the NetworkSend phase writes states and flushes them.
 * `followedScene` and `isLoading` link the steps: `BeginLoad` sets both and holds the room's
 * traffic, `OnSceneLoaded` releases it, and leaving the room resets them. Objects are built as
 * they arrive if the room's scene is active, otherwise once it has loaded.
 */
#include "online/replication/relay_service.h"

#include "engine/core/log.h"
#include "online/replication/replicator.h"
#include "online/transport/udp_network.h"

namespace Online {

using Engine::Entity;
using Engine::Ref;

namespace {

// The name may come from the room's properties, so it must also be a scene that this build has.
bool IsMatchScene(const Engine::Scenes& scenes, std::string_view name) {
    return name.starts_with(MatchScenePrefix) && scenes.IndexOf(name) >= 0;
}

}  // namespace

RelayService& Relay() {
    return Engine::Shared<RelayService>();
}

RelayService::RelayService(Engine::App& app) : RelayService(app, std::make_unique<UdpNetwork>()) {}

RelayService::RelayService(Engine::App& app, std::unique_ptr<DatagramNetwork> network)
    : RelayClient(app.GetClock(), std::move(network)), app(app), replicator(std::make_unique<Replicator>(app, *this)) {
    app.On(Engine::Phase::Network).Add(this, &RelayService::OnNetworkPhase);
    app.On(Engine::Phase::NetworkSend).Add(this, &RelayService::OnSendPhase);
    app.GetScenes().loaded.Add(this, &RelayService::OnSceneLoaded);
    Objects().created.Add(this, [this](const NetworkObject& object) { OnObjectCreated(object.creation.id); });
    roomPropertiesChanged.Add(this, &RelayService::HoldIfSceneIsDue);
    roomJoined.Add(this, &RelayService::HoldIfSceneIsDue);
    roomLeft.Add(this, [this] {
        followedScene.clear();
        isLoading = false;
    });
}

// Defined here because `unique_ptr` needs the complete Replicator to delete it, and the header
// only declares that class.
RelayService::~RelayService() = default;

Ref<Entity> RelayService::CreateObject(std::string_view templatePath, Engine::Vec3 position, Engine::Quat rotation,
                                       RelayArray data) {
    return replicator->Create({.templatePath = std::string(templatePath),
                               .position = position,
                               .rotation = rotation,
                               .data = std::move(data)});
}

Ref<Entity> RelayService::CreateRoomObject(std::string_view templatePath, Engine::Vec3 position, Engine::Quat rotation,
                                           RelayArray data) {
    return replicator->Create({.roomObject = true,
                               .templatePath = std::string(templatePath),
                               .position = position,
                               .rotation = rotation,
                               .data = std::move(data)});
}

Ref<NetworkView> RelayService::FindView(ViewId id) const {
    return replicator->FindView(id);
}

float RelayService::RoundAge() const {
    return replicator->RoundAge();
}

void RelayService::LoadRoomScene(std::string_view name) {
    if (!IsMatchScene(app.GetScenes(), name)) {
        Engine::Log::Error("There is no match scene \"{}\"", name);
        return;
    }
    if (IsMaster()) {
        SetRoomProperties({{SceneKey, name}});
    }
    // Outside a room there is no traffic to hold and no scene to follow.
    if (!InRoom()) {
        app.GetScenes().Load(name);
    } else if (name != followedScene) {
        BeginLoad(std::string(name));
    }
}

void RelayService::BeginLoad(std::string name) {
    // Set the state before `Load`, so that the scene no longer counts as due and `OnSceneLoaded`
    // finds `isLoading` set, however soon it runs.
    followedScene = std::move(name);
    isLoading = true;
    HoldRoomTraffic(true);
    app.GetScenes().Load(followedScene);
}

void RelayService::OnNetworkPhase() {
    // `SetSceneSync` only sets a flag, so a scene that became due through it is noticed here,
    // before `Pump` handles more messages.
    HoldIfSceneIsDue();
    Pump();
    // Load the scene only after `Pump`, because a handler of `roomJoined` may leave the room again or call
    // `SetSceneSync`.
    if (IsSceneDue()) {
        BeginLoad(RoomScene());
    }
    // This also lifts a hold whose scene is no longer due, for example because a handler turned
    // scene sync off.
    HoldRoomTraffic(isLoading);
}

void RelayService::OnSendPhase() {
    // Write the states first, so that `Flush` takes them along in this frame.
    replicator->SendStates();
    Flush();
}

void RelayService::OnSceneLoaded() {
    // If another load is already under way, keep holding until that one ends too.
    isLoading = isLoading && app.GetScenes().IsLoading();
    HoldRoomTraffic(isLoading);
    if (IsInRoomScene()) {
        for (const ViewId id : Objects().Table().IdsInOrderOfCreation()) {
            // `Build` skips ids that are gone or already have a living copy, so going through the
            // whole table makes no duplicates.
            replicator->Build(id);
        }
    }
}

void RelayService::OnObjectCreated(ViewId id) {
    // An object that arrives during another scene stays in the table until `OnSceneLoaded` builds
    // it.
    if (IsInRoomScene()) {
        replicator->Build(id);
    }
}

void RelayService::HoldIfSceneIsDue() {
    if (IsSceneDue()) {
        HoldRoomTraffic(true);
    }
}

bool RelayService::IsSceneDue() const {
    if (!syncsScenes || isLoading) {
        return false;
    }
    const std::string scene = RoomScene();
    // Compares with the scene last followed, not the active one. If the room stays on A, a player
    // who went from A to the menu has nothing due; a change to B is due.
    return scene != followedScene && IsMatchScene(app.GetScenes(), scene);
}

bool RelayService::IsInRoomScene() const {
    const std::string active = app.GetScenes().ActiveName();
    // The objects of a match appear only in its scene, not in the menu. An App without scenes always shows them.
    return active.empty() || (active.starts_with(MatchScenePrefix) && (RoomScene().empty() || active == RoomScene()));
}

std::string RelayService::RoomScene() const {
    // Empty outside a room or without the property; `IsInRoomScene` then accepts any match scene.
    return InRoom() ? CurrentRoom()->properties.GetOr<std::string>(SceneKey, "") : "";
}

}  // namespace Online
