#pragma once

#include "engine/core/math.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Player {

/// Where the camera over a soldier's shoulder finds room. It steps to his side and from there straight back, so that
/// he never looks at a wall which he is not before. The nearer it has to come, the closer it keeps to his head: he
/// stays whole in the picture, and off the crosshair.
///
/// Places are given from the pivot, in its axes.
class ShoulderView {
public:
    /// At the best place at once. `rest` is the one in the open.
    void Settle(const Pose& pivot, Vec3 rest);
    /// Nearer to it than before.
    void Follow(const Pose& pivot, Vec3 rest, float seconds);

    Vec3 Place() const { return place; }
    /// 0..1: how far the camera has gone over to the soldier's own eyes, as there is no room behind him.
    float Inside() const { return inside; }

private:
    Vec3 place;
    float inside = 0;
    float crampedSeconds = 0;  ///< until it counts as roomy
};

}  // namespace Kestrum::Morvask2::Player
