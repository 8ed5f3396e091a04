/*
 * Plays clips on a fixed set of OpenAL sources and generated sound on one more, through either the
 * speakers or a loopback device. State owns the device, the context and the OpenAL objects in it.
 * OpenAL calls act on whichever context is current, so the methods that use sources, buffers or
 * filters first make their own context current. A clip is uploaded when it is first played, and
 * its buffer then stays until the device is destroyed.
 */
#include "engine/audio/sound_device.h"

#include <array>
#include <cmath>
#include <cstdlib>
#include <deque>
#include <map>
#include <numbers>
#include <span>

#define AL_ALEXT_PROTOTYPES
#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>
#include <AL/efx.h>

#include "engine/audio/wave.h"
#include "engine/core/files.h"

namespace Engine {
namespace {

/// A queue of short buffers, for sound that is generated while it plays.
class Stream {
public:
    void Open() { alGenSources(1, &source); }

    // The source goes before the buffers, because OpenAL refuses to delete a buffer that is still
    // queued on a source.
    void Close() {
        Recycle();
        alDeleteSources(1, &source);
        for (const Stretch& stretch : queued) {
            alDeleteBuffers(1, &stretch.buffer);
        }
        alDeleteBuffers(static_cast<ALsizei>(spare.size()), spare.data());
    }

    // Recycle comes first, both to regain buffers and because a source that ran dry would
    // otherwise start again with the stretches it has already played.
    void Append(std::span<const float> samples, int sampleRate) {
        Recycle();
        ALuint buffer = 0;
        if (spare.empty()) {
            alGenBuffers(1, &buffer);
        } else {
            buffer = spare.back();
            spare.pop_back();
        }
        alBufferData(buffer, AL_FORMAT_MONO_FLOAT32, samples.data(), static_cast<ALsizei>(samples.size_bytes()),
                     sampleRate);
        alSourceQueueBuffers(source, 1, &buffer);
        queued.push_back({buffer, static_cast<float>(samples.size()) / static_cast<float>(sampleRate)});
        // The source stops by itself when its queue runs out, so the next samples have to start it
        // again.
        if (!IsPlaying()) {
            alSourcePlay(source);
        }
    }

    float Pending() const {
        // A stopped source reports an offset of 0, which would make stretches that were already
        // played count as pending.
        if (!IsPlaying()) {
            return 0;
        }
        float played = 0;
        alGetSourcef(source, AL_SEC_OFFSET, &played);
        // The offset counts from the start of the queue, including played buffers that are not
        // recycled yet. `queued` still holds these too, so the two match: three stretches of 0.5 s
        // and an offset of 0.7 s leave 0.8 s.
        float seconds = -played;
        for (const Stretch& stretch : queued) {
            seconds += stretch.seconds;
        }
        return std::max(seconds, 0.f);
    }

    void SetGain(float gain) const { alSourcef(source, AL_GAIN, gain); }

private:
    struct Stretch {
        ALuint buffer = 0;
        float seconds = 0;
    };

    bool IsPlaying() const {
        ALint state = AL_STOPPED;
        alGetSourcei(source, AL_SOURCE_STATE, &state);
        return state == AL_PLAYING;
    }

    void Recycle() {
        ALint played = 0;
        alGetSourcei(source, AL_BUFFERS_PROCESSED, &played);
        for (; played > 0; --played) {
            // OpenAL releases buffers in the order they were queued, so the front of `queued` is
            // the one that comes back.
            alSourceUnqueueBuffers(source, 1, &queued.front().buffer);
            spare.push_back(queued.front().buffer);
            queued.pop_front();
        }
    }

