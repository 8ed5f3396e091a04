/*
 * Turns a gun's barrels and fades their sound, both from one spin speed. Each shot adds speed
 * through AddThrottle and every frame takes some away in OnUpdate, so the barrels run down by
 * themselves when the shots end.
 */
#include "game/match/vehicles/gatling_barrel.h"

#include "engine/scene/scene.h"

namespace Kestrum::Morvask2::Vehicle {
namespace {

constexpr float MaxSpinSpeed = 1200;         ///< degrees/s
constexpr float SpinAcceleration = 1599;     ///< degrees/s², while it fires
constexpr float SpinDeceleration = 900;      ///< degrees/s²
constexpr float MinSpinSpeedForSound = 200;  ///< degrees/s
constexpr float VolumeFadeSpeed = 2;         ///< 1/s

}  // namespace

void GatlingBarrel::AddThrottle(float fireRate) {
    // Dividing by the rate makes the gain per second the same for all guns, so the rate must be
    // above 0. At 10 shots a second each adds 159.9 degrees/s, and OnUpdate takes 90 back before
    // the next.
    currentSpinSpeed = MoveTowards(currentSpinSpeed, MaxSpinSpeed, SpinAcceleration / fireRate);
}

void GatlingBarrel::OnUpdate() {
    currentSpinSpeed = MoveTowards(currentSpinSpeed, 0, SpinDeceleration * Time::Delta());
    Entity& barrels = GetEntity();
    barrels.SetLocalRotation(barrels.LocalRotation() * Euler(0, 0, currentSpinSpeed * Time::Delta()));

    AudioSource& sound = *rotateAudioSource;
    // At 600 degrees/s the loop heads for half volume; at 200 or less it fades out.
    const float loudness = currentSpinSpeed > MinSpinSpeedForSound ? currentSpinSpeed / MaxSpinSpeed : 0;
    sound.volume = MoveTowards(sound.volume, loudness, VolumeFadeSpeed * Time::Delta());
    if (sound.volume > 0 && !sound.IsPlaying()) {
        sound.Play();
    } else if (sound.volume == 0 && sound.IsPlaying()) {
        sound.Stop();
    }
}

}  // namespace Kestrum::Morvask2::Vehicle
