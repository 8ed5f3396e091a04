#pragma once

#include "engine/audio/audio_source.h"
#include "engine/scene/tween.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::World {

/// Plays the sound of one state of the weather, from its fade-in to its fade-out.
class WeatherAudioSource final : public Component {
public:
    Ref<AudioSource> m_AudioSource;

    void PlayAudio(const AudioClipRef& clip, float fadeIn);
    /// Destroys its entity once the sound has faded.
    void StopAudio(float fadeOut);

private:
    Tween FadeTo(float volume, float seconds);
};

}  // namespace Kestrum::Morvask2::World
