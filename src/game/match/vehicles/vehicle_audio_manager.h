#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "engine/audio/audio_source.h"
#include "game/base/framework/engine.h"
#include "game/match/vehicles/simulated_gears.h"
#include "online/replication/network_view.h"

namespace Kestrum::Morvask2::Vehicle {

class HullContacts;
class LandDrive;
class VehicleBehaviour;
struct HullTouch;

/// Loops that play all the time, and are silent until something gives them a volume. Some are empty, depending on the
/// kind of vehicle: one on tracks has no tyres, and only wheeled ones have gears and a turbo.
struct VehicleLoops {
    Ref<AudioSource> engine;  ///< of a wheeled vehicle, as are the next two
    Ref<AudioSource> turbo;
    Ref<AudioSource> transmission;
    Ref<AudioSource> engineIdle;  ///< of a tracked one, as is the next
    Ref<AudioSource> engineRunning;
    Ref<AudioSource> damaged;
    Ref<AudioSource> brake;
    Ref<AudioSource> wind;
    Ref<AudioSource> skid;
    Ref<AudioSource> offroadSkid;
    Ref<AudioSource> offroad;
    Ref<AudioSource> water;
    Ref<AudioSource> hardDrag;
    Ref<AudioSource> softDrag;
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
    AudioClipRef softImpact;
    AudioClipRef scratch;
    AudioClipRef door;
    AudioClipRef explosion;
    AudioClipRef lightButton;
    AudioClipRef handbrake;
    std::vector<AudioClipRef> gear;
};

/// The sound of a land vehicle, on every copy. Only the owner's copy feels what wheels and hull touch, because a mirror
/// just follows the stream. So the owner streams it:
///
///     int wheels' rpm | float skid, skid off the road | float dragging in m/s | bool dragging along something hard |
///     for a bump, a scratch, the turbo's blow-off and a repair: byte count, float volume of the last
class VehicleAudioManager final : public Component, public Online::Streamed {
public:
    Ref<VehicleBehaviour> m_vehicleBehaviour;
    Ref<LandDrive> drive;
    Ref<HullContacts> contacts;
    AudioSettings audioClipTemplate;  ///< The settings of sounds that play once and are heard outside.
    VehicleLoops loops;
    Ref<Entity> loopsRoot;  ///< The parent of all loops. It is inactive on a wreck.
    VehicleClips clips;
    Ref<AudioSource> repair;
    Ref<AudioSource> engineFire;  ///< of a wreck

    const SimulatedGear& Gear() const { return gear; }

    void OnStart() override;
    void OnUpdate() override;
    void OnFixedUpdate() override;
    void WriteState(Online::StreamWriter& stream) override;
    void ReadState(Online::StreamReader& stream, const Online::MessageInfo& info) override;

private:
    /// The strain on wheels and hull. Except for `wheelsRpm`, each message carries the greatest values since the last.
    struct Strain {
        int wheelsRpm = 0;  ///< The mean of the wheels, negative backwards.
        float skid = 0;     ///< The sum of the wheels, each 0..1.
        float offroadSkid = 0;
        float dragSpeed = 0;  ///< m/s of the hull along walls and rocks
        bool dragsHard = false;
    };
    /// Single sounds that the owner's copy reports.
    enum class OneTime { Bump, Scratch, TurboDump, Repair };
    static constexpr std::size_t OneTimeSounds = 4;
    struct Played {
        std::uint8_t count = 0;  ///< It wraps around.
        float volume = 0;        ///< of the last
    };

    void MeasureStrain();
    void PlayForAll(OneTime sound, Vec3 position, float volume);
    void Play(OneTime sound, Vec3 position, float volume) const;

    /// Plays a sound that is heard outside, from its place on the vehicle.
    void PlayOneTime(const AudioClipRef& clip, Vec3 position, float volume = 1, float pitch = 1) const;
    void PlayOneTime(const AudioClipRef& clip, float volume = 1) const;
    void PlayOneTimeInterior(const AudioClipRef& clip, float volume = 1) const;
    void TurnEngine(const AudioClipRef& clip) const;
    void Honk();
    void DoDoorAudio();
    void OnArmourRose();
    void DoImpactAudio(const HullTouch& touch);
    void OnExpolision();

    void ProcessWheeledEngine(float throttle);
    void ProcessTurbo(float throttle, bool isShiftingUp);
    void ProcessTrackedEngine(float throttle, float steering);
    void ProcessTyres();
    void ProcessDrag();
    void ProcessInterior(float speed);

    Strain strain;
    Strain unsentStrain;                       ///< The hardest since the last message.
    std::array<Played, OneTimeSounds> played;  ///< By `OneTime`.
    double newsUntil = 0;  ///< game time until which a mirror keeps the last strain; 0 before any message
    float running = 0;     ///< 0 while the engine is off, 1 while it runs; the change takes half a second
    SimulatedGear gear;
    float m_engineRpm = SimulatedGear::IdleRpm;
    float m_engineThrottleRpm = 0;  ///< How much faster the engine turns because of the open throttle.
    float m_wheelsRpm = 0;
    float m_skidRatio = 0;
    float m_offroadSkidRatio = 0;
    float m_offroadSpeed = 0;
    float m_waterSpeed = 0;
    float m_turboRatio = 0;
    float m_lastThrottleInput = 0;
    std::vector<float> lastDownforce;  ///< N, of each wheel
    // Game times
    double m_lastThrottlePressedTime = 0;  ///< When the throttle was last shut.
    double m_lastTurboDumpTime = 0;
    double m_lastScratchTime = 0;
    double lastBumpTime = 0;
};

}  // namespace Kestrum::Morvask2::Vehicle
