#pragma once

#include <string>
#include <vector>

#include "engine/audio/audio_source.h"
#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Player::Audio {

/// One kind of ground, and its sounds.
struct TextureType {
    std::vector<std::string> surfaces;  ///< Names of terrain layers' textures and of physics materials.
    std::vector<AudioClipRef> footstepSounds;
};

struct FootstepData {
    /// The first entry is for surfaces without a name, and the second for surfaces that no entry lists.
    std::vector<TextureType> textureTypes;
};

/// Plays the sound of the ground below for the animator's footstep events.
class FootstepSounds final : public Component {
public:
    Ref<AudioSource> audioSource;
    FootstepData footsetpData;

    void OnCreate() override;

private:
    void PlayFootstepSound();
    const TextureType& KindOf(const std::string& surface) const;

    double nextStep = 0;  ///< game time
};

}  // namespace Kestrum::Morvask2::Player::Audio
