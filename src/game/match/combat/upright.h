#pragma once

#include "engine/scene/entity.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2 {

/// On creation, turns its entity's +z upwards, at whatever angle the effect was placed.
class Upright final : public Component {
public:
    void OnCreate() override {
        GetEntity().SetPose(GetEntity().Position() + Axis::Up * lift, LookRotation(Axis::Up, Axis::Forward));
    }

    float lift = 0;  ///< m
};

}  // namespace Kestrum::Morvask2
