#pragma once

#include <optional>

#include "game/base/framework/engine.h"
#include "online/replication/lateness.h"
#include "online/replication/network_view.h"

namespace Kestrum::Morvask2::Enemy {
class EnemyBehaviour;
}

namespace Kestrum::Morvask2::Network {

/// An enemy's state stream. A mirror walks by itself to the owner's destination, and is drawn gently to where the
/// owner has it.
///
///     Vec3 position, Vec3 attended point, Vec3 destination, float hit points, int state, int target's view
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
    float age = 0;           ///< s for which the owner's has gone on since then
    Vec3 guess;              ///< m by which it has
    float straySeconds = 0;  ///< for which the mirror has not come near its owner's
};

}  // namespace Kestrum::Morvask2::Network
