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
///     Vec3 local position | Vec3 the way since the last round | Quat local rotation
class RelayPlayerVariableView final : public Component, public Online::Streamed {
public:
    Ref<Player::PlayerBehaviour> playerBehaviour;

    /// Keeps a jump from being taken for a walk.
    void OnTeleported();
    /// On a mirror: whether its owner has told of it yet.
    bool IsHeard() const { return weaponIndex.has_value(); }
    /// s for which the last message was under way from the relay; 0 on the owner's copy.
    double Lag() const { return lag; }

    void OnStart() override;
    void OnUpdate() override;
    void WriteState(Online::StreamWriter& stream) override;
    void ReadState(Online::StreamReader& stream, const Online::MessageInfo& info) override;

private:
    Pose PoseOnBeat() const;
    void SetGenericAnim(int index);
    void Approach(float share);

    std::optional<int> weaponIndex;  ///< Nothing until the first message.
    double lag = 0;
    Online::Lateness lateness;
    Vec3 m_StoredPosition;
    Pose lastFrame;  ///< On the owner's copy: where the last frame left him.
    Pose networkPose;
    float glideTimeLeft = 0;  ///< s
    float guessTimeLeft = 0;  ///< s
    Vec3 pace;                ///< m/s, at which he last went
    bool m_firstTake = true;
};

}  // namespace Kestrum::Morvask2::Network
