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

/// Keeps the rain's emitter above the camera and ahead of it, where its drops are seen. Drops end on the first roof or
/// ground below them, so a room stays dry while it rains outside its door.
class RainCloud final : public Component {
public:
    Ref<ParticleSystem> drops;
    Ref<ParticleSystem> splashes;  ///< The splashes where drops land. RainCloud emits each one.
    float height = 5;              ///< m above the camera
    float ahead = 9.5f;            ///< m

    void OnStart() override;
    void OnLateUpdate() override;

private:
    /// What rain falls on.
    struct Landing {
        float top = -Infinity;    ///< m, the height at which drops end
        bool holdsWater = false;  ///< Whether drops draw rings on it.
    };

    float SecondsToFall(Vec3 place, Vec3 velocity);
    /// Returns where drops land in the column of air at `place`. Each column is searched only once.
    const Landing& LandingAt(Vec3 place);

    void Splash(const Entity& eye);

    std::unordered_map<std::uint64_t, Landing> landings;
    Random random;
    float owedSplashes = 0;
};

}  // namespace Kestrum::Morvask2::World
