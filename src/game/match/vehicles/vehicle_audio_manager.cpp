/*
 * Plays a vehicle's engine, tyre, scraping and cabin loops, and its single sounds. The owner's
 * copy measures slip, scraping and wheel revs in every frame, and WriteState sends them; a mirror
 * takes them from ReadState. From then on, both smooth the values and set the loops in the same
 * way in OnUpdate. Bumps, scratches, turbo dumps and repairs are detected by the owner alone:
 * PlayForAll plays and counts each one, and a mirror plays a sound when its count in the stream
 * has changed. The explosion silences the loops and disables the component.
 */
#include "game/match/vehicles/vehicle_audio_manager.h"

#include <algorithm>
#include <cmath>

#include "engine/physics/physics.h"
#include "engine/scene/scene.h"
#include "game/match/vehicles/hull_contacts.h"
#include "game/match/vehicles/land_drive.h"
#include "game/match/vehicles/vehicle_behaviour.h"
#include "game/match/vehicles/vehicle_calls.h"
#include "game/match/vehicles/vehicle_sounds.h"
#include "game/match/vehicles/vehicle_visual_effects.h"

namespace Kestrum::Morvask2::Vehicle {
namespace {

// Converts between a value and its share of the way from one end to the other. With {3, 30}, the
// value 16.5 has the share 0.5, and At(0.5) gives 16.5 back. A range may also fall, as the pitch
// of a skid does.
struct Range {
    float from = 0;
    float to = 1;

    float At(float share) const { return Lerp(from, to, share); }
    float ShareOf(float value) const { return InverseLerp(from, to, value); }
};

constexpr Range RollingSpeeds{3, 30};  ///< m/s, for the sounds of the wind, and of the road in the cabin

// A vehicle need not have every loop. An empty one is skipped here and in Sound, so that callers
// need not check.
void SetVolume(const Ref<AudioSource>& loop, float volume) {
    if (loop) {
        loop->volume = volume;
    }
}

void Sound(const Ref<AudioSource>& loop, float share, Range pitch, Range volume) {
    if (loop) {
        loop->pitch = pitch.At(share);
        loop->volume = volume.At(share);
    }
}

/// Sets the sound of something that rolls or scrapes along. It fades out below `speeds.from`.
void SoundOfSpeed(const Ref<AudioSource>& loop, float speed, Range speeds, Range pitch, Range volume) {
    // Scales the lower ends of pitch and volume, which must not be heard at a standstill. With
    // speeds from 2 m/s and a volume from 0.8, a speed of 1 m/s gives a fade of 0.5 and so a lower
    // end of 0.4. `speeds.from` is a divisor and must be above zero.
    const float fade = Clamp01(speed / speeds.from);
    Sound(loop, speeds.ShareOf(speed), {pitch.from * fade, pitch.to}, {volume.from * fade, volume.to});
}

/// The mean speed of the wheels that stand on one kind of ground.
struct Rolling {
    float speeds = 0;
    float wheels = 0;

