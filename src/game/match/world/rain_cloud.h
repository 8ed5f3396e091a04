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
    float SecondsToFall(Vec3 place, Vec3 velocity);
    /// m, of the highest thing that stands there. Each column of air is asked about once.
    float TopAt(Vec3 place);

    void Splash(const Entity& eye);

    std::unordered_map<std::uint64_t, float> tops;
    Random random;
    float owedSplashes = 0;
};

}  // namespace Kestrum::Morvask2::World
