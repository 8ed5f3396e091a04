#pragma once

#include <optional>

#include "engine/scene/component.h"
#include "game/match/soldier/player_records.h"
#include "online/replication/lateness.h"
#include "online/replication/network_view.h"

namespace Kestrum::Morvask2::Player {
class PlayerBehaviour;
}

namespace Kestrum::Morvask2::Network {

/// A soldier's state stream, and what a mirror makes of it.
///
///     int seat | int vehicle id | int weapon index | bool aim, hands, look solvers | bool aiming | int emote |
///     Vec3 local position | Vec3 movement since the last message | Quat local rotation
class RelayPlayerVariableView final : public Component, public Online::Streamed {
public:
    Ref<Player::PlayerBehaviour> playerBehaviour;

    /// Call this after a teleport. Otherwise mirrors would take the jump for a fast walk.
    void OnTeleported();
    /// On a mirror: whether a message of its owner has arrived yet.
    bool HasReceivedState() const { return weaponIndex.has_value(); }
    /// Returns how many seconds the last message took from the relay; 0 on the owner's copy.
    double Lag() const { return lag; }

    void OnStart() override;
    void OnUpdate() override;
    void WriteState(Online::StreamWriter& stream) override;
    void ReadState(Online::StreamReader& stream, const Online::MessageInfo& info) override;

private:
    Pose PoseAtSendTime() const;
    void SetGenericAnim(int index);
    void Approach(float share);

    std::optional<int> weaponIndex;  ///< Nothing until the first message.
    double lag = 0;
    Online::Lateness lateness;
    Vec3 m_StoredPosition;
    Pose lastFrame;  ///< On the owner's copy: his pose after the last frame.
    Pose networkPose;
    float glideTimeLeft = 0;          ///< s
    float extrapolationTimeLeft = 0;  ///< s
    Vec3 pace;                        ///< m/s, the last known velocity
    bool m_firstTake = true;
};

}  // namespace Kestrum::Morvask2::Network
