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

    /// Builds the Template asset of that path here and for every other member, present and future. The object needs a
    /// NetworkView, belongs to the local player and leaves with him. Its OnCreate, OnEnable and OnNetworkCreate hooks
    /// have run when this returns. Empty outside a room.
    Engine::Ref<Engine::Entity> CreateObject(std::string_view templatePath, Engine::Vec3 position,
                                             Engine::Quat rotation, RelayArray data = {});
    /// Like `CreateObject`, but the object belongs to the room and stays when its creator leaves. Empty unless the
    /// local player is the master.
    Engine::Ref<Engine::Entity> CreateRoomObject(std::string_view templatePath, Engine::Vec3 position,
                                                 Engine::Quat rotation, RelayArray data = {});
    /// Empty for an unknown id.
    Engine::Ref<NetworkView> FindView(ViewId id) const;
    /// For `Streamed::WriteState`: how long ago the present round was due (s). The other copies assume that the values
    /// were written when it was due.
    float RoundAge() const;

    /// While this is on, the client loads the room's scene on joining and whenever it changes. Off at first.
    void SetSceneSync(bool on) { syncsScenes = on; }
    /// Loads a match scene. If the local player is the master, it becomes the room's scene, which the others load too.
    /// The room's messages wait until the scene has loaded. `Scenes::Load` affects this player alone.
    void LoadRoomScene(std::string_view name);

private:
    void OnNetworkPhase();
    void OnSendPhase();
    void OnSceneLoaded();
    void OnObjectCreated(ViewId id);
    /// Holds the room's traffic from the present message on, if there is a scene to load.
    void HoldIfSceneIsDue();
    bool IsSceneDue() const;
    bool IsInRoomScene() const;
    std::string RoomScene() const;
    void BeginLoad(std::string name);

    Engine::App& app;
    std::unique_ptr<Replicator> replicator;
    bool syncsScenes = false;
    bool isLoading = false;
    std::string followedScene;  ///< the scene last loaded for this room; a player who leaves it is not sent back
};

/// The current App's relay service.
RelayService& Relay();

}  // namespace Online