    ALuint source = 0;
    std::deque<Stretch> queued;
    std::vector<ALuint> spare;
};

/// Makes a loop surround the listener: one ear hears it half a loop ahead of the other, mixed with a little of the
/// other ear's sound.
std::vector<std::int16_t> Around(std::span<const std::int16_t> loop) {
    constexpr float Own = 0.94f;  // The squares of Own and Others add up to 1, which preserves the power.
    constexpr float Others = 0.34f;
    // Each ear gets half of the power. This also prevents overflow: 0.707 * (0.94 + 0.34) is about
    // 0.905, so even two full-scale samples fit into 16 bits.
    constexpr float EarShare = std::numbers::sqrt2_v<float> / 2;
    std::vector<std::int16_t> ears(loop.size() * 2);
    for (std::size_t index = 0; index < loop.size(); ++index) {
        const float here = loop[index];
        // In a loop of 1000 samples, index 700 is paired with (700 + 500) % 1000 = 200.
        const float there = loop[(index + loop.size() / 2) % loop.size()];
        ears[2 * index] = static_cast<std::int16_t>(EarShare * (Own * here + Others * there));
        ears[2 * index + 1] = static_cast<std::int16_t>(EarShare * (Own * there + Others * here));
    }
    return ears;
}

}  // namespace

struct SoundDevice::State {
    static Result<std::unique_ptr<SoundDevice>> Open(ALCdevice* device, const ALCint* attributes) {
        auto state = std::make_unique<State>();
        // The state takes the device before anything can fail, so its destructor closes the device
        // if there is no context. A null device ends in the same error.
        state->device = device;
        state->context = device ? alcCreateContext(device, attributes) : nullptr;
        if (!state->context) {
            return Error{"no sound device"};
        }
        state->MakeCurrent();
        // The mixer already includes the distance in each channel's gain.
        alDistanceModel(AL_NONE);
        alGenSources(ChannelCount, state->sources.data());
        state->stream.Open();
        alGenFilters(1, &state->lowPass);
        alFilteri(state->lowPass, AL_FILTER_TYPE, AL_FILTER_LOWPASS);
        return std::unique_ptr<SoundDevice>(new SoundDevice(std::move(state)));
    }

    // Order matters: sources release their buffers before these are deleted, and the context is
    // neither current nor alive when the device closes.
    ~State() {
        if (context) {
            MakeCurrent();
            alDeleteSources(ChannelCount, sources.data());
            stream.Close();
            alDeleteFilters(1, &lowPass);
            for (const auto& [clip, buffer] : buffers) {
                alDeleteBuffers(1, &buffer);
            }
            alcMakeContextCurrent(nullptr);
            alcDestroyContext(context);
        }
        if (device) {
            alcCloseDevice(device);
        }
    }

    void MakeCurrent() const {
        if (alcGetCurrentContext() != context) {
            alcMakeContextCurrent(context);
        }
    }

    ALuint BufferOf(const AudioClipRef& clip) {
        // A new entry starts as 0, which OpenAL never uses for a real buffer, so 0 means that the
        // clip is not uploaded yet.
        ALuint& buffer = buffers[clip];
        if (buffer == 0) {
            alGenBuffers(1, &buffer);
            const std::span samples(clip->Samples());
            const auto fill = [&](ALenum format, std::span<const std::int16_t> content) {
                alBufferData(buffer, format, content.data(), static_cast<ALsizei>(content.size_bytes()),
                             clip->SamplesPerSecond());
            };
            // alBufferData copies the samples, so the temporary result of Around may vanish
            // afterwards. OpenAL does not position stereo buffers, so the direction of the channel
            // has no effect on a surrounding clip.
            clip->surrounds ? fill(AL_FORMAT_STEREO16, Around(samples)) : fill(AL_FORMAT_MONO16, samples);
        }
        return buffer;
    }

