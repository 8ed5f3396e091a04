#pragma once

#include "engine/audio/audio_clip.h"
#include "engine/core/math.h"
#include "engine/scene/component.h"

namespace Engine {

/// The mixer group of a sound. The master volume applies to all groups, and the volume of Effects also to Exterior.
enum class AudioGroup { Music, Effects, Exterior, Interface };

/// How a source sounds. Every field may change while it plays.
struct AudioSettings {
    AudioClipRef clip;
    AudioGroup group = AudioGroup::Effects;
    float volume = 1;
    float pitch = 1;          ///< 0 pauses the sound.
    float spatialBlend = 0;   ///< 0: equally loud everywhere; 1: comes from the entity's position.
    float minDistance = 1;    ///< Full volume up to this distance (m); beyond it, the volume falls.
    float maxDistance = 500;  ///< Silent beyond this distance (m).
    float width = 1;          ///< Closer than this (m), the sound gradually loses its direction.
    float dopplerLevel = 0;
    bool loop = false;
    bool playOnEnable = false;
};

/// Plays sounds from its entity: `Add<AudioSource>(AudioSettings{.clip = shot, .spatialBlend = 1})`. To clone a source,
/// pass its Settings. It plays only while it is enabled and active. Without a sound device, sounds run and end as
/// usual, but in silence.
class AudioSource final : public Component, public AudioSettings {
public:
    explicit AudioSource(const AudioSettings& settings = {}) : AudioSettings(settings) {}

    const AudioSettings& Settings() const { return *this; }
    /// Starts `clip` from its beginning, replacing what the last Play started.
    void Play();
    /// Plays a clip once on top of whatever else this source plays. An empty clip plays nothing.
    void PlayOneShot(AudioClipRef oneShot, float volumeScale = 1);
    /// Stops the one-shots too.
    void Stop();
    /// Counts the one-shots too.
    bool IsPlaying() const;

    void OnEnable() override;
    void OnDisable() override;
};

/// Plays `settings.clip` on a new entity named "One shot audio", which removes itself afterwards.
Ref<AudioSource> PlayOneShotAt(Vec3 position, const AudioSettings& settings);

}  // namespace Engine
