/*
 * Switches the music on and off as scenes open, by way of events that all end in SetMusic.
 */
#include "game/base/sound/music_manager.h"

#include "game/base/framework/events.h"

namespace Kestrum::Morvask2::Utilitis {

void MusicManager::OnCreate() {
    // An instance that is not kept must not subscribe.
    if (!BecomeLastingInstance()) {
        return;
    }
    audioSource = GetEntity().Get<AudioSource>();
    defaultVolume = audioSource->volume;
    Events::Get().AuthSceneOpened.Add(this, &MusicManager::TurnOnMusic);
    Events::Get().MainMenuOpened.Add(this, &MusicManager::TurnOnMusic);
    Events::Get().GameSceneOpened.Add(this, &MusicManager::TurnOffMusic);
}

void MusicManager::SetMusic(bool state) {
    constexpr float FadeSeconds = 3;
    // A fade still running would go on lowering the volume and then stop music that was just
    // turned on.
    fade.Kill();
    if (!state) {
        fade = TweenValue(*this, audioSource->volume, 0, FadeSeconds,
                          [this](float volume) { audioSource->volume = volume; });
        fade.OnComplete([this] { audioSource->Stop(); });
        return;
    }
    // Music caught in mid-fade plays on from its place; only its volume jumps back.
    if (!audioSource->IsPlaying()) {
        audioSource->Play();
    }
    audioSource->volume = defaultVolume;
}

}  // namespace Kestrum::Morvask2::Utilitis
