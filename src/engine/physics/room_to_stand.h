/// Tells whether there is room to stand, and where the nearest place with room is. The caller gives the measures, in m.
#pragma once

#include "engine/physics/collider_shape.h"

namespace Engine {

/// Returns the space that a figure needs to stand, without its lowest part: it steps over whatever is no higher than
/// `step`.
inline RoundSolid RoomToStand(Vec3 feet, float radius, float height, float step) {
    return {feet + Axis::Up * (step + radius), feet + Axis::Up * (height - radius), radius};
}

inline constexpr int WaysAround = 16;

inline Vec3 WayAround(int number) {
    return AngleAxis(360.0f / WaysAround * static_cast<float>(number), Axis::Up) * Axis::Forward;
}

/// Tries places in all directions, the nearest first, until `take(direction, distance)` accepts one.
template <class Take>
void FindPlaceAround(float stride, float farthest, Take take) {
    for (float distance = stride; distance <= farthest; distance += stride) {
        for (int number = 0; number < WaysAround; ++number) {
            if (take(WayAround(number), distance)) {
                return;
            }
        }
    }
}

}  // namespace Engine
