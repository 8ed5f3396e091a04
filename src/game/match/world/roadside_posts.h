#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "engine/render/mesh_renderer.h"
#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Engine {
class RigidBody;
}

namespace Kestrum::Morvask2::World {

/// Posts that stop no vehicle: they fall before it, and stand again once it has left and nobody is there to see it.
/// Each player's game does so by itself. It is on the entity that draws them.
class RoadsidePosts final : public Component {
public:
    explicit RoadsidePosts(const CopyClusters& standing);

    /// Fells the posts that a hull touches, away from it and in the direction in which it goes, if it does. Answers
    /// where the last of them stood.
    std::optional<Vec3> RunOver(const RigidBody& hull, Vec3 velocity);

    void OnStart() override;
    void OnUpdate() override;

private:
    struct Fallen {
        CopyCluster::Placed* post;
        Mat4 standing;
        Vec3 axis;
        double since;   ///< game time
        float seconds;  ///< that it takes to fall
    };

    /// It falls the way that it is pushed, before a hull of that speed.
    void Fell(CopyCluster& cluster, CopyCluster::Placed& post, Vec3 push, float speed);

    std::shared_ptr<std::vector<CopyCluster>> clusters;
    std::vector<Fallen> fallen;
};

}  // namespace Kestrum::Morvask2::World
