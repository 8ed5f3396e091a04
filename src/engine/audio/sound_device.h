#pragma once

#include <memory>
#include <span>
#include <vector>

#include "engine/audio/audio_clip.h"
#include "engine/core/math.h"
#include "engine/core/result.h"

namespace Engine {

/// How one channel sounds at present.
struct ChannelMix {
    float gain = 0;
    float pitch = 1;
    Vec3 direction;    ///< In the listener's space.
    float muffle = 0;  ///< 0..1
    bool loop = false;
};

/// Plays sound on the machine's speakers, or into a loopback whose samples can be read.
class SoundDevice {
public:
    static constexpr int ChannelCount = 64;

    /// Lets the sound server move sound and microphone to another device when a headset is plugged in or out. It sets
    /// an environment variable, so call it before any thread begins.
    static void FollowHeadsets();
    static Result<std::unique_ptr<SoundDevice>> OpenSpeakers();
    static Result<std::unique_ptr<SoundDevice>> OpenLoopback();
    SoundDevice(const SoundDevice&) = delete;
    SoundDevice& operator=(const SoundDevice&) = delete;
    ~SoundDevice();

    void Play(int channel, const AudioClipRef& clip, float fromSeconds, const ChannelMix& mix);
    void Adjust(int channel, const ChannelMix& mix);
    void Stop(int channel);

    /// Appends mono samples to the stream, for sound that is generated while it plays. The stream has no direction and
    /// a channel of its own, and falls silent when no more samples come.
    void Append(std::span<const float> samples, int sampleRate);
    /// The length of the stream that has not been played yet, in seconds.
    float Pending() const;
    void SetStreamGain(float gain);

    /// Returns the next `seconds` of a loopback's output, with left in x and right in y.
    std::vector<Vec2> Record(float seconds);

private:
    struct State;

    explicit SoundDevice(std::unique_ptr<State> state);

    std::unique_ptr<State> state;
};

}  // namespace Engine
