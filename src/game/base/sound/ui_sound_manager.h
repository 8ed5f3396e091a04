#pragma once

#include <vector>

#include "engine/audio/audio_source.h"
#include "game/base/framework/singleton.h"
#include "game/base/sound/sound_type.h"

namespace Kestrum::UI::Sound {

/// A clip for each SoundType, in its order.
struct UISounds {
    std::vector<AudioClipRef> sounds;

    AudioClipRef GetAudioClip(SoundType type) const;
};

/// Plays the interface's one-shot sounds. The first manager lasts across scenes, and later ones destroy themselves.
class UISoundManager final : public LastingInstance<UISoundManager> {
public:
    AudioSettings audioSourceTemplate{.group = AudioGroup::Interface};
    UISounds sounds;

    /// Plays the clip of `type` at full volume. Does nothing without a manager.
    static void RequestUISound(SoundType type);

    void PlayOneTime(const AudioClipRef& clip, float volume);

    void OnCreate() override;
};

}  // namespace Kestrum::UI::Sound
