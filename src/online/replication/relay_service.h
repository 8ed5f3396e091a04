#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "engine/core/math.h"
#include "engine/scene/entity.h"
#include "online/relay/relay_client.h"
#include "online/replication/network_view.h"

namespace Online {

/// The App's relay client, pumped every frame, with networked objects and synchronised scenes on top.
///
/// It goes over UDP unless it is given another network before its first use:
/// `app.Provide<RelayService>(app, std::make_unique<SimulatedDatagramNetwork>(network, "wolf"))`.
class RelayService final : public RelayClient {
public:
    explicit RelayService(Engine::App& app);
    RelayService(Engine::App& app, std::unique_ptr<DatagramNetwork> network);
    ~RelayService() override;

    /// Builds the Template asset of that path here and on every member, present and future. It needs a NetworkView, is
    /// the local player's and leaves with that player. Its OnCreate, OnEnable and OnNetworkCreate hooks have run when
    /// this returns. Empty outside a room.
    Engine::Ref<Engine::Entity> CreateObject(std::string_view templatePath, Engine::Vec3 position,
                                             Engine::Quat rotation, RelayArray data = {});
    /// The same for an object that belongs to the room and outlives its creator. Empty except on the master.
    Engine::Ref<Engine::Entity> CreateRoomObject(std::string_view templatePath, Engine::Vec3 position,
                                                 Engine::Quat rotation, RelayArray data = {});
    /// Empty for an unknown id.
    Engine::Ref<NetworkView> FindView(ViewId id) const;
    /// For `Streamed::WriteState`: s since the beat of the round that is being written. The frame that sends a round is
    /// late by up to its own length, now more and now less, but the other copies take it to be written on the beat.
    float RoundAge() const;

    /// While it is on, this client loads the room's scene when it is set or changed, and on joining. It starts off.
    void SetSceneSync(bool on) { syncsScenes = on; }
    /// Loads a match scene; on the master it also becomes the room's scene. The room's traffic waits until the scene's
    /// objects have woken. A plain `Scenes::Load` is never passed on.
    void LoadRoomScene(std::string_view name);

private:
    void OnNetworkPhase();
    void OnSendPhase();
    void OnSceneLoaded();
    void OnObjectCreated(ViewId id);
    /// Holds the room's traffic from this very message on if there is a scene to follow.
    void HoldIfSceneIsDue();
    bool IsSceneDue() const;
    bool IsInRoomScene() const;
    std::string RoomScene() const;
    void BeginLoad(std::string name);

    Engine::App& app;
    std::unique_ptr<Replicator> replicator;
    bool syncsScenes = false;
    bool isLoading = false;
    std::string followedScene;  ///< the last that was loaded for this room, so that leaving it does not load it again
};

/// The current App's relay service.
RelayService& Relay();

}  // namespace Online
