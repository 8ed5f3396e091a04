#pragma once

#include "engine/scene/entity.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::GameManagement {

/// A box in which soldiers appear: its entity's position and local scale. Keep it unrotated.
class SpawnPoint final : public Component {
public:
    static constexpr float BASE_VERTICAL_THRESHOLD = 0.01f;  ///< m above the ground

    float groundSnapLimit = 1.5f;  ///< m above and below the box's height within which ground is found

    /// A random point of the box, set down on the ground. One on which scenery or a vehicle stands is drawn again.
    Vec3 GetSpawnPosition() const;
    /// The same in one of its four corners. In a box of 4 x 3 m, soldiers in different corners do not touch.
    Vec3 GetSpawnPosition(int corner) const;

private:
    struct Part {
        Vec2 centre{0, 0};  ///< -1..1, like the next, for the box's whole spread
        float reach = 1;
    };

    Vec3 DrawPosition(Part part) const;
    Vec3 GetPositionInsideShape(const Part& part) const;
    Vec3 SnapPositionToGround(Vec3 point) const;
};

}  // namespace Kestrum::Morvask2::GameManagement
