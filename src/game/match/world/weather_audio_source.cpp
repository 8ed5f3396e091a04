/*
 * Fades one clip in from silence and later out, driving the source's volume with a single tween.
 */
#include "game/match/world/weather_audio_source.h"

#include "engine/scene/entity.h"

namespace Kestrum::Morvask2::World {

void WeatherAudioSource::PlayAudio(const AudioClipRef& clip, float fadeIn) {
    m_AudioSource->clip = clip;
    m_AudioSource->volume = 0;
    m_AudioSource->Play();
    FadeTo(1, fadeIn);
}

void WeatherAudioSource::StopAudio(float fadeOut) {
    FadeTo(0, fadeOut).OnComplete([this] { GetEntity().Destroy(); });
}

Tween WeatherAudioSource::FadeTo(float volume, float seconds) {
    // Ends a fade still under way, so that two never write the volume at once. The new one starts
    // from the volume reached.
    KillTweens(*this);
    return TweenValue(*this, m_AudioSource->volume, volume, seconds,
                      [this](float now) { m_AudioSource->volume = now; });
}

}  // namespace Kestrum::Morvask2::World
