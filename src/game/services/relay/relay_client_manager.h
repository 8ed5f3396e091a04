#pragma once

#include "engine/core/signal.h"
#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Networking {

/// The menu's connection to the relay, on the entity "Relay Client Manager". The room browser and the room panel are on
/// the same entity. Functions that wait for the relay return when the connection ends.
class RelayClientManager final : public Component {
public:
    static constexpr double RetrySeconds = 3.5;  ///< The wait after a failed TryConnect.

    /// ConnectAndReady or JoinLobby has failed for lack of a connection. Not raised if this client has ended it itself.
    Signal<> linkLost;

    /// Whether the region has a relay. If not, tells the player so.
    static bool CheckRegion(int index);

    /// Whether the relay is connected as the signed-in user, in the chosen region.
    bool connectedMaster() const;
    /// Whether this client has ended the last connection itself.
    bool HasHungUp() const { return hungUp; }

    /// Connects with a new identity token, unless already connected or connecting. Replaces the connection of another
    /// user or region.
    void ConnectRelayNameServer();
    /// Connects if necessary. Returns whether the relay is then ready for requests. Does not tell the player about a
    /// failure.
    Task<bool> TryConnect();

    // The next two raise `linkLost` if they fail.

    /// Calls TryConnect.
    Task<bool> ConnectAndReady();
    /// Connects if necessary and enters the lobby of co-operative rooms. Returns false without raising `linkLost` if
    /// the player joins a room or leaves the lobby meanwhile.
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
