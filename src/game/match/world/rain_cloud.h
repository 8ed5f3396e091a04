#pragma once

#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::World {

/// Keeps an emitter of rain above the camera and ahead of it, where its drops are seen.
class RainCloud final : public Component {
public:
    float height = 5;    ///< m above the camera
    float ahead = 9.5f;  ///< m
    /// m, under a roof. Drops hit nothing, so they are kept out of the room and still seen through its door.
    float aheadInShelter = 16;

    void OnLateUpdate() override;
};

}  // namespace Kestrum::Morvask2::World
