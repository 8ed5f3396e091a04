#pragma once

#include <memory>
#include <vector>

#include "engine/scene/template.h"
#include "game/base/framework/singleton.h"

namespace Engine {
class Texture;
}

namespace Kestrum {

/// The effects of vehicles.
struct ParticleAssetManager : SingletonConfigAsset<ParticleAssetManager> {
    Template expolision_0;
    Template flame_0;
    Template exhaust_0;
    Template exhaustBurst_0;
    Template blackSmoke_0;
    Template dustEmitter_0;
    Template sprayEmitter_0;
    Template rotorDust;
    Template rotorSpray;
    std::shared_ptr<const Texture> ScrapTexture;  ///< Covers a wreck.
};

/// The effects of weapons.
struct ParticleVariable : SingletonConfigAsset<ParticleVariable> {
    std::vector<Template> bulletImpacts;
    std::vector<Template> expolisions;
};

/// Destroys its entity after a delay.
class DestroyDelayed final : public Component {
public:
    void SetAndDestroy(float seconds) { GetEntity().DestroyAfter(seconds); }
};

}  // namespace Kestrum
