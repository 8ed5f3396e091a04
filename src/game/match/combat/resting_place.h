#pragma once

#include "engine/scene/entity.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2 {

/// Onto the face or onto the back.
enum class FallWay { Forward, Backward };

/// Where and how the body of somebody who falls comes to lie.
struct RestingPlace {
    Pose pose;  ///< The figure's origin between its soles. Its clips lie on the plane across its up direction.
    FallWay way = FallWay::Forward;
};

/// The clips of a fall are made for open, level ground. This finds the least turn and shift from there with which the
/// body lies along the ground, be it a slope or stairs, and in no wall. A figure that can only fall one way says so.
RestingPlace FindRestingPlace(const Pose& standing, FallWay wanted, bool onlyThatWay);

/// Brings a falling figure there while it falls.
void LayDown(Entity& figure, const Pose& place);

}  // namespace Kestrum::Morvask2
