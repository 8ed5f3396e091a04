#pragma once

#include "engine/scene/component.h"
#include "game/framework/engine.h"

namespace Kestrum::Morvask2::World {

/// Keeps an emitter of rain above the camera and ahead of it, where its drops are seen.
class RainCloud final : public Component {
public:
    float height = 5;  ///< m above the camera
    float ahead = 7;   ///< m

    void OnLateUpdate() override;
};

}  // namespace Kestrum::Morvask2::World