    void Add(const Wheel& wheel) {
        // Slip counts as extra speed, whatever its sign, so a wheel that slips is louder than one
        // that merely rolls.
        speeds += glm::length(wheel.Velocity()) + std::abs(wheel.Slip().x);
        ++wheels;
    }
    // With no wheel on this ground the divisor is still 1, so the mean is 0 and the loop fades
    // out.
    float Mean() const { return speeds / std::max(wheels, 1.0f); }
};

/// Moves a value towards its target by `rate` (1/s) times their difference.
void Approach(float& value, float target, float rate) {
    // At a rate of 5 and a frame of 20 ms, a tenth of the difference goes in each frame.
    value = Lerp(value, target, rate * Time::Delta());
}

}  // namespace

void VehicleAudioManager::OnStart() {
    VehicleBehaviour& vehicle = *m_vehicleBehaviour;
    vehicle.EngineStartEvent.Add(this, [this] { TurnEngine(clips.engineStart); });
    vehicle.EngineStopEvent.Add(this, [this] { TurnEngine(clips.engineStop); });
    vehicle.MainLightButtonEvent.Add(this, [this] { PlayOneTimeInterior(clips.lightButton); });
    vehicle.HandbreakeEvent.Add(this, [this] { PlayOneTimeInterior(clips.handbrake); });
    Online::NetworkView& view = *vehicle.onlineVehicle.pw;
    view.Register(VehicleCalls::Horn, this, &VehicleAudioManager::Honk);
    // The button plays nothing itself. It sends the call, and Honk sounds wherever that call
    // arrives. The lambda keeps a reference to the view, which must therefore outlive the
    // subscription.
    vehicle.HornEvent.Add(this, [&view] { view.Call(VehicleCalls::Horn, Online::Target::All); });
    vehicle.DoorEvent.Add(this, &VehicleAudioManager::DoDoorAudio);
    vehicle.ArmourRose.Add(this, &VehicleAudioManager::OnArmourRose);
    vehicle.VehicleIsExpoleded.Add(this, &VehicleAudioManager::OnExpolision);
    contacts->onImpact.Add(this, &VehicleAudioManager::DoImpactAudio);
}

// ---- Single sounds

void VehicleAudioManager::PlayOneTime(const AudioClipRef& clip, Vec3 position, float volume, float pitch) const {
    // Works on a copy, so the template keeps its own clip, volume and pitch for the next sound.
    AudioSettings settings = audioClipTemplate;
    settings.clip = clip;
    settings.volume = volume;
    settings.pitch = pitch;
    // The qualifier is needed: inside the class, the plain name finds the member overloads and
    // hides the free function.
    Vehicle::PlayOneTime(GetEntity(), settings, position);
}

void VehicleAudioManager::PlayOneTime(const AudioClipRef& clip, float volume) const {
    PlayOneTime(clip, GetEntity().Position(), volume);
}

void VehicleAudioManager::PlayOneTimeInterior(const AudioClipRef& clip, float volume) const {
    // Checked when the sound starts, so it is skipped altogether for a listener outside or for a
    // wreck.
    if (IsHeardInside(*m_vehicleBehaviour) && !m_vehicleBehaviour->IsExploded()) {
        PlayOneShotAt(GetEntity().Position(), {.clip = clip, .volume = volume});
    }
}

void VehicleAudioManager::TurnEngine(const AudioClipRef& clip) const {
    constexpr float Volume = 0.4f;
    if (!m_vehicleBehaviour->IsExploded()) {
        PlayOneTime(clip, Volume);
    }
}

void VehicleAudioManager::Honk() {
    PlayOneTime(clips.horn);
}

void VehicleAudioManager::DoDoorAudio() {
    if (!m_vehicleBehaviour->IsExploded()) {
        PlayOneTime(clips.door);
        // A listener in the cabin gets the clip a second time, without the settings of the
        // template.
        PlayOneTimeInterior(clips.door);
    }
}

/// Plays the repair sound on every copy. A mirror may not see the armour rise if new damage comes before the next
/// message.
void VehicleAudioManager::OnArmourRose() {
    if (m_vehicleBehaviour->IsMine()) {
        PlayForAll(OneTime::Repair, GetEntity().Position(), 1);
    }
}

void VehicleAudioManager::DoImpactAudio(const HullTouch& touch) {
    constexpr Range Speeds{0.1f, 10};
    constexpr Range Pitch{0.4f, 0.6f};
    constexpr Range Volume{0.7f, 1};
    constexpr float Spread = 0.1f;
    // A touch at 5.05 m/s has the share 0.5, which gives a volume of 0.85 and a pitch of 0.5, each
    // varied by up to 0.1. The touch is in the hull's own coordinates and has to be transformed.
    const float share = Speeds.ShareOf(touch.speed);
    PlayOneTime(touch.isHard ? clips.hardImpact : clips.softImpact, GetEntity().TransformPoint(touch.position),
                Volume.At(share) + Dice().Float(-Spread, Spread), Pitch.At(share) + Dice().Float(-Spread, Spread));
}

void VehicleAudioManager::OnExpolision() {
    loopsRoot->SetActive(false);
    engineFire->Play();
    // A player who joins after the explosion finds the wreck burning, but does not hear the blast.
    if (!m_vehicleBehaviour->IsInitialSync()) {
        PlayOneTime(clips.explosion);
    }
    SetEnabled(false);
}

// Plays on this copy alone. PlayForAll comes here on the owner's copy, and ReadState on a mirror.
void VehicleAudioManager::Play(OneTime sound, Vec3 position, float volume) const {
    switch (sound) {
        case OneTime::Bump: PlayOneTime(clips.bump, position, volume); break;
        case OneTime::Scratch: PlayOneTime(clips.scratch, position, volume, Dice().Float(0.7f, 1.1f)); break;
        case OneTime::TurboDump: PlayOneTime(clips.turboDump, position, volume); break;
        case OneTime::Repair:
            // The repair sound has a source of its own, so position and volume are not used. A
            // request while it still plays is dropped, so quick repairs do not restart it.
            if (!repair->IsPlaying()) {
                repair->Play();
            }
            break;
    }
}

// To be called on the owner's copy, as a mirror's counts are replaced by the next message. The
// position is not sent. If a sound comes twice between two messages, the count rises by two but a
// mirror plays it once.
void VehicleAudioManager::PlayForAll(OneTime sound, Vec3 position, float volume) {
    Played& last = played.at(static_cast<std::size_t>(sound));
    ++last.count;
    last.volume = volume;
    Play(sound, position, volume);
}

// ---- What the owner's copy feels

void VehicleAudioManager::MeasureStrain() {
    constexpr Range Slips{4, 7};  // m/s
    strain = {.wheelsRpm = RoundToInt(drive->WheelsRpm()),
              .dragSpeed = contacts->Drag().speed,
              .dragsHard = contacts->Drag().isHard};
    for (const RoadWheel& road : drive->wheels) {
        const GroundKind ground = drive->GroundUnder(*road.wheel);
        // Without a skid loop, slip is not measured. Otherwise the shares of the wheels add up:
        // two wheels that slip at 5.5 m/s on hard ground have 0.5 each and give a skid of 1.
        const float slipping = loops.skid ? Slips.ShareOf(glm::length(road.wheel->Slip())) : 0;
        strain.skid += ground == GroundKind::Hard ? slipping : 0;
        strain.offroadSkid += ground == GroundKind::Offroad ? slipping : 0;
    }
    // Frames may come faster than messages, so the strongest slip since the last message is kept.
    // If skid is 0.8 in one frame and 0.1 in the next, 0.8 is sent. The wheel revs are simply the
    // latest.
    const Strain before = std::exchange(unsentStrain, strain);
    unsentStrain.skid = std::max(unsentStrain.skid, before.skid);
    unsentStrain.offroadSkid = std::max(unsentStrain.offroadSkid, before.offroadSkid);
    // Speed and hardness are kept as a pair, so that a mirror plays the loop that belongs to the
    // strongest scrape.
    if (before.dragSpeed > unsentStrain.dragSpeed) {
        unsentStrain.dragSpeed = before.dragSpeed;
        unsentStrain.dragsHard = before.dragsHard;
    }
}

void VehicleAudioManager::WriteState(Online::StreamWriter& stream) {
    using Online::Coarse;
    // Emptying the record starts a new period for the peaks. The order of the values written below
    // must match the reads in ReadState.
    const Strain told = std::exchange(unsentStrain, {});
    stream.Write(told.wheelsRpm, Coarse(told.skid), Coarse(told.offroadSkid), Coarse(told.dragSpeed), told.dragsHard);
    for (const Played& last : played) {
        stream.Write(last.count, Coarse(last.volume));
    }
}

void VehicleAudioManager::ReadState(Online::StreamReader& stream, const Online::MessageInfo&) {
    constexpr double LongestSilence = 2.5;  // s until a mirror falls silent; an unchanged state comes once a second
    // Everything is read into locals first, so an incomplete message changes neither the strain
    // nor the counts.
    Strain told;
    std::array<Played, OneTimeSounds> news;
    bool isWhole = stream.Read(told.wheelsRpm, told.skid, told.offroadSkid, told.dragSpeed, told.dragsHard);
    for (Played& last : news) {
        isWhole = isWhole && stream.Read(last.count, last.volume);
    }
    if (!isWhole || m_vehicleBehaviour->IsExploded()) {
        return;
    }
    // A new player must not hear what happened before he joined.
    const bool isFirst = std::exchange(newsUntil, Time::Now() + LongestSilence) == 0;
    strain = told;
    for (std::size_t index = 0; index < news.size(); ++index) {
        // The count is taken over even from the first message, so that later changes are measured
        // from it. Comparing for inequality also works when the 8-bit count wraps from 255 to 0.
        const std::uint8_t before = std::exchange(played[index], news[index]).count;
        if (!isFirst && news[index].count != before) {
            Play(static_cast<OneTime>(index), GetEntity().Position(), Clamp01(news[index].volume));
        }
    }
}

// ---- Continuous sounds

void VehicleAudioManager::OnUpdate() {
    constexpr float StartSeconds = 0.5f;
    constexpr float Gaining = 400;  // wheels' rpm in a second
    constexpr float Losing = 1200;
    const float throttle = drive->Throttle();
    const float speed = glm::length(drive->Velocity());
    // Rises and falls between 0 and 1 within half a second. The engine loops are scaled by it, so
    // they fade in and out instead of cutting off.
    running = MoveTowards(running, m_vehicleBehaviour->EngineIsRunning() ? 1 : 0, Time::Delta() / StartSeconds);
    if (m_vehicleBehaviour->IsMine()) {
        MeasureStrain();
    } else if (Time::Now() > newsUntil) {
        strain = {};
    }
    const auto wheelsRpm = static_cast<float>(strain.wheelsRpm);
    // Compares magnitudes, so driving backwards is treated alike. Going from 0 to 200 rpm takes
    // half a second, and falling back a sixth of one. On a mirror this also bridges the steps
    // between messages.
    const float change = std::abs(wheelsRpm) > std::abs(m_wheelsRpm) ? Gaining : Losing;
    m_wheelsRpm = MoveTowards(m_wheelsRpm, wheelsRpm, change * Time::Delta());
    // The engine loop decides which model is used. A vehicle without it must have both engineIdle
    // and engineRunning, which ProcessTrackedEngine uses unchecked.
    if (loops.engine) {
        ProcessWheeledEngine(throttle);
    } else {
        ProcessTrackedEngine(throttle, drive->Steering());
    }
    SetVolume(loops.damaged, m_vehicleBehaviour->IsDamaged() ? 0.4f * running : 0);
    // Braking is silent at a standstill and reaches its full volume at 200 rpm of the wheels. Full
    // braking at 100 rpm gives 0.175.
    SetVolume(loops.brake, 0.35f * drive->Brake() * Clamp01(std::abs(m_wheelsRpm) / 200));
    Sound(loops.wind, RollingSpeeds.ShareOf(speed), {0.5f, 1}, {0, 0.5f});
    ProcessTyres();
    ProcessDrag();
    ProcessInterior(speed);
}

void VehicleAudioManager::ProcessWheeledEngine(float throttle) {
    constexpr Range Revs{SimulatedGear::IdleRpm, SimulatedGear::MaxRpm};
    constexpr float RpmRate = 5;
    constexpr float ThrottleRpm = 500;
    constexpr float ThrottleVolume = 0.4f;
    constexpr float LouderRate = 48;
    constexpr float QuieterRate = 16;
    // The former gear has to be kept before it is replaced, as both the shift sound and the turbo
    // compare the two.
    const int lastGear = std::exchange(gear, SimulatedGear::At(m_wheelsRpm)).gear;
    if (gear.gear > 0 && gear.gear != lastGear) {
        PlayOneTimeInterior(Dice().Pick(clips.gear), 0.7f);
    }
    Approach(m_engineRpm, gear.engineRpm, RpmRate);
    // Smoothed apart from the engine's revs, because ProcessTurbo judges the pressure by the revs
    // without the throttle's part.
    Approach(m_engineThrottleRpm, throttle * ThrottleRpm, RpmRate);

    const float share = Revs.ShareOf(m_engineRpm + m_engineThrottleRpm);
    // With the engine fully running, half revs and full throttle give 0.5 + 0.4 = 0.9. The loop's
    // own volume holds the smoothed value, which rises three times as fast as it falls.
    const float volume = running * (Range{0.4f, 0.6f}.At(share) + throttle * ThrottleVolume);
    loops.engine->pitch = Range{0.25f, 1.5f}.At(share);
    Approach(loops.engine->volume, volume, volume > loops.engine->volume ? LouderRate : QuieterRate);

    constexpr float HighestRpm = SimulatedGear::MaxRpm * SimulatedGear::Count * 0.9f;
    Sound(loops.transmission, std::abs(m_wheelsRpm) * SimulatedGear::EngineToWheels / HighestRpm, {0.2f, 1.1f},
          {0.1f * running, 0.2f * running});
    ProcessTurbo(throttle, lastGear > 0 && gear.gear > lastGear);
}

/// The turbo whines at high revs, and blows off when the throttle shuts or the gear changes.
void VehicleAudioManager::ProcessTurbo(float throttle, bool isShiftingUp) {
    constexpr Range Revs{3500, 5500};
    constexpr float PressedPedal = 0.2f;
    constexpr float HalfPedal = 0.5f;
    constexpr double PressureSeconds = 0.3;
    constexpr double DumpInterval = 2;
    // At 4500 rpm and half throttle the target is 0.5 * 0.5 = 0.25.
    Approach(m_turboRatio, Revs.ShareOf(m_engineRpm) * throttle, 8);
    Sound(loops.turbo, m_turboRatio, {0.8f, 1.5f}, {0, running});

    const double now = Time::Now();
    // Despite its name, the time compared here is when the pedal was last below a fifth. Pressure
    // therefore needs the pedal to be held for more than 0.3 s, and revs above 3500.
    const bool hasPressure = now > m_lastThrottlePressedTime + PressureSeconds && m_engineRpm > Revs.from;
    // Stands apart from the condition below so that the last throttle is stored in every frame,
    // even without pressure.
    const bool isReleased = std::exchange(m_lastThrottleInput, throttle) >= HalfPedal && throttle < HalfPedal;
    const bool blowsOff = hasPressure && (isReleased || isShiftingUp) && now > m_lastTurboDumpTime + DumpInterval;
    if (blowsOff && m_vehicleBehaviour->IsMine()) {
        m_lastTurboDumpTime = now;
        PlayForAll(OneTime::TurboDump, GetEntity().Position(), 0.5f);
    }
    // Must follow the test above. If the pedal drops from full to zero in one frame, setting the
    // time first would wipe out the pressure just when it should blow off.
    if (throttle < PressedPedal) {
        m_lastThrottlePressedTime = now;
    }
}

void VehicleAudioManager::ProcessTrackedEngine(float throttle, float steering) {
    constexpr float FullWheelsRpm = 450;
    constexpr float RpmRate = 5;
    constexpr float VolumeRate = 10;
    constexpr Range Revs{SimulatedGear::IdleRpm, SimulatedGear::MaxRpm};
    const float load = Clamp01(throttle + std::abs(steering) / 2);
    // While the vehicle coasts, the engine only idles.
    const float wheels = Revs.from + Revs.At(Clamp01(std::abs(m_wheelsRpm) / FullWheelsRpm));
    // The clamp keeps the engine at idle when there is neither throttle nor steering, where the
    // product is 0. It also caps the top, since the idle revs are counted twice in `wheels`.
    Approach(m_engineRpm, Clamp(wheels * Clamp01(throttle + std::abs(steering)), Revs.from, Revs.to), RpmRate);
    const float pitch = Range{0.5f, 1.15f}.At(m_engineRpm / SimulatedGear::MaxRpm);
    loops.engineIdle->pitch = pitch;
    loops.engineRunning->pitch = pitch;
    // The idle loop stays at full volume while the engine runs, and the running loop comes on top.
    // At a load of 0.5 that one aims at 0.45.
    Approach(loops.engineIdle->volume, running, VolumeRate);
    Approach(loops.engineRunning->volume, running * Range{0.05f, 0.85f}.At(load), VolumeRate);
}

void VehicleAudioManager::ProcessTyres() {
    constexpr float SkidRate = 40;
    constexpr float RollingRate = 20;
    constexpr Range Speeds{1, 20};
    if (!loops.skid) {
        return;
    }
    // Rolling is measured on each copy from its own wheels, whereas skids come from the strain.
    // Wheels on hard ground count in neither sum.
    Rolling offroad;
    Rolling water;
    for (const RoadWheel& road : drive->wheels) {
        const GroundKind ground = drive->GroundUnder(*road.wheel);
        if (ground == GroundKind::Offroad) {
            offroad.Add(*road.wheel);
        } else if (ground == GroundKind::Water) {
            water.Add(*road.wheel);
        }
    }
    Approach(m_skidRatio, strain.skid, SkidRate);
    Approach(m_offroadSkidRatio, strain.offroadSkid, SkidRate);
    Approach(m_offroadSpeed, offroad.Mean(), RollingRate);
    Approach(m_waterSpeed, water.Mean(), RollingRate);
    Sound(loops.skid, m_skidRatio, {0.9f, 0.8f}, {0, 0.4f});
    Sound(loops.offroadSkid, m_offroadSkidRatio, {0.9f, 0.8f}, {0, 0.75f});
    SoundOfSpeed(loops.offroad, m_offroadSpeed, Speeds, {0.7f, 2}, {0.5f, 0.85f});
    SoundOfSpeed(loops.water, m_waterSpeed, Speeds, {0.5f, 1.5f}, {0.5f, 0.8f});
}

/// Plays the sounds of the hull scraping along walls and rocks.
void VehicleAudioManager::ProcessDrag() {
    constexpr Range Speeds{2, 20};
    constexpr Range Pitch{0.6f, 0.8f};
    constexpr Range Volume{0.8f, 1};
    constexpr float ScratchesPerSecond = 1.2f;
    constexpr double ScratchInterval = 0.2;
    // One of the two loops always gets a speed of 0, so it falls silent when the hull slides from
    // rock to something soft.
    SoundOfSpeed(loops.hardDrag, strain.dragsHard ? strain.dragSpeed : 0, Speeds, Pitch, Volume);
    SoundOfSpeed(loops.softDrag, strain.dragsHard ? 0 : strain.dragSpeed, Speeds, Pitch, Volume);
    const bool scratches = strain.dragsHard && strain.dragSpeed > Speeds.from && m_vehicleBehaviour->IsMine();
    // The chance grows with the frame's length, so the frame rate hardly matters: 20 ms gives
    // 0.024, or about 1.2 scratches a second. The interval keeps two from running together.
    if (scratches && Time::Now() > m_lastScratchTime + ScratchInterval &&
        Dice().Chance(ScratchesPerSecond * Time::Delta())) {
        m_lastScratchTime = Time::Now();
        PlayForAll(OneTime::Scratch, GetEntity().TransformPoint(contacts->Drag().position), Dice().Float(0.9f, 1));
    }
}

void VehicleAudioManager::ProcessInterior(float speed) {
    // Used as a factor, so the cabin loops keep running and are merely muted for a listener
    // outside.
    const float inside = IsHeardInside(*m_vehicleBehaviour) ? 1 : 0;
    const bool signals = m_vehicleBehaviour->compoments.vehicleVisualEffect->SignalIndex() > 0;
    Sound(loops.interior, RollingSpeeds.ShareOf(speed), {0.5f, 1}, {0, 0.5f * inside});
    SetVolume(loops.interiorAmbiance, inside);
    SetVolume(loops.warning, signals ? 0.5f * inside : 0);
}

/// A wheel that is suddenly pressed hard has met a bump.
void VehicleAudioManager::OnFixedUpdate() {
    constexpr Range Jolts{1.2f, 3};  // rise of a wheel's load in one step, relative to its usual load
    constexpr double Interval = 0.12;
    const float weight = drive->body->mass * -Physics::Gravity.y / static_cast<float>(drive->wheels.size());
    // New entries start at the usual load, so that a wheel which already carries the vehicle in
    // the first step is not taken for a bump. Later calls change nothing.
    lastDownforce.resize(drive->wheels.size(), weight);
    for (std::size_t index = 0; index < drive->wheels.size(); ++index) {
        const Wheel& wheel = *drive->wheels[index].wheel;
        // Stores the load in every step, even if no bump may sound. With a usual load of 5000 N, a
        // rise from 5000 to 15500 N is a jolt of 2.1, which has the share 0.5 and plays at 0.4. A
        // falling load gives a negative jolt and no sound.
        const float jolt = (wheel.Load() - std::exchange(lastDownforce[index], wheel.Load())) / weight;
        // The interval is shared by all wheels, so two that hit the same kerb together make one
        // bump.
        if (jolt > Jolts.from && Time::Now() > lastBumpTime + Interval && m_vehicleBehaviour->IsMine()) {
            lastBumpTime = Time::Now();
            PlayForAll(OneTime::Bump, wheel.WorldPose().position, Range{0.2f, 0.6f}.At(Jolts.ShareOf(jolt)));
        }
    }
}

}  // namespace Kestrum::Morvask2::Vehicle
