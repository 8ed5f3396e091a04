#pragma once

#include <cstdint>
#include <map>

#include "engine/core/rate_limit.h"
#include "engine/scene/app.h"
#include "online/relay/room_objects.h"
#include "online/replication/network_view.h"

namespace Online {

/// Keeps one tree of entities for each of the room's objects, and carries calls and streams to and from their views.
/// The game goes through RelayService and NetworkView.
class Replicator final : public Engine::Object {
public:
    Replicator(Engine::App& app, RelayClient& client);

    RelayClient& Client() const { return client; }
    Engine::Ref<NetworkView> FindView(ViewId id) const;

    Engine::Ref<Engine::Entity> Create(RelayProtocol::CreateObject creation);
    /// Destroys the object that has this view.
    void Destroy(ViewId view);
    /// Builds another player's object, unless it has entities already.
    void Build(ViewId id);
    /// Counts a heavy call, and returns whether it may run. The local player's own calls always may.
    bool AllowsHeavyCall(const MessageInfo& info);
    /// Sends the streams if a round is due.
    void SendStates();
    float RoundAge() const { return roundAge; }

private:
    struct Copy {
        Engine::Ref<Engine::Entity> root;
        int viewCount = 0;
    };
    /// The newest round that one sender has written, and when.
    struct Beat {
        std::int64_t round = 0;
        double time = 0;  ///< s on the server's clock
    };

    void Attach(Engine::Entity& root, const NetworkObject& object);
    void Announce(Engine::Entity& root, const RelayArray& data, const MessageInfo& info);
    void RefreshControl(NetworkView& view) const;
    /// Returns the view. If it was built in this frame, starts it first, so that it can take messages.
    Engine::Ref<NetworkView> StartedView(ViewId id) const;
    static void ObserveStreams(Engine::Entity& entity, NetworkView* nearestView);

    void OnRemoved(ViewId id);
    void OnCalled(const RelayProtocol::RemoteCall& call, const MessageInfo& info);
    void OnOwnershipRequested(ViewId id, const PlayerRef& requester);
    void OnOwnershipTransferred(ViewId id, const PlayerRef& previousOwner);
    void OnControllersChanged();
    void OnState(const ViewState& state, const MessageInfo& info);
    double WrittenAt(std::int64_t round, const MessageInfo& info);

    Engine::App& app;
    RelayClient& client;
    std::map<ViewId, Copy> copies;
    std::map<ViewId, Engine::Ref<NetworkView>> views;
    std::map<int, Engine::RateLimit> heavyCalls;  ///< by the caller's actor number; timed by the server's clock
    std::map<int, Beat> beats;                    ///< by the sender's actor number
    std::int64_t lastRound = 0;
    float roundAge = 0;  ///< how late the last round was sent (s)
};

}  // namespace Online
