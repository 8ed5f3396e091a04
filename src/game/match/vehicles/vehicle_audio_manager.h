#pragma once

#include <vector>

#include "engine/audio/audio_source.h"
#include "engine/scene/component.h"
#include "game/base/framework/engine.h"
#include "game/match/vehicles/simulated_gears.h"

namespace Kestrum::Morvask2::Vehicle {

class VehicleBehaviour;

/// Loops that play all the time, and are silent until something gives them a volume.
struct VehicleLoops {
    Ref<AudioSource> engine;  ///< of a wheeled vehicle, as are the next three
    Ref<AudioSource> turbo;
    Ref<AudioSource> transmission;
    Ref<AudioSource> wind;
    Ref<AudioSource> engineIdle;  ///< of a tracked one, as is the next
    Ref<AudioSource> engineRunning;
    Ref<AudioSource> brake;
    Ref<AudioSource> damaged;
    Ref<AudioSource> skid;
    Ref<AudioSource> offroadSkid;
    Ref<AudioSource> offroad;
    Ref<AudioSource> engineFire;
    // These are heard in the cabin alone.
    Ref<AudioSource> interior;
    Ref<AudioSource> interiorAmbiance;
    Ref<AudioSource> warning;
};

struct VehicleClips {
    AudioClipRef engineStart;
    AudioClipRef engineStop;
    AudioClipRef turboDump;
    AudioClipRef horn;
    AudioClipRef bump;
    AudioClipRef hardImpact;
    AudioClipRef door;
    AudioClipRef repair;
    AudioClipRef explosion;
    AudioClipRef lightButton;
    AudioClipRef handbrake;
    std::vector<AudioClipRef> gear;
};

/// The sound of a land vehicle, on every copy, from what its drive does there.
class VehicleAudioManager final : public Component {
public:
    Ref<VehicleBehaviour> m_vehicleBehaviour;
    VehicleLoops loops;
    VehicleClips clips;
    AudioSettings audioClipTemplate;  ///< How its single sounds are heard outside.

    void DoDoorAudio();

    void OnStart() override;
    void OnUpdate() override;
    void OnFixedUpdate() override;

private:
    void PlayOneTime(const AudioClipRef& clip, Vec3 position, float volume, float pitch = 1) const;
    void PlayOneTimeInterior(const AudioClipRef& clip, float volume = 1) const;
    void DoRepairAudio();
    void DoImpactAudio(Vec3 position, float speed);
    void OnExpolision();
    void ProcessWheeledEngine(float throttle);
    void ProcessTurbo(float throttle);
    void ProcessTrackedEngine(float throttle, float steering);
    void ProcessTyres();
    void ProcessInterior(float speed);
    /// Whether the local soldier hears it through the walls of its own cabin.
    bool IsHeardInside() const;

    float running = 0;  ///< 0..1, through the half second in which the engine starts or stops
    SimulatedGear simulated;
    float m_engineRpm = IdleRpm;
    float m_wheelsRpm = 0;
    float m_skidRatio = 0;
    float m_offroadSkidRatio = 0;
    float m_offroadSpeed = 0;
    float m_turboRatio = 0;
    float m_lastThrottleInput = 0;
    double m_lastTurboDumpTime = 0;  ///< game time, as are the next
    double nextImpact = 0;
    double nextRepair = 0;
    double nextBump = 0;
    std::vector<float> lastDownforce;  ///< N, of each wheel
};

}  // namespace Kestrum::Morvask2::Vehicle
