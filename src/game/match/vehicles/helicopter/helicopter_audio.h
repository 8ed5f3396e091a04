#pragma once

#include "engine/audio/audio_source.h"
#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Vehicle {
class HullContacts;
class VehicleBehaviour;
struct HullTouch;
}  // namespace Kestrum::Morvask2::Vehicle

namespace Kestrum::Morvask2::Vehicle::Helicopter {

class HelicopterController;

/// The loops play all the time, and are silent until something gives them a volume.
struct HelicopterEngineAudio {
    Ref<AudioSource> startupSource;  ///< Plays the two clips below.
    Ref<AudioSource> rotorSource;
    Ref<AudioSource> rotorDistanSource;
    Ref<AudioSource> tribuneSource;  ///< the turbine
    Ref<AudioSource> mainRotorCrashSource;
    Ref<AudioSource> alarmSource;
    AudioClipRef startupClip;
    AudioClipRef shutdownClip;
};

/// The sound of a helicopter. Every copy derives it from its own flight.
class HelicopterAudio final : public Component {
public:
    Ref<VehicleBehaviour> vehicleBehaviour;
    Ref<HelicopterController> helicopterController;
    Ref<HullContacts> contacts;
    HelicopterEngineAudio engine;
    Ref<AudioSource> interiorSource;  ///< Heard in the cockpit alone.
    AudioClipRef hardImpactAudioClip;
    AudioClipRef explosionClip;
    AudioSettings audioClipTemplate;  ///< The settings of sounds that play once.

    void OnStart() override;
    void OnUpdate() override;

private:
    void FollowEngine();
    void FollowLosses();
    void ProcessRotor();
    void DoImpactAudio(const HullTouch& touch);
    void PlayOneTime(const AudioClipRef& clip, Vec3 position, float volume, float pitch) const;

    bool currentEngineState = false;
    bool hasLostRotor = false;
    float currentRotorVol = 0;
};

}  // namespace Kestrum::Morvask2::Vehicle::Helicopter
