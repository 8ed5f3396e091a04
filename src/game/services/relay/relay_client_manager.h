#pragma once

#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::GameManagement {
class MainManager;
}

namespace Kestrum::Networking {

/// The menu's connection to the relay, on the entity "Relay Client Manager". The room browser and the room panel stand
/// beside it on that entity, and wait through it: none of its waits outlasts the link.
class RelayClientManager final : public Component {
public:
    Ref<Morvask2::GameManagement::MainManager> mainManager;

    /// Whether the relay is connected as the signed-in user, in the chosen region.
    bool connectedMaster() const;
    /// Whether the last link ended at this client's own request.
    bool HasHungUp() const { return hungUp; }

    /// Connects with a fresh identity token, unless connected or under way. A connection of another user or in another
    /// region is replaced.
    void ConnectRelayNameServer();
    /// Connects if need be, and answers whether the relay then takes requests. It tells the player nothing.
    Task<bool> TryConnect();

    // These two open the menu's network-problem notice when they fail, unless this client hung up itself.

    /// As TryConnect.
    Task<bool> ConnectAndReady();
    /// Connects if need be, and enters the lobby of co-operative rooms. Also false, without a notice, if a room is
    /// joined meanwhile.
    Task<bool> JoinLobby();

    void OnCreate() override;

private:
    Task<> Connect();
    void ReportLostLink();

    Routine connecting;
    bool hungUp = false;
};

}  // namespace Kestrum::Networking