    ALCdevice* device = nullptr;
    ALCcontext* context = nullptr;
    std::array<ALuint, ChannelCount> sources{};
    Stream stream;
    ALuint lowPass = 0;
    std::map<AudioClipRef, ALuint> buffers;
};

void SoundDevice::FollowHeadsets() {
    // A value that is already in the environment wins. OpenAL Soft reads the variable when it
    // loads its settings, so this must run before a device is opened.
    setenv("ALSOFT_CONF", DataPath("openal.conf").c_str(), /*overwrite=*/0);
}

Result<std::unique_ptr<SoundDevice>> SoundDevice::OpenSpeakers() {
    constexpr ALCint Attributes[] = {ALC_OUTPUT_LIMITER_SOFT, ALC_TRUE, 0};
    return State::Open(alcOpenDevice(nullptr), Attributes);
}

Result<std::unique_ptr<SoundDevice>> SoundDevice::OpenLoopback() {
    // Record relies on this format: two floats per frame, which fill one Vec2.
    constexpr ALCint Attributes[] = {
        ALC_FORMAT_CHANNELS_SOFT, ALC_STEREO_SOFT, ALC_FORMAT_TYPE_SOFT, ALC_FLOAT_SOFT, ALC_FREQUENCY, SampleRate, 0};
    return State::Open(alcLoopbackOpenDeviceSOFT(nullptr), Attributes);
}

SoundDevice::SoundDevice(std::unique_ptr<State> state) : state(std::move(state)) {}

SoundDevice::~SoundDevice() = default;

void SoundDevice::Play(int channel, const AudioClipRef& clip, float fromSeconds, const ChannelMix& mix) {
    // OpenAL does not let a playing source change its buffer. Stop also makes the context current
    // for the calls below.
    Stop(channel);
    const ALuint source = state->sources[channel];
    alSourcei(source, AL_BUFFER, static_cast<ALint>(state->BufferOf(clip)));
    alSourcef(source, AL_SEC_OFFSET, fromSeconds);
    // The mix is set before the source starts, so that no moment is heard with the channel's
    // previous gain or direction.
    Adjust(channel, mix);
    alSourcePlay(source);
}

void SoundDevice::Adjust(int channel, const ChannelMix& mix) {
    constexpr float MuffledTrebleGain = 0.01f;

    state->MakeCurrent();
    const ALuint source = state->sources[channel];
    alSourcef(source, AL_GAIN, mix.gain);
    alSourcef(source, AL_PITCH, mix.pitch);
    alSourcei(source, AL_LOOPING, mix.loop ? AL_TRUE : AL_FALSE);
    // OpenAL is right-handed.
    alSource3f(source, AL_POSITION, mix.direction.x, mix.direction.y, -mix.direction.z);
    // The exponent spreads the muffling evenly in decibels: 0 leaves the treble alone, 0.5 gives a
    // gain of 0.1 (-20 dB) and 1 gives 0.01 (-40 dB).
    alFilterf(state->lowPass, AL_LOWPASS_GAINHF, std::pow(MuffledTrebleGain, mix.muffle));
    // A source copies the filter's settings at this call. That lets all channels share one filter,
    // but a change only takes effect once the filter is attached again.
    alSourcei(source, AL_DIRECT_FILTER, static_cast<ALint>(state->lowPass));
}

void SoundDevice::Stop(int channel) {
    state->MakeCurrent();
    alSourceStop(state->sources[channel]);
}

void SoundDevice::Append(std::span<const float> samples, int sampleRate) {
    state->MakeCurrent();
    state->stream.Append(samples, sampleRate);
}

float SoundDevice::Pending() const {
    state->MakeCurrent();
    return state->stream.Pending();
}

void SoundDevice::SetStreamGain(float gain) {
    state->MakeCurrent();
    state->stream.SetGain(gain);
}

// Works only on a device from OpenLoopback. Its time advances only as samples are rendered here,
// so clips and the stream move on by exactly this many frames.
std::vector<Vec2> SoundDevice::Record(float seconds) {
    std::vector<Vec2> frames(RoundToInt(seconds * SampleRate));
    alcRenderSamplesSOFT(state->device, frames.data(), static_cast<ALCsizei>(frames.size()));
    return frames;
}

}  // namespace Engine
