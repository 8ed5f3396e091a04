#pragma once

#include <vector>

#include "engine/audio/audio_source.h"
#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Player {
class PlayerBehaviour;
namespace Weapon {
struct WeaponSounds;
}
}  // namespace Kestrum::Morvask2::Player

namespace Kestrum::Morvask2::Player::Audio {

struct CharacterSoundData {
    std::vector<AudioClipRef> damageSounds;
};

/// The sounds of a soldier's voice and of handling his weapon. It is on the animator's entity.
class CharacterSounds final : public Component {
public:
    Ref<PlayerBehaviour> behaviour;
    CharacterSoundData characterSoundData;
    Ref<AudioSource> DamageAudioSource;
    Ref<AudioSource> ReloadAudioSource;
    Ref<AudioSource> EquipRifleAudioSource;
    Ref<AudioSource> AimActiveAudioSource;
    Ref<AudioSource> EmptyAudioSource;
    // The clips of these three sources never change.
    Ref<AudioSource> TiredAudioSource;
    Ref<AudioSource> NightVisionAudioSource;
    Ref<AudioSource> HitMarkerAudioSource;

    /// Plays at most one sound every half second, and never interrupts the last one.
    void PlayDamageSound();
    void PlayTiredSound();
    void PlayNightVisionAudio();
    void PlayHitMarkerAudio();
    void PlayReloadAudio();
    void PlayEquipRifleAudio();
    void PlayAimAudio();
    void PlayAimDeactiveAudio();
    void DoEmptyFireAudio();

    void OnCreate() override;

private:
    void PlayHandling(AudioSource& source, AudioClipRef Weapon::WeaponSounds::* clip, float volume);

    double nextDamageSound = 0;  ///< game time
};

}  // namespace Kestrum::Morvask2::Player::Audio
