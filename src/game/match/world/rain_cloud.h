#pragma once

#include <unordered_map>

#include "engine/core/math.h"
#include "engine/core/random.h"
#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Engine {
class ParticleSystem;
}

namespace Kestrum::Morvask2::World {

/// Keeps an emitter of rain above the camera and ahead of it, where its drops are seen. They end on what they fall on,
/// so that it stays dry under a roof and rains beyond its door.
class RainCloud final : public Component {
public:
    Ref<ParticleSystem> drops;
    Ref<ParticleSystem> splashes;  ///< Where drops land. It emits none by itself.
    float height = 5;              ///< m above the camera
    float ahead = 9.5f;            ///< m

    void OnStart() override;
    void OnLateUpdate() override;

private:
    /// What rain falls on.
    struct Landing {
        float top = -Infinity;    ///< m, of the highest thing that stands there
        bool holdsWater = false;  ///< Whether drops draw rings on it.
    };

    float SecondsToFall(Vec3 place, Vec3 velocity);
    /// Each column of air is asked about once.
    const Landing& LandingAt(Vec3 place);

    void Splash(const Entity& eye);

    std::unordered_map<std::uint64_t, Landing> landings;
    Random random;
    float owedSplashes = 0;
};

}  // namespace Kestrum::Morvask2::World
