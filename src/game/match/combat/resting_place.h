#pragma once

#include "engine/scene/entity.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2 {

/// Onto the face or onto the back.
enum class FallWay { Forward, Backward };

/// Where and how a falling body comes to lie.
struct RestingPlace {
    Pose pose;  ///< The figure's pose. Its up axis is perpendicular to the ground on which the body lies.
    FallWay way = FallWay::Forward;
};

/// Finds where a falling body can lie, clear of walls, on level ground, a slope or stairs. The best place needs the
/// least turn and shift from where the falling animation would leave the body. `onlyThatWay` is for figures that have
/// only the animation for the `wanted` direction.
RestingPlace FindRestingPlace(const Pose& standing, FallWay wanted, bool onlyThatWay);

/// Moves a falling figure to its resting place while its clip plays.
void LayDown(Entity& figure, const Pose& place);

}  // namespace Kestrum::Morvask2
