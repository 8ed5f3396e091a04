#include "online/replication/replicator.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/core/guard.h"
#include "engine/core/log.h"
#include "engine/scene/template.h"
#include "online/relay/plausible.h"
#include "online/relay/relay_client.h"

namespace Online {

using Engine::Entity;
using Engine::Ref;
namespace Log = Engine::Log;

namespace {

constexpr int RoundMilliseconds = 1000 / StreamRate;

/// The limits on a player's heavy calls. The rate is enough for all enemies that a master controls. The burst is for a
/// connection that delivers many calls at once after a stall.
constexpr double HeavyCallsPerSecond = 4;
constexpr double HeavyCallBurst = 24;

std::vector<Ref<NetworkView>> ViewsOf(const Entity& root) {
    return root.GetAllInChildren<NetworkView>(Engine::Inactive::Include);
}

}  // namespace

Replicator::Replicator(Engine::App& app, RelayClient& client) : app(app), client(client) {
    RoomObjects& objects = client.Objects();
    objects.removed.Add(this, &Replicator::OnRemoved);
    objects.called.Add(this, &Replicator::OnCalled);
    objects.ownershipRequested.Add(this, &Replicator::OnOwnershipRequested);
    objects.ownershipTransferred.Add(this, &Replicator::OnOwnershipTransferred);
    objects.controllersChanged.Add(this, &Replicator::OnControllersChanged);
    objects.stateReceived.Add(this, &Replicator::OnState);
    // In another room, the same actor numbers are other players.
    client.roomJoined.Add(this, [this] {
        heavyCalls.clear();
        beats.clear();
    });
}

Ref<NetworkView> Replicator::FindView(ViewId id) const {
    const auto view = views.find(id);
    return view != views.end() ? view->second : nullptr;
}

Ref<NetworkView> Replicator::StartedView(ViewId id) const {
    app.GetWorld().RunStarts();
    return FindView(id);
}

Ref<Entity> Replicator::Create(RelayProtocol::CreateObject creation) {
    const Engine::App::Scope scope(app);
    const auto* recipe = app.GetAssets().Find<Engine::Template>(creation.templatePath);
    if (!recipe) {
        Log::Error("There is no template \"{}\"", creation.templatePath);
        return nullptr;
    }
    if (!client.InRoom() || (creation.roomObject && !client.IsMaster())) {
        Log::Warning("\"{}\" was not created: it takes a room, and for a room object its master",
                     creation.templatePath);
        return nullptr;
    }
    // The room is told before any hook runs, because a hook may create further objects, which must follow this one.
    bool isInRoom = false;
    const auto tellRoom = [&](Entity& root) {
        creation.viewCount = static_cast<int>(ViewsOf(root).size());
        if (const NetworkObject* object = client.Objects().Create(creation)) {
            Attach(root, *object);
            isInRoom = true;
        } else {
            root.SetActive(false).Destroy();
        }
    };
    Entity& root =
        Instantiate(*recipe, {.position = creation.position, .rotation = creation.rotation, .prepare = tellRoom});
    if (!isInRoom) {
        Log::Error("\"{}\" could not be created with its {} views", creation.templatePath, creation.viewCount);
        return nullptr;
    }
    Announce(root, creation.data, {client.LocalPlayer(), client.ServerSeconds()});
    return root;
}

void Replicator::Build(ViewId id) {
    const NetworkObject* found = client.Objects().Table().Find(id);
    const auto copy = copies.find(id);
    if (!found || !client.InRoom() || (copy != copies.end() && copy->second.root)) {
        return;
    }
    const NetworkObject object = *found;  // a hook may destroy it
    const MessageInfo info{client.CurrentRoom()->FindPlayer(object.creator),
                           Engine::ToSeconds(std::chrono::milliseconds(object.creationTime))};
    const RelayProtocol::CreateObject& creation = object.creation;
    bool fits = false;
    const auto attach = [&](Entity& root) {
        fits = std::ssize(ViewsOf(root)) == creation.viewCount;
        if (fits) {
            Attach(root, object);
        } else {
            root.SetActive(false).Destroy();
        }
    };
    Ref<Entity> root;
    if (const auto* recipe = app.GetAssets().Find<Engine::Template>(creation.templatePath)) {
        root = Instantiate(
            *recipe, {.position = creation.position, .rotation = glm::normalize(creation.rotation), .prepare = attach});
    }
    if (fits) {
        Announce(*root, creation.data, info);
    } else {
        Log::Warning("Player {} created an object that matches no template of this build", object.creator);
    }
}

void Replicator::Attach(Entity& root, const NetworkObject& object) {
    ViewId id = object.creation.id;
    copies[id] = {root, object.creation.viewCount};
    for (const Ref<NetworkView>& view : ViewsOf(root)) {
        view->id = id++;
        view->replicator = this;
        view->creationData = object.creation.data;
        views[view->id] = view;
        RefreshControl(*view);
    }
    ObserveStreams(root, nullptr);
}

void Replicator::ObserveStreams(Entity& entity, NetworkView* nearestView) {
    if (const Ref<NetworkView> own = entity.Get<NetworkView>()) {
        nearestView = own.Get();
    }
    if (nearestView) {
        entity.ForEach<Streamed>([nearestView](Streamed& streamed) {
            nearestView->observed.push_back({dynamic_cast<Engine::Component&>(streamed), &streamed});
        });
    }
    for (Entity& child : entity.Children()) {
        ObserveStreams(child, nearestView);
    }
}

void Replicator::Announce(Entity& root, const RelayArray& data, const MessageInfo& info) {
    for (const Ref<Engine::Component>& component :
         root.GetAllInChildren<Engine::Component>(Engine::Inactive::Include)) {
        if (auto* listener = dynamic_cast<CreationListener*>(component.Get())) {
            Engine::Guarded([&] { listener->OnNetworkCreate(data, info); }, &typeid(*listener));
        }
    }
}

void Replicator::RefreshControl(NetworkView& view) const {
    const Ref<const Room> room = client.CurrentRoom();
    if (!room) {
        return;
    }
    const RoomObjects& objects = client.Objects();
    const PlayerRef controller = room->FindPlayer(objects.ControllerOf(view.id));
    view.mine = controller && controller->isLocal;
    if (controller != view.controller) {
        view.ForgetStates();
    }
    // When a player has left, his objects have no controller any more. Keep the old one until they are removed.
    if (controller) {
        view.controller = controller;
        view.owner = room->FindPlayer(objects.Table().OwnerOf(view.id));
    }
}

void Replicator::Destroy(ViewId view) {
    const NetworkObject* object = client.Objects().Table().Find(view);
    if (object && client.InRoom() && !client.Objects().Destroy(object->creation.id)) {
        Log::Warning("Only its controller, or the master if it is the room's, can destroy \"{}\"",
                     object->creation.templatePath);
    }
}

void Replicator::OnRemoved(ViewId id) {
    const auto removed = copies.extract(id);
    if (!removed) {
        return;
    }
    const Copy& copy = removed.mapped();
    for (ViewId viewId = id; viewId < id + copy.viewCount; ++viewId) {
        if (const Ref<NetworkView> view = FindView(viewId)) {
            view->replicator = nullptr;
        }
        views.erase(viewId);
    }
    if (copy.root) {
        copy.root->Destroy();
    }
}

void Replicator::OnCalled(const RelayProtocol::RemoteCall& call, const MessageInfo& info) {
    const Ref<NetworkView> view = IsPlausible(call.arguments) ? StartedView(call.view) : nullptr;
    if (view) {
        view->Run(call.name, {call.arguments, info, client.CurrentRoom()});
    }
}

bool Replicator::AllowsHeavyCall(const MessageInfo& info) {
    if (!info.sender || info.sender->isLocal) {
        return info.sender != nullptr;
    }
    // Count calls by the time at which they were sent, because those that waited for a scene to load arrive all at
    // once.
    const Engine::Duration sent = Engine::FromSeconds(info.sendTime);
    Engine::RateLimit& limit =
        heavyCalls.try_emplace(info.sender->actor, HeavyCallsPerSecond, HeavyCallBurst, sent).first->second;
    return limit.Spend(1, sent);
}

void Replicator::OnOwnershipRequested(ViewId id, const PlayerRef& requester) {
    if (const Ref<NetworkView> view = StartedView(id)) {
        view->ownershipRequested.Call(requester);
    }
}

void Replicator::OnOwnershipTransferred(ViewId id, const PlayerRef& previousOwner) {
    if (const Ref<NetworkView> view = FindView(id)) {
        RefreshControl(*view);
    }
    if (const Ref<NetworkView> view = StartedView(id)) {
        view->ownershipTransferred.Call(previousOwner);
    }
}

void Replicator::OnControllersChanged() {
    for (const auto& [id, view] : views) {
        if (view) {
            RefreshControl(*view);
        }
    }
}

void Replicator::OnState(const ViewState& state, const MessageInfo& info) {
    const MessageInfo written{info.sender, WrittenAt(state.round, info)};
    if (const Ref<NetworkView> view = StartedView(state.view)) {
        view->ReadStreams(state.bytes, written);
    }
}

/// Estimates when the sender wrote a round. The server's stamps tell only when rounds reached the server. With them
/// alone, uneven delays could make a vehicle seem twice as fast. So the estimate mostly follows the steady rate of
/// rounds.
double Replicator::WrittenAt(std::int64_t round, const MessageInfo& info) {
    constexpr double StampShare = 0.1;  // the weight of a new stamp in the estimate
    // If a stamp differs from the estimate by more than this (s), its sender has paused or lies about its rounds.
    constexpr double LargestDifference = 0.1;
    Beat& last = beats.try_emplace(info.sender->actor, round, info.sendTime).first->second;
    const bool isNewest = round > last.round;
    const double expected = last.time + (static_cast<double>(round) - static_cast<double>(last.round)) / StreamRate;
    const double written = std::clamp(isNewest ? std::lerp(expected, info.sendTime, StampShare) : expected,
                                      info.sendTime - LargestDifference, info.sendTime + LargestDifference);
    if (isNewest) {
        last = {round, written};
    }
    return written;
}

void Replicator::SendStates() {
    // Rounds begin at fixed moments of the server's clock. So all members send at the same time, and the server can
    // pass their states on in one packet.
    const std::int64_t round = client.ServerMilliseconds() / RoundMilliseconds;
    if (!client.InRoom() || std::exchange(lastRound, round) == round) {
        return;
    }
    roundAge = static_cast<float>(client.ServerSeconds() - static_cast<double>(round) / StreamRate);
    std::vector<Ref<NetworkView>> streaming;
    for (const auto& [id, view] : views) {
        if (view && view->mine && !view->observed.empty()) {
            streaming.push_back(view);
        }
    }
    std::vector<ViewState> states;
    for (const Ref<NetworkView>& view : streaming) {
        if (std::optional<std::string> state = view->WriteStreams()) {
            states.push_back({view->id, std::move(*state)});
        }
    }
    client.Objects().SendStates(states);
}

}  // namespace Online
