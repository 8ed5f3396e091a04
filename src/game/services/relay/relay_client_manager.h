#pragma once

#include "engine/core/signal.h"
#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Networking {

/// The menu's connection to the relay, on the entity "Relay Client Manager". The room browser and the room panel stand
/// beside it on that entity, and wait through it: none of its waits outlasts the link.
class RelayClientManager final : public Component {
public:
    static constexpr double RetrySeconds = 3.5;  ///< After a TryConnect that has failed.

    /// A wait has failed, unless this client hung up itself.
    Signal<> linkLost;

    /// Tells the player if that region has no relay.
    static bool CheckRegion(int index);

    /// Whether the relay is connected as the signed-in user, in the chosen region.
    bool connectedMaster() const;
    /// Whether the last link ended at this client's own request.
    bool HasHungUp() const { return hungUp; }

    /// Connects with a fresh identity token, unless connected or under way. A connection of another user or in another
    /// region is replaced.
    void ConnectRelayNameServer();
    /// Connects if need be, and answers whether the relay then takes requests. It tells the player nothing.
    Task<bool> TryConnect();

    // These two raise `linkLost` when they fail.

    /// As TryConnect.
    Task<bool> ConnectAndReady();
    /// Connects if need be, and enters the lobby of co-operative rooms. Also false, without that signal, if a room is
    /// joined or the lobby left meanwhile.
    Task<bool> JoinLobby();

    void LeaveLobby();

    void OnCreate() override;

private:
    Task<> Connect();
    void ReportLostLink();

    Routine connecting;
    bool hungUp = false;
    bool wantsLobby = false;
};

}  // namespace Kestrum::Networking
