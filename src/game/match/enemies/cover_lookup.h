#pragma once

#include <optional>
#include <vector>

#include "engine/scene/entity.h"
#include "game/base/framework/engine.h"

namespace Engine {
class Collider;
}

namespace Kestrum::Morvask2::EnemyAI {

class StateController;

/// The places of a scene where an enemy can take cover, and who has taken which.
class CoverLookup final : public Component {
public:
    struct Choice {
        int cover = 0;
        Vec3 spot;
    };

    /// The one on the scene's "GameController", added and filled if need be.
    static CoverLookup& OfScene(LayerMask coverMask);
    /// Up to twelve points of the navigation mesh around a cover.
    static std::vector<Vec3> GetSpots(const Collider& cover);

    /// The spot nearest to an enemy that its own cover shields from the attended point, and that the enemy can reach
    /// without running past that point. The cover that it chose last is left out, and so are spots near that of
    /// another enrolled enemy.
    std::optional<Choice> GetBestCoverSpot(const StateController& enemy) const;

    /// Whether the enemy's own spot belongs to a cover that still shields it from the attended point.
    bool IsSpotStillGood(const StateController& enemy) const;

    void Enrol(StateController& enemy);
    /// Those that have gone since the last one enrolled are empty.
    const std::vector<Ref<StateController>>& Enrolled() const { return enemies; }

private:
    struct Cover {
        Ref<Collider> collider;
        std::vector<Vec3> spots;
    };

    void Setup(LayerMask coverMask);
    bool IsNearOtherSpot(const StateController& asker, Vec3 spot) const;

    std::vector<Cover> covers;
    std::vector<Ref<StateController>> enemies;
};

}  // namespace Kestrum::Morvask2::EnemyAI
