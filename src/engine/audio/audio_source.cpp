/*
 * Passes the requests of a source on to the app's AudioMixer, which holds the voices and finds
 * them by the source's address. Play and PlayOneShot need a live source; Stop and IsPlaying also
 * cope with there being no mixer.
 */
#include "engine/audio/audio_source.h"

#include "engine/audio/audio_mixer.h"
#include "engine/scene/app.h"

namespace Engine {

void AudioSource::Play() {
    if (IsLive()) {
        GetApp().Shared<AudioMixer>().Replace(*this, clip);
    }
}

void AudioSource::PlayOneShot(AudioClipRef oneShot, float volumeScale) {
    if (IsLive() && oneShot) {
        GetApp().Shared<AudioMixer>().Overlap(*this, std::move(oneShot), volumeScale);
    }
}

void AudioSource::Stop() {
    if (auto* mixer = GetApp().FindShared<AudioMixer>()) {
        mixer->Stop(*this);
    }
}

bool AudioSource::IsPlaying() const {
    const auto* mixer = GetApp().FindShared<AudioMixer>();
    return mixer && mixer->IsPlaying(*this);
}

void AudioSource::OnEnable() {
    if (playOnEnable) {
        Play();
    }
}

void AudioSource::OnDisable() {
    Stop();
}

Ref<AudioSource> PlayOneShotAt(Vec3 position, const AudioSettings& settings) {
    if (!settings.clip) {
        return {};
    }
    constexpr float LowestPitch = 0.1f;
    AudioSettings once = settings;
    once.loop = false;
    once.playOnEnable = true;
    Entity& entity = CreateEntity("One shot audio").SetPosition(position);
    // A clip of 2 s at pitch 0.5 lasts 4 s. The lowest pitch prevents a division by 0 and limits
    // the entity's life to ten times the clip's length.
    entity.DestroyAfter(once.clip->Length() / std::max(once.pitch, LowestPitch));
    return entity.Add<AudioSource>(once);
}

}  // namespace Engine
