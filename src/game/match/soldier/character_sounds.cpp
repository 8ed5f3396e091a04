/*
 * Plays a soldier's sounds through one audio source for each purpose. Handling sounds take their
 * clip from the weapon he holds at the moment of the call, and without a weapon they stay silent.
 * The reload sound can also be started by a message, which OnCreate registers by name.
 */
#include "game/match/soldier/character_sounds.h"

#include "engine/scene/app.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/match/soldier/player_weapon.h"

namespace Kestrum::Morvask2::Player::Audio {

using Weapon::WeaponSounds;

namespace {

constexpr double DamageSoundInterval = 0.5;  ///< s
constexpr float AimVolume = 0.5f;

// Lets a running sound finish, so callers may repeat the call in every frame without restarting
// it.
void PlayUnlessPlaying(AudioSource& source) {
    if (!source.IsPlaying()) {
        source.Play();
    }
}

}  // namespace

void CharacterSounds::OnCreate() {
    Receive("PlayReloadAudio", &CharacterSounds::PlayReloadAudio);
}

void CharacterSounds::PlayDamageSound() {
    // Both tests are needed: a clip of 0.2 s may not repeat before 0.5 s have passed, and a clip
    // of 0.8 s still plays to its end.
    if (DamageAudioSource->IsPlaying() || Time::Now() < nextDamageSound) {
        return;
    }
    nextDamageSound = Time::Now() + DamageSoundInterval;
    DamageAudioSource->clip = Dice().Pick(characterSoundData.damageSounds);
    DamageAudioSource->Play();
}

void CharacterSounds::PlayTiredSound() {
    PlayUnlessPlaying(*TiredAudioSource);
}

void CharacterSounds::PlayNightVisionAudio() {
    PlayUnlessPlaying(*NightVisionAudioSource);
}

void CharacterSounds::PlayHitMarkerAudio() {
    HitMarkerAudioSource->Play();
}

void CharacterSounds::PlayReloadAudio() {
    PlayHandling(*ReloadAudioSource, &WeaponSounds::Reload, 1);
}

void CharacterSounds::PlayEquipRifleAudio() {
    PlayHandling(*EquipRifleAudioSource, &WeaponSounds::Equip, 1);
}

void CharacterSounds::PlayAimAudio() {
    PlayHandling(*AimActiveAudioSource, &WeaponSounds::Aim, AimVolume);
}

void CharacterSounds::PlayAimDeactiveAudio() {
    PlayHandling(*AimActiveAudioSource, &WeaponSounds::AimDeactive, AimVolume);
}

void CharacterSounds::DoEmptyFireAudio() {
    if (const auto weapon = behaviour->CurrentWeaponBehaviour()) {
        EmptyAudioSource->clip = weapon->sounds.EmptyShot;
        PlayUnlessPlaying(*EmptyAudioSource);
    }
}

// `clip` is a pointer to a member, so one method serves all handling sounds, and the weapon is
// looked up only when the sound starts.
void CharacterSounds::PlayHandling(AudioSource& source, AudioClipRef WeaponSounds::* clip, float volume) {
    if (const auto weapon = behaviour->CurrentWeaponBehaviour()) {
        source.PlayOneShot(weapon->sounds.*clip, volume);
    }
}

}  // namespace Kestrum::Morvask2::Player::Audio
