#pragma once

#include "engine/scene/entity.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Vehicle::Helicopter {

/// A wheel on its leg, which a helicopter takes into its hull in flight. Both poses are local.
struct FoldingLeg {
    Ref<Entity> leg;
    Pose standing;
    Pose folded;

    /// 0..1. In the end it is gone, as one can see into a hull.
    void Fold(float amount) const;
};

}  // namespace Kestrum::Morvask2::Vehicle::Helicopter
