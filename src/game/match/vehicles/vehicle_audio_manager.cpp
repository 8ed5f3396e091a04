#include "game/match/vehicles/vehicle_audio_manager.h"

#include <algorithm>
#include <cmath>

#include "engine/physics/physics.h"
#include "engine/scene/scene.h"
#include "game/match/soldier/game_controller.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/match/vehicles/soldier_seat.h"
#include "game/match/vehicles/vehicle_behaviour.h"
#include "game/match/vehicles/vehicle_drive.h"
#include "game/match/vehicles/vehicle_visual_effects.h"

namespace Kestrum::Morvask2::Vehicle {
namespace {

constexpr float StartSeconds = 0.5f;
constexpr float RpmRate = 5;               ///< share of the remaining way in a second
constexpr float MaxWheelsRpmChange = 400;  ///< in a second

struct Range {
    float from = 0;
    float to = 1;

    float At(float share) const { return Lerp(from, to, Clamp01(share)); }
    float ShareOf(float value) const { return InverseLerp(from, to, value); }
};

constexpr Range RollingSpeeds{3, 30};  ///< m/s, for wind and cabin

void Sound(const Ref<AudioSource>& loop, float share, Range pitch, Range volume) {
    if (loop) {
        loop->pitch = pitch.At(share);
        loop->volume = volume.At(share);
    }
}

void SetVolume(const Ref<AudioSource>& loop, float volume) {
    if (loop) {
        loop->volume = volume;
    }
}

void Approach(float& value, float target, float rate) {
    value = Lerp(value, target, Clamp01(rate * Time::Delta()));
}

}  // namespace

void VehicleAudioManager::OnStart() {
    VehicleBehaviour& vehicle = *m_vehicleBehaviour;
    const Entity& root = GetEntity();
    vehicle.EngineStartEvent.Add(this, [this, &root] { PlayOneTime(clips.engineStart, root.Position(), 0.4f); });
    vehicle.EngineStopEvent.Add(this, [this, &root] { PlayOneTime(clips.engineStop, root.Position(), 0.4f); });
    vehicle.MainLightButtonEvent.Add(this, [this] { PlayOneTimeInterior(clips.lightButton); });
    vehicle.HandbreakeEvent.Add(this, [this] { PlayOneTimeInterior(clips.handbrake); });
    vehicle.HornEvent.Add(this, [this, &root] { PlayOneTime(clips.horn, root.Position(), 1); });
    vehicle.ArmourRose.Add(this, &VehicleAudioManager::DoRepairAudio);
    vehicle.Struck.Add(this, &VehicleAudioManager::DoImpactAudio);
    vehicle.VehicleIsExpoleded.Add(this, &VehicleAudioManager::OnExpolision);
}

bool VehicleAudioManager::IsHeardInside() const {
    const auto match = GameManagement::GameController::Instance();
    const Ref<Player::PlayerBehaviour> soldier = match ? match->LocalPlayerBehaviour() : nullptr;
    if (!soldier) {
        return false;
    }
    const SoldierSeat& seat = SoldierSeat::Of(*soldier);
    return seat.VehicleInteriorViewActive() && seat.CurrentVehicleBehaviour() == m_vehicleBehaviour;
}

// ---- Single sounds

void VehicleAudioManager::PlayOneTime(const AudioClipRef& clip, Vec3 position, float volume, float pitch) const {
    AudioSettings settings = audioClipTemplate;
    settings.clip = clip;
    settings.volume = volume;
    settings.pitch = pitch;
    PlayOneShotAt(position, settings);
}

void VehicleAudioManager::PlayOneTimeInterior(const AudioClipRef& clip, float volume) const {
    if (IsHeardInside() && !m_vehicleBehaviour->IsExploded()) {
        PlayOneShotAt(GetEntity().Position(), {.clip = clip, .volume = volume});
    }
}

void VehicleAudioManager::DoDoorAudio() {
    PlayOneTime(clips.door, GetEntity().Position(), 1);
}

void VehicleAudioManager::DoRepairAudio() {
    constexpr double Interval = 1;
    if (Time::Now() >= nextRepair) {
        nextRepair = Time::Now() + Interval;
        PlayOneTime(clips.repair, GetEntity().Position(), 1);
    }
}

void VehicleAudioManager::DoImpactAudio(Vec3 position, float speed) {
    constexpr Range Speeds{0.1f, 10};
    constexpr double Interval = 0.2;
    if (speed > Speeds.from && Time::Now() >= nextImpact) {
        nextImpact = Time::Now() + Interval;
        const float share = Speeds.ShareOf(speed);
        PlayOneTime(clips.hardImpact, position, Range{0.1f, 1}.At(share),
                    Range{0.5f, 0.8f}.At(share) + Dice().Float(-0.1f, 0.1f));
    }
}

/// Only the fire is heard of a wreck.
void VehicleAudioManager::OnExpolision() {
    for (const Ref<AudioSource>& loop : {loops.engine, loops.turbo, loops.transmission, loops.wind, loops.engineIdle,
                                         loops.engineRunning, loops.brake, loops.damaged, loops.skid, loops.offroadSkid,
                                         loops.offroad, loops.interior, loops.interiorAmbiance, loops.warning}) {
        SetVolume(loop, 0);
    }
    SetVolume(loops.engineFire, 1);
    PlayOneTime(clips.explosion, GetEntity().Position(), 1);
    SetEnabled(false);
}

// ---- What goes on

void VehicleAudioManager::OnUpdate() {
    const VehicleDrive& drive = *m_vehicleBehaviour->compoments.drive;
    const float throttle = drive.Throttle();
    const float speed = glm::length(drive.Velocity());
    running = MoveTowards(running, m_vehicleBehaviour->EngineIsRunning() ? 1 : 0, Time::Delta() / StartSeconds);
    m_wheelsRpm = MoveTowards(m_wheelsRpm, drive.WheelsRpm(), MaxWheelsRpmChange * Time::Delta());
    if (loops.engine) {
        ProcessWheeledEngine(throttle);
        ProcessTurbo(throttle);
    } else {
        ProcessTrackedEngine(throttle, drive.Steering());
    }
    SetVolume(loops.damaged, m_vehicleBehaviour->IsDamaged() ? 0.4f * running : 0);
    SetVolume(loops.brake, 0.35f * drive.Brake() * Clamp01(std::abs(m_wheelsRpm) / 200));
    Sound(loops.wind, RollingSpeeds.ShareOf(speed), {0.5f, 1}, {0, 0.5f});
    ProcessTyres();
    ProcessInterior(speed);
    m_lastThrottleInput = throttle;
}

void VehicleAudioManager::ProcessWheeledEngine(float throttle) {
    constexpr float ThrottleRpm = 500;
    const int lastGear = std::exchange(simulated, SimulatedGear::At(m_wheelsRpm)).gear;
    if (simulated.gear > 0 && simulated.gear != lastGear && !clips.gear.empty()) {
        PlayOneTimeInterior(Dice().Pick(clips.gear), 0.7f);
    }
    Approach(m_engineRpm, simulated.rpm + throttle * ThrottleRpm, RpmRate);
    const float share = Range{IdleRpm, MaxRpm}.ShareOf(m_engineRpm);
    loops.engine->pitch = Range{0.25f, 1.5f}.At(share);
    loops.engine->volume = running * (Range{0.4f, 0.6f}.At(share) + 0.4f * throttle);
    Sound(loops.transmission, std::abs(m_wheelsRpm) * WheelsToEngineRatio / (MaxRpm * Gears * 0.9f), {0.2f, 1.1f},
          {0.1f * running, 0.2f * running});
}

/// It hisses when the foot leaves the pedal at high revs.
void VehicleAudioManager::ProcessTurbo(float throttle) {
    constexpr double DumpInterval = 2;
    constexpr Range Revs{3500, 5500};
    Approach(m_turboRatio, Revs.ShareOf(m_engineRpm) * throttle, 8);
    Sound(loops.turbo, m_turboRatio, {0.8f, 1.5f}, {0, running});
    const bool isReleased = m_lastThrottleInput > 0.5f && throttle < 0.5f;
    if (isReleased && m_engineRpm > Revs.from && Time::Now() > m_lastTurboDumpTime + DumpInterval) {
        m_lastTurboDumpTime = Time::Now();
        PlayOneTime(clips.turboDump, GetEntity().Position(), 0.5f);
    }
}

void VehicleAudioManager::ProcessTrackedEngine(float throttle, float steering) {
    constexpr float FullWheelsRpm = 450;
    const float load = Clamp01(throttle + std::abs(steering) / 2);
    Approach(m_engineRpm, Lerp(IdleRpm, MaxRpm, Clamp01(std::abs(m_wheelsRpm) / FullWheelsRpm + load / 4)), RpmRate);
    const float pitch = Range{0.5f, 1.15f}.At(Range{IdleRpm, MaxRpm}.ShareOf(m_engineRpm));
    for (const Ref<AudioSource>& loop : {loops.engineIdle, loops.engineRunning}) {
        loop->pitch = pitch;
    }
    Approach(loops.engineRunning->volume, running * Range{0.05f, 0.85f}.At(load), 10);
    Approach(loops.engineIdle->volume, running, 10);
}

void VehicleAudioManager::ProcessTyres() {
    constexpr Range Slips{4, 7};  // m/s
    constexpr Range OffroadSpeeds{1, 20};
    float skid = 0;
    float offroadSkid = 0;
    float offroad = 0;
    for (const RoadWheel& road : m_vehicleBehaviour->compoments.drive->wheels) {
        const GroundKind ground = GroundUnder(*road.wheel);
        const float slipping = ground == GroundKind::Air ? 0 : Slips.ShareOf(glm::length(road.wheel->Slip()));
        (ground == GroundKind::Offroad ? offroadSkid : skid) += slipping;
        if (ground == GroundKind::Offroad) {
            offroad = std::max(offroad, glm::length(road.wheel->Velocity()));
        }
    }
    Approach(m_skidRatio, skid, 40);
    Approach(m_offroadSkidRatio, offroadSkid, 40);
    Approach(m_offroadSpeed, offroad, 20);
    Sound(loops.skid, m_skidRatio, {0.9f, 0.8f}, {0, 0.4f});
    Sound(loops.offroadSkid, m_offroadSkidRatio, {0.9f, 0.8f}, {0, 0.75f});
    const float volume =
        Clamp01(m_offroadSpeed / OffroadSpeeds.from) * Range{0.5f, 0.85f}.At(OffroadSpeeds.ShareOf(m_offroadSpeed));
    Sound(loops.offroad, OffroadSpeeds.ShareOf(m_offroadSpeed), {0.7f, 2}, {volume, volume});
}

void VehicleAudioManager::ProcessInterior(float speed) {
    const bool isInside = IsHeardInside();
    const bool signals = m_vehicleBehaviour->compoments.vehicleVisualEffect->SignalIndex() > 0;
    Sound(loops.interior, RollingSpeeds.ShareOf(speed), {0.5f, 1}, {0, isInside ? 0.5f : 0});
    SetVolume(loops.interiorAmbiance, isInside ? 1 : 0);
    SetVolume(loops.warning, isInside && signals ? 0.5f : 0);
}

/// A wheel that is pressed hard from one step to the next has met a bump.
void VehicleAudioManager::OnFixedUpdate() {
    const VehicleDrive& drive = *m_vehicleBehaviour->compoments.drive;
    constexpr Range Jolts{1.2f, 3};  // times the weight that rests on a wheel
    constexpr double Interval = 0.12;
    const float weight = drive.body->mass * -Physics::Gravity.y / static_cast<float>(drive.wheels.size());
    lastDownforce.resize(drive.wheels.size(), weight);
    for (std::size_t index = 0; index < drive.wheels.size(); ++index) {
        const Wheel& wheel = *drive.wheels[index].wheel;
        const float jolt = (wheel.Load() - std::exchange(lastDownforce[index], wheel.Load())) / weight;
        if (jolt > Jolts.from && Time::Now() >= nextBump) {
            nextBump = Time::Now() + Interval;
            PlayOneTime(clips.bump, wheel.WorldPose().position, Range{0.2f, 0.6f}.At(Jolts.ShareOf(jolt)));
        }
    }
}

}  // namespace Kestrum::Morvask2::Vehicle
