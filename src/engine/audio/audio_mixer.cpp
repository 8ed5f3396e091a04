/*
 * Keeps a list of voices and works out once a frame how each sounds to the listener and which ones
 * get a channel of the device. Starting and stopping only append voices or mark them ended; Update
 * acts on that in the Present phase. It advances the voices, frees faded channels, hands out
 * channels by rank and erases the ended voices last. Without a device, voices still advance and
 * end.
 */
#include "engine/audio/audio_mixer.h"

#include <algorithm>
#include <cmath>

#include "engine/core/log.h"
#include "engine/scene/app.h"

namespace Engine {
namespace {

constexpr float SilentDecibels = -80;
constexpr float InaudibleGain = 0.001f;
constexpr float SpeedOfSound = 343;  // m/s
/// How many sounds are heard at a time. The other channels are for sounds that are fading out.
constexpr std::size_t MostAudible = 48;
/// How long a sound fades when it is cut off or begins in the middle. It would click otherwise. The device changes
/// volumes only a few dozen times a second, so a shorter fade could be lost.
constexpr float FadeTime = 0.05f;  // s

float ToGain(float decibels) {
    return decibels > SilentDecibels ? std::pow(10.f, decibels / 20) : 0;
}

/// Returns the gain, which falls with the distance and fades to 0 over the last quarter of the range.
float DistanceGain(const AudioSettings& settings, float distance) {
    // With the default distances of 1 m and 500 m, a source 10 m away gets 0.1, and the fade runs
    // from 375 m to 500 m.
    const float falloff = distance > settings.minDistance ? settings.minDistance / distance : 1;
    return falloff * SmoothStep(settings.maxDistance, settings.maxDistance * 0.75f, distance);
}

/// Air takes the treble out of far sounds.
float AirMuffle(const AudioSettings& settings, float distance) {
    constexpr float MufflePerMetre = 0.002f;
    constexpr float Most = 0.5f;
    return std::min(distance * MufflePerMetre, Most) * settings.spatialBlend;
}

float DopplerShift(const AudioSettings& settings, float recedingSpeed) {
    // Nothing moves this fast: the source or the camera has jumped.
    if (std::abs(recedingSpeed) > SpeedOfSound / 2) {
        return 1;
    }
    return Clamp(SpeedOfSound / (SpeedOfSound + recedingSpeed * settings.dopplerLevel * settings.spatialBlend), 0.5f,
                 2);
}

}  // namespace

AudioMixer::AudioMixer(App& app) : app(app) {
    app.On(Phase::Present).Add(this, &AudioMixer::Update);
}

std::optional<AudioMixer::Parameter> AudioMixer::FindParameter(std::string_view name) {
    // The order must match that of Parameter, because the index found here is cast to it.
    constexpr std::array<std::string_view, ParameterCount> Names{
        "MasterVolume", "MusicVolume",      "SfxVolume",      "UIVolume",
        "VoiceVolume",  "MicrophoneVolume", "ExteriorVolume", "ExteriorLowpassWet"};
    const auto* found = std::ranges::find(Names, name);
    if (found == Names.end()) {
        Log::Error("The mixer has no parameter \"{}\"", name);
        return std::nullopt;
    }
    return static_cast<Parameter>(found - Names.begin());
}

void AudioMixer::SetFloat(std::string_view name, float value) {
    if (const auto parameter = FindParameter(name)) {
        decibels[*parameter] = value;
    }
}

float AudioMixer::GetFloat(std::string_view name) const {
    const auto parameter = FindParameter(name);
    return parameter ? decibels[*parameter] : 0;
}

float AudioMixer::MicrophoneGain() const {
    return ToGain(decibels[Recording]);
}

std::vector<AudioMixer::PlayingSound> AudioMixer::PlayingSounds() const {
    std::vector<PlayingSound> sounds;
    for (const Voice& voice : voices) {
        if (!voice.ended && voice.source) {
            sounds.push_back({voice.clip, voice.source, Clamp01(voice.source->volume) * voice.volumeScale});
        }
    }
    return sounds;
}

// An empty clip only ends what the last Play started. One-shots of the same source go on.
void AudioMixer::Replace(AudioSource& source, AudioClipRef clip) {
    for (Voice& voice : voices) {
        voice.ended |= voice.source.Get() == &source && !voice.oneShot;
    }
    if (clip) {
        voices.push_back({.source = source, .clip = std::move(clip)});
    }
}

void AudioMixer::Overlap(AudioSource& source, AudioClipRef clip, float volumeScale) {
    voices.push_back({.source = source, .clip = std::move(clip), .volumeScale = volumeScale, .oneShot = true});
}

void AudioMixer::Stop(const AudioSource& source) {
    for (Voice& voice : voices) {
        voice.ended |= voice.source.Get() == &source;
    }
}

bool AudioMixer::IsPlaying(const AudioSource& source) const {
    return std::ranges::any_of(voices,
                               [&](const Voice& voice) { return !voice.ended && voice.source.Get() == &source; });
}

void AudioMixer::Update() {
    for (Voice& voice : voices) {
        if (!voice.ended) {
            Advance(voice, app.GetTime().realDelta);
        }
    }
    if (device) {
        FreeFadedChannels(app.GetTime().realDelta);
        AssignChannels();
        device->SetStreamGain(ToGain(decibels[Master]) * ToGain(decibels[Voices]));
    }
    // Ended voices must stay until AssignChannels has released their channels; erased earlier,
    // they would leave those channels busy for good. Erasing also moves voices, so the pointers in
    // `audible` hold only within AssignChannels.
    std::erase_if(voices, [](const Voice& voice) { return voice.ended; });
}

void AudioMixer::Advance(Voice& voice, float seconds) const {
    const AudioSource& source = *voice.source;
    const bool fresh = std::exchange(voice.fresh, false);
    ChannelMix& mix = voice.mix;

    mix.loop = source.loop && !voice.oneShot;
    // The pitch is still that of the last frame, at which the sound has played for these seconds.
    // A fresh voice stays at 0.
    voice.position += fresh ? 0 : seconds * mix.pitch;
    voice.fadeIn = std::min(voice.fadeIn + seconds / FadeTime, 1.f);
    if (voice.position >= voice.clip->Length()) {
        // A loop carries the excess over: 2.3 s into a clip of 2 s becomes 0.3 s. A clip of no
        // length ends even if it loops, since fmod by 0 gives no number.
        voice.ended = !mix.loop || voice.clip->Length() <= 0;
        voice.position = voice.ended ? 0 : std::fmod(voice.position, voice.clip->Length());
    }

    const Vec3 offset = glm::conjugate(listener.rotation) * (source.GetEntity().Position() - listener.position);
    const float distance = glm::length(offset);
    const float recedingSpeed = fresh ? 0 : (distance - voice.lastDistance) / seconds;
    voice.lastDistance = distance;

    // A negative pitch counts as 0, which holds the position and costs the voice its channel until
    // the pitch rises.
    mix.pitch = std::max(source.pitch, 0.f) * DopplerShift(source, recedingSpeed);
    mix.gain = Clamp01(source.volume) * voice.volumeScale * GroupGain(source.group) *
               Lerp(1, DistanceGain(source, distance), source.spatialBlend);
    // If a source is nearer than its width, its direction counts less.
    mix.direction =
        Normalized(Lerp(Axis::Forward, Normalized(offset), source.spatialBlend * Clamp01(distance / source.width)));
    const float walls = source.group == AudioGroup::Exterior ? ToGain(decibels[ExteriorLowpass]) : 0;
    mix.muffle = Clamp01(walls + AirMuffle(source, distance));
}

/// Returns the priority of a voice for a channel. It is higher when the voice has just begun than near its end.
float AudioMixer::Rank(const Voice& voice) {
    // A loop counts as just begun. Another sound with gain 0.8, halfway through its clip, ranks
    // 0.8 * 0.25 = 0.2, behind a new one of 0.3.
    const float left = voice.mix.loop ? 1 : 1 - static_cast<float>(voice.position) / voice.clip->Length();
    return voice.mix.gain * left * left;
}

float AudioMixer::GroupGain(AudioGroup group) const {
    const float master = ToGain(decibels[Master]);
    switch (group) {
        case AudioGroup::Music: return master * ToGain(decibels[Music]);
        case AudioGroup::Interface: return master * ToGain(decibels[Interface]);
        case AudioGroup::Exterior: return master * ToGain(decibels[Effects]) * ToGain(decibels[Exterior]);
        default: return master * ToGain(decibels[Effects]);
    }
}

// An entry of `busyFor` is 0 for a free channel, Infinity for one in use, and otherwise the time
// left of a fade. A voice that finds no free channel goes on unheard and tries again in the next
// frame.
void AudioMixer::AssignChannels() {
    audible.clear();
    for (Voice& voice : voices) {
        if (!voice.ended && voice.mix.gain > InaudibleGain && voice.mix.pitch > 0) {
            audible.push_back(&voice);
        } else {
            Release(voice);
        }
    }
    std::ranges::sort(audible, std::greater(), [](const Voice* voice) { return Rank(*voice); });
    for (; audible.size() > MostAudible; audible.pop_back()) {
        Release(*audible.back());
    }

    for (Voice* voice : audible) {
        ChannelMix mix = voice->mix;
        mix.gain *= voice->fadeIn;
        if (voice->channel >= 0) {
            device->Adjust(voice->channel, mix);
            continue;
        }
        const auto free = std::ranges::find(busyFor, 0);
        if (free == busyFor.end()) {
            continue;
        }
        *free = Infinity;
        voice->channel = static_cast<int>(free - busyFor.begin());
        // A sound that starts at 0 keeps its attack, while one that joins in the middle starts
        // silent. Advance then raises `fadeIn`: frames of 0.01 s add 0.2 each, so it takes five.
        if (voice->position > 0) {
            voice->fadeIn = 0;
            mix.gain = 0;
        }
        device->Play(voice->channel, voice->clip, static_cast<float>(voice->position), mix);
    }
}

// The channel stays reserved for FadeTime, until FreeFadedChannels stops it. A second call for the
// same voice does nothing, as its channel is already -1.
void AudioMixer::Release(Voice& voice) {
    if (voice.channel >= 0) {
        ChannelMix silence = voice.mix;
        silence.gain = 0;
        device->Adjust(voice.channel, silence);
        busyFor[std::exchange(voice.channel, -1)] = FadeTime;
    }
}

// Runs before AssignChannels, so that a channel freed here can be used in the same frame, and one
// released there is counted down only from the next.
void AudioMixer::FreeFadedChannels(float seconds) {
    for (int channel = 0; channel < SoundDevice::ChannelCount; ++channel) {
        float& busy = busyFor[channel];
        if (busy > 0 && busy < Infinity) {
            // The lower bound makes the last step land on exactly 0, the value that AssignChannels
            // looks for: with frames of 0.02 s, 0.05 goes to 0.03, 0.01 and 0.
            busy = std::max(busy - seconds, 0.f);
            if (busy == 0) {
                device->Stop(channel);
            }
        }
    }
}

}  // namespace Engine
