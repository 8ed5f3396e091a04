/// Is there room to stand here, and if not, where is the nearest place that has it? Everybody who asks brings his own
/// measures, in m.
#pragma once

#include "engine/physics/collider_shape.h"

namespace Engine {

/// What a figure takes up whose feet are there. It steps over whatever is no higher than `step`.
inline RoundSolid RoomToStand(Vec3 feet, float radius, float height, float step) {
    return {feet + Axis::Up * (step + radius), feet + Axis::Up * (height - radius), radius};
}

inline constexpr int WaysAround = 16;

inline Vec3 WayAround(int number) {
    return AngleAxis(360.0f / WaysAround * static_cast<float>(number), Axis::Up) * Axis::Forward;
}

/// Has the places around tried, the nearest first, until `take` accepts one. It is given the way there and how far it
/// is.
template <class Take>
void TakePlaceAround(float stride, float farthest, Take take) {
    for (float distance = stride; distance <= farthest; distance += stride) {
        for (int number = 0; number < WaysAround; ++number) {
            if (take(WayAround(number), distance)) {
                return;
            }
        }
    }
}

}  // namespace Engine
