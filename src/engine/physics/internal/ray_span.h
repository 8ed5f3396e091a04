#pragma once

#include "engine/core/math.h"

namespace Engine {

/// The segment of a ray that lies inside a convex volume, narrowed one bounding plane at a time.
struct RaySpan {
    float enter = 0;
    float leave = Infinity;
    Vec3 entryNormal;  ///< Zero as long as the ray starts inside.

    bool IsEmpty() const { return enter > leave; }

    /// `height` is how far the ray's origin is above the plane, and `climb` how fast the ray gains height.
    void ClipToPlane(Vec3 normal, float height, float climb) {
        if (climb > 0) {
            leave = std::min(leave, -height / climb);
        } else if (climb < 0 && -height / climb >= enter) {
            enter = -height / climb;
            entryNormal = normal;
        } else if (climb == 0 && height > 0) {
            leave = -Infinity;
        }
    }

    void ClipToBox(const Ray& ray, Vec3 low, Vec3 high) {
        for (int axis = 0; axis < 3; ++axis) {
            Vec3 normal;
            normal[axis] = 1;
            ClipToPlane(normal, ray.origin[axis] - high[axis], ray.direction[axis]);
            ClipToPlane(-normal, low[axis] - ray.origin[axis], -ray.direction[axis]);
        }
    }
};

}  // namespace Engine
