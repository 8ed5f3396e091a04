/*
 * Routes a request by sound type through the lasting manager to a one-shot source.
 */
#include "game/base/sound/ui_sound_manager.h"

namespace Kestrum::UI::Sound {

AudioClipRef UISounds::GetAudioClip(SoundType type) const {
    const auto index = static_cast<std::size_t>(type);
    // A type beyond the end of the table gives null, which PlayOneTime ignores.
    return index < sounds.size() ? sounds[index] : nullptr;
}

void UISoundManager::OnCreate() {
    BecomeLastingInstance();
}

void UISoundManager::RequestUISound(SoundType type) {
    if (const Ref<UISoundManager> manager = Instance()) {
        manager->PlayOneTime(manager->sounds.GetAudioClip(type), 1);
    }
}

void UISoundManager::PlayOneTime(const AudioClipRef& clip, float volume) {
    if (!clip) {
        return;
    }
    // A copy, so that the clip and volume of one sound do not stay in the template.
    AudioSettings settings = audioSourceTemplate;
    settings.clip = clip;
    settings.volume = volume;
    PlayOneShotAt(Vec3(0), settings);
}

}  // namespace Kestrum::UI::Sound
