#pragma once

#include "engine/core/math.h"
#include "engine/scene/component.h"
#include "engine/scene/entity.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::World {

/// A level, rectangular stretch of water. Its entity is the corner from which it reaches along +x and +z.
class WaterSurface final : public Component {
public:
    explicit WaterSurface(Vec2 size) : size(size) {}

    /// Returns how many metres a place is below the surface: negative above it, -infinity beside it.
    float DepthOf(Vec3 place) const {
        const Vec3 local = GetEntity().InverseTransformPoint(place);
        const bool isBeside = local.x < 0 || local.z < 0 || local.x > size.x || local.z > size.y;
        return isBeside ? -Infinity : -local.y;
    }

    /// Whether a soldier who gets out on that ground would drown, with a margin for slopes.
    bool IsTooDeep(Vec3 ground) const {
        constexpr float Wading = 1.4f;  // m
        return DepthOf(ground) > Wading;
    }

private:
    Vec2 size;  ///< m
};

}  // namespace Kestrum::Morvask2::World
