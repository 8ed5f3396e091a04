#pragma once

#include "engine/core/math.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Player {

/// Finds room for the camera behind a soldier's shoulder: first to his side, and from there straight back. So no wall
/// is between the camera and the soldier's side. The less room there is behind him, the closer the camera keeps to his
/// head, so that all of him is in the picture and the crosshair stays free.
///
/// Places are relative to the pivot, in its axes.
class ShoulderView {
public:
    /// Moves to the best place at once. `rest` is the camera's place when nothing is in its way.
    void Settle(const Pose& pivot, Vec3 rest);
    /// Moves a frame's step towards the best place.
    void Follow(const Pose& pivot, Vec3 rest, float seconds);

    Vec3 Place() const { return place; }
    /// 0..1: how far the view has changed to the soldier's own eyes, because there is no room behind him.
    float Inside() const { return inside; }

private:
    Vec3 place;
    float inside = 0;
    float crampedSeconds = 0;  ///< how much longer the place counts as cramped
};

}  // namespace Kestrum::Morvask2::Player
