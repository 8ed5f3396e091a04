#pragma once

#include "engine/core/math.h"
#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Engine {
class ParticleSystem;
}

namespace Kestrum::Morvask2::World {
class WaterSurface;
}

namespace Kestrum::Morvask2::Player {

/// Draws a ring on the water for each footstep of a soldier who wades.
class WadingRings final : public Component {
public:
    Ref<ParticleSystem> rings;  ///< Emits a ring only when this component tells it to.

    void OnCreate() override;
    void OnStart() override;

private:
    void DrawRing();

    Ref<World::WaterSurface> water;  ///< Empty on a map without water.
    Vec3 lastFootfall;
};

}  // namespace Kestrum::Morvask2::Player
