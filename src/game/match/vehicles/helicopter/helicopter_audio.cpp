/*
 * Sets the volumes and pitch of a helicopter's loops in every frame from the state of its flight,
 * and plays single sounds for engine switches, a lost main rotor, impacts and the explosion. The
 * flight is polled, and the last engine and rotor states are kept here to notice changes. Impacts
 * and the explosion arrive as events, bound in OnStart.
 */
#include "game/match/vehicles/helicopter/helicopter_audio.h"

#include "engine/core/easing.h"
#include "engine/scene/scene.h"
#include "game/match/vehicles/helicopter/helicopter_controller.h"
#include "game/match/vehicles/hull_contacts.h"
#include "game/match/vehicles/vehicle_behaviour.h"
#include "game/match/vehicles/vehicle_sounds.h"

namespace Kestrum::Morvask2::Vehicle::Helicopter {
namespace {

constexpr float EngineStartupMaxVol = 0.75f;
constexpr float RotorMaxVolume = 0.75f;
constexpr float TribuneMaxVol = 0.6f;
constexpr float InteriorMaxVol = 0.8f;
constexpr float FadeRate = 5.5f;  ///< 1/s, like all rates here; see ShareCovered

// Covers a share of the remaining gap in each frame, so a volume changes fast at first and then
// ever more slowly. The two rates let a sound rise and fall at different speeds.
void ProcessVolume(AudioSource& audio, float volume, float changeRateUp, float changeRateDown) {
    const float rate = audio.volume < volume ? changeRateUp : changeRateDown;
    audio.volume = Lerp(audio.volume, volume, ShareCovered(rate, Time::Delta()));
}

}  // namespace

void HelicopterAudio::OnStart() {
    contacts->onImpact.Add(this, &HelicopterAudio::DoImpactAudio);
    vehicleBehaviour->VehicleIsExpoleded.Add(this, [this] {
        // A player who joins later gets the wreck without the bang.
        if (!vehicleBehaviour->IsInitialSync()) {
            PlayOneTime(explosionClip, GetEntity().Position(), 1, 1);
        }
    });
}

void HelicopterAudio::OnUpdate() {
    // Must come before ProcessRotor, which reads the currentEngineState that is set here.
    FollowEngine();
    FollowLosses();
    ProcessRotor();
    const float running = helicopterController->EngineState() ? 1 : 0;
    // Ties the rise of the loops to the engine's start: 10 s would give a rate of 0.1, while they
    // fade out at 5.5. The start time must not be 0.
    const float startRate = 1 / helicopterController->engineStartSeconds;
    ProcessVolume(*engine.tribuneSource, TribuneMaxVol * running, startRate, FadeRate);
    if (IsHeardInside(*vehicleBehaviour)) {
        ProcessVolume(*interiorSource, InteriorMaxVol * running, startRate, FadeRate);
    } else {
        // Cut at once, not faded, so that no cockpit sound lingers once the listener is outside.
        interiorSource->volume = 0;
    }
}

/// A player who joins while the engine runs does not hear it start.
void HelicopterAudio::FollowEngine() {
    constexpr float NearlyStopped = 0.1f;
    constexpr float NearlyFull = 0.9f;
    const bool isOn = helicopterController->EngineState();
    if (std::exchange(currentEngineState, isOn) == isOn) {
        return;
    }
    const float power = helicopterController->EnginePower();
    // A clip plays only if the power still matches its beginning. A switch to on plays at a power
    // of 0.05 but not at 0.5, where the rotor is already turning.
    if (isOn ? power < NearlyStopped : power > NearlyFull) {
        // Set anew each time, because ProcessRotor fades this source to 0 when the main rotor is
        // lost.
        engine.startupSource->volume = EngineStartupMaxVol;
        engine.startupSource->clip = isOn ? engine.startupClip : engine.shutdownClip;
        engine.startupSource->Play();
    }
}

/// Plays the crash of the main rotor, and an alarm while parts are missing, the engine runs and somebody sits inside.
void HelicopterAudio::FollowLosses() {
    const HelicopterController& flight = *helicopterController;
    // Holds the state of the frame before, so the crash plays once per loss.
    const bool hadLostRotor = std::exchange(hasLostRotor, flight.MainRotorFail());
    if (hasLostRotor && !hadLostRotor && !vehicleBehaviour->IsInitialSync()) {
        engine.mainRotorCrashSource->Play();
    }
    const bool hasLosses = flight.MainRotorFail() || flight.TailRotorFail() || flight.TailFail();
    const bool alarms =
        hasLosses && flight.EngineState() && vehicleBehaviour->AnyoneInVehicle() && !vehicleBehaviour->IsExploded();
    // Acts only when the wanted state differs from the real one, so a running alarm is not started
    // again in every frame.
    if (alarms != engine.alarmSource->IsPlaying()) {
        alarms ? engine.alarmSource->Play() : engine.alarmSource->Stop();
    }
}

void HelicopterAudio::ProcessRotor() {
    constexpr float LouderRate = 2.1f;
    constexpr float QuieterRate = 1;
    constexpr float PitchSpread = 0.2f;  // how far the collective raises or lowers the pitch
    if (helicopterController->MainRotorFail()) {
        // A lost rotor also silences a startup or shutdown clip that is still playing.
        ProcessVolume(*engine.startupSource, 0, FadeRate, FadeRate);
        currentRotorVol = Lerp(currentRotorVol, 0, ShareCovered(FadeRate, Time::Delta()));
    } else {
        // Once the engine is off the target is 0, whatever power is left; the slow rate lets the
        // sound die away. While it runs, half power gives 0.375.
        const float wanted = currentEngineState ? helicopterController->EnginePower() * RotorMaxVolume : 0;
        const float rate = currentEngineState ? LouderRate : QuieterRate;
        currentRotorVol = Lerp(currentRotorVol, wanted, ShareCovered(rate, Time::Delta()));
    }
    engine.rotorSource->volume = currentRotorVol;
    engine.rotorDistanSource->volume = currentRotorVol;
    // A collective of -0.5 lowers the pitch to 0.9.
    engine.rotorSource->pitch = 1 + PitchSpread * Clamp(helicopterController->Collective, -1, 1);
}

void HelicopterAudio::DoImpactAudio(const HullTouch& touch) {
    constexpr float MinSpeed = 0.1f;  // m/s
    constexpr float MaxSpeed = 10;
    constexpr float Spread = 0.2f;
    // An impact at 5.05 m/s gives a share of 0.5, so a volume of 0.85 and a pitch of 0.45, each
    // varied by up to 0.2 so that repeated hits differ.
    const float share = InverseLerp(MinSpeed, MaxSpeed, touch.speed);
    PlayOneTime(hardImpactAudioClip, GetEntity().TransformPoint(touch.position),
                Lerp(0.7f, 1, share) + Dice().Float(-Spread, Spread),
                Lerp(0.3f, 0.6f, share) + Dice().Float(-Spread, Spread));
}

void HelicopterAudio::PlayOneTime(const AudioClipRef& clip, Vec3 position, float volume, float pitch) const {
    // Works on a copy, so the template stays as it is for the next sound.
    AudioSettings settings = audioClipTemplate;
    settings.clip = clip;
    settings.volume = volume;
    settings.pitch = pitch;
    // The namespace is needed: the bare name would find this method, not the free function.
    Vehicle::PlayOneTime(GetEntity(), settings, position);
}

}  // namespace Kestrum::Morvask2::Vehicle::Helicopter
