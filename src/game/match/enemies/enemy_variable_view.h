#pragma once

#include <optional>

#include "game/base/framework/engine.h"
#include "online/replication/lateness.h"
#include "online/replication/network_view.h"

namespace Kestrum::Morvask2::Enemy {
class EnemyBehaviour;
}

namespace Kestrum::Morvask2::Network {

/// An enemy's state stream. A mirror walks by itself to the same destination, and is gently pulled to where the
/// enemy is on the owner's client.
///
///     Vec3 position, Vec3 point of interest, Vec3 destination, float hit points, int state, int target's view
class EnemyVariableView final : public Component, public Online::Streamed {
public:
    void WriteState(Online::StreamWriter& stream) override;
    void ReadState(Online::StreamReader& stream, const Online::MessageInfo& info) override;
    void OnUpdate() override;
    void OnFixedUpdate() override;

    Ref<Enemy::EnemyBehaviour> enemy;

private:
    struct Report {
        Vec3 position;
        std::optional<Vec3> personalTarget;
        Vec3 destination;
        float hp = 0;
        int stateIndex = 0;
        int targetIndex = -1;
    };

    std::optional<Report> received;
    Online::Lateness lateness;
    float age = 0;           ///< how long ago the enemy was at the received position (s)
    Vec3 extrapolation;      ///< how far the enemy has probably moved since `received` (m)
    float straySeconds = 0;  ///< how long the mirror has been too far from the enemy's position
};

}  // namespace Kestrum::Morvask2::Network
