#pragma once

#include <string>
#include <vector>

#include "engine/audio/audio_clip.h"
#include "game/base/framework/singleton.h"

namespace Engine {
struct RaycastHit;
}

namespace Kestrum::Morvask2 {

/// The marks that bullets leave. They come from the scene's object pool, by name. A scene without a pool shows none.
struct BulletDecals : SingletonConfigAsset<BulletDecals> {
    // Indices into `staticDecals`.
    static constexpr int Vehicle = 0;
    static constexpr int Flesh = 1;

    struct DecalProperty {
        std::string name;
        std::string surfacePhysicMaterial;  ///< Matches materials whose name contains this text; empty matches none.
    };

    /// Leaves the mark for a kind of target, such as `Flesh`.
    void InstantiateStaticDecals(const RaycastHit& hit, int id) const;
    /// Leaves the marks for the material of the struck collider.
    void InstantiateDynamicDecals(const RaycastHit& hit) const;

    std::vector<DecalProperty> decalProperties;  ///< The first is for colliders without a material.
    std::vector<std::string> staticDecals;
};

/// Plays one of its sounds, on its entity's audio source, each time that a decal is placed.
class DecalSound final : public Component {
public:
    void OnEnable() override;

    std::vector<AudioClipRef> sounds;
};

}  // namespace Kestrum::Morvask2
