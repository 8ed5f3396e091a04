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

/// Answers the animator's footstep events with a ring on the water in which the soldier wades.
class WadingRings final : public Component {
public:
    Ref<ParticleSystem> rings;  ///< It emits none by itself.

    void OnCreate() override;
    void OnStart() override;

private:
    void DrawRing();

    Ref<World::WaterSurface> water;  ///< The map's, if it has any.
    Vec3 lastFootfall;
};

}  // namespace Kestrum::Morvask2::Player
