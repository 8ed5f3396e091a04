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

/// Posts that stop no vehicle. They fall when one touches them, and stand up again once it has left and the camera is
/// far away. Each client does this for itself. The component is on the entity that draws the posts.
class RoadsidePosts final : public Component {
public:
    explicit RoadsidePosts(const CopyClusters& standing);

    /// Fells the posts that a hull touches, away from it and in its direction of travel. Returns where the last of them
    /// stood.
    std::optional<Vec3> RunOver(const RigidBody& hull, Vec3 velocity);

    void OnStart() override;
    void OnUpdate() override;

private:
    struct Fallen {
        CopyCluster::Placed* post;
        Mat4 standing;
        Vec3 axis;
        double since;   ///< game time
        float seconds;  ///< how long the fall takes
    };

    /// Lets a post fall in the direction of `push`, the sooner the faster the hull is.
    void Fell(CopyCluster& cluster, CopyCluster::Placed& post, Vec3 push, float speed);

    std::shared_ptr<std::vector<CopyCluster>> clusters;
    std::vector<Fallen> fallen;
};

}  // namespace Kestrum::Morvask2::World
