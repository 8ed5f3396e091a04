#pragma once

#include <string>
#include <vector>

#include "engine/audio/audio_clip.h"
#include "game/base/framework/singleton.h"

namespace Engine {
struct RaycastHit;
}

namespace Kestrum::Morvask2 {

/// What a bullet leaves where it strikes. The marks come from the scene's pool, by name; without a pool there are none.
struct BulletDecals : SingletonConfigAsset<BulletDecals> {
    // The static decals.
    static constexpr int Vehicle = 0;
    static constexpr int Flesh = 1;

    struct DecalProperty {
        std::string name;
        std::string surfacePhysicMaterial;  ///< Matches every material whose name contains it; empty matches none.
    };

    /// The mark for a kind of target.
    void InstantiateStaticDecals(const RaycastHit& hit, int id) const;
    /// The marks for the material of the struck collider.
    void InstantiateDynamicDecals(const RaycastHit& hit) const;

    std::vector<DecalProperty> decalProperties;  ///< The first serves colliders without a material.
    std::vector<std::string> staticDecals;
};

/// Plays one of its sounds, on its entity's audio source, each time that a decal is placed.
class DecalSound final : public Component {
public:
    void OnEnable() override;

    std::vector<AudioClipRef> sounds;
};

}  // namespace Kestrum::Morvask2
