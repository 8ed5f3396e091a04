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

    /// Returns the lookup on the scene's "GameController", and creates it if need be.
    static CoverLookup& OfScene(LayerMask coverMask);
    /// Returns up to twelve points of the navigation mesh around a cover.
    static std::vector<Vec3> GetSpots(const Collider& cover);

    /// Returns the nearest spot at which a cover shields the enemy from the threat, and which the enemy can reach
    /// without running past the threat. Leaves out the cover that the enemy chose last, and spots near those of other
    /// enemies.
    std::optional<Choice> GetBestCoverSpot(const StateController& enemy) const;

    /// Whether the cover that the enemy has chosen still shields it from the threat.
    bool IsSpotStillGood(const StateController& enemy) const;

    void Enrol(StateController& enemy);
    /// All enrolled enemies. References to enemies destroyed since the last enrolment are empty.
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
