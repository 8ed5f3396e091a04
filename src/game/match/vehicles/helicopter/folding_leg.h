#pragma once

#include "engine/scene/entity.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Vehicle::Helicopter {

/// A wheel on its leg, which a helicopter retracts in flight. Both poses are local.
struct FoldingLeg {
    Ref<Entity> leg;
    Pose standing;
    Pose folded;

    /// `amount` is 0..1. At 1 the leg is hidden, as players can see into the hull.
    void Fold(float amount) const;
};

}  // namespace Kestrum::Morvask2::Vehicle::Helicopter
