#pragma once

#include "engine/scene/entity.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::GameManagement {

/// A box in which soldiers appear. Its entity's position is the middle, and its local scale the size. Keep it
/// unrotated.
class SpawnPoint final : public Component {
public:
    static constexpr float BASE_VERTICAL_THRESHOLD = 0.01f;  ///< m above the ground

    float groundSnapLimit = 1.5f;  ///< How far above and below the entity the ground may be (m).

    /// Returns a random point on the ground, clear of scenery and vehicles. It lies in the box, or near it if the box
    /// seems to be full.
    Vec3 GetSpawnPosition() const;
    /// Returns a free point in one of the four corners. In a box of 4 x 3 m, soldiers in different corners do not
    /// touch.
    Vec3 GetSpawnPosition(int corner) const;

private:
    struct Part {
        Vec2 centre{0, 0};  ///< -1..1 from edge to edge of the box; `reach` has the same unit
        float reach = 1;
    };

    Vec3 PickPosition(Part part) const;
    Vec3 GetPositionInsideShape(const Part& part) const;
    Vec3 SnapPositionToGround(Vec3 point) const;
};

}  // namespace Kestrum::Morvask2::GameManagement
